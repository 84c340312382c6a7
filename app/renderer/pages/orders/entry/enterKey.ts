import type { KeyboardEvent } from "react";
import { goToLine, lineOf } from "../../../ui/goToLine";

interface Lines {
  sheet: HTMLElement | null;
  count: number;
  /** Adds one at the end and goes there. */
  onMore: () => void;
}

/** Puts the cursor where Tab would: what is typed takes the place of what is there. */
function enter(field: HTMLElement | null | undefined) {
  field?.focus();
  if (field instanceof HTMLInputElement) field.select();
}

/** Whether names are offered for what may be only a part of one: going on would take it for a customer of that name. */
function isChoosing(box: HTMLInputElement): boolean {
  const list = document.getElementById(box.getAttribute("aria-controls") ?? "");
  const names = [...(list?.querySelectorAll('[role="option"] > :first-child') ?? [])].map((name) => name.textContent);
  const typed = box.value.trim();
  return typed !== "" && names.length > 0 && !names.includes(typed);
}

/**
 * Enter leads through a sale: from the customer to the lines, there from box to box, from an empty last line to the money
 * and on to the button that saves. Tab stops at everything else as well.
 */
export function goOnWithEnter(event: KeyboardEvent<HTMLElement>, { sheet, count, onMore }: Lines) {
  const { target: box, currentTarget: page } = event;
  if (event.key !== "Enter" || event.defaultPrevented || event.nativeEvent.isComposing || !sheet) return;
  // Keys that are pressed in dialogs come by here, too.
  if (!(box instanceof HTMLInputElement) || box.type === "checkbox" || !page.contains(box)) return;
  event.preventDefault();
  // Held down, the key would run through to the button and press it.
  if (event.repeat || isChoosing(box)) return;

  if (sheet.contains(box)) {
    const boxes = [...(box.closest("tr")?.querySelectorAll("input") ?? [])];
    const line = lineOf(sheet, box);
    const isLast = line === count - 1;
    const isAllEntered = isLast && line > 0 && box === boxes[0] && !box.value.trim();
    const next = boxes[boxes.indexOf(box) + 1];
    if (isAllEntered) enter(page.querySelector<HTMLElement>(".take input"));
    else if (next) enter(next);
    else if (isLast) onMore();
    else goToLine(sheet, line + 1);
    return;
  }
  const amounts = [...page.querySelectorAll<HTMLElement>(".rail-body input.num")];
  if (!amounts.includes(box)) return goToLine(sheet, 0);
  enter(amounts[amounts.indexOf(box) + 1] ?? page.querySelector<HTMLElement>(".rail-foot .primary"));
}
