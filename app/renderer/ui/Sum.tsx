import type { ReactNode } from "react";

interface SumProps {
  label: string;
  tag?: string;
  anchor?: string;
  children: ReactNode;
}

/** A line of the settlement: what it is at the left, how much at the right. */
export const Sum = ({ label, tag, anchor, children }: SumProps) => (
  <div className="sum" data-ai-anchor={anchor}>
    <span>
      {label}
      {tag && <span className="tag warn">{tag}</span>}
    </span>
    {children}
  </div>
);

/** What explains the line above. */
export const Hint = ({ text }: { text: string }) => <small className="sum-hint">{text}</small>;
