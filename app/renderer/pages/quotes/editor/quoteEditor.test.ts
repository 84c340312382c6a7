import { expect, test } from "vitest";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import { quoteOf } from "../../../extract/drafts/quoteDraft";
import { readQuoteDraft } from "../../../extract/drafts/readQuoteDraft";
import { quoteTotalRows } from "../layouts/quoteTexts";
import { buildQuote, findMistake } from "./buildQuote";
import { enterCustomerName } from "./customers";
import { applyQuoteDraft } from "./quoteDraft";
import {
  addLine,
  addProduct,
  blankForm,
  changeDate,
  changeLine,
  enterDiscount,
  enterRate,
  figuresOf,
  formOfQuote,
  isUnsaved,
  joinQuote,
  keepRounded,
  type LineChange,
  overNewerQuote,
  type QuoteForm,
  roundTotal,
  tellReplaced,
} from "./quoteForm";

const USER = { id: "usr_1", name: "林晓" };
const NOW = "2026-12-31 10:00:00";

/** A new quote with these lines. */
const formWith = (...lines: LineChange[]): QuoteForm =>
  lines.reduce<QuoteForm>(
    (form, line) => {
      const next = addLine(form);
      return changeLine(next, next.items.at(-1)?.id ?? "", line);
    },
    { ...blankForm(""), items: [] },
  );

test("a line counts copies by measure, and only lines with name and quantity are part of the quote", () => {
  const form = formWith(
    { name: "KT 板", copies: 2, qtyExpr: "0.4×0.4", price: 50, cost: 20 },
    { name: "", price: 999 },
    { name: "赠送", copies: 0, price: 10 },
  );
  const saved = buildQuote(form, USER, NOW);
  expect(saved.items).toMatchObject([{ name: "KT 板", qtyPerCopy: 0.16, qty: 0.32, amount: 16 }]);
  expect(figuresOf(form)).toMatchObject({ grossAmount: 16, costAmount: 6.4 });
  expect(saved).toMatchObject({ grossAmount: 16, costAmount: 6.4, totalAmount: 16 });
});

test("many copies of a small measure cost what the order for them will", () => {
  const { items } = formWith({ name: "海报", copies: 1000, qtyExpr: "0.297*0.425", price: 30 });
  expect(items).toMatchObject([{ qty: 126.225, amount: 3786.75 }]);
});

test("each customer is quoted their own price, whoever the quote was copied from; one that was typed stays", () => {
  const card = product({ id: "card", price: 30 });
  const customers = [customer({ id: "a", name: "启明小学", prices: [{ productId: "card", price: 12 }] })];
  const known = { customers, products: [card] };
  const items = [quoteItem({ productId: "card", qty: 2, price: 30 }), quoteItem({ productId: "card", price: 25 })];
  const agreed = enterCustomerName({ ...blankForm(""), items }, "启明小学", known);
  expect(agreed.items.map(({ price }) => price)).toEqual([12, 25]);
  expect(enterCustomerName(agreed, "金石监理", known).items.map(({ price }) => price)).toEqual([30, 25]);
});

test.each<[string, LineChange[], Partial<QuoteForm>]>([
  ["请至少填写一项报价明细", [{ price: 5 }], {}],
  [
    "第 2 行「计量明细」的算式无法计算：0.4*，只写数字和 + - * /，如 1.2*2.4",
    [{}, { name: "海报", qtyExpr: "0.4*" }],
    {},
  ],
  ["明细数量需大于 0", [{ name: "海报", copies: 0 }], {}],
  ["第 2 行填了报价但没有名称，请补上名称或删除这一行", [{ name: "海报" }, { price: 432.08 }], {}],
  ["第 2 行填了报价但数量是 0，请补上数量或删除这一行", [{ name: "海报" }, { name: "画册", copies: 0, price: 80 }], {}],
  ["", [{ name: "海报" }, {}, { name: "赠送", copies: 0 }], {}],
  ["「优惠」是减掉的钱，最多 90.00 元", [{ name: "海报", price: 100 }], { discountRate: 90, discountAmount: 165 }],
  ["请填写完整的有效期，年份用四位数", [{ name: "海报" }], { validUntil: "0026-12-31" }],
  ["有效期至不能早于报价日期", [{ name: "海报" }], { date: "2026-12-20", validUntil: "2026-12-19" }],
  ["协议折扣率：9.5 折请填 95", [{ name: "海报" }], { discountRate: 9.5 }],
  ["", [{ name: "海报" }], { validUntil: "" }],
])("before saving the user reads: %s", (mistake, lines, fields) => {
  expect(findMistake({ ...formWith(...lines), ...fields })?.message ?? "").toBe(mistake);
});

