import { addDays } from "../../core/basics/dates";
import { findDateRange, parseDateRange } from "../../core/reading/days";
import { isA, type Piece } from "../../core/reading/pieces";
import { plainText } from "../../core/reading/plainText";
import { readSentence, type ShopWords } from "../../core/reading/readSentence";
import { QUERY_ENTITIES, queryField } from "./query/entities";
import { KIND_WORDS } from "./query/entityRules";
import { plainly } from "./query/question";
import { isStandIn } from "./query/validateQuery";
import { FIGURE_WORDS } from "./query/words";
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
const RECORDS = "(?:的)?(?:单子|单据|单|账)?";

/** Each word with the one that stands for it in titles. */
const PERIODS: Readonly<Record<string, string>> = {
  今天: "今天",
  今日: "今天",
  昨天: "昨天",
  昨日: "昨天",
  前天: "前天",
  本周: "本周",
  这周: "本周",
  上周: "上周",
  本月: "本月",
  这个月: "本月",
  上月: "上月",
  上个月: "上月",
  近7天: "近7天",
  近七天: "近7天",
  最近7天: "近7天",
};
const PERIOD = new RegExp(`^那?(${Object.keys(PERIODS).join("|")})${RECORDS}(?:呢|怎么样|多少)?$`);

/** 去年呢, 十一月呢: any other days that are all that is said. */
function namedDays(text: string): string | undefined {
  const said = plainly(text)
    .replace(/^那/, "")
    .replace(/(?:呢|怎么样|多少)$/, "");
  return findDateRange(said)?.words === said ? said : undefined;
}

const STATES = [
  { words: "已结清?|结清|已收|收齐", ending: "呢|怎么样|多少", value: ["paid"], label: "已结清" },
  {
    words: "未结清?|欠款|挂账|没结清?|[没未]付的?",
    ending: "呢|怎么样|多少",
    value: ["unpaid", "partial"],
    label: "未结清",
  },
  { words: "部分结清?", ending: "呢", value: ["partial"], label: "部分结清" },
  { words: "待审核?", ending: "呢", value: ["pending"], label: "待审核" },
].map(({ words, ending, ...state }) => ({
  ...state,
  pattern: new RegExp(`^那?(?:${words})${RECORDS}(?:${ending})?$`),
}));

const AGAIN = /^那?(?:再查一下|再查一遍|再查一次|重查|重新查一下|就这些吗|还有吗)呢?$/;
const ONE_MONTH_MORE = /^那?(?:再|多|延长)?(?:加|看)?(?:一个月|1个月)(?:呢|的)?$/;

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
  const isAlone = kept.length === 0 && !spec.group && (!spec.text || rest.text !== undefined);
  return {
    ...spec,
    ...rest,
    conds: cond ? [...kept, cond] : kept,
    label: isAlone ? `${QUERY_ENTITIES[spec.entity].label} · ${label}` : "",
  };
}

function withPeriod(spec: QuerySpec, word: string): QuerySpec | null {
  const { dateField: field } = QUERY_ENTITIES[spec.entity];
  const range = parseDateRange(word);
  if (!field || !range) return null;
  const isDate = (cond: QueryCondition) => queryField(spec.entity, cond.field)?.type === "date";
  const cond: QueryCondition = { field, op: "between", value: [range.from, range.to] };
  return changed(spec, isDate, { cond, label: word });
}

function withState(spec: QuerySpec, value: readonly string[], label: string): QuerySpec | null {
  if (spec.entity === "expense" && !value.includes("pending")) {
    const cond: QueryCondition = { field: "settled", op: "eq", value: value.includes("paid") };
    return changed(spec, ({ field }) => field === "settled", { cond, label: cond.value ? "已付款" : "未付款" });
  }
  if (spec.entity !== "order") return null;
  const field = value.includes("pending") ? "auditStatus" : "status";
  const cond: QueryCondition = { field, op: "in", value: [...value] };
  return changed(spec, (each) => each.field === field || each.field === "status", { cond, label });
}

function withOneMonthMore(spec: QuerySpec): QuerySpec | null {
  const { dateField: field } = QUERY_ENTITIES[spec.entity];
  const isDay = (cond: QueryCondition) => cond.field === field || cond.field === "date";
  const period = spec.conds.find((cond) => isDay(cond) && cond.op === "between" && Array.isArray(cond.value));
  const [from, to] = Array.isArray(period?.value) ? period.value : [];
  if (!field || typeof from !== "string" || !from) return null;
  const cond: QueryCondition = { field, op: "between", value: [addDays(from, -30), to] };
  return changed(spec, isDay, { cond, label: "近两个月" });
}

