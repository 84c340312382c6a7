/*
 * Plays whole conversations through a sender with five steps and checks which draft cards are left
 * in the messages. Each call of say builds its own panel, asks the sentences in order and hands
 * back readers for the expense and payment drafts, so no case sees the cards of another. The first
 * sentence usually drafts a card, and those after it correct it, leave it alone or take it away.
 * The clock and fetch are replaced for the whole file, as the expected days are counted from a
 * fixed date.
 */
import { expect, test, vi } from "vitest";
import { account, expense } from "../../../../core/records/samples/money";
import { order } from "../../../../core/records/samples/order";
import { supplier } from "../../../../core/records/samples/purchasing";
import type { AppStore } from "../../../../state/appStore";
import { keepTyped } from "../../cards/useDraftBooking";
import { createPanel } from "../../panel";
import { createPanelView } from "../../panelView";
import { createSender } from "../sender";
import { askRecords } from "./askRecords";
import { planWrites } from "./planWrites";
import { reviseExpense } from "./reviseExpense";
import { noteQuestion } from "./runTask";
import { settleCard } from "./settleCard";

// A Tuesday.
vi.useFakeTimers({ now: new Date("2026-03-10T10:00"), toFake: ["Date"] });
// Every fetch rejects, so what the cases expect has to come from local reading.
vi.stubGlobal("fetch", () => Promise.reject(new TypeError("offline")));

const NOTHING = ["customers", "products", "ledger", "purchases", "incomes", "quotes", "prepays"];
/**
 * Each call builds new records, so a change made to one result does not reach the next. Both
 * orders have 900 unpaid, more than any payment told below, and the cast lets the sample hold just
 * a part of the store.
 */
const app = () =>
  ({
    ...Object.fromEntries(NOTHING.map((list) => [list, []])),
    orders: ["启明小学", "启明中学"].map((customerName) =>
      order({ id: customerName, customerName, unpaidAmount: 900 }),
    ),
    ...{ suppliers: [supplier({ id: "s1", name: "恒丰纸业" })], currentUser: { role: "owner" }, canWrite: true },
    expenses: [expense({ payee: "供电局", date: "2026-02-10" })],
    accounts: [account({ id: "cash", name: "现金抽屉" }), account({ id: "wechat", name: "微信零钱" })],
    ...{ can: () => true, toast: vi.fn() },
  }) as unknown as AppStore;

/**
 * Each sentence is awaited before the next, since a correction needs the card that the former one
 * left in the messages.
 */
async function say(...sentences: string[]) {
  const panel = createPanel({ app, page: () => "dashboard", go: () => {}, desktop: true, view: createPanelView() });
  const sender = createSender(panel, [noteQuestion, settleCard, reviseExpense, planWrites, askRecords]);
  for (const sentence of sentences) await sender.ask(sentence);
  return {
    sender,
    // Read when called, not when say returns, so a question asked afterwards through sender shows
    // here as well.
    drafts: () => panel.conversation.state.messages.flatMap(({ answer }) => answer?.expenseDraft ?? []),
    payments: () => panel.conversation.state.messages.flatMap(({ answer }) => answer?.paymentDraft ?? []),
  };
}

