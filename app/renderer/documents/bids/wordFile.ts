import {
  AlignmentType,
  Bookmark,
  BorderStyle,
  Document,
  Footer,
  type IBorderOptions,
  ImageRun,
  type IParagraphOptions,
  type ITableCellOptions,
  Packer,
  PageNumber,
  PageReference,
  Paragraph,
  Table,
  TableCell,
  TableLayoutType,
  TableRow,
  TextRun,
  WidthType,
} from "docx";
import { estimatePageNumbersWith, layoutDocument } from "docx/layout";
import { base64ToBytes } from "../../core/basics/bytes";
import type { BidDoc, BidDocBlock, BidDocPage, BidDocRun, BidSignSide } from "./bidDoc";
import { cellTextSize, fitOnSheet } from "./blocks";

// Writes bidding documents as Word files. Word counts lengths in twips, text in half points and pictures in pixels.

const BODY_FONT = "宋体";
const TITLE_FONT = "微软雅黑";
const BODY_COLOR = "222222";
const BODY_SIZE = 10.5;
const CELL_SIZE = 9.5;
/** A field takes its size from the paragraph's style alone. */
const CELL_STYLE = "cell";

const TWIPS_PER_MM = 56.692913;
const PX_PER_MM = 96 / 25.4;
const twips = (mm: number) => Math.round(mm * TWIPS_PER_MM);
const pixels = (mm: number) => Math.round(mm * PX_PER_MM);
const halfPoints = (points: number) => Math.round(points * 2);

/** Word sets the lines of each font differently far apart, and the purchaser may have another one than the title font. */
const titleLine = (points: number) => ({ line: points * 26, lineRule: "exact" }) as const;

const CONTENT_MM = 180;
const LABEL_MM = 38;

/** The file, and how many sheets it takes: a long list goes on where its page ends. */
export async function writeBidDoc(doc: BidDoc): Promise<{ file: Blob; sheetCount: number }> {
  const document = bidDocToDocxDocument(doc);
  const { pages } = layoutDocument(document, { guess: true });
  return { file: await Packer.toBlob(document), sheetCount: pages.length };
}

export function bidDocToDocxDocument({ filename, pages }: BidDoc): Document {
  return new Document({
    title: filename,
    creator: "",
    lastModifiedBy: "",
    // A long quote takes several sheets, so the contents cannot go by the number of pages before.
    pageNumbers: estimatePageNumbersWith({ guess: true }),
    styles: {
      default: {
        document: {
          run: { font: BODY_FONT, size: halfPoints(BODY_SIZE), color: BODY_COLOR },
          paragraph: { spacing: { line: 300, after: 60 } },
        },
      },
      paragraphStyles: [{ id: CELL_STYLE, name: "表格文字", run: { size: halfPoints(CELL_SIZE) } }],
    },
    sections: [
      {
        properties: {
          page: {
            size: { width: twips(210), height: twips(297) },
            margin: { top: twips(15), right: twips(15), bottom: twips(18), left: twips(15) },
          },
        },
        footers: { default: new Footer({ children: [footer()] }) },
        children: pages.flatMap((page, index) => [pageStart(index), ...page.blocks.flatMap(writerOf(page))]),
      },
    ],
  });
}

function footer(): Paragraph {
  const look = { font: BODY_FONT, size: halfPoints(8), color: "888888" };
  return new Paragraph({
    alignment: AlignmentType.RIGHT,
    children: [
      new TextRun({ ...look, text: "第 " }),
      new TextRun({ ...look, children: [PageNumber.CURRENT] }),
      new TextRun({ ...look, text: " 页" }),
    ],
  });
}

/** Where the contents find a page, by its number there. */
const placeOf = (pageNo: number | string) => `sheet${pageNo}`;

/** A paragraph too low to be seen, which begins the page and which the contents refer to. */
const pageStart = (index: number) =>
  new Paragraph({
    ...gap(0),
    pageBreakBefore: index > 0,
    children: [new Bookmark({ id: placeOf(index + 1), children: [] })],
  });

const gap = (after: number): IParagraphOptions => ({
  run: { size: 2 },
  spacing: { line: 20, lineRule: "exact", after },
});

