/*
 * Builds tiny PNG, JPEG and TIFF files byte by byte and checks the size, resolution and page count
 * read from them. The TIFF builder serves twice: for a file of its own and for the Exif data
 * inside a JPEG. Every picture is stored as 2480 by 3508 pixels, so the table of formats states
 * only the resolution expected.
 */
import { expect, test } from "vitest";
import { countTiffPages, readJpegSize, readPictureSize, readPngSize, readTiffSize } from "./pictureHeaders";

const u16 = (value: number) => [value >> 8, value & 255];
const u32 = (value: number) => [...u16(value >>> 16), ...u16(value & 0xffff)];
const text = (letters: string) => Array.from(letters, (letter) => letter.charCodeAt(0));

/**
 * `length` can differ from that of the data, to state a false one. The checksum stays 0, since the
 * reader passes over it.
 */
const chunk = (type: string, data: number[], length = data.length) => [
  ...u32(length),
  ...text(type),
  ...data,
  ...u32(0),
];
/**
 * The extra chunks must stand before IDAT, where the search for a resolution ends.
 */
const png = (...chunks: number[][]) => [
  ...text("\x89PNG\r\n\x1a\n"),
  ...chunk("IHDR", [...u32(2480), ...u32(3508), 8, 2, 0, 0, 0]),
  ...chunks.flat(),
  ...chunk("IDAT", [0, 0, 0, 0]),
];
const density = (perUnit: number, unit: number) => chunk("pHYs", [...u32(perUnit), ...u32(perUnit), unit]);

const segment = (marker: number, data: number[]) => [0xff, marker, ...u16(data.length + 2), ...data];
const jfif = (unit: number, dots: number) =>
  segment(0xe0, [...text("JFIF\0"), 1, 1, unit, ...u16(dots), ...u16(dots), 0, 0]);
const exif = (dpi: number, orientation = 1) =>
  segment(0xe1, [...text("Exif\0\0"), ...tiff({ dpi, unit: 2, orientation })]);
const frame = segment(0xc0, [8, ...u16(3508), ...u16(2480), 3, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
const jpeg = (...segments: number[][]) => [0xff, 0xd8, ...segments.flat()];

/** The width as a long number, the height as a short one. */
function tiff({ dpi = 300, unit = 0, littleEndian = false, orientation = 1, next = 0 }): number[] {
  // `reverse` changes the array itself, so it needs the fresh one that `u16` and `u32` return each
  // time.
  const ordered = (bytes: number[]) => (littleEndian ? bytes.reverse() : bytes);
  const short = (value: number) => ordered(u16(value));
  const long = (value: number) => ordered(u32(value));
  // Twelve bytes each; a short value fills the first two of its four in either byte order. The
  // resolution lies behind the directory, at 8 + 2 + 60 + 4 = 74. Without a unit, tag 999 keeps
  // the entry's place, so that this sum still holds.
  const entries = [
    [...short(256), ...short(4), ...long(1), ...long(2480)],
    [...short(257), ...short(3), ...long(1), ...short(3508), 0, 0],
    [...short(274), ...short(3), ...long(1), ...short(orientation), 0, 0],
    [...short(282), ...short(5), ...long(1), ...long(8 + 2 + 5 * 12 + 4)],
    [...short(unit ? 296 : 999), ...short(3), ...long(1), ...short(unit), 0, 0],
  ];
  const order = text(littleEndian ? "II" : "MM");
  return [...order, ...short(42), ...long(8), ...short(5), ...entries.flat(), ...long(next), ...long(dpi), ...long(1)];
}

const READERS = { png: readPngSize, jpeg: readJpegSize, tiff: readTiffSize };

// Read as a signed number, 0xfffffff4 is -12: the step of 12 + length to the next chunk would be 0
// and the loop would never end.
test.each<[string, keyof typeof READERS, number[], number | undefined]>([
  ["dots per metre", "png", png(density(11811, 1)), 299.9994],
  ["a density without a unit", "png", png(density(11811, 0)), undefined],
  ["a chunk said to be longer than 2 GB", "png", png(chunk("teSt", [0, 0, 0, 0], 0xfffffff4)), undefined],
  ["dots per centimetre", "jpeg", jpeg(jfif(2, 118), frame), 299.72],
  ["dots only in the camera's data", "jpeg", jpeg(jfif(0, 1), exif(300), frame), 300],
  ["two densities, of which the first counts", "jpeg", jpeg(jfif(1, 72), exif(300), frame), 72],
  ["one dot per inch, which means none,", "jpeg", jpeg(jfif(1, 1), frame), undefined],
  ["several FF before a marker", "jpeg", jpeg(jfif(1, 300), [0xff, 0xff, ...frame]), 300],
  ["dots per inch", "tiff", tiff({ unit: 2 }), 300],
  ["dots per centimetre, low byte first", "tiff", tiff({ dpi: 118, unit: 3, littleEndian: true }), 299.72],
  ["a resolution without a unit", "tiff", tiff({}), undefined],
])("%s in a %s file", (_, format, file, dpi) => {
  const bytes = Uint8Array.from(file);
  expect(READERS[format](bytes, bytes.length)).toEqual({ width: 2480, height: 3508, ...(dpi && { dpi }) });
});

test("a photograph taken upright is measured as it is seen", () => {
  // Orientation 6 means lying on its side, so the sides change places.
  const bytes = Uint8Array.from(jpeg(exif(300, 6), frame));
  expect(readPictureSize(bytes, bytes.length)).toEqual({ width: 3508, height: 2480, dpi: 300 });
});

// The second block loses its 8 header bytes, so that its directory begins at `end`, 82, where the
// first one points.
test.each([
  ["two pages", (end: number) => [tiff({ next: end }), tiff({}).slice(8)], 2],
  ["a last page that leads back to the first", () => [tiff({ next: 8 })], 1],
  ["a next page beyond its end", () => [tiff({ next: 100_000 })], 1],
  ["no TIFF in it", () => [png()], 0],
])("a file with %s", async (_, partsFor, pages) => {
  const bytes = partsFor(tiff({}).length).flat();
  expect(await countTiffPages(new Blob([Uint8Array.from(bytes)]))).toBe(pages);
});

test("a file cut off at any place gives a size or nothing, never an error", () => {
  const files = { png: png(density(11811, 1)), jpeg: jpeg(jfif(1, 300), exif(300), frame), tiff: tiff({ unit: 2 }) };
  for (const [format, file] of Object.entries(files)) {
    const bytes = Uint8Array.from(file);
    const read = READERS[format as keyof typeof files];
    for (let length = 0; length < bytes.length; length++) read(bytes, length);
    // At 20 bytes the PNG lacks its height, the JPEG stops before its frame and the TIFF's first
    // entry is incomplete.
    expect(read(bytes, 20)).toBeUndefined();
  }
});