const ACCOUNT_KIND = new RegExp(`^那?(?:${KIND_WORDS.map(([words]) => words.source).join("|")})(?:呢|怎么样|多少)$`);

/** 微信呢 asks for the account, and not for whatever speaks of it. */
function withAccountKind(spec: QuerySpec, text: string): QuerySpec | null {
  const [, kind, label] = KIND_WORDS.find(([words]) => words.test(text)) ?? [];
  if (spec.entity !== "ledger" || !kind || !label) return null;
  const isAccount = ({ field }: QueryCondition) => field === "accountKind" || field === "accountName";
  return changed(spec, isAccount, { cond: { field: "accountKind", op: "eq", value: kind }, label });
}

const NAME_FIELDS = ["customerName", "supplierName", "name"];

/** Whom the shop knows. */
export interface KnownPeople {
  customerNames: readonly string[];
  operatorNames: readonly string[];
}

/** The same of somebody else; of a word that may be no name there are records, but no sums. */
function withName(spec: QuerySpec, name: string, people?: KnownPeople): QuerySpec | null {
  if (people?.operatorNames.includes(name) && queryField(spec.entity, "operatorName")) {
    const cond: QueryCondition = { field: "operatorName", op: "eq", value: name };
    return changed(spec, ({ field }) => field === "operatorName", { cond, label: `${name}经手` });
  }
  const isKnown = !people || people.customerNames.some((known) => known.includes(name));
  // An order with business cards holds other work, too: its total is not what the cards brought in.
  if (!isKnown && (spec.sum.length > 0 || spec.group)) return null;
  return changed(spec, ({ field }) => NAME_FIELDS.includes(field), { text: name, label: name });
}

const EVERYBODY = /^那?(?:所有|全部|全店)的?(?:客户|人)?(?:加起来|一共|总共|合计)?(?:呢|多少)?$/;
const withEverybody = (spec: QuerySpec) =>
  changed({ ...spec, text: "" }, ({ field }) => [...NAME_FIELDS, "operatorName"].includes(field), { label: "全部" });

const NO_NAMES: ReadonlySet<string> = new Set([
  ...["这个", "那个", "这些", "那些", "他们", "什么", "怎么", "为什么"],
  ...["哪里", "哪家", "多少", "其他"],
]);

/** How somebody begins to ask, and what nobody is called. */
const ASKING = /^(?:看看|看一下|查一下|帮我|我想)|生意|情况/;

const NAMING = /^(?<lead>那|换成|改成|改为|换到)?(?<name>.{1,20}?)(?:呢|怎么样|多少)$/;
/** 老王欠多少 and 微信收了多少 ask for a figure of their own: what stands before it is no name. */
const ASKS_HOW_MUCH = /[欠收付花交买卖做开印进用剩赚亏差退赊](?:了|过)?多少$/;

const isAboutDebt = ({ conds }: QuerySpec) =>
  conds.some(({ field, value }) => field === "unpaidAmount" || (Array.isArray(value) && value.includes("unpaid")));

/** Whom a follow-up names; empty when it asks something of its own. */
function findName(text: string, last: QuerySpec): string {
  if (ASKS_HOW_MUCH.test(text)) return "";
  const { lead = "", name: said = "" } = NAMING.exec(text)?.groups ?? {};
  // The orders of another question may hide what somebody owes.
  if (NO_NAMES.has(lead + said) || (said.endsWith("欠款") && !isAboutDebt(last))) return "";
  const name = said
    .replace(/^(?:那|换成|改成|改为|换到)/, "")
    .replace(/的?(?:单子|单据|单|欠款|账|客户)$/, "")
    .replace(/的$/, "")
    .trim();
  const isQuestion = ASKING.test(name) || FIGURE_WORDS.test(name) || parseDateRange(name) !== null;
  return isQuestion || NO_NAMES.has(name) ? "" : name.slice(0, 30);
}

