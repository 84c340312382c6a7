import { expect, test } from "vitest";
import { withRefund } from "../core/orderMath";
import { bookPayment, prepaidNote } from "../core/payments";
import type { Expense } from "../core/records/money";
import type { Order } from "../core/records/order";
import type { Product } from "../core/records/product";
import type { Purchase } from "../core/records/purchasing";
import { customer } from "../core/records/samples/customer";
import { expense } from "../core/records/samples/money";
import { order, orderItem, payment, refund } from "../core/records/samples/order";
import { product } from "../core/records/samples/product";
import { purchase, purchaseItem } from "../core/records/samples/purchasing";
import type { OutboxOp, RecordData, SyncEntity, SyncOpResult } from "../core/records/sync";
import { lossEntry, rejectionOf, settlementOf } from "./uploadOutcome";

const base = order({ totalAmount: 100, receivedAmount: 20, unpaidAmount: 80, payments: [payment({ amount: 20 })] });
const paid = (amount: number, from = base): Order =>
  bookPayment(from, payment({ id: `pay_${amount}`, amount, payMethod: "现金", accountId: "till" }), null);
const refunded = (amount: number, from = base): Order => ({
  ...from,
  refunds: [refund({ id: `rfd_${amount}`, amount, payMethod: "微信" })],
  refundedAmount: amount,
});
const voided = (amount: number): Order => ({
  ...refunded(amount),
  refunds: [refund({ id: `rfd_${amount}`, amount, payMethod: "微信", voidedAt: "2025-03-03 10:00:00" })],
  refundedAmount: 0,
});

const queued = (mine: Order | Product, from: Order | Product = base): OutboxOp => ({
  id: "op",
  entity: from === base ? "orders" : "products",
  recordId: from.id,
  op: "upsert",
  version: 1,
  data: { ...mine },
  at: "",
  shopId: "s",
  base: { ...from },
});
const conflictWith = (theirs: Order | Product): SyncOpResult => ({
  id: base.id,
  status: "conflict",
  version: 2,
  data: { ...theirs },
});

const renamed = (from: Order) => ({ ...from, taskName: "办公室改的" });

const dearer = { items: [orderItem({ name: "海报", amount: 150 })], grossAmount: 150, totalAmount: 150 };

