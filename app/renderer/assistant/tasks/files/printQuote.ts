/*
 * Prices the printing of a PDF from the shop's products and prepares an order draft from the
 * result. `buildPrintQuote` finds the customer, counts the sheets of one copy, picks a product for
 * each colour kind and multiplies by the copies. Kinds without a product are listed as missing and
 * never guessed at. The draft is derived from the finished quote and `describePrintQuote` words
 * that same quote, so sums and gaps agree in both.
 */
import { newId } from "../../../core/basics/ids";
import {
  formatFixed,
  formatQty,
  normalizeDiscountRate,
  roundMoney,
  roundQty,
  sumMoney,
} from "../../../core/basics/numbers";
import { priceForCustomer } from "../../../core/orderMath";
import { isA } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import { isCraft } from "../../../core/reading/words";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { MIXED_SIZES_NOTE, type PdfReport } from "../../../documents/read/pdfInspect";
import { type OrderDraft, type OrderDraftItem, wishesBesideFile } from "../../../extract/drafts/orderDraft";
import type { PrintQuote, PrintQuoteLine } from "../../answers/fileRecords";
import { findAskingCustomer } from "./askingCustomer";
import { COUNTS_PAGES, type PrintJob, unclearCopiesNote } from "./printJob";
import {
  type PrintColor,
  type PrintProductTraits,
  paperFromText,
  pickPrintProduct,
  printProductTraits,
} from "./printProducts";

// What printing a PDF costs at the shop's own prices.

export interface PrintQuoteInput {
  /**
   * The page counts and `pageColors` must describe the same file: the colours decide when there
   * are some, the counts only when there are none.
   */
  report: PdfReport;
  /** True for each page in colour; empty when the pages were only counted. */
  pageColors: readonly boolean[];
  /**
   * Expected to be parsed from the same `question`, which is read again here for the customer, an
   * all-black wish and other crafts.
   */
  job: PrintJob;
  products: readonly Product[];
  customers: readonly Customer[];
  question: string;
}

export type PrintSheets = Record<PrintColor, number>;

/** The sheets of one copy. One that has colour on either side is a colour sheet. */
export function countPrintSheets(
  pageColors: readonly boolean[],
  sided: PrintJob["sided"],
  { colorPages, bwPages }: Pick<PdfReport, "colorPages" | "bwPages">,
): PrintSheets {
  const pagesPerSheet = sided === "double" ? 2 : 1;
  // Without page colours nobody knows which pages share a sheet, so each kind is rounded up alone:
  // 3 and 3 pages printed double give 2 and 2 sheets. `notesOf` tells the user that this is an
  // estimate.
  if (pageColors.length === 0) {
    return { color: Math.ceil(colorPages / pagesPerSheet), bw: Math.ceil(bwPages / pagesPerSheet) };
  }
  // An odd last page takes a sheet of its own: 5 pages printed double are 3 sheets.
  const sheets = Math.ceil(pageColors.length / pagesPerSheet);
  // Maps each colour page to its sheet, and the set counts a sheet once even if both sides are in
  // colour. Colour on pages 0 and 3 marks sheets 0 and 1, which leaves one of the three black.
  const colored = new Set(pageColors.flatMap((isColor, page) => (isColor ? Math.floor(page / pagesPerSheet) : [])));
  return { color: colored.size, bw: sheets - colored.size };
}

/** 全部黑白打印3份 */
const wantsBlack = (question: string) => /黑白/.test(question) && !/彩/.test(question);

const PRINT_NAMES = { color: "彩色打印", bw: "黑白打印" };

/**
 * An empty paper size leaves out the brackets too.
 */
const missingPrintLabel = (kind: PrintColor, paperSize: string) =>
  `${PRINT_NAMES[kind]}${paperSize && `（${paperSize}）`}`;

function printQuoteLine(
  { id, name, category, spec, unit, price: listPrice }: Product,
  kind: PrintQuoteLine["kind"],
  sheetsPerCopy: number,
  copies: number,
  customer: Customer | undefined,
): PrintQuoteLine {
  // Two sheets per copy and 10 copies give a quantity of 20, which is then multiplied by the
  // customer's price.
  const qty = roundQty(sheetsPerCopy * copies);
  const price = priceForCustomer({ id, price: listPrice }, customer);
  return {
    productId: id,
    name,
    category: category || "复印打印",
    spec,
    unit: unit || "张",
    sheetsPerCopy,
    qty,
    price,
    amount: roundMoney(qty * price),
    kind,
  };
}

