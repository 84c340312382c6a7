import { roundMoney, toNumber } from "../core/basics/numbers";
import { asTexts } from "../core/basics/values";
import type { Product } from "../core/records/product";
import type { RecordData } from "../core/records/sync";

// Goods that came in while the service was out of reach are on the shelf, whoever has changed the product since.

/** What a purchase changes on a product. */
export const STOCK_FIELDS = [
  "stock",
  "stockMarks",
  "cost",
  "costBefore",
  "updatedAt",
] as const satisfies readonly (keyof Product)[];

const marksOf = ({ stockMarks }: RecordData) => asTexts(stockMarks);

/**
 * The newer copy with the stock that `mine` has gained or lost since `base`, and with the cost of whichever was bought
 * last; itself when neither differs.
 */
export function restock(theirs: RecordData, mine: RecordData, base: RecordData): RecordData {
  const [before, held] = [marksOf(base), marksOf(theirs)];
  const added = marksOf(mine).filter((mark) => !before.includes(mark));
  // These goods are in: only the answer to an earlier try was lost.
  if (added.length > 0 && added.every((mark) => held.includes(mark))) return theirs;

  const gained = roundMoney(toNumber(mine.stock) - toNumber(base.stock));
  const isLast = theirs.cost === base.cost || String(mine.updatedAt) > String(theirs.updatedAt);
  const cost = mine.cost !== base.cost && isLast ? mine.cost : theirs.cost;
  if (gained === 0 && cost === theirs.cost) return theirs;
  // Without its mark, a purchase would bring its goods once more.
  const stockMarks = [...new Set([...marksOf(mine), ...held])];
  const marked = stockMarks.length > 0 && { stockMarks };
  return {
    costBefore: mine.costBefore,
    ...theirs,
    ...marked,
    cost,
    stock: roundMoney(toNumber(theirs.stock) + gained),
  };
}
