import { expect, test } from "vitest";
import { orderLedgerEntries } from "../../../core/cashFlow";
import { netReceived } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { account } from "../../../core/records/samples/money";
import { order, orderItem, payment } from "../../../core/records/samples/order";
import type { User } from "../../../core/records/user";
import { buildOrder } from "./buildOrder";
import { changeLine, formOfOrder, type OrderForm } from "./orderForm";
import { payBackNow, proposePayBack } from "./paidBack";
import { enterReceived } from "./settlement";
import { findWrongPayments } from "./wrongPayments";

const owner = { id: "usr_owner", name: "林晓", role: "owner" } as User;
const accounts = [account({ id: "drawer" }), account({ id: "bank" })];
const items = [orderItem({ price: 100, amount: 100, cost: 30 })];
const sums = { items, grossAmount: 100, totalAmount: 100, receivedAmount: 100, unpaidAmount: 0, costAmount: 30 };
const paid = order({
  ...sums,
  status: "paid",
  accountId: "drawer",
  payMethod: "现金",
  businessDate: "2025-01-20 10:00",
});
const payments = [
  payment({ id: "p1", amount: 60, accountId: "drawer", payMethod: "现金", date: "2025-01-20" }),
  payment({ id: "p2", amount: 40, accountId: "bank", payMethod: "银行转账", date: "2025-01-21" }),
];

const at = (price: number) => (form: OrderForm) => changeLine(form, 0, { price });
const receive = (cash: number) => (form: OrderForm) => ({ ...form, settlement: enterReceived(form.settlement, cash) });
const fromBank = (form: OrderForm) => ({ ...form, accountId: "bank", payMethod: "银行转账" });

/** What came and went on each day: the money of January is in the books of January. */
test.each<[string, Partial<Order>, ((form: OrderForm) => OrderForm)[], Partial<Order>, string[]]>([
  ["a lower price", {}, [at(80)], { unpaidAmount: 0 }, ["01-20 drawer +100", "03-02 bank -20"]],
  ["the whole price", {}, [at(0)], { unpaidAmount: 0, costAmount: 0 }, ["01-20 drawer +100", "03-02 bank -100"]],
  ["less received", {}, [receive(70)], { unpaidAmount: 30 }, ["01-20 drawer +100", "03-02 bank -30"]],
  ["another account with it", {}, [at(80), fromBank], { unpaidAmount: 0 }, ["01-20 drawer +100", "03-02 bank -20"]],
  [
    "money of two accounts",
    { payments, accountId: "bank", payMethod: "银行转账" },
    [at(50)],
    { unpaidAmount: 0 },
    ["01-20 drawer +60", "01-20 bank +40", "03-02 bank -50"],
  ],
  [
    "money beside the balance, which gets its own back",
    { prepayAmount: 50, customerId: "c1" },
    [at(30)],
    { unpaidAmount: 0, prepayAmount: 30 },
    ["01-20 drawer +50", "03-02 bank -50"],
  ],
])("paid back now: %s", (_, fields, edits, changed, moves) => {
  const stored = order({ ...paid, ...fields });
  const form = edits.reduce((edited, edit) => edit(edited), formOfOrder(stored));
  const now = "2025-03-02 09:30:00";
  const code = { text: "", error: "" };
  const built = buildOrder(form, "plain", {
    ...{ code, accounts, now, user: owner, today: "2025-03-02", availablePrepay: stored.prepayAmount },
  });
  const edited = built.order!;
  const booked = payBackNow(stored, edited, { id: "r1", payMethod: "银行转账", accountId: "bank" }, owner);

  expect(booked).toMatchObject({ ...changed, totalAmount: edited.totalAmount, updatedAt: now });
  expect(netReceived(booked)).toBe(netReceived(edited));
  expect(
    orderLedgerEntries(booked).map(
      ({ date, accountId, direction, amount }) =>
        `${date.slice(5)} ${accountId} ${direction === "in" ? "+" : "-"}${amount}`,
    ),
  ).toEqual(moves);

  // The price goes up again: the customer owes the difference, and nothing twice.
  const again = buildOrder(changeLine(formOfOrder(booked), 0, { price: 120 }), "plain", {
    ...{ code, accounts, now, user: owner, today: "2025-03-02", availablePrepay: booked.prepayAmount },
  });
  expect(again.order!.unpaidAmount).toBe(120 - netReceived(booked));
});

test.each([
  ["all of it on its own day", {}, 70, "2025-01-20"],
  ["the rest later", { payments }, 70, "2025-01-21"],
  ["the rest later, and none of it is left", { payments }, 0, "2025-01-20"],
])("the day whose money would be less, of an order that was paid %s", (_, fields, receivedAmount, day) => {
  const stored = order({ ...paid, ...fields });
  expect(proposePayBack(stored, { ...stored, receivedAmount }, accounts).day).toBe(day);
});

const three = [
  payment({ id: "p1", amount: 50, accountId: "drawer", payMethod: "现金", date: "2025-01-20" }),
  payment({ id: "p2", amount: 30, accountId: "bank", payMethod: "银行转账", date: "2025-01-21" }),
  payment({ id: "p3", amount: 20, accountId: "drawer", payMethod: "现金", date: "2025-01-22" }),
];

test.each<[string, Partial<Order>, number, string[], string, string[]]>([
  ["the one of that sum", {}, 70, ["银行转账 30.00", "最后", "现金 50.00"], "2025-01-21", ["drawer 70"]],
  ["the latest", {}, 90, ["现金 20.00", "银行转账 30.00", "现金 50.00"], "2025-01-22", ["drawer 60", "bank 30"]],
  ["several", {}, 60, ["最后", "现金 50.00"], "2025-01-21", ["drawer 50", "bank 10"]],
  [
    "the last one of its account",
    { accountId: "bank", payMethod: "银行转账", payments: three.slice(0, 2), receivedAmount: 80 },
    50,
    ["银行转账 30.00", "现金 50.00"],
    "2025-01-21",
    ["drawer 50"],
  ],
])("money that never came in leaves its own payment: %s", (_, fields, left, texts, day, accountsAfter) => {
  const stored = order({ ...paid, payments: three, ...fields });
  const found = findWrongPayments(stored, left);
  expect(found.map(({ text }) => text.replace(/^2025\S+ |收的几笔/g, ""))).toEqual(texts);
  const { order: edited } = buildOrder(receive(left)(formOfOrder(stored)), "plain", {
    ...{ code: { text: "", error: "" }, accounts, now: "2025-03-02 09:30:00", user: owner, today: "2025-03-02" },
    ...{ availablePrepay: 0, wrongPayment: found[0]?.place },
  });
  expect(edited).toMatchObject({ receivedAmount: left });
  expect(proposePayBack(stored, edited!, accounts).day).toBe(day);
  expect(orderLedgerEntries(edited!).map(({ accountId, amount }) => `${accountId} ${amount}`)).toEqual(accountsAfter);
});
