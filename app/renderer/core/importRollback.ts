import { roundMoney, toNumber } from "./basics/numbers";
import { trimmed } from "./basics/texts";
import { getPrepayBalance } from "./cashFlow";
import { matchedCustomer } from "./customers";
import type { DateTimeText, StoredRecord } from "./records/common";
import type { Customer, Prepay } from "./records/customer";
import type { ImportBatch } from "./records/importBatch";
import type { Account } from "./records/money";
import type { Order } from "./records/order";
import type { Purchase, Supplier } from "./records/purchasing";
import type { SyncOpResult } from "./records/sync";
import { MONEY_EPSILON } from "./vocabulary";

type RetainedRecord = NonNullable<ImportBatch["retained"]>[number];

/** Why a customer was not deleted with the rest. */
export const HAS_PREPAID = "有预存余额";
export const HAS_ORDERS = "名下还有单据";

/** The same of a supplier: their list would no longer tell what the shop owes them. */
export const HAS_PURCHASES = "还有进货单";

export function findSellers(
  suppliers: readonly Supplier[],
  purchases: readonly Purchase[],
  batchId: string,
): Supplier[] {
  const sellers = new Set(purchases.map(({ supplierId }) => supplierId));
  return suppliers.filter(({ id, importBatchId }) => importBatchId === batchId && sellers.has(id));
}

/**
 * The customers whose record orders need. Most orders name theirs; one that only has a name would go over to somebody else of
 * that name, with the money that they paid in advance.
 */
export function findBuyers(customers: readonly Customer[], orders: readonly Order[]): ReadonlySet<string> {
  const names = new Set<string>();
  const shared = new Set<string>();
  for (const { name } of customers) (names.has(trimmed(name)) ? shared : names).add(trimmed(name));
  return new Set(
    orders.map((order) => {
      const isShared = shared.has(trimmed(order.customerName));
      return isShared ? (matchedCustomer(customers, order)?.id ?? "") : order.customerId;
    }),
  );
}

interface Shop {
  customers: readonly Customer[];
  prepays: readonly Prepay[];
  orders: readonly Order[];
}

/**
 * Gives why a customer has to stay, if anything says so: without their record nobody could pay prepaid money back, and what
 * they owe would be missing among the customers' debts.
 */
export function createStayCheck({ customers, prepays, orders }: Shop) {
  const payers = new Set(prepays.map(({ customerId }) => customerId));
  const buyers = findBuyers(customers, orders);
  return (id: string) => {
    if (payers.has(id) && Math.abs(getPrepayBalance(id, prepays, orders)) > MONEY_EPSILON) return HAS_PREPAID;
    return buyers.has(id) ? HAS_ORDERS : "";
  };
}

/** The imports that have set since what accounts hold, and still count. */
export function findLaterCorrections({ id, createdAt, shopId }: ImportBatch, batches: readonly ImportBatch[]) {
  // Ids tell the order within a second.
  const isLater = (other: ImportBatch) =>
    other.createdAt > createdAt || (other.createdAt === createdAt && other.id > id);
  return batches.filter(
    (other) =>
      other.status !== "rolledBack" && other.shopId === shopId && isLater(other) && other.accountBefore.length > 0,
  );
}

/** The accounts that somebody has put right by hand or counted since the import: undoing it leaves them alone. */
export const findRecounted = ({ accountBefore }: Pick<ImportBatch, "accountBefore">, accounts: readonly Account[]) =>
  accounts.filter(({ id, openingBalance, keptMoney, countedAt = "" }) => {
    const now = roundMoney(openingBalance + toNumber(keptMoney));
    return accountBefore.some(
      ({ id: corrected, openingBalance: before, imported = now, importedAt = countedAt }) =>
        corrected === id && (countedAt > importedAt || (now !== imported && now !== before)),
    );
  });

