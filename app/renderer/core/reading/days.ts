import { addDays, FIRST_DAY, formatDate, mondayOf, monthStart, parseDate, recentDay } from "../basics/dates";
import { readNumeral, WRITTEN_NUMBER } from "../basics/numerals";
import type { DayBounds } from "../periods";
import type { DateText } from "../records/common";
import { isA, type Recogniser, readPieces } from "./pieces";
import { plainText } from "./plainText";

// Days and periods. What has been lies back: in March 周五 is the last one, and December was last year's.

const DAY_LIMIT = 365;

const oneDay = (day: DateText | undefined): DayBounds | null => (day && parseDate(day) ? { from: day, to: day } : null);

const two = (digits: number | string) => String(digits).padStart(2, "0");

const monthOf = (year: number | string, month: number | string): DayBounds | null => {
  const from = `${year}-${two(month)}-01`;
  return parseDate(from) ? { from, to: addDays(monthStart(addDays(from, 31)), -1) } : null;
};

const monthBefore = (firstDay: DateText): DayBounds => ({
  from: monthStart(addDays(firstDay, -1)),
  to: addDays(firstDay, -1),
});

/** Whole months from the first one to the last. */
function monthsOf(year: number, first: number, last: number): DayBounds | null {
  const [from, to] = [monthOf(year, first), monthOf(year, last)];
  return from && to && from.from <= to.to ? { from: from.from, to: to.to } : null;
}

const yearOf = (day: DateText) => Number(day.slice(0, 4));
const monthIn = (day: DateText) => Number(day.slice(5, 7));

const YEARS_BACK: Readonly<Record<string, number>> = { 去: 1, 上: 1, 前: 2 };

/** 今年, 去年 and 2024年; without a word this year, or last year for months that have not begun. */
function yearMeant(said: string | undefined, today: DateText, month = 1): number {
  if (said === undefined) return yearOf(today) - Number(month > monthIn(today));
  return /^\d/.test(said) ? Number(said.slice(0, 4)) : yearOf(today) - (YEARS_BACK[said.slice(0, 1)] ?? 0);
}

const YEAR = String.raw`([今本去前全]年|上一?年|(?<!\d)\d{4}\s*年)`;
const FIGURE = "([0-3]?\\d|[一二三四五六七八九十]{1,3})";
const MONTH = `(?<!\\d)${FIGURE}\\s*月份?`;
const DAY = `${FIGURE}\\s*[日号]`;
const NUMBER = `(${WRITTEN_NUMBER}|半)`;
const LATELY = "(?:最近|近|过去|这)";
/** 给老周二百 tells no Tuesday. */
export const WEEK = "(?:(?<![老小])周|星期|礼拜)";

const figure = (said = "") => readNumeral(said) ?? 0;

type Read = (today: DateText, parts: (string | undefined)[]) => DayBounds | null;

/** 12月1号到10号, 去年11月28日至12月3日 */
const readFromTo: Read = (today, [year, month, day, lastMonth, lastDay]) => {
  const until = year === undefined ? today : `${yearMeant(year, today)}-12-31`;
  const to = recentDay(figure(lastMonth ?? month), figure(lastDay), until);
  const from = recentDay(figure(month), figure(day), to ?? today);
  return from && to && from <= to ? { from, to } : null;
};

function readQuarter(today: DateText, year: string | undefined, quarter: number): DayBounds | null {
  const first = quarter * 3 - 2;
  return monthsOf(yearMeant(year, today, first), first, first + 2);
}

/** Whole ones, before this month: 前两个月. */
const lastMonths = (today: DateText, months: number): DayBounds | null => {
  const to = addDays(monthStart(today), -1);
  let from = monthStart(to);
  for (let more = months; more > 1; more--) from = monthStart(addDays(from, -1));
  return months > 0 && months <= 24 ? { from, to } : null;
};

/** 最近半个月 is 15 days, 近3个月 begins on the same day of the month. */
function readMonthsBack(today: DateText, said: string | undefined): DayBounds | null {
  const months = said === "半" ? 0.5 : (readNumeral(said ?? "") ?? 0);
  if (months <= 0 || months > 24) return null;
  if (months < 1) return { from: addDays(today, -14), to: today };
  const month = yearOf(today) * 12 + monthIn(today) - 1 - months;
  const last = monthOf(Math.floor(month / 12), (month % 12) + 1)?.to ?? today;
  const day = `${last.slice(0, 8)}${today.slice(8, 10)}`;
  return { from: addDays(day < last ? day : last, 1), to: today };
}

