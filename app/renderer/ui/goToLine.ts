import { BLOCK_ROWS } from "./LineBlock";

/** A line out of sight is drawn a few frames after it has come near. */
const FRAMES = 30;

/** Puts the cursor into a line: into what is wrong there, else into its first field or the one that is named. */
export function goToLine(sheet: HTMLElement | null, line: number, field = "input", frames = FRAMES): void {
  const block = sheet?.querySelectorAll("tbody")[Math.floor(line / BLOCK_ROWS)];
  const row = block?.rows[line % BLOCK_ROWS];
  const target = row?.querySelector<HTMLElement>('[aria-invalid="true"]') ?? row?.querySelector<HTMLElement>(field);
  if (target) {
    target.focus();
  } else if (frames > 0) {
    block?.scrollIntoView({ block: "center" });
    requestAnimationFrame(() => goToLine(sheet, line, field, frames - 1));
  }
}

/** The line that a field stands in. */
export function lineOf(sheet: HTMLElement, field: HTMLElement): number {
  const blocks = [...sheet.querySelectorAll("tbody")];
  const block = blocks.findIndex((body) => body.contains(field));
  return block * BLOCK_ROWS + (field.closest("tr")?.sectionRowIndex ?? 0);
}
