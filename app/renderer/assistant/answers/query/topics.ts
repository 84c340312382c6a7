import type { QueryCondition, QueryEntity } from "../querySpec";
import type { Name } from "./questionPieces";
import type { Asked, ByWord } from "./questionWords.data";

// What a question can be about. A topic tells which records answer it, and whatever is asked of them (who, what, when, how
// much, the most, the last) is asked in the same words of every topic: see `shape.ts`.

/** A condition and how the title tells of it. */
export interface Given {
  cond: QueryCondition;
  label: string;
}

const given = (field: string, op: QueryCondition["op"], value: unknown, label: string): Given => ({
  cond: { field, op, ...(value !== undefined && { value }) },
  label,
});

const IN = given("direction", "eq", "in", "收入");
const OUT = given("direction", "eq", "out", "支出");
const WALK_IN = given("customerId", "empty", undefined, "散户（未挂客户档案）");
export const FILED = given("customerId", "notempty", undefined, "已挂客户档案");
/** Money that is given back to a customer is not spent. */
const SPENT = [OUT, given("source", "in", ["expense", "purchase"], "不含退款")];
const UNPAID = given("unpaidAmount", "gte", 0.01, "未付");
const UNUSED = given("active", "eq", false, "已停用");
const kindsOfAccount = (field: string) => ({
  cash: given(field, "eq", "cash", "现金"),
  wechat: given(field, "eq", "wechat", "微信"),
  alipay: given(field, "eq", "alipay", "支付宝"),
  bank: given(field, "eq", "bank", "银行账户"),
});

/** What a word says of the records of one kind. */
export const STATES: Readonly<Partial<Record<QueryEntity, ByWord<Given | readonly Given[]>>>> = {
  order: {
    owed: given("status", "in", ["unpaid", "partial"], "未结清"),
    nothing: given("netReceivedAmount", "lte", 0, "一分没付"),
    settled: given("status", "in", ["paid"], "已结清"),
    partial: given("status", "eq", "partial", "部分结清"),
    waiting: given("auditStatus", "eq", "pending", "待审核"),
    approved: given("auditStatus", "eq", "approved", "已审核"),
    toInvoice: given("invoiceStatus", "eq", "pending", "待开票"),
    invoiced: given("invoiceStatus", "eq", "issued", "已开票"),
    walkIn: WALK_IN,
    filed: FILED,
    great: FILED,
    vip: given("customerLevel", "eq", "vip", "VIP"),
    trade: given("customerLevel", "eq", "trade", "同行"),
    refund: given("refundAmount", "gte", 0.01, "有退款"),
    overpaid: given("overpaidAmount", "gte", 0.01, "有多收"),
    commission: given("performance", "gte", 0.01, "有绩效"),
    writtenOff: given("writeOffAmount", "gte", 0.01, "有核销"),
    cash: given("payMethod", "contains", "现金", "现金"),
    wechat: given("payMethod", "contains", "微信", "微信"),
    alipay: given("payMethod", "contains", "支付宝", "支付宝"),
    bank: given("payMethod", "contains", "转账", "转账"),
  },
  item: { walkIn: WALK_IN, filed: FILED, great: FILED },
  ledger: {
    income: given("source", "eq", "income", "其他收入"),
    waste: given("source", "eq", "income", "其他收入"),
    restocked: given("source", "eq", "purchase", "进货付款"),
    expenses: OUT,
    spent: SPENT,
    paid: OUT,
    received: IN,
    forOrders: [IN, given("source", "eq", "order", "单据收款")],
    ...kindsOfAccount("accountKind"),
  },
  account: { ...kindsOfAccount("kind"), unused: UNUSED },
  product: { unused: UNUSED, inUse: given("active", "eq", true, "启用") },
  quote: {
    rejected: given("status", "eq", "rejected", "未成交"),
    accepted: given("status", "eq", "accepted", "客户已确认"),
    drafted: given("status", "eq", "draft", "草稿"),
    sent: given("status", "eq", "sent", "已报价"),
    follow: given("nextFollowUpAt", "notempty", undefined, "待跟进"),
  },
  expense: { owed: given("settled", "eq", false, "未付款"), settled: given("settled", "eq", true, "已付款") },
  purchase: {
    owed: UNPAID,
    weOwe: UNPAID,
    payable: UNPAID,
    overpaid: given("overpaidAmount", "gte", 0.01, "多付待退"),
  },
  customer: {
    vip: given("level", "eq", "vip", "VIP"),
    trade: given("level", "eq", "trade", "同行"),
    normal: given("level", "eq", "normal", "普通"),
    discount: given("discountRate", "lte", 99, "有折扣"),
    credit: given("creditLimit", "gte", 0.01, "有信用额度"),
    creditDays: given("creditDays", "gte", 1, "有账期"),
    unused: UNUSED,
  },
};

