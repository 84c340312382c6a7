/*
 * Runs changeOfStored on sentences about orders in the books, against a small shop and a fixed
 * clock. Each row gives the sentence, the code of the order it should find and the words for the
 * change. The rows lean on the quantities, prices and dates of the sample orders, so altering one
 * of those alters the expected sums.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { customer } from "../../../core/records/samples/customer";
import { order, orderItem } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import type { QueryData } from "../askOptions";
import { shopWords } from "../shopWords";
import { changeOfStored } from "./storedOrder";

const line = (productId: string, name: string, qty: number, price: number) =>
  orderItem({ productId, name, unit: "本", qtyPerCopy: qty, qty, price, amount: qty * price });
/**
 * The total is the sum of the lines because changeOfStored tells a new sum only where the stored
 * total equals the one it reckons itself.
 */
const stored = (code: string, customerName: string, day: string, items: ReturnType<typeof line>[]) =>
  order({
    ...{ id: code, code, customerId: customerName, customerName, items, businessDate: `${day} 10:00` },
    totalAmount: items.reduce((sum, { amount }) => sum + amount, 0),
  });
/**
 * GD2603090001 comes to 100 × 18 + 5 × 22 = 1910. With 80 of 画册 it is 1440 + 110 = 1550, and with
 * ten more 台历 it is 1910 + 220 = 2130. The December order is older than the 30 days allowed to a
 * sentence that names no order.
 */
const data = {
  customers: ["王建国", "李姐面馆"].map((name) => customer({ id: name, name })),
  products: [
    product({ id: "calendar", name: "台历", unit: "本", price: 22 }),
    product({ id: "album", name: "画册", unit: "本", price: 18 }),
  ],
  orders: [
    stored("GD2603100001", "王建国", "2026-03-10", [line("calendar", "台历", 40, 22)]),
    stored("GD2603090001", "李姐面馆", "2026-03-09", [line("album", "画册", 100, 18), line("calendar", "台历", 5, 22)]),
    stored("GD2512010001", "李姐面馆", "2025-12-01", [line("album", "画册", 50, 18)]),
  ],
  ...{ accounts: [], ledger: [], purchases: [], expenses: [], incomes: [], quotes: [], suppliers: [] },
} as QueryData;
const asker = { user: { role: "owner" } as never, can: () => true, canWrite: true, areProfitsMasked: false };

// A string must equal all the words told, a pattern only has to match. An empty string stands for
// an order that was found without a change to tell, as when it is given up whole.
test.each([
  ["李姐面馆昨天那单画册改80本 她说100本太多了", "GD2603090001", "「画册」改成 80 本，合计 1910.00 元变成 1550.00 元"],
  [
    "李姐面馆昨天那单画册 他说100本太多了 只要80本 改一下",
    "GD2603090001",
    "「画册」改成 80 本，合计 1910.00 元变成 1550.00 元",
  ],
  ["李姐面馆昨天那单画册 100本太多了 只要80本", "GD2603090001", "「画册」改成 80 本，合计 1910.00 元变成 1550.00 元"],
  ["王建国那个台历的单子 交货改周五", "GD2603100001", /^交期改成 2026-03-13/],
  ["王建国的台历要30不是40", "GD2603100001", /^「台历」改成 30 本/],
  ["今天王建国那个台历，不是40本，是30本，帮我改改", "GD2603100001", /^「台历」改成 30 本/],
  ["昨天王建国那个台历是三十本 不是四十", "GD2603100001", /^「台历」改成 30 本/],
  ["李姐面馆昨天那单画册是80本不是100本", "GD2603090001", /^「画册」改成 80 本/],
  ["李姐面馆昨天的画册不要100本了 80本就够", "GD2603090001", /^「画册」改成 80 本/],
  ["李姐面馆昨天那单再加10本台历", "GD2603090001", /合计 1910.00 元变成 2130.00 元/],
  ["王建国昨天那单备注写一下 他周五来拿", "GD2603100001", "备注加上「他周五来拿」"],
  ["王建国那单不要了", "GD2603100001", ""],
  ["王建国那单台历30够了", "GD2603100001", /^「台历」改成 30 本/],
  ["昨天那个1910的单，客户改成王建国", "GD2603090001", "客户改成 王建国"],
  ["昨天画册那单开成散客了其实是王建国的", "GD2603090001", "客户改成 王建国"],
  ["昨天那单画册是王建国的不是李姐面馆的", "GD2603090001", "客户改成 王建国"],
  ["王建国那个台历单 写错客户了 应该是李姐面馆", "GD2603100001", "客户改成 李姐面馆"],
  ["李姐面馆那单先别做，等她电话", undefined, undefined],
  // Without the number that stands there, or for another price, it is an order or a price of its own.
  ["王建国的台历要30本", undefined, undefined],
  ["王建国台历40本，多加两本", undefined, undefined],
  ["王建国的台历改成25一本", undefined, undefined],
  ["王建国那单谁开的", undefined, undefined],
])("%s: an order that is in the books", (text, code, told) => {
  // The clock settles 昨天 as 2026-03-09 and 周五 as 2026-03-13, so rows with such words hold only for
  // this day.
  const sentence = readSentence(text, shopWords(data), new Date("2026-03-10T11:00"));
  const change = changeOfStored(sentence, text, { data, asker });
  // The code is undefined both when nothing comes back and when several orders fit; the check of
  // the words tells these apart, since a change that comes back has at least an empty string.
  expect(change?.order?.code).toBe(code);
  if (told instanceof RegExp) expect(change?.told).toMatch(told);
  else expect(change?.told).toBe(told);
});
