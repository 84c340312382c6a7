import type { ReactNode } from "react";
import { Icon, type IconName } from "../../ui/icons/Icon";
import "./slips.css";

interface SlipProps {
  icon?: IconName;
  title?: ReactNode;
  /** Beside the title, in quiet type. */
  detail?: ReactNode;
  /** At the right end of the head: how sure it is, or who must agree. */
  tag?: ReactNode;
  /** "over": booked, brought over or cancelled. "stop": the assistant keeps its hands off. */
  state?: "over" | "stop";
  className?: string;
  children?: ReactNode;
}

/** A card of the conversation. Its parts follow in this order: values, open questions, what is missing, the press. */
export const Slip = ({ icon, title, detail, tag, state, className, children }: SlipProps) => (
  <section className={["slip", state, className].filter(Boolean).join(" ")}>
    {title && (
      <header className="slip-head">
        {icon && <Icon name={icon} size={16} />}
        <b>{title}</b>
        {detail && <small>{detail}</small>}
        {tag && <span className="end">{tag}</span>}
      </header>
    )}
    {children}
  </section>
);
