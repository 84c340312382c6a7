import { formatFixed, roundMoney, roundQty, sumMoney } from "../../../core/basics/numbers";
import { OPENING_DEBT } from "../../../core/openingDebt";
import { openAmount } from "../../../core/orderMath";
import { BY_BALANCE } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { OrderItem } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { unitOfCount, unitOfPrice } from "../../importCells";
import { isSummaryLabel } from "../listRows";
import { isSettledStatus, paidInStatus, parseImportPayMethod, payMethodInStatus, prepaidInText } from "./cells";
import { normalizeHeader } from "./columns";
import { isRateInWords, RATE, readDiscount, takenByDiscounts } from "./discounts";
import { MOST_TAX, WITH_TAX } from "./kinds";
import { type OrderAmounts, readAmounts, textIn, typedIn } from "./orderCells";
import { type Deposit, type Payments, readPayments, settle } from "./orderPayments";
import { DIFFERENCE, importedLine, isOpeningReceivable } from "./orderRecord";
import { costOf, ORDER_AMOUNTS, type RowGroup } from "./orderRows";
import { goodsIn } from "./otherMoney";
import type { PreviewBuild } from "./preview";
import type { ImportRow } from "./rows";
import { RETURNED } from "./unreadMoney";

// What an order came to and what was paid for it: the lines, then the sums that the sheet gives beside them, then both
// brought together.

export interface OrderMoney {
  items: OrderItem[];
  grossAmount: Money;
  discountAmount: Money;
  totalAmount: Money;
  receivedAmount: Money;
  refundedAmount: Money;
  prepayAmount: Money;
  wipeAmount: Money;
  writeOffAmount: Money;
  unpaidAmount: Money;
}

interface ReadMoney {
  money: OrderMoney;
  /** What the customer paid beyond it. */
  excess: Money;
  /** What stays open for a deposit that has a row of its own. */
  leftForDeposit: Money;
}

/**
 * Or why the rows hold no order. `isOwing` says whether it may be what the customer paid of those above, and `isDebtless` whether
 * the order stands without a debt in a sheet that tells of nothing else: then it was paid. `deposit` may be for
 * it.
 */
