/*
 * Declares what can be asked of each kind of record: its fields, the page that lists it, and which
 * fields are shown, added up or searched. Short helpers build the fields, and the table is then
 * indexed once by entity and key, so that the checks, the matching and the wording of a query look
 * up the same definition through queryField. The rights are only named here; findRefusal and the
 * reading of rows apply them. An entity added to QueryEntity does not compile until it has its
 * entry in the table.
 */
import { FIELD_RIGHTS, SUM_RIGHTS } from "../../../core/figureRights";
import type { PageKey } from "../../../core/pageTitles";
import {
  ACCOUNT_KINDS,
  AUDIT_STATUS_LABELS,
  type CapKey,
  CUSTOMER_LEVEL_LABELS,
  INVOICE_STATUS_LABELS,
  PAY_STATUS_LABELS,
  QUOTE_STATUS_LABELS,
} from "../../../core/vocabulary";
import type { QueryEntity } from "../querySpec";

// What can be asked about the shop's records.

export interface QueryField {
  /**
   * Must be unique within its entity, as the index keeps the last of two equal keys. Across
   * entities it may return with another meaning: "name" is 项目名称 on an item and 客户名 on a customer.
   */
  key: string;
  /**
   * Readers see it in the words of a query, before a value in the details of a record, and in the
   * refusal when the right to the field is missing.
   */
  label: string;
  /** Dates are texts such as "2025-03-01". */
  type: "text" | "date" | "number" | "enum" | "bool";
  /** What the stored values of an "enum" are called. */
  words?: Readonly<Record<string, string>>;
  /** The right that its page asks for before it shows the value. */
  needs?: CapKey;
  /** Only questions that are read here can group by it: the service is not told of it. */
  isOwn?: true;
}

/**
 * The lists name fields by key as plain strings, so the compiler does not notice a key that
 * "fields" lacks. Customers and accounts have neither a dateField nor an amountField.
 */
interface Entity {
  /**
   * Opens the description of a query, and names what is refused to somebody who may not open the
   * page.
   */
  label: string;
  /** The list page that shows these records. */
  route: PageKey;
  /** The fields of the table of an answer. */
  columns: readonly string[];
  /** Those of an answer that is ordered by a column which a narrow panel would hide. */
  columnsBy?: Readonly<Partial<Record<string, readonly string[]>>>;
  /** The money to add up. */
  sumFields: readonly string[];
  fields: readonly QueryField[];
  /** Where a text is looked for. */
  textFields: readonly string[];
  /** The day of a record. */
  dateField?: string;
  /** What 大于, 最多 and 合计 speak of. */
  amountField?: string;
}

/**
 * The keys are the stored values. Words must differ within such a set, because storedKey goes back
 * from a word to the first key that has it.
 */
const DIRECTION_WORDS = { in: "收入", out: "支出" };
/**
 * The key "order" marks what customers paid: holdsReceipts tests the conditions of a ledger query
 * against it. A query for source in purchase or expense does not match it, so its sum does not
 * need the right to the received total.
 */
export const SOURCE_WORDS = {
  order: "单据收款",
  purchase: "进货付款",
  expense: "日常支出",
  income: "其他收入",
  manual: "手工登记",
  prepay: "客户预存",
};

/**
 * Without "needs" the property is undefined, and the field is open to whoever may ask about the
 * entity at all.
 */
const text = (key: string, label: string, needs?: CapKey): QueryField => ({ key, label, type: "text", needs });
/**
 * The type matters for sorting: compareValues compares dates as plain texts, which puts
 * "2025-02-28" before "2025-03-01" without the slow collation.
 */
const date = (key: string, label: string, needs?: CapKey): QueryField => ({ key, label, type: "date", needs });
/**
 * The values have to be real numbers. Against a numeric limit compareTo gives NaN for anything
 * else, so a record without the value fits neither ≥ 0 nor ≤ 0.
 */
