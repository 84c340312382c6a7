import type { AuditChange, AuditEntry, AuditUndo } from "./audit";
import type {
  BidCertificate,
  BidContract,
  BidExportOptions,
  BidPackage,
  BidPrintOptions,
  BidQuoteSlot,
  BidSubject,
} from "./bids";
import type { ImportMarks, SyncedRecord } from "./common";
import type { Customer, CustomerContact, CustomerPrice, Prepay } from "./customer";
import type { ImageRecord } from "./image";
import type { ImportBatch } from "./importBatch";
import type { Account, Expense, Income } from "./money";
import type { Order, OrderItem, OrderPayment, Refund } from "./order";
import type { Product } from "./product";
import type { Purchase, PurchaseItem, PurchasePayment, StockUpdate, Supplier } from "./purchasing";
import type { Quote, QuoteIssuer, QuoteItem } from "./quote";
import type { Settings } from "./settings";
import type { Counter, StoreRecords } from "./stores";
import type { User } from "./user";

// What each field of a record holds when nothing of its type came in. The value says the type, too.

/** A field that a record may lack. */
export class Optional<Value> {
  constructor(readonly value: Value) {}
}

const optional = <Value>(value: Value) => new Optional(value);

/** A picture as a data address; any other address could load something from outside. */
export const PICTURE = "data:image/";

type EmptyValue<Value> = [Value] extends [string | number | boolean]
  ? Value
  : [Value] extends [readonly (infer Item)[]]
    ? readonly [EmptyValue<Item>]
    : Fields<Value>;

/** An entry for each field of the type. Those of no known type are kept as they come. */
export type Fields<Stored> = {
  readonly [Key in keyof Stored as unknown extends Stored[Key] ? never : Key]-?: undefined extends Stored[Key]
    ? Optional<EmptyValue<NonNullable<Stored[Key]>>>
    : EmptyValue<Stored[Key]>;
};

/** The id of a record is looked at where the record is stored. */
type RecordFields<Stored> = Fields<Omit<Stored, "id">>;

const SYNCED: RecordFields<SyncedRecord> = { version: optional(0), shopId: optional(""), deletedAt: optional("") };
const IMPORTED: Fields<ImportMarks> = { importBatchId: optional(""), importSource: optional("") };
const TIMES = { createdAt: "", updatedAt: "" };
const OPERATOR = { operatorId: "", operatorName: "" };

const ORDER_ITEM: Fields<OrderItem> = {
  productId: "",
  name: "",
  category: "",
  unit: "",
  spec: "",
  copies: 1,
  qtyPerCopy: 0,
  qtyExpr: optional(""),
  qty: 0,
  price: 0,
  cost: 0,
  amount: 0,
  perfType: "none",
  perfValue: 0,
  performance: 0,
  imageId: "",
  imageQuery: "",
  remark: "",
  perfReviewed: optional(false),
};

const REFUND: Fields<Refund> = {
  id: "",
  date: "",
  amount: 0,
  accountId: "",
  payMethod: "",
  reason: "",
  owedAgain: optional(0),
  ...OPERATOR,
  createdAt: "",
  voidedAt: optional(""),
  voidedBy: optional(""),
  voidReason: optional(""),
};

const PAYMENT: Fields<OrderPayment> = {
  id: "",
  date: "",
  amount: 0,
  payMethod: "",
  accountId: "",
  kind: "",
  diff: 0,
  ...OPERATOR,
  note: "",
  createdAt: "",
  proofs: optional([""]),
};

const ORDER: RecordFields<Order> = {
  ...SYNCED,
  ...IMPORTED,
  ...OPERATOR,
  ...TIMES,
  code: "",
  customerName: "",
  customerPhone: "",
  contact: "",
  taskName: "",
  projectName: "",
  requirement: "",
  deliveryAt: "",
  items: [ORDER_ITEM],
  previewImageId: optional(""),
  discountRate: 100,
  grossAmount: 0,
  discountAmount: 0,
  wipeAmount: 0,
  setOffs: optional([{ orderId: "", amount: 0 }]),
  wipeReason: optional(""),
  wipeApprovedBy: optional(""),
  wipeApprovedAt: optional(""),
  totalAmount: 0,
  receivedAmount: 0,
  prepayAmount: 0,
  unpaidAmount: 0,
  costAmount: 0,
  perfAmount: 0,
  payMethod: "",
  accountId: "",
  status: "unpaid",
  remark: "",
  businessDate: "",
  printCount: 0,
  printedAt: "",
  printMark: optional(""),
  customerId: "",
  refunds: optional([REFUND]),
  payments: optional([PAYMENT]),
  refundedAmount: optional(0),
  mostReceived: optional(0),
  mostCash: optional(0),
  writeOffAmount: optional(0),
  writeOffAt: optional(""),
  writeOffReason: optional(""),
  writeOffMarks: optional([""]),
  quoteId: optional(""),
  invoiceStatus: optional("none"),
  invoiceNo: "",
  invoiceTitle: "",
  invoiceTaxNo: "",
  invoiceType: "",
  invoiceAmount: 0,
  taxRate: 0,
  invoiceDate: "",
  auditStatus: optional("pending"),
  legacyNo: optional(""),
  importedAt: optional(""),
  costKnown: optional(true),
};

