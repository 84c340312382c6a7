/*
 * Sends raw query specs through validation and the checked run over one sample ledger, and
 * compares totals, sums, titles, refusals and the filters handed to the pages. Tests that need
 * other records or rights spread DATA or owner into a copy, so the shared ones stay as they are.
 * The expected numbers are counted from that ledger, and a record added there can change many of
 * them. One test goes on into the filters of the order list, another reads the prompt that
 * describes the fields.
 */
import { expect, test } from "vitest";
import { boundsOf } from "../../../core/periods";
import { purchase, supplier } from "../../../core/records/samples/purchasing";
import { quote } from "../../../core/records/samples/quote";
import { user } from "../../../core/records/samples/user";
import type { CapKey } from "../../../core/vocabulary";
import { findOrders, firstFilters, ordersBetween, ordersOf, takeHanded } from "../../../pages/orders/list/orderFilters";
import type { QuerySpec } from "../querySpec";
import { runCheckedQuery } from "./checkedQuery";
import { buildQuerySchemaPrompt } from "./querySchema";
import { DATA } from "./sampleLedger";
import { validateQuerySpec } from "./validateQuery";

/**
 * Holds every right. Tests about rights replace can, the role or both.
 */
const owner = { user: user({ role: "owner" }), can: () => true, canWrite: true, areProfitsMasked: false };

/**
 * For queries that must be answered: no answer and a refusal both throw, so callers can read the
 * result at once. Tests that expect a refusal call runCheckedQuery themselves.
 */
function run(spec: unknown) {
  const answer = runCheckedQuery(spec, DATA, owner);
  if (!answer || "refusal" in answer) throw new Error("no answer");
  return answer;
}

/**
 * The order of the aggregates matters: in the rows the customer is g0, the open sum a0 and the
 * count a1. What a test adds comes last and may replace the group, too.
 */
const totalBy = (more: object) => ({
  entity: "order",
  group: { by: ["customerName"], aggs: [{ field: "unpaidAmount", op: "sum" }, { op: "count" }] },
  ...more,
});

// A row lists only the fields it is about, and null stands for a query that is refused as a whole.
// Broken parts are dropped or replaced: a limit of 250 is cut to 200, while "20", being text,
// gives way to 30.
test.each<[what: string, raw: unknown, kept: Partial<QuerySpec> | null]>([
  ["no object", "order", null],
  ["an inherited name as the kind of records", { entity: "constructor", sum: ["amount"] }, null],
  ["only an order of records", { entity: "order", sort: { field: "code" }, limit: 5 }, null],
  ["a limit out of bounds", { entity: "order", sum: ["totalAmount"], limit: 250 }, { limit: 200 }],
  ["a limit that is no number", { entity: "order", sum: ["totalAmount"], limit: "20" }, { limit: 30 }],
  ["a sum of texts", { entity: "order", text: "海报", sum: ["code", "totalAmount", 3] }, { sum: ["totalAmount"] }],
  [
    "conditions that compare nothing",
    {
      entity: "order",
      conds: [
        { field: "totalAmount", op: "between", value: [100, "200"] },
        { field: "toString", op: "eq", value: 1 },
        { field: "code", op: "contains", value: " " },
        { field: "code", op: "in", value: [{}] },
        { field: "remark", op: "eq", value: "" },
        { field: "status", op: "in", value: ["unpaid", null, "partial"] },
      ],
    },
    {
      conds: [
        { field: "remark", op: "eq", value: "" },
        { field: "status", op: "in", value: ["unpaid", "partial"] },
      ],
    },
  ],
  [
    "a limit for what is not added up",
    totalBy({ having: [{ field: "totalAmount", op: "gte", value: 5 }], sort: { field: "unpaidAmount" } }),
    { having: undefined, sort: { field: "unpaidAmount", dir: "desc" } },
  ],
])("a query with %s is put right or refused", (_, raw, kept) => {
  const valid = validateQuerySpec(raw);
  // toMatchObject wants an expected key to be present even when its value is undefined, so having
  // is put there for specs that lack it.
  if (kept) expect({ having: undefined, ...valid?.spec }).toMatchObject(kept);
  else expect(valid).toBeNull();
});

