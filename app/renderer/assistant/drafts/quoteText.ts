import { fixTypos } from "../../core/names/typo";
import { roundMoney } from "../../core/numbers";
import { joinThousands, MEASURED, NUMERAL, parseChineseAmount, readNumeral } from "../../core/numerals";
import type { Money } from "../../core/records/common";
import { MARKS } from "../../core/texts";
import { extractCustomerName, findCustomerName } from "./draftCustomers";
import { containsAny, findDraftWords, normalizeDraftText, wordList } from "./draftText";
import { namesWork } from "./orderText";

// What a sentence says of a quote.

export interface ParsedQuoteText {
  /** As written in the customer list or in the sentence; empty when none was found. */
  customerName: string;
  budget?: Money;
  /** The services asked for. */
  wanted: string[];
  question: string;
}

const QUOTE_WANTED_WORDS = wordList(
  "彩色打印 黑白打印 彩打 黑白 彩印 复印 打印 扫描 装订 胶装 骑马钉 铁圈装订 无线胶装 覆膜 过塑 烫金 UV 压痕 模切 " +
    "设计 排版 制版 晒版 刻字 喷绘 写真 展架 展板 横幅 旗帜 名片 标签 信封 信纸 宣传册 画册 折页 标书 文件袋 手提袋 不干胶",
);

export const findQuoteWantedWords = (text: string) => findDraftWords(text, QUOTE_WANTED_WORDS, 6);

/** 给华美报价100张名片, but not 给华美报价3个月了 */
const QUOTED_GOODS = /(?:^|给.{1,16}?)报价(?![单的过]).{0,12}?[\d一二两三四五六七八九十百千][张个份本块套条盒]/;

const QUOTE_DRAFT_PATTERN =
  /[列拟做出写报给配].{0,4}?(?:一[个份版]|[个份版]).{0,14}?(?:报价|价格表)|(?:草拟|起草).{0,12}?(?:报价|方案)|报价方案|报个价/;

/** Whether the sentence asks for a new quote, and does not merely speak of quotes. */
export function isQuoteIntent(text: string): boolean {
  const normalized = normalizeDraftText(text);
  if (!containsAny(normalized, ["报价", "价格表", "报个价"])) return false;
  const namesGoods = () => namesWork(text) || findQuoteWantedWords(text).length > 0;
  return QUOTE_DRAFT_PATTERN.test(normalized) || (QUOTED_GOODS.test(normalized) && namesGoods());
}

const BUDGET_WORDS = wordList("预算 接近 大约 大概 不超过 不要超过 控制在 以内 以下 左右 上下 封顶");

const BUDGET_PATTERNS = [
  `${NUMERAL} ?(?:元|块钱|块)? ?(?:以内|以下|左右|上下|之内|封顶|接近|出头)`,
  `(?:预算|不超过|不要超过|控制在|接近|大约|大概)[^\\d]{0,4}?${NUMERAL}(?!${MEASURED})`,
].map((pattern) => new RegExp(pattern, "g"));

const MARKS_BETWEEN_FIGURES = new RegExp(`(?:(?!\\.\\d)[${MARKS}])+`, "g");

/** The budget that the sentence names, in yuan. */
export function parseBudget(text: string): Money | undefined {
  // Blanks keep the figures of "A4，5000元以内" apart.
  const spaced = fixTypos(joinThousands(text)).toLowerCase().replace(MARKS_BETWEEN_FIGURES, " ");
  for (const pattern of BUDGET_PATTERNS) {
    for (const [, numeral = ""] of spaced.matchAll(pattern)) {
      const budget = /[\d百千万]/.test(numeral) ? readNumeral(numeral) : undefined;
      if (budget) return roundMoney(budget);
    }
  }
  return (containsAny(spaced, BUDGET_WORDS) && parseChineseAmount(text)) || undefined;
}

/** Reads a request for a quote; `customerNames` are those that the shop knows. */
export function parseQuoteText(
  text: string,
  { customerNames = [] }: { customerNames?: readonly string[] } = {},
): ParsedQuoteText {
  const customerName = findCustomerName(text, customerNames) || extractCustomerName(text);
  return {
    customerName,
    budget: parseBudget(text),
    // 晨光设计 is a customer and asks for no design.
    wanted: findQuoteWantedWords(text.replace(customerName, " ")),
    question: text.trim(),
  };
}

/** Whether the total should come close to the budget, and not merely stay below it. */
export const wantsNearBudget = (text: string) => /接近|凑到|凑够|凑个|大约|大概|左右|差不多|尽量贴近/.test(text);
