/*
 * Lists the items of a timeline in the order in which they come, without sorting them by time.
 * Inside the list, title means that of the item and hides the card's own.
 */
import type { AnswerBlock } from "../../../cloud/ai/answerBlocks";
import { Slip } from "../../slips/Slip";
import { renderBlockTitle } from "./BlockTitle";

export const TimelineBlock = ({ title, items }: AnswerBlock<"timeline">) => (
  <Slip>
    {renderBlockTitle(title)}
    <ol className="steps timeline">
      {items.map(({ title, at, detail }, index) => (
        <li key={index}>
          <i />
          <b>{title}</b>
          <span className="muted">{at}</span>
          {detail && <small>{detail}</small>}
        </li>
      ))}
    </ol>
  </Slip>
);
