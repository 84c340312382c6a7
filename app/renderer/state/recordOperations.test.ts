/*
 * Runs the store's operations against a local store and checks what they leave behind: the records
 * in the snapshot, the entries in the audit log, and the words of a refusal. One store serves the
 * whole file, so records outlive the test that made them; tests use ids of their own or clean up
 * at the end. A form is imitated by keeping the stored record as `base`, letting something else
 * change it, and saving with that base. Tests that sign in as staff return to the owner in a
 * `finally`, since the tests after them need the owner's rights.
 */
import { beforeAll, describe, expect, test, vi } from "vitest";
import { openLocalStore, signInOwner } from "../../../tests/support/appStore";
import { openingOf, tellAdjusted } from "../core/countedMoney";
import { bookPayment, takenOut } from "../core/payments";
import type { Account } from "../core/records/money";
import type { Order } from "../core/records/order";
import type { Product } from "../core/records/product";
import type { Quote } from "../core/records/quote";
import { bidPackage, bidSubject } from "../core/records/samples/bids";
import { customer, prepay } from "../core/records/samples/customer";
import { account, expense, income } from "../core/records/samples/money";
import { order, orderItem, payment } from "../core/records/samples/order";
import { purchase } from "../core/records/samples/purchasing";
import { getAllRecords, getRecord } from "../local/database";
import type { AppStoreHandle } from "./appStore";

let store: AppStoreHandle;
/**
 * Asked anew at each use: a snapshot kept from before a save need not show what the save did.
 */
const app = () => store.getSnapshot();
/**
 * Gives the very object from the store's list, not a copy. Tests hand it back as `base`, and
 * `assertUnchanged` lets a save pass at once when it is still the same object.
 */
const orderOf = (id: string) => app().orders.find((found) => found.id === id);

/** What the log says of a record, oldest first. */
const logOf = async (entityId: string) =>
  (await getAllRecords("auditLogs")).filter((entry) => entry.entityId === entityId);

beforeAll(async () => {
  store = await openLocalStore();
  await app().saveCustomer(customer(), null);
});

