import { isSoundNumber, roundMoney, roundQty } from "../core/basics/numbers";
import { readNumeral } from "../core/basics/numerals";
import { PHONE, toHalfWidth } from "../core/basics/texts";
import type { PerformanceType } from "../core/records/order";
import { EACH_UNIT, UNIT_SYNONYMS } from "../core/units";
import { type CustomerLevel, UNITS } from "../core/vocabulary";
import type { CellValue } from "./readWorkbook";

// How cells of a filled import sheet are understood, and the header rows of the templates.

export const PRODUCT_IMPORT_HEADERS = [
  "货品编号",
  "货品名称",
  "分类",
  "规格",
  "计量单位",
  "成本单价",
  "显示价格",
  "绩效方式",
  "绩效值",
  "库存",
  "备注",
] as const;

export const CUSTOMER_IMPORT_HEADERS = [
  "客户编号",
  "客户名称",
  "客户等级",
  "协议折扣率",
  "信用额度",
  "账期（天）",
  "联系人",
  "联系电话",
  "地址",
  "开票抬头",
  "纳税人识别号",
  "启用",
  "备注",
] as const;

/** The first of the headers that has a filled cell. */
export const filledHeader = (row: Readonly<Record<string, unknown>>, headers: readonly string[]) =>
  headers.find((header) => Object.hasOwn(row, header) && String(row[header] ?? "").trim() !== "");

/** The cell under the first of the headers that has one filled; else the empty text. */
export function pickCellByAlias(row: Readonly<Record<string, unknown>>, ...headers: string[]): unknown {
  const found = filledHeader(row, headers);
  return found === undefined ? "" : row[found];
}

/** How people fill a cell that has nothing to say. */
const NOTHING = /^(?:[-—–/]*|无|不限)$/;

export const isBlankNumber = (text: string) => NOTHING.test(text.trim());

/** "1.2万", "一万" and "五千"; a digit alone may be a tick or a grade. */
const NUMERAL = /^[\d.一二两三四五六七八九]+[十百千万]/;

/** A number typed with yuan signs and separators or as a numeral, 0 for a blank cell; nothing for a text that is no number. */
export function readSheetNumber(value: unknown): number | undefined {
  if (typeof value === "number") return isSoundNumber(value) ? value : undefined;
  // Typed with an input method, digits and signs may be of full width. In a cell for texts, "=60" stays one.
  const text = String(value ?? "")
    .normalize("NFKC")
    .replace(/^\s*=|[¥,\s]/g, "");
  const numeral = NUMERAL.test(text) ? readNumeral(text) : undefined;
  const number = NOTHING.test(text) ? 0 : numeral === undefined ? Number(text) : roundMoney(numeral);
  return isSoundNumber(number) ? number : undefined;
}

/** The spreadsheet program makes a day of a typed "10-20", whose number would be a price of thousands. */
export const isDayCell = (value: unknown, shown: string) => typeof value === "number" && /^\d{4}-\d\d-\d\d/.test(shown);

const MONEY = ["元", "元整", "圆", "块钱"];
const MEASURES = [...MONEY, "天", ...UNITS, ...Object.keys(UNIT_SYNONYMS), "箱", "包", "卷", "支", "页", "幅"];
const UNIT_BEHIND = new RegExp(
  String.raw`(?<=[\d十百千万])\s*(?:(?:${MEASURES.join("|")})(?:${EACH_UNIT}){0,2}|${EACH_UNIT})$`,
);
/** 15元5角, 2角, 1角5分 and 3块5. */
const IN_COINS = /^(?:(\d+)(?:元|圆|块))?(?:(\d)(?:[角毛]|$))?(?:(\d)分)?[钱整]?$/;

function readCoins(text: string): number | undefined {
  const [, yuan = 0, jiao = 0, fen = 0] = (/[元圆块角毛分]/.test(text) && IN_COINS.exec(text)) || [];
  const sum = Number(yuan) + Number(jiao) / 10 + Number(fen) / 100;
  return sum > 0 ? roundMoney(sum) : undefined;
}

const EACH_BEHIND = new RegExp(`${EACH_UNIT}$`);
/** Whatever the tax, the sum before it is due. */
const TAX_BEHIND = /(?<=\d.*)[(（]?不?含税[)）]?$/;
const ONE_UNIT = new RegExp(`^[^/]*${EACH_UNIT}$`);

/**
 * A unit that was typed into the cell counts as one that a format shows there: "1,280.00元" holds 1280, "0.35元/张" 0.35,
 * "15元5角" 15.5 and "30天" 30. Any other cell stays as it is.
 */
export function withoutUnit(value: CellValue): CellValue {
  if (typeof value !== "string") return value;
  const text = toHalfWidth(value).trim();
  if (TAX_BEHIND.test(text)) return readSheetNumber(withoutUnit(text.replace(TAX_BEHIND, ""))) ?? value;
  const number = UNIT_BEHIND.test(text) ? readSheetNumber(text.replace(UNIT_BEHIND, "")) : undefined;
  return number ?? readCoins(text.replace(/[¥￥,\s]/g, "").replace(EACH_BEHIND, "")) ?? value;
}