export function readMoney(
  build: PreviewBuild,
  { first, rows }: Pick<RowGroup, "first" | "rows">,
  status: string,
  isOwing: boolean,
  isDebtless = false,
  deposit?: Deposit,
): ReadMoney | string {
  const { unread, discounts, warn, headOf } = build;
  // A subtotal below the lines would count them twice; an order that is nothing but its sum has no other line.
  const lineRows = rows.length > 1 ? rows.filter((row) => !isSummaryLabel(row.text("itemName"))) : rows;
  const rateKey = Object.keys(unread).find((key) => RATE.test(headOf(key).trim()));
  const discountIn = (row: ImportRow) => {
    const words = row.text("discount");
    return readDiscount(rateKey ? row.text(rateKey) : isRateInWords(words) ? words : "", discounts.plain);
  };
  const lines = lineRows.flatMap((row) => readLine(build, row, discountIn(row).rate) ?? []);

  // "折后金额" and "优惠后金额" lie below the lines because of a discount that no other column may name.
  const isAfterDiscount = /后|^实际/.test(headOf("totalAmount").trim());
  const isWithTax = WITH_TAX.test(normalizeHeader(headOf("totalAmount")));
  const isByLine = givesMoneyByLine(lineRows, lines, isAfterDiscount, isWithTax);
  const isPaidByLine = !isByLine && givesPaymentsByLine(lineRows, lines);
  const amounts = isByLine ? addAmounts(lineRows) : readAmounts(rows);
  if (isPaidByLine) amounts.received = sumMoney(lineRows, (row) => row.numberOrNone("received") ?? 0);
  if (discounts.basis === "before" && amounts.discount === 0) {
    amounts.discount = takenByDiscounts(lineRows, discountIn);
  }
  const tellsDebt = lineRows.some((row) => row.numberOrNone("unpaid") !== undefined);
  const debt = readDebt(tellsDebt ? lineRows : rows, lines, amounts);
  takeBackGoods(build, rows, lines, amounts, debt.owed);
  if (debt.isUnclear) {
    const [head, owed] = [headOf("unpaid"), formatFixed(debt.owed)];
    warn(first, `各行的「${head}」看不出是各行的还是整单的，按整单共欠 ${owed} 元记，请核对`);
  }
  if (amounts.totalAmount === 0 && lines.every(({ amount }) => amount === 0)) {
    const paid = amounts.received > 0 ? formatFixed(amounts.received) : "";
    if (paid && isOwing) {
      warn(first, `只有收款 ${paid} 元，按新的销售记；如果是还前面的欠款，请把这一行的内容改成「还款」再导入`);
    }
    if (amounts.received < 0) {
      // Money that went back for no goods lowers what was sold, and leaves no debt.
      lines.splice(0, lines.length, importedLine({ name: lines[0]?.name || "退款", amount: amounts.received }));
    }
    // Some lists only say what was paid, and what is still owed.
    const parts = [debt.owed, typedIn(rows, "status") ?? paidInStatus(status)].map((amount = 0) => Math.max(0, amount));
    amounts.totalAmount = sumMoney([amounts.received, amounts.deposit, ...parts], (amount) => amount);
  }
  if (isAfterDiscount && (isByLine || givesWholeTotal(lineRows, lines))) {
    amounts.discount = Math.max(amounts.discount, discountOf(lines, amounts));
  }

  const due = amounts.totalAmount || roundMoney(sumMoney(lines, ({ amount }) => amount) - amounts.discount);
  const paid = amounts.received || (isSettledStatus(status) ? due : 0);
  const prepaid = ["payMethod", "remark"].map((key) => prepaidInText(textIn(rows, key), paid));
  amounts.prepayUsed ||= prepaid.find((sum) => sum > 0) ?? 0;
  const payments = readPayments(build, { first, rows }, amounts, due, status, {
    isDebtless,
    typedDebt: debt.owed,
  });
  const sums = sumLines(build, first, lines, amounts, payments);
  if (!sums) return "没有明细也没有应收金额，整单跳过";
  const { items, grossAmount, totalAmount } = sums;
  const { excess, leftForDeposit, ...settlement } = settle(build, first, totalAmount, amounts, payments, deposit);
  if (
    settlement.prepayAmount === 0 &&
    parseImportPayMethod(textIn(rows, "payMethod") || payMethodInStatus(status)) === BY_BALANCE
  ) {
    // What went back to the balance, for goods that did, moved no money either.
    settlement.receivedAmount = Math.max(0, settlement.receivedAmount);
    settlement.prepayAmount = settlement.receivedAmount;
  }
  // They belong to the whole order; a sheet that gives those of each line would lose the others' money.
  const leading = amounts.totalAmount > 0 ? amounts.totalAmount === totalAmount && "totalAmount" : "discount";
  if (!isByLine && [leading, !isPaidByLine && "received"].some((key) => key && hasOtherAmount(rows, key))) {
    warn(first, "同一单号各行的应收 / 已收 / 优惠金额不同，只计其中第一笔，请核对");
  }
  const unpaidAmount = openAmount({ totalAmount, ...settlement });
  if (unpaidAmount > 0 && payments.closing > 0) {
    const [paid, open] = [payments.closing, unpaidAmount].map((amount) => formatFixed(amount));
    warn(first, `「${headOf("status")}」写了 ${paid} 元，还差 ${open} 元，按未结记，请核对`);
  }
  const discountAmount = Math.max(0, roundMoney(grossAmount - totalAmount));
  return {
    money: { items, grossAmount, discountAmount, totalAmount, ...settlement, unpaidAmount },
    excess,
    leftForDeposit,
  };
}

/** Adds a line for what came back, where what the sheet says is due or owed proves that it is a sum and was taken off. */
function takeBackGoods(
  { unread, headOf }: PreviewBuild,
  rows: readonly ImportRow[],
  lines: OrderItem[],
  amounts: OrderAmounts,
  owed: Money | undefined,
): void {
  const key = Object.keys(unread).find((each) => RETURNED.test(headOf(each).trim()));
  const returned = key ? sumMoney(rows, (row) => row.numberOrNone(key) ?? 0) : 0;
  if (returned <= 0) return;
  const rest = roundMoney(sumMoney(lines, ({ amount }) => amount) - amounts.discount - returned);
  const isTakenOff = amounts.totalAmount > 0 && rest === amounts.totalAmount;
  const due = amounts.totalAmount > 0 && !isTakenOff ? roundMoney(amounts.totalAmount - returned) : rest;
  const settled = sumMoney(["received", "deposit", "wipe", "writeOff"] as const, (each) => amounts[each]);
  if (!isTakenOff && roundMoney(due - settled) !== owed) return;
  lines.push(importedLine({ name: "退货", amount: -returned }));
  if (amounts.totalAmount > 0) amounts.totalAmount = due;
}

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
const givesMoneyByLine = (
  rows: readonly ImportRow[],
  lines: readonly OrderItem[],
  isAfterDiscount: boolean,
  isWithTax: boolean,
) =>
  rows.length > 1 &&
  rows.length === lines.length &&
  rows.every((row, index) => {
    const [due, discount = 0] = [row.numberOrNone("totalAmount"), row.numberOrNone("discount")];
    if (!due) return false;
    const amount = lines[index]?.amount ?? 0;
    const rest = roundMoney(amount - due - discount);
    const isTaxed = isWithTax && rest < 0 && due <= amount * (1 + MOST_TAX);
    return Math.abs(rest) <= MONEY_EPSILON || (isAfterDiscount && rest > 0) || isTaxed;
  });

