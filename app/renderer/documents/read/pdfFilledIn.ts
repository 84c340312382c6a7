import type { PDFPageProxy } from "pdfjs-dist";
import { inReadingTime } from "./endlessPages";
import type { TextItem } from "./pdfLines";

// What was written into a finished PDF: the fields of an order form, and remarks typed onto the page. One sees them there,
// but the PDF engine does not count them as the page's text.

interface Annotation {
  subtype?: string;
  hidden?: boolean;
  /** Left, bottom, right, top. */
  rect: [number, number, number, number];
  /** Where in the rectangle the text begins, when the file draws it. */
  textPosition?: [number, number];
  /** "Tx" for a text, "Ch" for something chosen from a list. */
  fieldType?: string;
  fieldValue?: string | string[] | null;
  contentsObj?: { str: string };
}

const LINE_HEIGHT = 14;
/** From the lower edge of a line to the foot of its letters. */
const DESCENT = 3;

/** None where they cannot be read: the page's own text is worth having without them. */
export async function textFilledIn(page: PDFPageProxy): Promise<TextItem[]> {
  const annotations: Annotation[] = await inReadingTime(page, page.getAnnotations()).catch(() => []);
  return annotations.filter(({ hidden }) => !hidden).flatMap(itemsOf);
}

function textsOf({ subtype, fieldType, fieldValue, contentsObj }: Annotation): string[] {
  if (subtype === "FreeText") return [contentsObj?.str ?? ""];
  return fieldType === "Tx" || fieldType === "Ch" ? [fieldValue ?? ""].flat() : [];
}

function itemsOf(annotation: Annotation): TextItem[] {
  const { rect, textPosition } = annotation;
  const [left, bottom, right, top] = rect;
  const lines = textsOf(annotation).flatMap((text) => text.split(/\r\n?|\n/));
  // Without a place of its own the text stands in the middle.
  const middle = (top - bottom + lines.length * LINE_HEIGHT) / 2 - LINE_HEIGHT + DESCENT;
  const [x, y] = textPosition ?? [0, middle];
  return lines.map((str, line) => ({
    str,
    transform: [1, 0, 0, 1, left + x, bottom + y - line * LINE_HEIGHT],
    width: right - left - x,
  }));
}
