/*
 * Pins how a merge plan sorts backup records into those to add, skip and refuse.
 */
import { expect, test } from "vitest";
import { buildMergePlan } from "./mergePlan";

test("only records that the shop lacks are added, each once", () => {
  const customers = [
    { id: " a " },
    { id: "b" },
    { id: "b", name: "again" },
    { id: "c", deletedAt: "2025-01-01" },
    { name: "no id" },
    ["list"],
    null,
  ];
  const plan = buildMergePlan({ customers, orders: "damaged" }, { customers: new Set(["a"]) });
  // " a " is known once trimmed and the second "b" repeats: 2 skipped. The deleted, id-less, list
  // and null entries make 4 invalid.
  expect(plan.tables[0]).toEqual({
    entity: "customers",
    store: "customers",
    label: "客户档案",
    chunk: 200,
    total: 7,
    add: [{ id: "b", data: { id: "b" } }],
    skipped: 2,
    invalid: 4,
  });
  expect([plan.totalAdd, plan.totalSkipped, plan.totalInvalid]).toEqual([1, 2, 4]);
});
