import type { PageKey } from "./pageTitles";
import type { Customer, Prepay } from "./records/customer";
import type { Account, Expense, Income } from "./records/money";
import type { Order } from "./records/order";
import type { Product } from "./records/product";
import type { Purchase, Supplier } from "./records/purchasing";
import type { Quote } from "./records/quote";
import type { Settings } from "./records/settings";
import type { User } from "./records/user";
import type { AuditEntity } from "./vocabulary";

/** The record that an audit entry tells about. */
export interface AuditedRecords extends Record<AuditEntity, object> {
  order: Order;
  purchase: Purchase;
  expense: Expense;
  income: Income;
  quote: Quote;
  product: Product;
  supplier: Supplier;
  customer: Customer;
  account: Account;
  prepay: Prepay;
  user: User;
  system: Settings;
}

/** The fields whose changes the audit log tells, in the order in which it lists them. */
export const AUDIT_DIFF_FIELDS: { [Entity in AuditEntity]: readonly (keyof AuditedRecords[Entity] & string)[] } = {
  order: [
    "businessDate",
    "customerName",
    "customerPhone",
    "contact",
    "projectName",
    "requirement",
    "deliveryAt",
    "payMethod",
    "accountId",
    "grossAmount",
    "discountAmount",
    "wipeAmount",
    "totalAmount",
    "receivedAmount",
    "refundedAmount",
    "prepayAmount",
    "unpaidAmount",
    "costAmount",
    "remark",
    "items",
    "invoiceStatus",
    "invoiceNo",
    "invoiceTitle",
    "invoiceTaxNo",
    "invoiceType",
    "invoiceAmount",
    "taxRate",
    "invoiceDate",
    "discountRate",
    "writeOffAmount",
    "writeOffReason",
    "auditStatus",
    // Commission goes with it.
    "operatorName",
  ],
  purchase: [
    "date",
    "supplierName",
    "payMethod",
    "accountId",
    "totalAmount",
    "paidAmount",
    "overpaidAmount",
    "unpaidAmount",
    "invoiceNo",
    "remark",
    "items",
  ],
  expense: ["date", "category", "amount", "payee", "accountId", "payMethod", "settled", "invoiceNo", "remark"],
  income: ["code", "date", "category", "amount", "payer", "accountId", "remark"],
  prepay: ["customerName", "kind", "amount", "accountId", "payMethod", "date", "remark"],
  quote: [
    "title",
    "customerName",
    "contact",
    "phone",
    "validUntil",
    "discountRate",
    "discountAmount",
    "totalAmount",
    "status",
    "terms",
    "remark",
    "items",
    "nextFollowUpAt",
    "followUpNote",
  ],
  product: [
    "code",
    "name",
    "category",
    "spec",
    "unit",
    "cost",
    "price",
    "perfType",
    "perfValue",
    "stock",
    "active",
    "remark",
  ],
  supplier: ["name", "contact", "phone", "category", "address", "remark"],
  customer: [
    "code",
    "name",
    "level",
    "discountRate",
    "creditLimit",
    "creditDays",
    "creditCustomer",
    "group",
    "tags",
    "contact",
    "phone",
    "address",
    "invoiceTitle",
    "taxNo",
    "active",
    "remark",
  ],
  account: ["name", "kind", "openingBalance", "openingDate", "active", "remark"],
  user: ["username", "name", "role", "phone", "active", "caps", "remark"],
  system: ["storeName", "branchName"],
};

/** What the log calls a field; one without a label is shown under its own name. */
export const AUDIT_FIELD_LABELS: Readonly<Record<string, string>> = {
  code: "编号",
  businessDate: "业务日期",
  date: "日期",
  customerName: "客户单位",
  customerPhone: "联系电话",
  contact: "本单联络",
  taskName: "任务名称",
  projectName: "经营项目",
  requirement: "制作要求",
  deliveryAt: "交付时间",
  title: "报价标题",
  terms: "报价条款",
  layout: "排版版式",
  validUntil: "有效期至",
  supplierName: "供货商",
  payee: "收款方",
  payer: "来源/付款方",
  category: "类别",
  amount: "金额",
  grossAmount: "明细合计",
  discountAmount: "优惠 / 让利",
  wipeAmount: "抹零",
  totalAmount: "应收",
  receivedAmount: "已收（毛）",
  refundedAmount: "已退款",
  paidAmount: "已付",
  overpaidAmount: "多付待退",
  unpaidAmount: "未结",
  costAmount: "成本合计",
  perfAmount: "绩效合计",
  unitCost: "进货单价",
  itemCount: "明细",
  items: "明细",
  payMethod: "结算方式",
  accountId: "资金账户",
  settled: "是否已付",
  invoiceNo: "发票号",
  invoiceStatus: "开票状态",
  invoiceTitle: "发票抬头",
  invoiceTaxNo: "税号",
  invoiceType: "发票种类",
  invoiceAmount: "开票金额",
  taxRate: "税率",
  invoiceDate: "开票日期",
  discountRate: "折扣率(%)",
  rateAmount: "折扣让利",
  writeOffAmount: "核销金额",
  writeOffReason: "核销原因",
  auditStatus: "审核状态",
  operatorName: "经手人",
  level: "客户等级",
  creditLimit: "信用额度",
  creditDays: "账期(天)",
  creditCustomer: "挂账客户",
  group: "客户分组",
  tags: "客户标签",
  taxNo: "纳税人识别号",
  nextFollowUpAt: "下次跟进",
  followUpNote: "跟进备注",
  lastFollowUpAt: "最近跟进",
  status: "状态",
  spec: "规格",
  unit: "单位",
  cost: "成本单价",
  price: "售价",
  perfType: "绩效方式",
  perfValue: "绩效值",
  stock: "库存",
  active: "启用",
  name: "名称",
  phone: "电话",
  address: "地址",
  username: "登录账号",
  role: "角色",
  caps: "界面权限",
  kind: "账户类型",
  openingBalance: "期初余额",
  openingDate: "期初日期",
  storeName: "店铺名称",
  branchName: "门店名称",
  remark: "备注",
};

/** The amounts of money, always written with 2 decimals. */
export const AUDIT_MONEY_FIELDS: ReadonlySet<string> = new Set([
  "amount",
  "grossAmount",
  "discountAmount",
  "wipeAmount",
  "totalAmount",
  "receivedAmount",
  "refundedAmount",
  "paidAmount",
  "overpaidAmount",
  "unpaidAmount",
  "costAmount",
  "perfAmount",
  "openingBalance",
  "invoiceAmount",
  "rateAmount",
  "writeOffAmount",
  "creditLimit",
]);

/** What one piece costs: finer than cents where it was agreed so. */
export const AUDIT_PRICE_FIELDS: ReadonlySet<string> = new Set(["unitCost", "cost", "price"]);

/** The page on which a change can be undone. */
export const AUDIT_ENTITY_PAGES: Record<AuditEntity, PageKey> = {
  order: "orders",
  purchase: "purchases",
  expense: "expenses",
  income: "incomes",
  quote: "quotes",
  product: "products",
  supplier: "suppliers",
  customer: "customers",
  account: "accounts",
  prepay: "customers",
  user: "users",
  system: "audit",
};
