import { isA, type Piece } from "./pieces";

const MEANT = isA(
  ...(["count", "pages", "size", "length", "area", "money", "rate", "number", "code", "groups"] as const),
  ...(["trait", "goods", "customer", "supplier"] as const),
);

/**
 * What a sentence says and its answer has no place for, word for word. Whatever writes or tells a figure names it: nobody
 * may think that it was understood.
 */
export const leftOver = (pieces: readonly Piece[], isUsed: (piece: Piece) => boolean): string[] =>
  pieces.filter((piece) => MEANT(piece) && !isUsed(piece)).map(({ text }) => text.trim());

const FIGURE = /\d|[正副]本|[一二两俩仨三四五六七八九十百千半几](?![等样])/;
const TELLS_HOW = [
  // What it costs, and when it is paid
  /(?<!多)钱|(?<![问比下])价|[折账票款费免]|月[底结]|优惠|便宜|安装|上门|送货|快递/,
  // 老规矩, 跟上回一样
  /规矩|上[次回]|照旧|一样|原来/,
  // What it is like, and what comes to it
  /[色彩底号款布绒木钢铁铜塑胶磁金银角孔层厚薄膜绳链扣夹图]|(?<!签)字|logo|防[水晒火]|^要?[带加配刻写印拷切连瓶包]/i,
];
const TELLS_WHOSE = /^[小老]?[张王李刘陈赵吴孙杨钱]|[^大]总$|公司|学校|幼儿园|馆|[酒饭]店|[医外学]院/;

/** Whether it may change a sum, a number or what the thing is like. */
export const tellsHow = (words: string) => FIGURE.test(words) || TELLS_HOW.some((each) => each.test(words));
/** Whether an unknown word may change a sum, a number, the article or whose it is. Most only tell what a job is for: 招生, 运动会. */
export const isTelling = (word: string) => tellsHow(word) || TELLS_WHOSE.test(word);

/** The words that were left out, in bold; empty for none. */
export function leftOutText(words: readonly string[], after: string): string {
  const isFigure = words.some((word) => FIGURE.test(word));
  const what = isFigure ? "请核对数量" : "请看一下";
  return words.length > 0 ? `**「${[...new Set(words)].join("、")}」没有算进去，${after}${what}。**` : "";
}
