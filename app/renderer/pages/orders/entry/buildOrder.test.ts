import { expect, test } from "vitest";
import { datePart } from "../../../core/basics/dates";
import { orderLedgerEntries } from "../../../core/cashFlow";
import { refundOfPrice, withRefund } from "../../../core/orderMath";
import { bookPayment, takenOut } from "../../../core/payments";
import type { Order, OrderItem } from "../../../core/records/order";
import { account } from "../../../core/records/samples/money";
import { order, orderItem, payment, refund } from "../../../core/records/samples/order";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import type { User } from "../../../core/records/user";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { draftAsSaved } from "../../../extract/drafts/quoteDraft";
import { orderOfQuote } from "../../../extract/drafts/quoteRevision";
import { readOrderDraft } from "../../../parts/handoff/orderDrafts";
import { buildOrder, findOwnPayment } from "./buildOrder";
import {
  beginningOf,
  blankForm,
  changeLine,
  changeSettlement,
  defaultDelivery,
  deleteLine,
  followOrder,
  formOfOrder,
  type OrderForm,
} from "./orderForm";
import { applyOrderDraft } from "./orderHandoffs";
import {
  cashBack,
  enterPrepay,
  enterReceived,
  NOTHING_PAID,
  payableByBalance,
  type SaveMode,
  type Settlement,
  settle,
  takeAlso,
  withinBalance,
  withoutPrepay,
} from "./settlement";

const NOW = "2025-03-02 09:30:00";
const user = (role: User["role"]) => ({ id: `usr_${role}`, name: "林晓", role }) as User;

const line = (amount: number, fields: Partial<OrderItem> = {}) => orderItem({ price: amount, amount, ...fields });

interface Counter {
  role?: User["role"];
  availablePrepay?: number;
  code?: { text: string; error: string };
  assignedTo?: string;
}

const build = (
  form: OrderForm,
  mode: SaveMode,
  { role = "owner", availablePrepay = 0, code, assignedTo }: Counter = {},
) =>
  buildOrder(form, mode, {
    user: user(role),
    now: NOW,
    today: datePart(NOW),
    availablePrepay,
    accounts: [account(), account({ id: "drawer" })],
    code: code ?? { text: "GD1", error: "" },
    assignedTo,
  });

/** The order that is stored, with nothing in the way. */
function save(form: OrderForm, mode: SaveMode, counter?: Counter): Order {
  const built = build(form, mode, counter);
  if (!built.order) throw new Error(built.error);
  return built.order;
}

/** Somebody types what the balance is to pay. */
const deduct = (form: OrderForm, prepay: number, availablePrepay: number): OrderForm => {
  const limits = { stored: form.stored, availablePrepay };
  const figures = settle(form.items, form.settlement, limits);
  return { ...form, settlement: enterPrepay(form.settlement, prepay, limits, figures) };
};

const newOrder = (total: number, settlement: Partial<Settlement> = {}): OrderForm =>
  changeSettlement({ ...blankForm([]), accountId: "drawer", items: [line(total)] }, settlement);

test("an order that was made of a quote has the quote's costs, and tells whose it is", () => {
  const items = [quoteItem({ name: "画册", qty: 2000, cost: 1.2, price: 2, amount: 4000 })];
  const quoted = draftAsSaved({ items: [], source: "local" }, quote({ id: "qte_1", items, totalAmount: 4000 }), []);
  const draft = readOrderDraft({ ...orderOfQuote(quoted, undefined), quoteId: quoted.savedAs })!;
  const known = { customers: [], products: [], accounts: [], prepaidBy: () => 0 };
  const { form } = applyOrderDraft(blankForm([]), draft, known);
  expect(save(form, "credit")).toMatchObject({ quoteId: "qte_1", totalAmount: 4000, costAmount: 2400 });
});

test.each([
  ["of the rest is booked beside it", 60, [60, 40], 60],
  ["of a paid order goes back, and leaves it where it was", 100, [100], 100],
])("what two people take at once %s", (_, theirs, amounts, back) => {
  const opened = save(newOrder(100), "credit");
  const paid = bookPayment(opened, payment({ amount: theirs, payMethod: "现金", accountId: "drawer" }), null);
  const followed = followOrder(formOfOrder(opened), beginningOf(opened, paid), paid);
  const form = takeAlso(followed, { amount: 100, payMethod: "微信", accountId: "acc_1" }, 0);
  const saved = save(form, "plain");
  expect(saved.payments?.map(({ amount }) => amount)).toEqual(amounts);
  expect(saved.payments?.[0]).toMatchObject({ payMethod: "现金", accountId: "drawer" });
  expect(cashBack(form.settlement, saved, paid)).toBe(back);
});

test("staff make an order cheaper out of what they took themselves, though a colleague has taken the rest", () => {
  const opened = save(newOrder(120), "credit");
  const take = (from: Order, amount: number, id: string, payMethod: string) =>
    bookPayment(from, payment({ id, amount, payMethod, accountId: id, createdAt: NOW }), { ...user("staff"), id });
  const own = user("staff").id;
  const stored = take(take(opened, 50, own, "现金"), 70, "boss", "微信");
  const form = { ...formOfOrder(stored), items: [line(90)] };
  const context = {
    user: user("staff"),
    now: NOW,
    today: datePart(NOW),
    availablePrepay: 0,
    accounts: [own, "boss"].map((id) => account({ id })),
  };
  const counter = { ...context, code: { text: "GD1", error: "" } };
  expect(buildOrder(form, "plain", counter).error).toContain("减少已收需店长操作");
  const wrongPayment = findOwnPayment(form, "plain", counter);
  const { order: saved } = buildOrder(form, "plain", { ...counter, wrongPayment });
  expect(saved?.payments?.map(({ amount }) => amount)).toEqual([20, 70]);
  expect(findOwnPayment({ ...form, items: [line(60)] }, "plain", counter)).toBeUndefined();
});