test("a quote without a day for its follow-up is not due", () => {
  // As text, an empty day sorts before 2025-03-10 and would pass a plain "lte". Only the quote of
  // 2025-03-08 may be counted.
  const quotes = ["", "2025-03-08", "2025-03-20"].map((nextFollowUpAt, id) => quote({ id: `${id}`, nextFollowUpAt }));
  const due = { field: "nextFollowUpAt", op: "lte", value: "2025-03-10" } as const;
  const answer = runCheckedQuery({ entity: "quote", conds: [due] }, { ...DATA, quotes }, owner);
  expect(answer).toMatchObject({ result: { total: 1 } });
});

test("a title never speaks of a condition that was lost", () => {
  const conds = [
    { field: "payedBy", op: "eq", value: "微信" },
    { field: "direction", op: "eq", value: "in" },
  ];
  // payedBy is dropped, so the given label would promise 微信 for a sum over all methods. The title
  // is built from the condition that is left, and the note tells of the omission.
  const { result, note } = run({ entity: "ledger", conds, sum: ["amount"], label: "本月微信收款" });
  expect(result.describe).toBe("资金流水 · 方向＝收入");
  expect(note).toContain("略去");
});

// Values may be the key of a state or its label, even mixed in one list: 未结清 alone finds 7, and
// partial adds one more. Bounds in the wrong order are not swapped and find nothing, while "1000"
// is compared as a number.
test.each<[QuerySpec["conds"][number], number]>([
  [{ field: "status", op: "eq", value: "未结清" }, 7],
  [{ field: "status", op: "in", value: ["未结清", "partial"] }, 8],
  [{ field: "status", op: "in", value: ["pending"] }, 2],
  [{ field: "invoiceStatus", op: "contains", value: "已开" }, 0],
  [{ field: "customerId", op: "empty" }, 2],
  [{ field: "totalAmount", op: "between", value: [1000, 500] }, 0],
  [{ field: "totalAmount", op: "gte", value: "1000" }, 4],
  [{ field: "businessDate", op: "gte", value: "2025-03-05" }, 3],
  [{ field: "customerName", op: "contains", value: "华兴" }, 1],
  [{ field: "customerName", op: "contains", value: "华兴科技" }, 1],
  [{ field: "customerName", op: "contains", value: "奥体" }, 2],
])("the condition %j finds %i orders", (cond, count) => {
  expect(run({ entity: "order", conds: [cond] }).result.total).toBe(count);
});

test("a name is looked for as the name of one customer, and the title tells whose", () => {
  const searched = run({ entity: "order", text: "华兴", label: "账目单据 · 华兴" });
  expect([searched.result.total, searched.result.describe]).toEqual([1, "账目单据 · 华兴"]);
  // One character is wrong here. The customer is found all the same, and the title gives the name
  // that was searched in place of the label with the mistyped one.
  const mistyped = { field: "customerName", op: "contains", value: "兰天设计院" };
  const { result } = run({ entity: "order", conds: [mistyped], label: "兰天设计院的单据" });
  expect([result.total, result.describe]).toEqual([1, "账目单据 · 客户单位含「蓝天设计院」"]);
});

test("a supplier whose name others contain, too, is meant alone", () => {
  const purchases = ["华东", "华东纸业"].map((supplierName, id) =>
    purchase({ id: `${id}`, supplierName, totalAmount: 5 }),
  );
  const suppliers = purchases.map(({ supplierName: name, id }) => supplier({ id, name }));
  // Both names contain 华东, and each purchase is worth 5. A sum of 10.00 would mean that 华东纸业 was
  // counted as well.
  const query = { entity: "purchase", text: "华东", sum: ["totalAmount"] };
  const answer = runCheckedQuery(query, { ...DATA, purchases, suppliers }, owner);
  expect(answer).toMatchObject({ result: { total: 1, sums: [{ value: "5.00" }] } });
});

test("limits for a total are tested on the group", () => {
  // The condition names a single order's field, yet it is held against each customer's sum. Two
  // groups reach 3950, and the limit shows one of them, but the sums cover both: 5000 of 广告之家 and
  // 3950 of the other make 8950.
  const { result } = run(totalBy({ conds: [{ field: "unpaidAmount", op: "gte", value: 3950 }], limit: 1 }));
  expect(result).toMatchObject({ total: 2, shown: 1, truncated: true, handoff: {} });
  expect(result.sums.map(({ label, value }) => `${label} ${value}`)).toEqual([
    "未结合计（命中分组） 8950.00",
    "命中笔数 5",
  ]);
});