test("saving a stored quote keeps what the editor does not show", () => {
  const issuer = { subjectId: "sub_1", name: "启明广告" } as never;
  const items = [quoteItem({ qty: 3, price: 10, amount: 30 })];
  const stored = quote({ items, issuer, exportCount: 2, lastFollowUpAt: "2026-12-01", title: "旧标题" });
  const saved = buildQuote({ ...formOfQuote(stored), title: " ", customerName: " 启明小学 " }, USER, NOW);
  expect(saved).toMatchObject({
    ...{ id: stored.id, code: stored.code, issuer, exportCount: 2, lastFollowUpAt: "2026-12-01" },
    ...{ title: "启明小学报价单", customerName: "启明小学", operatorName: "林晓", totalAmount: 30 },
    items: [{ copies: 1, qtyExpr: "3", qty: 3 }],
  });
  expect(saved).not.toHaveProperty("stored");
});

test("a quote costs what it said, also where an older version rounded half a cent down", () => {
  const sums = { grossAmount: 55.5, discountRate: 85, totalAmount: 47.18 };
  const line = quoteItem({ qty: 2.5, price: 22.202, amount: 55.5 });
  const form = formOfQuote(quote({ ...sums, items: [line] }));
  const renamed = changeLine(form, line.id, { name: "海报（加急）" });
  for (const each of [form, renamed]) expect(buildQuote(each, USER, NOW)).toMatchObject(sums);
  expect(quoteTotalRows(buildQuote(renamed, USER, NOW)).steps.at(-1)?.amount).toBe("-8.32");
  expect(buildQuote(changeLine(form, line.id, { price: 22.24 }), USER, NOW)).toMatchObject({ totalAmount: 47.26 });
});

test("an open quote follows what is stored elsewhere, but takes neither typed work nor a new line away", () => {
  const stored = quote({ title: "一稿", items: [quoteItem({ price: 10, amount: 10 })] });
  const opened = formOfQuote(stored);
  const changed = { ...stored, title: "二稿" };
  expect(overNewerQuote(opened, changed)).toMatchObject({ title: "二稿", stored: changed });
  expect(overNewerQuote({ ...opened, remark: "急" }, changed)).toMatchObject({ title: "二稿", remark: "急" });
  expect(overNewerQuote(addLine(opened), changed)).toMatchObject({
    title: "二稿",
    items: [{ price: 10 }, { name: "" }],
  });
  const both = { ...opened, title: "终稿", remark: "急" };
  expect(overNewerQuote(both, changed)).toBe(both);
  expect(tellReplaced(both, changed)).toBe("报价标题 二稿");
  expect(joinQuote(both, { ...changed, terms: "含税" })).toMatchObject({ title: "终稿", remark: "急", terms: "含税" });

  const sameContent = { ...stored, version: 2 };
  const begun = addLine(opened);
  expect(overNewerQuote(begun, sameContent)).toEqual({ ...begun, stored: sameContent });
});

test("a price for this quote alone ends with another rate, not with the customer's name", () => {
  const form = { ...formWith({ name: "海报", price: 100 }), discountAmount: 20, hasTemporaryTotal: true };
  expect(figuresOf(enterRate(form, 90))).toMatchObject({ discountAmount: 0, totalAmount: 90 });
  const named = enterCustomerName(form, "启明小学", { customers: [], products: [] });
  expect(figuresOf(named)).toMatchObject({ discountAmount: 20, totalAmount: 80 });
});

test("another date brings another validity", () => {
  const form = { ...blankForm(""), validUntil: "2024-12-31" };
  expect(changeDate(form, "2024-03-10").validUntil).toBe("2024-04-09");
});

