import { expect, test } from "vitest";
import { assignAccounts } from "../../core/assignAccounts";
import { newId } from "../../core/basics/ids";
import { movedMoney, purchaseLedgerEntries } from "../../core/cashFlow";
import type { Corrector } from "../../core/movedMoney";
import { findsPurchase } from "../../core/names/recordSearch";
import { lastPaidOn, partPaid, splitPayments } from "../../core/purchasing";
import type { Product } from "../../core/records/product";
import type { Purchase, PurchaseItem } from "../../core/records/purchasing";
import { account, expense } from "../../core/records/samples/money";
import { product } from "../../core/records/samples/product";
import { purchase, purchaseItem, supplier } from "../../core/records/samples/purchasing";
import { UNASSIGNED_ACCOUNT_ID } from "../../core/vocabulary";
import { RefusedChange } from "../../state/refusedChange";
import {
  changeLine,
  chooseProduct,
  finishPurchase,
  nameProduct,
  paidFromOthers,
  proposePurchaseCode,
  renameLine,
  startNewPurchase,
  tellMoneyBack,
  toPurchaseForm,
} from "./purchaseForm";
import { listSuppliers, sumOwedBills, sumPurchases } from "./purchaseList";
import {
  bookGoods,
  isStockBrokenOff,
  isStockLeftOut,
  linesLeftOut,
  takeBackCosts,
  withStockUpdate,
} from "./stockBooking";

const line = (fields: Partial<PurchaseItem> = {}) =>
  changeLine(purchaseItem({ productId: "paper", unit: "张" }), fields);

type Fault = "refused" | "answer lost";

/** A shop with one purchase, whose saving can be made to fail before or after the record has arrived. */
function shopOf(products: Product[], opened?: PurchaseItem[], others: Purchase[] = []) {
  const stored = new Map(products.map((each) => [each.id, each]));
  const find = (id: string) => stored.get(id);
  let bought = opened ? purchase({ items: opened }) : null;
  const faults: (Fault | undefined)[] = [];
  const arrive = async (put: () => void) => {
    const fault = faults.shift();
    if (fault !== "refused") put();
    if (fault) throw new Error(fault);
  };
  return {
    faults,
    stock: (id: string) => [find(id)?.stock, find(id)?.cost],
    state: () => bought && [isStockBrokenOff(bought, find), isStockLeftOut(bought, find)],
    renameUnit(id: string, unit: string) {
      const held = find(id);
      if (held) stored.set(id, { ...held, unit });
    },
    deletePurchase: () =>
      bought &&
      takeBackCosts(bought, {
        purchases: others,
        find,
        saveProduct: async (changed) => stored.set(changed.id, changed),
      }),
    /** Saves the purchase with these lines, as an editor does that was opened just now. */
    async buy(items: PurchaseItem[], updatesStock = true) {
      const saved = withStockUpdate(purchase({ ...bought, items }), bought, find, updatesStock ? newId("stk") : "");
      bought = saved;
      if (!updatesStock) return;
      await bookGoods(saved, {
        purchases: [saved, ...others],
        find,
        saveProduct: (changed) => arrive(() => stored.set(changed.id, { ...changed, version: 2, updatedAt: "later" })),
        markStocked: () =>
          arrive(
            () => (bought = { ...saved, stockUpdates: [{ mark: "", lines: saved.stockUpdates?.at(-1)?.lines ?? [] }] }),
          ),
      });
    },
  };
}
const paper = (fields: Partial<Product> = {}) => product({ id: "paper", unit: "张", stock: 100, cost: 1, ...fields });
const ink = () => product({ id: "ink", unit: "盒", stock: 1, cost: 50 });

