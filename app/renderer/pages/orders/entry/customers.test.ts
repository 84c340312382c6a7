import { expect, test } from "vitest";
import { otherDebt } from "../../../core/customers";
import { customer, prepay } from "../../../core/records/samples/customer";
import { order, orderItem, payment } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import {
  chooseContact,
  contactsOf,
  creditWith,
  enterContact,
  enterCustomerName,
  findNewPrices,
  moneyTakenAlong,
  prepayGoingBack,
  suggestCustomers,
  tellOtherOwner,
  withUsualPrices,
} from "./customers";
import { blankForm, changeSettlement, formOfOrder, type OrderForm } from "./orderForm";
import { enterReceived } from "./settlement";

const school = customer({ id: "cus_s", name: "蓝天小学", phone: "111", discountRate: 90 });
const office = customer({ id: "cus_o", name: "蓝天", phone: "222", group: "设计院", active: false });
const orders = [
  order({ customerName: "晨光广告", customerPhone: "333" }),
  order({ customerName: "散客", customerPhone: "444" }),
  order({ customerName: "蓝天", customerPhone: "555" }),
];
const known = { customers: [school, office], orders, products: [] };

/** The form after each further letter of the name. */
const typeName = (name: string, form = blankForm([])) =>
  [...name].reduce((typed, _, index) => enterCustomerName(typed, name.slice(0, index + 1), known), form);

test.each([
  ["an archived customer", "蓝天小学", { customerId: "cus_s", customerPhone: "111" }, 90],
  ["a name that begins like another customer's", "蓝天小学二部", { customerId: "", customerPhone: "" }, 100],
  ["a name that only orders know", "晨光广告", { customerId: "", customerPhone: "333" }, 100],
])("%s brings what belongs to it", (_, name, fields, discountRate) => {
  expect(typeName(name)).toMatchObject({ ...fields, settlement: { discountRate } });
});

test("what the user typed or agreed on stays, but prepaid money goes with the customer", () => {
  const paid = { cash: 30, prepay: 50, discountAmount: 40, discountRate: 95, rateTouched: true };
  const form: OrderForm = {
    ...changeSettlement(typeName("蓝天"), paid),
    customerPhone: "999",
    temporaryPrice: "total",
  };
  expect(enterCustomerName(form, "蓝天小学", known)).toMatchObject({
    customerPhone: "999",
    temporaryPrice: "total",
    settlement: { cash: 30, prepay: 0, discountAmount: 40, discountRate: 95 },
  });
  // Named last, a customer with a rate of their own does not change what was agreed and paid.
  const items = [orderItem({ qty: 5, price: 35, amount: 175 })];
  const agreed = changeSettlement({ ...blankForm([]), items, temporaryPrice: "total" }, { discountAmount: 10 });
  expect(enterCustomerName(agreed, "蓝天小学", known)).toMatchObject({
    customerId: "cus_s",
    settlement: { discountRate: 100, discountAmount: 10 },
  });
  const rated = changeSettlement(blankForm([]), { discountRate: 80, rateTouched: true });
  for (const name of ["蓝天小学", "新客户"]) {
    expect(enterCustomerName(rated, name, known).settlement.discountRate).toBe(80);
  }
});

test("a stored order gets its deduction back with its customer, unless other money was typed meanwhile", () => {
  const stored = order({ customerId: "cus_s", customerName: "蓝天小学", receivedAmount: 300, prepayAmount: 70 });
  const moved = enterCustomerName(formOfOrder(stored), "蓝天", known);
  expect(moved.settlement).toMatchObject({ cash: 230, prepay: 0 });
  expect(prepayGoingBack(moved)).toBe(70);
  const back = enterCustomerName(moved, "蓝天小学", known);
  expect(back.settlement).toEqual(formOfOrder(stored).settlement);
  expect(prepayGoingBack(back)).toBe(0);
  const paid = changeSettlement(moved, enterReceived(moved.settlement, 300));
  expect(enterCustomerName(paid, "蓝天小学", known).settlement).toMatchObject({ cash: 300, prepay: 0 });
});

