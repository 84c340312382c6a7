/** What a third of an axis may count, times a power of ten. */
const ROUND = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10];

/** The top of an axis that must reach `value`, with round numbers at each third of it: 1234 gives 1500. */
export function niceAxisMax(value: number): number {
  const third = value / 3;
  // Of a few yuan the thirds are whole.
  if (third <= 10) return 3 * Math.max(1, Math.ceil(third));
  const unit = 10 ** Math.floor(Math.log10(third));
  return 3 * unit * (ROUND.find((step) => step * unit >= third) ?? 10);
}

/** A short axis label: whole yuan below 10,000, then 万, 25,000 giving "2.5万". */
export const formatAxisTick = (value: number): string =>
  value < 10_000 ? String(Math.round(value)) : `${Math.round(value / 100) / 100}万`;
