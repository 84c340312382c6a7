/*
 * Pins down how drafts and edit requests from the assistant become values in the order, product,
 * customer and expense editors. The functions under test get plain values and sample records and
 * are judged by what they return. An order draft passes through `readOrderDraft` first, and its
 * lines, customer and price are then worked out separately. The later tests cover changes to
 * existing records, where the user's own input and permissions limit what is taken over.
 */
import { describe, expect, test } from "vitest";
import { orderTotals } from "../../core/orderMath";
import { customer } from "../../core/records/samples/customer";
import { expense } from "../../core/records/samples/money";
import { orderItem } from "../../core/records/samples/order";
import { product } from "../../core/records/samples/product";
import {
  applyPriceOverride,
  cancelPriceOverride,
  canTakeOrderDraft,
  countOpenPrices,
  draftItemsToOrderItems,
  matchDraftCustomer,
  pickOrderEditFields,
  readOrderDraft,
} from "./orderDrafts";
import { mergeCustomerDraft, mergeExpenseDraft, productFromDraft, takeEditRequest } from "./recordDrafts";

/**
 * Price 30 and the fixed performance of 2 per unit are the numbers behind the amounts expected
 * below.
 */
const board = product({
  id: "p1",
  name: "KT板",
  spec: "5mm",
  unit: "平方米",
  price: 30,
  cost: 9,
  perfType: "fixed",
  perfValue: 2,
});

describe("the lines of an order draft", () => {
  const linesOf = (items: unknown) => draftItemsToOrderItems(readOrderDraft({ items }) ?? { items: [] }, [board]);

  test("take the product's data, the draft's price and the typed quantity", () => {
    // The typed 1.2*2.4 = 2.88 beats the `qtyPerCopy` of 1. Two copies make 5.76, at the draft's
    // price of 25 that is 144, and the performance is 5.76 * 2 = 11.52.
    const [line] = linesOf([{ productId: "p1", name: "板", copies: 2, qtyExpr: "1.2*2.4", qtyPerCopy: 1, price: 25 }]);
    expect(line).toMatchObject({ name: "KT板", spec: "5mm", cost: 9, qtyPerCopy: 2.88, qty: 5.76, amount: 144 });
    expect(line?.performance).toBe(11.52);
    // With nothing but a product id, the product's own price and a quantity of 1 fill the gaps.
    expect(linesOf([{ productId: "p1" }])).toMatchObject([{ price: 30, qty: 1, amount: 30 }]);
  });

  test("stay without a product, and go when their product is gone", () => {
    // Three items give two lines: the unknown product id drops its line, while null becomes an
    // empty line with quantity 1. The price "1.5" is read as a number, so 3 * 1.5 = 4.5.
    expect(linesOf([{ productId: "sold out" }, { name: "图纸", qty: 3, price: "1.5" }, null])).toMatchObject([
      { name: "图纸", category: "文件下单", unit: "张", qtyExpr: "3", qty: 3, amount: 4.5, perfType: "none" },
      { name: "", qty: 1, amount: 0 },
    ]);
  });

  test("are not multiplied by copies that their quantity holds already", () => {
    const [all, typed] = linesOf([
      { name: "图纸", copies: 3, qtyPerCopy: 12, qty: 36, qtyExpr: "36", price: 12 },
      { name: "图纸", copies: 3, qtyPerCopy: 12, qty: 36, qtyExpr: "6*2", price: 12 },
    ]);
    // "36" equals the whole quantity, so it is brought back to 12 for each of the 3 copies; taken
    // as it stands it would give 108.
    expect(all).toMatchObject({ qtyExpr: "12", qty: 36, amount: 432 });
    // "6*2" is already the quantity of one copy and stays as typed: 12 * 3 = 36.
    expect(typed).toMatchObject({ qtyExpr: "6*2", qty: 36, amount: 432 });
  });

  test("without a price are counted, so that nobody takes 0 for one", () => {
    // Only the first counts: the second has a price, and the third has no `gapKey` to mark its
    // price as open.
    const items = [{ name: "图纸", gapKey: "a" }, { name: "叠图", gapKey: "b", price: 2 }, { name: "赠品" }];
    expect(countOpenPrices(readOrderDraft({ items }) ?? { items: [] })).toBe(1);
  });

  test("come with a picture of the file only where it is one", () => {
    const picture = { width: 3, height: 2, bytes: 9, keyword: "标书.pdf" };
    const readPreview = (url: unknown) => readOrderDraft({ preview: { ...picture, url } })?.preview;
    expect(readPreview("data:image/jpeg;base64,AA")).toEqual({ ...picture, url: "data:image/jpeg;base64,AA" });
    expect([readPreview("https://example.com/a.jpg"), readPreview(null)]).toEqual([undefined, undefined]);
  });

  test("are none in a draft that is no draft", () => {
    // Something that is not an object gives null, but an object with unusable items is still a
    // draft, with an empty list.
    expect([readOrderDraft(null), readOrderDraft("x"), readOrderDraft({ items: "x" })?.items]).toEqual([
      null,
      null,
      [],
    ]);
  });
});

