/** A picture on a PDF page. Sizes and places are millimetres from the page's top left corner. */
export interface PlacedJpeg {
  bytes: Uint8Array;
  /** Pixels of the picture itself. */
  pixelWidth: number;
  pixelHeight: number;
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface PdfPage {
  picture: PlacedJpeg;
  /** A number in small grey type in the bottom right corner. */
  number?: number;
}

const POINTS_PER_MM = 72 / 25.4;
const PAGE_NUMBER_SIZE = 9;
const PAGE_NUMBER_GREY = 120 / 255;
/** Helvetica's digits are all this wide, in parts of the type size. */
const DIGIT_WIDTH = 0.556;

const points = (mm: number) => (mm * POINTS_PER_MM).toFixed(3);

/** Writes a PDF document in which every page holds one picture. */
export function buildPdf(pages: readonly PdfPage[], widthMm: number, heightMm: number): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder();
  const chunks: Uint8Array[] = [];
  const offsets: number[] = [];
  let length = 0;
  const write = (chunk: string | Uint8Array) => {
    const bytes = typeof chunk === "string" ? encoder.encode(chunk) : chunk;
    chunks.push(bytes);
    length += bytes.length;
  };
  /** Objects are numbered in the order in which they are written, from 1. */
  const writeObject = (dictionary: string, stream?: string | Uint8Array) => {
    offsets.push(length);
    write(`${offsets.length} 0 obj\n`);
    if (stream === undefined) write(`<<${dictionary}>>`);
    else {
      write(`<<${dictionary}/Length ${stream.length}>>\nstream\n`);
      write(stream);
      write("\nendstream");
    }
    write("\nendobj\n");
  };

  // Each page takes three objects: the page, what it draws, and the picture.
  const FIRST_PAGE = 4;
  const pageObject = (index: number) => FIRST_PAGE + index * 3;
  write("%PDF-1.4\n%\u00e2\u00e3\u00cf\u00d3\n");
  writeObject("/Type/Catalog/Pages 2 0 R");
  writeObject(
    `/Type/Pages/Count ${pages.length}/Kids[${pages.map((_, index) => `${pageObject(index)} 0 R`).join(" ")}]`,
  );
  writeObject("/Type/Font/Subtype/Type1/BaseFont/Helvetica");
  pages.forEach(({ picture, number }, index) => {
    const own = pageObject(index);
    writeObject(
      `/Type/Page/Parent 2 0 R/MediaBox[0 0 ${points(widthMm)} ${points(heightMm)}]/Contents ${own + 1} 0 R` +
        `/Resources<</Font<</F 3 0 R>>/XObject<</P ${own + 2} 0 R>>>>`,
    );
    const bottom = heightMm - picture.top - picture.height;
    const size = `${points(picture.width)} 0 0 ${points(picture.height)}`;
    writeObject("", `q ${size} ${points(picture.left)} ${points(bottom)} cm /P Do Q${pageNumber(number, widthMm)}`);
    writeObject(
      `/Type/XObject/Subtype/Image/Width ${picture.pixelWidth}/Height ${picture.pixelHeight}` +
        "/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/DCTDecode",
      picture.bytes,
    );
  });

  const tableStart = length;
  const entries = offsets.map((offset) => `${String(offset).padStart(10, "0")} 00000 n \n`);
  write(`xref\n0 ${offsets.length + 1}\n0000000000 65535 f \n${entries.join("")}`);
  write(`trailer\n<</Size ${offsets.length + 1}/Root 1 0 R>>\nstartxref\n${tableStart}\n%%EOF\n`);

  const file = new Uint8Array(length);
  let position = 0;
  for (const chunk of chunks) {
    file.set(chunk, position);
    position += chunk.length;
  }
  return file;
}

/** Right-aligned 8 mm from the right edge and 6 mm from the bottom. */
function pageNumber(number: number | undefined, widthMm: number): string {
  if (number === undefined) return "";
  const text = String(number);
  const left = widthMm - 8 - (text.length * DIGIT_WIDTH * PAGE_NUMBER_SIZE) / POINTS_PER_MM;
  const grey = PAGE_NUMBER_GREY.toFixed(3);
  return `\nBT /F ${PAGE_NUMBER_SIZE} Tf ${grey} g ${points(left)} ${points(6)} Td (${text}) Tj ET`;
}
