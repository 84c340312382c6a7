// How the columns of a table share its width. Widths are in rem, so they follow the interface scale.

/** Every computed minimum lies between these two. */
export const MIN_COLUMN_REM = { least: 4.5, most: 8 };
/** No column is squeezed below this, even when the table then overflows. */
const SQUEEZED_REM = 1.8;
const MIN_WEIGHT = 0.1;

/** Built-in widths by column key, for tables that name them in `data-col-default`. */
export const DEFAULT_COLUMN_WIDTHS: Readonly<Record<string, Readonly<Record<string, number>>>> = {
  order: {
    "#": 4.1,
    经营项目: 45.8,
    单位: 5.9,
    份数: 5.9,
    计量明细: 7.5,
    数量: 7,
    实价: 6.8,
    配图: 5.5,
    金额小计: 10.6,
    员工绩效: 9.8,
    col: 4.8,
  },
  quote: {
    "#": 2.8,
    分组: 8.5,
    "项目名称/描述": 25,
    单位: 4.4,
    份数: 4.4,
    计量明细: 6.5,
    数量: 7,
    成本: 6,
    报价: 6,
    毛利率: 5.5,
    小计: 9.2,
    配图: 4.4,
    col: 3,
  },
};

export type ColumnWish = { wanted: number; minimum: number };

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
const weight = (column: ColumnWish) => Math.max(column.wanted, MIN_WEIGHT);

/** The narrowest readable width of a column whose header text takes `headerWidth`; never more than `reference`. */
export function minColumnWidth(reference: number, headerWidth: number): number {
  if (reference <= 0) return 0;
  const readable = Math.min(MIN_COLUMN_REM.most, Math.max(headerWidth, reference / 2));
  return Math.min(reference, Math.max(MIN_COLUMN_REM.least, readable));
}

/** Shares `available` in proportion to the wanted widths, after every column has its minimum. */
export function distributeWidths(columns: readonly ColumnWish[], available: number): number[] {
  const atMinimum = new Set<ColumnWish>();
  for (;;) {
    const flexible = columns.filter((column) => !atMinimum.has(column));
    const rest = available - sum([...atMinimum].map((column) => column.minimum));
    const share = (column: ColumnWish) => (rest * weight(column)) / sum(flexible.map(weight));
    const tooNarrow = flexible.filter((column) => share(column) < column.minimum);
    if (tooNarrow.length === 0) {
      const widths = columns.map((column) => (atMinimum.has(column) ? column.minimum : share(column)));
      return squeeze(squeeze(widths, available), available);
    }
    for (const column of tooNarrow) atMinimum.add(column);
  }
}

function squeeze(widths: number[], available: number): number[] {
  const total = sum(widths);
  if (total <= available + 0.01) return widths;
  return widths.map((width) => Math.max(SQUEEZED_REM, (width * available) / total));
}
