/*
 * Recognises a request for yesterday's summary and answers it from the loaded orders, customers,
 * expenses and quotes. One set of day figures feeds two local wordings: one with money for an
 * asker who holds the listed rights and whose profits are not covered, and one with bare counts
 * for others. The local reply is complete before the service is called, so an empty or failed
 * answer still leaves a full brief. An asker who may not know the figures gets the local reply at
 * once, and nothing is sent out.
 */
import { askAiDailyBrief } from "../../../cloud/ai/aiOperations";
import { addDays, todayDate } from "../../../core/basics/dates";
import { formatMoney, sumMoney } from "../../../core/basics/numbers";
import { asText } from "../../../core/basics/values";
import { SUM_RIGHTS } from "../../../core/figureRights";
import type { PageKey } from "../../../core/pageTitles";
import type { DateText, Money } from "../../../core/records/common";
import {
  agingByCustomer,
  dueFollowUps,
  lossesOf,
  netProfit,
  type ReceivableRow,
  summarizeExpenses,
  summarizeOrders,
  tellLosses,
} from "../../../core/statistics";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { mayOpen } from "../../../parts/navigation";
import { type AiRequest, aiFailureNote, answerSource, replyWith } from "../aiAnswers";
import type { AskOptions, QueryData } from "../askOptions";
import type { AssistantReply } from "../assistantReply";
import { areProfitsCovered, howToUncover } from "../coveredProfits";

// How yesterday went.

const LONGEST_REQUEST = 30;
/**
 * The first branch allows up to four characters between 昨天 and the word for a summary. The second
 * takes a bare 昨天 or 昨天的账 and is anchored at both ends, so a longer question about yesterday does
 * not match through it. The lookahead after 日报 keeps 今日报价, which asks for a quote, from being read
 * as a daily report.
 */
const BRIEF_REQUEST =
  /昨[日天].{0,4}?(?:总结|简报|概况|情况|怎么样|如何)|^昨[日天]的?账?目?$|日报(?![价销])|每日总结|昨日小结/;

export function isDailyBriefRequest(text: string): boolean {
  const asked = text.trim();
  // 跟昨天比 and 和昨天比 compare another day with yesterday, so they are turned away before the pattern
  // is tried.
  return asked !== "" && asked.length <= LONGEST_REQUEST && !/[跟和比]昨/.test(asked) && BRIEF_REQUEST.test(asked);
}

type BriefData = Pick<QueryData, "orders" | "customers" | "expenses" | "quotes">;

interface DayFigures {
  date: DateText;
  revenue: Money;
  received: Money;
  cost: Money;
  profit: Money;
  /** What the profit holds though the shop does not have it. */
  lost: string;
  expenseTotal: Money;
  netProfit: Money;
  orders: number;
  expenses: number;
  /** Everybody who owes money, the largest debt first. */
  debtors: ReceivableRow[];
  unpaidTotal: Money;
  overdueTotal: Money;
  /** Quotes to follow up now or soon. */
  followUps: number;
}

function figuresOf({ orders, customers, expenses, quotes }: BriefData, date: DateText): DayFigures {
  // Passing the same date as start and end narrows orders and expenses to one day. Debts and
  // follow-ups below get no date, so they show the state at the time of asking, not yesterday's.
  const { revenue, received, cost, profit, count, orders: sold } = summarizeOrders(orders, date, date);
  const spent = summarizeExpenses(expenses, date, date);
  const debtors = agingByCustomer(orders, customers);
  const sumOf = (key: "total" | "overdue") => sumMoney(debtors, (row) => row[key]);
  return {
    date,
    revenue,
    received,
    cost,
    profit,
    lost: tellLosses(lossesOf(sold)),
    expenseTotal: spent.total,
    netProfit: netProfit(profit, spent.total),
    orders: count,
    expenses: spent.count,
    debtors,
    unpaidTotal: sumOf("total"),
    overdueTotal: sumOf("overdue"),
    followUps: dueFollowUps(quotes).length,
  };
}

const TOP_DEBTORS = 3;
const NO_DEBTS = "欠款提醒：当前没有客户欠款。";
/**
 * Cuts the year off: 2027-03-02 is shown as 03-02.
 */
const headingOf = ({ date }: DayFigures) => `昨日（${date.slice(5)}）小结：`;

