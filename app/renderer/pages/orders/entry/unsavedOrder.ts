import { type DraftHandoff, findDraftHandoff, recordDraftHandoff } from "../../../cloud/ai/draftHandoffs";
import { datePart, formatDateTimeMinute, todayDate } from "../../../core/basics/dates";
import { deviceStore } from "../../../core/basics/deviceStore";
import { normalizeDiscountRate } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import type { Order, OrderItem } from "../../../core/records/order";
import { WALK_IN } from "../../../core/vocabulary";
import { isFilledLine, keepToday, type OrderForm } from "./orderForm";

// What was typed into new orders and not saved, for the user who left the page or closed the program.

const KEY = "velmora.newOrder.draft.v1";

/** Whose order it is: nobody else gets to see it. */
export interface UnsavedOwner {
  shopId: string;
  userId: string;
}

interface KeptOrder extends UnsavedOwner, Partial<OrderForm> {
  discountRate?: number;
  savedAt?: number;
  /** The assistant's draft that the order comes from, whose approval has to hold when it is saved after all. */
  draft?: DraftHandoff;
}

/** The order that was left first, and those left after it. */
function readKept(): KeptOrder[] {
  const text = deviceStore.read(KEY);
  if (text === null) return [];
  try {
    const { later = [], ...first } = JSON.parse(text);
    return [first, ...later];
  } catch {
    deviceStore.remove(KEY);
    return [];
  }
}

function writeKept([first, ...later]: KeptOrder[]): void {
  if (first) deviceStore.write(KEY, JSON.stringify({ ...first, later }));
  else deviceStore.remove(KEY);
}

const keptBeside = (orderId: string | undefined) => readKept().filter((kept) => kept.orderId !== orderId);

export function keepUnsavedOrder(form: OrderForm, owner: UnsavedOwner): void {
  const { discountRate } = form.settlement;
  const draft = findDraftHandoff(owner, "order") ?? undefined;
  writeKept([...keptBeside(form.orderId), { ...form, ...owner, discountRate, savedAt: Date.now(), draft }]);
}

export const dropUnsavedOrder = (orderId: string | undefined) => writeKept(keptBeside(orderId));

/**
 * The order as which this draft was taken before and left unsaved. Taken again it is still the same one: under another id
 * the first would be offered once more after the second is saved.
 */
export function findOrderOfDraft(draftId: string): Partial<Pick<OrderForm, "orderId" | "paymentId">> {
  const kept = draftId ? readKept().find((each) => each.draftId === draftId) : undefined;
  return kept ? { orderId: kept.orderId, paymentId: kept.paymentId } : {};
}

export interface UnsavedOrder {
  orderId: string | undefined;
  /** In milliseconds. */
  leftAt: number;
  /** Whose order it is and what they want, as far as that was typed. */
  about: string;
  /** One that was saved since for the same customer, with the same lines: it may be this one, told or typed again. */
  twin: Order | undefined;
  /** Notes anew from which draft of the assistant it comes. */
  resumeDraft(): void;
  /** Lays what was kept over a new form. It is the same order: one that was stored after all is not stored twice. */
  restore(form: OrderForm): OrderForm;
}

function findTwin({ orderId, customerName, items = [], savedAt = 0 }: KeptOrder, orders: readonly Order[]) {
  const write = (lines: readonly OrderItem[]) => lines.map(({ name, qty }) => `${name.trim()} ${qty}`).join();
  const [lines, name] = [write(items.filter(isFilledLine)), trimmed(customerName) || WALK_IN];
  const leftAt = formatDateTimeMinute(savedAt);
  const isLike = (order: Order) => trimmed(order.customerName) === name && write(order.items) === lines;
  // Only the answer to its own save was lost, however long it had been typed by then.
  return orders.find((order) => (order.id === orderId || order.createdAt >= leftAt) && isLike(order));
}

/** What this user left behind in this shop, the first of several. */
export function findUnsavedOrder(
  { shopId, userId }: UnsavedOwner,
  orders: readonly Order[] = [],
): UnsavedOrder | undefined {
  const found = readKept().find((kept) => kept.shopId === shopId && kept.userId === userId);
  if (!found) return undefined;
  const { shopId: _, userId: __, savedAt, draft, discountRate, settlement, items = [], ...typed } = found;
  const texts = [typed.customerName, typed.taskName, ...items.map(({ name }) => name)];
  return {
    orderId: typed.orderId,
    leftAt: savedAt ?? Date.now(),
    about: texts
      .filter((text) => text?.trim())
      .slice(0, 2)
      .join(" · "),
    twin: findTwin(found, orders),
    resumeDraft: () => draft && recordDraftHandoff({ shopId, userId }, { ...draft, at: Date.now() }),
    restore: (form) =>
      keepToday({
        ...form,
        ...typed,
        // On another day, an order that never arrived would be booked on the day of its first try.
        tried: datePart(typed.tried?.at) === todayDate() ? typed.tried : undefined,
        items: items.length > 0 ? items : form.items,
        settlement: {
          ...form.settlement,
          ...settlement,
          // A rate of 0 comes from an empty box, and would make the order free.
          discountRate: normalizeDiscountRate(discountRate || 100),
        },
      }),
  };
}
