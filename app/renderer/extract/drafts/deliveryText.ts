import { addDays, formatDate, formatDateTimeMinute } from "../../core/basics/dates";
import { readNumeral } from "../../core/basics/numerals";
import { NO_COUNT } from "../../core/reading/days";
import type { DateText } from "../../core/records/common";
import { daysBetween } from "../../core/statistics";
import { normalizeDraftText } from "./draftText";

// "下周五上午": when a customer wants to have it.

export interface Delivery {
  date: DateText;
  /** "HH:MM". */
  time: string;
  /** As it was said. */
  text: string;
}

const DAYS = [
  { words: /大后天/, text: "大后天", ahead: 3 },
  { words: /明天|明日|明早|明晚|明儿/, text: "明天", ahead: 1 },
  { words: /后[天儿]/, text: "后天", ahead: 2 },
  { words: /今天|今日|今晚|今儿/, text: "今天", ahead: 0 },
];

const TIMES = [
  { words: /上午|早上|早晨|明早|[一清大]早/, text: "上午", time: "09:00" },
  { words: /中午|晌午|午间/, text: "中午", time: "12:00" },
  { words: /下午/, text: "下午", time: "15:00" },
  { words: /傍晚/, text: "傍晚", time: "18:00" },
  { words: /下班/, text: "下班前", time: "18:00" },
  { words: /晚上|[今明]晚/, text: "晚上", time: "20:00" },
];
const CLOSING_TIME = { text: "", time: "18:00" };

const HOUR =
  /(?<![\d.])(\d{1,2}|[一二两三四五六七八九十]{1,3})\s*(?:点钟?(?!字)|[:：](?=[0-5]\d(?!\d)))(半|[0-5]\d(?!\d))?/;
const OPENING_HOUR = 7;

/** 下午5点, 3点半, 10:30. A small hour is one of the afternoon. */
function findHour(text: string, { time }: { time: string }) {
  const [said, figure = "", minutes = "00"] = HOUR.exec(text.replace(WEEKDAY, " ")) ?? [];
  const hour = readNumeral(figure);
  if (!said || hour === undefined || hour > 23) return undefined;
  const isLater =
    hour < 12 && (time > "12:00" && time !== CLOSING_TIME.time ? true : time >= "12:00" && hour < OPENING_HOUR);
  const hours = String(isLater ? hour + 12 : hour).padStart(2, "0");
  return { text: said.replace(/\s/g, ""), time: `${hours}:${minutes === "半" ? "30" : minutes}` };
}

const WEEKDAY = new RegExp(
  `(?<![\\d一二两三四五六七八九十几半每])(下*)[本这]?个?(?:周|星期|礼拜)([一二三四五六日天])${NO_COUNT}`,
);

/** How many days ahead the weekday lies; `weeks` counts the 下 before it. */
function daysToWeekday(weekday: number, weeks: number, today: number): number {
  if (weeks === 0) return (weekday - today + 7) % 7;
  // Said on a Sunday, the week to come has begun; seen from every other day, Sunday closes the week.
  const place = weekday === 0 && today > 0 ? 7 : weekday;
  return place - today + weeks * 7;
}

const CALENDAR_DAY =
  /(?<![\d一二三四五六七八九十])(?:(下个?)月\s*|[本这当]个?月\s*|(\d{1,2}|[一二三四五六七八九十]{1,3})\s*月\s*)?(\d{1,2}|[一二三四五六七八九十]{1,3})\s*[号日]/g;
/** What makes a date the day of the delivery. 5号字, 3日内 and 1月5日的海报 tell of none. */
const BEFORE_IT =
  /(?:交期|[交取送]货|日期|时间|最[迟晚]|赶在|(?:改|换|调整?|提前|推迟|延后|定|安排)[到在成为])[是:：\s]*$/;
const BEHIND_IT =
  /^\s*(?:[上下]午|早上|中午|傍晚|晚上|\d{1,2}\s*[点:：]\s*(?:半|\d\d)?|[之以我他来就急都也再能]|一定|必须|客[户人]|过来|左右|前后|\s)*(?:[要取交送拿前行]|可以|[做弄印打装搞]好|给(?:我们?|[他她]们?|客[户人]|人家|对方)?(?:送|就|也|都|$|[\s,，。]))/;
/** In March the 12th that has been is none of next year. */
const FAR_AHEAD = 300;