describe("a save", () => {
  // The rows show where a summary departs from the plain record: the reason handed to `saveOrder`
  // follows after "；", a quote without a title is called by its customer, 99.999 is told as
  // 100.00, and the expense names its day because that is not the day it was created.
  test.each([
    [
      "an order",
      () => app().saveOrder(order({ id: "new", totalAmount: 1234.5 }), "客户加急", null),
      "GD2503010001 · 散客",
      "新建单据，应收 1,234.50 元；客户加急",
    ],
    [
      "a quote without a title",
      () => app().saveQuote({ id: "new", code: "BJ1", title: "", customerName: "蓝天", totalAmount: 8 } as Quote, null),
      "BJ1 · 蓝天",
      "新建报价单「蓝天」，合计 8.00 元",
    ],
    [
      "a prepayment",
      () => app().savePrepay(prepay({ id: "new", amount: 99.999 }), null),
      "蓝天设计院 · 充值",
      "充值预存 100.00 元",
    ],
    [
      "an expense",
      () => app().saveExpense(expense({ id: "new", amount: 3, date: "2025-01-10" }), null),
      "ZC2503010001 · 房租",
      "登记支出「房租」3.00 元，日期 2025-01-10",
    ],
  ])("of %s is logged in its own words", async (_name, save, entityLabel, summary) => {
    // The rows of the table share the id "new", so the log may already hold entries of earlier
    // rows. Their ids are set aside first, and only the entry added by this save is looked at.
    const before = (await logOf("new")).map(({ id }) => id);
    await save();
    const [entry] = (await logOf("new")).filter(({ id }) => !before.includes(id));
    expect(entry).toMatchObject({ action: "create", entityLabel, summary });
  });

  test("of a tender's firm tells what changed, without its numbers, to whoever may open its page", async () => {
    // The saved record that comes back is both the ground for the next change and its `base`, as
    // with a form that stays open after saving.
    const opened = await app().saveBidSubject(bidSubject({ id: "firm", bankAccount: "6222000012341111" }), null);
    await app().saveBidSubject({ ...opened, bankAccount: "6222000012342222" }, opened);
    await app().deleteBidSubject("firm");
    const undo = { page: "bidSubjects" };
    // Sorted by the name of the action, since the entries are made in quick succession and their
    // order in the log is not what is tested. Only the last four digits of an account number may
    // appear in the summary.
    expect((await logOf("firm")).sort((a, b) => (a.action < b.action ? -1 : 1))).toMatchObject([
      { action: "create", undo },
      { action: "delete", undo },
      { action: "update", undo, summary: "银行账号 **** **** **** 1111 → **** **** **** 2222" },
    ]);
  });

  test("of a package gives it quotes that a deletion begun before would leave behind", async () => {
    const opened = await app().saveBidPackage(bidPackage({ id: "pkg" }), null);
    const saved = await app().saveBidPackage({ ...opened, status: "priced" }, opened);
    // `opened` is out of date once the status has been saved, so a deletion that still builds on
    // it is refused. The same deletion with `saved`, the copy that the last save returned, goes
    // through.
    await expect(app().deleteBidPackage("pkg", opened)).rejects.toThrow("已被其它设备修改");
    await app().deleteBidPackage("pkg", saved);
    expect(app().bidPackages).toEqual([]);
  });

  // The one entry is that of the first save. The second changes `perfAmount` alone, which is not
  // told, yet the record is written with a new time, and the database must hold the same as the
  // screen.
  test("that changes nothing worth telling leaves no entry, but its time", async () => {
    await app().saveOrder(order({ id: "same" }), undefined, undefined);
    await app().saveOrder({ ...order({ id: "same" }), perfAmount: 3 }, undefined, undefined);
    expect(await logOf("same")).toHaveLength(1);
    expect(orderOf("same")?.updatedAt).not.toBe(order().updatedAt);
    expect(await getRecord("orders", "same")).toEqual(orderOf("same"));
  });

  test("never undoes what came in after its form was opened", async () => {
    await app().saveOrder(order({ id: "open", remark: "第一版" }), undefined, undefined);
    // Kept before the next save, as an open form would keep it. That next save hands in no base,
    // so nothing is compared and it writes over the record: it plays the other device.
    const base = orderOf("open");
    await app().saveOrder(order({ id: "open", remark: "别处改的" }), undefined, undefined);
    const late = app().saveOrder(order({ id: "open", remark: "表单里的" }), "", base);
    await expect(late).rejects.toThrow("记录已被其它设备修改，请刷新后重试");
    // The user and the caller get different words: the toast speaks of a 单, because orders are
    // among the DOCUMENTS, while the error holds the `failure` of the same refusal.
    expect(app().toasts.at(-1)?.text).toBe("另一台设备刚改过这张单，已刷新为最新，请重新操作");
    expect(orderOf("open")?.remark).toBe("别处改的");

    await app().deleteOrder("open");
    // The same old base now meets no record at all. The refusal is another one, and the save must
    // not bring the order back.
    await expect(app().saveOrder(order({ id: "open" }), "", base)).rejects.toThrow("记录已不存在");
    expect(orderOf("open")).toBeUndefined();
  });

  test("leaves in the log what was deleted: the money, where it lay, and the goods", async () => {
    const items = [orderItem({ name: "名片", qty: 2, unit: "盒", price: 100 })];
    await app().saveOrder(
      order({ id: "paid", totalAmount: 200, receivedAmount: 200, accountId: "acc_1", items }),
      "",
      null,
    );
    // The entry is built in order: the sums with the account, then the goods, then the reason
    // given here. The goods are found by comparing the order with itself without items, so two
    // boxes at 100 read as taken away. `toContain` on a list wants the whole text to match, not a
    // part of it.
    await app().deleteOrder("paid", "删除理由：重复录入");
    expect((await logOf("paid")).map(({ summary }) => summary)).toContain(
      "应收 200.00 元，已收 200.00 元（acc_1）；删去 名片 2.00 盒 × 100.00；删除理由：重复录入",
    );
  });

  // While the bill is not settled it has no account. Settling it takes 80 out of the first
  // account, and the entry has to tell both the switch from 否 to 是 and the account that now holds
  // less.
  test("of a bill that is paid tells in the log how much it was, and from which account", async () => {
    const owed = { id: "bill", amount: 80, settled: false, accountId: "" };
    await app().saveExpense(expense(owed), null);
    const base = app().expenses.find(({ id }) => id === "bill");
    const [drawer] = app().accounts;
    await app().saveExpense({ ...expense(owed), settled: true, accountId: drawer?.id ?? "" }, base);
    const [paid] = (await logOf("bill")).filter(({ action }) => action === "update");
    expect(paid?.summary).toContain(`是否已付 否 → 是；「${drawer?.name}」少 80.00`);
  });

  // Printing replaces the stored order, so it is no longer the object in `base`. `isSameForm`
  // leaves the counters out of the comparison, which lets the form through, and the count of 1
  // must outlive the form's own fields.
  test("goes through although the order was printed meanwhile, and keeps the count", async () => {
    await app().saveOrder(order({ id: "printed" }), undefined, null);
    const base = orderOf("printed");
    await app().markPrinted("printed");
    await app().saveOrder(order({ id: "printed", remark: "加急" }), "", base);
    expect(orderOf("printed")).toMatchObject({ printCount: 1, remark: "加急" });
  });

  test("goes through when the order was approved meanwhile and taken back for this very change", async () => {
    await app().saveOrder(order({ id: "approved", auditStatus: "pending" }), undefined, undefined);
    // The other time makes sure that `base` is neither the stored object nor equal to it in every
    // field, so the outcome rests on comparing the content without `updatedAt`.
    const base = { ...(orderOf("approved") as Order), updatedAt: "2025-03-01 08:00:00" };
    const form = order({ id: "approved", auditStatus: "pending", remark: "加量" });
    await app().saveOrder(order({ id: "approved", auditStatus: "approved" }), undefined, undefined);
    // The first try meets an approved order and is refused. Once the order is pending again, the
    // same form with the same base goes through, as only the time differs.
    await expect(app().saveOrder(form, "", base)).rejects.toThrow("记录已被其它设备修改");
    await app().saveOrder(order({ id: "approved", auditStatus: "pending" }), undefined, undefined);
    await app().saveOrder(form, "", base);
    expect(orderOf("approved")).toMatchObject({ auditStatus: "pending", remark: "加量" });
  });

  test("of invoice details does not bring a deleted order back", async () => {
    await expect(app().markInvoice(order({ id: "deleted" }), null)).rejects.toThrow("单据不存在，可能已被删除");
    expect(orderOf("deleted")).toBeUndefined();
  });
});

