import { expect, test } from "vitest";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import { formOfQuote } from "./quotedOrder";
import { settle } from "./settlement";

const board = product({ id: "kt", name: "KT板", unit: "平米", price: 60, category: "写真喷绘" });
const school = customer({ id: "cus_1", name: "启明小学", phone: "139", discountRate: 80 });
const shop = { accounts: [], customers: [school], products: [board] };

test("an order costs what was quoted, also where the product or the customer's rate is another by now", () => {
  const items = [
    quoteItem({
      productId: "kt",
      name: "KT板（含安装）",
      unit: "块",
      copies: 2,
      qtyExpr: "1.2*2.4",
      qtyPerCopy: 2.88,
      price: 55,
    }),
    // Of an older version, and its product is gone.
    {
      ...quoteItem({ productId: "gone", name: "易拉宝", qty: 4, price: 128 }),
      copies: undefined,
      qtyPerCopy: undefined,
      qtyExpr: undefined,
    },
    quoteItem({ name: " ", price: 5 }),
  ];
  const accepted = quote({
    code: "BJ1",
    customerName: school.name,
    customerId: "",
    items,
    discountRate: 95,
    discountAmount: 7.36,
  });
  const form = formOfQuote(accepted, shop);
  expect(form).toMatchObject({ customerId: "cus_1", customerPhone: "139", remark: "报价单 BJ1" });
  expect(form.items).toMatchObject([
    { productId: "kt", name: "KT板（含安装）", unit: "块", category: "写真喷绘", qty: 5.76, price: 55, amount: 316.8 },
    { productId: "", name: "易拉宝", qty: 4, price: 128, amount: 512 },
  ]);
  expect(settle(form.items, form.settlement, { availablePrepay: 0 }).totalAmount).toBe(780);
});
