import { beforeEach, expect, test, vi } from "vitest";
import { roadsTo, type Step } from "../../../../../tests/support/anyOrder";
import { getPrepayBalance } from "../../../core/cashFlow";
import { matchedCustomer } from "../../../core/customers";
import { priceForCustomer } from "../../../core/orderMath";
import type { Product } from "../../../core/records/product";
import { customer, prepay } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import type { User } from "../../../core/records/user";
import { buildOrder } from "./buildOrder";
import { enterCustomerName } from "./customers";
import {
  addLine,
  blankForm,
  changeLine,
  isFilledLine,
  nameLineProduct,
  type OrderForm,
  setLineProduct,
} from "./orderForm";
import { enterPrepay, enterReceived, settle } from "./settlement";

const products = [
  product({ id: "banner", name: "喷绘", unit: "平米", price: 20, cost: 5, perfType: "rate", perfValue: 10 }),
  product({ id: "cards", name: "名片", unit: "盒", price: 10, cost: 3 }),
  product({ id: "box", name: "名片盒", unit: "个", price: 5, cost: 1 }),
];
const customers = [
  customer({ id: "a", name: "启明", discountRate: 85, phone: "111", prices: [{ productId: "banner", price: 3 }] }),
  customer({ id: "b", name: "金石", phone: "222", prices: [{ productId: "cards", price: 7 }] }),
  customer({ id: "c", name: "蓝天", discountRate: 90 }),
];
const prepays = customers.map(({ id }, place) => prepay({ id: `pp_${id}`, customerId: id, amount: 40 * place }));

const balanceOf = ({ customerId }: OrderForm) => getPrepayBalance(customerId, prepays, []);
const figuresOf = (form: OrderForm) =>
  settle(form.items.filter(isFilledLine), form.settlement, { availablePrepay: balanceOf(form) });

// A new minute would tell one way from the other.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  return () => vi.useRealTimers();
});

/** The form after one step, as the page does it. */
function take(form: OrderForm, [box, what = "", how = ""]: Step): OrderForm {
  const line = box.startsWith("second") ? 1 : 0;
  const priceOf = (sold: Product) => priceForCustomer(sold, matchedCustomer(customers, form));
  const { settlement } = form;
  if (box === "customer") return enterCustomerName(form, String(what), { customers, orders: [], products });
  if (box === "received") return { ...form, settlement: enterReceived(settlement, Number(what)) };
  if (box === "prepay") {
    const limits = { availablePrepay: balanceOf(form) };
    return { ...form, settlement: enterPrepay(settlement, Number(what), limits, figuresOf(form)) };
  }
  if (box.endsWith("copies")) return changeLine(form, line, { copies: Number(what) });
  if (box.endsWith("price")) return changeLine(form, line, { price: Number(what) });
  const sold = products.find(({ name }) => name === what);
  if (how === "picked" && sold) return setLineProduct(form, line, sold, priceOf(sold));
  return nameLineProduct(changeLine(form, line, { name: String(what) }), line, products, priceOf);
}

/** What the screen says and what each button stores. */
function outcome(steps: readonly Step[]) {
  const form = steps.reduce(take, addLine({ ...blankForm([]), orderId: "ord", paymentId: "pay" }));
  const context = {
    code: { text: "1", error: "" },
    user: { id: "u", name: "王" } as User,
    accounts: [],
    now: "2026-03-01",
    today: "2026-03-01",
  };
  const save = (mode: "collect" | "credit" | "plain") =>
    buildOrder(form, mode, { ...context, availablePrepay: balanceOf(form) });
  return { figures: figuresOf(form), stored: [save("collect"), save("credit"), save("plain")] };
}

test("the same sale costs the same, in whatever order it is typed and whatever was corrected on the way", () => {
  const names = ["喷绘", "名片", "名片盒"];
  const roads = roadsTo((pick) => {
    const goods = (box: string) => ({
      last: [box, pick(...names), pick("typed", "picked")] as const,
      slips: names.flatMap((name) => [[box, name, "typed"] as const, [box, name, "picked"] as const]),
    });
    const money = pick("received", "prepay");
    return [
      {
        last: ["customer", pick("启明", "金石", "蓝天")],
        slips: ["启明", "金石", "新客户"].map((name) => ["customer", name]),
      },
      goods("first"),
      goods("second"),
      { last: ["first copies", pick(1, 30)], slips: [["first copies", 7]] },
      { last: ["second price", pick(11, 15)], slips: [["second price", 99]], after: "second" },
      { last: [money, pick(6, 30, 500)], slips: [[money, 9]], after: "customer" },
    ];
  }, 500);
  for (const { plain, steps } of roads) expect(outcome(steps), steps.join(" → ")).toEqual(outcome(plain));
});