test("a catalog row keeps its name and cannot be deleted", async () => {
  const row = app().products.find(({ builtin }) => builtin) as Product;
  // A single save and a bulk save are both tried, each with one of the two fixed fields changed.
  // Name and category stay as they were, while the price follows the last save, 10.
  await app().saveProduct({ ...row, name: "改名", price: 9 }, undefined);
  await app().bulkSaveProducts([{ ...row, category: "改类", price: 10 }]);
  // This refusal is told by a toast only: the call is awaited without an error, unlike the
  // deletions that reject.
  await app().deleteProduct(row.id);
  expect(app().products.find(({ id }) => id === row.id)).toMatchObject({
    name: row.name,
    category: row.category,
    price: 10,
  });
  expect(app().toasts.at(-1)?.text).toBe("出厂默认价目不能删除，只能停用或启用");
});

describe("money of an order", () => {
  // The spaces around the reason are there to be trimmed: the log further down shows 少做一项 without
  // them.
  const refund = (amount: number) => ({ amount, accountId: "", payMethod: "微信", reason: " 少做一项 " });
  // The starting point of most tests here: 100 due, 60 received, 40 open. The limits they try,
  // such as 60.01 for a refund or 40.01 for a write-off, lie one cent above these sums.
  const paid = (id: string) =>
    order({ id, totalAmount: 100, receivedAmount: 60, unpaidAmount: 40, status: "partial", payments: [payment()] });

  test("can be paid back up to what came in, and a refund can be voided", async () => {
    await app().saveOrder(paid("refund"), undefined, null);
    await expect(app().refundOrder("refund", refund(0))).rejects.toThrow("退款金额必须大于 0");
    await expect(app().refundOrder("refund", refund(60.01))).rejects.toThrow("退款金额不能超过当前净已收 60.00 元");
    await app().refundOrder("refund", refund(60));
    // The 60 paid back is not owed again: the open amount stays 40 and does not become 100. With
    // nothing left of what came in, the status falls from partial to unpaid.
    expect(orderOf("refund")).toMatchObject({ refundedAmount: 60, unpaidAmount: 40, status: "unpaid" });

    const [made] = orderOf("refund")?.refunds ?? [];
    await app().removeRefund("refund", made?.id ?? "");
    const voided = orderOf("refund");
    // Voiding keeps the refund in the list and marks it with a reason; only the sum goes back to
    // 0.
    expect(voided).toMatchObject({ refundedAmount: 0, status: "partial", refunds: [{ voidReason: "撤销退款" }] });
    await app().removeRefund("refund", made?.id ?? "");
    // Voiding it a second time writes nothing, so the store still holds the same object.
    expect(orderOf("refund")).toBe(voided);

    const summaries = (await logOf("refund")).map(({ summary }) => summary);
    expect(summaries).toContain("退款 60.00 元（少做一项），净已收变为 0.00 元，未结 40.00 元");
    expect(summaries).toContain(`作废 ${made?.date} 的退款 60.00 元，净已收回到 60.00 元，未结 40.00 元`);
  });

  test("that went back to the customer keeps its order: the drawer would hold it again, and prepaid money its balance", async () => {
    await app().saveOrder({ ...paid("prepaid"), prepayAmount: 50 }, undefined, null);
    // A refund that stands blocks the deletion. Once it is voided it no longer counts, though its
    // row stays with the order, and the deletion goes through.
    await app().refundOrder("prepaid", refund(30));
    await expect(app().deleteOrder("prepaid")).rejects.toThrow("这张单退过 30.00 元");
    await app().removeRefund("prepaid", orderOf("prepaid")?.refunds?.[0]?.id ?? "");
    await app().deleteOrder("prepaid");
    expect(orderOf("prepaid")).toBeUndefined();
  });

  test("that was owed again and given up is no loss once its refund turns out wrong: the write-off goes first", async () => {
    await app().saveOrder({ ...paid("given"), receivedAmount: 100, unpaidAmount: 0 }, undefined, null);
    // With `isOwedAgain` the 40 paid back is open again, and the write-off then takes it. Voiding
    // the refund at that point would leave 100 received and 40 written off on an order of 100, so
    // the write-off has to be revoked first.
    await app().refundOrder("given", { ...refund(40), isOwedAgain: true });
    await app().writeOffOrder("given", { amount: 40, reason: "倒闭" });
    // Looks the refund up at each call, since it runs once in vain and once again after the
    // write-off is gone.
    const voidRefund = () => app().removeRefund("given", orderOf("given")?.refunds?.[0]?.id ?? "");
    await expect(voidRefund()).rejects.toThrow("先在「应收账款」撤销核销");
    await app().revokeWriteOff("given", "没有退过");
    await voidRefund();
    expect(orderOf("given")).toMatchObject({ refundedAmount: 0, writeOffAmount: 0, unpaidAmount: 0 });
  });

  test("that is lost can be written off with a reason, and owed again", async () => {
    await app().saveOrder(paid("loss"), undefined, null);
    // A reason of blanks counts as none.
    await expect(app().writeOffOrder("loss", { amount: 1, reason: " " })).rejects.toThrow("坏账核销必须填写原因");
    await expect(app().writeOffOrder("loss", { amount: 40.01, reason: "倒闭" })).rejects.toThrow(
      "核销金额不能超过当前未结 40.00 元",
    );
    // Write-offs add up: 15 leaves 25 of the 40 open, and 25 more leaves nothing, which makes the
    // order paid although only 60 came in.
    await app().writeOffOrder("loss", { amount: 15, reason: "破损" });
    expect(orderOf("loss")).toMatchObject({ writeOffAmount: 15, unpaidAmount: 25, status: "partial" });
    await app().writeOffOrder("loss", { amount: 25, reason: "倒闭" });
    expect(orderOf("loss")).toMatchObject({ writeOffAmount: 40, unpaidAmount: 0, status: "paid" });
    // Revoking takes back the whole 40 at once, not just the last write-off, and clears the
    // reason.
    await app().revokeWriteOff("loss", "又付款了");
    expect(orderOf("loss")).toMatchObject({ writeOffAmount: 0, writeOffReason: "", unpaidAmount: 40 });
  });

  test("is written off once, also when another write-off came before the second try", async () => {
    await app().saveOrder(paid("overtaken"), undefined, null);
    // The time handed in as `at` tells one write-off from another. The third call repeats the
    // first with the same time and must be recognised although the second came in between: 5 + 10
    // makes 15, not 20, and 25 of the 40 stays open.
    const [mine, other] = ["2025-03-02 10:00:00", "2025-03-02 10:00:05"];
    await app().writeOffOrder("overtaken", { amount: 5, reason: "破损", at: mine });
    await app().writeOffOrder("overtaken", { amount: 10, reason: "倒闭", at: other });
    await app().writeOffOrder("overtaken", { amount: 5, reason: "破损", at: mine });
    expect(orderOf("overtaken")).toMatchObject({ writeOffAmount: 15, unpaidAmount: 25 });
  });

  test("that was taken out stays known, until it is there again", async () => {
    const missing: number[] = [];
    // Lays the changes over the order as it is stored, or over a new one the first time, and notes
    // what `takenOut` says after each save. Each of the eight numbers expected at the end thus
    // belongs to one save, in order.
    const save = async (changes: Partial<Order>) => {
      const stored = orderOf("taken");
      await app().saveOrder({ ...(stored ?? order({ id: "taken" })), ...changes }, undefined, stored ?? null);
      missing.push(takenOut(orderOf("taken")!));
    };
    // The payment is booked on the order as it stands at the call, so the steps below have to run
    // one after the other.
    const collect = (id: string, amount: number) => save(bookPayment(orderOf("taken")!, payment({ id, amount }), null));
    await save({ totalAmount: 150, receivedAmount: 150, prepayAmount: 50, payments: [payment({ amount: 150 })] });
    // Nothing counts as missing while the order still owes the full 150. It is the next step,
    // which lowers the total to 50, that brings the 100 to light.
    await save({ receivedAmount: 0, prepayAmount: 0, unpaidAmount: 150 });
    await save({ totalAmount: 50, unpaidAmount: 50 });
    await collect("again", 50);
    // Collecting 50 before this has left the missing 100 as it was. With the total back at 150 the
    // order owes 100 again, and nothing is missing any more.
    await save({ totalAmount: 150, unpaidAmount: 100 });
    await collect("rest", 100);
    // The customer's balance pays in place of the cash.
    await save({ prepayAmount: 70 });
    await save({ prepayAmount: 0 });
    expect(missing).toEqual([0, 0, 100, 100, 0, 0, 70, 0]);
  });

  test("is not paid back twice by a double click", async () => {
    await app().saveOrder(paid("double"), undefined, null);
    // Both are started before either has ended. The first takes the whole 60, so the second finds
    // nothing left to pay back and is refused.
    const clicks = [app().refundOrder("double", refund(60)), app().refundOrder("double", refund(60))];
    const results = await Promise.allSettled(clicks);
    expect(results.map(({ status }) => status)).toEqual(["fulfilled", "rejected"]);
    expect(orderOf("double")?.refundedAmount).toBe(60);
  });

  test("is for the owner to give away", async () => {
    await app().saveOrder(paid("staff"), undefined, null);
    // Entered while the owner is signed in: the clerk then tries to change and delete records that
    // exist, so that each refusal is about the right and not about a missing record.
    const [waste, wages] = [income({ amount: 50 }), expense({ id: "wages", amount: 800 })];
    await app().saveIncome(waste, null);
    await app().saveExpense(wages, null);
    await app().savePurchase(purchase({ totalAmount: 9, paidAmount: 9 }), null);
    await app().saveAccount(account({ id: "held", openingBalance: 2000 }), null);
    const clerk = { username: "clerk", password: "clerk-123", name: "小林", role: "staff" } as const;
    await app().saveUser({ ...clerk, phone: "", remark: "", active: true });
    await app().login(clerk.username, clerk.password);
    try {
      await expect(app().refundOrder("staff", refund(1))).rejects.toThrow("退款登记 / 作废需店长操作");
      await expect(app().writeOffOrder("staff", { amount: 1, reason: "倒闭" })).rejects.toThrow("坏账核销需店长操作");
      const stored = orderOf("staff") as Order;
      // Received money falls from 60 to 8 here, which is for the owner. The save further down
      // lowers the total to 60 and leaves the received 60 alone, and that one a clerk may do.
      const less = app().saveOrder(
        { ...stored, totalAmount: 8, receivedAmount: 8, unpaidAmount: 0 },
        undefined,
        stored,
      );
      await expect(less).rejects.toThrow("减少已收需店长操作");
      const moved = app().saveOrder({ ...stored, payMethod: "现金" }, undefined, stored);
      await expect(moved).rejects.toThrow("改它的结算方式或收款账户需店长操作");
      await app().saveOrder({ ...stored, totalAmount: 60, unpaidAmount: 0 }, undefined, stored);
      // Functions rather than promises: each change starts only after the one before has been
      // refused, and no rejection is left without a handler. The text looked for is the part that
      // their messages share.
      for (const change of [
        () => app().saveIncome({ ...waste, amount: 5 }, undefined),
        () => app().saveExpense({ ...wages, amount: 1800 }, undefined),
        () => app().savePurchase(purchase({ totalAmount: 90, paidAmount: 90 }), undefined),
        () => app().deleteOrder("staff"),
        () => app().deleteIncome(waste.id),
        () => app().deleteExpense(wages.id),
        () => app().deletePurchase(purchase({}).id),
        () => app().deleteAccount("held"),
      ])
        await expect(change()).rejects.toThrow("需店长操作");
      // Another refusal than those above: the clerk was given no right to prepayments at all.
      await expect(app().savePrepay(prepay({ amount: 1 }), null)).rejects.toThrow("当前账号没有客户预存权限");
      // Nothing to revoke, so nothing to refuse.
      await app().revokeWriteOff("staff", "");
    } finally {
      // Also after a failed check, or the tests that follow would run with the clerk's rights.
      await signInOwner(store);
    }
  });
});

