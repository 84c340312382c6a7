import { datePart, formatDate } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { formatFixed, roundMoney, sumMoney, takeInTurn } from "../../../core/basics/numbers";
import { netReceived } from "../../../core/orderMath";
import { BY_BALANCE, bookPayment, prepaidNote } from "../../../core/payments";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { IMPORT_PAYMENT_NOTE, MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import { keyOf } from "./cells";
import { createKnownRepayments, createRemarkFinder } from "./knownMoney";
import { isOpeningReceivable, recordKey } from "./orderRecord";
import { goodsIn, isDepositFor, isForOthers, isNamedBy, type OtherMoney, PAID_AHEAD } from "./otherMoney";
import { listOf, type PreviewBuild } from "./preview";
import type { watchReturns } from "./returnedGoods";

// Which debts the money was for that a book tells between its orders.

const sumOfDebts = (orders: readonly Order[]) => sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);

const openUntil = (day: DateText, orders: readonly Order[]) =>
  orders.filter((order) => order.unpaidAmount > MONEY_EPSILON && datePart(order.businessDate) <= day);

/** 付12月款 and 还上月欠款: the last day of the month that was paid for; else the day of the payment. */
function paidUntil({ row, date }: OtherMoney): DateText {
  const words = `${goodsIn(row)} ${row.text("remark")}`;
  const [, month, last] = /(?<!\d)(?:(1[0-2]|[1-9])月(?!\d)|(上个?月))/.exec(words) ?? [];
  const [year = 0, own = 0] = date.split("-").map(Number);
  const paid = last ? own - 1 : Number(month ?? own);
  return paid === own ? date : formatDate(new Date(paid > own ? year - 1 : year, paid, 0));
}

/**
 * Which of the customer's orders a payment was for: one or more of just that sum, else the oldest ones. A deposit may come before
 * its order.
 */
function findPaidOrders(own: readonly Order[], money: OtherMoney): readonly Order[] {
  const { kind, customerName, amount, date, isOffDebt } = money;
  // What a walk-in gave beyond the price went back as change, and who owes something is another one.
  const isChange = kind === "excess" && customerName === WALK_IN;
  if (isChange || kind === "topUp" || kind === "oldDebt" || amount <= 0) return [];
  const open = (kind === "deposit" ? own.filter((order) => isDepositFor(money, order)) : openUntil(date, own)).sort(
    (a, b) => a.businessDate.localeCompare(b.businessDate),
  );
  const equal = open.filter(({ unpaidAmount }) => unpaidAmount === amount);
  const one = equal.find((order) => kind === "deposit" && isNamedBy(money, order)) ?? equal[0];
  if (one) return [one];
  const owed = sumOfDebts(open);
  if (kind === "deposit") return open.length === 1 ? open : [];
  // 付11月账款: all of the oldest ones, up to some day.
  let sum = 0;
  const last = open.findIndex(({ unpaidAmount }) => {
    sum = roundMoney(sum + unpaidAmount);
    return sum === amount;
  });
  if (kind === "repayment" && customerName !== WALK_IN && last >= 0) return open.slice(0, last + 1);
  const debtors = new Set(open.map(({ customerId }) => customerId));
  // A book that begins in January has no debt of December.
  const isOfBook = datePart(open[0]?.businessDate) <= paidUntil(money);
  const isOnAccount = kind === "repayment" && isOfBook && debtors.size === 1 && !debtors.has("");
  return owed === amount || ((isOffDebt || isOnAccount) && owed > amount) ? open : [];
}

const WHERE_TO_BOOK = "写入后请到「账目单据」，在欠款的单据上登记收款";