test.each([
  ["money that the customer before paid later is told", {}, 80],
  ["money that a walk-in paid is not", { customerName: "散客" }, 0],
  ["a better name takes nothing along", { customerId: "cus_o" }, 0],
])("%s", (_, before, amount) => {
  const counter = payment({ amount: 20, createdAt: "2025-03-01 10:00:00" });
  const later = payment({ id: "pay_2", amount: 80, createdAt: "2025-03-09 10:00:00" });
  const stored = order({
    ...{ customerName: "江城印务", createdAt: counter.createdAt, receivedAmount: 100, payments: [counter, later] },
    ...before,
  });
  const now = payment({ id: "pay_3", amount: 5, createdAt: "2025-03-10 10:00:00" });
  const moved = { customerId: "cus_o", customerName: "蓝天", updatedAt: now.createdAt };
  const edited = { ...stored, ...moved, receivedAmount: 105, payments: [counter, later, now] };
  expect(moneyTakenAlong(stored, edited)).toBe(amount);
  expect(moneyTakenAlong(stored, { ...stored, ...moved, receivedAmount: 20 })).toBe(0);
});

test("somebody of the customer that was chosen by mistake does not stay with the right one", () => {
  const contacts = [{ id: "1", name: "王芳", phone: "138", dept: "", duty: "", remark: "" }];
  const withPeople = { ...known, customers: [{ ...school, contacts }, office] };
  const form = { ...typeName("蓝天小学"), contact: "王芳", customerPhone: "138" };
  expect(enterCustomerName(form, "蓝天", withPeople)).toMatchObject({ contact: "", customerPhone: "222" });
  const visitor = { ...form, contact: "路过的人", customerPhone: "999" };
  expect(enterCustomerName(visitor, "蓝天", withPeople)).toMatchObject({ contact: "路过的人", customerPhone: "999" });
});

test("a price that was agreed with the customer before goes, one that was typed stays", () => {
  const card = product({ id: "card", price: 30 });
  const prices = [{ productId: "card", price: 12 }];
  const withPrices = { ...known, products: [card], customers: [{ ...school, prices }, office] };
  const line = orderItem({ productId: "card", qty: 1, price: 12 });
  const form = { ...typeName("蓝天小学"), items: [line, { ...line, price: 15 }] };
  const pricesOf = (next: OrderForm) => next.items.map(({ price, amount }) => [price, amount]);
  expect(pricesOf(enterCustomerName(form, "蓝天", withPrices))[0]).toEqual([30, 30]);
  expect(pricesOf(enterCustomerName(form, "蓝天", withPrices))[1]?.[0]).toBe(15);
  // Whoever comes to the counter is often asked for their name last.
  const walkIn = { ...blankForm([]), items: [{ ...line, price: 30 }] };
  expect(pricesOf(enterCustomerName(walkIn, "蓝天小学", withPrices))).toEqual([[12, 12]]);
  const stored = changeSettlement({ ...form, stored: order({}) }, { discountRate: 90, rateTouched: true });
  for (const name of ["蓝天", "蓝天小学（三年级）"]) {
    const { items, settlement } = enterCustomerName(stored, name, withPrices);
    expect([items, settlement.discountRate]).toEqual([form.items, 90]);
  }
});

test("a price that was changed since the order was begun is told, and never of a line whose price was typed", () => {
  const card = product({ id: "card", price: 28 });
  const lineOf = (price: number) => orderItem({ productId: "card", name: "名片", price });
  const form = { ...typeName("蓝天"), items: [lineOf(28), lineOf(25), lineOf(30.5)] };
  const before = { ...known, products: [card] };
  const now = { ...before, products: [{ ...card, price: 30.5 }] };
  const news = [{ line: 0, name: "名片", price: 30.5, was: 28 }];
  expect(findNewPrices(form, before, now)).toEqual(news);
  // It was left half typed, and the price changed before it is taken up again.
  expect(findNewPrices(withUsualPrices(form, before), now, now)).toEqual(news);
  expect(findNewPrices({ ...form, stored: order() }, before, now)).toEqual([]);
  // The customer's own price is what counts for them.
  const agreed = { ...office, prices: [{ productId: "card", price: 28 }] };
  const withPrices = { customers: [school, agreed] };
  expect(findNewPrices(form, { ...before, ...withPrices }, { ...now, ...withPrices })).toEqual([]);
});

