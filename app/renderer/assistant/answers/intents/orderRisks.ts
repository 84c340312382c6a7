/*
 * Turns an order draft and the shop's records into short hints, each with a level. orderDraftRisks
 * finds the customer's record and own orders, hands them to the checks for debt, price, margin and
 * duplicates, and then removes repeated texts, sorts by level and cuts the list. The asker's
 * rights decide which checks run: debt and price history need readsCredit, margins need cost and
 * profit rights, and the duplicate check needs neither. tellHaggled stands apart and words what a
 * bargained total leaves. Nothing is kept between calls.
 */
import { datePart, todayDate } from "../../../core/basics/dates";
import { formatFixed, formatMoney, roundMoney, sumMoney, toNumber } from "../../../core/basics/numbers";
import { compareTexts, foldName } from "../../../core/basics/texts";
import type { DateText, Money } from "../../../core/records/common";
import type { Customer } from "../../../core/records/customer";
import type { Order } from "../../../core/records/order";
import { daysBetween } from "../../../core/statistics";
import { MONEY_EPSILON, WALK_IN } from "../../../core/vocabulary";
import type { OrderDraft, OrderDraftItem, OrderDraftRisk } from "../../../extract/drafts/orderDraft";
import { readsCredit } from "../../../parts/ownFigures";
import type { Asker, QueryData } from "../askOptions";
import { areProfitsCovered } from "../coveredProfits";

// What a careful shop owner looks at before an order is saved, as far as the user may know it.

const formatAmount = (amount: unknown) => formatMoney(roundMoney(amount));
const fold = (text: string | null | undefined) => foldName(text ?? "");
/**
 * Any string includes the empty one, so without the two tests an empty name would match every
 * other name.
 */
const isWithin = (a: string, b: string) => a !== "" && b !== "" && (a.includes(b) || b.includes(a));

/** Records without a name fit nobody. */
function findCustomerRecord(customers: readonly Customer[], name: string): Customer | undefined {
  const wanted = fold(name);
  if (!wanted) return undefined;
  const named = customers.map((customer) => ({ customer, known: fold(customer.name) }));
  // An exact name wins over a contained one, wherever it stands in the list. Among contained names
  // the first record wins, and a known name of a single character is not tried.
  const found =
    named.find(({ known }) => known === wanted) ??
    named.find(({ known }) => known.length >= 2 && isWithin(known, wanted));
  return found?.customer;
}

function belongsTo(record: Customer | undefined, name: string) {
  const wanted = fold(name);
  // Ids decide as soon as both sides have one, so an order with another id is refused even if the
  // names agree. Names are compared only where the record or the order's id is missing.
  return ({ customerId, customerName }: Order) =>
    record && customerId ? customerId === record.id : isWithin(fold(customerName), wanted);
}

const risk = (level: OrderDraftRisk["level"], text: string): OrderDraftRisk => ({ level, text });

const sumUnpaid = (orders: readonly Order[]) => sumMoney(orders, ({ unpaidAmount }) => unpaidAmount);

/**
 * tellsLimit governs only whether the limit's amount is printed; the level is worked out the same
 * way without it.
 */
function debtRisks(
  total: Money,
  record: Customer | undefined,
  orders: readonly Order[],
  today: DateText,
  tellsLimit: boolean,
) {
  const open = orders.filter(({ unpaidAmount }) => toNumber(unpaidAmount) > MONEY_EPSILON);
  if (open.length === 0) return [];
  const [owed, limit, creditDays] = [sumUnpaid(open), toNumber(record?.creditLimit), toNumber(record?.creditDays)];
  const [owes, allowed] = [formatAmount(owed), formatAmount(limit)];
  // With 900 owed and a limit of 1000, an order of 200 is 100 over and gives the danger hint. With
  // 800 owed it just reaches the limit, which is still allowed. A limit of 0 counts as none.
  const isOver = limit > 0 && roundMoney(owed + total - limit) > MONEY_EPSILON;
  const debt = isOver
    ? risk(
        "danger",
        `该客户已欠 ${owes}，本单 ${formatAmount(total)}，将超过信用额度${tellsLimit ? ` ${allowed}` : ""}。`,
      )
    : limit > 0 && tellsLimit
      ? risk("info", `该客户当前欠 ${owes} / 信用额度 ${allowed}。`)
      : risk("info", `该客户当前还有未结 ${owes}。`);

  const ageOf = ({ businessDate }: Order) => daysBetween(datePart(businessDate), today);
  // With terms of 30 days an order is overdue from day 31. Terms of 0 days make nothing overdue.
  const overdue = creditDays > 0 ? open.filter((order) => ageOf(order) > creditDays) : [];
  if (overdue.length === 0) return [debt];
  // The oldest open order is also the oldest overdue one, as overdue orders are the open ones of
  // the greatest age. The early returns keep the list from being empty here.
  const oldest = Math.max(...open.map(ageOf));
  const late = `其中 ${formatAmount(sumUnpaid(overdue))} 已逾期（账期 ${creditDays} 天，最早一笔 ${oldest} 天）。`;
  return [debt, risk("warn", late)];
}