/** Somebody types a 0 as received. */
const withZero = (form: OrderForm): OrderForm => ({
  ...form,
  settlement: enterReceived(form.settlement, 0, true),
});

/** An order of 100 as it lies in the ledger. */
const storedOrder = (fields: Partial<Order> = {}) =>
  order({ items: [line(100)], grossAmount: 100, totalAmount: 100, accountId: "drawer", ...fields });

const withTotal = (form: OrderForm, total: number) => changeLine(form, 0, { price: total });

type Amounts = [received: number, wipe: number, unpaid: number, status: string];
const amountsOf = ({ receivedAmount, wipeAmount, unpaidAmount, status }: Order): Amounts => [
  receivedAmount,
  wipeAmount,
  unpaidAmount,
  status,
];

test.each<[string, OrderForm, SaveMode, Amounts]>([
  ["collecting without an amount takes all", newOrder(100), "collect", [100, 0, 0, "paid"]],
  ["collecting takes the amount that was typed", newOrder(100, { cash: 60 }), "collect", [60, 0, 40, "partial"]],
  ["a difference of cents is wiped", newOrder(100.8, { cash: 100 }), "plain", [100, 0.8, 0, "paid"]],
  ["a yuan is still wiped", newOrder(101, { cash: 100 }), "plain", [100, 1, 0, "paid"]],
  ["a cent more stays a debt", newOrder(101.01, { cash: 100 }), "plain", [100, 0, 1.01, "partial"]],
  ["a kept difference stays a debt", newOrder(100.8, { cash: 100, choice: "keep" }), "plain", [100, 0, 0.8, "partial"]],
  ["without money nothing is wiped", newOrder(0.6), "plain", [0, 0, 0.6, "unpaid"]],
  ["a 0 that was typed is what came in", withZero(newOrder(100)), "collect", [0, 0, 100, "unpaid"]],
  ["more than the price is not received", newOrder(100, { cash: 150 }), "plain", [100, 0, 0, "paid"]],
  [
    "the rate, then the discount; half a cent goes up",
    newOrder(123.45, { discountRate: 90, discountAmount: 1.1 }),
    "collect",
    [110, 0, 0, "paid"],
  ],
])("a new order: %s", (_, form, mode, amounts) => {
  expect(amountsOf(save(form, mode, { availablePrepay: 50 }))).toEqual(amounts);
});

test("what was told of a payment and not entered is neither taken for all of it nor for a debt", () => {
  const left = { openPoints: { texts: ["现金付了50"], payment: "现金付了50" }, payMethod: "现金" };
  const told = { ...newOrder(100), ...left };
  for (const mode of ["collect", "credit", "plain"] as const) {
    expect(build(told, mode).error).toMatch(/^「现金付了50」还没有算进去：请填「已收金额」/);
  }
  expect(save({ ...told, settlement: enterReceived(told.settlement, 50) }, "collect").unpaidAmount).toBe(50);
  expect(save(withZero(told), "credit").unpaidAmount).toBe(100);
  expect(save({ ...told, openPoints: undefined }, "collect").receivedAmount).toBe(100);
});

test.each<[payment: string, typed: Partial<{ received: number; prepay: number }>, payMethod: string, error: string]>([
  ["支付宝60、现金40", {}, "微信", "先填其中一种的金额"],
  ["支付宝60、现金40", { received: 100 }, "支付宝", "先填其中一种的金额"],
  ["支付宝30、现金40", { received: 70 }, "支付宝", "先填其中一种的金额"],
  ["支付宝60、现金40", { received: 60 }, "微信", "「结算方式」请选支付宝或现金"],
  ["支付宝60、现金40", { received: 60 }, "支付宝", ""],
  ["现金60、剩下微信付清了", { received: 60 }, "现金", ""],
  ["预存扣完、剩下的现金付了", {}, "现金", "请填「本单用预存抵扣」"],
  ["预存扣完、剩下的现金付了", { prepay: 30 }, "微信", "「结算方式」请选现金"],
  ["预存扣完、剩下的现金付了", { prepay: 30 }, "现金", ""],
])("%s is dealt with by %o in %s: %s", (payment, { received = 0, prepay = 0 }, payMethod, error) => {
  const form = { ...newOrder(100), openPoints: { texts: [], payment }, payMethod };
  const typed = received ? { ...form, settlement: enterReceived(form.settlement, received) } : form;
  const paid = prepay ? deduct(typed, prepay, 30) : typed;
  expect(build(paid, "collect", { availablePrepay: 30 }).error ?? "").toContain(error);
  if (!error) expect(save(paid, "collect", { availablePrepay: 30 })).toMatchObject({ payMethod });
});

