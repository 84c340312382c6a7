import { nowToMinute } from "../../../core/basics/dates";
import { windowStore } from "../../../core/basics/deviceStore";
import { normalizeDiscountRate, toNumber } from "../../../core/basics/numbers";
import { asText, isPlainObject } from "../../../core/basics/values";
import { createBlankOrderItem } from "../../../core/orderLines";
import { computeOrderItem } from "../../../core/orderMath";
import type { OrderItem } from "../../../core/records/order";
import { changeSettlement, defaultDelivery, type OrderForm } from "./orderForm";
import type { Settlement } from "./settlement";

// What was typed into a new order and not saved, for the user who left the page or loaded it anew.

const KEY = "velmora.newOrder.draft.v1";
const NEXT_KEY = `${KEY}.next`;

/** Whose order it is: nobody else gets to see it. */
export interface UnsavedOwner {
  shopId: string;
  userId: string;
}

/** `isSecond` while the user has not said what becomes of the one that is kept already. */
export function keepUnsavedOrder(form: OrderForm, { shopId, userId }: UnsavedOwner, isSecond: boolean): void {
  const kept = {
    shopId,
    userId,
    savedAt: Date.now(),
    discountRate: form.settlement.discountRate,
    settlement: form.settlement,
    temporaryPrice: form.temporaryPrice,
    needInvoice: form.needInvoice,
    customerName: form.customerName,
    customerId: form.customerId,
    customerPhone: form.customerPhone,
    contact: form.contact,
    taskName: form.taskName,
    projectName: form.projectName,
    requirement: form.requirement,
    deliveryAt: form.deliveryAt,
    businessDate: form.businessDate,
    items: form.items,
    remark: form.remark,
    payMethod: form.payMethod,
    accountId: form.accountId,
  };
  windowStore.write(isSecond ? NEXT_KEY : KEY, JSON.stringify(kept));
}

export const dropUnsavedOrder = (isSecond = false) => windowStore.remove(isSecond ? NEXT_KEY : KEY);

export interface UnsavedOrder {
  savedAt: number;
  minutesAgo: number;
  /** Whose order it is and what they want, as far as that was typed. */
  about: string;
  /** Lays what was kept over a new form. */
  restore(form: OrderForm): OrderForm;
}

/** What this user left behind in this shop. */
export function findUnsavedOrder({ shopId, userId }: UnsavedOwner): UnsavedOrder | undefined {
  const second = windowStore.read(NEXT_KEY);
  if (second !== null && windowStore.read(KEY) === null) {
    windowStore.write(KEY, second);
    dropUnsavedOrder(true);
  }
  const text = windowStore.read(KEY);
  if (text === null) return undefined;
  const kept = parse(text);
  if (!kept) {
    dropUnsavedOrder();
    return undefined;
  }
  if (kept.shopId !== shopId || kept.userId !== userId) return undefined;
  const savedAt = toNumber(kept.savedAt);
  const items = readItems(kept.items);
  const texts = [kept.customerName, kept.taskName, ...(items ?? []).map(({ name }) => name)].map(asText);
  return {
    savedAt,
    about: texts
      .filter((text) => text.trim())
      .slice(0, 2)
      .join(" · "),
    minutesAgo: savedAt ? Math.max(0, Math.round((Date.now() - savedAt) / 60_000)) : 0,
    restore: (form) => ({
      ...changeSettlement(form, {
        ...(isPlainObject(kept.settlement) && (kept.settlement as Partial<Settlement>)),
        // A rate of 0 comes from an empty box, and would make the order free.
        discountRate: normalizeDiscountRate(toNumber(kept.discountRate) || 100),
      }),
      temporaryPrice: kept.temporaryPrice === "item" || kept.temporaryPrice === "total" ? kept.temporaryPrice : null,
      needInvoice: kept.needInvoice === true,
      customerName: asText(kept.customerName),
      customerId: asText(kept.customerId),
      customerPhone: asText(kept.customerPhone),
      contact: asText(kept.contact),
      taskName: asText(kept.taskName),
      projectName: asText(kept.projectName),
      requirement: asText(kept.requirement),
      deliveryAt: asText(kept.deliveryAt) || defaultDelivery(),
      businessDate: asText(kept.businessDate) || nowToMinute(),
      items: items ?? form.items,
      remark: asText(kept.remark),
      payMethod: asText(kept.payMethod) || form.payMethod,
      accountId: asText(kept.accountId),
    }),
  };
}

function parse(text: string): Record<string, unknown> | undefined {
  try {
    const kept: unknown = JSON.parse(text);
    return isPlainObject(kept) ? kept : undefined;
  } catch {
    return undefined;
  }
}

function readItems(items: unknown): OrderItem[] | undefined {
  if (!Array.isArray(items) || items.length === 0) return undefined;
  return items.filter(isPlainObject).map((item) => computeOrderItem({ ...createBlankOrderItem(), ...item }));
}
