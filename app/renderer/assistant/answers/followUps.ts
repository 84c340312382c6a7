import { addDays } from "../../core/basics/dates";
import { isA, type Piece, type PieceOf } from "../../core/reading/pieces";
import { readSentence, type Sentence, type ShopWords } from "../../core/reading/readSentence";
import { QUERY_ENTITIES, queryField } from "./query/entities";
import { isName, type Question, questionPieces, readQuestion } from "./query/question";
import { type Asked, askedWords } from "./query/questionWords.data";
import { isStandIn } from "./query/validateQuery";
import { MEASURES, ROLE_FIELDS, STATES } from "./query/ways";
import type { QueryCondition, QuerySpec } from "./querySpec";
import type { SessionMemory } from "./sessionMemory";

// A few words that ask the last question again for other days, another state or somebody else.

export interface FollowUp {
  spec: QuerySpec;
  /** Tells what was taken from the last question. */
  note: string;
  /** Whom it is about now. */
  customer?: string;
}

const LOCAL = "本地重算，没有重新问模型。";

/**
 * The last question without its conditions on these fields, and with the part in their place that is asked for now. Where
 * more of the last question stays, the title is left to tell all of it: nobody may take the part for the whole.
 */
function changed(
  spec: QuerySpec,
  isReplaced: (cond: QueryCondition) => boolean,
  part: Partial<QuerySpec> & { label: string; cond?: QueryCondition },
): QuerySpec {
  const { label, cond, ...rest } = part;
  const kept = spec.conds.filter((each) => !isReplaced(each) && !isStandIn(spec, each));
  const isAlone = kept.length === 0 && !spec.text && !spec.group;
  return {
    ...spec,
    ...rest,
    conds: cond ? [...kept, cond] : kept,
    label: isAlone ? `${QUERY_ENTITIES[spec.entity].label} · ${label}` : "",
  };
}

function withDays(spec: QuerySpec, from: string, to: string, label: string): QuerySpec | null {
  const { dateField: field } = QUERY_ENTITIES[spec.entity];
  const isDate = (cond: QueryCondition) => queryField(spec.entity, cond.field)?.type === "date";
  return field ? changed(spec, isDate, { cond: { field, op: "between", value: [from, to] }, label }) : null;
}

function withOneMonthMore(spec: QuerySpec): QuerySpec | null {
  const days = spec.conds.find(
    ({ field, op }) => op === "between" && queryField(spec.entity, field)?.type === "date",
  )?.value;
  const [from, to] = Array.isArray(days) ? days : [];
  return typeof from === "string" && from ? withDays(spec, addDays(from, -30), String(to), "近两个月") : null;
}

/** What tells the same of a record: a drawer is of a kind, and an order in waiting is neither paid nor unpaid. */
const SAME = [
  ["accountKind", "accountName"],
  ["kind", "name"],
  ["auditStatus", "status"],
];

function withState(spec: QuerySpec, state: Asked): QuerySpec | null {
  const given = STATES[spec.entity]?.[state];
  if (!given) return null;
  const { cond, label } = given;
  // 提成呢 behind a sum asks for another one.
  const measure = MEASURES[spec.entity]?.[state];
  const sum = measure && spec.sum.length > 0 ? [measure] : spec.sum;
  const fields = SAME.find(([field]) => field === cond.field) ?? [cond.field];
  return changed(spec, ({ field }) => fields.includes(field), { cond, label, sum });
}

const NAME_FIELDS = ["customerName", "supplierName", "name"];
const EVERYBODY = /^那?(?:所有|全部|全店)的?(?:客户|人)?(?:加起来|一共|总共|合计)?(?:呢|多少)?$/;
const AGAIN = /^那?(?:再查一下|再查一遍|再查一次|重查|重新查一下|就这些吗|还有吗)呢?$/;
const ONE_MONTH_MORE = /^那?(?:再|多|延长)?(?:加|看)?(?:一个月|1个月)(?:呢|的)?$/;
/** 换成老王的呢: what somebody is called who is not known. */
const NAMING = /^(?:那|换成|改成|改为|换到)|(?:呢|怎么样|多少)$/;

