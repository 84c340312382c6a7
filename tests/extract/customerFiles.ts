import { samplePdf, textLines } from "../readers/samplePdf";

/** Every double-byte code of GBK by its character. */
const GBK_CODES = new Map<string, string>();
const gbk = new TextDecoder("gbk");
for (let high = 0xb0; high <= 0xf7; high++) {
  for (let low = 0xa1; low <= 0xfe; low++) {
    GBK_CODES.set(gbk.decode(new Uint8Array([high, low])), high.toString(16) + low.toString(16));
  }
}
GBK_CODES.set("：", "a3ba").set("×", "a1c1");

const inGbk = (text: string) =>
  `<${Array.from(text, (letter) => GBK_CODES.get(letter) ?? letter.charCodeAt(0).toString(16).padStart(2, "0")).join("")}>`;

const pdfFile = (name: string, buffer: Buffer) => ({ name, mimeType: "application/pdf", buffer });

/** A document with these lines of text. A blank in them is as wide as a character: it parts columns. */
export const documentOf = (name: string, ...lines: string[]) =>
  pdfFile(name, samplePdf([{ draw: textLines(...lines.map(inGbk)) }]));

/** Empty sheets: their width and height in mm, and how many of them. */
export const drawingsOf = (name: string, sheets: readonly [width: number, height: number, count: number][]) =>
  pdfFile(name, samplePdf(sheets.flatMap(([width, height, count]) => Array(count).fill({ width, height }))));

export const damagedPdf = (name: string) => pdfFile(name, Buffer.from("%PDF-1.4 and nothing else"));
