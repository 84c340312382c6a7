import { formatMoney } from "../../../core/basics/numbers";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Modal } from "../../../ui/Modal";
import type { SeveralPayments } from "./useSaveOrder";

interface WhichPaymentsProps extends SeveralPayments {
  onChoose: (movesAll: boolean) => void;
  onCancel: () => void;
}

/** Asks what a corrected account is meant for: a deposit may well have come in the way that the order says. */
export const WhichPayments = ({ from, to, latest, all, onChoose, onCancel }: WhichPaymentsProps) => (
  <Modal
    title="改哪几笔收款？"
    size="narrow"
    onClose={onCancel}
    footer={
      <>
        <Button data-focus-first onClick={onCancel}>
          取消
        </Button>
        <Button onClick={onFirstPress(() => onChoose(true))}>全部都改</Button>
        <Button kind="primary" onClick={onFirstPress(() => onChoose(false))}>
          只改最后一笔
        </Button>
      </>
    }
  >
    <div className="modal-message">
      {`「${from}」分几次收了本单 ${formatMoney(all)} 元，最后一笔是 ${formatMoney(latest)} 元。哪些要改到「${to}」？`}
    </div>
  </Modal>
);
