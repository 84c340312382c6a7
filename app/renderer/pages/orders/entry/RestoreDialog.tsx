import { Button } from "../../../ui/Button";
import { Modal } from "../../../ui/Modal";

interface RestoreDialogProps {
  minutesAgo: number;
  /** Null: the user has not decided, and is asked again the next time. */
  onAnswer: (isWanted: boolean | null) => void;
}

/** Asks about an order that was typed here and never saved. */
export const RestoreDialog = ({ minutesAgo, onAnswer }: RestoreDialogProps) => (
  <Modal
    title="恢复草稿"
    size="narrow"
    onClose={() => onAnswer(null)}
    footer={
      <>
        <Button onClick={() => onAnswer(false)}>不恢复</Button>
        <Button kind="primary" autoFocus onClick={() => onAnswer(true)}>
          恢复
        </Button>
      </>
    }
  >
    <div className="modal-message">{`发现上次未保存的开单草稿（${minutesAgo} 分钟前），是否恢复？`}</div>
  </Modal>
);
