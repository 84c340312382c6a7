import { datePart, nowDateTime, todayDate } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { formatMoney, roundMoney, toNumber } from "../core/basics/numbers";
import { type Booking, withPayday } from "../core/bookings";
import { accountBalances, getPrepayBalance, movedMoney } from "../core/cashFlow";
import { entriesOf, holdsBalance, keepBalance, type MoneyRecord, tellSums, typedOpeningOf } from "../core/countedMoney";
import { refuseOtherMoney } from "../core/movedMoney";
import { refuseDeletion } from "../core/orderMath";
import { withMostReceived } from "../core/payments";
import { resolveUserCaps } from "../core/permissions";
import type { AuditEntry } from "../core/records/audit";
import type { BidPackage, BidSubject } from "../core/records/bids";
import type { DateText, Money } from "../core/records/common";
import type { Customer, Prepay } from "../core/records/customer";
import type { Account, Expense, Income } from "../core/records/money";
import type { Order } from "../core/records/order";
import type { Product } from "../core/records/product";
import type { Purchase, Supplier } from "../core/records/purchasing";
import type { Quote } from "../core/records/quote";
import { isOfOther, withoutSetOffs } from "../core/setOffs";
import type { EntityRecord } from "../core/syncEntities";
import { MONEY_EPSILON } from "../core/vocabulary";
import type { ListedEntity } from "./appState";
import { createAuditedRecords } from "./auditedRecords";
import { deletedPackage, deletedSubject, savedSubject } from "./bidLog";
import { createCashFlow } from "./cashFlow";
import { assertUnchanged, isToBeWritten } from "./recordEdits";
import { keepCatalogRow } from "./recordKinds";
import { tryUntilTaken } from "./refusedChange";
import type { OrderRelease } from "./releaseOrders";
import { shopTime } from "./shopTime";
import type { StoreContext } from "./storeContext";

/**
 * The record as its form was opened with it, null for a new one. A save that leaves it out would undo what other computers
 * have changed: only what was made from no form says so, with undefined.
 */
type Base<Stored> = Stored | null | undefined;

type AssistantAudit = Pick<AuditEntry, "summary"> &
  Partial<
    Pick<
      AuditEntry,
      "entityId" | "entityLabel" | "changes" | "undo" | "traceId" | "draftId" | "diffHash" | "approvalId"
    >
  >;

/** With tenths of a cent, rows, totals and the account's balance would each round to something else. */
const inCents = <Booked extends Booking>(booking: Booked): Booked => ({
  ...booking,
  amount: roundMoney(booking.amount),
});

/** Whether somebody has just counted what lies on the account, right or wrong as the books may be. */
const isNewCount = ({ countedAt }: Account, before: Account | undefined) =>
  Boolean(countedAt) && countedAt !== before?.countedAt;

/** An account's time is that of its last count, which tells what was entered since: another name or remark leaves it. */
function keepTimeOfCount(account: Account, before: Account | undefined): Account {
  if (isNewCount(account, before)) {
    const typedOpening = before && typedOpeningOf(before);
    return { ...account, typedOpening, keptMoney: 0, updatedAt: account.countedAt ?? "" };
  }
  if (!before) return account;
  const { openingBalance: amount, openingDate: date } = account;
  const isTyped = amount !== before.openingBalance;
  if (!isTyped && date === before.openingDate) return { ...account, updatedAt: before.updatedAt };
  return { ...account, keptMoney: 0, ...(isTyped && { typedOpening: { amount, date } }) };
}

/**
 * Saving and deleting the shop's records one at a time. A save takes the record whole and, as `base`, the record
 * that its form was opened with, null for a new one: when another device has changed it since, nothing is saved, and a
 * second try of what has arrived already is done at once.
 */
