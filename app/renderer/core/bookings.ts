import { nowDateTime, todayDate } from "./dates";
import { newId } from "./ids";
import type { Expense, Income } from "./records/money";
import { EXPENSE_CATEGORIES, INCOME_CATEGORIES } from "./vocabulary";

// Expenses, and incomes that no order brought: what a user books by hand.

/** The pay method of an expense that was simply taken from its account. */
export const PAID_FROM_ACCOUNT = "账户支付";

/** The form of a new expense. Its code is given when it is saved. */
export function buildExpense(accountId: string, operatorId: string, operatorName: string): Expense {
  const now = nowDateTime();
  return {
    id: newId("exp"),
    code: "",
    date: todayDate(),
    category: EXPENSE_CATEGORIES[0],
    amount: 0,
    payee: "",
    supplierId: "",
    accountId,
    payMethod: PAID_FROM_ACCOUNT,
    settled: true,
    invoiceNo: "",
    remark: "",
    operatorId,
    operatorName,
    createdAt: now,
    updatedAt: now,
  };
}

/** The same for an income. */
export function buildIncome(accountId: string, operatorId: string, operatorName: string): Income {
  const now = nowDateTime();
  return {
    id: newId("inc"),
    code: "",
    date: todayDate(),
    category: INCOME_CATEGORIES[0],
    amount: 0,
    payer: "",
    accountId,
    remark: "",
    operatorId,
    operatorName,
    createdAt: now,
    updatedAt: now,
  };
}
