import { formatFixed, roundQty, roundWhole, toCents } from "../../core/basics/numbers";
import type { PriceBook } from "../../core/pricing/priceBook";
import type { Product } from "../../core/records/product";
import type { OrderDraftItem } from "../drafts/orderDraft";
import { productText } from "../drawing/drawingProducts";
import { isSameSheet, parseSheetSpec } from "../drawing/sheetSpec";
import { isBillableRole } from "../fileRoles";
import type { ArchiveMatch, ItemMatch } from "../matching/archiveMatch";
import { countInUnit, isAreaUnit, pieceArea, standardUnit, unitWarning } from "../matching/units";
import type { OrderExtractItem } from "../orderExtract";
import { wholeFile } from "./fileUses";
import { conflictsByLine, type NoteHints, noteHintsForItem, saysAsMuch } from "./orderNote";
import { lookupPriceBookPrice, priceBookNote } from "./priceBookPrice";
import { classifyProductGroup, productGroupOf } from "./productGroups";
import type { ExtractFileRef, FieldSource, FileUse, NoteConflict, ProductChoice, WorkItem } from "./workItem";

// The lines of a draft as the user checks them, each with its file and with where its values came from.

export interface WorkItemsInput {
  /** Lines of the draft, and the document's own in the same order. */
  draftItems: readonly OrderDraftItem[];
  extractItems: readonly OrderExtractItem[];
  archive: Pick<ArchiveMatch, "items">;
  products: readonly Product[];
  files: readonly ExtractFileRef[];
  itemFileIds?: readonly string[];
  note?: string;
  priceBook?: PriceBook | null;
}

export interface WorkItems {
  items: WorkItem[];
  conflicts: NoteConflict[];
  warnings: string[];
}

export const lineAmountCents = (qty: number | null, unitPriceCents: number | null): number | null =>
  qty !== null && unitPriceCents !== null && qty > 0 && unitPriceCents > 0 ? roundWhole(qty * unitPriceCents) : null;

const SOURCE_ORDER: readonly FieldSource[] = ["note", "file", "archive", "ai"];

export const strongestSource = (sources: WorkItem["fieldSources"]): FieldSource =>
  SOURCE_ORDER.find((source) => Object.values(sources).includes(source)) ?? "empty";

const randomCharacters = (count: number) =>
  Math.random()
    .toString(36)
    .slice(2, 2 + count);

const CAD_WORDS = /CAD|工程图|图纸|蓝图|白图|晒图/i;

/** Sheets of the same size among the shop's products, for a drawing that matched none. */
export function engineeringCandidates(spec: string, products: readonly Product[], limit = 4): ProductChoice[] {
  const wanted = parseSheetSpec(spec);
  if (!wanted) return [];
  const fitting = products.flatMap((product) => {
    const { active, price, unit } = product;
    const text = productText(product);
    const sheet = active !== false && price > 0 && unit === "张" && CAD_WORDS.test(text) ? parseSheetSpec(text) : null;
    return sheet?.base === wanted.base ? [{ product, isSame: isSameSheet(sheet, wanted) }] : [];
  });
  return [...fitting.filter(({ isSame }) => isSame), ...fitting.filter(({ isSame }) => !isSame)]
    .slice(0, limit)
    .map(({ product: { id: productId, name, spec, unit, price }, isSame }) => ({
      ...{ productId, name, spec, unit, price },
      confidence: isSame ? 0.7 : 0.5,
      reason: isSame ? "同规格" : "同系列不同幅面",
    }));
}

export function buildWorkItems(input: WorkItemsInput): WorkItems {
  const { draftItems, extractItems, note = "", files } = input;
  const items = draftItems.map((_, index) => buildWorkItem(input, index));
  const conflicts = conflictsByLine(note, extractItems).flatMap((found, index) => {
    const item = items[index];
    return item
      ? found.map((conflict) => ({ ...inItemUnit(conflict, extractItems[index], item), itemId: item.id }))
      : [];
  });
  const warnings = items.flatMap(({ name, needsSource, fileUses }, index) =>
    needsSource && files.length > 0 && fileUses.length === 0
      ? [`第 ${index + 1} 项「${name}」需要源文件，请指定文件。`]
      : [],
  );
  return { items, conflicts, warnings };
}