test("an order that the balance has paid was paid in no other way", () => {
  const ways = [100, 60].map(
    (prepay) => save(deduct(newOrder(100), prepay, prepay), "collect", { availablePrepay: prepay }).payMethod,
  );
  expect(ways).toEqual(["无", "微信"]);
  const owed = formOfOrder(storedOrder({ payMethod: "微信" }));
  expect(save(deduct(owed, 100, 100), "plain", { availablePrepay: 100 })).toMatchObject({ payMethod: "无" });
});

test("an order is not charged at a tenth because 九五折 was typed as 9.5", () => {
  expect(build(newOrder(100, { discountRate: 9.5 }), "collect").error).toBe("协议折扣率：9.5 折请填 95");
  const stored = storedOrder({ discountRate: 9.5, totalAmount: 9.5, unpaidAmount: 9.5 });
  expect(save(formOfOrder(stored), "plain")).toMatchObject({ totalAmount: 9.5 });
});

const refunded = storedOrder({ receivedAmount: 100, refunds: [refund({ amount: 30 })] });
const wiped = storedOrder({ totalAmount: 100, receivedAmount: 95, wipeAmount: 5, wipeReason: "老客户" });
const overpaid = storedOrder({ receivedAmount: 140, refunds: [refund({ amount: 40, voidedAt: NOW })] });
const partlyPaid = storedOrder({ receivedAmount: 60, unpaidAmount: 40 });

test.each<[string, OrderForm, SaveMode, Amounts]>([
  ["money that was paid back did come in", withTotal(formOfOrder(refunded), 70), "plain", [100, 0, 0, "paid"]],
  [
    "no less came in than was paid back",
    changeSettlement(formOfOrder(refunded), { cash: 10 }),
    "plain",
    [30, 0, 70, "partial"],
  ],
  ["a stored wipe stays until the payment is touched", formOfOrder(wiped), "plain", [95, 5, 0, "paid"]],
  ["a stored wipe shrinks with the price", withTotal(formOfOrder(wiped), 97), "plain", [95, 2, 0, "paid"]],
  [
    "on account, the money that is typed counts with the earlier",
    changeSettlement(formOfOrder(partlyPaid), { cash: 80 }),
    "credit",
    [80, 0, 20, "partial"],
  ],
  ["on account, earlier money stays", formOfOrder(partlyPaid), "credit", [60, 0, 40, "partial"]],
  [
    "on account, a 0 takes back what was booked by mistake",
    withZero(formOfOrder(partlyPaid)),
    "credit",
    [0, 0, 100, "unpaid"],
  ],
  ["on account, the wipe stays too", formOfOrder(wiped), "credit", [95, 5, 0, "paid"]],
  [
    "what was written off is asked of nobody",
    formOfOrder(storedOrder({ writeOffAmount: 40, unpaidAmount: 60 })),
    "collect",
    [60, 0, 0, "paid"],
  ],
  ["what was paid too much stays until it is paid back", formOfOrder(overpaid), "plain", [140, 0, 0, "paid"]],
  ["and pays for a higher price", withTotal(formOfOrder(overpaid), 150), "plain", [140, 0, 10, "partial"]],
])("an edit: %s", (_, form, mode, amounts) => {
  expect(amountsOf(save(form, mode))).toEqual(amounts);
});

test.each([
  ["lets the customer off it", 0, [0, 0, 16]],
  ["leaves it owed", 24, [24, 0, 16]],
])("a refund that %s makes up for a lower price once: more work afterwards is owed", (_, owedAgain, expected) => {
  let stored = withRefund(storedOrder({ receivedAmount: 100 }), refund({ amount: 24, owedAgain }));
  const owed = [100, 76, 92].map((total) => {
    stored = save(withTotal(formOfOrder(stored), total), "plain");
    return stored.unpaidAmount;
  });
  expect(owed).toEqual(expected);
  expect(refundOfPrice(stored)).toBe(0);
});

test("a payment after a refund is not lost where it alone was typed, without the money before", () => {
  const form = formOfOrder(withRefund(storedOrder({ receivedAmount: 100 }), refund({ amount: 100, owedAgain: 100 })));
  const typed = (cash: number) => ({ ...form, settlement: enterReceived(form.settlement, cash) });
  expect(build(typed(50), "collect").error).toContain("请填 150.00");
  expect(save(typed(150), "collect")).toMatchObject({ receivedAmount: 150, unpaidAmount: 50 });
});

test("money that was typed into a new order is not lost by putting it on account", () => {
  expect(build(newOrder(100, { cash: 40 }), "credit").error).toBe("已收金额填了 40.00：收了钱请点「收款并保存」");
  // Only what prepaid money leaves open goes there.
  const prepaid = newOrder(190, { prepay: 100, balance: 100 });
  expect(save(prepaid, "credit", { availablePrepay: 100 })).toMatchObject({ prepayAmount: 100, unpaidAmount: 90 });
});

/** Types a payment as the page does it, with 175 on the customer's balance: "cash" alone empties its box. */
function pay(form: OrderForm, steps: string): OrderForm {
  let paid = form;
  for (const [what = "", amount] of steps.split(", ").map((step) => step.split(" "))) {
    const limits = { stored: form.stored, availablePrepay: 175 };
    const { settlement } = paid;
    const most = payableByBalance(settlement, limits, settle(form.items, settlement, limits));
    if (what === "prepaid") paid = deduct(paid, amount === "all" ? most : Number(amount), 175);
    else paid = { ...paid, settlement: enterReceived(settlement, Number(amount ?? 0), amount === "0") };
  }
  return paid;
}

