import type { Pixels } from "./tableLines";

/** Blocks along the picture's longer side. Each is judged by its own paper. */
const BLOCKS = 60;
/** This part of a block is at least as bright as its paper. */
const PAPER_SHARE = 0.1;
/** Darker ones are no paper in the shade but a dark ground, and stay dark. */
const DARKEST_PAPER = 100;

/** Makes a picture grey and its paper white, however the light fell on it. */
export function whitenPaper({ data, width, height }: Pixels): void {
  const size = Math.max(8, Math.round(Math.max(width, height) / BLOCKS));
  const columns = Math.ceil(width / size);
  const rows = Math.ceil(height / size);
  const grey = new Uint8Array(width * height);
  for (let pixel = 0, byte = 0; pixel < grey.length; pixel++, byte += 4) {
    grey[pixel] = 0.3 * (data[byte] ?? 0) + 0.59 * (data[byte + 1] ?? 0) + 0.11 * (data[byte + 2] ?? 0);
  }

  const blocks = Array.from({ length: columns * rows }, (_, block) =>
    paperOf(grey, width, height, { size, left: (block % columns) * size, top: Math.floor(block / columns) * size }),
  );
  // A block full of ink takes the paper beside it.
  const paper = blocks.map((_, block) => {
    const [column, row] = [block % columns, Math.floor(block / columns)];
    let brightest = DARKEST_PAPER;
    for (let y = Math.max(0, row - 1); y <= Math.min(rows - 1, row + 1); y++) {
      for (let x = Math.max(0, column - 1); x <= Math.min(columns - 1, column + 1); x++) {
        brightest = Math.max(brightest, blocks[y * columns + x] ?? 0);
      }
    }
    return brightest;
  });

  const paperAt = (column: number, row: number) => paper[row * columns + column] ?? 255;
  for (let y = 0; y < height; y++) {
    // From the middle of one block to that of the next the light changes evenly.
    const down = Math.min(rows - 1, Math.max(0, (y + 0.5) / size - 0.5));
    const row = Math.floor(down);
    const nextRow = Math.min(rows - 1, row + 1);
    for (let x = 0; x < width; x++) {
      const across = Math.min(columns - 1, Math.max(0, (x + 0.5) / size - 0.5));
      const column = Math.floor(across);
      const nextColumn = Math.min(columns - 1, column + 1);
      const above = mix(paperAt(column, row), paperAt(nextColumn, row), across - column);
      const below = mix(paperAt(column, nextRow), paperAt(nextColumn, nextRow), across - column);
      const pixel = y * width + x;
      const light = (255 * (grey[pixel] ?? 0)) / mix(above, below, down - row);
      const byte = pixel * 4;
      data[byte] = light;
      data[byte + 1] = light;
      data[byte + 2] = light;
    }
  }
}

const mix = (from: number, to: number, share: number) => from + (to - from) * share;

function paperOf(
  grey: Uint8Array,
  width: number,
  height: number,
  { size, left, top }: { size: number; left: number; top: number },
): number {
  const counts = new Uint32Array(256);
  let total = 0;
  for (let y = top; y < Math.min(height, top + size); y++) {
    for (let x = left; x < Math.min(width, left + size); x++) {
      const light = grey[y * width + x] ?? 0;
      counts[light] = (counts[light] ?? 0) + 1;
      total++;
    }
  }
  let light = 255;
  for (let brighter = counts[255] ?? 0; light > 0 && brighter < total * PAPER_SHARE; brighter += counts[light] ?? 0)
    light--;
  return light;
}
