import { asText } from "../../core/basics/values";
import type { PageKey } from "../../core/pageTitles";

// What an action may name. Everything else is refused, so that no text from outside reaches a page.

/** The pages that an action can open, with the words that users say for them. */
export const PAGE_WORDS = {
  dashboard: ["营业概览", "概览", "首页"],
  new: ["记账开单", "开单", "新单"],
  orders: ["账目单据", "单据", "账目"],
  receivables: ["应收账款", "应收"],
  customers: ["客户档案"],
  quotes: ["客户报价", "报价"],
  accounts: ["资金账户", "资金"],
  expenses: ["日常支出", "支出"],
  incomes: ["其他收入", "收入"],
  invoices: ["开票台账"],
  products: ["货品管理", "货品"],
  suppliers: ["供货商管理", "供货商"],
  purchases: ["进货录入", "进货"],
  reports: ["统计报表", "报表"],
  users: ["员工账号", "员工"],
  settings: ["系统设置", "设置"],
} as const satisfies Partial<Record<PageKey, readonly string[]>>;

export type NavigablePage = keyof typeof PAGE_WORDS;

export const NAVIGABLE_PAGES = Object.keys(PAGE_WORDS) as readonly NavigablePage[];

export const isNavigablePage = (value: unknown): value is NavigablePage =>
  typeof value === "string" && Object.hasOwn(PAGE_WORDS, value);

export function toNavigablePage(value: unknown): NavigablePage | null {
  const page = asText(value).trim();
  return isNavigablePage(page) ? page : null;
}

/** The longest of the words that the text holds, the first of the longest ones; 0 when it holds none. */
const longestWord = (text: string, words: readonly string[]) =>
  Math.max(0, ...words.map((word) => (text.includes(word) ? word.length : 0)));

/** The best of the entries, the first of equal ones; nothing where none scores above 0. */
function findBest<Entry>(entries: readonly Entry[], score: (entry: Entry) => number): Entry | null {
  let [best, highest]: [Entry | null, number] = [null, 0];
  for (const entry of entries) {
    const reached = score(entry);
    if (reached > highest) [best, highest] = [entry, reached];
  }
  return best;
}

/** The page that a text without blanks names. */
export const findPageByKeyword = (text: string): NavigablePage | null =>
  findBest(NAVIGABLE_PAGES, (page) => longestWord(text, PAGE_WORDS[page]));

/** A place on a page that can be pointed at; its id is the element's `data-ai-anchor`. */
export interface UiAnchor {
  id: string;
  label: string;
  words: readonly string[];
  page: NavigablePage;
}

const anchor = (id: string, page: NavigablePage, label: string, ...words: string[]): UiAnchor => ({
  id,
  label,
  words,
  page,
});

export const UI_ANCHORS: readonly UiAnchor[] = [
  anchor("settle-received", "new", "已结金额", "已结金额", "实收金额", "已收金额", "已结"),
  anchor("invoice-toggle", "new", "是否开票", "是否开票", "开票开关", "需要开票"),
  anchor("wipe-row", "new", "抹零金额", "抹零金额", "抹零"),
  anchor("receivable-block", "new", "应收金额", "应收金额"),
  anchor("settle-card", "new", "结算模块", "结算模块", "结算区", "结算"),
  anchor("orders-search", "orders", "单据搜索框", "单据搜索", "搜索框", "搜索"),
  anchor("orders-status", "orders", "单据状态筛选", "状态筛选", "单据状态"),
  anchor("receivables-search", "receivables", "应收搜索框", "客户搜索", "搜索框", "搜索"),
  anchor("invoices-search", "invoices", "开票搜索框", "开票搜索", "搜索框", "搜索"),
  anchor("customers-search", "customers", "客户搜索框", "客户搜索", "搜索框", "搜索"),
  anchor("products-search", "products", "货品搜索框", "货品搜索", "搜索框", "搜索"),
  anchor("expenses-search", "expenses", "支出搜索框", "支出搜索", "搜索框", "搜索"),
  anchor("invoices-status", "invoices", "开票状态筛选", "开票状态", "状态筛选"),
  anchor("reports-export", "reports", "导出按钮", "导出按钮", "导出"),
];

export const findAnchor = (id: string): UiAnchor | null => UI_ANCHORS.find((known) => known.id === id) ?? null;

/** The place that a text without blanks names; one on the given page is meant before all others. */
export const findAnchorByKeyword = (text: string, page?: PageKey | null): UiAnchor | null =>
  (page && findBest(UI_ANCHORS, (each) => (each.page === page ? longestWord(text, each.words) : 0))) ||
  findBest(UI_ANCHORS, ({ words }) => longestWord(text, words));

type PageTargets = Partial<Record<PageKey, readonly string[]>>;

/** The tabs that an action can choose. */
export const PAGE_TABS: PageTargets = { orders: ["all", "pending", "unpaid", "paid", "partial"] };

/** The blocks that an action can scroll to. */
export const BLOCK_TARGETS: PageTargets = {
  new: ["settle-card"],
  orders: ["orders-status"],
  customers: ["customers-search"],
  products: ["products-search"],
  expenses: ["expenses-search"],
};

/** The fields that an action can focus; each id is the field's `data-ai-field`. */
export const FIELD_TARGETS: PageTargets = {
  new: ["new-taskName", "new-receivedAmount", "new-remark"],
  orders: ["orders-search"],
  customers: ["customers-name", "customers-phone"],
  products: ["products-name", "products-price"],
  expenses: ["expenses-amount", "expenses-payee"],
};
