import { expect, test } from "vitest";
import { chooseExpensePayment, finishExpense, finishIncome } from "./bookings";
import { account, expense, income } from "./records/samples/money";

const context = { accounts: [account({ active: false })], currentUser: { id: "u", name: "林晓" } };
const paid = { amount: 12.5, accountId: "acc_1" };

test.each([
  ["请填写大于 0 的支出金额", { amount: 0 }],
  ["请填写大于 0 的支出金额", { amount: Number.NaN }],
  ["请填写大于 0 的支出金额", { amount: 0.004 }],
  ["请填写收款方", { payee: " " }],
  ["已付款的支出必须选择一个付款账户", { accountId: "" }],
  ["已付款的支出必须选择一个付款账户", { accountId: "deleted" }],
  [expect.stringContaining("钱还没有付"), { payMethod: "月结挂账" }],
  ["请填写完整的日期，年份用四位数", { date: "" }],
  ["请填写完整的日期，年份用四位数", { date: "0026-12-31" }],
  ["日期 2999-10-02 还没到，请改成今天或以前的日期", { date: "2999-10-02" }],
])("an expense is refused: %s", (refusal, fields) => {
  expect(finishExpense(expense({ ...paid, ...fields }), context)).toEqual({ refusal });
});

test.each([
  ["请填写大于 0 的收入金额", { amount: -1 }],
  ["请选择收款账户：钱要进到哪个账户，余额才会对得上", { accountId: "deleted" }],
  ["日期 2999-10-02 还没到，请改成今天或以前的日期", { date: "2999-10-02" }],
  ["请填写完整的日期，年份用四位数", { date: "" }],
])("an income is refused: %s", (refusal, fields) => {
  expect(finishIncome(income({ ...paid, ...fields }), context)).toEqual({ refusal });
});

test("what is owed needs no account yet, and whoever recorded a booking stays its operator", () => {
  const owed = expense({ amount: 3, accountId: "", settled: false, payee: " 房东 ", operatorId: "", operatorName: "" });
  const booked = { payee: "房东", operatorId: "u", operatorName: "林晓" };
  expect(finishExpense(owed, context)).toMatchObject({ booking: booked });
  const old = income({ ...paid, operatorId: "o", operatorName: "周航", payer: undefined as never });
  expect(finishIncome(old, context)).toMatchObject({ booking: { operatorName: "周航", payer: "" } });
});

test("an expense that is owed until the end of the month is not paid, and is once it was paid otherwise", () => {
  const owed = chooseExpensePayment(expense(paid), "月结挂账", context.accounts);
  expect(owed).toMatchObject({ settled: false, payMethod: "月结挂账" });
  expect(finishExpense(owed, context)).toMatchObject({ booking: { settled: false } });
  expect(chooseExpensePayment(owed, "现金", context.accounts)).toMatchObject({ settled: true, payMethod: "现金" });
  expect(chooseExpensePayment({ ...owed, payMethod: "现金" }, "微信", context.accounts).settled).toBe(false);
});
