import { getShopId } from "../cloud/session";
import type { AuditMeta } from "../core/audit";
import { nowDateTime } from "../core/basics/dates";
import { formatMoney, roundMoney } from "../core/basics/numbers";
import { portionsOf } from "../core/basics/portions";
import { sharedRun } from "../core/basics/sharedRun";
import { messageOf } from "../core/basics/texts";
import { countedWith, countOfDay, keepBalance, typedOpeningOf } from "../core/countedMoney";
import {
  createStayCheck,
  findLaterCorrections,
  findRecounted,
  findSellers,
  HAS_ORDERS,
  HAS_PREPAID,
  HAS_PURCHASES,
  importRollbackStatus,
  tellAllStay,
} from "../core/importRollback";
import { findLaterPayments, tellPayers } from "../core/laterPayments";
import type { ImportMarks, StoredRecord } from "../core/records/common";
import type { Customer, Prepay } from "../core/records/customer";
import type { ImportBatch, ImportStatus } from "../core/records/importBatch";
import type { Account } from "../core/records/money";
import type { Order } from "../core/records/order";
import type { Product } from "../core/records/product";
import type { Supplier } from "../core/records/purchasing";
import { bookRepayment, findRepayments, type Repayment, repaymentOf, withoutRepayments } from "../core/repayments";
import { type DebtSetOff, isSetOff, releaseSetOffs, tellDebts, withoutSetOffs, withSetOffs } from "../core/setOffs";
import { soundRecord } from "../core/soundRecord";
import { IMPORT_KIND_LABELS, labelOf } from "../core/vocabulary";
import { getAllRecords, getRecord, putRecord } from "../local/database";
import { type Batch, type BatchAnswer, beginBatch } from "./batch";
import type { createBulkChanges } from "./bulkChanges";
import type { PullLoop } from "./pull";
import { releasePrepaid } from "./releaseOrders";
import type { StoreContext } from "./storeContext";

export interface ImportInput {
  batch: ImportBatch;
  customers?: readonly Customer[];
  products?: readonly Product[];
  suppliers?: readonly Supplier[];
  prepays?: readonly Prepay[];
  /** Beside old orders they let the balances of customers hold. */
  heldPrepays?: readonly Prepay[];
  orders?: readonly Order[];
  /** Of debts that the ledger has already. */
  repayments?: readonly Repayment[];
  /** Where one of the two orders is there already. */
  setOffs?: readonly DebtSetOff[];
  /** Accounts whose opening balance the import corrects. */
  accounts?: readonly Account[];
}

/** Called after each record. */
export type ReportProgress = (progress: { done: number; total: number; label: string }) => void;

const IMPORT_LABELS = {
  customers: "客户档案",
  products: "货品档案",
  suppliers: "供货商",
  prepays: "期初预存",
  orders: "历史单据",
} as const;

const IMPORTED = Object.keys(IMPORT_LABELS) as (keyof typeof IMPORT_LABELS)[];

/** A long list is handed over in parts, or the window would stand still. A multiple of what the service takes at once. */
const RECORDS_PER_STEP = 400;

/** Prepaid money stays: it is paid back, never deleted. */
const ROLLED_BACK = ["orders", "customers", "products", "suppliers"] as const;

/** The import that has corrected an account of this one since: its balances would be lost. */
async function findLaterCorrection(batch: ImportBatch): Promise<ImportBatch | undefined> {
  const accounts = new Set(batch.accountBefore.map(({ id }) => id));
  return findLaterCorrections(batch, await getAllRecords("importBatches")).find(({ accountBefore }) =>
    accountBefore.some(({ id }) => accounts.has(id)),
  );
}

/** Counts the records of a run that were dealt with. */
export function createProgress(total: number, report: ReportProgress = () => {}) {
  let done = 0;
  return (label: string) => {
    done += 1;
    report({ done, total, label });
  };
}

