/*
 * Draws the buttons that an answer offers, in the order given. A press passes the button's own
 * action on as it came, and does nothing when there is no onAction. Only a primary action gets the
 * quick look.
 */
import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import { Button } from "../../../ui/Button";
import { Slip } from "../../slips/Slip";
import { BlockNote, renderBlockTitle } from "./BlockTitle";

interface ActionsBlockProps {
  block: AnswerBlock<"actions">;
  onAction?: (action: unknown) => void;
}

export const ActionsBlock = ({ block: { title, actions, note }, onAction }: ActionsBlockProps) => (
  <Slip>
    {renderBlockTitle(title)}
    <div className="slip-foot">
      {actions.map(({ label, action, primary, hint }, index) => (
        <Button key={index} small kind={primary ? "quick" : undefined} title={hint} onClick={() => onAction?.(action)}>
          {label}
        </Button>
      ))}
    </div>
    <BlockNote note={note} />
  </Slip>
);
