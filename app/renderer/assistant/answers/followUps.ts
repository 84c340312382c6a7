import { addDays } from "../../core/basics/dates";
import { isA, type Piece } from "../../core/reading/pieces";
import { readSentence, type Sentence } from "../../core/reading/readSentence";
import { QUERY_ENTITIES, queryField } from "./query/entities";
import { type Question, readQuestion } from "./query/question";
import { isName, isOne, questionPieces } from "./query/questionPieces";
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
const A_MONTH = /^[一1]个月$/;

/** The same of somebody else; of a word that may be no name there are records, but no sums. */
function withName(spec: QuerySpec, name: string, isKnown: boolean): QuerySpec | null {
  if (!isKnown && (spec.sum.length > 0 || spec.group)) return null;
  return changed(spec, ({ field }) => NAME_FIELDS.includes(field), { text: name, label: name });
}

const isAboutDebt = ({ conds, sum }: QuerySpec) =>
  sum.includes("unpaidAmount") ||
  conds.some(({ field, value }) => field === "unpaidAmount" || (Array.isArray(value) && value.includes("unpaid")));

/** Words that say no more than that it is about the same records. */
const SAME_RECORDS = askedWords("orders customers yuan list");

/** The pieces that say something, and whether the words around them ask for the same of something else: 那…呢. */
function readAgain(sentence: Sentence): { said: readonly Piece[]; asksAgain: boolean } {
  const pieces = questionPieces(sentence).filter(({ text }) => /[\p{L}\p{N}]/u.test(text));
  const isSmall = ({ kind, text }: Piece) => kind === "filler" || AGAIN.includes(text);
  const places = pieces.flatMap((piece, place) => (isSmall(piece) || isHe(piece) ? [] : place));
  const [from = 0, to = -1] = [places[0], places.at(-1)];
  const around = [...pieces.slice(0, from), ...pieces.slice(to + 1)];
  return { said: pieces.slice(from, to + 1), asksAgain: around.some(({ text }) => AGAIN.includes(text)) };
}

const isHe = (piece: Piece) => isA("asked")(piece) && piece.what === "he";
const AGAIN = ["那", "那么", "换成", "换到", "呢", "怎么样"];

/**
 * The query of the last question as the sentence changes it; null when the sentence is a question of its own. For questions
 * that the service has understood and this computer has not.
 */
