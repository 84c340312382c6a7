import { isSoundDay, wrongDayText } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import { refuseRate } from "../../../core/discountRates";
import { hasBrokenQty } from "../../../core/orderMath";
import { isFilledQuoteItem, quoteTitle } from "../../../core/quoteLines";
import type { DateTimeText } from "../../../core/records/common";
import type { Quote } from "../../../core/records/quote";
import type { User } from "../../../core/records/user";
import { brokenQtyText } from "../../../core/sizes";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { figuresOf, isNamed, type QuoteForm } from "./quoteForm";

const DATES = [
  ["date", "报价日期"],
  ["validUntil", "有效期"],
  ["nextFollowUpAt", "下次跟进日期"],
] as const;

export interface Mistake {
  message: string;
  /** The place of the line that it is in, from 0. */
  line?: number;
}

/** What has to be put right before the quote can be stored. */
export function findMistake(form: QuoteForm): Mistake | undefined {
  const { items } = form;
  if (!items.some(isNamed)) return { message: "请至少填写一项报价明细", line: 0 };
  const broken = items.findIndex((item) => isNamed(item) && hasBrokenQty(item));
  const brokenItem = items[broken];
  if (brokenItem) return { message: brokenQtyText(brokenItem, broken + 1), line: broken };
  if (!items.some(isFilledQuoteItem)) return { message: "明细数量需大于 0", line: items.findIndex(isNamed) };
  // Left out, as empty lines are, these would take their money along.
  const nameless = items.findIndex((item) => item.price !== 0 && !isNamed(item));
  if (nameless >= 0) {
    return { message: `第 ${nameless + 1} 行填了报价但没有名称，请补上名称或删除这一行`, line: nameless };
  }
  const uncounted = items.findIndex((item) => item.price !== 0 && !isFilledQuoteItem(item));
  if (uncounted >= 0) {
    return { message: `第 ${uncounted + 1} 行填了报价但数量是 0，请补上数量或删除这一行`, line: uncounted };
  }
  const wrong = DATES.find(([field]) => (field === "date" || form[field] !== "") && !isSoundDay(form[field]));
  if (wrong) return { message: wrongDayText(wrong[1]) };
  const isOver = form.validUntil !== "" && form.validUntil < form.date;
  if (isOver) return { message: "有效期至不能早于报价日期" };
  const rateRefusal = refuseRate(form.discountRate, form.stored);
  if (rateRefusal) return { message: rateRefusal };
  // The price was typed in place of what is taken off, or lines went that paid for it.
  const { totalAmount, discountAmount } = figuresOf(form);
  const isBelowZero = totalAmount < -MONEY_EPSILON && discountAmount > 0;
  return isBelowZero
    ? { message: `「优惠」是减掉的钱，最多 ${formatMoney(totalAmount + discountAmount)} 元` }
    : undefined;
}

/** The quote as it is stored. What the editor does not know of it stays: who issues it, its exports and follow-ups. */
export function buildQuote(form: QuoteForm, user: Pick<User, "id" | "name"> | null, now: DateTimeText): Quote {
  const {
    stored,
    quoteId,
    code,
    items,
    temporaryLineId: _,
    hasTemporaryTotal: __,
    roundedFrom: ___,
    gifts: ____,
    ...typed
  } = form;
  const { grossAmount, discountAmount, totalAmount, costAmount } = figuresOf(form);
  return {
    exportCount: 0,
    exportedAt: "",
    lastFollowUpAt: "",
    ...stored,
    ...typed,
    id: quoteId,
    code,
    title: quoteTitle(form),
    customerName: form.customerName.trim(),
    contact: form.contact.trim(),
    phone: form.phone.trim(),
    address: form.address.trim(),
    items: items.filter(isFilledQuoteItem),
    ...{ grossAmount, discountAmount, totalAmount, costAmount },
    operatorId: user?.id ?? "",
    operatorName: user?.name ?? "",
    updatedAt: now,
  };
}