const QUOTE_ITEM: Fields<QuoteItem> = {
  id: "",
  productId: "",
  group: "",
  name: "",
  spec: "",
  unit: "",
  copies: optional(1),
  qtyPerCopy: optional(0),
  qtyExpr: optional(""),
  qty: 0,
  cost: 0,
  price: 0,
  amount: 0,
  imageId: "",
  imageQuery: "",
  remark: "",
};

const ISSUER: Fields<QuoteIssuer> = {
  subjectId: "",
  name: "",
  legalName: "",
  creditCode: "",
  address: "",
  phone: "",
  legalPerson: "",
  bankName: "",
  bankAccount: "",
};

const QUOTE: RecordFields<Quote> = {
  ...SYNCED,
  ...OPERATOR,
  ...TIMES,
  code: "",
  title: "",
  customerName: "",
  customerId: "",
  contact: "",
  phone: "",
  address: "",
  date: "",
  validUntil: "",
  items: [QUOTE_ITEM],
  discountRate: 100,
  grossAmount: 0,
  discountAmount: 0,
  totalAmount: 0,
  costAmount: 0,
  terms: "",
  remark: "",
  status: "draft",
  layout: "",
  exportCount: 0,
  exportedAt: "",
  exportMark: optional(""),
  nextFollowUpAt: "",
  followUpNote: "",
  lastFollowUpAt: "",
  issuer: optional(ISSUER),
};

const CONTACT: Fields<CustomerContact> = { id: "", name: "", phone: "", dept: "", duty: "", remark: "" };
const CUSTOMER_PRICE: Fields<CustomerPrice> = { productId: "", price: 0 };

const CUSTOMER: RecordFields<Customer> = {
  ...SYNCED,
  ...IMPORTED,
  ...TIMES,
  code: "",
  name: "",
  level: "normal",
  discountRate: optional(100),
  creditLimit: 0,
  creditDays: optional(30),
  creditCustomer: optional(false),
  group: optional(""),
  tags: optional([""]),
  contacts: optional([CONTACT]),
  prices: optional([CUSTOMER_PRICE]),
  contact: "",
  phone: "",
  address: "",
  invoiceTitle: "",
  taxNo: "",
  active: true,
  remark: "",
};

const PREPAY: RecordFields<Prepay> = {
  ...SYNCED,
  ...IMPORTED,
  ...OPERATOR,
  ...TIMES,
  customerId: "",
  customerName: "",
  kind: "recharge",
  amount: 0,
  accountId: "",
  payMethod: "",
  date: "",
  paidOn: optional(""),
  remark: "",
  opening: optional(false),
  reverses: optional(""),
};

const PRODUCT: RecordFields<Product> = {
  ...SYNCED,
  ...IMPORTED,
  ...TIMES,
  code: "",
  name: "",
  category: "",
  spec: "",
  unit: "",
  cost: 0,
  costBefore: optional(0),
  price: 0,
  perfType: "none",
  perfValue: 0,
  stock: 0,
  stockMarks: optional([""]),
  active: true,
  remark: "",
  builtin: optional(false),
};

const SUPPLIER: RecordFields<Supplier> = {
  ...SYNCED,
  ...IMPORTED,
  ...TIMES,
  name: "",
  contact: "",
  phone: "",
  address: "",
  category: "",
  remark: "",
};

const PURCHASE_ITEM: Fields<PurchaseItem> = {
  productId: "",
  name: "",
  unit: "",
  qty: 0,
  unitCost: 0,
  amount: 0,
  remark: "",
};

const PURCHASE_PAYMENT: Fields<PurchasePayment> = {
  amount: 0,
  payMethod: "",
  accountId: "",
  date: optional(""),
  createdAt: optional(""),
  operatorId: optional(""),
  operatorName: optional(""),
};

const STOCK_UPDATE: Fields<StockUpdate> = {
  mark: "",
  lines: [{ productId: "", unit: "", qty: 0, unitCost: 0 }],
};

