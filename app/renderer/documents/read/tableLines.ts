/** The pixels of a picture, four bytes each. */
export type Pixels = Pick<ImageData, "data" | "width" | "height">;

export interface LineSizes {
  /** How much of the picture's width a line across must cover to be one of a table. */
  across: number;
  /** The same for the height and lines down. */
  down: number;
  /**
   * As a part of the picture's longer side. What is thicker is a dark ground, which may carry white letters.
   */
  thickest: number;
}

/** All three colours of a dark pixel are below this. */
const DARK = 200;
/** Most of a line must be thin: a dark ground is thin only where its letters begin. */
const THIN_SHARE = 0.8;
/** Scans and photographs lie a little askew: a line may leave its row by this part of the picture's longer side. */
const SLANT = 1 / 200;
/** How far a line may move from one place to the next. */
const STEP = 2;

/** Paints the ruled lines of tables white, since text recognition takes them for letters. */
export function stripTableLines({ data, width, height }: Pixels, { across, down, thickest }: LineSizes): void {
  const longer = Math.max(width, height);
  const limits = { thickest: longer * thickest, slack: Math.round(longer * SLANT) };
  const ink = inkOf(data);
  const linesAcross = findLines({ ink, width, height }, { ...limits, shortest: width * across });
  const rest = ink.map((dark, pixel) => (linesAcross[pixel] ? 0 : dark));
  const turned = { ink: turn(rest, width, height), width: height, height: width };
  const linesDown = turn(findLines(turned, { ...limits, shortest: height * down }), height, width);
  for (let pixel = 0; pixel < ink.length; pixel++) {
    if (linesAcross[pixel] || linesDown[pixel]) data.fill(255, pixel * 4, pixel * 4 + 4);
  }
}

/** 1 for each dark pixel. */
interface Ink {
  ink: Uint8Array;
  width: number;
  height: number;
}

function inkOf(data: Uint8ClampedArray): Uint8Array {
  const ink = new Uint8Array(data.length / 4);
  for (let pixel = 0, byte = 0; pixel < ink.length; pixel++, byte += 4) {
    if (Math.max(data[byte] ?? 0, data[byte + 1] ?? 0, data[byte + 2] ?? 0) < DARK) ink[pixel] = 1;
  }
  return ink;
}

/** Rows become columns. */
function turn(ink: Uint8Array, width: number, height: number): Uint8Array {
  const turned = new Uint8Array(ink.length);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) turned[x * height + y] = ink[y * width + x] ?? 0;
  }
  return turned;
}

interface Limits {
  shortest: number;
  thickest: number;
  slack: number;
}

/** 1 for each pixel of a long thin line that runs across. */
function findLines(picture: Ink, limits: Limits): Uint8Array {
  const { ink, width, height } = picture;
  const shortest = Math.max(1, Math.floor(limits.shortest));
  const nearInk = spread(picture, limits.slack);
  const lines = new Uint8Array(ink.length);
  for (let y = 0; y < height; y++) {
    let start = 0;
    for (let x = 0; x <= width; x++) {
      if (x < width && nearInk[y * width + x]) continue;
      // A line that lies askew is found piece by piece, from several rows.
      if (x - start >= shortest) for (const pixel of lineAt(picture, limits, y, start, x)) lines[pixel] = 1;
      start = x + 1;
    }
  }
  return lines;
}

/** 1 for each pixel with ink at most `slack` rows above or below. */
function spread({ ink, width, height }: Ink, slack: number): Uint8Array {
  const near = new Uint8Array(ink.length);
  for (let y = 0; y < height; y++) {
    for (let other = Math.max(0, y - slack); other <= Math.min(height - 1, y + slack); other++) {
      for (let x = 0; x < width; x++) if (ink[other * width + x]) near[y * width + x] = 1;
    }
  }
  return near;
}

/**
 * The line near a row from `start` to `end`, soft edges included. Empty when most of it is missing or thick: then it is
 * letters, or a ground.
 */
function lineAt({ ink, width, height }: Ink, { thickest, slack }: Limits, y: number, start: number, end: number) {
  const pixels: number[] = [];
  let otherPlaces = (end - start) * (1 - THIN_SHARE);
  let middle = y;
  for (let x = start; x < end; x++) {
    const isInk = (row: number) => row >= 0 && row < height && ink[row * width + x] === 1;
    // Once it is found, the line is followed: letters may stand as near to the row.
    const found = nearest(isInk, middle, x === start ? slack : STEP);
    let top = found ?? 0;
    let bottom = found ?? thickest;
    while (bottom - top < thickest && isInk(top - 1)) top--;
    while (bottom - top < thickest && isInk(bottom + 1)) bottom++;
    if (bottom - top >= thickest) {
      if (--otherPlaces < 0) return [];
      continue;
    }
    middle = Math.round((top + bottom) / 2);
    for (let row = Math.max(0, top - 1); row <= Math.min(height - 1, bottom + 1); row++) pixels.push(row * width + x);
  }
  return pixels;
}

function nearest(isInk: (row: number) => boolean, row: number, reach: number): number | undefined {
  for (let away = 0; away <= reach; away++) {
    if (isInk(row - away)) return row - away;
    if (isInk(row + away)) return row + away;
  }
  return undefined;
}
