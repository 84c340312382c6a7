/*
 * Checks that answers about money go by the day on which it moved, where the ledger enters it
 * under the day of the order or bill. Each test builds a few records, turns them into ledger
 * entries with the core cash flow functions and asks about 2025-03-12, the fifth of March or the
 * whole month. The answer then carries the corrected figure beside its result, and leaves it
 * undefined where the test expects no correction. Further tests cover refunds, reversed bookings
 * and the sources of income.
 */
import { expect, test } from "vitest";
import {
  expenseLedgerEntries,
  incomeLedgerEntries,
  orderLedgerEntries,
  prepayLedgerEntries,
  purchaseLedgerEntries,
} from "../../../core/cashFlow";
import { readSentence } from "../../../core/reading/readSentence";
import { prepay } from "../../../core/records/samples/customer";
import { expense, income } from "../../../core/records/samples/money";
import { order, orderItem, payment, refund } from "../../../core/records/samples/order";
import { purchase } from "../../../core/records/samples/purchasing";
import { user } from "../../../core/records/samples/user";
import { shopWords } from "../shopWords";
import { answerFromRecords } from "./localAnswer";
import { DATA, NOW } from "./sampleLedger";

const owner = { user: user({ role: "owner" }), can: () => true, canWrite: true, areProfitsMasked: false };
/**
 * An order of 300 from the fifth, paid in two parts: 100 by WeChat that day and 200 in cash on the
 * twelfth. Day, account and amount all differ, so a mistake in any of them shows in the figures
 * below.
 */
const owed = order({
  businessDate: "2025-03-05 10:00",
  totalAmount: 300,
  receivedAmount: 300,
  accountId: "wechat",
  payments: [
    payment({ id: "first", date: "2025-03-05", amount: 100, accountId: "wechat", payMethod: "微信" }),
    payment({ id: "rest", date: "2025-03-12", amount: 200, accountId: "cash", payMethod: "现金" }),
  ],
});
const orders = [owed];
/**
 * The ledger is built from this order alone and replaces that of DATA. Both have to fit together,
 * since some answers draw on the orders and others on the entries.
 */
const data = { ...DATA, orders, ledger: orders.flatMap(orderLedgerEntries) };

// The ledger has the whole 300 on the fifth, so that day is corrected to 100 and the twelfth to
// 200. Over the month both parts fall inside, and there is nothing to correct.
test.each([
  ["今天收了多少钱", 200],
  ["今天现金收了多少", 200],
  ["今天微信收了多少钱", undefined],
  ["3月5号收了多少钱", 100],
  ["本月收入合计", undefined],
])("%s: money that was collected later came in on its own day", (question, received) => {
  const answer = answerFromRecords(readSentence(question, shopWords(data), NOW), data, owner);
  // Makes sure that the question was answered from the ledger. Otherwise an unanswered one would
  // also leave undefined below and pass for "no correction".
  expect(answer).toMatchObject({ result: { entity: "ledger" } });
  expect(answer && "moved" in answer ? answer.moved : undefined).toBe(received);
});

// The 123.50 are the refund of 120 and the 3.50 that were waived. Nothing is told for the twelfth,
// as the order dates from the fifth, nor for the profit on a single kind of goods.
test.each([
  ["这个月毛利多少", "退款、抹零 123.50"],
  ["今天毛利多少", undefined],
  ["名片赚了多少", undefined],
])("%s: what was paid back or forgiven is still in a profit, and told", (question, lost) => {
  const sold = {
    ...owed,
    perfAmount: 15,
    payments: undefined,
    receivedAmount: 296.5,
    items: [orderItem({ name: "名片", qty: 1, price: 300, amount: 300 })],
  };
  const back = { ...sold, wipeAmount: 3.5, refunds: [refund({ date: "2025-03-05", amount: 120 })] };
  // The copy has the same refund and waiver but no known cost. If it counted, the sum would be
  // 247.00 instead of 123.50.
  const shop = { ...data, orders: [back, { ...back, id: "imported", costKnown: false }] };
  const answer = answerFromRecords(readSentence(question, shopWords(shop), NOW), shop, owner);
  expect(answer && "lost" in answer ? answer.lost : undefined).toBe(lost);
});

