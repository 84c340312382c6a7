import { Button } from "../../ui/Button";
import { Modal } from "../../ui/Modal";

interface LeaveDialogProps {
  onLeave: () => void;
  onStay: () => void;
}

/** Asked on every way out of an order that is not saved. */
export const LeaveDialog = ({ onLeave, onStay }: LeaveDialogProps) => (
  <Modal
    title="这张单据还没保存"
    size="narrow"
    onClose={onStay}
    footer={
      <>
        <Button kind="danger" onClick={onLeave}>
          放弃并离开
        </Button>
        <Button kind="primary" autoFocus onClick={onStay}>
          继续填写
        </Button>
      </>
    }
  >
    <p className="modal-message">
      「记账开单」里填写的内容还没有保存，现在离开会丢失。
      <br />
      要继续把这单填完吗？
    </p>
  </Modal>
);