test.each<[steps: string, cash: number, prepaid: number, open: number]>([
  ["cash", 305, 0, 0],
  ["prepaid 50", 255, 50, 0],
  ["prepaid all", 130, 175, 0],
  ["prepaid all, cash 130", 130, 175, 0],
  ["prepaid all, cash 0", 0, 175, 130],
  ["cash 0, prepaid all", 0, 175, 130],
  ["prepaid 50, cash 100", 100, 50, 155],
  ["cash 100, prepaid 50", 100, 50, 155],
  ["prepaid 50, cash 20", 20, 50, 235],
  ["cash 200, prepaid all", 200, 105, 0],
  ["cash 100, prepaid 5, prepaid 0", 100, 0, 205],
  ["prepaid 50, cash 100, cash", 255, 50, 0],
  // What the balance does not hold did not come in.
  ["prepaid 300, cash 20", 20, 175, 110],
  // All of it was typed, before or after anybody thought of the balance.
  ["cash 305, prepaid all", 130, 175, 0],
  ["prepaid all, cash 305", 130, 175, 0],
  ["cash 305, prepaid 5, prepaid 50", 255, 50, 0],
  ["cash 305, prepaid 50, prepaid 0", 305, 0, 0],
])("305 paid by %s: %d in cash, %d from the balance, %d still open", (steps, cash, prepaid, open) => {
  const form = pay(newOrder(305), steps);
  const counter = { availablePrepay: 175 };
  const booked = { receivedAmount: cash + prepaid, prepayAmount: prepaid, unpaidAmount: open };
  const collected = save(form, "collect", counter);
  expect(collected).toMatchObject(booked);
  // Nobody gave more than that, so nothing goes back.
  expect(cashBack(form.settlement, collected)).toBe(0);
  // The other buttons book what was typed and no more.
  if (form.settlement.isTyped) expect(save(form, "plain", counter)).toMatchObject(booked);
  else expect(save(form, "credit", counter)).toMatchObject({ receivedAmount: prepaid, unpaidAmount: 305 - prepaid });
});

test("what was paid stays what it was when another line is added", () => {
  const counter = { availablePrepay: 175 };
  const paid = pay(newOrder(305), "cash 305, prepaid all");
  const longer = { ...paid, items: [...paid.items, line(100)] };
  expect(save(longer, "collect", counter)).toMatchObject({ receivedAmount: 305, unpaidAmount: 100 });
  const early = { ...pay(newOrder(0), "cash 20, prepaid 90"), items: [line(305)] };
  expect(save(early, "collect", counter)).toMatchObject({ receivedAmount: 110, prepayAmount: 90 });
});

test("who corrects a stored order takes nothing that nobody has said was paid", () => {
  const counter = { availablePrepay: 50 };
  const stored = storedOrder({ receivedAmount: 50, prepayAmount: 50, unpaidAmount: 50 });
  const form = formOfOrder(stored);
  expect(amountsOf(save(form, "credit", counter))).toEqual([50, 0, 50, "partial"]);
  // For another customer all of it is open again.
  const moved = { ...form, settlement: withoutPrepay(form.settlement) };
  expect(amountsOf(save(moved, "collect"))).toEqual([0, 0, 100, "unpaid"]);
});

test("money for a debt that was given up is neither lost nor handed back", () => {
  const form = formOfOrder(storedOrder({ writeOffAmount: 100 }));
  const paid = changeSettlement(form, enterReceived(form.settlement, 100));
  for (const [given, mode] of [
    [paid, "collect"],
    [paid, "plain"],
    [form, "collect"],
  ] as const) {
    expect(build(given, mode).error).toContain("撤销核销");
  }
  const figures = settle(paid.items, paid.settlement, { stored: paid.stored, availablePrepay: 0 });
  expect(cashBack(paid.settlement, figures, paid.stored)).toBe(0);
  expect(amountsOf(save(form, "plain"))).toEqual([0, 0, 0, "paid"]);
});

test("a lower price does not put received money out of the books for the sake of a write-off", () => {
  const settled = formOfOrder(storedOrder({ receivedAmount: 60, writeOffAmount: 40, unpaidAmount: 0 }));
  expect(build(withTotal(settled, 80), "plain").error).toContain("撤销核销");
  expect(save(withTotal(settled, 120), "plain")).toMatchObject({ receivedAmount: 60, unpaidAmount: 20 });
  expect(save(settled, "plain")).toMatchObject({ receivedAmount: 60 });
  // No order has lost more than it costs, but for those of older programs.
  const older = formOfOrder(storedOrder({ writeOffAmount: 140 }));
  expect(save(older, "plain")).toMatchObject({ totalAmount: 100, unpaidAmount: 0 });
  const unpaid = formOfOrder(storedOrder({ writeOffAmount: 40, unpaidAmount: 60 }));
  expect(build(withTotal(unpaid, 30), "plain").error).toContain("撤销核销");
});

test.each<SaveMode>(["collect", "credit", "plain"])(
  "what went back for goods, in another program, stays so: %s",
  (mode) => {
    const items = [orderItem({ price: 20, amount: -20 })];
    const returned = order({ items, payMethod: "月结挂账", totalAmount: -20, receivedAmount: -20 });
    expect(save(formOfOrder(returned), mode)).toMatchObject({
      ...{ totalAmount: -20, receivedAmount: -20, wipeAmount: 0, unpaidAmount: 0, status: "paid" },
      payments: returned.payments,
    });
    // Or it was taken off what the customer owed.
    const setOff = order({ items, payMethod: "月结挂账", totalAmount: -20, wipeAmount: -20 });
    expect(save(formOfOrder(setOff), mode)).toMatchObject({ receivedAmount: 0, wipeAmount: -20, unpaidAmount: 0 });
  },
);