test("money that came in beside the orders is told apart from theirs, which other pages count alone", () => {
  const paper = incomeLedgerEntries(income({ date: "2025-03-05", amount: 46 }));
  // A payment of -51 on a purchase is money coming back from the supplier, so it has to appear
  // among the income as 51.00.
  const back = purchaseLedgerEntries(
    purchase({ date: "2025-03-05", payments: [payment({ date: "2025-03-05", amount: -51 })], paidAmount: -51 }),
  );
  const earned = { ...data, ledger: [...data.ledger, ...paper, ...back] };
  const ask = (question: string) => answerFromRecords(readSentence(question, shopWords(earned), NOW), earned, owner);
  expect(ask("3月5号收了多少钱")).toMatchObject({
    sources: [
      { g0: "单据收款", a0: "300.00" },
      { g0: "其他收入", a0: "46.00" },
      { g0: "供货商退款", a0: "51.00" },
    ],
  });
});

// Reversed bookings are set off before anything is added up. The 77 and its reversal cancel out,
// which leaves 70 + 30 = 100 received, and 70 of it by WeChat. A reversal may also be partial: 50
// went out, 30 of it was taken back, so 20 were paid.
test.each([
  ["今天一共收了多少钱", 100],
  ["今天微信收了多少钱", 70],
  ["今天微信收了几笔钱，一共多少", 70],
  ["今天付出去多少钱", 20],
])("%s: what was booked by mistake and taken back neither came in nor went out", (question, asked) => {
  const wrong = { date: "2025-03-12", accountId: "wechat", payMethod: "微信" };
  const prepays = [
    prepay({ ...wrong, id: "kept", amount: 70 }),
    prepay({ ...wrong, id: "wrong", amount: 77 }),
    prepay({ ...wrong, id: "back", amount: 77, kind: "refund", reverses: "wrong" }),
    prepay({ ...wrong, id: "out", amount: 50, kind: "refund", accountId: "cash" }),
    prepay({ ...wrong, id: "less", amount: 30, kind: "recharge", accountId: "cash", reverses: "out" }),
  ];
  const paper = incomeLedgerEntries(income({ date: "2025-03-12", amount: 30, accountId: "cash" }));
  const ledger = [...paper, ...prepays.flatMap(prepayLedgerEntries)];
  const books = { ...data, ledger };
  const answer = answerFromRecords(readSentence(question, shopWords(books), NOW), books, owner);
  expect(answer).toMatchObject({ result: { asked } });
});

// Both bills date from the fifth and were paid on the twelfth: 3000 + 950 = 3950. The fifth is
// corrected to 0, which is not the same as undefined, the mark of a month that needs no
// correction.
test.each([
  ["今天花了多少钱", 3950],
  ["今天付出去多少钱", 3950],
  ["3月5号花了多少钱", 0],
  ["本月花了多少钱", undefined],
])("%s: a bill that was paid later was paid on its own day", (question, paid) => {
  const rent = expense({ date: "2025-03-05", amount: 3000, settled: true, paidOn: "2025-03-12" });
  const paper = purchase({
    ...{ date: "2025-03-05", totalAmount: 950, paidAmount: 950 },
    payments: [{ date: "2025-03-12", amount: 950, accountId: "cash", payMethod: "现金" }],
  });
  const bills = { ...data, ledger: [...expenseLedgerEntries(rent), ...purchaseLedgerEntries(paper)] };
  const answer = answerFromRecords(readSentence(question, shopWords(bills), NOW), bills, owner);
  const moved = answer && "moved" in answer ? answer.moved : undefined;
  // Drops the sign of money going out, while 0 and undefined pass through unchanged and stay
  // distinct.
  expect(moved && Math.abs(moved)).toBe(paid);
});

