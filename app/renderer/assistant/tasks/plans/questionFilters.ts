/*
 * Reads from a question which customer, status and period a list should be narrowed to, and puts
 * such filters back into words for step labels. `filtersOfQuestion` decides by page what is looked
 * for: a status for invoices, a customer for receivables, and both with a period for orders. The
 * readers answer with an empty string or null when they find nothing, and those values are dropped
 * before the filters are handed on. The patterns expect a text whose blanks have been taken out.
 */
import type { ListFilters } from "../../../cloud/ai/assistantActions";
import { addDays, mondayOf, monthStart, todayDate } from "../../../core/basics/dates";
import type { PageKey } from "../../../core/pageTitles";
import { FILTER_STOP_WORDS } from "../../../parts/handoff/listFilters";
import { invoiceStatusFromText, orderStatusFromText } from "./planWords";

// What a question without its blanks wants a list filtered by.

const NAME = "[「『“”‘’\"']?(?<name>.{1,20}?)[」』“”‘’\"']?";
const VERB = "(?:筛选|只看|查看|列出|看看|找出)(?:一下)?";
/**
 * The 的 is required: it ends the lazy name before it. A status after it belongs here, so
 * 「学府路小学」的未结单据 leaves only the school as the name.
 */
const RECORDS = "的(?:未结|已结|全部)?(?:单据|应收|欠款)";

/**
 * Tried in this order. Without 的单据 or the like to end the name, the second needs 客户 or 单位 before
 * it and the end of the text after it; the third does without a verb.
 */
const NAME_PATTERNS = [
  new RegExp(`${VERB}(?:客户|单位)?${NAME}${RECORDS}`),
  new RegExp(`${VERB}(?:客户|单位)${NAME}$`),
  new RegExp(`(?:客户|单位)${NAME}${RECORDS}`),
];

/** Longer words first: of 未结清 nothing may be left. */
const NO_NAME = [...FILTER_STOP_WORDS, "的"].sort((a, b) => b.length - a.length).join("|");
/**
 * The global flag lets one replace strip both ends; without it only the first match would go.
 */
const AROUND_NAME = new RegExp(`^(?:${NO_NAME})+|(?:${NO_NAME})+$`, "g");

/** 应收账款里客户 names the place before the name. */
const PLACE_BEFORE = /^.{2,8}?(?:里面?|中)的?(?:客户|单位)/;

/** The customer whose records are asked for. Periods, statuses and words like 所有 beside the name are no part of it. */
export function extractCustomerSearch(text: string): string {
  for (const pattern of NAME_PATTERNS) {
    // The place goes first, because 客户 in front of the name would otherwise hide it from the
    // trimming at the start.
    const name = text.match(pattern)?.groups?.name?.replace(PLACE_BEFORE, "").replace(AROUND_NAME, "").trim();
    // A catch such as 本月未结 is trimmed to nothing; that does not end the search, and the next
    // pattern gets its turn.
    if (name) return name;
  }
  return "";
}

type Period = Required<Pick<ListFilters, "from" | "to">>;

/**
 * The first matching row wins. Ranges end today, except last month: from 2025-03-09 the month
 * starts on 03-01, a day earlier is 02-28, and the start of that month is 02-01.
 */
const PERIODS: readonly (readonly [RegExp, (today: string) => Period])[] = [
  [/今天|今日/, (today) => ({ from: today, to: today })],
  [/本周|这周/, (today) => ({ from: mondayOf(today), to: today })],
  [/近7天|近七天/, (today) => ({ from: addDays(today, -6), to: today })],
  [
    /上月|上个月/,
    (today) => ({ from: monthStart(addDays(monthStart(today), -1)), to: addDays(monthStart(today), -1) }),
  ],
  [/本月|这个月/, (today) => ({ from: monthStart(today), to: today })],
];

export const periodRangeFromText = (text: string): Period | null =>
  PERIODS.find(([pattern]) => pattern.test(text))?.[1](todayDate()) ?? null;

/** Null when the question names nothing that the page could be filtered by. */
export function filtersOfQuestion(text: string, page: PageKey): ListFilters | null {
  const filters: ListFilters = {};
  if (page === "invoices") filters.status = invoiceStatusFromText(text);
  if (page === "orders" || page === "receivables") filters.search = extractCustomerSearch(text);
  // Without a period the spread-out null adds nothing, so both dates stay absent.
  if (page === "orders") Object.assign(filters, { status: orderStatusFromText(text) }, periodRangeFromText(text));
  // Null instead of an empty object lets the local plan fall back to simply opening the page.
  const given = Object.entries(filters).filter(([, value]) => value);
  return given.length > 0 ? Object.fromEntries(given) : null;
}

const PAID = { unpaid: "未结", paid: "已结" };
const ORDER_STATUS_TEXTS: StatusTexts = { unpaid: "未结清", paid: "已结清", pending: "待审核", partial: "部分结清" };

type StatusTexts = Readonly<Record<string, string>>;

const STATUS_TEXTS: { readonly [Page in PageKey]?: StatusTexts } = {
  invoices: { pending: "待开票", issued: "已开票", none: "不需开票" },
  quotes: { draft: "草稿", sent: "已报价", accepted: "已确认", rejected: "未成交", follow: "待跟进" },
  purchases: PAID,
};

const SEARCHED_BY_WORD: readonly PageKey[] = ["products", "expenses", "quotes", "purchases"];

/** The filters in words, "全部" for none. */
export function describeFilters({ search, category, status, from, to }: ListFilters, page: PageKey): string {
  // Pages without a table of their own use the order words. A status that the chosen table lacks
  // gives undefined and is left out of the text.
  const statusText = status && (STATUS_TEXTS[page] ?? ORDER_STATUS_TEXTS)[status];
  const parts = [
    search && `${SEARCHED_BY_WORD.includes(page) ? "关键词" : "客户"}「${search}」`,
    category && `分类「${category}」`,
    statusText,
    from && to && (from === to ? from : `${from} ~ ${to}`),
  ];
  return parts.filter(Boolean).join(" · ") || "全部";
}