test.each<[string, PurchaseItem[] | undefined, PurchaseItem[], [number, number]]>([
  [
    "new lines add up, and the last one sets the cost",
    undefined,
    [line({ qty: 10, unitCost: 2 }), line({ qty: 5, unitCost: 3 })],
    [115, 3],
  ],
  [
    "what came free of charge does not make the rest cost nothing",
    undefined,
    [line({ qty: 10, unitCost: 2 }), line({ qty: 1, unitCost: 0 })],
    [111, 2],
  ],
  ["paying off changes nothing", [line({ qty: 10, unitCost: 2 })], [line({ qty: 10, unitCost: 2 })], [100, 1]],
  [
    "goods that all go back leave the stock",
    [line({ qty: 10, unitCost: 2 })],
    [line({ qty: 0, unitCost: 2 })],
    [90, 1],
  ],
  [
    "a corrected quantity books the difference",
    [line({ qty: 10, unitCost: 2 })],
    [line({ qty: 7, unitCost: 2 })],
    [97, 1],
  ],
  ["a corrected price sets the cost", [line({ qty: 10, unitCost: 2 })], [line({ qty: 10, unitCost: 2.5 })], [100, 2.5]],
  ["a line that is taken out is taken back", [line({ qty: 10, unitCost: 2 })], [line({ productId: "" })], [90, 1]],
  ["boxes are no sheets", undefined, [line({ qty: 5, unitCost: 120, unit: "箱" })], [100, 1]],
  [
    "boxes corrected to sheets are booked now",
    [line({ qty: 5, unit: "箱" })],
    [line({ qty: 5, unitCost: 2 })],
    [105, 2],
  ],
])("%s", async (_, opened, items, stock) => {
  const shop = shopOf([paper()], opened);
  await shop.buy(items);
  await shop.buy(items);
  expect(shop.stock("paper")).toEqual(stock);
});

test.each([
  ["2025-02-28", 0.9],
  ["2025-03-02", 1],
])("with a delivery of %s in the books, one of 1 March leaves a cost of %s", async (date, cost) => {
  const other = purchase({ id: "other", date, items: [line({ qty: 10, unitCost: 1 })] });
  const shop = shopOf([paper()], undefined, [other]);
  await shop.buy([line({ qty: 10, unitCost: 0.8 })]);
  await shop.buy([line({ qty: 10, unitCost: 0.9 })]);
  expect(shop.stock("paper")).toEqual([110, cost]);
});

test.each<[string, PurchaseItem[], number]>([
  ["what it did before", [], 1],
  ["what the latest delivery left has paid", [line({ qty: 10, unitCost: 1.2 })], 1.2],
])(
  "goods that were bought by mistake cost %s, whether the line is corrected or the purchase deleted",
  async (_, items, cost) => {
    const others = items.length > 0 ? [purchase({ id: "other", items })] : [];
    const shop = shopOf([paper({ cost: items[0]?.unitCost ?? 1 })], undefined, others);
    const mistake = [line({ qty: 2, unitCost: 340 })];
    await shop.buy(mistake);
    await shop.buy([line({ qty: 2, unitCost: 350 })]);
    expect(shop.stock("paper")).toEqual([102, 350]);
    await shop.buy([line({ productId: "", qty: 2, unitCost: 350 })]);
    expect(shop.stock("paper")).toEqual([100, cost]);
    await shop.buy(mistake);
    await shop.deletePurchase();
    expect(shop.stock("paper")).toEqual([102, cost]);
  },
);

const goods = [line({ qty: 10, unitCost: 2 }), line({ productId: "ink", unit: "盒", qty: 3, unitCost: 60 })];

test("a stock update that stops halfway goes on where it stopped, also when it is opened another day", async () => {
  const shop = shopOf([paper(), ink()]);
  shop.faults.push("answer lost");
  await expect(shop.buy(goods)).rejects.toThrow("answer lost");
  shop.faults.push("refused");
  await expect(shop.buy(goods)).rejects.toThrow("refused");
  expect([shop.stock("paper"), shop.stock("ink"), shop.state()]).toEqual([
    [110, 2],
    [1, 50],
    [true, false],
  ]);
  await shop.buy(goods.map((item) => changeLine(item, { qty: item.qty + 1 })));
  expect([shop.stock("paper"), shop.stock("ink"), shop.state()]).toEqual([
    [111, 2],
    [5, 60],
    [false, false],
  ]);
});

test("of an update whose end was not noted nothing is open", async () => {
  const shop = shopOf([paper(), ink()]);
  shop.faults.push(undefined, undefined, "refused");
  await expect(shop.buy(goods)).rejects.toThrow("refused");
  expect(shop.state()).toEqual([false, false]);
  await shop.buy(goods);
  expect([shop.stock("paper"), shop.stock("ink")]).toEqual([
    [110, 2],
    [4, 60],
  ]);
});

