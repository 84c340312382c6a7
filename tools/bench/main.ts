// Times the ledger's list operations, each beside a plain loop over the same records, so that the figure
// says the same on a slow computer and on a quick one.
import "./localEdition";
import { accountBalances, orderLedgerEntries } from "../../app/renderer/core/cashFlow";
import { matchCustomer } from "../../app/renderer/core/names/searchText";
import { soundRecords } from "../../app/renderer/core/soundRecord";
import { agingByCustomer, dailyTrend, summarizeOrders, totalsByCategory } from "../../app/renderer/core/statistics";
import {
  choicesOf,
  findOrders,
  ordersBetween,
  ordersOf,
  type SortKey,
  STATUS_TABS,
  sortOrders,
  totalsOf,
} from "../../app/renderer/pages/orders/list/orderFilters";
import { countByTab } from "../../app/renderer/ui/countedTabs";
import { makeLedger } from "./ledger";
import { medianOf, report } from "./measure";

const { orders, customers, accounts } = makeLedger();
const entries = orders.flatMap(orderLedgerEntries);

// A copy each time: of the same list the result is remembered.
const latest = [...orders].reverse();
const unfiltered = { operator: "all", customer: "all", payMethod: "all" };
const sortedBy = (sortKey: SortKey) => () => sortOrders([...latest], sortKey, "asc", "business");

const plainLoop = await medianOf(() => {
  let total = 0;
  for (const order of orders) for (const item of order.items) total += item.amount;
  return total;
});

console.log(`${orders.length} orders, ${customers.length} customers; a plain loop over all order lines is 1 ×\n`);
report("plain loop", plainLoop, plainLoop);
for (const [name, run] of [
  ["period sums", () => summarizeOrders(orders, "2025-01-01", "2026-12-31")],
  ["receivables aging", () => agingByCustomer(orders, customers, "2026-12-31")],
  ["30-day trend", () => dailyTrend(orders, 30)],
  ["totals by category", () => totalsByCategory(orders)],
  ["ledger entries", () => orders.flatMap(orderLedgerEntries)],
  ["looking at every field of every order", () => soundRecords("orders", orders)],
  ["customer search by initials", () => customers.filter((customer) => matchCustomer("bjtw", customer))],
  ["order list: period", () => ordersBetween(orders, "2025-06-01", "2026-06-30", "business")],
  ["order list: what can be filtered by", () => choicesOf(orders, customers)],
  ["order list: sorted by date", sortedBy("date")],
  ["order list: sorted by number", sortedBy("code")],
  ["order list: one customer", () => ordersOf(orders, { ...unfiltered, customer: "nobody" }, true, customers)],
  ["order list: counts of the tabs", () => countByTab(orders, STATUS_TABS)],
  ["order list: search", () => findOrders(orders, "unpaid", "gd2512", customers)],
  ["order list: sums", () => totalsOf([...orders])],
  ["account balances", () => accountBalances(accounts, entries)],
] as const) {
  report(name, await medianOf(run), plainLoop);
}

console.log();
await import("./backup");
console.log();
await import("./appState");