test("groups can be told by how many records they have", () => {
  // The returned spec is fed in again and must give the same rows, so it has to stay valid input
  // after it was put right.
  const { spec } = run(totalBy({ sort: { field: "count" }, limit: 1 }));
  // A follow-up asks the same query again.
  expect(run(spec).result.rows).toEqual([{ g0: "广告之家", a0: "5000.00", a1: "3" }]);
});

test("a word of the trade is not taken for the one customer who has it in the name", () => {
  const customers = [...DATA.customers, { ...DATA.customers[0]!, id: "x", name: "彩虹喷绘" }];
  // Unlike 华兴, the word stays a free text in the spec although just this one added customer is
  // meant to carry it.
  const answer = runCheckedQuery({ entity: "order", text: "喷绘" }, { ...DATA, customers }, owner);
  expect(answer).toMatchObject({ spec: { text: "喷绘" }, result: { total: 1 } });
});

/**
 * Both open states together, which is what the order page lists as unpaid. As a constant its field
 * and operator keep their literal types, which QuerySpec needs.
 */
const unpaid = { field: "status", op: "in", value: ["unpaid", "partial"] } as const;

// Filters are handed over only if the page would list the very records that were counted. The
// state unpaid alone finds 7 orders, but the page would show 8 with the one paid in part, so it
// gets null.
test.each<[QuerySpec["entity"], QuerySpec["conds"], object | null]>([
  [
    "order",
    [
      { field: "status", op: "eq", value: "已结清" },
      { field: "businessDate", op: "between", value: ["2025-03-01", "2025-03-31"] },
      { field: "operatorName", op: "eq", value: "小王" },
    ],
    { status: "paid", from: "2025-03-01", to: "2025-03-31", operator: "小王" },
  ],
  ["order", [{ field: "customerName", op: "contains", value: "华兴" }], { customer: "华兴" }],
  ["purchase", [{ field: "unpaidAmount", op: "gte", value: 0.01 }], { status: "unpaid" }],
  ["expense", [{ field: "category", op: "eq", value: "房租" }], { category: "房租" }],
  ["ledger", [{ field: "accountName", op: "eq", value: "对公账户" }], { search: "对公账户" }],
  // No page filters by these.
  ["order", [unpaid, { field: "totalAmount", op: "gte", value: 1000 }], null],
  ["expense", [{ field: "amount", op: "between", value: [50, 4000] }], null],
  ["customer", [{ field: "level", op: "eq", value: "vip" }], null],
  // Among the unpaid the page lists those that are paid in part.
  ["order", [{ field: "status", op: "eq", value: "unpaid" }], null],
  // One of the customer's orders carries an older name.
  ["order", [{ field: "customerName", op: "contains", value: "奥体中心" }], { customer: "奥体中心" }],
  ["item", [{ field: "businessDate", op: "gte", value: "2025-03-01" }], null],
])("the page of %s is handed filters that list what was counted, or none", (entity, conds, filters) => {
  // Every handoff carries the mark only, added here once; the && lets an expected null through
  // unchanged.
  expect(run({ entity, conds }).result.handoff).toEqual(filters && { only: true, ...filters });
});

// Follows a handoff through the page's own filter functions, so a change on either side that makes
// count and list differ shows up here. The conditions must be ones the page can filter by, as a
// null handoff has nothing to take over.
test("the order list shows what an answer counted", () => {
  const march = { field: "businessDate", op: "gte", value: "2025-03-01" } as const;
  for (const conds of [[unpaid], [march], [unpaid, march], [{ field: "customerName", op: "eq", value: "广告之家" }]]) {
    const { handoff, total } = run({ entity: "order", conds }).result;
    const filters = takeHanded(firstFilters("2025-03-12", "business"), handoff!, DATA.orders, []);
    const { from, to } = boundsOf(filters, "2025-03-12");
    const listed = ordersOf(ordersBetween(DATA.orders, from, to, filters.basis), filters, true, DATA.customers);
    expect(findOrders(listed, filters.status, filters.search, DATA.customers)).toHaveLength(total);
  }
});

