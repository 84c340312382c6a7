/** Every page by its key, with the title that menus, headings and messages use. */
export const PAGE_TITLES = {
  dashboard: "营业概览",
  new: "记账开单",
  orders: "账目单据",
  quotes: "客户报价",
  bidPackages: "三方报价",
  bidSubjects: "投标主体库",
  customers: "客户档案",
  receivables: "应收账款",
  statement: "客户对账单",
  quoteEdit: "报价单编辑",
  quotePreview: "报价单预览",
  products: "货品管理",
  suppliers: "供货商管理",
  purchases: "进货录入",
  expenses: "日常支出",
  incomes: "其他收入",
  accounts: "资金账户",
  invoices: "开票台账",
  audit: "操作日志",
  reports: "统计报表",
  approvals: "审批复核",
  users: "员工账号",
  settings: "系统设置",
  import: "数据迁移",
  receipt: "单据预览",
} as const;
export type PageKey = keyof typeof PAGE_TITLES;

/** The kinds of drafts, each with the page whose form takes it. */
export const DRAFT_FORM_PAGES = {
  order: "new",
  quote: "quoteEdit",
  expense: "expenses",
  customer: "customers",
  product: "products",
} as const satisfies Record<string, PageKey>;
export type DraftKind = keyof typeof DRAFT_FORM_PAGES;

export const isDraftKind = (value: unknown): value is DraftKind =>
  typeof value === "string" && Object.hasOwn(DRAFT_FORM_PAGES, value);
