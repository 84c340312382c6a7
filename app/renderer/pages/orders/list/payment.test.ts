import { expect, test } from "vitest";
import { orderLedgerEntries } from "../../../core/cashFlow";
import { payStatusLabel, withRefund } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { account } from "../../../core/records/samples/money";
import { order, payment, refund } from "../../../core/records/samples/order";
import type { User } from "../../../core/records/user";
import {
  type CollectForm,
  collect,
  collectForm,
  enterAmount,
  proposePayChoice,
  refundParts,
  splitAmount,
} from "./payment";

const person = (role: User["role"]) => ({ id: role, name: role, role }) as User;
const MARK = { id: "pay_1", createdAt: "2025-03-09 09:30:00" };
const [owner, staff] = [person("owner"), person("staff")];

const debt = (fields: Partial<Order> = {}) => order({ totalAmount: 100, unpaidAmount: 100, ...fields });

const pay = (stored: Order, form: Partial<CollectForm>, user = staff) =>
  collect(stored, { ...collectForm(stored, []), ...form }, user, MARK);

function booked(...[stored, form, user]: Parameters<typeof pay>) {
  const collection = pay(stored, form, user);
  if ("refusal" in collection) throw new Error(collection.refusal);
  return collection;
}

test("the whole debt settles the order", () => {
  const typed = { payMethod: "现金", accountId: "acc_1", note: " 当面 ", date: "2025-03-08" };
  const { order: paid, reason, done } = booked(debt(), typed);
  expect(paid).toMatchObject({ receivedAmount: 100, unpaidAmount: 0, status: "paid", payMethod: "现金" });
  expect(paid.payments).toMatchObject([
    {
      amount: 100,
      kind: "",
      diff: 0,
      payMethod: "现金",
      accountId: "acc_1",
      note: "当面",
      operatorId: "staff",
      date: "2025-03-08",
    },
  ]);
  expect(reason).toBe("登记收款 100.00 元，未结 0.00 元");
  expect(done).toBe("已登记收款 100.00，未结 0.00");
});

test.each<[string, Partial<Order>]>([
  ["an imported order", {}],
  ["an order that was edited", { payments: [payment({ amount: 15, accountId: "drawer" })] }],
])("money that %s has received stays on its account", (_, fields) => {
  const stored = debt({ receivedAmount: 40, unpaidAmount: 60, accountId: "drawer", payMethod: "现金", ...fields });
  const { order: paid } = booked(stored, { payMethod: "微信", accountId: "wechat" });
  expect(orderLedgerEntries(paid).map(({ accountId, amount }) => [accountId, amount])).toEqual([
    ["drawer", 40],
    ["wechat", 60],
  ]);
});

test("what was forgiven is the difference of that amount, and of no other", () => {
  const form = { ...collectForm(debt(), []), amount: 95, decision: "wipe", wipeReason: "老客户" } as const;
  const [open, forgiven] = [{ ...form, decision: null }, form].map((each) => splitAmount(debt(), each, true));
  expect([open?.unpaidAfter, forgiven?.unpaidAfter]).toEqual([5, 0]);
  expect(pay(debt(), enterAmount(form, 59), owner)).toHaveProperty("refusal");
});

test.each([
  ["2999-03-09", "还没到"],
  ["2024-03-09", "请核对年份"],
])("a payment of %s has a mistyped year", (date, refusal) => {
  const ordered = debt({ businessDate: "2025-03-08 10:00" });
  expect(pay(ordered, { date })).toMatchObject({ refusal: expect.stringContaining(refusal) });
});

test("nothing is collected on an order of a day that is still to come: no list would show it until then", () => {
  expect(pay(debt({ businessDate: "2999-03-08 10:00" }), {})).toMatchObject({
    refusal: expect.stringContaining("业务日期 2999-03-08 还没到"),
  });
});

test("money above the debt is change and never booked", () => {
  const { order: paid } = booked(debt(), { amount: 120 });
  expect(paid).toMatchObject({ receivedAmount: 100, unpaidAmount: 0, payments: [{ amount: 100 }] });
});

test("whoever pays a debt that was written off gets nothing back: it has to be owed again first", () => {
  const givenUp = debt({ totalAmount: 700, unpaidAmount: 200, writeOffAmount: 500 });
  expect(pay(givenUp, { amount: 700 })).toMatchObject({ refusal: expect.stringContaining("撤销核销") });
  expect(booked(givenUp, { amount: 200 }).order.receivedAmount).toBe(200);
});

test("staff may forgive a small remainder; the total stays", () => {
  const { order: paid, done } = booked(debt(), { amount: 99.5, decision: "wipe" });
  expect(paid).toMatchObject({ receivedAmount: 99.5, wipeAmount: 0.5, unpaidAmount: 0, status: "paid" });
  expect(paid.totalAmount).toBe(100);
  expect(paid.wipeApprovedBy).toBeUndefined();
  expect(done).toBe("已收款 99.50，自动抹零 0.50，单据已结清（应收仍为 100.00）");
});

