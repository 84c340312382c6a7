import { datePart, nowDateTime, todayDate } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { normalizeDiscountRate, roundMoney } from "../../../core/basics/numbers";
import { keepTyped } from "../../../core/basics/sameFields";
import { trimmed } from "../../../core/basics/texts";
import { evaluateQtyExpr } from "../../../core/orderMath";
import {
  blankQuoteItem,
  isFilledQuoteItem,
  normalizeStoredQuoteItem,
  quoteItemFromProduct,
} from "../../../core/quoteLines";
import { computeQuoteItem, quoteTotals, quoteValidUntil } from "../../../core/quoteMath";
import type { DateText, DateTimeText, Money } from "../../../core/records/common";
import type { Product } from "../../../core/records/product";
import type { Quote, QuoteItem } from "../../../core/records/quote";
import { describeOthers } from "../../../core/typedChanges";
import { QUOTE_GROUPS } from "../../../core/vocabulary";
import { findTypedProduct, isTypedOver } from "../../../parts/products/productGroups";
import { resolveQuoteLayout } from "../layouts/layouts";

const TYPED_FIELDS = [
  ...(["title", "customerName", "customerId", "contact", "phone", "address", "date", "validUntil"] as const),
  ...(["discountRate", "discountAmount", "terms", "remark", "status", "layout"] as const),
  ...(["nextFollowUpAt", "followUpNote"] as const),
];
/** The id of a customer goes with the name. */
const NAMED_FIELDS = TYPED_FIELDS.filter((field) => field !== "customerId");
const TYPED_IN_LINES = ["group", "name", "spec", "unit", "copies", "qtyExpr", "cost", "price", "imageId"] as const;

/** The quote editor as the user has filled it in. */
export interface QuoteForm extends Pick<Quote, (typeof TYPED_FIELDS)[number]> {
  /** Made once, so that a save whose answer was lost can be sent again as the same record. */
  quoteId: string;
  /** Empty until the first save. */
  code: string;
  createdAt: DateTimeText;
  /** The quote being edited, as it was when the form was opened or last saved; absent for a new one. */
  stored?: Quote;
  /** Lines in the making included. */
  items: readonly QuoteItem[];
  /** Names of the goods for whose price a 0 was typed. */
  gifts?: readonly string[];
  /** The line whose price holds for this quote alone; empty for none. */
  temporaryLineId: string;
  /** The discount brings the total to a price for this quote alone. */
  hasTemporaryTotal: boolean;
  /** The discount without what brings the total down to whole yuan; absent while the total may be any. */
  roundedFrom?: Money;
}

export function blankForm(terms: string): QuoteForm {
  const date = todayDate();
  return {
    quoteId: newId("qte"),
    code: "",
    createdAt: nowDateTime(),
    title: "",
    customerName: "",
    customerId: "",
    contact: "",
    phone: "",
    address: "",
    date,
    validUntil: quoteValidUntil(date),
    items: [blankQuoteItem()],
    discountRate: 100,
    discountAmount: 0,
    terms,
    remark: "",
    status: "draft",
    layout: resolveQuoteLayout(""),
    nextFollowUpAt: "",
    followUpNote: "",
    temporaryLineId: "",
    hasTemporaryTotal: false,
  };
}

export function formOfQuote(stored: Quote): QuoteForm {
  const { id, items, discountRate, discountAmount, nextFollowUpAt, layout } = stored;
  const { code, createdAt, title, customerName, customerId, contact, phone, address, date, validUntil } = stored;
  const { terms, remark, status, followUpNote } = stored;
  return {
    ...{ code, createdAt, title, customerName, customerId, contact, phone, address, date, validUntil },
    ...{ terms, remark, status, followUpNote },
    quoteId: id,
    stored,
    items: items.length > 0 ? items.map(normalizeStoredQuoteItem) : [blankQuoteItem()],
    discountRate: normalizeDiscountRate(discountRate),
    discountAmount: roundMoney(discountAmount),
    nextFollowUpAt: datePart(nextFollowUpAt),
    layout: resolveQuoteLayout(layout),
    temporaryLineId: "",
    hasTemporaryTotal: false,
    // Somebody had taken off the odd fen: those of another price go, too.
    ...(discountAmount > 0 && discountAmount < 1 && Number.isInteger(stored.totalAmount) && { roundedFrom: 0 }),
  };
}

