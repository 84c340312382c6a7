import { formatFixed, roundMoney, roundQty, sumMoney } from "../../../core/basics/numbers";
import type { Money } from "../../../core/records/common";
import type { OrderItem } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { unitOfCount, unitOfPrice } from "../../importCells";
import { isSummaryLabel } from "../listRows";
import { isSettledStatus, paidInStatus } from "./cells";
import { type ColumnMapping, normalizeHeader } from "./columns";
import { DEPOSIT } from "./kinds";
import { importedLine } from "./orderRecord";
import { ORDER_AMOUNTS, type RowGroup } from "./orderRows";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";

// What an order came to and what was paid for it: the lines, then the sums that the sheet gives beside them, then both
// brought together.

export interface OrderMoney {
  items: OrderItem[];
  grossAmount: Money;
  discountAmount: Money;
  totalAmount: Money;
  receivedAmount: Money;
  prepayAmount: Money;
  wipeAmount: Money;
  unpaidAmount: Money;
}

/**
 * Or why the rows hold no order. `isOwing` says whether the customer still owes one of those above, and `onlyDebts` whether
 * the sheet tells what is owed and nothing else of payments: where it tells nothing, nothing is.
 */
export function readMoney(
  build: PreviewBuild,
  { first, rows }: Pick<RowGroup, "first" | "rows">,
  status: string,
  isOwing: boolean,
  onlyDebts = false,
): OrderMoney | string {
  const { mapping, warn, headOf } = build;
  // A subtotal below the lines would count them twice; an order that is nothing but its sum has no other line.
  const lineRows = rows.length > 1 ? rows.filter((row) => !isSummaryLabel(row.text("itemName"))) : rows;
  const lines = lineRows.flatMap((row) => readLine(row) ?? []);

  // "折后金额" and "优惠后金额" lie below the lines because of a discount that no other column may name.
  const isAfterDiscount = headOf("totalAmount").includes("后");
  const isByLine = givesMoneyByLine(lineRows, lines, isAfterDiscount);
  const isPaidByLine = !isByLine && givesPaymentsByLine(lineRows, lines);
  const amounts = isByLine ? addAmounts(lineRows) : readAmounts(rows);
  if (isPaidByLine) amounts.received = sumMoney(lineRows, (row) => row.numberOrNone("received") ?? 0);
  if (isByLine || isPaidByLine) warn(first, "各行分别写了应收 / 已收，已按各行相加");
  if (amounts.totalAmount === 0 && lines.every(({ amount }) => amount === 0)) {
    if (amounts.received > 0 && isPaymentOfOthers(lines, mapping, isOwing)) {
      return `只有收款 ${formatFixed(amounts.received)} 元，没有应收，像是收回以前的欠款：没有导入，请在原单上登记收款`;
    }
    // Some lists only say what was paid.
    amounts.totalAmount = amounts.received;
  }
  // The rest was paid, too, and not forgiven.
  const isDeposit = DEPOSIT.test(normalizeHeader(headOf("received")));
  if (isDeposit && isSettledStatus(status)) amounts.received = 0;
  if (amounts.received === 0) amounts.received = paidInStatus(status);
  if (isAfterDiscount && (isByLine || givesWholeTotal(lineRows, lines))) {
    amounts.discount = Math.max(amounts.discount, discountOf(lines, amounts));
  }

  const owing = textIn(rows, "unpaid");
  const isFree = hasNoDebt(owing) || (onlyDebts && owing === "");
  if (/^已/.test(owing) && !isFree) warn(first, `「${headOf("unpaid")}」写的「${owing}」看不出还欠多少，请核对`);
  const rest = {
    owed: typedIn(rows, "unpaid", isByLine || isPaidByLine) ?? (isFree ? 0 : undefined),
    paid: isDeposit ? undefined : typedIn(rows, "received"),
  };
  const sums = sumLines(build, first, lines, amounts, rest);
  if (!sums) return "没有明细也没有应收金额，整单跳过";
  const { items, grossAmount, totalAmount } = sums;
  const settlement = settle(build, first, totalAmount, amounts, status, rest);
  // They belong to the whole order; a sheet that gives those of each line would lose the others' money.
  const leading = amounts.totalAmount > 0 ? amounts.totalAmount === totalAmount && "totalAmount" : "discount";
  if (!isByLine && [leading, !isPaidByLine && "received"].some((key) => key && hasOtherAmount(rows, key))) {
    warn(first, "同一单号各行的应收 / 已收 / 优惠金额不同，只计其中第一笔，请核对");
  }
  const { receivedAmount, wipeAmount } = settlement;
  return {
    items,
    grossAmount,
    discountAmount: Math.max(0, roundMoney(grossAmount - totalAmount)),
    totalAmount,
    ...settlement,
    unpaidAmount: Math.max(0, roundMoney(totalAmount - receivedAmount - wipeAmount)),
  };
}

