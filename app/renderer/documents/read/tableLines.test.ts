import { expect, test } from "vitest";
import { whitenPaper } from "./paperLight";
import { type Pixels, stripTableLines } from "./tableLines";

/** A picture in which each pixel with a true answer is black. */
function picture(width: number, height: number, isBlack: (x: number, y: number) => boolean, paper = 255): Pixels {
  const data = new Uint8ClampedArray(width * height * 4).fill(255);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) data.fill(isBlack(x, y) ? 0 : paper, (y * width + x) * 4, (y * width + x) * 4 + 3);
  }
  return { data, width, height };
}

const isDark = ({ data, width }: Pixels, x: number, y: number) => (data[(y * width + x) * 4] ?? 255) < 200;
function countDark(picture: Pixels): number {
  let count = 0;
  for (let pixel = 0; pixel < picture.width * picture.height; pixel++) if (isDark(picture, pixel, 0)) count++;
  return count;
}
const sizes = { across: 0.35, down: 0.25, thickest: 0.014 };

test.each([
  [350, false],
  [349, true],
])("a line of %i pixels in a picture 1000 wide stays: %s", (length, stays) => {
  const line = picture(1000, 100, (x, y) => y === 50 && x >= 100 && x < 100 + length);
  stripTableLines(line, sizes);
  expect(isDark(line, 200, 50)).toBe(stays);
});

test("a table that lies askew loses its lines and keeps its letters", () => {
  // A line across that falls by 2 %, one down, and a letter's stroke close above the first.
  const isLetter = (x: number, y: number) => x >= 300 && x < 320 && y >= 76 && y < 98;
  const isLine = (x: number, y: number) => Math.abs(y - 100 - x * 0.02) < 1.5 || Math.abs(x - 500) < 2;
  const table = picture(1000, 400, (x, y) => isLine(x, y) || isLetter(x, y));
  stripTableLines(table, sizes);
  expect(countDark(table)).toBe(20 * 22);
  expect(isDark(table, 310, 80)).toBe(true);
});

test("a dark ground with white letters stays", () => {
  const isLetter = (x: number, y: number) => x % 100 < 20 && y >= 45 && y < 65;
  const head = picture(1000, 110, (x, y) => y >= 35 && y < 75 && !isLetter(x, y));
  const before = countDark(head);
  stripTableLines(head, sizes);
  expect(countDark(head)).toBe(before);
});

test("paper in the shade becomes white, ink stays dark, and so does a dark screen", () => {
  const shaded = picture(400, 300, (x, y) => x % 20 < 3 && y % 20 < 10, 150);
  whitenPaper(shaded);
  expect([shaded.data[10 * 4], isDark(shaded, 41, 45)]).toEqual([255, true]);
  const screen = picture(400, 300, () => false, 30);
  whitenPaper(screen);
  expect(isDark(screen, 200, 150)).toBe(true);
});