test("goods that came back keep lowering an order that is changed", () => {
  const stored = storedOrder({ unpaidAmount: 76, wipeAmount: 24, setOffs: [{ orderId: "returned", amount: 24 }] });
  const form = formOfOrder(stored);
  const kept = { wipeAmount: 24, setOffs: stored.setOffs };
  expect(save(form, "plain")).toMatchObject({ ...kept, unpaidAmount: 76 });
  const paid = changeSettlement(form, enterReceived(form.settlement, 75.5));
  // Staff may forgive the rest: the goods were no gift.
  expect(save(paid, "collect", { role: "staff" })).toMatchObject({
    wipeAmount: 24.5,
    receivedAmount: 75.5,
    unpaidAmount: 0,
  });
  expect(save(withTotal(form, 60), "plain")).toMatchObject({ ...kept, unpaidAmount: 36 });
  expect(build(withTotal(form, 20), "plain").error).toContain("已减退货 24.00");
  // They were another customer's.
  const moved = { ...form, customerId: "cus_2", customerName: "李丽丽" };
  expect(save(moved, "plain")).toMatchObject({ wipeAmount: 0, setOffs: [], unpaidAmount: 100 });
});

test("prepaid money that was paid back in cash does not return to the balance as well", () => {
  const refunds = [refund({ amount: 70 })];
  const stored = storedOrder({ customerId: "cus_1", receivedAmount: 100, prepayAmount: 50, refunds });
  const form = formOfOrder(stored);
  const emptied = deduct(form, 0, 50);
  const moved = { ...form, customerId: "cus_2", settlement: withoutPrepay(form.settlement) };
  for (const changed of [emptied, moved]) expect(build(changed, "plain").error).toContain("撤销退款");
  expect(save(form, "plain", { availablePrepay: 50 })).toMatchObject({ receivedAmount: 100, prepayAmount: 50 });
});

test.each([
  ["the cash went back", 50, 0, 50, 0],
  ["the cash went back, and half of the work is paid for", 50, 40, 90, 40],
  ["a part of the prepaid money went back, too", 80, 0, 80, 30],
])("a cheaper order returns to the balance what was not paid back yet: %s", (_, paidBack, total, received, prepaid) => {
  const refunds = [refund({ amount: paidBack })];
  const stored = storedOrder({ customerId: "cus_1", receivedAmount: 100, prepayAmount: 50, refunds });
  const cheaper = save(withTotal(formOfOrder(stored), total), "collect", { availablePrepay: 50 });
  expect(cheaper).toMatchObject({ receivedAmount: received, prepayAmount: prepaid, unpaidAmount: 0 });
});

test("what a lower price takes out of a paid order stays known, unless the customer owes it", () => {
  const paid = save(newOrder(100), "collect");
  const free = save(withTotal(formOfOrder(paid), 0), "plain");
  expect(free).toMatchObject({ totalAmount: 0, receivedAmount: 0, status: "paid" });
  const owed = save(withZero(formOfOrder(paid)), "credit");
  const inCash = save({ ...formOfOrder(free), payMethod: "现金" }, "plain");
  expect([paid, free, inCash, owed].map(takenOut)).toEqual([0, 100, 100, 0]);
});

test("no money goes to an account that was deleted while nothing was paid", () => {
  const unpaid = formOfOrder(storedOrder({ unpaidAmount: 100, accountId: "deleted" }));
  expect(build(unpaid, "collect").error).toBe("收款账户已被删除，请重新选择收款账户");
  expect(build(unpaid, "plain").error).toBeUndefined();
  expect(build({ ...unpaid, accountId: account().id }, "collect").error).toBeUndefined();
});

test("an account that is put right takes its payments along, and no others", () => {
  const payments = [payment({ amount: 40, accountId: "drawer" }), payment({ amount: 60, accountId: "wechat" })];
  const stored = formOfOrder(storedOrder({ receivedAmount: 100, accountId: "wechat", payments }));
  const accountsOf = (form: OrderForm) => save(form, "plain").payments?.map(({ accountId }) => accountId);
  expect(accountsOf({ ...stored, accountId: "alipay" })).toEqual(["drawer", "alipay"]);
  expect(accountsOf({ ...stored, movesOthers: true })).toEqual(["wechat", "wechat"]);
  expect(accountsOf({ ...stored, movesOthers: true, payMethod: "月结挂账" })).toEqual(["drawer", "wechat"]);
  // A deposit and the rest lie on one account: who corrects the rest leaves the deposit there.
  const both = payments.map((paid) => ({ ...paid, accountId: "drawer" }));
  const twice = formOfOrder(storedOrder({ receivedAmount: 100, accountId: "drawer", payments: both }));
  expect(accountsOf({ ...twice, accountId: "wechat" })).toEqual(["drawer", "wechat"]);
  expect(accountsOf(stored)).toEqual(["drawer", "wechat"]);
});