/** The accounts that get their former opening balance back when the import is undone, and how much more they hold then. */
export function findRestored(batch: Pick<ImportBatch, "accountBefore">, accounts: readonly Account[]) {
  const recounted = new Set(findRecounted(batch, accounts));
  return batch.accountBefore.flatMap(({ id, openingBalance }) => {
    const account = accounts.find((each) => each.id === id);
    if (!account || recounted.has(account)) return [];
    return [{ account, change: roundMoney(openingBalance - account.openingBalance) }];
  });
}

/** What is said when all of an import was taken back; `accounts` are those of before. */
export function tellRolledBack(
  batch: Pick<ImportBatch, "accountBefore">,
  deleted: number,
  accounts: readonly Account[],
): string {
  const restored = findRestored(batch, accounts).length;
  if (deleted === 0 && restored === 0 && batch.accountBefore.length > 0) return "已撤销：账户余额不变";
  return deleted === 0 && restored > 0 ? `已撤销：还原 ${restored} 个账户的余额` : `已撤销：删除 ${deleted} 条`;
}

/** Which records the service deleted, its results standing in the order of the records. */
export function splitRollbackResults(
  entity: string,
  records: readonly StoredRecord[],
  results: readonly Pick<SyncOpResult, "status">[],
): { deletedIds: string[]; retained: RetainedRecord[] } {
  const deletedIds: string[] = [];
  const retained: RetainedRecord[] = [];
  records.forEach(({ id }, index) => {
    // A record that the service does not answer for may still be there.
    const status = results[index]?.status ?? "空结果";
    if (status === "ok" || status === "missing") deletedIds.push(id);
    else retained.push({ entity, id, status });
  });
  return { deletedIds, retained };
}

/** What an import batch says after the attempt to delete its records. */
export function importRollbackStatus(
  deletedCount: number,
  retained: RetainedRecord[],
  at: DateTimeText,
): Pick<ImportBatch, "status" | "rolledBackAt" | "retained" | "rollbackAttemptAt"> {
  if (retained.length === 0) {
    return { status: "rolledBack", rolledBackAt: at, retained: undefined, rollbackAttemptAt: at };
  }
  const status = deletedCount > 0 ? "partial" : "failed";
  return { status, rolledBackAt: undefined, retained, rollbackAttemptAt: at };
}

const WHAT_TO_DO = {
  [HAS_PREPAID]: "还有预存余额，请先到「客户档案」点「预存」：导入的期初预存更正为 0，充值的钱退给客户",
  [HAS_ORDERS]: "名下还有单据，要删除档案请先撤销或删除这些单据",
};

/** Customers with money or orders in the shop stay however often it is tried. Ends a sentence; empty when there are none. */
export const tellWhoStays = (retained: readonly RetainedRecord[], customers: readonly Customer[]): string =>
  Object.entries(WHAT_TO_DO)
    .map(([reason, toDo]) => {
      const ids = new Set(retained.filter(({ status }) => status === reason).map(({ id }) => id));
      const kept = customers.filter(({ id }) => ids.has(id));
      return kept.length > 0 ? `。${nameSome(kept)}${toDo}` : "";
    })
    .join("");

/** Why nothing of an import of customers can be taken back; empty where something can. */
export function tellAllStay({ id: batchId, kind, accountBefore }: ImportBatch, shop: Shop): string {
  const own = shop.customers.filter(({ importBatchId }) => importBatchId === batchId);
  if (kind !== "customers" || accountBefore.length > 0 || own.length === 0) return "";
  const whyStays = createStayCheck(shop);
  const staying = own.map(({ id }) => ({ entity: "customers", id, status: whyStays(id) }));
  return staying.every(({ status }) => status)
    ? `这批客户的档案都要保留，没有可以撤销的${tellWhoStays(staying, own)}`
    : "";
}

/** As many names as a sentence can hold. */
export function nameSome(records: readonly Pick<Customer, "name">[], counted = "位客户"): string {
  const names = records.slice(0, 3).map(({ name }) => `「${name}」`);
  return names.join("") + (records.length > names.length ? `等 ${records.length} ${counted}` : "");
}
