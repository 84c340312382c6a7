import { SUM_RIGHTS, shownSums } from "../../../core/figureRights";
import { isOpeningDebt } from "../../../core/openingDebt";
import { isPending } from "../../../core/orderMath";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import type { CapKey } from "../../../core/vocabulary";
import { mayOpen, PAGE_CAPS } from "../../../parts/navigation";
import type { Asker, QueryData } from "../askOptions";
import { areProfitsCovered, howToUncover, ONLY_FOR_OWNERS } from "../coveredProfits";
import { namesNow } from "../namesNow";
import { refusalOf } from "../permissionRefusal";
import type { QueryResult, QuerySpec } from "../querySpec";
import { customerNamesOf, supplierNamesOf } from "../shopWords";
import { matchesCondition } from "./conditions";
import { QUERY_DEFAULT_LIMIT, QUERY_ENTITIES, type QueryField, queryField } from "./entities";
import { groupsOnDays, lostOf, movedOnDays, refundedOnDays, sourcesOfMoney } from "./movedOnDays";
import { namesSomebody, withKnownNames } from "./names";
import { runQuery } from "./runQuery";
import { fieldsOf, validateQuerySpec } from "./validateQuery";

// Every question about the shop's records comes through here, whoever made a query of it. Nothing else looks at what the
// one who asks may know.

type Refusal = { refusal: string };
export type CheckedQuery =
  | {
      result: QueryResult;
      spec: QuerySpec;
      /** What came in, or was paid, on the days asked for, where the cash flow has some of it under other days. */
      moved?: Money;
      /** The same for each group that was asked for. */
      movedGroups?: QueryResult["rows"];
      /** What makes up the money that came in: other pages tell what was paid for orders alone. */
      sources?: QueryResult["rows"];
      /** What was given back on those days, where the orders' own days tell another sum. */
      refunded?: Money;
      /** What a profit holds though the shop does not have it: 退款 123.50. Of commissions: 含已退款的 10.00. */
      lost?: string;
      note?: string;
      /** What the records hold beside their lines in the list. */
      details?: readonly string[];
      /** What was asked for, where there is none of it and others are shown instead: 未结清. */
      none?: string;
    }
  | Refusal;

const refuse = (cap: CapKey, what: string): Refusal => ({ refusal: refusalOf(cap, what) });

const ONLY_WAITING = "这里只有待审核的单据：审核过的，员工账号在「账目单据」里也看不到。";
const WIDER = "有的条件没能识别，已经略去。这是按标题里写的条件查出来的。";

const isOwner = ({ user }: Asker) => user?.role === "owner";

const isAboutOrders = ({ entity }: QuerySpec) => entity === "order" || entity === "item";

/** A part of an order's number is that of a whole day. */
const WHOLE_CODE = /\d{10}/;

/** Of how many numbers of orders the query is; 0 when it selects by something else. */
function codesIn({ group, conds }: QuerySpec): number {
  const { op, value } = conds.find(({ field }) => field === "code") ?? {};
  const codes = [value].flat();
  const isNamed = op === "eq" || op === "contains" || op === "in";
  return !group && isNamed && codes.every((code) => WHOLE_CODE.test(String(code))) ? codes.length : 0;
}

const isRanked = ({ group, sort, limit }: QuerySpec) => !group && sort !== undefined && limit < QUERY_DEFAULT_LIMIT;

/**
 * The latest ones, or those of a number: a list, and no total. What is open on the order of a number stands in 应收账款,
 * whether or not the list has it.
 */
const isOfSome = (spec: QuerySpec) => isRanked(spec) || (codesIn(spec) > 0 && !spec.sum.includes("unpaidAmount"));

/** What a single order comes to is a part of its record. */
const isOfOne = (spec: QuerySpec) => codesIn(spec) === 1 || (isRanked(spec) && spec.limit === 1);

/** What the query adds up; a group without a sum counts its records. */
const totalsOf = (spec: QuerySpec) =>
  isOfSome(spec) ? [] : [...spec.sum, ...(spec.group?.aggs ?? []).map(({ field }) => field)];

