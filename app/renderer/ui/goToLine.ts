import { flushSync } from "react-dom";
import { BLOCK_ROWS } from "./LineBlock";

/** Puts the cursor where Tab would: what is typed takes the place of what is there. */
export function enterField(field: HTMLElement | null | undefined) {
  // What the box that is left has settled may change this one: drawn later, it would lose its selection.
  flushSync(() => field?.focus());
  if (field instanceof HTMLInputElement) field.select();
}

/** A line out of sight is drawn a few frames after it has come near. */
const FRAMES = 30;

/** Puts the cursor into a line: into what is wrong there, else into its first field or the one that is named. */
export function goToLine(sheet: HTMLElement | null, line: number, field = "input", frames = FRAMES): void {
  const block = sheet?.querySelectorAll("tbody")[Math.floor(line / BLOCK_ROWS)];
  const row = block?.rows[line % BLOCK_ROWS];
  const target = row?.querySelector<HTMLElement>('[aria-invalid="true"]') ?? row?.querySelector<HTMLElement>(field);
  if (target) {
    enterField(target);
  } else if (frames > 0) {
    block?.scrollIntoView({ block: "center" });
    requestAnimationFrame(() => goToLine(sheet, line, field, frames - 1));
  }
}

/** Adds lines and puts the cursor into the first of them, before the next key comes. */
export function addAndGo(add: () => void, ...to: Parameters<typeof goToLine>): void {
  flushSync(add);
  goToLine(...to);
}

/** The line that a field stands in. */
export function lineOf(sheet: HTMLElement, field: HTMLElement): number {
  const blocks = [...sheet.querySelectorAll("tbody")];
  const block = blocks.findIndex((body) => body.contains(field));
  return block * BLOCK_ROWS + (field.closest("tr")?.sectionRowIndex ?? 0);
}