/** The same of somebody else; of a word that may be no name there are records, but no sums. */
function withName(spec: QuerySpec, name: string, isKnown: boolean): QuerySpec | null {
  if (!isKnown && (spec.sum.length > 0 || spec.group)) return null;
  return changed(spec, ({ field }) => NAME_FIELDS.includes(field), { text: name, label: name });
}

const isAboutDebt = ({ conds, sum }: QuerySpec) =>
  sum.includes("unpaidAmount") ||
  conds.some(({ field, value }) => field === "unpaidAmount" || (Array.isArray(value) && value.includes("unpaid")));

/** Words that say no more than that it is about the same records. */
const SAME_RECORDS = askedWords("orders customers much yuan list what most least first oneOrder");

/** The last question as the sentence changes it; null when the sentence is a question of its own. */
export function rewriteFollowUp(sentence: Sentence, { task, lastQuerySpec: last }: SessionMemory): FollowUp | null {
  if (task !== "query" || !last) return null;
  const text = sentence.typed.trim().replace(/[。！？!?，,、]/g, "");
  const { about, days, names, goods, figures, unread } = readQuestion(sentence);
  // Totals of customers are no orders.
  if ((last.group && about.has("orders")) || goods.length > 0) return null;
  const follow = (spec: QuerySpec | null, note: string, customer?: string): FollowUp | null =>
    spec && { spec: structuredClone(spec), note: `${note}。${LOCAL}`, ...(customer && { customer }) };

  if (AGAIN.test(text)) return follow(last, "按上一问的条件又查了一遍");
  if (ONE_MONTH_MORE.test(text)) return follow(withOneMonthMore(last), "接着上一问，把区间又往前扩了一个月");
  if (EVERYBODY.test(text)) {
    const everybody = changed({ ...last, text: "" }, ({ field }) => [...NAME_FIELDS, "operatorName"].includes(field), {
      label: "全部",
    });
    return follow(everybody, "接着上一问，看全部");
  }

  // The orders of another question may hide what somebody owes.
  const isSame = (each: Asked) => SAME_RECORDS.includes(each) || (each === "owed" && isAboutDebt(last));
  const [asked, other] = [...about].filter((each) => !isSame(each));
  const [figure] = figures;
  // 老王欠多少 asks for a figure of its own.
  if (about.has("owed") && (about.has("much") || about.has("yuan"))) return null;
  if (other || unread.length > 1) return null;
  if (!asked && unread.length === 0) {
    // 一共多少钱
    const { amountField } = QUERY_ENTITIES[last.entity];
    if (last.entity === "product" && about.has("yuan")) return follow(last, "接着上一问，看价格");
    const isTotal = about.has("yuan") && amountField && !last.group && last.sum.length === 0;
    if (isTotal) return follow({ ...last, sum: [amountField] }, "接着上一问，算了合计");
    // 最大的一笔是什么
    const isLargest = (about.has("most") || about.has("least")) && about.has("oneOrder") && amountField && !last.group;
    if (isLargest) {
      const sort = { field: amountField, dir: about.has("least") ? "asc" : "desc" } as const;
      return follow({ ...last, sort, limit: 1, sum: [] }, "接着上一问，只看这一笔");
    }
    // 前三名呢
    const isTop = last.group && figure && "value" in figure && !about.has("yuan");
    if (isTop) return follow({ ...last, limit: figure.value }, `接着上一问，只看前 ${figure.value} 名`);
    if (about.has("list") && !last.group) return follow(last, "按上一问的条件又查了一遍");
    return about.has("owed") ? follow(withState(last, "owed"), "接着上一问，只看「未结清」") : null;
  }
  if (figure) return null;
  if (!asked) {
    const [name = ""] = unread;
    const isQuestion = sentence.pieces.some((piece) => piece.kind === "asks" && name.includes(piece.text));
    const isNamed = name.length > 1 && !isQuestion && NAMING.test(text);
    return isNamed ? follow(withName(last, name, false), `接着上一问，换成了「${name}」`, name) : null;
  }
  if (unread.length > 0) return null;
  const [day, otherDay] = days;
  if (day && !otherDay) return follow(withDays(last, day.from, day.to, day.words), `接着上一问，只看「${day.words}」`);
  const [named, another] = names;
  if (another) return null;
  if (!named) {
    // What somebody owes of a month's sales is asked for as a whole.
    const state =
      asked === "owed" && last.entity === "order" && last.sum.length > 0 ? undefined : withState(last, asked);
    return state ? follow(state, `接着上一问，只看「${STATES[last.entity]?.[asked]?.label}」`) : null;
  }
  const { kind, name, meant } = named;
  if (meant.length > 1 || kind === "category") return null;
  if (kind === "customer" || kind === "supplier") {
    return follow(withName(last, name, true), `接着上一问，换成了「${name}」`, name);
  }
  const field = ROLE_FIELDS[last.entity][kind];
  const cond = field && ({ field, op: "eq", value: meant[0] } as const);
  const label = kind === "colleague" ? `${name}经手` : name;
  return cond
    ? follow(
        changed(last, (each) => each.field === field, { cond, label }),
        `接着上一问，换成了「${name}」`,
      )
    : null;
}

