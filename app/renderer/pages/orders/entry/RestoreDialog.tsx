import { formatTimeAgo } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Modal } from "../../../ui/Modal";
import type { UnsavedOrder } from "./unsavedOrder";

interface RestoreDialogProps {
  unsaved: UnsavedOrder;
  /** Null: the user has not decided. */
  onAnswer: (isWanted: boolean | null) => void;
}

/** Asks about an order that was typed here and never saved. */
export const RestoreDialog = ({ unsaved: { orderId, leftAt, about, twin }, onAnswer }: RestoreDialogProps) => (
  <Modal
    title="恢复草稿"
    size="narrow"
    onClose={() => onAnswer(null)}
    footer={
      <>
        <Button
          key={`not ${orderId}`}
          kind={twin && "primary"}
          autoFocus={twin !== undefined}
          onClick={onFirstPress(() => onAnswer(false))}
        >
          不恢复
        </Button>
        {/* Another order is another question: Enter never declines one that was not saved. */}
        <Button key={orderId} kind={twin ? undefined : "primary"} autoFocus={!twin} onClick={() => onAnswer(true)}>
          恢复
        </Button>
      </>
    }
  >
    <div className="modal-message">
      {`发现上次未保存的开单草稿（${formatTimeAgo(leftAt)}），是否恢复？`}
      {about && (
        <>
          <br />
          <b>{about}</b>
        </>
      )}
      {twin && (
        <p className="warn">
          {`之后已保存过一样的单 ${twin.code}（${formatMoney(twin.totalAmount)} 元）。就是这一单的话，请点「不恢复」，以免重复记账。`}
        </p>
      )}
    </div>
  </Modal>
);
