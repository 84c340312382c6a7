import { expect, test } from "vitest";
import { assignAccounts } from "../../core/assignAccounts";
import { purchaseLedgerEntries } from "../../core/cashFlow";
import { findsPurchase } from "../../core/names/recordSearch";
import type { Product } from "../../core/records/product";
import type { Purchase, PurchaseItem } from "../../core/records/purchasing";
import { account } from "../../core/records/samples/money";
import { product } from "../../core/records/samples/product";
import { purchase, purchaseItem, supplier } from "../../core/records/samples/purchasing";
import { UNASSIGNED_ACCOUNT_ID } from "../../core/vocabulary";
import { changeLine, chooseProduct, finishPurchase, paidOf, proposePurchaseCode, withFreeCode } from "./purchaseForm";
import { listSuppliers, sortPurchases, sumPurchases } from "./purchaseList";
import { createStockBooker } from "./stockBooking";

const line = (fields: Partial<PurchaseItem> = {}) =>
  changeLine(purchaseItem({ productId: "paper", unit: "张" }), fields);

/** Products of a shop whose saving can be made to fail, before or after the record has arrived. */
function shopOf(...products: Product[]) {
  const stored = new Map(products.map((each) => [each.id, each]));
  const faults: ("refused" | "answer lost")[] = [];
  return {
    faults,
    stock: (id: string) => [stored.get(id)?.stock, stored.get(id)?.cost],
    find: (id: string) => stored.get(id),
    saveProduct: async (changed: Product) => {
      const fault = faults.shift();
      if (fault !== "refused") stored.set(changed.id, { ...changed, version: 2, updatedAt: "later" });
      if (fault) throw new Error(fault);
    },
  };
}
const paper = (fields: Partial<Product> = {}) => product({ id: "paper", unit: "张", stock: 100, cost: 1, ...fields });
const ink = () => product({ id: "ink", unit: "盒", stock: 1, cost: 50 });

test.each<[string, PurchaseItem[], PurchaseItem[], [number, number]]>([
  [
    "new lines add up, and the last one sets the cost",
    [],
    [line({ qty: 10, unitCost: 2 }), line({ qty: 5, unitCost: 3 })],
    [115, 3],
  ],
  ["paying off changes nothing", [line({ qty: 10, unitCost: 2 })], [line({ qty: 10, unitCost: 2 })], [100, 1]],
  [
    "a corrected quantity books the difference",
    [line({ qty: 10, unitCost: 2 })],
    [line({ qty: 7, unitCost: 2 })],
    [97, 1],
  ],
  ["a corrected price sets the cost", [line({ qty: 10, unitCost: 2 })], [line({ qty: 10, unitCost: 2.5 })], [100, 2.5]],
  ["a line that is taken out is taken back", [line({ qty: 10, unitCost: 2 })], [line({ productId: "" })], [90, 1]],
  ["boxes are no sheets", [], [line({ qty: 5, unitCost: 120, unit: "箱" })], [100, 1]],
  [
    "boxes corrected to sheets are booked now",
    [line({ qty: 5, unit: "箱" })],
    [line({ qty: 5, unitCost: 2 })],
    [105, 2],
  ],
])("%s", async (_, opened, items, stock) => {
  const shop = shopOf(paper());
  const book = createStockBooker(opened);
  await book(items, shop);
  await book(items, shop);
  expect(shop.stock("paper")).toEqual(stock);
});

test("a stock update that stops halfway goes on where it stopped", async () => {
  const shop = shopOf(paper(), ink());
  const items = [line({ qty: 10, unitCost: 2 }), line({ productId: "ink", unit: "盒", qty: 3, unitCost: 60 })];
  const book = createStockBooker();
  shop.faults.push("answer lost");
  await expect(book(items, shop)).rejects.toThrow("answer lost");
  shop.faults.push("refused");
  await expect(book(items, shop)).rejects.toThrow("refused");
  const more = items.map((item) => changeLine(item, { qty: item.qty + 1 }));
  await book(more, shop);
  expect([shop.stock("paper"), shop.stock("ink")]).toEqual([
    [111, 2],
    [5, 60],
  ]);
});

test.each([
  [1200, 1500, 1200],
  [1200, -50, 0],
  [1200, 10.006, 10.01],
  [0, -5, 0],
])("of a total of %s, %s entered as paid counts %s", (total, entered, paid) => {
  expect(paidOf(total, entered)).toBe(paid);
});

test("a purchase is saved with the lines that count, its sums and a date", () => {
  const items = [line({ qty: 3, unitCost: 0.335 }), line({ name: " ", qty: 1, unitCost: 0 })];
  const typed = purchase({ items, date: "", paidAmount: 5, operatorName: "" });
  const finished = finishPurchase(typed, { accounts: [], currentUser: { name: "老板" } });
  expect(finished).toMatchObject({
    purchase: {
      items: [{ amount: 1.01 }],
      totalAmount: 1.01,
      paidAmount: 1.01,
      unpaidAmount: 0,
      operatorName: "老板",
      date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
    },
  });
});

