import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney, toNumber } from "../../../core/basics/numbers";
import { byLatestDay } from "../../../core/basics/texts";
import { accountBalances, countedFlow } from "../../../core/cashFlow";
import { openingOf } from "../../../core/countedMoney";
import {
  forgivenAmount,
  invoiceDayOf,
  invoiceStatusOf,
  netReceived,
  overpaidAmount,
  refundedTotal,
} from "../../../core/orderMath";
import { paidBy } from "../../../core/payments";
import { purchaseWays } from "../../../core/purchasing";
import type { Money } from "../../../core/records/common";
import type { Order, OrderItem } from "../../../core/records/order";
import type { QueryData } from "../askOptions";
import type { QueryEntity } from "../querySpec";

// Records as questions see them.

/** A record's value by the key of its field. Nothing is worked out before it is asked for: there are many records. */
export type QueryRow = (field: string) => unknown;

/** The record itself. */
export const RECORD = "\u0000record";

type Derived<Item> = Readonly<Record<string, (item: Item) => unknown>>;

/** Rows of records that carry most of their fields as they are. */
function rowsOf<Item extends object>(items: readonly Item[], derived: Derived<Item> = {}): QueryRow[] {
  const deriving = new Map(Object.entries(derived));
  return items.map((item) => (field) => {
    if (field === RECORD) return item;
    const derive = deriving.get(field);
    return derive ? derive(item) : item[field as keyof Item];
  });
}

const monthOf = (day: string) => datePart(day).slice(0, 7);

/** The same for records with a day, which may come with a time: in the order of their pages, the latest day first. */
const datedRowsOf = <Item extends { date: string; createdAt: string }>(
  items: readonly Item[],
  derived: Derived<Item> = {},
) =>
  rowsOf([...items].sort(byLatestDay), {
    date: ({ date }) => datePart(date),
    month: ({ date }) => monthOf(date),
    ...derived,
  });

const byId = <Item extends { id: string }>(items: readonly Item[]) => new Map(items.map((item) => [item.id, item]));

/** What an order was about; a text is looked for there, too. */
export const ITEM_NAMES = "itemNames";

const itemNamesOf = ({ items }: { items?: readonly { name: string }[] }) =>
  (items ?? []).map(({ name }) => name).join("\n");

interface Line {
  name: string;
  qty?: number;
  unit?: string;
  price?: Money;
  unitCost?: Money;
}

const goodsOf = ({ items }: { items?: readonly Line[] }) =>
  (items ?? [])
    .map(({ name, qty = "", unit = "", price, unitCost = price }) => {
      const each = unitCost ? `（${formatFixed(unitCost)}/${unit || "个"}）` : "";
      return `${name} ${qty}${unit}${each}`.trim();
    })
    .join("、");

const rateOf = ({ discountRate }: Order) => (discountRate < 100 ? `${discountRate / 10} 折` : "不打折");

function orderRows({ orders, customers }: QueryData): QueryRow[] {
  const customerById = byId(customers);
  return rowsOf(orders, {
    customerLevel: ({ customerId }) => customerById.get(customerId)?.level,
    businessDate: (order) => datePart(order.businessDate),
    deliveryAt: (order) => datePart(order.deliveryAt),
    month: ({ businessDate }) => monthOf(businessDate),
    netReceivedAmount: netReceived,
    refundAmount: refundedTotal,
    overpaidAmount,
    wipeAmount: forgivenAmount,
    writeOffAmount: (order) => toNumber(order.writeOffAmount),
    invoiceAmount: (order) => toNumber(order.invoiceAmount),
    payMethod: paidBy,
    auditStatus: (order) => order.auditStatus || "approved",
    invoiceStatus: invoiceStatusOf,
    invoiceDate: (order) => (invoiceStatusOf(order) === "issued" ? invoiceDayOf(order) : ""),
    performance: (order) => order.perfAmount,
    [ITEM_NAMES]: itemNamesOf,
    goods: goodsOf,
    deliverAt: ({ deliveryAt }) => deliveryAt,
    // Who fetches it, or that it is to be brought, stands with the wishes.
    handover: ({ deliveryAt, requirement }) => [deliveryAt, requirement].filter(Boolean).join("，"),
    rate: rateOf,
  });
}

interface Earnings {
  cost: Money;
  profit: Money;
}

/**
 * What each line cost and earned. The order's discount is shared among its lines, and the last one takes what rounding
 * leaves: together they earn what the reports tell of the order.
 */