const RECEIPT: Readonly<Record<string, string>> = { source: "order", direction: "in" };

/** Whether a part of the cash flow has in it what customers paid. */
const holdsReceipts = (spec: QuerySpec) =>
  spec.entity === "ledger" &&
  spec.conds.every((cond) => {
    const value = RECEIPT[cond.field];
    return value === undefined || matchesCondition(queryField("ledger", cond.field), value, cond);
  });

/** Why the one who asks may not know what this field of several records comes to. */
function refuseTotal(field: string, spec: QuerySpec, { can }: Asker): Refusal | undefined {
  const sums = shownSums(can);
  if (holdsReceipts(spec)) return sums.received ? undefined : refuse(SUM_RIGHTS.received, "收款合计");
  if (!isAboutOrders(spec)) return undefined;
  if (field === "unpaidAmount") return sums.unpaid ? undefined : refuse(SUM_RIGHTS.unpaid, "未结金额");
  return sums.revenue ? undefined : refuse(SUM_RIGHTS.revenue, "营业额");
}

/** Why the one who asks may not know what the answers to such queries come to together. */
export const refuseTogether = (spec: QuerySpec, asker: Asker) =>
  spec.sum.map((field) => refuseTotal(field, spec, asker)).find(Boolean);

const OWN_FIELDS: readonly string[] = ["operatorName", "businessDate", "month", "performance"];

/** Whether staff ask for the commission on their own orders alone: that is theirs to know, whatever else is hidden. */
const isOwnCommission = (spec: QuerySpec, { user }: Asker) =>
  user?.role === "staff" &&
  spec.entity === "order" &&
  !spec.text &&
  totalsOf(spec).join() === "performance" &&
  fieldsOf(spec).every((key) => OWN_FIELDS.includes(key)) &&
  spec.conds.some(({ field, value }) => field === "operatorName" && value === user.name);

/** The same list without what it adds up to, where that is not for the one who asks. */
const withoutHiddenTotals = (spec: QuerySpec, asker: Asker): QuerySpec =>
  isOfOne(spec) || isOwnCommission(spec, asker)
    ? spec
    : { ...spec, sum: spec.sum.filter((field) => !refuseTotal(field, spec, asker)) };

/** Why the one who asks may not know it; nothing when they may. */
function findRefusal(spec: QuerySpec, asker: Asker): Refusal | undefined {
  if (isOwnCommission(spec, asker)) return undefined;
  const { route, label } = QUERY_ENTITIES[spec.entity];
  const pageCap = PAGE_CAPS[route];
  // The price list is open to everybody, as it is where orders are entered.
  if (pageCap && spec.entity !== "product" && !mayOpen(route, asker.can)) return refuse(pageCap, label);

  const fields = fieldsOf(spec).flatMap((key) => queryField(spec.entity, key) ?? []);
  const hidden = fields.find(({ needs }) => needs && !asker.can(needs));
  if (hidden?.needs) return refuse(hidden.needs, hidden.label);
  const isAboutProfit = fields.some(({ key }) => key === "profitAmount");
  if (isAboutProfit && areProfitsCovered(asker)) return { refusal: howToUncover(asker) ?? ONLY_FOR_OWNERS };

  const totals = totalsOf(spec);
  const open = totals.filter((field) => field === "unpaidAmount");
  return [...open, ...totals].map((field) => refuseTotal(field, spec, asker)).find(Boolean);
}

/** Whether an answer may follow at all. */
export const mayAskFor = (spec: QuerySpec, asker: Asker) => findRefusal(spec, asker) === undefined;

/** The pages list to staff what the owner has yet to approve. */
export const listedOrders = (asker: Asker, orders: readonly Order[]): readonly Order[] =>
  isOwner(asker) ? orders : orders.filter(isPending);

/** Totals are of all orders: they have rights of their own. */
const seesWaitingOnly = (asker: Asker, spec: QuerySpec) =>
  !isOwner(asker) && isAboutOrders(spec) && totalsOf(spec).length === 0;

