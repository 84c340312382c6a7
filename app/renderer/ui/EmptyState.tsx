import type { ReactNode } from "react";
import { Icon, type IconName } from "./icons/Icon";

interface EmptyStateProps {
  text: string;
  icon?: IconName;
  /** The button that makes the first one. */
  action?: ReactNode;
}

/** Stands where a list would be and says why there is none. */
export const EmptyState = ({ text, icon = "box", action }: EmptyStateProps) => (
  <div className="empty">
    <i>
      <Icon name={icon} size={30} />
    </i>
    <p>{text}</p>
    {action}
  </div>
);
