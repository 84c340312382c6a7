import { formatMoney, sumMoney } from "../../../core/basics/numbers";
import { isPlainObject } from "../../../core/basics/values";
import { netReceived } from "../../../core/orderMath";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { recordKey } from "../../../documents/imports/migration/orderRecord";
import type { MergeEntity, MergePlan } from "../../../local/backup/mergePlan";
import type { BackupLists } from "../../../local/backup/reader";

const keyOfOrder = ({ customerName, businessDate, totalAmount, code }: Order) =>
  recordKey(customerName, businessDate, totalAmount, code);

const moneyOf = (order: Order) => [order.totalAmount, netReceived(order), order.unpaidAmount].join();

const MOST_NAMED = 5;

interface Shop {
  orders: readonly Order[];
  accounts: readonly Account[];
}

/**
 * What a merge gets wrong, as it knows records by their id alone and changes none. Two computers of one shop may both have
 * imported the same old orders, and written down what was in the same drawer; and on the one that is given up, money may
 * have come in for orders that were merged before.
 */
export function tellMergeFaults(plan: MergePlan, { orders: given }: Pick<BackupLists, "orders">, shop: Shop): string[] {
  // The backup's reader has made them sound.
  const addedOf = <Added>(entity: MergeEntity) =>
    plan.tables.filter((table) => table.entity === entity).flatMap(({ add }) => add.map(({ data }) => data as Added));
  const texts: string[] = [];

  const known = new Set(shop.orders.map(keyOfOrder));
  const orders = addedOf<Order>("orders").filter((order) => known.has(keyOfOrder(order)));
  if (orders.length > 0) {
    const sum = formatMoney(sumMoney(orders, ({ totalAmount }) => totalAmount));
    texts.push(
      `${orders.length} 张单据（合计 ${sum} 元）的单号、日期、客户和金额，云端都有一张相同的：合并后会记两遍，营业额和欠款会多算`,
    );
  }

  const own = new Map(shop.orders.map((order) => [order.id, order]));
  const outdated = (given.filter(isPlainObject) as unknown as Order[]).filter((order) => {
    const stored = own.get(order.id);
    return stored && order.updatedAt > stored.updatedAt && moneyOf(order) !== moneyOf(stored);
  });
  if (outdated.length > 0) {
    const codes = outdated.slice(0, MOST_NAMED).map(({ code }) => code);
    texts.push(
      `${outdated.length} 张云端已有的单据，后来在备份那台电脑上收过款或改过金额（${codes.join("、")}${outdated.length > MOST_NAMED ? " 等" : ""}）：合并不会带过来，请在云端补登`,
    );
  }

  const names = new Set(shop.accounts.filter(({ openingBalance }) => openingBalance).map(({ name }) => name));
  const accounts = addedOf<Account>("accounts").filter(({ name, openingBalance }) => openingBalance && names.has(name));
  if (accounts.length > 0) {
    const places = accounts.map(({ name }) => `「${name}」`).join("");
    texts.push(`资金账户${places}云端已有，期初余额会加两遍：合并后请把其中一个的期初改成 0`);
  }
  return texts;
}
