import type { CompressedImage } from "../../cloud/images";
import { parseDate } from "../../core/basics/dates";
import { normalizeDiscountRate, roundMoney, roundQty, toNumber } from "../../core/basics/numbers";
import { asObject, asText, isPlainObject } from "../../core/basics/values";
import { findCustomerByName } from "../../core/customers";
import { closestMatches } from "../../core/names/typo";
import { type OrderDraftLine, readDraftLine } from "../../core/orderDraftLine";
import { createBlankOrderItem, orderItemFromProduct } from "../../core/orderLines";
import { computeOrderItem, orderTotals } from "../../core/orderMath";
import { isLonger } from "../../core/reading/names";
import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { OrderItem } from "../../core/records/order";
import type { Product } from "../../core/records/product";
import { MONEY_EPSILON, WALK_IN } from "../../core/vocabulary";
import type { OrderEditHandoff } from "./handoffs";

// How a draft becomes the form of order entry. The user checks the form and saves it.

/** A price for this order alone: of its one line, or of the whole; or the percent that is charged, whatever the lines become. */
export interface PriceOverride {
  target: "item" | "total" | "rate";
  value: number;
  /** The percent that was agreed on before the price of the whole: it still holds when the lines change. */
  rate?: number;
}

/** A picture of the customer's file. It joins the shop's library only with the order that takes the draft over. */
export interface DraftPreview extends CompressedImage {
  keyword: string;
}

/** The way of a payment that was made in advance. */
export const PREPAID = "预存";

/** A part of what the customer has paid, as it was told: 先用预存, 剩下的微信付. */
export interface ToldPayment {
  text: string;
  /** `PREPAID` or a pay method, 月结挂账 where nothing came; empty where nobody said how. */
  way: string;
  /** "rest": all that the other parts leave, or what the balance holds of it. Null where that could not be told. */
  amount: Money | "rest" | null;
}

/** What order entry takes from a draft; a missing text is empty. */
export interface OrderDraftForm {
  /** Empty when the draft has none. */
  id: string;
  customerName: string;
  /** The record that was chosen for the name; empty for none. */
  customerId: string;
  /** The user has checked whom the order is for: no similar name will do. */
  isCustomerChecked: boolean;
  /** Whom to ask for there. */
  contact: string;
  taskName: string;
  projectName: string;
  requirement: string;
  remark: string;
  deliveryAt: string;
  /** Empty for today. */
  businessDate: DateText;
  previewImageId: string;
  /** Not yet in the shop's library. */
  preview?: DraftPreview;
  items: OrderDraftLine[];
  priceOverride?: PriceOverride;
  /** The customer's rate is not taken off the lines' prices. */
  hasAgreedPrices: boolean;
  /** The stored quote that it was made of; empty for none. */
  quoteId: string;
  /** What was told of the payment: each part is entered, or left to the user. */
  payments: ToldPayment[];
  /** What the draft lacks, and what else there is to say of it. */
  missing: string[];
  note: string;
}

/** Reads a draft that may come from the service; null when there is none. */
export function readOrderDraft(payload: unknown): OrderDraftForm | null {
  if (!isPlainObject(payload)) return null;
  const { items } = payload;
  const priceOverride = readPriceOverride(payload.priceOverride);
  const preview = readPreview(payload.preview);
  const hasGaps = Array.isArray(payload.priceGaps) && payload.priceGaps.length > 0;
  return {
    id: asText(payload.id),
    customerName: asText(payload.customerName),
    customerId: asText(payload.customerId),
    isCustomerChecked: payload.isCustomerChecked === true,
    contact: asText(payload.contact),
    taskName: asText(payload.taskName),
    projectName: asText(payload.projectName),
    requirement: asText(payload.requirement),
    remark: asText(payload.remark),
    deliveryAt: asText(payload.deliveryAt),
    businessDate: parseDate(asText(payload.businessDate)) ? asText(payload.businessDate) : "",
    previewImageId: asText(payload.previewImageId),
    items: Array.isArray(items) ? items.map(readDraftLine) : [],
    hasAgreedPrices: payload.hasAgreedPrices === true,
    quoteId: asText(payload.quoteId),
    payments: Array.isArray(payload.payments) ? payload.payments.map(readPayment) : [],
    // Each price that is still to be settled has a line of its own.
    missing: hasGaps || !Array.isArray(payload.missing) ? [] : payload.missing.map(asText).filter(Boolean),
    note: asText(payload.note),
    ...(preview && { preview }),
    ...(priceOverride && { priceOverride }),
  };
}