/** By how much a price differs from another, in percent. Small prices miss a threshold by the last bits otherwise. */
const percentFrom = (price: number, base: number) => roundMoney(((price - base) / base) * 100);

function lastPrice({ productId, name }: OrderDraftItem, newestFirst: readonly Order[]): Money | undefined {
  const wanted = fold(name);
  for (const { items } of newestFirst) {
    // In each order only the first line that fits by id or by name is looked at. If it has no
    // positive price, the search goes on to the next older order.
    const line = items?.find((each) => (productId && each.productId === productId) || fold(each.name) === wanted);
    if (toNumber(line?.price) > 0) return line?.price;
  }
  return undefined;
}

function priceRisk(item: OrderDraftItem, newestFirst: readonly Order[]): OrderDraftRisk[] {
  const [price, last] = [toNumber(item.price), lastPrice(item, newestFirst)];
  if (!last || price <= 0) return [];
  // From 100 to 90 is -10 and warns; from 100 to 125 is 25 and only informs. Both bounds are
  // included, and changes between them give no hint.
  const change = percentFrom(price, last);
  const [now, before, percent] = [formatAmount(price), formatAmount(last), formatFixed(Math.abs(change), 0)];
  if (change <= -10) return [risk("warn", `「${item.name}」单价 ${now}，比上次成交价 ${before} 低 ${percent}%。`)];
  return change >= 25 ? [risk("info", `「${item.name}」单价比上次成交价 ${before} 高 ${percent}%。`)] : [];
}

function marginRisk({ productId, name, price }: OrderDraftItem, products: QueryData["products"]): OrderDraftRisk[] {
  const cost = toNumber(products.find(({ id }) => id === productId)?.cost);
  if (cost <= 0 || toNumber(price) <= 0) return [];
  // The small allowance keeps a price equal to the cost from counting as a loss through its last
  // bits. It goes on to the margin below and is warned of as 0%.
  if (price + 0.0001 < cost) {
    return [risk("danger", `「${name}」单价 ${formatAmount(price)} 低于成本 ${formatAmount(cost)}，这一项会亏钱。`)];
  }
  // The price is the base here, not the cost: cost 9.5 and price 10 give -5 from percentFrom, so a
  // margin of 5% and a warning. Cost 9 gives 10%, which passes.
  const margin = -percentFrom(cost, price);
  return margin < 10 ? [risk("warn", `「${name}」毛利率约 ${formatFixed(margin, 0)}%，偏低。`)] : [];
}

/** 5000张砍到2000，能做吗: what is left of a price for the whole, as far as whoever asks may know it; empty for the listed one. */
export function tellHaggled(
  { items, total, due = total, priceOverride }: OrderDraft,
  { products }: Pick<QueryData, "products">,
  asker: Asker,
): string {
  if (priceOverride?.target !== "total" || due >= total) return "";
  const less = `比单价少收 ${formatFixed(total - due)} 元（${formatFixed(-percentFrom(due, total), 0)}%）`;
  // A 0 stands for a cost that can't be told, as for an item with productQty. One such item drops
  // the whole part about cost and profit below, since a partial sum would make the profit look too
  // high.
  const costs = items.map(({ productId, productQty, qty }) =>
    productQty === undefined ? toNumber(products.find(({ id }) => id === productId)?.cost) * qty : 0,
  );
  const mayKnow = asker.can("viewCost") && asker.can("viewProfit") && !areProfitsCovered(asker);
  if (!mayKnow || costs.includes(0)) return `${less}。`;
  const cost = sumMoney(costs, (each) => each);
  // A total of 5000 cut to 2000 is 3000 less, or 60%. With costs of 1500 the sentence ends with a
  // gain of 500.
  const left = roundMoney(due - cost);
  return `${less}，成本 ${formatFixed(cost)} 元，${left < 0 ? "会亏" : "还赚"} ${formatFixed(Math.abs(left))} 元。`;
}