describe("prepaid money", () => {
  test("cannot be paid back twice, and keeps its customer in the archive", async () => {
    await app().saveCustomer(customer({ id: "cus_p" }), null);
    const entry = (id: string, fields: object) => prepay({ id, customerId: "cus_p", amount: 100, ...fields });
    await app().savePrepay(entry("in", {}), null);
    // The customer has 100, and two refunds of 100 are started at once. The one that comes second
    // must see the balance the first has left, 0.00, and not the 100 that both began with.
    const refunds = ["out1", "out2"].map((id) => app().savePrepay(entry(id, { kind: "refund" }), null));
    const [first, second] = await Promise.allSettled(refunds);
    expect([first?.status, second]).toMatchObject([
      "fulfilled",
      { reason: { message: "退款不能超过当前预存余额 0.00 元" } },
    ]);

    // A single cent is enough to keep the customer in the archive. Paid back, it makes the balance
    // exactly 0 and the deletion passes; after that no entry can be made for the customer.
    await app().savePrepay(entry("cent", { amount: 0.01 }), null);
    await expect(app().deleteCustomer("cus_p")).rejects.toThrow("该客户预存余额为 0.01 元，不能删除");
    await app().savePrepay(entry("cent out", { amount: 0.01, kind: "refund" }), null);
    await app().deleteCustomer("cus_p");
    expect(app().customers.some(({ id }) => id === "cus_p")).toBe(false);
    await expect(app().savePrepay(entry("late", {}), null)).rejects.toThrow("该客户的档案已被删除");
  });

  test("that the owner entered is not for staff to take back", async () => {
    await app().saveCustomer(customer({ id: "cus_o" }), null);
    const entry = (id: string, fields: object) => prepay({ id, customerId: "cus_o", amount: 100, ...fields });
    await app().savePrepay(entry("paid", {}), null);
    await app().savePrepay(entry("old", { opening: true }), null);
    await app().saveCustomer(customer({ id: "cus_n" }), null);
    const clerk = { username: "cashier", password: "clerk-123", name: "小陈", role: "staff" } as const;
    // This clerk may handle prepayments, so the refusals below come from the kind of entry and not
    // from a missing right.
    await app().saveUser({ ...clerk, phone: "", remark: "", active: true, caps: ["viewCustomers", "managePrepay"] });
    await app().login(clerk.username, clerk.password);
    try {
      // Two entries stay with the owner: one that reverses an earlier entry, and an opening
      // balance. The plain refund at the end is neither and goes through.
      for (const change of [{ kind: "refund", reverses: "paid" }, { opening: true }])
        await expect(app().savePrepay(entry("wrong", change), null)).rejects.toThrow("需店长操作");
      // Nobody would miss what never came in.
      await expect(
        app().savePrepay({ ...entry("told", { opening: true }), customerId: "cus_n" }, null),
      ).rejects.toThrow("需店长登记");
      await app().savePrepay(entry("back", { kind: "refund" }), null);
    } finally {
      await signInOwner(store);
    }
  });
});

