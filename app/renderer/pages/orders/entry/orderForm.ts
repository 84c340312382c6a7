import { addDays, datePart, nowToMinute, timePart } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { normalizeDiscountRate, roundMoney, toNumber } from "../../../core/basics/numbers";
import { rememberEach } from "../../../core/basics/rememberEach";
import { finishJoined, keepTyped } from "../../../core/basics/sameFields";
import { findDefaultAccountId } from "../../../core/cashFlow";
import { createBlankOrderItem, orderItemFromProduct } from "../../../core/orderLines";
import { computeOrderItem, evaluateQtyExpr, forgivenAmount, isUnpaid } from "../../../core/orderMath";
import { cashIn } from "../../../core/payments";
import type { DateTimeText, Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import type { Order, OrderItem } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import type { OpenPoints } from "../../../extract/drafts/openPoints";
import { findTypedProduct, isTypedOver } from "../../../parts/products/productGroups";
import { BLANK_SETTLEMENT, NOTHING_PAID, type Settlement } from "./settlement";

/** Order entry as the user has filled it in. */
export interface OrderForm {
  /** Made once, so that a save whose answer was lost can be sent again as the same record. */
  orderId: string;
  paymentId: string;
  /** Number and time of a save without an answer: the next one has to be the same record, also once the form is taken up again. */
  tried?: { code: string; at: DateTimeText };
  /** The assistant's draft that the form was filled from. */
  draftId?: string;
  /** The quote that the draft was made of. */
  quoteId?: string;
  /** What that draft left to the user, until they have dealt with it. */
  openPoints?: OpenPoints;
  /** The order being edited, as it was when the form was opened; absent for a new one. */
  stored?: Order;
  customerName: string;
  /** Empty for walk-ins and names without an archive record. */
  customerId: string;
  customerPhone: string;
  contact: string;
  taskName: string;
  projectName: string;
  requirement: string;
  deliveryAt: string;
  businessDate: string;
  /** The user has set the date: it no longer follows the clock. */
  isDated?: boolean;
  items: readonly OrderItem[];
  /** Names of the goods for whose price a 0 was typed. */
  gifts?: readonly string[];
  /** What its products cost this customer when the order was left, by their ids, until the user has seen what changed. */
  usualPrices?: Readonly<Record<string, Money>>;
  previewImageId: string;
  settlement: Settlement;
  /** A price for this order alone: of its first line, or of the whole. */
  temporaryPrice: "item" | "total" | null;
  needInvoice: boolean;
  payMethod: string;
  accountId: string;
  /** What lies on other accounts was booked there by mistake: it goes to the chosen one, too. */
  movesOthers?: boolean;
  remark: string;
}

const DEFAULT_PAY_METHOD = "微信";

const CLOSING_TIME = "18:00";
/** The next closing time: nothing is delivered before it was ordered. */
export const defaultDelivery = (now = nowToMinute()) =>
  `${addDays(datePart(now), timePart(now) < CLOSING_TIME ? 0 : 1)} ${CLOSING_TIME}`;

export const blankForm = (accounts: readonly Account[]): OrderForm => ({
  orderId: newId("ord"),
  paymentId: newId("pay"),
  customerName: "",
  customerId: "",
  customerPhone: "",
  contact: "",
  taskName: "",
  projectName: "",
  requirement: "",
  deliveryAt: defaultDelivery(),
  businessDate: nowToMinute(),
  items: [createBlankOrderItem()],
  previewImageId: "",
  settlement: BLANK_SETTLEMENT,
  temporaryPrice: null,
  needInvoice: false,
  payMethod: DEFAULT_PAY_METHOD,
  accountId: findDefaultAccountId(DEFAULT_PAY_METHOD, accounts),
  remark: "",
});

/** What an order that is gone was to be, as another one. What came in went with it, and has to be told anew. */
export const anotherOrder = (form: OrderForm): OrderForm => ({
  ...form,
  stored: undefined,
  orderId: newId("ord"),
  paymentId: newId("pay"),
  tried: undefined,
  draftId: undefined,
  isDated: true,
  settlement: { ...form.settlement, ...NOTHING_PAID },
});

/** The form with another business date. The delivery that was only proposed goes with it. */
export function chooseBusinessDate(form: OrderForm, businessDate: string): OrderForm {
  const isProposed = businessDate !== "" && form.deliveryAt === defaultDelivery(form.businessDate);
  return { ...form, businessDate, deliveryAt: isProposed ? defaultDelivery(businessDate) : form.deliveryAt };
}

/** The form on a new day: an order whose date nobody has set belongs to the day on which it is saved. */
export function keepToday(form: OrderForm, now = nowToMinute()): OrderForm {
  const { stored, isDated, businessDate } = form;
  if (stored || isDated || datePart(businessDate) >= datePart(now)) return form;
  return { ...chooseBusinessDate(form, now), tried: undefined };
}

export function formOfOrder(stored: Order): OrderForm {
  // Older records lack some of the texts.
  const { customerName = "", customerPhone = "", contact = "", taskName = "", projectName = "" } = stored;
  const { requirement = "", deliveryAt = "", remark = "" } = stored;
  const keptWipe = forgivenAmount(stored);
  const unsettled = isUnpaid(stored) ? "keep" : null;
  return {
    orderId: stored.id,
    paymentId: newId("pay"),
    stored,
    quoteId: stored.quoteId,
    customerName,
    customerId: stored.customerId ?? "",
    customerPhone,
    contact,
    taskName,
    projectName,
    requirement,
    deliveryAt,
    businessDate: stored.businessDate,
    items: stored.items.length > 0 ? stored.items.map(withQtyExpr) : [createBlankOrderItem()],
    previewImageId: stored.previewImageId ?? "",
    settlement: {
      ...BLANK_SETTLEMENT,
      discountRate: normalizeDiscountRate(stored.discountRate),
      rateTouched: true,
      discountAmount: roundMoney(stored.discountAmount),
      cash: roundMoney(stored.receivedAmount - toNumber(stored.prepayAmount)),
      isTyped: stored.receivedAmount > 0,
      prepay: roundMoney(stored.prepayAmount),
      balance: roundMoney(stored.prepayAmount),
      keptWipe,
      choice: keptWipe > 0 ? "wipe" : unsettled,
      wipeReason: stored.wipeReason ?? "",
    },
    temporaryPrice: null,
    needInvoice: (stored.invoiceStatus ?? "none") !== "none",
    payMethod: stored.payMethod,
    accountId: stored.accountId ?? "",
    remark,
  };
}

/** An order that is being typed in, as somebody began with it. */
export interface Begun {
  form: OrderForm;
  /** The order that was stored like that; absent for a new one that is taken up again. */
  order?: Order;
}

/**
 * The order as it was opened. Of a new one that had arrived before its page was left, nobody knows any more what was sent: the
 * lines are those that are typed here.
 */
export const beginningOf = (opened: Order | undefined, arrived: Order | undefined): Begun =>
  opened
    ? { form: formOfOrder(opened), order: opened }
    : { form: { ...blankForm([]), ...(arrived && { items: formOfOrder(arrived).items }) } };

/**
 * The form over a newer copy of its order: what was typed since it was `begun` stays, all else is as it is stored by now. What
 * others have taken of the customer stays as well, with its account.
 */
export function followOrder(typed: OrderForm, begun: Begun, newest: Order): OrderForm {
  const latest = formOfOrder(newest);
  const joined = keepTyped(typed, begun.form, latest);
  const items = finishJoined(joined.items, [...typed.items, ...latest.items], computeOrderItem);
  const followed = { ...joined, items, stored: newest, paymentId: latest.paymentId };
  const { discountRate, rateTouched, discountAmount, ...money } = keepTyped(
    typed.settlement,
    begun.form.settlement,
    latest.settlement,
  );
  const price = { discountRate, rateTouched, discountAmount };
  const isPaidElsewhere = begun.order && cashIn(begun.order) !== cashIn(newest);
  if (isPaidElsewhere) {
    const { payMethod, accountId } = latest;
    return { ...followed, tried: undefined, payMethod, accountId, settlement: { ...latest.settlement, ...price } };
  }
  // Another sum than the stored one: its difference is worked out anew.
  const isOther = money.cash !== latest.settlement.cash;
  return { ...followed, tried: undefined, settlement: { ...money, ...price, ...(isOther && { keptWipe: null }) } };
}

/** The form with the sum that the customer gave: pressed again, "收款并保存" would take whatever is open by then. */
export const keepReceived = (form: OrderForm, pressed: Order): OrderForm =>
  changeSettlement(form, { cash: cashIn(pressed), isTyped: true, keptWipe: null, whole: undefined });

/** Older lines have no expression, only its value. */
function withQtyExpr(item: OrderItem): OrderItem {
  const value = toNumber(item.qtyPerCopy);
  return { ...item, qtyExpr: item.qtyExpr ?? (value === 0 ? "" : String(value)) };
}

const isNamed = ({ name }: OrderItem) => name.trim() !== "";

/** Whether the line is part of the order; the others are places for lines to come. */
export const isFilledLine = (item: OrderItem) => isNamed(item) && item.qty > 0;

export const hasNamedLine = ({ items }: OrderForm) => items.some(isNamed);

/** What is written of each line: it is the same object until somebody changes it, so a key writes one line and not hundreds. */
const writeLine = rememberEach(({ name, qty, price, unit, imageId }: OrderItem) =>
  JSON.stringify([name.trim(), qty, price, unit, imageId]),
);

/** All that counts as work which the user would not want to lose, as one text. */
export function fingerprint({ settlement, ...form }: OrderForm): string {
  const texts = [form.customerName, form.customerPhone, form.contact, form.taskName, form.projectName];
  return JSON.stringify([
    ...[...texts, form.requirement, form.remark, settlement.wipeReason].map((text) => text.trim()),
    settlement.rateTouched && settlement.discountRate,
    ...[settlement.discountAmount, settlement.keptWipe, settlement.cash, settlement.prepay].map(roundMoney),
    settlement.kind,
    settlement.choice,
    form.needInvoice,
  ]).concat(...form.items.filter(isNamed).map(writeLine));
}

export type LineChange = Partial<
  Pick<OrderItem, "name" | "unit" | "copies" | "qtyExpr" | "price" | "imageId" | "imageQuery">
>;

/** The line once its product is typed over: how many are wanted, and the picture, stay. The price was that of the product. */
function withoutProduct({ copies, qtyExpr, qtyPerCopy, imageId, imageQuery, remark }: OrderItem): OrderItem {
  return computeOrderItem({ ...createBlankOrderItem(), copies, qtyExpr, qtyPerCopy, imageId, imageQuery, remark });
}

/** The line with what the user changed, and everything that follows from it. */
function changeItem(item: OrderItem, change: LineChange): OrderItem {
  const isOther = item.productId && change.name !== undefined && isTypedOver(item.name, change.name);
  const next = { ...(isOther ? withoutProduct(item) : item), ...change };
  // The picture search goes by the name until a picture is chosen.
  const followsName = !item.imageQuery || item.imageQuery === item.name;
  if (change.name !== undefined && followsName) next.imageQuery = change.name;
  const { copies, qtyExpr, price } = change;
  // The amount of an imported line need not follow from its price: another name leaves it alone.
  if (copies === undefined && qtyExpr === undefined && price === undefined) return next;
  return computeOrderItem(qtyExpr === undefined ? next : { ...next, qtyPerCopy: evaluateQtyExpr(qtyExpr) ?? 0 });
}

/** A line that was given a price for this order alone is an ordinary one as soon as the user changes what it sells. */
const withoutLineMark = (form: OrderForm, index: number): OrderForm["temporaryPrice"] =>
  form.temporaryPrice === "item" && index === 0 ? null : form.temporaryPrice;

const replaceItem = (form: OrderForm, index: number, next: (item: OrderItem) => OrderItem): OrderForm => ({
  ...form,
  items: form.items.map((item, place) => (place === index ? next(item) : item)),
});

export function changeLine(form: OrderForm, index: number, change: LineChange): OrderForm {
  const changed = replaceItem(form, index, (item) => changeItem(item, change));
  const resells = change.name !== undefined || change.price !== undefined;
  return resells ? { ...changed, temporaryPrice: withoutLineMark(form, index) } : changed;
}

/** Makes the line one of the product; how many are wanted, and the picture, stay. */
export function setLineProduct(form: OrderForm, index: number, product: Product, price: number): OrderForm {
  const { id: productId, name, category, unit, spec, cost, perfType, perfValue } = product;
  const sold = { productId, name, category, unit, spec, cost, perfType, perfValue, price };
  const changed = replaceItem(form, index, (item) =>
    computeOrderItem({ ...item, ...sold, imageQuery: item.imageId ? item.imageQuery : name }),
  );
  return { ...changed, temporaryPrice: withoutLineMark(form, index) };
}

/** Makes a line that was only typed one of the product that it names. */
export function nameLineProduct(
  form: OrderForm,
  index: number,
  products: readonly Product[],
  priceOf: (product: Product) => number,
): OrderForm {
  const item = form.items[index];
  const product = item && findTypedProduct(item, products);
  return product ? setLineProduct(form, index, product, priceOf(product)) : form;
}

export const addLine = (form: OrderForm, item = createBlankOrderItem()): OrderForm => ({
  ...form,
  items: [...form.items, item],
});

/** Adds a line of the product. An empty last line is where the user expects it. */
export function addProductLine(form: OrderForm, product: Product, price: number): OrderForm {
  const last = form.items.length - 1;
  const isFree = form.items[last]?.name.trim() === "";
  return isFree ? setLineProduct(form, last, product, price) : addLine(form, orderItemFromProduct(product, price));
}

export function deleteLine(form: OrderForm, index: number): OrderForm {
  const items = form.items.filter((_, place) => place !== index);
  return {
    ...form,
    items: items.length > 0 ? items : [createBlankOrderItem()],
    temporaryPrice: withoutLineMark(form, index),
  };
}

export const changeSettlement = (form: OrderForm, change: Partial<Settlement>): OrderForm => ({
  ...form,
  settlement: { ...form.settlement, ...change },
});

/** Ends a price for the whole order: its reason is gone once the customer or the rate is another. */
export const endTotalPrice = (form: OrderForm): OrderForm =>
  form.temporaryPrice === "total" ? { ...changeSettlement(form, { discountAmount: 0 }), temporaryPrice: null } : form;

export const enterRate = (form: OrderForm, rate: number): OrderForm =>
  // An empty box means no discount; as a number it would make the order free.
  changeSettlement(endTotalPrice(form), { discountRate: normalizeDiscountRate(rate || 100), rateTouched: true });