function earningsOf({ items, totalAmount, costAmount }: Order): Earnings[] {
  const gross = items.reduce((sum, { amount }) => sum + toNumber(amount), 0);
  let [charged, cost] = [toNumber(totalAmount), toNumber(costAmount)];
  return items.map((item, index) => {
    const isLast = index === items.length - 1;
    const share = gross === 0 ? 0 : toNumber(item.amount) / gross;
    const own = {
      charged: isLast ? charged : roundMoney(toNumber(totalAmount) * share),
      cost: isLast || !toNumber(costAmount) ? cost : roundMoney(toNumber(item.qty) * toNumber(item.cost)),
    };
    charged -= own.charged;
    cost -= own.cost;
    return { cost: roundMoney(own.cost), profit: roundMoney(own.charged - own.cost) };
  });
}

/** One order, whose earnings are worked out once for all its lines. */
interface Job {
  order: Order;
  earnings?: Earnings[];
}

interface JobLine {
  job: Job;
  item: OrderItem;
  index: number;
}

/** Nothing when the order's cost was never recorded. */
function earningsOfLine({ job, index }: JobLine): Earnings | undefined {
  if (job.order.costKnown === false) return undefined;
  job.earnings ??= earningsOf(job.order);
  return job.earnings[index];
}

function linesOf(order: Order): JobLine[] {
  const job = { order };
  return (order.items ?? []).map((item, index) => ({ job, item, index }));
}

function itemRows({ orders }: QueryData): QueryRow[] {
  return rowsOf(orders.flatMap(linesOf), {
    businessDate: ({ job }) => datePart(job.order.businessDate),
    month: ({ job }) => monthOf(job.order.businessDate),
    code: ({ job }) => job.order.code,
    customerName: ({ job }) => job.order.customerName,
    customerId: ({ job }) => job.order.customerId,
    operatorName: ({ job }) => job.order.operatorName,
    category: ({ item }) => item.category || "其他服务",
    name: ({ item }) => item.name,
    work: ({ item }) => `${item.category ?? ""} ${item.name}`,
    spec: ({ item }) => item.spec,
    unit: ({ item }) => item.unit,
    qty: ({ item }) => toNumber(item.qty),
    price: ({ item }) => toNumber(item.price),
    amount: ({ item }) => toNumber(item.amount),
    costAmount: (line) => earningsOfLine(line)?.cost,
    profitAmount: (line) => earningsOfLine(line)?.profit,
  });
}

function ledgerRows({ ledger, accounts }: QueryData): QueryRow[] {
  const accountById = byId(accounts);
  return datedRowsOf(ledger, {
    accountName: ({ accountId }) => accountById.get(accountId)?.name ?? "未归集",
    accountKind: ({ accountId }) => accountById.get(accountId)?.kind,
    direction: (entry) => countedFlow(entry).direction,
    amount(entry) {
      const { direction, amount } = countedFlow(entry);
      return direction === "out" ? -amount : amount;
    },
  });
}

/** Older records do not say. */
const isActive = ({ active }: { active?: boolean }) => active !== false;

const ROWS_OF: Readonly<Record<QueryEntity, (data: QueryData) => QueryRow[]>> = {
  order: orderRows,
  item: itemRows,
  customer: ({ customers }) =>
    rowsOf(customers, {
      active: isActive,
      createdAt: ({ createdAt }) => datePart(createdAt),
      tags: ({ tags }) => (tags ?? []).join("、"),
    }),
  account: ({ accounts, ledger }) =>
    rowsOf(
      accountBalances(accounts, ledger).map(({ acc, ...sums }) => ({
        ...acc,
        openingBalance: openingOf(acc).amount,
        active: isActive(acc),
        ...sums,
      })),
    ),
  ledger: ledgerRows,
  purchase: ({ purchases }) =>
    datedRowsOf(purchases, { [ITEM_NAMES]: itemNamesOf, goods: goodsOf, payMethod: purchaseWays }),
  supply: ({ purchases }) =>
    datedRowsOf(
      purchases.flatMap(({ items, ...purchase }) =>
        (items ?? []).map((item) => ({ ...item, ...purchase, amount: item.amount, remark: item.remark })),
      ),
    ),
  expense: ({ expenses }) => datedRowsOf(expenses),
  income: ({ incomes }) => datedRowsOf(incomes),
  quote: ({ quotes }) =>
    datedRowsOf(quotes, {
      [ITEM_NAMES]: itemNamesOf,
      goods: goodsOf,
      validUntil: ({ validUntil }) => datePart(validUntil),
      // Once the quote was followed up, its day is no next one.
      nextFollowUpAt: ({ nextFollowUpAt, lastFollowUpAt }) =>
        datePart(lastFollowUpAt) < datePart(nextFollowUpAt) ? datePart(nextFollowUpAt) : "",
    }),
  product: ({ products }) => rowsOf(products, { active: isActive }),
};

export const queryRows = (entity: QueryEntity, data: QueryData): QueryRow[] => ROWS_OF[entity](data);