const PURCHASE: RecordFields<Purchase> = {
  ...SYNCED,
  ...OPERATOR,
  ...TIMES,
  code: "",
  supplierId: "",
  supplierName: "",
  date: "",
  items: [PURCHASE_ITEM],
  totalAmount: 0,
  paidAmount: 0,
  overpaidAmount: optional(0),
  unpaidAmount: 0,
  payMethod: "",
  accountId: "",
  payments: optional([PURCHASE_PAYMENT]),
  stockUpdates: optional([STOCK_UPDATE]),
  invoiceNo: "",
  remark: "",
};

const ACCOUNT: RecordFields<Account> = {
  ...SYNCED,
  ...TIMES,
  name: "",
  kind: "other",
  openingBalance: 0,
  openingDate: "",
  keptMoney: optional(0),
  countedAt: optional(""),
  foundMore: optional(0),
  typedOpening: optional({ amount: 0, date: "" }),
  active: true,
  sortOrder: 50,
  remark: "",
};

const EXPENSE: RecordFields<Expense> = {
  ...SYNCED,
  ...OPERATOR,
  ...TIMES,
  code: "",
  date: "",
  category: "",
  amount: 0,
  payee: "",
  supplierId: "",
  accountId: "",
  payMethod: "",
  settled: true,
  paidOn: optional(""),
  paidAt: optional(""),
  paidBy: optional({ id: "", name: "" }),
  invoiceNo: "",
  remark: "",
  proofs: optional([""]),
};

const INCOME: RecordFields<Income> = {
  ...SYNCED,
  ...OPERATOR,
  ...TIMES,
  code: "",
  date: "",
  category: "",
  amount: 0,
  payer: "",
  accountId: "",
  paidOn: optional(""),
  remark: "",
};

const AUDIT_CHANGE: Fields<AuditChange> = { label: "", from: "", to: "" };
const AUDIT_UNDO: Fields<AuditUndo> = { page: "", id: optional(""), hint: "" };

const AUDIT_ENTRY: RecordFields<AuditEntry> = {
  ...SYNCED,
  at: "",
  userId: "",
  userName: "",
  action: "update",
  entity: "system",
  entityId: "",
  entityLabel: "",
  summary: "",
  changes: optional([AUDIT_CHANGE]),
  undo: optional(AUDIT_UNDO),
  forOwner: optional(""),
  traceId: optional(""),
  draftId: optional(""),
  diffHash: optional(""),
  approvalId: optional(""),
  undoId: optional(""),
  undoReview: optional(""),
  undoBefore: optional([AUDIT_CHANGE]),
  undoAfter: optional([AUDIT_CHANGE]),
};

const CERTIFICATE: Fields<BidCertificate> = {
  id: "",
  kind: "other",
  no: "",
  imageId: "",
  validTo: "",
  issuedBy: "",
  remark: "",
};

const BID_SUBJECT: RecordFields<BidSubject> = {
  ...SYNCED,
  ...TIMES,
  name: "",
  legalName: "",
  creditCode: "",
  legalPerson: "",
  legalIdNo: "",
  address: "",
  phone: "",
  contact: "",
  contactPhone: "",
  bankName: "",
  bankBranch: "",
  bankAccount: "",
  certs: [CERTIFICATE],
  isDefault: false,
  active: true,
  remark: "",
};

const BID_SLOT: Fields<BidQuoteSlot> = { subjectId: "", quoteId: "", label: "", issuer: ISSUER };

const EXPORT_OPTIONS: Fields<Partial<BidExportOptions>> = {
  cover: optional(true),
  toc: optional(true),
  certs: optional(true),
  watermark: optional(true),
  watermarkText: optional(""),
  contract: optional(true),
};

const PRINT_OPTIONS: Fields<Partial<BidPrintOptions>> = {
  color: optional("color"),
  quality: optional("standard"),
  numberPages: optional(true),
  duplex: optional(true),
  binding: optional(true),
};

const CONTRACT: Fields<BidContract> = {
  kind: "main",
  template: "gov-print",
  slotIndex: 0,
  title: "",
  contractNo: "",
  planNo: "",
  signPlace: "",
  signDate: "",
  partyALeader: "",
  partyAAddress: "",
  partyAPhone: "",
  deliveryDays: 0,
  paymentText: "",
  breachRate: 0,
  dispute: "",
  periodFrom: "",
  periodTo: "",
  deliveryMode: "",
  useSlotAmount: true,
  amountYuan: 0,
  note: "",
  baseNo: optional(""),
  changeText: optional(""),
};

