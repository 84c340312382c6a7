import type { ReactNode } from "react";

interface SumProps {
  label: string;
  tag?: string;
  children: ReactNode;
}

/** A line of the rail: what it is at the left, how much at the right. */
export const Sum = ({ label, tag, children }: SumProps) => (
  <div className="sum">
    <span>
      {label}
      {tag && <span className="tag warn">{tag}</span>}
    </span>
    {children}
  </div>
);
