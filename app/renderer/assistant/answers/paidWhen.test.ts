/*
 * Asks answerPaidWhen about one customer and one supplier, and checks the number, sums, days and
 * ways of payment it tells. The helper ask joins the sample ledger with the orders and purchases
 * below, and a test can replace either of them. An undefined answer means that the question was
 * left to others.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../core/reading/readSentence";
import { order, payment, refund } from "../../core/records/samples/order";
import { purchase } from "../../core/records/samples/purchasing";
import { user } from "../../core/records/samples/user";
import type { QueryData } from "./askOptions";
import { answerPaidWhen } from "./paidWhen";
import { DATA, NOW } from "./query/sampleLedger";
import { shopWords } from "./shopWords";

const [customer] = DATA.customers;
const paid = (id: string, date: string, amount: number, createdAt: string) =>
  payment({ id, date, amount, createdAt, payMethod: "微信" });
/**
 * The orders' day differs from the days of payment; otherwise customerPayments could leave the
 * question to the list of orders.
 */
const theirs = { customerId: customer?.id ?? "", customerName: customer?.name ?? "", businessDate: "2025-03-05 10:00" };
// What was paid on the 12th settled both orders at once.
const orders = [
  order({
    ...{ ...theirs, id: "one", totalAmount: 300, receivedAmount: 300 },
    payments: [
      paid("a", "2025-03-06", 100, "2025-03-06 09:00:00"),
      paid("b", "2025-03-12", 200, "2025-03-12 09:00:00"),
    ],
  }),
  order({
    ...{ ...theirs, id: "two", totalAmount: 50, receivedAmount: 50 },
    payments: [paid("c", "2025-03-12", 50, "2025-03-12 09:00:00")],
  }),
];

function ask(question: string, records: Partial<QueryData> = {}) {
  // `purchases` is declared further down, which works because ask is called only inside tests.
  const data = { ...DATA, orders, purchases, ...records };
  const sentence = readSentence(question, shopWords(data), NOW);
  const asker = { user: user({ role: "owner" }), can: () => true, canWrite: true, areProfitsMasked: false };
  return answerPaidWhen({ sentence, data, asker } as never)?.answer;
}

/**
 * The refund was made in another way than the payments of that day, so it is not merged into their
 * 250.
 */
const refunded = orders.map((each) =>
  each.id === "two" ? { ...each, refunds: [refund({ date: "2025-03-12", amount: 9.5, payMethod: "现金" })] } : each,
);
const [supplier] = DATA.suppliers;
/**
 * The first payment has no date of its own, the second has one later than the purchase.
 */
const purchases = [
  purchase({
    ...{ supplierId: supplier?.id, supplierName: supplier?.name, date: "2025-02-20", totalAmount: 90, paidAmount: 60 },
    payments: [
      { amount: 20, payMethod: "现金", accountId: "" },
      { amount: 40, payMethod: "银行转账", accountId: "", date: "2025-03-02", createdAt: "2025-03-02 10:00:00" },
    ],
  }),
];

// The 200 and 50 of 12 March share day, time and way, so they count as one payment of 250; with
// the 100 that makes 2 payments and 350.
test.each([
  ["付了几次钱", "付了 2 次，一共 350.00 元"],
  ["什么时候付的100", "2025-03-06 微信 100.00 元"],
  ["3月12号付了多少钱", "付了 1 次，一共 250.00 元"],
  ["欠多少钱", undefined],
])("%s", (asked, told) => {
  const answer = ask(`${theirs.customerName}${asked}`);
  if (told) expect(answer).toContain(told);
  else expect(answer).toBeUndefined();
});

test("a refund stands beside the payments, and hides neither their number nor their days", () => {
  const data = { orders: refunded };
  expect(ask(`${theirs.customerName}付过几次钱`, data)).toMatch(/付了 2 次，一共 350.00 元；退回 9.50 元/);
  // The refund falls on the same day, yet the last payment is sought among positive sums only.
  expect(ask(`${theirs.customerName}最近一次付款是哪天`, data)).toMatch(/：\n2025-03-12 微信 250.00 元$/);
});

test("a supplier's payments are told, and not the purchases; who has paid nothing has not paid once", () => {
  expect(ask(`给${supplier?.name}付过几次钱`)).toContain("付了 2 次，一共 60.00 元");
  expect(ask(`最近一次给${supplier?.name}付款是哪天`)).toContain("2025-03-02 银行转账 40.00 元");
  // One order without any payment gives an empty list, not null, and so an answer.
  const unpaid = [order({ ...theirs, totalAmount: 30, unpaidAmount: 30 })];
  expect(ask(`${theirs.customerName}付过几次钱`, { orders: unpaid })).toContain("还没有付过钱");
});
