import { toHalfWidth, trimmed } from "../../../core/basics/texts";

const keyOfSpelling = (name: string) => toHalfWidth(name).replace(/\s/g, "").toLowerCase();

/**
 * Gives each name as the shop writes it, or as the sheet did first: 小陈(装修) is 小陈（装修）, and 红 星小学 is 红星小学. As
 * another customer they would owe everything once more.
 */
export function createSpeller(names: Iterable<string>): (name: string) => string {
  /** By itself, and by what all its spellings have in common. */
  const known = new Map<string, string>();
  const spell = (name: string) => {
    const own = known.get(name);
    if (own !== undefined) return own;
    const key = keyOfSpelling(name);
    const found = known.get(key) ?? name;
    for (const each of [name, key]) known.set(each, found);
    return found;
  };
  for (const each of names) {
    const name = trimmed(each);
    spell(name);
    // Two records that differ in nothing else stay two.
    known.set(name, name);
  }
  return spell;
}
