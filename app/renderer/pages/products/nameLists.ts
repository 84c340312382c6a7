import { rememberLast } from "../../core/basics/rememberLast";
import { compareZh, sortByPreference } from "../../core/basics/texts";
import type { Product } from "../../core/records/product";
import type { Settings } from "../../core/records/settings";
import { UNIT_SYNONYMS } from "../../core/units";
import { PRODUCT_CATEGORIES, UNITS } from "../../core/vocabulary";

// Categories and units are free text on each product. This computer keeps their order, and which built-in ones it no
// longer offers.

/** The field of a product that holds such a name. */
export type NameKind = "category" | "unit";

export const BUILTIN_NAMES: Readonly<Record<NameKind, readonly string[]>> = {
  category: PRODUCT_CATEGORIES,
  unit: UNITS,
};

/** How many products carry each name. */
export function countNames(products: readonly Product[], kind: NameKind): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const { [kind]: name } of products) if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
  return counts;
}

type NameSettings = Pick<Settings, "productCategoryOrder" | "productUnitOrder" | "hiddenCategories" | "hiddenUnits">;

/** Without the hidden names that no product carries: what products carry has to be found. */
function offeredNames(
  names: readonly string[],
  order: readonly string[],
  hidden: readonly string[],
  used: Set<string>,
) {
  const left = new Set(hidden.filter((name) => !used.has(name)));
  return sortByPreference(
    [...new Set(names)].filter((name) => name && !left.has(name)),
    order,
  );
}

/** The shop's categories in its order. */
export const listCategories = rememberLast(
  (
    products: readonly Product[],
    { productCategoryOrder: order = [], hiddenCategories: hidden = [] }: NameSettings,
  ): readonly string[] => {
    const used = products.map(({ category }) => category);
    return offeredNames([...PRODUCT_CATEGORIES, ...order, ...used], order, hidden, new Set(used));
  },
);

/** Whether the shop has or had such a category, hidden ones included. */
export const isKnownCategory = (
  name: string,
  products: readonly Product[],
  { productCategoryOrder = [] }: NameSettings,
): boolean =>
  [...PRODUCT_CATEGORIES, ...productCategoryOrder].includes(name) || products.some(({ category }) => category === name);

/** The shop's units in its order. */
export const listUnits = (
  products: readonly Product[],
  { productUnitOrder: order = [], hiddenUnits: hidden = [] }: NameSettings,
): readonly string[] => {
  const used = products.map(({ unit }) => unit);
  return offeredNames([...UNITS, ...used, ...order], order, hidden, new Set(used));
};

/** One column of the manager: its names in order, and the built-in ones that are no longer offered. */
export interface NameColumn {
  names: readonly string[];
  hidden: readonly string[];
}

/** The name as it is stored: without blanks at its ends, and single ones inside. */
export const cleanName = (text: string) => text.trim().replace(/\s+/g, " ");

const without = (list: readonly string[], name: string) => list.filter((each) => each !== name);

/** A name in the column is offered, so it leaves the hidden ones. */
export const addName = ({ names, hidden }: NameColumn, name: string): NameColumn => ({
  names: [...without(names, name), name],
  hidden: without(hidden, name),
});

/** The same for what stands in the box for new ones; nothing for a blank one and for one that is there already. */
export const addTyped = (column: NameColumn, typed: string): NameColumn => {
  const name = cleanName(typed);
  return name && !column.names.includes(name) ? addName(column, name) : column;
};

/** A built-in name is hidden: the program would bring it back. */
export const removeName = ({ names, hidden }: NameColumn, name: string, kind: NameKind): NameColumn => ({
  names: without(names, name),
  hidden: BUILTIN_NAMES[kind].includes(name) ? [...without(hidden, name), name] : hidden,
});

/** Renames, or merges into a name that is there already: the earlier of the two places stays. */
export const replaceName = ({ names, hidden }: NameColumn, from: string, to: string): NameColumn => ({
  names: [...new Set(names.map((name) => (name === from ? to : name)))],
  hidden: without(hidden, to),
});

/** Why a name cannot become this one; nothing when it can. */
export function renameFault({ names }: NameColumn, from: string, to: string): string | undefined {
  if (to === "") return "名称不能为空";
  return to !== from && names.includes(to) ? `已经有「${to}」了，换个名字` : undefined;
}

/** The products that carry the name, with the new one. */
export const renameInProducts = (products: readonly Product[], kind: NameKind, from: string, to: string): Product[] =>
  products.filter((product) => product[kind] === from).map((product) => ({ ...product, [kind]: to }));

/** The list with one item in another place; a place outside the list is its nearest end. */
export function moveItem<Item>(list: readonly Item[], from: number, to: number): readonly Item[] {
  const item = list[from];
  if (item === undefined || !Number.isFinite(to)) return list;
  const place = Math.min(list.length - 1, Math.max(0, Math.trunc(to)));
  const rest = list.filter((_, index) => index !== from);
  return [...rest.slice(0, place), item, ...rest.slice(place)];
}

export const sortNames = (names: readonly string[]) => [...names].sort(compareZh);

/** The built-in names first, in their own order. */
export const defaultOrder = (names: readonly string[], kind: NameKind) => sortByPreference(names, BUILTIN_NAMES[kind]);

/** The first unit that has a better name in the list or among the built-in ones. */
export function findSynonymUnit(
  units: readonly string[],
  builtinUnits: readonly string[] = UNITS,
): { from: string; to: string } | undefined {
  for (const from of units) {
    const to = Object.hasOwn(UNIT_SYNONYMS, from) ? UNIT_SYNONYMS[from] : undefined;
    if (to && (units.includes(to) || builtinUnits.includes(to))) return { from, to };
  }
  return undefined;
}