const readDaysBack =
  (length: number): Read =>
  (today, [said]) => {
    const days = Math.min(DAY_LIMIT, Math.max(1, figure(said) * length));
    return { from: addDays(today, 1 - days), to: today };
  };

const WEEKDAYS = "一二三四五六日天";
/** A day of the week is the last one: what is asked about has happened. */
const readWeekday: Read = (today, [before = "", day = ""]) => {
  const inWeek = addDays(mondayOf(today), Math.min(6, WEEKDAYS.indexOf(day)));
  return oneDay(addDays(inWeek, -7 * (before.length || Number(inWeek > today))));
};

/** 5号 is the last day of that number, and no machine. */
const readDayOfMonth: Read = (today, [day]) => {
  const inMonth = (first: DateText) => first.slice(0, 8) + two(figure(day));
  const isAhead = inMonth(today) > today;
  return oneDay(inMonth(isAhead ? addDays(monthStart(today), -1) : today));
};

/** 上上个月20号, 这个月12号 */
const readDayBefore: Read = (today, [before = "", day]) => {
  const first = [...before.replace(/[^上]/, "")].reduce((month) => monthStart(addDays(month, -1)), monthStart(today));
  return oneDay(first.slice(0, 8) + two(figure(day)));
};

/** 2月20号到月底, 上个月20号到月底 */
const readToMonthsEnd: Read = (today, [before, month, day]) => {
  const named = month ? oneDay(recentDay(figure(month), figure(day), today)) : readDayOfMonth(today, [day]);
  const from = (before ? readDayBefore(today, [before, day]) : named)?.from;
  const to = from && monthOf(yearOf(from), monthIn(from))?.to;
  return from && to && from <= to ? { from, to } : null;
};

/** What shops call by its name all over the country; the days of 春节 are other ones each year. */
const FEASTS: Readonly<Record<string, readonly [from: string, to: string]>> = {
  五一: ["05-01", "05-05"],
  暑假: ["07-01", "08-31"],
  国庆: ["10-01", "10-07"],
};

