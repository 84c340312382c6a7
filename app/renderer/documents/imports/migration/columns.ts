import type { ImportField } from "./kinds";

// Which column of a foreign sheet holds which field, by the words in its head.

/** Field key to column. */
export type ColumnMapping = Readonly<Record<string, number>>;

/** The form in which heads are compared: "账期（天）" and "账期" are the same. */
export const normalizeHeader = (text: string) =>
  text
    .toLowerCase()
    .replace(/[\s\u3000（）()【】[\]：:·、,，.。/\\_-]/g, "")
    .replace(/天$/, "");

const REMAINDER = 1200;
const LABEL = 1100;
const EQUAL = 1000;
const ENDS_AS_REMAINDER = 900;
const BEGINS = 800;
const CONTAINS = 600;
const PART = 400;
const OF_A_TIME = 300;
const OF_BEFORE = 200;

/** "应收日期" holds no money, and as a number a day is one of tens of thousands. */
const DAY = /(?:日期|时间)$/;

/** "3月欠款" is a part of the debt where another column has all of it, and "上期欠款" what it was before. */
const TIME = /^(?:\d{2,4}年(?!底|末)|(?:\d{1,2}|[一二三四五六七八九十]+)月|本月)/;
export const BEFORE = /^(?:[上去][月期年]|[期年]初)/;

function matchOf(header: string, { label, aliases, remainders = [], except, otherwise }: ImportField): number {
  const place = remainders.map(normalizeHeader).indexOf(header);
  if (place >= 0) return REMAINDER - place;
  if (header === normalizeHeader(label)) return LABEL;
  const names = aliases.map(normalizeHeader);
  if (names.includes(header)) return EQUAL;
  const partPlace = [otherwise].flat().findIndex((heads) => heads?.test(header));
  const part = partPlace < 0 ? 0 : PART - partPlace;
  if (except?.test(header) || (DAY.test(header) && !DAY.test(label))) return part;
  if (remainders.some((name) => header.endsWith(normalizeHeader(name)))) {
    if (BEFORE.test(header)) return OF_BEFORE;
    return TIME.test(header) ? OF_A_TIME : ENDS_AS_REMAINDER;
  }
  if (names.some((name) => header.startsWith(name))) return BEGINS;
  if (names.some((name) => header.includes(name))) return CONTAINS;
  return part;
}

/** Gives each field the column that fits it best. No column feeds two fields. */
export function autoMapColumns(headers: readonly string[], fields: readonly ImportField[]): ColumnMapping {
  const pairs = fields.flatMap((field) =>
    headers.flatMap((text, column) => {
      const header = normalizeHeader(text);
      const score = header ? matchOf(header, field) : 0;
      return score > 0 ? { field, column, score } : [];
    }),
  );
  // Of equal pairs the earlier field and column stay first.
  pairs.sort((a, b) => b.score - a.score || Number(b.field.required ?? false) - Number(a.field.required ?? false));
  const mapping: Record<string, number> = {};
  const taken = new Set<number>();
  for (const { field, column } of pairs) {
    if (field.key in mapping || taken.has(column)) continue;
    mapping[field.key] = column;
    taken.add(column);
  }
  // What stands before the goods is whose they are, and not how they are measured: "单位 品名 数量".
  const { unit, itemName, customerName } = mapping;
  if (customerName === undefined && unit !== undefined && itemName !== undefined && unit < itemName) {
    mapping.customerName = unit;
    delete mapping.unit;
  }
  // 单价 折后 数量 金额 tell the price after a discount, 数量 单价 金额 折后 what the line came to.
  const { price, amount, totalAmount = -1 } = mapping;
  const isOfPiece = amount === undefined ? price !== undefined : totalAmount < amount;
  if (isOfPiece && /后$/.test(normalizeHeader(headers[totalAmount] ?? ""))) {
    delete mapping.totalAmount;
    if (amount !== undefined && price !== undefined && price < totalAmount) mapping.price = totalAmount;
  }
  // A deposit beside no other payment is what was received.
  if (mapping.received === undefined && mapping.deposit !== undefined) {
    mapping.received = mapping.deposit;
    delete mapping.deposit;
  }
  return mapping;
}

/** The mapping with the column in a field, or none; whichever field had it gives it up. */
export const chooseColumn = (mapping: ColumnMapping, key: string, column: number | undefined): ColumnMapping => ({
  ...Object.fromEntries(Object.entries(mapping).filter(([field, taken]) => field !== key && taken !== column)),
  ...(column !== undefined && { [key]: column }),
});

/** The fields without which nothing can be imported and that have no column yet. */
export const missingFields = (fields: readonly ImportField[], mapping: ColumnMapping) =>
  fields.filter(({ key, required }) => required && mapping[key] === undefined);

/** The heads whose columns feed no field: what stands there is not taken over. */
export function unusedHeaders(headers: readonly string[], mapping: ColumnMapping): string[] {
  const used = new Set(Object.values(mapping));
  return headers.filter((header, column) => header.trim() !== "" && !used.has(column));
}
