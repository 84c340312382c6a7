/*
 * Presses the cards of payments and expenses against a running service and an app store that is
 * logged in to it. Before each test the store saves two orders that owe 300 each and one account;
 * the tests then hand drafts to the confirm functions. They check the line that comes back, the
 * last toast, and what the store or the service holds afterwards. Several tests lose the answer to
 * a save and press again, to show that money, log entry and balance settlement happen once.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openCloudStore } from "../../../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../../../tools/service/seed";
import { type RunningService, startService } from "../../../../../tools/service/service";
import type { AuditEntry } from "../../../core/records/audit";
import type { Expense } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { account } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import type { SyncEntity } from "../../../core/records/sync";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import type { AskCounted } from "../../../parts/useCountedQuestion";
import type { AppStore, AppStoreHandle } from "../../../state/appStore";
import type { ExpenseDraft, PaymentDraft } from "../../answers/assistantReply";

let service: RunningService;
let store: AppStoreHandle;
/**
 * Takes a new snapshot at each call; one kept from before a save would not show what was saved.
 */
const app = () => store.getSnapshot();
/** Of the same modules as the store. */
const cards = async () => {
  const { confirmPaymentDraft, confirmExpenseDraft } = await import("./confirmDrafts");
  const settle = vi.fn(async () => {});
  /** To the question about counted balances; without one there is nothing to ask. */
  const answers: ({ settle: typeof settle } | undefined)[] = [];
  // Stands in for the dialog and takes its answers from the queue. A queued undefined means that
  // the user backed out. The length has to be checked first, because shifting an empty queue gives
  // undefined as well and would read as backing out.
  const askCounted = (async (_before: unknown, record: unknown) => {
    const answer = answers.length > 0 ? answers.shift() : { settle: async () => {} };
    return answer && { record, ...answer };
  }) as unknown as AskCounted;
  return {
    confirmPaymentDraft: (store: AppStore, draft: PaymentDraft) => confirmPaymentDraft(store, draft, askCounted),
    confirmExpenseDraft: (store: AppStore, draft: ExpenseDraft) => confirmExpenseDraft(store, draft, askCounted),
    settle,
    answers,
  };
};

beforeEach(async () => {
  service = await startService();
  store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour);
  // Two debts are needed so that a test can press the same card again for another order.
  for (const id of ["a", "b"]) {
    const debt = order({ id, code: `GD-${id}`, totalAmount: 300, unpaidAmount: 300, payMethod: "现金" });
    await app().saveOrder(debt, undefined, null);
  }
  await app().saveAccount(account({ id: accountId, name: "微信零钱" }), null);
  // The log is written behind the saves: the answer to be lost must be that of a card.
  await expect.poll(() => held("audit_logs")).toHaveLength(3);
});
afterEach(async () => {
  app().logout();
  await service.close();
});

const accountId = "acc_wx";
/**
 * Draft id and mark stay the same unless a test replaces them, so a second call with the defaults
 * is a second press on the same card, not a new payment.
 */
const paymentDraft = (fields: Partial<PaymentDraft> = {}): PaymentDraft => ({
  id: "paydraft_1",
  amount: 100,
  date: "2025-03-05",
  payMethod: "微信",
  payerName: "",
  accountId,
  note: "",
  refNo: "",
  candidates: [],
  selectedOrderId: "a",
  missing: [],
  mark: { id: "pay_1", createdAt: "2025-03-05 10:00:00" },
  source: "local",
  ...fields,
});
/**
 * The spaces around the payee are there on purpose: the booked expense has to come out without
 * them.
 */
const expenseDraft = (fields: Partial<ExpenseDraft> = {}): ExpenseDraft => ({
  id: "expdraft_1",
  date: "2025-03-05",
  category: "办公耗材",
  amount: 45,
  payee: " 晨光文具店 ",
  supplierId: "",
  accountId,
  payMethod: "现金",
  settled: true,
  invoiceNo: "",
  remark: "",
  missing: [],
  note: "",
  source: "local",
  ...fields,
});

/**
 * Reads from the service and not from the store, so it shows what really arrived there.
 */
const held = (entity: SyncEntity) => service.records({ shopId: app().shopId, entity }).map(({ data }) => data);
const logged = (id: string) => held("audit_logs").filter((entry) => (entry as unknown as AuditEntry).entityId === id);
/**
 * The next push gets no answer, which leaves the card not knowing whether its record was booked.
 */
const loseAnswer = () => service.answerNext({ path: "/sync/push", drop: "after" });
const reachAgain = async () => (await import("../../../cloud/client")).checkServerHealth();