describe("the customer of a draft", () => {
  // The blank name must never match, though it is contained in any text with a space. "晨光广告" is
  // also the beginning of a longer name, so an exact match has to win over a partial one.
  const customers = [
    customer({ id: "blank", name: " " }),
    customer({ id: "short", name: "晨光广告", discountRate: 80, phone: "1", contact: "李" }),
    customer({ id: "long", name: "晨光广告装饰公司", discountRate: 90 }),
    customer({ id: "a", name: "蓝天设计院" }),
    customer({ id: "b", name: "红叶设计院" }),
    customer({ id: "c", name: "李明" }),
  ];
  const match = (customerName: string, rateTouched = false) =>
    matchDraftCustomer({ customerName }, { customers, customerId: "long", rateTouched });

  // One wrong character inside the name (汁 for 计) is forgiven, a different last one (所 for 院) is
  // not. A known name within a longer one counts for 蓝天设计院, but not for the two characters of 李明.
  test.each([
    ["晨光广告", "short"],
    ["晨光广告装饰", "long"],
    ["苏州蓝天设计院", "a"],
    ["蓝天设汁院", "a"],
    ["绿地物业", null],
    ["蓝天设计所", null],
    ["李明峰", null],
    ["  ", null],
  ])("called “%s” is %s", (name, id) => {
    expect(match(name).customerId).toBe(id);
  });

  // A checked name matches only when it is equal in full; the id merely decides between customers
  // of the same name. So "long" does not help a name that is cut short, and 散客 stays without a
  // customer even where a record is called that.
  test.each([
    ["晨光广告", "", "short"],
    ["晨光广告", "twin", "twin"],
    ["晨光广告装饰", "", null],
    ["晨光广告装饰", "long", null],
    ["散客", "", null],
  ])("that the user has checked as “%s” (%s) is nobody else: %s", (customerName, customerId, id) => {
    const checked = { customerName, customerId, isCustomerChecked: true };
    const known = [...customers, customer({ id: "twin", name: "晨光广告" }), customer({ id: "walk", name: "散客" })];
    const found = matchDraftCustomer(checked, { customers: known, customerId: "", rateTouched: false });
    expect([found.customerId, found.customerName]).toEqual([id, customerName]);
  });

  // Two of three characters agree here, which would be enough for a wrong match if one differing
  // character were forgiven in short names as well.
  test("of three characters is nobody else's with another one", () => {
    const teachers = [customer({ id: "li", name: "李老师" })];
    const found = matchDraftCustomer(
      { customerName: "孙老师" },
      { customers: teachers, customerId: "", rateTouched: false },
    );
    expect(found).toMatchObject({ customerId: null, customerName: "孙老师" });
  });

  test("brings its discount, unless the user has set one", () => {
    expect(match("晨光广告")).toMatchObject({ discountRate: 80, customerDiscountRate: 80, phone: "1", contact: "李" });
    // Null leaves the rate that the user has set, while the customer's own rate is still reported.
    expect(match("晨光广告", true)).toMatchObject({ discountRate: null, customerDiscountRate: 80 });
    expect(match("绿地物业")).toMatchObject({
      customerName: "绿地物业",
      discountRate: 100,
      customerDiscountRate: null,
    });
    // An empty name changes nothing, so the 90 comes from the customer already chosen, "long".
    expect(match("")).toMatchObject({ customerName: null, discountRate: null, customerDiscountRate: 90 });
  });
});