// On the twelfth 200 came in, and 2050 + 950 + 40 = 3040 went out. The ink has no later payment
// day and counts on its own date. The fifth keeps the 100 that were paid at once and shows no
// expenses, since both of its bills were settled later.
test.each([
  ["今天进账多少出账多少", "收入 200 支出 -3040"],
  ["今天的流水", "收入 200 支出 -3040"],
  ["今天进了多少出了多少", "收入 200 支出 -3040"],
  ["今天谁付钱给我了", "散客 200"],
  ["今天给供货商付了多少", "恒丰纸业 950"],
  ["3月5号的收支", "收入 100"],
  ["本月的流水", undefined],
])("%s: both directions go by the days on which money moved", (question, groups) => {
  const rent = expense({ id: "rent", date: "2025-03-05", amount: 2050, settled: true, paidOn: "2025-03-12" });
  const ink = expense({ id: "ink", date: "2025-03-12", amount: 40 });
  const bought = { date: "2025-03-05", supplierName: "恒丰纸业", totalAmount: 950, paidAmount: 950 };
  const payments = [{ date: "2025-03-12", amount: 950, accountId: "cash", payMethod: "现金" }];
  const paper = purchase({ ...bought, payments });
  const ledger = [
    ...orderLedgerEntries(owed),
    ...[rent, ink].flatMap(expenseLedgerEntries),
    ...purchaseLedgerEntries(paper),
  ];
  const books = { ...data, purchases: [paper], ledger };
  const answer = answerFromRecords(readSentence(question, shopWords(books), NOW), books, owner);
  const told = answer && "movedGroups" in answer ? answer.movedGroups : undefined;
  // Number turns an amount such as "200.00" into 200 for the comparison. Without corrected groups
  // the text stays undefined, as the row for the month expects.
  expect(told?.map(({ g0, a0 }) => `${g0} ${Number(a0)}`).join(" ")).toBe(groups);
});

test.each([
  ["今天退了多少钱", 30],
  ["今天退了多少款", 30],
  ["3月5号退了多少钱", 0],
  ["本月退款多少钱", undefined],
])("%s: what was given back later went on its own day", (question, refunded) => {
  // Only the orders are replaced; the ledger is still the one built without this refund. The 30
  // can therefore come from the order's own refunds alone.
  const returned = { ...data, orders: [{ ...owed, refunds: [refund({ date: "2025-03-12", amount: 30 })] }] };
  const answer = answerFromRecords(readSentence(question, shopWords(returned), NOW), returned, owner);
  expect(answer && "refunded" in answer ? answer.refunded : undefined).toBe(refunded);
});

// The rent of 3000 is paid on the same day and from the same cash account, yet must not be counted
// among what went back to customers. The refunds are 30 in cash and 40 by WeChat, so 70 without an
// account named.
test.each([
  ["今天收的现金和退的现金", "收入 200.00 支出 -30.00"],
  ["今天收了多少，退了多少", "收入 200.00 支出 -70.00"],
  ["今天收的和退的各多少", "收入 200.00 支出 -70.00"],
  ["今天微信退了多少", "40"],
])("%s: what customers paid and what went back to them, and no bill", (question, told) => {
  const back = refund({ date: "2025-03-12", amount: 30, accountId: "cash" });
  const refunds = [back, { ...back, id: "other", amount: 40, accountId: "wechat" }];
  const rent = expense({ date: "2025-03-12", amount: 3000, settled: true, accountId: "cash" });
  const ledger = [...orderLedgerEntries({ ...owed, refunds }), ...expenseLedgerEntries(rent)];
  const books = { ...data, ledger };
  const answer = answerFromRecords(readSentence(question, shopWords(books), NOW), books, owner);
  if (!answer || "refusal" in answer) throw new Error("no answer");
  // Where no groups were corrected, the rows of the result itself are compared. A question for one
  // direction has no groups, and its single sum is taken instead.
  const { result, movedGroups = result.rows } = answer;
  expect(
    result.grouped ? movedGroups.map(({ g0, a0 }) => `${g0} ${Number(a0).toFixed(2)}`).join(" ") : `${result.asked}`,
  ).toBe(told);
});
