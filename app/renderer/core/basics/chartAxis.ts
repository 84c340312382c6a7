/** The top of an axis that must reach `value`: rounded up at the leading digit, 1234 gives 2000. */
export function niceAxisMax(value: number): number {
  if (value <= 0) return 1;
  const step = 10 ** Math.floor(Math.log10(value));
  return step * Math.ceil(value / step);
}

/** A short axis label: whole yuan below 1000, then thousands, 1200 giving "1.2k". */
export function formatAxisTick(value: number): string {
  if (value < 1000) return String(Math.round(value));
  const thousands = value / 1000;
  return `${thousands < 10 ? Math.round(thousands * 10) / 10 : Math.round(thousands)}k`;
}
