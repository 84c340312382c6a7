// Which columns of a spreadsheet fill the price rules.

/** The fields that a sheet can fill, in the order in which they are offered and guessed. */
export const PRICE_IMPORT_COLUMN_LABELS = {
  name: "规则名称",
  unit: "单位",
  mode: "计价模式",
  basePrice: "基础价（元）",
  minCharge: "起步价（元）",
  setupFee: "开机费（元）",
  lossRate: "损耗率（%）",
  processes: "默认工艺",
  active: "启用",
} as const;

export type PriceImportColumn = keyof typeof PRICE_IMPORT_COLUMN_LABELS;

export const PRICE_IMPORT_COLUMNS = Object.keys(PRICE_IMPORT_COLUMN_LABELS) as PriceImportColumn[];

const PRICE_IMPORT_HEADER_ALIASES: Readonly<Record<PriceImportColumn, readonly string[]>> = {
  name: ["规则名称", "规则", "名称", "项目", "品名", "name", "rule"],
  unit: ["单位", "计量单位", "unit"],
  mode: ["计价模式", "模式", "mode"],
  basePrice: ["基础价", "基础单价", "单价", "价格", "baseprice", "price"],
  minCharge: ["起步价", "最低收费", "最低价", "mincharge"],
  setupFee: ["开机费", "制版费", "版费", "setupfee"],
  lossRate: ["损耗率", "损耗", "lossrate", "loss"],
  processes: ["默认工艺", "工艺", "processes", "process"],
  active: ["启用", "是否启用", "active", "enabled"],
};

/** The header of the column that fills each field; empty for none. */
export type PriceImportMapping = Readonly<Record<PriceImportColumn, string>>;

const normalized = (header: string) => header.toLowerCase().replace(/[\s_\-（）()【】[\]]/g, "");

/** Each field takes the first header that holds one of its words and that no field before it has taken. */
export function guessImportMapping(headers: readonly string[]): PriceImportMapping {
  const taken = new Set<string>();
  const guess = (column: PriceImportColumn) => {
    const words = PRICE_IMPORT_HEADER_ALIASES[column];
    const found = headers.find(
      (header) => !taken.has(header) && words.some((word) => normalized(header).includes(word)),
    );
    if (found !== undefined) taken.add(found);
    return found ?? "";
  };
  return Object.fromEntries(PRICE_IMPORT_COLUMNS.map((column) => [column, guess(column)])) as PriceImportMapping;
}

/** The cells of a row by their headers. */
export type PriceImportRow = Readonly<Record<string, string>>;

interface SheetCells {
  /** As a person reads them. */
  texts: readonly (readonly string[])[];
  /** As they are stored. */
  values: readonly (readonly (string | number | boolean)[])[];
}

/** A share is stored as 0.03 and read as 3%; a price that is shown rounded is still the stored one. */
const cellText = (shown: string, stored: unknown) =>
  typeof stored === "number" && !shown.trim().endsWith("%") ? String(stored) : shown;

/** The rows under the first one, which names the columns. A column without a name is left out. */
export function priceImportRows({ texts, values }: SheetCells): { headers: string[]; rows: PriceImportRow[] } {
  const names: string[] = [];
  for (const text of texts[0] ?? []) {
    const header = text.trim();
    let name = header;
    for (let repeat = 1; name && names.includes(name); repeat++) name = `${header}_${repeat}`;
    names.push(name);
  }
  const rows = texts.slice(1).map((cells, row): PriceImportRow => {
    const entries = names.map((name, place) => [name, cellText(cells[place] ?? "", values[row + 1]?.[place])]);
    return Object.fromEntries(entries.filter(([name]) => name));
  });
  return { headers: names.filter(Boolean), rows };
}
