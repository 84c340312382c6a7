import { assignAccounts } from "../core/assignAccounts";
import type { AuditMeta } from "../core/audit";
import { nowDateTime } from "../core/basics/dates";
import { roundMoney } from "../core/basics/numbers";
import { findCountedChange, type Outcome, outcomeBy } from "../core/countedMoney";
import { buildCustomersFromOrders, findCustomerLinks, restorePrepaidCustomers } from "../core/orderCustomers";
import type { Money } from "../core/records/common";
import type { Customer } from "../core/records/customer";
import type { Account } from "../core/records/money";
import type { Order } from "../core/records/order";
import type { Product } from "../core/records/product";
import type { Purchase } from "../core/records/purchasing";
import type { EntityRecord } from "../core/syncEntities";
import { beginBatch } from "./batch";
import { isToBeWritten } from "./recordEdits";
import { keepCatalogRow } from "./recordKinds";
import type { createRecordOperations } from "./recordOperations";
import type { StoreContext } from "./storeContext";

/** Changes to many records at once. Each is one entry in the audit log. */
export function createBulkChanges(
  context: StoreContext,
  { keepBalances }: Pick<ReturnType<typeof createRecordOperations>, "keepBalances">,
) {
  const { hub, toast, auditedWrite } = context;
  const begin = () => beginBatch(context, "批量保存");

  /**
   * `base` is the list that the plan was made from: what has been changed or added elsewhere since is not overwritten.
   * A record that is stored already as the plan wants it counts as written, since an earlier try may have arrived.
   */
  const saveAll = <Entity extends "products" | "customers">(
    entity: Entity,
    records: readonly EntityRecord<Entity>[],
    base: readonly EntityRecord<Entity>[],
    finish = (record: EntityRecord<Entity>, _stored: EntityRecord<Entity> | undefined) => record,
  ) => {
    const given = new Map(records.map((record) => [record.id, record]));
    const bases = new Map(base.map((record) => [record.id, record]));
    return begin().change(entity, [...given.keys()], (id, stored) => {
      const planned = given.get(id);
      const record = planned && finish(planned, stored);
      return record && isToBeWritten(toast, entity, record, stored, bases.get(id) ?? null) ? record : undefined;
    });
  };

  const bulkSaveProducts = async (products: readonly Product[], base = hub.state.products) => {
    const count = products.length;
    if (count === 0) return;
    const meta: AuditMeta = {
      action: "update",
      entity: "product",
      entityId: "bulk",
      entityLabel: `${count} 项货品`,
      summary: `批量导入 / 更新 ${count} 项货品档案`,
    };
    await auditedWrite(meta, () => saveAll("products", products, base, keepCatalogRow));
  };

  const bulkSaveCustomers = async (customers: readonly Customer[], base = hub.state.customers) => {
    const count = customers.length;
    if (count === 0) return;
    const meta: AuditMeta = {
      action: "update",
      entity: "customer",
      entityId: "bulk",
      entityLabel: `${count} 位客户`,
      summary: `批量导入 / 更新 ${count} 位客户档案`,
    };
    await auditedWrite(meta, () => saveAll("customers", customers, base));
  };

  /**
   * Opens accounts all at once: a lost answer leaves none of them out. One that another computer has opened meanwhile
   * stays as it is.
   */
  const openAccounts = async (accounts: readonly Account[]) => {
    const meta: AuditMeta = {
      action: "create",
      entity: "account",
      entityId: "open",
      entityLabel: `${accounts.length} 个账户`,
      summary: `新增资金账户 ${accounts.map(({ name }) => name).join("、")}`,
    };
    const refused: string[] = [];
    await auditedWrite(meta, async () => {
      await begin().add("accounts", accounts, ({ name }, { status, message }) => {
        if (status !== "ok" && status !== "conflict") refused.push(message || `账户「${name}」没有建好`);
      });
      if (refused.length > 0) throw new Error(refused[0]);
    });
  };

  /**
   * Books the money of orders and purchases that lies on no account where its pay method goes. Gives their number. With an
   * answer, whether money that may have moved since was there before its account was counted, counted balances stay right.
   */
  const assignUnassigned = async (wasBefore?: boolean): Promise<number> => {
    const { accounts, orders, purchases } = hub.state;
    const idsOf = (records: readonly (Order | Purchase)[]) =>
      records.filter((record) => assignAccounts(record, accounts) !== record).map(({ id }) => id);
    const orderIds = idsOf(orders);
    const purchaseIds = idsOf(purchases);
    const count = orderIds.length + purchaseIds.length;
    if (count === 0) return 0;

    const kept = new Map<string, Outcome["kept"]>();
    const assigned = <Stored extends Order | Purchase>(id: string, stored: Stored | undefined) => {
      const next = stored && assignAccounts(stored, accounts);
      if (!next || next === stored) return undefined;
      const outcome =
        wasBefore === undefined ? undefined : outcomeBy(findCountedChange(stored, next, accounts), wasBefore);
      if (outcome) kept.set(id, outcome.kept);
      return { ...(outcome?.record ?? next), updatedAt: nowDateTime() };
    };
    const isWritten = (id: string) => {
      const stored = hub.find("orders", id) ?? hub.find("purchases", id);
      return stored !== undefined && assignAccounts(stored, accounts) === stored;
    };
    const meta: AuditMeta = {
      action: "update",
      entity: "account",
      entityId: "assign",
      entityLabel: `${count} 张单据`,
      summary: "按结算方式把「待分配」流水批量归集到对应账户",
    };
    try {
      await auditedWrite(meta, async () => {
        const batch = begin();
        await batch.change("orders", orderIds, assigned);
        await batch.change("purchases", purchaseIds, assigned);
      });
    } finally {
      // A run that broke off has moved the money of some: the next one no longer finds them.
      const sums = new Map<string, Money>();
      for (const [id, amounts] of kept) {
        if (!isWritten(id)) continue;
        for (const [account, amount] of amounts) sums.set(account, roundMoney((sums.get(account) ?? 0) + amount));
      }
      await keepBalances(sums, meta.entityLabel).catch(() => {
        const names = accounts.flatMap(({ id, name }) => (sums.has(id) ? `「${name}」` : [])).join("");
        toast(`${names}的余额可能变了：请到「资金账户」核对，不对就改当前余额`, "error");
      });
    }
    return count;
  };

  /** Opens an archive record for every customer that orders name, or whose money is here, and the archive lacks. */
  const collectCustomers = async (): Promise<readonly Customer[]> => {
    const { prepays, orders, customers: known } = hub.state;
    const restored = restorePrepaidCustomers(prepays, orders, known);
    const made = [...buildCustomersFromOrders(orders, [...known, ...restored]), ...restored];
    const customers = new Map(made.map((customer) => [customer.id, customer]));
    const count = customers.size;
    if (count === 0) return [];
    const meta: AuditMeta = {
      action: "create",
      entity: "customer",
      entityId: "collect",
      entityLabel: `${count} 位客户`,
      summary: `按历史单据的客户名新建 ${count} 个客户档案`,
    };
    await auditedWrite(meta, () => begin().change("customers", [...customers.keys()], (id) => customers.get(id)));
    return hub.state.customers.filter(({ id }) => customers.has(id));
  };

  /**
   * Points orders at the customer whose name they carry, `further` customers included; at one alone where `customerId` names
   * it. Gives their number.
   */
  const relinkOrdersToCustomer = async (further: readonly Customer[] = [], customerId = ""): Promise<number> => {
    const all = findCustomerLinks(hub.state.orders, [...hub.state.customers, ...further]);
    const links = new Map([...all].filter(([, id]) => customerId === "" || id === customerId));
    const count = links.size;
    if (count === 0) return 0;
    const meta: AuditMeta = {
      action: "update",
      entity: "customer",
      entityId: "relink",
      entityLabel: `${count} 张单据`,
      summary: "按客户名把历史单据归集到客户档案",
    };
    const relink = (id: string, order: Order | undefined) =>
      order && { ...order, customerId: links.get(id) ?? order.customerId, updatedAt: nowDateTime() };
    await auditedWrite(meta, () => begin().change("orders", [...links.keys()], relink));
    return count;
  };

  return {
    bulkSaveProducts,
    bulkSaveCustomers,
    openAccounts,
    assignUnassigned,
    collectCustomers,
    relinkOrdersToCustomer,
  };
}
