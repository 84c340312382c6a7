/*
 * Checks how saved records turn into ledger entries, sums and balances, and what the account form
 * refuses. The first test runs a month through a local store; its steps build on each other, so
 * each expected sum contains those before it, and a step moved or changed shifts all that follow.
 * The other tests need no store: they hand sample records straight to the functions.
 */
import { expect, test } from "vitest";
import { openLocalStore } from "../../../../../tests/support/appStore";
import { firstAccountId } from "../../../core/accounts";
import { addDays, todayDate } from "../../../core/basics/dates";
import { accountBalances, orderLedgerEntries } from "../../../core/cashFlow";
import type { Order } from "../../../core/records/order";
import { customer, prepay } from "../../../core/records/samples/customer";
import { account, expense, income } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import { purchase } from "../../../core/records/samples/purchasing";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { finishAccount } from "./accountForm";
import { cashElsewhere, findUnassigned, flowsBetween, flowsWithoutAccount, sumFlows, totalBalance } from "./flows";

/**
 * As a constant tuple it can be spread into the from and to of flowsBetween. Both days belong to
 * the month.
 */
const MARCH = ["2025-03-01", "2025-03-31"] as const;

test("a month of a shop's money adds up on its accounts, to the fen", async () => {
  const store = await openLocalStore();
  // A function and not a value, so that each use reads the snapshot as it is after the latest
  // save.
  const app = () => store.getSnapshot();
  const idOf = (name: string) => app().accounts.find((found) => found.name === name)?.id ?? "";
  // The test does not create these accounts: they have to be there, under these names, once the
  // store is open.
  const [cash, wechat, bank] = ["现金抽屉", "微信零钱", "对公账户"].map(idOf) as [string, string, string];
  // A line covers the whole ledger, whereas sums covers March alone. The expense of February
  // further down shows the difference.
  const lineOf = (id: string) => accountBalances(app().accounts, app().ledger).find(({ acc }) => acc.id === id);
  const sums = () => sumFlows(flowsBetween(app().ledger, ...MARCH));

  const drawer = app().accounts.find(({ id }) => id === cash);
  await app().saveAccount({ ...account(drawer), openingBalance: 100 }, drawer);
  await app().saveCustomer(customer({ id: "cus" }), undefined);

  // 500 in advance; an order of 300.10, of which 100 are taken from it and the rest lies in the drawer.
  await app().savePrepay(
    prepay({ id: "in", customerId: "cus", amount: 500, date: "2025-03-02", accountId: wechat }),
    null,
  );
  const paid = { totalAmount: 300.1, receivedAmount: 300.1, prepayAmount: 100, accountId: cash };
  await app().saveOrder(
    order({ id: "paid", customerId: "cus", businessDate: "2025-03-03 10:00", ...paid }),
    undefined,
    null,
  );
  // 500 + (300.10 - 100) = 700.10. The 100 came in with the advance already and would otherwise
  // count twice.
  expect(sums()).toEqual({ inflow: 700.1, outflow: 0 });
  // Entered twice, and taken back: nothing came or went.
  const twice = prepay({ id: "twice", customerId: "cus", amount: 300, date: "2025-03-02", accountId: wechat });
  await app().savePrepay(twice, null);
  await app().savePrepay({ ...twice, id: "back", kind: "refund", reverses: "twice" }, null);
  // The reversal lowers the inflow by 300 instead of raising the outflow, which is why the outflow
  // stays 0.
  expect(sums()).toEqual({ inflow: 700.1, outflow: 0 });

  // Of 400, 150 came in and 250 never will: giving a debt up moves no money, paying back does, until it is voided.
  const owed = { totalAmount: 400, receivedAmount: 150, unpaidAmount: 250, accountId: wechat };
  // One minute before the month ends, so its 150 must still fall into March.
  await app().saveOrder(order({ id: "owed", businessDate: "2025-03-31 23:59", ...owed }), undefined, undefined);
  await app().writeOffOrder("owed", { amount: 250, reason: "倒闭" });
  const back = { date: "2025-03-20", accountId: wechat, payMethod: "微信", reason: "" };
  await app().refundOrder("paid", { ...back, amount: 50.05 });
  await app().refundOrder("paid", { ...back, amount: 30 });
  // The second refund, the one of 30. Its id was not given by the test, so it is read back from
  // the saved order.
  await app().removeRefund("paid", app().orders.find(({ id }) => id === "paid")?.refunds?.[1]?.id ?? "");
  // 700.10 + 150 = 850.10 came in. Of the refunds just 50.05 is left, and the 250 written off
  // appear on neither side.
  expect(sums()).toEqual({ inflow: 850.1, outflow: 50.05 });

  // A purchase without an account waits on the unassigned one until its pay method says where it belongs.
  const bought = { totalAmount: 600, paidAmount: 400, unpaidAmount: 200, payMethod: "银行转账" };
  await app().savePurchase(purchase({ date: "2025-03-05", ...bought }), undefined);
  const unassigned = () => findUnassigned(app().ledger, app().accounts, app().orders).flows.length;
  // The one entry is for the 400 paid; the 200 still owed make none.
  expect([unassigned(), lineOf(bank)?.count]).toEqual([1, 0]);
  expect(await app().assignUnassigned()).toBe(1);
  expect([unassigned(), lineOf(bank)?.balance]).toEqual([0, -400]);

  // An expense counts once it is paid, on its own day; that of February is in the balance and not in the month.
  const owedRent = expense({ id: "rent", date: "2025-03-10", amount: 1200.5, accountId: cash, settled: false });
  await app().saveExpense(owedRent, undefined);
  await app().saveExpense(expense({ id: "old", date: "2025-02-28", amount: 10, accountId: cash }), undefined);
  await app().saveIncome(income({ date: "2025-03-11", amount: 12.346, accountId: cash }), undefined);
  // 12.346 is rounded to 12.35, so the inflow is 850.10 + 12.35 = 862.45. The outflow is 50.05 +
  // 400 = 450.05, without the unpaid rent and without the 10 of February.
  expect(sums()).toEqual({ inflow: 862.45, outflow: 450.05 });
  await app().saveExpense({ ...owedRent, settled: true }, undefined);
  // Settling the rent adds its 1200.50 to the outflow: 450.05 + 1200.50 = 1650.55.
  expect(sums()).toEqual({ inflow: 862.45, outflow: 1650.55 });

  // In: 200.10 + 12.35. Out: 1200.50 + 10, February included. With the opening 100 the balance is
  // 100 + 212.45 - 1210.50 = -898.05. The four entries are the order, the income and two expenses.
  expect(lineOf(cash)).toMatchObject({ inflow: 212.45, outflow: 1210.5, balance: -898.05, count: 4 });
  // 500 + 300 - 300 + 150 = 650. The wrong advance and its reversal cancel out in the sum but
  // still count as two of the five entries; the voided refund counts as none.
  expect(lineOf(wechat)).toMatchObject({ inflow: 650, outflow: 50.05, balance: 599.95, count: 5 });
  // -898.05 + 599.95 - 400 = -698.10, over drawer, wechat and bank.
  expect(totalBalance(accountBalances(app().accounts, app().ledger))).toBe(-698.1);
  await expect(app().deleteAccount(wechat)).rejects.toThrow("该账户已有收付流水，不能删除");

  // Another computer may have deleted it before it heard of the money.
  const others = app().accounts.filter(({ id }) => id !== wechat);
  // Leaving the account out of the list stands for its deletion: the same sums as on its line
  // above turn up as money without an account.
  expect(sumFlows(flowsWithoutAccount(app().ledger, others))).toEqual({ inflow: 650, outflow: 50.05 });
  expect(flowsWithoutAccount(app().ledger, app().accounts)).toEqual([]);
});

