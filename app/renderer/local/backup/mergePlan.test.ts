/*
 * Checks merge plans on plain lists, without a database: first which records are added, then which
 * terms of built-in products are taken over.
 */
import { expect, test } from "vitest";
import { buildCatalogProducts } from "../../core/catalog";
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
  // " a " is trimmed and found in the shop, and the second "b" repeats the first: 2 skipped. The
  // deleted record, the one without an id, the list and null make 4 invalid. Orders that are no
  // list count as empty.
  const plan = buildMergePlan({ customers, orders: "damaged" }, { customers: new Set(["a"]) });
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

test("built-in products that the shop has left alone take over the backup's terms, and no others", () => {
  const [untouched, changed, same, unknown, deleted] = buildCatalogProducts();
  const own = { id: "prd_1", price: 1 };
  const backup = [
    { ...untouched, price: 0.15, cost: 0.05, unit: "面", stock: 7, name: "别的名字", remark: "别的备注" },
    { ...changed, price: 9 },
    same,
    { ...unknown, price: 9 },
    { ...deleted, price: 9, deletedAt: "2025-01-01" },
    { ...own, price: 2 },
    null,
  ];
  const shop = [
    untouched!,
    { ...changed!, price: 8 },
    { ...same!, price: 7 },
    deleted!,
    { ...untouched!, ...own, builtin: false },
  ];
  // Only the first product is as it came here and changed in the backup. The second differs on
  // both sides, 8 against 9, and is the one kept; the third was changed only here.
  const { catalog } = buildMergePlan({ products: backup }, {}, shop);
  expect([...catalog.taken]).toEqual([[untouched?.id, { price: 0.15, cost: 0.05, unit: "面", stock: 7 }]]);
  expect(catalog.kept).toBe(1);
});