const number = (key: string, label: string, needs?: CapKey): QueryField => ({ key, label, type: "number", needs });
/**
 * One object shared by several entities, so a change to it reaches them all. Orders declare a
 * month of their own without isOwn.
 */
const MONTH: QueryField = { key: "month", label: "月份", type: "text", isOwn: true };
/**
 * Takes no right, so a value that needs one has to be built by another helper. The type is text
 * even for 折扣 and 交期.
 */
const own = (key: string, label: string): QueryField => ({ key, label, type: "text", isOwn: true });
/** What is on an order, a purchase or a quote. */
const GOODS = own("goods", "内容");
/**
 * Conditions with true or false go by Boolean(value), so a missing value counts as false. In words
 * the two are 是 and 否.
 */
const bool = (key: string, label: string): QueryField => ({ key, label, type: "bool" });
/**
 * The type "enum" lets a condition give either the stored key or its word: for direction,
 * storedKey turns 收入 into "in", and both find the same records.
 */
const oneOf = (key: string, label: string, words: QueryField["words"], needs?: CapKey): QueryField => ({
  key,
  label,
  type: "enum",
  words,
  needs,
});
/**
 * Splits at every single space, so a doubled one would add an empty key. An empty text would give
 * one empty key too, hence the plain [] where nothing is added up.
 */
const list = (keys: string) => keys.split(" ");
/**
 * The names of the rights do not always follow the keys of the fields: "performance" is guarded by
 * ORDER.perfAmount.
 */
const { order: ORDER, customer: CUSTOMER, product: PRODUCT } = FIELD_RIGHTS;