function describeDay(day: DayFigures): string[] {
  const spent = `当天支出 ${day.expenses} 笔共 ${formatMoney(day.expenseTotal)} 元`;
  // Without orders there is no revenue or margin to tell, so one line replaces three, and spending
  // is mentioned there if there was some.
  if (day.orders === 0) return [day.expenses ? `· 昨天没有开单记录；${spent}。` : "· 昨天没有开单，也没有支出。"];
  const profit = formatMoney(day.netProfit);
  return [
    `· 开单 ${day.orders} 张，营收 ${formatMoney(day.revenue)} 元（应收）；实收 ${formatMoney(day.received)} 元。`,
    `· 成本 ${formatMoney(day.cost)} 元，毛利 ${formatMoney(day.profit)} 元${day.lost && `（没扣${day.lost} 元）`}。`,
    day.expenses ? `· ${spent}，净利约 ${profit} 元。` : `· 当天没有支出，净利同毛利 ${profit} 元。`,
  ];
}

function describeDebtor({ name, total, overdue, maxDays }: ReceivableRow): string {
  // The age is a fallback: it shows where nothing is overdue beyond the epsilon, so a debtor never
  // gets both brackets.
  const age = maxDays > 0 ? `（最早一笔已 ${maxDays} 天）` : "";
  return `· ${name}：欠 ${formatMoney(total)} 元${overdue > MONEY_EPSILON ? `（逾期 ${formatMoney(overdue)} 元）` : age}`;
}

function describeDebts({ debtors, unpaidTotal, overdueTotal }: DayFigures): string[] {
  if (debtors.length === 0) return [NO_DEBTS];
  const overdue = overdueTotal > MONEY_EPSILON ? `，其中逾期 ${formatMoney(overdueTotal)} 元` : "";
  const total = `欠款提醒：${debtors.length} 家客户共欠 ${formatMoney(unpaidTotal)} 元${overdue}。`;
  // The total covers all debtors, while just the first three are named; the slice relies on the
  // list being sorted by debt.
  return [total, ...debtors.slice(0, TOP_DEBTORS).map(describeDebtor)];
}

const textWithMoney = (day: DayFigures) => [
  headingOf(day),
  ...describeDay(day),
  "",
  ...describeDebts(day),
  ...(day.followUps ? [`另有 ${day.followUps} 张报价单到了该跟进的日子。`] : []),
];

/** For those who may not know the shop's figures: how many there are, on the pages that they can open. */
const textWithCounts = (day: DayFigures, opens: (page: PageKey) => boolean) => [
  headingOf(day),
  day.orders ? `· 开单 ${day.orders} 张。` : "· 昨天没有开单记录。",
  ...(day.expenses && opens("expenses") ? [`· 当天支出 ${day.expenses} 笔。`] : []),
  ...(opens("receivables")
    ? ["", day.debtors.length ? `欠款提醒：${day.debtors.length} 家客户还有未结款。` : NO_DEBTS]
    : []),
];

/** The brief tells of all these at once. */
const BRIEF_RIGHTS = [
  SUM_RIGHTS.revenue,
  SUM_RIGHTS.cost,
  SUM_RIGHTS.profit,
  SUM_RIGHTS.unpaid,
  "viewExpenses",
] as const;

/** Sums up yesterday. The service gets the figures alone, to word them better. */
export async function answerDailyBrief({ data, asker }: AskOptions, request: AiRequest): Promise<AssistantReply> {
  const day = figuresOf(data, addDays(todayDate(), -1));
  // One missing right is enough for the version with counts, because the text with money mixes all
  // these figures.
  const mayKnow = BRIEF_RIGHTS.every((right) => asker.can(right)) && !areProfitsCovered(asker);
  const local = replyWith(
    (mayKnow ? textWithMoney(day) : textWithCounts(day, (page) => mayOpen(page, asker.can))).join("\n"),
    {
      followups: ["昨天收了多少钱", "上个月哪个客户欠款最多", "本月利润多少"],
      brief: true,
    },
  );
  // Must stay ahead of the service call, which would otherwise send figures that this asker may
  // not see.
  if (!mayKnow) {
    const note = howToUncover(asker);
    return { ...local, ...(note && { note, source: "own" }) };
  }
  // Takes out what must not go along unchanged: the follow-ups are sent as a number under another
  // key, the debtors are cut to three with three fields each, and the losses stay here.
  const { debtors, followUps, lost, ...figures } = day;
  try {
    const answer = await askAiDailyBrief({
      ...figures,
      followups: followUps,
      debtors: debtors.slice(0, TOP_DEBTORS).map(({ name, total, overdue }) => ({ name, total, overdue })),
      page: request.page,
      deviceTag: request.deviceTag,
    });
    const text = asText(answer.text).trim();
    // The service is not told of the losses, so its text cannot mention them; the caveat is added
    // to its words here. An empty string adds nothing.
    const kept = lost && `\n毛利没扣${lost} 元。`;
    return text ? { ...local, answer: text + kept, source: answerSource(answer) } : local;
  } catch (error) {
    // The brief itself is still the local one; the note just tells why the service did not word
    // it.
    return { ...local, note: aiFailureNote(error) };
  }
}