/**
 * Whether each row says what was paid for its own line: what was for the whole order is the same in each of them, and not
 * what each line costs.
 */
function givesPaymentsByLine(rows: readonly ImportRow[], lines: readonly OrderItem[]): boolean {
  if (rows.length !== lines.length) return false;
  const paid = rows.flatMap((row, index) => {
    const sum = row.numberOrNone("received") ?? 0;
    return sum === 0 ? [] : { sum, cost: lines[index]?.amount ?? 0 };
  });
  const isInFull = paid.length > 1 && paid.every(({ sum, cost }) => sum === cost);
  // What was paid and what is owed come to what the line costs.
  const isBalanced = rows.every((row, index) => {
    const [received = 0, owed = 0] = [row.numberOrNone("received"), row.numberOrNone("unpaid")];
    return roundMoney(received + owed) === lines[index]?.amount;
  });
  return (
    isInFull ||
    (paid.length > 1 && isBalanced) ||
    (hasOtherAmount(rows, "received") && paid.every(({ sum, cost }) => sum <= cost))
  );
}

interface Debt {
  /** Nothing where no row has a number for it. */
  owed: Money | undefined;
  isUnclear?: boolean;
}

/**
 * What is owed for the whole order. Rows that all say the same repeat it, unless they come to what the payments leave;
 * others tell it of their own lines, unless one says more than its line costs.
 */
function readDebt(rows: readonly ImportRow[], lines: readonly OrderItem[], amounts: OrderAmounts): Debt {
  const written = rows.flatMap((row) => row.numberOrNone("unpaid") || []);
  const linesTotal = sumMoney(lines, ({ amount }) => amount);
  const settled = sumMoney(["received", "deposit", "wipe", "writeOff"] as const, (key) => amounts[key]);
  const rest = roundMoney((amounts.totalAmount || linesTotal - amounts.discount) - settled);
  // Some books write their debts with a minus. Beside payments, only what these leave is one: else more came in than was due.
  const isBalanced = roundMoney(rest + sumMoney(written, (amount) => amount)) === 0;
  const isPossible = isBalanced || (typedIn(rows, "received") === undefined && rest + Math.min(...written) >= 0);
  const isBelowZero = isPossible && written.every((amount) => amount < 0);
  const owing = isBelowZero ? written.map(Math.abs) : written;
  if (owing.length < 2) return { owed: owing[0] ?? typedIn(rows, "unpaid") };
  const sum = sumMoney(owing, (amount) => amount);
  if (sum === rest) return { owed: sum };

  const most = Math.max(...owing);
  const isWithinLines =
    linesTotal === 0 || rows.every((row) => (row.numberOrNone("unpaid") ?? 0) <= costOf(row) + MONEY_EPSILON);
  const isRepeated = owing.length === rows.length && owing.every((amount) => amount === most);
  if (!isRepeated && isWithinLines) return { owed: sum };
  // Whoever owes all of it, or more on the whole account, owes this order.
  const isUnclear = most < rest && (isWithinLines || !isRepeated);
  return { owed: isUnclear && settled > 0 ? rest : most, isUnclear };
}

/** Whether a total after the discount is that of all lines. One that is below its own line may be that line's alone. */
const givesWholeTotal = (rows: readonly ImportRow[], lines: readonly OrderItem[]) =>
  rows.length === 1 ||
  rows.length !== lines.length ||
  rows.some((row, index) => (row.numberOrNone("totalAmount") ?? 0) > (lines[index]?.amount ?? 0));