type Block<Type extends BidDocBlock["type"]> = Extract<BidDocBlock, { type: Type }>;
type Written = (Paragraph | Table)[];

const writerOf =
  ({ role }: BidDocPage) =>
  (block: BidDocBlock): Written => {
    switch (block.type) {
      case "title":
        return [titleOf(block)];
      case "heading":
        return [
          paragraph([{ text: block.text, bold: true, size: 13, color: "#111111" }], {
            font: TITLE_FONT,
            spacing: { before: 160, after: 100, ...titleLine(13) },
            keepNext: true,
          }),
        ];
      case "paragraph":
        return [
          paragraph(
            block.runs.map((run) => ({ ...run, size: run.size ?? block.size })),
            {
              alignment: block.align,
              spacing: { after: Math.round(((block.spaceAfterMm ?? 1) * TWIPS_PER_MM) / 2) },
              // What stands at the right are sums, and who signs when: no page parts them.
              keepNext: block.align === "right",
            },
          ),
        ];
      case "kv":
        return block.rows.length > 0 ? [factsOf(block), new Paragraph(gap(twips(1)))] : [];
      case "table":
        return [tableOf(block, role === "toc"), new Paragraph(gap(twips(1.5)))];
      case "image":
        return [pictureOf(block)];
      case "sign":
        return [signaturesOf(block)];
      case "spacer":
        return [new Paragraph(gap(twips(block.mm)))];
      default:
        return [];
    }
  };

interface Look extends Omit<IParagraphOptions, "children" | "text"> {
  font?: string;
}

const paragraph = (runs: readonly BidDocRun[], { font = BODY_FONT, ...look }: Look = {}) =>
  new Paragraph({ ...look, children: runs.flatMap((run) => textOf(run, font)) });

/** Word takes a line break inside a text for a blank. */
const textOf = ({ text, bold, size = BODY_SIZE, color }: BidDocRun, font: string): TextRun[] =>
  text.split("\n").map(
    (line, index) =>
      new TextRun({
        text: line,
        break: index > 0 ? 1 : undefined,
        bold,
        font,
        size: halfPoints(size),
        color: color?.replace("#", "") ?? BODY_COLOR,
      }),
  );

const NO_LINE = { style: BorderStyle.NONE, size: 0, color: "auto" };
const THIN_LINE = { style: BorderStyle.SINGLE, size: 4, color: "999999" };

function table(rows: TableRow[], widthsMm: readonly number[], line: IBorderOptions = NO_LINE): Table {
  const [outside, inside] = [
    { top: line, bottom: line, left: line, right: line },
    { insideHorizontal: line, insideVertical: line },
  ];
  return new Table({
    rows,
    columnWidths: widthsMm.map(twips),
    width: { size: 100, type: WidthType.PERCENTAGE },
    layout: TableLayoutType.FIXED,
    borders: { ...outside, ...inside },
  });
}

const row = (children: TableCell[], isHead = false) => new TableRow({ cantSplit: true, tableHeader: isHead, children });

/** With 60 at the sides a price of six digits stays on one line. */
const CELL_MARGINS = { top: 40, bottom: 40, left: 60, right: 60 };
const CELL_SIDES_MM = 2.3;
/** Without lines the text stands in line with the paragraphs around it. */
const FLUSH = { ...CELL_MARGINS, left: 0 };

const cell = (widthMm: number, children: Paragraph[], look: Omit<ITableCellOptions, "children"> = {}) =>
  new TableCell({ children, width: { size: twips(widthMm), type: WidthType.DXA }, margins: CELL_MARGINS, ...look });

/** One that keeps its paragraphs together. */
const frame = (children: Paragraph[]) =>
  table([row([cell(CONTENT_MM, children, { margins: { ...FLUSH, right: 0 } })])], [CONTENT_MM]);

function titleOf({ text, sub }: Block<"title">): Paragraph | Table {
  const line = (run: BidDocRun & { size: number }, spacing: Look["spacing"]) =>
    paragraph([run], {
      font: TITLE_FONT,
      alignment: AlignmentType.CENTER,
      spacing: { ...spacing, ...titleLine(run.size) },
    });
  const first = line({ text, bold: true, size: 18, color: "#111111" }, { before: 120, after: 120 });
  return sub ? frame([first, line({ text: sub, size: 12, color: "#333333" }, { after: 240 })]) : first;
}