test("goods that were left out of the stock are booked once, when somebody asks for it", async () => {
  const shop = shopOf([paper(), ink()]);
  await shop.buy(goods, false);
  await shop.buy(goods, false);
  expect([shop.stock("paper"), shop.state()]).toEqual([
    [100, 1],
    [false, true],
  ]);
  await shop.buy(goods);
  await shop.buy(goods);
  expect([shop.stock("paper"), shop.stock("ink"), shop.state()]).toEqual([
    [110, 2],
    [4, 60],
    [false, false],
  ]);
  // What was booked before stays so, however the rest is left out.
  const more = [line({ qty: 15, unitCost: 2 })];
  await shop.buy(more, false);
  expect([shop.stock("paper"), shop.stock("ink"), shop.state()]).toEqual([
    [110, 2],
    [4, 60],
    [false, true],
  ]);
  await shop.buy(more);
  expect([shop.stock("paper"), shop.stock("ink")]).toEqual([
    [115, 2],
    [1, 50],
  ]);
});

test("a unit that gets another name moves no stock, neither before the purchase follows nor after", async () => {
  const shop = shopOf([paper({ unit: "箱" })]);
  const boxes = [line({ qty: 5, unitCost: 120, unit: "箱" })];
  const packs = [line({ qty: 5, unitCost: 120, unit: "包" })];
  await shop.buy(boxes);
  shop.renameUnit("paper", "包");
  for (const items of [boxes, packs, packs]) {
    await shop.buy(items);
    expect(shop.stock("paper")).toEqual([105, 120]);
  }
  await shop.buy([line({ qty: 7, unitCost: 120, unit: "包" })]);
  expect(shop.stock("paper")).toEqual([107, 120]);
});

test.each([
  [1200, 1500, { paidAmount: 1200, overpaidAmount: 300 }],
  [1200, -50, { paidAmount: 0 }],
  [1200, 10.006, { paidAmount: 10.01 }],
])("of a total of %s, %s entered as paid counts %o", (total, entered, paid) => {
  expect(partPaid(total, entered)).toEqual(paid);
});

test("a purchase is saved with the lines that count, its sums and a date", () => {
  const items = [
    line({ qty: 4, unitCost: 0.335 }),
    line({ name: " ", qty: 1, unitCost: 0 }),
    line({ productId: "", name: "让利", unitCost: -0.33 }),
  ];
  const typed = purchase({ items, date: "", paidAmount: 5, operatorName: "" });
  const finished = finishPurchase(typed, { accounts: [], currentUser: { id: "boss", name: "老板" } });
  expect(finished).toMatchObject({
    purchase: {
      items: [{ amount: 1.34 }, { amount: -0.33 }],
      totalAmount: 1.01,
      paidAmount: 1.01,
      unpaidAmount: 0,
      operatorName: "老板",
      date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/),
    },
  });
});

const BELOW_ZERO = "货品数量、单价和进货总额不能是负数：退货请打开原来的进货单改少数量，返利请记「其他收入」";

test.each([
  ["请至少录入一项进货货品", { items: [line({ qty: 0 }), line({ name: "", unitCost: 5 })] }],
  ["请选择供货商", { items: [line()], supplierId: "" }],
  ["第 2 行有金额，但没有填写货品名称；请补全或删除这一行", { items: [line(), line({ name: " ", unitCost: 5 })] }],
  [BELOW_ZERO, { items: [line({ qty: -1, unitCost: 5 }), line({ qty: 9, unitCost: 5 })] }],
  [BELOW_ZERO, { items: [line({ unitCost: -5 }), line({ qty: 9, unitCost: 5 })] }],
  [BELOW_ZERO, { items: [line({ productId: "", unitCost: -5 })] }],
  [
    "结算方式是「月结挂账」，没有钱付出去：付了钱请选实际付款方式，没付请点「全部挂账」",
    { items: [line({ unitCost: 5 })], paidAmount: 5, payMethod: "月结挂账" },
  ],
  [
    "已经付过钱，进货日期 2999-10-02 还没到，请改成今天或以前的日期",
    { items: [line({ unitCost: 5 })], paidAmount: 5, date: "2999-10-02" },
  ],
  ["付款账户已被删除，请重新选择付款账户", { items: [line({ unitCost: 5 })], paidAmount: 5, accountId: "deleted" }],
])("a purchase is refused: %s", (refusal, fields) => {
  expect(finishPurchase(purchase(fields), { accounts: [] })).toEqual({ refusal });
});

