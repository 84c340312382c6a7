/*
 * Builds one fixed set of linked records and exports it as DATA, with NOW as the moment its dates
 * are laid around. The sample builders fill in whatever a record does not state, so what is
 * written out here is what matters for the figures. Records refer to each other by plain id
 * strings, which nothing here checks. The ledger is worked out from the same orders, purchases,
 * expenses and incomes when the module loads, so a changed amount moves the cash flow too, while a
 * record altered afterwards leaves the ledger as it was.
 */
import {
  expenseLedgerEntries,
  incomeLedgerEntries,
  orderLedgerEntries,
  purchaseLedgerEntries,
} from "../../../core/cashFlow";
import type { Order } from "../../../core/records/order";
import { customer } from "../../../core/records/samples/customer";
import { account, expense, income } from "../../../core/records/samples/money";
import { order, orderItem, refund } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import { purchase, supplier } from "../../../core/records/samples/purchasing";
import { quote } from "../../../core/records/samples/quote";
import type { QueryData } from "../askOptions";

// A small shop in March 2025, with what makes its figures hard to tell: names within names, a renamed customer, a
// discount, an imported order without costs, a refund.

/** A Wednesday. */
export const NOW = new Date(2025, 2, 12, 10, 0);

/**
 * 华兴 stands whole inside 华兴科技有限公司, and the two 晨光 schools differ in one character, so a match on
 * part of a name can hit the wrong one. 多少年华摄影 holds the question word 多少. The empty name is
 * contained in any text, so a search by name has to cope with it.
 */
const customers = [
  customer({ id: "tech", name: "华兴科技有限公司", level: "vip", creditLimit: 20_000, discountRate: 85 }),
  customer({ id: "hua", name: "华兴", phone: "010-55550123" }),
  customer({ id: "sky", name: "蓝天设计院", createdAt: "2025-02-10 09:00:00" }),
  customer({ id: "arena", name: "奥体中心" }),
  customer({ id: "home", name: "广告之家", level: "trade" }),
  customer({ id: "primary", name: "晨光小学" }),
  customer({ id: "middle", name: "晨光中学" }),
  customer({ id: "words", name: "多少年华摄影" }),
  customer({ id: "blank", name: "" }),
];

/**
 * Orders, purchases, expenses and the income name these accounts by id, so a renamed id has to be
 * changed there as well.
 */
const cash = account({ id: "cash", name: "现金抽屉", kind: "cash", openingBalance: 200 });
const wechat = account({ id: "wechat", name: "微信零钱", kind: "wechat", sortOrder: 2 });
const bank = account({ id: "bank", name: "对公账户", kind: "bank", sortOrder: 3, openingBalance: 9000 });

/**
 * An approved order with nothing received, so unpaidAmount starts equal to the total. The fields
 * in more are spread last and win, but nothing is recalculated from them: whoever passes
 * receivedAmount or writeOffAmount must pass the matching unpaidAmount too.
 */
const owed = (
  id: string,
  customerId: string,
  customerName: string,
  day: string,
  amount: number,
  more: Partial<Order>,
) =>
  order({
    id,
    code: `GD-${id}`,
    customerId,
    customerName,
    businessDate: `${day} 09:30`,
    totalAmount: amount,
    unpaidAmount: amount,
    items: [orderItem({ name: "海报", category: "彩色打印", qty: 1, price: amount, amount })],
    auditStatus: "approved",
    ...more,
  });

/**
 * The amounts are worked out by hand and must stay in step. For sky, lines of 400 and 200 make
 * 600, at 90 percent 540, and the cost is 111.1 + 68.9 = 180; 560 received is 20 more than was
 * due. For new, 1000 less 50 written off leaves 950. The order old keeps the name 体育馆 though its
 * customerId leads to 奥体中心. Of the two pending orders one is paid and one is not, so approval and
 * payment must be told apart.
 */
