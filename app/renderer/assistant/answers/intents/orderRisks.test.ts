/*
 * Holds the warnings on an order draft to exact words, levels and order, and the remark on a
 * haggled price to exact sums. Drafts, orders and customers are built small by the helpers, and
 * risksOf turns each risk into its level and text in one string. The day is fixed, so overdue days
 * and today's orders don't depend on the clock.
 */
import { expect, test } from "vitest";
import { customer } from "../../../core/records/samples/customer";
import { order, orderItem } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import type { CapKey } from "../../../core/vocabulary";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import { orderDraftRisks, tellHaggled } from "./orderRisks";

const TODAY = "2026-03-10";

/**
 * Only the fields that the tests need, hence the cast. The name serves as productId too, so costs
 * can be given under the same key.
 */
const draftOf = (customerName: string, total: number, prices: Record<string, number> = {}) =>
  ({
    customerName,
    projectName: "",
    total,
    items: Object.entries(prices).map(([name, price]) => ({ productId: name, name, price })),
  }) as unknown as OrderDraft;

/**
 * With an empty customerId the order belongs to 晨光 by name alone, unless fields say otherwise.
 */
const orderOf = (businessDate: string, unpaidAmount: number, fields: Parameters<typeof order>[0] = {}) =>
  order({ businessDate, unpaidAmount, customerId: "", customerName: "晨光", ...fields });

/**
 * The nameless customer is there as a trap: a draft or order without a name must not be joined to
 * it.
 */
const CUSTOMERS = [
  customer({ id: "blank", name: "" }),
  customer({ id: "dawn", name: "晨光", creditLimit: 10_000, creditDays: 30 }),
  customer({ id: "star", name: "启明小学", creditDays: 0 }),
];

const risksOf = (
  draft: OrderDraft,
  orders: ReturnType<typeof order>[],
  { costs = {}, caps, masked = false }: { costs?: Record<string, number>; caps?: CapKey[]; masked?: boolean } = {},
) => {
  const products = Object.entries(costs).map(([id, cost]) => product({ id, cost }));
  // Without caps everything is allowed; an empty list allows nothing.
  const asker = { can: (cap: CapKey) => caps?.includes(cap) ?? true, areProfitsMasked: masked };
  const found = orderDraftRisks(draft, { customers: CUSTOMERS, orders, products }, asker, TODAY);
  return found.map(({ level, text }) => `${level} ${text}`);
};

test("warns of debts beyond the limit and of overdue ones", () => {
  const owes = [orderOf("2026-03-01", 9000)];
  // 9,000 and 1,000.01 pass the limit of 10,000 by a cent, while 1,000 just reaches it and is only
  // info. With a due of 1,000 the total of 1,100 does not count.
  expect(risksOf(draftOf("晨光", 1000.01), owes)).toEqual([
    "danger 该客户已欠 9,000.00，本单 1,000.01，将超过信用额度 10,000.00。",
  ]);
  expect(risksOf(draftOf("晨光", 1000), owes)).toEqual(["info 该客户当前欠 9,000.00 / 信用额度 10,000.00。"]);
  expect(risksOf({ ...draftOf("晨光", 1100), due: 1000 }, owes)).toEqual([
    "info 该客户当前欠 9,000.00 / 信用额度 10,000.00。",
  ]);
  // From 24 January to 10 March are 45 days, beyond the 30 allowed, so 10 is overdue. The 5 of 1
  // March is 9 days old and counts only in the 15 owed.
  const old = [orderOf("2026-01-24 09:00", 10), orderOf("2026-03-01", 5)];
  expect(risksOf(draftOf("晨光", 1), old)).toEqual([
    "warn 其中 10.00 已逾期（账期 30 天，最早一笔 45 天）。",
    "info 该客户当前欠 15.00 / 信用额度 10,000.00。",
  ]);
  // The order still bears the name 晨光, but its customerId decides. With 0 credit days even a debt
  // of 68 days is not called overdue.
  expect(risksOf(draftOf("启明小学", 1), [orderOf("2026-01-01", 5, { customerId: "star" })])).toEqual([
    "info 该客户当前还有未结 5.00。",
  ]);
});

test("tells what is left of a price for the whole that was haggled down", () => {
  const draft = draftOf("", 3300, { leaflet: 0.5, folder: 0.8 });
  // 5000 × 0.5 and 1000 × 0.8 make the 3,300 at full price; the costs are 1,000 and 350. At 2,800
  // that leaves 1,450, and at 1,300 it is 50 short.
  const items = draft.items.map((item, place) => ({ ...item, qty: [5000, 1000][place] ?? 0 }));
  const products = [product({ id: "leaflet", cost: 0.2 }), product({ id: "folder", cost: 0.35 })];
  const haggled = (due: number, caps?: CapKey[]) =>
    tellHaggled(
      { ...draft, items, due, priceOverride: { target: "total", value: due } },
      { products },
      {
        ...{ user: null, canWrite: true, areProfitsMasked: false, can: (cap) => caps?.includes(cap) ?? true },
      },
    );
  expect(haggled(2800)).toBe("比单价少收 500.00 元（15%），成本 1350.00 元，还赚 1450.00 元。");
  expect(haggled(1300)).toBe("比单价少收 2000.00 元（61%），成本 1350.00 元，会亏 50.00 元。");
  expect(haggled(2800, ["viewCost"])).toBe("比单价少收 500.00 元（15%）。");
  expect(haggled(3300)).toBe("");
});