test("an account keeps the time of its last count under another name", async () => {
  const stored = () => app().accounts.find(({ id }) => id === "counted") as Account;
  // Sets the clock, then saves the account as it is stored with the given fields changed, so the
  // time of the save is known to the second.
  const saveAt = async (time: string, fields: Partial<Account>) => {
    vi.setSystemTime(`2025-03-01T${time}`);
    await app().saveAccount({ ...stored(), ...fields }, stored());
    return stored();
  };
  // Only the date is faked. Timers go on running, so the awaited work of the store is not held up
  // by a clock that stands still.
  vi.useFakeTimers({ toFake: ["Date"] });
  try {
    await app().saveAccount(account({ id: "counted" }), null);
    const counted = await saveAt("10:00:00", { openingBalance: 200 });
    expect(counted.updatedAt).toBe("2025-03-01 10:00:00");
    // A new name at 11:00 must leave 10:00 in place, since `updatedAt` stands for the last count
    // here. A new opening balance at 12:00 moves it.
    expect(await saveAt("11:00:00", { name: "前台" })).toMatchObject({ name: "前台", updatedAt: counted.updatedAt });
    expect(await saveAt("12:00:00", { openingBalance: 300 })).toMatchObject({
      updatedAt: "2025-03-01 12:00:00",
      keptMoney: 0,
    });
  } finally {
    vi.useRealTimers();
  }
});

