import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { mayBeOneName } from "../../../core/names/typo";
import type { DateText, Money } from "../../../core/records/common";
import type { BroughtOrder } from "../../../core/records/importBatch";
import type { Order } from "../../../core/records/order";
import { WALK_IN } from "../../../core/vocabulary";
import { type BookedOrder, bookedAs, goodsOf, keyOfOrder, listedSum } from "./bookedOrder";
import { keyOf } from "./cells";
import type { OrderMoney } from "./orderMoney";
import type { RowGroup } from "./orderRows";
import type { ImportContext, PreviewBuild } from "./preview";

// A book comes in again with each month that it grows by. What was corrected in between, here or in the book, is no new order.

/** What the ledger has in place of an order of the book. */
export interface Correction {
  told: string;
  /** Whether it was corrected in the book, and the ledger still has what stood there before. */
  isInBook: boolean;
  /** Whether nothing else of the book tells that it is the same order: it may as well be another one. */
  isDoubtful?: boolean;
}

/** What became here of an order that its book has otherwise. */
function tellCorrection(brought: BroughtOrder, order: Order | undefined): string {
  if (!order) return "已删除";
  const now = bookedAs(order);
  if (keyOf(now.customerName) !== keyOf(brought.customerName)) return `已改给${now.customerName}`;
  if (now.totalAmount !== brought.totalAmount) return `已改成 ${formatFixed(now.totalAmount)} 元`;
  return now.day === brought.day ? "已改过品名" : `日期已改成 ${now.day}`;
}

/** What earlier imports have brought, and what became of it. */
export function* broughtOrders({ batches = [], orders }: ImportContext) {
  const ledger = new Map(orders.map((order) => [order.id, order]));
  for (const { id: batchId, status, counts, orders: brought = [] } of batches) {
    if (status === "rolledBack") continue;
    // What is missing of another one may never have come in, or went with it.
    const isWhole = status === "done" && counts.failed === 0;
    for (const each of brought) {
      const order = ledger.get(each.id);
      if (order || isWhole) yield { batchId, brought: each, order };
    }
  }
}

const monthOf = (day: DateText) => day.slice(0, 7);

/** What the book holds of an earlier import. */
interface Brought {
  /** How many orders stand in it as they came, and in which months. */
  standing: number;
  months: Set<string>;
  /** What the ledger has and the book does not. */
  gone: Order[];
  lastDay: DateText;
}

/** An order with its goods as well: it may have got its number only after it came in, or have lost it since. */
interface Sale extends BookedOrder {
  goods: string;
  /** What they come to before tax, reduction and discount. */
  listed: Money;
}

const soldAs = (order: Order): Sale => ({
  ...bookedAs(order),
  goods: goodsOf(order.items),
  listed: listedSum(order.items),
});

const hasNumber = ({ number, goods }: Pick<Sale, "number" | "goods">) => number !== goods;

/** Begins the goods of an order that has a number: two such orders are known by their numbers alone. */
const NUMBERED = "有单号 ";

/** The names under which an order of the book is kept. */
const namesInBook = (sale: Sale): BookedOrder[] =>
  hasNumber(sale) ? [sale, { ...sale, number: NUMBERED + sale.goods }] : [sale];

/** The names under which one of the ledger may be found there, the surer one first. */
const namesToFind = (sale: Omit<Sale, "listed">): [BookedOrder, BookedOrder] => [
  sale,
  { ...sale, number: hasNumber(sale) ? sale.goods : NUMBERED + sale.goods },
];

/** What an order has in common with itself after one thing of it was corrected. */
const keysOfCorrected = (order: BookedOrder) => ({
  sum: `sum ${keyOfOrder({ ...order, totalAmount: 0 })}`,
  day: `day ${keyOfOrder({ ...order, day: "" })}`,
  customer: `customer ${keyOfOrder({ ...order, customerName: "" })}`,
  ...(order.number.startsWith(goodsOf()) && { goods: `goods ${keyOfOrder({ ...order, number: "" })}` }),
});