export function createRecordOperations(context: StoreContext, { releasing }: Pick<OrderRelease, "releasing">) {
  const { hub, toast, writer, auditedWrite, withRecord } = context;
  const { save, change, remove } = createAuditedRecords(context);

  /** Fails when the user may not change what the record says of money, or, without a changed one, take it back. */
  const checkMoney = <Stored extends MoneyRecord>(stored: Stored | null | undefined, changed?: Stored) => {
    const { currentUser: user, accounts } = hub.state;
    const refusal =
      stored && refuseOtherMoney(stored, changed, { user, today: datePart(shopTime(hub.state)), accounts });
    if (refusal) throw new Error(refusal);
  };

  const deleteProduct = async (id: string) => {
    const isCatalogRow = hub.find("products", id)?.builtin;
    if (isCatalogRow) toast("出厂默认价目不能删除，只能停用或启用", "error");
    else await remove("products", id);
  };

  const saveOrder = async (order: Order, reason: string | undefined, base: Base<Order>) => {
    const stored = hub.find("orders", order.id);
    // What goods that came back have lowered is their own customer's debt.
    const moved = isOfOther(stored, order) ? stored : undefined;
    const others = new Set(moved?.setOffs?.map(({ orderId }) => orderId));
    await releasing(moved, () =>
      save("orders", withoutSetOffs(order, others) ?? order, {
        base,
        reason,
        adjust: (record, before) => withMostReceived(withMoneyChecked(base)(record, before), before),
      }),
    );
  };

  /** `base`: the order as whoever deletes it has seen it. Money may have come in on another computer since. */
  const deleteOrder = (id: string, reason?: string, base?: Order) =>
    releasing(hub.find("orders", id), () =>
      remove("orders", id, {
        reason,
        check(order) {
          if (!order) return;
          assertUnchanged(toast, "orders", order, base);
          const refusal = refuseDeletion(order);
          if (refusal) throw new Error(refusal);
          checkMoney(order);
        },
      }),
    );

  const deleteCustomer = (id: string) =>
    remove("customers", id, {
      check() {
        const balance = getPrepayBalance(id, hub.state.prepays, hub.state.orders);
        if (Math.abs(balance) <= MONEY_EPSILON) return;
        throw new Error(`该客户预存余额为 ${formatMoney(balance)} 元，不能删除；请先退款或冲正`);
      },
    });

  const deleteAccount = (id: string) =>
    remove("accounts", id, {
      check(account) {
        const isUsed = createCashFlow()(hub.state).some(({ accountId }) => accountId === id);
        if (isUsed) throw new Error("该账户已有收付流水，不能删除。如果不打算继续使用，可以改为「停用」");
        // It could be opened anew with less.
        if (account && holdsBalance(account) && hub.state.currentUser?.role !== "owner") {
          throw new Error("这个账户填过余额，删除需店长操作；不再使用可以改为「停用」");
        }
      },
    });

  /** What the log says of a count: the opening balance alone tells nobody what lay there. */
  const tellCount = (account: Account): string | undefined => {
    const before = hub.find("accounts", account.id);
    if (!before || !isNewCount(account, before)) return undefined;
    const flow = createCashFlow()(hub.state);
    const [booked, counted] = [before, account].map((each) => formatMoney(accountBalances([each], flow)[0]?.balance));
    return `盘点：账上 ${booked}，实数 ${counted}`;
  };

  /**
   * Leaves the balances of accounts as they are, though a record of earlier days has so much more or less on them now. The
   * time of their last count stays as well.
   */
  const keepBalances = async (moved: ReadonlyMap<string, Money>, name: string) => {
    for (const [id, amount] of moved) {
      const keep = (account: Account) => {
        const record = keepBalance(account, amount);
        const [before, after] = [account, record].map(({ openingBalance }) => formatMoney(openingBalance));
        return {
          record,
          summary: `补记或更正旧账（${name}），余额不变：期初余额 ${before} → ${after}`,
          isRepeated: true,
        };
      };
      await tryUntilTaken(() => change("accounts", id, keep));
    }
  };

  const savePrepay = async (prepay: Prepay, base: Base<Prepay>) => {
    const { id, customerId, kind } = prepay;
    if (!resolveUserCaps(hub.state.currentUser).has("managePrepay")) throw new Error("当前账号没有客户预存权限");
    const amount = roundMoney(Math.max(0, toNumber(prepay.amount)));
    if (amount <= MONEY_EPSILON) throw new Error("预存金额必须大于 0");
    if (!customerId) throw new Error("预存记录必须关联客户档案");
    // No list would show the money.
    if (!hub.find("customers", customerId)) throw new Error("该客户的档案已被删除，请先重新建立档案");
    // An opening balance is corrected as a whole.
    const isCorrected = (other: Prepay) =>
      other.id === prepay.reverses || (prepay.opening && other.opening && other.customerId === customerId);
    for (const wrong of hub.state.prepays.filter(isCorrected)) checkMoney(wrong);
    // Two refunds at once would each find the whole balance, so the customer is held as well.
    await withRecord(customerId, async () => {
      const others = hub.state.prepays.filter((other) => other.id !== id);
      const balance = getPrepayBalance(customerId, others, hub.state.orders);
      const isTold = others.some((other) => other.opening && other.customerId === customerId);
      if (prepay.opening && !isTold && balance >= -MONEY_EPSILON && hub.state.currentUser?.role !== "owner") {
        throw new Error("客户以前存的钱，需店长登记");
      }
      if (kind === "refund" && amount > balance + MONEY_EPSILON) {
        throw new Error(`退款不能超过当前预存余额 ${formatMoney(balance)} 元`);
      }
      await save("prepays", { ...prepay, amount }, { base, hasSharedId: Boolean(prepay.reverses || prepay.opening) });
    });
  };

  /** Counts something on the stored record, without an entry in the log. A record that is gone stays gone. */
  const count = <Entity extends ListedEntity>(
    entity: Entity,
    id: string,
    counted: (stored: EntityRecord<Entity>) => Partial<EntityRecord<Entity>>,
  ): Promise<void> =>
    withRecord(id, () =>
      tryUntilTaken(async () => {
        const stored = hub.find(entity, id);
        if (stored) await writer.writeEntity(entity, { ...stored, ...counted(stored) }, { isRepeated: true });
      }),
    );

  const markQuoteFollowUp = (id: string, nextFollowUpAt: DateText, givenNote: string) =>
    change("quotes", id, (quote) => {
      const followUpNote = givenNote.trim();
      const note = followUpNote && `（${followUpNote}）`;
      const plan = nextFollowUpAt ? `下次跟进 ${nextFollowUpAt}` : "不再跟进";
      const marks = { lastFollowUpAt: todayDate(), nextFollowUpAt, followUpNote, updatedAt: nowDateTime() };
      return { record: { ...quote, ...marks }, summary: `完成客户跟进${note}，${plan}` };
    });

  const saveUnlogged = <Entity extends "bid_subjects" | "bid_packages">(
    entity: Entity,
    record: EntityRecord<Entity>,
    base: EntityRecord<Entity> | null | undefined,
  ): Promise<EntityRecord<Entity>> =>
    withRecord(record.id, async () => {
      const stored = hub.find(entity, record.id);
      const next = { ...record, updatedAt: nowDateTime() };
      const isNeeded = isToBeWritten(toast, entity, next, stored, base === undefined ? (stored ?? null) : base);
      return isNeeded ? writer.writeEntity(entity, next) : (stored ?? next);
    });

  /** Notes in the log what the assistant did; nobody waits for it. */
  const recordAssistantAudit = ({ summary, entityId, entityLabel, changes = [], ...trace }: AssistantAudit) => {
    const user = hub.state.currentUser;
    if (!user) return;
    const given = Object.fromEntries(Object.entries(trace).filter(([, value]) => value));
    const entry: AuditEntry = {
      id: newId("log"),
      at: shopTime(hub.state),
      userId: user.id,
      userName: user.name,
      action: "update",
      entity: "system",
      entityId: (entityId || `assistant-${Date.now()}`).slice(0, 80),
      entityLabel: (entityLabel || "高级助手").slice(0, 120),
      summary: summary.slice(0, 300),
      ...(changes.length > 0 && { changes: changes.slice(0, 20) }),
      ...given,
    };
    writer.writeEntity("audit_logs", entry, { version: 0 }).catch(() => {});
  };

  /** Leaves a record as it is saved, unless the user may not change what it says of money. */
  const withMoneyChecked =
    <Stored extends MoneyRecord>(base: Base<Stored>) =>
    (record: Stored, before: Stored | undefined): Stored => {
      checkMoney(base === undefined ? before : base, record);
      return record;
    };

  /** What the log says of changed money beside the fields: which accounts hold more or less by it. */
  const tellMoney = <Stored extends MoneyRecord>(record: Stored, base: Base<Stored>) =>
    (base && tellSums(movedMoney(entriesOf(base), entriesOf(record)), hub.state.accounts)) || undefined;

  return {
    saveOrder,
    deleteOrder,
    keepBalances,
    markPrinted: (id: string) =>
      count("orders", id, ({ printCount }) => ({
        printCount: toNumber(printCount) + 1,
        printedAt: nowDateTime(),
        printMark: newId("prt"),
      })),
    /** Saves an order with its invoice details; one that was deleted meanwhile does not come back. */
    markInvoice: (order: Order, base: Base<Order>) =>
      save("orders", order, {
        base,
        adjust(record, before) {
          if (!before) throw new Error("单据不存在，可能已被删除");
          return record;
        },
      }),

    savePurchase: (purchase: Purchase, base: Base<Purchase>) =>
      save("purchases", purchase, { base, reason: tellMoney(purchase, base), adjust: withMoneyChecked(base) }),
    /** `base`: the purchase as whoever deletes it has seen it, as for orders. */
    deletePurchase: (id: string, base?: Purchase) =>
      remove("purchases", id, {
        check(purchase) {
          if (purchase) assertUnchanged(toast, "purchases", purchase, base);
          checkMoney(purchase);
        },
      }),
    /** The update has reached all products, unless another one has begun since. */
    markStocked: (id: string, mark: string) =>
      count("purchases", id, ({ stockUpdates = [] }) => {
        const latest = stockUpdates.at(-1);
        return { stockUpdates: latest?.mark === mark ? [{ ...latest, mark: "" }] : stockUpdates };
      }),

    /** Those of tenders have the same ids on every computer. */
    saveQuote: (quote: Quote, base: Base<Quote>) => save("quotes", quote, { base, hasSharedId: Boolean(quote.issuer) }),
    deleteQuote: (id: string) => remove("quotes", id),
    markQuoteExported: (id: string) =>
      count("quotes", id, ({ exportCount }) => ({
        exportCount: toNumber(exportCount) + 1,
        exportedAt: nowDateTime(),
        exportMark: newId("exp"),
      })),
    markQuoteFollowUp,

    saveProduct: (product: Product, base: Base<Product>, isRepeated?: boolean) =>
      save("products", product, { base, isRepeated, adjust: keepCatalogRow }),
    deleteProduct,
    saveSupplier: (supplier: Supplier, base: Base<Supplier>) => save("suppliers", supplier, { base }),
    deleteSupplier: (id: string) => remove("suppliers", id),
    saveCustomer: (customer: Customer, base: Base<Customer>) =>
      // One who is gone comes back under the old id, for the money that is still here.
      save("customers", customer, { base, version: base === null ? 0 : undefined }),
    deleteCustomer,

    saveAccount: (account: Account, base: Base<Account>) =>
      // The usual accounts have the same id each time: those that were deleted can be opened again.
      save("accounts", account, {
        base,
        version: base === null ? 0 : undefined,
        hasSharedId: true,
        reason: tellCount(account),
        adjust: keepTimeOfCount,
      }),
    deleteAccount,
    saveExpense: (expense: Expense, base: Base<Expense>) =>
      save("expenses", inCents(withPayday(expense, base, hub.state.currentUser)), {
        base,
        reason: tellMoney(expense, base),
        adjust: withMoneyChecked(base),
      }),
    deleteExpense: (id: string) => remove("expenses", id, { check: checkMoney }),
    saveIncome: (income: Income, base: Base<Income>) =>
      save("incomes", inCents(income), { base, reason: tellMoney(income, base), adjust: withMoneyChecked(base) }),
    deleteIncome: (id: string) => remove("incomes", id, { check: checkMoney }),
    savePrepay,

    async saveBidSubject(subject: BidSubject, base: Base<BidSubject>): Promise<BidSubject> {
      let saved = subject;
      const before = base === null ? undefined : hub.find("bid_subjects", subject.id);
      await auditedWrite(savedSubject(before, subject), async () => {
        saved = await saveUnlogged("bid_subjects", subject, base);
      });
      return saved;
    },
    deleteBidSubject: (id: string) =>
      withRecord(id, () => {
        const stored = hub.find("bid_subjects", id);
        const remove = () => writer.deleteEntity("bid_subjects", id);
        const saved = { list: "bid_subjects", record: stored ?? { id } } as const;
        return auditedWrite(stored ? deletedSubject(stored) : null, remove, saved);
      }),
    saveBidPackage: (bids: BidPackage, base: Base<BidPackage>) => saveUnlogged("bid_packages", bids, base),
    /** `base`: the package whose quotes have gone with it. Another computer may have given it new ones since. */
    deleteBidPackage: (id: string, base?: BidPackage) =>
      withRecord(id, async () => {
        const stored = hub.find("bid_packages", id);
        assertUnchanged(toast, "bid_packages", stored, base);
        const remove = () => writer.deleteEntity("bid_packages", id);
        const saved = { list: "bid_packages", record: stored ?? { id } } as const;
        await auditedWrite(stored ? deletedPackage(stored) : null, remove, saved);
      }),

    recordAssistantAudit,
  };
}