test.each([
  [100.4, 0, 0.4, 100],
  [2767.77, 0, 0.77, 2767],
  [100.6, 1, 1.6, 99],
  [100, 0, 0, 100],
])("%d less %d comes down to whole yuan with a discount of %d", (price, before, discountAmount, totalAmount) => {
  const form = roundTotal({ ...formWith({ name: "海报", price }), discountAmount: before });
  expect(figuresOf(form)).toMatchObject({ discountAmount, totalAmount });
});

test("a total in whole yuan stays whole with other prices, also when the quote is opened again, until it is typed", () => {
  const form = roundTotal({ ...formWith({ name: "海报", price: 1260.31 }), discountAmount: 5 });
  const withPrice = (from: QuoteForm, price: number) =>
    keepRounded(changeLine(from, from.items[0]?.id ?? "", { price }));
  // As it is typed
  const cheaper = [1, 12, 1200, 1200.6].reduce(withPrice, form);
  expect(figuresOf(cheaper)).toMatchObject({ discountAmount: 5.6, totalAmount: 1195 });
  expect(figuresOf(withPrice(enterDiscount(cheaper, 5.6), 1300))).toMatchObject({ totalAmount: 1294.4 });

  const opened = formOfQuote(buildQuote(roundTotal(formWith({ name: "海报", price: 1260.31 })), USER, NOW));
  expect(figuresOf(withPrice(opened, 1200.6))).toMatchObject({ discountAmount: 0.6, totalAmount: 1200 });
});

test("products fill an empty last line, then stand under their own category", () => {
  const poster = product({ name: "海报", category: "写真" });
  const form = addProduct(addProduct(formWith({ name: "名片" }, { group: "印刷输出" }), poster, 8), poster, 8);
  expect(form.items.map(({ name, group }) => [name, group])).toEqual([
    ["名片", "常用"],
    ["海报", "印刷输出"],
    ["海报", "写真"],
  ]);
  // The customer reads the groups: the one that a new quote begins with says nothing.
  expect(addProduct(blankForm(""), poster, 8).items).toMatchObject([{ group: "写真" }]);
});

test("another customer brings their own contact, and what was typed stays", () => {
  const customers = [
    customer({ id: "a", name: "启明小学", contact: "周敏", phone: "111" }),
    customer({ id: "b", name: "金石监理", contact: "冯工", phone: "222" }),
  ];
  const first = enterCustomerName(blankForm(""), "启明小学", { customers, products: [] });
  expect(first).toMatchObject({ customerId: "a", contact: "周敏", phone: "111" });
  const second = enterCustomerName({ ...first, phone: "138" }, " 金石监理", { customers, products: [] });
  expect(second).toMatchObject({ customerId: "b", contact: "冯工", phone: "138" });
  const third = enterCustomerName(second, "新客户", { customers, products: [] });
  expect(third).toMatchObject({ customerId: "", contact: "", phone: "138" });
});

test("a quote asks the rate that the customer's order will, unless another one was typed for it", () => {
  const known = {
    customers: [
      customer({ id: "trade", name: "江城广告", discountRate: 95 }),
      customer({ id: "new", name: "明德公司" }),
    ],
    products: [],
  };
  const rates = (first: QuoteForm) => {
    const trade = enterCustomerName(first, "江城广告", known);
    return [trade.discountRate, enterCustomerName(trade, "明德公司", known).discountRate];
  };
  expect([rates(blankForm("")), rates({ ...blankForm(""), discountRate: 85 })]).toEqual([
    [95, 100],
    [85, 85],
  ]);
  // Its name is typed anew, letter by letter.
  const sent = formOfQuote(quote({ customerId: "trade", customerName: "江城广告", discountRate: 100 }));
  const typed = enterCustomerName(enterCustomerName(sent, "江城", known), "江城广告", known);
  expect(typed).toMatchObject({ customerId: "trade", discountRate: 100 });
});

