import { TOO_MUCH } from "./limits";
import type { ParsedTable } from "./parsedDoc";
import { htmlToPlainText, readHtmlTables } from "./wordHtml";

// Its engine builds the whole document in the memory, so the window leaves it to a worker: see `parseWord.ts`.

const MAX_READER_NOTES = 5;
/** Far above a book's worth of text; a small file can unpack to more than the memory holds. */
const MAX_UNPACKED_BYTES = 100 * 1024 * 1024;

export interface WordContent {
  text: string;
  tables: ParsedTable[];
  /** What the engine did not understand. */
  notes: string[];
}

export async function readWord(file: Blob): Promise<WordContent> {
  const arrayBuffer = await withoutPictures(new Uint8Array(await file.arrayBuffer()));
  const { default: mammoth } = await import("mammoth");
  // Pictures would come as text several times their size.
  const convertImage = mammoth.images.imgElement(async () => ({ src: "" }));
  const { value: html, messages } = await mammoth.convertToHtml({ arrayBuffer }, { convertImage });
  const notes = new Set(messages.map(({ message }) => message.trim()).filter(Boolean));
  return { text: htmlToPlainText(html), tables: readHtmlTables(html), notes: [...notes].slice(0, MAX_READER_NOTES) };
}

/**
 * The document packed anew. The engine unpacks whatever a file holds; here nothing gets larger than the file's directory
 * says, and that is added up first.
 */
async function withoutPictures(bytes: Uint8Array): Promise<ArrayBuffer> {
  const { unzipSync, zipSync } = await import("fflate");
  let total = 0;
  const parts = unzipSync(bytes, {
    filter({ name, originalSize }) {
      if (name.startsWith("word/media/")) return false;
      total += originalSize;
      if (total > MAX_UNPACKED_BYTES) throw new Error(TOO_MUCH);
      return true;
    },
  });
  return zipSync(parts, { level: 0 }).buffer;
}