/** "1月5号要" and "5号取" mean the next one. */
function findCalendarDay(text: string, now: Date) {
  const named = [...text.matchAll(CALENDAR_DAY)].find(
    ({ 0: said, index }) => BEFORE_IT.test(text.slice(0, index)) || BEHIND_IT.test(text.slice(index + said.length)),
  );
  if (!named) return undefined;
  const [said, nextMonth, ...figures] = named;
  const [month, day = 0] = figures.map((figure = "") => readNumeral(figure));
  const today = formatDate(now);
  const [year, thisMonth] = [now.getFullYear(), now.getMonth()];
  const ofThisMonth = /^[本这当]个?月/;
  const dates = (ofThisMonth.test(said) ? [0] : [0, 1]).map((later) =>
    month ? new Date(year + later, month - 1, day) : new Date(year, thisMonth + (nextMonth ? 1 : later), day),
  );
  const date = dates.find((each) => each.getDate() === day && formatDate(each) >= today);
  const ahead = date ? daysBetween(today, formatDate(date)) : FAR_AHEAD;
  return ahead < FAR_AHEAD ? { text: said.replace(ofThisMonth, "").replace(/\s/g, ""), ahead } : undefined;
}

const MONTH_END =
  /(?:(下个?)月|[本这当]个?月|(?<!\d)(\d{1,2}|[一二三四五六七八九十]{1,3})月|(?<![\d一二三四五六七八九十个]|[上下每])月)[底末]/;
/** 月底前要, 交期下个月底: its last day. 月底结 tells of money. */
function findMonthEnd(text: string, now: Date) {
  const [said = "", next, figure] = MONTH_END.exec(text) ?? [];
  const [before = "", behind = ""] = said ? text.split(said) : [];
  if (!BEFORE_IT.test(before) && !BEHIND_IT.test(behind)) return undefined;
  const month = figure ? (readNumeral(figure) ?? 0) : now.getMonth() + (next ? 2 : 1);
  const year = now.getFullYear() + Number(month <= now.getMonth());
  const ahead = daysBetween(formatDate(now), formatDate(new Date(year, month, 0)));
  return ahead < FAR_AHEAD ? { text: said, ahead } : undefined;
}

function findDay(text: string, now: Date) {
  const today = now.getDay();
  const day = DAYS.find(({ words }) => words.test(normalizeDraftText(text)));
  if (day) return day;
  const [said, next = "", weekday = ""] = WEEKDAY.exec(text) ?? [];
  if (!said) return undefined;
  const ahead = daysToWeekday("日一二三四五六".indexOf(weekday.replace("天", "日")), next.length, today);
  // Said on a Friday, 本周三 can only be the next one.
  const isPast = ahead > (7 - today) % 7;
  return {
    text: said
      .replace("天", "日")
      .replace(/^[本这]个?/, isPast ? "下" : "$&")
      .replace(/^个/, ""),
    ahead,
  };
}

/** The day and time that a sentence names; null without a day. */
export function parseDeliveryText(text: string, now = new Date()): Delivery | null {
  const normalized = normalizeDraftText(text);
  const day = findDay(text, now) ?? findCalendarDay(text, now) ?? findMonthEnd(text, now);
  if (!day) return null;
  const part = TIMES.find(({ words }) => words.test(normalized)) ?? CLOSING_TIME;
  const hour = findHour(text, part);
  const time = hour?.time ?? part.time;
  // 周五下午 said on a Friday evening is the next one.
  const isPast =
    day.ahead === 0 &&
    /^(?:周|星期|礼拜)/.test(day.text) &&
    `${formatDate(now)} ${time}` < formatDateTimeMinute(now.getTime());
  const date = addDays(formatDate(now), isPast ? 7 : day.ahead);
  return { date, time, text: day.text + part.text + (hour?.text ?? "") };
}

/** 上午10点来取 without a day: on the one that is drafted, else the next time that it is ten. */
export function soonAt(text: string, date: string, now: Date): Delivery | null {
  const today = parseDeliveryText(`今天${text}`, now);
  // 改到本月三十一日 names no hour.
  if (today?.text === "今天") return null;
  if (today && date) return { ...today, date, text: today.text.replace("今天", "") };
  const isPast = today && `${today.date} ${today.time}` < formatDateTimeMinute(now.getTime());
  return isPast ? parseDeliveryText(`明天${text}`, now) : today;
}
