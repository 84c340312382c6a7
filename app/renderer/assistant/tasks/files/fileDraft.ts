/*
 * Builds an order draft from the lines of one file, and joins the drafts of several files into
 * one. Each row first becomes an item, with a gap beside it when a blueprint has no matching
 * price; only when the final list of rows stands are keys given out and the total taken. Building
 * and merging share that last step, so keys always fit the positions in the draft that is
 * returned. The customer and the colour of the print are read from the question, and wishes the
 * lines cannot hold go into the note.
 */
import { newId } from "../../../core/basics/ids";
import { formatFixed, roundMoney, roundQty } from "../../../core/basics/numbers";
import { evaluateQtyExpr, priceForCustomer } from "../../../core/orderMath";
import { isA } from "../../../core/reading/pieces";
import { readSentence } from "../../../core/reading/readSentence";
import { isCraft } from "../../../core/reading/words";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import { isSoldByArea } from "../../../core/sizes";
import type { DesignFileLine } from "../../../documents/read/designFiles";
import {
  draftTotal,
  type OrderDraft,
  type OrderDraftItem,
  type PriceGap,
  wishesBesideFile,
} from "../../../extract/drafts/orderDraft";
import {
  drawingColorIn,
  drawingProductCandidates,
  estimateDrawingPrice,
  findDrawingProduct,
  toCandidate,
} from "../../../extract/drawing/drawingProducts";
import { differentWishes, parseDrawingServices } from "../../../extract/drawing/sheetPrices";
import { DRAWING_COLOR_LABELS } from "../../../extract/drawing/sheetTypes";
import { findAskingCustomer } from "./askingCustomer";
import { rowSize, rowSizeText } from "./fileRows";
import { COUNTS_PAGES, sidesInText } from "./printJob";

// The lines of files as the draft of an order. Drawings are priced by their sheets; all else is left to order entry.

export interface FileDraftInput {
  file: Pick<File, "name">;
  rows: readonly DesignFileLine[];
  products: readonly Product[];
  customers: readonly Customer[];
  question: string;
  copies?: number;
  /** What was seen on the picture. */
  imageLabel?: string;
}

/**
 * The gap has neither key nor index yet, because both depend on the row's place in the finished
 * draft. linesOfDraft adds them.
 */
interface DraftedRow {
  item: OrderDraftItem;
  gap?: Omit<PriceGap, "key" | "itemIndex">;
}

/**
 * An area is written as a product of its sides, such as "0.594*0.841"; an expression without "*"
 * is a plain count, such as "60".
 */
const isArea = (expr: string) => expr.includes("*");
const joined = (separator: string, ...texts: string[]) => texts.filter(Boolean).join(separator);
const describeRow = ({ fileTypeLabel, sizeLabel }: DesignFileLine) => joined(" ", fileTypeLabel, sizeLabel);

/**
 * The base of all items. The quantity is settled here, and sheetItem merely puts a price to it. An
 * expression that cannot be evaluated counts as 1 per copy.
 */
function unpricedItem(row: DesignFileLine, qtyExpr: string, copies: number): OrderDraftItem {
  const qtyPerCopy = evaluateQtyExpr(qtyExpr) ?? 1;
  return {
    productId: "",
    name: row.name,
    category: "文件下单",
    unit: row.unit,
    spec: rowSizeText(row) || row.sizeLabel,
    qtyExpr,
    qtyPerCopy,
    copies,
    qty: roundQty(qtyPerCopy * copies),
    price: 0,
    amount: 0,
    remark: describeRow(row),
  };
}

/**
 * Area counts only if the product is sold by area and the row has an area; otherwise each piece is
 * one sheet. The product's name replaces that of the file, which moves to the remark so the line
 * can still be traced to it.
 */
function sheetItem(row: DesignFileLine, product: Product, copies: number, customer?: Customer): OrderDraftItem {
  const item = unpricedItem(row, isSoldByArea(product) && isArea(row.qtyExpr) ? row.qtyExpr : "1", copies);
  const price = priceForCustomer(product, customer);
  return {
    ...item,
    productId: product.id,
    name: product.name,
    category: product.category || item.category,
    unit: product.unit,
    spec: product.spec || rowSizeText(row),
    price,
    amount: roundMoney(item.qty * price),
    remark: row.name,
  };
}

/**
 * The parts that come from an estimate are left out altogether when none can be made, so their
 * absence tells that there is no suggestion. The pages given here are sheets with all copies
 * counted, not the pages of the file.
 */