/** Names what has to be entered in another way. `owed` is what the customer had to pay on that day. */
function nameLeftOut({ fail, warn }: PreviewBuild, money: OtherMoney, owed: Money): void {
  const { kind, row, customerName, amount } = money;
  const sum = amount > 0 ? ` ${formatFixed(amount)} 元` : "";
  if (kind === "excess") {
    const how = `还以前欠款的，${WHERE_TO_BOOK}`;
    warn(row, `「${customerName}」已收大于应收，已按应收封顶，多收的${sum}没有导入：${how}`);
  } else if (kind === "repayment" && owed < amount) {
    const debt = owed > 0 ? `只欠 ${formatFixed(owed)} 元` : "没有这笔欠款";
    const how = "以前的欠款，请先用「期初应收」导入，再导入这张表";
    fail(row, `「${customerName}」的还款${sum}没有导入，账上和表里${debt}：${how}`);
  } else if (kind === "repayment") {
    fail(row, `「${customerName}」的还款${sum}没有导入，看不出付的是哪一单：${WHERE_TO_BOOK}`);
  } else if (kind === "deposit" && amount < 0) {
    const how = "收定金时记过账的，请在那张单据上登记退款";
    fail(row, `「${customerName}」退回的定金 ${formatFixed(-amount)} 元没有导入：${how}`);
  } else if (kind === "deposit") {
    const how = "写入后请在它那张单据上登记收款；活还没做的，请记到「客户档案 → 预存」";
    fail(row, `「${customerName}」的定金${sum}没有导入，看不出付的是哪一单：${how}`);
  } else if (kind === "oldDebt") {
    fail(row, `「${customerName}」以前的欠款${sum}没有导入，它不是新的销售：还没还的，请用「期初应收」导入`);
  } else {
    const how = "客户现在的预存余额，请用「期初预存」导入";
    fail(row, `「${customerName}」的充值${sum}没有导入，它不算营业额：${how}`);
  }
}

function payWith({ date, place }: OtherMoney, order: Order, amount: Money): Order {
  // What comes in with an order has its time.
  const made = { id: newId("pay"), date, amount, kind: "", diff: 0, createdAt: `${date} 12:01` } as const;
  const { payMethod, accountId } = place;
  if (payMethod !== BY_BALANCE) {
    return bookPayment(order, { ...made, payMethod, accountId, note: IMPORT_PAYMENT_NOTE }, null);
  }
  const note = `${IMPORT_PAYMENT_NOTE}${prepaidNote(amount)}`;
  const paid = bookPayment(order, { ...made, payMethod: "无", accountId: order.accountId, note }, null);
  return { ...paid, prepayAmount: roundMoney(order.prepayAmount + amount) };
}

/** Names the orders that an earlier import has made of deposits whose own order is only in this one: both hold that money. */
function* tellSoldDeposits({ context }: PreviewBuild, booked: readonly OtherMoney[]): Generator<string> {
  const deposits = context.orders.filter(
    ({ importedAt, items }) => importedAt && items.length > 0 && items.every(({ name }) => PAID_AHEAD.test(name)),
  );
  const codes = booked.flatMap(({ kind, customerName, date, amount }) => {
    const key = recordKey(customerName, date, amount);
    const sold = deposits.find((order) => recordKey(order.customerName, order.businessDate, order.totalAmount) === key);
    return kind === "deposit" && sold ? sold.code : [];
  });
  if (codes.length === 0) return;
  yield `${codes.length} 笔定金上次导入时各算了一张单据，这次又记成后面单据的收款，会算两遍：写入后请到「账目单据」删掉 ${listOf(codes)}`;
}

interface Settling {
  returns: Pick<ReturnType<typeof watchReturns>, "setOffUntil">;
  older: Order[];
  /** The orders of which the sheet says itself what is owed, by their ids. */
  toldDebts: ReadonlySet<string>;
}

/** Where the orders of each customer stand among all. */
function placesByCustomer(orders: readonly Order[], found: readonly OtherMoney[]): Map<string, number[]> {
  const places = new Map<string, number[]>(found.map(({ customerName }) => [keyOf(customerName), []]));
  for (const [place, { customerName }] of orders.entries()) places.get(keyOf(customerName))?.push(place);
  return places;
}

/** Finds the orders that money may have paid, as they are by then. */
function createDebtFinder({ preview: { orders } }: PreviewBuild, found: readonly OtherMoney[], settling: Settling) {
  const { older, toldDebts } = settling;
  const [own, known] = [placesByCustomer(orders, found), placesByCustomer(older, found)];
  return (money: OtherMoney): readonly Order[] => {
    const customer = keyOf(money.customerName);
    const debts = money.kind === "deposit" ? [] : (known.get(customer) ?? []).flatMap((place) => older[place] ?? []);
    const made = (own.get(customer) ?? [])
      .flatMap((place) => orders[place] ?? [])
      .filter((order) => !toldDebts.has(order.id) || !isForOthers(money, order));
    return [...debts, ...made];
  };
}