/** The conflict's two quantities as the item's box would hold them. */
function inItemUnit(conflict: NoteConflict, line: OrderExtractItem | undefined, item: WorkItem): NoteConflict {
  if (conflict.field !== "qty" || !line) return conflict;
  const counted = (text: string) => {
    const pieces = { qty: Number(text), unit: line.unit, pieceSqm: pieceArea(line.spec, line) };
    return String(countInUnit(pieces, item.unit) ?? text);
  };
  return { ...conflict, noteValue: counted(conflict.noteValue), fileValue: counted(conflict.fileValue) };
}

function buildWorkItem(input: WorkItemsInput, index: number): WorkItem {
  const { extractItems, archive, products, files, itemFileIds = [], note = "" } = input;
  const drafted = input.draftItems[index] as OrderDraftItem;
  const read = extractItems[index];
  const match = archive.items[index];
  const product = drafted.productId ? products.find(({ id }) => id === drafted.productId) : undefined;
  const name = drafted.name || (read?.name ?? "");
  const group = productGroupOf(
    classifyProductGroup({
      name: product?.name || name,
      category: product?.category || read?.category,
      productCategory: product?.category,
    }),
  );
  const groupLabel = note.includes("标书") ? "标书" : "";
  const fileUses = fileUsesOf(files, itemFileIds[index], group.needsSource);
  // The note speaks the customer's words, and not those of the shop's product list.
  const noted = { name: read?.name ?? name, spec: read?.spec || drafted.spec };
  const hints = noteHintsForItem(
    note,
    noted,
    extractItems.length,
    extractItems.filter((line) => line !== read),
  );
  const written = drafted.spec || (read?.spec ?? "");
  const isResized = hints.spec !== "" && !saysAsMuch(written, hints.spec);
  const spec = isResized ? hints.spec : written;
  const measured = isResized ? pieceArea(hints.spec) : null;
  const pieceSqm = measured ?? pieceArea(spec, read);

  const counted = countLine(drafted, read, hints, pieceSqm);
  const priced = priceLine(
    input,
    index,
    { product, name, spec, groupLabel, isDrawing: group.key === "engineering" },
    counted,
    pieceSqm,
  );
  const amountCents = lineAmountCents(priced.qty, priced.unitPriceCents);
  const fromFile: FieldSource = fileUses.length > 0 ? "file" : "ai";
  const fieldSources = {
    name: name !== "" && note.includes(name) ? "note" : fromFile,
    spec: hints.spec ? "note" : spec ? fromFile : "empty",
    qty: hints.qty !== null ? "note" : priced.qty !== null ? fromFile : "empty",
    price: priced.source,
  } as const;
  const candidates = match?.candidates ?? [];
  const isSearched = candidates.length === 0 && group.key === "engineering" && spec !== "";
  return {
    id: `wi-${index + 1}-${randomCharacters(5)}`,
    groupKey: group.key,
    groupLabel,
    name,
    spec,
    unit: priced.unit,
    qty: priced.qty,
    unitPriceCents: priced.unitPriceCents,
    amountCents,
    source: strongestSource(fieldSources),
    fieldSources,
    confidence: read?.confidence ?? 0,
    needsSource: group.needsSource,
    fileUses,
    productId: drafted.productId,
    productCandidates: isSearched ? engineeringCandidates(spec, products) : candidates.map(toChoice),
    priceStatus: priced.unitPriceCents === null ? "missing" : "ok",
    ...priceNoteOf(priced.note, match),
    pieceSqm,
    warnings: [
      ...counted.warnings,
      ...priced.warnings,
      ...(hints.qty === null ? amountWarning(read, amountCents, priced.source) : []),
    ],
  };
}

const toChoice = ({ productId, name, spec, unit, price, confidence, reason }: ProductChoice): ProductChoice => ({
  productId,
  name,
  spec,
  unit,
  price,
  confidence,
  reason,
});

function priceNoteOf(note: string, match: ItemMatch | undefined): { priceNote?: string } {
  const priceNote = [note, match?.priceNote].filter(Boolean).join("；");
  return priceNote ? { priceNote } : {};
}

/** The line's own file; else the only one that an order can be made of. */
function fileUsesOf(files: readonly ExtractFileRef[], fileId: string | undefined, needsSource: boolean): FileUse[] {
  if (fileId && files.some(({ id }) => id === fileId)) return [wholeFile(fileId)];
  const billable = needsSource ? files.filter(({ role }) => isBillableRole(role)) : [];
  return billable.length === 1 ? billable.map(({ id }) => wholeFile(id)) : [];
}

interface Count {
  qty: number | null;
  unit: string;
  warnings: string[];
}