/** How the ledger has an order that was corrected in its book. */
function tellBefore(before: BookedOrder, now: BookedOrder): string {
  if (before.totalAmount !== now.totalAmount) return `账上是 ${formatFixed(before.totalAmount)} 元`;
  if (before.day !== now.day) return `账上是 ${before.day}`;
  return keyOf(before.customerName) === keyOf(now.customerName)
    ? "账上是别的品名"
    : `账上记在${before.customerName}名下`;
}

/** Whether two orders of one day, of which one thing differs, may be one without anything else of the book telling it. */
function mayBeOne(before: Sale, now: Sale): boolean {
  if (keyOf(before.customerName) === keyOf(now.customerName)) return true;
  const isSameNumber = hasSameNumber(before, now) && before.goods === now.goods;
  return isSameNumber || mayBeOneName(before.customerName, now.customerName);
}

/** Whether the ledger has the price alone, and the book its tax, reduction or discount as well: earlier versions left them out. */
const hasOnlyPrice = (before: Sale, now: Sale) =>
  before.totalAmount === now.listed && before.totalAmount !== now.totalAmount;

/** Whether the ledger forgave what the book took off as a discount. */
const isForgiven = ({ totalAmount, wipeAmount }: Order, now: Sale) =>
  wipeAmount > 0 && roundMoney(totalAmount - wipeAmount) === now.totalAmount;

const hasSameNumber = (before: Sale, now: Sale) => hasNumber(before) && keyOf(before.number) === keyOf(now.number);

function addTo<T>(lists: Map<string, T[]>, key: string, item: T): void {
  const list = lists.get(key);
  if (list) list.push(item);
  else lists.set(key, [item]);
}

/** The orders of the book for which the ledger has none yet. */
function* readBook(
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): Generator<void, { take(name: BookedOrder): Sale | undefined; left(): Sale[] }> {
  const left = new Set<Sale>();
  const byName = new Map<string, Sale[]>();
  for (const group of groups) {
    yield;
    const money = group.day ? moneyOf(group) : undefined;
    if (!money) continue;
    const [customerName, goods] = [group.first.text("customerName"), goodsOf(money.items)];
    const sale = {
      ...{ customerName, day: group.day, totalAmount: money.totalAmount, goods },
      listed: listedSum(money.items),
      number: group.number || goods,
    };
    left.add(sale);
    for (const name of namesInBook(sale)) addTo(byName, keyOfOrder(name), sale);
  }
  return {
    take: (name) => {
      const sales = byName.get(keyOfOrder(name)) ?? [];
      let sale = sales.pop();
      while (sale && !left.delete(sale)) sale = sales.pop();
      return sale;
    },
    left: () => [...left],
  };
}

