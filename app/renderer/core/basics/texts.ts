const collator = new Intl.Collator("zh-Hans-CN", { numeric: true, sensitivity: "base" });

/** Orders Chinese texts as a reader expects: runs of digits by value, case and accents ignored. */
export const compareZh = (a: string | null | undefined, b: string | null | undefined) =>
  collator.compare(a ?? "", b ?? "");

/** Orders dates, times and ids, character by character. A missing one counts as empty. */
export const compareTexts = (a = "", b = "") => (a < b ? -1 : Number(a > b));

interface Dated {
  date: string;
  createdAt: string;
}

/** Orders records by their day, the latest first; of one day the one that was made last. */
export const byLatestDay = (a: Dated, b: Dated) =>
  compareTexts(b.date, a.date) || compareTexts(b.createdAt, a.createdAt);

/** The preferred texts first, in the preferred order, then all others as they were. */
export function sortByPreference(items: readonly string[], preferred?: readonly string[]): readonly string[] {
  if (!preferred?.length) return items;
  const place = new Map(preferred.map((text, index) => [text, index]));
  const known = items.filter((item) => place.has(item));
  known.sort((a, b) => (place.get(a) ?? 0) - (place.get(b) ?? 0));
  return [...known, ...items.filter((item) => !place.has(item))];
}

/** What went wrong, in the words of whoever found it. */
export const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/** The same, or the other words where nobody found any. */
export const messageOr = (error: unknown, other: string) => (error instanceof Error && error.message) || other;

/** Full-width letters, digits and marks as their plain ones: "（１２）" as "(12)". */
export const toHalfWidth = (text: string) =>
  text.replace(/[\uff01-\uff5e]/g, (char) => String.fromCharCode(char.charCodeAt(0) - 0xfee0));

const OPERATORS: Record<string, string> = {
  "×": "*",
  "✕": "*",
  "✖": "*",
  x: "*",
  X: "*",
  "·": "*",
  "÷": "/",
  "∕": "/",
  "。": ".",
  "．": ".",
};

const THOUSANDS = /(?<![\d.])[1-9]\d{0,2}(,\d{3})+(?!\d)/g;

/**
 * A typed quantity expression in plain ASCII, without blanks and thousands separators. Any other comma was meant for the point
 * beside it: 2,5 is not 25.
 */
export function normalizeExprText(text: string): string {
  return toHalfWidth(text)
    .replace(/\s/g, "")
    .replace(/[×✕✖xX·÷∕。．]/g, (char) => OPERATORS[char] ?? char)
    .replace(THOUSANDS, (number) => number.replace(/,/g, ""))
    .replace(/,/g, ".");
}

export const withoutBlanks = (text: string) => text.replace(/\s/g, "");

/**
 * A telephone number or e-mail address as it is known elsewhere: blanks only make it easier to read, and an input method
 * may write it in full width.
 */
export const toAccount = (typed: string) => withoutBlanks(toHalfWidth(typed));

/** A mobile, fixed or service number within a text, as the source of a pattern. */
export const PHONE = String.raw`(?<!\d)(?:1[3-9]\d(?:[\s-]?\d){8}|0[1-9]\d(?:[\s-]?\d){7,9}|400(?:[\s-]?\d){7})(?!\d)`;

/** The text without blanks at its ends; empty for a missing one, as records of older programs may have. */
export const trimmed = (text: string | null | undefined) => (text ?? "").trim();

/** The marks that carry no meaning in a name or a sentence, for the inside of a character class. */
export const MARKS = String.raw`\s，。！？、,.!?；;：:（）()「」『』"'“”‘’\-_/\\`;
const ANY_MARK = new RegExp(`[${MARKS}]`, "g");

/** The form in which names and sentences are compared: without capital letters, blanks and punctuation. */
export const foldName = (text: string) => text.toLowerCase().replace(ANY_MARK, "");

/** Every two neighbouring characters: what Chinese texts share, since nothing parts their words. */
export const characterPairs = (text: string) =>
  Array.from({ length: Math.max(0, text.length - 1) }, (_, at) => text.slice(at, at + 2));

/** Whether one of the texts holds what is searched for; capital letters and blanks around it do not count. */
export function includesText(texts: readonly (string | null | undefined)[], search: string): boolean {
  const wanted = search.trim().toLowerCase();
  return texts.some((text) => (text ?? "").toLowerCase().includes(wanted));
}
