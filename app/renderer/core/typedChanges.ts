import { auditValuesEqual, buildChangeList } from "./audit";
import { formatMoney, formatPrice, formatQty, toNumber } from "./basics/numbers";
import { replacedEntries } from "./basics/sameFields";
import type { Order, OrderItem } from "./records/order";
import type { PurchaseItem } from "./records/purchasing";
import { WALK_IN } from "./vocabulary";

/** What the user writes into an order beside its lines and money. */
export const WRITTEN_FIELDS = [
  "businessDate",
  "customerName",
  "customerPhone",
  "contact",
  "taskName",
  "projectName",
  "requirement",
  "deliveryAt",
  "discountRate",
  "remark",
] as const satisfies readonly (keyof Order)[];

/** All that the user types themselves; everything else follows from it. */
const TYPED_FIELDS = [...WRITTEN_FIELDS, "receivedAmount", "payMethod"] as const;

const describeLine = ({ name, qty, unit, ...item }: OrderItem | PurchaseItem) =>
  `${name} ${formatQty(qty)} ${unit} × ${formatPrice("price" in item ? item.price : item.unitCost)}`;

const MOST_LINES = 3;

const listLines = (lines: readonly string[]) =>
  lines.slice(0, MOST_LINES).join("、") + (lines.length > MOST_LINES ? ` 等 ${lines.length} 项` : "");

/** How the lines of an order differ, which the log itself only counts. Empty where quantities and prices are the same. */
export function describeLineChanges(before: Order, after: Order): string {
  const [old, current] = [before.items.map(describeLine), after.items.map(describeLine)];
  const gone = listLines(old.filter((line) => !current.includes(line)));
  const come = listLines(current.filter((line) => !old.includes(line)));
  if (gone && come) return `${gone} → ${come}`;
  return (gone && `删去 ${gone}`) || (come && `加上 ${come}`);
}

/**
 * Whether something else was typed for somebody else: no correction of the order, but the next one. Two customers without a
 * name differ in what they want: there a line with another quantity or price is a correction.
 */
export function isNextOrder(known: Order, typed: Order): boolean {
  const isWalkIn = [known, typed].every(({ customerName }) => [WALK_IN, ""].includes(customerName.trim()));
  if (isWalkIn) return !typed.items.some(({ name }) => known.items.some((item) => item.name.trim() === name.trim()));
  const lines = known.items.map(describeLine);
  const isOtherCustomer = known.customerName.trim() !== typed.customerName.trim();
  return isOtherCustomer && !typed.items.some((item) => lines.includes(describeLine(item)));
}

/** What others have written into fields and lines in which something else was typed. Other lists are put together. */
export function describeOthers(typed: object, opened: object, now: object, fields: readonly string[]): string {
  const read = (record: object, field: string) => (record as Record<string, unknown>)[field];
  const linesOf = (record: object) => (read(record, "items") ?? []) as OrderItem[] | PurchaseItem[];
  const lines = replacedEntries(linesOf(typed), linesOf(opened), linesOf(now)) as (OrderItem | PurchaseItem)[];
  const isReplaced = (field: string) =>
    (field === "tags" || typeof read(now, field) !== "object") &&
    ![opened, now].some((other) => auditValuesEqual(read(typed, field), read(other, field)));
  const changes = buildChangeList(opened, now, fields.filter(isReplaced));
  return [...changes.map(({ label, to }) => `${label} ${to}`), listLines(lines.map(describeLine))]
    .filter(Boolean)
    .join("；");
}

/** What a form would have changed on the order, in the user's own words, so that it can be typed again. */
export function describeTyped(opened: Order, typed: Order): string {
  const known = opened.items.map(describeLine);
  const lines = typed.items.map(describeLine).filter((line) => !known.includes(line));
  const fields = buildChangeList(opened, typed, TYPED_FIELDS).map(({ label, to }) => `${label} ${to}`);
  const { prepayAmount } = typed;
  const isDeducted = prepayAmount > toNumber(opened.prepayAmount);
  return [...lines, ...fields, isDeducted && `已收里有预存抵扣 ${formatMoney(prepayAmount)}`]
    .filter(Boolean)
    .join("；");
}
