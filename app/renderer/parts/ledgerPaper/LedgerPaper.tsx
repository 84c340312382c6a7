import { type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { trimmed } from "../../core/basics/texts";
import type { Settings } from "../../core/records/settings";
import "../../documents/paper.css";
import { PAPER_PRESETS, PIXELS_PER_MM } from "../../documents/print";
import { shopDisplayName, shopReach } from "../shopName";
import "./ledgerPaper.css";

const A4_HEIGHT = Math.ceil(PAPER_PRESETS.a4.heightMm * PIXELS_PER_MM);
/** Setting an account closer never saves more than this share of a sheet. */
const MOST_SAVED = 1.15;

interface LedgerPaperProps {
  title: string;
  settings: Settings;
  /** What the account is about: number, period, date. */
  facts: readonly string[];
  notes: readonly string[];
  /** Between the notes and the foot. */
  seals?: ReactNode;
  /** At the right of the foot, on every page. */
  mark: string;
  className?: string;
  /** Gets the element that is printed and exported. */
  ref?: Ref<HTMLElement>;
  children: ReactNode;
}

/** An account of the shop on its A4 paper: head, what the caller puts between, notes, foot. */
export function LedgerPaper(props: LedgerPaperProps) {
  const { title, settings, facts, notes, seals, mark, className, ref, children } = props;
  const paper = useRef<HTMLElement>(null);
  useImperativeHandle(ref, () => paper.current as HTMLElement);
  // An account that is a little too long for one sheet is set closer; one that needs several is laid out differently on the
  // printer.
  useLayoutEffect(() => {
    const element = paper.current;
    if (!element) return;
    const isTooLong = () => element.offsetHeight > A4_HEIGHT;
    element.toggleAttribute("data-dense", false);
    if (isTooLong() && element.offsetHeight < A4_HEIGHT * MOST_SAVED) {
      element.toggleAttribute("data-dense", true);
      if (isTooLong()) element.toggleAttribute("data-dense", false);
    }
    element.toggleAttribute("data-flows", isTooLong());
  });
  return (
    <article ref={paper} className={["paper ledger-paper", className].filter(Boolean).join(" ")}>
      <header className="l-head">
        <h1>{title}</h1>
        <strong>{shopDisplayName(settings)}</strong>
        <p>
          {facts.map((fact) => (
            <span key={fact}>{fact}</span>
          ))}
        </p>
      </header>
      {children}
      <section className="l-notes">
        <p>说明：</p>
        {notes.map((note) => (
          <p key={note}>{note}</p>
        ))}
      </section>
      {seals}
      <footer className="l-foot">
        <div>
          <div>
            {trimmed(settings.address) && <p>地址：{settings.address}</p>}
            <p>{shopReach(settings)}</p>
          </div>
          <p>
            {mark}
            <span className="l-page" />
          </p>
        </div>
      </footer>
    </article>
  );
}