/** What a price is for: "35元/平方米" says it also in a list without a column for units. */
export const unitOfPrice = (text: string) =>
  typeof withoutUnit(text) === "number" ? (ONE_UNIT.exec(toHalfWidth(text).trim())?.[1]?.trim() ?? "") : "";

const TERMS: readonly [words: RegExp, days: number][] = [
  [/^(?:现[结付款金]|当[天日][结付]|款到|货到付款|不赊)/, 0],
  [/^(?:月结|按月结|(?:1|一)个月)$/, 30],
];

/** The days to pay that words mean: "月结30天" are 30, and 现结 none. Nothing for any other text. */
export function readCreditTerm(text: string): number | undefined {
  const [, days] = /(\d+)\s*天/.exec(toHalfWidth(text)) ?? [];
  return days ? Number(days) : TERMS.find(([words]) => words.test(text.trim()))?.[1];
}

/** Whether a customer pays later, as a column of ticks or of terms says it: 月结 is a yes, 现结 and 无 are none. */
export const readCredit = (text: string): boolean =>
  parseFlag(text, false) && !isBlankNumber(text) && !/^[不未没×✗]/.test(text.trim()) && readCreditTerm(text) !== 0;

/** What is counted: "500张" says it also in a list without a column for units. */
export const unitOfCount = (text: string) =>
  typeof withoutUnit(text) === "number"
    ? toHalfWidth(text)
        .replace(/^[-\d.,\s]+万?/, "")
        .trim()
    : "";

/** Like `readSheetNumber`, with 0 for anything that is no number. */
export const parseSheetNumber = (value: unknown): number => readSheetNumber(value) ?? 0;

/** A share as a person sees it: 5 for "5%" and for a cell that holds 0.05 and shows it as a percentage. */
export function readSheetPercent(value: unknown, text = String(value ?? "")): number | undefined {
  if (!/[%％]\s*$/.test(text)) return readSheetNumber(value);
  return typeof value === "number" ? roundQty(value * 100) : readSheetNumber(text.replace(/[%％]/, ""));
}

/**
 * The percentage of the price that a customer pays, from a rate in any of its forms: 90, 90%, 0.9, 9 or "9 折".
 * Nothing agreed, or 0, is the full price. Nothing for a text that is no rate.
 */
export function readDiscountRate(value: unknown, round: (rate: number) => number = Math.round): number | undefined {
  const text = String(value ?? "")
    .replace(/\s/g, "")
    // 九五折 is 95 as much as 9.5 折.
    .replace(/[一二三四五六七八九]/g, (digit) => String("一二三四五六七八九".indexOf(digit) + 1));
  if (NOTHING.test(text) || text === "不打折") return 100;
  const [, digits, sign] = text.match(/^(\d*\.?\d+)([%％折]?)$/) ?? [];
  if (digits === undefined) return undefined;
  const number = Number(digits);
  if (number === 0) return 100;
  const isFraction = sign === "" && number <= 1;
  const isTenths = !isFraction && (sign === "" || sign === "折") && number <= 10;
  const rate = roundMoney(number * (isFraction ? 100 : isTenths ? 10 : 1));
  return Math.min(100, Math.max(1, round(rate)));
}

/** What a spreadsheet program makes of a long number when it saves a csv: the last digits are lost. */
export const isSpoiltNumber = (text: string) => /^\d(?:\.\d+)?E\+\d+$/i.test(text);

const NO_PERSON = /\d|微信|手机|电话|传真|座机|分机|同号|QQ/i;

/**
 * Many lists have one column for both: "王老师 13800001111", "139 0000 5555（小赵）". What names nobody, or has several
 * numbers, stays as it is.
 */
export function splitContact(contact: string, phone: string): { contact: string; phone: string } {
  const both = contact && phone ? "" : contact || phone;
  const [number = "", other] = both.match(new RegExp(PHONE, "g")) ?? [];
  const name = both.replace(number, "").replace(/^[\s:：/、,，;；()（）-]+|[\s:：/、,，;；()（）-]+$/g, "");
  return !number || other || NO_PERSON.test(name) ? { contact, phone } : { contact: name, phone: number };
}

export function parsePerfType(text: string): PerformanceType {
  if (text.trim() === "" || /不计|无|none|否/i.test(text)) return "none";
  return /比例|提成|rate|%/i.test(text) ? "rate" : "fixed";
}

export function parseCustomerLevel(text: string): CustomerLevel {
  if (/vip|贵宾/i.test(text)) return "vip";
  return /同行|trade/i.test(text) ? "trade" : "normal";
}

/** Yes or no. "no" only when it is the whole text. */
export function parseFlag(text: string, fallback: boolean): boolean {
  const answer = text.trim();
  return answer === "" ? fallback : !/^(?:否|no|false|0|禁用|停用|关闭)$/i.test(answer);
}