/** The longest at a place counts. */
const RULES = (
  [
    [String.raw`(?:${YEAR}的?)?\s*${MONTH}\s*${FIGURE}\s*[日号]?\s*[到至~-]\s*(?:${MONTH}\s*)?${DAY}`, readFromTo],
    [`(?:(上+)个?月|${MONTH})?\\s*${DAY}\\s*[到至~-]\\s*(?:当月)?月[底末]`, readToMonthsEnd],
    // What is still to come has no records.
    [`下+个?(?:月|季度|${WEEK}[${WEEKDAYS}]?)`, () => null],
    ["今[天日儿]", (today) => oneDay(today)],
    ["昨[天日晚儿]", (today) => oneDay(addDays(today, -1))],
    ["大前天", (today) => oneDay(addDays(today, -3))],
    ["前天", (today) => oneDay(addDays(today, -2))],
    [`${LATELY}\\s*(${WRITTEN_NUMBER})\\s*[天日]`, readDaysBack(1)],
    ["(?:最近|近|这)几[天日]|这些天", (today) => ({ from: addDays(today, -6), to: today })],
    ["(?:最近)?这(?:阵子?|段时间|段日子)", (today) => readMonthsBack(today, "1")],
    // Nobody knows how many they were; 一号到七号那几天 has told them.
    ["(?<![日号天])那几[天日]|[前头]几[天日]|那(?:阵子|段时间|段日子)", () => null],
    [`${LATELY}\\s*(${WRITTEN_NUMBER})\\s*个?${WEEK}`, readDaysBack(7)],
    // 这礼拜一共 is a week.
    [`(上*)[本这]?个?${WEEK}([${WEEKDAYS}])(?<!一(?=[共直起整般定]))`, readWeekday],
    [`[本这]个?${WEEK}`, (today) => ({ from: mondayOf(today), to: today })],
    [`上一?个?${WEEK}`, (today) => ({ from: addDays(mondayOf(today), -7), to: addDays(mondayOf(today), -1) })],
    [`[上再大]上一?个?${WEEK}`, (today) => ({ from: addDays(mondayOf(today), -14), to: addDays(mondayOf(today), -8) })],
    [
      `(上*|[这本])个?(?:周|星期|礼拜)末`,
      (today, [which = ""]) => {
        const saturday = addDays(mondayOf(today), 5);
        const weeks = which === "" ? Number(saturday > today) : which.split("上").length - 1;
        const from = addDays(saturday, -7 * weeks);
        return { from, to: addDays(from, 1) };
      },
    ],
    ["[本当]月|这个?月", (today) => monthOf(yearOf(today), monthIn(today))],
    ["元旦(?=以来|至今|到)", (today) => oneDay(`${yearOf(today)}-01-01`)],
    ["(?:今年)?年初(?=以来|至今|到)", (today) => monthOf(yearOf(today), 1)],
    ["(?:[本这]个?月)?月初(?=以来|至今|到)", (today) => monthOf(yearOf(today), monthIn(today))],
    ["[上再大]上一?个?月|(?<!提)前个月", (today) => monthBefore(monthStart(addDays(monthStart(today), -1)))],
    ["上一?个?月", (today) => monthBefore(monthStart(today))],
    [
      "([上本这])一?个?季度",
      (today, [which]) => {
        const quarter = Math.ceil(monthIn(today) / 3);
        const isBefore = which === "上";
        return isBefore && quarter === 1
          ? monthsOf(yearOf(today) - 1, 10, 12)
          : readQuarter(today, "今年", quarter - Number(isBefore));
      },
    ],
    // Of what lies further back nobody is sure.
    ["[上再大]上个?季度", () => null],
    [
      "([上下])半个?月",
      (today, [half]) => {
        const month = monthOf(yearOf(today), monthIn(today));
        const middle = `${today.slice(0, 8)}15`;
        return month && (half === "上" ? { from: month.from, to: middle } : { from: addDays(middle, 1), to: month.to });
      },
    ],
    [`${YEAR}?第?([一二三四1-4])季度`, (today, [year, which]) => readQuarter(today, year, figure(which))],
    [
      `${YEAR}?([上下])半年`,
      (today, [year, half]) => {
        const first = half === "上" ? 1 : 7;
        return monthsOf(yearMeant(year, today, first), first, first + 5);
      },
    ],
    [`${YEAR}的?[前头]${NUMBER}个月`, (today, [year, months]) => monthsOf(yearMeant(year, today), 1, figure(months))],
    // 七八两个月, 五、六月份
    [
      `${YEAR}?的?(?<!\\d)(十一|[1-9一二三四五六七八九]|十(?=[、和跟]?十一))[、和跟]?(十[一二]|[一二三四五六七八九十]|(?<=[、和跟])\\d{1,2})(?:这?两个月|月份)`,
      (today, [year, first, last]) =>
        figure(last) === figure(first) + 1
          ? monthsOf(yearMeant(year, today, figure(last)), figure(first), figure(last))
          : null,
    ],
    // 上个月头十天, 二月份前五天, 三月份后半个月
    [
      `(?:([上这本当])一?个?月|${YEAR}?${MONTH})的?(?:[前头]${NUMBER}天|([前后上下])半(?:个?月|段))`,
      (today, [which, year, month, days, half]) => {
        const before = which === "上" ? monthBefore(monthStart(today)) : monthOf(yearOf(today), monthIn(today));
        const whole = month ? monthOf(yearMeant(year, today, figure(month)), figure(month)) : before;
        if (!whole) return null;
        if (half && /[后下]/.test(half)) return { from: addDays(whole.from, 15), to: whole.to };
        return { from: whole.from, to: addDays(whole.from, half ? 14 : figure(days) - 1) };
      },
    ],
    [
      `${YEAR}的?(五一|暑假|国庆)(?:节|假期|期间|长假)?`,
      (today, [year, feast = ""]) => {
        const [from, to] = FEASTS[feast] ?? [];
        return { from: `${yearMeant(year, today)}-${from}`, to: `${yearMeant(year, today)}-${to}` };
      },
    ],
    [`前${NUMBER}个月`, (today, [months = ""]) => lastMonths(today, figure(months))],
    [
      `${YEAR}?${MONTH}的?([上中下])旬`,
      (today, [year, month, part = ""]) => {
        const days = monthOf(yearMeant(year, today, figure(month)), figure(month));
        const place = "上中下".indexOf(part);
        if (!days) return null;
        const from = addDays(days.from, place * 10);
        return { from, to: place === 2 ? days.to : addDays(from, 9) };
      },
    ],
    [`${LATELY}?\\s*半年`, (today) => readMonthsBack(today, "6")],
    [`${LATELY}?\\s*${NUMBER}\\s*个月`, (today, [months]) => readMonthsBack(today, months)],
    [`${LATELY}\\s*[一1]年`, (today) => readMonthsBack(today, "12")],
    [
      `${YEAR}\\s*${MONTH}\\s*${DAY}`,
      (today, [year, month, day]) => oneDay(`${yearMeant(year, today)}-${two(figure(month))}-${two(figure(day))}`),
    ],
    [
      `${YEAR}?${MONTH}\\s*[到至~-]\\s*${MONTH}`,
      (today, [year, first, last]) => monthsOf(yearMeant(year, today, figure(last)), figure(first), figure(last)),
    ],
    [
      String.raw`(?<!\d)(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?:到(\d{4}-\d\d-\d\d))?(?!\d)`,
      (_, [year, month = "", day = "", to]) => {
        const from = oneDay(`${year}-${two(month)}-${two(day)}`);
        return from && to ? { ...from, to } : from;
      },
    ],
    [
      `${MONTH}\\s*(?:${DAY}|${FIGURE}(?=那[天单张笔个]))`,
      (today, [month, day, same]) => oneDay(recentDay(figure(month), figure(day ?? same), today)),
    ],
    // 去年今天, 去年这个时候, 去年这个月
    [`([去前]年)的?(?:今天|今日)`, (today, [year]) => oneDay(`${yearMeant(year, today)}${today.slice(4)}`)],
    [
      `([去前]年)的?(?:(?:这个?|此)时候?|这个?月|本月)`,
      (today, [year]) => monthOf(yearMeant(year, today), monthIn(today)),
    ],
    // 3/8那天
    [
      String.raw`(?<![\d/])(\d{1,2})[/.](\d{1,2})(?=[号日的那]|当天)`,
      (today, [month, day]) => oneDay(recentDay(figure(month), figure(day), today)),
    ],
    // 2月28交的电费260, 3.11买胶带 37块: something else has to be the amount.
    [
      String.raw`(?<![\d.])(1[0-2]|[1-9])\s*[月./](3[01]|[12]\d|[1-9])(?=\s*[买付交进发寄给修的送换请充](?=.*\d))`,
      (today, [month, day]) => oneDay(recentDay(figure(month), figure(day), today)),
    ],
    [`(上+|[这本当])个?月的?${DAY}`, readDayBefore],
    [`(?<![\\d路街巷弄道])${DAY}(?![机楼线门店库游旗字]|电池)`, readDayOfMonth],
    [
      `(?:${YEAR}的?)?\\s*${MONTH}`,
      (today, [year, month]) => monthOf(yearMeant(year, today, figure(month)), figure(month)),
    ],
    [`${YEAR}(?:一年|一整年|全年)?`, (today, [year]) => monthsOf(yearMeant(year, today), 1, 12)],
  ] satisfies [string, Read][]
).map(([pattern, read]: [string, Read]) => ({ pattern: new RegExp(pattern, "y"), read }));

