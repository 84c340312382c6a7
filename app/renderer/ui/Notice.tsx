import type { ReactNode } from "react";
import { Button } from "./Button";
import { Icon, type IconName } from "./icons/Icon";

interface NoticeProps {
  tone?: "info" | "warn" | "bad";
  icon?: IconName;
  title?: string;
  children?: ReactNode;
  /** Small buttons at the right. */
  actions?: ReactNode;
  /** Adds a close button. */
  onClose?: () => void;
}

/** A bar above or inside a page that stays until something is done about it. */
export function Notice({ tone = "info", icon = "warn", title, children, actions, onClose }: NoticeProps) {
  return (
    <div className={`notice ${tone}`}>
      <Icon name={icon} />
      {/* Above the page a notice has one line: the rest is in its tooltip. */}
      <div title={typeof children === "string" ? children : undefined}>
        {title && <strong>{title}</strong>}
        {children}
      </div>
      {actions}
      {onClose && <Button small kind="ghost" icon="close" aria-label="关闭" onClick={onClose} />}
    </div>
  );
}
