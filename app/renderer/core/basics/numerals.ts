const CHINESE = "零〇一二两三四五六七八九十廿卅百千万壹贰叁肆伍陆柒捌玖拾佰仟";
const VARIANTS = "〇两壹贰叁肆伍陆柒捌玖拾佰仟";
const PLAIN = "零二一二三四五六七八九十百千";
const DIGITS = "零一二三四五六七八九";
const NEXT_UNIT: Record<string, string> = { 万: "千", 千: "百", 百: "十" };
const FIGURE = String.raw`\d+(?!\d)(?:\.\d+(?!\d))?`;

/** A number as people write it, always as a whole. Of "326一共" and "100一面" the figure alone is one, of "3千5" all of it. */
export const WRITTEN_NUMBER = String.raw`(?:${FIGURE}(?![十百千万拾佰仟点\d]|\.\d)|(?:${FIGURE}(?![一二两三四五六七八九])|[${CHINESE}])+(?![${CHINESE}点\d]|\.\d))`;

/** The group of a pattern that takes a numeral; the 4 of A4 is none. */
export const NUMERAL = String.raw`(?<![${CHINESE}点\d]|\d\.|\b[ab])(${WRITTEN_NUMBER})`;

/** What follows a numeral that counts or measures something, and is no money. */
export const MEASURED = String.raw`\s*(?:[张个份本批套盒页米厘毫平㎡天]|[cm]?m)`;

/** A comma before other than three digits parts two figures, and so does the one in "60×90,120×240" and "两笔，500，300". */
const THOUSANDS =
  /(?<![\d.×x*乘]|\b[ab]|[\d两二三四五六七八九十][笔趟次][,，:：\s]*)\d{1,3}(?:[,，]\d{3})+(?!\d|[×x*乘])/gi;
/** The 4 of "A4 5 千张" stands alone. */
const LOOSE_UNIT = /(?<=(?<!\b[ab])\d)\s+(?=[百千万](?![能一]|货|科))/gi;

/** "1,200" as "1200" and "1.5 万" as "1.5万". */
export const joinThousands = (text: string) =>
  text.replace(THOUSANDS, (figure) => figure.replace(/[,，]/g, "")).replace(LOOSE_UNIT, "");

/** The value of a numeral such as "1.5万", "二十五" or "两万五"; nothing when a part of it cannot be read. */
export function readNumeral(written: string): number | undefined {
  const plain = written
    .replace("廿", "二十")
    .replace("卅", "三十")
    .replace(/./g, (char) => PLAIN[VARIANTS.indexOf(char)] ?? char);
  // "三四百" stands for two numbers.
  if (/[一二三四五六七八九]{2}/.test(plain)) return undefined;
  const text = plain
    .replace(/[一二三四五六七八九]/g, (digit) => String(DIGITS.indexOf(digit)))
    // In speech the last unit is left out: 两万五 is 两万五千.
    .replace(/([万千百])(\d)$/, (end, unit) => end + NEXT_UNIT[unit]);

  const [high = "", low, ...more] = text.split("万");
  if (low === undefined) return readBelowTenThousand(high);
  const [tenThousands, rest] = [high ? readBelowTenThousand(high) : 1, low ? readBelowTenThousand(low) : 0];
  if (tenThousands === undefined || rest === undefined || more.length > 0) return undefined;
  return tenThousands * 10_000 + rest;
}

const BELOW_TEN_THOUSAND = new RegExp(
  `^零?(?:(${FIGURE})千)?零?(?:(${FIGURE})百)?零?(?:(${FIGURE})?(十))?零?(${FIGURE})?$`,
);

function readBelowTenThousand(text: string): number | undefined {
  const parts = BELOW_TEN_THOUSAND.exec(text);
  if (!parts || !text) return undefined;
  const [, thousands = 0, hundreds = 0, tens = 1, ten, ones = 0] = parts;
  return Number(thousands) * 1000 + Number(hundreds) * 100 + (ten ? Number(tens) * 10 : 0) + Number(ones);
}

const AMOUNT = new RegExp(`${NUMERAL}(?!${MEASURED})`, "gi");

/** The first amount in the text that is written with 百, 千 or 万, in yuan; null when there is none. */
export function parseChineseAmount(text: string): number | null {
  for (const [, numeral = ""] of text.replace(/\s/g, "").matchAll(AMOUNT)) {
    const isAmount = /[百千万佰仟]/.test(numeral) && numeral !== "万一"; // "in case"
    const amount = isAmount ? readNumeral(numeral) : undefined;
    if (amount !== undefined) return amount;
  }
  return null;
}
