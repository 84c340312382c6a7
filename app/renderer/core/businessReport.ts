import { datePart } from "./basics/dates";
import { formatMoney, roundMoney, sumMoney, takeInTurn, toNumber } from "./basics/numbers";
import { compareTexts, trimmed } from "./basics/texts";
import { isOpeningDebt } from "./openingDebt";
import { activeRefunds, forgivenAmount, netReceived, refundedTotal, refundOfPrice, setOffTotal } from "./orderMath";
import { BY_BALANCE, moneyMoves, paidWays, prepaidTotal } from "./payments";
import type { DateText, Money } from "./records/common";
import type { Expense, Income } from "./records/money";
import type { Order } from "./records/order";
import { type ExpenseSummary, summarizeExpenses } from "./statistics";
import { MONEY_EPSILON } from "./vocabulary";

/** What was paid by one settlement method, and what the orders paid by it came to. */
export interface PayMethodTotal {
  method: string;
  count: number;
  amount: Money;
  /** Net of refunds. */
  received: Money;
}

export interface ReportedRefund {
  code: string;
  customerName: string;
  date: DateText;
  amount: Money;
  reason: string;
  operatorName: string;
}

/** One period of the shop's business, to be checked and kept on paper. */
export interface BusinessReport {
  from: DateText;
  to: DateText;
  /** By business date, as the expenses and incomes are by theirs. */
  orders: Order[];
  /** The largest first. */
  byPayMethod: PayMethodTotal[];
  expenses: Expense[];
  expense: ExpenseSummary;
  incomes: Income[];
  income: { count: number; total: Money };
  /** Of the period's orders, also those that were paid back after it. */
  refunds: ReportedRefund[];
  totals: {
    count: number;
    amount: Money;
    received: Money;
    unpaid: Money;
    /** Given up, and so neither received nor unpaid. */
    writtenOff: Money;
    wiped: Money;
    /** What goods that came back have taken off; below 0 where they did so on orders of other days. */
    setOff: Money;
    refunded: Money;
    netRevenue: Money;
  };
  /** What came in and stayed, less the expenses that were paid. */
  surplus: Money;
  /** What of the received money came in after the period, less what went back since. */
  later: Money;
  /** What of it customers had paid in advance. */
  prepaid: Money;
  /** What came in during the period for orders of earlier days: it lies in the drawer, and is in none of the sums above. */
  collected: Money;
}

/** Those of the period by day, those of one day in the order in which they were made. */
function inPeriod<Item extends { createdAt: string }>(
  records: readonly Item[],
  dayOf: (record: Item) => DateText,
  from: DateText,
  to: DateText,
): Item[] {
  return records
    .filter((record) => dayOf(record) >= from && dayOf(record) <= to)
    .sort((a, b) => compareTexts(dayOf(a), dayOf(b)) || compareTexts(a.createdAt, b.createdAt));
}

/** An order counts under each way that paid it, for what came in by it; the rest of its price stands with the latest. */
function sumByPayMethod(orders: readonly Order[]): PayMethodTotal[] {
  const totals = new Map<string, PayMethodTotal>();
  const add = (way: string, change: Partial<PayMethodTotal>) => {
    const method = trimmed(way) || "未填";
    const { count, amount, received } = totals.get(method) ?? { count: 0, amount: 0, received: 0 };
    totals.set(method, {
      method,
      count: count + (change.count ?? 0),
      amount: roundMoney(amount + (change.amount ?? 0)),
      received: roundMoney(received + (change.received ?? 0)),
    });
  };
  for (const order of orders) {
    const ways = [...paidWays(order)];
    const paying = ways.filter(([, received]) => received > MONEY_EPSILON);
    const [[latest] = [""], ...others] = paying.length > 0 ? paying : ways.slice(0, 1);
    const shares = takeInTurn(
      order.totalAmount,
      others.map(([, received]) => received),
    );
    add(latest, { count: 1, amount: toNumber(order.totalAmount) - sumMoney(shares, (share) => share) });
    for (const [place, [way]] of others.entries()) add(way, { count: 1, amount: shares[place] });
    for (const [way, received] of ways) if (received !== 0) add(way, { received });
  }
  return [...totals.values()].sort((a, b) => b.amount - a.amount);
}