test("the rest of an order is taken into the account that is chosen now, and the deposit stays where it came in", () => {
  const stored = storedOrder({
    ...{ receivedAmount: 30, wipeAmount: 5, unpaidAmount: 65, accountId: "wechat", payMethod: "微信" },
    payments: [payment({ amount: 30, accountId: "wechat", payMethod: "微信" })],
  });
  const paidOn = ({ payments }: Order) => payments?.map(({ accountId, amount }) => [accountId, amount]);
  const inCash = { ...formOfOrder(stored), accountId: "drawer", payMethod: "现金" };
  const rest = save(inCash, "collect", { role: "staff" });
  expect([amountsOf(rest), paidOn(rest)]).toEqual([
    [95, 5, 0, "paid"],
    [
      ["wechat", 30],
      ["drawer", 65],
    ],
  ]);
  // So is what a higher price leaves open; a sum that was typed is all that came in.
  expect(paidOn(save(withTotal(inCash, 120), "collect"))).toContainEqual(["drawer", 85]);
  const typed = { ...inCash, settlement: enterReceived(inCash.settlement, 40) };
  expect(paidOn(save(typed, "collect"))).toContainEqual(["drawer", 10]);
  // The deposit alone was booked wrongly.
  expect(paidOn(save(inCash, "credit"))).toEqual([["drawer", 30]]);
});

test.each(["无", "欠"])("money that came in no way is not taken: %s", (payMethod) => {
  const form = { ...newOrder(100), payMethod };
  expect(build(form, "collect").error).toMatch("请先选「结算方式」");
  expect(save(form, "credit")).toMatchObject({ unpaidAmount: 100 });
});

test("more money goes to the account that is chosen now, and is the first to go when less came in", () => {
  const stored = formOfOrder(storedOrder({ receivedAmount: 40, accountId: "drawer" }));
  const more = save(changeSettlement({ ...stored, accountId: account().id }, { cash: 100 }), "plain");
  const balances = (order: Order) => orderLedgerEntries(order).map(({ accountId, amount }) => [accountId, amount]);
  expect(balances(more)).toEqual([
    ["drawer", 40],
    [account().id, 60],
  ]);
  expect(more.payments?.at(-1)).toMatchObject({ id: stored.paymentId, amount: 60, createdAt: NOW });
  const lessPaid = changeSettlement(formOfOrder(more), { cash: 30 });
  expect(balances(save(lessPaid, "plain"))).toEqual([["drawer", 30]]);
  expect(build(lessPaid, "plain", { role: "staff" }).error).toMatch("减少已收需店长操作");
});

test("a large wipe needs the owner and a reason, and the order tells who agreed", () => {
  const form = newOrder(105, { cash: 100, choice: "wipe" });
  expect(build(form, "plain", { role: "staff" }).error).toBe("抹零超过 1 元或坏账核销调大需店长操作");
  expect(build(form, "plain").error).toBe("抹零超过 1 元请填写原因");

  const order = save(changeSettlement(form, { wipeReason: " 老客户 " }), "plain");
  const agreed = { wipeReason: "老客户", wipeApprovedBy: "usr_owner", wipeApprovedAt: NOW };
  expect(order).toMatchObject({ wipeAmount: 5, ...agreed });
  // Nobody has forgiven what is added afterwards.
  const more = changeLine(changeSettlement(form, { wipeReason: "老客户", forgiven: 5 }), 0, { copies: 2 });
  expect(save(more, "plain")).toMatchObject({ wipeAmount: 0, unpaidAmount: 110 });

  // Staff may change the rest of such an order; the agreement goes with the wipe.
  expect(save(formOfOrder(order), "plain", { role: "staff" })).toMatchObject(agreed);
  const unwiped = save(changeSettlement(formOfOrder(order), NOTHING_PAID), "collect");
  expect(unwiped).toMatchObject({ receivedAmount: 105, wipeAmount: 0 });
  for (const field of Object.keys(agreed)) expect(unwiped).not.toHaveProperty(field);
});

test("prepaid money counts once, and only as much as there is", () => {
  const order = save(newOrder(100, { cash: 30, prepay: 70, kind: "deposit" }), "plain", { availablePrepay: 50 });
  expect(order).toMatchObject({ receivedAmount: 80, prepayAmount: 50, unpaidAmount: 20 });
  expect(order.payments).toMatchObject([
    { amount: 80, diff: 20, kind: "deposit", date: "2025-03-02", note: "开单页收款（其中预存抵扣 50.00）" },
  ]);
});

test("prepaid money that a cheaper order no longer needs stays the customer's", () => {
  const two = newOrder(50, { prepay: 80 });
  const cheaper = deleteLine({ ...two, items: [line(50), line(50)] }, 1);
  expect(save(cheaper, "plain", { availablePrepay: 80 })).toMatchObject({
    totalAmount: 50,
    receivedAmount: 50,
    prepayAmount: 50,
  });
});

test("another customer does not inherit the prepaid part of a payment", () => {
  const stored = storedOrder({ customerId: "cus_1", receivedAmount: 80, prepayAmount: 50, unpaidAmount: 20 });
  const form = formOfOrder(stored);
  const moved = { ...form, customerId: "cus_2", settlement: withoutPrepay(form.settlement) };
  expect(save(moved, "credit", { availablePrepay: 500 })).toMatchObject({ receivedAmount: 30, prepayAmount: 0 });
});