/** 去年3月以来 lasts until today, and 二月底之前 is all that lies before. */
const SINCE = /^(?:以来|[以往]后|起(?!来)|开始|至今|到(?:现在|今天|目前|这会儿)(?:为止)?)/;
const AFTER = /^之后/;
const BEFORE = /^(?:月?([底末]))?(?:[之以]前|前(?![面天年个几]))/;

/** The words behind a period that make other days of it. */
function daysBeside(
  range: DayBounds | null,
  behind: string,
  today: DateText,
): { range: DayBounds | null; length: number } {
  const [since = ""] = SINCE.exec(behind) ?? AFTER.exec(behind) ?? [];
  const [before = "", end] = BEFORE.exec(behind) ?? [];
  const length = since.length + before.length;
  if (!range || length === 0) return { range, length };
  if (before) return { range: { from: FIRST_DAY, to: end ? range.to : addDays(range.from, -1) }, length };
  const from = AFTER.test(since) ? addDays(range.to, 1) : range.from;
  return { range: from <= today ? { from, to: today } : range, length };
}

/** Finds the days that have been; of days that do not exist, such as 2月30日, it gives no range. */
export const pastDays =
  (now: Date): Recogniser =>
  (text, at) => {
    let found: { read: Read; parts: RegExpExecArray } | undefined;
    for (const { pattern, read } of RULES) {
      pattern.lastIndex = at;
      const parts = pattern.exec(text);
      if (parts && parts[0].length > (found?.parts[0].length ?? 0)) found = { read, parts };
    }
    if (!found) return undefined;
    const [words, ...parts] = found.parts;
    const today = formatDate(now);
    const { range, length } = daysBeside(found.read(today, parts), text.slice(at + words.length), today);
    return { length: words.length + length, meaning: { kind: "period", ...(range && { range }) } };
  };

/** The days and the words that name them. */
export function findDateRange(text: string, now = new Date()): (DayBounds & { words: string }) | null {
  const said = readPieces(plainText(text), [pastDays(now)]).find(isA("period"));
  return said?.range ? { ...said.range, words: said.text } : null;
}
