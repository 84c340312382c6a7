import { accountBalances } from "../../../core/cashFlow";
import { datePart } from "../../../core/dates";
import { roundMoney, toNumber } from "../../../core/numbers";
import { invoiceStatusOf, netReceived, refundedTotal } from "../../../core/orderMath";
import type { Customer } from "../../../core/records/customer";
import type { Order, OrderItem } from "../../../core/records/order";
import { trimmed } from "../../../core/texts";
import type { QueryData } from "../askOptions";
import type { QueryEntity } from "../querySpec";

// Records as questions see them: the values by the keys of their fields.

export type QueryRow = Readonly<Record<string, unknown>> & {
  /** What an order was about; a text is looked for there, too. */
  readonly itemNames?: readonly string[];
};

const byId = <Item extends { id: string }>(items: readonly Item[]) => new Map(items.map((item) => [item.id, item]));

/** Whose order it is. A customer may have another name since: the debt is theirs all the same. */
export const customerNameOf = (order: Order, customer: Customer | undefined) =>
  trimmed(customer?.name) || trimmed(order.customerName);

function orderRows({ orders, customers }: QueryData): QueryRow[] {
  const customerById = byId(customers);
  return orders.map((order) => {
    const customer = customerById.get(order.customerId);
    return {
      ...order,
      customerId: order.customerId ?? "",
      customerName: customerNameOf(order, customer),
      customerLevel: customer?.level ?? "",
      businessDate: datePart(order.businessDate),
      netReceivedAmount: netReceived(order),
      refundAmount: refundedTotal(order),
      wipeAmount: toNumber(order.wipeAmount),
      writeOffAmount: toNumber(order.writeOffAmount),
      invoiceAmount: toNumber(order.invoiceAmount),
      auditStatus: order.auditStatus || "approved",
      invoiceStatus: invoiceStatusOf(order),
      performance: order.perfAmount,
      itemNames: (order.items ?? []).map(({ name }) => name),
    };
  });
}

/**
 * What each line cost and earned. The order's discount is shared among its lines, and the last one takes what rounding
 * leaves: together they earn what the reports tell of the order.
 */
function earningsOf({
  items,
  totalAmount,
  costAmount,
  costKnown,
}: Order): { costAmount?: number; profitAmount?: number }[] {
  if (costKnown === false) return items.map(() => ({}));
  const gross = items.reduce((sum, { amount }) => sum + toNumber(amount), 0);
  const rest = { charged: toNumber(totalAmount), cost: toNumber(costAmount) };
  return items.map((item: OrderItem, index) => {
    const isLast = index === items.length - 1;
    const share = gross === 0 ? 0 : toNumber(item.amount) / gross;
    const charged = isLast ? rest.charged : roundMoney(toNumber(totalAmount) * share);
    const cost = isLast ? rest.cost : roundMoney(toNumber(item.qty) * toNumber(item.cost));
    rest.charged -= charged;
    rest.cost -= cost;
    return { costAmount: roundMoney(cost), profitAmount: roundMoney(charged - cost) };
  });
}

function itemRows({ orders, customers }: QueryData): QueryRow[] {
  const customerById = byId(customers);
  return orders.flatMap((order) => {
    const { code, operatorName } = order;
    const customerName = customerNameOf(order, customerById.get(order.customerId));
    const businessDate = datePart(order.businessDate);
    const items = order.items ?? [];
    const earnings = earningsOf({ ...order, items });
    return items.map((item, index) => ({
      businessDate,
      code,
      customerName,
      operatorName,
      category: item.category || "其他服务",
      name: item.name,
      spec: item.spec,
      unit: item.unit,
      qty: toNumber(item.qty),
      price: toNumber(item.price),
      amount: toNumber(item.amount),
      ...earnings[index],
    }));
  });
}

function ledgerRows({ ledger, accounts }: QueryData): QueryRow[] {
  const accountById = byId(accounts);
  return ledger.map((entry) => {
    const account = accountById.get(entry.accountId);
    return {
      ...entry,
      date: datePart(entry.date),
      accountName: account?.name ?? "未归集",
      accountKind: account?.kind ?? "",
      amount: entry.direction === "out" ? -Math.abs(entry.amount) : Math.abs(entry.amount),
    };
  });
}

const dated = <Item extends { date: string }>(items: readonly Item[]): QueryRow[] =>
  items.map((item) => ({ ...item, date: datePart(item.date) }));

const ROWS_OF: Readonly<Record<QueryEntity, (data: QueryData) => QueryRow[]>> = {
  order: orderRows,
  item: itemRows,
  customer: ({ customers }) =>
    customers.map((customer) => ({ ...customer, tags: (customer.tags ?? []).join("、"), group: customer.group ?? "" })),
  account: ({ accounts, ledger }) =>
    accountBalances(accounts, ledger).map(({ acc, inflow, outflow, balance }) => ({
      ...acc,
      inflow,
      outflow,
      balance,
    })),
  ledger: ledgerRows,
  purchase: ({ purchases }) => dated(purchases),
  expense: ({ expenses }) => dated(expenses),
  income: ({ incomes }) => dated(incomes),
  quote: ({ quotes }) =>
    quotes.map((quote) => ({
      ...quote,
      date: datePart(quote.date),
      validUntil: datePart(quote.validUntil),
      nextFollowUpAt: datePart(quote.nextFollowUpAt),
    })),
  product: ({ products }) => products.map((product) => ({ ...product })),
};

export const queryRows = (entity: QueryEntity, data: QueryData): QueryRow[] => ROWS_OF[entity](data);
