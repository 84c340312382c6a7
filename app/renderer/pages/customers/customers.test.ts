import { expect, test } from "vitest";
import { prepayLedgerEntries } from "../../core/cashFlow";
import { customer, prepay } from "../../core/records/samples/customer";
import { account } from "../../core/records/samples/money";
import { order } from "../../core/records/samples/order";
import { addTags, finishCustomer, openCustomer, setPrice } from "./customerForm";
import { isOverLimit, listCustomers, tellOtherDebt } from "./customerList";
import {
  doubtPrepaidTwice,
  finishPrepay,
  openingPrepay,
  prepayForm,
  prepayLines,
  prepayMovements,
  prepaySums,
  reversalForm,
  withoutReversed,
} from "./prepayForm";

test("a customer's orders are those that point to it, and those of its name that point to nobody", () => {
  const customers = [
    customer({ id: "sky", name: "蓝天", creditLimit: 100 }),
    customer({ id: "dawn", name: "晨光 ", creditLimit: 100 }),
    // Another one under the name that the first had before.
    customer({ id: "new", name: "蓝天旧名" }),
  ];
  const orders = [
    order({
      id: "o1",
      customerId: "sky",
      customerName: "蓝天旧名",
      totalAmount: 50,
      unpaidAmount: 0.1,
      prepayAmount: 20,
    }),
    order({ customerName: "蓝天", totalAmount: 500, unpaidAmount: 500 }),
    order({ customerName: " 晨光", totalAmount: 99.9, unpaidAmount: 99.9, businessDate: "2025-03-02 10:00" }),
    order({ customerName: "晨光", totalAmount: 0.2, unpaidAmount: 0.2, businessDate: "2025-03-01 10:00" }),
  ];
  const lines = listCustomers(customers, orders, [prepay({ customerId: "sky", amount: 500 })]);
  expect(
    lines.map(({ id, stat, prepaid }) => [id, stat.count, stat.amount, stat.unpaid, stat.lastDate, prepaid]),
  ).toEqual([
    ["sky", 2, 550, 500.1, "2025-03-01", 480],
    ["dawn", 2, 100.1, 100.1, "2025-03-02", 0],
    ["new", 0, 0, 0, "", 0],
  ]);
  expect(lines.map(isOverLimit)).toEqual([true, true, false]);
});

test("of two customers of one name only the one who ordered owes money", () => {
  const customers = [customer({ id: "first", name: "李娜" }), customer({ id: "second", name: "李娜 " })];
  const orders = [order({ customerId: "second", customerName: "李娜", unpaidAmount: 71 })];
  const lines = listCustomers(customers, orders, []);
  expect(lines.map(({ id, stat }) => [id, stat.count, stat.unpaid]).sort()).toEqual([
    ["first", 0, 0],
    ["second", 1, 71],
  ]);
});

test.each([
  ["an emptied rate is the full price", { discountRate: 0 }, { discountRate: 100 }],
  ["a rate stays", { discountRate: 85, creditDays: 0 }, { discountRate: 85, creditDays: 0 }],
  [
    "an emptied price falls away",
    { prices: setPrice([{ productId: "a", price: 2 }], "b", 0) },
    { prices: [{ productId: "a", price: 2 }] },
  ],
  ["the name loses its blanks", { name: " 蓝天 " }, { name: "蓝天" }],
])("when a customer is saved, %s", (_, typed, saved) => {
  const form = openCustomer(customer(typed));
  expect(finishCustomer(form)).toEqual({ customer: { ...form, ...saved } });
});

test("a customer without a name is refused, and 9.5 typed for 九五折: every order would cost a tenth", () => {
  expect(finishCustomer(openCustomer(customer({ name: " " })))).toEqual({ refusal: "请填写客户名称" });
  const slipped = customer({ discountRate: 9.5 });
  expect(finishCustomer(openCustomer(slipped))).toEqual({ refusal: "协议折扣率：9.5 折请填 95" });
  expect(finishCustomer(openCustomer(slipped), slipped)).toHaveProperty("customer");
});