test("cash in the place of prepaid money that goes back is new, and leaves the older cash where it lies", () => {
  const paid = payment({ amount: 500, accountId: "drawer", note: "开单页收款（其中预存抵扣 300.00）" });
  const paidInAdvance = { receivedAmount: 500, prepayAmount: 300, accountId: "drawer", payments: [paid] };
  const form = formOfOrder(
    storedOrder({ customerId: "cus_1", items: [line(500)], totalAmount: 500, ...paidInAdvance }),
  );
  const returned = { ...form, customerId: "cus_2", settlement: withoutPrepay(form.settlement) };
  const paymentsOf = (changed: OrderForm) =>
    save(changed, "plain").payments?.map(({ amount, accountId, note }) => [accountId, amount, note]);
  const older = ["drawer", 200, "开单页收款"];
  expect(paymentsOf(returned)).toEqual([older]);
  const typed = changeSettlement({ ...returned, accountId: account().id }, enterReceived(returned.settlement, 500));
  expect(paymentsOf(typed)).toEqual([older, [account().id, 300, "开单页收款"]]);
});

test("money without an account goes where the user says, also when prepaid money is added", () => {
  const payments = [
    payment({ amount: 100, accountId: UNASSIGNED_ACCOUNT_ID }),
    payment({ amount: 200, accountId: "drawer" }),
  ];
  const paid = { receivedAmount: 300, unpaidAmount: 200, accountId: "drawer", payments };
  const form = formOfOrder(storedOrder({ customerId: "cus_1", items: [line(500)], totalAmount: 500, ...paid }));
  const accountsWith = (prepay: number) => {
    const order = save(deduct(form, prepay, 150), "plain", { availablePrepay: 150, assignedTo: "wechat" });
    return order.payments?.map(({ accountId, amount }) => [accountId, amount]);
  };
  const assigned = [
    ["wechat", 100],
    ["drawer", 200],
  ];
  expect(accountsWith(0)).toEqual(assigned);
  expect(accountsWith(150)).toEqual([...assigned, ["drawer", 150]]);
});

test("the cash of a stored order stays in the drawer when the customer's balance pays the rest", () => {
  const stored = storedOrder({ customerId: "cus_1", receivedAmount: 60, unpaidAmount: 40 });
  const form = formOfOrder(stored);
  const limits = { stored, availablePrepay: 80 };
  const figures = settle(form.items, form.settlement, limits);
  const rest = payableByBalance(form.settlement, limits, figures);
  expect(save(deduct(form, rest, 80), "collect", { availablePrepay: 80 })).toMatchObject({
    ...{ receivedAmount: 100, prepayAmount: 40, unpaidAmount: 0 },
  });
  // Whoever takes more from the balance has to give cash back.
  const more = deduct(form, 80, 80).settlement;
  expect(cashBack(more, settle(form.items, more, limits), stored)).toBe(40);
});

test.each([
  ["spent to the last yuan", 0, { prepay: 0, cash: 40 }],
  ["spent in part", 30, { prepay: 30, cash: 40 }],
  ["not spent", 100, { prepay: 60, cash: 40 }],
])("a balance that another computer has %s meanwhile leaves no money that nobody paid", (_, left, paid) => {
  const typed = deduct(newOrder(500, { cash: 40, isTyped: true }), 60, 100).settlement;
  expect(withinBalance(typed, left)).toMatchObject(paid);
  // What was typed beyond the balance never counted.
  const tooMuch = deduct(newOrder(500), 300, 100).settlement;
  expect(withinBalance(tooMuch, 100)).toBe(tooMuch);
});

test("an edit keeps everything that the form does not show", () => {
  const stored = storedOrder({
    ...{ importBatchId: "imp_1", costKnown: false, designFiles: ["a"], version: 7, legacyNo: "0815" },
    ...{ createdAt: "2024-01-01 08:00:00", printCount: 2, auditStatus: "approved" },
    ...{ receivedAmount: 100, status: "paid", refunds: [refund({ amount: 10 })], refundedAmount: 10 },
    ...{ invoiceStatus: "pending", invoiceTaxNo: "9111", invoiceType: "收据", taxRate: 3 },
    ...{ invoiceTitle: "散客", invoiceAmount: 100 },
  });
  const { updatedAt: _, ...untouched } = stored;
  expect(save(formOfOrder(stored), "plain")).toMatchObject(untouched);

  const renamed = { ...withTotal(formOfOrder(stored), 120), customerName: "蓝天设计院" };
  expect(save(renamed, "plain")).toMatchObject({
    invoiceTitle: "蓝天设计院",
    invoiceAmount: 120,
    invoiceTaxNo: "9111",
  });
  // An issued invoice is a paper in the customer's hands.
  const issued = formOfOrder({ ...stored, invoiceStatus: "issued", invoiceNo: "No.1" });
  expect(save({ ...withTotal(issued, 120), customerName: "蓝天设计院" }, "plain")).toMatchObject({
    totalAmount: 120,
    invoiceTitle: "散客",
    invoiceNo: "No.1",
    invoiceAmount: 100,
  });
  expect(save({ ...renamed, needInvoice: false }, "plain")).toMatchObject({ invoiceStatus: "none", invoiceTaxNo: "" });
});

