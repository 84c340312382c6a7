/*
 * Answers a question by the set of things it asks about, regardless of word order. readAsked cuts
 * the text into pieces and gives up if one of them stays unknown; what remains becomes a set of
 * Asked keys and a list of goods. readPlainQuestion compares that set with WAYS from the top, and
 * the first way that fits builds the Draft through plan and draft. A new kind of question
 * therefore needs its words recognised and a way that allows every key they bring.
 */
import { isA, type Meaning, type Recogniser, readPieces } from "../../../core/reading/pieces";
import { goodsOf } from "../../../core/reading/priceList";
import { traits } from "../../../core/reading/traits";
import { knownWords } from "../../../core/reading/words";
import type { QueryCondition, QueryEntity, QuerySpec } from "../querySpec";
import { fieldLabel } from "./entities";
import { withoutFiller } from "./filler";
import { type Draft, draft } from "./queryDraft";
import { NAMED, type Question } from "./question";
import { QUESTION_WORDS } from "./questionWords.data";

// Plain questions: what they ask about is told by their words together, in whatever order. A question is answered only
// when it holds all that the answer needs, and nothing that the answer would pass over.

type Asked =
  | keyof typeof QUESTION_WORDS
  | ("count" | "orders" | "times" | "people")
  | ("goods" | "customer" | "operator" | "period");

/**
 * The rows are tried from the top, so the longer readings come first: 多少张单 is about orders, while
 * 多少张 falls through to count. 块 is refused before 钱, because 多少块钱 asks for a price or a sum and
 * not for pieces.
 */
const COUNTED: readonly (readonly [units: string, asked: Asked])[] = [
  ["(?:张|个|笔)?(?:单子|订单|单据|单)|笔", "orders"],
  ["次|回|趟", "times"],
  ["(?:个|位|家)?(?:客户|客人|顾客|人)|家|位", "people"],
  ["个|张|本|份|套|盒|条|面|包|件|只|根|卷|块(?!钱)|平?米|平方米?|平", "count"],
];

const asked = (what: Asked): Meaning => ({ kind: "asked", what });

/**
 * Turns the lists round, from key to words into word to key. A word listed under two keys would
 * keep the later one.
 */
const WORDS = new Map(
  Object.entries(QUESTION_WORDS).flatMap(([what, words]) => words.map((word) => [word, what as Asked] as const)),
);
const LONGEST = Math.max(...[...WORDS.keys()].map(({ length }) => length));

/** 卖得最好的三样东西 */
const SOME_GOODS = /^[\d一二两三四五六七八九十]{1,2}(?:样|种|款)(?:东西|货品?|产品)?/;

const questionWords: Recogniser = (text, at) => {
  // Tried before the single words, so that 三样东西 is taken as one piece asking what, number
  // included.
  const [goods] = SOME_GOODS.exec(text.slice(at)) ?? [];
  if (goods) return { length: goods.length, meaning: asked("what") };
  for (const [units, what] of COUNTED) {
    const [words] = new RegExp(`^(?:多少|几)(?:${units})`).exec(text.slice(at)) ?? [];
    if (words) return { length: words.length, meaning: asked(what) };
  }
  // Longest first, so that a short word does not cut off the start of a longer one.
  for (let length = LONGEST; length > 0; length--) {
    // Near the end slice returns fewer characters than asked for. Without the bound, a word of two
    // characters could be found at length 4, and the piece would reach past the text.
    const what = at + length <= text.length && WORDS.get(text.slice(at, at + length));
    if (what) return { length, meaning: asked(what) };
  }
  return undefined;
};

/**
 * What readAsked hands to the answers. The question goes along because draft still needs its days
 * and mentions.
 */
interface Read {
  question: Question;
  about: ReadonlySet<Asked>;
  /** What the price list calls it. */
  goods: readonly string[];
}

