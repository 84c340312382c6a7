/*
 * Checks the rules of the invoice register without rendering anything: what the dialog proposes,
 * refuses and doubts, which orders are listed, on which day, and how they are summed. Orders and
 * customers come from sample builders, so each case names just the fields that matter to it. Many
 * cases are tables whose first entry completes the title of the test.
 */
import { expect, test } from "vitest";
import { todayDate } from "../../../core/basics/dates";
import type { Order } from "../../../core/records/order";
import { customer } from "../../../core/records/samples/customer";
import { order, refund } from "../../../core/records/samples/order";
import {
  chooseStatus,
  doubtInvoice,
  findSharedInvoice,
  invoiceListRules,
  ordersToInvoice,
  proposeInvoice,
  refuseInvoice,
  sortByDay,
  sumInvoices,
} from "./invoiceRegister";

/**
 * Values that differ from what would be proposed, so a replaced field shows up.
 */
const given = { invoiceType: "收据", invoiceTitle: "蓝天集团", invoiceDate: "2025-03-04" };

// In the two refund cases the amount equals received plus unpaid minus refunded: 50 + 30 - 20 =
// 60, and 100 + 0 - 20 = 80. A refund therefore lowers the amount only as long as it was not paid
// again.
test.each<[string, Partial<Order>, Partial<Order>]>([
  [
    "an imported order, which says nothing of invoices, its total",
    { invoiceStatus: undefined },
    { invoiceStatus: "pending", invoiceAmount: 80, invoiceType: "增值税普通发票", invoiceTitle: "散客" },
  ],
  ["an order saved without an invoice the 0 that was saved", { invoiceStatus: "none" }, { invoiceAmount: 0 }],
  [
    "an order of which money went back what the customer still pays",
    {
      ...{ invoiceStatus: "pending", invoiceAmount: 80, receivedAmount: 50, unpaidAmount: 30 },
      refunds: [refund({ amount: 20 })],
    },
    { invoiceStatus: "issued", invoiceAmount: 60 },
  ],
  [
    "one that was paid again after a refund its total",
    {
      ...{ invoiceStatus: "pending", invoiceAmount: 80, receivedAmount: 100, unpaidAmount: 0 },
      refunds: [refund({ amount: 20 })],
    },
    { invoiceAmount: 80 },
  ],
  [
    "an issued invoice what it says",
    { invoiceStatus: "issued", invoiceAmount: 50, ...given },
    { invoiceStatus: "issued", invoiceAmount: 50, ...given },
  ],
])("the dialog proposes for %s", (_, fields, proposed) => {
  // Today is the expected day unless a row names its own: proposed is spread after it, so the
  // issued invoice keeps 2025-03-04.
  const invoiceDate = todayDate();
  expect(proposeInvoice(order({ totalAmount: 80, ...fields }), [])).toMatchObject({ invoiceDate, ...proposed });
});

// A title equal to the customer's name gives way to the record's title. 蓝天分公司 is neither of the
// two, so it stays, and the tax number stays empty because 9133 belongs to the other title. An
// issued invoice is left alone even where its title equals the name.
test.each<[string, Partial<Order>, title: string, taxNo: string]>([
  ["what the customer's record says", {}, "蓝天集团有限公司", "9133"],
  [
    "that in place of the order's own name",
    { invoiceStatus: "pending", invoiceTitle: "蓝天" },
    "蓝天集团有限公司",
    "9133",
  ],
  ["what was entered for this invoice, whose number is another one", { invoiceTitle: "蓝天分公司" }, "蓝天分公司", ""],
  ["an issued invoice as it is", { invoiceStatus: "issued", invoiceTitle: "蓝天" }, "蓝天", ""],
])("title and tax number begin with %s", (_, fields, invoiceTitle, invoiceTaxNo) => {
  // Name and invoice title differ here, so the cases can tell which of them was taken.
  const customers = [customer({ id: "sky", name: "蓝天", invoiceTitle: "蓝天集团有限公司", taxNo: "9133" })];
  const proposed = proposeInvoice(order({ customerId: "sky", customerName: "蓝天", ...fields }), customers);
  expect(proposed).toMatchObject({ invoiceTitle, invoiceTaxNo });
});

test("an order that was saved without an invoice is invoiced in full, unless its amount says otherwise", () => {
  // Reads just the amount among the fields that chooseStatus wants to change; undefined means that
  // the form keeps its own.
  const amountOf = (invoiceAmount: number, status: "issued" | "none") =>
    chooseStatus(order({ totalAmount: 80, invoiceAmount }), status).invoiceAmount;
  // Only 0 on the way to issued is replaced, by the total of 80. An amount of 50 was chosen by
  // someone and stays, and the status none sets no amount.
  expect([amountOf(0, "issued"), amountOf(50, "issued"), amountOf(0, "none")]).toEqual([80, undefined, undefined]);
});

test("the next order of a firm is offered its invoice of the same day", () => {
  const issued = { invoiceStatus: "issued", invoiceDate: "2025-03-04", customerName: "蓝天" } as const;
  // Orders a and b share firm and day, and b was updated later, so its number 2 is offered. Order
  // c was updated later still but has another day, and d another customer.
  const orders = [
    order({ ...issued, id: "a", invoiceNo: "1", updatedAt: "2025-03-04 09:00:00" }),
    order({ ...issued, id: "b", invoiceNo: "2", updatedAt: "2025-03-04 10:00:00" }),
    order({ ...issued, id: "c", invoiceNo: "3", updatedAt: "2025-03-05 09:00:00", invoiceDate: "2025-03-05" }),
    order({ ...issued, id: "d", invoiceNo: "4", updatedAt: "2025-03-05 09:00:00", customerName: "散客" }),
  ];
  const offered = (fields: Partial<Order>) =>
    findSharedInvoice(order({ ...issued, id: "new", ...fields }), orders)?.invoiceNo;
  // Nothing is offered once a number was entered. Nor is it for 散客, although d has that name and
  // the same day: walk-in customers share a name without being one firm.
  expect([offered({}), offered({ invoiceNo: "9" }), offered({ customerName: "散客" })]).toEqual([
    "2",
    undefined,
    undefined,
  ]);
});

