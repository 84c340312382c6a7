import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { nowDateTime } from "../../../core/basics/dates";
import type { Order } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import { customer } from "../../../core/records/samples/customer";
import { order, orderItem } from "../../../core/records/samples/order";
import { type OrderDraftForm, readOrderDraft } from "../../../parts/handoff/orderDrafts";
import {
  addLine,
  addProductLine,
  beginningOf,
  blankForm,
  changeLine,
  changeSettlement,
  chooseBusinessDate,
  deleteLine,
  enterRate,
  fingerprint,
  followOrder,
  formOfOrder,
  keepToday,
  nameLineProduct,
  type OrderForm,
  setLineProduct,
} from "./orderForm";
import { applyOrderDraft, clearFormFor } from "./orderHandoffs";
import { dropUnsavedOrder, findOrderOfDraft, findUnsavedOrder, keepUnsavedOrder } from "./unsavedOrder";

const product = { id: "prd_1", name: "名片", category: "印刷", unit: "盒", spec: "", cost: 3, price: 20 } as Product;

test.each<[string, boolean, (form: OrderForm) => OrderForm]>([
  ["an empty line", false, addLine],
  ["a price without a name", false, (form) => changeLine(form, 0, { price: 5 })],
  ["a delivery time", false, (form) => ({ ...form, deliveryAt: "明天" })],
  ["a named line", true, (form) => changeLine(form, 0, { name: "名片" })],
  ["a remark", true, (form) => ({ ...form, remark: "急" })],
  ["a blank remark", false, (form) => ({ ...form, remark: " " })],
])("%s is work that could be lost: %s", (_, isWork, change) => {
  const form = blankForm([]);
  expect(fingerprint(change(form)) !== fingerprint(form)).toBe(isWork);
});

test("a line follows what is typed; a product leaves its quantity and picture alone", () => {
  let form = changeLine(blankForm([]), 0, { name: "喷绘" });
  form = changeLine(form, 0, { copies: 2, qtyExpr: "0.4*0.4", price: 50 });
  expect(form.items[0]).toMatchObject({ qty: 0.32, amount: 16, imageQuery: "喷绘" });
  expect(changeLine(form, 0, { qtyExpr: "0.4*" }).items[0]).toMatchObject({ qtyExpr: "0.4*", qty: 0, amount: 0 });

  form = setLineProduct(changeLine(form, 0, { imageId: "img_1" }), 0, product, 18);
  expect(form.items[0]).toMatchObject({ name: "名片", price: 18, qty: 0.32, imageId: "img_1", imageQuery: "喷绘" });
  expect(addProductLine(addLine(form), product, 20).items).toHaveLength(2);
  expect(deleteLine(form, 0).items).toMatchObject([{ name: "", qty: 1 }]);
});

test("a typed line is the product whose whole name it has, at the customer's price", () => {
  const catalog = [
    { ...product, code: "MP01", active: true },
    { ...product, id: "old", active: false },
  ] as Product[];
  const named = (form: OrderForm, products = catalog) => nameLineProduct(form, 0, products, () => 18).items[0];
  const typed = changeLine(blankForm([]), 0, { name: "名片 ", qtyExpr: "2" });
  expect(named(typed)).toMatchObject({ productId: "prd_1", unit: "盒", price: 18, amount: 36, cost: 3 });
  expect(named(changeLine(typed, 0, { name: "mp01" }))).toMatchObject({ name: "名片", price: 18 });
  expect(named(changeLine(typed, 0, { price: 25 }))).toMatchObject({ productId: "", price: 25 });
  expect(named(changeLine(typed, 0, { name: "名" }))).toMatchObject({ productId: "", price: 0 });
  expect(named(typed, [...catalog, { ...product, id: "other", active: true }])).toMatchObject({ price: 0 });
});

test("an older line without an expression shows its quantity", () => {
  const items = [2, 0].map((qtyPerCopy) => orderItem({ qtyPerCopy, qtyExpr: undefined }));
  expect(formOfOrder(order({ items })).items.map(({ qtyExpr }) => qtyExpr)).toEqual(["2", ""]);
});

