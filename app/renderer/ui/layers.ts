/** Something that lies over the page until it is closed: a dialog, a panel on a field, a menu. */
export interface Layer {
  onEscape(): void;
  /** Dialogs steer the focus; panels and menus leave Tab to the dialog below them. */
  onTab?(event: KeyboardEvent): void;
}

const layers: Layer[] = [];

// One listener for all of them. With one each, closing the top layer would leave the next one on top
// while the same key press is still being handed out, and it would close as well.
function handOutKey(event: KeyboardEvent) {
  // Keys pressed while Chinese input is composing belong to the input method.
  if (event.isComposing || event.defaultPrevented) return;
  if (event.key === "Tab") {
    [...layers]
      .reverse()
      .find((layer) => layer.onTab)
      ?.onTab?.(event);
  }
  if (event.key !== "Escape") return;
  event.stopPropagation();
  // A key held down closes one layer, not all of them.
  if (!event.repeat) layers.at(-1)?.onEscape();
}

/** Puts a layer on top: it alone takes Escape until the returned function takes it away. */
export function openLayer(layer: Layer): () => void {
  // On the document: after every field that keeps a key to itself, before whatever listens at the window.
  if (layers.length === 0) document.addEventListener("keydown", handOutKey);
  layers.push(layer);
  return () => {
    layers.splice(layers.indexOf(layer), 1);
    if (layers.length === 0) document.removeEventListener("keydown", handOutKey);
  };
}
