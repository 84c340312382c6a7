import { nowToMinute } from "../../../core/dates";
import { windowStore } from "../../../core/deviceStore";
import { normalizeDiscountRate, toNumber } from "../../../core/numbers";
import { createBlankOrderItem } from "../../../core/orderLines";
import { computeOrderItem } from "../../../core/orderMath";
import type { OrderItem } from "../../../core/records/order";
import { asText, isPlainObject } from "../../../core/values";
import { changeSettlement, defaultDelivery, type OrderForm } from "./orderForm";

// What was typed into a new order and not saved, for the user who left the page or loaded it anew.

const KEY = "velmora.newOrder.draft.v1";

/** Whose order it is: nobody else gets to see it. */
export interface DraftOwner {
  shopId: string;
  userId: string;
}

export function keepUnsavedOrder(form: OrderForm, { shopId, userId }: DraftOwner): void {
  const draft = {
    shopId,
    userId,
    savedAt: Date.now(),
    discountRate: form.settlement.discountRate,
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
  windowStore.write(KEY, JSON.stringify(draft));
}

export const dropUnsavedOrder = () => windowStore.remove(KEY);

export interface UnsavedOrder {
  minutesAgo: number;
  /** Lays what was kept over a new form. */
  restore(form: OrderForm): OrderForm;
}

/** What this user left behind in this shop. */
export function findUnsavedOrder({ shopId, userId }: DraftOwner): UnsavedOrder | undefined {
  const text = windowStore.read(KEY);
  if (text === null) return undefined;
  const draft = parse(text);
  if (!draft) {
    dropUnsavedOrder();
    return undefined;
  }
  if (draft.shopId !== shopId || draft.userId !== userId) return undefined;
  const savedAt = toNumber(draft.savedAt);
  return {
    minutesAgo: savedAt ? Math.max(0, Math.round((Date.now() - savedAt) / 60_000)) : 0,
    restore: (form) => ({
      // A rate of 0 comes from an empty box, and would make the order free.
      ...changeSettlement(form, { discountRate: normalizeDiscountRate(toNumber(draft.discountRate) || 100) }),
      customerName: asText(draft.customerName),
      customerId: asText(draft.customerId),
      customerPhone: asText(draft.customerPhone),
      contact: asText(draft.contact),
      taskName: asText(draft.taskName),
      projectName: asText(draft.projectName),
      requirement: asText(draft.requirement),
      deliveryAt: asText(draft.deliveryAt) || defaultDelivery(),
      businessDate: asText(draft.businessDate) || nowToMinute(),
      items: readItems(draft.items) ?? form.items,
      remark: asText(draft.remark),
      payMethod: asText(draft.payMethod) || form.payMethod,
      accountId: asText(draft.accountId),
    }),
  };
}

function parse(text: string): Record<string, unknown> | undefined {
  try {
    const draft: unknown = JSON.parse(text);
    return isPlainObject(draft) ? draft : undefined;
  } catch {
    return undefined;
  }
}

function readItems(items: unknown): OrderItem[] | undefined {
  if (!Array.isArray(items) || items.length === 0) return undefined;
  return items.filter(isPlainObject).map((item) => computeOrderItem({ ...createBlankOrderItem(), ...item }));
}