test.each([
  ["请填写账户名称", { name: "  " }, false],
  ["已有同名账户", { name: "支付宝 " }, false],
  ["余额不是一个数字，请改成如 1250.50 的金额", {}, true],
  ["请填写完整的期初日期，年份用四位数", { openingDate: "0026-01-01" }, false],
  ["期初日期不能晚于今天", { openingDate: addDays(todayDate(), 1) }, false],
])("an account is refused: %s", (refusal, fields, isBalanceWrong) => {
  // The first has the same id as the form, so its equal name is no duplicate. The second is what
  // "支付宝 " collides with once the blank is trimmed.
  const others = [account(), account({ id: "other", name: "支付宝" })];
  expect(finishAccount(account(fields), others, isBalanceWrong)).toEqual({ refusal });
});

test("money goes to the first account that is in use", () => {
  const closed = account({ id: "closed", active: false });
  // The closed account is passed over although it comes first; between the two in use, the order
  // of the list decides.
  expect(firstAccountId([closed, account({ id: "cash" }), account({ id: "alipay" })])).toBe("cash");
});

test("an account keeps its own name, without the blanks around it", () => {
  // The list holds the account under the same id and the same trimmed name, and this must not be
  // taken for a double.
  expect(finishAccount(account({ name: " 现金抽屉 " }), [account()], false)).toEqual({ account: account() });
});

