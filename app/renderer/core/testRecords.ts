// Whole records for tests: each takes what matters to the case and fills in the rest.
import { createBlankOrderItem } from "./orderLines";
import type { Customer, Prepay } from "./records/customer";
import type { Account, Expense } from "./records/money";
import type { Order, OrderItem, OrderPayment, Refund } from "./records/order";

const AT = "2025-03-01 10:00:00";
const OPERATOR = { operatorId: "usr_1", operatorName: "小李" };

export const orderItem = (fields: Partial<OrderItem> = {}): OrderItem => ({
  ...createBlankOrderItem(),
  name: "黑白打印",
  category: "黑白打印",
  ...fields,
});

export const payment = (fields: Partial<OrderPayment> = {}): OrderPayment => ({
  id: "pay_1",
  date: "2025-03-01",
  amount: 0,
  payMethod: "微信",
  accountId: "",
  kind: "",
  diff: 0,
  ...OPERATOR,
  note: "",
  createdAt: AT,
  ...fields,
});

export const refund = (fields: Partial<Refund> = {}): Refund => ({
  id: "rfd_1",
  date: "2025-03-02",
  amount: 0,
  accountId: "",
  payMethod: "",
  reason: "",
  ...OPERATOR,
  createdAt: AT,
  ...fields,
});

export const order = (fields: Partial<Order> = {}): Order => ({
  id: "ord_1",
  code: "GD2503010001",
  customerName: "散客",
  customerPhone: "",
  contact: "",
  taskName: "",
  projectName: "",
  requirement: "",
  deliveryAt: "2025-03-01 18:00",
  items: [],
  discountRate: 100,
  grossAmount: 0,
  discountAmount: 0,
  wipeAmount: 0,
  totalAmount: 0,
  receivedAmount: 0,
  prepayAmount: 0,
  unpaidAmount: 0,
  costAmount: 0,
  perfAmount: 0,
  payMethod: "微信",
  accountId: "",
  status: "unpaid",
  remark: "",
  ...OPERATOR,
  businessDate: "2025-03-01 10:00",
  createdAt: AT,
  updatedAt: AT,
  printCount: 0,
  printedAt: "",
  customerId: "",
  refunds: [],
  payments: [],
  invoiceStatus: "none",
  invoiceNo: "",
  invoiceTitle: "",
  invoiceTaxNo: "",
  invoiceType: "",
  invoiceAmount: 0,
  taxRate: 0,
  invoiceDate: "",
  auditStatus: "pending",
  ...fields,
});

export const customer = (fields: Partial<Customer> = {}): Customer => ({
  id: "cus_1",
  code: "",
  name: "蓝天设计院",
  level: "normal",
  discountRate: 100,
  creditLimit: 0,
  creditDays: 30,
  creditCustomer: false,
  group: "",
  tags: [],
  contacts: [],
  contact: "",
  phone: "",
  address: "",
  invoiceTitle: "",
  taxNo: "",
  active: true,
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const prepay = (fields: Partial<Prepay> = {}): Prepay => ({
  id: "pp_1",
  customerId: "cus_1",
  customerName: "蓝天设计院",
  kind: "recharge",
  amount: 0,
  accountId: "",
  payMethod: "微信",
  date: "2025-03-01",
  remark: "",
  ...OPERATOR,
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const account = (fields: Partial<Account> = {}): Account => ({
  id: "acc_1",
  name: "现金抽屉",
  kind: "cash",
  openingBalance: 0,
  openingDate: "2025-01-01",
  active: true,
  sortOrder: 1,
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const expense = (fields: Partial<Expense> = {}): Expense => ({
  id: "exp_1",
  code: "ZC2503010001",
  date: "2025-03-01",
  category: "房租",
  amount: 0,
  payee: "房东",
  supplierId: "",
  accountId: "",
  payMethod: "账户支付",
  settled: true,
  invoiceNo: "",
  remark: "",
  ...OPERATOR,
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});
