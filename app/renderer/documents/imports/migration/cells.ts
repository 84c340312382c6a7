import { formatDate, isSoundDay } from "../../../core/basics/dates";
import type { DateText } from "../../../core/records/common";
import { PAY_METHODS } from "../../../core/vocabulary";

// How the words of other programs are understood.

/** Day 1 January 2000 and the last number of five digits: 20260105 is a date of another form, and 2025 a year. */
const [FIRST_SERIAL, LAST_SERIAL] = [36_526, 99_999];

const DAYS = [
  /(\d{4})[-/.年](\d{1,2})[-/.月](\d{1,2})/,
  /^(20\d\d)(\d\d)(\d\d)$/,
  // "26.1.5" and "26年1月5日", but not "1/5/26", whose year comes last.
  /^(2\d)[-/.年](\d{1,2})[-/.月](\d{1,2})[日号]?$/,
];

/** The day that a cell names: as a serial day of the sheet, or with the year first; nothing for any other. */
export function readImportDate(value: unknown): DateText | undefined {
  const text = String(value ?? "").trim();
  // A csv and a page with a table hold texts alone.
  const serial = typeof value === "number" || /^\d{5}(?:\.\d+)?$/.test(text) ? Number(text) : 0;
  if (serial >= FIRST_SERIAL && serial < LAST_SERIAL + 1) {
    return formatDate(new Date(1899, 11, 30 + Math.floor(serial)));
  }
  const parts = DAYS.map((form) => form.exec(text)).find(Boolean);
  if (!parts) return undefined;
  const [, year = "", month = "", day = ""] = parts;
  const date = `${year.padStart(4, "20")}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  return isSoundDay(date) ? date : undefined;
}

/** "12月9日" and "12-9" name no year: what a shop writes down in that way is no older than one, and not still to come. */
export function readYearlessDate(text: string, today: DateText): DateText | undefined {
  const [, month = "", day = ""] = text.match(/^(\d{1,2})[-/.月](\d{1,2})[日号]?$/) ?? [];
  const year = Number(today.slice(0, 4));
  return [year, year - 1]
    .map((each) => `${each}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`)
    .find((date) => isSoundDay(date) && date <= today);
}

/** Whether the status says that nothing is owed any more. Money paid in advance settles nothing. */
export const isSettledStatus = (text: string) =>
  /^(?:[√✓✔是清结收付]|不欠了?)$/.test(text) ||
  (!/[未没不差剩半]|部分|挂账|欠|待|定金|订金|押金|预付|先[收付给]|[收付给][了过到款]*[¥￥\s]*\d|partial|unpaid/i.test(
    text,
  ) &&
    (/已[结清收付给]|[结付收给][清讫齐完了过]|收到|清了|全[款额付]|paid/i.test(text) || saysHowPaid(text)));

/** Whether the status says that all is owed, and so leaves nothing to ask. */
export const isUnpaidStatus = (text: string) =>
  /^(?:[×✗否]|[欠赊]\D{0,3}|(?:[还尚]?[未没]有?|待)(?:[收付结给清]|支付).{0,2}|.*(?:挂账|月结|记账|签单).*|unpaid)$/i.test(
    text,
  );

/** 付了600: what was paid, where the status says it. */
export function paidInStatus(text: string): number {
  const [, sum = ""] =
    /^[已先只]?(?:[付收给交][了过到]?|[定订]金)+款?[¥￥\s]*(\d[\d,]*(?:\.\d+)?)\s*[元块]?$/.exec(text) ?? [];
  return Number(sum.replaceAll(",", ""));
}

/** Whether an order no longer counts. */
export const isVoidStatus = (text: string) =>
  /作废|已取消|已撤销|已删除|[交订][易单]关闭|红冲|冲红|已退[款货单]/.test(text) && !text.includes("未");

const PAY_METHOD_WORDS: readonly [word: RegExp, method: (typeof PAY_METHODS)[number]][] = [
  [/现金/, "现金"],
  [/微信|wechat/i, "微信"],
  [/支付宝|alipay/i, "支付宝"],
  [/银行|转账|汇款/, "银行转账"],
  [/pos|刷卡/i, "POS刷卡"],
  [/挂账|月结|赊/, "月结挂账"],
];

/** One of the program's own pay methods where the text means one; else the text as written. */
export function parseImportPayMethod(text: string): string {
  if (text === "") return "无";
  if ((PAY_METHODS as readonly string[]).includes(text)) return text;
  return PAY_METHOD_WORDS.find(([word]) => word.test(text))?.[1] ?? text;
}

/** "微信" beside an order says as much as "已付"; "微信50" and "微信沟通中" do not. */
export const saysHowPaid = (text: string) =>
  /^(?:现金|微信|支付宝|银行|对公|转账|汇款|刷卡|扫码|pos)+(?:支付|付款|收款|到账|[付收])?$/i.test(text);

/** The form in which names and codes are compared. */
export const keyOf = (text: string | null | undefined) => (text ?? "").trim().toLowerCase();

/** The keys of all texts that say anything. */
export const keysOf = (texts: readonly (string | null | undefined)[]) =>
  new Set(texts.map(keyOf).filter((key) => key !== ""));

/** Gives each code, or the first of "code-2", "code-3" … that nobody has. An empty one stays empty. */
export function createUniqueCodes(codes: readonly (string | null | undefined)[]): (code: string) => string {
  const taken = keysOf(codes);
  const last = new Map<string, number>();
  return (code) => {
    if (code === "") return "";
    const key = keyOf(code);
    let [free, number] = [code, last.get(key) ?? 1];
    while (taken.has(keyOf(free))) free = `${code}-${++number}`;
    last.set(key, number);
    taken.add(keyOf(free));
    return free;
  };
}

/** A date as the codes carry it: 250301. */
export const codeDate = (date: DateText) => date.slice(0, 10).replaceAll("-", "").slice(2);

export const sequence = (count: number) => String(count + 1).padStart(4, "0");
