import type { ReactNode } from "react";

interface ReadOutProps {
  label: string;
  tone?: "ok" | "bad" | "money";
  /** Is cut off where there is no room for all of it. */
  gives?: boolean;
  children: ReactNode;
}

/** What the bar above a paper tells of it. */
export const ReadOut = ({ label, tone, gives, children }: ReadOutProps) => (
  <div className={gives ? "gives" : undefined}>
    <dt>{label}</dt>
    <dd className={tone} title={gives ? String(children) : undefined}>
      {children}
    </dd>
  </div>
);
