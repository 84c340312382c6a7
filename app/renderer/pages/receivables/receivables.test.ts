import { expect, test } from "vitest";
import type { Order } from "../../core/records/order";
import { customer } from "../../core/records/samples/customer";
import { order, refund } from "../../core/records/samples/order";
import { creditUsage, listReceivables, RECEIVABLE_LIST, sumReceivables, writtenOffOrders } from "./receivableList";
import { reminderText } from "./statement/reminder";
import {
  findStatementCustomer,
  ordersOfPeriod,
  statementNumber,
  statementPeriod,
  statementTotals,
} from "./statement/statementOrders";

const TODAY = "2026-12-26";
const open = (fields: Partial<Order>) => order({ id: fields.code, unpaidAmount: 100, totalAmount: 100, ...fields });

test("what is owed is summed by age, and found by code and initials", () => {
  const orders = [
    open({ code: "GD1", customerName: "启明小学", businessDate: "2026-11-26 10:00" }),
    open({ code: "GD2", customerName: "启明小学", businessDate: "2026-11-25" }),
    open({ code: "GD3", customerId: "c1", businessDate: "2026-09-26", unpaidAmount: 500.01 }),
    open({ code: "GD4", businessDate: TODAY, unpaidAmount: 0.009 }),
  ];
  const lines = listReceivables(orders, [customer({ id: "c1", creditLimit: 500 })], TODAY);
  expect(sumReceivables(lines)).toMatchObject({
    ...{ total: 700.01, overdue: 600.01, overLimit: 1, customers: 2, orders: 3 },
    aging: [
      { amount: 100, orders: 1 },
      { amount: 100, orders: 1 },
      { amount: 0, orders: 0 },
      { amount: 500.01, orders: 1 },
    ],
  });
  const found = (search: string) => lines.filter((line) => RECEIVABLE_LIST.finds(line, search)).map(({ name }) => name);
  expect([found("gd2"), found("qmxx"), found("蓝天")]).toEqual([["启明小学"], ["启明小学"], ["蓝天设计院"]]);
});

test("whoever owes money is told what they have paid too much elsewhere, until it is paid back", () => {
  const paid = (refunded: number) => {
    return order({ customerId: "c1", totalAmount: 80, receivedAmount: 140, refunds: [refund({ amount: refunded })] });
  };
  const orders = [open({ code: "GD1", customerName: "启明小学" }), paid(20), paid(60)];
  const [line] = listReceivables(orders, [customer({ id: "c1", name: "启明小学" })], TODAY);
  expect(line).toMatchObject({ total: 100, overpaid: 40 });
  expect(line && reminderText(line, 0, TODAY)).toContain("另有多收的 40.00 元未退");
});

test.each([
  [500, 500, 100],
  [500, 10_000, 999],
  [0, 10_000, undefined],
])("of a limit of %s a debt of %s uses %s percent", (creditLimit, total, percent) => {
  expect(creditUsage({ creditLimit, total })).toBe(percent);
});

test("only what was written off to the last cent is listed as given up", () => {
  const orders = [
    order({ id: "old", writeOffAmount: 10, customerId: "cus_1", businessDate: "2026-01-01" }),
    order({ id: "new", writeOffAmount: 10, customerName: "", businessDate: "2026-02-01" }),
    order({ id: "part", writeOffAmount: 10, unpaidAmount: 5 }),
    order({ id: "wiped", wipeAmount: 10 }),
  ];
  expect(writtenOffOrders(orders, [customer()]).map(({ id, customerName }) => [id, customerName])).toEqual([
    ["new", "未填客户"],
    ["old", "蓝天设计院"],
  ]);
});

test.each([
  ["month", "", "", "DZ20261201-20261226"],
  ["quarter", "", "", "DZ20260928-20261226"],
  ["custom", "2026-12-31", "2026-12-01", "DZ20261201-20261231"],
  ["custom", "2026-12-01", "", undefined],
  ["custom", "0026-12-01", "2026-12-31", undefined],
] as const)("the period %s from '%s' to '%s' gives the number %s", (range, from, to, number) => {
  const period = statementPeriod(range, { from, to }, TODAY);
  expect(period && statementNumber(period, TODAY)).toBe(number);
});

test("a statement has the customer's orders, also those of a record that was deleted", () => {
  const customers = [customer({ id: "new", name: "启明小学" }), customer({ id: "other", name: "启明小学" })];
  const orders = [
    order({ id: "3", customerId: "new", customerName: "旧名", businessDate: "2026-12-26 14:30" }),
    order({ id: "2", customerId: "deleted", customerName: " 启明小学", businessDate: "2026-12-02" }),
    order({ id: "1", customerName: "启明小学", businessDate: "2026-12-01" }),
    order({ id: "x", customerId: "other", customerName: "启明小学", businessDate: "2026-12-03" }),
    order({ id: "y", customerName: "启明小学", businessDate: "2026-12-27" }),
  ];
  const found = findStatementCustomer("启明小学", customers);
  const listed = ordersOfPeriod(found, { from: "2026-12-01", to: TODAY }, orders, customers);
  expect(listed.map(({ id }) => id)).toEqual(["1", "2", "3"]);
  expect(findStatementCustomer(" ", [customer({ name: "" })])).toEqual({ name: "" });
});

test("received money is told without what was paid back, which reopens no debt", () => {
  const paid = order({ totalAmount: 100, receivedAmount: 100, refunds: [refund({ amount: 20 })] });
  const old = { ...order({ totalAmount: 5, unpaidAmount: 5 }), refunds: undefined, writeOffAmount: undefined };
  expect(statementTotals([paid, old])).toEqual({
    ...{ total: 105, received: 80, refunded: 20, wiped: 0, writtenOff: 0, unpaid: 5 },
  });
});

test("the sums of a statement that holds returned goods come to what is open", () => {
  const sold = order({ totalAmount: 1195, receivedAmount: 500, unpaidAmount: 695 });
  const returned = order({ totalAmount: -60, receivedAmount: 0, refunds: [refund({ amount: 60 })] });
  const { total, received, refunded, unpaid } = statementTotals([sold, returned]);
  expect([total, received, refunded]).toEqual([1135, 440, 0]);
  expect(total - received - refunded).toBe(unpaid);
});

test("the reminder speaks of overdue and prepaid money only where there is some", () => {
  const reminderOn = (businessDate: string, prepaid = 0) => {
    const [line] = listReceivables([open({ businessDate, unpaidAmount: 1234.5 })], [], TODAY);
    return line && reminderText(line, prepaid, TODAY);
  };
  expect(reminderOn(TODAY)).toBe(
    "散客 您好，截至 2026-12-26，贵司在本店共有 1 笔单据尚未结清，合计 1,234.50 元。对账单已生成，麻烦核对后安排付款，感谢支持！",
  );
  expect(reminderOn("2026-11-01")).toContain("合计 1,234.50 元，其中逾期 1,234.50 元。");
  expect(reminderOn(TODAY, 850)).toContain("；贵司预存余额 850.00 元，可以抵扣。对账单已生成，麻烦核对后安排付款");
  expect(reminderOn(TODAY, 1234.5)).toContain("同意用这笔钱抵扣的话回复一声，不用再付款，感谢支持！");
});