test.each([
  ["请至少录入一项进货货品", { items: [line({ qty: 0 }), line({ name: "", unitCost: 5 })] }],
  ["请选择供货商", { items: [line()], supplierId: "" }],
  ["第 2 行有金额，但没有填写货品名称；请补全或删除这一行", { items: [line(), line({ name: " ", unitCost: 5 })] }],
  ["第 1 行有金额，但数量必须大于 0；请补全或删除这一行", { items: [line({ qty: -1, unitCost: 5 }), line()] }],
  ["付款账户已被删除，请重新选择付款账户", { items: [line({ unitCost: 5 })], paidAmount: 5, accountId: "deleted" }],
])("a purchase is refused: %s", (refusal, fields) => {
  expect(finishPurchase(purchase(fields), { accounts: [] })).toEqual({ refusal });
});

test("a purchase paid in parts leaves each part on the account that it came from", () => {
  const accounts = ["bank", "wechat", "cash"].map((id) => account({ id }));
  let stored = purchase({ items: [line({ unitCost: 425 })], paidAmount: 300, accountId: "bank" });
  for (const [change, went] of [
    [
      { paidAmount: 425, accountId: "wechat" },
      { bank: 300, wechat: 125 },
    ],
    // The other account was a mistake, then the sum.
    [{ accountId: "cash" }, { bank: 300, cash: 125 }],
    [{ paidAmount: 350 }, { bank: 300, cash: 50 }],
    [{ paidAmount: 250 }, { bank: 250 }],
    [{ accountId: "bank", paidAmount: 425 }, { bank: 425 }],
    [{ accountId: "cash" }, { cash: 425 }],
  ] as const) {
    const finished = finishPurchase({ ...stored, ...change }, { accounts, stored });
    if ("refusal" in finished) throw new Error(finished.refusal);
    stored = finished.purchase;
    const entries = purchaseLedgerEntries(stored);
    expect(Object.fromEntries(entries.map(({ accountId, amount }) => [accountId, amount]))).toEqual(went);
    expect(new Set(entries.map(({ id }) => id)).size).toBe(entries.length);
  }
});

test("what a purchase paid from no account stays there until it is assigned, by its own pay method", () => {
  const accounts = [account({ id: "cash", name: "现金抽屉" }), account({ id: "wechat", name: "微信零钱" })];
  const stored = purchase({ items: [line({ unitCost: 425 })], paidAmount: 300, payMethod: "现金" });
  const finished = finishPurchase({ ...stored, paidAmount: 425, payMethod: "微信" }, { accounts, stored });
  if ("refusal" in finished) throw new Error(finished.refusal);
  const balances = (paid: Purchase) => purchaseLedgerEntries(paid).map(({ accountId, amount }) => [accountId, amount]);
  expect(balances(finished.purchase)).toEqual([[UNASSIGNED_ACCOUNT_ID, 425]]);
  expect(balances(assignAccounts(finished.purchase, accounts))).toEqual([
    ["cash", 300],
    ["wechat", 125],
  ]);
});

test.each([
  [[], "JH2612260001"],
  [[purchase({ date: "2026-12-26", code: "JH2612260001" })], "JH2612260002"],
  [[purchase({ date: "2026-12-25", code: "jh2612260001 " })], "JH2612260002"],
  [[purchase({ date: "2026-12-26", code: "JH2612260002" })], "JH2612260003"],
])("the next purchase gets a code that nobody has", (purchases, code) => {
  expect(proposePurchaseCode(purchases, "2026-12-26")).toBe(code);
});

test("a proposed code that another computer took meanwhile gives way; a typed one stays", () => {
  const mine = purchase({ id: "mine", code: "JH2612260001" });
  const theirs = purchase({ id: "theirs", code: "JH2612260001" });
  expect(withFreeCode(mine, mine.code, [theirs]).code).not.toBe(theirs.code);
  expect(withFreeCode(mine, "JH2612260002", [theirs])).toBe(mine);
  expect(withFreeCode(mine, mine.code, [mine])).toBe(mine);
});

test("a line takes over its product, and keeps what it says without one", () => {
  const chosen = chooseProduct(line({ qty: 2 }), paper({ name: "A3 纸", cost: 4 }));
  expect(chosen).toMatchObject({ productId: "paper", name: "A3 纸", unitCost: 4, amount: 8 });
  expect(chooseProduct(chosen, undefined)).toEqual({ ...chosen, productId: "" });
});

test("suppliers stand by what was bought from them; what is owed to deleted ones still counts", () => {
  const purchases = [
    purchase({ supplierId: "a", date: "2026-03-02", totalAmount: 1000, paidAmount: 600, unpaidAmount: 400 }),
    purchase({ supplierId: "a", date: "2026-05-10", totalAmount: 500, paidAmount: 500 }),
    purchase({ supplierId: "gone", totalAmount: 70, unpaidAmount: 70 }),
  ];
  const lines = listSuppliers([supplier({ id: "b" }), supplier({ id: "a" })], purchases);
  expect(lines.map(({ id, stat }) => [id, stat.count, stat.amount, stat.unpaid, stat.lastDate])).toEqual([
    ["a", 2, 1500, 400, "2026-05-10"],
    ["b", 0, 0, 0, ""],
  ]);
  expect(sumPurchases(purchases)).toEqual({ count: 3, amount: 1570, paid: 1100, unpaid: 470 });
});

test("a purchase is found by its goods, and the latest stands first", () => {
  const [early, late] = [
    purchase({ id: "early", items: [purchaseItem({ name: "A4 复印纸" })] }),
    purchase({ id: "late", createdAt: "2025-03-01 18:00:00" }),
  ];
  expect([findsPurchase(early, " a4 "), findsPurchase(late, "a4")]).toEqual([true, false]);
  expect(sortPurchases([early, late])).toEqual([late, early]);
});
