/*
 * Pins down the rules behind the expense and payment cards without drawing them. Each test makes a
 * draft or a form from a complete base, changes one or two fields and checks what is lacking,
 * preselected, overpaid or finally booked. The payment tests go through a form first, because the
 * amount is compared as typed text and the draft alone does not hold the user's corrections.
 */
import { expect, test } from "vitest";
import type { Order, OrderPayment } from "../../../core/records/order";
import { account } from "../../../core/records/samples/money";
import type { ExpenseDraft, PaymentCandidate, PaymentDraft } from "../../answers/assistantReply";
import { correctedExpense, type ExpenseForm, expenseLacks } from "./expenseForm";
import * as payments from "./paymentForm";

/**
 * Lacks nothing, so each case below has to name only the part that it spoils.
 */
const EXPENSE: ExpenseForm = {
  amount: "326",
  date: "2026-12-31",
  category: "水电费",
  payee: "供电局",
  remark: "",
  invoiceNo: "",
  settled: true,
};

// The lacks are compared in order, date before payee, since the card's rules list them that way.
// An account is asked for only when the expense is settled.
test.each<[string, Partial<ExpenseForm>, string, string[]]>([
  ["nothing", {}, "acc_1", []],
  ["an amount that is none", { amount: "1.2.3" }, "acc_1", ["金额"]],
  ["a payee of blanks and half a year", { payee: " ", date: "0026-12-31" }, "acc_1", ["日期", "收款方"]],
  ["an account that was deleted", {}, "acc_gone", ["账户"]],
  ["no account while it is unpaid", { settled: false }, "", []],
])("an expense lacks %s", (_, part, accountId, lacks) => {
  expect(expenseLacks({ ...EXPENSE, ...part }, accountId, [account()])).toEqual(lacks);
});

// Grouping commas, full-width digits and an ideographic full stop as the decimal point all have to
// be read.
test.each([
  ["1,280.50", 1280.5],
  ["１２。5", 12.5],
])("an expense of %s is booked as %d", (amount, booked) => {
  expect(correctedExpense({ id: "e" } as ExpenseDraft, { ...EXPENSE, amount }).amount).toBe(booked);
});

const candidate = (orderId: string, customerName: string, unpaidAmount: number): PaymentCandidate => ({
  orderId,
  customerName,
  unpaidAmount,
  code: "GD1",
  businessDate: "2026-12-30",
  totalAmount: 5000,
  payMethod: "微信",
  score: 12,
});
/**
 * By default 500 yuan from an unnamed payer face a single debt of 30, which the draft has
 * selected.
 */
const payment = (fields: Partial<PaymentDraft>) =>
  ({
    id: "p",
    amount: 500,
    date: "2026-12-31",
    payMethod: "微信",
    payerName: "",
    accountId: "acc_wechat",
    note: "",
    refNo: "",
    candidates: [candidate("debt", "老王面馆", 30)],
    selectedOrderId: "debt",
    missing: [],
    source: "local",
    ...fields,
  }) as PaymentDraft;

// The first case drops the order that the draft had selected, as neither payer nor amount fits it.
// In the last, 29.5 is also close to 30, but the matching customer takes precedence for the tag.
test.each<[string, Partial<PaymentDraft>, string, string | undefined]>([
  ["a stranger's money for another's small debt", {}, "", undefined],
  ["the customer's part payment", { payerName: "老王面馆", amount: 10 }, "debt", "客户吻合"],
  ["the very amount", { amount: 30 }, "debt", "金额吻合"],
  ["nearly the amount", { amount: 30.4 }, "debt", "金额接近"],
  ["nearly the customer's amount", { payerName: "老王面馆", amount: 29.5 }, "debt", "客户吻合"],
])("%s", (_, fields, chosen, tag) => {
  const draft = payment(fields);
  const form = payments.firstPaymentForm(draft);
  expect([form.selectedOrderId, payments.matchTag(draft.candidates[0]!, form)]).toEqual([chosen, tag]);
});

// The first form comes without an order although the draft names one. The second is made by
// paymentForm, which keeps that order, so 0.01 yuan and a day are enough.
test("a payment needs an amount, a day and an order", () => {
  const draft = payment({ amount: 0, date: "" });
  expect(payments.paymentLacks(draft, payments.firstPaymentForm(draft))).toEqual(["金额", "日期", "选中对应的单据"]);
  expect(payments.paymentLacks(draft, { ...payments.paymentForm(draft), amount: "0.01", date: "2026-12-31" })).toEqual(
    [],
  );
});

// The draft names acc_wechat. Choosing 现金 must still lead to acc_cash, so the method on the form
// outweighs the draft's account.
test("money goes to the account of the method that is shown", () => {
  const accounts = [account({ id: "acc_cash" }), account({ id: "acc_wechat", name: "微信零钱" })];
  const draft = payment({});
  const accountOf = (payMethod: string) =>
    payments.correctedPayment(draft, { ...payments.paymentForm(draft), payMethod }, accounts).accountId;
  expect(["微信", "现金"].map(accountOf)).toEqual(["acc_wechat", "acc_cash"]);
});

// Half a cent too much counts as nothing, and paying less gives 0, not a negative number. The
// comparison is exact, so 30.01 - 30 has to be rounded: in floating point it is slightly more than
// 0.01.
test.each([
  ["30.005", 0],
  ["30.01", 0.01],
  ["20", 0],
])("%s yuan for a debt of 30 are %d too much", (amount, more) => {
  const draft = payment({});
  expect(payments.overpaid(draft, { ...payments.paymentForm(draft), amount })).toBe(more);
});

// Amount and day must both agree; one of them alone is no sign of a double booking.
test.each([
  ["100", "2026-12-31", true],
  ["100", "2026-12-30", false],
  ["80", "2026-12-31", false],
])("%s of %s may be what was booked already: %s", (amount, date, isAlike) => {
  const booked = [{ amount: 100, date: "2026-12-31" }] as Order["payments"];
  const form = { ...payments.paymentForm(payment({ date })), amount };
  expect(payments.bookedAlike({ payments: booked }, form) !== undefined).toBe(isAlike);
});

// The told debt is 30. If the order owes 4 by now, a payment of 30 is 26 too much and the new debt
// is reported. In the third case the order owes 0, but the 30 booked under the draft's own mark
// are counted back, so nothing has changed.
test("a payment is held against what its order owes by now", () => {
  const told = payment({ amount: 30, mark: { id: "own", createdAt: "" } });
  const form = payments.firstPaymentForm(told);
  const own = { id: told.mark.id, amount: 30 } as OrderPayment;
  const seen = [
    { unpaidAmount: 30 },
    { unpaidAmount: 4 },
    // Its own money is no change, though the answer was lost.
    { unpaidAmount: 0, payments: [own] },
  ].map((order) => {
    const after = payments.asOwedNow(told, [{ id: "debt", ...order } as Order]);
    return [payments.overpaid(after, form), payments.owedSince(told, after, form)];
  });
  expect(seen).toEqual([
    [0, undefined],
    [26, 4],
    [0, undefined],
  ]);
});
