// How the assistant points at something on a page.

/** The assistant's own panel carries this attribute: what it says is no place on the page. */
export const ASSISTANT_PANEL_ATTRIBUTE = "data-assistant-panel";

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

/** Points at the anchor, else at what bears the label, as soon as the page shows it; false when it never did. */
export async function highlightAnchor(anchorId: string, label = "", tries = 16, intervalMs = 160): Promise<boolean> {
  if (typeof document === "undefined") return false;
  for (let attempt = 0; attempt < tries; attempt++) {
    const place = findPlace(anchorId, withoutBlanks(label));
    if (place) {
      highlightElement(place);
      return true;
    }
    await new Promise((resolve) => setTimeout(resolve, intervalMs));
  }
  return false;
}