function readPayment(value: unknown): ToldPayment {
  const { text, way, amount } = asObject(value);
  const isKnown = amount === "rest" || typeof amount === "number";
  return { text: asText(text), way: asText(way), amount: isKnown ? amount : null };
}

function readPreview(value: unknown): DraftPreview | undefined {
  const { url, width, height, bytes, keyword } = asObject(value);
  if (!asText(url).startsWith("data:image/")) return undefined;
  const size = { width: toNumber(width), height: toNumber(height), bytes: toNumber(bytes) };
  return { url: asText(url), ...size, keyword: asText(keyword) };
}

export function readPriceOverride(override: unknown): PriceOverride | undefined {
  const { target, value, rate } = asObject(override);
  return target === "item" || target === "total" || target === "rate"
    ? { target, value: roundMoney(value), ...(toNumber(rate) > 0 && { rate: toNumber(rate) }) }
    : undefined;
}

/** What one piece costs the shop and earns its seller, which the product knows for its own unit only. */
const perPiece = ({ cost, perfType, perfValue }: Product, productQty: number) => ({
  cost: roundMoney(cost * productQty),
  // Of an unknown size each piece counts as one.
  ...(perfType === "fixed" && productQty > 0 && { perfValue: roundQty(perfValue * productQty) }),
});

/** The draft's lines as order lines. A line whose product is gone is left out. */
export function draftItemsToOrderItems(
  { items }: Pick<OrderDraftForm, "items">,
  products: readonly Product[],
): OrderItem[] {
  const productsById = new Map(products.map((product) => [product.id, product]));
  return items.flatMap((line) => {
    const { productId, name, price, productQty, cost, copies, qtyPerCopy, qtyExpr, remark } = line;
    const typed = { copies, qtyPerCopy, qtyExpr, remark };
    const quotedCost = cost !== null && { cost };
    if (!productId) {
      return computeOrderItem({
        ...createBlankOrderItem(),
        ...typed,
        name,
        category: line.category || "文件下单",
        unit: line.unit || "张",
        spec: line.spec,
        price: price ?? 0,
        ...quotedCost,
      });
    }
    const product = productsById.get(productId);
    if (!product) return [];
    return computeOrderItem({
      ...orderItemFromProduct(product, price),
      ...typed,
      spec: line.spec || product.spec,
      ...(productQty !== null && { ...perPiece(product, productQty), unit: line.unit || product.unit }),
      ...quotedCost,
    });
  });
}

/** How many of the draft's lines cannot be charged yet. */
export const countOpenPrices = ({ items }: Pick<OrderDraftForm, "items">) =>
  items.filter(({ isPriceOpen }) => isPriceOpen).length;

const SHORTEST_MISTYPED = 4;
const TELLS_APART = /[大中小东南西北一二三四五六七八九十店馆厂局所]/;

/** The customer that a draft means: of that name, else of one that contains it or lies in it, else but for one typo. */
export function findDraftCustomer(draftName: string, customers: readonly Customer[]): Customer | undefined {
  const wanted = draftName.trim();
  if (!wanted || wanted === WALK_IN) return undefined;
  const named = customers.filter(({ name }) => name.trim() !== "");
  // 华兴科技 is short for 华兴科技有限公司, and not another way to say 华兴.
  const isIn = (name: string) => wanted.includes(name) && !isLonger(wanted, wanted.indexOf(name), name);
  const [longest] = named
    .filter(({ name }) => isIn(name.trim()))
    .sort((a, b) => b.name.trim().length - a.name.trim().length);
  const match = findCustomerByName(customers, wanted) ?? named.find(({ name }) => name.includes(wanted)) ?? longest;
  // 孙老师 is no mistyped 李老师.
  if (match || wanted.length < SHORTEST_MISTYPED) return match;
  const [closest, other] = closestMatches(
    wanted,
    named.map(({ name }) => name),
  );
  // 启明中学 is no mistyped 启明小学.
  const isOther = [...wanted].some((each, at) => each !== closest?.[at] && TELLS_APART.test(each));
  return other || isOther ? undefined : named.find(({ name }) => name === closest);
}

/** The record that the user has checked, else the one of exactly the name; a walk-in has none. */
function findCheckedCustomer({ customerName, customerId }: DraftedCustomer, customers: readonly Customer[]) {
  const wanted = customerName.trim();
  if (wanted === WALK_IN) return undefined;
  const chosen = customers.find(({ id, name }) => id === customerId && name.trim() === wanted);
  return chosen ?? findCustomerByName(customers, wanted);
}

type DraftedCustomer = Pick<OrderDraftForm, "customerName"> &
  Partial<Pick<OrderDraftForm, "customerId" | "isCustomerChecked">>;