/** What a total after the discount leaves of the lines. */
const discountOf = (lines: readonly OrderItem[], { totalAmount }: OrderAmounts): Money =>
  totalAmount > 0 ? roundMoney(sumMoney(lines, ({ amount }) => amount) - totalAmount) : 0;

const hasOtherAmount = (rows: readonly ImportRow[], key: string) =>
  new Set(rows.flatMap((row) => row.numberOrNone(key) || [])).size > 1;

const isSum = (qty: number, price: Money, sum: Money) => roundMoney(qty * price) === roundMoney(sum);

/** How many there were, where a sheet says only what one and all of them cost. */
function countOf(sum: Money, price: Money): number {
  const qty = sum > 0 && price > 0 ? roundQty(sum / price) : 1;
  return isSum(qty, price, sum) ? qty : 1;
}

/** `rate` is what a discount leaves of the price. */
function readLine({ costBasis, findGoods }: PreviewBuild, row: ImportRow, rate: number): OrderItem | undefined {
  const name = goodsIn(row);
  const [count, written] = [row.number("qty"), row.number("amount")];
  const unitPrice = written ? row.number("price") : row.number("price") * rate;
  // Some write the pieces that came back below zero, and their money as if they had been sold.
  const sum = count < 0 ? -Math.abs(written) : written;
  if (!name && count <= 0 && unitPrice <= 0 && sum <= 0) return undefined;
  const qty = count > 0 ? count : countOf(sum, unitPrice);
  // What came back has a quantity below zero, and its money went back too.
  const amount = sum || roundMoney((count || 1) * unitPrice);
  const goods = findGoods(name);
  return importedLine({
    name: name || "历史项目",
    unit: row.text("unit") || unitOfPrice(row.text("price")) || unitOfCount(row.text("qty")) || goods?.unit || "个",
    ...(goods?.category && { category: goods.category }),
    spec: row.text("spec"),
    qty,
    // A line that is changed later is multiplied anew: with the price of what came back it would be a sale.
    price: unitPrice * amount > 0 && (count > 0 || isSum(qty, unitPrice, amount)) ? unitPrice : amount / qty,
    amount,
    cost: Math.max(0, row.number("cost")) / (costBasis === "line" ? qty : 1),
  });
}

/** A line of which the sheet says only what it was costs what the whole order does. */
function priceOnlyLine(lines: OrderItem[], total: Money): OrderItem[] {
  const [only] = lines;
  if (!only || lines.length > 1 || only.amount !== 0 || total <= 0) return lines;
  return [importedLine({ ...only, price: total / only.qty, amount: total })];
}

/** The lines and the sum of an order, brought together with the total that the sheet gives; nothing without both. */
function sumLines(
  build: PreviewBuild,
  first: ImportRow,
  found: OrderItem[],
  amounts: OrderAmounts,
  rest: Pick<Payments, "owed">,
) {
  const lines = priceOnlyLine(found, amounts.totalAmount);
  const linesTotal = sumMoney(lines, ({ amount }) => amount);
  const sheetTotal = amounts.totalAmount;
  const discount = Math.max(0, amounts.discount);
  if (lines.length === 0) {
    if (sheetTotal === 0) return undefined;
    if (sheetTotal < 0) {
      return {
        items: [importedLine({ name: "退货", amount: sheetTotal })],
        grossAmount: sheetTotal,
        totalAmount: sheetTotal,
      };
    }
    const remark = "旧账无明细，按合计导入";
    const isOpening = isOpeningReceivable({ code: first.text("code"), remark: first.text("remark") });
    const name = isOpening ? OPENING_DEBT : "历史单据（汇总）";
    const cost = build.costBasis === "line" ? Math.max(0, first.numberOrNone("cost") ?? 0) : 0;
    return sumWhole(build, first, [importedLine({ name, amount: sheetTotal, cost, remark })], amounts, rest);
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
    const difference = importedLine({ name: DIFFERENCE, amount: missing, remark: "旧账合计与明细差额" });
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
  { owed = 0 }: Pick<Payments, "owed">,
) {
  const { totalAmount, discount, received, wipe } = amounts;
  const discounted = roundMoney(totalAmount - discount);
  const isPaid = owed <= 0 && discount > 0 && received > 0 && discounted === roundMoney(received + wipe);
  if (isPaid) warn(first, `已收加优惠正好是应收，按优惠后的 ${formatFixed(discounted)} 元结清`);
  return { items, grossAmount: totalAmount, totalAmount: isPaid ? discounted : totalAmount };
}
