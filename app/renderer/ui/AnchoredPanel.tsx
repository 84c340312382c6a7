import type { MouseEvent, ReactNode, SyntheticEvent } from "react";
import { createPortal } from "react-dom";
import { Icon } from "./icons/Icon";
import type { AnchoredPanelControl } from "./useAnchoredPanel";

interface AnchoredPanelProps {
  panel: Pick<AnchoredPanelControl<unknown>, "anchor" | "panelRef" | "beginDrag">;
  children: ReactNode;
}

// Picking something leaves the focus in the field that the panel hangs on, so that typing and Tab go on there.
function keepFocusInField(event: MouseEvent<HTMLElement>) {
  if (event.target instanceof Element && !event.target.closest("input, select, textarea")) event.preventDefault();
}

// React hands events up to whatever the panel was written in: a click inside would sort the column below its button.
const stopEvent = (event: SyntheticEvent) => event.stopPropagation();

/**
 * Draws what `useAnchoredPanel` has placed: a floating box, with a grip at its corner where its size is the user's. Put
 * `floating-body` around what scrolls. It lies in the body: in this engine a container for queries frames fixed panels.
 */
export function AnchoredPanel({ panel: { anchor, panelRef, beginDrag }, children }: AnchoredPanelProps) {
  if (!anchor) return null;
  const { key: _, ...placement } = anchor;
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: clicks are stopped here, not answered.
    <div ref={panelRef} className="floating" style={placement} onMouseDown={keepFocusInField} onClick={stopEvent}>
      {children}
      {beginDrag && <span className="floating-grip" title="拖动可调整面板大小" onPointerDown={beginDrag} />}
    </div>,
    document.body,
  );
}

interface PanelToggleProps {
  label: string;
  open: boolean;
  /** Gets the element that holds the button and its input: the panel lines up with the input. */
  onToggle: (field: HTMLElement) => void;
  /** −1 where a key in the input opens the panel as well: Tab then goes straight on to the next field. */
  tabIndex?: number;
}

/** The small arrow at the end of an input that opens its panel. It belongs in an `input-group`. */
export function PanelToggle({ label, open, onToggle, tabIndex }: PanelToggleProps) {
  return (
    <button
      type="button"
      className={open ? "panel-toggle active" : "panel-toggle"}
      title={label}
      aria-label={label}
      aria-expanded={open}
      tabIndex={tabIndex}
      onClick={({ currentTarget }) => onToggle(currentTarget.parentElement ?? currentTarget)}
    >
      <Icon name="chevron" size={14} />
    </button>
  );
}
