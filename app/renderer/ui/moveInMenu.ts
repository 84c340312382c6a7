import type { KeyboardEvent } from "react";

/** Lets the arrow keys go round through the entries of a menu. */
export function moveInMenu(event: KeyboardEvent<HTMLElement>) {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault(); // or the page behind would scroll
  const entries = Array.from(event.currentTarget.querySelectorAll<HTMLElement>("[role=menuitem]:enabled"));
  const place = entries.indexOf(document.activeElement as HTMLElement);
  entries[(place + step + entries.length) % entries.length]?.focus();
}
