import { roundQty } from "../../core/basics/numbers";
import { readAmount } from "../../core/basics/typedAmount";
import { strongestSource } from "../items/buildWorkItems";
import { wholeFile } from "../items/fileUses";
import { productGroupOf } from "../items/productGroups";
import type { FieldSource, FileUse, WorkItem } from "../items/workItem";
import { countInUnit, isAreaUnit, parseSizeMm, pieceArea, unitWarning } from "../matching/units";
import { typedCents, typedQty } from "./reviewRows";
import type { WorkItemRow } from "./reviewState";

// Changes of one line that touch more than the box they were made in. All other boxes are changed as they stand.

export const withSource = (row: WorkItemRow, field: keyof WorkItem["fieldSources"], source: FieldSource) => {
  const fieldSources = { ...row.fieldSources, [field]: source };
  return { ...row, fieldSources, source: strongestSource(fieldSources) };
};

/**
 * A corrected size is that of the pieces from then on: another product may be charged by it. A line that counts square
 * metres was counted with the former one: `recountArea` follows once the box is left.
 */
export function typeSpec(row: WorkItemRow, spec: string): WorkItemRow {
  const pieceSqm = pieceArea(spec);
  const isSized = pieceSqm !== null || pieceArea(row.spec) !== null;
  if (isAreaUnit(row.unit)) return { ...row, spec, countedSpec: row.countedSpec ?? row.spec };
  return { ...row, spec, ...(isSized && { pieceSqm }) };
}

export const typeText = (
  row: WorkItemRow,
  field: "name" | "spec" | "unit" | "groupLabel",
  text: string,
): WorkItemRow => (field === "spec" ? typeSpec(row, text) : { ...row, [field]: text });

export function chooseGroup(row: WorkItemRow, groupKey: string): WorkItemRow {
  const { key, needsSource, defaultUnit } = productGroupOf(groupKey);
  return { ...row, groupKey: key, needsSource, unit: row.unit || defaultUnit };
}

/** Takes name, spec, unit and price of a candidate; any other id, or none, is noted alone. */
export function chooseProduct(row: WorkItemRow, productId: string): WorkItemRow {
  const chosen = row.productCandidates.find((candidate) => candidate.productId === productId);
  if (!chosen) return { ...row, productId };
  const qty = typedQty(row.qty);
  const unit = chosen.unit || row.unit;
  const counted = qty === null ? null : countInUnit({ qty, unit: row.unit, pieceSqm: row.pieceSqm }, unit);
  return {
    ...withSource(row, "price", "archive"),
    productId,
    name: chosen.name,
    spec: specOf(chosen.spec, row.spec),
    unit,
    qty: counted === null || counted === qty ? row.qty : String(counted),
    price: String(chosen.price),
    priceStatus: "ok",
    isPriceTyped: false,
    warnings: qty !== null && counted === null ? [unitWarning(row.unit, unit)] : [],
  };
}

/** The product's own words; the size of the job, which no product knows, stays behind them. */
function specOf(chosen: string, written: string): string {
  if (!chosen) return written;
  return parseSizeMm(written) && !parseSizeMm(chosen) ? `${chosen} ${written}` : chosen;
}

export function typePrice(row: WorkItemRow, price: string): WorkItemRow {
  const isPriced = typedCents(price) !== null;
  const priceStatus = isPriced ? "ok" : row.priceStatus === "pending" ? "pending" : "missing";
  return { ...withSource(row, "price", isPriced ? "archive" : "empty"), price, priceStatus, isPriceTyped: isPriced };
}

/** As many pieces of a corrected size are another area. One that is no number of pieces was measured, and stays. */
export function recountArea(row: WorkItemRow): WorkItemRow {
  const { countedSpec, ...counted } = row;
  if (countedSpec === undefined) return row;
  const [qty, pieceSqm] = [typedQty(row.qty), pieceArea(row.spec)];
  if (!pieceSqm || pieceSqm === pieceArea(countedSpec)) return counted;
  const pieces = qty && row.pieceSqm ? countInUnit({ qty, unit: row.unit, pieceSqm: row.pieceSqm }, "张") : null;
  return { ...counted, pieceSqm, ...(pieces !== null && { qty: String(roundQty(pieces * pieceSqm)) }) };
}

/** What a line becomes once one of its boxes is left. */
export const settleRow = (row: WorkItemRow) => roundPrice(recountArea(row));

/** A price shows what it counts as: whole cents. */
function roundPrice(row: WorkItemRow): WorkItemRow {
  const cents = typedCents(row.price);
  const isWhole = cents === null || roundQty(readAmount(row.price).value) === cents / 100;
  return isWhole ? row : typePrice(row, String(cents / 100));
}

/** "用相近价" */
export function takeSimilarPrice(row: WorkItemRow): WorkItemRow {
  const similar = row.productCandidates.find(({ price }) => price > 0);
  if (similar) return chooseProduct(row, similar.productId);
  return { ...row, priceNote: "没有相近价目可选，请建价目或手工填单价。" };
}

/** "建价目" */
export const askForPriceEntry = (row: WorkItemRow): WorkItemRow => ({
  ...row,
  priceNote: "请到「货品管理」新增该规格价目后重新识别；系统不会自动新建。",
});

/** "留空待定价" */
export const leavePriceOpen = (row: WorkItemRow): WorkItemRow => ({
  ...row,
  priceStatus: "pending",
  price: "",
  pendingConfirmed: false,
  priceNote: "已选择先留空待定价；不显示最终合计。",
});

export function tickFile(row: WorkItemRow, fileId: string, isUsed: boolean): WorkItemRow {
  const others = row.fileUses.filter((use) => use.fileId !== fileId);
  return { ...row, fileUses: isUsed ? [...others, wholeFile(fileId)] : others };
}

/** "起始页" and "结束页"; what is no number means the whole file. */
export function typePage(
  row: WorkItemRow,
  fileId: string,
  end: keyof Omit<FileUse, "fileId">,
  typed: string,
): WorkItemRow {
  const page = /^\s*\d+\s*$/.test(typed) ? Number(typed) : null;
  const uses = row.fileUses.some((use) => use.fileId === fileId) ? row.fileUses : [...row.fileUses, wholeFile(fileId)];
  return { ...row, fileUses: uses.map((use) => (use.fileId === fileId ? { ...use, [end]: page } : use)) };
}
