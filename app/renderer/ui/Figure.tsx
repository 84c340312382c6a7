import type { ReactNode } from "react";
import { Icon, type IconName } from "./icons/Icon";

interface FigureProps {
  label: string;
  /** Formatted text, or a `SensitiveValue`. */
  value: ReactNode;
  hint?: ReactNode;
  /** Colour of the value, where it means something. */
  tone?: "ok" | "warn" | "bad";
  icon?: IconName;
}

/** A card about one figure. Several stand side by side in an element of the class `figures`. */
export function Figure({ label, value, hint, tone, icon }: FigureProps) {
  return (
    <section className="card figure">
      <span>
        {icon && <Icon name={icon} size={17} />}
        {label}
      </span>
      <strong className={tone}>{value}</strong>
      {hint && <small>{hint}</small>}
    </section>
  );
}