function gapOf(row: DesignFileLine, products: readonly Product[], sheets: number): DraftedRow["gap"] {
  const { sizeLabel, name, qtyExpr } = row;
  const estimate = estimateDrawingPrice(sizeLabel, products);
  return {
    sizeLabel: rowSize(row) || name,
    sizeText: rowSizeText(row),
    pages: sheets,
    areaExpr: isArea(qtyExpr) ? qtyExpr : "",
    suggestedName: sizeLabel ? `蓝图纸 ${sizeLabel}` : name,
    suggestedSpec: rowSizeText(row) || sizeLabel,
    ...(estimate && {
      suggestedPrice: roundMoney(estimate.price),
      suggestedFrom: `${estimate.basedOn.name} ¥${formatFixed(estimate.basedOn.price)}/${estimate.basedOn.unit}`,
    }),
    candidates: drawingProductCandidates(sizeLabel, products).map(({ product, reason }) =>
      toCandidate(product, reason),
    ),
  };
}

/**
 * A row ends in one of three ways: anything but a drawing stays unpriced with its own count, a
 * drawing with a matching product takes that product's price, and a drawing without one waits as
 * plain sheets. Only the last can bring a gap.
 */
function draftRow(
  row: DesignFileLine,
  { products, copies = 1, rows, question }: FileDraftInput,
  customer?: Customer,
): DraftedRow {
  // The default covers a missing number of copies, and Math.max covers 0, which would empty the
  // line. A row of 3 copies asked for twice gives 6 pieces.
  const pieces = row.copies * Math.max(1, copies);
  // Order entry shows names only: lines of one file would all look the same there.
  const name = rows.length > 1 ? joined(" ", row.name, rowSize(row)) : row.name;
  if (row.fileType !== "drawing") return { item: { ...unpricedItem(row, row.qtyExpr, pieces), name } };
  // When no colour is read from the question, no product is looked for, and the line stays
  // unpriced without a gap.
  const color = drawingColorIn(question);
  const product = color && findDrawingProduct(row.sizeLabel, products, color);
  if (product) return { item: sheetItem(row, product, pieces, customer) };
  // Until a price is chosen the line counts sheets.
  const item = { ...unpricedItem(row, "1", pieces), name, unit: "张", spec: rowSize(row) };
  // A blueprint's price is no hint for any other print.
  return color === "blue" ? { item, gap: gapOf(row, products, pieces) } : { item };
}

const ONLY_A_DRAFT = "这只是草稿，点「保存」才落库。";

/** What the question asks for and the lines do not hold. */
function leftOut(question: string): string {
  // Crafts are named in the note because no line charges for them. The Set keeps folding from
  // appearing twice when it is found both as a service and among the goods.
  const goods = readSentence(question).pieces.filter(isA("goods"));
  const named = goods.map(({ word }) => word).filter(isCraft);
  const crafts = [...new Set([...(parseDrawingServices(question).fold ? ["叠图"] : []), ...named])];
  return [
    differentWishes(question),
    sidesInText(question) === "double" ? COUNTS_PAGES : "",
    crafts.length > 0 ? `「${crafts.join("、")}」没有算在内，请在开单页另加。` : "",
  ].join("");
}

/** The parts of a draft that follow from its lines. Order entry asks for the price of each one that carries a key. */
function linesOfDraft(rows: readonly DraftedRow[]): Pick<OrderDraft, "items" | "total" | "priceGaps"> {
  // Run this on the final list only, since the index is part of the key. Items and gaps build
  // their key from the same row and index, which is how order entry can pair them: a blueprint
  // without a price in second place is "price-gap-1" in both, any other unpriced line there
  // "pending-1".
  const keyOf = ({ gap }: DraftedRow, index: number) => `${gap ? "price-gap" : "pending"}-${index}`;
  const items = rows.map((row, index) => (row.item.price > 0 ? row.item : { ...row.item, gapKey: keyOf(row, index) }));
  const priceGaps = rows.flatMap((row, itemIndex) =>
    row.gap ? [{ ...row.gap, key: keyOf(row, itemIndex), itemIndex }] : [],
  );
  return { items, total: draftTotal(items), ...(priceGaps.length > 0 && { priceGaps }) };
}

/**
 * A file without rows gives no draft. Otherwise items keep the order of the rows, one for one, and
 * describeFileRowsDraft relies on that.
 */