test("typed tags are added once each, and a product has one price", () => {
  expect(addTags(["急件"], "老客户，急件、 老客户,")).toEqual(["急件", "老客户"]);
  expect(setPrice([{ productId: "a", price: 1 }], "a", 0.085)).toEqual([{ productId: "a", price: 0.085 }]);
});

const MOVEMENTS = [
  prepay({ id: "1", amount: 500, date: "2025-03-01", createdAt: "2025-03-01 09:00:00" }),
  prepay({ id: "2", amount: 100, kind: "refund", date: "2025-03-01", createdAt: "2025-03-01 10:00:00" }),
  prepay({ id: "3", amount: 9, customerId: "other" }),
];

test("the prepaid money of a customer is told in its parts, the latest movement first", () => {
  const orders = [order({ customerId: "cus_1", prepayAmount: 150 }), order({ prepayAmount: 7 })];
  expect(prepaySums("cus_1", MOVEMENTS, orders)).toEqual({ recharged: 500, refunded: 100, used: 150, balance: 250 });
  expect(prepayMovements("cus_1", MOVEMENTS).map(({ id }) => id)).toEqual(["2", "1"]);
});

test.each([
  [{ amount: 0.004 }, "请填写大于 0 的金额"],
  [{ amount: 5, date: "0026-12-31" }, "请填写完整的日期，年份用四位数"],
  [{ amount: 5, accountId: "" }, "请选择资金账户：钱从哪儿进、从哪儿出要对得上"],
  [{ amount: 5, payMethod: "月结挂账" }, "结算方式是「月结挂账」，没有钱进出；请选择实际的收付方式"],
  [{ amount: 250.02, kind: "refund" as const }, "退款不能超过当前余额 250.00 元"],
])("a movement %j is refused", (typed, refusal) => {
  const form = { ...prepayForm([account()]), ...typed };
  expect(finishPrepay(form, customer(), 250)).toEqual({ refusal });
});

test("a wrong opening balance is put right without money leaving the till", () => {
  const opening = prepay({ id: "old", amount: 500, date: "2024-12-31", opening: true });
  const correct = (amount: number, used = 0) =>
    finishPrepay({ ...prepayForm([account()]), kind: "correction", amount }, customer(), 500 - used, null, {
      amount: 500,
      date: "2024-12-31",
      corrections: 0,
    });
  const corrected = correct(300);
  if ("refusal" in corrected) throw new Error(corrected.refusal);
  const prepays = [opening, corrected.prepay];
  expect(prepays.flatMap(prepayLedgerEntries)).toEqual([]);
  expect(prepaySums("cus_1", prepays, [])).toEqual({ recharged: 300, refunded: 0, used: 0, balance: 300 });
  expect(openingPrepay("cus_1", prepays)).toEqual({ amount: 300, date: "2024-12-31", corrections: 1 });
  expect(correct(500)).toEqual({ refusal: "期初预存已经是 500.00 元" });
  expect(correct(300, 400)).toEqual({ refusal: "已经用掉了一部分，期初预存不能少于 400.00 元" });
});

test("what a customer had paid in before this ledger began is told without money moving", () => {
  expect(openingPrepay("cus_1", [])).toBeUndefined();
  const form = { ...prepayForm([account()]), kind: "correction", amount: 500 } as const;
  const finished = finishPrepay(form, customer(), -500, null, openingPrepay("cus_1", [], true));
  expect(finished).toMatchObject({ prepay: { kind: "recharge", amount: 500, accountId: "", opening: true } });
});