test("an older purchase with a price below 0 can still be paid", () => {
  const stored = purchase({ items: [line({ qty: 9, unitCost: 5 }), line({ unitCost: -5 })] });
  expect(finishPurchase({ ...stored, paidAmount: 40 }, { accounts: [], stored })).toMatchObject({
    purchase: { totalAmount: 40, unpaidAmount: 0 },
  });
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
    // The supplier pays back, more than this account has paid.
    [{ paidAmount: 250 }, { bank: 300, cash: -50 }],
    [
      { accountId: "wechat", paidAmount: 425 },
      { bank: 300, cash: -50, wechat: 175 },
    ],
    // Into another account than the latest, then that was a mistake.
    [
      { accountId: "bank", paidAmount: 400 },
      { bank: 275, cash: -50, wechat: 175 },
    ],
    [{ accountId: "cash" }, { bank: 300, cash: -75, wechat: 175 }],
  ] as const) {
    const finished = finishPurchase({ ...stored, ...change }, { accounts, stored });
    if ("refusal" in finished) throw new Error(finished.refusal);
    stored = finished.purchase;
    const entries = purchaseLedgerEntries(stored);
    expect(Object.fromEntries(movedMoney(entries, []))).toEqual(went);
    expect(new Set(entries.map(({ id }) => id)).size).toBe(entries.length);
  }
});

test("goods that go back leave the money with the supplier until somebody enters that it came", () => {
  const accounts = [account({ id: "bank" })];
  let stored = purchase({ items: [line({ qty: 50, unitCost: 11.5 })], paidAmount: 575, accountId: "bank" });
  let user: Corrector["user"] = { id: "owner", role: "owner" };
  const change = (fields: Partial<Purchase>) => {
    const finished = finishPurchase({ ...toPurchaseForm(stored), ...fields }, { accounts, stored });
    if ("refusal" in finished) throw new Error(finished.refusal);
    const told = tellMoneyBack(finished.purchase, stored, { user, today: stored.date, accounts });
    stored = finished.purchase;
    const { paidAmount, unpaidAmount } = stored;
    const out = purchaseLedgerEntries(stored).map(({ amount }) => amount);
    return [paidAmount, unpaidAmount, sumPurchases([stored]).overpaid, ...out, ...told];
  };
  const waits = "多付的 115.00 元等供货商退：退了再打开这张单，把「累计已付金额」改成 460.00";
  expect(change({ items: [line({ qty: 40, unitCost: 11.5 })] })).toEqual([460, 0, 115, 575, waits]);
  user = { id: "clerk", role: "staff" };
  expect(change({ remark: "下周退" })).toEqual([460, 0, 115, 575, waits.replace("退了再", "退了请店长")]);
  user = { id: "owner", role: "owner" };
  const back = "账上已加回 115.00 元：退了钱的，不用再记「其他收入」；抵了别的货款的，到那张单记付款";
  expect(change({ paidAmount: 460 })).toEqual([460, 0, 0, 460, back]);
  const allBack = change({ items: [line({ qty: 0, unitCost: 11.5 })], paidAmount: 0 });
  expect(allBack).toEqual([
    0,
    0,
    0,
    "账上已加回 460.00 元：退了钱的，不用再记「其他收入」；抵了别的货款的，到那张单记付款",
  ]);
});

test("what the supplier pays back now comes in today, and the old day keeps what it paid", () => {
  const accounts = [account({ id: "bank" })];
  const paid = { date: "2025-03-01", paidAmount: 575, accountId: "bank" };
  const stored = purchase({ items: [line({ qty: 50, unitCost: 11.5 })], ...paid });
  const movesOf = (isPaidBackNow: boolean) => {
    const now = "2025-04-10 09:00:00";
    const finished = finishPurchase({ ...stored, paidAmount: 460 }, { accounts, stored, now, isPaidBackNow });
    if ("refusal" in finished) throw new Error(finished.refusal);
    expect(finished.purchase.unpaidAmount).toBe(115);
    return purchaseLedgerEntries(finished.purchase).map(({ date, direction, amount }) => [date, direction, amount]);
  };
  expect(movesOf(false)).toEqual([["2025-03-01", "out", 460]]);
  expect(movesOf(true)).toEqual([
    ["2025-03-01", "out", 575],
    ["2025-04-10", "in", 115],
  ]);
});