test.each([
  ["启明小学报价单", ""],
  ["启明小学报价单（副本）", ""],
  ["启明小学 报价", ""],
  ["启明小学秋季画册", "启明小学秋季画册"],
])("on the way to another customer the title %s becomes “%s”", (title, kept) => {
  const form = { ...blankForm(""), customerName: "启明小学", title };
  expect(enterCustomerName(form, "金石监理", { customers: [], products: [] }).title).toBe(kept);
  expect(enterCustomerName(form, "启明小学 ", { customers: [], products: [] }).title).toBe(title);
});

const line = { productId: "", group: "写真", name: "海报", spec: "", unit: "张", qty: 2, price: 50, productQty: null };
const CUSTOMERS = [customer({ id: "long", name: "启明小学（东校区）" }), customer({ id: "exact", name: "启明小学" })];

test.each([
  ["启明小学", "启明小学", "exact"],
  ["", "旧客户", "old"],
  ["没见过的", "没见过的", ""],
])("a draft for “%s” is for %s", (draftName, customerName, customerId) => {
  const form = { ...blankForm(""), customerName: "旧客户", customerId: "old" };
  const draft = { title: "", customerName: draftName, items: [line] };
  expect(applyQuoteDraft(form, draft, { customers: CUSTOMERS, products: [] }).form).toMatchObject({
    customerName,
    customerId,
    items: [{ name: "海报", qty: 2, amount: 100 }],
  });
});

test.each([
  [{ target: "total", value: 80 }, { discountAmount: 20, hasTemporaryTotal: true }, 1],
  [{ target: "total", value: 120 }, { discountAmount: 0, hasTemporaryTotal: false }, 2],
  [{ target: "item", value: 50 }, { discountAmount: 0, hasTemporaryTotal: false }, 1],
] as const)("a draft's own price %j", (priceOverride, expected, notices) => {
  const draft = { title: "", customerName: "", items: [line], priceOverride };
  const handed = applyQuoteDraft(blankForm(""), draft, { customers: [], products: [] });
  expect(handed.form).toMatchObject(expected);
  expect(handed.notices).toHaveLength(notices);
  expect(handed.form.temporaryLineId).toBe(priceOverride.target === "item" ? handed.form.items[0]?.id : "");
});

test.each([
  ["the customer's rate", {}, 160],
  ["prices that were agreed on", { hasAgreedPrices: true }, 200],
  ["a price for the one line", { priceOverride: { target: "item", value: 50 } }, 200],
  ["a price for the whole", { priceOverride: { target: "total", value: 150 } }, 150],
  ["a rate that was told", { priceOverride: { target: "rate", value: 70 } }, 140],
] as const)("a draft with %s comes to what its card has told", (_, prices, asked) => {
  const trade = customer({ id: "trade", name: "蓝天广告", discountRate: 80 });
  const lines = [{ ...line, productQty: undefined, qty: 4, amount: 200 }];
  const draft = quoteOf(lines, { customerName: trade.name, customer: trade, source: "local", ...prices });
  const { form } = applyQuoteDraft(blankForm(""), readQuoteDraft(draft)!, { customers: [trade], products: [] });
  expect([draft.due ?? draft.total, figuresOf(form).totalAmount]).toEqual([asked, asked]);
});

test("a quote that was drafted for nobody is headed by no made-up name", () => {
  const draft = readQuoteDraft(quoteOf([], { customerName: "", source: "local" }))!;
  expect(applyQuoteDraft(blankForm(""), draft, { customers: [], products: [] }).form.title).toBe("");
});

test("leaving loses what was typed since the quote was stored, and nothing else", () => {
  const form = { ...formWith({ name: "画册", price: 80 }), customerName: "启明小学 " };
  expect([isUnsaved(blankForm("条款")), isUnsaved(formWith({ price: 80 })), isUnsaved(form)]).toEqual([
    false,
    true,
    true,
  ]);

  const stored = buildQuote(form, USER, NOW);
  const saved = { ...form, stored, title: stored.title };
  expect([isUnsaved(saved), isUnsaved(formOfQuote(stored))]).toEqual([false, false]);
  expect(isUnsaved({ ...saved, validUntil: "2027-03-01" })).toBe(true);
  expect(isUnsaved(changeLine(saved, saved.items[0]?.id ?? "", { price: 81 }))).toBe(true);
});