test.each([
  ["recharge", "refund"],
  ["refund", "recharge"],
] as const)("a wrong %s is taken back from where it was booked, and no more than that", (kind, opposite) => {
  const where = { date: "2025-03-01", paidOn: "2025-03-02", accountId: "cash", payMethod: "现金" };
  const form = reversalForm(prepay({ kind, amount: 500, ...where }), [account({ id: "wechat" })]);
  expect(finishPrepay(form, customer(), 500)).toMatchObject({ prepay: { kind: opposite, amount: 500, ...where } });
  expect(finishPrepay({ ...form, amount: 501 }, customer(), 900)).toHaveProperty("refusal");
});

test("an entry is taken back also where its day, way to pay or account is what is wrong with it", () => {
  const where = { date: "2999-03-01", accountId: "", payMethod: "无" };
  const form = reversalForm(prepay({ kind: "recharge", amount: 500, ...where }), [account()]);
  expect(finishPrepay(form, customer(), 500)).toMatchObject({ prepay: { amount: 500, ...where } });
});

test("what was taken back of a movement is not taken back again, and was never paid", () => {
  const wrong = prepay({ id: "wrong", kind: "recharge", amount: 5000, accountId: "acc_1" });
  const reversed = finishPrepay({ ...reversalForm(wrong, [account()]), amount: 4500 }, customer(), 5000);
  if ("refusal" in reversed) throw new Error(reversed.refusal);
  const prepays = [wrong, reversed.prepay];
  expect(reversalForm(wrong, [account()], prepays)).toMatchObject({ amount: 500, wrong });
  expect(withoutReversed(wrong, prepays).amount).toBe(500);
  expect(prepaySums("cus_1", prepays, [])).toEqual({ recharged: 500, refunded: 0, used: 0, balance: 500 });
});

test("the same money on the same day is doubted, unless the first one was taken back", () => {
  const known = prepay({ id: "1", amount: 300, operatorName: "小林" });
  const form = { ...prepayForm([account()]), amount: 300, date: known.date };
  const doubts = [form, { ...form, amount: 200 }, { ...form, kind: "refund" as const }, { ...form, id: "1" }];
  expect(doubts.map((typed) => doubtPrepaidTwice(typed, [known]).slice(0, 2))).toEqual(["小林", "", "", ""]);
  expect(doubtPrepaidTwice(form, [known, prepay({ id: "2", amount: 300, kind: "refund", reverses: "1" })])).toBe("");
});

test("a second try of a recharge is the same movement", () => {
  const form = { ...prepayForm([account({ id: "cash" })]), amount: 300.005, date: "" };
  const [first, second] = [finishPrepay(form, customer(), 0), finishPrepay(form, customer(), 0)];
  expect(first).toMatchObject({ prepay: { id: form.id, amount: 300.01, accountId: "cash", kind: "recharge" } });
  expect(second).toMatchObject({ prepay: { id: form.id } });
});

test("the orders that used prepaid money stand among its movements", () => {
  const paidIn = prepay({ amount: 100, date: "2025-03-01" });
  const used = order({
    id: "used",
    code: "GD7",
    customerId: "cus_1",
    prepayAmount: 60,
    businessDate: "2025-03-02 10:00",
  });
  const others = [order({ customerId: "cus_1" }), order({ customerId: "cus_2", prepayAmount: 5 })];
  expect(prepayLines([paidIn], "cus_1", [used, ...others])).toMatchObject([
    { remark: "GD7", kind: "refund", amount: 60, date: "2025-03-02" },
    { movement: paidIn },
  ]);
});

test.each([
  [["散客"], "散客另欠 30.00"],
  [["新客"], "未建档的客户另欠 30.00"],
  [["散客", "新客", "蓝天"], "散客和未建档的客户另欠 60.00"],
  [["蓝天"], ""],
])("of unpaid orders of %j the list tells: %s", (names, told) => {
  const orders = names.map((customerName) => order({ customerName, totalAmount: 30, unpaidAmount: 30 }));
  expect(tellOtherDebt(orders, listCustomers([customer({ id: "sky", name: "蓝天" })], orders, []))).toBe(told);
});
