import type { ReactNode } from "react";
import { Button } from "../ui/Button";
import { onFirstPress } from "../ui/firstPress";
import { Modal } from "../ui/Modal";

interface EitherDialogProps<Choice> {
  title: string;
  children: ReactNode;
  /** The label and meaning of both ways to go on; the second is the usual one unless `prefersFirst` says otherwise. */
  choices: readonly [first: readonly [string, Choice], second: readonly [string, Choice]];
  prefersFirst?: boolean;
  onChoose: (choice: Choice) => void;
  onCancel: () => void;
}

/** Asks which of two things is meant. */
export const EitherDialog = <const Choice,>(props: EitherDialogProps<Choice>) => (
  <Modal
    title={props.title}
    size="narrow"
    onClose={props.onCancel}
    footer={
      <>
        <Button data-focus-first onClick={props.onCancel}>
          取消
        </Button>
        {props.choices.map(([label, choice], place) => (
          <Button
            key={label}
            kind={(place === 0) === Boolean(props.prefersFirst) ? "primary" : undefined}
            onClick={onFirstPress(() => props.onChoose(choice))}
          >
            {label}
          </Button>
        ))}
      </>
    }
  >
    <div className="modal-message">{props.children}</div>
  </Modal>
);
