import type { ComponentProps } from "react";
import { Icon, type IconName } from "./icons/Icon";

interface ButtonProps extends ComponentProps<"button"> {
  /** Plain without one. `success` takes money in. */
  kind?: "primary" | "danger" | "success" | "ghost";
  icon?: IconName;
  small?: boolean;
}

/** A button that never submits a form unless it is told to. One without a text needs an `aria-label`. */
export function Button({ kind, icon, small, className, children, type = "button", ...button }: ButtonProps) {
  const classes = ["btn", kind, small && "small", !children && "icon-only", className];
  return (
    <button type={type} className={classes.filter(Boolean).join(" ")} {...button}>
      {icon && <Icon name={icon} size={small ? 15 : 17} />}
      {children}
    </button>
  );
}