test("the same name again changes nothing, unless the archive has come to know it", () => {
  const agreed = { discountRate: 85, rateTouched: true, cash: 80 };
  const regular = changeSettlement({ ...blankForm([]), customerName: "晨光广告" }, agreed);
  expect(enterCustomerName(regular, "晨光广告", known)).toBe(regular);
  const archived = { ...regular, customerName: "蓝天" };
  expect(enterCustomerName(archived, "蓝天", known)).toMatchObject({ customerId: "cus_o", settlement: agreed });
});

test.each([
  ["lt", ["蓝天小学 111", "蓝天 设计院 · 停用 · 222"]],
  ["晨光", ["晨光广告 333"]],
  ["散客", []],
])("typing %s offers %j", (typed, offers) => {
  expect(suggestCustomers(typed, known).map(({ name, detail }) => `${name} ${detail}`)).toEqual(offers);
});

test("of many customers that fit the latest visitors are offered first", () => {
  const customers = Array.from({ length: 20 }, (_, place) => customer({ id: `cus_${place}`, name: `王 ${place}` }));
  const visits = [order({ customerName: "王 19" })];
  expect(suggestCustomers("王", { ...known, customers, orders: visits })[0]?.id).toBe("cus_19");
});

test("whoever may not open the archive finds customers by name, and gets no telephone numbers", () => {
  const hidden = { ...known, hidesPhones: true };
  expect(suggestCustomers("", hidden).map(({ name, phone, detail }) => [name, phone, detail])).toEqual([
    ["蓝天小学", "", "ltxx"],
    ["蓝天", "", "设计院 · 停用"],
    ["晨光广告", "", "cggg"],
  ]);
  // The order of a colleague had it from the archive.
  expect(enterCustomerName(typeName("蓝天小学"), "蓝天", hidden)).toMatchObject({ customerPhone: "" });
  // The one on a stored order stays with whom it is for.
  const stored = formOfOrder(order({ customerId: "cus_s", customerName: "蓝天小学", customerPhone: "999" }));
  const moved = enterCustomerName(stored, "蓝天", hidden);
  expect([moved, enterCustomerName(moved, "蓝天小学", hidden)].map((form) => form.customerPhone)).toEqual(["", "999"]);
});

test("of two customers of one name the order is for the one that was picked", () => {
  const twin = { ...school, id: "cus_t", code: "KH0008", contact: "王芳", phone: "777", discountRate: 100 };
  const copy = { ...twin, id: "cus_copy", code: "KH0009" };
  const both = { ...known, customers: [school, twin, copy] };
  const offers = suggestCustomers("蓝天小学", both);
  expect(offers.map(({ detail }) => detail)).toEqual(["111", "KH0008 · 王芳 · 777", "KH0009 · 王芳 · 777"]);
  const prepays = [prepay({ customerId: "cus_copy", amount: 300 })];
  expect(suggestCustomers("蓝天小学", { ...both, prepays })[2]?.detail).toBe("预存 300.00 · KH0009 · 王芳 · 777");
  const first = enterCustomerName(blankForm([]), "蓝天小学", both);
  expect(first).toMatchObject({ customerId: "cus_s", customerPhone: "111", settlement: { discountRate: 90 } });
  const second = enterCustomerName(first, "蓝天小学", both, offers[1]?.id);
  expect(second).toMatchObject({ customerId: "cus_t", customerPhone: "777", settlement: { discountRate: 100 } });
});

test("a customer who was renamed is offered once, also by the name before, and with nobody else's phone", () => {
  const archive = [
    customer({ id: "sun", name: "阳光实验小学" }),
    customer({ id: "east", name: "东方广告", phone: "139", createdAt: "2025-01-01 08:00:00" }),
    customer({ id: "west", name: "东方广告", contact: "李工", createdAt: "2025-02-01 08:00:00" }),
  ];
  const orders = [
    order({ customerId: "sun", customerName: "阳光小学", customerPhone: "138" }),
    order({ customerId: "east", customerName: "东方广告", customerPhone: "139" }),
  ];
  const shop = { customers: archive, orders, products: [] };
  const offers = (typed: string) => suggestCustomers(typed, shop).map(({ id, name, detail }) => [id, name, detail]);
  expect(offers("阳光")).toEqual([["sun", "阳光实验小学", "138"]]);
  expect(offers("阳光小学")).toEqual([["sun", "阳光实验小学", "原名 阳光小学 · 138"]]);
  expect(offers("东方")).toEqual([
    ["east", "东方广告", "139"],
    ["west", "东方广告", "李工"],
  ]);
  expect(enterCustomerName(blankForm([]), "东方广告", shop, "west")).toMatchObject({ customerPhone: "" });
});

