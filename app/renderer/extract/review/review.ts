import { countCorrectedFields } from "../../cloud/extractMetrics";
import { rateDiscount, roundMoney, roundQty, sumMoney, toCents } from "../../core/basics/numbers";
import { WALK_IN } from "../../core/vocabulary";
import type { OrderDraft, OrderDraftItem } from "../drafts/orderDraft";
import { copyWorkItem, mergeableGroups, mergeWorkItems } from "../items/changeWorkItems";
import { fileUsesText } from "../items/fileUses";
import { productGroupOf } from "../items/productGroups";
import type { NoteConflict } from "../items/workItem";
import { productQtyOf } from "../matching/extractDraft";
import { recountArea, typeSpec, withSource } from "./editRow";
import { costAndMargin, type HandoffReview, reviewHandoff } from "./handoffReview";
import { automaticAnswers, requirementOf, unansweredRequired } from "./reviewAnswers";
import { askedRate, customerStatus, haveAgreedPrices, isWalkIn, lineRate, namedCustomer } from "./reviewCustomer";
import { rowsTotal, rowToWorkItem, typedCents, typedQty, workItemToRow } from "./reviewRows";
import type { ReviewInput, ReviewState, WorkItemRow } from "./reviewState";

// The rules of the review card. Every change gives a new state; everything shown is read off `checkReview`.

const deliveryToInput = (text: string) => {
  const [, date, time = "18:00"] = /^(\d{4}-\d\d-\d\d)(?:\s+(\d\d:\d\d))?$/.exec(text.trim()) ?? [];
  return date ? `${date}T${time}` : "";
};
const inputToDelivery = (input: string) => input.replace("T", " ");

/** The card as it first stands; again for every new result. */
export function startReview({ result }: Pick<ReviewInput, "result">): ReviewState {
  const { draft, archive, extract } = result.mapped;
  return {
    projectName: draft.projectName,
    customerText: (draft.customerName || extract.customer.name).trim(),
    customerId: archive.customer.selectedId ?? "",
    rows: result.workItems.map(workItemToRow),
    delivery: deliveryToInput(draft.deliveryAt),
    answers: automaticAnswers(extract),
    customerChecked: false,
    quantitiesChecked: false,
    pricesChecked: false,
    overlapConfirmed: false,
    settledConflictIds: [],
  };
}

/** Changes one line; `editRow.ts` has the changes that touch more than one box. */
export const editRow = (state: ReviewState, rowId: string, edit: (row: WorkItemRow) => WorkItemRow): ReviewState => ({
  ...state,
  rows: state.rows.map((row) => (row.id === rowId ? withoutOldWarnings(row, edit(row)) : row)),
});

/** What did not add up in a line is settled once the user has changed one of its numbers. */
function withoutOldWarnings(before: WorkItemRow, now: WorkItemRow): WorkItemRow {
  const isSettled = now.qty !== before.qty || now.price !== before.price || now.unit !== before.unit;
  return isSettled && now.warnings === before.warnings ? { ...now, warnings: [] } : now;
}

/** "复制为另一项" */
export const copyRow = (state: ReviewState, rowId: string): ReviewState => ({
  ...state,
  rows: state.rows.flatMap((row) =>
    row.id === rowId ? [row, workItemToRow(copyWorkItem(rowToWorkItem(row)))] : [row],
  ),
});

/** A copy, and no line of the documents. */
export const isCopy = ({ result }: Pick<ReviewInput, "result">, { id }: WorkItemRow) =>
  !result.workItems.some((item) => item.id === id);

export const removeRow = (state: ReviewState, rowId: string): ReviewState => ({
  ...state,
  rows: state.rows.filter(({ id }) => id !== rowId),
});

/** "确认合并": joins every group of lines that are the same goods. */
export function mergeRows(state: ReviewState): ReviewState {
  const items = state.rows.map(rowToWorkItem);
  const merged = mergeableGroups(items).reduce((left, group) => {
    const ids = group.map(({ id }) => id);
    return mergeWorkItems(left, ids).items;
  }, items);
  return { ...state, rows: merged.map(workItemToRow) };
}

