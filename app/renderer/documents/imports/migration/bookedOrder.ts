import { datePart } from "../../../core/basics/dates";
import { sumMoney } from "../../../core/basics/numbers";
import type { DateText, Money } from "../../../core/records/common";
import type { Order, OrderItem } from "../../../core/records/order";
import { keyOf } from "./cells";
import { DIFFERENCE, recordKey } from "./orderRecord";
import { REDUCTION } from "./rows";

/** Begins the codes of orders that had no number in their book. */
export const NUMBERLESS = "IMP";

/** An order as its book names it. */
export interface BookedOrder {
  customerName: string;
  /** Empty when the book says none. */
  day: DateText | "";
  totalAmount: Money;
  /** Empty when it has none; it may then be known by its goods. */
  number: string;
}

/** What stands for the number of an order whose book gives it none. */
export const goodsOf = (items: readonly Pick<OrderItem, "name">[] = []) =>
  `品名 ${items.map(({ name }) => keyOf(name)).join("、")}`;

/** Earlier versions made no line of the tax, and an order of its own of a reduction: neither tells two orders apart. */
const isExtra = (name: string, index: number) => index > 0 && (name === DIFFERENCE || REDUCTION.test(name));

const withoutExtras = (number: string) =>
  number.includes("、")
    ? number
        .split("、")
        .filter((name, index) => !isExtra(name, index))
        .join("、")
    : number;

/** The goods without the lines of tax and reductions. */
export const goodsIn = <Item extends Pick<OrderItem, "name">>(items: readonly Item[]) =>
  items.filter(({ name }, index) => !isExtra(name, index));

/** What the goods come to before tax, reduction and discount. */
export const listedSum = (items: readonly Pick<OrderItem, "name" | "amount">[]): Money =>
  sumMoney(goodsIn(items), ({ amount }) => amount);

export const keyOfOrder = ({ customerName, day, totalAmount, number }: BookedOrder) =>
  recordKey(customerName, day, totalAmount, withoutExtras(number));

export const isNumberless = ({ importedAt, legacyNo, code }: Order) =>
  !!importedAt && !legacyNo && (code ?? "").startsWith(NUMBERLESS);

/** How a book has the order that was made of it. */
export function bookedAs(order: Order) {
  const { customerName, businessDate, totalAmount, code, legacyNo, items } = order;
  const number = isNumberless(order) ? goodsOf(items) : legacyNo || code;
  return { customerName, day: datePart(businessDate), totalAmount, number };
}