/** What was sold: what a customer owed before the ledger began belongs to the debts alone. */
function isAboutSales(spec: QuerySpec): boolean {
  const totals = totalsOf(spec);
  return spec.entity === "item" || (totals.length > 0 && !fieldsOf(spec).includes("unpaidAmount"));
}

/** The records that the pages show to the one who asks. */
function visibleTo(asker: Asker, data: QueryData, spec: QuerySpec): QueryData {
  const { user } = asker;
  // Others may have the same name, and the orders an older one.
  const own = () =>
    data.orders.flatMap((order) => (order.operatorId === user?.id ? { ...order, operatorName: user.name } : []));
  const all = isOwnCommission(spec, asker) ? own() : data.orders;
  const orders = seesWaitingOnly(asker, spec) ? listedOrders(asker, all) : all;
  return {
    ...data,
    orders: isAboutOrders(spec) && isAboutSales(spec) ? orders.filter((order) => !isOpeningDebt(order)) : orders,
    ...(!mayOpen("products", asker.can) && { products: data.products.filter(({ active }) => active !== false) }),
  };
}

const OPEN_STATES: readonly unknown[] = ["unpaid", "partial"];

/** Whoever lists what is not paid wants to know what it comes to. */
const isAboutOpenOrders = ({ entity, conds }: QuerySpec) =>
  entity === "order" &&
  conds.some(({ field, value }) => field === "status" && [value].flat().every((state) => OPEN_STATES.includes(state)));

/** Runs a query for the one who asks; null when it is no valid one. */
export function runCheckedQuery(raw: unknown, records: QueryData, asker: Asker): CheckedQuery | null {
  const valid = validateQuerySpec(raw);
  if (!valid) return null;
  const refusal = findRefusal(valid.spec, asker);
  if (refusal) return refusal;

  const data = namesNow(records);
  const categories = () => [...new Set(data.products.map(({ category }) => category ?? ""))];
  const names = () =>
    ["purchase", "supply"].includes(valid.spec.entity) ? supplierNamesOf(data) : customerNamesOf(data);
  const named = namesSomebody(valid.spec) ? withKnownNames(valid.spec, names(), categories()) : valid.spec;
  // A title that speaks of a lost condition would be a wrong one.
  const spec = withoutHiddenTotals(valid.isWider ? { ...named, label: "" } : named, asker);
  const sums = shownSums(asker.can);
  const isList = totalsOf(spec).length === 0;
  const isTotal = isOwner(asker) || isList || codesIn(spec) === 0;
  const visible = visibleTo(asker, data, spec);
  const result = runQuery(spec, visible, {
    mayRead: ({ needs }: QueryField) => !needs || isOwnCommission(spec, asker) || asker.can(needs),
    // The pages list no approved order to staff, whose totals they may know.
    listsRecords: isOwner(asker) || isList || !isAboutOrders(spec),
    hasPage: mayOpen(QUERY_ENTITIES[spec.entity].route, asker.can),
    orderTotals: [
      ...(sums.unpaid && isTotal && isAboutOpenOrders(spec) ? ["unpaidAmount"] : []),
      ...(sums.revenue && isTotal ? ["totalAmount"] : []),
      ...(sums.received && isTotal ? ["netReceivedAmount"] : []),
    ],
  });
  const note = [valid.isWider && WIDER, seesWaitingOnly(asker, spec) && ONLY_WAITING].filter(Boolean).join("");
  const moved = movedOnDays(spec, result.asked, data);
  const movedGroups = groupsOnDays(spec, result, data);
  const refunded = refundedOnDays(spec, result.asked, data);
  const sources = sourcesOfMoney(spec, data);
  const lost = lostOf(spec, visible);
  return {
    ...{ result, spec },
    ...(moved !== undefined && { moved }),
    ...(movedGroups && { movedGroups }),
    ...(sources && { sources }),
    ...(refunded !== undefined && { refunded }),
    ...(lost && { lost }),
    ...(note && { note }),
  };
}
