import type { ComponentProps } from "react";
import { Icon, type IconName } from "./icons/Icon";

interface ButtonProps extends ComponentProps<"button"> {
  /**
   * Plain without one. `success` takes money in, `quick` stands on every page and is loud on none, `link` reads as part
   * of the sentence around it.
   */
  kind?: "primary" | "danger" | "success" | "quick" | "ghost" | "link";
  icon?: IconName;
  small?: boolean;
}

/** A button that never submits a form unless it is told to. One without a text needs an `aria-label`. */
export function Button({ kind, icon, small, className, children, type = "button", ...button }: ButtonProps) {
  const classes = kind === "link" ? ["link"] : ["btn", kind, small && "small", !children && "icon-only"];
  return (
    <button type={type} className={[...classes, className].filter(Boolean).join(" ")} {...button}>
      {icon && <Icon name={icon} size={15} />}
      {children}
    </button>
  );
}
