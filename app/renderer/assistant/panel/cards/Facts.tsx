import type { ReactNode } from "react";

export interface Fact {
  label: string;
  value: ReactNode;
  /** Takes a line of its own. */
  isLong?: boolean;
  isDoubtful?: boolean;
}

/** What is known of something, label by label, two in a line; the last one fills its line. */
export function Facts({ facts }: { facts: readonly (Fact | false | undefined)[] }) {
  const known = facts.filter((fact) => !!fact);
  let place = 0;
  return (
    <dl className="cells">
      {known.map(({ label, value, isLong, isDoubtful }, index) => {
        const isWhole = isLong || (place % 2 === 0 && (index === known.length - 1 || known[index + 1]?.isLong));
        place += isWhole ? 2 - (place % 2) : 1;
        return (
          <div key={label} className={["field", isWhole && "whole", isDoubtful && "doubt"].filter(Boolean).join(" ")}>
            <dt>{label}</dt>
            <dd className="num">{value}</dd>
          </div>
        );
      })}
    </dl>
  );
}
