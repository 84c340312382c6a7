// Draws a laid-out part of the window the way the browser itself would: its copy and the style sheets go into
// an SVG picture, which stays sharp at every scale because the browser draws the text anew each time.

/** A region as a picture that can be drawn whole or in part, at any scale. Sizes are style-sheet pixels. */
export interface RegionPicture {
  width: number;
  height: number;
  image: HTMLImageElement;
}

const SVG = "http://www.w3.org/2000/svg";
// What XML cannot hold, lone halves of character pairs included; a customer's name may carry such things.
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to be removed.
const NOT_XML = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]|\p{Surrogate}/gu;

/** Takes the picture of an element as it is laid out now. `adjust` may change the copy before it is drawn. */
export async function takePicture(element: HTMLElement, adjust?: (copy: HTMLElement) => void): Promise<RegionPicture> {
  // Of an element that has left the window the picture would be blank.
  if (!element.isConnected) throw new Error("预览已关闭，请重新打开后再导出");
  const box = element.getBoundingClientRect();
  const width = Math.max(1, box.width || element.offsetWidth);
  const height = Math.max(1, box.height || element.offsetHeight);

  const copy = element.cloneNode(true) as HTMLElement;
  await embedPictures(element, copy);
  adjust?.(copy);
  Object.assign(copy.style, {
    boxSizing: "border-box",
    width: `${width}px`,
    margin: "0",
    position: "relative",
    inset: "auto",
    transform: "none",
  });

  const svg = document.createElementNS(SVG, "svg");
  copyAttributes(document.documentElement, svg);
  svg.setAttribute("width", String(width));
  svg.setAttribute("height", String(height));
  const styles = document.createElementNS(SVG, "style");
  styles.textContent = `${activeRules()} * { animation: none !important; transition: none !important; }`;
  const frame = document.createElementNS(SVG, "foreignObject");
  frame.setAttribute("width", "100%");
  frame.setAttribute("height", "100%");
  frame.append(withAncestors(element, copy));
  svg.append(styles, frame);

  const source = new XMLSerializer().serializeToString(svg).replace(NOT_XML, "");
  const image = new Image();
  image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(source)}`;
  await image.decode();
  return { width, height, image };
}

/** Draws part of a region at the place and scale in which the context stands. */
export function drawPart(context: CanvasRenderingContext2D, region: RegionPicture, top: number, height: number) {
  context.save();
  context.beginPath();
  context.rect(0, 0, region.width, height);
  context.clip();
  context.drawImage(region.image, 0, -top, region.width, region.height);
  context.restore();
}

/** The ancestors give the copy the styles that it has by place and inheritance, but no box of their own. */
function withAncestors(element: HTMLElement, copy: HTMLElement): HTMLElement {
  let outermost = copy;
  for (let ancestor = element.parentElement; ancestor; ancestor = ancestor.parentElement) {
    const shell = ancestor.cloneNode(false) as HTMLElement;
    shell.style.display = "contents";
    shell.append(outermost);
    outermost = shell;
  }
  return outermost;
}

/** The theme, the scale and the density stand on the root element; the picture's own root takes its place. */
function copyAttributes(from: Element, to: Element) {
  for (const { name, value } of from.attributes) to.setAttribute(name, value);
}

/** All style rules in force. Width queries are answered here: inside the picture they would see its own size. */
const activeRules = () => [...document.styleSheets].map(rulesOf).join("\n");

function rulesOf({ cssRules }: { cssRules: CSSRuleList }): string {
  return [...cssRules].map(textOfRule).join("\n");
}

function textOfRule(rule: CSSRule): string {
  if (rule instanceof CSSMediaRule) return matchMedia(rule.conditionText).matches ? rulesOf(rule) : "";
  if (!(rule instanceof CSSGroupingRule)) return rule.cssText;
  return `${rule.cssText.slice(0, rule.cssText.indexOf("{"))}{${rulesOf(rule)}}`;
}

/** A picture cannot load others: those of the region go into the copy as data. One that fails stays blank. */
async function embedPictures(element: HTMLElement, copy: HTMLElement) {
  const originals = element.querySelectorAll<HTMLImageElement | HTMLCanvasElement>("img, canvas");
  const copies = copy.querySelectorAll<HTMLElement>("img, canvas");
  await Promise.all(
    [...originals].map(async (original, index) => {
      const place = copies[index];
      if (!place) return;
      const embedded = new Image();
      copyAttributes(place, embedded);
      embedded.removeAttribute("srcset");
      embedded.removeAttribute("loading");
      embedded.src = await dataUrlOf(original).catch(() => "");
      place.replaceWith(embedded);
    }),
  );
}

async function dataUrlOf(source: HTMLImageElement | HTMLCanvasElement): Promise<string> {
  if (source instanceof HTMLCanvasElement) return source.toDataURL();
  if (source.src.startsWith("data:")) return source.src;
  // Loaded anew with permission to read it: the page may show a picture of another origin without.
  const readable = new Image();
  readable.crossOrigin = "anonymous";
  readable.src = source.currentSrc || source.src;
  await readable.decode();
  const canvas = document.createElement("canvas");
  canvas.width = readable.naturalWidth;
  canvas.height = readable.naturalHeight;
  canvas.getContext("2d")?.drawImage(readable, 0, 0);
  return canvas.toDataURL();
}
