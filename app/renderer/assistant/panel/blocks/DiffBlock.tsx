/*
 * Shows changed fields as label, old value, arrow and new value. DiffRows is apart from the card
 * because the confirming card draws the same rows. A dash replaces only null or undefined, so an
 * empty text stays empty.
 */
import { Fragment } from "react";
import type { AnswerBlock, FieldChange } from "../../../cloud/ai/answerBlocks";
import { Slip } from "../../slips/Slip";
import { BlockNote, renderBlockTitle } from "./BlockTitle";

/** Fields of a record, before and after. */
export const DiffRows = ({ fields }: { fields: readonly FieldChange[] }) => (
  <div className="old-new">
    {fields.map(({ label, from, to }, index) => (
      <Fragment key={index}>
        <span>{label}</span>
        <span>{from ?? "—"}</span>
        <i>→</i>
        <span>{to ?? "—"}</span>
      </Fragment>
    ))}
  </div>
);

export const DiffBlock = ({ title, fields, note }: AnswerBlock<"diff">) => (
  <Slip>
    {renderBlockTitle(title)}
    <DiffRows fields={fields} />
    <BlockNote note={note} />
  </Slip>
);
