import type { QueryData } from "../../app/renderer/assistant/answers/askOptions";
import { parseDataQuestion } from "../../app/renderer/assistant/answers/query/parseQuestion";
import { shopWords } from "../../app/renderer/assistant/answers/shopWords";
import type { ShopCall } from "./backend";
import { fieldsOf, optionalText } from "./input";
import type { Shop } from "./state";

// Answers to typed questions by rule. A word of the question chooses the kind of answer.

type Body = Record<string, unknown>;

const questionOf = (fields: Body) => optionalText(fields, "question", 2_000);
const listOf = (value: unknown) => (Array.isArray(value) ? (value as Body[]) : []);

/** A question with 刚才 counts as answered before. */
const sourceOf = (question: string) => (question.includes("刚才") ? "cache" : "ai");

const pairsOf = (text: string) => Array.from({ length: text.length }, (_, at) => text.slice(at, at + 2));

/** How to use the program: the likeliest task of the likeliest page, or a greeting. */
export function answerHelp({ body }: ShopCall) {
  const fields = fieldsOf(body);
  const question = questionOf(fields);
  const source = sourceOf(question);
  if (/你好|谢谢|在吗/.test(question)) return { answer: "你好，开单、查账、报价都可以问我。", followups: [], source };
  const [card = {}] = listOf(fields.cards);
  const shared = ({ q }: Body) =>
    pairsOf(question).filter((pair) => pair.length === 2 && String(q).includes(pair)).length;
  const [task = {}, ...others] = listOf(card.tasks).sort((a, b) => shared(b) - shared(a));
  const steps = Array.isArray(task.steps) ? task.steps.join("；") : "";
  return {
    answer: `在「${card.name}」页：${steps}。`,
    route: card.route,
    hint: /「([^」]+)」/.exec(steps)?.[1] ?? "",
    followups: others.map(({ q }) => q),
    source,
  };
}

/** The query that a question means, with the names that the shop knows; none for a question that asks for no records. */
export function answerQuery({ body, shop }: ShopCall) {
  const question = questionOf(fieldsOf(body));
  return { spec: parseDataQuestion(question, shopWords(recordsOf(shop)))?.spec ?? null, source: sourceOf(question) };
}

const NAMED_ENTITIES = "orders customers accounts purchases expenses incomes quotes products suppliers".split(" ");

function recordsOf({ records }: Shop): QueryData {
  const stored = [...records.values()];
  const listOf = (name: string) => stored.flatMap(({ entity, data }) => (entity === name && data ? [data] : []));
  return {
    ledger: [],
    ...Object.fromEntries(NAMED_ENTITIES.map((name) => [name, listOf(name)])),
  } as unknown as QueryData;
}

const PRICES = [
  { item: "发光字", low: 180, high: 320, unit: "元/平方米", source: "reference", note: "含安装" },
  { item: "铝塑板底板", low: 90, high: 140, unit: "元/平方米", source: "shop" },
];

const CLARIFY = {
  intro: "先确认两点，价格才准：",
  questions: [
    { id: "size", text: "门头大概多宽？", options: ["3 米以内", "3 到 6 米", "6 米以上"] },
    { id: "light", text: "晚上要不要亮？", options: ["要", "不要"] },
  ],
  state: { step: 1 },
};

/** What the trade knows: 门头 is asked back about first, 行情 has prices, 哪家 names a supplier, 火星 is unknown. */
export function answerKnowledge({ body, params }: ShopCall) {
  if (params.id) {
    return {
      title: "铜版纸克重怎么选",
      category: "纸张",
      body: "名片用 300 克，画册内页用 157 克。",
      steps: ["先问用途", "再看样张"],
    };
  }
  const fields = fieldsOf(body);
  const question = questionOf(fields);
  const source = sourceOf(question);
  if (question.includes("火星")) return { answer: "这个问题资料里没有，帮不上。", source };
  if (question.includes("门头") && !fields.picks) return { clarify: CLARIFY, source };
  const answer = "常见做法是先看用途和使用年限，再定材料。";
  if (fields.picks || question.includes("行情"))
    return { answer, prices: PRICES, followups: ["安装怎么收费？"], source };
  const [supplier] = listOf(fields.suppliers);
  if (supplier) return { answer: `可以先问${supplier.name}。`, citedSuppliers: [supplier.name], source };
  return { answer, followups: ["安装怎么收费？"], source };
}
