// A list that a customer copied out of a workbook: "项目 数量 单价" above "蓝图 30 4". Read as a sentence, the numbers of
// its rows would be counts.

const UNIT_OF_LENGTH = "毫米|厘米|公分|米|mm|cm|m";
/** 宽(cm) */
const side = (name: string) => new RegExp(`^${name}度?\\s*[（(]?\\s*(?:${UNIT_OF_LENGTH})?\\s*[)）]?$`, "i");

const HEADS = {
  name: /^(?:项目|品名|品种|名称|内容|货品|商品|产品|货物|物料|物品|制作内容|印刷品|图名|图纸)(?:名称)?$/,
  spec: /^(?:规格|尺寸|型号|材质|纸张|图幅)(?:要求|[/、]?(?:规格|尺寸|型号|材质))*$/,
  width: side("宽"),
  height: side("[长高]"),
  count: /^(?:(?:需求|需要|所需|订购|采购|制作|定制)?(?:数量|份数|张数)(?:\s*[（(].{1,3}[)）])?|要几[个张份])$/,
  pages: /^(?:页|每[本份册套][页张])数$/,
  unit: /^(?:计量)?单位$/,
  price: /^(?:含税|未税|不含税)?(?:单价|价格)|^每\S{1,3}?单?价/,
  /** What it really costs, beside 原价 or 单价. */
  reduced: /^(?:优惠|折后|折扣|成交|实际|活动)(?:单价|价格?)/,
  discount: /^(?:折扣|优惠)率?$/,
  /** 计价方式 元/米 */
  per: /^(?:计价|单价)(?:方式|单位)/,
  amount: /^(?:含税|未税|不含税)?(?:金额|小计|总价|合计)/,
};
type Head = keyof typeof HEADS;
const ALL_HEADS = Object.keys(HEADS) as Head[];
/** Whatever else tells how it is to be. */
const HOW =
  /^(?:材质|材料|工艺|要求|备注|说明|规格|尺寸|纸张|颜色|色彩|彩色|黑白|单[/、]?双面|单面|双面|面数|印刷(?:方式|面|色))/;

type Cells = readonly string[];

export interface WantedTable {
  /** The place of the head among the rows. */
  at: number;
  heads: Cells;
  /** The column of each head; -1 for none. */
  columns: Readonly<Record<Head, number>>;
  /** Those of 材质, 备注 and the like. */
  more: readonly number[];
}

/** A table that names goods and their number; nothing for any other one. */
export function findWantedTable(rows: readonly Cells[]): WantedTable | undefined {
  const columnsOf = (cells: Cells) => {
    const heads = cells.map((cell) => cell.trim());
    const columns = Object.fromEntries(
      ALL_HEADS.map((head) => [head, heads.findIndex((cell) => HEADS[head].test(cell))]),
    ) as WantedTable["columns"];
    // 张数 beside 份数 is that of one copy.
    const copies = heads[columns.count] === "张数" ? heads.indexOf("份数") : -1;
    return copies < 0 ? columns : { ...columns, pages: columns.count, count: copies };
  };
  const at = rows.findIndex((cells) => {
    const { name, count } = columnsOf(cells);
    return name >= 0 && count >= 0;
  });
  const heads = rows[at];
  if (!heads) return undefined;
  const columns = columnsOf(heads);
  const isMore = (cell: string, column: number) => HOW.test(cell.trim()) && !Object.values(columns).includes(column);
  return { at, heads, columns, more: heads.flatMap((cell, column) => (isMore(cell, column) ? column : [])) };
}

/** What a head tells for all of its column: 数量（张）, 单价（元/平米）, 每平方单价. */
const unitIn = (head = "") =>
  (/[（(/]\s*(?:元\s*\/)?\s*([^元（(/)）]+?)\s*[)）]?$/.exec(head.trim()) ??
    /^每(\S{1,3}?)单?价/.exec(head.trim()))?.[1] ?? "";
const LENGTH = new RegExp(UNIT_OF_LENGTH, "i");

/** What a row says; a cell that is missing is empty. Two columns of sides are a size. */
export function readWantedRow({ columns, heads }: WantedTable, cells: Cells) {
  const row = Object.fromEntries(ALL_HEADS.map((head) => [head, cells[columns[head]]?.trim() ?? ""])) as Record<
    Head,
    string
  >;
  const sides = [columns.width, columns.height].flatMap((column) =>
    /^\d/.test(cells[column]?.trim() ?? "") ? `${cells[column]?.trim()}${LENGTH.exec(heads[column] ?? "") ?? ""}` : [],
  );
  const { name, spec, count, pages, unit, amount, discount } = row;
  const price = row.reduced || row.price;
  return {
    ...{
      name,
      count,
      price,
      amount,
      discount: discount && !row.reduced ? `${heads[columns.discount]}${discount}` : "",
    },
    /** How many one copy has. */
    pages: columns.pages === columns.count ? "" : pages,
    spec: [spec, sides.join("×")].filter(Boolean).join(" "),
    unit: unit || (/\d$/.test(count) ? unitIn(heads[columns.count]) : ""),
    /** What the price is for, where its head or a column of its own tells that. */
    per: row.per.replace(/^(?:元\s*\/|每)\s*/, "") || unitIn(heads[row.reduced ? columns.reduced : columns.price]),
  };
}

const SUM = /^(?:合计|总计|小计|共计)/;

/** An empty cell leaves two tabs; between blanks nobody could tell which one is missing. */
const cellsOf = (line: string) => (line.includes("\t") ? line.split("\t") : line.trim().split(/\s+/));

/** The cells of a text that was copied out of a table; other lines are one cell each. */
export const pastedCells = (text: string) => text.split(/\r?\n/).map((line) => line.split("\t"));

/** The text with each row as people say it: 蓝图 A1 30张，单价4元. Any other text stays as it is. */
export function withoutTable(text: string): string {
  const lines = text.split(/\r?\n/);
  const table = lines.map(cellsOf);
  const wanted = findWantedTable(table);
  if (!wanted) return text;
  const { at } = wanted;
  const width = table[at]?.length ?? 0;
  // Empty cells at the end of a row are lost on the way.
  const isRow = (cells: readonly string[], line = "") =>
    cells.length === width || (line.includes("\t") && cells.length > 1);
  if (!table.slice(at + 1).some((cells, place) => isRow(cells, lines[at + 1 + place]))) return text;
  const said = lines.slice(at + 1).flatMap((line, place) => {
    if (SUM.test(line.trim())) return [];
    const cells = table[at + 1 + place] ?? [];
    if (!isRow(cells, line)) return line;
    const { name, spec, count, unit, price } = readWantedRow(wanted, cells);
    return `${name} ${spec} ${count}${unit}${price ? `，单价${price.replace(/元$/, "")}元` : ""}`;
  });
  return [...lines.slice(0, at), ...said].filter((line) => line.trim()).join("；");
}