/** What is on the page becomes a quote of its own: the stored one is gone. */
export const asNewQuote = ({ stored: _, ...form }: QuoteForm): QuoteForm => ({
  ...form,
  quoteId: newId("qte"),
  code: "",
  createdAt: nowDateTime(),
});

export const isNamed = ({ name }: Pick<QuoteItem, "name">) => trimmed(name) !== "";

/** Whether nothing was entered yet. */
export const isUntouched = ({ stored, customerName, title, remark, items }: QuoteForm) =>
  !stored && !customerName && !title && !remark && !items.some((item) => isNamed(item) || item.price !== 0);

/** All that is stored of what was typed, to be compared. */
const typedContent = (form: QuoteForm) =>
  JSON.stringify([
    TYPED_FIELDS.map((field) => trimmed(String(form[field]))),
    form.items.filter(isFilledQuoteItem).map((item) => TYPED_IN_LINES.map((field) => item[field])),
  ]);

/** Whether leaving the form would lose something. */
export const isUnsaved = (form: QuoteForm) =>
  form.stored ? typedContent(form) !== typedContent(formOfQuote(form.stored)) : !isUntouched(form);

/** What is typed here over a newer copy of its quote, with all that somebody else has typed there. */
export const joinQuote = (form: QuoteForm, newest: Quote): QuoteForm =>
  form.stored ? keepTyped(form, formOfQuote(form.stored), formOfQuote(newest)) : form;

/** What somebody else has put into a newer copy where something else was typed here, in words. */
export const tellReplaced = (form: QuoteForm, newest: Quote): string =>
  form.stored ? describeOthers(form, formOfQuote(form.stored), formOfQuote(newest), NAMED_FIELDS) : "";

/**
 * The form once its quote was stored anew, here or elsewhere. What is typed stays, and so does a line just begun. Where two
 * people have changed the same, the user says what counts, and so of a price for the whole.
 */
export const overNewerQuote = (form: QuoteForm, newest: Quote): QuoteForm =>
  form.hasTemporaryTotal || tellReplaced(form, newest) ? form : joinQuote(form, newest);

/** Shown, saved and printed amounts are all those of these lines. */
export const figuresOf = ({ items, discountAmount, discountRate, stored }: QuoteForm) =>
  quoteTotals(items.filter(isFilledQuoteItem), discountAmount, discountRate, stored);

export const changeDate = (form: QuoteForm, date: DateText): QuoteForm => ({
  ...form,
  date,
  validUntil: quoteValidUntil(date),
});

// Lines

export type LineChange = Partial<
  Pick<
    QuoteItem,
    "group" | "name" | "spec" | "unit" | "copies" | "qtyExpr" | "cost" | "price" | "imageId" | "imageQuery"
  >
>;

/** Pictures are looked for by the line's name, until another word is chosen. */
const followsName = ({ imageQuery, name }: QuoteItem) => !imageQuery || imageQuery === name;

function withChange(item: QuoteItem, change: LineChange): QuoteItem {
  const { name, copies, qtyExpr, price } = change;
  if (item.productId && name !== undefined && price === undefined && isTypedOver(item.name, name)) {
    // What was the product's goes with its name.
    return withChange({ ...item, productId: "" }, { spec: "", cost: 0, price: 0, ...change });
  }
  const next = { ...item, ...(name !== undefined && followsName(item) && { imageQuery: name }), ...change };
  // A stored amount stays as long as nothing changes that it is made of.
  if (copies === undefined && qtyExpr === undefined && price === undefined) return next;
  return computeQuoteItem(qtyExpr === undefined ? next : { ...next, qtyPerCopy: evaluateQtyExpr(qtyExpr) ?? 0 });
}