test.each([
  ["a payment is booked on the newer order", paid(30), renamed(base), { receivedAmount: 50, unpaidAmount: 50 }, null],
  [
    "one typed into the order's form is, too, and nothing else is lost",
    { ...paid(30), operatorId: "li", operatorName: "小李" },
    renamed(base),
    { receivedAmount: 50 },
    null,
  ],
  ["two that both fit stay", paid(30), paid(50), { receivedAmount: 100, unpaidAmount: 0, status: "paid" }, null],
  ["one that is there already is not booked twice", paid(30), renamed(paid(30)), undefined, null],
  ["one that no longer fits is named", paid(30), paid(60), undefined, "收款 30.00 现金 未能同步"],
  ["a refund is booked, too", refunded(5), renamed(base), { refundedAmount: 5, receivedAmount: 20 }, null],
  ["more than is there is not paid back", refunded(15), refunded(10), undefined, "退款 15.00 微信 未能同步"],
  ["a refund that was voided is voided there, too", voided(5), renamed(refunded(5)), { refundedAmount: 0 }, null],
  [
    "an account that was put right is told as lost",
    { ...base, accountId: "till" },
    renamed(base),
    undefined,
    undefined,
  ],
  [
    "printing in the same second counts, too",
    { ...base, printCount: 1, printMark: "柜台" },
    { ...base, printCount: 1, printMark: "办公室" },
    { printCount: 2 },
    null,
  ],
  ["printing is counted on", { ...base, printCount: 2 }, { ...base, printCount: 3 }, { printCount: 5 }, null],
  [
    "what was typed as well stays",
    { ...paid(30), remark: "柜台" },
    renamed(base),
    { remark: "柜台", receivedAmount: 50 },
    null,
  ],
  [
    "what both have written is told as lost",
    { ...paid(30), remark: "柜台" },
    { ...base, remark: "办公室" },
    { remark: "办公室", receivedAmount: 50 },
    undefined,
  ],
  [
    "new lines stay on an order that was paid meanwhile",
    { ...paid(30), ...dearer },
    renamed(paid(80)),
    { ...dearer, receivedAmount: 130, unpaidAmount: 20, status: "partial" },
    null,
  ],
  [
    "lines that both have changed are told as lost",
    { ...base, ...dearer },
    { ...base, items: [orderItem()] },
    undefined,
    undefined,
  ],
  [
    "prepaid money is not taken again",
    {
      ...paid(30),
      payments: [...(base.payments ?? []), payment({ id: "p", amount: 30, note: `收款${prepaidNote(30)}` })],
    },
    renamed(base),
    undefined,
    "收款 30.00 微信 未能同步",
  ],
  [
    "an account that was put right before the payment is told as lost",
    paid(30, { ...base, accountId: "wechat", payments: [payment({ amount: 20, accountId: "wechat" })] }),
    renamed(base),
    { receivedAmount: 50 },
    undefined,
  ],
])("offline money meets another device's change: %s", (_, mine, theirs, next, told) => {
  const settlement = settlementOf(queued(mine), conflictWith(theirs));
  expect(settlement?.held).toEqual({ data: { ...theirs }, version: 2 });
  if (next) expect(settlement?.next).toMatchObject({ taskName: theirs.taskName, ...next });
  else expect(settlement?.next).toBeUndefined();
  expect(settlement?.issue).toEqual(
    told === null ? undefined : { reason: "conflict", ...(told && { lostMoney: [told] }) },
  );
});

test("a new order that had arrived without an answer is not told as lost once others have changed it", () => {
  const isNew = { version: 0, base: undefined, sent: { log: { ...base } } };
  const settle = (mine: Order) => settlementOf({ ...queued(mine), ...isNew }, conflictWith(paid(50)));
  expect(settle(base)).toEqual({ held: { data: { ...paid(50) }, version: 2 } });
  expect(settle(paid(30))).toMatchObject({ next: { receivedAmount: 100 } });
  expect(settle(paid(30))?.issue).toBeUndefined();
  expect(settle({ ...base, remark: "急" })).toMatchObject({ next: { remark: "急", receivedAmount: 70 } });
});

test("money that somebody else had taken as well is told with who took it: nobody can enter it again", () => {
  const collected = bookPayment(base, payment({ id: "p", amount: 80, payMethod: "微信" }), { id: "1", name: "陈店长" });
  const { issue } = settlementOf(queued(paid(80)), conflictWith(collected)) ?? {};
  expect(issue).toMatchObject({ message: "陈店长已收 80.00 微信", lostMoney: ["收款 80.00 现金 未能同步"] });
});

test("what staff added to an order that was approved meanwhile waits for the owner, who reads it", () => {
  const items = [...base.items, orderItem({ name: "画册", qty: 2, price: 25, amount: 50 })];
  const op = { ...queued({ ...base, items, totalAmount: 150 }), authors: [li] };
  const settlement = settlementOf(op, conflictWith({ ...base, auditStatus: "approved" }));
  expect(settlement?.issue).toMatchObject({
    message: "店长已审核这张单",
    typed: { text: expect.stringMatching(/^画册/) },
  });
  expect(lossEntry(op, settlement!)?.forOwner).toMatch(/^小林离线时记的；画册.*请您补上$/);
});

test("a change that had arrived without an answer is not told as lost once others have changed something else", () => {
  const mine = { ...base, remark: "急", requirement: "覆膜" };
  const by = { ...queued(mine), authors: [{ id: "li", name: "小李", role: "staff" as const }] };
  expect(settlementOf(by, conflictWith(renamed(mine)))?.issue).toBeUndefined();
  const { issue } = settlementOf(by, conflictWith({ ...mine, requirement: "不覆膜" })) ?? {};
  expect(issue?.typed?.text).toMatch(/^[^；]*覆膜$/);
});

