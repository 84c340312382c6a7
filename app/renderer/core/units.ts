import { trimmed } from "./basics/texts";

/** Units that mean the same as a built-in one. */
export const UNIT_SYNONYMS: Readonly<Record<string, string>> = {
  平米: "平方米",
  平方: "平方米",
  "㎡": "平方米",
  "m²": "平方米",
  m2: "平方米",
  M2: "平方米",
  张数: "张",
  册: "本",
};

/**
 * "/张" behind a price, as a pattern. "680元/千张" is the price of no single sheet, and "2元/张起" only the lowest one.
 */
export const EACH_UNIT = String.raw`\s*/\s*((?![十百千万半])(?:[^\d/起]{1,3}|[mM]2))`;

const standardUnit = (unit: string) => (Object.hasOwn(UNIT_SYNONYMS, unit) ? UNIT_SYNONYMS[unit] : unit);

/** Whether two quantities can be added up: boxes and sheets cannot. A unit left blank takes the other's. */
export function isSameUnit(unit: string, other: string): boolean {
  const [first, second] = [trimmed(unit), trimmed(other)];
  return !first || !second || standardUnit(first) === standardUnit(second);
}