/** In a cell the margins keep the lines apart. */
const inCell = (alignment?: Look["alignment"]): Look => ({
  alignment,
  spacing: { before: 0, after: 0, line: 240, lineRule: "auto" },
});

function factsOf({ rows }: Block<"kv">): Table {
  const widths = [LABEL_MM, CONTENT_MM - LABEL_MM] as const;
  const text = (index: 0 | 1, run: BidDocRun) =>
    cell(widths[index], [paragraph([{ ...run, size: 10 }], inCell())], { margins: FLUSH });
  return table(
    rows.map(({ label, value }) => row([text(0, { text: label, color: "#666666" }), text(1, { text: value })])),
    widths,
  );
}

function tableOf({ columns, rows, footer = [] }: Block<"table">, isContents: boolean): Table {
  const head = columns.map(({ label, widthMm, align }) =>
    cell(widthMm, [paragraph([{ text: label, bold: true, size: 10, color: "#333333" }], inCell(align))], {
      shading: { fill: "F2F2F2" },
    }),
  );
  const body = rows.map((texts) =>
    columns.map(({ widthMm, align }, index) => {
      const text = texts[index] ?? "";
      const isPageNo = isContents && index === columns.length - 1;
      return cell(widthMm, [
        isPageNo
          ? pageNoOf(text, inCell(align))
          : paragraph([{ text, size: cellTextSize(text, widthMm - CELL_SIDES_MM, CELL_SIZE) }], inCell(align)),
      ]);
    }),
  );
  const sums = paragraph([{ text: footer.join("   "), bold: true, size: 10 }], inCell("right"));
  const foot = footer.length > 0 ? [row([cell(CONTENT_MM, [sums], { columnSpan: columns.length })])] : [];
  const widths = columns.map(({ widthMm }) => widthMm);
  return table([row(head, true), ...body.map((cells) => row(cells)), ...foot], widths, THIN_LINE);
}

/** The number of the sheet on which the page begins; Word counts it anew when it updates its fields. */
const pageNoOf = (pageNo: string, look: Look) =>
  new Paragraph({ ...look, style: CELL_STYLE, children: [new PageReference(placeOf(pageNo))] });

function pictureOf({ dataUrl, caption, ...size }: Block<"image">): Table {
  const { widthMm, heightMm } = fitOnSheet(size);
  const picture = new ImageRun({
    type: dataUrlImageType(dataUrl),
    data: dataUrlBytes(dataUrl),
    transformation: { width: pixels(widthMm), height: pixels(heightMm) },
  });
  return frame([
    new Paragraph({ ...inCell("center"), children: [picture] }),
    ...(caption ? [paragraph([{ text: caption, size: 9, color: "#888888" }], inCell("center"))] : []),
  ]);
}

const IMAGE_TYPES = { jpeg: "jpg", jpg: "jpg", gif: "gif", bmp: "bmp" } as const;

function dataUrlImageType(dataUrl: string): "jpg" | "gif" | "bmp" | "png" {
  const type = dataUrl.match(/^data:image\/(\w+)/i)?.[1]?.toLowerCase() ?? "";
  return type in IMAGE_TYPES ? IMAGE_TYPES[type as keyof typeof IMAGE_TYPES] : "png";
}

function dataUrlBytes(dataUrl: string): Uint8Array {
  const [, content] = dataUrl.match(/^data:[^,]*;base64,(.+)$/s) ?? [];
  if (!content) throw new Error("图片内容读不出来，请重新上传这张图片");
  return base64ToBytes(content);
}

const signaturesOf = ({ left, right }: Block<"sign">) =>
  table([row([left, right].map(signatureOf))], [CONTENT_MM / 2, CONTENT_MM / 2]);

const signatureOf = ({ title, lines }: BidSignSide) =>
  cell(
    CONTENT_MM / 2,
    [
      paragraph([{ text: title, bold: true, size: 10 }], { spacing: { after: 80 } }),
      ...lines.map((text) => paragraph([{ text, size: 10 }], { spacing: { after: 40 } })),
    ],
    { margins: { top: 120, bottom: 40, left: 0, right: 80 } },
  );