type OrderAmounts = Record<(typeof ORDER_AMOUNTS)[number], Money>;

/** They may stand in any row of the order: some programs write them below its lines. */
const readAmounts = (rows: readonly ImportRow[]) =>
  Object.fromEntries(ORDER_AMOUNTS.map((key) => [key, amountIn(rows, key)])) as OrderAmounts;

function amountIn(rows: readonly ImportRow[], key: string): Money {
  const row = rows.find((each) => each.numberOrNone(key)) ?? rows[0];
  const isWord = row && (isSettledStatus(row.text(key)) || NOT_PAID.test(row.text(key)));
  return row && !isWord ? roundMoney(row.number(key)) : 0;
}

/** "抹零20", "免了" and "已清" where others have what is owed; "已付首款" leaves a debt. */
const hasNoDebt = (owing: string) => isSettledStatus(owing) || /^(?:已?[抹免]|[付结]?清)/.test(owing);

/** Nothing when no row has a number there: a typed 0 is one. */
function typedIn(rows: readonly ImportRow[], key: string, isByLine = false): Money | undefined {
  const typed = rows.flatMap((row) => row.numberOrNone(key) ?? []);
  return isByLine && typed.length > 0 ? sumMoney(typed, (amount) => amount) : typed[0];
}

/** Some books only tick what was paid, or write 已付, 微信 or 未付 where others have the sum. */
const NOT_PAID = /^(?:[×否欠]|[未没][收付结](?:款|清)?|挂账|月结)$/;

export const statusIn = (rows: readonly ImportRow[]): string =>
  textIn(rows, "status") || (rows.map((row) => row.text("received")).find(isSettledStatus) ?? "");

export const textIn = (rows: readonly ImportRow[], key: string): string =>
  rows.find((row) => row.text(key))?.text(key) ?? "";

function addAmounts(rows: readonly ImportRow[]): OrderAmounts {
  const each = rows.map((row) => readAmounts([row]));
  // What was paid for the whole order may stand in each row all the same: then it is more than some line costs.
  const isPaidOnce = each.some(({ received, totalAmount }) => received > totalAmount + MONEY_EPSILON);
  return each.reduce((sums, amounts) => {
    const added = ORDER_AMOUNTS.map((key) => [key, roundMoney(sums[key] + amounts[key])]);
    return { ...Object.fromEntries(added), ...(isPaidOnce && { received: sums.received }) };
  });
}

/** Whether each row says what its own line comes to, and not what the whole order does. */
const givesMoneyByLine = (rows: readonly ImportRow[], lines: readonly OrderItem[], isAfterDiscount: boolean) =>
  rows.length > 1 &&
  rows.length === lines.length &&
  rows.every((row, index) => {
    const [due, discount = 0] = [row.numberOrNone("totalAmount"), row.numberOrNone("discount")];
    if (!due) return false;
    const rest = roundMoney((lines[index]?.amount ?? 0) - due - discount);
    return Math.abs(rest) <= MONEY_EPSILON || (isAfterDiscount && rest > 0);
  });

/** Whether each row says what was paid for its own line: what was for the whole order is the same in each of them. */
const givesPaymentsByLine = (rows: readonly ImportRow[], lines: readonly OrderItem[]) =>
  rows.length === lines.length &&
  hasOtherAmount(rows, "received") &&
  rows.every((row, index) => (row.numberOrNone("received") ?? 0) <= (lines[index]?.amount ?? 0));

