import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney } from "../../../core/basics/numbers";
import type { DateText, Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { type BookedOrder, goodsIn, goodsOf, isNumberless, keyOfOrder } from "./bookedOrder";
import { watchCorrections } from "./correctedOrders";
import type { Gaps } from "./orderGaps";
import type { OrderMoney } from "./orderMoney";
import { recordKey } from "./orderRecord";
import type { RowGroup } from "./orderRows";
import type { PreviewBuild } from "./preview";

/** A book that was corrected after its first import brings the same orders with other sums. */
const keyOfAnySum = (order: BookedOrder) => keyOfOrder({ ...order, totalAmount: 0 });

/** The ledger's order as its book may have named it: without a day, it got that of its import. */
function bookedFormsOf(order: Order): BookedOrder[] {
  const { customerName, businessDate, importedAt, totalAmount, code, legacyNo, items } = order;
  const days = datePart(businessDate) === datePart(importedAt ?? "") ? [businessDate, ""] : [businessDate];
  // A list exported from this program has the code, a book the number that it had there.
  const numbers = [code, ...(legacyNo ? [legacyNo] : []), ...(isNumberless(order) ? [""] : []), goodsOf(items)];
  return days.flatMap((day) => numbers.map((number) => ({ customerName, day, totalAmount, number })));
}

/** Equal for one order that was booked under two days, because another column gave them, or none. */
const keyOfAnyDay = (order: BookedOrder, items: Order["items"]) =>
  recordKey(order.customerName, "", order.totalAmount, order.number, goodsOf(items));

/** Tells which orders of a book the ledger has already. */
function createRepeatFinder(orders: readonly Order[]) {
  const counts = new Map<string, number>();
  /** What the ledger has for an order of any sum; nothing for one of the same book. */
  const sums = new Map<string, Money | undefined>();
  const open = new Map<string, Pick<Order, "id" | "unpaidAmount">>();
  /** With the latest day on which such an order may have come in without one of its own; else empty. */
  const ofAnyDay = new Map<string, DateText | "">();
  const add = (order: BookedOrder, sum?: Money) => {
    const key = keyOfOrder(order);
    counts.set(key, (counts.get(key) ?? 0) + 1);
    sums.set(keyOfAnySum(order), sum ?? sums.get(keyOfAnySum(order)));
  };
  for (const order of orders) {
    for (const booked of bookedFormsOf(order)) {
      add(booked, booked.totalAmount);
      const known = open.get(keyOfOrder(booked));
      if (!known || known.unpaidAmount < order.unpaidAmount) open.set(keyOfOrder(booked), order);
    }
    const importDay = datePart(order.importedAt ?? "");
    const undated = importDay === datePart(order.businessDate) ? importDay : "";
    for (const number of new Set([order.code, order.legacyNo ?? order.code])) {
      const key = keyOfAnyDay({ ...order, day: "", number }, order.items);
      ofAnyDay.set(key, [ofAnyDay.get(key) ?? "", undated].sort().at(-1) ?? "");
    }
  }
  return {
    /** Also a later one of the same book. */
    add,
    /** The one of which the customer still owes most in the ledger. */
    findOpen: (order: BookedOrder) => open.get(keyOfOrder(order)),
    isKnown: (order: BookedOrder) => counts.has(keyOfOrder(order)),
    /** Whether the ledger has it, and one of both days is only that of an import. */
    isKnownWithoutDay: (order: BookedOrder, items: Order["items"]) => {
      const undated = ofAnyDay.get(keyOfAnyDay(order, items));
      return undated !== undefined && order.day <= undated;
    },
    isKnownOnOtherDay: (order: BookedOrder, items: Order["items"]) => ofAnyDay.has(keyOfAnyDay(order, items)),
    isKnownWithOtherSum: (order: BookedOrder) => sums.has(keyOfAnySum(order)),
    /** What it comes to in the ledger; nothing where that has none. */
    findOtherSum: (order: BookedOrder): Money | undefined => sums.get(keyOfAnySum(order)),
    /** Each order of the ledger answers for one of the book: of two equal ones, both may be real. */
    takeEqual: (order: BookedOrder): boolean => {
      const key = keyOfOrder(order);
      const count = counts.get(key) ?? 0;
      if (count > 0) counts.set(key, count - 1);
      return count > 0;
    },
  };
}

/**
 * Finds the orders of one customer and day that together hold the lines of another one, and gives what they come to: earlier
 * versions made several of what is read as one now. Each answers once.
 */
function createPartFinder(orders: readonly Order[]) {
  const keyOfDay = (customerName: string, day: DateText) => recordKey(customerName, day, 0);
  const linesOf = (items: Order["items"]) => goodsIn(items).map(({ name, amount }) => recordKey(name, "", amount));
  const ofDay = new Map<string, Set<Order>>();
  for (const order of orders) {
    const key = keyOfDay(order.customerName, order.businessDate);
    ofDay.set(key, (ofDay.get(key) ?? new Set()).add(order));
  }
  return ({ customerName, day }: BookedOrder, items: Order["items"]): Money | undefined => {
    const known = ofDay.get(keyOfDay(customerName, day));
    if (!known) return undefined;
    let rest = linesOf(items);
    const parts: Order[] = [];
    for (const order of known) {
      const left = [...rest];
      const isPart = linesOf(order.items).every((line) => {
        const index = left.indexOf(line);
        if (index >= 0) left.splice(index, 1);
        return index >= 0;
      });
      if (!isPart || left.length === rest.length) continue;
      parts.push(order);
      rest = left;
    }
    if (rest.length > 0) return undefined;
    for (const order of parts) known.delete(order);
    return parts.length > 1 ? sumMoney(parts, ({ totalAmount }) => totalAmount) : undefined;
  };
}

/** 流水账(1).xlsx and 流水账 - 副本.xlsx are copies of one file, as other programs name them. */
const nameOfBook = (file = "") => file.replace(/(?:\s*[(（]\d+[)）]|[\s_-]*副本)+(?=\.\w+$)|^副本[\s_-]*/g, "");

/** Of a list that comes in again, this much of what its first import brought stands in it, whatever was added since. */
const MOST = 0.8;

/**
 * The orders of earlier imports that this list brings again. Where it names no days, "复印 8.00" may be sold every week: only a
 * list that has nearly all of an import is that one.
 */
function findSameList(
  { context }: PreviewBuild,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): Order[] {
  const undated = groups.filter(({ day, number }) => !day && !number);
  if (undated.length === 0) return [];
  const list = createRepeatFinder([]);
  for (const group of undated) {
    const money = moneyOf(group);
    const customerName = group.first.text("customerName");
    if (money) list.add({ customerName, day: "", totalAmount: money.totalAmount, number: goodsOf(money.items) });
  }
  const imports = new Map<string, Order[]>();
  for (const order of context.orders) {
    const { importBatchId = "" } = order;
    if (!importBatchId) continue;
    const known = imports.get(importBatchId);
    if (known) known.push(order);
    else imports.set(importBatchId, [order]);
  }
  return [...imports.values()].flatMap((orders) => {
    const again = orders.filter(({ customerName, totalAmount, items }) =>
      list.isKnown({ customerName, day: "", totalAmount, number: goodsOf(items) }),
    );
    return again.length >= orders.length * MOST ? orders : [];
  });
}

/**
 * Gives "known" for an order that is left out because the ledger has it, and "changed" for one that has another sum there. What
 * the user has to know of them is kept in mind.
 */
export function* watchRepeats(
  build: PreviewBuild,
  gaps: Gaps,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
) {
  const { context, leaveOut, note } = build;
  const { onlyNewOrders } = context;
  const repeats = createRepeatFinder(context.orders);
  // An import that broke off is begun again with the same file.
  const ofThisFile = createRepeatFinder(
    context.orders.filter(({ importSource }) => nameOfBook(importSource) === nameOfBook(context.sourceName)),
  );
  const numberless = createRepeatFinder(context.orders.filter(isNumberless));
  const findParts = createPartFinder(onlyNewOrders ? context.orders.filter(isNumberless) : []);
  const findCorrection = yield* watchCorrections(build, onlyNewOrders ? groups : [], moneyOf);
  const ofThisList = createRepeatFinder(onlyNewOrders ? findSameList(build, groups, moneyOf) : []);
  return (
    { first, number, day }: RowGroup,
    customerName: string,
    { items, totalAmount, unpaidAmount }: OrderMoney,
  ): "known" | "changed" | "" => {
    const booked = { customerName, day, totalAmount, number };
    const byGoods = { ...booked, number: number || goodsOf(items) };
    const called = `${customerName}${number ? `「${number}」` : `${day && ` ${day}`} `}`;
    const skipKnown = (reason: string, known = byGoods) => {
      leaveOut(first, `${reason}，已跳过`);
      const open = repeats.findOpen(known);
      const amount = roundMoney(open ? open.unpaidAmount - unpaidAmount : 0);
      if (open && amount > 0) gaps.paidSince.push({ order: open.id, called, amount });
      return "known" as const;
    };
    const isCorrected = () => {
      const correction = onlyNewOrders && findCorrection(byGoods);
      if (!correction) return false;
      const { told, isInBook, isDoubtful } = correction;
      const sum = `${called}${formatFixed(totalAmount)} 元`;
      if (isDoubtful) {
        gaps.maybeCorrected.push(`${sum}（${told}）`);
        note(first, `像是之前导入过的单据，只是${told}，仍会写入`);
        return false;
      }
      if (isInBook) gaps.correctedInBook.push(`${sum}（${told}）`);
      else gaps.corrected.push(`${sum}${told}`);
      leaveOut(first, isInBook ? `之前导入过，${told}，已跳过` : `之前导入过，账上${told}，已跳过`);
      return true;
    };
    if (!number && !day && onlyNewOrders) {
      if (!ofThisList.takeEqual(byGoods)) return "";
      gaps.leftOut.push(totalAmount);
      return skipKnown("没有单号，账上已有客户 / 金额 / 品名都相同的单据");
    }
    if (!number) {
      const isAlike = repeats.takeEqual(booked);
      const hasSameGoods = repeats.takeEqual(byGoods);
      const same = `日期 / 客户 / 金额${hasSameGoods ? " / 品名" : ""}`;
      const isImported = day !== "" && ofThisFile.takeEqual(byGoods);
      const sumOfParts = day === "" ? undefined : findParts(booked, items);
      if (isImported || (hasSameGoods && onlyNewOrders)) {
        gaps[onlyNewOrders ? "leftOut" : "sameFile"].push(totalAmount);
        return skipKnown(`没有单号，账上已有${same}都相同的单据`);
      }
      if (sumOfParts === totalAmount) {
        gaps.leftOut.push(totalAmount);
        return skipKnown("没有单号，账上已有日期 / 客户 / 金额 / 品名都相同的单据");
      }
      if (sumOfParts !== undefined) {
        const told = `账上是 ${formatFixed(sumOfParts)} 元`;
        gaps.maybeCorrected.push(`${called}${formatFixed(totalAmount)} 元（${told}）`);
        note(first, `像是之前导入过的单据，只是${told}，仍会写入`);
        return "";
      }
      if (isCorrected()) return "known";
      if (isAlike || hasSameGoods) {
        note(first, `没有单号，账上已有${same}都相同的单据，仍会写入`);
        gaps.repeats.push(totalAmount);
      }
      return "";
    }
    if (repeats.isKnown(booked)) return skipKnown("疑似重复（同旧单号 / 日期 / 客户 / 金额）");
    if (repeats.isKnownWithoutDay(booked, items)) return skipKnown("疑似重复（同旧单号 / 客户 / 品名 / 金额）");
    const withoutNumber = { ...booked, number: goodsOf(items) };
    if (numberless.takeEqual(withoutNumber) && repeats.takeEqual(withoutNumber)) {
      if (onlyNewOrders) {
        gaps.numberedSince.push(totalAmount);
        return skipKnown("账上已有日期 / 客户 / 金额 / 品名都相同、没有单号的单据", withoutNumber);
      }
      note(first, "账上已有日期 / 客户 / 金额 / 品名都相同、没有单号的单据，仍会写入");
      gaps.repeats.push(totalAmount);
    }
    if (isCorrected()) return "known";
    if (repeats.isKnownOnOtherDay(booked, items)) gaps.otherDays.push(totalAmount);
    const isChanged = repeats.isKnownWithOtherSum(booked);
    const sumBefore = repeats.findOtherSum(booked);
    if (sumBefore !== undefined) {
      gaps.changed.push(`${called}账上 ${formatFixed(sumBefore)} 元、表里 ${formatFixed(totalAmount)} 元`);
      if (onlyNewOrders) {
        leaveOut(first, `已有单号「${number}」同一天同一客户的单据，只是金额不同，已跳过`);
        return "known";
      }
    }
    repeats.add(booked);
    return isChanged ? "changed" : "";
  };
}