function collectedDebts(orders: readonly Order[], from: DateText, to: DateText): Money {
  const isWithin = ({ date }: { date: DateText }) => datePart(date) >= from && datePart(date) <= to;
  const isEarlier = (order: Order) => datePart(order.businessDate) < from || isOpeningDebt(order);
  const paid = orders.filter((order) => order.payments?.some(isWithin) && isEarlier(order)).flatMap(moneyMoves);
  return sumMoney(
    paid.filter((move) => move.amount > 0 && move.payMethod !== BY_BALANCE && isWithin(move)),
    ({ amount }) => amount,
  );
}

export function buildBusinessReport(
  allOrders: readonly Order[],
  from: DateText,
  to: DateText,
  allExpenses: readonly Expense[] = [],
  allIncomes: readonly Income[] = [],
): BusinessReport {
  const orders = inPeriod(allOrders, (order) => datePart(order.businessDate), from, to).filter(
    (order) => !isOpeningDebt(order),
  );
  const expenses = inPeriod(allExpenses, ({ date }) => date ?? "", from, to);
  const incomes = inPeriod(allIncomes, ({ date }) => date ?? "", from, to);

  const refunds = orders.flatMap((order) =>
    activeRefunds(order).map(({ date, amount, reason, operatorName }): ReportedRefund => {
      return { code: order.code, customerName: order.customerName, date, amount, reason, operatorName };
    }),
  );

  const amount = sumMoney(orders, (order) => order.totalAmount);
  const received = sumMoney(orders, netReceived);
  const refunded = sumMoney(orders, refundedTotal);
  const expense = summarizeExpenses(expenses, from, to);
  const income = { count: incomes.length, total: sumMoney(incomes, (each) => each.amount) };
  return {
    from,
    to,
    orders,
    byPayMethod: sumByPayMethod(orders),
    expenses,
    expense,
    incomes,
    income,
    refunds: refunds.sort((a, b) => compareTexts(a.date, b.date)),
    totals: {
      count: orders.length,
      amount,
      received,
      unpaid: sumMoney(orders, (order) => order.unpaidAmount),
      writtenOff: sumMoney(orders, (order) => order.writeOffAmount),
      wiped: sumMoney(orders, forgivenAmount),
      setOff: sumMoney(orders, setOffTotal),
      refunded,
      netRevenue: roundMoney(amount - sumMoney(orders, refundOfPrice)),
    },
    surplus: roundMoney(received + income.total - expense.paid),
    later: sumMoney(
      orders.flatMap(moneyMoves).filter(({ date, payMethod }) => datePart(date) > to && payMethod !== BY_BALANCE),
      (move) => move.amount,
    ),
    prepaid: sumMoney(orders, prepaidTotal),
    collected: collectedDebts(allOrders, from, to),
  };
}

/** What the surplus looks at: it is not what the accounts gained. */
export function surplusNote({ later, prepaid, collected }: Pick<BusinessReport, "later" | "prepaid" | "collected">) {
  const parts = [
    later > MONEY_EPSILON && `${formatMoney(later)} 元是过后才收到的`,
    prepaid > MONEY_EPSILON && `${formatMoney(prepaid)} 元是预存抵扣`,
  ].filter(Boolean);
  const ofIt = parts.length > 0 ? `，其中 ${parts.join("，")}` : "";
  const old = collected > MONEY_EPSILON ? ` ${formatMoney(collected)} 元` : "";
  return `实收只算本期单据${ofIt}；收回的旧账${old}、进货付款和预存充值不在内。现在有多少钱，看「资金账户」的当前余额`;
}

/** The period in words: a single day stands alone. */
export const reportPeriod = ({ from, to }: Pick<BusinessReport, "from" | "to">, between = " ~ ") =>
  from === to ? from : `${from}${between}${to}`;
