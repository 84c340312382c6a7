import type { ReactNode } from "react";
import { Icon } from "../../ui/icons/Icon";

interface VerdictProps {
  /** "warn": look at it first. "bad": the press will not work, or not well. Without one, what it names is done. */
  tone?: "warn" | "bad";
  children: ReactNode;
}

/** What is still missing, in words, from edge to edge above the press. */
export const Verdict = ({ tone, children }: VerdictProps) => (
  <p className={tone ? `verdict ${tone}` : "verdict"}>
    <Icon name={tone ? "warn" : "check"} size={14} />
    <span>{children}</span>
  </p>
);