/** The customer fields of the form; null leaves the field as it is. */
export interface DraftCustomer {
  customerName: string | null;
  customerId: string | null;
  phone: string;
  contact: string;
  /** Null also where the user has set the rate by hand. */
  discountRate: number | null;
  /** The rate of the customer's record; null when unknown. */
  customerDiscountRate: number | null;
}

export function matchDraftCustomer(
  draft: DraftedCustomer,
  form: { customers: readonly Customer[]; customerId: string; rateTouched: boolean },
): DraftCustomer {
  const { customers, customerId, rateTouched } = form;
  const { customerName, isCustomerChecked } = draft;
  const unknown = { customerId: null, phone: "", contact: "" };
  if (!customerName.trim()) {
    const current = customers.find(({ id }) => id === customerId);
    return { ...unknown, customerName: null, discountRate: null, customerDiscountRate: current?.discountRate ?? null };
  }
  const found = isCustomerChecked ? findCheckedCustomer(draft, customers) : findDraftCustomer(customerName, customers);
  const customerDiscountRate = found?.discountRate ?? null;
  return {
    ...(found ? { customerId: found.id, phone: found.phone, contact: found.contact } : unknown),
    customerName: found?.name ?? customerName,
    discountRate: rateTouched ? null : normalizeDiscountRate(customerDiscountRate),
    customerDiscountRate,
  };
}

/** What a price for this order alone changes in the form. */
export interface PriceOverrideEffect {
  discountRate?: number;
  rateTouched?: boolean;
  discountAmount?: Money;
  /** The price is above that of the lines and was not applied. */
  tooHigh?: boolean;
}

/** For lines that already carry their prices: a discount on top would change them. */
export const NO_DISCOUNT: PriceOverrideEffect = { discountRate: 100, rateTouched: true, discountAmount: 0 };

export function applyPriceOverride(
  lines: readonly OrderItem[],
  override: PriceOverride | null | undefined,
  discountRate: number,
): PriceOverrideEffect {
  if (!override) return {};
  if (override.target === "item") return NO_DISCOUNT;
  if (override.target === "rate") return { ...NO_DISCOUNT, discountRate: override.value };
  const { rate, value } = override;
  const listed = orderTotals(lines, { discountRate: rate ?? discountRate }).totalAmount;
  const discountAmount = roundMoney(listed - value);
  if (discountAmount < -MONEY_EPSILON) return { tooHigh: true };
  return { ...(rate && { discountRate: rate, rateTouched: true }), discountAmount };
}

/** Ends the price for this order alone, with the discount that it brought; `cancelled` tells whether there was one. */
export const cancelPriceOverride = <State extends { active: boolean; discountAmount: Money }>(state: State) =>
  state.active ? { ...state, active: false, discountAmount: 0, cancelled: true } : { ...state, cancelled: false };

/** A draft never replaces an order that is being edited, nor what the user has typed. */
export const canTakeOrderDraft = ({ editId, dirty }: { editId?: string | null; dirty: boolean }) => !editId && !dirty;

const EDIT_LABELS = { taskName: "任务名", deliveryAt: "交期", remark: "备注", contact: "联络人" } as const;

type OrderEditFields = OrderEditHandoff["fields"];

/**
 * The new texts for the order on the page, with their labels; null when the change is for another order. Those in `held`
 * would replace what somebody wrote after the change was prepared: the user decides.
 */
export function pickOrderEditFields(orderId: string, handoff: OrderEditHandoff, current: OrderEditFields) {
  if (!orderId || handoff.orderId !== orderId) return null;
  const { fields, before = {} } = handoff;
  const keys = (Object.keys(EDIT_LABELS) as (keyof OrderEditFields)[]).filter((key) => typeof fields[key] === "string");
  const isNewer = (key: keyof OrderEditFields) => {
    const [now, old] = [current[key]?.trim(), before[key]?.trim()];
    return now !== undefined && old !== undefined && now !== old && now !== fields[key]?.trim();
  };
  const pick = (chosen: typeof keys): OrderEditFields => Object.fromEntries(chosen.map((key) => [key, fields[key]]));
  const [taken, held] = [keys.filter((key) => !isNewer(key)), keys.filter(isNewer)];
  return { next: pick(taken), labels: taken.map((key) => EDIT_LABELS[key]), held: pick(held) };
}

/** The texts as a person reads them: 备注「加急」. */
export const describeOrderEdit = (fields: OrderEditFields) =>
  (Object.keys(fields) as (keyof OrderEditFields)[])
    .map((key) => `${EDIT_LABELS[key]}「${fields[key] || "空"}」`)
    .join("、");
