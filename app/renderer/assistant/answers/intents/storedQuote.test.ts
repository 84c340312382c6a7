/*
 * Runs changeOfQuote on sentences about two quotes of one customer, with a fixed clock. Each row
 * names the quote that should be picked and the full words for the change, or undefined where the
 * sentence changes no stored quote.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { customer } from "../../../core/records/samples/customer";
import { product } from "../../../core/records/samples/product";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import type { QueryData } from "../askOptions";
import { shopWords } from "../shopWords";
import { changeOfQuote } from "./storedQuote";

const quoted = (code: string, title: string, date: string, qty: number) =>
  quote({
    ...{ id: code, code, title, date, customerId: "court", customerName: "东方律所", totalAmount: qty * 18 },
    items: [quoteItem({ productId: "album", name: "画册", unit: "本", qty, price: 18, amount: qty * 18 })],
  });
/**
 * Both quotes belong to 东方律所, so the choice between them is tested: 宣传册 in the sentence picks the
 * older one by its title, and without a title the newer one of 2026-03-05 is taken.
 */
const data = {
  customers: [customer({ id: "court", name: "东方律所", contact: "林律师" })],
  products: [product({ id: "album", name: "画册", unit: "本", price: 18 })],
  quotes: [quoted("BJ2603010001", "宣传册", "2026-03-01", 40), quoted("BJ2603050001", "年会", "2026-03-05", 10)],
  ...{ orders: [], accounts: [], ledger: [], purchases: [], expenses: [], incomes: [], suppliers: [] },
} as unknown as QueryData;

// The sums follow from the price of 18: 40 × 18 = 720 becomes 60 × 18 = 1080, or 60 × 16 = 960
// when the price drops as well.
test.each([
  ["林律师那个宣传册的报价，四十本改六十本", "BJ2603010001", "「画册」改成 60 本，合计 720.00 元变成 1080.00 元"],
  ["东方律所的报价单画册改成20本", "BJ2603050001", "「画册」改成 20 本，合计 180.00 元变成 360.00 元"],
  [
    "律所那个宣传册的报价改成六十本，单价降到16",
    "BJ2603010001",
    "「画册」单价改成 16.00，「画册」改成 60 本，合计 720.00 元变成 960.00 元",
  ],
  ["给林律师报个价，画册60本", undefined, undefined],
  ["林律师的报价多少钱", undefined, undefined],
])("%s: a quote that is in the books", (text, code, told) => {
  const change = changeOfQuote(readSentence(text, shopWords(data), new Date("2026-03-10T11:00")), data);
  expect(change?.quote.code).toBe(code);
  expect(change?.told).toBe(told);
});
