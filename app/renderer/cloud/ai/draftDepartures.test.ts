import { expect, test } from "vitest";
import { describeDepartures } from "./draftDepartures";

const order = { customerName: "晨光", items: [{ name: "名片", price: 25 }], total: 50 };
const saved = { customerName: "晨光文化传播有限公司", items: [{}], totalAmount: 50, deliveryAt: "2025-03-01 18:00" };

test.each([
  ["as the owner saw it", "order", order, saved, ""],
  ["for another customer", "order", order, { ...saved, customerName: "周老板" }, "客户 晨光 → 周老板"],
  ["with a line more", "order", order, { ...saved, items: [{}, {}] }, "明细 1 项 → 2 项"],
  ["for less", "expense", { amount: 80, remark: "" }, { amount: 79.5, remark: "急" }, "金额 80.00 → 79.50"],
  // Whoever reads the log may not see the limit.
  ["with more credit", "customer", { name: "晨光", creditLimit: 100 }, { name: "晨光", creditLimit: 9000 }, "信用额度"],
])("a draft that is saved %s is told so", (_case, type, payload, record, told) => {
  expect(describeDepartures({ id: "d", type, payload }, record)).toBe(told && `与店主批准的草稿不同：${told}`);
});

test("of a changed order only what the draft changes is looked at", () => {
  const update = { orderId: "o", changes: [{ field: "totalAmount", label: "应收", before: 10, after: 20 }] };
  const draft = { id: "d", type: "order", payload: order, update };
  expect(describeDepartures(draft, { totalAmount: 20, customerName: "周老板" })).toBe("");
});

test.each([
  ["周五自取", ""],
  ["周六送货", "与店主批准的草稿不同：备注换掉了后来写的「周六送货」"],
])("what stood there when the draft was made may be replaced, %s", (from, told) => {
  const update = { orderId: "o", changes: [{ field: "remark", label: "说明", before: "周五自取", after: "加急" }] };
  const changes = [{ label: "备注", from, to: "加急" }];
  expect(describeDepartures({ id: "d", type: "order", payload: {}, update }, { remark: "加急" }, changes)).toBe(told);
});