/** Whether a total after the discount is that of all lines. One that is below its own line may be that line's alone. */
const givesWholeTotal = (rows: readonly ImportRow[], lines: readonly OrderItem[]) =>
  rows.length === 1 ||
  rows.length !== lines.length ||
  rows.some((row, index) => (row.numberOrNone("totalAmount") ?? 0) > (lines[index]?.amount ?? 0));

/** What a total after the discount leaves of the lines. */
const discountOf = (lines: readonly OrderItem[], { totalAmount }: OrderAmounts): Money =>
  totalAmount > 0 ? roundMoney(sumMoney(lines, ({ amount }) => amount) - totalAmount) : 0;

const PAYMENT = /^[收付还回结](?:到|清)?(?:旧|上[月期])?[欠货余尾]?[款账]$/;

/** Between the orders of a customer's account stands what was paid for earlier ones. */
const isPaymentOfOthers = (lines: readonly OrderItem[], { totalAmount, amount }: ColumnMapping, isOwing: boolean) =>
  (totalAmount ?? amount) !== undefined && (lines.length > 0 ? lines.every(({ name }) => PAYMENT.test(name)) : isOwing);

const hasOtherAmount = (rows: readonly ImportRow[], key: string) =>
  new Set(rows.flatMap((row) => row.numberOrNone(key) || [])).size > 1;

const isSum = (qty: number, price: Money, sum: Money) => roundMoney(qty * price) === roundMoney(sum);

/** How many there were, where a sheet says only what one and all of them cost. */
function countOf(sum: Money, price: Money): number {
  const qty = sum > 0 && price > 0 ? roundQty(sum / price) : 1;
  return isSum(qty, price, sum) ? qty : 1;
}

function readLine(row: ImportRow): OrderItem | undefined {
  const name = row.text("itemName") || row.text("projectName") || row.text("taskName");
  const [count, unitPrice, sum] = [row.number("qty"), row.number("price"), row.number("amount")];
  if (!name && count <= 0 && unitPrice <= 0 && sum <= 0) return undefined;
  const qty = count > 0 ? count : countOf(sum, unitPrice);
  // What came back has a quantity below zero, and its money went back too.
  const amount = sum || roundMoney((count || 1) * unitPrice);
  return importedLine({
    name: name || "历史项目",
    unit: row.text("unit") || unitOfPrice(row.text("price")) || unitOfCount(row.text("qty")) || "个",
    spec: row.text("spec"),
    qty,
    // A line that is changed later is multiplied anew: with the price of what came back it would be a sale.
    price: unitPrice * amount > 0 && (count > 0 || isSum(qty, unitPrice, amount)) ? unitPrice : amount / qty,
    amount,
    cost: Math.max(0, row.number("cost")),
  });
}

/** A line of which the sheet says only what it was costs what the whole order does. */
function priceOnlyLine(lines: OrderItem[], total: Money): OrderItem[] {
  const [only] = lines;
  if (!only || lines.length > 1 || only.amount !== 0 || total <= 0) return lines;
  return [importedLine({ ...only, price: total / only.qty, amount: total })];
}

/** The lines and the sum of an order, brought together with the total that the sheet gives; nothing without both. */
function sumLines(build: PreviewBuild, first: ImportRow, found: OrderItem[], amounts: OrderAmounts, rest: Rest) {
  const lines = priceOnlyLine(found, amounts.totalAmount);
  const linesTotal = sumMoney(lines, ({ amount }) => amount);
  const sheetTotal = amounts.totalAmount;
  const discount = Math.max(0, amounts.discount);
  if (lines.length === 0) {
    if (sheetTotal <= 0) return undefined;
    const remark = "旧账无明细，按合计导入";
    return sumWhole(
      build,
      first,
      [importedLine({ name: "历史单据（汇总）", amount: sheetTotal, remark })],
      amounts,
      rest,
    );
  }
  if (linesTotal === sheetTotal && sheetTotal > 0) return sumWhole(build, first, lines, amounts, rest);
  if (sheetTotal <= 0) {
    // A discount makes no debt of the shop's.
    const totalAmount = roundMoney(linesTotal - Math.min(discount, Math.max(0, linesTotal)));
    return { items: lines, grossAmount: linesTotal, totalAmount };
  }
  // A discount explains only why the customer pays less than the lines come to.
  const linesDue = roundMoney(linesTotal - (sheetTotal < linesTotal - MONEY_EPSILON ? discount : 0));
  const missing = roundMoney(sheetTotal - linesDue);
  if (missing > MONEY_EPSILON) {
    const difference = importedLine({ name: "差额调整", amount: missing, remark: "旧账合计与明细差额" });
    return { items: [...lines, difference], grossAmount: roundMoney(linesTotal + missing), totalAmount: sheetTotal };
  }
  if (missing < -MONEY_EPSILON) build.warn(first, "单据合计小于明细合计，已按明细合计处理");
  return { items: lines, grossAmount: linesTotal, totalAmount: linesDue };
}