/** "按说明" or "按文件" */
export function settleConflict(state: ReviewState, conflict: NoteConflict, by: "note" | "file"): ReviewState {
  const value = by === "note" ? conflict.noteValue : conflict.fileValue;
  const settled = editRow(state, conflict.itemId, (row) => {
    const sourced = withSource(row, conflict.field, by);
    return conflict.field === "qty" ? { ...sourced, qty: value } : recountArea(typeSpec(sourced, value));
  });
  return { ...settled, settledConflictIds: [...state.settledConflictIds, conflict.id] };
}

/** What follows from the state. */
export interface ReviewCheck {
  isWalkIn: boolean;
  /** "散客" for a walk-in. */
  customerName: string;
  /** Yuan, of all priced lines. */
  total: number;
  /** What the order will ask of it, by the customer's rate. */
  discountRate: number;
  discounted: number;
  /** The rate leaves agreed prices alone. */
  hasAgreedPrices: boolean;
  review: HandoffReview;
  canHandOff: boolean;
  /** After "还不能带入：". */
  reasons: string[];
  openConflicts: NoteConflict[];
  /** How many groups of lines "合并相同规格…" would join. */
  mergeableGroups: number;
  /** After "还缺：". */
  missing: string[];
  /** Of the rush hint: "当天 / 加急", "次日" or empty. */
  rushWord: string;
  /** Only for whom cost may be shown. */
  profit: { costCents: number; marginBp: number; belowFloor: boolean } | null;
}

const isRowComplete = (row: WorkItemRow) =>
  row.name.trim() !== "" &&
  typedQty(row.qty) !== null &&
  (row.priceStatus === "pending" ? row.pendingConfirmed : typedCents(row.price) !== null);

function rushWordOf(note: string): string {
  if (/当天|加急|急件/.test(note)) return "当天 / 加急";
  return /次日|明天/.test(note) ? "次日" : "";
}

export function checkReview(input: ReviewInput, state: ReviewState): ReviewCheck {
  const { result, products, priceBook, showProfit, note } = input;
  const { rows, settledConflictIds, customerChecked, quantitiesChecked, pricesChecked, overlapConfirmed } = state;
  const items = rows.map(rowToWorkItem);
  const isNobody = isWalkIn(state);
  const customerName = isNobody ? WALK_IN : state.customerText.trim();
  const { minMarginBp = null, maxDiscountBp = 9000 } = priceBook?.policies ?? {};
  const total = rowsTotal(rows);
  const discountRate = askedRate(input, state);
  const hasAgreedPrices = haveAgreedPrices(state);
  const lineTotal = sumMoney(askedLines(input, state), ({ amount }) => amount);
  const discounted = hasAgreedPrices ? lineTotal : roundMoney(total - rateDiscount(total, discountRate));
  // What the customer pays leaves the margin, not what the lines add up to.
  const totalCents = toCents(discounted);
  const profit = costAndMargin({ items, products, totalCents, allowCostProfit: showProfit, minMarginBp });
  const review = reviewHandoff({
    customerName,
    customerStatus: customerStatus(input, state),
    items,
    files: result.files,
    conflicts: result.conflicts,
    resolvedConflictIds: settledConflictIds,
    pageOverlapConfirmed: overlapConfirmed,
    documentTotalCents: result.mapped.extract.totals.amountCents,
    discountRate,
    askedCents: totalCents,
    maxDiscountBp,
    duplicateMessage: result.duplicateMessage,
    allowCostProfit: showProfit,
    costCents: profit?.costCents ?? null,
    minMarginBp,
  });

  const isComplete = rows.length > 0 && rows.every(isRowComplete);
  const isTicked = (customerChecked || isNobody) && quantitiesChecked && pricesChecked;
  const obstacles: readonly [reason: string, isInTheWay: boolean][] = [
    ["名称 / 数量 / 单价", !isComplete],
    ["勾选确认", !isTicked],
    ["必答追问", unansweredRequired(result.mapped.extract, state.answers)],
    ["系统校验阻断项", !review.canProceed],
  ];
  const reasons = obstacles.flatMap(([reason, isInTheWay]) => (isInTheWay ? reason : []));
  return {
    isWalkIn: isNobody,
    customerName,
    total,
    discountRate,
    discounted,
    hasAgreedPrices,
    review,
    canHandOff: reasons.length === 0,
    reasons,
    openConflicts: result.conflicts.filter(({ id }) => !settledConflictIds.includes(id)),
    mergeableGroups: mergeableGroups(items).length,
    missing: missingOf(input, state).filter((word) => word !== "客户" || !isNobody),
    rushWord: rushWordOf(note),
    profit: review.showFinalTotal ? profit : null,
  };
}

