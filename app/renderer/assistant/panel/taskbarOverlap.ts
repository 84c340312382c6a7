/** No window has less above and below its page unless it fills the screen by itself. */
const LEAST_FRAME = 40;
const LEAST_OVERLAP = 48;
const LEAST_PAGE = 320;

type Placed = Pick<Window, "innerHeight" | "outerHeight" | "screenY" | "matchMedia"> & {
  screen: { availHeight: number; availTop?: number };
};

/** How many pixels of the window's lower end lie behind the system's taskbar. */
export function taskbarOverlap(view: Placed | undefined = globalThis.window): number {
  if (!view?.matchMedia("(pointer: fine)").matches) return 0;
  const { innerHeight, outerHeight, screenY, screen } = view;
  const { availHeight, availTop = 0 } = screen;
  const frame = Math.max(0, outerHeight - innerHeight);
  if (!innerHeight || !outerHeight || !availHeight || frame < LEAST_FRAME) return 0;
  const room = availHeight - Math.max(0, screenY - availTop) - frame;
  const overlap = innerHeight - room;
  if (room <= 0 || overlap <= LEAST_OVERLAP) return 0;
  return Math.min(Math.round(overlap), Math.max(0, innerHeight - LEAST_PAGE));
}
