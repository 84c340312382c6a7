import { addDays, momentOf, todayDate } from "../../core/basics/dates";
import {
  formatFixed,
  normalizeDiscountRate,
  roundMoney,
  roundQty,
  sumMoney,
  toNumber,
} from "../../core/basics/numbers";
import { readNumeral, WRITTEN_NUMBER } from "../../core/basics/numerals";
import { matchedCustomer } from "../../core/customers";
import { draftedQuoteTitle } from "../../core/quoteLines";
import type { DateText, Money } from "../../core/records/common";
import type { Customer } from "../../core/records/customer";
import type { Quote, QuoteItem } from "../../core/records/quote";
import { isSoldByArea, isSoldByLength } from "../../core/sizes";
import type { PriceOverride } from "../../parts/handoff/orderDrafts";
import { parseDeliveryText } from "./deliveryText";
import type { DraftPick, DraftProduct } from "./matchProducts";
import { agreedRate, type OrderDraft, type OrderDraftItem, totalsOf } from "./orderDraft";
import { VALIDITY } from "./orderWords";

// How picked products become a quote that fits the budget.

export interface QuoteDraftItem extends Pick<QuoteItem, "productId" | "group" | "name" | "spec" | "unit"> {
  qty: number;
  price: Money;
  amount: Money;
  /** As in the draft of an order. */
  productQty?: number;
  isFree?: true;
  /** Of one unit, where a stored quote tells it. */
  cost?: Money;
  /** How the quantity was told, where it was: two of 0.6*0.9. */
  qtyExpr?: string;
  copies?: number;
}

/** What the quote editor is handed. The user checks it and saves it there. */
export interface QuoteDraft {
  title: string;
  customerName: string;
  budget?: Money;
  items: QuoteDraftItem[];
  total: Money;
  /** What the customer is asked for, where their rate or an agreed price makes it another sum than the total. */
  due?: Money;
  /** The rate that the quote editor takes off the lines, as order entry will. */
  discountRate?: number;
  overBudget: boolean;
  note: string;
  /** Who chose the products: the program's own rules or the service, now or for an earlier question. */
  source: "local" | "ai" | "cache";
  priceOverride?: PriceOverride;
  /** When and how it is wanted, which only its order can tell. */
  wishes?: Pick<OrderDraft, "contact" | "deliveryAt" | "deliveryText" | "requirement" | "remark" | "payments">;
  /** The last day of the offer, where that was told. */
  validUntil?: DateText;
  /** 备注不含安装: for the shop's own eyes. */
  remark?: string;
  /** The id of the stored quote whose figures these are. */
  savedAs?: string;
}

const VALID = new RegExp(VALIDITY);
const PERIOD = new RegExp(
  `(${WRITTEN_NUMBER}|半)\\s*(?:(天)|个?(?:周|星期|礼拜)(?![一二三四五六日天])|(个?月(?![底\\d])))`,
);

/** 有效期7天, 三天内有效, 下周三前有效, 有效期到月底 */
export function validityIn(text: string, today = todayDate()): DateText | undefined {
  const [said = ""] = VALID.exec(text) ?? [];
  const [, figure = "", day, month] = PERIOD.exec(said) ?? [];
  const count = figure === "半" ? 0.5 : readNumeral(figure);
  if (count) return addDays(today, Math.round(count * (day ? 1 : month ? 30 : 7)));
  return parseDeliveryText(`交期${said.replace(/有效期?[是为到至:：\s]*/, "")}`, new Date(momentOf(today)))?.date;
}

const LOCAL_PICKS = 5;

/** The best products; a budget is shared among them equally. */
export function pickQuoteProducts(candidates: readonly DraftProduct[], budget?: Money): DraftPick[] {
  const best = candidates.slice(0, LOCAL_PICKS);
  const share = (budget ?? 0) / best.length;
  return best.map(({ id, price }) => ({ productId: id, qty: price > 0 ? Math.max(1, Math.floor(share / price)) : 1 }));
}

interface Line {
  product: DraftProduct;
  qty: number;
}

const amountOf = ({ product, qty }: Line) => roundMoney(product.price * qty);
const totalOf = (lines: readonly Line[]) => sumMoney(lines, amountOf);
const scaleDown = (qty: number, factor: number) => Math.max(1, Math.floor(qty * factor));

/** Buys less of everything, then leaves out the dearest lines. The last one stays, whatever it costs. */
function fitBelow(budget: Money, lines: readonly Line[]): Line[] {
  const factor = budget / totalOf(lines);
  const fitted = lines.map((line) => ({ ...line, qty: scaleDown(line.qty, factor) }));
  while (fitted.length > 1 && totalOf(fitted) > budget) {
    const amounts = fitted.map(amountOf);
    fitted.splice(amounts.indexOf(Math.max(...amounts)), 1);
  }
  return fitted;
}

const listPrices = (isTold: boolean) =>
  `单价取自本店货品档案，${isTold ? "" : "数量是**建议值**，"}都可以在报价单里改。这份只是草稿，没有写进系统。`;

function noteOnTotal(asked: Money, budget: Money | undefined, isFitted: boolean): string {
  if (budget === undefined) return "你没说预算，数量只是占位，请按实际改。";
  if (asked > budget) return `合计 ${formatFixed(asked)} 元，超出预算 ${formatFixed(asked - budget)} 元。`;
  return `合计 ${formatFixed(asked)} 元，在预算 ${formatFixed(budget)} 元以内${isFitted ? "（已按预算收过量）" : ""}。`;
}