// Counted from Tuesday 10 March, yesterday is the 9th, the day before it the 8th and last Friday
// the 6th. Amounts start from 500: one zero too many makes 50, 10 too few makes 510, and two more
// for bags make the 502 that the sentence names as the sum.
test.each([
  ["不是500，是560", { amount: 560 }],
  ["说错了 53", { amount: 53 }],
  ["对不起，我刚才看错了小票，应该是68元", { amount: 68 }],
  ["发票开出来了，是480", { amount: 480 }],
  ["记成昨天的", { date: "2026-03-09" }],
  ["是上周五的，不是今天", { date: "2026-03-06" }],
  ["付给老王的", { payee: "老王" }],
  ["付给张记五金店的", { payee: "张记五金店" }],
  ["收款方刘师傅", { payee: "刘师傅" }],
  ["付给恒丰纸业的", { payee: "恒丰纸业", supplierId: "s1" }],
  ["是微信付的", { accountId: "wechat" }],
  ["还没付钱呢", { settled: false }],
  ["算业务招待", { category: "业务招待" }],
  ["多打了个0", { amount: 50 }],
  ["少记了10块", { amount: 510 }],
  ["不是胶水，是胶带", { remark: "买胶带花了500" }],
  ["备注写上给小李用", { remark: "给小李用" }],
  ["是跟老王一起买的", { remark: "买胶水花了500，是跟老王一起买的" }],
  ["没戴花镜看反了，是560", { amount: 560 }],
  ["还有两块袋子钱没算，一共502", { amount: 502, remark: "买胶水花了500，还有两块袋子钱没算，一共502" }],
  ["应该是前天，600块", { date: "2026-03-08", amount: 600 }],
])("%s corrects the card of an expense", async (said, changed) => {
  // The corrected card replaces the old one, so others has to be empty; a second card could be
  // booked as well.
  const [draft, ...others] = (await say("买胶水花了500", said)).drafts();
  // The card as it stands uncorrected. Each row names just the fields that change, and the
  // remaining ones listed here must keep these values.
  const before = { amount: 500, payee: "", date: "2026-03-10", category: "办公耗材", accountId: "cash" };
  expect([draft, others]).toEqual([expect.objectContaining({ ...before, ...changed }), []]);
});

test.each(["吃饭80", "茶 60", "再记一笔停车费10块", "给老王付了200", "给供电局付了18"])(
  "%s is an expense of its own",
  async (said) => {
    // toMatchObject also compares the length of an array: exactly two cards, the first still at
    // 35.
    expect((await say("打车35", said)).drafts()).toMatchObject([{ amount: 35 }, { amount: expect.any(Number) }]);
  },
);

test.each(["老张 300", "昨天呢", "周五取货", "今天收了多少", "好的", "谢谢", "啊"])(
  "%s corrects nothing",
  async (said) => {
    expect((await say("打车35", said)).drafts()).toMatchObject([{ amount: 35, date: "2026-03-10" }]);
  },
);

test("a correction is about what was talked of last", async () => {
  // The new customer is the latest matter, so neither 60天 nor 36 may reach the expense behind it.
  const { drafts } = await say("打车35", "新增客户王小样，账期30天", "不对，是60天", "不对，36");
  expect(drafts()).toMatchObject([{ amount: 35 }]);
});

test("what was typed into the card stays", async () => {
  const { sender, drafts } = await say("打车35");
  // Does what typing into the card would do. The correction has to start from these values and not
  // from the draft in the message, or 滴滴 would be lost.
  for (const draft of drafts()) keepTyped({ ...draft, payee: "滴滴" });
  await sender.ask("不是35，是53");
  expect(drafts()).toMatchObject([{ payee: "滴滴", amount: 53 }]);
});

test("the card of a payment is corrected, too, and an expense behind it is its own", async () => {
  const cards = async (...said: string[]) => (await say("启明小学还了500", ...said)).payments();
  // The second sentence works on the already corrected card: 600 stays while day and way change.
  expect(await cards("不对，是600", "昨天现金付的")).toMatchObject([
    { amount: 600, date: "2026-03-09", payMethod: "现金", accountId: "cash" },
  ]);
  expect(await cards("不是现金，微信转的", "只给了300")).toMatchObject([{ amount: 300, payMethod: "微信" }]);
  // Only the customer is said again; the 500 has to come over from the first sentence.
  expect(await cards("说错了，是启明中学")).toMatchObject([{ payerName: "启明中学", amount: 500 }]);
  expect(await cards("打车30")).toMatchObject([{ amount: 500 }]);
});

test.each(["算了", "取消", "不要了", "不记了吧"])("%s takes the card away", async (said) => {
  expect((await say("打车35", said)).drafts()).toEqual([]);
});
