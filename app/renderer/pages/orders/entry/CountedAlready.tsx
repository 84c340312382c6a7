import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Modal } from "../../../ui/Modal";
import { type CountedMoney, tellMoved } from "./useSaveOrder";

interface CountedAlreadyProps extends CountedMoney {
  onChoose: (movesCounted: boolean) => void;
  onCancel: () => void;
}

/** Asks whether old money is to change its account: the balances hold it, wherever the order says that it went. */
export const CountedAlready = ({ countedOn, moved, onChoose, onCancel }: CountedAlreadyProps) => (
  <Modal
    title="账户余额里已有这笔钱？"
    size="narrow"
    onClose={onCancel}
    footer={
      <>
        <Button data-focus-first onClick={onCancel}>
          取消
        </Button>
        <Button onClick={onFirstPress(() => onChoose(true))}>仍改账户</Button>
        <Button kind="primary" onClick={onFirstPress(() => onChoose(false))}>
          账户不改，保存其他
        </Button>
      </>
    }
  >
    <div className="modal-message">
      <p>{`${countedOn} 填账户余额时，这笔钱多半已经算在里面。`}</p>
      <p>{`再改收款账户，会重复计算：${tellMoved(moved)}。`}</p>
    </div>
  </Modal>
);
