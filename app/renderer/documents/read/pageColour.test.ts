/*
 * Pins the limits from which a page counts as colour, and the names given to first pages by their
 * size.
 */
import { expect, test } from "vitest";
import { isColorPage } from "./pageColour";
import { pdfPaperName } from "./pdfInspect";

type Rgb = readonly [red: number, green: number, blue: number];

/** An A4 page as it is drawn for counting, with so many pixels of one colour on white. */
function page(color: Rgb, count: number) {
  // Filling with 255 makes the page white and opaque; the loop below overwrites three bytes a
  // pixel and leaves alpha alone.
  const pixels = new Uint8ClampedArray(358 * 506 * 4).fill(255);
  for (let pixel = 0; pixel < count; pixel++) pixels.set(color, pixel * 4);
  return isColorPage(pixels, 358, 506);
}

// The page has 181,148 pixels. A twentieth is 9057.4, so 9058 faint pixels suffice and 9057 do
// not. 200 strong pixels are just 0.11 %, so there the fixed count decides.
test.each<[string, Rgb, number, boolean]>([
  ["a small red stamp", [200, 30, 40], 200, true],
  ["a speck of red", [200, 30, 40], 199, false],
  ["grey all over", [70, 70, 70], 181_148, false],
  ["a faint tint on a twentieth", [250, 240, 235], 9058, true],
  ["a faint tint on less", [250, 240, 235], 9057, false],
  ["black ink of a print file", [44, 46, 53], 100_000, false],
  ["dark blue", [20, 30, 90], 1000, true],
])("%s", (_, color, count, isColor) => {
  expect(page(color, count)).toBe(isColor);
});

test.each([
  [215, 302, "A4"],
  [216, 297, "216×297mm"],
  [297, 210, "A4"],
  [180, 255, "B5"],
  [300, 200, "300×200mm"],
  [0, 200, ""],
])("a first page of %s by %s mm is called %j", (width, height, name) => {
  expect(pdfPaperName(width, height)).toBe(name);
});