test("the log tells what was counted and what the books said, also where both agree", async () => {
  await app().saveAccount(account({ id: "till", openingBalance: 500 }), null);
  await app().saveIncome(income({ id: "sold", amount: 30, accountId: "till" }), null);
  for (const [openingBalance, time] of [
    [500, "10"],
    [490, "11"],
  ] as const) {
    const stored = app().accounts.find(({ id }) => id === "till") as Account;
    // The count is stored as an opening balance, without the 30 that came in: 500 stands for 530
    // in the till, and 490 for 520. The books say 530 both times, so the first count agrees and
    // the second is 10 short.
    const count = { openingBalance, openingDate: "2025-03-04", countedAt: `2025-03-04 ${time}:00:00` };
    await app().saveAccount({ ...stored, ...count }, stored);
  }
  // For the count that agrees only the end of the summary is fixed; something may be told before
  // it. The order of the entries is left open as well.
  expect((await logOf("till")).map(({ summary }) => summary)).toEqual(
    expect.arrayContaining([
      expect.stringMatching(/盘点：账上 530.00，实数 530.00$/),
      "期初余额 500.00 → 490.00；盘点：账上 530.00，实数 520.00",
    ]),
  );
});

test("bookings are kept in whole cents: their rows add up to the totals and to what the account holds", async () => {
  await app().saveExpense(expense({ id: "third", amount: 33.335 }), null);
  await app().saveIncome(income({ id: "third", amount: 10.005 }), null);
  const [spent, earned] = [app().expenses, app().incomes].map((list) => list.find(({ id }) => id === "third")?.amount);
  // Half a cent goes up: 33.335 becomes 33.34 and 10.005 becomes 10.01, already in the stored
  // records and not just where they are shown.
  expect([spent, earned]).toEqual([33.34, 10.01]);
  await app().deleteExpense("third");
  await app().deleteIncome("third");
});

