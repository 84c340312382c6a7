import type { ReactNode } from "react";

/** The head of a card: its title, then a count, a unit or a tag. Nothing when there is neither. */
export const renderBlockTitle = (title?: string, extra?: ReactNode) =>
  title || extra ? (
    <header className="slip-head">
      {title && <b>{title}</b>}
      {extra && <span className="end">{typeof extra === "string" ? <small>{extra}</small> : extra}</span>}
    </header>
  ) : null;

export const BlockNote = ({ note }: { note?: string }) =>
  note ? <p className="slip-note block-note">{note}</p> : null;
