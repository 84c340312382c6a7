import { formatMoney, sumMoney } from "../../../core/basics/numbers";
import type { Account } from "../../../core/records/money";
import type { Order } from "../../../core/records/order";
import { recordKey } from "../../../documents/imports/migration/orderRecord";
import type { MergeEntity, MergePlan } from "../../../local/backup/mergePlan";

const keyOfOrder = ({ customerName, businessDate, totalAmount, code }: Order) =>
  recordKey(customerName, businessDate, totalAmount, code);

/**
 * What a merge would count twice: two computers of one shop may both have imported the same old orders, and written down
 * what was in the same drawer. A merge knows records by their id alone.
 */
export function tellDoubledMoney(plan: MergePlan, shop: { orders: readonly Order[]; accounts: readonly Account[] }) {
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

  const names = new Set(shop.accounts.filter(({ openingBalance }) => openingBalance).map(({ name }) => name));
  const accounts = addedOf<Account>("accounts").filter(({ name, openingBalance }) => openingBalance && names.has(name));
  if (accounts.length > 0) {
    const places = accounts.map(({ name }) => `「${name}」`).join("");
    texts.push(`资金账户${places}云端已有，期初余额会加两遍：合并后请把其中一个的期初改成 0`);
  }
  return texts;
}