/** Finds for an order that the ledger lacks what stands there in its place. Each answers for one order of the book. */
export function* watchCorrections(
  { context }: Pick<PreviewBuild, "context">,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): Generator<void, (order: BookedOrder) => Correction | undefined> {
  const corrections = new Map<string, Correction[]>();
  const add = (order: BookedOrder, correction: Correction) => addTo(corrections, keyOfOrder(order), correction);
  const find = (order: BookedOrder) => corrections.get(keyOfOrder(order))?.shift();
  const imported = context.orders.filter(({ importedAt }) => importedAt);
  const known = [...broughtOrders(context)];
  if (groups.length === 0 || imported.length + known.length === 0) return find;

  const book = yield* readBook(groups, moneyOf);
  /** The orders of the ledger that stand in the book. */
  const standing = new Set<string>();
  for (const index of [0, 1] as const) {
    for (const order of context.orders) {
      if (!standing.has(order.id) && book.take(namesToFind(soldAs(order))[index])) standing.add(order.id);
    }
  }
  const imports = new Map<string, Brought>();
  const corrected = new Set<string>();
  for (const { batchId, brought, order } of known) {
    const all = imports.get(batchId) ?? { standing: 0, months: new Set(), gone: [], lastDay: "" };
    imports.set(batchId, all);
    if (brought.day > all.lastDay) all.lastDay = brought.day;
    const isSame = order && keyOfOrder(bookedAs(order)) === keyOfOrder(brought);
    const goods = brought.number.startsWith(goodsOf()) ? brought.number : goodsOf(order?.items);
    const [name, otherName] = namesToFind({ ...brought, goods });
    const now = standing.has(brought.id) || isSame ? undefined : (book.take(name) ?? book.take(otherName));
    if (now) {
      add(now, { told: tellCorrection(brought, order), isInBook: false });
      corrected.add(brought.id);
    }
    if (now || standing.has(brought.id)) {
      all.standing++;
      all.months.add(monthOf(brought.day));
    } else if (order) all.gone.push(order);
  }

  const alike = new Map<string, Sale[]>();
  for (const sale of book.left()) {
    for (const name of namesInBook(sale)) {
      for (const key of Object.values(keysOfCorrected(name))) addTo(alike, key, sale);
    }
  }
  const found = new Set<Sale>();
  const match = (order: Order, keys: readonly string[], isIt: (now: Sale) => boolean): Sale | undefined => {
    const now = keys.flatMap((key) => alike.get(key) ?? []).find((each) => !found.has(each) && isIt(each));
    if (!now) return undefined;
    found.add(now);
    corrected.add(order.id);
    return now;
  };
  for (const { standing: count, months, gone: all, lastDay } of imports.values()) {
    // A book that goes on may leave its first months out.
    const gone = all.filter(({ businessDate }) => months.has(monthOf(businessDate)));
    if (gone.length > count) continue;
    for (const order of gone) {
      const before = soldAs(order);
      // Walk-ins buy the same every day.
      const isOfAnyDay = order.customerName !== WALK_IN;
      const keys = namesToFind(before).flatMap((name) => {
        const { day: _, ...ofSameDay } = keysOfCorrected(name);
        return Object.values(isOfAnyDay ? keysOfCorrected(name) : ofSameDay);
      });
      const now = match(order, keys, ({ day }) => day <= lastDay || monthOf(day) === monthOf(before.day));
      if (now) add(now, { told: tellBefore(before, now), isInBook: true });
    }
  }
  // A list may hold nothing but what was corrected.
  for (const order of imported) {
    if (standing.has(order.id) || corrected.has(order.id)) continue;
    const before = soldAs(order);
    const keys = namesToFind(before).flatMap((name) => {
      const { sum, customer } = keysOfCorrected(name);
      return [sum, customer];
    });
    // Another walk-in may have bought the same on that day.
    const isSure = (each: Sale) =>
      order.customerName !== WALK_IN || hasOnlyPrice(before, each) || isForgiven(order, each);
    const now = match(order, keys, (each) => mayBeOne(before, each) && isSure(each));
    if (now) add(now, { told: tellBefore(before, now), isInBook: true, isDoubtful: !hasSameNumber(before, now) });
  }
  // Where days name no year, the title or further rows may tell another one than the last time. What is sold once a year is
  // an exception among others.
  const left = book.left().filter((each) => !found.has(each)).length;
  const ofOtherYears = imported.flatMap((order) => {
    if (standing.has(order.id) || corrected.has(order.id)) return [];
    const before = soldAs(order);
    const keys = namesToFind(before).map((name) => keysOfCorrected(name).day);
    // Walk-ins buy the same in the year after. Earlier versions dated a book too late, never too early.
    const lastDay = order.customerName === WALK_IN ? before.day : datePart(order.importedAt ?? "");
    const isIt = ({ day }: Sale) => day.slice(4) === before.day.slice(4) && day <= lastDay;
    const now = match(order, keys, isIt);
    return now ? { before, now } : [];
  });
  const isDoubtful = ofOtherYears.length * 2 <= left;
  for (const { before, now } of ofOtherYears) add(now, { told: tellBefore(before, now), isInBook: true, isDoubtful });
  return find;
}