/** Tells why an old debt, or a repayment that no order lacks, needs nothing to be done. */
function createExcuses({ context }: PreviewBuild, found: readonly OtherMoney[]) {
  const openings = context.orders.filter(isOpeningReceivable);
  return ({ kind, customerName, date, amount }: OtherMoney): string | undefined => {
    const customer = keyOf(customerName);
    if (kind === "oldDebt") {
      const own = openings.filter((order) => keyOf(order.customerName) === customer);
      const isTold = own.length > 0 && [0, sumMoney(own, ({ totalAmount }) => totalAmount)].includes(amount);
      return isTold ? `「${customerName}」以前的欠款已经用「期初应收」导入过，已跳过` : undefined;
    }
    if (kind !== "repayment") return undefined;
    const sum = `「${customerName}」的还款 ${formatFixed(amount)} 元`;
    const told = openings.find(
      (order) => keyOf(order.customerName) === customer && datePart(order.businessDate) >= date,
    );
    if (told) return `${sum}，${datePart(told.businessDate)} 的期初应收里已经扣过，已跳过`;
    const isForOlder = (each: OtherMoney) =>
      each.kind === "oldDebt" && keyOf(each.customerName) === customer && each.date <= date;
    return found.some(isForOlder) ? `${sum}付的是表里以前的欠款，已跳过` : undefined;
  };
}

/**
 * Takes what was paid off the debts that it was for, of this import or `older` ones of the ledger, and names the rest. Gives back
 * what was booked.
 */
export function settleOtherMoney(
  build: PreviewBuild,
  found: readonly OtherMoney[],
  settling: Settling,
): readonly OtherMoney[] {
  const { orders, repayments, stats, warnings } = build.preview;
  const { returns, older } = settling;
  const booked: OtherMoney[] = [];
  const findDebts = createDebtFinder(build, found, settling);
  const findMissing = createKnownRepayments(build);
  const findExcuse = createExcuses(build, found);
  const isInRemark = createRemarkFinder([...build.context.orders, ...orders]);
  const findPaid = (money: OtherMoney) => {
    const told = orders.find(({ id }) => id === money.orderId);
    return told ? [told] : findPaidOrders(findDebts(money), money);
  };
  const book = (money: OtherMoney, settled: readonly Order[]) => {
    const debts = settled.map(({ unpaidAmount }) => unpaidAmount);
    for (const [index, amount] of takeInTurn(money.amount, debts).entries()) {
      const order = settled[index];
      if (!order || amount === 0) continue;
      const paid = payWith(money, order, amount);
      const [payment] = (paid.payments ?? []).slice(-1);
      const place = older.indexOf(order);
      if (place < 0) orders[orders.indexOf(order)] = paid;
      else {
        older[place] = paid;
        if (payment) repayments.push({ orderId: order.id, payment });
        stats.created++;
      }
    }
    booked.push(money);
  };
  // Some books have their newest rows first.
  for (const each of [...found].sort((a, b) => a.date.localeCompare(b.date))) {
    // It has paid an order that the ledger has already, and must not pay a new one.
    if (each.kind === "repayment" && isInRemark(each)) {
      const sum = formatFixed(each.amount);
      build.skip(each.row, `「${each.customerName}」的还款 ${sum} 元已经算在单据的已收里（备注写着），已跳过`);
      continue;
    }
    const money = { ...each, amount: findMissing(each) };
    if (money.amount === 0 && each.amount > 0) continue;
    let settled = findPaid(money);
    // Who pays for whole orders does not think of what came back of later ones.
    if (settled.length === 0 || sumOfDebts(settled) !== money.amount) {
      returns.setOffUntil(money.customerName, money.date);
      settled = findPaid(money);
    }
    const excuse = settled.length === 0 && findExcuse(money);
    if (excuse) build.skip(money.row, excuse);
    else if (settled.length === 0) nameLeftOut(build, money, sumOfDebts(openUntil(paidUntil(money), findDebts(money))));
    else book(money, settled);
  }
  const [first] = booked;
  if (!first) return booked;
  stats.receivedAmount = sumMoney(orders, netReceived);
  stats.unpaidAmount = sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);
  const sum = formatFixed(sumMoney(booked, ({ amount }) => amount));
  const example = `如「${first.customerName}」${formatFixed(first.amount)} 元`;
  warnings.unshift(
    ...tellSoldDeposits(build, booked),
    `${booked.length} 笔${booked.some(({ kind }) => kind === "deposit") ? "还款或定金" : "还款"}（合计 ${sum} 元，${example}）不算营业额，已记成所欠单据的收款；只还一部分的，从最早的欠款算起`,
  );
  return booked;
}
