/*
 * Checks which differences between an approved draft and the saved record are told. The first
 * table saves new records from a payload and compares the full wording, sequence included. The
 * second saves an update over a stored record and compares labels only. Both spread the same
 * fixtures, so a changed fixture shifts many expectations.
 */
import { expect, test } from "vitest";
import { newCustomer } from "../../core/customers";
import { findDepartures } from "./draftDepartures";

const line = { name: "画册", spec: "骑马钉", copies: 1, qtyPerCopy: 10, qty: 10, unit: "本", price: 20 };
const order = { customerName: "晨光", items: [{ name: "画册", spec: "骑马钉", qty: 10, price: 20 }], total: 200 };
/**
 * The longer customer name contains 晨光, so it counts as the same customer.
 */
const saved = { customerName: "晨光文化传播有限公司", items: [line], totalAmount: 200, deliveryAt: "2025-03-01 18:00" };
/**
 * 100 × 2 equals the 10 × 20 of the other line, so the total stays 200 and only the comparison of
 * lines can tell them apart.
 */
const otherLine = { ...line, name: "精装相册", spec: "锁线精装", qtyPerCopy: 100, qty: 100, price: 2 };
const customer = newCustomer();

// In the expense row the category goes untold: the draft names none and the blank expense holds
// only a payee, so the saved value stands as approved.
test.each([
  ["as the owner saw it", "order", order, saved, []],
  ["for another customer", "order", order, { ...saved, customerName: "周老板" }, ["客户单位 晨光 → 周老板"]],
  [
    "as other goods for the same sum",
    "order",
    order,
    { ...saved, items: [otherLine] },
    ["明细 1 画册 · 骑马钉 · 10 · 单价 20.00 → 精装相册 · 锁线精装 · 100 本 · 单价 2.00"],
  ],
  [
    "with a line more, the others moved",
    "order",
    order,
    { ...saved, items: [otherLine, line] },
    ["明细 1 （没有） → 精装相册 · 锁线精装 · 100 本 · 单价 2.00"],
  ],
  [
    "for less, for something else and to somebody whom the owner has not seen",
    "expense",
    { amount: 80, remark: "寄样" },
    { amount: 79.5, remark: "买烟", payee: "老王", category: "快递" },
    ["收款方 （空） → 老王", "金额 80.00 → 79.50", "备注 寄样 → 买烟"],
  ],
  [
    "with more credit and a rate that nobody approved",
    "customer",
    { name: "晨光", creditLimit: 100 },
    { ...customer, name: "晨光", creditLimit: 9000, discountRate: 50 },
    ["折扣率(%) 100 → 50", "信用额度 100.00 → 9000.00"],
  ],
])("an approved draft that is saved %s", (_case, type, payload, record, told) => {
  const departures = findDepartures({ id: "d", type, payload }, record);
  expect(departures.map(({ label, from, to }) => `${label} ${from} → ${to}`)).toEqual(told);
});

/**
 * The label differs from 备注 on purpose: the logged change is found through the field's audit
 * label, not this one.
 */
const update = { orderId: "o", changes: [{ field: "remark", label: "说明", before: "周五自取", after: "加急" }] };
const draft = { id: "d", type: "order", payload: order, update };
const before = { ...saved, remark: "周五自取" };
const change = { label: "备注", from: "周五自取", to: "加急" };

test.each([
  ["only that", before, {}, []],
  ["and the customer", before, { customerName: "周老板" }, ["客户单位"]],
  ["and the prices", before, { items: [otherLine] }, ["明细 1"]],
  ["not even that", before, { remark: "周五自取" }, ["备注"]],
  ["and what a colleague had written since", { ...saved, remark: "周六送货" }, {}, ["备注"]],
])("under an approved remark was saved %s", (_case, stored, typed, labels) => {
  // With 周六送货 stored, `from` no longer matches the draft's `before`, which alone makes the last
  // row report 备注.
  const changes = [{ ...change, from: stored.remark }];
  const departures = findDepartures(draft, { ...stored, remark: "加急", ...typed }, stored, changes);
  expect(departures.map(({ label }) => label)).toEqual(labels);
});
