const withoutSpaces = (text: string | null) => (text ?? "").replace(/\s/g, "");

/** Whether a text leaves the space that its element has for it. Rounded widths would miss one that lacks half a pixel. */
function isCut(element: Element): boolean {
  const content = document.createRange();
  content.selectNodeContents(element);
  const text = content.getBoundingClientRect();
  const box = element.getBoundingClientRect();
  const { paddingLeft, paddingRight } = getComputedStyle(element);
  return (
    text.left < box.left + Number.parseFloat(paddingLeft) || text.right > box.right - Number.parseFloat(paddingRight)
  );
}

/** A tooltip gives the whole text of what is cut. Where all of it can be read it would only cover the next row. */
function isNeedless(tip: string, element: Element): boolean {
  // biome-ignore lint/performance/useDomNodeTextContent: what a low window hides can not be read.
  const text = element instanceof HTMLElement ? element.innerText : element.textContent;
  return withoutSpaces(text).includes(withoutSpaces(tip)) && !isCut(element);
}

/** Puts the tooltip of what the pointer is over aside for as long, where it only repeats what can be read. */
export function hideNeedlessTips(): void {
  let putBack = () => {};
  document.addEventListener("pointerover", ({ target }) => {
    putBack();
    putBack = () => {};
    const element = target instanceof Element ? target.closest("[title]") : null;
    const tip = element?.getAttribute("title");
    if (!element || !tip || !isNeedless(tip, element)) return;
    element.removeAttribute("title");
    putBack = () => {
      // Meanwhile it may have been given another.
      if (!element.hasAttribute("title")) element.setAttribute("title", tip);
    };
  });
}