/** The last question as the text changes it; null when the text is a question of its own. */
export function rewriteFollowUp(
  typed: string,
  { task, lastQuerySpec: last }: SessionMemory,
  people?: KnownPeople,
): FollowUp | null {
  if (task !== "query" || !last) return null;
  const text = typed.trim().replace(/[。！？!?，,、]/g, "");
  // Totals of customers are no orders.
  if (last.group && /单[子据]$/.test(text)) return null;
  const follow = (spec: QuerySpec | null, note: string, customer?: string): FollowUp | null =>
    spec && { spec: structuredClone(spec), note: `${note}。${LOCAL}`, ...(customer && { customer }) };

  const period = PERIODS[PERIOD.exec(text)?.[1] ?? ""] ?? namedDays(text);
  if (period) return follow(withPeriod(last, period), `接着上一问，只看「${period}」`);
  const state = STATES.find(({ pattern }) => pattern.test(text));
  if (state) return follow(withState(last, state.value, state.label), `接着上一问，只看「${state.label}」`);
  const ofAccount = ACCOUNT_KIND.test(text) ? withAccountKind(last, text) : null;
  if (ofAccount) return follow(ofAccount, `接着上一问，只看「${text.replace(/^那|(?:呢|怎么样|多少)$/g, "")}」`);
  if (AGAIN.test(text)) return follow(last, "按上一问的条件又查了一遍");
  if (ONE_MONTH_MORE.test(text)) return follow(withOneMonthMore(last), "接着上一问，把区间又往前扩了一个月");
  if (EVERYBODY.test(text)) return follow(withEverybody(last), "接着上一问，看全部");
  // 那海棠印务
  const isKnown = people?.customerNames.some((known) => text.length > 2 && known.includes(text.replace(/^那/, "")));
  const name = findName(isKnown ? `${text}呢` : text, last);
  return name ? follow(withName(last, name, people), `接着上一问，换成了「${name}」`, name) : null;
}

const isSubject = isA("goods", "trait", "customer", "supplier");
const isGoods = isA("goods", "trait");
const isSmall = (piece: Piece) => isA("blank", "filler")(piece) || (piece.kind === "link" && piece.link === "of");

/** What the pieces are about, and where it stands. */
function subjectOf(pieces: readonly Piece[], isOne: (piece: Piece) => boolean = isSubject) {
  const subject = pieces.filter(isOne);
  const [first, last] = [subject[0], subject.at(-1)];
  return first && last && { from: first.at, to: last.at + last.text.length, isGoods: isGoods(first) };
}

const ASKS_AGAIN = /^那|呢$|怎么样$/;
/** 欠款呢 and 他电话多少 ask more about the same one. */
const MORE_OF_IT =
  /^那?(?:[他她它](?:们|家)?)?的?((?:欠款?|电话|手机|联系人|地址|信用额度|额度|折扣|预存款?|库存|单价|价格)(?:有|是|还有|还剩)?(?:多少钱?|谁)?)呢?$/;

/** 收了多少 behind a question about today means today's, and that of the one who was asked about. */
const ASKS_OTHER_FIGURE =
  /^(?:钱?都?花[在到]?哪里?了?|那?(?:一共|总共|又)?都?(?:收|付|给|结|还|卖|做|买|花|赚|开|进|欠)了?(?:(?:多少|几)(?:钱|[单笔张])?|什么|啥|哪些)呢?)$/;

/** 都是哪些单 behind a figure asks for the orders that it was made of. */
const ASKS_WHICH = /^那?都?是?(?:哪些|哪几张|什么)单[子据]?$/;

/** The last question about something else: "海报卖了几张", then "名片呢". Null when the text says more than that. */
export function rewordQuestion(typed: string, lastQuestion: string, shop: ShopWords): string | null {
  const [text, last] = [typed.replace(/[。！？!?，,、]/g, ""), lastQuestion].map((each) => plainText(each.trim()));
  if (!text || !last) return null;
  const before = readSentence(last, shop).pieces;
  const more = MORE_OF_IT.exec(text)?.[1];
  const old = subjectOf(before);
  if (more) return old ? last.slice(old.from, old.to) + more : null;
  const oldDays = findDateRange(plainly(last))?.words;
  if (ASKS_WHICH.test(text)) return last.replace(/多少钱?|几[单张笔]/, "的单据有哪些");
  if (ASKS_OTHER_FIGURE.test(text)) {
    const person = subjectOf(before, isA("customer", "supplier"));
    const name = person ? last.slice(person.from, person.to) : "";
    // What somebody owes is asked for as a whole.
    return text.includes("欠") ? name && name + text : name + (oldDays ?? "") + text;
  }
  if (!ASKS_AGAIN.test(text)) return null;
  const days = namedDays(text);
  if (days) return oldDays ? plainly(last).replace(oldDays, days) : days + last;
  const { pieces } = readSentence(text.replace(/怎么样$/, ""), shop);
  const subject = subjectOf(pieces);
  // 双面呢 alone tells of no other thing.
  const isNamed = pieces.some(isA("goods", "customer", "supplier"));
  if (!subject || !isNamed || !pieces.every((piece) => isSubject(piece) || isSmall(piece))) {
    // 这个月支出多少, then 工资呢: of the same days.
    return oldDays ? `${oldDays}${text.replace(/^那|呢$|怎么样$/g, "")}多少` : null;
  }
  const words = text.slice(subject.from, subject.to);
  const place = subjectOf(before, subject.isGoods ? isGoods : isA("customer", "supplier"));
  return place ? last.slice(0, place.from) + words + last.slice(place.to) : words + last;
}
