/*
 * Checks how one draft becomes another: a quote an order, an order a quote, and a past order a new
 * one. The fixtures give the same card three prices, 30 on the list, 25 for the customer and 28 in
 * the drafts and old orders, so a result shows where its price came from. Most tests hand a
 * sentence and a draft straight to the function under test. The haggling test also carries a
 * session memory from call to call, so there the order of the calls matters. The last test covers
 * a plain question about a price, which must not start an order.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { customer } from "../../../core/records/samples/customer";
import { order } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import { user } from "../../../core/records/samples/user";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import type { QuoteDraft } from "../../../extract/drafts/quoteDraft";
import { replyWith } from "../aiAnswers";
import type { Asker, AskOptions, QueryData } from "../askOptions";
import { openDrafts } from "../openDrafts";
import { createSessionMemory, updateSessionMemory } from "../sessionMemory";
import { answerLastTime, answerOtherKind } from "./draftOfOther";
import { answerDraftTalk } from "./draftTalk";
import { answerPrice } from "./priceIntent";

const CARD = product({ id: "card", name: "名片", unit: "盒", price: 30 });
const line = { productId: "card", name: "名片", unit: "盒", qty: 10, price: 28, amount: 280 };
/**
 * Builds an order item at the agreed 28, with quantity and amount kept in step.
 */
const itemOf = (qty: number) => ({ ...order().items[0]!, ...line, copies: 1, qtyPerCopy: qty, qty, amount: qty * 28 });
/**
 * The two approved orders differ in quantity, 5 in March and 9 in February, so the quantity in a
 * draft tells which of them was copied. The customer's rate of 90 shows whether a discount was
 * applied.
 */
const data = {
  products: [CARD],
  customers: [customer({ name: "启明小学", discountRate: 90, prices: [{ productId: "card", price: 25 }] })],
  orders: [
    order({ customerName: "启明小学", businessDate: "2027-03-02 10:00", items: [itemOf(5)], auditStatus: "approved" }),
    order({
      ...{ code: "GD2702020009", customerName: "启明小学", businessDate: "2027-02-02 10:00" },
      ...{ items: [itemOf(9)], auditStatus: "approved" },
    }),
  ],
} as unknown as QueryData;
const ASKED = { text: "", openPage: "", request: { page: "", deviceTag: "" } } as const;
const read = (text: string) => readSentence(text, { products: [CARD], customerNames: ["启明小学"] });

test("a quote becomes an order at the prices that the customer was told, and an order a quote", () => {
  const lastDraft = { title: "校庆名片", customerName: "启明小学", items: [line], total: 280 } as unknown as QuoteDraft;
  const toOrder = (text: string) => answerOtherKind(read(text), { lastDraft, data })?.orderDraft;
  const named = { customerName: "启明小学", projectName: "校庆名片" };
  // The total stays 280 with nothing due beside it: the customer was told this price, so the 90%
  // must not be taken off again.
  expect(toOrder("客户同意了，开单吧")).toMatchObject({ ...named, total: 280, due: undefined });
  // Asking how to write an order is no wish for one, and an order that names other goods is not
  // the quoted one; both must leave the draft alone.
  expect([toOrder("怎么开单"), toOrder("开单，海报5张")]).toEqual([undefined, undefined]);
  expect(toOrder("开单，先付100，周五要")).toMatchObject({
    payments: [{ amount: 100 }],
    deliveryText: expect.stringContaining("周五"),
  });
  expect(toOrder("就按这个开单，付了100现金定金")?.payments).toMatchObject([{ way: "现金", amount: 100 }]);
  const lastOrderDraft = toOrder("转成订单") as OrderDraft;
  // Without a word about money, no payment may be made up.
  expect(lastOrderDraft.payments).toBeUndefined();
  expect(answerOtherKind(read("先报个价"), { lastOrderDraft, data })?.quoteDraft).toMatchObject({ total: 280 });
});

// The name in the sentence fills an empty customer but never replaces another one. A draft
// carrying a preview is not turned into a quote here either.
test("an order is quoted to whom the sentence names, unless it is somebody else's", () => {
  const drafted = { customerName: "", items: [{ ...itemOf(10), productId: "card" }], total: 280 };
  const quote = (more: object) =>
    answerOtherKind(read("给启明小学做报价单"), { lastOrderDraft: { ...drafted, missing: [], ...more } as never, data })
      ?.quoteDraft?.customerName;
  expect([quote({}), quote({ customerName: "王总" }), quote({ preview: {} })]).toEqual([
    "启明小学",
    undefined,
    undefined,
  ]);
});