/** The quantity of the note, else that of the draft, in the draft's unit. */
function countLine(
  drafted: OrderDraftItem,
  read: OrderExtractItem | undefined,
  hints: NoteHints,
  pieceSqm: number | null,
): Count {
  const unit = drafted.unit || (read?.unit ?? "");
  if (hints.qty !== null) {
    const qty = countInUnit({ qty: hints.qty, unit: hints.unit, pieceSqm }, unit);
    return { qty: qty ?? hints.qty, unit, warnings: qty === null ? [unitWarning(hints.unit, unit)] : [] };
  }
  const qty = drafted.qty > 0 ? drafted.qty : (read?.qty ?? null);
  if (!qty || qty <= 0) return { qty: null, unit, warnings: [] };
  const before = read ? pieceArea(read.spec, read) : null;
  // The note gives another size: as many pieces are another area.
  const isResized = isAreaUnit(unit) && before && pieceSqm && before !== pieceSqm;
  return {
    qty: isResized ? roundQty((qty / before) * pieceSqm) : qty,
    unit,
    warnings: [...mismatchOf(read, drafted, pieceSqm), ...copiesWarning(read)],
  };
}

/** 25 pages in 60 copies may be 25 sheets or 1500: only the document's own amount tells. */
function copiesWarning({ qty, copies, amountCents }: Partial<OrderExtractItem> = {}): string[] {
  const isUnclear = qty && copies && copies > 1 && qty !== copies && !amountCents;
  return isUnclear ? [`文件写 ${qty} × ${copies} 份，请核对数量`] : [];
}

/** The draft has taken the product's unit for a number that was counted in another. */
function mismatchOf(read: OrderExtractItem | undefined, { unit, qty }: OrderDraftItem, pieceSqm: number | null) {
  if (!read?.unit || read.qty !== qty || standardUnit(read.unit) === standardUnit(unit)) return [];
  return countInUnit({ qty, unit: read.unit, pieceSqm }, unit) === null ? [unitWarning(read.unit, unit)] : [];
}

interface PricedLine extends Count {
  unitPriceCents: number | null;
  source: FieldSource;
  note: string;
}

function priceLine(
  { draftItems, extractItems, archive, priceBook }: WorkItemsInput,
  index: number,
  line: { product: Product | undefined; name: string; spec: string; groupLabel: string; isDrawing: boolean },
  { qty, unit }: Count,
  pieceSqm: number | null,
): PricedLine {
  const unpriced: PricedLine = { qty, unit, warnings: [], unitPriceCents: null, source: "empty", note: "" };
  const draftedCents = toCents(draftItems[index]?.price);
  if (draftedCents > 0) {
    const source = archive.items[index]?.priceSource === "document" ? "file" : "archive";
    return { ...unpriced, unitPriceCents: draftedCents, source };
  }
  const readCents = extractItems[index]?.unitPriceCents;
  if (readCents) return { ...unpriced, unitPriceCents: readCents, source: "file" };
  if (line.isDrawing && !line.product) return unpriced;

  const countIn = (ruleUnit: string) => (qty === null ? null : countInUnit({ qty, unit, pieceSqm }, ruleUnit));
  const { name, groupLabel } = line;
  const found = lookupPriceBookPrice(priceBook, { productId: line.product?.id, name, groupLabel, qty, countIn });
  if (!found || found.unitPriceCents <= 0) return unpriced;
  const counted = countIn(found.unit);
  const isUnclear = qty !== null && counted === null;
  // A quantity that is still to be typed is meant in the unit of the price.
  const isOtherUnit =
    qty === null
      ? countInUnit({ qty: 1, unit, pieceSqm: null }, found.unit) !== 1
      : counted !== null && counted !== qty;
  return {
    qty: counted ?? qty,
    unit: isOtherUnit ? found.unit : unit || found.unit,
    warnings: isUnclear ? [unitWarning(unit, found.unit)] : [],
    unitPriceCents: found.unitPriceCents,
    source: "archive",
    note: priceBookNote(found),
  };
}

/** A document's amount that its own price does not give: a price below a cent, or a slip of the pen. */
function amountWarning(read: OrderExtractItem | undefined, amountCents: number | null, source: FieldSource): string[] {
  const written = read?.amountCents ?? null;
  if (written === null || amountCents === null || source !== "file" || Math.abs(written - amountCents) <= 1) return [];
  const yuan = (cents: number) => formatFixed(cents / 100);
  return [`文件金额 ${yuan(written)} 元，按单价算 ${yuan(amountCents)} 元，请核对`];
}
