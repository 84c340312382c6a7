// Whether a drawn page would be charged as a colour page.

/** A pixel of a colour that one sees, and one of a faint tint. */
const STRONG = { brightness: 60, chroma: 25, saturation: 0.12 };
const WEAK = { brightness: 40, chroma: 8, saturation: 0.03 };

/** As many strong pixels make a colour page, however large it is. */
const STRONG_PIXELS = 200;
const STRONG_SHARE = 0.002;
const WEAK_SHARE = 0.05;

/** The PDF engine draws pure black ink as 44, 46, 53, and thinner black on the line from there to white. */
const isBlackInk = (red: number, green: number, blue: number) =>
  red <= green && green <= blue && blue < 100 && blue - red <= 9;

/** Takes the pixels of a page on white, four bytes each. */
export function isColorPage(pixels: Uint8ClampedArray, width: number, height: number): boolean {
  const total = Math.max(1, width * height);
  let strong = 0;
  let weak = 0;
  for (let index = 0; index < pixels.length; index += 4) {
    const [red = 0, green = 0, blue = 0] = [pixels[index], pixels[index + 1], pixels[index + 2]];
    const brightness = Math.max(red, green, blue);
    const chroma = brightness - Math.min(red, green, blue);
    if (chroma === 0 || isBlackInk(red, green, blue)) continue;
    const reaches = (least: typeof STRONG) =>
      brightness >= least.brightness && chroma >= least.chroma && chroma / brightness >= least.saturation;
    if (reaches(STRONG)) strong++;
    else if (reaches(WEAK)) weak++;
  }
  return strong >= STRONG_PIXELS || strong / total >= STRONG_SHARE || weak / total >= WEAK_SHARE;
}