test.each(["把报价单开成单", "客户同意了，就按这个报价开单", "就按这个开单"])(
  "behind its order, %s means the quote as the customer has haggled it down since",
  (text) => {
    const quoted = { title: "", customerName: "启明小学", items: [line], total: 280 } as unknown as QuoteDraft;
    const haggled = { ...quoted, items: [{ ...line, price: 20, amount: 200 }], total: 200 } as unknown as QuoteDraft;
    const memory = createSessionMemory("quoteEdit");
    // Plays one turn of the talk: picks the open drafts from memory, answers, and remembers the
    // reply. It gives the total of the order, else the answer's words, and undefined where there
    // was no reply.
    const order = (lastDraft: QuoteDraft, isQuoteUnsaved = false) => {
      const drafts = openDrafts(memory, read(text), () => ({ lastDraft, isQuoteUnsaved }));
      const reply = answerOtherKind(read(text), { ...drafts, data });
      if (reply) updateSessionMemory(memory, reply);
      return reply?.orderDraft?.total ?? reply?.answer;
    };
    updateSessionMemory(memory, { ...replyWith(""), quoteDraft: quoted });
    // The second call repeats the first with the same quote. The order has been drafted by then,
    // so nothing may come back. The array evaluates its calls from left to right, which this check
    // relies on.
    expect([order(quoted), order(quoted)]).toEqual([280, undefined]);
    expect(order(quoted, true)).toContain("还没保存");
    // The changed price makes it a new offer, so it can be ordered once more at 200, and again
    // just once.
    expect([order(haggled), order(haggled)]).toEqual([200, undefined]);
  },
);

// A payment in full is written as the rest and not as a number. Cash 100 and WeChat 100 stay
// within the 280 and become two payments; 100 and 200 make 300, more than is owed, so the words
// are kept as text with no amount.
test.each([
  ["客户同意了，就按这个开单，挂账", { payments: [{ way: "月结挂账" }] }],
  [
    "按这个给他开单挂账，下周一来拿",
    { payments: [{ way: "月结挂账" }], deliveryText: expect.stringContaining("下周一") },
  ],
  ["开单，微信付清了", { payments: [{ way: "微信", amount: "rest" }] }],
  ["按这个报价开单，先付定金50，微信", { payments: [{ way: "微信", amount: 50 }] }],
  ["开单，用预存扣", { payments: [{ way: "预存", amount: "rest" }] }],
  ["就按这个开单，现金100微信100", { payments: [{ amount: 100 }, { way: "微信", amount: 100 }] }],
  ["就按这个开单，现金100微信200", { payments: [{ text: "现金100微信200", amount: null }] }],
])("%s tells how the quoted order is paid", (text, payment) => {
  const lastDraft = { title: "", customerName: "启明小学", items: [line], total: 280 } as unknown as QuoteDraft;
  expect(answerOtherKind(read(text), { lastDraft, data })?.orderDraft).toMatchObject(payment);
});

test.each(["周老师同意了，开单吧", "行，那就给他开单吧", "给启明小学开单", "人家答应了，给他开单"])(
  "%s gets the card of the drafted order again",
  (text) => {
    const lastOrderDraft = { customerName: "启明小学", items: [line], total: 280 } as unknown as OrderDraft;
    // Compares by identity: the same draft has to come back, not a rebuilt copy that might have
    // lost changes.
    expect(answerDraftTalk(read(text), { lastOrderDraft } as AskOptions)?.orderDraft).toBe(lastOrderDraft);
  },
);

test("the same as last time is the customer's last order", () => {
  // Both roles are granted every right, so the refusal at the end can come from the role alone.
  const askerOf = (role: "owner" | "staff") => ({ user: user({ role }), can: () => true }) as unknown as Asker;
  const reply = (text: string, role: "owner" | "staff" = "owner") => {
    const known = { data, asker: askerOf(role) };
    return answerLastTime({ ...ASKED, ...known, options: known, sentence: read(text) });
  };
  // The latest order is taken, at its old price: 5 × 28 = 140, and the customer's 90% makes 126
  // due.
  expect(reply("启明小学跟上次一样")?.orderDraft).toMatchObject({ items: [{ qty: 5, price: 28 }], due: 126 });
  // Changes in the sentence are applied to the copied order, and what cannot be placed, the stamp,
  // is named in the note instead of being dropped silently.
  const changed = reply("启明小学照上次再来一单，名片改成8盒，周五送过去，刻个章")?.orderDraft;
  expect(changed).toMatchObject({ items: [{ qty: 8 }], deliveryText: expect.stringContaining("周五") });
  expect(changed?.note).toContain("「刻个章」没有算进去");
  // An order code goes before the date: this is the older order, with 9 boxes.
  expect(reply("照GD2702020009再开一单")?.orderDraft).toMatchObject({ items: [{ qty: 9 }] });
  expect(reply("启明小学又要名片，跟上回一样多")?.orderDraft).toMatchObject({ items: [{ name: "名片", qty: 5 }] });
  // The goods named have to occur in a past order of this customer; otherwise the reply says so
  // and does not copy something else.
  expect(reply("启明小学又要海报，跟上回一样多")?.answer).toContain("还没有开过「海报」的单");
  expect(reply("跟上次一样")?.answer).toContain("是哪位客户");
  // Staff see no approved order on any page.
  const refused = reply("启明小学跟上次一样", "staff");
  expect([refused?.orderDraft, refused?.answer]).toEqual([undefined, expect.stringContaining("员工账号看不到")]);
});

test("who asks what something costs a customer is told the price, and orders nothing", () => {
  const reply = answerPrice(read("启明小学的名片什么价"), data);
  expect([reply?.answer, reply?.orderDraft]).toEqual([
    expect.stringMatching(/^名片：25\.00 元\/盒（专属价）/),
    undefined,
  ]);
  // With a quantity the question is about a whole job and not a unit price, so null leaves it to
  // another answer.
  expect(answerPrice(read("启明小学名片5盒多少钱"), data)).toBeNull();
});