/** The question in pieces; null when one of them says something that is not known here. */
function readAsked(question: Question): Read | null {
  const { text, mentions, range, context } = question;
  const { productNames = [], productCategories = [] } = context;
  // Names and categories are offered alike as products, so either can be recognised as goods;
  // goodsGiven sorts out later which field to search.
  const products = [...productNames, ...productCategories].map((name) => ({ name, category: "" }));
  const words = range?.words ?? "";
  // NAMED stands in the text where a name was. It is read as blank because the names themselves
  // are taken from mentions below.
  const named: Recogniser = (rest, at) => (rest[at] === NAMED ? { length: 1, meaning: { kind: "blank" } } : undefined);
  // The check on words matters when the question has no days: startsWith would otherwise hold at
  // every position and yield a piece of no length.
  const days: Recogniser = (rest, at) =>
    words && rest.startsWith(words, at) ? { length: words.length, meaning: asked("period") } : undefined;
  const tradeWords: Recogniser = (rest, at) => {
    const found = knownWords(rest, at);
    return found?.meaning.kind === "goods" ? found : undefined;
  };
  const pieces = readPieces(text, [named, days, questionWords, ...traits, goodsOf(products), tradeWords]);
  const unknown = pieces.flatMap(({ kind, text }) => (kind === "unknown" ? text : []));
  // Punctuation and filler may remain, but a single letter or digit that nobody recognised rejects
  // the question, so no part of it is passed over silently.
  if (/[\p{L}\p{N}]/u.test(withoutFiller(unknown.join(" ")))) return null;
  // A mention must have exactly one role, customer or operator. One that could be both, or that
  // has another role, becomes null and rejects the whole question.
  const people = mentions.map((mention) => {
    const [role, other] = Object.keys(mention);
    return other === undefined && (role === "customer" || role === "operator") ? role : null;
  });
  if (people.includes(null)) return null;
  // Traits count as goods, too, and are put in small letters, since goodsGiven compares with names
  // in small letters.
  const goods = pieces.flatMap((piece) =>
    piece.kind === "goods" ? piece.word : piece.kind === "trait" ? piece.value.toLowerCase() : [],
  );
  const about = [
    ...pieces.filter(isA("asked")).map(({ what }) => what as Asked),
    ...people.filter((role) => role !== null),
    ...(goods.length > 0 ? ["goods" as const] : []),
  ];
  return { question, goods, about: new Set(about) };
}

const shown = (word: string) => (/^\d/.test(word) ? word : word.toUpperCase());

/** Some work is a category of the price list, some only a line of it. */
const goodsGiven = ({ goods, question: { context } }: Read): QueryCondition[] =>
  goods.map((word) => {
    const isIn = (names: readonly string[] = []) => names.some((name) => name.toLowerCase().includes(word));
    // The name wins when a word occurs in both lists, and also when it occurs in neither; category
    // is chosen only when no product name contains the word.
    const field = !isIn(context.productNames) && isIn(context.productCategories) ? "category" : "name";
    return { field, op: "contains", value: shown(word) };
  });

/**
 * Conditions passed by the caller replace those on the goods instead of joining them.
 */
function plan(
  read: Read,
  entity: QueryEntity,
  after: string,
  rest: Partial<QuerySpec>,
  conds = goodsGiven(read),
): Draft {
  // The goods share one pair of brackets: a4 and 彩色 become 「A4彩色」.
  const before = read.goods.length > 0 ? `「${read.goods.map(shown).join("")}」` : "";
  return draft(read.question, entity, { conds, before, always: "全部", after, rest });
}

/**
 * Takes the field first and the question later, so that WAYS can hold the finished answer
 * function. Without a limit of its own it keeps the 20 from draft.
 */
const totalsBy =
  (by: string) =>
  (read: Read): Draft =>
    plan(read, "item", `按${fieldLabel("item", by)}汇总`, {
      group: { by: [by], aggs: ["qty", "amount"].map((field) => ({ field, op: "sum" as const })) },
      sort: { field: "amount", dir: "desc" },
    });

const ordersBy = (by: string) => (read: Read) =>
  plan(read, "order", `按${fieldLabel("order", by)}排行`, {
    group: { by: [by], aggs: [{ field: "totalAmount", op: "sum" }] },
    sort: { field: "totalAmount", dir: "desc" },
  });

/**
 * Lists up to 30 orders and names the field to be summed, without grouping them.
 */
const ordersSum = (field: string, after: string) => (read: Read) =>
  plan(read, "order", after, { limit: 30, sum: [field] });

const latest = (entity: "order" | "item", limit: number) => (read: Read) =>
  plan(read, entity, "最近的在前", { sort: { field: "businessDate", dir: "desc" }, limit });