test("tells the limit only to those who see it on the customer's card", () => {
  // Without the right to see the limit, passing it is still a danger, but its figure is left out.
  const owes = [orderOf("2026-03-01", 9000)];
  const told = (total: number) => risksOf(draftOf("晨光", total), owes, { caps: ["viewReceivables"] });
  expect([...told(2000), ...told(1)]).toEqual([
    "danger 该客户已欠 9,000.00，本单 2,000.00，将超过信用额度。",
    "info 该客户当前还有未结 9,000.00。",
  ]);
});

test("adds nobody's debts to a customer", () => {
  const nameless = [
    orderOf("2026-03-01", 500, { customerName: "" }),
    orderOf("2026-03-01", 500, { customerName: "散客" }),
  ];
  expect(risksOf(draftOf("晨光", 1), nameless)).toEqual([]);
  expect(risksOf(draftOf("散客", 1), nameless)).toEqual([]);
  expect(risksOf(draftOf("", 1), nameless)).toEqual([]);
  // 小禾花店 is a real name without a record and is told so; an empty name and 散客 are not.
  expect(risksOf(draftOf("小禾花店", 1), nameless)).toEqual([expect.stringContaining("客户「小禾花店」还没建档")]);
});

// Both bounds count as reached: 10% lower warns and 9% does not, 25% higher is told and 24% is
// not. 0.5 against 0.45 comes out a hair below 10% in floating point and must warn all the same.
test.each([
  [100, 90, "warn 「展板」单价 90.00，比上次成交价 100.00 低 10%。"],
  [0.5, 0.45, "warn 「展板」单价 0.45，比上次成交价 0.50 低 10%。"],
  [100, 91, undefined],
  [100, 125, "info 「展板」单价比上次成交价 100.00 高 25%。"],
  [100, 124, undefined],
])("compares the last price %s with %s", (last, price, text) => {
  const lineOf = (price: number) => ({ items: [orderItem({ name: "展板", price })] });
  // The order of 10:00 holds the last price. The earlier ones at 1 must lose to it, even on the
  // same day, and the later one at 0 is no price to compare with.
  const orders = [
    orderOf("2026-01-01", 0, lineOf(1)),
    orderOf(`${TODAY} 09:00`, 0, lineOf(1)),
    orderOf(`${TODAY} 10:00`, 0, lineOf(last)),
    orderOf(`${TODAY} 11:00`, 0, lineOf(0)),
  ];
  expect(risksOf(draftOf("晨光", 1, { 展板: price }), orders)).toEqual(text ? [text] : []);
  expect(risksOf(draftOf("晨光", 1, { 展板: price }), orders, { caps: [] })).toEqual([]);
});

// A margin of exactly 10% is not low, also for 0.3 and 0.27, where floating point falls just short
// of it. viewProfit alone does not show these warnings, nor does a masked profit.
test.each([
  [8, 9, "danger 「展板」单价 8.00 低于成本 9.00，这一项会亏钱。"],
  [10, 9.5, "warn 「展板」毛利率约 5%，偏低。"],
  [10, 9, undefined],
  [0.3, 0.27, undefined],
])("compares the price %s with the cost %s", (price, cost, text) => {
  const draft = draftOf("晨光", 1, { 展板: price });
  expect(risksOf(draft, [], { costs: { 展板: cost } })).toEqual(text ? [text] : []);
  expect(risksOf(draft, [], { costs: { 展板: cost }, caps: ["viewProfit"] })).toEqual([]);
  expect(risksOf(draft, [], { costs: { 展板: cost }, masked: true })).toEqual([]);
});

test("notices an order that was entered today already, and keeps the gravest six", () => {
  const today = orderOf(`${TODAY} 09:00`, 0, { code: "D7", totalAmount: 50.02, items: [orderItem({ name: "展板" })] });
  const same = "warn 今天已有相似单据 D7（50.02），确认不是重复开单。";
  // A total 0.02 away still counts as the same order, 0.03 does not; and a like total with another
  // item is no repeat.
  expect(risksOf(draftOf("晨光", 50, { 展板: 1 }), [today])).toEqual([same]);
  expect(risksOf(draftOf("晨光", 49.99, { 展板: 1 }), [today])).toEqual([]);
  expect(risksOf(draftOf("晨光", 50, { 横幅: 1 }), [today])).toEqual([]);

  const names = ["展板", "b", "c", "d", "e", "f", "g"];
  const costs = Object.fromEntries(names.map((name) => [name, 2]));
  // Seven items priced at 1 with a cost of 2 give seven dangers besides the warning of a repeat.
  // Six are kept, so the milder warning must be among those dropped.
  const draft = draftOf("晨光", 50, Object.fromEntries(names.map((name) => [name, 1])));
  const levels = risksOf(draft, [today], { costs }).map((text) => text.split(" ")[0]);
  expect(levels).toEqual(Array(6).fill("danger"));
});