describe("a price for one order", () => {
  const lines = (amount: number) => [orderItem({ amount })];

  // The discount amount is what remains after the rate: 600 at 90 % is 540, and 540 - 500 = 40.
  test.each([
    [600, 90, 500, 40],
    [100, 100, 100, 0],
    // 170.085 yuan before rounding: the cent must not turn up in the total.
    [200.1, 85, 160, 10.08],
  ])("on lines of %s at %s %% brings the order to exactly %s", (amount, discountRate, value, discountAmount) => {
    expect(applyPriceOverride(lines(amount), { target: "total", value }, discountRate)).toEqual({ discountAmount });
    // Feeding the result back into `orderTotals` ties the two calculations together, so that a
    // change of rounding in one of them shows up here.
    expect(orderTotals(lines(amount), { discountRate, discountAmount }).totalAmount).toBe(value);
  });

  test("is not applied above the price of the lines, and ends the discount when it stands in a line", () => {
    // The limit is the price after the discount: 600 equals the lines but lies above 540.
    expect(applyPriceOverride(lines(600), { target: "total", value: 600 }, 90)).toEqual({ tooHigh: true });
    expect(applyPriceOverride(lines(600), { target: "item", value: 5 }, 90)).toEqual({
      discountRate: 100,
      rateTouched: true,
      discountAmount: 0,
    });
    expect(applyPriceOverride(lines(600), undefined, 90)).toEqual({});
  });

  // Only an active override resets the discount amount. An inactive one leaves the 5, which may be
  // the user's own.
  test("is cancelled once", () => {
    const cancelled = cancelPriceOverride({ active: true, discountAmount: 40 });
    expect(cancelled).toEqual({ active: false, discountAmount: 0, cancelled: true });
    expect(cancelPriceOverride({ active: false, discountAmount: 5 })).toMatchObject({
      discountAmount: 5,
      cancelled: false,
    });
  });
});

test("order entry takes a draft only when nothing would be lost", () => {
  expect([
    canTakeOrderDraft({ dirty: false }),
    canTakeOrderDraft({ dirty: true }),
    canTakeOrderDraft({ editId: "o1", dirty: false }),
  ]).toEqual([true, false, false]);
});

// The empty task name counts as a change, since it clears the field. Without `before` nothing is
// held back, so 李 is replaced. An empty order id matches nothing, not even another empty one.
test("a change of an order reaches that order only, with the fields that it names", () => {
  const handoff = { orderId: "o1", fields: { contact: "王", taskName: "" } };
  const picked = { next: handoff.fields, labels: ["任务名", "联络人"], held: {} };
  expect(pickOrderEditFields("o1", handoff, { contact: "李" })).toEqual(picked);
  expect(pickOrderEditFields("o2", handoff, {})).toBeNull();
  expect(pickOrderEditFields("", { ...handoff, orderId: "" }, {})).toBeNull();
});

