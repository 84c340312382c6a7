import { beforeEach, expect, test, vi } from "vitest";
import { roadsTo, type Step } from "../../../../../tests/support/anyOrder";
import { matchedCustomer } from "../../../core/customers";
import { priceForCustomer } from "../../../core/orderMath";
import type { Product } from "../../../core/records/product";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import { buildQuote } from "./buildQuote";
import { enterCustomerName } from "./customers";
import {
  addLine,
  blankForm,
  changeLine,
  enterRate,
  nameLineProduct,
  type QuoteForm,
  setLineProduct,
} from "./quoteForm";

const products = [
  product({ id: "banner", name: "喷绘", unit: "平米", spec: "户外", price: 20, cost: 5 }),
  product({ id: "cards", name: "名片", unit: "盒", spec: "", price: 10, cost: 3 }),
];
const customers = [
  customer({ id: "a", name: "启明", contact: "周", phone: "111", prices: [{ productId: "banner", price: 3 }] }),
  customer({ id: "b", name: "金石", contact: "冯", phone: "222", prices: [{ productId: "cards", price: 7 }] }),
];

// A new minute would tell one way from the other.
beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  return () => vi.useRealTimers();
});

/** The form after one step, as the page does it. */
function take(form: QuoteForm, [box, what = "", how = ""]: Step): QuoteForm {
  const id = form.items[box.startsWith("second") ? 1 : 0]?.id ?? "";
  const priceOf = (sold: Product) => priceForCustomer(sold, matchedCustomer(customers, form));
  if (box === "customer") return enterCustomerName(form, String(what), { customers, products });
  if (box === "phone") return { ...form, phone: String(what) };
  if (box === "rate") return enterRate(form, Number(what));
  if (box.endsWith("price")) return changeLine(form, id, { price: Number(what) });
  if (box.endsWith("spec")) return changeLine(form, id, { spec: String(what) });
  const sold = products.find(({ name }) => name === what);
  if (how === "picked" && sold) return setLineProduct(form, id, sold, priceOf(sold));
  return nameLineProduct(changeLine(form, id, { name: String(what) }), id, products, priceOf);
}

function outcome(steps: readonly Step[]) {
  const { items, ...quote } = buildQuote(steps.reduce(take, addLine(blankForm(""))), null, "");
  return { ...quote, id: "", createdAt: "", items: items.map((item) => ({ ...item, id: "" })) };
}

test("the same offer costs the same, in whatever order it is typed and whatever was corrected on the way", () => {
  const roads = roadsTo((pick) => {
    const goods = (box: string) => ({
      last: [box, pick("喷绘", "名片"), pick("typed", "picked")] as const,
      slips: products.flatMap(({ name }) => [[box, name, "typed"] as const, [box, name, "picked"] as const]),
    });
    return [
      { last: ["customer", pick("启明", "金石", "新客户")], slips: ["启明", "金石"].map((name) => ["customer", name]) },
      goods("first"),
      goods("second"),
      { last: ["first spec", "锁线"], after: "first" },
      { last: ["second price", 15], slips: [["second price", 99]], after: "second" },
      { last: ["rate", pick(100, 90)], slips: [["rate", 9]] },
      { last: ["phone", "138"], slips: [["phone", "139"]] },
    ];
  }, 300);
  for (const { plain, steps } of roads) expect(outcome(steps), steps.join(" → ")).toEqual(outcome(plain));
});