/** In the order in which the service is told of them; of the last one it is not. */
export const QUERY_ENTITIES: Readonly<Record<QueryEntity, Entity>> = {
  order: {
    label: "账目单据",
    route: "orders",
    columns: list("businessDate code customerName totalAmount unpaidAmount"),
    sumFields: list("totalAmount netReceivedAmount unpaidAmount"),
    textFields: list("code customerName contact taskName projectName operatorName remark"),
    dateField: "businessDate",
    amountField: "totalAmount",
    fields: [
      text("code", "单号"),
      GOODS,
      text("customerName", "客户单位"),
      text("customerId", "客户档案"),
      text("contact", "本单联络"),
      text("taskName", "任务名称"),
      text("projectName", "项目名称"),
      date("businessDate", "业务日期"),
      date("deliveryAt", "交付日期"),
      own("deliverAt", "交期"),
      own("handover", "交付"),
      own("rate", "折扣"),
      text("month", "月份"),
      number("totalAmount", "应收"),
      number("receivedAmount", "已收（毛）"),
      number("netReceivedAmount", "已收（净）"),
      number("unpaidAmount", "未结"),
      number("discountAmount", "优惠"),
      number("wipeAmount", "抹零"),
      number("writeOffAmount", "已核销"),
      oneOf("status", "状态", PAY_STATUS_LABELS),
      oneOf("auditStatus", "审核状态", AUDIT_STATUS_LABELS),
      text("payMethod", "结算方式"),
      text("operatorName", "经手人"),
      oneOf("invoiceStatus", "开票状态", INVOICE_STATUS_LABELS, ORDER.invoiceStatus),
      number("invoiceAmount", "开票金额", ORDER.invoiceAmount),
      date("invoiceDate", "开票日期", ORDER.invoiceDate),
      number("performance", "绩效", ORDER.perfAmount),
      number("refundAmount", "已退款"),
      number("overpaidAmount", "多收"),
      text("customerLevel", "客户类别", "viewCustomers"),
      text("remark", "备注"),
    ],
  },
  item: {
    label: "单据明细",
    route: "orders",
    columns: list("businessDate code customerName category name qty amount"),
    sumFields: ["amount"],
    textFields: list("code customerName category name spec operatorName"),
    dateField: "businessDate",
    fields: [
      date("businessDate", "业务日期"),
      MONTH,
      text("code", "单号"),
      text("customerName", "客户单位"),
      text("customerId", "客户档案"),
      text("category", "类目"),
      text("name", "项目名称"),
      own("work", "项目"),
      text("spec", "规格"),
      number("qty", "数量"),
      text("unit", "单位"),
      number("price", "单价"),
      number("amount", "金额"),
      number("costAmount", "成本", ORDER.costAmount),
      number("profitAmount", "毛利", SUM_RIGHTS.profit),
      text("operatorName", "经手人"),
    ],
  },
  customer: {
    label: "客户档案",
    route: "customers",
    columns: list("code name level contact phone discountRate"),
    sumFields: [],
    textFields: list("code name contact phone address invoiceTitle remark group tags"),
    fields: [
      text("code", "客户编号"),
      text("name", "客户名"),
      oneOf("level", "客户类别", CUSTOMER_LEVEL_LABELS),
      text("contact", "联系人"),
      text("phone", "电话"),
      text("address", "地址"),
      number("discountRate", "协议折扣", CUSTOMER.discountRate),
      number("creditLimit", "信用额度", CUSTOMER.creditLimit),
      number("creditDays", "账期(天)", CUSTOMER.creditDays),
      text("group", "分组"),
      text("tags", "标签"),
      text("invoiceTitle", "开票抬头"),
      text("taxNo", "税号"),
      bool("active", "启用"),
      date("createdAt", "建档日期"),
      text("remark", "备注"),
    ],
  },
  account: {
    label: "资金账户",
    route: "accounts",
    columns: list("name kind openingBalance balance"),
    sumFields: ["balance"],
    textFields: list("name remark"),
    fields: [
      text("name", "账户名"),
      oneOf("kind", "类型", ACCOUNT_KINDS),
      number("openingBalance", "期初"),
      number("balance", "当前余额"),
      number("inflow", "累计收入"),
      number("outflow", "累计支出"),
      bool("active", "启用"),
      text("remark", "备注"),
    ],
  },
  ledger: {
    label: "资金流水",
    route: "accounts",
    columns: list("date accountName direction amount counterparty category"),
    sumFields: ["amount"],
    textFields: list("sourceCode category counterparty operatorName remark"),
    dateField: "date",
    amountField: "amount",
    fields: [
      date("date", "日期"),
      MONTH,
      text("accountName", "账户"),
      oneOf("accountKind", "账户类型", ACCOUNT_KINDS),
      oneOf("direction", "方向", DIRECTION_WORDS),
      number("amount", "金额"),
      oneOf("source", "来源", SOURCE_WORDS),
      text("sourceCode", "单号"),
      text("category", "分类"),
      text("counterparty", "对方"),
      text("operatorName", "经手人"),
      text("remark", "备注"),
    ],
  },
  purchase: {
    label: "进货单",
    route: "purchases",
    columns: list("date code supplierName totalAmount unpaidAmount"),
    sumFields: list("totalAmount paidAmount unpaidAmount"),
    textFields: list("code supplierName operatorName remark"),
    dateField: "date",
    amountField: "totalAmount",
    fields: [
      text("code", "进货单号"),
      GOODS,
      text("supplierName", "供货商"),
      date("date", "日期"),
      MONTH,
      number("totalAmount", "金额"),
      number("paidAmount", "已付"),
      number("unpaidAmount", "未付"),
      number("overpaidAmount", "多付待退"),
      text("payMethod", "付款方式"),
      text("operatorName", "经手人"),
      text("remark", "备注"),
    ],
  },
  expense: {
    label: "日常支出",
    route: "expenses",
    columns: list("date code category amount payee settled"),
    sumFields: ["amount"],
    textFields: list("code category payee invoiceNo operatorName remark"),
    dateField: "date",
    amountField: "amount",
    fields: [
      text("code", "支出单号"),
      date("date", "日期"),
      MONTH,
      text("category", "分类"),
      number("amount", "金额"),
      text("payee", "收款方"),
      bool("settled", "已付款"),
      text("invoiceNo", "发票号"),
      text("operatorName", "经手人"),
      text("remark", "备注"),
    ],
  },
  income: {
    label: "其他收入",
    route: "incomes",
    columns: list("date code category amount payer"),
    sumFields: ["amount"],
    textFields: list("code category payer operatorName remark"),
    dateField: "date",
    fields: [
      text("code", "收入单号"),
      date("date", "日期"),
      MONTH,
      text("category", "收入类别"),
      number("amount", "金额"),
      text("payer", "来源/付款方"),
      text("remark", "备注"),
      text("operatorName", "经手人"),
    ],
  },
  quote: {
    label: "客户报价",
    route: "quotes",
    columns: list("date code title customerName totalAmount status"),
    sumFields: ["totalAmount"],
    textFields: list("code title customerName contact phone remark"),
    dateField: "date",
    amountField: "totalAmount",
    fields: [
      text("code", "报价单号"),
      GOODS,
      text("title", "标题"),
      text("customerName", "客户"),
      text("contact", "联系人"),
      text("phone", "电话"),
      date("date", "报价日期"),
      date("validUntil", "有效期至"),
      number("totalAmount", "报价合计"),
      oneOf("status", "状态", QUOTE_STATUS_LABELS),
      date("nextFollowUpAt", "下次跟进"),
      text("operatorName", "经手人"),
      text("remark", "备注"),
    ],
  },
  product: {
    label: "货品",
    route: "products",
    columns: list("code name category spec unit price stock"),
    columnsBy: { stock: list("name stock unit price") },
    sumFields: [],
    textFields: list("code name category spec unit remark"),
    amountField: "price",
    fields: [
      text("code", "货品编号"),
      text("name", "名称"),
      text("category", "分类"),
      text("spec", "规格"),
      text("unit", "单位"),
      number("price", "显示价格"),
      number("cost", "成本单价", PRODUCT.cost),
      number("stock", "库存", "manageProducts"),
      bool("active", "启用"),
      text("remark", "备注"),
    ],
  },
  supply: {
    label: "进货明细",
    route: "purchases",
    columns: list("date supplierName name qty unit unitCost amount"),
    sumFields: ["amount"],
    textFields: list("code supplierName name"),
    dateField: "date",
    amountField: "amount",
    fields: [
      date("date", "日期"),
      MONTH,
      text("code", "进货单号"),
      text("supplierName", "供货商"),
      text("name", "货品"),
      number("qty", "数量"),
      text("unit", "单位"),
      number("unitCost", "进价", PRODUCT.cost),
      number("amount", "金额"),
      text("operatorName", "经手人"),
    ],
  },
};

