import { addDays, FIRST_DAY, formatDate, mondayOf, monthStart } from "../../../core/basics/dates";
import { WRITTEN_NUMBER } from "../../../core/basics/numerals";
import { compareTexts } from "../../../core/basics/texts";
import type { DayBounds } from "../../../core/periods";
import { findDateRange } from "../../../core/reading/days";
import { isA, type Piece, type PieceOf } from "../../../core/reading/pieces";
import { parseDeliveryText } from "../../../extract/drafts/deliveryText";
import type { Name } from "./questionPieces";
import { type Asked, askedWords } from "./questionWords.data";

// The days that a question speaks of.

export type Days = readonly (DayBounds & { words: string })[];
type Time = PieceOf<"period" | "day">;

/** Of 今天下午 the records tell only the day. */
export const isPartOfDay = (piece: Piece) => isA("period", "day")(piece) && /[上下中]午|[早晚]上|晚$/.test(piece.text);

/** 30天 and 2月30日 name no days, and of 今天3点 no record tells. */
export const isUndated = (piece: Piece) => isA("period", "day")(piece) && (!piece.range || /[点:]/.test(piece.text));

/** 最近 of business is a month, and of records tells only their order. */
const LATELY = askedWords("sold made turnover results profit most least how spent expenses received paid came fresh");

/** When something is to be ready, which lies ahead as well: 明天, 下周. */
function dueDays({ text }: Piece, now: Date): DayBounds | undefined {
  const day = parseDeliveryText(`${text}要`, now)?.date;
  // 周五前要交的
  if (day) return { from: /前/.test(text) ? formatDate(now) : day, to: day };
  const monday = addDays(mondayOf(formatDate(now)), 7 * (text.split("下").length - 1));
  return /[周期拜]$/.test(text) ? { from: monday, to: addDays(monday, 6) } : undefined;
}

const DURATION = new RegExp(`^(?:${WRITTEN_NUMBER}|半)\\s*(?:天|个月|个?(?:星期|礼拜)|周|年)$`);

const AT_LEAST = /^(?:超过|多于|以上)$/;

/** 欠了半年以上 and 超过30天没给钱: all that lies before. */
export function longAgo(
  pieces: readonly Piece[],
  now: Date,
): { time: PieceOf<"period">; words: readonly Piece[] } | undefined {
  const period = pieces.find((piece) => isA("period")(piece) && DURATION.test(piece.text));
  const before = period && pieces[pieces.indexOf(period) - 1];
  // 欠了半年 has lasted as long.
  const isOwed = before?.kind === "asked" && before.what === "owed";
  // 3天里超过两千的 are no older ones.
  const beside = period ? [before, pieces[pieces.indexOf(period) + 1]] : [];
  const limit =
    beside.find((piece) => piece?.kind === "limit" && AT_LEAST.test(piece.text)) ?? (isOwed ? before : undefined);
  const since = limit && period && findDateRange(`最近${period.text}`, now);
  if (!since) return undefined;
  const range = { from: FIRST_DAY, to: addDays(since.from, -1) };
  return {
    time: { kind: "period", range, text: `${period.text}${limit.text}`, at: period.at },
    words: limit.kind === "limit" ? [limit, period] : [period],
  };
}

/** 上个月，也就是二月份 and 这个星期从星期一到今天 tell the same days twice: the narrower ones count. */
const isTwice = (day: DayBounds, place: number, days: readonly DayBounds[]) =>
  days.some((other, at) => {
    const isSame = other.from === day.from && other.to === day.to;
    return at !== place && other.from >= day.from && other.to <= day.to && (!isSame || at < place);
  });

/** 截止昨天这个月花了多少, 这个月做到昨天，比上个月呢 */
function cutShort(told: Days): Days {
  const place = told.findIndex(({ from }) => from === FIRST_DAY);
  const [until, within] = [told[place], told[place - 1] ?? told[place + 1]];
  const [to] = [until?.to, within?.to === within?.from ? until?.to : within?.to].sort();
  if (!until || !within || !to) return told;
  return told.flatMap((day) => (day === until ? [] : day === within ? { ...day, to } : day));
}

