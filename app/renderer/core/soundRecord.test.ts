import { expect, test } from "vitest";
import type { Order } from "./records/order";
import { customer } from "./records/samples/customer";
import { expense } from "./records/samples/money";
import { order, orderItem, payment, refund } from "./records/samples/order";
import type { StoreName } from "./records/stores";
import { soundRecord, soundRecords } from "./soundRecord";

test.each<[string, StoreName, object, object]>([
  ["text that is missing or none", "orders", { customerName: null, remark: {} }, { customerName: "", remark: "" }],
  ["a number in place of a text", "customers", { phone: 13900000001 }, { phone: "13900000001" }],
  [
    "a text in place of a number",
    "orders",
    { totalAmount: " 12.5 ", taxRate: "六" },
    { totalAmount: 12.5, taxRate: 0 },
  ],
  ["an amount beyond any sense, with which sums show 0", "orders", { totalAmount: 1e308 }, { totalAmount: 0 }],
  ["no rate, which charges the whole price", "orders", { discountRate: "" }, { discountRate: 100 }],
  ["no list where there must be one", "orders", { items: 5 }, { items: [] }],
  [
    "no list where there may be one",
    "orders",
    { payments: 5, refunds: null },
    { payments: undefined, refunds: undefined },
  ],
  ["entries that are none", "customers", { tags: ["老客户", null, 7] }, { tags: ["老客户", "7"] }],
  ["a field within an entry", "orders", { refunds: [{ amount: "3" }, "?"] }, { refunds: [{ amount: 3, reason: "" }] }],
  ["a part that is missing", "bidPackages", { quotes: [{}] }, { quotes: [{ label: "", issuer: { name: "" } }] }],
  ["a word of a newer program", "customers", { level: "gold" }, { level: "gold" }],
  ["an address that leads outside", "images", { url: "https://example.com/a.png" }, { url: "" }],
  ["an account without a role", "users", { active: "yes" }, { role: "staff", active: false }],
  ["settings that have a default", "settings", { quoteTerms: {} }, { quoteTerms: undefined, storeName: undefined }],
])("%s", (_case, store, given, expected) => {
  const sound: Record<string, unknown> = soundRecord(store, { id: "r_1", unknownField: 7, ...given });
  expect(sound).toMatchObject({ id: "r_1", unknownField: 7 });
  expect(Object.fromEntries(Object.keys(expected).map((key) => [key, sound[key]]))).toMatchObject(expected);
});

test("a sound record stays the same one, without fields that it may lack", () => {
  const whole = order({ items: [orderItem()], payments: [payment()], refunds: [refund()] });
  const records = [whole, order({ refunds: undefined, invoiceStatus: undefined })];
  expect(soundRecords("orders", records)).toBe(records);
  expect(soundRecord("customers", customer()).prices).toBeUndefined();
  const sale = expense();
  expect(soundRecord("expenses", sale)).toBe(sale);
});

test("without its id a record gets none, and what is no record stays what it is", () => {
  expect(soundRecord("orders", { code: "GD1" } as Order)).not.toHaveProperty("id");
  expect(soundRecords("orders", [null, "?", [1]])).toEqual([null, "?", [1]]);
});
