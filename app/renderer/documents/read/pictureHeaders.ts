import { roundQty } from "../../core/basics/numbers";

// A picture's size in pixels and its resolution, from the first bytes of the file alone. What does not fit into the
// bytes at hand gives nothing.

export interface PictureSize {
  width: number;
  height: number;
  /** Dots per inch, when the file states them. */
  dpi?: number;
}

const CM_PER_INCH = 2.54;
const METRES_PER_INCH = 0.0254;

const viewOf = (bytes: Uint8Array, length: number) =>
  new DataView(bytes.buffer, bytes.byteOffset, Math.min(length, bytes.length));

const textAt = (view: DataView, start: number, length: number) =>
  start + length > view.byteLength
    ? ""
    : String.fromCharCode(...new Uint8Array(view.buffer, view.byteOffset + start, length));

/** Some programs write "1 per inch" for a picture without a resolution: a photograph would be 100 m wide. */
const LOWEST_DPI = 5;

/** As the picture is seen: cameras store it lying on its side and say so. */
const sizeOf = (width: number, height: number, dpi = 0, isTurned = false): PictureSize => ({
  ...(isTurned ? { width: height, height: width } : { width, height }),
  ...(dpi >= LOWEST_DPI && { dpi }),
});

export function readPngSize(bytes: Uint8Array, length: number): PictureSize | undefined {
  const view = viewOf(bytes, length);
  if (textAt(view, 0, 8) !== "\x89PNG\r\n\x1a\n" || textAt(view, 12, 4) !== "IHDR" || view.byteLength < 24) {
    return undefined;
  }
  return sizeOf(view.getUint32(16), view.getUint32(20), pngResolution(view));
}

function pngResolution(view: DataView): number | undefined {
  // A chunk is its length, its type, the data and a checksum of 4 bytes.
  for (let start = 8; start + 16 < view.byteLength; ) {
    const length = view.getUint32(start);
    const type = textAt(view, start + 4, 4);
    if (type === "IDAT" || length > view.byteLength) return undefined;
    if (type === "pHYs") {
      if (start + 17 > view.byteLength) return undefined;
      const perMetre = view.getUint8(start + 16) === 1 ? view.getUint32(start + 8) : 0;
      return perMetre > 0 ? roundQty(perMetre * METRES_PER_INCH) : undefined;
    }
    start += 12 + length;
  }
  return undefined;
}

/** True for the markers that begin a picture's own data and tell its size. */
const isFrame = (marker: number) => marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);

const hasNoLength = (marker: number) => marker === 0x01 || (marker >= 0xd0 && marker <= 0xd8);

export function readJpegSize(bytes: Uint8Array, length: number): PictureSize | undefined {
  const view = viewOf(bytes, length);
  if (view.byteLength < 4 || view.getUint16(0) !== 0xffd8) return undefined;
  let dpi: number | undefined;
  let isTurned = false;
  for (let start = 2; start + 4 <= view.byteLength; ) {
    const marker = view.getUint8(start + 1);
    // Any number of FF may stand before a marker.
    if (view.getUint8(start) !== 0xff || marker === 0xff) {
      start += 1;
      continue;
    }
    if (hasNoLength(marker)) {
      start += 2;
      continue;
    }
    const size = view.getUint16(start + 2);
    const data = start + 4;
    if (size < 2 || start + 2 + size > view.byteLength) return undefined;
    if (marker === 0xe0 && size >= 14 && textAt(view, data, 4) === "JFIF") dpi = jfifResolution(view, data) ?? dpi;
    if (marker === 0xe1 && size >= 16 && textAt(view, data, 4) === "Exif") {
      const camera = readTiffBlock(bytes, data + 6, view.byteLength);
      dpi ??= camera.dpi;
      isTurned ||= camera.isTurned ?? false;
    }
    if (isFrame(marker) && size >= 8) {
      const [height, width] = [view.getUint16(data + 1), view.getUint16(data + 3)];
      return width > 0 && height > 0 ? sizeOf(width, height, dpi, isTurned) : undefined;
    }
    start += 2 + size;
  }
  return undefined;
}

function jfifResolution(view: DataView, data: number): number | undefined {
  const density = view.getUint16(data + 8);
  if (density === 0) return undefined;
  const unit = view.getUint8(data + 7);
  if (unit === 1) return density;
  return unit === 2 ? roundQty(density * CM_PER_INCH) : undefined;
}

interface TiffEntry {
  type: number;
  count: number;
  /** Where the value lies within the bytes. */
  position: number;
}

const TAG = {
  width: 256,
  height: 257,
  orientation: 274,
  xResolution: 282,
  yResolution: 283,
  resolutionUnit: 296,
} as const;
/** The first of the orientations that show a picture lying on its side. */
const FIRST_TURNED = 5;
const SHORT = 3;
const LONG = 4;
const RATIONAL = 5;
/** Bytes of one value, by the type's number. */
const TYPE_SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8];

interface TiffTags {
  littleEndian: boolean;
  tags: Map<number, TiffEntry>;
}

/** Whether the low byte comes first in the TIFF block that begins at `start`; nothing when none does. */
function isLittleEndian(view: DataView, start: number): boolean | undefined {
  const order = textAt(view, start, 2);
  const littleEndian = order === "II";
  if (start + 8 > view.byteLength || !(littleEndian || order === "MM")) return undefined;
  return view.getUint16(start + 2, littleEndian) === 42 ? littleEndian : undefined;
}

/** The wanted entries of the first directory in the TIFF block that begins at `start`. */
export function readTiffTags(
  bytes: Uint8Array,
  start: number,
  length: number,
  wanted: readonly number[],
): TiffTags | undefined {
  const view = viewOf(bytes, length);
  const littleEndian = isLittleEndian(view, start);
  if (littleEndian === undefined) return undefined;
  return readDirectory(view, start + view.getUint32(start + 4, littleEndian), { start, littleEndian, wanted });
}