/** An order of today that may be the same one. */
function duplicateRisk({ projectName, items, total }: OrderDraft, todays: readonly Order[]): OrderDraftRisk[] {
  const first = fold(items[0]?.name);
  // Without a project name the first item's name stands in, so it can also be found inside the
  // project name of an order.
  const project = fold(projectName) || first;
  // The totals may differ by 0.02 at most, and in addition the project or the first item has to
  // agree. An equal sum alone is no sign of a duplicate.
  const same = todays.find(
    (order) =>
      Math.abs(roundMoney(toNumber(order.totalAmount) - total)) <= 0.02 &&
      (isWithin(fold(order.projectName), project) || (first !== "" && fold(order.items?.[0]?.name) === first)),
  );
  return same
    ? [risk("warn", `今天已有相似单据 ${same.code}（${formatAmount(same.totalAmount)}），确认不是重复开单。`)]
    : [];
}

/**
 * The position in this list is the sort key, so the order must stay from grave to slight.
 */
const LEVELS: readonly OrderDraftRisk["level"][] = ["danger", "warn", "info"];
const LINES_CHECKED = 6;
const MOST_RISKS = 6;

const byNewest = (a: Order, b: Order) =>
  compareTexts(b.businessDate, a.businessDate) || compareTexts(b.createdAt, a.createdAt);

/** The hints for a draft, the gravest first. */
export function orderDraftRisks(
  draft: OrderDraft,
  { customers, orders, products }: Pick<QueryData, "customers" | "orders" | "products">,
  { can, areProfitsMasked }: Pick<Asker, "can" | "areProfitsMasked">,
  today: DateText = todayDate(),
): OrderDraftRisk[] {
  const named = draft.customerName.trim();
  // What walk-ins owe is nobody's debt.
  const name = named === WALK_IN ? "" : named;
  const record = findCustomerRecord(customers, name);
  // Without a name there are no own orders, so the checks for debt, last price and duplicates find
  // nothing for walk-ins.
  const own = name ? orders.filter(belongsTo(record, name)) : [];
  const lines = draft.items.slice(0, LINES_CHECKED);
  const dayOf = ({ businessDate }: Order) => datePart(businessDate);
  const found: OrderDraftRisk[] = [];

  if (name && !record) {
    found.push(risk("info", `客户「${name}」还没建档：按散客开单可以，但欠款与专属价不会累计到客户档案。`));
  }
  const tells = readsCredit({ can });
  if (tells.debt) {
    // Orders dated after today give no last price. The filter makes a new array, so the sort
    // leaves own as it was.
    const newestFirst = own.filter((order) => dayOf(order) <= today).sort(byNewest);
    // A bargained draft adds only what is really due to the debt.
    found.push(...debtRisks(draft.due ?? draft.total, record, own, today, tells.limit));
    found.push(...lines.flatMap((item) => priceRisk(item, newestFirst)));
  }
  if (can("viewCost") && can("viewProfit") && !areProfitsMasked) {
    found.push(...lines.flatMap((item) => marginRisk(item, products)));
  }
  if (lines.length > 0) {
    found.push(
      ...duplicateRisk(
        draft,
        own.filter((order) => dayOf(order) === today),
      ),
    );
  }
  // The same item entered twice gives the same text, and only its first hint stays. Sorting comes
  // before the cut, so the slightest hints are lost first; within a level the order of the checks
  // is kept.
  return found
    .filter(({ text }, index) => found.findIndex((other) => other.text === text) === index)
    .sort((a, b) => LEVELS.indexOf(a.level) - LEVELS.indexOf(b.level))
    .slice(0, MOST_RISKS);
}