/** What is asked behind an answer, and what of the last question it is about. */
const MORE_ABOUT: ReadonlyMap<Asked, readonly (keyof typeof PARTS)[]> = new Map(
  (
    [
      ["phone contact last when came times address discount credit creditDays prepaid owed", ["who"]],
      ["stock price", ["goods"]],
      ["cost", ["goods", "days"]],
      ["expenses turnover income", ["days"]],
      ["sold made bought ordered profit", ["who", "goods", "days"]],
      ["paid received spent where category", ["who", "days"]],
    ] as const
  ).flatMap(([words, parts]) => askedWords(words).map((word) => [word, parts] as const)),
);

/** What tells how something is asked, and not what about. */
const OPEN = askedWords(
  "who whichOne what when most least earliest latest longest orders much yuan list times people count ranking",
);

/** 最多的是谁 tells nothing without the question before it. */
export const isOpen = ({ about }: Pick<Question, "about">) =>
  about.size > 0 && [...about].every((each) => OPEN.includes(each));

const DEEDS = askedWords("sold made bought ordered paid received spent came");
const ASKS = askedWords("much yuan what who whichOne when count orders times people");

const PARTS = {
  who: (piece: Piece) => isName(piece) && piece.kind !== "category",
  goods: isA("goods", "trait"),
  days: isA("period", "day"),
  category: isA("category"),
};

/** The words of these pieces, with all between them. */
function spanOf({ pieces }: Sentence, isOne: (piece: Piece) => boolean) {
  const found = pieces.filter(isOne);
  const [first, last] = [found[0], found.at(-1)];
  if (!first || !last) return undefined;
  const [from, to] = [pieces.indexOf(first), pieces.indexOf(last) + 1];
  return { from, to, words: textOf(pieces.slice(from, to)) };
}

const textOf = (pieces: readonly Piece[]) => pieces.map(({ text }) => text).join("");

/** 华兴 may be several: 装饰那家 tells which. */
function chosenName(text: string, before: Sentence): string | undefined {
  const said = text.replace(/^那?(?:是|个|家)?|(?:那|这)[家个位]?|[的呢吧]|就是/g, "");
  const place = before.pieces.findIndex((piece) => isName(piece) && piece.meant.length > 1);
  const piece = before.pieces[place];
  const [name, other] = piece && isName(piece) && said ? piece.meant.filter((each) => each.includes(said)) : [];
  if (!name || other) return undefined;
  return textOf(before.pieces.slice(0, place)) + name + textOf(before.pieces.slice(place + 1));
}

/** 双面呢, 彩色呢: the same article of another kind. */
function withTraits({ pieces }: Sentence, traits: readonly PieceOf<"trait">[]): string | null {
  const goods = pieces.findIndex(isA("goods"));
  if (goods < 0) return null;
  const isOther = (piece: Piece) => piece.kind === "trait" && traits.some(({ trait }) => trait === piece.trait);
  const [before, behind] = [pieces.slice(0, goods), pieces.slice(goods)].map((part) =>
    textOf(part.filter((piece) => !isOther(piece))),
  );
  return `${before}${textOf(traits)}${behind}`;
}