/** 前天到昨天 lasts from one to the other, and 昨天跟今天加起来 are two days in one. */
export function daysOf(times: readonly Time[], how: "until" | "together" | "compared" | undefined): Days {
  const told = times.flatMap(({ range, text }) => (range ? { ...range, words: text } : []));
  const [begin, end] = told.slice(-2);
  if (how === "until" && begin && end && begin.from <= end.to && ![begin.from, end.from].includes(FIRST_DAY)) {
    return [{ from: begin.from, to: end.to, words: `${begin.words}到${end.words}` }];
  }
  const all = cutShort(told);
  const days = how === "compared" ? all : all.filter((day, place) => !isTwice(day, place, all));
  const [first, second, third] = [...days].sort((a, b) => compareTexts(a.from, b.from));
  const isJoined = how === "together" && first && second && !third && addDays(first.to, 1) === second.from;
  return isJoined ? [{ from: first.from, to: second.to, words: `${first.words}和${second.words}` }] : days;
}

const OF_MONTH = /^[\d一二三四五六七八九十]+[号日]/;

/** The pieces that tell days; without one, those that people mean by 最近 or by somebody's commission. */
export function timesOf(
  pieces: readonly Piece[],
  about: ReadonlySet<Asked>,
  names: readonly Name[],
  now: Date,
): readonly Time[] {
  // 今天去收账 tells when somebody goes, and not since when it is owed.
  if (about.has("collect") && !about.has("received")) return [];
  const told = pieces
    .filter(isA("period", "day"))
    .map((piece) => (about.has("deliver") ? { ...piece, range: dueDays(piece, now) ?? piece.range } : piece))
    .map((piece, _, all) =>
      // 房租一年下来多少
      /^一整?年$/.test(piece.text) && all.length === 1
        ? { ...piece, range: findDateRange("最近一年", now) ?? undefined }
        : piece,
    )
    // 十号之前做了多少 is about this month, 十号之前欠的 about all that was owed by then.
    .map((piece) =>
      piece.range?.from === FIRST_DAY && OF_MONTH.test(piece.text) && !about.has("owed")
        ? { ...piece, range: { ...piece.range, from: monthStart(piece.range.to) } }
        : piece,
    )
    // 二月十号到二十号这十天
    .filter(
      ({ text, at }, _, all) =>
        !(all.length > 2 ? /^[这那].{1,3}天$/ : /^[这那]?.{1,3}天$/).test(text) ||
        !all.some((each) => each.at + each.text.length === at),
    )
    // 二月份的营业额减去当月的支出, 忙活了一个月，上个月挣了多少
    .filter(({ text }, _, all) => !/^(?:当月|一整?个月)$/.test(text) || all.length === 1)
    .flatMap((piece, _, all) => {
      if (piece.range || !isPartOfDay(piece)) return piece;
      // 早上开的那单, but 昨天下午 tells the day.
      const today = formatDate(now);
      return all.length === 1 ? { ...piece, range: { from: today, to: today } } : [];
    });
  if (told.length > 0) return told;
  const isThisMonth =
    (about.has("commission") && (names.some(isA("colleague")) || about.has("who") || about.has("staff"))) ||
    about.has("fresh");
  const isLately = about.has("latest") && !about.has("when") && LATELY.some((word) => about.has(word));
  // 三个人的工资各多少: what each of them gets at a time.
  const isPay =
    names.some(({ name }) => name === "员工工资") &&
    (["each", "staff", "customers", "together"] as const).some((word) => about.has(word));
  const usual = isPay
    ? "最近30天"
    : isThisMonth
      ? "这个月"
      : isLately && !names.some(isA("customer"))
        ? "最近30天"
        : "";
  const month = findDateRange(usual, now);
  return month ? [{ kind: "period", range: month, text: month.words, at: 0 }] : [];
}