export function buildPrintQuote(input: PrintQuoteInput): PrintQuote {
  const { report, pageColors, job, products, customers, question } = input;
  const { paperSize } = report;
  const { copies, sided } = job;
  // `customer` is set only for a filed customer and decides the prices; `customerName` can also
  // hold a name that is not on file.
  const { customer, customerName } = findAskingCustomer(question, customers);
  const { colorPages, bwPages } = report;
  const isAllBlack = wantsBlack(question);
  // Turning each page black keeps the number of pages, so sheets are still counted from the pages.
  // If there are no page colours the list stays empty, and the summed counts are used instead: 2
  // and 58 become 0 and 60.
  const sheets = isAllBlack
    ? countPrintSheets(
        pageColors.map(() => false),
        sided,
        { colorPages: 0, bwPages: colorPages + bwPages },
      )
    : countPrintSheets(pageColors, sided, report);

  // Products without a price for this customer are dropped before the choice. Otherwise one of
  // them could score best and hide a product that has a price.
  const offered = products
    .filter((product) => product.active !== false && priceForCustomer(product, customer) > 0)
    .flatMap((product) => printProductTraits(product) ?? []);
  const paper = paperFromText(paperSize);
  // A kind without sheets picks nothing, so no line with a quantity of 0 can arise.
  const pick = (kind: PrintColor) => (sheets[kind] > 0 ? pickPrintProduct(offered, { kind, sided, paper }) : undefined);
  const picked: Record<PrintColor, PrintProductTraits | undefined> = { color: pick("color"), bw: pick("bw") };

  // Compares by identity, which works because both picks come from the same `offered` array. The
  // first test keeps two missing picks from counting as one shared product.
  const isPlain = picked.color !== undefined && picked.color === picked.bw;
  const line = (kind: PrintQuoteLine["kind"], traits: PrintProductTraits | undefined, count: number) =>
    traits ? [printQuoteLine(traits.product, kind, count, copies, customer)] : [];
  const lines = isPlain
    ? line("plain", picked.color, sheets.color + sheets.bw)
    : [...line("color", picked.color, sheets.color), ...line("bw", picked.bw, sheets.bw)];
  const kinds: PrintColor[] = ["color", "bw"];
  // `total` covers the priced lines alone, and `missing` names the kinds that have sheets but no
  // product. Readers need both to know whether the sum is complete.
  const quote: PrintQuote = {
    copies,
    sided,
    paperSize,
    colorSheets: sheets.color,
    bwSheets: sheets.bw,
    lines,
    total: sumMoney(lines, ({ amount }) => amount),
    missing: kinds
      .filter((kind) => sheets[kind] > 0 && !picked[kind])
      .map((kind) => missingPrintLabel(kind, paperSize)),
    customerName,
    notes: [
      ...(isPlain ? ["货品档案没有区分彩色 / 黑白单价，已按同一单价估算。"] : []),
      ...(isAllBlack && colorPages > 0 ? [`${colorPages} 页彩色的也按黑白打印算。`] : []),
      ...notesOf(input, sheets, lines, customer),
    ],
  };
  return { ...quote, orderDraft: printQuoteOrderDraft(quote, report, question) };
}

function notesOf(
  { report: { paperSize, notes: read }, pageColors, job, question }: PrintQuoteInput,
  sheets: PrintSheets,
  lines: readonly PrintQuoteLine[],
  customer: Customer | undefined,
): string[] {
  const isDouble = job.sided === "double";
  // A rate of 100 means no discount. Any other rate is only mentioned in a note and not taken off
  // the sum here.
  const rate = normalizeDiscountRate(customer?.discountRate);
  // True only if a product that is really charged has a price of the customer's own; one for some
  // other product does not matter.
  const hasOwnPrice = customer?.prices?.some(({ productId }) => lines.some((line) => line.productId === productId));
  // Crafts named in the question, such as 胶装, are not part of this price and have to be added by
  // the user.
  const crafts = readSentence(question)
    .pieces.filter(isA("goods"))
    .filter(({ word }) => isCraft(word))
    .map(({ text }) => text.toUpperCase());
  // The rows stand in the order in which the user reads them, with the warning that the price is
  // not final first. Every text is built even if its row does not apply, so each must cope with a
  // missing customer.
  const notes: readonly [applies: unknown, note: string][] = [
    [read.includes(MIXED_SIZES_NOTE), `这不是最终价：页面有几种尺寸，这里全部按第一页的 ${paperSize} 算。`],
    [isDouble && read.includes(MIXED_SIZES_NOTE), COUNTS_PAGES],
    [crafts.length > 0, `这里只算了打印，「${crafts.join("、")}」没有算在内，请在开单页另加。`],
    [isDouble && sheets.color > 0 && sheets.bw > 0, "双面按整张计价：任一面有彩色就按彩色双面算。"],
    [paperSize && !paperFromText(paperSize), `PDF 尺寸是 ${paperSize}，不是标准 A4/A3，未套用带纸张字样的单价。`],
    [hasOwnPrice, `已套用客户「${customer?.name}」的专属单价。`],
    [rate !== 100, `客户「${customer?.name}」有 ${rate}% 协议折扣，开单页会自动带出，最终应收以开单页为准。`],
    [isDouble && pageColors.length === 0, "没有逐页颜色数据，双面张数按彩色 / 黑白分别折半估算。"],
    [job.unclearCopies, unclearCopiesNote(job)],
    [!job.copiesSpecified && !job.unclearCopies, "没有说份数，先按 1 份估算；需要多份时，请重新上传并说明「10 份」。"],
  ];
  return notes.flatMap(([applies, note]) => (applies ? [note] : []));
}

