/** The value as a finite number; anything else counts as 0. */
export function toNumber(value: unknown): number {
  const number = typeof value === "number" ? value : Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}

/** No amount and no quantity of a shop is larger. Two numbers at the end of the range add up to none. */
const LARGEST_SOUND = 1e12;

export const isSoundNumber = (value: unknown): value is number =>
  typeof value === "number" && Math.abs(value) <= LARGEST_SOUND;

/** The share of a number that a few steps of binary arithmetic may take from it or add to it. */
const NOISE = 16 * Number.EPSILON;

/**
 * The nearest whole number; halves go to the larger one, also below zero. 2.5 × 3.33 yuan are 832.5 cents on paper and a
 * little less in binary: what only such noise parts from a half counts as one.
 */
export const roundWhole = (value: number) => Math.round(value + Math.abs(value) * NOISE);

// Adding 0 turns −0 into 0, which would otherwise differ from a stored 0.
const roundTo = (value: unknown, factor: number) => roundWhole(toNumber(value) * factor) / factor + 0;

/** Rounds to cents; halves as `roundWhole` does. */
export const roundMoney = (value: unknown) => roundTo(value, 100);

/** Yuan in whole cents. */
export const toCents = (yuan: unknown) => roundWhole(toNumber(yuan) * 100);

/** What an amount of every record comes to, in whole cents. */
export const sumMoney = <Item>(items: readonly Item[], amountOf: (item: Item) => unknown): number =>
  roundMoney(items.reduce((sum, item) => sum + toNumber(amountOf(item)), 0));

/** A sum of money taken out of several ones, the first before the others and of each no more than there is. */
export function takeInTurn(total: unknown, sums: readonly unknown[]): number[] {
  let left = toNumber(total);
  return sums.map((sum) => {
    const taken = Math.min(left, Math.max(0, toNumber(sum)));
    left = roundMoney(left - taken);
    return roundMoney(taken);
  });
}

/** Rounds a quantity to 4 decimals, halves like `roundMoney`. */
export const roundQty = (value: unknown) => roundTo(value, 10_000);

/** Fixed-point text without separators; never a negative zero. */
export function formatFixed(value: unknown, decimals = 2): string {
  const text = toNumber(value).toFixed(decimals);
  return /^-0(\.0*)?$/.test(text) ? text.slice(1) : text;
}

/** Fixed-point text with "," between groups of three digits. It does not round to cents first. */
export const formatMoney = (value: unknown, decimals: 0 | 1 | 2 | 3 = 2): string =>
  groupThousands(formatFixed(value, decimals));

const groupThousands = (text: string) => text.replace(/\d+/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ","));

/** The amounts in a sentence as `formatMoney` writes them. */
export const groupAmounts = (text: string) => text.replace(/\d{4,}(?=\.\d\d(?!\d))/g, groupThousands);

/** A quantity with the decimals it needs, at least 2 and at most 4. */
export function formatQty(value: unknown): string {
  const [whole, decimals = ""] = formatFixed(roundQty(value), 4).split(".");
  return `${whole}.${decimals.replace(/0+$/, "").padEnd(2, "0")}`;
}

/** A quantity on a paper: 12,000 sheets need no decimals, 1.44 m² do. */
export const formatCount = (value: unknown): string =>
  groupThousands(Number.isInteger(value) ? String(value) : formatQty(value));

/** What one piece costs: finer than cents where it was agreed so, for 35,000 sheets at 0.085 are not 35,000 at 0.09. */
export const formatPrice = (value: unknown): string => groupThousands(formatQty(value));

const DIGITS = "零壹贰叁肆伍陆柒捌玖";
const PLACE_UNITS = ["", "拾", "佰", "仟"];
const GROUP_UNITS = ["", "万", "亿", "万亿"];

/** A group of 1 to 9999: a run of zeros between digits is one 零, zeros at the end are silent. */
function capitalGroup(group: number): string {
  let text = "";
  let rest = group;
  for (let place = 0; rest > 0; place++, rest = Math.floor(rest / 10)) {
    const digit = rest % 10;
    if (digit > 0) text = `${DIGITS[digit]}${PLACE_UNITS[place]}${text}`;
    else if (text && !text.startsWith("零")) text = `零${text}`;
  }
  return text;
}

function capitalYuan(yuan: number): string {
  const groups: number[] = [];
  for (let rest = yuan; rest > 0; rest = Math.floor(rest / 10_000)) groups.unshift(rest % 10_000);
  let text = "";
  let gap = false;
  groups.forEach((group, index) => {
    if (group === 0) {
      gap = text !== "";
      return;
    }
    if (text && (gap || group < 1000)) text += "零";
    text += capitalGroup(group) + GROUP_UNITS[groups.length - 1 - index];
    gap = false;
  });
  return text;
}

/** The amount in the capital numerals of printed forms; the sign is dropped. */
export function chineseCapitalAmount(value: unknown): string {
  const amount = roundMoney(Math.abs(toNumber(value)));
  if (amount === 0) return "零元整";
  const yuan = Math.floor(amount);
  const cents = Math.round((amount - yuan) * 100);
  const [jiao, fen] = [Math.floor(cents / 10), cents % 10];
  const whole = yuan > 0 ? `${capitalYuan(yuan)}元` : "";
  if (cents === 0) return `${whole}整`;
  const jiaoText = jiao > 0 ? `${DIGITS[jiao]}角` : "零";
  const fenText = fen > 0 ? `${DIGITS[fen]}分` : "";
  return (whole || "零元") + jiaoText + fenText;
}

/**
 * The percentage of the price that is charged, 0 to 100. A missing or blank rate is 100: read as a number,
 * a blank field would make the order free.
 */
export function normalizeDiscountRate(value: unknown): number {
  if (value === undefined || value === null) return 100;
  if (typeof value === "string" && value.trim() === "") return 100;
  const rate = Number(value);
  return Number.isFinite(rate) ? Math.min(100, Math.max(0, rate)) : 100;
}

/** A record's price as it was agreed. */
interface Billed {
  grossAmount: number;
  discountRate: number;
  discountAmount: number;
  totalAmount: number;
}

/**
 * What the rate takes off the sum of the lines. A record whose lines and rate are still the same keeps what it was billed:
 * older versions rounded some halves the other way.
 */
export function rateDiscount(grossAmount: number, discountRate: unknown, billed?: Billed): number {
  const rate = normalizeDiscountRate(discountRate);
  // In binary, 100 − 99.9 is not 0.1.
  const amount = roundMoney((grossAmount * roundQty(100 - rate)) / 100);
  if (!billed || billed.grossAmount !== grossAmount || normalizeDiscountRate(billed.discountRate) !== rate)
    return amount;
  const agreed = roundMoney(grossAmount - toNumber(billed.discountAmount) - toNumber(billed.totalAmount));
  return roundMoney(Math.abs(agreed - amount)) <= 0.01 ? agreed : amount;
}

/** "不打折", or the rate as shops say it: 85 is "8.5 折". */
export function discountLabel(value: unknown): string {
  const rate = normalizeDiscountRate(value);
  return rate === 100 ? "不打折" : `${roundQty(rate / 10)} 折`;
}