test("the opening balance stays as it was told, beside what counts and late money have added to it", async () => {
  const stored = () => app().accounts.find(({ id }) => id === "bank") as Account;
  const save = (fields: Partial<Account>) => app().saveAccount({ ...stored(), ...fields }, stored());
  // A count differs from a typed balance in that it brings a new `countedAt`, whose first ten
  // characters are the opening date.
  const countAt = (openingBalance: number, countedAt: string) =>
    save({ openingBalance, openingDate: countedAt.slice(0, 10), countedAt });
  await app().saveAccount(account({ id: "bank", openingBalance: 25000, openingDate: "2024-12-01" }), null);
  expect(tellAdjusted(stored())).toBe("");
  await countAt(26000, "2025-03-04 10:00:00");
  await countAt(25950.5, "2025-03-04 11:00:00");
  // Late money of -50 moves the opening balance up by 50, so that the account still holds what was
  // counted: 25950.50 becomes 26000.50, which is 1000.50 above the 25000 once typed. The remark
  // saved next must not disturb this.
  await app().keepBalances(new Map([["bank", -50]]), "房租");
  await save({ remark: "基本户" });
  expect(openingOf(stored())).toEqual({ amount: 25000, date: "2024-12-01" });
  expect(tellAdjusted(stored())).toBe("盘点、补记 +1,000.50");
  // Typed anew, it is the new one that is looked for.
  await save({ openingBalance: 24000 });
  expect(tellAdjusted(stored())).toBe("");
  await countAt(23900, "2025-03-04 12:00:00");
  expect(openingOf(stored()).amount).toBe(24000);
  // Where nothing was typed, the books begin with the first count.
  await app().deleteAccount("bank");
  await app().saveAccount(account({ id: "bank" }), null);
  // The first count of 800 becomes the opening itself, and the second, 780, is told as -20.00
  // against it.
  await countAt(800, "2025-03-04 12:00:00");
  await countAt(780, "2025-03-05 12:00:00");
  expect([openingOf(stored()).amount, tellAdjusted(stored())]).toEqual([800, "盘点、补记 -20.00"]);
  // Older versions have taken late money out of it, and noted only how much.
  const older = account({ openingBalance: 950, openingDate: "2024-12-01", keptMoney: 50 });
  // Here the opening is worked out from the two fields: 950 and the 50 kept make 1000.
  expect([openingOf(older).amount, tellAdjusted(older)]).toEqual([1000, "盘点、补记 -50.00"]);
});

test("an account that only a refund went through stays", async () => {
  await app().saveAccount(account({ id: "acc_r" }), null);
  // The order's own money lies in another account, so the refund is all that ties `acc_r` to any
  // money. Voiding it frees the account for deletion, although the voided row stays in the order.
  await app().saveOrder(order({ id: "acc order", receivedAmount: 10, accountId: "acc_other" }), undefined, null);
  await app().refundOrder("acc order", { amount: 10, accountId: "acc_r", payMethod: "现金", reason: "" });
  await expect(app().deleteAccount("acc_r")).rejects.toThrow("该账户已有收付流水，不能删除");
  await app().removeRefund("acc order", orderOf("acc order")?.refunds?.[0]?.id ?? "");
  await app().deleteAccount("acc_r");
  expect(app().accounts.some(({ id }) => id === "acc_r")).toBe(false);
});