const BID_PACKAGE: RecordFields<BidPackage> = {
  ...SYNCED,
  ...TIMES,
  code: "",
  projectName: "",
  purchaserName: "",
  projectNo: "",
  bidDate: "",
  deadline: "",
  customerId: "",
  subjectIds: [""],
  quotes: [BID_SLOT],
  status: "draft",
  note: "",
  exportOptions: optional(EXPORT_OPTIONS),
  printOptions: optional(PRINT_OPTIONS),
  contracts: optional([CONTRACT]),
  contract: optional(CONTRACT),
};

/** Whoever comes without a role or a mark that says so gets no rights. */
const USER: RecordFields<User> = {
  username: "",
  passwordHash: "",
  salt: "",
  firstPasswordHash: optional(""),
  name: "",
  role: "staff",
  phone: "",
  remark: "",
  active: false,
  caps: optional([""]),
  createdAt: "",
  lastLoginAt: "",
  hiredOn: "",
};

const IMAGE: RecordFields<ImageRecord> = {
  keyword: "",
  url: PICTURE,
  source: "local",
  width: 0,
  height: 0,
  bytes: 0,
  usedCount: 0,
  createdAt: "",
  uploadedAt: optional(""),
  shopId: optional(""),
};

const IMPORT_BATCH: RecordFields<ImportBatch> = {
  ...TIMES,
  kind: "orders",
  sourceName: "",
  status: "failed",
  createdBy: "",
  counts: { total: 0, created: 0, skipped: 0, failed: 0 },
  problems: optional([""]),
  totals: optional({ orderAmount: 0, receivedAmount: 0, unpaidAmount: 0 }),
  orders: optional([{ id: "", customerId: "", customerName: "", day: "", totalAmount: 0, number: "" }]),
  repaid: optional([{ orderId: "", date: "", amount: 0 }]),
  accountBefore: [
    {
      id: "",
      openingBalance: 0,
      openingDate: "",
      keptMoney: optional(0),
      countedAt: optional(""),
      updatedAt: optional(""),
      imported: optional(0),
      importedAt: optional(""),
    },
  ],
  keepsBalances: optional(false),
  note: "",
  rolledBackAt: optional(""),
  retained: optional([{ entity: "", id: "", status: "" }]),
  rollbackAttemptAt: optional(""),
  shopId: optional(""),
};

const COUNTER: RecordFields<Counter> = { value: 0 };

/**
 * The default settings fill in what is missing. Beside the settings lie two records of other kinds: the shop, and the
 * pictures that were uploaded.
 */
const SETTINGS: RecordFields<Partial<Settings>> = {
  storeName: optional(""),
  branchName: optional(""),
  address: optional(""),
  phone: optional(""),
  email: optional(""),
  qq: optional(""),
  wechat: optional(""),
  receiptTitle: optional(""),
  orderPrefix: optional(""),
  receiptFooter: optional(""),
  quotePrefix: optional(""),
  quoteTerms: optional(""),
  idleDimSeconds: optional(0),
  powerSaver: optional(false),
  darkTheme: optional(false),
  uiScale: optional(1),
  chartAnimation: optional(true),
  lastBackupAt: optional(""),
  backupRemindDays: optional(0),
  autoBackupOnStart: optional(false),
  backupDir: optional(""),
  offlineReadEnabled: optional(true),
  offlineWriteDays: optional(0),
  logoImageId: optional(""),
  productCategoryOrder: optional([""]),
  productUnitOrder: optional([""]),
  hiddenCategories: optional([""]),
  hiddenUnits: optional([""]),
  logoUrl: optional(PICTURE),
  logoUrlId: optional(""),
  schemaVersion: optional(0),
};

/** The fields of what each store holds. What waits for its upload and what became of it are this program's own notes. */
export const STORE_FIELDS: { readonly [Name in Exclude<keyof StoreRecords, Unlisted>]: object } = {
  users: USER,
  products: PRODUCT,
  suppliers: SUPPLIER,
  purchases: PURCHASE,
  orders: ORDER,
  quotes: QUOTE,
  images: IMAGE,
  settings: SETTINGS,
  counters: COUNTER,
  accounts: ACCOUNT,
  expenses: EXPENSE,
  incomes: INCOME,
  prepays: PREPAY,
  customers: CUSTOMER,
  auditLogs: AUDIT_ENTRY,
  importBatches: IMPORT_BATCH,
  bidSubjects: BID_SUBJECT,
  bidPackages: BID_PACKAGE,
};

type Unlisted = "ledger" | "outbox" | "syncIssues";
