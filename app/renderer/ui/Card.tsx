import type { ReactNode } from "react";
import { Icon, type IconName } from "./icons/Icon";

interface CardProps {
  title?: string;
  icon?: IconName;
  /** Beside the title, in quiet type. */
  note?: ReactNode;
  /** At the right end of the head. */
  actions?: ReactNode;
  className?: string;
  /** Name under which the assistant finds the card. */
  anchor?: string;
  children: ReactNode;
}

/** The white sheet that everything on a page lies on. */
export function Card({ title, icon, note, actions, className, anchor, children }: CardProps) {
  return (
    <section className={className ? `card ${className}` : "card"} data-ai-anchor={anchor}>
      {title && (
        <header className="card-head">
          {icon && <Icon name={icon} size={17} />}
          <h2>{title}</h2>
          {note && <small>{note}</small>}
          {actions && <div className="card-actions">{actions}</div>}
        </header>
      )}
      {children}
    </section>
  );
}
