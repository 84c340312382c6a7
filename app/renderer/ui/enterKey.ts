import type { KeyboardEvent } from "react";
import { flushSync } from "react-dom";
import { enterField as enter, goToLine, lineOf } from "./goToLine";

// Enter leads through a record, from box to box and on to the button that saves it. It never saves what is half typed.

/** Where Enter stops. Tab stops at everything else as well. */
const BOXES = 'input:not([type="checkbox"], [type="radio"], [type="file"], [readonly]), select';

/**
 * The box that Enter was pressed in, when it leads on from there. A form of its own does something else with the key, and so
 * does a box that offers names or adds to a list.
 */
function boxLeft(event: KeyboardEvent<HTMLElement>): HTMLElement | undefined {
  const { target: box, currentTarget: record } = event;
  if (event.key !== "Enter" || event.defaultPrevented || event.nativeEvent.isComposing) return undefined;
  // Keys that are pressed in dialogs come by the page, too.
  if (!(box instanceof HTMLElement) || !box.matches(BOXES) || box.closest("form") || !record.contains(box)) {
    return undefined;
  }
  event.preventDefault();
  return box;
}

/** For the panel of a dialog, whose last button saves. */
export function goOnInDialog(event: KeyboardEvent<HTMLElement>) {
  const box = boxLeft(event);
  if (!box) return;
  const panel = event.currentTarget;
  const boxes = [...panel.querySelectorAll<HTMLElement>(BOXES)].filter(
    (each) => !each.matches(":disabled") && each.getClientRects().length > 0,
  );
  enter(boxes[boxes.indexOf(box) + 1] ?? panel.querySelector<HTMLElement>(".modal-foot > .btn:last-child"));
}

interface Lines {
  /** What the lines scroll in. */
  sheet: HTMLElement | null;
  count: number;
  /** Finds the box of a line's name. */
  name?: string;
  /** Adds a line at the end and goes there. */
  onMore: () => void;
}

/** A box with this holds what came with the goods, such as their unit: Enter passes it by. */
const GIVEN = "[data-given]";

/** From a box of a line to the next, then to the next line or a new one; from the name of an empty last line to what follows. */
function goOnInLines(
  box: HTMLElement,
  sheet: HTMLElement,
  lines: Lines,
  following: () => HTMLElement | null | undefined,
) {
  const { count, name = "input", onMore } = lines;
  const row = box.closest("tr");
  const boxes = [...(row?.querySelectorAll<HTMLElement>("input") ?? [])];
  const line = lineOf(sheet, box);
  const isLast = line === count - 1;
  const nameBox = row?.querySelector<HTMLInputElement>(name);
  const isAllEntered = isLast && line > 0 && box === nameBox && !nameBox.value.trim();
  // Only when it is left does a name say which goods it means.
  flushSync(() => box.blur());
  const next = boxes.slice(boxes.indexOf(box) + 1).find((each) => !each.matches(GIVEN));
  if (isAllEntered) enter(following());
  else if (next) enter(next);
  else if (isLast) onMore();
  else goToLine(sheet, line + 1, name);
}

interface Desk extends Lines {
  /** How many boxes above the lines belong to the way; the others may stay empty. */
  above?: number;
}

/** For a record with lines and a total: from the customer to the lines, from an empty last line to the money, then to the button. */
export function goOnInDesk(event: KeyboardEvent<HTMLElement>, { above = 1, ...lines }: Desk) {
  const { sheet, name } = lines;
  const box = sheet && boxLeft(event);
  if (!box) return;
  const page = event.currentTarget;
  const amounts = [...page.querySelectorAll<HTMLElement>(".rail-body input.num")];
  const button = page.querySelector<HTMLElement>(":is(.rail-foot, .modal-foot) .primary");

  if (sheet.contains(box)) {
    goOnInLines(box, sheet, lines, () => page.querySelector<HTMLElement>(".take input") ?? amounts[0] ?? button);
    return;
  }
  if (box.closest(".rail")) {
    const next = amounts.includes(box) ? amounts[amounts.indexOf(box) + 1] : undefined;
    enter(next ?? button);
    return;
  }
  const first = [...page.querySelectorAll<HTMLElement>(":is(.card:not(.lines), .editor) input")].slice(0, above);
  const next = first[first.indexOf(box) + 1];
  if (first.includes(box) && next) enter(next);
  else goToLine(sheet, 0, name);
}
