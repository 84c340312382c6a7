/*
 * Answers questions whose figure has to be calculated from one or more ledger queries, such as
 * comparisons, averages, shares, margins, net profit and sums with something left out. `workOut`
 * decides which sort of sum is meant and hands the question, together with a counting function, to
 * the one routine for it. The routines make altered copies of the question, have them counted
 * through the checked query, and tell the result as lines of text. Null means that no answer is
 * given here. A refusal met while counting is kept aside and takes the place of the reply.
 */
import { addDays, daysUntil, monthStart, todayDate } from "../../core/basics/dates";
import { formatFixed, roundMoney } from "../../core/basics/numbers";
import { compareTexts } from "../../core/basics/texts";
import type { DayBounds } from "../../core/periods";
import { findDateRange } from "../../core/reading/days";
import { isA, type Piece } from "../../core/reading/pieces";
import type { Sentence } from "../../core/reading/readSentence";
import type { DateText } from "../../core/records/common";
import { replyWith } from "./aiAnswers";
import type { Asker, QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { isAbout } from "./query/besideWords";
import { runCheckedQuery } from "./query/checkedQuery";
import { queryField } from "./query/entities";
import { totalLabel } from "./query/figures";
import { queryOf } from "./query/parseQuestion";
import { type Question, readQuestion } from "./query/question";
import { isName, questionPieces } from "./query/questionPieces";
import { type Asked, askedWords } from "./query/questionWords.data";
import type { QueryCondition, QuerySpec } from "./querySpec";

// Figures that stand in no record, worked out of those that do: 这个月比上个月多多少, 平均每单多少钱, 名片占几成.

export interface Figure {
  value: number;
  unit: "元" | "单";
  /** How many records it is made of; nothing where they are told in groups. */
  records?: number;
  /**
   * The query behind the value, kept so that `share` and `margin` can run it again with one part
   * changed and `titleOf` can name what was counted.
   */
  spec: QuerySpec;
  /** What a profit holds though the shop does not have it. */
  lost?: string;
}

/**
 * Null stands both for a question that yields no figure and for one that was refused. Callers need
 * not tell them apart, since `workOut` reports the refusal itself.
 */
type Count = (question: Question) => Figure | null;

/**
 * Words about how a figure is asked for. `plainQuestion` takes them out before a side is counted,
 * so that its query asks for the bare sum and not for a comparison or an average again.
 */
const HOW = askedWords(
  "each people times average compared sameDays yearOnYear share perOrder daily month perMonth better most least much yuan how list what whichOne who when",
);
const NAMED = askedWords("customer supplier colleague goods period orders turnover count");

/** What is compared or shared out, as a question of its own. Without another word it is what was sold. */
function plainQuestion(question: Question, isCounted: boolean): Question {
  const about = new Set<Asked>([...question.about].filter((word) => !HOW.includes(word)));
  if (isCounted) return { ...question, about };
  // This holds for an empty set too, so a question with no measure left falls back to turnover, or
  // to what was sold when goods are named.
  if ([...about].every((word) => NAMED.includes(word))) {
    about.delete("orders");
    about.delete("count");
    about.delete("turnover");
    about.add(question.goods.length > 0 ? "sold" : "turnover");
  }
  // 比昨天多收了 compares, and speaks of nobody who paid too much.
  if (about.delete("overpaid")) about.add("received");
  return { ...question, about: about.add("much") };
}

/**
 * Numbers of orders keep one decimal at most, since an average may be broken: 2.333 becomes 2.3,
 * and 3 stays 3.
 */
const toldValue = (value: number, { unit }: Figure) =>
  `${unit === "元" ? formatFixed(value) : Number(value.toFixed(1))} ${unit}`;
const notTaken = ({ lost }: Figure) => (lost ? `（没扣${lost} 元）` : "");
/**
 * `whole` must not be zero, and the callers test for that first. `Number` drops a trailing zero,
 * so 0.0196 becomes 2.0 and is told as 2%.
 */
const percent = (part: number, whole: number) => `${Number(((part / whole) * 100).toFixed(1))}%`;

/** What was counted: what the titles of both have in common, and not how it was put in groups. */
function titleOf({ spec }: Figure, other?: Figure): string {
  // Undefined without a second figure, and then just the grouping parts are dropped. With two
  // figures the parts in which they differ fall out as well, because each line of the answer names
  // its own side.
  const others = other?.spec.label?.split(" · ");
  const parts = (spec.label ?? "").split(" · ").filter((part) => !/^按.*汇总/.test(part));
  const measure = spec.group?.aggs.at(-1)?.field;
  return [...parts.filter((part) => !others || others.includes(part)), measure && totalLabel(spec.entity, measure)]
    .filter(Boolean)
    .join(" · ");
}

const tell = (...lines: string[]) => replyWith(lines.filter(Boolean).join("\n"));

interface Side {
  name: string;
  question: Question;
}

const PURSES = Object.entries({ wechat: "微信", cash: "现金", alipay: "支付宝", bank: "银行" }) as [Asked, string][];
const pursesOf = ({ about }: Question) => PURSES.filter(([purse]) => about.has(purse));

/** The two that are compared: purses, days, people or goods. */
function sidesOf(question: Question): Side[] {
  const { about, days, names, goods } = question;
  const purses = pursesOf(question);
  // Two purses are the sides unless two periods are named as well. Then the periods are, and each
  // side keeps both purses.
  if (purses.length > 1 && days.length < 2) {
    // Keeps the words that name no purse, so that the sides still ask for the same measure over
    // the same days.
    const withOnly = (one: Asked) =>
      new Set([...about].filter((word) => word === one || !purses.some(([purse]) => purse === word)));
    return purses.map(([purse, name]) => ({ name, question: { ...question, about: withOnly(purse) } }));
  }
  // The later days first: what has been of this month is to be compared with the same part of the other.
  const later = [...days].sort((a, b) => compareTexts(b.from, a.from));
  if (days.length > 1) return later.map((day) => ({ name: day.words, question: { ...question, days: [day] } }));
  if (names.length > 1) {
    return names.map((name) => ({ name: name.meant[0] ?? name.text, question: { ...question, names: [name] } }));
  }
  // This may give one side or none; `compare` returns null when a second one is missing.
  return goods.map((piece) => ({ name: piece.text, question: { ...question, goods: [piece] } }));
}

/**
 * The days of another month that have been of this one, until the 17th, or the same days of another year. Nothing when
 * these are all of the other's.
 */
function sameDays(days: DayBounds, other: DayBounds, today: string): DayBounds | undefined {
  // Dates are texts with the year first, so a plain sort puts the earlier one in front: a period
  // that still runs is cut at today.
  const [until = today] = [days.to, today].sort();
  const year = other.from.slice(0, 4);
  const isYear = other.from.endsWith("-01-01") && other.to.endsWith("-12-31");
  // A finished period that ends with its month is compared with the whole of the other, so there
  // is no part to work out.
  if (!isYear && until !== today && until === endOfMonth(until)) return undefined;
  const from = isYear ? year + days.from.slice(4) : other.from;
  // Against a month the days are counted from its start: 2025-03-12 lies 11 days after 2025-03-01,
  // so the part of February ends on 2025-02-12. Against a whole year the month and day stay and
  // the year alone is swapped.
  const to = isYear ? year + until.slice(4) : addDays(from, daysUntil(days.from, until) ?? 0);
  return from > other.from || to < other.to ? { from, to } : undefined;
}

const ASKS_WHICH = askedWords("who whichOne what when month staff");

/** 快递费一月二月三月各多少: each of them, the greatest first where that is asked. */
function tellEach(question: Question, sides: readonly Side[], count: Count): AssistantReply | null {
  const told = sides.flatMap(({ name, question }) => {
    const figure = count(question);
    return figure ? { name, figure } : [];
  });
  const [first, ...others] = told;
  // One side without a figure voids the whole list, as a list with a silent gap would mislead.
  if (!first || told.length < sides.length) return null;
  const isRanked = question.about.has("most") || question.about.has("least");
  const sign = question.about.has("least") ? 1 : -1;
  const ordered = isRanked ? [...told].sort((a, b) => sign * (a.figure.value - b.figure.value)) : told;
  const title = titleOf(first.figure, others[0]?.figure);
  return tell(`${title}：`, ...ordered.map(({ name, figure }) => `${name} ${toldValue(figure.value, figure)}`));
}

function compare(question: Question, count: Count): AssistantReply | null {
  const sides = sidesOf(question);
  // 哪个月做得多: the greater one first.
  const isRanked = question.about.has("most") && ASKS_WHICH.some((word) => question.about.has(word));
  const size = (side: Side) => count(side.question)?.value ?? 0;
  // A missing figure counts as 0 for the sorting alone. It is not told as 0, because the checks
  // further down give null for it.
  const [first, second, third] = isRanked ? [...sides].sort((a, b) => size(b) - size(a)) : sides;
  const [period, again] = question.days;
  const isSame = period && again && period.from === again.from && period.to === again.to;
  if (!first || !second || isSame) return null;
  // 各多少，差多少 asks for both, and for what lies between them.
  if (third || isAbout(question.about, "each !compared !sameDays")) {
    // `sidesOf` puts the latest period first. Turned round, the list reads 1月, 2月, 3月.
    return tellEach(question, question.days.length > 1 ? [...sides].reverse() : sides, count);
  }
  const [one, other] = [count(first.question), count(second.question)];
  if (!one || !other) return null;

  const difference = ({ value }: Figure) => {
    // Rounded before the test for zero, so that a leftover of floating point is not told as a
    // difference.
    const more = roundMoney(one.value - value);
    if (more === 0) return "一样多";
    // The share is of the figure compared with: 1554.50 less than 4080.00 is 38.1%. Where that
    // figure is zero or a loss, no percentage is told.
    const share = value > 0 ? `（${percent(Math.abs(more), value)}）` : "";
    return `${first.name.trim()}${more > 0 ? "多" : "少"} ${toldValue(Math.abs(more), one)}${share}`;
  };
  const [days, otherDays] = [first.question.days[0], second.question.days[0]];
  // Sides made of names, goods or purses hold the very same day object, and the identity test
  // keeps them out. Just two different periods can have a part to match, and a ranking does
  // without it.
  const part = !isRanked && days && otherDays && days !== otherDays && sameDays(days, otherDays, todayDate());
  const soFar = part && count({ ...second.question, days: [{ ...part, words: second.name }] });
  // The whole of the other period is left out when the same days were asked for and could be
  // counted. Otherwise it is told, with the matching part beside it where there is one.
  const isAll = !soFar || !question.about.has("sameDays");
  const others = [
    ...(isAll ? [{ name: `${second.name} `, figure: other }] : []),
    ...(soFar ? [{ name: `${second.name}同期（${part.from} ~ ${part.to}）`, figure: soFar }] : []),
  ];
  // 去年同期卖了多少 asks for that figure alone.
  if (isAbout(question.about, "sameDays !compared !each !better !most !least") && others[0])
    return tell(
      ...others.map(({ name, figure }) => `${name.trim()} ${toldValue(figure.value, figure)}`),
      `${titleOf(one, other)}。${first.name.trim()} ${toldValue(one.value, one)}，${difference(others[0].figure)}。`,
    );
  // 差多少 is answered by the difference, 哪个月好 and 各多少 by both figures.
  const asksDifference = isAbout(question.about, "much|yuan !each");
  return tell(
    ...(asksDifference ? others.map(({ name, figure }) => `跟${name.trim()}比，${difference(figure)}`) : []),
    `${titleOf(one, other)}：`,
    `${first.name} ${toldValue(one.value, one)}`,
    ...others.map(
      ({ name, figure }) =>
        `${name}${toldValue(figure.value, figure)}${asksDifference ? "" : `，${difference(figure)}`}`,
    ),
  );
}

/** Whole months only: one that has just begun would make the others look better. */
const endOfMonth = (day: DateText) =>
  addDays(day, 1) === monthStart(addDays(day, 1)) ? day : addDays(monthStart(day), -1);

/**
 * Both ends count: 2024-11 to 2025-02 is 12 + 2 - 11 + 1 = 4. An end in the month before the start
 * gives 0.
 */
const monthsIn = ({ from, to }: DayBounds) =>
  (Number(to.slice(0, 4)) - Number(from.slice(0, 4))) * 12 + Number(to.slice(5, 7)) - Number(from.slice(5, 7)) + 1;

function average(question: Question, count: Count): AssistantReply | null {
  const { about, days } = question;
  const today = todayDate();
  const isMonthly = about.has("month") || about.has("perMonth");
  const tellPart = (sum: Figure, each: string, parts: number, unit: string) =>
    tell(
      `平均每${each} ${toldValue(sum.value / parts, sum)}`,
      `${titleOf(sum)}：${toldValue(sum.value, sum)}，共 ${parts} ${unit}。`,
    );
  if (!isMonthly && !about.has("daily")) {
    const sum = count(question);
    // `records` is undefined for a grouped result and may be 0. Both end in null here, so nothing
    // is divided by zero. February has 4080.00 from 3 orders, which makes 1360.00 each.
    return sum?.records && sum.unit === "元" ? tellPart(sum, "单", sum.records, "单") : null;
  }
  const asked = days[0] ?? findDateRange(isMonthly ? "最近3个月" : "最近30天");
  if (!asked) return null;
  const [until = today] = [asked.to, today].sort();
  const range = isMonthly ? { from: monthStart(asked.from), to: endOfMonth(until) } : { from: asked.from, to: until };
  // On 12 March 这个月 taken by months runs from 2025-03-01 to 2025-02-28, which holds no whole
  // month: 0 parts, and the answer is null. By days both ends count, so 1 to 12 March is 11 + 1 =
  // 12.
  const parts = isMonthly ? monthsIn(range) : (daysUntil(range.from, range.to) ?? 0) + 1;
  const sum = parts > 0 ? count({ ...question, days: [{ ...range, words: asked.words }] }) : null;
  return sum && tellPart(sum, isMonthly ? "个月" : "天", parts, isMonthly ? "个月" : "天");
}

/** How much of all it is. */
function share(question: Question, count: Count, countAll: (spec: QuerySpec) => Figure | null) {
  const part = count(question);
  if (!part) return null;
  const { entity, conds } = part.spec;
  const isOne = ({ field }: QueryCondition) => queryField(entity, field)?.type === "text";
  // The whole is the same query without its conditions on text fields, so the period and other
  // filters still hold. Where there is no such condition, the part is already everything and no
  // share can be told.
  const all = conds.some(isOne) && countAll({ ...part.spec, conds: conds.filter((cond) => !isOne(cond)), label: "" });
  // Of 占了多少 nobody knows who is meant.
  const isAll = all && all.value === part.value && question.names.length + question.goods.length === 0;
  return !all || isAll ? null : tellShare(part, all);
}

/**
 * Null when the whole is zero or negative, which also keeps `percent` from dividing by zero.
 */
export const tellShare = (part: Figure, all: Figure) =>
  all.value > 0
    ? tell(
        `${toldValue(part.value, part)}，占 ${percent(part.value, all.value)}`,
        `${titleOf(part)}，全部 ${toldValue(all.value, all)}。`,
      )
    : null;

/** 毛利率: of what has no known cost neither the profit nor the turnover counts. */
function margin(question: Question, count: Count, countAll: (spec: QuerySpec) => Figure | null) {
  const about = new Set<Asked>([...question.about].filter((word) => word !== "margin")).add("profit");
  const profit = count({ ...question, about });
  const { spec } = profit ?? {};
  // Runs the profit's own query with its sum switched to the cost, so that both figures rest on
  // the same conditions. A profit whose query has no group cannot be switched and ends in null.
  const cost =
    spec?.group && countAll({ ...spec, group: { ...spec.group, aggs: [{ field: "costAmount", op: "sum" }] } });
  if (!profit || !cost || profit.value + cost.value <= 0) return null;
  // The turnover is put together from the two: a profit of 300 and a cost of 700 make 1000, and so
  // a margin of 30%.
  const sales = roundMoney(profit.value + cost.value);
  return tell(
    `毛利率 ${percent(profit.value, sales)}`,
    `${titleOf(profit)}：${toldValue(profit.value, profit)}${notTaken(profit)}，营业额 ${toldValue(sales, cost)}。`,
  );
}

/** The months of these days that have begun. */
function monthsOf({ from, to }: DayBounds): DayBounds[] {
  const [until = to] = [to, todayDate()].sort();
  const months: DayBounds[] = [];
  for (let first = from; first <= until; first = addDays(months.at(-1)?.to ?? until, 1)) {
    // The day 31 days after the first of a month lies in the next month, whatever the length, so
    // the day before that month's first is this month's last. The first entry keeps its own start,
    // and the month under way is given in full.
    months.push({ from: first, to: addDays(monthStart(addDays(monthStart(first), 31)), -1) });
  }
  return months;
}

/** 净利润, as the reports have it: without what the shop spends on itself. 今年哪几个月是亏的 asks for that of each month. */
function netProfit(question: Question, count: Count): AssistantReply | null {
  const { about, names, goods } = question;
  const isMonthly = isAbout(about, "month|perMonth");
  const [asked = findDateRange(isMonthly ? "今年" : "这个月")] = question.days;
  // The sum is for the whole shop, so a question that names people or goods, or asks about orders
  // or for which one, gets null.
  if (!asked || names.length + goods.length > 0 || isAbout(about, "orders|who|whichOne|what")) return null;
  const told = (isMonthly ? monthsOf(asked) : [asked]).flatMap((days) => {
    // The other words of the question are put aside, so that profit and expenses are counted over
    // the same days and can be subtracted.
    const figure = (word: Asked) =>
      count({ ...question, days: [{ ...days, words: "" }], about: new Set<Asked>([word, "period"]) });
    const [profit, spent] = [figure("profit"), figure("expenses")];
    // A month that lacks either figure is left out, and the other months are still told.
    if (!profit || !spent) return [];
    const net = roundMoney(profit.value - spent.value);
    return [
      `${isMonthly ? `${days.from.slice(0, 7)} ` : ""}净利润 ${toldValue(net, profit)}${net < 0 ? "，亏了" : ""}${notTaken(profit)}`,
      ...(isMonthly
        ? []
        : [
            `${days.from} ~ ${days.to}：毛利 ${toldValue(profit.value, profit)}，日常开销 ${toldValue(spent.value, spent)}。`,
          ]),
    ];
  });
  return told.length > 0 ? tell(...told) : null;
}

/**
 * The first match wins, so the order matters: words that hold both 天 and 月 are taken for a day.
 * The text beside each pattern is given to `findDateRange` to get the present period of that
 * length.
 */
const THIS: readonly (readonly [RegExp, string])[] = [
  [/时候/, "这个月"],
  [/天|晚|昨/, "今天"],
  [/周|星期|礼拜/, "这周"],
  [/季/, "本季度"],
  [/月/, "这个月"],
  [/年/, "今年"],
];

const yearBefore = (day: string) => `${Number(day.slice(0, 4)) - 1}${day.slice(4)}`;

/** 水电费比上个月多吗 compares with this one, and 同比 with the same days of the year before. */
function withNow(question: Question): Question {
  const [day, other] = question.days;
  if (day && !other && question.about.has("yearOnYear")) {
    const before = { from: yearBefore(day.from), to: yearBefore(day.to), words: `去年${day.words}` };
    return { ...question, days: [day, before] };
  }
  const [, now] = (day && !other && THIS.find(([words]) => words.test(day.words))) || [];
  const range = now && now !== day?.words ? findDateRange(now) : null;
  // Two names or two goods are the sides already. Since `sidesOf` looks at periods before them, a
  // second period would push them aside.
  const isAlone = question.names.length < 2 && question.goods.filter(isA("goods")).length < 2;
  // 这两个月差多少 names no other days.
  return range && day && isAlone && day.to < range.from ? { ...question, days: [range, day] } : question;
}

/** 除了3月16号那单, 今天这单不算: the days that are left out. */
function daysLeftOut(sentence: Sentence): string | undefined {
  const pieces = questionPieces(sentence).filter((piece) => !isA("filler")(piece));
  const isWord = (piece: Piece | undefined, word: Asked) => piece?.kind === "asked" && piece.what === word;
  const place = pieces.findIndex((piece) => isWord(piece, "except"));
  // 今天其他花了多少 asks of today.
  if (/^其[他它]的?$/.test(pieces[place]?.text ?? "")) return undefined;
  const [next, before] = [pieces[place + 1], pieces[place - 1]];
  // The piece after the word counts if it is a period, a day, goods or a name; otherwise the one
  // before does. In 今天除了名片 the goods win, so 今天 is not left out. In 今天这单不算 the word for the order
  // is stepped over to reach 今天.
  const told = [next, isWord(before, "orders") ? pieces[place - 2] : before].find(
    (piece, at) => piece && (at > 0 || isA("period", "day", "goods")(piece) || isName(piece)),
  );
  return told && isA("period", "day")(told) ? told.text : undefined;
}

/** 这个月花了多少，工资不算进去 */
function allBut(question: Question, count: Count, sentence: Sentence): AssistantReply | null {
  const { names, goods } = question;
  const about = new Set([...question.about].filter((word) => word !== "except"));
  const words = daysLeftOut(sentence);
  if (words) {
    // `some` are the days to leave out and `others` those they are taken from. Each group is
    // counted on its own, and the first is subtracted from the second.
    const [some, others] = [true, false].map((isLeft) =>
      question.days.filter((day) => (day.words === words) === isLeft),
    );
    const [all, part] = [others, some].map((days = []) => count({ ...question, about, days }));
    return all && part && some?.length ? tellRest(all, part, words) : null;
  }
  const isNamed = (word: Asked) => word === "goods" || names.some(({ kind }) => kind === word);
  // The words that go with the named things leave along with them. Otherwise the total would still
  // ask for a customer or a category though none is given any more.
  const rest = new Set([...about].filter((word) => !isNamed(word)));
  // 除了他呢 asks for no turnover.
  if ([...rest].every((word) => word === "period")) return null;
  // What was paid for goods is booked in no category.
  if (about.has("category") && (rest.delete("spent") || rest.delete("paid"))) rest.add("expenses");
  const [all, part] = [count({ ...question, about: rest, names: [], goods: [] }), count({ ...question, about })];
  // Subtracting makes sense within one kind of record, so different entities give null, as does a
  // question that names nothing to leave out.
  if (!all || !part || all.spec.entity !== part.spec.entity || names.length + goods.length === 0) return null;
  const left = [...names.map(({ meant, text }) => meant[0] ?? text), ...goods.map(({ text }) => text)].join("、");
  return tellRest(all, part, left);
}

/**
 * For 2月支出多少，工资不算 the expenses of 6312.40 less 6000.00 in wages leave 312.40. The second line
 * shows both figures, so that the sum can be followed.
 */
const tellRest = (all: Figure, part: Figure, left: string) =>
  tell(
    `不算${left}：${toldValue(roundMoney(all.value - part.value), all)}`,
    `${titleOf(all)}：一共 ${toldValue(all.value, all)}，${left} ${toldValue(part.value, part)}。`,
  );

const SPENDING = askedWords("expenses spent restocked");

/** 营业额减去支出 */
function lessSpent(question: Question, count: Count): AssistantReply | null {
  if (!SPENDING.some((word) => question.about.has(word))) return null;
  // 除了进货今天花了多少: less of the spending, and not of what came in.
  if (
    [...question.about].every((word) => HOW.includes(word) || /^(?:except|period|spent|expenses|restocked)$/.test(word))
  ) {
    // Goods bought in are no part of the expenses, so the figure without 进货 is the expenses just
    // as counted, with nothing to subtract.
    const rest = count({ ...question, about: new Set<Asked>(["expenses", "period"]) });
    return question.about.has("restocked") && rest
      ? tell(`不算进货：${toldValue(rest.value, rest)}`, `${titleOf(rest)}。`)
      : null;
  }
  // Splits the words in two: those of spending for one count and the rest for the other. The
  // period goes to both, so that the days agree.
  const about = (isSpent: boolean) =>
    new Set(
      [...question.about].filter(
        (word) => word !== "except" && (word === "period" || SPENDING.includes(word) === isSpent),
      ),
    );
  const [all, spent] = [false, true].map((isSpent) => count({ ...question, about: about(isSpent) }));
  if (!all || !spent) return null;
  return tell(
    `还剩 ${toldValue(roundMoney(all.value - spent.value), all)}`,
    `${titleOf(all)} ${toldValue(all.value, all)}，${titleOf(spent)} ${toldValue(spent.value, spent)}。`,
  );
}

/** 工资加提成: what somebody gets in all. */
function pay(question: Question, count: Count): AssistantReply | null {
  const without = (word: Asked) => new Set([...question.about].filter((each) => each !== word));
  const isWage = ({ kind }: Question["names"][number]) => kind === "category";
  const wages = count({ ...question, about: without("commission") });
  // The wage is asked for as a category and the commission is not, so each count leaves out what
  // belongs to the other. The name of a person stays in both.
  const names = question.names.filter((name) => !isWage(name));
  const commission = count({ ...question, names, about: without("category") });
  if (!wages || !commission) return null;
  const all = toldValue(roundMoney(wages.value + commission.value), wages);
  return tell(
    `一共 ${all}`,
    `工资 ${toldValue(wages.value, wages)}，提成 ${toldValue(commission.value, commission)}。`,
  );
}

/** 这个月的单子收回来几成 */
function shareReceived(question: Question, count: Count): AssistantReply | null {
  const [received, sold] = (["net", "turnover"] as const).map((word) => {
    // The words for either measure go and a single one is added back, so received and sold cover
    // the same period and names. With 800 received of 1000 sold the answer is 80%.
    const isKept = (each: Asked) => !["received", "net", "share", "orders", "made", "turnover"].includes(each);
    return count({ ...question, about: new Set<Asked>([...question.about].filter(isKept)).add(word) });
  });
  return received && sold && sold.value > 0
    ? tell(
        `收回 ${percent(received.value, sold.value)}`,
        `${titleOf(sold)}：${toldValue(sold.value, sold)}，已收 ${toldValue(received.value, received)}。`,
      )
    : null;
}

const OTHERS = askedWords("share margin except");

/**
 * A profit question with a word outside these is not taken for the net profit of the shop, unless
 * `netProfit` itself was read.
 */
const NET_WORDS = askedWords("profit period much yuan how month perMonth");

/** 上个月赚钱了吗, 去年利润多少: the whole shop has earned what is left, unless 毛利 is said. */
const isNetProfit = ({ about }: Question, { typed }: Sentence) =>
  about.has("netProfit") ||
  (about.has("profit") && !typed.includes("毛利") && [...about].every((word) => NET_WORDS.includes(word)));

/**
 * First settles from the words whether anything is to be worked out at all, then builds the
 * counting in layers: `countAll` runs a query, `countWhole` turns a question into one, and `count`
 * divides by the orders where averages are compared. Null leaves the question to others.
 */
export function workOut(sentence: Sentence, data: QueryData, asker: Asker): AssistantReply | null {
  const question = readQuestion(sentence);
  const { about, days, unread, names, figures } = question;
  // 名片和海报哪个卖得多
  const isOr = questionPieces(sentence).some(({ text }) => text === "还是");
  const isWhich = about.has("most") ? about.has("what") || isOr : about.has("profit") && isOr;
  // 彩打和黑白哪个赚得多
  const areTraits = question.goods.length === 2 && question.goods.every(isA("trait"));
  // A choice makes a comparison by itself just between two: two goods, or two traits and nothing
  // else.
  const isChoice = isWhich && (areTraits || question.goods.filter(isA("goods")).length === 2);
  const isCompared =
    ["compared", "sameDays", "yearOnYear"].some((word) => about.has(word as Asked)) || days.length > 1 || isChoice;
  // 每天大概做多少钱, but 三月每天做了多少 asks for each of these days.
  const isUsual = days.length === 0 && (about.has("daily") || about.has("perMonth"));
  const isAverage = about.has("average") || (isUsual && !about.has("each") && (about.has("much") || about.has("yuan")));
  const isPay = about.has("commission") && about.has("category");
  const isNet = isNetProfit(question, sentence);
  const isOther = isPay || isNet || OTHERS.some((word) => about.has(word));
  if (!isCompared && !isAverage && !isOther) return null;
  // A word that was not understood, a figure in the question or a name with several meanings could
  // change the sum, so such a question is turned away rather than half answered.
  if (unread.length > 0 || figures.length > 0 || names.some(({ meant }) => meant.length > 1)) return null;

  // Who may not know the figures may not know either what they come to.
  let refusal = "";
  const isCounted = isAbout(about, "orders|people|times !much !yuan");
  const countAll = (spec: QuerySpec): Figure | null => {
    // Of goods the money, and not how many they were.
    const found = runCheckedQuery({ ...spec, sum: spec.sum.slice(-1) }, data, asker);
    if (!found) return null;
    if ("refusal" in found) {
      // Kept outside the count, because the routines see nothing but null and could not pass the
      // reason on.
      refusal = found.refusal;
      return null;
    }
    const { asked, total, grouped } = found.result;
    // The total of a grouped result is not taken for a number of records. An average per order
    // over it, or a count of it, therefore gives null.
    const records = grouped ? undefined : total;
    const value = isCounted ? records : asked;
    return value === undefined
      ? null
      : { value, unit: isCounted ? "单" : "元", records, spec: found.spec, lost: found.lost };
  };
  const countWhole: Count = (each) => {
    const query = queryOf(plainQuestion(each, isCounted), sentence);
    return query && countAll(query.spec);
  };
  // 今年客单价和去年差多少
  const areAverages = isCompared && about.has("average") && !isAbout(about, "daily|month|perMonth");
  const count: Count = (each) => {
    const all = countWhole(each);
    if (!all || !areAverages) return all;
    // Each side is averaged before the two are compared: 5000.00 / 3 is 1666.67 and 4080.00 / 3 is
    // 1360.00, so the difference told is 306.67. A side without records has no average and gives
    // null.
    return all.records
      ? {
          ...all,
          value: roundMoney(all.value / all.records),
          spec: { ...all.spec, label: `${all.spec.label} · 平均每单` },
        }
      : null;
  };
  // The first entry whose test holds is used and its null is final, as later ones are not tried.
  // Order therefore decides: `except` stands before net profit and comparison, and the last entry
  // takes what is left. Wrapping each way in a function keeps the others from running their
  // queries.
  const ways: readonly (readonly [isAsked: boolean, () => AssistantReply | null])[] = [
    // 除了蓝天广告，谁做得最多 asks for no sum.
    [
      isAbout(about, "except who|whichOne|most|least") || isAbout(about, "sameDays !compared who|staff|whichOne|what"),
      () => null,
    ],
    [about.has("except"), () => allBut(question, count, sentence) ?? lessSpent(question, count)],
    [isPay, () => pay(question, count)],
    [isNet, () => netProfit(question, count)],
    [isCompared, () => compare(pursesOf(question).length > 1 ? question : withNow(question), count)],
    [isAverage, () => average(question, count)],
    [about.has("margin"), () => margin(question, count, countAll)],
    [
      isAbout(about, "received|net !wechat !alipay !cash !bank !account") && !sentence.typed.includes("占"),
      () => shareReceived(question, count),
    ],
    [true, () => share(question, count, countAll)],
  ];
  const reply = ways.find(([isAsked]) => isAsked)?.[1]() ?? null;
  // A refusal outranks a reply, even where another count went through, so no sum is told that had
  // a refused figure in it.
  if (refusal) return replyWith(refusal);
  // The records alone would be asked again without what was worked out of them.
  return reply && { ...reply, asked: sentence.typed };
}