/** `start`: where the block begins, below 0 when that lies before the bytes at hand. */
function readDirectory(
  view: DataView,
  directory: number,
  { start, littleEndian, wanted }: { start: number; littleEndian: boolean; wanted: readonly number[] },
): TiffTags | undefined {
  if (directory + 2 > view.byteLength) return undefined;

  const tags = new Map<number, TiffEntry>();
  const entries = view.getUint16(directory, littleEndian);
  for (let index = 0; index < entries; index++) {
    const entry = directory + 2 + index * 12;
    if (entry + 12 > view.byteLength) break;
    const tag = view.getUint16(entry, littleEndian);
    if (!wanted.includes(tag)) continue;
    const type = view.getUint16(entry + 2, littleEndian);
    const count = view.getUint32(entry + 4, littleEndian);
    const size = count * (TYPE_SIZES[type] ?? 0);
    if (size === 0) continue;
    const position = size <= 4 ? entry + 8 : start + view.getUint32(entry + 8, littleEndian);
    if (position >= 0 && position + Math.min(size, 8) <= view.byteLength) tags.set(tag, { type, count, position });
  }
  return { littleEndian, tags };
}

/** What the TIFF block at `start` tells: a TIFF file's own, or the Exif data inside a JPEG. */
export const readTiffBlock = (bytes: Uint8Array, start: number, length: number): TiffFacts =>
  factsOf(viewOf(bytes, length), readTiffTags(bytes, start, length, Object.values(TAG)));

type TiffFacts = Partial<PictureSize> & { isTurned?: boolean };

function factsOf(view: DataView, block: TiffTags | undefined): TiffFacts {
  if (!block) return {};
  const { littleEndian, tags } = block;
  const whole = (tag: number) => {
    const entry = tags.get(tag);
    if (entry?.type === SHORT) return view.getUint16(entry.position, littleEndian);
    return entry?.type === LONG ? view.getUint32(entry.position, littleEndian) : undefined;
  };

  const resolution = tags.get(TAG.xResolution);
  const perUnit =
    resolution?.type === RATIONAL
      ? view.getUint32(resolution.position, littleEndian) / view.getUint32(resolution.position + 4, littleEndian)
      : 0;
  const inches = { 2: 1, 3: CM_PER_INCH }[whole(TAG.resolutionUnit) ?? 0] ?? 0;
  // Infinite or no number when the file divides by 0; then it states none.
  const dpi = roundQty(perUnit * inches);
  const isTurned = (whole(TAG.orientation) ?? 1) >= FIRST_TURNED;
  return { width: whole(TAG.width), height: whole(TAG.height), isTurned, ...(dpi && { dpi }) };
}

const tiffSizeOf = ({ width, height, dpi, isTurned }: TiffFacts) =>
  width && height ? sizeOf(width, height, dpi, isTurned) : undefined;

export const readTiffSize = (bytes: Uint8Array, length: number): PictureSize | undefined =>
  tiffSizeOf(readTiffBlock(bytes, 0, length));

/** A directory with the values that stand beside it. */
const DIRECTORY_BYTES = 64 * 1024;
const BYTES_BEFORE_DIRECTORY = 4 * 1024;

/** Most programs write the directory of a TIFF file behind its picture, far from the first bytes. */
export async function readFarTiffSize(file: Blob): Promise<PictureSize | undefined> {
  const head = await viewOfFile(file, 0, 8);
  const littleEndian = isLittleEndian(head, 0);
  if (littleEndian === undefined) return undefined;
  const directory = head.getUint32(4, littleEndian);
  const start = Math.max(0, directory - BYTES_BEFORE_DIRECTORY);
  const view = await viewOfFile(file, start, DIRECTORY_BYTES);
  const wanted = Object.values(TAG);
  return tiffSizeOf(factsOf(view, readDirectory(view, directory - start, { start: -start, littleEndian, wanted })));
}

const viewOfFile = async (file: Blob, start: number, length: number) =>
  new DataView(await file.slice(start, start + length).arrayBuffer());

/** Whatever the file's name says: pictures are often renamed on their way. */
export const readPictureSize = (bytes: Uint8Array, length: number): PictureSize | undefined =>
  readPngSize(bytes, length) ?? readJpegSize(bytes, length) ?? readTiffSize(bytes, length);

const MOST_TIFF_PAGES = 2000;
const SUBFILE_TYPE = 254;

/** Scanners put several pages into one TIFF, one directory for each, anywhere in the file. 0 for other files. */
export async function countTiffPages(file: Blob): Promise<number> {
  const head = await viewOfFile(file, 0, 8);
  const littleEndian = isLittleEndian(head, 0);
  if (littleEndian === undefined) return 0;
  const seen = new Set<number>();
  let pages = 0;
  for (let start = head.getUint32(4, littleEndian); start > 0 && !seen.has(start) && pages < MOST_TIFF_PAGES; ) {
    seen.add(start);
    const count = await viewOfFile(file, start, 2);
    if (count.byteLength < 2) break;
    const size = count.getUint16(0, littleEndian) * 12;
    const directory = await viewOfFile(file, start + 2, size + 4);
    if (directory.byteLength < size + 4) break;
    const places = Array.from({ length: size / 12 }, (_, index) => index * 12);
    const type = places.find((place) => directory.getUint16(place, littleEndian) === SUBFILE_TYPE);
    // An odd number marks a small copy of another page.
    if (type === undefined || directory.getUint32(type + 8, littleEndian) % 2 === 0) pages += 1;
    start = directory.getUint32(size, littleEndian);
  }
  return pages;
}
