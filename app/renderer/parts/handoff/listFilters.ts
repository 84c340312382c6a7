/*
 * Cuts filter arguments of unknown shape down to what one list page can use. The page name picks a
 * rule, and the rule decides which fields are read at all. Search and category must also stand in
 * the user's question, a status must be in the page's word map, and a period needs two ordered
 * dates. What passes becomes a `ListFilters`, or null when nothing does. The pickers at the end
 * then take from such an object the keys that one page applies.
 */
import type { ListFilters } from "../../cloud/ai/assistantActions";
import { asText, isPlainObject } from "../../core/basics/values";
import type { PageKey } from "../../core/pageTitles";

// What the assistant may filter a list by, and what each list page takes of it.

type StatusWords = ReadonlyMap<string, string>;

/** Every word for a status, the status itself included. */
const statusWords = (words: Record<string, readonly string[]>): StatusWords =>
  new Map(Object.entries(words).flatMap(([status, synonyms]) => [status, ...synonyms].map((word) => [word, status])));

/**
 * Both 挂账 and "unpaid" itself lead to "unpaid". Within one map a word may stand under one status
 * only: listed twice, the later entry would win.
 */
export const ORDER_STATUS_WORDS = statusWords({
  unpaid: ["未结", "未结清", "欠款", "挂账"],
  paid: ["已结", "已结清"],
  pending: ["待审", "待审核"],
  partial: ["部分结清"],
});

export const INVOICE_STATUS_WORDS = statusWords({
  pending: ["待开票"],
  issued: ["已开票"],
  none: ["不需开票", "不用开票"],
});

export const QUOTE_STATUS_WORDS = statusWords({
  draft: ["草稿"],
  sent: ["已报价"],
  accepted: ["已确认", "客户已确认"],
  rejected: ["未成交"],
  follow: ["待跟进"],
});

/**
 * 待审 is unknown here though orders know it, so for purchases that status is dropped.
 */
export const PURCHASE_STATUS_WORDS = statusWords({ unpaid: ["未结", "未结清"], paid: ["已结", "已结清"] });

type FilterRule = { search?: true; category?: true; status?: StatusWords; period?: true };

/**
 * `satisfies` checks the keys against `PageKey` but keeps them literal, so `FilterPage` is exactly
 * the pages listed here.
 */
const FILTER_RULES = {
  orders: { search: true, status: ORDER_STATUS_WORDS, period: true },
  receivables: { search: true },
  invoices: { status: INVOICE_STATUS_WORDS },
  customers: { search: true },
  products: { search: true, category: true },
  expenses: { search: true, category: true, period: true },
  quotes: { search: true, status: QUOTE_STATUS_WORDS },
  purchases: { search: true, status: PURCHASE_STATUS_WORDS, period: true },
} as const satisfies Partial<Record<PageKey, FilterRule>>;

export type FilterPage = keyof typeof FILTER_RULES;

export const FILTER_PAGES = Object.keys(FILTER_RULES) as readonly FilterPage[];

/**
 * `hasOwn` refuses inherited names: "toString" is no page, though `in` would find it.
 */
export const isFilterPage = (value: unknown): value is FilterPage =>
  typeof value === "string" && Object.hasOwn(FILTER_RULES, value);

/** Words of a question that name no customer, product or category. */
export const FILTER_STOP_WORDS: ReadonlySet<string> = new Set([
  ...["未结", "未结清", "已结", "已结清", "待审", "待审核", "部分结清", "欠款", "挂账"],
  ...["本月", "这个月", "上月", "上个月", "今天", "今日", "本周", "这周", "近7天", "近七天", "最近7天"],
  ...["全部", "所有", "客户", "单位", "单据", "单子", "账目", "列表", "页面"],
  ...["这些", "那些", "这个", "那个", "这家", "那家", "该客户", "该单位"],
]);

/**
 * Quotes and spaces do not count in the comparison: 「晨光 广告」 in a question backs 晨光广告. Upper and
 * lower case still differ.
 */
const fold = (text: string) => text.replace(/[\s「」『』“”"'’‘]/g, "");

/** The text when the user's own question holds it: nobody else may choose what is searched for. */
function textOfQuestion(value: unknown, maxLength: number, question: string): string {
  // Cut before the comparison, so only the part that is kept has to stand in the question.
  const text = asText(value).trim().slice(0, maxLength);
  const folded = fold(text);
  // The check for an empty `folded` is needed because every string includes "": a text of two
  // quote marks is long enough but folds to nothing.
  const isAsked = text.length >= 2 && folded !== "" && fold(question).includes(folded);
  return isAsked && !FILTER_STOP_WORDS.has(text) ? text : "";
}

const isDateText = (value: string) => /^\d{4}-\d{2}-\d{2}$/.test(value);

/** The filters that the page knows and the question backs; null when none is left. */
export function sanitizeFilterArgs(filters: unknown, page: unknown, question: string): ListFilters | null {
  if (!isFilterPage(page) || !isPlainObject(filters)) return null;
  // The wider type lets every optional field be read; the literal type of a page such as
  // receivables has no `status`.
  const rule: FilterRule = FILTER_RULES[page];
  const search = rule.search && textOfQuestion(filters.search, 30, question);
  const category = rule.category && textOfQuestion(filters.category, 20, question);
  const status = rule.status?.get(asText(filters.status).trim());
  const [from, to] = [asText(filters.from).trim(), asText(filters.to).trim()];
  // With year, month and day at fixed widths, comparing the strings compares the dates. One
  // missing end drops the whole period.
  const hasPeriod = rule.period && isDateText(from) && isDateText(to) && from <= to;
  // Spreading false, undefined or "" adds no key, so the count of keys below tells whether
  // anything was kept.
  const kept: ListFilters = {
    ...(search && { search }),
    ...(category && { category }),
    ...(status && { status }),
    ...(hasPeriod && { from, to }),
  };
  return Object.keys(kept).length > 0 ? kept : null;
}

type TextFilter = "category" | "status" | "from" | "to";

/** An empty search clears the search of the page; any other empty filter changes nothing. */
const picker =
  <Key extends TextFilter = never>(...keys: Key[]) =>
  (filters: ListFilters): Pick<ListFilters, Key | "search"> => {
    // With search "" and status "" the result is { search: "" }: the empty status must not reach
    // the page as a change.
    const filled = keys.filter((key) => filters[key]).map((key) => [key, filters[key]]);
    return { ...(filters.search !== undefined && { search: filters.search }), ...Object.fromEntries(filled) };
  };

export const pickProductFilters = picker("category");
export const pickExpenseFilters = picker("category", "from", "to");
/**
 * Without keys `Key` is never, so only the search is passed on.
 */
export const pickCustomerFilters = picker();
export const pickQuoteFilters = picker("status");
export const pickPurchaseFilters = picker("status", "from", "to");