/**
 * Built once on loading, in two levels because a key means something only within its entity.
 */
const FIELDS = new Map(
  Object.entries(QUERY_ENTITIES).map(([entity, { fields }]) => [
    entity,
    new Map(fields.map((field) => [field.key, field])),
  ]),
);

/**
 * Gives undefined for an unknown key. Callers drop it with "?? []" inside flatMap or fall back to
 * an empty label. A Map also finds no inherited names such as "constructor".
 */
export const queryField = (entity: QueryEntity, key: string): QueryField | undefined => FIELDS.get(entity)?.get(key);

/**
 * Asks for own keys only, so "toString" is no entity, and a value that passes has an entry in the
 * table.
 */
export const isQueryEntity = (value: unknown): value is QueryEntity =>
  typeof value === "string" && Object.hasOwn(QUERY_ENTITIES, value);

/**
 * Serves the grouping in a description: a ledger query by month and direction reads 按月份、方向汇总.
 */
export const fieldLabel = (entity: QueryEntity, key: string) => queryField(entity, key)?.label ?? "";

/**
 * More than a default: isRanked takes a sorted query without groups for a ranking when its limit
 * is below this. The latest 5 are a ranking and count as having no totals, while a limit of 30
 * keeps its sums and the rights they need. Changing the number moves that border.
 */
export const QUERY_DEFAULT_LIMIT = 30;
export const QUERY_MAX_LIMIT = 200;