test("a list of what is not paid adds up what is open, for whoever may know it", () => {
  // No sum is asked for; the conditions on the state alone bring it about.
  const spec = { entity: "order", conds: [{ field: "status", op: "in", value: ["unpaid", "partial"] }] };
  expect(run(spec).result.sums[0]?.label).toBe("未结合计");
  const clerk = { ...owner, can: (cap: CapKey) => cap !== "viewReceivables" };
  // The whole answer is searched as text, so the label may not turn up in a title, a note or a row
  // either.
  expect(JSON.stringify(runCheckedQuery(spec, DATA, clerk))).not.toContain("未结合计");
});

test("staff who see only orders in waiting learn what all add up to, and read no other order", () => {
  // can still grants everything, so the difference comes from the role alone. With a sum the rows
  // hold totals in place of orders and nothing is handed over; without one the page gets its
  // filters.
  const asker = { ...owner, user: user({ role: "staff" }) };
  const spec = { entity: "order", conds: [{ field: "businessDate", op: "gte", value: "2025-03-01" }] };
  const handoffOf = (more: object) => runCheckedQuery({ ...spec, ...more }, DATA, asker);
  const rows = [
    { label: "应收合计（下单金额）", value: "2525.50" },
    { label: "已收合计（净，实际收款）", value: "995.50" },
  ];
  expect(handoffOf({ sum: ["totalAmount"] })).toMatchObject({ result: { total: 4, rows, handoff: null } });
  expect(handoffOf({})).toMatchObject({ result: { handoff: { from: "2025-03-01" } } });
});

/**
 * Spread into most cases below; a sort or sum written after it takes its place.
 */
const greatest = { sort: { field: "totalAmount", dir: "desc" }, sum: ["totalAmount"] };

// An empty list means that the query is answered without its sum, and null that it is not answered
// with a result at all. With a limit of 1 the sum is that of a single order, 35.50, and may be
// told. Two codes named one by one are answered, an open range of codes is not.
test.each<[spec: object, sums: string[] | null]>([
  [{ entity: "order", text: "散客", ...greatest, limit: 20 }, []],
  [{ entity: "item", text: "海报", sort: { field: "amount" }, sum: ["amount"], limit: 20 }, []],
  [{ entity: "ledger", text: "收款", ...greatest, sort: { field: "amount" }, sum: ["amount"], limit: 5 }, []],
  [{ entity: "order", text: "散客", ...greatest, limit: 1 }, ["35.50"]],
  [{ entity: "order", conds: [{ field: "code", op: "in", value: ["GD2503120001", "GD2503120002"] }], ...greatest }, []],
  [{ entity: "order", conds: [{ field: "code", op: "gte", value: "GD2503120001" }], sum: ["totalAmount"] }, null],
  [{ entity: "order", text: "散客", ...greatest, limit: 30 }, null],
])("whoever may not see the turnover is told no sum of several orders: %j", (spec, sums) => {
  const can = (cap: CapKey) => cap !== "viewRevenue";
  const answer = runCheckedQuery(spec, DATA, { ...owner, user: user({ role: "staff" }), can });
  // A refusal and no answer both become null here, so these cases do not tell them apart.
  const told = answer && "result" in answer ? answer.result.sums.map(({ value }) => value) : null;
  expect(told).toEqual(sums);
});

test("whatever the question was called, invoices are told only to those who may see them", () => {
  const can = (cap: CapKey) => cap !== "viewInvoices";
  // The query carries no label, so the refusal has to come from the field in the condition.
  const conds = [{ field: "invoiceStatus", op: "eq", value: "已开票" }];
  const answer = runCheckedQuery({ entity: "order", conds }, DATA, { ...owner, user: user({ role: "staff" }), can });
  expect(answer).toEqual({ refusal: expect.stringContaining("开票台账") });
});

test("tells the service each kind of records with its fields and their values", () => {
  const lines = buildQuerySchemaPrompt().split("\n");
  expect(lines[0]).toBe("账目单据 [entity=order] 默认展示: businessDate,code,customerName,totalAmount,unpaidAmount");
  expect(lines[1]).toContain(" status(状态{unpaid=未结清|partial=部分结清|paid=已结清}) ");
  // One such line belongs to each kind of records, so a new kind changes this number.
  expect(lines.filter((line) => line.startsWith("  字段: "))).toHaveLength(10);
});
