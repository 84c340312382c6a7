import { expect, test } from "vitest";
import type { PriceBookVersion } from "../../../core/pricing/priceBook";
import { priceBook, process, rule } from "../../../core/pricing/samples";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import { draftItemsToQuoteItems, readQuoteDraft } from "../../../extract/drafts/readQuoteDraft";
import { readOrderDraft } from "../../../parts/handoff/orderDrafts";
import { enterCustomerName } from "../../orders/entry/customers";
import { blankForm } from "../../orders/entry/orderForm";
import { applyOrderDraft } from "../../orders/entry/orderHandoffs";
import {
  type Calculation,
  type CalculatorForm,
  calculateJob,
  calculationLog,
  chooseRule,
  keepForm,
  openCalculator,
} from "./calculation";
import { buildOrderDraftFromCalc, buildQuoteDraftFromCalc } from "./calculationDrafts";
import { marginText, shownWarnings, stepsText } from "./calculationTexts";

const BOOK = priceBook({
  policies: { minMarginBp: 5000, maxDiscountBp: 8000, rounding: "1" },
  rules: [
    rule({ id: "old", active: false }),
    rule({
      ...{ id: "poster", name: "写真海报", category: "喷绘", mode: "area", unit: "sqm", basePriceCents: 3500 },
      ...{ productId: "prd_1", processIds: ["film", "gone"] },
    }),
  ],
  processes: [
    process({ id: "film", name: "覆膜", unit: "per_sqm", priceCents: 800 }),
    process({ id: "gone", active: false }),
  ],
});
const VERSION: PriceBookVersion = {
  ...{ id: "book_7", version: 7, status: "active", name: "", effectiveFrom: "", createdBy: "", createdAt: "" },
  book: BOOK,
};
const CLOTH = product({
  category: "写真喷绘",
  name: "写真布",
  unit: "平方米",
  spec: "户外",
  cost: 20,
  price: 40,
  perfType: "fixed",
  perfValue: 1.5,
});
const REGULAR = customer({ discountRate: 90 });
const RECORDS = { customers: [REGULAR], products: [CLOTH], showsCost: true };

function priced(fields: Partial<CalculatorForm> = {}, records = RECORDS): Calculation {
  const calculation = calculateJob({ ...openCalculator(BOOK), qty: "2", ...fields }, VERSION, records);
  if ("fault" in calculation) throw new Error(calculation.fault);
  return calculation;
}

test("it opens with the first rule on offer, its product and those of its processes that are on offer", () => {
  expect(openCalculator(BOOK)).toMatchObject({
    ...{ ruleId: "poster", productId: "prd_1", processIds: ["film"], width: "1000", height: "1000", rushId: "normal" },
  });
});

test("under a newer book the job stays what it was, as far as it is still on offer", () => {
  const form = { ...openCalculator(BOOK), width: "600", qty: "7", rushId: "today" };
  const [poster] = BOOK.rules.filter(({ active }) => active);
  const imported = { ...BOOK, rules: [rule({ id: "import-2" }), { ...poster!, id: "import-3" }], processes: [] };
  expect(keepForm(form, BOOK, imported)).toEqual({ ...form, ruleId: "import-3", processIds: [], rushId: "normal" });
  const without = { ...BOOK, rules: [rule({ id: "copies", name: "复印" })] };
  expect(keepForm(form, BOOK, without)).toMatchObject({ ruleId: "copies", productId: "", processIds: [], qty: "7" });
});

test("the cost is that of all that is used, so that the red line warns", () => {
  const { result } = priced({ customerId: REGULAR.id });
  expect(result).toMatchObject({ totalCents: 7700, costCents: 4000, marginBp: 4805 });
  expect(stepsText(result)).toBe("折前小计 86.00 · 折扣 90% · 抹零 -0.40 元");
  expect(marginText(result, 5000)).toMatchObject({ margin: "48.05%", redLine: " · 低于毛利红线 50.00%" });
  expect(shownWarnings(result, true)).toEqual([]);
});

