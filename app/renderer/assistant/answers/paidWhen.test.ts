import { expect, test } from "vitest";
import { readSentence } from "../../core/reading/readSentence";
import { order, payment } from "../../core/records/samples/order";
import { user } from "../../core/records/samples/user";
import { answerPaidWhen } from "./paidWhen";
import { DATA, NOW } from "./query/sampleLedger";
import { shopWords } from "./shopWords";

const [customer] = DATA.customers;
const paid = (id: string, date: string, amount: number, createdAt: string) =>
  payment({ id, date, amount, createdAt, payMethod: "微信" });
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

test.each([
  ["付了几次钱", "付了 2 次，一共 350.00 元"],
  ["什么时候付的100", "2025-03-06 微信 100.00 元"],
  ["3月12号付了多少钱", "付了 1 次，一共 250.00 元"],
  ["欠多少钱", undefined],
])("%s", (asked, told) => {
  const data = { ...DATA, orders };
  const sentence = readSentence(`${theirs.customerName}${asked}`, shopWords(data), NOW);
  const asker = { user: user({ role: "owner" }), can: () => true, canWrite: true, areProfitsMasked: false };
  const reply = answerPaidWhen({ sentence, data, asker } as never);
  if (told) expect(reply?.answer).toContain(told);
  else expect(reply).toBeNull();
});