const paper = product({ stock: 300, cost: 0.5, price: 1, updatedAt: "2025-03-01 09:00:00" });
const bought = (stock: number, cost: number, hour: number): Product => ({
  ...paper,
  stock,
  cost,
  stockMarks: [`delivery-at-${hour}`],
  updatedAt: `2025-03-02 ${hour}:00:00`,
});

test.each([
  ["two deliveries add up, and the later one gives the cost", bought(350, 0.7, 12), bought(340, 0.8, 10), [390, 0.7]],
  ["the earlier one leaves the cost", bought(350, 0.7, 10), bought(340, 0.8, 12), [390, 0.8]],
  ["a new price leaves the stock", bought(350, 0.7, 10), { ...bought(300, 0.5, 12), price: 2 }, [350, 0.7]],
])("goods bought offline meet another device's change: %s", (_, mine, theirs, [stock, cost]) => {
  const settlement = settlementOf(queued(mine, paper), conflictWith(theirs));
  const stockMarks = [mine, theirs].flatMap((each) => each.stockMarks);
  const next = { ...theirs, stock, cost, stockMarks };
  expect(settlement).toEqual({ held: { data: { ...theirs }, version: 2 }, next });
  expect(settlementOf(queued(mine, paper), conflictWith(next as Product))).toEqual({
    held: { data: next, version: 2 },
  });
  // What else was typed stays, unless somebody else has typed just that: then it is told as lost.
  const priced = settlementOf(queued({ ...mine, price: 9 }, paper), conflictWith(theirs));
  const isFree = theirs.price === paper.price;
  expect(priced).toMatchObject({ next: { stock, price: isFree ? 9 : theirs.price } });
  expect(priced?.issue).toEqual(isFree ? undefined : { reason: "conflict" });
});

test("an entry for money that the order had already received is not booked again", () => {
  const imported = { ...base, accountId: "drawer", payments: [] };
  const noted = { ...imported, payments: [payment({ id: "earlier", amount: 20 })] };
  const settlement = settlementOf(
    { ...queued(paid(30, noted)), base: { ...imported } },
    conflictWith(renamed(imported)),
  );
  expect(settlement?.next).toMatchObject({ receivedAmount: 50, unpaidAmount: 50 });
  // Nor does it move to the account of the new payment.
  expect(settlement?.next?.payments).toMatchObject([
    { amount: 20, accountId: "drawer" },
    { amount: 30, accountId: "till" },
  ]);
});

test("what was paid back offline and then paid anew stays so on the newer order", () => {
  const settled = paid(80);
  const back = withRefund(
    settled,
    refund({ id: "wrong", amount: 80, owedAgain: 80, createdAt: "2025-03-03 10:00:00" }),
  );
  const again = payment({ id: "again", amount: 80, payMethod: "现金", createdAt: "2025-03-03 10:01:00" });
  const mine = bookPayment(back, again, null);
  const settlement = settlementOf({ ...queued(mine), base: { ...settled } }, conflictWith(renamed(settled)));
  expect(settlement?.next).toMatchObject({ receivedAmount: 180, refundedAmount: 80, unpaidAmount: 0 });
  expect(settlement?.issue).toBeUndefined();
});

const li = { id: "li", name: "小林", role: "staff" as const };
const bill = purchase({ totalAmount: 100, unpaidAmount: 100, payMethod: "银行转账", accountId: "bank" });
const drawer = { payMethod: "现金", accountId: "till" };
const payOff = (paidAmount: number, at: string, from = bill): Purchase => {
  const unpaidAmount = from.totalAmount - paidAmount;
  const payment = { ...drawer, amount: paidAmount, createdAt: at, operatorName: "小林" };
  return { ...from, ...drawer, paidAmount, unpaidAmount, payments: [payment], updatedAt: at };
};
const owed = expense({ amount: 80, settled: false, accountId: "bank" });
const settledAt = (paidAt: string): Expense => ({ ...owed, ...drawer, settled: true, paidAt, updatedAt: paidAt });
const [now, later] = ["2025-03-03 10:00:00", "2025-03-03 11:00:00"];
const fewer = { items: [purchaseItem({ qty: 5, amount: 20 })], totalAmount: 20, unpaidAmount: 20 };
const shop = customer({ phone: "1", discountRate: 90 });

