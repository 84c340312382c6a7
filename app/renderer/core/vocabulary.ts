// The fixed words of the ledger: stored records carry the keys, pages show the labels.
// This module imports nothing, so that every other one may use it.

/** The label of a key, which a newer program or the service may have made up. */
export const labelOf = (labels: Readonly<Record<string, string>>, key: unknown, other = String(key)): string =>
  (Object.hasOwn(labels, String(key)) && labels[String(key)]) || other;

export const PAY_STATUS_LABELS = { unpaid: "未结清", partial: "部分结清", paid: "已结清" } as const;
export type PayStatus = keyof typeof PAY_STATUS_LABELS;

export const AUDIT_STATUS_LABELS = { pending: "待审核", approved: "已审核" } as const;
export type AuditStatus = keyof typeof AUDIT_STATUS_LABELS;

/** The customer of an order that names none. */
export const WALK_IN = "散客";

/** Begins the operator's id on old orders of somebody who had no account when they came in. */
export const FORMER_OPERATOR = "legacy:";

/** Marks the money that an old order from another program had received before. */
export const IMPORT_PAYMENT_NOTE = "旧账导入";

/** What the part of an order that stays open is. */
export const DIFF_KIND_LABELS = { deposit: "定金", advance: "押金", credit: "赊账" } as const;
export type DiffKind = "" | keyof typeof DIFF_KIND_LABELS;

export const DIFF_KIND_OPTIONS: readonly { value: DiffKind; label: string }[] = [
  { value: "", label: "不指定" },
  { value: "deposit", label: DIFF_KIND_LABELS.deposit },
  { value: "advance", label: DIFF_KIND_LABELS.advance },
  { value: "credit", label: DIFF_KIND_LABELS.credit },
];

export const PREPAY_KIND_LABELS = { recharge: "充值", refund: "退款" } as const;
export type PrepayKind = keyof typeof PREPAY_KIND_LABELS;

export const INVOICE_STATUS_LABELS = { none: "不需开票", pending: "待开票", issued: "已开票" } as const;
export type InvoiceStatus = keyof typeof INVOICE_STATUS_LABELS;

export const CUSTOMER_LEVEL_LABELS = { normal: "普通客户", vip: "VIP 客户", trade: "同行客户" } as const;
export type CustomerLevel = keyof typeof CUSTOMER_LEVEL_LABELS;
export const CUSTOMER_LEVELS: readonly CustomerLevel[] = ["normal", "vip", "trade"];

export const QUOTE_STATUS_LABELS = {
  draft: "草稿",
  sent: "已报价",
  accepted: "客户已确认",
  rejected: "未成交",
} as const;
export type QuoteStatus = keyof typeof QUOTE_STATUS_LABELS;

/** How the commission on a product is worked out. */
export const PERFORMANCE_LABELS = { none: "不计绩效", fixed: "按数量", rate: "按金额比例" } as const;

export const AUDIT_ACTION_LABELS = { create: "新增", update: "修改", delete: "删除" } as const;
export type AuditAction = keyof typeof AUDIT_ACTION_LABELS;

export const AUDIT_ENTITY_LABELS = {
  order: "账目单据",
  purchase: "进货单",
  expense: "日常支出",
  income: "其他收入",
  quote: "报价单",
  product: "货品",
  supplier: "供货商",
  customer: "客户档案",
  account: "资金账户",
  prepay: "客户预存",
  user: "员工账号",
  system: "系统数据",
} as const;
export type AuditEntity = keyof typeof AUDIT_ENTITY_LABELS;

export const IMPORT_KIND_LABELS = {
  customers: "客户档案",
  products: "货品档案",
  suppliers: "供货商档案",
  orders: "历史单据",
  openingReceivable: "期初应收",
  openingPrepay: "期初预存",
  accountBalance: "账户余额",
} as const;
export type ImportKind = keyof typeof IMPORT_KIND_LABELS;

export const ACCOUNT_KINDS = {
  cash: "现金",
  wechat: "微信",
  alipay: "支付宝",
  bank: "银行账户",
  other: "其他",
} as const;
export type AccountKind = keyof typeof ACCOUNT_KINDS;

/** The pay method of what is paid later: no money comes in by it. */
export const ON_ACCOUNT = "月结挂账";
export const PAY_METHODS = ["现金", "微信", "支付宝", "银行转账", "POS刷卡", ON_ACCOUNT, "无"] as const;

export const UNITS = ["个", "张", "份", "本", "套", "米", "平方米", "块", "盒", "面", "条", "批"] as const;

export const PRODUCT_CATEGORIES = [
  "黑白打印",
  "彩色打印",
  "工程图纸",
  "写真喷绘",
  "文本装订",
  "扫描",
  "叠图",
  "广告制作",
] as const;

export const PURCHASE_CATEGORIES = ["纸张耗材", "墨水耗材", "设备配件", "外协加工", "办公用品", "其他"] as const;

export const EXPENSE_CATEGORIES = [
  "房租",
  "水电费",
  "宽带话费",
  "设备维修",
  "员工工资",
  "办公耗材",
  "运费快递",
  "业务招待",
  "税费",
  "其他",
] as const;

export const INCOME_CATEGORIES = ["废纸回收", "废料出售", "其他"] as const;

/** The first is the default. */
export const INVOICE_TYPES = ["增值税普通发票", "增值税专用发票", "电子普通发票", "收据"] as const;

/** A new quote starts with one line of the first group. */
export const QUOTE_GROUPS = ["常用", "设计制版", "印刷输出", "装订工艺", "物料制作", "其他"] as const;

/** The account that every cash-flow entry without one belongs to. */
export const UNASSIGNED_ACCOUNT_ID = "acc_unassigned";

/** Money at or below this counts as zero; a limit is exceeded only by more than this. */
export const MONEY_EPSILON = 0.009;

export const USER_ROLES = ["owner", "staff"] as const;
export type UserRole = (typeof USER_ROLES)[number];

/** Everything a user may be allowed to see or do, in the order in which every list shows it. */
export const CAP_KEYS = [
  "viewRevenue",
  "viewCost",
  "viewProfit",
  "viewPerformance",
  "viewReports",
  "viewPurchases",
  "viewExpenses",
  "viewIncomes",
  "viewAccounts",
  "viewInvoices",
  "viewAudit",
  "viewCustomers",
  "manageCustomers",
  "viewReceivables",
  "manageProducts",
  "managePrepay",
  "manageUsers",
  "manageSettings",
  "manageBidDocs",
  "deleteRecords",
] as const;
export type CapKey = (typeof CAP_KEYS)[number];