test("an order stays with a renamed customer until the one who has the name now is picked", () => {
  const customers = [customer({ id: "old", name: "阳光实验小学" }), customer({ id: "new", name: "阳光小学" })];
  const stored = { ...blankForm([]), customerId: "old", customerName: "阳光小学" };
  const shop = { customers, orders: [], products: [] };
  const typed = enterCustomerName(stored, "阳光小学", shop);
  expect([typed.customerId, tellOtherOwner(typed, customers)]).toEqual([
    "old",
    expect.stringContaining("本单记在「阳光实验小学」名下"),
  ]);
  const picked = enterCustomerName(stored, "阳光小学", shop, "new");
  expect([picked.customerId, tellOtherOwner(picked, customers)]).toEqual(["new", ""]);
});

test("a unit's contacts are its archive's, then those of its own orders, the newest first", () => {
  const unit = {
    ...school,
    contact: "林晓",
    contacts: [{ id: "1", name: "王芳", phone: "138", dept: "教务处", duty: "", remark: "" }],
  };
  const contacts = contactsOf("蓝天小学", unit, [
    order({ customerName: "蓝天小学", contact: "早", createdAt: "2025-01-01 08:00:00" }),
    order({ customerName: "改过名", customerId: "cus_s", contact: "晚", createdAt: "2025-02-01 08:00:00" }),
    order({ customerName: "蓝天小学", customerId: "cus_other", contact: "别人" }),
    order({ customerName: "蓝天小学", contact: "林晓" }),
  ]);
  expect(contacts.map(({ name }) => name)).toEqual(["林晓", "王芳", "晚", "早"]);
  expect(contactsOf("散客", undefined, [order({ contact: "路人" })])).toEqual([]);

  const form = { ...blankForm([]), customerPhone: "111" };
  expect(chooseContact(form, contacts[1]!, unit)).toMatchObject({ contact: "王芳", customerPhone: "138" });
  expect(chooseContact({ ...form, customerPhone: "999" }, contacts[1]!, unit)).toMatchObject({ customerPhone: "999" });
});

test("somebody new does not get the phone of whoever came before, unless it is the unit's own", () => {
  const visits = [
    order({ customerName: "晨光广告", contact: "张三丰", customerPhone: "333" }),
    order({ customerName: "蓝天小学", contact: "林晓", customerPhone: "111" }),
  ];
  const shop = { ...known, orders: visits };
  const phoneFor = (customerName: string, contact: string) => {
    const form = { ...enterCustomerName(blankForm([]), customerName, shop), contact };
    const customer = customerName === school.name ? school : undefined;
    return enterContact(form, contactsOf(customerName, customer, visits), shop).customerPhone;
  };
  expect([phoneFor("晨光广告", "张三丰"), phoneFor("晨光广告", "王芳")]).toEqual(["333", ""]);
  expect(phoneFor("蓝天小学", "王芳")).toBe("111");
});

test("credit counts what the customer owes on all other orders", () => {
  const debts = [
    order({ id: "a", customerId: "cus_s", unpaidAmount: 60 }),
    order({ id: "b", customerName: " 蓝天小学 ", unpaidAmount: 39.99 }),
    order({ id: "c", customerId: "cus_s", unpaidAmount: 500 }),
    order({ id: "d", customerName: "别人", unpaidAmount: 500 }),
  ];
  const owes = otherDebt({ id: "c", customerId: "cus_s", customerName: "蓝天小学" }, debts, known.customers);
  expect(owes).toBe(99.99);
  const visitors = ["a", "b"].map((id) => order({ id, customerName: "散客", unpaidAmount: 30 }));
  expect(otherDebt(order({ customerName: "散客" }), visitors, [])).toBe(0);
  const limited = { ...school, creditLimit: 100 };
  expect([0.01, 0.02].map((unpaid) => creditWith(limited, owes, unpaid).isOver)).toEqual([false, true]);
});