test("what went back and is owed again is collected like any debt", () => {
  const refunded = withRefund(
    order({ totalAmount: 100, receivedAmount: 100 }),
    refund({ amount: 100, owedAgain: 100 }),
  );
  expect(refunded).toMatchObject({ unpaidAmount: 100, status: "unpaid" });
  expect(payStatusLabel(refunded)).toBe("未结清");
  const { order: paid } = booked(refunded, { amount: 99.5, decision: "wipe" });
  expect(paid).toMatchObject({ receivedAmount: 199.5, wipeAmount: 0.5, unpaidAmount: 0, status: "paid" });
});

test("what stays a debt is noted with its kind", () => {
  const { order: paid, reason } = booked(debt(), { amount: 95, decision: "keep", kind: "deposit" });
  expect(paid).toMatchObject({
    status: "partial",
    unpaidAmount: 5,
    payments: [{ amount: 95, kind: "deposit", diff: 5 }],
  });
  expect(reason).toBe("登记收款 95.00 元（部分结算 · 定金，未结 5.00 元）");

  const { order: promised } = booked(debt(), { amount: 0, decision: "keep", kind: "credit" });
  expect(promised).toMatchObject({ status: "unpaid", unpaidAmount: 100, payments: [{ amount: 0, diff: 100 }] });
});

test("staff who may not forgive a difference are not asked about it", () => {
  expect(booked(debt(), { amount: 95 }, staff).order).toMatchObject({
    unpaidAmount: 5,
    payments: [{ amount: 95, diff: 5 }],
  });
  expect(pay(debt(), { amount: 0 }, staff)).toHaveProperty("refusal");
});

test("the owner forgives more, with a reason that stays on the order", () => {
  const { order: paid } = booked(debt(), { amount: 95, decision: "wipe", wipeReason: " 老客户 " }, owner);
  expect(paid).toMatchObject({ wipeAmount: 5, wipeReason: "老客户", wipeApprovedBy: "owner", unpaidAmount: 0 });
});

test.each<[string, Order, Partial<CollectForm>, User, string]>([
  ["a difference without a decision", debt(), { amount: 95 }, owner, "请先选好这笔差额怎么算：算抹零 还是 算欠款"],
  [
    "nothing paid",
    debt(),
    { amount: 0, decision: "wipe" },
    owner,
    "实收为 0 时不能抹零结清，请选择「算欠款」或先登记部分收款",
  ],
  ["too much for staff", debt(), { amount: 95, decision: "wipe" }, staff, "抹零超过 1 元需店长操作；当前只能记为欠款"],
  ["no reason", debt(), { amount: 95, decision: "wipe", wipeReason: " " }, owner, "抹零超过 1 元请填写原因"],
  [
    "a second small remainder",
    debt({ receivedAmount: 20, wipeAmount: 0.8, unpaidAmount: 79.2 }),
    { amount: 78.7, decision: "wipe" },
    staff,
    "抹零超过 1 元需店长操作；当前只能记为欠款",
  ],
  ["nothing open", debt({ unpaidAmount: 0 }), {}, staff, "该单据已结清，无需收款"],
  [
    "an order that was approved meanwhile",
    debt({ code: "GD1", auditStatus: "approved" }),
    {},
    staff,
    "单据 GD1 已审核，员工不能再收款；钱已经收了的，请店长来登记",
  ],
  [
    "money on account",
    debt({}),
    { payMethod: "月结挂账" },
    staff,
    "结算方式是「月结挂账」，没有钱进账；请选择实际到账方式",
  ],
  [
    "money that came in no way",
    debt({}),
    { payMethod: "无" },
    staff,
    "结算方式是「无」，没有钱进账；请选择实际到账方式",
  ],
])("refused: %s", (_, stored, form, user, refusal) => {
  expect(pay(stored, form, user)).toEqual({ refusal });
});

test.each([
  ["月结挂账", "", "微信", "wx"],
  ["月结挂账", "bank", "微信", "wx"],
  ["欠", "", "微信", "wx"],
  ["现金", "", "现金", "cash"],
  ["现金", "bank", "现金", "bank"],
  ["现金", "closed", "现金", "cash"],
])("an order on %s with the account %j proposes %s to %s", (payMethod, accountId, method, proposed) => {
  const accounts = [
    account({ id: "wx", name: "微信零钱" }),
    account({ id: "cash", name: "现金抽屉" }),
    account({ id: "bank", name: "对公账户" }),
    account({ id: "closed", name: "旧账户", active: false }),
  ];
  expect(proposePayChoice(order({ payMethod, accountId }), accounts)).toEqual({
    payMethod: method,
    accountId: proposed,
  });
});

test("money that came in two ways goes back by each, and what is left by the way that it came", () => {
  const payments = [
    payment({ amount: 100, payMethod: "现金", accountId: "drawer" }),
    payment({ amount: 50, payMethod: "微信", accountId: "wechat" }),
  ];
  const accounts = ["drawer", "wechat"].map((id) => account({ id }));
  const mixed = order({ payMethod: "微信", accountId: "wechat", receivedAmount: 150, payments });
  const [wechat, cash] = [
    { payMethod: "微信", accountId: "wechat", amount: 50 },
    { payMethod: "现金", accountId: "drawer", amount: 100 },
  ];
  expect(refundParts(mixed, accounts)).toEqual([wechat, cash]);
  expect(refundParts({ ...mixed, refunds: [refund(wechat)] }, accounts)).toEqual([cash]);
});
