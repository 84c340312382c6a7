// A list that a customer copied out of a workbook: "项目 数量 单价" above "蓝图 30 4". Read as a sentence, the numbers of
// its rows would be counts.

const HEADS: Readonly<Record<string, RegExp>> = {
  name: /^(?:项目|品名|名称|内容|货品|商品|产品|货物)(?:名称)?$/,
  spec: /^(?:规格|尺寸|型号|规格型号|材质|纸张)$/,
  count: /^(?:数量|份数|张数)$/,
  unit: /^(?:计量)?单位$/,
  price: /^单价/,
};

const SUM = /^(?:合计|总计|小计|共计)/;

/** An empty cell leaves two tabs; between blanks nobody could tell which one is missing. */
const cellsOf = (line: string) => line.trim().split(line.includes("\t") ? "\t" : /\s+/);

/** The text with each row as people say it: 蓝图 A1 30张，单价4元. Any other text stays as it is. */
export function withoutTable(text: string): string {
  const lines = text.split(/\r?\n/);
  const placeOf = (head: string, line: string) => cellsOf(line).findIndex((cell) => HEADS[head]?.test(cell.trim()));
  const at = lines.findIndex((line) => placeOf("name", line) >= 0 && placeOf("count", line) >= 0);
  const head = lines[at];
  if (head === undefined) return text;
  const width = cellsOf(head).length;
  if (!lines.slice(at + 1).some((line) => cellsOf(line).length === width)) return text;
  const places = Object.keys(HEADS).map((each) => placeOf(each, head));
  const said = lines.slice(at + 1).flatMap((line) => {
    const cells = cellsOf(line);
    if (SUM.test(line.trim())) return [];
    if (cells.length !== width) return line;
    const [name, spec, count, unit, price] = places.map((place) => cells[place]?.trim() ?? "");
    return `${name} ${spec} ${count}${unit}${price ? `，单价${price.replace(/元$/, "")}元` : ""}`;
  });
  return [...lines.slice(0, at), ...said].filter((line) => line.trim()).join("；");
}