test("a wrong account is put right for the latest money, and where that is ticked for what others have paid", () => {
  const accounts = ["bank", "cash", "wechat"].map((id) => account({ id }));
  const payments = [
    { accountId: "bank", payMethod: "银行转账", amount: 60 },
    { accountId: "cash", payMethod: "现金", amount: 40, date: "2025-03-20" },
  ];
  const items = [line({ qty: 10, unitCost: 10 })];
  const stored = purchase({ items, totalAmount: 100, paidAmount: 100, accountId: "cash", payMethod: "现金", payments });
  const form = { ...stored, accountId: "wechat", payMethod: "微信" };
  const paidBy = (movesOthers: boolean) => {
    const finished = finishPurchase(form, { accounts, stored, movesOthers });
    if ("refusal" in finished) throw new Error(finished.refusal);
    return purchaseLedgerEntries(finished.purchase).map(({ accountId, amount }) => [accountId, amount]);
  };
  expect(paidFromOthers(form, stored)).toMatchObject([{ accountId: "bank", amount: 60 }]);
  expect([paidBy(false), paidBy(true)]).toEqual([
    [
      ["bank", 60],
      ["wechat", 40],
    ],
    [["wechat", 100]],
  ]);
});

test("a debt that was paid later names the day of that money, also once some of it came back", () => {
  const owed = purchase({ totalAmount: 100, paidAmount: 0, date: "2025-03-01", accountId: "bank" });
  const paid = { ...owed, paidAmount: 100 };
  const later = { ...paid, payments: splitPayments(paid, owed, "2025-03-20 09:00:00") };
  const less = { ...later, paidAmount: 80 };
  const back = { ...less, payments: splitPayments(less, later, "2025-04-10 09:00:00", null, true) };
  expect([owed, paid, later, back].map(lastPaidOn)).toEqual(["2025-03-01", "2025-03-01", "2025-03-20", "2025-03-20"]);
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

test("a new purchase has a supplier only where there is one alone", () => {
  const suppliers = [supplier({ id: "mill" }), supplier({ id: "office" })];
  const supplierOf = (count: number) =>
    startNewPurchase({ purchases: [], suppliers: suppliers.slice(0, count), accounts: [] }).supplierId;
  expect([0, 1, 2].map(supplierOf)).toEqual(["", "mill", ""]);
});

test("a line takes over its product, and keeps what it says without one", () => {
  const products = [paper({ name: "A3 纸", cost: 4 })];
  const chosen = chooseProduct(purchaseItem({ qty: 2, unitCost: 0 }), products[0], { products });
  expect(chosen).toMatchObject({ productId: "paper", name: "A3 纸", unitCost: 4, amount: 8 });
  expect(chooseProduct(chosen, undefined, { products })).toEqual({ ...chosen, productId: "" });
});

test("a product's whole name means that product, as long as there is one of the name", () => {
  const paper = product({ id: "a4", name: "A4 纸", unit: "包", cost: 18 });
  const typed = purchaseItem({ productId: "", name: "A4 纸 ", unit: "个", qty: 2, unitCost: 0 });
  const products = [paper];
  expect(nameProduct(typed, { products })).toMatchObject({ productId: "a4", unit: "包", unitCost: 18, amount: 36 });
  expect(nameProduct(typed, { products: [paper, { ...paper, id: "other" }] })).toBe(typed);
});

test.each<[string, Partial<PurchaseItem>, boolean, Partial<PurchaseItem>, Partial<PurchaseItem>]>([
  [
    "what came with goods that were chosen by mistake goes with them",
    { productId: "book", unit: "本", unitCost: 3 },
    false,
    { unit: "个", unitCost: 0, amount: 0 },
    { unit: "包", unitCost: 18 },
  ],
  [
    "a price that was typed stays",
    { productId: "book", unit: "本", unitCost: 350 },
    false,
    { unit: "个", unitCost: 350, amount: 700 },
    { unit: "包", unitCost: 350 },
  ],
  [
    "the price of a stored purchase stays, though the goods have taken it over",
    { productId: "book", unit: "本", unitCost: 3 },
    true,
    { unit: "个", unitCost: 3, amount: 6 },
    { unit: "包", unitCost: 3 },
  ],
  [
    "a typed unit stays with its price",
    { productId: "", unit: "箱", unitCost: 90 },
    false,
    { unit: "箱", unitCost: 90, amount: 180 },
    { unit: "箱", unitCost: 90 },
  ],
])("a line gets other goods: %s", (_, fields, isStored, typed, chosen) => {
  const paper = product({ id: "a4", name: "A4 纸", unit: "包", cost: 18 });
  const products = [paper, product({ id: "book", name: "胶装", unit: "本", cost: 3 })];
  const item = changeLine(purchaseItem({ name: "胶装", qty: 2 }), fields);
  const goods = { products, stored: isStored ? { items: [item] } : null };
  expect(renameLine(item, "铜", goods)).toMatchObject({ name: "铜", productId: "", ...typed });
  expect(chooseProduct(item, paper, goods)).toMatchObject({ productId: "a4", ...chosen });
  expect(nameProduct({ ...item, name: "A4 纸" }, goods)).toMatchObject({ productId: "a4", ...chosen });
});

test("suppliers stand by what was bought from them; what is owed to deleted ones still counts", () => {
  const purchases = [
    purchase({ supplierId: "a", date: "2026-03-02", totalAmount: 1000, paidAmount: 600, unpaidAmount: 400 }),
    purchase({ supplierId: "a", date: "2026-05-10", totalAmount: 500, paidAmount: 500 }),
    purchase({ supplierId: "gone", supplierName: "老张纸行", totalAmount: 70, unpaidAmount: 70 }),
  ];
  const lines = listSuppliers([supplier({ id: "b" }), supplier({ id: "a" })], purchases);
  const again = listSuppliers([supplier({ id: "again", name: "老张纸行" })], purchases);
  expect(again).toMatchObject([{ id: "again", stat: { unpaid: 70 } }]);
  expect(lines.map(({ id, stat }) => [id, stat.count, stat.amount, stat.unpaid, stat.lastDate])).toEqual([
    ["a", 2, 1500, 400, "2026-05-10"],
    ["b", 0, 0, 0, ""],
  ]);
  expect(sumPurchases(purchases)).toMatchObject({ count: 3, amount: 1570, paid: 1100, unpaid: 470 });
  const bill = { supplierId: "a", settled: false, amount: 300.3 };
  const bills = [bill, { ...bill, settled: true }, { ...bill, supplierId: "" }].map(expense);
  expect(sumOwedBills(bills)).toBe(300.3);
});

test("a purchase is found by its goods, and by both names of a renamed supplier", () => {
  const paper = purchase({ supplierId: "a", supplierName: "永兴耗材", items: [purchaseItem({ name: "A4 复印纸" })] });
  const suppliers = [supplier({ id: "a", name: "永兴办公" })];
  const found = [" a4 ", "永兴耗材", "永兴办公"].map((search) => findsPurchase(paper, search, suppliers));
  expect([...found, findsPurchase(purchase(), "a4", suppliers)]).toEqual([true, true, true, false]);
});

test("whoever buys what the shop's products lack reads that no stock comes of it", () => {
  const items = [
    line({}),
    line({ productId: "", name: "A4 复印纸" }),
    line({ unit: "箱" }),
    line({ productId: "", name: "" }),
  ];
  expect(linesLeftOut(items, (id) => (id === "paper" ? paper() : undefined))).toEqual([
    "第 2 行「A4 复印纸」不在货品库",
    "第 3 行按「箱」进货，货品按「张」计",
  ]);
});

test("two deliveries of the same goods that are booked in the same moment are both on the shelf", async () => {
  let held = paper();
  const find = () => held;
  const saved = withStockUpdate(purchase({ items: [line({ qty: 10, unitCost: 2 })] }), null, find, "stk");
  const saveProduct = async (changed: Product) => {
    const isFirst = held.stock === 100;
    held = isFirst ? { ...held, stock: 150 } : changed;
    if (isFirst) throw new RefusedChange("changed", "");
  };
  await bookGoods(saved, { purchases: [saved], find, saveProduct, markStocked: async () => {} });
  expect(held.stock).toBe(160);
});
