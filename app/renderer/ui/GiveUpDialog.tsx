import type { ReactNode } from "react";
import { Button } from "./Button";
import { onFirstPress } from "./firstPress";
import { Modal } from "./Modal";

interface GiveUpDialogProps {
  title: string;
  children: ReactNode;
  giveUpText: string;
  /** Absent while the work can't be given up. */
  onGiveUp?: () => void;
  onStay: () => void;
}

/** Asked wherever a way out would lose what was typed. One more Enter stays. */
export const GiveUpDialog = ({ title, children, giveUpText, onGiveUp, onStay }: GiveUpDialogProps) => (
  <Modal
    title={title}
    size="narrow"
    onClose={onStay}
    footer={
      <>
        {onGiveUp && (
          <Button kind="danger" onClick={onFirstPress(onGiveUp)}>
            {giveUpText}
          </Button>
        )}
        <Button kind="primary" autoFocus onClick={onStay}>
          继续填写
        </Button>
      </>
    }
  >
    <p className="modal-message">{children}</p>
  </Modal>
);
