import { expect, test } from "vitest";
import type { OrderItem } from "./records/order";
import { order, orderItem } from "./records/samples/order";
import { describeLineChanges } from "./typedChanges";

const banner = orderItem({ name: "写真", unit: "平米", qtyExpr: "0.6*0.9", qty: 0.54, price: 30 });
const larger = { ...banner, qtyExpr: "1.2*0.9", qty: 1.08 };
const stand = orderItem({ name: "展架", unit: "个", qty: 2, price: 60 });

test.each<[string, OrderItem[], OrderItem[]]>([
  ["写真 0.54 平米 × 30.00 → 写真 1.08 平米 × 30.00", [stand, banner], [stand, larger]],
  ["加上 展架 2.00 个 × 60.00", [banner], [banner, stand]],
  ["删去 展架 2.00 个 × 60.00", [banner, stand], [banner]],
  ["", [banner, stand], [stand, { ...banner, remark: "加急" }]],
])("the log tells of changed lines: %s", (text, before, after) => {
  expect(describeLineChanges(order({ items: before }), order({ items: after }))).toBe(text);
});