interface QuoteOptions extends Pick<QuoteDraft, "customerName" | "budget" | "source" | "priceOverride"> {
  customer?: Pick<Customer, "discountRate">;
  /** The customer was told the lines' prices: their rate is not taken off again. */
  hasAgreedPrices?: boolean;
  /** Less of everything, to stay below the budget. */
  isFitted?: boolean;
}

/** The draft of the picked products. Picks without a product or a quantity are left out. */
export function buildQuoteDraft(
  options: QuoteOptions,
  candidates: readonly DraftProduct[],
  picks: readonly DraftPick[],
): QuoteDraft {
  const wanted = picks.flatMap(({ productId, qty }): Line[] => {
    const product = candidates.find(({ id }) => id === productId);
    if (!product) return [];
    // 1.62 square metres are not sold as 2.
    const sold = isSoldByArea(product) || isSoldByLength(product) ? roundQty(qty) : Math.floor(toNumber(qty));
    return sold > 0 ? [{ product, qty: sold }] : [];
  });
  // What the budget buys before the customer's rate is taken off.
  const budget =
    options.budget && roundMoney((options.budget * 100) / normalizeDiscountRate(options.customer?.discountRate));
  const isFitted = budget !== undefined && totalOf(wanted) > budget;
  const lines = isFitted ? fitBelow(budget, wanted) : wanted;
  const items = lines.map((line) => {
    const { id, category, name, spec, unit, price } = line.product;
    const product = { productId: id, group: category || "其他", name, spec, unit };
    return { ...product, qty: line.qty, price, amount: amountOf(line) };
  });
  return quoteOf(items, { ...options, isFitted });
}

/** The quote of these lines: it asks for what their order will. */
export function quoteOf(items: QuoteDraftItem[], options: QuoteOptions): QuoteDraft {
  const { customerName, customer, budget, source, priceOverride, isFitted = false } = options;
  const prices = { ...options, items };
  const { total, due } = totalsOf(prices, customer);
  const discountRate = agreedRate(prices, customer);
  const asked = due ?? total;
  const isTold = items.every(({ qtyExpr }) => qtyExpr !== undefined);
  return {
    title: draftedQuoteTitle(customerName),
    ...{ customerName, items, total, source },
    ...(budget !== undefined && { budget }),
    ...(due !== undefined && { due }),
    ...(discountRate !== 100 && { discountRate }),
    ...(priceOverride && { priceOverride }),
    overBudget: budget !== undefined && asked > budget,
    note: (isTold && budget === undefined ? "" : noteOnTotal(asked, budget, isFitted)) + listPrices(isTold),
  };
}

/** The lines of an order as those of a quote. */
export const quoteItemsOf = (lines: readonly OrderDraftItem[]): QuoteDraftItem[] =>
  lines.map(({ productId, category, name, spec, unit, qty, price, amount, qtyExpr, copies, productQty, isFree }) => ({
    ...{ productId, group: category || "其他", name, spec, unit, qty, price, amount, qtyExpr, copies },
    ...(isFree && { isFree }),
    ...(productQty !== undefined && { productQty }),
  }));

/** The draft with the figures of the quote that the user has saved of it. */
export function draftAsSaved(
  draft: Pick<QuoteDraft, "items" | "source" | "wishes">,
  saved: Quote,
  customers: readonly Customer[],
): QuoteDraft {
  const { title, customerName, discountRate, discountAmount, totalAmount } = saved;
  const customer = matchedCustomer(customers, saved);
  const isUsualRate = discountRate === normalizeDiscountRate(customer?.discountRate);
  const items = saved.items.map(
    ({ productId, group, name, spec, unit, qty, price, cost, amount, qtyExpr, copies }) => ({
      ...{ productId, group, name, spec, unit, qty, price, amount, qtyExpr, copies },
      ...(cost > 0 && { cost }),
      productQty: draft.items.find((line) => line.productId === productId)?.productQty,
    }),
  );
  const priceOverride: PriceOverride | undefined =
    discountAmount !== 0
      ? { target: "total", value: totalAmount, ...(!isUsualRate && { rate: discountRate }) }
      : isUsualRate
        ? undefined
        : { target: "rate", value: discountRate };
  const { source, wishes } = draft;
  return {
    ...quoteOf(items, { customerName, customer, source, priceOverride, hasAgreedPrices: !isUsualRate }),
    ...{ title, wishes, savedAs: saved.id },
  };
}

/** Raises the quantities towards the budget: to all of it when `tight`, else to 97 %. What has no price stays as it is. */
export function fitPicksToBudget(
  picks: readonly DraftPick[],
  candidates: readonly DraftProduct[],
  budget: Money,
  { tight = false }: { tight?: boolean } = {},
): readonly DraftPick[] {
  const priceOf = ({ productId }: DraftPick) => candidates.find(({ id }) => id === productId)?.price ?? 0;
  const sum = (some: readonly DraftPick[]) => some.reduce((total, pick) => total + priceOf(pick) * pick.qty, 0);
  const isPriced = (pick: DraftPick) => priceOf(pick) > 0 && pick.qty > 0;
  const current = sum(picks.filter(isPriced));
  if (current <= 0 || current >= budget) return picks;

  const target = tight ? budget : roundMoney(budget * 0.97);
  const raised = picks.map((pick) => (isPriced(pick) ? { ...pick, qty: scaleDown(pick.qty, target / current) } : pick));
  const priced = raised.filter(isPriced);
  const lowest = Math.min(...priced.map(priceOf));
  const cheapest = priced.find((pick) => priceOf(pick) === lowest);
  const more = Math.max(0, Math.floor((target - sum(priced)) / lowest));
  return raised.map((pick) => (pick === cheapest ? { ...pick, qty: pick.qty + more } : pick));
}