test("the amount of an imported line stays until a figure is changed, whatever its price says", () => {
  const imported = formOfOrder(order({ items: [orderItem({ qty: 3, qtyPerCopy: 3, price: 33.33, amount: 100 })] }));
  expect(changeLine(imported, 0, { name: "名片", unit: "盒" }).items[0]).toMatchObject({ unit: "盒", amount: 100 });
  expect(changeLine(imported, 0, { price: 30 }).items[0]).toMatchObject({ amount: 90 });
});

test("an order of an older program, which lacks texts, opens", () => {
  const { customerPhone: _, projectName: __, remark: ___, ...older } = order();
  expect(fingerprint(formOfOrder(older as Order))).toBe(fingerprint(formOfOrder(order())));
});

test("an emptied rate is no discount", () => {
  expect(enterRate(blankForm([]), 0).settlement).toMatchObject({ discountRate: 100, rateTouched: true });
});

const draft = (fields: object) =>
  readOrderDraft({ items: [{ name: "画册", price: 600 }], ...fields }) as OrderDraftForm;
const records = {
  ...{ customers: [customer({ id: "cus_1", name: "蓝天设计院", discountRate: 90 })], products: [], accounts: [] },
  prepaidBy: (id: string) => (id === "cus_1" ? 200 : 0),
};

test("a price for the whole order counts after the customer's discount, and never raises it", () => {
  const given = { customerName: "蓝天设计院" };
  const cheaper = applyOrderDraft(
    blankForm([]),
    draft({ ...given, priceOverride: { target: "total", value: 500 } }),
    records,
  );
  expect(cheaper.form).toMatchObject({
    customerId: "cus_1",
    temporaryPrice: "total",
    settlement: { discountRate: 90, discountAmount: 40 },
  });
  const dearer = applyOrderDraft(
    blankForm([]),
    draft({ ...given, priceOverride: { target: "total", value: 600 } }),
    records,
  );
  expect(dearer.form).toMatchObject({ temporaryPrice: null, settlement: { discountAmount: 0 } });
  expect(dearer.notices[0]).toMatchObject({ type: "error", text: /^整单临时价高于/ });
});

test("a price for one line holds until the user changes what it sells", () => {
  const { form } = applyOrderDraft(blankForm([]), draft({ priceOverride: { target: "item", value: 600 } }), records);
  expect(form).toMatchObject({ temporaryPrice: "item", settlement: { discountRate: 100, rateTouched: true } });
  expect(changeLine(form, 0, { copies: 3 }).temporaryPrice).toBe("item");
  expect(changeLine(form, 0, { price: 5 }).temporaryPrice).toBeNull();
  expect(deleteLine(form, 0).temporaryPrice).toBeNull();
});

test("the day and the remark of a draft are the order's", () => {
  const { form } = applyOrderDraft(blankForm([]), draft({ businessDate: "2024-12-30", remark: "走顺丰" }), records);
  expect([form.businessDate.slice(0, 10), form.isDated, form.remark]).toEqual(["2024-12-30", true, "走顺丰"]);
});

test("a rate that was told is entered as such", () => {
  const { form } = applyOrderDraft(blankForm([]), draft({ priceOverride: { target: "rate", value: 80 } }), records);
  expect(form).toMatchObject({ temporaryPrice: null, settlement: { discountRate: 80, rateTouched: true } });
});