/** Bringing an old ledger in, and taking such an import back. */
export function createImports(
  context: StoreContext,
  { pullAllPages }: Pick<PullLoop, "pullAllPages">,
  { assignUnassigned }: Pick<ReturnType<typeof createBulkChanges>, "assignUnassigned">,
) {
  const { hub, toast, auditedWrite, withRecord } = context;
  /** The batch that is being written. */
  let writing = "";

  const log = (action: "create" | "delete", { id, sourceName, kind }: ImportBatch, summary: string) => {
    const entityLabel = `${sourceName} · ${labelOf(IMPORT_KIND_LABELS, kind)}`;
    const meta: AuditMeta = { action, entity: "system", entityId: id, entityLabel, summary };
    return auditedWrite(meta, async () => {});
  };

  /** Old money comes and goes without changing what was counted since its day: it was there all along. */
  const keepBalances = async (
    run: Batch,
    { before = [], after = [] }: { before?: readonly Order[]; after?: readonly Order[] },
    holds: (account: Account) => boolean = () => true,
  ) => {
    const moved = new Map(
      hub.state.accounts
        .filter(holds)
        .map((account) => [account.id, roundMoney(countedWith(account, after) - countedWith(account, before))]),
    );
    const ids = [...moved].flatMap(([id, amount]) => (amount ? [id] : []));
    await run.change("accounts", ids, (id, stored) => stored && keepBalance(stored, moved.get(id) ?? 0));
  };

  /** Works out anew what orders of the ledger have received, and leaves the counted balances alone. */
  const changePayments = async (
    run: Batch,
    ids: readonly string[],
    work: (stored: Order) => Order | undefined,
    holds?: (account: Account) => boolean,
  ) => {
    const [before, after]: [Order[], Order[]] = [[], []];
    await run.change("orders", ids, (_id, stored) => {
      const changed = stored && work(stored);
      if (changed) {
        before.push(stored);
        after.push(changed);
      }
      return changed;
    });
    if (after.length > 0) await keepBalances(run, { before, after }, holds);
  };

  /** Books what an import tells of earlier debts, and names what could not be: they were settled since its preview. */
  const settleDebts = async (
    run: Batch,
    batchId: string,
    repayments: readonly Repayment[],
    setOffs: readonly DebtSetOff[],
  ) => {
    const own = repayments.map(({ orderId, payment }) => ({ orderId, payment: repaymentOf(batchId, payment) }));
    const ids = [...own, ...setOffs].map(({ orderId }) => orderId);
    await changePayments(run, ids, (stored) => {
      const paid = own
        .filter(({ orderId }) => orderId === stored.id)
        .reduce((order, { payment }) => bookRepayment(order, payment) ?? order, withSetOffs(stored, setOffs));
      return paid === stored ? undefined : paid;
    });
    const isTakenOff = (each: DebtSetOff) => isSetOff(hub.find("orders", each.orderId), each);
    const tooMuch = setOffs.filter((each) => !isTakenOff(each));
    await run.change(
      "orders",
      setOffs.map(({ returnedId }) => returnedId),
      (_id, stored) => {
        if (!stored) return undefined;
        const kept = withoutSetOffs(stored, new Set(tooMuch.map(({ orderId }) => orderId))) ?? stored;
        const changed = withSetOffs(kept, setOffs.filter(isTakenOff));
        return changed === stored ? undefined : changed;
      },
    );
    const booked = new Set(findRepayments(hub.state.orders, batchId).map(({ payment }) => payment.id));
    const unpaid = own.filter(({ payment }) => !booked.has(payment.id));
    const tellMissed = (orderId: string, what: string) =>
      `单据 ${hub.find("orders", orderId)?.code ?? orderId} 刚收过款或改过，${what}没有记上，请核对`;
    const missed = [
      ...unpaid.map(({ orderId, payment }) => tellMissed(orderId, `还款 ${formatMoney(payment.amount)} 元`)),
      ...tooMuch.map(({ orderId, amount }) => tellMissed(orderId, `退货 ${formatMoney(amount)} 元`)),
    ];
    return { booked: own.length - unpaid.length, missed };
  };

  const bulkImport = async (input: ImportInput, onProgress?: ReportProgress) => {
    // Its preview would not know the records of the first one.
    if (writing) throw new Error("另一批数据正在写入，请等它完成后再导入");
    writing = input.batch.id;
    try {
      return await withRecord(writing, async () => {
        // Most likely the same file is begun again.
        await endBrokenImports().catch((error) => console.error("[imports]", error));
        return write(input, onProgress);
      });
    } finally {
      writing = "";
    }
  };

  const write = async (input: ImportInput, onProgress?: ReportProgress) => {
    const { batch: given, accounts = [], heldPrepays = [], repayments = [], setOffs = [], ...tables } = input;
    const shopId = getShopId();
    const imported = new Map(accounts.map(({ id, openingBalance }) => [id, openingBalance]));
    const importedAt = nowDateTime();
    const accountBefore = given.accountBefore.map((before) => ({
      ...before,
      ...{ imported: imported.get(before.id), importedAt },
    }));
    const batch: ImportBatch = { ...given, accountBefore, ...(shopId && { shopId }) };
    const total = IMPORTED.reduce(
      (sum, entity) => sum + (tables[entity]?.length ?? 0),
      accounts.length + repayments.length,
    );
    const step = createProgress(total, onProgress);
    const errors: string[] = [];
    let created = 0;
    let failed = 0;
    // A second try goes on with what the first has written, and with the balances as that has left them.
    const earlier = await getRecord("importBatches", batch.id);
    let keepsBalances = earlier?.keepsBalances ?? false;
    const isWritten = ({ importBatchId }: Order) => importBatchId === batch.id;
    const settled = new Set(keepsBalances ? hub.state.orders.filter(isWritten).map(({ id }) => id) : []);
    // The preview has left out these already.
    const { problems: refused = [] } = batch;
    const saveBatch = (status: ImportStatus) => {
      const counts = { ...batch.counts, total, created, failed: refused.length + failed };
      const problems = [...refused, ...errors];
      const told = problems.length > 0 && { problems };
      return putRecord("importBatches", { ...batch, status, counts, ...told, keepsBalances, updatedAt: nowDateTime() });
    };

    await saveBatch("writing");
    try {
      const run = beginBatch(context, "导入");
      const tellFailure = (entity: string, { id }: StoredRecord, { status, message }: BatchAnswer) => {
        failed += 1;
        errors.push(`${entity} ${id}：${message ?? `服务端返回 ${status}`}`);
      };
      for (const entity of IMPORTED) {
        // No order may take more than its customer has.
        if (entity === "orders") {
          await run.add("prepays", heldPrepays, (record, answer) => {
            if (answer.status !== "ok") tellFailure("prepays", record, answer);
          });
        }
        const records: readonly (StoredRecord & ImportMarks)[] = tables[entity] ?? [];
        for (const part of portionsOf(records, RECORDS_PER_STEP)) {
          const marked = part.map((record) =>
            soundRecord(entity, {
              ...record,
              importBatchId: batch.id,
              importSource: record.importSource || batch.sourceName,
            }),
          );
          // Each table holds records of its own kind, which the types cannot follow through the loop.
          await run.add(entity, marked as never[], (record: StoredRecord, answer) => {
            if (answer.status === "ok") created += 1;
            else tellFailure(entity, record, answer);
            step(IMPORT_LABELS[entity]);
          });
        }
      }
      const written = hub.state.orders.filter((order) => isWritten(order) && !settled.has(order.id));
      if (written.length > 0 || repayments.length > 0) {
        await keepBalances(run, { after: written });
        keepsBalances = true;
        await saveBatch("writing");
      }
      const { booked, missed } = await settleDebts(run, batch.id, repayments, setOffs);
      created += booked;
      failed += missed.length;
      errors.push(...missed);
      for (const _ of repayments) step("还款");
      // The new balances hold the money of old orders without an account: it must not come on top of them later.
      if (accounts.length > 0) await assignUnassigned();
      for (const account of accounts) {
        const { id, openingBalance, openingDate } = account;
        // Only the opening balance is the import's: the rest of the account may have changed since its preview.
        const correct = (_id: string, stored = account) => {
          const countedAt = countOfDay(openingDate, importedAt);
          const typedOpening = typedOpeningOf(stored);
          return {
            ...stored,
            openingBalance,
            openingDate,
            typedOpening,
            keptMoney: 0,
            foundMore: undefined,
            countedAt,
            updatedAt: importedAt,
          };
        };
        await run.change("accounts", [id], correct);
        created += 1;
        step("账户期初");
      }
      await log(
        "create",
        batch,
        `旧账导入 ${created} 条（跳过 ${batch.counts.skipped}，失败 ${refused.length + failed}）`,
      );
      await saveBatch("done");
    } catch (error) {
      failed += 1;
      await saveBatch("failed").catch(() => {});
      const message = messageOf(error);
      throw new Error(`导入中断：${message}（已写入 ${created} 条，可在批次列表撤销）`, { cause: error });
    }
    return { created, failed, errors };
  };

  /**
   * An import breaks off with the network or with the program. Its batch then tells how far it came, and its orders leave the
   * balances alone that were counted before.
   */
  const endBrokenImports = sharedRun(async () => {
    const here = getShopId();
    const broken = (await getAllRecords("importBatches")).filter(
      ({ id, status, keepsBalances, retained, shopId }) =>
        (status === "writing" ||
          (status === "failed" && keepsBalances === false) ||
          (status === "partial" && !retained)) &&
        id !== writing &&
        !(here && shopId && shopId !== here),
    );
    if (broken.length === 0) return;
    // Some may have arrived without an answer, and are in no list until now.
    if (hub.state.mode === "cloud" && (hub.state.offline || !(await context.runSerialized(() => pullAllPages()))))
      return;
    for (const batch of broken) {
      const { id, status, counts, createdAt, sourceName } = batch;
      const lists: readonly (readonly ImportMarks[])[] = IMPORTED.map((entity) => hub.state[entity]);
      const found = lists.flat().filter(({ importBatchId }) => importBatchId === id).length;
      if (status === "partial") {
        toast(`「${sourceName}」的撤销没做完，还剩 ${found} 条。请到「数据迁移」再撤销一次`, "error");
        continue;
      }
      if (!batch.keepsBalances) {
        const written = hub.state.orders.filter(({ importBatchId }) => importBatchId === id);
        await keepBalances(beginBatch(context, "导入"), { after: written }, ({ updatedAt }) => updatedAt <= createdAt);
      }
      const created = Math.max(found, counts.created);
      const missing = Math.max(0, counts.total - created);
      const failed = missing + (batch.problems?.length ?? 0);
      const ended = { status: missing > 0 ? "failed" : "done", keepsBalances: true, updatedAt: nowDateTime() } as const;
      await putRecord("importBatches", { ...batch, ...ended, counts: { ...counts, created, failed } });
      if (status !== "writing" || missing === 0) continue;
      toast(`「${sourceName}」没有导完：已写入 ${created} 条，还差 ${missing} 条。请到「数据迁移」再导入一次`, "error");
    }
  });

  const rollbackImport = (batchId: string) => withRecord(batchId, () => rollBack(batchId));

  const rollBack = async (batchId: string) => {
    const batch = await getRecord("importBatches", batchId);
    if (!batch) throw new Error("导入批次不存在");
    if (batch.status === "rolledBack") throw new Error("这批已经撤销过了");
    if (batch.kind === "openingPrepay") throw new Error("期初预存不能整批删除，请到「客户档案 → 预存」里更正");
    if (hub.state.mode === "cloud" && batch.shopId && batch.shopId !== getShopId()) {
      throw new Error("这批是在另一家店铺导入的，请切换到那家店铺再撤销");
    }
    const allStay = tellAllStay(batch, hub.state);
    if (allStay) throw new Error(allStay);
    const later = batch.accountBefore.length > 0 && (await findLaterCorrection(batch));
    if (later) {
      throw new Error(`${later.createdAt} 又导入过其中账户的余额（${later.sourceName}），请先撤销那一批`);
    }

    const run = beginBatch(context, "回滚");
    const retained: NonNullable<ImportBatch["retained"]> = [];
    const kept = hub.state.accounts.filter(({ updatedAt }) => batch.keepsBalances || updatedAt > batch.createdAt);
    const keptAccounts = new Set(kept.map(({ id }) => id));
    // The program may end before the last record is gone.
    await putRecord("importBatches", { ...batch, status: "partial", retained: undefined });
    const holds = ({ id }: Account) => keptAccounts.has(id);
    const repaid = findRepayments(hub.state.orders, batchId);
    const repaidOrders = new Set(repaid.map(({ orderId }) => orderId));
    // It may have broken off before the orders of those whose balances were to hold.
    const heldFor = hub.state.prepays.filter(
      ({ opening, importSource }) => opening && importSource === batch.sourceName,
    );
    const buyers = new Set(
      [
        ...hub.state.orders.filter(({ id, importBatchId }) => importBatchId === batchId || repaidOrders.has(id)),
        ...heldFor,
      ].map(({ customerId }) => customerId),
    );
    await changePayments(run, [...repaidOrders], (stored) => withoutRepayments(stored, batchId), holds);
    const going = hub.state.orders.filter(({ importBatchId }) => importBatchId === batchId);
    const paid = findLaterPayments(going, batchId);
    const lost = paid.orders > 0 ? `；导入后收的 ${formatMoney(paid.amount)} 元一起删除（${tellPayers(paid)}）` : "";
    const owedMore = tellDebts(releaseSetOffs(going, hub.state.orders), hub.state.orders);
    // What somebody changes meanwhile is worked out anew.
    for (;;) {
      const ledger = new Map(hub.state.orders.map((order) => [order.id, order]));
      const released = new Map(releaseSetOffs(going, [...ledger.values()]).map((order) => [order.id, order]));
      if (released.size === 0) break;
      await run.change("orders", [...released.keys()], (id, stored) =>
        stored === ledger.get(id) ? released.get(id) : undefined,
      );
    }
    let deleted = repaid.length;
    for (const entity of ROLLED_BACK) {
      const records: readonly (StoredRecord & ImportMarks)[] = hub.state[entity];
      const ids = records.filter(({ importBatchId }) => importBatchId === batchId).map(({ id }) => id);
      const sellers = new Set(findSellers(hub.state.suppliers, hub.state.purchases, batchId).map(({ id }) => id));
      const whyStays =
        entity === "customers" ? createStayCheck(hub.state) : (id: string) => (sellers.has(id) ? HAS_PURCHASES : "");
      const staying = ids.map((id) => ({ entity, id, status: whyStays(id) })).filter(({ status }) => status);
      const held = new Set(staying.map(({ id }) => id));
      const deletable = ids.filter((id) => !held.has(id));
      for (const part of portionsOf(deletable, RECORDS_PER_STEP)) {
        const partIds = new Set(part);
        const orders = entity === "orders" ? hub.state.orders.filter(({ id }) => partIds.has(id)) : [];
        const staying = await run.remove(entity, part, "撤销导入批次");
        retained.push(...staying);
        deleted += part.length - staying.length;
        const left = new Set(hub.state.orders.map(({ id }) => id));
        const gone = orders.filter(({ id }) => !left.has(id));
        if (gone.length > 0) await keepBalances(run, { before: gone }, holds);
      }
      retained.push(...staying);
      if (entity === "orders") await releasePrepaid(context, run, buyers);
    }
    // Some may have arrived without an answer, and are in no list until now: the next try takes them back.
    if (hub.state.mode === "cloud" && !hub.state.offline) {
      await context.runSerialized(() => pullAllPages()).catch(() => {});
      const known = new Set(retained.map(({ id }) => id));
      for (const entity of ROLLED_BACK) {
        const records: readonly (StoredRecord & ImportMarks)[] = hub.state[entity];
        const late = records.filter(({ id, importBatchId }) => importBatchId === batchId && !known.has(id));
        retained.push(...late.map(({ id }) => ({ entity, id, status: "刚从服务器取回，请再撤销一次" })));
      }
    }
    const recounted = new Set(findRecounted(batch, hub.state.accounts).map(({ id }) => id));
    for (const { id, openingBalance, openingDate, keptMoney, countedAt, updatedAt } of batch.accountBefore) {
      if (recounted.has(id)) continue;
      await run.change(
        "accounts",
        [id],
        (_id, stored) =>
          stored && {
            ...stored,
            ...{ openingBalance, openingDate, keptMoney, countedAt },
            updatedAt: updatedAt || countedAt || nowDateTime(),
          },
      );
    }

    const now = nowDateTime();
    // Customers that came in only beside their orders are meant to stay with what else they have here.
    const left = retained.filter(
      ({ status }) =>
        status !== HAS_PURCHASES && (batch.kind === "customers" || (status !== HAS_ORDERS && status !== HAS_PREPAID)),
    );
    const outcome = importRollbackStatus(deleted, left, now);
    await putRecord("importBatches", { ...batch, ...outcome, updatedAt: now });
    const rest = left.length > 0 ? `，保留 ${left.length} 条（未完成）` : "";
    await log("delete", batch, `撤销旧账导入，删除 ${deleted} 条${rest}${lost}${owedMore && `；${owedMore}`}`);
    const errors = left.map(({ entity, id, status }) => `${entity} ${id}：删除失败（${status}）`);
    return { deleted, errors, status: outcome.status, retained };
  };

  return { bulkImport, endBrokenImports, rollbackImport };
}