const sidesName = ({ sided }: Pick<PrintQuote, "sided">) => (sided === "double" ? "双面" : "单面");

/** Nothing when no page has a price. Pages without one are lines as well: order entry asks for their price. */
function printQuoteOrderDraft(quote: PrintQuote, report: PdfReport, question: string): OrderDraft | undefined {
  const { lines, paperSize, copies, customerName, total, missing, colorSheets, bwSheets } = quote;
  if (lines.length === 0) return undefined;
  // With at least one priced line, at most one kind can be open, so a single count is enough:
  // black if colour has a line, colour otherwise. A plain line covers both kinds, and then
  // `missing` is empty and this value goes unused.
  const openSheets = lines.some(({ kind }) => kind === "color") ? bwSheets : colorSheets;
  // An open line carries its real quantity at price 0, so it adds nothing to the total: 2 colour
  // sheets in 10 copies are 20 sheets still to be priced.
  const open = missing.map(
    (name): OrderDraftItem => ({
      productId: "",
      name,
      category: "复印打印",
      unit: "张",
      spec: paperSize,
      qtyExpr: String(openSheets),
      qtyPerCopy: openSheets,
      copies,
      qty: roundQty(openSheets * copies),
      price: 0,
      amount: 0,
      remark: "",
      gapKey: `pending-${name}`,
    }),
  );
  // Each line's `kind` is dropped and its sheets become the quantity per copy. Priced lines come
  // first, the open one last.
  return {
    id: newId("odraft"),
    customerName,
    taskName: `文件打印 · ${report.name}`,
    projectName: `${paperSize && `${paperSize} `}${sidesName(quote)}打印`,
    ...wishesBesideFile(question),
    items: [
      ...lines.map(({ sheetsPerCopy, kind: _, ...line }) => ({
        ...line,
        qtyExpr: String(sheetsPerCopy),
        qtyPerCopy: sheetsPerCopy,
        copies,
        remark: "",
      })),
      ...open,
    ],
    total,
    missing,
    note:
      `单价取自本店货品档案${customerName && `（客户：${customerName}，专属价优先）`}；` +
      "份数与页数可在开单页再改。这只是草稿，点「保存」才落库。",
    source: "local",
  };
}

/** The quote as a paragraph of the answer. */
export function describePrintQuote(quote: PrintQuote): string {
  const { lines, missing, copies, total, notes } = quote;
  // Empty when nothing is missing, and the phrases built on it below then vanish as well.
  const lacking = missing.join("、");
  // Without a priced line there is no sum to qualify, so the notes are left out and only the gap
  // is told.
  if (lines.length === 0) {
    const lack = lacking && `（缺：${lacking}）`;
    return `按本店货品档案没有匹配到可用的打印单价${lack}，先在「货品管理」建好对应项目才能算价。`;
  }
  const told = lines.map(
    ({ name, qty, unit, price, amount }) => `${name}：${qty}${unit} × ¥${formatQty(price)} = ¥${formatFixed(amount)}`,
  );
  const lack = lacking && ` 货品档案里没找到「${lacking}」的单价，先到「货品管理」建好对应项目。`;
  const said = notes.length > 0 ? ` ${notes.join("")}` : "";
  // The sum is called 已定价 only while a kind is missing, so that a partial total does not read as
  // the whole price.
  return (
    `按本店货品档案估算（${copies} 份，${sidesName(quote)}）：${told.join("；")}。` +
    `${lacking && "已定价"}合计 ¥${formatFixed(total)}。` +
    lack +
    said
  );
}
