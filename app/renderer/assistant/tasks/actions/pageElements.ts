// How the assistant points at something on a page.

/** The assistant's own panel carries this attribute: what it says is no place on the page. */
const ASSISTANT_PANEL_ATTRIBUTE = "data-assistant-panel";

const FLASH_CLASS = "assistant-hint";
const FLASH_MS = 3_600;

const LABELS = "label, th, legend, .muted, span";
const AROUND_LABEL = ".field, .row, .sum, .take, .due, .card";

let flashed: { element: Element; timer: ReturnType<typeof setTimeout> } | undefined;

export function isElementVisible(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0;
}

/** Marks the element for a moment and brings it into view. Only one is marked at a time. */
export function highlightElement(element: Element): void {
  endFlash();
  element.classList.add(FLASH_CLASS);
  flashed = { element, timer: setTimeout(endFlash, FLASH_MS) };
  element.scrollIntoView({ block: "center", inline: "nearest", behavior: "smooth" });
}

function endFlash() {
  clearTimeout(flashed?.timer);
  flashed?.element.classList.remove(FLASH_CLASS);
  flashed = undefined;
}

const findVisible = (selector: string, matches: (element: Element) => boolean = () => true) =>
  [...document.querySelectorAll(selector)].find(
    (element) => !element.closest(`[${ASSISTANT_PANEL_ATTRIBUTE}]`) && isElementVisible(element) && matches(element),
  );

const withoutBlanks = (text: string | null) => (text ?? "").replace(/\s/g, "");

function findPlace(anchorId: string, label: string): Element | undefined {
  const anchor = findVisible(`[data-ai-anchor="${CSS.escape(anchorId)}"]`);
  if (anchor || !label) return anchor;
  const named = findVisible(LABELS, (element) => withoutBlanks(element.textContent).includes(label));
  return named?.closest(AROUND_LABEL) ?? named;
}

const BUTTONS = "button, a.btn, [role=tab], [role=button]";

/** How a button's text fits what is looked for, the best first. Two characters stand inside of many texts. */
const FITS: readonly ((text: string, wanted: string) => boolean)[] = [
  (text, wanted) => text === wanted,
  (text, wanted) => text.startsWith(wanted),
  (text, wanted) => wanted.length > 2 && text.includes(wanted),
];

/** The button whose text fits best; of equal ones the first that can be pressed. */
function findPageButton(label: string): Element | undefined {
  const wanted = withoutBlanks(label.replace(/[「」]/g, ""));
  if (!wanted) return undefined;
  const texts = (button: Element) => [button.textContent, button.getAttribute("aria-label")].map(withoutBlanks);
  for (const fits of FITS) {
    const matches = (button: Element) => texts(button).some((text) => fits(text, wanted));
    const found =
      findVisible(BUTTONS, (button) => !button.matches(":disabled") && matches(button)) ??
      findVisible(BUTTONS, matches);
    if (found) return found;
  }
  return undefined;
}

/** Points at the anchor, else at what bears the label, as soon as the page shows it; false when it never did. */
export const highlightAnchor = (anchorId: string, label = "", tries = 16, intervalMs = 160): Promise<boolean> =>
  highlightFound(() => findPlace(anchorId, withoutBlanks(label)), tries, intervalMs);

/** Points at a button as soon as the page shows it; false when it never did. */
export const highlightPageButton = (label: string): Promise<boolean> =>
  highlightFound(() => findPageButton(label), 16, 160);

async function highlightFound(find: () => Element | undefined, tries: number, intervalMs: number): Promise<boolean> {
  if (typeof document === "undefined") return false;
  for (let attempt = 0; attempt < tries; attempt++) {
    const place = find();
    if (place) {
      highlightElement(place);
      return true;
    }
    await new Promise((resolve) => setTimeout(resolve, intervalMs));
  }
  return false;
}
