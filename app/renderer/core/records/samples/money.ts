import type { Account, Expense, Income } from "../money";
import { AT, OPERATOR } from "./common";

export const account = (fields: Partial<Account> = {}): Account => ({
  id: "acc_1",
  name: "现金抽屉",
  kind: "cash",
  openingBalance: 0,
  openingDate: "2025-01-01",
  active: true,
  sortOrder: 1,
  remark: "",
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const expense = (fields: Partial<Expense> = {}): Expense => ({
  id: "exp_1",
  code: "ZC2503010001",
  date: "2025-03-01",
  category: "房租",
  amount: 0,
  payee: "房东",
  supplierId: "",
  accountId: "",
  payMethod: "账户支付",
  settled: true,
  invoiceNo: "",
  remark: "",
  ...OPERATOR,
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});

export const income = (fields: Partial<Income> = {}): Income => ({
  id: "inc_1",
  code: "SR2503010001",
  date: "2025-03-01",
  category: "废品回收",
  amount: 0,
  payer: "",
  accountId: "",
  remark: "",
  ...OPERATOR,
  createdAt: AT,
  updatedAt: AT,
  ...fields,
});
