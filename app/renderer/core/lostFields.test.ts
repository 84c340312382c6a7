import { expect, test } from "vitest";
import { countLostFields, listRenamed } from "./lostFields";
import { customer } from "./records/samples/customer";

test("names what a list takes from the shop's customers, and nothing that it changes or brings", () => {
  const stored = [
    customer({ id: "school", phone: "138", discountRate: 90, address: "滨江路" }),
    customer({ id: "office", phone: "139", discountRate: 85, taxNo: "" }),
  ];
  const changed = [
    { ...stored[0]!, phone: "", discountRate: 100, address: "" },
    { ...stored[1]!, phone: "", discountRate: 80, taxNo: "91", active: false },
    customer({ id: "new", phone: "" }),
  ];
  expect(countLostFields(changed, stored)).toEqual([
    ["折扣率(%)", 1],
    ["电话", 2],
    ["地址", 1],
  ]);
});

test("names the records that another one of their number would take the place of", () => {
  const stored = [customer({ id: "a", name: "第一小学" }), customer({ id: "b", name: "" })];
  const changed = ["第二小学", "第一中学", "新客户"].map((name, index) => customer({ id: "abc"[index]!, name }));
  expect(listRenamed(changed, stored)).toEqual([["第一小学", "第二小学"]]);
});
