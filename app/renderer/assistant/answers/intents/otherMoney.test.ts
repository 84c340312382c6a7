/*
 * Sends spoken sentences through readSentence and answerOtherMoney, and checks either the payment
 * card or words of the answer. The clock is fixed, because words such as 昨天 and 去年 are read
 * against today. The tests share DATA, whose sums, dates and goods are chosen so that a sentence
 * points to one order, to several or to none. say builds the question and lets a test override the
 * asker or the data.
 */
import { expect, test, vi } from "vitest";
import { readSentence } from "../../../core/reading/readSentence";
import { customer } from "../../../core/records/samples/customer";
import { account } from "../../../core/records/samples/money";
import { order, orderItem } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import { supplier } from "../../../core/records/samples/purchasing";
import type { QueryData } from "../askOptions";
import type { ShopQuestion } from "../shopQuestion";
import { shopWords } from "../shopWords";
import { answerOtherMoney } from "./otherMoney";

// A Tuesday.
vi.useFakeTimers({ now: new Date("2026-03-10T10:00"), toFake: ["Date"] });

/**
 * The code also serves as the id, so a selectedOrderId of "A1" in a test names the order directly.
 */
const owes = (code: string, customerName: string, unpaidAmount: number, businessDate: string, name = "名片") =>
  order({ id: code, code, customerName, unpaidAmount, businessDate, items: [orderItem({ name })] });

/**
 * Two customers begin with 华兴, so that this word alone stays ambiguous. The orders of 启明小学 differ
 * in goods, year and sum, and those of 金鼎物业 come to 800 together. C1 is the approved one.
 */
const DATA = {
  customers: ["启明小学", "金鼎物业", "华兴科技", "华兴装饰"].map((name) => customer({ id: name, name })),
  accounts: [account({ id: "cash", name: "现金抽屉" }), account({ id: "wx", name: "微信零钱" })],
  orders: [
    owes("A1", "启明小学", 880, "2026-03-09", "台历"),
    owes("A2", "启明小学", 995, "2025-11-02"),
    owes("B1", "金鼎物业", 300, "2026-02-01"),
    owes("B2", "金鼎物业", 500, "2026-01-05"),
    { ...owes("C1", "华兴科技", 100, "2026-03-01"), auditStatus: "approved" },
  ],
  products: [product({ name: "台历" })],
  suppliers: [supplier({ name: "恒丰纸业" })],
  ...{ purchases: [], expenses: [], incomes: [], quotes: [], ledger: [] },
} as unknown as QueryData;

/**
 * The asker is an owner who may do everything unless a test says otherwise.
 */
const say = (text: string, asker = {}, data = DATA) =>
  answerOtherMoney({
    sentence: readSentence(text, shopWords(data)),
    data,
    asker: { user: { role: "owner" }, can: () => true, canWrite: true, ...asker },
  } as unknown as ShopQuestion);

// A sum that equals one debt picks that order: 995 is A2, though A1 is newer. 500 equals neither
// 880 nor 995, so no order is selected until the sentence asks for the oldest. A half without a
// sum leaves the amount at 0. Several orders are listed from the oldest, B2 before B1.
test.each([
  ["启明小学昨天微信转了995", { amount: 995, selectedOrderId: "A2", date: "2026-03-09", payMethod: "微信" }],
  [
    "启明小学把昨天台历的钱结了八百八，现金",
    { amount: 880, selectedOrderId: "A1", date: "2026-03-10", payMethod: "现金" },
  ],
  ["启明小学还了500", { amount: 500, selectedOrderId: "" }],
  ["启明小学还了500，先抵最早的", { amount: 500, selectedOrderId: "A2" }],
  ["启明小学还了193块28", { amount: 193.28 }],
  ["启明小学去年那单付了一半", { amount: 0, selectedOrderId: "A2" }],
  ["启明小学去年那单先付了一半，20", { amount: 20, selectedOrderId: "A2" }],
  ["启明小学台历一共2012，刚付了1000", { amount: 1000 }],
  ["启明小学台历付了定金200", { amount: 200, selectedOrderId: "A1" }],
  ["金鼎物业全结清了", { amount: 800, orderIds: ["B2", "B1"] }],
  ["金鼎物业微信转了1000", { amount: 1000, payMethod: "微信", orderIds: ["B2", "B1"] }],
  ["华兴科技的钱付清了", { amount: 100, selectedOrderId: "C1" }],
])("%s fills the card of a payment", (text, card) => {
  // Only the fields named in a row are compared; the card may hold more.
  expect(say(text)?.paymentDraft).toMatchObject(card);
});

