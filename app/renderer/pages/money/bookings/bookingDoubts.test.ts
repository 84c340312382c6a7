/*
 * Checks when a new expense or income is suspected of being booked twice or of settling a debt
 * that belongs to a purchase or an order. Each table varies a few fields against fixed samples, so
 * a failing row points at the condition that broke.
 */
import { expect, test } from "vitest";
import { customer } from "../../../core/records/samples/customer";
import { expense, income } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import { purchase } from "../../../core/records/samples/purchasing";
import { doubtPayee, doubtPayer, doubtTwice } from "./bookingDoubts";

/**
 * Stands for the form being typed: no code yet, and an id that the last row below reuses.
 */
const rent = expense({ id: "new", code: "", amount: 3000, payee: "房东" });

// One match, then one deviation per row: amount, day, payee. The last row has the same id, so it
// is the form's own record and no duplicate.
test.each([
  [1, { amount: 3000 }],
  [0, { amount: 2999 }],
  [0, { amount: 3000, date: "2025-04-01" }],
  [0, { amount: 3000, payee: "物业" }],
  [0, { amount: 3000, id: "new" }],
])("the same money for one payee and day is doubted %i times beside %o", (doubts, stored) => {
  expect(doubtTwice(rent, [expense(stored)])).toHaveLength(doubts);
});

/**
 * The second purchase is paid up. It must add neither to the sum nor to the names, hence 775.00
 * throughout.
 */
const purchases = [775, 0].map((unpaidAmount) => purchase({ unpaidAmount, supplierName: "得力纸业" }));

test.each([
  ["欠「得力纸业」货款 775.00", { payee: "得力纸业" }],
  ["欠「得力纸业」货款 775.00", { payee: "得力" }],
  ["欠「得力纸业」货款 775.00", { payee: "小王", supplierId: "sup_1" }],
  ["", { payee: "房东" }],
  ["", { payee: "" }],
])("an expense that may pay for goods: %s", (told, fields) => {
  expect(doubtPayee(expense(fields), purchases).join()).toContain(told);
  // Every text contains "", so the line above proves nothing for the rows without a doubt; here
  // the list itself must be empty.
  if (!told) expect(doubtPayee(expense(fields), purchases)).toEqual([]);
});

test("an income may be a customer's debt, whatever the order called them; nobody pays for all who walked in", () => {
  // The first order still carries the customer's old name; the debt must be found under the
  // present one.
  const orders = [
    order({ unpaidAmount: 200, customerId: "cus_1", customerName: "阳光幼儿园" }),
    order({ unpaidAmount: 30, customerName: "散客" }),
  ];
  const customers = [customer({ id: "cus_1", name: "向阳幼儿园" })];
  const doubt = (payer: string, tellsSum: boolean) => doubtPayer(income({ payer }), orders, customers, tellsSum).join();
  expect(doubt("向阳幼儿园", true)).toContain("200.00");
  expect(doubt("向阳幼儿园", false)).toMatch(/「向阳幼儿园」还有没结清的单据。/);
  // Walk-in, blank and unknown payers each give an empty list, which joins to "".
  expect(doubt("散客", true) + doubt("", true) + doubt("废品站", true)).toBe("");
});