/** What a word says first of the records. */
export const stateOf = (entity: QueryEntity, word: Asked): Given | undefined =>
  [STATES[entity]?.[word] ?? []].flat()[0];

/** Which column a word speaks of, to be added up, ordered by or limited. */
export const MEASURES: Readonly<Partial<Record<QueryEntity, ByWord<string>>>> = {
  order: {
    refund: "refundAmount",
    overpaid: "overpaidAmount",
    commission: "performance",
    writtenOff: "writeOffAmount",
    owed: "unpaidAmount",
    toInvoice: "totalAmount",
    invoiced: "invoiceAmount",
  },
  purchase: {
    owed: "unpaidAmount",
    weOwe: "unpaidAmount",
    payable: "unpaidAmount",
    paid: "paidAmount",
    overpaid: "overpaidAmount",
  },
  product: { stock: "stock", left: "stock", enough: "stock", cost: "cost" },
  customer: { credit: "creditLimit", discount: "discountRate", creditDays: "creditDays" },
};

export const ROLE_FIELDS: Readonly<Record<QueryEntity, Partial<Record<Name["kind"], string>>>> = {
  order: { customer: "customerName", colleague: "operatorName" },
  item: { customer: "customerName", colleague: "operatorName" },
  customer: { customer: "name" },
  account: { account: "name" },
  ledger: {
    ...{ account: "accountName", customer: "counterparty", supplier: "counterparty", payee: "counterparty" },
    ...{ colleague: "operatorName", category: "category" },
  },
  purchase: { supplier: "supplierName", colleague: "operatorName" },
  supply: { supplier: "supplierName", colleague: "operatorName" },
  expense: { supplier: "payee", payee: "payee", colleague: "payee", category: "category" },
  income: { payee: "payer", colleague: "operatorName" },
  quote: { customer: "customerName", colleague: "operatorName" },
  product: {},
};

/** What records can be put in groups by. */
export type Dimension = "who" | "what" | "kinds" | "staff" | "when" | "month" | "purse";

/** The column of each; an empty one where every record stands for itself: 哪些客户, 哪个账户. */
export const DIMENSIONS: Readonly<Record<QueryEntity, Partial<Record<Dimension, string>>>> = {
  order: { who: "customerName", what: "goods", staff: "operatorName", when: "businessDate", month: "month" },
  item: {
    ...{ who: "customerName", what: "name", kinds: "category", staff: "operatorName" },
    ...{ when: "businessDate", month: "month" },
  },
  customer: { who: "", what: "" },
  account: { purse: "", what: "" },
  ledger: {
    ...{ who: "counterparty", what: "category", kinds: "category", staff: "operatorName" },
    ...{ when: "date", month: "month", purse: "accountName" },
  },
  purchase: { who: "supplierName", what: "goods", staff: "operatorName", when: "date", month: "month" },
  supply: { who: "supplierName", what: "name", staff: "operatorName", when: "date", month: "month" },
  expense: { who: "payee", what: "remark", kinds: "category", staff: "payee", when: "date", month: "month" },
  income: { who: "payer", what: "category", kinds: "category", when: "date", month: "month" },
  quote: { who: "customerName", what: "goods", staff: "operatorName", when: "date" },
  product: { what: "", kinds: "category" },
};

/** The records that a question is about. */
export interface Topic {
  entity: QueryEntity;
  /** What is added up, the figure that puts records in order last; without it the amount, where a sum is asked for. */
  sum?: readonly string[];
  given?: readonly Given[];
  /** What is put in order where the question does not say it: 欠款排行 is one of customers. */
  by?: Dimension;
  /** Beside the usual columns; the first puts them in order where the question does not. */
  show?: readonly string[];
  /** What came in and what went out are asked for together. */
  isBothWays?: true;
  /** They are never told one by one. */
  isGrouped?: true;
  /** The title's last words, and those where there is a line for each customer. */
  after?: string;
  grouped?: string;
  /** Which column holds the number that is asked for. */
  field?: string;
  /** The days that are named are those of this column. */
  day?: string;
  /** It looks for a word that nobody knows: 何姐电话. */
  needsWord?: true;
  /** Its words may mean something else: when it finds nothing, that is no answer. */
  isGuess?: true;
  /** One record, told in full: whatever is asked about it stands there. */
  isTicket?: true;
}

