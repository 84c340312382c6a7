/** Where a floating panel lies, in pixels of the window. */
export interface PanelPlacement {
  left: number;
  width: number;
  maxHeight: number;
  /** Only once the user has resized a panel: until then it is as high as its content. */
  height?: number;
  /** Below its field a panel hangs on its top edge, above it on its bottom edge. */
  top?: number;
  bottom?: number;
}

export interface Size {
  width: number;
  height: number;
}

type Box = Pick<DOMRect, "left" | "right" | "top" | "bottom">;

/** What a panel measures before anybody resizes it: at interface scale 1, but for the gap. */
export interface PanelShape {
  width: number;
  /** At most; less content makes a lower panel. */
  height: number;
  /** With less free height below its field it opens above. */
  enoughBelow: number;
  /** To its field. */
  gap: number;
  /** Its right edge lies at the field's, as a menu's at its button. */
  endsWithField?: boolean;
}

export const USUAL_SHAPE: PanelShape = { width: 430, height: 330, enoughBelow: 200, gap: 6 };

// At interface scale 1
const MIN_WIDTH = 320;
const MIN_HEIGHT = 170;

// At every scale
const MARGIN = 8;

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(value, most));

/** Places a panel under its field, or above it where there is more room. `remembered` is the size chosen by the user. */
export function placePanel(
  field: Box,
  view: Size,
  scale: number,
  remembered?: Size,
  { gap, ...shape }: PanelShape = USUAL_SHAPE,
): PanelPlacement {
  const width = Math.min(Math.max(remembered?.width ?? 0, shape.width * scale), view.width - 2 * MARGIN);
  const start = shape.endsWithField ? field.right - width : field.left;
  const left = Math.max(MARGIN, Math.min(start, view.width - width - MARGIN));

  const below = view.height - field.bottom - gap - MARGIN;
  const above = field.top - gap - MARGIN;
  const opensAbove = below < shape.enoughBelow * scale && above > below;

  const minHeight = Math.min(MIN_HEIGHT, shape.height) * scale;
  const available = Math.max(minHeight, opensAbove ? above : below);
  const wanted = remembered?.height ?? Math.min(shape.height * scale, view.height - 20);
  const maxHeight = clamp(wanted, minHeight, available);

  const farthest = view.height - maxHeight - MARGIN;
  const edge = opensAbove
    ? { bottom: Math.min(view.height - field.top + gap, farthest) }
    : { top: Math.max(MARGIN, Math.min(field.bottom + gap, farthest)) };
  return { left, width, maxHeight, ...(remembered && { height: maxHeight }), ...edge };
}

/** The panel after its lower right corner was dragged by a distance; it stays inside the window. */
export function resizePanel(
  start: Pick<DOMRect, "left" | "top" | "width" | "height">,
  dragged: { x: number; y: number },
  view: Size,
  scale: number,
): Required<Omit<PanelPlacement, "bottom">> {
  const { left, top } = start;
  const [minWidth, minHeight] = [MIN_WIDTH * scale, MIN_HEIGHT * scale];
  const width = clamp(start.width + dragged.x, minWidth, Math.max(minWidth, view.width - left - MARGIN));
  const height = clamp(start.height + dragged.y, minHeight, Math.max(minHeight, view.height - top - MARGIN));
  return { left, top, width, height, maxHeight: height };
}
