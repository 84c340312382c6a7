import type { ReactNode } from "react";

interface FiguresProps {
  /** Read aloud as the name of the whole strip. */
  label?: string;
  /** Hints get a line of their own: for long ones, or for more than five figures. */
  deep?: boolean;
  children: ReactNode;
}

/** The sums of a page as one low strip. */
export const Figures = ({ label, deep, children }: FiguresProps) => (
  <div className={deep ? "figures deep" : "figures"} role="group" aria-label={label}>
    {children}
  </div>
);

interface FigureProps {
  label: string;
  /** Formatted text, or a `SensitiveValue`. */
  value: ReactNode;
  hint?: ReactNode;
  /** Without it the sum would mislead: it stays where there is little room. */
  needsHint?: boolean;
  /** Colour of the value, where it means something. */
  tone?: "ok" | "warn" | "bad";
  /** Its part of a whole in percent, as a thin bar along the lower edge. Never of an amount that may be covered. */
  meter?: { share: number; className?: string };
}

/** One sum of the strip: label above, amount, hint beside it. */
export const Figure = ({ label, value, hint, needsHint, tone, meter }: FigureProps) => (
  <section className="figure" title={typeof hint === "string" ? hint : undefined}>
    <span>{label}</span>
    <strong className={tone}>{value}</strong>
    {hint && <small className={needsHint ? "needed" : undefined}>{hint}</small>}
    {meter && (
      <span className={["meter", meter.className].filter(Boolean).join(" ")}>
        <i style={{ width: `${meter.share}%` }} />
      </span>
    )}
  </section>
);