test("an order costs what it was billed, also where an older version rounded half a cent down", () => {
  const discounted = { ...newOrder(55.5), settlement: { ...newOrder(55.5).settlement, discountRate: 85 } };
  expect(save(discounted, "collect")).toMatchObject({ totalAmount: 47.17 });
  const sums = { grossAmount: 55.5, discountRate: 85, totalAmount: 47.18, receivedAmount: 47.18 };
  const stored = formOfOrder(order({ items: [line(55.5)], ...sums }));
  expect(save({ ...stored, remark: "自取" }, "plain")).toMatchObject({ ...sums, unpaidAmount: 0 });
  expect(save(withTotal(stored, 55.6), "plain")).toMatchObject({ totalAmount: 47.26 });
});

test("sending the form again sends the same record", () => {
  const form = newOrder(100);
  expect(save(form, "collect")).toEqual(save(form, "collect"));
});

const items = (...lines: OrderItem[]): OrderForm => ({ ...blankForm([]), items: lines });

test.each<[string, OrderForm, Counter["code"]]>([
  ["单据编号还没取到（网络已断开），请点编号栏「重试」", newOrder(1), { text: "", error: "网络已断开" }],
  ["单据编号还在生成，请稍候再保存", newOrder(1), { text: "", error: "" }],
  ["请至少录入一行有效的经营项目", items(line(5, { name: " " }), line(5, { qty: 0 })), undefined],
  [
    "第 2 行「计量明细」的算式无法计算：2(3，只写数字和 + - * /，如 1.2*2.4",
    items(line(5, { name: "" }), line(5, { qtyExpr: "2(3" })),
    undefined,
  ],
  [
    "第 1 行「计量明细」的算式无法计算：1.2米*2.4米，请写成 1.2*2.4",
    items(line(5, { unit: "平米", qtyExpr: "1.2米*2.4米" })),
    undefined,
  ],
  [
    "第 2 行金额超出范围：实价与数量都需在 0 ~ 1,000,000 之间",
    items(line(9e9, { name: "" }), line(1_000_000.01)),
    undefined,
  ],
  ["第 2 行填了实价但没有名称，请补上名称或删除这一行", items(line(5), line(90, { name: " " })), undefined],
  ["第 2 行填了实价但数量是 0，请补上数量或删除这一行", items(line(5), line(90, { qty: 0 })), undefined],
  [
    "第 2 行数量是负数，不计入单据；要少收钱，请改「实价」或「协议折扣率」",
    items(line(5), line(90, { qty: -1 })),
    undefined,
  ],
  ["请填写完整的业务日期，年份用四位数", { ...newOrder(1), businessDate: "0026-03-05 10:00" }, undefined],
  ["请填写完整的业务日期，年份用四位数", { ...newOrder(1), businessDate: "" }, undefined],
  [
    "已经收过钱，业务日期 2999-10-02 还没到，请改成今天或以前的日期",
    { ...items(line(5)), businessDate: "2999-10-02 10:00" },
    undefined,
  ],
  ["请选择账户：钱从哪儿进、从哪儿出要对得上", items(line(100)), undefined],
  ["本单应收超过 100 万，请拆成多张单据后再保存", items(line(600_000), line(600_000)), undefined],
])("%s", (error, form, code) => {
  expect(build(form, "collect", { code })).toEqual({ error });
});

test("empty lines are no part of the order", () => {
  const order = save({ ...items(line(10), line(0, { name: "" })), accountId: "drawer" }, "collect");
  expect(order).toMatchObject({ items: [{ price: 10 }], totalAmount: 10, receivedAmount: 10 });
});

test("what is paid later brings no money into an account", () => {
  const later = { ...newOrder(100), payMethod: "月结挂账" };
  expect(build(later, "collect").error).toMatch(/月结挂账/);
  expect(save(later, "credit")).toMatchObject({ unpaidAmount: 100, payments: [] });
  const prepaid = changeSettlement({ ...later, customerId: "cus_s" }, { prepay: 100, balance: 100 });
  expect(save(prepaid, "plain", { availablePrepay: 100 })).toMatchObject({ receivedAmount: 100, unpaidAmount: 0 });
  // An older order of that kind can still be corrected.
  const stored = storedOrder({ payMethod: "月结挂账", receivedAmount: 60, unpaidAmount: 40 });
  expect(save(formOfOrder(stored), "plain")).toMatchObject({ receivedAmount: 60 });
  // Whoever puts the rest on account leaves the deposit where it came in.
  const deposit = storedOrder({ ...save(newOrder(100, { cash: 30 }), "plain") });
  const rest = { ...formOfOrder(deposit), payMethod: "月结挂账" };
  expect(save(rest, "plain")).toMatchObject({ payMethod: "月结挂账", payments: [{ amount: 30, payMethod: "微信" }] });
});

test.each([
  ["a banknote of 20", 18.55, { cash: 20 }, 1.45],
  ["the price and no more", 18.55, { cash: 18.55 }, 0],
  ["prepaid money, which returns by itself", 60, { prepay: 100, balance: 100 }, 0],
  ["prepaid money and cash", 60, { cash: 50, prepay: 50, balance: 50 }, 40],
])("the change for %s", (_, total, paid, change) => {
  const { items, settlement } = newOrder(total, paid);
  expect(cashBack(settlement, settle(items, settlement, { availablePrepay: settlement.balance }))).toBe(change);
});

test.each([
  ["2027-01-31 17:59", "2027-01-31 18:00"],
  ["2027-01-31 20:29", "2027-02-01 18:00"],
])("what is ordered at %s is proposed for %s", (now, delivery) => {
  expect(defaultDelivery(now)).toBe(delivery);
});
