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

const yearOf = (day: DateText) => Number(day.slice(0, 4));
const monthIn = (day: DateText) => Number(day.slice(5, 7));

const monthOf = (year: number | string, month: number | string): DayBounds | null => {
  const from = `${year}-${two(month)}-01`;
  return parseDate(from) ? { from, to: addDays(monthStart(addDays(from, 31)), -1) } : null;
};

/** The month that was so many before that of the day. */
function monthAgo(day: DateText, months: number): DayBounds | null {
  const month = yearOf(day) * 12 + monthIn(day) - 1 - months;
  return monthOf(Math.floor(month / 12), (month % 12) + 1);
}

/** How often 上上个月 goes back: twice; 这个月 and 上月 end with the word. */
const timesBack = (said = "") => said.replace(/[^上再大]/g, "").length;

/** Whole months from the first one to the last. */
function monthsOf(year: number, first: number, last: number): DayBounds | null {
  const [from, to] = [monthOf(year, first), monthOf(year, last)];
  return from && to && from.from <= to.to ? { from: from.from, to: to.to } : null;
}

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

/** 三月, 去年10月到12月 */
const readMonths: Read = (today, [year, first, last = first]) =>
  monthsOf(yearMeant(year, today, figure(last)), figure(first), figure(last));

const PARTS: Readonly<Record<string, readonly [from: number, to?: number]>> = {
  ...{ 上旬: [1, 10], 中旬: [11, 20], 下旬: [21] },
  ...{ 前半: [1, 15], 上半: [1, 15], 后半: [16], 下半: [16] },
};

/** 上个月头十天, 二月份后半个月, 三月上旬, 上半个月 */
const readPart: Read = (today, [which, year, month, days, part, half = ""]) => {
  const whole = month ? readMonths(today, [year, month]) : monthAgo(today, timesBack(which));
  const [from, to] = PARTS[part ?? half] ?? [1, figure(days)];
  return whole && { from: addDays(whole.from, from - 1), to: to ? addDays(whole.from, to - 1) : whole.to };
};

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