/** 小李的工资 was paid to 小李, and booked by somebody else. */
function wageOf(read: Read): Draft {
  // The way that leads here needs an operator and does not allow a customer, so the first mention
  // holds the operator. The defaults only satisfy the destructuring.
  const [{ operator = "" } = {}] = read.question.mentions;
  const conds: QueryCondition[] = [
    { field: "payee", op: "contains", value: operator },
    { field: "category", op: "contains", value: "工资" },
  ];
  const group: QuerySpec["group"] = { by: ["payee", "category"], aggs: [{ field: "amount", op: "sum" }] };
  // The mentions are emptied in a copy, or draft would add its own condition for the operator
  // beside the one on payee. The days stay in the copy and still apply.
  const question = { ...read.question, mentions: [] };
  return { ...plan({ ...read, question }, "expense", `付给「${operator}」`, { group }, conds), isGuess: true };
}

interface Way {
  /** One of each group must be asked about. */
  needs: readonly (readonly Asked[])[];
  /**
   * What may be asked about besides the needs. Any key found in neither list rules the way out.
   */
  may: readonly Asked[];
  answer(read: Read): Draft;
}

/**
 * As one group in needs, any one of these is enough, and the others are allowed along with it.
 */
const TRADED = ["sold", "made", "bought"] as const;
const WHOSE = ["customer", "operator", "period"] as const;

/** The first that fits answers. */
const WAYS: readonly Way[] = [
  {
    needs: [["goods"], ["stock"]],
    may: ["much", "count"],
    // The period is not allowed here, so a question about stock on certain days is not answered
    // with this list.
    answer: (read) => plan(read, "product", "库存", {}),
  },
  { needs: [["operator"], ["wage"]], may: ["much", "period", "bought", "paid", "spent"], answer: wageOf },
  {
    needs: [["wage"]],
    may: ["much", "period", "paid", "spent", "staff"],
    answer: (read) =>
      plan(read, "expense", "工资", { sum: ["amount"] }, [{ field: "category", op: "contains", value: "工资" }]),
  },
  {
    needs: [["waste"]],
    may: ["much", "period", "sold", "paid"],
    answer: (read) =>
      plan(read, "income", "卖废品", { sum: ["amount"] }, [{ field: "category", op: "contains", value: "废" }]),
  },
  { needs: [["goods"], ["who"], TRADED], may: [...WHOSE, "most", "times"], answer: totalsBy("customerName") },
  { needs: [["goods"], ["people"], TRADED], may: WHOSE, answer: totalsBy("customerName") },
  { needs: [["customer"], ["last"], ["what"]], may: [...TRADED, "came"], answer: latest("item", 5) },
  {
    needs: [["customer"], ["last", "when"]],
    may: [...TRADED, "came", "last", "when", "much", "orders"],
    answer: latest("order", 1),
  },
  { needs: [["what"], TRADED, ["most"]], may: WHOSE, answer: totalsBy("name") },
  { needs: [["customer"], ["what"], TRADED], may: ["period"], answer: totalsBy("name") },
  {
    needs: [["goods"], ["sold", "bought", "turnover"]],
    may: [...WHOSE, "much", "count", "made"],
    answer: totalsBy("name"),
  },
  { needs: [["goods"], ["made"], ["count"]], may: WHOSE, answer: totalsBy("name") },
  {
    needs: [["customer"], ["paid"]],
    may: ["much", "period"],
    answer: ordersSum("netReceivedAmount", "已收"),
  },
  {
    needs: [["customer"], ["came", ...TRADED], ["times", "orders"]],
    may: ["period"],
    answer: ordersSum("totalAmount", "单据"),
  },
  { needs: [["people"], ["came", ...TRADED]], may: ["period", "operator"], answer: ordersBy("customerName") },
  { needs: [["when"], ["most"], ["turnover", ...TRADED]], may: WHOSE, answer: ordersBy("businessDate") },
  {
    needs: [["turnover", ...TRADED]],
    may: [...WHOSE, "turnover", "much"],
    answer: ordersSum("totalAmount", "营业额（应收合计）"),
  },
];

export function readPlainQuestion(question: Question): Draft | null {
  const read = readAsked(question);
  if (!read) return null;
  // Needs and may together are all that a way covers. Goods, sold, people and period pass over the
  // earlier ways and give totals by customerName; goods, sold and count go on to the totals by
  // name. Goods, stock and period fit none, because no way with stock allows a period.
  const way = WAYS.find(({ needs, may }) => {
    const known = [...needs.flat(), ...may];
    return (
      needs.every((group) => group.some((each) => read.about.has(each))) &&
      [...read.about].every((each) => known.includes(each))
    );
  });
  if (!way) return null;
  // Matches any character, since readAsked has already accounted for the whole text. It must wait
  // until a way is found, because after a null the same question goes on to the next pattern.
  question.use(/[\s\S]/);
  return way.answer(read);
}