const orders = [
  owed("sky", "sky", "蓝天设计院", "2025-03-03", 540, {
    deliveryAt: "2025-03-13 12:00",
    items: [
      orderItem({ name: "户外喷绘", category: "写真喷绘", qty: 10, price: 40, cost: 11.11, amount: 400 }),
      orderItem({ name: "铜版纸名片", category: "广告制作", qty: 10, price: 20, cost: 6.89, amount: 200 }),
    ],
    discountRate: 90,
    costAmount: 180,
    perfAmount: 12,
    receivedAmount: 560,
    unpaidAmount: 0,
    status: "paid",
    accountId: "wechat",
  }),
  owed("tech", "tech", "华兴科技有限公司", "2025-03-05", 1250, {
    items: [orderItem({ name: "折页", category: "彩色打印", qty: 1, price: 1250, cost: 400, amount: 1250 })],
    costAmount: 400,
    auditStatus: "pending",
  }),
  owed("hua", "hua", "华兴", "2025-02-10", 80, {}),
  owed("old", "arena", "体育馆", "2025-02-11", 3000, {}),
  owed("new", "arena", "奥体中心", "2025-02-20", 1000, {
    writeOffAmount: 50,
    unpaidAmount: 950,
    invoiceStatus: "issued",
    invoiceAmount: 1000,
    invoiceDate: "2025-03-06",
  }),
  // 4,999.999999999999 when added up as they are.
  owed("a", "home", "广告之家", "2025-01-05", 221.73, {}),
  owed("b", "home", "广告之家", "2025-01-06", 3880.41, {}),
  owed("c", "home", "广告之家", "2025-01-07", 897.86, {}),
  owed("import", "", "启明图书馆", "2025-03-12", 700, {
    items: [orderItem({ name: "旧账", category: "", qty: 1, price: 700, amount: 700 })],
    costKnown: false,
    receivedAmount: 500,
    unpaidAmount: 200,
    status: "partial",
    accountId: "wechat",
    refunds: [refund({ date: "2025-03-12", amount: 100, accountId: "wechat" })],
  }),
  owed("counter", "", "散客", "2025-03-12", 35.5, {
    items: [orderItem({ name: "A4 打印", category: "黑白打印", qty: 71, price: 0.5, cost: 0.1, amount: 35.5 })],
    costAmount: 7.1,
    receivedAmount: 35.5,
    unpaidAmount: 0,
    status: "paid",
    accountId: "cash",
    operatorId: "usr_2",
    operatorName: "小王",
    invoiceStatus: "issued",
    invoiceAmount: 35.5,
    auditStatus: "pending",
  }),
];

/**
 * The first is paid in part, 200 + 185 = 385; the second owes nothing and carries 15 overpaid.
 */
const purchases = [
  purchase({
    supplierName: "恒丰纸业",
    date: "2025-03-04",
    totalAmount: 385,
    paidAmount: 200,
    unpaidAmount: 185,
    accountId: "bank",
  }),
  purchase({
    id: "pur_2",
    supplierId: "sup_2",
    date: "2025-02-04",
    totalAmount: 75,
    paidAmount: 75,
    overpaidAmount: 15,
    accountId: "bank",
  }),
];

/**
 * Two fall in February and two in March, with neighbours on the last and first day, so a month's
 * bounds that slip by a day change the sums: 6312.4 and 3525. The wages are not settled.
 */
const expenses = [
  expense({ date: "2025-02-08", category: "水电费", amount: 312.4, payee: "供电所", accountId: "bank" }),
  expense({ id: "exp_2", date: "2025-03-01", category: "房租", amount: 3500, accountId: "bank" }),
  expense({ id: "exp_3", date: "2025-02-28", category: "员工工资", amount: 6000, payee: "小李", settled: false }),
  expense({ id: "exp_4", date: "2025-03-02", category: "运费快递", amount: 25, payee: "快递站", accountId: "cash" }),
];

const incomes = [income({ date: "2025-03-06", category: "废纸回收", amount: 60, accountId: "cash" })];

/**
 * flatMap also hands each builder the index and the whole array, so one that gains a second
 * parameter needs wrapping in an arrow function. The dearest product, at 99, is the inactive one.
 */
export const DATA: QueryData = {
  orders,
  customers,
  accounts: [cash, wechat, bank],
  ledger: [
    ...orders.flatMap(orderLedgerEntries),
    ...purchases.flatMap(purchaseLedgerEntries),
    ...expenses.flatMap(expenseLedgerEntries),
    ...incomes.flatMap(incomeLedgerEntries),
  ],
  purchases,
  expenses,
  incomes,
  quotes: [
    quote({ title: "校庆物料", customerName: "晨光小学", totalAmount: 880, nextFollowUpAt: "2025-03-14" }),
    quote({ id: "quo_2", date: "2025-02-03", nextFollowUpAt: "2025-02-06", lastFollowUpAt: "2025-02-06" }),
  ],
  products: [
    product({ name: "户外喷绘", category: "写真喷绘", price: 40, cost: 11.11, stock: 8 }),
    product({ id: "prd_2", name: "背胶写真", category: "写真喷绘", price: 35, cost: 9, stock: 120 }),
    product({ id: "prd_3", name: "门头招牌", category: "广告制作", price: 5, cost: 2, stock: 30 }),
    product({ id: "prd_4", name: "停产台历", category: "广告制作", price: 99, stock: 50, active: false }),
  ],
  suppliers: [supplier({ name: "恒丰纸业" }), supplier({ id: "sup_2", name: "华东纸业" })],
};