const SALES = "sold|made|bought|ordered|came|turnover|results";
const MONEY = "paid paidUs received spent net";
const PURSES = "cash|wechat|alipay|bank|account";
const INVOICED_WITH = `owed orders ordered bought customers came left ${MONEY}`;
const FIRST = "most|least|ranking|first";
const SOLD_GOODS: Topic = { entity: "item", sum: ["qty", "amount"], by: "what", isGrouped: true };
const WAGES = given("category", "eq", "员工工资", "员工工资");

/** All that people ask about a single paper. */
const TICKET =
  "orders last count sorts price discount invoiced toInvoice deliver owed expires accepted rejected sent settled partial " +
  `products customers cash wechat alipay bank ${SALES} ${MONEY}`;

/**
 * What must be asked about (of words with a stroke between them one), what says the same once more, and the records that
 * answer it. The first that fits counts.
 */
export const TOPICS: readonly (readonly [says: string, also: string, topic: Topic])[] = [
  // 台历卖了多少本，收入多少元 asks for no price.
  ["goods sold count yuan|received !left !customer", "sold received price", SOLD_GOODS],
  // The price list
  ["goods price|yuan !period !last !customer", "made sold count", { entity: "product", sum: ["price"], isGuess: true }],
  ["goods stock|left|enough", "each", { entity: "product", sum: ["stock"], after: "库存" }],
  ["goods sorts !period", "", { entity: "product", isGuess: true }],
  ["stock|products !period", "stock left price cost products", { entity: "product" }],

  // What the shop buys
  ["supply|goods owed|weOwe !customer", `restocked products ${MONEY}`, { entity: "purchase" }],
  [
    "supply|restocked|cost goods|what !owed",
    `restocked cost price products compared better dearer came bought suppliers ${MONEY}`,
    { entity: "supply", sum: ["qty", "amount"], by: "what", isGuess: true },
  ],

  // Papers
  ["quotes", `${MONEY} price made ordered came bought customers`, { entity: "quote" }],
  [
    "deliver period",
    "orders products made customers came who",
    { entity: "order", day: "deliveryAt", after: "要交的", show: ["handover"] },
  ],
  ["invoiced period !toInvoice", INVOICED_WITH, { entity: "order", day: "invoiceDate", after: "按开票日期" }],
  ["toInvoice|invoiced", INVOICED_WITH, { entity: "order" }],
  // 昨天现金付的那单做的什么, 今天有哪些单是微信付的
  [
    "cash|wechat|alipay|bank orders|made|sold orders|what period !received !spent !owed !refund !much !yuan",
    "orders customers made sold paid",
    { entity: "order", by: "who" },
  ],
  ["commission", `${MONEY} bought left`, { ...{ entity: "order", sum: ["performance"], by: "staff" }, after: "绩效" }],
  // 今天收的现金和退的现金
  [
    "received refund !customer !orders !supplier",
    `each ${PURSES.replaceAll("|", " ")} ${MONEY}`,
    {
      ...{ entity: "ledger", sum: ["amount"], isBothWays: true },
      given: [given("source", "in", ["order", "prepay"], "客户付的和退的")],
    },
  ],
  // Prepaid money is given back, too, and stands on no order.
  [
    `refund customer|times|${PURSES} !orders !goods`,
    `${MONEY} left`,
    { entity: "ledger", sum: ["amount"], given: [OUT, given("category", "contains", ["退款", "冲正"], "退款")] },
  ],
  [
    "overpaid supplier|suppliers|restocked",
    `suppliers products ${MONEY}`,
    { entity: "purchase", sum: ["overpaidAmount"], by: "who" },
  ],
  ["refund|overpaid|writtenOff", `orders customers ${MONEY}`, { entity: "order" }],

  // What is owed
  [
    "owed|weOwe|payable supplier|suppliers|restocked",
    `restocked suppliers products bought came ${MONEY}`,
    { entity: "purchase", sum: ["unpaidAmount"], given: [UNPAID], by: "who" },
  ],
  ["payable", "", { entity: "purchase", sum: ["unpaidAmount"], given: [UNPAID], by: "who" }],
  ["category owed", `expenses staff ${MONEY}`, { entity: "expense" }],
  // Whoever may not know what is owed in all may list the orders.
  ["owed orders !much !yuan !who !whichOne", `customers owesUs products ${SALES} ${MONEY}`, { entity: "order" }],
  [
    "owed",
    `orders customers owesUs products ${SALES} ${MONEY}`,
    { entity: "order", sum: ["unpaidAmount"], by: "who", grouped: "仍未结清 · 按客户单位" },
  ],

  // What was earned
  [
    "profit|cost period|goods|customer|colleague|what|products|whichOne|who",
    "products left sold made bought customers",
    { entity: "item", sum: ["amount", "costAmount", "profitAmount"], by: "kinds", isGrouped: true },
  ],

  // Money in and out
  [
    "restocked|supplier|suppliers",
    `suppliers products bought came ${MONEY} ${SALES} orders`,
    { entity: "purchase", by: "who" },
  ],
  [
    "waste",
    `sold ${MONEY}`,
    { entity: "income", sum: ["amount"], given: [given("category", "contains", "废", "「废」")] },
  ],
  ["staff spent|paid much|yuan", "", { entity: "expense", sum: ["amount"], given: [WAGES] }],
  // As much as 花了多少 tells, which has what was paid for goods in it.
  [
    "where !category !expenses",
    `bought made ordered ${MONEY}`,
    { entity: "ledger", sum: ["amount"], given: SPENT, by: "kinds" },
  ],
  [
    "category|expenses|where",
    `category expenses bought made ordered ${MONEY}`,
    { entity: "expense", sum: ["amount"], by: "kinds" },
  ],
  ["payee paidUs", `came ${MONEY}`, { entity: "income", sum: ["amount"] }],
  [
    "payee",
    `category expenses bought came ordered times orders ${MONEY}`,
    { entity: "expense", sum: ["amount"], by: "kinds" },
  ],
  [
    "paidUs !customer !walkIn !supplier",
    "orders customers",
    { entity: "order", sum: ["netReceivedAmount"], by: "who" },
  ],
  ["customer|walkIn paid|received|net|paidUs", "orders customers", { entity: "order", sum: ["netReceivedAmount"] }],
  ["net", "orders", { entity: "order", sum: ["netReceivedAmount"] }],
  ["balance|accounts|account|cash|wechat|alipay|bank", "left enough", { entity: "account", sum: ["balance"] }],
  ["left yuan", "", { entity: "account", sum: ["balance"] }],
  [
    `flows|income|received|forOrders|spent|paid|payments|category`,
    `${PURSES} ${MONEY} bought customers products`,
    { entity: "ledger", sum: ["amount"] },
  ],

  // Goods that were sold, and orders
  ["lines", "orders what", { entity: "item" }],
  ["ordered orders !goods", `customers ${SALES}`, { entity: "order", by: "who" }],
  [
    `goods|what|products|kinds|sorts ${SALES}|count|most|least|customer|period|each !times`,
    `products orders customers price ${SALES}`,
    SOLD_GOODS,
  ],
  // 卖得最好的两样
  [`sold|bought ${FIRST} !who !whichOne !people !customers !staff !colleague !when !month`, SALES, SOLD_GOODS],
  ["orderCode", `orders ${SALES}`, { entity: "order", isGuess: true }],
  [
    `customers|who|whichOne|staff ${FIRST}|great|by|each|grouped !owed`,
    `customers orders ${SALES}`,
    { entity: "order", by: "who", sum: ["totalAmount"] },
  ],
  [`${SALES}`, `customers orders products ${SALES}`, { entity: "order", sum: ["totalAmount"], by: "who" }],
  [
    "orders|walkIn|last|earliest|oneOrder|month|when|great",
    `customers orders ${SALES}`,
    { entity: "order", by: "who" },
  ],

  // Customers
  ["credit|discount|creditDays !customer", "customers paid received", { entity: "customer" }],
  ["fresh period", "customers came", { entity: "customer", day: "createdAt", after: "新建档的" }],
  ["phoneNumber", "phone customers", { entity: "customer", field: "phone", isGuess: true }],
  ["customer phone", "", { entity: "customer", after: "电话" }],
  ["phone", "", { entity: "customer", after: "电话", needsWord: true }],
  ["customers|people|vip|trade|normal", "customers", { entity: "customer" }],

  // One order, quote or purchase that the question points at
  ["quotes", TICKET, { entity: "quote", isTicket: true }],
  ["orderCode|customer|walkIn orders|last|period|goods|orderCode", TICKET, { entity: "order", isTicket: true }],
  // 启明小学今天一共多少钱: no such order, or more than could be told
  ["customer|colleague period yuan|much", "", { entity: "order", sum: ["totalAmount"] }],
];
