/*
 * Checks payment cards built from made-up findings and orders: which debts are offered, which one
 * is selected, what is missing and which account takes the money. The helpers debt and draft fill
 * in what a case leaves out, so a row names little more than what decides it. One test asks
 * paymentMatch directly, because the tags are worked out apart from the score.
 */
import { expect, test } from "vitest";
import type { Order } from "../../../core/records/order";
import { account } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import { buildPaymentDraft, type PaymentFindings, withPayMethod } from "./paymentDraft";
import { paymentMatch } from "./paymentMatches";

/**
 * The whole total is open. The fields are spread last, so a case can replace any of these values.
 */
const debt = (id: string, customerName: string, unpaidAmount: number, fields: Partial<Order> = {}) =>
  order({ id, customerName, totalAmount: unpaidAmount, unpaidAmount, payMethod: "现金", ...fields });

const ACCOUNTS = [account({ id: "drawer", name: "现金抽屉" }), account({ id: "wx", name: "微信零钱" })];

const draft = (findings: Partial<PaymentFindings>, orders: readonly Order[]) =>
  buildPaymentDraft(
    { amount: 0, date: "2025-03-01", payMethod: "", payerName: "", note: "", refNo: "", ...findings },
    { accounts: ACCOUNTS, orders },
    "local",
  );

/**
 * Dated 59 days before the payment, so the date earns nothing. A payment of 5000.8 gives it just
 * the 5 points of a near amount, the fewest that make a candidate.
 */
const SCHOOL = debt("school", "启明小学", 5000, { businessDate: "2025-01-01" });
const NOODLES = debt("noodles", "老王面馆", 300);
/**
 * Debts of 11 to 16, six where five candidates fit. Paying 5000.8 exceeds each of them, worth 3
 * points, and a close date adds up to 2. They can thus tie with SCHOOL at 5, and only its agreeing
 * amount puts it first.
 */
const SMALL = [1, 2, 3, 4, 5, 6].map((number) => debt(`small-${number}`, `客户${number}`, 10 + number));

test.each<[string, Partial<PaymentFindings>, Order[], string]>([
  [
    "the payer's order, whoever else owes just that much",
    { amount: 300, payerName: "启明小学" },
    [NOODLES, SCHOOL],
    "school",
  ],
  ["the order of this amount", { amount: 300.5 }, [SCHOOL, NOODLES], "noodles"],
  ["none for money that fits nothing", { amount: 1000 }, [...SMALL, NOODLES], ""],
  ["none without an amount and a payer", {}, [SCHOOL, NOODLES], ""],
  ["none when two customers owe the same", { amount: 300 }, [NOODLES, debt("other", "华美广告", 300)], ""],
  ["none when two strangers do", { amount: 30 }, [debt("a", "散客", 30), debt("b", "散客", 30)], ""],
  ["the one that fits behind many small debts of the week", { amount: 5000.8 }, [...SMALL, SCHOOL], "school"],
  [
    "none of another customer when the payer owes nothing",
    { amount: 300, payerName: "启明小学" },
    [NOODLES, { ...SCHOOL, unpaidAmount: 0 }],
    "",
  ],
  ["none for the rest of a masked name", { amount: 1000, payerName: "*明" }, [SCHOOL], ""],
  [
    "the payer's order of this amount",
    { amount: 80, payerName: "启明小学" },
    [SCHOOL, debt("class", "启明小学教务处", 80), NOODLES],
    "class",
  ],
])("a payment is proposed for %s", (_, findings, orders, expected) => {
  const { candidates, selectedOrderId } = draft(findings, orders);
  expect(selectedOrderId).toBe(expected);
  expect(candidates.length).toBeGreaterThan(0);
});

test("with nothing to go by, the newest debts are offered; settled orders never", () => {
  const days = ["2025-03-01", "2025-03-04", "2025-03-02", "2025-03-03"];
  const orders = days.map((businessDate) => debt(businessDate, "散客", 9, { businessDate }));
  // Without amount and payer a debt gets at most 2 points for its date, below the 5 needed, so the
  // three newest are taken instead.
  const { candidates } = draft({}, [...orders, debt("paid", "散客", 0, { businessDate: "2025-03-09" })]);
  expect(candidates.map(({ orderId, score }) => [orderId, score])).toEqual([
    ["2025-03-04", 0],
    ["2025-03-03", 0],
    ["2025-03-02", 0],
  ]);
  expect(draft({}, []).missing).toEqual(["金额", "未结单据"]);
});

test("the tags of an order tell what agrees", () => {
  const agrees = (amount: number, payerName: string) =>
    paymentMatch({ customerName: "启明小学", unpaidAmount: 300 }, { amount, payerName });
  // 500 is more than the debt and would earn points in the ranking, but no tag.
  expect([agrees(500, "王先生"), agrees(299, "启明 小学"), agrees(20, "启明小学教务处")]).toEqual([
    { payer: false, amount: undefined },
    { payer: true, amount: "near" },
    { payer: true, amount: undefined },
  ]);
});

test("the account follows the method that the card shows", () => {
  const unread = draft({ amount: 5 }, []);
  expect([unread.payMethod, unread.accountId]).toEqual(["微信", "wx"]);
  expect(withPayMethod(unread, "现金", ACCOUNTS).accountId).toBe("drawer");
  // No account fits 支付宝, so the id is emptied and the former account does not stay.
  expect(withPayMethod(unread, "支付宝", ACCOUNTS).accountId).toBe("");
});