const ASKS_AGAIN = /^那|呢$|怎么样$/;
const LEAD = /^那?(?:[他她它](?:们|家)?)?的?|呢$/g;

/** The last question about something else: "海报卖了几张", then "名片呢". Null when the text says more than that. */
export function rewordQuestion(typed: string, lastQuestion: string, shop: ShopWords): string | null {
  const text = typed.trim().replace(/[。！？!?，,、]/g, "");
  const before = readSentence(lastQuestion.trim(), shop);
  if (!text || before.pieces.length === 0) return null;
  const chosen = chosenName(text, before);
  if (chosen) return chosen;
  const sentence = readSentence(text.replace(/怎么样$/, "").replace(LEAD, ""), shop);
  const { about, figures, unread, limit } = readQuestion(sentence);
  // 比昨天多还是少
  if ((about.has("compared") || about.has("sameDays")) && unread.length === 0)
    return textOf(before.pieces) + textOf(sentence.pieces);
  // 多少钱一本 speaks of one, and of no number of them.
  const isCounted = figures.some((figure) => !("value" in figure) || figure.value !== 1);
  if (unread.length > 0 || isCounted || limit) return null;

  const parts = Object.values(PARTS).flatMap((isOne) => {
    const now = spanOf(sentence, isOne);
    return now ? { now, old: spanOf(before, isOne) } : [];
  });
  // 谁欠钱, then 最多的是谁: it is still about debts.
  if (parts.length === 0 && isOpen({ about })) {
    const isTopic = (piece: Piece) => piece.kind !== "asked" || !OPEN.includes(piece.what as Asked);
    return textOf(questionPieces(before).filter(isTopic)) + textOf(sentence.pieces);
  }
  // Of two periods that were compared neither is meant.
  const [day, otherDay] = readQuestion(before).days;
  const days = (!otherDay && day?.words) || "";
  const asked = [...about].filter((each) => MORE_ABOUT.has(each));
  const [topic] = asked;
  // 收到了 asks for nothing.
  const isAnswer =
    asked.every((each) => DEEDS.includes(each)) && !ASKS.some((each) => about.has(each)) && !/[呢吗]$/.test(text);
  if (topic && !isAnswer && (parts.length === 0 || topic === "category")) {
    const taken = [...new Set(asked.flatMap((each) => MORE_ABOUT.get(each) ?? []))];
    // What somebody owes is asked for as a whole.
    const kept = taken
      .filter((part) => part !== "days" || !about.has("owed"))
      .map((part) => (part === "days" ? days : (spanOf(before, PARTS[part])?.words ?? "")));
    // 今天卖了多少, then 还差多少没收: of today, as nobody was named.
    if (about.has("owed") && !kept.some(Boolean)) kept.push(days);
    const words = textOf(sentence.pieces);
    const isBare = topic === "category" && about.size === 1;
    return kept.some(Boolean) ? `${kept.join("")}${words}${isBare ? "多少" : ""}` : null;
  }
  // 上个月营业额, then 王芳做了多少: of the same month.
  const isOfDays = topic && MORE_ABOUT.get(topic)?.includes("days") && !about.has("period");
  if (days && isOfDays && !isAnswer) return days + textOf(sentence.pieces);
  const isOther = [...about].some(
    (each) => !["customer", "supplier", "colleague", "account", "goods", "period"].includes(each),
  );
  if (isOther || parts.length === 0 || !ASKS_AGAIN.test(text)) return null;
  if (!sentence.pieces.some((piece) => isName(piece) || isA("goods", "period", "day")(piece))) {
    return withTraits(before, sentence.pieces.filter(isA("trait")));
  }
  return parts.reduce((question, { now, old }) => {
    return old ? question.replace(old.words, now.words) : now.words + question;
  }, textOf(before.pieces));
}