// An empty text means accepted. A number of blanks counts as missing and a year such as 0026 as
// incomplete, but a day left out altogether is allowed.
test.each<[string, Partial<Order>]>([
  ["", { invoiceStatus: "pending", invoiceNo: "" }],
  ["已开票的单据必须填写发票号，方便日后查账", { invoiceStatus: "issued", invoiceNo: "  " }],
  ["请填写完整的开票日期，年份用四位数", { invoiceStatus: "issued", invoiceNo: "1", invoiceDate: "0026-01-02" }],
  ["", { invoiceStatus: "issued", invoiceNo: "1", invoiceDate: "" }],
])("an invoice is registered, or refused: %s", (refusal, fields) => {
  expect(refuseInvoice(order(fields))).toBe(refusal);
});

// The first row has the number of order a, which is no doubt because the customer is the same. In
// the second, 960 - 96 = 864 too much. In the third the number is found despite the blanks around
// it.
test.each<[what: string, Partial<Order>, doubt: string]>([
  ["nothing of one invoice for two orders of a customer", { invoiceAmount: 96 }, ""],
  ["of a digit too many", { invoiceAmount: 960 }, "比这张单的应收多 864.00 元"],
  ["of a number that another customer has", { invoiceAmount: 96, invoiceNo: " 0442 " }, "已经登记给「晨光」（GD9）"],
])("before an invoice is saved, the user is told %s", (_, fields, doubt) => {
  const issued = { invoiceStatus: "issued", customerName: "蓝天", totalAmount: 96, invoiceNo: "0441" } as const;
  const orders = [
    order({ ...issued, id: "a" }),
    order({ ...issued, id: "b", code: "GD9", customerName: "晨光", invoiceNo: "0442" }),
  ];
  const doubts = doubtInvoice(order({ ...issued, id: "own", ...fields }), orders);
  // The length must be checked as well: any text contains the empty one, so the next line alone
  // would pass for a row that expects no doubt.
  expect(doubts).toHaveLength(doubt ? 1 : 0);
  expect(doubts.join()).toContain(doubt);
});

test("staff see no approved order in the register but those that want an invoice or have one", () => {
  // One order for each combination that matters. The imported one has neither status, and staff do
  // not see it, just like the approved one without an invoice.
  const orders = [
    order({ id: "hidden", auditStatus: "approved", invoiceStatus: "none" }),
    order({ id: "imported", auditStatus: undefined, invoiceStatus: undefined }),
    order({ id: "wanted", auditStatus: "approved", invoiceStatus: "pending" }),
    order({ id: "issued", auditStatus: "approved", invoiceStatus: "issued" }),
    order({ id: "open", auditStatus: "pending", invoiceStatus: "none" }),
  ];
  const seenBy = (isOwner: boolean) => ordersToInvoice(orders, isOwner).map(({ id }) => id);
  // The owner gets all five. For staff the order of the list is kept, and the order not yet
  // approved stays in sight although it wants no invoice.
  expect([seenBy(true).length, seenBy(false)]).toEqual([5, ["wanted", "issued", "open"]]);
});

test.each<[string, Partial<Order>, day: string]>([
  ["an issued invoice on the day of its issue", { invoiceStatus: "issued", invoiceDate: "2027-01-02" }, "2027-01-02"],
  ["one that was issued without a day on the order's", { invoiceStatus: "issued", invoiceDate: "" }, "2026-12-20"],
  // The dialog had proposed today when it was only marked as wanted.
  ["one that is still wanted on the order's", { invoiceStatus: "pending", invoiceDate: "2027-01-02" }, "2026-12-20"],
])("the register has %s", (_, fields, day) => {
  // dateOf is optional in the type of the rules, hence the question mark. The time of the business
  // date is cut off, so the answer is a plain day.
  expect(invoiceListRules([]).dateOf?.(order({ businessDate: "2026-12-20 10:00", ...fields }))).toBe(day);
});

test("what waits counts by its orders, what is issued by its invoices, the latest day first", () => {
  // Amounts 0.1 and 0.2 add up to 0.30000000000000004 in floating point, so the expected 0.3 also
  // checks the rounding. Order c has an invoice of 45 on a total of 90, which tells the two
  // amounts apart.
  const orders = [
    order({ id: "a", totalAmount: 0.1, invoiceStatus: "pending", businessDate: "2025-03-01" }),
    order({ id: "b", totalAmount: 0.2, invoiceStatus: "pending", businessDate: "2025-03-09 08:00" }),
    order({ id: "c", totalAmount: 90, invoiceStatus: "issued", invoiceAmount: 45, businessDate: "2025-03-05" }),
    order({ id: "d", totalAmount: 7, invoiceStatus: undefined, businessDate: "2025-03-02 09:00" }),
    order({ id: "e", totalAmount: 8, invoiceStatus: "red" as never, businessDate: "2025-02-28" }),
  ];
  // Orders d and e, without a status and with an unknown one, are counted on neither side.
  expect(sumInvoices(orders)).toEqual({ pending: { count: 2, amount: 0.3 }, issued: { count: 1, amount: 45 } });
  // They are still listed, each by its day: March 9, 5, 2 and 1, then February 28. Some dates
  // carry a time and others do not, and both kinds sort together.
  expect(sortByDay(orders).map(({ id }) => id)).toEqual(["b", "c", "d", "a", "e"]);
});