test("a payment names the sums that it leaves out", () => {
  expect(say("微信收了启明小学两百，其中五十是帮隔壁收的")?.answer).toContain("「五十」没有算进去");
  // 850 and the waived 30 make up the 880 of A1, so no sum is left over to be named.
  expect(say("启明小学付了850，30不要了")?.answer).not.toContain("没有算进去");
});

test("any of the customer's orders can be chosen, the proposed one first", () => {
  // Seven orders show that the candidates are not cut to a shorter list. D0 has the earliest date
  // and is the one proposed.
  const many = Array.from({ length: 7 }, (_, place) =>
    owes(`D${place}`, "启明小学", 100 + place, `2024-0${place + 1}-01`),
  );
  const { candidates = [], selectedOrderId } =
    say("启明小学还了50元旧账", {}, { ...DATA, orders: many })?.paymentDraft ?? {};
  expect([candidates.length, candidates[0]?.orderId, selectedOrderId]).toEqual([7, "D0", "D0"]);
});

test("whoever may not open the receivables is offered what is left of money for several orders as the next payment", () => {
  // Of the 800, B2 takes 500 as the older order, and the remaining 300 is offered for B1.
  expect(say("金鼎物业微信转了800", { can: (cap: string) => cap !== "viewReceivables" })?.followups).toEqual([
    "金鼎物业微信付了300.00元",
  ]);
  // Said in the words of the answer, it is no expense either.
  expect(say("再登记剩下的300")?.answer).toContain("没说是哪位客户付的");
});

// Each row pairs a sentence with a part of its answer. For the deliveries 360 for 20 packs gives a
// price of 18.00, also where 160 is paid and 200 owed, since the price comes from the whole and
// not from the part paid.
test.each([
  ["华兴装饰付了300", "「华兴装饰」没有未结的单"],
  ["启明小学 招牌 先付了定金200", "单子还没开"],
  ["华兴付了300", "华兴科技、华兴装饰"],
  ["启明小学说好下周付六百", "这笔钱还没到"],
  ["老张给了300", "客户档案里没有「老张」"],
  ["刚收了500现金", "没说是哪位客户"],
  ["启明小学存了1000，微信转的", "金额填 1000.00，资金账户选「微信零钱」"],
  ["启明小学预存的退了200", "类型选退款，金额填 200.00"],
  ["启明小学存我们这儿的钱退了他200，wx", "资金账户选「微信零钱」\n3. 点「确认退款」"],
  ["抽屉里拿2000放到微信里", "「现金抽屉」的当前余额减去 2000.00，「微信零钱」的加上 2000.00"],
  ["启明小学退了一盒名片，退50到他的预存", "类型选充值，金额填 50.00"],
  ["退给启明小学20，3月9号的台历印坏了一本", "找到「启明小学」 2026-03-09 的 A1"],
  ["存了两千到微信零钱，从现金抽屉拿的", "「现金抽屉」的当前余额减去 2000.00，「微信零钱」的加上 2000.00"],
  ["退给恒丰纸业3包纸，少付60", "找到那张进货单，点「编辑」"],
  ["进了20包A4纸共360，已付现金", "进货单价填 18.00\n3. 点「全额已付」，付款账户选「现金抽屉」"],
  ["进了20包A4纸共360，现金付了160，欠200", "进货单价填 18.00\n3. 「本次已付金额」填 160.00"],
])("%s makes no card: %s", (text, says) => {
  // A missing card alone would also pass for a missing answer, so the text is checked as well.
  expect(say(text)?.paymentDraft).toBeUndefined();
  expect(say(text)?.answer).toContain(says);
});

test("nobody is led to book what they may not, or may not see", () => {
  expect(say("启明小学转了995", { canWrite: false })?.paymentDraft).toBeUndefined();
  // The order of 华兴科技 is approved, and staff are sent to the manager with it.
  expect(say("华兴科技付了100", { user: { role: "staff" } })?.answer).toContain("请店长登记收款");
  expect(say("启明小学存了1000", { can: () => false })?.answer).toContain("没有登记这笔钱的权限");
});
