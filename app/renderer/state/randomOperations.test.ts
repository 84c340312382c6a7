/*
 * Draws random operations in batches of one to four, runs them against a local store until at
 * least a thousand have been started, and then compares the lists before and after a new sign-in.
 * The small makers build records whose ids collide on purpose, OPERATIONS turns them into calls,
 * and the test counts which calls went through.
 */
import { expect, test } from "vitest";
import { openLocalStore, signInOwner } from "../../../tests/support/appStore";
import { randomNumbers } from "../../../tests/support/randomNumbers";
import type { Purchase } from "../core/records/purchasing";
import type { Quote } from "../core/records/quote";
import { customer, prepay } from "../core/records/samples/customer";
import { account, expense } from "../core/records/samples/money";
import { order } from "../core/records/samples/order";
import { soundRecord } from "../core/soundRecord";
import { LIST_NAMES } from "./appState";
import type { AppStore } from "./appStore";

/**
 * Its results serve as array indexes and lengths here, so `next(n)` has to give a whole number
 * from 0 to n - 1.
 */
const next = randomNumbers(11);
/**
 * With so few possible ids per prefix, a deletion or a refund often meets a record that an earlier
 * operation stored, and sometimes one that is gone.
 */
const idOf = (prefix: string) => `${prefix}_${next(12)}`;
/** Each was made at another moment, by which lists are ordered. */
const made = (prefix: string) => ({ id: idOf(prefix), createdAt: `2025-01-01 ${next(10 ** 9)}` });

/**
 * More can be received than is due: 100 due and 250 received leaves 0 unpaid, not -150.
 */
const someOrder = () => {
  const [totalAmount, receivedAmount] = [next(500), next(300)];
  const unpaidAmount = Math.max(0, totalAmount - receivedAmount);
  const customerName = ["散客", "蓝天", "东方"][next(3)];
  return order({ ...made("ord"), totalAmount, receivedAmount, unpaidAmount, customerName, accountId: "" });
};
const refund = () => ({ amount: next(200), accountId: "", payMethod: "现金", reason: "" });
const purchase = () => soundRecord("purchases", { ...made("pur"), code: "JH1", paidAmount: 5 } as Purchase);
const quote = () => soundRecord("quotes", { ...made("quo"), code: "BJ1", title: `${next(9)}` } as Quote);

/** What the people of a shop do all day, now and then to a record that is gone. */
const OPERATIONS: ((app: AppStore) => Promise<unknown>)[] = [
  (app) => app.saveOrder(someOrder(), undefined, null),
  (app) => app.saveOrder(someOrder(), "改价", null),
  (app) => app.deleteOrder(idOf("ord")),
  (app) => app.markPrinted(idOf("ord")),
  (app) => app.refundOrder(idOf("ord"), refund()),
  (app) => app.removeRefund(idOf("ord"), app.orders[0]?.refunds?.[0]?.id ?? ""),
  (app) => app.writeOffOrder(idOf("ord"), { amount: next(100), reason: "倒闭" }),
  (app) => app.revokeWriteOff(idOf("ord"), "又付款了"),
  (app) => app.saveQuote(quote(), null),
  (app) => app.markQuoteFollowUp(idOf("quo"), "", ""),
  (app) => app.savePurchase(purchase(), null),
  (app) => app.deletePurchase(idOf("pur")),
  (app) => app.saveCustomer(customer({ ...made("cus"), name: `客户${next(5)}` }), null),
  (app) => app.deleteCustomer(idOf("cus")),
  (app) => app.bulkSaveCustomers([1, 2, 3].map(() => customer({ ...made("cus"), remark: `${next(9)}` }))),
  (app) => app.savePrepay(prepay({ ...made("pp"), customerId: idOf("cus"), amount: next(50), kind: "refund" }), null),
  (app) => app.savePrepay(prepay({ ...made("pp"), customerId: idOf("cus"), amount: next(50) }), null),
  (app) => app.saveAccount(account({ ...made("acc"), name: "微信零钱" }), null),
  (app) => app.deleteAccount(idOf("acc")),
  (app) => app.assignUnassigned(),
  (app) => app.saveExpense(expense({ ...made("exp"), amount: next(90) }), null),
  (app) => app.deleteExpense(idOf("exp")),
  async (app) => app.relinkOrdersToCustomer(await app.collectCustomers()),
];

test("after a thousand operations, many at once, the stored ledger is the one on the screen, also in its order", async () => {
  const store = await openLocalStore();
  let done = 0;
  // The count grows by the size of each batch, so the loop may end a little above a thousand, at
  // 1003 at most.
  for (let count = 0; count < 1000; ) {
    const atOnce = Array.from({ length: 1 + next(4) }, () => OPERATIONS[next(OPERATIONS.length)]);
    count += atOnce.length;
    // Each operation of a batch starts before the others are awaited, and a refused one does not
    // end the run.
    for (const result of await Promise.allSettled(atOnce.map((operation) => operation?.(store.getSnapshot())))) {
      if (result.status === "fulfilled") done += 1;
      // A refusal speaks to the user; anything else is a fault.
      else expect(result.reason.message).toMatch(/[\u4e00-\u9fff]/);
    }
  }
  // Without this floor the comparison below could pass on a store that had refused nearly
  // everything.
  expect(done).toBeGreaterThan(600);

  // Records are compared by id and the order by `createdAt` alone, so two made at the same moment
  // may swap places. The copy keeps the sort away from the store's own list.
  const lists = () => {
    const app = store.getSnapshot();
    return LIST_NAMES.map((name) => ({
      records: app[name].slice().sort((a, b) => (a.id < b.id ? -1 : 1)),
      order: app[name].map(({ createdAt }) => createdAt),
    }));
  };
  const shown = lists();
  await signInOwner(store);
  expect(lists()).toEqual(shown);
});