test.each<[string, SyncEntity, object, object, object, object | undefined, string[] | undefined | null]>([
  [
    "a purchase and a remark",
    "purchases",
    bill,
    payOff(25, now),
    { ...bill, remark: "急" },
    { remark: "急", unpaidAmount: 75 },
    null,
  ],
  [
    "two parts of a purchase",
    "purchases",
    bill,
    payOff(25, now),
    payOff(30, later),
    { paidAmount: 55, unpaidAmount: 45 },
    null,
  ],
  [
    "a purchase that was lowered",
    "purchases",
    bill,
    payOff(25, now),
    { ...bill, ...fewer },
    { ...fewer, paidAmount: 20, overpaidAmount: 5, unpaidAmount: 0 },
    null,
  ],
  [
    "new goods and a part of a purchase",
    "purchases",
    bill,
    { ...bill, ...fewer },
    payOff(30, later),
    { ...fewer, paidAmount: 20, overpaidAmount: 10, unpaidAmount: 0 },
    null,
  ],
  [
    "a purchase that is paid",
    "purchases",
    bill,
    payOff(25, now),
    payOff(100, later),
    undefined,
    ["付款 25.00 现金 未能同步"],
  ],
  [
    "an expense and a remark",
    "expenses",
    owed,
    settledAt(now),
    { ...owed, remark: "急" },
    { ...drawer, settled: true, remark: "急" },
    null,
  ],
  [
    "an expense that is paid",
    "expenses",
    owed,
    settledAt(now),
    { ...settledAt(later), paidBy: { id: "chen", name: "陈店长" } },
    undefined,
    ["付款 80.00 现金 未能同步"],
  ],
  [
    "an expense that costs more",
    "expenses",
    owed,
    settledAt(now),
    { ...owed, amount: 85 },
    undefined,
    ["付款 80.00 现金 未能同步"],
  ],
  [
    "a customer's boxes",
    "customers",
    shop,
    { ...shop, phone: "2", address: "南门" },
    { ...shop, phone: "3", discountRate: undefined },
    { phone: "3", address: "南门" },
    undefined,
  ],
])(
  "what was done offline and by somebody else is put together, or told: %s",
  (_, entity, from, mine, theirs, next, lost) => {
    const op = { ...queued(mine as Order, from as Order), entity, authors: [li] };
    const settlement = settlementOf(op, conflictWith(theirs as Order));
    if (next) expect(settlement?.next).toMatchObject(next);
    else expect(settlement?.next).toBeUndefined();
    expect(settlement?.next?.discountRate).toBeUndefined();
    if (lost === null) expect(settlement?.issue).toBeUndefined();
    else
      expect(settlement?.issue).toMatchObject(
        lost ? { lostMoney: lost, typed: undefined } : { typed: { text: "电话 2" } },
      );
  },
);

test("money on an order that is gone, or whose change is refused, is named with the reason", () => {
  expect(settlementOf(queued(paid(30)), { id: base.id, status: "missing" })).toEqual({
    held: { version: 0 },
    issue: { reason: "missing", lostMoney: ["收款 30.00 现金 未能同步"] },
  });
  expect(rejectionOf(queued(paid(30)), "没有权限")).toEqual({
    held: { data: { ...base } as RecordData, version: 1 },
    issue: { reason: "rejected", message: "没有权限", lostMoney: ["收款 30.00 现金 未能同步"] },
  });
});
