import type { ReactNode } from "react";
import { Icon, type IconName } from "./icons/Icon";

interface CardProps {
  title?: string;
  icon?: IconName;
  /** Beside the title, in quiet type. */
  note?: ReactNode;
  /** At the right end of the head. */
  actions?: ReactNode;
  /** Holds a table, whose rows reach from edge to edge; without it the card has space around its content. */
  list?: boolean;
  className?: string;
  /** Name under which the assistant finds the card. */
  anchor?: string;
  children: ReactNode;
}

/** The white sheet that everything on a page lies on. */
export function Card({ title, icon, note, actions, list, className, anchor, children }: CardProps) {
  const classes = ["card", list ? "list" : "padded", className];
  return (
    <section className={classes.filter(Boolean).join(" ")} data-ai-anchor={anchor}>
      {title && (
        <header className="card-head">
          {icon && <Icon name={icon} size={17} />}
          <h2>{title}</h2>
          {note && <small className="ellipsis">{note}</small>}
          {actions && <div className="end">{actions}</div>}
        </header>
      )}
      {children}
    </section>
  );
}
