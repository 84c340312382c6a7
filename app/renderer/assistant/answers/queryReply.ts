import { readSentence } from "../../core/reading/readSentence";
import { asksPrice } from "../../extract/drafts/draftText";
import { replyWith } from "./aiAnswers";
import type { AssistantReply } from "./assistantReply";
import type { QueryEntity, QueryResult, QuerySpec } from "./querySpec";

// The records that answer a question, told in one sentence.

const QUERY_FOLLOWUP_CHIPS: Readonly<Record<QueryEntity, readonly string[]>> = {
  order: ["本月未结的单据", "本月金额大于1000的单据", "最近30天的单据"],
  item: ["喷绘这个月利润多少", "本月单据明细"],
  customer: ["客户名单", "VIP客户有哪些"],
  account: ["各账户余额", "最近的流水"],
  ledger: ["今天收了多少钱", "本月收入合计", "最近的流水"],
  purchase: ["本月进货", "未付的进货单"],
  expense: ["本月支出合计", "房租支出"],
  income: ["本月其他收入合计", "卖废纸收入"],
  quote: ["待跟进的报价单", "本月报价"],
  product: ["货品名单", "价格最高的货品"],
};

function describeCount({ describe, total, shown, sums, truncated }: QueryResult): string {
  if (total === 0) {
    return sums.length > 0
      ? `${describe} —— 没有符合条件的记录（合计 0）。可以去掉一两个条件再试。`
      : `${describe} —— 没有查到符合条件的记录，可以去掉一两个条件再试。`;
  }
  return `${describe}：共 ${total} 条${truncated ? `，先显示前 ${shown} 条` : ""}。`;
}

const isMoneyIn = ({ entity, conds }: QuerySpec) =>
  entity === "ledger" && conds.some(({ field, value }) => field === "direction" && value === "in");

/** The answer that a query has found; a note tells what was changed or left out on the way. */
export function buildQueryReply(
  { result, spec }: { result: QueryResult; spec: QuerySpec },
  source: AssistantReply["source"],
  ...notes: readonly (string | undefined)[]
): AssistantReply {
  const refunds = isMoneyIn(spec) ? "（退款另记为支出，这里没有扣掉）" : "";
  const note = notes.filter(Boolean).join(" ");
  return replyWith(describeCount(result) + refunds, {
    followups: [...QUERY_FOLLOWUP_CHIPS[spec.entity]],
    source,
    ...(note && { note }),
    result,
    querySpec: spec,
  });
}

const LINES_TOLD = 3;

type Row = QueryResult["rows"][number];

/** What is asked for stands in a column that a narrow panel hides: these are told in words as well. */
const TOLD: readonly { entity: QueryEntity; isAsked(question: string): boolean; line(row: Row): string }[] = [
  {
    entity: "product",
    isAsked: (text) => asksPrice(readSentence(text)),
    line: ({ name, price, unit }) => `${name}：${price} 元/${unit}`,
  },
  {
    entity: "customer",
    isAsked: (question) => /电话|手机|联系方式|^[\d\s-]+$/.test(question),
    line: ({ name, contact, phone }) => `${name}：${[contact, phone || "没有登记电话"].filter(Boolean).join(" ")}`,
  },
];

/** The one sum that was asked for: it would stand below a long table. */
function sumInWords({ result, querySpec }: AssistantReply): string[] {
  const [asked, other] = querySpec?.group ? [] : (querySpec?.sum ?? []);
  const sum = other ? undefined : result?.sums.find(({ key }) => key === asked);
  return sum && result?.total ? [`${sum.label.replace(/（.*）/, "")} ${sum.value} 元`] : [];
}

/** The answer with the first of what was asked for in words. */
export function tellInWords(question: string, reply: AssistantReply): AssistantReply {
  const { entity, rows = [], grouped } = reply.result ?? {};
  const told = grouped ? undefined : TOLD.find((each) => each.entity === entity && each.isAsked(question));
  const lines = told ? rows.slice(0, LINES_TOLD).map(told.line) : sumInWords(reply);
  return { ...reply, answer: [...lines, reply.answer].join("\n") };
}
