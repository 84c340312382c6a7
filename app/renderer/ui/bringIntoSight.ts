/**
 * The `ref` of what appears beside a box that is being typed in: where there is little room, it lies under the edge. The box
 * itself stays whole, and a page that opens with both stays at its beginning.
 */
export function bringIntoSight(box: HTMLElement | null) {
  const focused = document.activeElement;
  if (!box?.parentElement?.contains(focused)) return;
  box.scrollIntoView({ block: "nearest" });
  focused?.scrollIntoView({ block: "nearest" });
}