/** 蓝天设计院 is asked 540 and has 200 on the balance. */
test.each<[what: string, paid: [way: string, amount: number | "rest" | null][], entered: string, open: string]>([
  ["all of it", [["现金", "rest"]], "现金 540 0", ""],
  ["a part", [["现金", 300]], "现金 300 0", ""],
  [
    "the balance, then another way",
    [
      ["预存", "rest"],
      ["支付宝", "rest"],
    ],
    "支付宝 340 200",
    "",
  ],
  [
    "a part of the balance",
    [
      ["预存", 50],
      ["现金", "rest"],
    ],
    "现金 490 50",
    "",
  ],
  [
    "the balance alone",
    [["预存", "rest"]],
    "微信 0 200",
    "预存不够付，还差 340.00 元：收了点「收款并保存」，没收点「记账并保存」。",
  ],
  [
    "two ways",
    [
      ["现金", 40],
      ["支付宝", "rest"],
    ],
    "现金 40 0",
    "支付宝的 500.00 元，请保存后到「账目单据」收。",
  ],
  [
    "more than the balance",
    [
      ["预存", 300],
      ["现金", "rest"],
    ],
    "微信 0 0",
    "「预存、现金」还没有算进去：请填上收到的钱。",
  ],
  [
    "something unclear",
    [
      ["现金", 40],
      ["支付宝", null],
    ],
    "微信 0 0",
    "",
  ],
])("a payment that was told is entered, or stands open above the order: %s", (_, paid, entered, open) => {
  const payments = paid.map(([way, amount]) => ({ text: way, way, amount }));
  const { form } = applyOrderDraft(blankForm([]), draft({ customerName: "蓝天设计院", payments }), records);
  const { cash, prepay } = form.settlement;
  expect([`${form.payMethod} ${cash} ${prepay}`, form.openPoints?.texts.join("") ?? ""]).toEqual([entered, open]);
});

test("a draft for nobody takes over a customer who stands there alone, and never that of another order", () => {
  const form = { ...blankForm([]), customerName: "蓝天设计院", customerId: "cus_1" };
  expect(clearFormFor(draft({}), form, []).customerId).toBe("cus_1");
  expect(clearFormFor(draft({}), changeLine(form, 0, { name: "旧行" }), [])).toMatchObject({
    customerName: "",
    customerId: "",
  });
});

test("a draft whose products are gone leaves the lines alone", () => {
  const form = changeLine(blankForm([]), 0, { name: "旧行" });
  const handed = applyOrderDraft(
    form,
    draft({ items: [{ productId: "gone", name: "名片" }], taskName: "画册" }),
    records,
  );
  expect(handed.form).toMatchObject({ taskName: "画册", items: [{ name: "旧行" }] });
  expect(handed.notices).toMatchObject([{ type: "error" }]);
});

