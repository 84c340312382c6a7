import { expect, test } from "vitest";
import { customersFor, recentVisitors } from "./latestVisitors";
import { customer } from "./records/samples/customer";
import { order } from "./records/samples/order";

test("the names that only orders know are those of the latest visitors, however many came before", () => {
  const visit = (day: number, customerName: string, customerPhone = "") =>
    order({ customerName, customerPhone, createdAt: `2025-${String(day).padStart(4, "0")}` });
  const visits = Array.from({ length: 250 }, (_, day) => visit(day, `第 ${day} 位`));
  const regular = [visit(250, "晨光广告", "333"), visit(251, "晨光广告", "334"), visit(252, "晨光广告")];
  const recent = recentVisitors([...visits, ...regular].reverse(), []);
  expect([...recent].slice(0, 2)).toEqual([
    ["晨光广告", { names: ["晨光广告"], phone: "334" }],
    ["第 249 位", { names: ["第 249 位"], phone: "" }],
  ]);
  expect(recent.has("第 0 位")).toBe(false);
});

test("whose name begins with the typed initials is offered before the latest visitor who has them somewhere", () => {
  const customers = ["李记餐馆", "江城市政"].map((name) => customer({ id: name, name }));
  expect(customersFor("jc", customers, [order({ customerName: "李记餐馆" })])[0]?.name).toBe("江城市政");
});
