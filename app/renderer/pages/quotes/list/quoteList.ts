import { daysUntil } from "../../../core/basics/dates";
import { normalizeDiscountRate, roundMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { findsQuote } from "../../../core/names/recordSearch";
import { quoteTotals } from "../../../core/quoteMath";
import type { DateText, Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import type { Quote } from "../../../core/records/quote";
import { dueFollowUps, type FollowUpState, followUpState } from "../../../core/statistics";
import { QUOTE_STATUS_LABELS } from "../../../core/vocabulary";
import type { ListRules } from "../../../parts/list/useRecordList";
import { makeAllTab, type StatusTab } from "../../../ui/countedTabs";

// What the quote list shows of the shop's quotes.

export type QuoteTab = "all" | "draft" | "sent" | "accepted" | "rejected" | "follow";

const statusTab = (key: keyof typeof QUOTE_STATUS_LABELS, label: string = QUOTE_STATUS_LABELS[key]) => ({
  key,
  label,
  match: ({ status }: Quote) => status === key,
});

/** The list's rules for one day: with the next one, other quotes are due. */
export function quoteListRules(
  quotes: readonly Quote[],
  customers: readonly Customer[],
  today: DateText,
): ListRules<Quote, QuoteTab, never> {
  const due = new Set(dueFollowUps(quotes, today));
  const tabs: readonly StatusTab<Quote, QuoteTab>[] = [
    makeAllTab(),
    statusTab("draft"),
    statusTab("sent"),
    statusTab("accepted", "已确认"),
    statusTab("rejected"),
    { key: "follow", label: "待跟进", match: (quote) => due.has(quote) },
  ];
  return { page: "quotes", tabs, finds: (quote, search) => findsQuote(quote, search, customers) };
}

export const totalsOfQuote = (quote: Quote) =>
  quoteTotals(quote.items, quote.discountAmount, quote.discountRate, quote);

export interface QuoteFigures {
  count: number;
  accepted: number;
  /** Without what other companies ask. */
  amount: Money;
  /** What these ask: of a tender's quotes, the shop's own is the one that it can earn. */
  others: Money;
  /** Percent of the amount. */
  margin: number;
  /** Lines with a picture. */
  pictured: number;
}

/** Whether the quote stands under the shop's letterhead. A company's full name has the shop's in it. */
function isOwnQuote({ issuer }: Quote, storeName: string): boolean {
  const names = [issuer?.name, issuer?.legalName].map(trimmed).filter(Boolean);
  const shop = trimmed(storeName);
  return names.length === 0 || (shop !== "" && names.some((name) => name.includes(shop) || shop.includes(name)));
}

export function figuresOf(quotes: readonly Quote[], storeName: string): QuoteFigures {
  const figures = { accepted: 0, amount: 0, others: 0, cost: 0, pictured: 0 };
  for (const quote of quotes) {
    const { totalAmount, costAmount } = totalsOfQuote(quote);
    figures.accepted += Number(quote.status === "accepted");
    figures.pictured += picturedLines(quote);
    if (!isOwnQuote(quote, storeName)) {
      figures.others += totalAmount;
      continue;
    }
    figures.amount += totalAmount;
    figures.cost += costAmount;
  }
  const { accepted, pictured, cost } = figures;
  const amount = roundMoney(figures.amount);
  return {
    count: quotes.length,
    accepted,
    amount,
    others: roundMoney(figures.others),
    margin: amount > 0 ? ((amount - cost) / amount) * 100 : 0,
    pictured,
  };
}

export const namedLines = ({ items }: Quote) => items.filter(({ name }) => trimmed(name) !== "").length;
export const picturedLines = ({ items }: Quote) => items.filter(({ imageId }) => imageId).length;

export const hasRateDiscount = ({ discountRate }: Quote) => normalizeDiscountRate(discountRate) < 100;

interface FollowUpTag {
  tone?: "ok" | "info" | "warn" | "bad";
  text: string;
}

const FOLLOW_UP_TAGS: Readonly<Record<FollowUpState, (days: number) => FollowUpTag>> = {
  overdue: (days) => ({ tone: "bad", text: `已逾期 ${-days} 天` }),
  today: () => ({ tone: "warn", text: "今天跟进" }),
  soon: (days) => ({ tone: "info", text: `${days} 天后跟进` }),
  done: () => ({ tone: "ok", text: "已跟进" }),
  none: (days) => ({ text: `${days} 天后跟进` }),
};

/** When the quote is to be followed up, in words; for quotes with a planned day. */
export const followUpTag = (quote: Quote, today: DateText): FollowUpTag =>
  FOLLOW_UP_TAGS[followUpState(quote, today)](daysUntil(today, quote.nextFollowUpAt) ?? 0);