test("old money that the balances were counted with is not to be assigned, and what was imported since is told apart", () => {
  const old = { businessDate: "2024-12-05", createdAt: "2024-12-05 12:00", accountId: "" };
  const before = order({ id: "before", ...old, importedAt: "2025-01-01 09:00:00", receivedAmount: 200 });
  const since = order({ id: "since", ...old, importedAt: "2025-01-01 11:00:00", receivedAmount: 84 });
  const counted = { openingDate: "2025-01-01", updatedAt: "2025-01-01 10:00:00" };
  const accounts = [account({ id: UNASSIGNED_ACCOUNT_ID, openingBalance: -200, ...counted })];
  // findUnassigned gets the orders besides their entries, because it looks up by sourceId when an
  // order was imported.
  const find = (orders: Order[]) => {
    const { flows, isCounted } = findUnassigned(orders.flatMap(orderLedgerEntries), accounts, orders);
    return { count: flows.length, isCounted };
  };
  // The opening -200 and the 200 of the order add up to 0, so nothing is left to assign.
  expect(find([before]).count).toBe(0);
  // Now -200 + 284 leaves 84, and the entries are looked at one by one. The import at 09:00
  // precedes the account's update at 10:00 and drops out; the one at 11:00 stays. Its sale is old
  // enough to be counted.
  expect(find([before, since])).toEqual({ count: 1, isCounted: true });
  const sold = order({ id: "sold", accountId: "", receivedAmount: 5 });
  const today = { businessDate: "2025-01-01 12:00", createdAt: "2025-01-01 12:00:00" };
  // A sale entered on the opening day, after the account was updated, stays on the list and is not
  // counted.
  expect(find([before, { ...sold, ...today }])).toEqual({ count: 1, isCounted: false });
  // Both remain, and the one sale that is not counted is enough to make isCounted false for the
  // whole.
  expect(find([before, since, sold])).toEqual({ count: 2, isCounted: false });
});

test("cash that a count of the drawer would not miss is named: it lies where nobody counts", () => {
  const day = "2025-03-04";
  const countedAt = `${day} 10:00:00`;
  const drawer = account({ id: "drawer", openingBalance: 500, openingDate: day, countedAt, updatedAt: countedAt });
  const accounts = [
    drawer,
    account({ id: "spare", openingBalance: 1, openingDate: day }),
    account({ id: "own", kind: "other" }),
  ];
  // All are updated on the day, so the order of the third passes the filter by update and has to
  // be dropped by the date of its payment.
  const sold = (accountId: string, payMethod: string, businessDate = day, prepayAmount = 0) =>
    order({ receivedAmount: 95, prepayAmount, accountId, payMethod, businessDate, updatedAt: `${day} 12:00:00` });
  const orders = [
    sold("drawer", "现金"),
    sold("spare", "现金"),
    sold("own", "现金", day, 50),
    sold("own", "微信"),
    sold("own", "现金", "2025-03-03"),
  ];
  const toppedUp = prepay({ amount: 200, accountId: "spare", payMethod: "现金", date: day });
  // The wrong top-up and its reversal lie on the same account, +200 and -200, and must leave its
  // sum as it was.
  const wrong = { ...toppedUp, id: "wrong", accountId: "own" };
  const prepays = [toppedUp, wrong, { ...wrong, id: "back", kind: "refund" as const, reverses: "wrong" }];
  // The spare has 95 + 200 = 295: it has an opening balance but no time of a count. The own
  // account has 95 - 50 = 45, since the part paid from the advance is no cash of that day. The
  // drawer is missing because it is a counted cash account.
  expect([...cashElsewhere({ orders, prepays, accounts }, day)]).toEqual([
    ["spare", 295],
    ["own", 45],
  ]);
});
