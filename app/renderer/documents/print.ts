import "./paper.css";

export interface PaperPreset {
  label: string;
  widthMm: number;
  heightMm: number;
}

export const PAPER_PRESETS = {
  a4: { label: "A4", widthMm: 210, heightMm: 297 },
  triple: { label: "三联单", widthMm: 241, heightMm: 139.7 },
} as const satisfies Record<string, PaperPreset>;

/** Style-sheet pixels. */
export const PIXELS_PER_MM = 96 / 25.4;

/** The host may never say that printing is over. */
const CLEAN_UP_AFTER_MS = 30_000;

let endPrinting = () => {};

/** Prints one region on the paper, through the system's dialog and without the rest of the window. */
export async function printElement(element: HTMLElement, paper: PaperPreset = PAPER_PRESETS.a4): Promise<void> {
  // An earlier print may still wait for its notice: its copy must not come out with this one.
  endPrinting();
  const pageSize = document.createElement("style");
  pageSize.textContent = `@page { size: ${paper.widthMm}mm ${paper.heightMm}mm; margin: 0; }`;
  const area = document.createElement("div");
  area.className = "print-area";
  area.append(element.cloneNode(true));
  document.head.append(pageSize);
  document.body.append(area);
  document.body.classList.add("printing");

  let timer: ReturnType<typeof setTimeout> | undefined;
  const cleanUp = () => {
    endPrinting = () => {};
    clearTimeout(timer);
    window.removeEventListener("afterprint", cleanUp);
    document.body.classList.remove("printing");
    area.remove();
    pageSize.remove();
  };
  endPrinting = cleanUp;
  window.addEventListener("afterprint", cleanUp);

  await twoFrames();
  await Promise.all([...area.querySelectorAll("img")].map(settled));
  try {
    window.print();
  } finally {
    // The notice may have come already, while the dialog was open.
    if (endPrinting === cleanUp) timer = setTimeout(cleanUp, CLEAN_UP_AFTER_MS);
  }
}

export const twoFrames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/** Resolves when the picture has loaded or failed. */
export function settled(picture: HTMLImageElement): Promise<void> {
  if (picture.complete) return Promise.resolve();
  return new Promise((resolve) => {
    picture.addEventListener("load", () => resolve(), { once: true });
    picture.addEventListener("error", () => resolve(), { once: true });
  });
}