test("a payment takes what is owed, and the rest goes back", async () => {
  const { confirmPaymentDraft } = await cards();
  expect(await confirmPaymentDraft(app(), paymentDraft())).toBe(
    "已登记收款：GD-a 入账 100.00 元，还剩未结 200.00 元。",
  );
  const [paid] = app().orders.filter(({ id }) => id === "a");
  expect(paid).toMatchObject({ receivedAmount: 100, unpaidAmount: 200, status: "partial", accountId });
  expect(paid?.payments).toMatchObject([{ id: "pay_1", date: "2025-03-05", amount: 100, diff: 200 }]);

  // Of 500, the 200 still owed are booked and 300 are left over. As the method is not cash, the
  // line points to another order instead of speaking of change.
  const more = paymentDraft({ id: "2", amount: 500, mark: { id: "pay_2", createdAt: "2025-03-05 10:01:00" } });
  expect(await confirmPaymentDraft(app(), more)).toEqual(
    expect.stringContaining("入账 200.00 元，多出的 300.00 元不入账：请到「账目单据」登记到另一张单"),
  );
  // The payment needs a mark of its own. With pay_2 the card would find its payment on the order
  // and repeat the booked line instead of being refused.
  const late = { ...more, id: "3", mark: { ...more.mark, id: "pay_3" } };
  expect(await confirmPaymentDraft(app(), late)).toBeUndefined();
  expect(app().toasts.at(-1)?.text).toBe("这张单已经结清，无需收款");
  expect(await confirmPaymentDraft(app(), { ...late, selectedOrderId: "" })).toBeUndefined();
  expect(app().toasts.at(-1)?.text).toBe("请选择这笔钱对应的未结单据");
});

test("one transfer or bill is known again from its number and from its file, whoever sees it next", async () => {
  const { confirmPaymentDraft, confirmExpenseDraft } = await cards();
  const { findBookedBill, findBookedPart, proofsOf } = await import("./bookedBefore");
  const [picture, other] = ["one", "other"].map((text) => new File([text], "a.png"));
  await confirmPaymentDraft(app(), paymentDraft({ proofs: await proofsOf(picture!, "420000", 100) }));
  await confirmExpenseDraft(app(), expenseDraft({ proofs: await proofsOf(picture!, "", 45), invoiceNo: "0012" }));

  const orders = held("orders") as unknown as Order[];
  const expenses = held("expenses") as unknown as Expense[];
  const known = async (file: File | undefined, number: string, amount: number) => {
    const proofs = await proofsOf(file!, number, amount);
    // The mark differs from pay_1 because findBookedPart leaves out the draft's own payment; the
    // expense draft gets another id for the same reason.
    const again = paymentDraft({ mark: { id: "pay_2", createdAt: "" }, proofs });
    return [findBookedPart(orders, again).sum, findBookedBill(expenses, expenseDraft({ id: "2", proofs }))?.amount];
  };
  // The same picture is known by its hash alone, without number or sum.
  expect(await known(picture, "", 0)).toEqual([100, 45]);
  expect(await known(other, "420000", 100)).toEqual([100, undefined]);
  // A number counts only with its sum: "420000 99.00" is not "420000 100.00".
  expect(await known(other, "420000", 99)).toEqual([0, undefined]);
  // The proofs of this expense hold no number, as it was typed on the card. It is found through
  // the booked invoice number and amount.
  expect(await known(other, "0012", 45)).toEqual([0, 45]);
  // A draft without proofs matches nothing.
  expect(findBookedPart(orders, paymentDraft({ mark: { id: "pay_3", createdAt: "" } })).sum).toBe(0);
});

test("a payment of a debt that was written off is not booked in part", async () => {
  const { confirmPaymentDraft } = await cards();
  // Of 300 paid, 200 are owed and 100 exceed the debt. As 100 were written off, the excess is no
  // change to give back, and the whole payment is refused.
  const givenUp = { totalAmount: 300, unpaidAmount: 200, writeOffAmount: 100 };
  await app().saveOrder(order({ ...app().orders.find(({ id }) => id === "a"), ...givenUp }), undefined, undefined);
  expect(await confirmPaymentDraft(app(), paymentDraft({ amount: 300 }))).toBeUndefined();
  expect(app().toasts.at(-1)?.text).toContain("撤销核销");
});

test("a payment is not booked on a day that is still to come", async () => {
  const { confirmPaymentDraft } = await cards();
  expect(await confirmPaymentDraft(app(), paymentDraft({ date: "2999-03-05" }))).toBeUndefined();
  expect(app().toasts.at(-1)?.text).toContain("2999-03-05 还没到");
});

test("a payment does not go to the order's account when that was deleted while nothing was paid", async () => {
  const { confirmPaymentDraft } = await cards();
  const [debt] = app().orders.filter(({ id }) => id === "a");
  // Order and draft both say cash, so the order's account would be taken if it were not checked
  // for deletion. The ledger then shows the money as unassigned.
  await app().saveOrder({ ...debt, accountId: "deleted" } as Order, undefined, undefined);
  await confirmPaymentDraft(app(), paymentDraft({ payMethod: "现金", accountId: "" }));
  expect(app().ledger).toMatchObject([{ amount: 100, accountId: UNASSIGNED_ACCOUNT_ID }]);
});