test("a follow-up notes when to call again", async () => {
  await app().saveQuote({ id: "quote", code: "BJ2", title: "画册", items: [] as unknown } as Quote, null);
  // The blanks around the note are trimmed before it goes into the log. An empty date, as in the
  // next call, means that there is no further follow-up.
  await app().markQuoteFollowUp("quote", "2030-01-02", " 等预算 ");
  await app().markQuoteFollowUp("quote", "", "");
  expect((await logOf("quote")).map(({ summary }) => summary)).toEqual(
    expect.arrayContaining(["完成客户跟进（等预算），下次跟进 2030-01-02", "完成客户跟进，不再跟进"]),
  );
  await expect(app().markQuoteFollowUp("none", "", "")).rejects.toThrow("报价单不存在，可能已被删除");
});

test("old money that gets its account later leaves what was counted there, unless it came in since", async () => {
  const drawer = app().accounts.find(({ name }) => name === "现金抽屉");
  if (!drawer) throw new Error("no account");
  const stored = () => app().accounts.find(({ id }) => id === drawer.id);
  // Makes an order of February whose 45 has no account yet. The payment is entered on the day of
  // the count, and `time` puts it before or after the count at 20:00.
  const entered = (id: string, time: string) => {
    const createdAt = `2025-03-04 ${time}`;
    const payments = [payment({ amount: 45, accountId: "", date: "2025-03-04", createdAt })];
    const old = { businessDate: "2025-02-20", payMethod: "现金", accountId: "", receivedAmount: 45 };
    return app().saveOrder(order({ id, ...old, payments, createdAt }), undefined, null);
  };
  const count = { openingBalance: 206, openingDate: "2025-03-04", countedAt: "2025-03-04 20:00:00" };
  await app().saveAccount({ ...drawer, ...count }, drawer);
  // Clears away what earlier tests left without an account, so that each run in the loop finds
  // just the one order it has entered.
  await app().assignUnassigned();
  const openings: unknown[] = [];
  // The 45 from 09:00 was in the drawer when it was counted, so the opening falls from 206 to 161
  // and the balance stays 206. That from 21:00 is declared to have been there too, which gives
  // 116. The last came in after the count and leaves the opening alone.
  for (const [id, time, wasBefore] of [
    ["known", "09:00:00", false],
    ["forgotten", "21:00:00", true],
    ["owed", "21:00:01", false],
  ] as const) {
    await entered(id, time);
    expect(await app().assignUnassigned(wasBefore)).toBe(1);
    openings.push([orderOf(id)?.accountId === drawer.id, stored()?.openingBalance]);
  }
  expect(openings).toEqual([
    [true, 161],
    [true, 116],
    [true, 116],
  ]);
  // Its time is that of the count, whatever is kept since.
  expect(stored()?.updatedAt).toBe(count.countedAt);
  // The orders go and the drawer gets its first state back, as the store is shared with the next
  // test.
  for (const id of ["known", "forgotten", "owed"]) await app().deleteOrder(id);
  await app().saveAccount(drawer, undefined);
});

test("orders find their account by pay method and their customer by name", async () => {
  const bank = app().accounts.find(({ name }) => name === "对公账户");
  // A second account of the same name, to show that the one that was there before is chosen.
  await app().saveAccount(account({ id: "acc_twin", name: "对公账户", sortOrder: 50 }), null);
  await app().saveOrder(order({ id: "card", payMethod: "POS刷卡", customerName: "新客户" }), undefined, null);
  await app().saveOrder(order({ id: "credit", payMethod: "月结挂账", customerName: "新客户" }), undefined, null);
  await app().assignUnassigned();
  // The card payment goes to the 对公账户, while an order on credit gets no account. A second run
  // finds nothing to assign, although the credit order still has none.
  expect([orderOf("card"), orderOf("credit")]).toMatchObject([{ accountId: bank?.id }, { accountId: "" }]);
  expect(await app().assignUnassigned()).toBe(0);

  const [made] = await app().collectCustomers();
  expect(app().customers[0]).toBe(made);
  // Asking for another name links nothing. Without a name the two orders of 新客户 find the customer
  // just collected, and a further run has nothing left to do.
  expect(await app().relinkOrdersToCustomer([], "other")).toBe(0);
  expect(await app().relinkOrdersToCustomer([])).toBe(2);
  expect(orderOf("card")?.customerId).toBe(made?.id);
  expect(await app().relinkOrdersToCustomer()).toBe(0);
  // Only the run that linked something is logged: the two that returned 0 leave no entry.
  expect((await logOf("relink")).map(({ entityLabel }) => entityLabel)).toEqual(["2 张单据"]);
});
