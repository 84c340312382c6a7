/*
 * Runs questions against records whose papers carry former names while the customer, supplier and
 * user lists carry the present ones. The data flows through shopWords and readSentence into the
 * local answer, or straight into a checked query. Either name must lead to the same figures, and
 * the link to a page may use a present name only where that page can find it.
 */
import { expect, test } from "vitest";
import { purchaseLedgerEntries } from "../../core/cashFlow";
import { readSentence } from "../../core/reading/readSentence";
import { customer } from "../../core/records/samples/customer";
import { expense } from "../../core/records/samples/money";
import { order } from "../../core/records/samples/order";
import { purchase, supplier } from "../../core/records/samples/purchasing";
import { user } from "../../core/records/samples/user";
import type { QueryData } from "./askOptions";
import { runCheckedQuery } from "./query/checkedQuery";
import { answerFromRecords } from "./query/localAnswer";
import { DATA, NOW } from "./query/sampleLedger";
import { shopWords } from "./shopWords";

// Everybody has another name since: the employee also on the newest order, the others on no paper yet.
const sold = (id: string, operatorName: string, perfAmount: number) =>
  order({
    ...{ id, customerId: "ever", customerName: "恒信地产", operatorId: "usr_2", operatorName, perfAmount },
    ...{ totalAmount: 400, unpaidAmount: 400, businessDate: "2025-02-11 10:00", auditStatus: "approved" },
  });
const bought = purchase({
  ...{ id: "pens", supplierId: "yong", supplierName: "永兴耗材", date: "2025-02-12", accountId: "bank" },
  ...{ totalAmount: 198, paidAmount: 50, unpaidAmount: 148 },
});
/**
 * The wage is paid to 小王, a name that only the older order ties to usr_2, now 王强. The ledger is
 * derived from the one purchase, so its payment of 50 is what was paid to the supplier.
 */
const data: QueryData = {
  ...DATA,
  customers: [customer({ id: "ever", name: "恒信置业" })],
  suppliers: [supplier({ id: "yong", name: "永兴办公" })],
  users: [user({ id: "usr_2", name: "王强" }), user({ id: "usr_3", name: "赵敏" })],
  orders: [sold("new", "王强", 7), sold("old", "小王", 116.62)],
  purchases: [bought],
  expenses: [expense({ date: "2025-02-15", category: "员工工资", amount: 3900, payee: "小王" })],
  ledger: purchaseLedgerEntries(bought),
};
const owner = { user: user({ role: "owner" }), can: () => true, canWrite: true, areProfitsMasked: false };

// Both names must reach both orders: 7 + 116.62 = 123.62 of commission, and 400 + 400 = 800 owed.
test.each([
  ["王强上个月提成多少", 123.62],
  ["小王上个月提成多少", 123.62],
  ["上个月各员工提成", 123.62],
  ["王强上个月工资多少", 3900],
  ["恒信置业还欠多少", 800],
  ["恒信地产还欠多少", 800],
  ["永兴办公还欠多少钱", 148],
  ["我欠永兴耗材多少", 148],
  ["永兴办公上个月进货多少", 198],
  ["上个月给永兴办公付了多少", 50],
])("%s finds the records of whoever was renamed since", (question, figure) => {
  const answer = answerFromRecords(readSentence(question, shopWords(data), NOW), data, owner);
  // Without an answer or a result the left side is no array, so the comparison fails instead of
  // throwing.
  expect(answer && "result" in answer && [answer.result.total > 0, answer.result.asked]).toEqual([true, figure]);
});

test("a colleague without any record is known, and another's present name is nobody's former one", () => {
  // Once a second user is called 小王, that name can no longer stand for 王强 alone.
  const { colleagueNames, contacts } = shopWords({
    ...data,
    users: [...(data.users ?? []), user({ id: "u", name: "小王" })],
  });
  expect(colleagueNames).toEqual(["王强", "小李", "赵敏", "小王"]);
  expect(contacts?.map(({ name }) => name)).not.toContain("小王");
});

test.each([
  ["purchase", "supplierName", "永兴办公", { search: "永兴办公" }],
  ["ledger", "counterparty", "永兴办公", { search: "永兴办公" }],
  // A page looks for the payee that was typed.
  ["expense", "payee", "王强", null],
])(
  "the page of %s is handed a present name only where it finds the records by that",
  (entity, field, value, filters) => {
    // The sample records stand beside the renamed ones, so a total of 1 shows that the condition
    // really selects.
    const among = {
      ...data,
      purchases: [...data.purchases, ...DATA.purchases],
      expenses: [...data.expenses, ...DATA.expenses],
      ledger: [...data.ledger, ...DATA.ledger],
    };
    const found = runCheckedQuery({ entity, conds: [{ field, op: "eq", value }] }, among, owner);
    const { total, handoff } = found && "result" in found ? found.result : {};
    // For the payee the handoff must be null: the paper says 小王, and a search for 王强 would miss
    // it.
    expect([total, handoff]).toEqual([1, filters && { only: true, ...filters }]);
  },
);