export const changeLine = (form: QuoteForm, id: string, change: LineChange): QuoteForm => ({
  ...form,
  items: form.items.map((item) => (item.id === id ? withChange(item, change) : item)),
});

/** Fills the line with a product; group and quantity stay. */
export const setLineProduct = (form: QuoteForm, id: string, product: Product, price: Money): QuoteForm => {
  const { name, spec, unit, cost } = product;
  const items = form.items.map((item) =>
    item.id === id ? { ...withChange(item, { name, spec, unit, cost, price }), productId: product.id } : item,
  );
  return { ...form, items };
};

/** Makes a line that was only typed one of the product that it names. */
export function nameLineProduct(
  form: QuoteForm,
  id: string,
  products: readonly Product[],
  priceOf: (product: Product) => Money,
): QuoteForm {
  const item = form.items.find((each) => each.id === id);
  const product = item && findTypedProduct(item, products);
  return product ? setLineProduct(form, id, product, priceOf(product)) : form;
}

export const deleteLine = (form: QuoteForm, id: string): QuoteForm => ({
  ...form,
  items: form.items.filter((item) => item.id !== id),
  temporaryLineId: form.temporaryLineId === id ? "" : form.temporaryLineId,
});

export const addLine = (form: QuoteForm): QuoteForm => ({
  ...form,
  items: [...form.items, blankQuoteItem(form.items.at(-1)?.group)],
});

const GROUPS_AT_ONCE = 3;

export const addLineForEachGroup = (form: QuoteForm): QuoteForm => ({
  ...form,
  items: [...form.items, ...QUOTE_GROUPS.slice(0, GROUPS_AT_ONCE).map((group) => blankQuoteItem(group))],
});

/** Puts the product into the last line when that one is still empty, else into a new one. The first group is nobody's choice. */
export function addProduct(form: QuoteForm, product: Product, price: Money): QuoteForm {
  const last = form.items.at(-1);
  if (!last || isNamed(last)) {
    return { ...form, items: [...form.items, quoteItemFromProduct(product, "", price)] };
  }
  const group = last.group === QUOTE_GROUPS[0] ? "" : last.group;
  return { ...form, items: [...form.items.slice(0, -1), quoteItemFromProduct(product, group, price)] };
}

/** What a group can be called: the usual names, then the quote's own. */
export const groupsOf = (items: readonly QuoteItem[]): readonly string[] => [
  ...new Set([...QUOTE_GROUPS, ...items.map(({ group }) => group).filter(Boolean)]),
];

// Price

export const QUOTE_DISCOUNT_RATE_PRESETS = [100, 90, 85, 70];
export const QUOTE_DISCOUNT_PRESETS = [0, 0.01, 0.5, 1];

/** A price for this quote alone ends with the discount that it brought. */
export const endTemporaryTotal = (form: QuoteForm): QuoteForm =>
  form.hasTemporaryTotal ? { ...form, hasTemporaryTotal: false, discountAmount: 0 } : form;

export const enterRate = (form: QuoteForm, rate: number): QuoteForm => ({
  ...endTemporaryTotal(form),
  discountRate: normalizeDiscountRate(rate),
});

export const enterDiscount = (form: QuoteForm, discountAmount: Money): QuoteForm => ({
  ...form,
  discountAmount,
  hasTemporaryTotal: false,
  roundedFrom: undefined,
});

/** Takes off what the total has beyond whole yuan. */
export function roundTotal(form: QuoteForm): QuoteForm {
  const { roundedFrom = form.discountAmount } = form;
  const { totalAmount, discountAmount } = figuresOf({ ...form, discountAmount: roundedFrom });
  const rounded = enterDiscount(form, roundMoney(discountAmount + totalAmount - Math.floor(totalAmount)));
  return { ...rounded, roundedFrom };
}

/** A total that was brought down to whole yuan stays so, whatever becomes of the lines. */
export function keepRounded(form: QuoteForm): QuoteForm {
  const rounded = form.roundedFrom === undefined ? form : roundTotal(form);
  return rounded.discountAmount === form.discountAmount ? form : rounded;
}