/** What the draft lacked and still lacks. */
function missingOf({ result }: ReviewInput, { customerText, rows, delivery }: ReviewState): string[] {
  const isMissing: Readonly<Record<string, boolean>> = {
    客户: customerText.trim() === "",
    货品: rows.some(({ productId }) => productId === ""),
    规格: rows.some(({ spec }) => spec.trim() === ""),
    数量: rows.some(({ qty }) => typedQty(qty) === null),
    单价: rows.some(
      (row) => typedCents(row.price) === null && !(row.priceStatus === "pending" && row.pendingConfirmed),
    ),
    交期: delivery === "",
  };
  return result.mapped.draft.missing.filter((word) => isMissing[word] ?? true);
}

function orderLine(row: WorkItemRow, { result, products }: ReviewInput): OrderDraftItem {
  const isOpen = row.priceStatus === "pending";
  const qty = typedQty(row.qty) ?? 0;
  const price = isOpen ? 0 : (typedCents(row.price) ?? 0) / 100;
  const product = products.find(({ id }) => id === row.productId);
  const remarks = [row.groupLabel && `分组：${row.groupLabel}`, fileUsesText(row, result.files)];
  return {
    productId: row.productId,
    name: row.name.trim(),
    category: productGroupOf(row.groupKey).label,
    unit: row.unit,
    spec: row.spec.trim(),
    qtyExpr: String(qty),
    qtyPerCopy: qty,
    copies: 1,
    qty,
    price,
    amount: roundMoney(qty * price),
    remark: remarks.filter(Boolean).join("；"),
    ...productQtyOf(product, row),
    ...(isOpen && { gapKey: `pending-${row.id}` }),
  };
}

/** The lines as the order has them: beside agreed prices, those of the list with the customer's rate taken off. */
const askedLines = (input: ReviewInput, state: ReviewState): OrderDraftItem[] =>
  state.rows.map((row) => {
    const line = orderLine(row, input);
    const price = roundQty((line.price * lineRate(input, state, row)) / 100);
    return { ...line, price, amount: roundMoney(line.qty * price) };
  });

/** The draft for order entry, and how many fields the user set right. */
export function finishReview(input: ReviewInput, state: ReviewState): { draft: OrderDraft; correctedFields: number } {
  const { draft } = input.result.mapped;
  const { customerName, review, hasAgreedPrices } = checkReview(input, state);
  const items = askedLines(input, state);
  const hasOpenPrices = state.rows.some(({ priceStatus }) => priceStatus === "pending");
  const delivery = inputToDelivery(state.delivery);
  const missing = [...missingOf(input, state), ...(hasOpenPrices ? ["待定价"] : [])];
  const customerId = namedCustomer(input, state)?.id;
  const reviewed: OrderDraft = {
    ...draft,
    taskName: state.rows[0]?.name.trim() || draft.taskName,
    projectName: state.projectName.trim() || draft.projectName,
    requirement: requirementOf(draft.requirement, input.result.mapped.extract, state.answers),
    customerName,
    isCustomerChecked: true,
    ...(customerId && { customerId }),
    ...(hasAgreedPrices && { hasAgreedPrices }),
    deliveryAt: delivery,
    deliveryText: delivery,
    items,
    total: review.showFinalTotal ? sumMoney(items, ({ amount }) => amount) : 0,
    missing: [...new Set(missing)],
    note: hasOpenPrices ? `${draft.note} 有行待定价，未显示最终合计。` : draft.note,
  };
  const first = startReview(input);
  const read = {
    customerName: first.customerText,
    deliveryText: inputToDelivery(first.delivery),
    items: first.rows.map((row) => orderLine(row, input)),
  };
  // A rate that comes off a price is nobody's correction.
  const checked = { ...reviewed, items: state.rows.map((row) => orderLine(row, input)) };
  return { draft: reviewed, correctedFields: countCorrectedFields(read, checked) };
}