test("who may not see costs gets no margin, and the service gets no cost", () => {
  const hidden = priced({}, { ...RECORDS, showsCost: false });
  expect(marginText(hidden.result, 5000)).toBeUndefined();
  expect(calculationLog(priced({ height: "500" }))).toEqual({
    bookId: "book_7",
    bookVersion: 7,
    totalCents: 4300,
    input: {
      ...{ ruleId: "poster", qty: 2, widthMm: 1000, heightMm: 500, processIds: ["film"] },
      ...{ discountRate: 100, rushId: "normal" },
    },
    source: "ui",
  });
});

test("the customer's own price and the cost count for the linked product alone, and in its unit", () => {
  const special = customer({ prices: [{ productId: CLOTH.id, price: 30 }] });
  const records = { ...RECORDS, customers: [special] };
  expect(priced({ customerId: special.id }, records).result.totalCents).toBe(7600);
  expect(priced({ customerId: special.id, productId: "" }, records).result.totalCents).toBe(8600);
  const sheets = { ...records, products: [{ ...CLOTH, unit: "张" }] };
  const posters = priced({ customerId: special.id }, sheets);
  expect(posters.result).toMatchObject({ totalCents: 8600, costCents: null, marginBp: null });
  expect(buildOrderDraftFromCalc(posters).items).toMatchObject([{ productQty: 0 }]);
});

test("an empty quantity has no price", () => {
  expect(calculateJob({ ...openCalculator(BOOK), qty: "" }, VERSION, RECORDS)).toEqual({ fault: "数量必须大于 0" });
});

test("the usual size goes with the rule that brought it: nobody typed it for the next one", () => {
  const [area, cards] = [rule({ id: "area", mode: "area" }), rule({ id: "cards", mode: "unit" })];
  const book = priceBook({ rules: [area, cards] });
  const opened = openCalculator(book);
  expect(chooseRule(opened, cards, book)).toMatchObject({ width: "", height: "" });
  expect(chooseRule({ ...opened, width: "900" }, cards, book)).toMatchObject({ width: "900", height: "1000" });
});

test("an order takes the job at its price, whatever the customer's rate, with its own unit, size, cost and commission", () => {
  const draft = readOrderDraft(buildOrderDraftFromCalc(priced({ customerId: REGULAR.id })));
  if (!draft) throw new Error("no draft");
  const { form } = applyOrderDraft(blankForm([]), draft, { ...RECORDS, accounts: [], prepaidBy: () => 0 });
  expect(form.settlement.discountRate).toBe(100);
  expect(form.items).toMatchObject([
    { productId: "prd_1", unit: "项", qty: 1, price: 77, amount: 77, cost: 40, performance: 3 },
  ]);
  expect(form.items[0]?.spec).toBe("1000×1000mm · 数量 2 · 覆膜");
});

test("a customer who is named only on the order still gets their rate", () => {
  const draft = readOrderDraft(buildOrderDraftFromCalc(priced()));
  if (!draft) throw new Error("no draft");
  const { form } = applyOrderDraft(blankForm([]), draft, { ...RECORDS, accounts: [], prepaidBy: () => 0 });
  const named = enterCustomerName(form, REGULAR.name, { ...RECORDS, orders: [] });
  expect(named.settlement.discountRate).toBe(REGULAR.discountRate);
});

test("a quote takes the job the same way", () => {
  const draft = readQuoteDraft(buildQuoteDraftFromCalc(priced()));
  expect(draft).toMatchObject({ title: "客户 报价", customerName: "" });
  expect(draftItemsToQuoteItems(draft ?? { items: [] }, RECORDS.products)).toMatchObject([
    {
      productId: "prd_1",
      group: "写真喷绘",
      unit: "项",
      spec: expect.stringMatching(/^1000×1000mm/),
      qty: 1,
      price: 86,
      cost: 40,
    },
  ]);
});

test("a job without a product is a line of its own", () => {
  const draft = readQuoteDraft(buildQuoteDraftFromCalc(priced({ productId: "" })));
  expect(draftItemsToQuoteItems(draft ?? { items: [] }, [])).toMatchObject([{ name: "写真海报", unit: "项", cost: 0 }]);
});
