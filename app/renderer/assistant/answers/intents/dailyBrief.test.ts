/*
 * Tests which questions ask for the daily brief, and what the brief tells depending on the
 * service's reply and the asker's rights. The clock stands at 10 March 2026, so that yesterday is
 * 03-09, and fetch is replaced by a stub that files each request body in `sent` and replies with
 * `answer`. Both are shared by the tests and reset before each one; a test that wants the service
 * to reply has to set `answer` before it asks.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { customer } from "../../../core/records/samples/customer";
import { expense } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import { quote } from "../../../core/records/samples/quote";
import { user } from "../../../core/records/samples/user";
import type { CapKey } from "../../../core/vocabulary";
import type { Asker, QueryData } from "../askOptions";
import { answerDailyBrief, isDailyBriefRequest } from "./dailyBrief";

let answer: unknown;
const sent: unknown[] = [];

beforeEach(() => {
  answer = undefined;
  sent.length = 0;
  vi.useFakeTimers({ now: new Date("2026-03-10T10:00") });
  vi.stubGlobal("fetch", async (_url: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body));
    // The body is recorded before this throws, so a request shows up in `sent` even while the
    // service cannot be reached.
    if (answer === undefined) throw new TypeError("offline");
    return Response.json(answer);
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// 今日报价 and 前几日报销 hold the characters 日报 only across two words, and the long row opens like a real
// request: none of these may count as one.
test.each([
  ["昨天怎么样", true],
  ["昨天的账", true],
  ["昨日账目", true],
  ["日报", true],
  ["今日报价", false],
  ["前几日报销的运费", false],
  ["昨天的账单明细", false],
  [`昨天怎么样${"啊".repeat(30)}`, false],
  ["", false],
])("%s asks for the brief: %s", (text, asks) => {
  expect(isDailyBriefRequest(text)).toBe(asks);
});

const NOTHING = { orders: [], customers: [], expenses: [], quotes: [] };
/**
 * Yesterday's order gives a profit of 1200 - 500 = 700, and 700 - 300 = 400 net; the expense of 7
 * is today's and stays out. The debts are 200 + 90 = 290, of which only January's 90 is overdue.
 * The quote counts for follow-up although its day is two days ahead.
 */
const DATA = {
  customers: [customer({ id: "dawn", name: "晨光" })],
  orders: [
    order({
      businessDate: "2026-03-09 15:00",
      totalAmount: 1200,
      receivedAmount: 1000,
      unpaidAmount: 200,
      costAmount: 500,
    }),
    order({ businessDate: "2026-01-01", customerId: "dawn", customerName: "晨光", totalAmount: 90, unpaidAmount: 90 }),
  ],
  expenses: [expense({ date: "2026-03-09", amount: 300 }), expense({ date: "2026-03-10", amount: 7 })],
  quotes: [quote({ nextFollowUpAt: "2026-03-12" })],
};
const askerWith = (caps: readonly CapKey[] | undefined, areProfitsMasked = false): Asker => {
  // Without a list every right is granted; an empty list grants none.
  return { user: null, can: (cap) => caps?.includes(cap) ?? true, canWrite: true, areProfitsMasked };
};
/**
 * The context is passed in, yet the request body expected below does not hold it.
 */
const ask = (data: object, asker = askerWith(undefined)) =>
  answerDailyBrief({ data: data as QueryData, asker }, { page: "营业概览", deviceTag: "", context: "secret" });

test("tells the day's figures, and why the service did not word them", async () => {
  const { answer: text, note } = await ask(DATA, askerWith(undefined));
  expect(text.split("\n")).toEqual([
    "昨日（03-09）小结：",
    "· 开单 1 张，营收 1,200.00 元（应收）；实收 1,000.00 元。",
    "· 成本 500.00 元，毛利 700.00 元。",
    "· 当天支出 1 笔共 300.00 元，净利约 400.00 元。",
    "",
    "欠款提醒：2 家客户共欠 290.00 元，其中逾期 90.00 元。",
    "· 散客：欠 200.00 元（最早一笔已 1 天）",
    "· 晨光：欠 90.00 元（逾期 90.00 元）",
    "另有 1 张报价单到了该跟进的日子。",
  ]);
  expect(note).toBe("连不上服务器，以下先用本地帮助回答。");
  expect((await ask(NOTHING)).answer).toBe(
    "昨日（03-09）小结：\n· 昨天没有开单，也没有支出。\n\n欠款提醒：当前没有客户欠款。",
  );
});

test("sends figures and no records, and takes the service's words", async () => {
  answer = { text: " 昨天不错。 ", source: "cache" };
  expect(await ask(DATA)).toMatchObject({ answer: "昨天不错。", source: "cache", brief: true });
  expect(sent).toEqual([
    {
      date: "2026-03-09",
      orders: 1,
      expenses: 1,
      followups: 1,
      revenue: 1200,
      received: 1000,
      cost: 500,
      profit: 700,
      expenseTotal: 300,
      netProfit: 400,
      unpaidTotal: 290,
      overdueTotal: 90,
      debtors: [
        { name: "散客", total: 200, overdue: 0 },
        { name: "晨光", total: 90, overdue: 90 },
      ],
      page: "营业概览",
      deviceTag: "",
    },
  ]);
  // A text that is no string is not taken over: the brief falls back to the local wording.
  answer = { text: 7 };
  expect(await ask(DATA)).toMatchObject({ source: "local" });
});

// The mask is on here as in the last row of the table below; what differs is the user with the
// owner's role, and the profit is told.
test("the owner's question uncovers the figures, as a click does", async () => {
  const owner = { ...askerWith(undefined, true), user: user({ role: "owner" }) };
  expect((await ask(DATA, owner)).answer).toContain("毛利 700.00 元");
});

const COUNTS = "昨日（03-09）小结：\n· 开单 1 张。";

test.each<[who: string, asker: Asker, text: string]>([
  ["without rights", askerWith([]), COUNTS],
  ["who may not see profits", askerWith(["viewRevenue", "viewCost", "viewExpenses"]), `${COUNTS}\n· 当天支出 1 笔。`],
  ["who sees debts", askerWith(["viewReceivables"]), `${COUNTS}\n\n欠款提醒：2 家客户还有未结款。`],
  ["who may see profits but no debts", askerWith(["viewRevenue", "viewCost", "viewProfit"]), COUNTS],
  ["whose page covers profits", askerWith(["viewRevenue", "viewCost", "viewProfit"], true), COUNTS],
])("tells somebody %s only how many there were", async (_who, asker, text) => {
  expect((await ask(DATA, asker)).answer).toBe(text);
  // With any of these askers the service is not even called, as the stub would have recorded the
  // attempt.
  expect(sent).toEqual([]);
});