export function buildFileRowsDraft(input: FileDraftInput): OrderDraft | undefined {
  const { file, rows, customers, question, imageLabel } = input;
  const [first] = rows;
  if (!first) return undefined;
  const { customer, customerName } = findAskingCustomer(question, customers);
  const drafted = rows.map((row) => draftRow(row, input, customer));
  const isSplit = rows.length > 1;
  const sizes = [...new Set(rows.map(rowSize))].filter(Boolean).join(" / ");
  const gaps = drafted.flatMap(({ gap }) => gap ?? []);
  // Only sheetItem fills in a product's id, so this counts the drawings that found their product.
  const priced = drafted.filter(({ item }) => item.productId).length;
  // The fallback to blue does not reach the note: without a colour no row finds a product, and the
  // label is used only when some did.
  const print = DRAWING_COLOR_LABELS[drawingColorIn(question) ?? "blue"];
  const taken = priced > 0 ? `（其中 ${priced} 行按本店${print}价目填好单价）` : "";
  const prices =
    gaps.length > 0
      ? `；其中 ${gaps.length} 行缺少精确规格的蓝图价目，先处理缺价项再开单。`
      : `${taken}；没匹配到价目的行单价为 0，可在开单页选货品后自动算价。`;
  return {
    id: newId("odraft"),
    customerName,
    taskName: `${imageLabel ?? (isSplit ? "文件拆行" : first.fileTypeLabel)} · ${file.name}`,
    projectName: joined(" · ", sizes, isSplit ? "按尺寸拆行" : first.fileTypeLabel),
    ...wishesBesideFile(question),
    ...linesOfDraft(drafted),
    missing: gaps.map(({ sizeLabel }) => `蓝图价目（${sizeLabel}）`),
    note:
      `按文件带出 ${rows.length} 行${prices}` +
      `${imageLabel ? "开单类型来自云端看图识别，仅作建议。" : ""}${leftOut(question)}${ONLY_A_DRAFT}`,
    source: "local",
  };
}

/**
 * Name and size together tell whether a file was sent twice.
 */
export interface FileDraft {
  file: Pick<File, "name" | "size">;
  draft: OrderDraft;
}

/**
 * The quantity is not compared, as it follows from qtyExpr and copies.
 */
const COMPARED = ["productId", "name", "remark", "spec", "qtyExpr", "copies", "unit"] as const;
const isSameLine = (a: OrderDraftItem, b: OrderDraftItem) => COMPARED.every((key) => a[key] === b[key]);

/** The drafts of several files as one. A file that was sent twice counts once; two of one name need not be the same. */
export function mergeFileDrafts(
  drafts: readonly FileDraft[],
  question: string,
  fileCount: number,
): OrderDraft | undefined {
  // Looks only at drafts before this one. Equal lines within one file therefore all stay, and of a
  // file sent twice the first one keeps its lines.
  const isRepeated = (item: OrderDraftItem, { file }: FileDraft, place: number) =>
    drafts
      .slice(0, place)
      .filter((earlier) => earlier.file.name === file.name && earlier.file.size === file.size)
      .some(({ draft }) => draft.items.some((each) => isSameLine(each, item)));
  const rows = drafts.flatMap((each, place) =>
    each.draft.items
      .filter((item) => !isRepeated(item, each, place))
      .map(({ gapKey: key, ...item }): DraftedRow => {
        // The old key has a meaning only inside its own draft. It is used here to find the gap and
        // is then taken off the item; linesOfDraft writes a new key and index over those the gap
        // still carries. A "pending" key matches no gap.
        const gap = each.draft.priceGaps?.find((gap) => gap.key === key);
        return { item, gap };
      }),
  );
  if (rows.length === 0) return undefined;

  const all = drafts.map(({ draft }) => draft);
  // Lines before the merge less lines after it: three drafts of one line each, with one repeated,
  // give 3 - 2 = 1.
  const skipped = all.flatMap(({ items }) => items).length - rows.length;
  const gaps = rows.filter(({ gap }) => gap).length;
  // Two projects are written out and more are counted: with three different ones the text is the
  // first two followed by "等 3 项".
  const projects = [...new Set(all.map(({ projectName }) => projectName).filter(Boolean))];
  const prices =
    gaps > 0
      ? `其中 ${gaps} 行缺少精确规格价目，先处理缺价项再开单。`
      : "没匹配到价目的行单价为 0，可在开单页逐行选货品。";
  // The first draft that names a customer decides for the whole order.
  return {
    id: newId("odraft"),
    customerName: all.find(({ customerName }) => customerName)?.customerName ?? "",
    taskName: `多文件下单 · ${fileCount} 个文件`,
    projectName: projects.slice(0, 2).join(" / ") + (projects.length > 2 ? ` 等 ${projects.length} 项` : ""),
    ...wishesBesideFile(question),
    ...linesOfDraft(rows),
    missing: [...new Set(all.flatMap(({ missing }) => missing))],
    note:
      `按 ${fileCount} 个文件合并成 ${rows.length} 行${skipped > 0 ? `（跳过 ${skipped} 行重复）` : ""}；` +
      `${prices}${leftOut(question)}${ONLY_A_DRAFT}`,
    source: "local",
  };
}