// A field is held only if it differs both from what it was when the change was prepared and from
// the new value. Spaces at the end do not count, and an unknown earlier value holds nothing back.
test.each([
  ["as it was", "老板改的", "老板改的", "taken"],
  ["as it was, but for a space", "老板改的 ", "老板改的", "taken"],
  ["still empty", "", "", "taken"],
  ["written since", "不要动", "老板改的", "held"],
  ["written where nothing was", "不要动", "", "held"],
  ["emptied since", "", "老板改的", "held"],
  ["changed to the same by hand", "加急", "老板改的", "taken"],
  ["not known from before", "不要动", undefined, "taken"],
])("a change of a remark that is %s is %s: %s", (_, remark, before, end) => {
  const handoff = { orderId: "o1", fields: { remark: "加急", contact: "王" }, before: { remark: before, contact: "" } };
  const picked = pickOrderEditFields("o1", handoff, { remark, contact: "" });
  expect(picked?.held).toEqual(end === "held" ? { remark: "加急" } : {});
  // Holding the remark does not stop the contact: each field is decided by itself.
  expect(picked?.next).toEqual(end === "held" ? { contact: "王" } : handoff.fields);
});

// The new code continues the highest number found at the end of the codes, whatever stands before
// it: SP0337 leads to 338. After 9999 the number grows to five digits, but an existing 253510000
// does not push the next one to 10001.
test.each([
  [["SP0337", "25350012"], "25350338"],
  [["ABC-9999"], "253510000"],
  [["253510000", "25350001"], "25350002"],
  [["25350337", "X0001 25350338"], "25350339"],
  [["无编号"], "25350001"],
])("beside the products %j a new one gets the code %s", (codes, code) => {
  const products = codes.map((each) => product({ code: each }));
  expect(productFromDraft({ name: "名片" }, products).code).toBe(code);
});

test("editors take from a draft what they can hold", () => {
  // The text "40" becomes a number, the empty unit and the null cost give way to defaults, and a
  // draft cannot make a product inactive.
  expect(productFromDraft({ name: " 名片 ", price: "40", unit: "", cost: null, active: false }, [])).toMatchObject({
    name: "名片",
    price: 40,
    unit: "个",
    category: "黑白打印",
    cost: 0,
    active: true,
  });
  const form = expense({ amount: 0, accountId: "acc_1" });
  // False is a real value and is taken, whereas the unreadable date, the list as payee, the null
  // account and the foreign id leave the form as it was.
  const draft = { amount: 120, date: "下周一", settled: false, payee: ["x"], accountId: null, id: "other" };
  expect(mergeExpenseDraft(form, draft)).toEqual({ ...form, amount: 120, settled: false });
  const person = customer({ name: "" });
  expect(mergeCustomerDraft(person, { name: "晨光", level: "gold", creditDays: 0, prices: [] })).toEqual({
    ...person,
    name: "晨光",
    creditDays: 0,
  });
});

test("an edit request changes what its user sees in the editor, in its kind, and no other record", () => {
  const [sees, seesNothing] = [() => true, () => false];
  const stored = customer({ id: "c1", discountRate: 90, creditCustomer: undefined, remark: "老客户" });
  // "85" can be read as a number, but the number 138 is not taken for a phone text. The other id,
  // the level and the unknown `x` must not get through.
  const values = { id: "c2", name: "晨光", discountRate: "85", creditCustomer: true, phone: 138, level: "gold", x: 1 };
  const renamed = { ...stored, name: "晨光" };
  expect(takeEditRequest.customer(stored, values, sees)).toEqual({
    ...renamed,
    discountRate: 85,
    creditCustomer: true,
  });
  // The discount rate and the credit setting need a permission; the name does not.
  expect(takeEditRequest.customer(stored, values, seesNothing)).toEqual(renamed);

  const card = product({ cost: 2, price: 5, perfType: "fixed", perfValue: 1 });
  const prices = { price: "6.5", cost: 0, perfType: "rate", stock: "许多", builtin: true };
  // A cost of 0 is taken as a value. Without the permission, cost and performance type stay, and
  // only the price changes.
  expect(takeEditRequest.product(card, prices, sees)).toEqual({ ...card, price: 6.5, cost: 0, perfType: "rate" });
  expect(takeEditRequest.product(card, prices, seesNothing)).toEqual({ ...card, price: 6.5 });
});
