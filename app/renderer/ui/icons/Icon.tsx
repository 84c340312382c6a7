import { memo } from "react";
import { ICON_PATHS, type IconName } from "./iconPaths";

export type { IconName };

interface IconProps {
  name: IconName;
  /** Edge length in pixels at interface scale 1. */
  size?: number;
  className?: string;
}

/**
 * One of the program's line drawings: takes the colour of the text around it and grows with the interface scale. Remembered,
 * since the menu alone has two dozen, and is drawn anew with every page.
 */
export const Icon = memo(function Icon({ name, size = 18, className }: IconProps) {
  const edge = `${size / 12}rem`;
  return (
    <svg
      className={className ? `icon ${className}` : "icon"}
      width={edge}
      height={edge}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.7}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      {/* A name out of stored data may be unknown to this version. */}
      <path d={ICON_PATHS[name] ?? ICON_PATHS.list} />
    </svg>
  );
});