// The cases differ in what the store knows at the second press: nothing new, the payment already
// synced, or another order chosen. In the last one the card has to sync first and look at the
// order it was sent for, so the line still names GD-a.
test.each([
  ["at once", false, "a"],
  ["once the ledger has it", true, "a"],
  ["for another order", false, "b"],
])("a payment whose answer was lost is booked and logged once when it is pressed again %s", async (_, isSeen, next) => {
  const { confirmPaymentDraft } = await cards();
  loseAnswer();
  expect(await confirmPaymentDraft(app(), paymentDraft())).toBeUndefined();
  await reachAgain();
  if (isSeen) await app().retrySync(true);
  const again = paymentDraft({ selectedOrderId: next });
  // The second press clears up the lost answer; the third finds the payment booked and has nothing
  // left to save.
  for (const _press of ["second", "third"]) {
    expect(await confirmPaymentDraft(app(), again)).toBe("已登记收款：GD-a 入账 100.00 元，还剩未结 200.00 元。");
  }
  // Looks at both orders, so a payment booked again on the other one would show.
  const received = held("orders").map((data) => (data as unknown as Order).receivedAmount);
  expect(received.sort()).toEqual([0, 100]);
  // Its making, and the payment.
  await expect.poll(() => logged("a")).toHaveLength(2);
});

test.each(["payment", "expense"])(
  "a %s of the time before the count keeps the balance once though an answer is lost",
  async (kind) => {
    const { confirmPaymentDraft, confirmExpenseDraft, settle, answers } = await cards();
    const confirm = () =>
      kind === "payment" ? confirmPaymentDraft(app(), paymentDraft()) : confirmExpenseDraft(app(), expenseDraft());
    // Backing out of the question books nothing, and the same draft can still be pressed later.
    answers.push(undefined);
    expect(await confirm()).toBeUndefined();
    expect(app().ledger).toEqual([]);

    // The settlement is kept when the save ends without an answer and runs once a later save
    // succeeds. The third press must not run it again, as the balance would be corrected twice.
    answers.push({ settle });
    loseAnswer();
    expect(await confirm()).toBeUndefined();
    await reachAgain();
    await app().retrySync(true);
    for (const _press of ["second", "third"]) expect(await confirm()).toContain("已");
    expect(settle).toHaveBeenCalledTimes(1);
  },
);

// When the store has not seen the first try, the card builds the expense anew and has to reuse its
// document number, or the second try would be another record.
test.each([false, true])("an expense is booked and logged once, its first try seen meanwhile: %s", async (isSeen) => {
  const { confirmExpenseDraft } = await cards();
  loseAnswer();
  expect(await confirmExpenseDraft(app(), expenseDraft())).toBeUndefined();
  await reachAgain();
  if (isSeen) await app().retrySync(true);
  for (const _press of ["second", "third"]) {
    expect(await confirmExpenseDraft(app(), expenseDraft())).toMatch(/^已记账：办公耗材 45.00 元（ZC250305\d+）$/);
  }
  expect(held("expenses")).toMatchObject([{ id: "expdraft_1", payee: "晨光文具店", amount: 45 }]);
  await expect.poll(() => logged("expdraft_1")).toHaveLength(1);
});

// Each row spoils one field of a draft that is otherwise fit to book, so the toast must name that
// very field.
test.each<[string, Partial<ExpenseDraft>, string]>([
  ["no amount", { amount: 0 }, "请填写大于 0 的支出金额"],
  ["no payee", { payee: " " }, "请填写收款方"],
  ["money from nowhere", { accountId: "" }, "已付款的支出必须选择一个付款账户"],
])("an expense with %s is not booked", async (_, fields, reason) => {
  const { confirmExpenseDraft } = await cards();
  expect(await confirmExpenseDraft(app(), expenseDraft(fields))).toBeUndefined();
  expect([app().toasts.at(-1)?.text, app().expenses]).toEqual([reason, []]);
});

test("staff without the right to expenses book none from a receipt", async () => {
  const { confirmExpenseDraft } = await cards();
  // Only the right is replaced; all else is the working store, so nothing but the missing right
  // can stop the booking.
  expect(await confirmExpenseDraft({ ...app(), can: (cap) => cap !== "viewExpenses" }, expenseDraft())).toBeUndefined();
  expect(app().expenses).toEqual([]);
});

// The counterpart of the paid expense without an account, which is refused above.
test("nothing is owed from an account yet: an unpaid expense needs none", async () => {
  const { confirmExpenseDraft } = await cards();
  expect(await confirmExpenseDraft(app(), expenseDraft({ accountId: "", settled: false }))).toContain("已记账");
});
