import { formatFixed } from "../../../core/basics/numbers";
import type { DateText } from "../../../core/records/common";
import type { BroughtOrder } from "../../../core/records/importBatch";
import type { Order } from "../../../core/records/order";
import { WALK_IN } from "../../../core/vocabulary";
import { type BookedOrder, bookedAs, goodsOf, keyOfOrder } from "./bookedOrder";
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
  gone: BookedOrder[];
  lastDay: DateText;
}

/** What an order has in common with itself after one thing of it was corrected; that comes last. */
function keysOfCorrected(order: BookedOrder): string[] {
  const [otherSum, otherDay] = [
    { ...order, totalAmount: 0 },
    { ...order, day: "" },
  ];
  const rest = [
    { ...order, customerName: "" },
    ...(order.number.startsWith(goodsOf()) ? [{ ...order, number: "" }] : []),
  ];
  return [otherSum, otherDay, ...rest].map((each, index) => `${index} ${keyOfOrder(each)}`);
}

/** How the ledger has an order that was corrected in its book. */
function tellBefore(before: BookedOrder, now: BookedOrder): string {
  if (before.totalAmount !== now.totalAmount) return `账上是 ${formatFixed(before.totalAmount)} 元`;
  if (before.day !== now.day) return `账上是 ${before.day}`;
  return keyOf(before.customerName) === keyOf(now.customerName)
    ? "账上是别的品名"
    : `账上记在${before.customerName}名下`;
}

/** Finds for an order that the ledger lacks what stands there in its place. Each answers for one order of the book. */
export function* watchCorrections(
  { context }: Pick<PreviewBuild, "context">,
  groups: readonly RowGroup[],
  moneyOf: (group: RowGroup) => OrderMoney | undefined,
): Generator<void, (order: BookedOrder) => Correction | undefined> {
  const corrections = new Map<string, Correction[]>();
  const add = (key: string, correction: Correction) =>
    void corrections.set(key, [...(corrections.get(key) ?? []), correction]);
  const find = (order: BookedOrder) => corrections.get(keyOfOrder(order))?.shift();
  const known = [...broughtOrders(context)];
  if (known.length === 0) return find;

  /** The orders of the book for which the ledger has none. */
  const left = new Map<string, BookedOrder[]>();
  for (const group of groups) {
    yield;
    const money = group.day ? moneyOf(group) : undefined;
    if (!money) continue;
    const customerName = group.first.text("customerName");
    const booked = {
      customerName,
      day: group.day,
      totalAmount: money.totalAmount,
      number: group.number || goodsOf(money.items),
    };
    left.set(keyOfOrder(booked), [...(left.get(keyOfOrder(booked)) ?? []), booked]);
  }
  const take = (order: BookedOrder) => left.get(keyOfOrder(order))?.pop() !== undefined;
  const standing = new Set(context.orders.filter((order) => take(bookedAs(order))).map(({ id }) => id));
  const imports = new Map<string, Brought>();
  for (const { batchId, brought, order } of known) {
    const all = imports.get(batchId) ?? { standing: 0, months: new Set(), gone: [], lastDay: "" };
    imports.set(batchId, all);
    if (brought.day > all.lastDay) all.lastDay = brought.day;
    const isSame = order && keyOfOrder(bookedAs(order)) === keyOfOrder(brought);
    const isCorrected = !standing.has(brought.id) && !isSame && take(brought);
    if (isCorrected) add(keyOfOrder(brought), { told: tellCorrection(brought, order), isInBook: false });
    if (isCorrected || standing.has(brought.id)) {
      all.standing++;
      all.months.add(monthOf(brought.day));
    } else if (order) all.gone.push(bookedAs(order));
  }
  const alike = new Map<string, BookedOrder[]>();
  for (const booked of [...left.values()].flat()) {
    for (const key of keysOfCorrected(booked)) alike.set(key, [...(alike.get(key) ?? []), booked]);
  }
  const found = new Set<BookedOrder>();
  for (const { standing: count, months, gone: all, lastDay } of imports.values()) {
    // A book that goes on may leave its first months out. Walk-ins buy the same every day.
    const gone = all.filter(({ customerName, day }) => customerName !== WALK_IN && months.has(monthOf(day)));
    if (gone.length > count) continue;
    for (const before of gone) {
      const now = keysOfCorrected(before)
        .flatMap((key) => alike.get(key) ?? [])
        .find((each) => (each.day <= lastDay || monthOf(each.day) === monthOf(before.day)) && !found.has(each));
      if (!now) continue;
      found.add(now);
      add(keyOfOrder(now), { told: tellBefore(before, now), isInBook: true });
    }
  }
  return find;
}
