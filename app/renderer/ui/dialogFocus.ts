import { openLayer } from "./layers";
import { whenQuiet } from "./whenQuiet";

interface OpenDialog {
  /** What had the focus before the dialog. */
  returnTo: Element | null;
  /** Its row and those beside it: a paid order has no 收款 any more, and a deleted one takes its row along. */
  rows: Rows;
}

type Rows = readonly (Element | null | undefined)[];

/** From the bottom to the top. */
const dialogs: OpenDialog[] = [];

/** Those of a dialog that has just closed; the one that takes its place goes back to them. */
let rowsLeft: Rows = [];

/** What something can be entered into. */
const FIELDS = ":is(input, select, textarea):not([readonly])";

/** Longer than between the keys of a word, and shorter than it takes to read the question that has come. */
const QUIET_MS = 600;

const isDrawn = (element: Element) => element.getClientRects().length > 0;

function focusableIn(panel: HTMLElement): HTMLElement[] {
  const candidates = panel.querySelectorAll<HTMLElement>("a[href], button, input, select, textarea, [tabindex]");
  return Array.from(candidates).filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled, [type=hidden]") && isDrawn(element),
  );
}

/** The cursor stands behind the text, which the box of a long name would show the end of. */
function enter(target: HTMLElement) {
  target.focus();
  target.scrollLeft = 0;
}

function firstTarget(panel: HTMLElement): HTMLElement {
  const focusable = focusableIn(panel);
  const find = (what: string) => focusable.find((element) => element.matches(what));
  return find(FIELDS) ?? find("[data-focus-first]") ?? focusable[0] ?? panel;
}

/** Tab goes round inside the panel; in the middle of it the browser moves the focus itself. */
function cycleFocus(panel: HTMLElement, event: KeyboardEvent) {
  const focusable = focusableIn(panel);
  const first = focusable[0] ?? panel;
  const last = focusable.at(-1) ?? panel;
  const active = document.activeElement;
  const inside = panel.contains(active) && active !== panel;
  if (inside && active !== (event.shiftKey ? first : last)) return;
  event.preventDefault();
  (inside && event.shiftKey ? last : first).focus();
}

/** Lets Tab go on from a row and not from the top of the page. No button has the focus, so that Enter does nothing. */
function goOnFrom(row: HTMLElement) {
  const isFocusable = row.hasAttribute("tabindex");
  if (!isFocusable) row.tabIndex = -1;
  row.focus({ preventScroll: true });
  row.blur();
  if (!isFocusable) row.removeAttribute("tabindex");
}

function giveBack({ returnTo, rows }: OpenDialog) {
  // The answer has led to a field already, as in the next order.
  if (document.activeElement?.matches(FIELDS)) return;
  const row = rows.find((element) => element?.isConnected);
  if (returnTo instanceof HTMLElement && returnTo.isConnected && returnTo !== document.body) returnTo.focus();
  else if (row instanceof HTMLElement) goOnFrom(row);
}

/**
 * Moves the focus into the dialog, keeps it there and closes on Escape while the dialog is on top.
 * The returned function gives the focus back. `opener` is what had the focus before anything was drawn.
 * A dialog that `comesByItself` leaves the word that is being typed where it belongs, and then takes the focus.
 */
export function holdFocus(
  panel: HTMLElement,
  opener: Element | null,
  onEscape: () => void,
  comesByItself = false,
): () => void {
  const active = document.activeElement;
  const returnTo = panel.contains(active) ? opener : active;
  const row = returnTo?.closest("tr");
  const rows = row ? [row, row.nextElementSibling, row.previousElementSibling] : rowsLeft;
  const dialog: OpenDialog = { returnTo, rows };
  let stopWaiting = () => {};
  if (comesByItself && active?.matches(FIELDS) && !panel.contains(active)) {
    stopWaiting = whenQuiet(QUIET_MS, () => {
      if (document.activeElement === active) enter(firstTarget(panel));
    });
  } else if (!panel.contains(active)) enter(firstTarget(panel));
  dialogs.push(dialog);
  const closeLayer = openLayer({ onEscape, onTab: (event) => cycleFocus(panel, event) });

  return () => {
    stopWaiting();
    closeLayer();
    const place = dialogs.indexOf(dialog);
    dialogs.splice(place, 1);
    const above = dialogs[place];
    if (!above) {
      giveBack(dialog);
      rowsLeft = dialog.rows;
      queueMicrotask(() => {
        rowsLeft = [];
      });
    } else if (!above.returnTo?.isConnected) {
      // The dialog above was opened from this one, which is gone: it returns to where this one would have.
      above.returnTo = dialog.returnTo;
      above.rows = dialog.rows;
    }
  };
}