/** "应收 100，优惠 5，已收 95": what the discount left unpaid is no debt. */
function sumWhole(
  { warn }: PreviewBuild,
  first: ImportRow,
  items: OrderItem[],
  amounts: OrderAmounts,
  { owed = 0 }: Rest,
) {
  const { totalAmount, discount, received, wipe } = amounts;
  const discounted = roundMoney(totalAmount - discount);
  const isPaid = owed <= 0 && discount > 0 && received > 0 && discounted === roundMoney(received + wipe);
  if (isPaid) warn(first, `已收加优惠正好是应收，按优惠后的 ${formatFixed(discounted)} 元结清`);
  return { items, grossAmount: totalAmount, totalAmount: isPaid ? discounted : totalAmount };
}

/** What the sheet says of an order besides its dues; nothing where it says none. */
interface Rest {
  owed: Money | undefined;
  /** All that was, and not only a deposit. */
  paid: Money | undefined;
}

/** What was paid and forgiven. The status counts where the sheet does not say how much. */
function settle(
  { warn }: PreviewBuild,
  first: ImportRow,
  totalAmount: Money,
  amounts: OrderAmounts,
  status: string,
  { owed, paid }: Rest,
) {
  const isSettled = isSettledStatus(status);
  const prepayAmount = roundMoney(Math.min(Math.max(0, amounts.prepayUsed), Math.max(0, totalAmount)));
  let receivedAmount = amounts.received;
  let wipeAmount = Math.max(0, amounts.wipe);
  const due = Math.max(0, totalAmount);
  // What was forgiven was not paid, nor was an order that is settled with nothing paid and nothing owed: a bad debt.
  const isWrittenOff = paid === 0 && owed === 0;
  if (receivedAmount === 0 && isSettled && !isWrittenOff)
    receivedAmount = roundMoney(totalAmount - Math.min(wipeAmount, due));
  if (receivedAmount > due + MONEY_EPSILON) {
    warn(first, "已收大于应收，已按应收封顶");
    receivedAmount = due;
  }
  // Some programs count prepaid money among what was received, others beside it.
  const isBeside = isSettled && Math.abs(roundMoney(receivedAmount + prepayAmount - totalAmount)) <= MONEY_EPSILON;
  if (prepayAmount > 0) receivedAmount = isBeside ? totalAmount : Math.max(receivedAmount, prepayAmount);
  if (wipeAmount === 0 && isSettled && receivedAmount > 0 && receivedAmount < totalAmount - MONEY_EPSILON) {
    wipeAmount = roundMoney(totalAmount - receivedAmount);
    warn(first, "状态为已结清但已收少于应收，差额按抹零处理");
  }
  // Where the customer owes less than that leaves, more was paid than the deposit, or something was given back or forgiven.
  const gone = owed === undefined || owed < 0 ? 0 : roundMoney(due - receivedAmount - wipeAmount - owed);
  if (gone > MONEY_EPSILON && paid === undefined) {
    receivedAmount = roundMoney(receivedAmount + gone);
    if (amounts.received > 0)
      warn(first, `未结只有 ${formatFixed(owed)} 元，已收按 ${formatFixed(receivedAmount)} 元计`);
  } else if (gone > MONEY_EPSILON) {
    wipeAmount = roundMoney(wipeAmount + gone);
    warn(first, `未结只有 ${formatFixed(owed)} 元，差额 ${formatFixed(gone)} 元按抹零处理`);
  }
  // Some programs give the total without what was forgiven: the customer has not paid that on top.
  wipeAmount = roundMoney(Math.min(wipeAmount, Math.max(0, due - receivedAmount)));
  return { receivedAmount, prepayAmount, wipeAmount };
}