export function rewriteFollowUp(sentence: Sentence, { task, lastQuerySpec: last }: SessionMemory): FollowUp | null {
  if (task !== "query" || !last) return null;
  const { about, days, names, goods, figures, unread } = readQuestion(sentence);
  // Totals of customers are no orders.
  if ((last.group && about.has("orders")) || goods.length > 0) return null;
  const follow = (spec: QuerySpec | null, note: string, customer?: string): FollowUp | null =>
    spec && { spec: structuredClone(spec), note: `${note}。${LOCAL}`, ...(customer && { customer }) };

  if (about.has("again")) return follow(last, "按上一问的条件又查了一遍");
  const [word = "", otherWord] = unread;
  if (otherWord) return null;
  const [day, otherDay] = days;
  if (day && A_MONTH.test(day.words)) return follow(withOneMonthMore(last), "接着上一问，把区间又往前扩了一个月");

  // The orders of another question may hide what somebody owes.
  const isSame = (each: Asked) => SAME_RECORDS.includes(each) || (each === "owed" && isAboutDebt(last));
  const [asked, other] = [...about].filter((each) => !isSame(each));
  if (other || figures.length > 0) return null;
  if (!asked) {
    const isNamed = word.length > 1 && readAgain(sentence).asksAgain;
    return isNamed ? follow(withName(last, word, false), `接着上一问，换成了「${word}」`, word) : null;
  }
  if (word) return null;
  if (day && !otherDay) return follow(withDays(last, day.from, day.to, day.words), `接着上一问，只看「${day.words}」`);
  const [named, another] = names;
  if (another) return null;
  if (!named) return follow(withState(last, asked), `接着上一问，只看「${STATES[last.entity]?.[asked]?.label}」`);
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

// --- The last question in other words

/** What a piece tells. What is told anew takes the place of what was told before. */
type Role = "who" | "goods" | "days" | "category" | "purse" | "state" | "how" | "topic";

const ROLES = new Map(
  (
    [
      ["who", "walkIn everybody customers staff"],
      ["purse", "cash wechat alipay bank accounts"],
      ["state", "owed settled partial waiting approved rejected accepted drafted sent vip trade normal"],
      [
        "how",
        "who whichOne what when month part most least earliest latest longest orders oneOrder much together yuan list times people count ranking first",
      ],
    ] as const
  ).flatMap(([role, words]) => askedWords(words).map((word): [Asked, Role] => [word, role])),
);

function roleOf(piece: Piece): Role | undefined {
  if (piece.kind === "asked") return ROLES.get(piece.what as Asked) ?? "topic";
  if (isA("customer", "supplier", "colleague")(piece)) return "who";
  if (isA("goods", "trait", "size")(piece)) return "goods";
  if (isA("period", "day")(piece)) return "days";
  if (isA("count", "number", "place")(piece)) return "how";
  return piece.kind === "account" ? "purse" : piece.kind === "category" ? "category" : undefined;
}

/** 最多的是谁 tells nothing without the question before it. */
export const isOpen = ({ about }: Pick<Question, "about">) =>
  about.size > 0 && [...about].every((word) => ROLES.get(word) === "how");

/** What is asked behind an answer, and what of the last question it is about. */
const MORE_ABOUT: ReadonlyMap<Asked, readonly Role[]> = new Map(
  (
    [
      ["phone contact last came times address discount credit creditDays prepaid owed overLimit toInvoice", ["who"]],
      ["stock price cost left enough", ["goods"]],
      ["expenses turnover income flows", ["days"]],
      ["sold made bought ordered profit", ["who", "goods", "days"]],
      ["paid received spent where", ["who", "days"]],
    ] as const
  ).flatMap(([words, roles]) => askedWords(words).map((word) => [word, roles] as const)),
);

const DEEDS = askedWords("sold made bought ordered paid received spent came");

const textOf = (pieces: readonly Piece[]) => pieces.map(({ text }) => text).join("");

/** 华兴 may be several: 装饰那家 tells which. */
function chosenName(said: readonly Piece[], before: readonly Piece[]): string | undefined {
  const words = textOf(said.filter((piece) => piece.kind !== "filler" && !isHe(piece)));
  const place = before.findIndex((piece) => isName(piece) && piece.meant.length > 1);
  const piece = before[place];
  const [name, other] = piece && isName(piece) && words ? piece.meant.filter((each) => each.includes(words)) : [];
  return name && !other ? textOf(before.slice(0, place)) + name + textOf(before.slice(place + 1)) : undefined;
}

/** 王芳做了多少, then 谁最多: of all colleagues. */
const ALL_OF: Partial<Record<Piece["kind"], string>> = { customer: "客户", colleague: "员工", supplier: "供货商" };

const asksWho = (pieces: readonly Piece[]) =>
  pieces.some((piece) => isA("asked")(piece) && (piece.what === "who" || piece.what === "whichOne"));

/** The question without what the sentence asks for in another way: 今天有几单, then 最大的是哪单 or 都是谁的. */
function asOpenQuestion(before: readonly Piece[], said: readonly Piece[], { about }: Question): string {
  const isKept = (piece: Piece) =>
    roleOf(piece) !== "how" || (isA("asked")(piece) && piece.what === "orders" && !about.has("oneOrder"));
  return before
    .filter(isKept)
    .map((piece) => (asksWho(said) && ALL_OF[piece.kind]) || piece.text)
    .join("");
}

/** 加起来 asks for no other figure than 多少. */
const AMOUNT: readonly string[] = askedWords("much yuan together");

/** The question with what is said now in the place of what told the same before. */
function replaced(before: readonly Piece[], words: readonly Piece[]): string {
  const askedOf = (piece: Piece) => (isA("asked")(piece) ? (AMOUNT.includes(piece.what) ? "much" : piece.what) : "");
  const isAsked = (piece: Piece) => before.some((old) => askedOf(old) !== "" && askedOf(old) === askedOf(piece));
  const said = words.filter((piece) => roleOf(piece) !== undefined && !isAsked(piece));
  // 双面呢 is another kind of the same article.
  const isKind = !said.some(isA("goods", "size"));
  const isSame = (old: Piece) => (piece: Piece) =>
    roleOf(piece) === roleOf(old) &&
    (!(isKind && roleOf(old) === "goods") || (isA("trait")(old) && isA("trait")(piece) && old.trait === piece.trait));
  const used = new Set<Piece>();
  const question = before.map((old) => {
    const same = roleOf(old) ? said.filter(isSame(old)) : [];
    const [next] = same;
    // Of two periods that are compared one stays.
    if (!next || (used.has(next) && roleOf(old) === "days")) return old.text;
    const news = used.has(next) ? [] : same;
    for (const piece of news) used.add(piece);
    return textOf(news);
  });
  return textOf(said.filter((piece) => !used.has(piece))) + question.join("");
}

/**
 * The last question about something else, as it may be meant: "海报卖了几张", then "名片呢". What is understood first counts;
 * nothing where the sentence says more than that. `told` is whom the last answer has named first.
 */
export function rewordings(sentence: Sentence, lastQuestion: string, told = ""): string[] {
  const before = questionPieces(readSentence(lastQuestion.trim(), sentence.shop));
  const { said, asksAgain } = readAgain(sentence);
  if (said.length === 0 || before.length === 0) return [];
  const chosen = chosenName(said, before);
  if (chosen) return [chosen];
  const question = readQuestion(sentence);
  const { about, days, figures, unread, limit } = question;
  const isMore = days.some(({ words }) => A_MONTH.test(words));
  if (unread.length > 0 || limit || isMore) return [];
  const words = textOf(said);
  if (about.has("again")) return [textOf(before)];
  // 比昨天多还是少
  if (about.has("compared") || about.has("sameDays")) return [textOf(before) + words];
  // 加上支付宝呢
  if (/^加上?$/.test(said[0]?.text ?? "")) return [textOf(before) + words];
  // 谁欠钱, then 最多的是谁: it is still about debts.
  if (isOpen(question)) return [asOpenQuestion(before, said, question) + words];
  if (!figures.every(isOne) && !about.has("enough")) return [];

  const of = (...roles: Role[]) => textOf(before.filter((piece) => roles.includes(roleOf(piece) as Role)));
  const roles = said.map(roleOf);
  const topic = [...about].find((word) => MORE_ABOUT.has(word));
  const taken = topic && MORE_ABOUT.get(topic);
  // 收到了 asks for nothing.
  const isAnswer = topic && DEEDS.includes(topic) && !roles.includes("how") && !asksAgain;
  const isOther = asksAgain || !(roles.includes("how") || roles.includes("topic"));
  const other = isOther ? [replaced(before, said)] : [];
  if (!taken || isAnswer) return isAnswer ? [] : other;
  // 上个月营业额, then 王芳做了多少: of the same month.
  if (roles.some((role) => role === "who" || role === "goods" || role === "days")) {
    // 房租一个月多少, then 去年交了多少: the rent.
    const isPaid = topic === "paid" || topic === "spent";
    const same =
      (taken.includes("days") && !roles.includes("days") ? of("days") : "") +
      (isPaid && !roles.includes("category") ? of("category") : "");
    return same ? [same + words] : [];
  }
  // 没付的呢 is a part of what was asked for, 欠多少 a question of its own about the same customer.
  const isPart = !roles.includes("how") && Object.values(STATES).some((states) => topic in states);
  // Of two periods that were compared neither is meant.
  const [, isCompared] = before.filter((piece) => roleOf(piece) === "days");
  const period = isCompared ? "" : of("days");
  // 谁欠得最多, then 欠了多少: the first of them.
  const who = of("who") || (asksWho(before) && !asksWho(said) ? told : "");
  const kept = (taken.includes("who") ? who : "") + (taken.includes("goods") ? of("goods") : "");
  // 今天卖了多少, then 还差多少没收: of today, as nobody was named.
  const when = taken.includes("days") || !kept ? period : "";
  // 提成一共多少, then 谁拿得最多
  const isWhoOfSame =
    !isCompared && asksWho(said) && DEEDS.includes(topic) ? [asOpenQuestion(before, said, question) + words] : [];
  return [
    ...isWhoOfSame,
    ...other,
    ...(isPart ? [textOf(before) + words] : []),
    ...(kept || when ? [when + kept + words] : []),
  ];
}