beforeEach(() => {
  vi.useFakeTimers();
  const texts = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("an unsaved order is offered to the user who typed it, in the same shop", () => {
  const me = { shopId: "shop_1", userId: "usr_1" };
  const form = changeLine({ ...blankForm([]), customerName: "启明小学" }, 0, { name: "奖状", copies: 40 });
  keepUnsavedOrder(form, me);
  const leftAt = Date.now();
  vi.advanceTimersByTime(90_000);

  expect(findUnsavedOrder({ ...me, userId: "usr_2" })).toBeUndefined();
  expect(findUnsavedOrder({ ...me, shopId: "shop_2" })).toBeUndefined();
  const unsaved = findUnsavedOrder(me);
  expect(unsaved).toMatchObject({ leftAt, about: "启明小学 · 奖状" });
  expect(unsaved?.restore(blankForm([]))).toMatchObject({
    customerName: "启明小学",
    items: [{ name: "奖状", qty: 40 }],
  });

  // Others that are left after it, by a colleague too, take nothing from it and wait for their turn.
  const third = { ...blankForm([]), customerName: "老李" };
  keepUnsavedOrder({ ...blankForm([]), customerName: "蓝天" }, me);
  keepUnsavedOrder(blankForm([]), { ...me, userId: "usr_2" });
  keepUnsavedOrder(third, me);
  keepUnsavedOrder({ ...third, customerName: "老李头" }, me);
  const offered = [];
  for (let next = findUnsavedOrder(me); next; next = findUnsavedOrder(me)) {
    offered.push(next.restore(blankForm([])));
    dropUnsavedOrder(next.orderId);
  }
  expect(offered.map(({ customerName }) => customerName)).toEqual(["启明小学", "蓝天", "老李头"]);
  // Its answer may have been lost: under another id it would be sold twice.
  expect(offered[0]?.orderId).toBe(form.orderId);
});

test("a draft that is taken again after its order was left is the same order, and nothing is left once that is saved", () => {
  const me = { shopId: "shop_1", userId: "usr_1" };
  const take = (given: OrderDraftForm) =>
    applyOrderDraft({ ...blankForm([]), ...findOrderOfDraft(given.id) }, given, records).form;
  const first = take(draft({ id: "odraft_1" }));
  keepUnsavedOrder(first, me);
  const again = take(draft({ id: "odraft_1", remark: "改过" }));
  expect([again.orderId, again.paymentId]).toEqual([first.orderId, first.paymentId]);
  expect(take(draft({ id: "odraft_2" })).orderId).not.toBe(first.orderId);
  expect(take(draft({})).orderId).not.toBe(first.orderId);
  keepUnsavedOrder(again, me);
  dropUnsavedOrder(again.orderId);
  expect(findUnsavedOrder(me)).toBeUndefined();
});

test("an order that was typed again and saved since it was left is named where the first is offered", () => {
  const me = { shopId: "shop_1", userId: "usr_1" };
  vi.setSystemTime(new Date("2026-03-10T10:00:30"));
  keepUnsavedOrder(changeLine(blankForm([]), 0, { name: "奖状", copies: 40 }), me);
  const items = [orderItem({ name: "奖状", qty: 40 })];
  const twinOf = (fields: Partial<Order>) =>
    findUnsavedOrder(me, [order({ customerName: "散客", items, createdAt: "2026-03-10 10:05:00", ...fields })])?.twin;
  expect(twinOf({ code: "GD7" })?.code).toBe("GD7");
  expect(twinOf({ createdAt: "2026-03-10 09:59:00" })).toBeUndefined();
  expect(twinOf({ customerName: "蓝天" })).toBeUndefined();
  expect(twinOf({ items: [orderItem({ name: "奖状", qty: 41 })] })).toBeUndefined();
});

test("an unsaved order comes back with its deposit, its agreed price and the invoice it needs", () => {
  const me = { shopId: "shop_1", userId: "usr_1" };
  const typed = changeLine({ ...blankForm([]), needInvoice: true }, 0, { name: "展架", price: 300 });
  const paid = { discountAmount: 20, cash: 100, kind: "deposit" } as const;
  const tried = { code: "GD7", at: nowDateTime() };
  const form: OrderForm = { ...changeSettlement(typed, paid), temporaryPrice: "total", isDated: true, tried };
  keepUnsavedOrder(form, me);
  const restore = () => findUnsavedOrder(me)?.restore(blankForm([]));
  const { settlement, temporaryPrice, needInvoice } = form;
  expect(restore()).toMatchObject({ settlement, temporaryPrice, needInvoice, tried });
  // Tomorrow its money is tomorrow's.
  vi.advanceTimersByTime(24 * 3_600_000);
  expect(restore()?.tried).toBeUndefined();
});

test.each([
  [{}, "2026-03-11 08:30", "2026-03-11 18:00"],
  [{ deliveryAt: "下周一" }, "2026-03-11 08:30", "下周一"],
  [{ isDated: true }, "2026-03-10 16:00", "2026-03-10 18:00"],
  [{ stored: order() }, "2026-03-10 16:00", "2026-03-10 18:00"],
])(
  "an order that was left overnight belongs to the day on which it is saved, unless somebody dated it: %j",
  (more, day, delivery) => {
    vi.setSystemTime(new Date(2026, 2, 10, 16, 0));
    const form = { ...blankForm([]), ...more };
    vi.setSystemTime(new Date(2026, 2, 11, 8, 30));
    expect(keepToday(form)).toMatchObject({ businessDate: day, deliveryAt: delivery });
  },
);

test("a draft that cannot be read is gone, and one that lacks something is filled up", () => {
  const keep = (text: string) => localStorage.setItem("velmora.newOrder.draft.v1", text);
  const nobody = { shopId: "", userId: "" };
  keep("{");
  expect(findUnsavedOrder(nobody)).toBeUndefined();
  expect(localStorage.getItem("velmora.newOrder.draft.v1")).toBeNull();

  keep(JSON.stringify({ ...nobody, discountRate: 0, items: [] }));
  const restored = findUnsavedOrder(nobody)?.restore(blankForm([]));
  expect(restored).toMatchObject({ items: [{ qty: 1 }], payMethod: "微信", settlement: { discountRate: 100 } });
});

test("an order of last month was not delivered today, unless somebody says so", () => {
  const form = { ...blankForm([]), businessDate: "2025-03-09 10:00", deliveryAt: "2025-03-09 18:00" };
  expect(chooseBusinessDate(form, "2025-02-12 09:00").deliveryAt).toBe("2025-02-12 18:00");
  const promised = { ...form, deliveryAt: "2025-03-10 12:00" };
  expect(chooseBusinessDate(promised, "2025-02-12 09:00").deliveryAt).toBe("2025-03-10 12:00");
});

test("an order that a colleague takes money for keeps what is typed here, and their money", () => {
  const [sign, poster] = [orderItem({ name: "招牌" }), orderItem({ name: "海报" })];
  const opened = order({ items: [sign], totalAmount: 100, unpaidAmount: 100, payMethod: "微信", accountId: "wechat" });
  const begun = beginningOf(opened, undefined);
  const typed = addLine(changeSettlement({ ...begun.form, taskName: "开业" }, { cash: 30, isTyped: true }), poster);
  const collected = { ...opened, receivedAmount: 50, unpaidAmount: 50, payMethod: "现金", accountId: "drawer" };
  const paid = followOrder(typed, begun, { ...collected, requirement: "加急" });
  expect(paid).toMatchObject({ taskName: "开业", requirement: "加急", payMethod: "现金", accountId: "drawer" });
  expect(paid.items.map(({ name }) => name)).toEqual(["招牌", "海报"]);
  expect(paid.settlement).toEqual(formOfOrder(collected).settlement);

  const noted = followOrder(typed, begun, { ...opened, requirement: "加急" });
  expect(noted).toMatchObject({ requirement: "加急", settlement: { cash: 30, keptWipe: null } });
});

test("the price that is typed here and the number that a colleague has typed make one line", () => {
  const cards = changeLine(blankForm([]), 0, { name: "名片", copies: 8, qtyExpr: "1", price: 10 });
  const opened = order({ items: [...cards.items], totalAmount: 80, unpaidAmount: 80 });
  const begun = beginningOf(opened, undefined);
  const cheaper = changeLine(begun.form, 0, { price: 9 });
  const follow = (items: OrderForm["items"]) => followOrder(cheaper, begun, { ...opened, items: [...items] }).items;
  expect(follow(changeLine(cards, 0, { copies: 12 }).items)).toMatchObject([{ qty: 12, price: 9, amount: 108 }]);
  expect(follow(changeLine(cards, 0, { copies: 12, price: 11 }).items)).toMatchObject([{ qty: 8, price: 9 }]);
});

test("a new order that had arrived keeps its money, and what was typed since", () => {
  const form = changeLine(blankForm([]), 0, { name: "展架", price: 100 });
  const stored = order({ items: [...form.items], totalAmount: 100, receivedAmount: 100, unpaidAmount: 0 });
  const typed = { ...changeLine(form, 0, { price: 120 }), remark: "自提" };
  for (const begun of [{ form, order: stored }, beginningOf(undefined, stored)]) {
    const followed = followOrder(typed, begun, stored);
    expect(followed).toMatchObject({ remark: "自提", stored, settlement: { cash: 100 }, items: [{ price: 120 }] });
    expect(followed.items).toHaveLength(1);
  }
});