/** 最近半个月 is 15 days, 近3个月 begins on the same day of the month. */
function readMonthsBack(today: DateText, said: string | undefined): DayBounds | null {
  const months = said === "半" ? 0.5 : (readNumeral(said ?? "") ?? 0);
  if (months <= 0 || months > 24) return null;
  if (months < 1) return { from: addDays(today, -14), to: today };
  const last = monthAgo(today, months)?.to ?? today;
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
/** 这周两个下周三个 names no Wednesday. */
export const NO_COUNT = "(?![个盒套份](?!人))";
/** A day of the week is the last one: what is asked about has happened. */
const readWeekday: Read = (today, [before = "", day = ""]) => {
  const inWeek = addDays(mondayOf(today), Math.min(6, WEEKDAYS.indexOf(day)));
  return oneDay(addDays(inWeek, -7 * (before.length || Number(inWeek > today))));
};

/** 上礼拜一到礼拜三, 这周二到周四 */
const readWeekdays: Read = (today, [before, first = "", last = ""]) => {
  const from = readWeekday(today, [before, first])?.from;
  const days = (WEEKDAYS.indexOf(last) - WEEKDAYS.indexOf(first) + 7) % 7;
  return from ? { from, to: addDays(from, days) } : null;
};

/** 5号 is the last day of that number, and no machine. */
const readDayOfMonth: Read = (today, [day]) => {
  const inMonth = (first: DateText) => first.slice(0, 8) + two(figure(day));
  const isAhead = inMonth(today) > today;
  return oneDay(inMonth(isAhead ? addDays(monthStart(today), -1) : today));
};

/** 上上个月20号, 这个月12号 */
const readDayBefore: Read = (today, [before, day]) =>
  oneDay((monthAgo(today, timesBack(before))?.from ?? today).slice(0, 8) + two(figure(day)));

/** 3月8号 is the last one. */
const readDay: Read = (today, [month, day]) => oneDay(recentDay(figure(month), figure(day), today));

/** 2月20号到月底, 上个月20号到月底 */
const readToMonthsEnd: Read = (today, [before, month, day]) => {
  const named = month ? readDay(today, [month, day]) : readDayOfMonth(today, [day]);
  const from = (before ? readDayBefore(today, [before, day]) : named)?.from;
  const to = from && monthAgo(from, 0)?.to;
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
    [`下+个?(?:月|季度|${WEEK}(?:[${WEEKDAYS}]${NO_COUNT})?)`, () => null],
    ["今[天日]", (today) => oneDay(today)],
    ["昨[天日晚]", (today) => oneDay(addDays(today, -1))],
    ["大前天", (today) => oneDay(addDays(today, -3))],
    ["前天", (today) => oneDay(addDays(today, -2))],
    [`${LATELY}\\s*(${WRITTEN_NUMBER})\\s*[天日]`, readDaysBack(1)],
    ["(?:最近|近|这)几[天日]|这些天", (today) => ({ from: addDays(today, -6), to: today })],
    ["(?:最近)?这(?:阵子?|段时间|段日子)", (today) => readMonthsBack(today, "1")],
    // Nobody knows how many they were; 一号到七号那几天 has told them.
    ["(?<![日号天])那几[天日]|[前头]几[天日]|那(?:阵子|段时间|段日子)", () => null],
    [`${LATELY}\\s*(${WRITTEN_NUMBER})\\s*个?${WEEK}`, readDaysBack(7)],
    // 这礼拜一共 is a week.
    [`(上*)[本这]?个?${WEEK}([${WEEKDAYS}])(?<!一(?=[共直起整般定]))${NO_COUNT}`, readWeekday],
    [`(上*)[本这]?个?${WEEK}([${WEEKDAYS}])\\s*[到至~-]\\s*${WEEK}([${WEEKDAYS}])`, readWeekdays],
    [
      `([上再大]?上一?|[本这])个?${WEEK}`,
      (today, [before]) => {
        const from = addDays(mondayOf(today), -7 * timesBack(before));
        return { from, to: timesBack(before) ? addDays(from, 6) : today };
      },
    ],
    [
      `(上*|[这本])个?(?:周|星期|礼拜)末`,
      (today, [which = ""]) => {
        const saturday = addDays(mondayOf(today), 5);
        const weeks = which === "" ? Number(saturday > today) : which.split("上").length - 1;
        const from = addDays(saturday, -7 * weeks);
        return { from, to: addDays(from, 1) };
      },
    ],
    ["[本当]月|这个?月|([上再大]?上)一?个?月", (today, [before]) => monthAgo(today, timesBack(before))],
    ["(?<!提)前个月", (today) => monthAgo(today, 2)],
    ["(?:元旦|(?:今年)?年初)(?=以来|至今|到)", (today) => monthOf(yearOf(today), 1)],
    ["(?:[本这]个?月)?月初(?=以来|至今|到)", (today) => monthAgo(today, 0)],
    [
      "([上本这])一?个?季度",
      (today, [which]) => {
        const { from } = monthAgo(today, 3 * timesBack(which)) ?? { from: today };
        return readQuarter(from, "今年", Math.ceil(monthIn(from) / 3));
      },
    ],
    // Of what lies further back nobody is sure.
    ["[上再大]上个?季度", () => null],
    [`${YEAR}?第?([一二三四1-4])季度`, (today, [year, which]) => readQuarter(today, year, figure(which))],
    [
      `${YEAR}?([上下])半年`,
      (today, [year, half]) => {
        const first = half === "上" ? 1 : 7;
        return monthsOf(yearMeant(year, today, first), first, first + 5);
      },
    ],
    [`${YEAR}的?[前头]${NUMBER}个月`, (today, [year, months]) => monthsOf(yearMeant(year, today), 1, figure(months))],
    [
      `${YEAR}的?[前头]${NUMBER}天`,
      (today, [year, days]) => {
        const from = `${yearMeant(year, today)}-01-01`;
        return { from, to: addDays(from, figure(days) - 1) };
      },
    ],
    // 六七八三个月
    [
      `${YEAR}?的?((?:[一二三四五六七八九][、和跟]?){3,})(?:这?[三四五六]个月|月份?)`,
      (today, [year, said = ""]) => {
        const months = said.replace(/[、和跟]/g, "");
        return "一二三四五六七八九".includes(months) ? readMonths(today, [year, months[0], months.at(-1)]) : null;
      },
    ],
    // 七八两个月, 五、六月份
    [
      `${YEAR}?的?(?<!\\d)(十一|[1-9一二三四五六七八九]|十(?=[、和跟]?十一))[、和跟]?(十[一二]|[一二三四五六七八九十]|(?<=[、和跟])\\d{1,2})(?:这?两个月|月份?)`,
      (today, [year, first, last]) =>
        figure(last) === figure(first) + 1 ? readMonths(today, [year, first, last]) : null,
    ],
    [
      `(?:([上这本当])一?个?月|${YEAR}?${MONTH})的?(?:[前头]${NUMBER}天|([前后上下]半(?=个?月|段)|[上中下]旬)(?:个?月|段)?)|([上下]半)个?月`,
      readPart,
    ],
    [
      `${YEAR}的?(五一|暑假|国庆)(?:节|假期|期间|长假)?`,
      (today, [year, feast = ""]) => {
        const [from, to] = FEASTS[feast] ?? [];
        return { from: `${yearMeant(year, today)}-${from}`, to: `${yearMeant(year, today)}-${to}` };
      },
    ],
    // These lie elsewhere each year, or nobody knows where they end.
    [
      `${YEAR}的?(?:春节|过年|中秋|端午|清明|元宵|开学|[春夏秋冬][天季])(?:节|期间|前后|那(?:几天|阵子?|时候|会儿?))*`,
      () => null,
    ],
    // Whole ones, before this month.
    [
      `前${NUMBER}个月`,
      (today, [months]) => {
        const [first, last] = [monthAgo(today, figure(months)), monthAgo(today, 1)];
        return first && last && first.from <= last.from ? { from: first.from, to: last.to } : null;
      },
    ],
    [`${LATELY}?\\s*半年`, (today) => readMonthsBack(today, "6")],
    [`${LATELY}?\\s*${NUMBER}\\s*个月`, (today, [months]) => readMonthsBack(today, months)],
    [`${LATELY}\\s*[一1]年`, (today) => readMonthsBack(today, "12")],
    [
      `${YEAR}\\s*${MONTH}\\s*${DAY}`,
      (today, [year, month, day]) => oneDay(`${yearMeant(year, today)}-${two(figure(month))}-${two(figure(day))}`),
    ],
    [`${YEAR}?${MONTH}\\s*[到至~-]\\s*${MONTH}`, readMonths],
    [
      String.raw`(?<!\d)(\d{4})[-/.](\d{1,2})[-/.](\d{1,2})(?:到(\d{4}-\d\d-\d\d))?(?!\d)`,
      (_, [year, month = "", day = "", to]) => {
        const from = oneDay(`${year}-${two(month)}-${two(day)}`);
        return from && to ? { ...from, to } : from;
      },
    ],
    [`${MONTH}\\s*${DAY}`, readDay],
    [`${MONTH}\\s*${FIGURE}(?=那[天单张笔个])`, readDay],
    // 去年今天, 去年这个时候, 去年这个月
    [`([去前]年)的?(?:今天|今日)`, (today, [year]) => oneDay(`${yearMeant(year, today)}${today.slice(4)}`)],
    [
      `([去前]年)的?(?:(?:这个?|此)时候?|这个?月|本月)`,
      (today, [year]) => monthOf(yearMeant(year, today), monthIn(today)),
    ],
    // 3/8那天
    [String.raw`(?<![\d/])(\d{1,2})[/.](\d{1,2})(?=[号日的那]|当天)`, readDay],
    // 2月28交的电费260, 3.11买胶带 37块: something else has to be the amount.
    [
      String.raw`(?<![\d.])(1[0-2]|[1-9])\s*[月./](3[01]|[12]\d|[1-9])(?=\s*[买付交进发寄给修的送换请充](?=.*\d))`,
      readDay,
    ],
    // 3.12 面包车加油300
    [
      String.raw`(?<![^\n])(1[0-2]|[1-9])[./](3[01]|[12]\d|[1-9])(?=\s+(?![米平公厘元折毛角万千]|[张块个盒本份套条][\s,])[\u4e00-\u9fa5].*[\d一二两三四五六七八九十])`,
      readDay,
    ],
    [`(上+|[这本当])个?月的?${DAY}`, readDayBefore],
    [`(?<![\\d路街巷弄道])${DAY}(?![机楼线门店库游旗字]|电池)`, readDayOfMonth],
    [`(?:${YEAR}的?)?\\s*${MONTH}`, readMonths],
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
