import { missingAccountName } from "../../../core/accounts";
import { newId } from "../../../core/basics/ids";
import { formatFixed, roundMoney, roundQty, sumMoney } from "../../../core/basics/numbers";
import { findDefaultAccountId } from "../../../core/cashFlow";
import { payStatusOf } from "../../../core/orderMath";
import type { DateText, Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { OrderItem, OrderPayment } from "../../../core/records/order";
import { IMPORT_PAYMENT_NOTE, MONEY_EPSILON, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { unitOfCount, unitOfPrice } from "../../importCells";
import { isSummaryLabel } from "../listRows";
import {
  codeDate,
  createUniqueCodes,
  isSettledStatus,
  isVoidStatus,
  parseImportPayMethod,
  saysHowPaid,
  sequence,
} from "./cells";
import { type ColumnMapping, normalizeHeader } from "./columns";
import { createCustomerFinder } from "./customerFinder";
import { warnOfBalances, warnOfOpenings } from "./doubleCounting";
import { DEPOSIT } from "./kinds";
import { importedLine, importedOrder } from "./orderRecord";
import { addOrder, type PreviewBuild, type RowParser } from "./preview";
import { createRepeatFinder, goodsOf, NUMBERLESS } from "./repeatedOrders";
import type { ImportRow } from "./rows";

/** The rows of one order; whose it is stands in its first one. */
interface RowGroup {
  first: ImportRow;
  rows: ImportRow[];
  /** Empty for a row without a number, which is an order by itself. */
  number: string;
  /** Empty when neither the row nor one above it names a day. */
  day: DateText | "";
}

/** Orders of another program: each row is a line of one. */
export const parseOrders: RowParser = function* (build) {
  const { preview, context, mapping, today, fail, skip, warn } = build;
  const uniqueCode = createUniqueCodes(context.orders.map(({ code }) => code));
  const repeats = createRepeatFinder(context.orders);
  const numberlessRepeats: Money[] = [];
  const undated = { today: 0, asAbove: 0 };
  let nameless = 0;
  const debtors = new Set<string>();
  // "折后金额" and "优惠后金额" lie below the lines because of a discount that no other column may name.
  const isAfterDiscount = build.headOf("totalAmount").includes("后");
  const isDeposit = DEPOSIT.test(normalizeHeader(build.headOf("received")));
  const findCustomer = createCustomerFinder(build);

  for (const { first, rows, number, day } of yield* groupRows(build)) {
    yield;
    const customerName = first.text("customerName");
    if (customerName === "") {
      fail(first, "没有客户名称，整单跳过");
      nameless++;
      continue;
    }
    const status = statusIn(rows);
    if (isVoidStatus(status)) {
      skip(first, `单据状态是「${status}」，已跳过`);
      continue;
    }
    const date = first.text("businessDate") ? first.date("businessDate", today) : day || today;
    // A subtotal below the lines would count them twice; an order that is nothing but its sum has no other line.
    const lineRows = rows.length > 1 ? rows.filter((row) => !isSummaryLabel(row.text("itemName"))) : rows;
    const lines = lineRows.flatMap((row) => readLine(row) ?? []);
    const isByLine = givesMoneyByLine(lineRows, lines, isAfterDiscount);
    const amounts = isByLine ? addAmounts(lineRows) : readAmounts(rows);
    const isPaidByLine = !isByLine && givesPaymentsByLine(lineRows, lines);
    if (isPaidByLine) amounts.received = sumMoney(lineRows, (row) => row.numberOrNone("received") ?? 0);
    if (amounts.totalAmount === 0 && lines.every(({ amount }) => amount === 0)) {
      if (amounts.received > 0 && isPaymentOfOthers(lines, mapping, debtors.has(customerName))) {
        skip(
          first,
          `只有收款 ${formatFixed(amounts.received)} 元，没有应收，像是收回以前的欠款，已跳过；请在原单上登记收款`,
        );
        continue;
      }
      // Some lists only say what was paid.
      amounts.totalAmount = amounts.received;
    }
    // The rest was paid, too, and not forgiven.
    if (isDeposit && isSettledStatus(status)) amounts.received = 0;
    if (isAfterDiscount && (isByLine || givesWholeTotal(lineRows, lines))) {
      amounts.discount = Math.max(amounts.discount, discountOf(lines, amounts));
    }
    if (isByLine || isPaidByLine) warn(first, "各行分别写了应收 / 已收，已按各行相加");
    const sums = sumLines(build, first, lines, amounts);
    if (!sums) {
      fail(first, "没有明细也没有应收金额，整单跳过");
      continue;
    }
    const { items, grossAmount, totalAmount } = sums;
    const settlement = settle(build, first, totalAmount, amounts, status);
    // They belong to the whole order; a sheet that gives those of each line would lose the others' money.
    const leading = amounts.totalAmount > 0 ? amounts.totalAmount === totalAmount && "totalAmount" : "discount";
    if (!isByLine && [leading, !isPaidByLine && "received"].some((key) => key && hasOtherAmount(rows, key))) {
      warn(first, "同一单号各行的应收 / 已收 / 优惠金额不同，只计其中第一笔，请核对");
    }
    const booked = { customerName, day, totalAmount, number };
    if (number && repeats.isKnown(booked)) {
      skip(first, "疑似重复（同旧单号 / 日期 / 客户 / 金额），已跳过");
      continue;
    }
    if (number) repeats.add(booked);
    else if (repeats.takeEqual(booked)) {
      warn(first, "没有单号，之前导入过日期 / 客户 / 金额都相同的单据，仍会写入");
      numberlessRepeats.push(totalAmount);
    } else if (repeats.takeEqual({ ...booked, number: goodsOf(items) })) {
      warn(first, "没有单号，账上已有日期 / 客户 / 金额 / 品名都相同的单据，仍会写入");
      numberlessRepeats.push(totalAmount);
    }

    const { receivedAmount, prepayAmount, wipeAmount } = settlement;
    if (prepayAmount > 0) {
      const amount = formatFixed(prepayAmount);
      warn(first, `本单使用预存抵扣 ${amount} 元，请先导入期初预存，否则服务端会拒绝保存`);
    }
    const unpaidAmount = Math.max(0, roundMoney(totalAmount - receivedAmount - wipeAmount));
    const payMethod = parseImportPayMethod(
      textIn(rows, "payMethod") || (isSettledStatus(status) && saysHowPaid(status) ? status : ""),
    );
    const accountName = textIn(rows, "accountName");
    const account = context.accounts.find(({ active, name }) => active && name && name === accountName);
    const accountId = account?.id ?? findDefaultAccountId(payMethod, context.accounts);
    const operatorName = first.text("operatorName") || context.operatorName;
    const code = uniqueCode(number || `${NUMBERLESS}${codeDate(date)}${sequence(preview.orders.length)}`);
    if (number && repeats.isKnownWithOtherSum(booked)) {
      warn(first, `账上已有单号「${number}」同一天同一客户的单据，只是金额不同；会另存为「${code}」，请核对是否重复`);
    }
    const order = importedOrder(build, date, {
      code,
      customerName,
      customerPhone: first.text("customerPhone"),
      contact: first.text("contact"),
      taskName: first.text("taskName"),
      projectName: first.text("projectName"),
      items,
      grossAmount,
      discountAmount: Math.max(0, roundMoney(grossAmount - totalAmount)),
      ...settlement,
      totalAmount,
      unpaidAmount,
      costAmount: sumMoney(items, ({ qty, cost }) => qty * cost),
      payMethod,
      accountId,
      status: payStatusOf({ unpaid: unpaidAmount, paid: receivedAmount }),
      remark: first.text("remark"),
      operatorName,
      customerId: findCustomer(first, customerName)?.id ?? "",
      ...(number && number !== code && { legacyNo: number }),
      costKnown: mapping.cost !== undefined && items.some(({ cost }) => cost > 0),
    });
    if (receivedAmount > 0) order.payments = [paymentOf(order)];
    addOrder(preview, order);
    if (unpaidAmount > 0) debtors.add(customerName);
    if (first.text("businessDate") === "") undated[day ? "asAbove" : "today"]++;
  }
  warnOfOpenings(build);
  warnOfBalances(build);
  if (preview.stats.receivedAmount > 0 && !context.accounts.some(isOwnAccount)) {
    const place = missingAccountName(UNASSIGNED_ACCOUNT_ID);
    preview.warnings.unshift(`还没有资金账户：请先到「资金账户」建好再导入，否则这些收款都会挂在「${place}」上`);
  }
  if (mapping.businessDate === undefined && preview.orders.length > 0) {
    preview.warnings.unshift(`没有认出日期列：本批单据都会记在今天（${today}），算进今天的营业额`);
  }
  if (undated.today > 0 && undated.today < preview.orders.length) {
    preview.warnings.unshift(
      `${undated.today} 张单据没有填日期，会记在今天（${today}），算进今天的营业额；请在表格里补上再导入`,
    );
  }
  if (undated.asAbove > 0) {
    preview.warnings.unshift(`${undated.asAbove} 张单据没有填日期，已按上面一张的日期记，请核对`);
  }
  if (nameless > 0) {
    preview.warnings.unshift(
      `${nameless} 张单据没有客户名称，不会写入：和上一行是同一个客户的，请在表格里写「同上」；散客请写「散客」`,
    );
  }
  if (mapping.received === undefined && mapping.status === undefined && preview.stats.unpaidAmount > 0) {
    const sum = formatFixed(preview.stats.unpaidAmount);
    preview.warnings.unshift(
      `没有认出「已收金额」和「结算状态」列：本批 ${sum} 元会全部记成客户欠款；收过钱的，请在表格里加一列「已收金额」`,
    );
  }
  if (numberlessRepeats.length > 0) {
    const sum = formatFixed(sumMoney(numberlessRepeats, (amount) => amount));
    preview.warnings.unshift(
      `${numberlessRepeats.length} 张没有单号的单据（合计 ${sum} 元）可能账上已有：日期、客户、金额都相同，写入会再记一遍，请核对`,
    );
  }
};

const isOwnAccount = ({ id, active }: Account) => active && id !== UNASSIGNED_ACCOUNT_ID;

/** What a spreadsheet program makes of a long number when it saves a csv: all orders of a month look the same. */
const POWER_OF_TEN = /^\d(?:\.\d+)?E\+\d+$/i;

/**
 * Old books begin again at 001 every day: a row that names another customer or day than the order of its number begins
 * an order of its own.
 */
function* groupRows({ rows, skip, warn }: PreviewBuild): Generator<void, RowGroup[]> {
  const groups: RowGroup[] = [];
  const byNumber = new Map<string, RowGroup[]>();
  let latest: RowGroup | undefined;
  let day: RowGroup["day"] = "";
  for (const row of rows) {
    yield;
    const emptiness = row.findEmptiness();
    if (emptiness) {
      skip(row, emptiness);
      continue;
    }
    let number = row.text("code") || row.text("legacyNo");
    if (POWER_OF_TEN.test(number)) {
      warn(row, `单号「${number}」已被表格软件缩写，看不出是哪一单，按单独一张单据导入`);
      number = "";
    }
    const itemName = row.text("itemName");
    if (!number && isSummaryLabel(itemName)) {
      skip(row, `「${itemName}」是合计行，已跳过`);
      continue;
    }
    // Many programs write an order's number, day and customer beside its first line only.
    const isNameless = !row.text("customerName") && !row.text("businessDate");
    if (!number && latest && (latest.number ? isNameless : isPaidWith(row, latest))) {
      latest.rows.push(row);
      continue;
    }
    const sameNumber = byNumber.get(number) ?? [];
    const found = number ? sameNumber.find((group) => belongsTo(row, group)) : undefined;
    if (found) {
      found.rows.push(row);
      latest = found;
    } else {
      // Many books write the day beside its first order only.
      if (row.text("businessDate")) day = row.dateOrNone("businessDate") ?? "";
      const group = { first: row, rows: [row], number, day };
      latest = group;
      groups.push(group);
      // The newest first: rows that name nobody go on with it.
      byNumber.set(number, [group, ...sameNumber]);
    }
  }
  return groups;
}

/** What a sheet says of the money of a whole order. */
const ORDER_AMOUNTS = ["totalAmount", "discount", "received", "wipe", "prepayUsed"] as const;
type OrderAmounts = Record<(typeof ORDER_AMOUNTS)[number], Money>;

/** They may stand in any row of the order: some programs write them below its lines. */
const readAmounts = (rows: readonly ImportRow[]) =>
  Object.fromEntries(ORDER_AMOUNTS.map((key) => [key, amountIn(rows, key)])) as OrderAmounts;

function amountIn(rows: readonly ImportRow[], key: string): Money {
  const row = rows.find((each) => each.numberOrNone(key)) ?? rows[0];
  const isWord = row && (isSettledStatus(row.text(key)) || NOT_PAID.test(row.text(key)));
  return row && !isWord ? roundMoney(row.number(key)) : 0;
}

/** Some books only tick what was paid, or write 已付, 微信 or 未付 where others have the sum. */
const NOT_PAID = /^(?:[×否欠]|[未没][收付结](?:款|清)?|挂账|月结)$/;
const statusIn = (rows: readonly ImportRow[]): string =>
  textIn(rows, "status") || (rows.map((row) => row.text("received")).find(isSettledStatus) ?? "");

const textIn = (rows: readonly ImportRow[], key: string): string => rows.find((row) => row.text(key))?.text(key) ?? "";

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

function belongsTo(row: ImportRow, { first, day: dayAbove }: RowGroup): boolean {
  const customer = row.text("customerName");
  const day = dayOf(row);
  return (!customer || customer === first.text("customerName")) && (!day || day === (dayOf(first) || dayAbove));
}

/** What all lines of an order come to, or was paid for them, may stand beside its first one: more than that one costs. */
function isPaidWith(row: ImportRow, group: RowGroup): boolean {
  if (ORDER_AMOUNTS.some((key) => row.numberOrNone(key) !== undefined) || !belongsTo(row, group)) return false;
  const [total = 0, received = 0] = [group.first.numberOrNone("totalAmount"), group.first.numberOrNone("received")];
  return Math.max(total, received) > sumMoney(group.rows, costOf) + MONEY_EPSILON && costOf(row) > 0;
}

const costOf = (row: ImportRow): Money =>
  row.numberOrNone("amount") ?? (row.numberOrNone("qty") ?? 1) * (row.numberOrNone("price") ?? 0);

const dayOf = (row: ImportRow) => row.dateOrNone("businessDate") ?? row.text("businessDate");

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
function sumLines(build: PreviewBuild, first: ImportRow, found: OrderItem[], amounts: OrderAmounts) {
  const lines = priceOnlyLine(found, amounts.totalAmount);
  const linesTotal = sumMoney(lines, ({ amount }) => amount);
  const sheetTotal = amounts.totalAmount;
  const discount = Math.max(0, amounts.discount);
  if (lines.length === 0) {
    if (sheetTotal <= 0) return undefined;
    const remark = "旧账无明细，按合计导入";
    return sumWhole(build, first, [importedLine({ name: "历史单据（汇总）", amount: sheetTotal, remark })], amounts);
  }
  if (linesTotal === sheetTotal && sheetTotal > 0) return sumWhole(build, first, lines, amounts);
  if (sheetTotal <= 0) {
    // A discount makes no debt of the shop's.
    const totalAmount = roundMoney(linesTotal - Math.min(discount, Math.max(0, linesTotal)));
    return { items: lines, grossAmount: linesTotal, totalAmount };
  }
  // A discount explains only why the customer pays less than the lines come to.
  const linesDue = roundMoney(linesTotal - (sheetTotal < linesTotal - MONEY_EPSILON ? discount : 0));
  const rest = roundMoney(sheetTotal - linesDue);
  if (rest > MONEY_EPSILON) {
    const difference = importedLine({ name: "差额调整", amount: rest, remark: "旧账合计与明细差额" });
    return { items: [...lines, difference], grossAmount: roundMoney(linesTotal + rest), totalAmount: sheetTotal };
  }
  if (rest < -MONEY_EPSILON) build.warn(first, "单据合计小于明细合计，已按明细合计处理");
  return { items: lines, grossAmount: linesTotal, totalAmount: linesDue };
}

/** "应收 100，优惠 5，已收 95": what the discount left unpaid is no debt. */
function sumWhole({ warn }: PreviewBuild, first: ImportRow, items: OrderItem[], amounts: OrderAmounts) {
  const { totalAmount, discount, received, wipe } = amounts;
  const discounted = roundMoney(totalAmount - discount);
  const isPaid = discount > 0 && received > 0 && discounted === roundMoney(received + wipe);
  if (isPaid) warn(first, `已收加优惠正好是应收，按优惠后的 ${formatFixed(discounted)} 元结清`);
  return { items, grossAmount: totalAmount, totalAmount: isPaid ? discounted : totalAmount };
}

/** What was paid and forgiven. The status counts where the sheet does not say how much. */
function settle({ warn }: PreviewBuild, first: ImportRow, totalAmount: Money, amounts: OrderAmounts, status: string) {
  const isSettled = isSettledStatus(status);
  const prepayAmount = roundMoney(Math.min(Math.max(0, amounts.prepayUsed), Math.max(0, totalAmount)));
  let receivedAmount = amounts.received;
  let wipeAmount = Math.max(0, amounts.wipe);
  const due = Math.max(0, totalAmount);
  // What was forgiven was not paid.
  if (receivedAmount === 0 && isSettled) receivedAmount = roundMoney(totalAmount - Math.min(wipeAmount, due));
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
  // Some programs give the total without what was forgiven: the customer has not paid that on top.
  wipeAmount = roundMoney(Math.min(wipeAmount, Math.max(0, due - receivedAmount)));
  return { receivedAmount, prepayAmount, wipeAmount };
}

const paymentOf = (order: Parameters<typeof addOrder>[1]): OrderPayment => ({
  id: newId("pay"),
  date: order.businessDate,
  amount: order.receivedAmount,
  payMethod: order.payMethod,
  accountId: order.accountId,
  kind: "",
  diff: 0,
  operatorId: order.operatorId,
  operatorName: order.operatorName,
  note: IMPORT_PAYMENT_NOTE,
  createdAt: order.createdAt,
});
