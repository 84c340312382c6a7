import { trimmed } from "../../core/basics/texts";
import type { CellValue, ReadSheet } from "../readWorkbook";
import { inYuan } from "./sheetUnits";

// What stands in a list for its reader, and is no record: sums, notes, heads that are repeated on each page.

/** How far below titles and dates a head is looked for. */
export const HEADER_SEARCH_ROWS = 20;

/** What stands below the head of a list. */
export interface ListRows extends Pick<ReadSheet, "lines" | "texts" | "values"> {
  headers: string[];
}

/** "合计", "以上共计（元）", "12月合计", "共 4 家", "本页小计：" and what a paper book carries from page to page. */
const SUM =
  /^(?:以上|总|全[年月]|本[日周月季年页期]|\d{1,2}月份?)?(?:合计|小计|总计|累计|共计|汇总)(?:金额)?(?:[（(:：].*)?$|^(?:承[前上]|接[前上]|过[次下]|转[次下])页$|^上[年月期]结转$|^结转[次下][年月期]$|^(?:共|总共|[共合总]计)[\d.,]+[家户位个人条项笔张种款行元块](?:客户|单位|货品|商品|钱|整)?$/s;

/** Whether a cell names a sum and not a customer, product or account. */
export function isSummaryLabel(cell: CellValue | undefined): boolean {
  const text = String(cell ?? "");
  // Most cells are done here: a long sheet has a hundred thousand of them.
  return /[计汇页转共]/.test(text) && SUM.test(text.replace(/[\s\u3000]/g, ""));
}

/** Below the goods and beside a customer's name, it is what that customer owed before. */
export const isBroughtForward = (cell = "") => /^上[年月期]结转$/.test(cell.replace(/\s/g, ""));

/** What a row of sums is called. The label may stand before the names: "合计", and below them "7户". */
export const findSummaryLabel = (row: readonly string[] = []) => row.slice(0, 3).find(isSummaryLabel);

/** No day and no name ends so: "当日合计", "城关一小 小计" and "收款合计：120" are sums, whatever comes first. */
const ENDS_AS_SUM = /(?:合计|小计|总计|累计|共计)(?:金额)?(?:[（(:：].*)?$/;
const TURNOVER = /^[上本当今全]?[日天周月季年期]?[初末底]?(?:营业额|销售额|总额|结余|余额)$|^日结$/;
/** 共 and 总欠款, below a list of debts. */
const IN_ALL = /^(?:[一总合]?共|总数?)(?:是|有)?(?:[欠赊收]|应收|未[收付])?(?:[款账帐]|金额|钱|了)?$/;

/** Whether it is a sum where a book has the day or the name of a record: "今日营业额" and "期初余额" are, too. */
const isSum = (cell = "") =>
  ENDS_AS_SUM.test(cell.trim()) || [TURNOVER, IN_ALL].some((words) => words.test(cell.replace(/[\s:：]/g, "")));

/** Whether the row sums up those above it; in the `columns` a book has its days and the names of its records. */
export const isSummaryRow = (row: readonly string[], columns: readonly (number | undefined)[] = []): boolean =>
  findSummaryLabel(row) !== undefined ||
  isSummaryLabel(row.find((cell) => cell.trim())) ||
  columns.some((column) => column !== undefined && isSum(row[column]));

/** A spreadsheet program writes "蓝天 汇总" below the rows of 蓝天. */
const isSumOf = (group: string | undefined, cell: string) =>
  !!group && cell.startsWith(group) && isSummaryLabel(cell.slice(group.length));

/** "注：以上价格不含税", "制表人：小周", "第 1 页": no customer and no product is called so. */
const NOTE =
  /^(?:[备附]?注|说明|提示|注意(?:事项)?|(?:制表|填表|制单|审核|复核|打印|导出)(?:人|日期|时间)|制表|填表|制单|审核|复核)\s*\d*\s*[:：]|^第\s*\d+\s*页|。$/;

/** Why a row of this name is no record; else empty. */
export function tellNoRecord(name: string): string {
  if (isSummaryLabel(name) || isSum(name)) return `「${name}」是合计行`;
  return NOTE.test(name) ? `「${name}」是表格里的说明` : "";
}

/** Alone in their line, "一、打印复印", "【喷绘写真】", "装订类" and "以上价格含税，量大从优" stand over or under a part of a list. */
const PART =
  /^[（(]?[一二三四五六七八九十]{1,3}[)）、.．]|^【.*】$|^以上(?:价格|报价|单价|.{0,6}均)|(?:类|系列|量大从优|仅供参考|另行通知)$/;

/** Below 收款, 金额 is what was received and not what was due; below 欠款, 元 and 角 are its digits. */
function nameInGroup(group = "", head: string): string {
  if (/^[万千百十元角分]$/.test(head)) return `${group}（${head}）`;
  const isPaid = /^(?:[收付回]款|支付|结算)$/.test(group) && /^(?:金额|日期|时间|方式|账户)$/.test(head);
  return isPaid ? group + head : head;
}

/**
 * A head may fill two rows: "金额" over "应收" and "已收", and beside them cells that reach over both rows. Such a sheet
 * holds the text of a merged cell in its first one only.
 */
export function readHeaders({ lines, texts, tall }: ReadSheet, index: number, isHead: (cell: string) => boolean) {
  const width = texts.reduce((widest, row) => Math.max(widest, row.length), 0);
  const rowAt = (place: number) => Array.from({ length: width }, (_, column) => texts[place]?.[column]?.trim() ?? "");
  const [above, own, below] = [rowAt(index - 1), rowAt(index), rowAt(index + 1)];
  const isGroup = (column: number) => own[column] === "" || (column + 1 < width && own[column + 1] === "");
  const filled = below.flatMap((cell, column) => (cell ? { cell, column } : []));
  const reachesOver = tall.some(({ line, lastLine }) => line === lines[index] && lastLine === lines[index + 1]);
  // A csv and many a sheet have no merged cells: there the names below gaps of the head tell it.
  const isNamed = filled.length > 1 && own.filter(Boolean).length > 1;
  const hasSecondRow =
    filled.every(({ cell, column }) => isGroup(column) && !/\d/.test(cell)) && (reachesOver || isNamed);
  const headers = own.map((cell, column) => {
    if (hasSecondRow && below[column])
      return nameInGroup(
        own
          .slice(0, column + 1)
          .filter(Boolean)
          .at(-1),
        below[column],
      );
    return cell || (isHead(above[column] ?? "") ? (above[column] ?? "") : "");
  });
  return { headers, lastRow: hasSecondRow ? index + 1 : index };
}

/** What holds for each line beside a tall cell. A sum in one is that of all lines together. */
const FOR_EACH = "code name customerName businessDate date category group spec unit payMethod operatorName".split(" ");
/** So does the price of a piece, unless a sum is as tall: then it may be the price of all of them. */
const PRICES = ["price", "cost"];
const SUMS = ["amount", "totalAmount"];

/** Some programs write a number, a name or a day once, in a cell as tall as the lines that it holds for. */
export function fillDown(
  { lines, texts, values, tall }: ReadSheet,
  headerRow: number,
  /** Field key to column. */
  mapping: Readonly<Record<string, number | undefined>>,
  tellsSum = (cell: string) => /\d/.test(cell),
): void {
  const rows = new Map(lines.map((line, index) => [line, index]));
  const columnsOf = (keys: readonly string[]) => new Set(keys.map((key) => mapping[key]));
  const [own, prices, sums] = [FOR_EACH, PRICES, SUMS].map(columnsOf);
  const mapped = columnsOf(Object.keys(mapping));
  const summed = new Set(tall.filter(({ column }) => sums?.has(column)).map(({ line }) => line));
  for (const { column, line, lastLine } of tall) {
    const first = rows.get(line);
    if (first === undefined || first <= headerRow) continue;
    // A word is true of each line, "付了50" of all together; so may be a figure whose column the user has yet to choose.
    const isOpen = !mapped.has(column) || column === mapping.status;
    const isWord = isOpen && !tellsSum(texts[first]?.[column] ?? "");
    if (!isWord && !own?.has(column) && !(prices?.has(column) && !summed.has(line))) continue;
    for (let below = line + 1; below <= lastLine; below++) {
      const index = rows.get(below);
      for (const cells of [texts, values]) {
        const row = index === undefined ? undefined : cells[index];
        if (!row) continue;
        while (row.length < column) row.push("");
        row[column] = cells[first]?.[column] ?? "";
      }
    }
  }
}

/** Says what the cell above says. */
const DITTO = /^\s*(?:同上|同前|〃|〞|″|"|”)\s*$/;

interface Columns {
  from: number;
  to: number;
}

/** To save paper, a price list may go on beside itself, under the same heads once more. */
function findHalves(headers: readonly string[]): Columns[] {
  const first = headers.findIndex(Boolean);
  const starts = headers.flatMap((header, column) => (header && header === headers[first] ? column : []));
  const halves = starts.map((from, index) => ({ from, to: starts[index + 1] ?? headers.length }));
  const headsOf = ({ from, to }: Columns) => headers.slice(from, to).join("\t").trimEnd();
  const [left] = halves;
  const isRepeated = left && headsOf(left).includes("\t") && halves.every((half) => headsOf(half) === headsOf(left));
  return isRepeated ? halves : [{ from: 0, to: headers.length }];
}

/** The rows of a list below its head, each with all that it says. */
export function readRowsBelow(
  { lines, texts, values }: Pick<ReadSheet, "lines" | "texts" | "values">,
  lastHeadRow: number,
  heads: readonly string[],
): ListRows {
  const halves = findHalves(heads);
  const headers = heads.slice(halves[0]?.from, halves[0]?.to);
  const list: ListRows = { headers, lines: [], texts: [], values: [] };
  for (const { from, to } of halves) {
    /** The place of the last record in the list, which "同上" points to. */
    let above = -1;
    for (let index = lastHeadRow + 1; index < lines.length; index++) {
      const [text, value] = [texts[index]?.slice(from, to) ?? [], values[index]?.slice(from, to) ?? []];
      const filled = text.flatMap((cell, column) => (trimmed(cell) ? column : []));
      // Printed lists have the head on every page. A blank row is that of the shorter half.
      if (filled.every((column) => trimmed(text[column]) === headers[column])) continue;
      if (filled.length === 1 && headers.length > 1 && PART.test(trimmed(text[filled[0] ?? 0]))) continue;
      for (const column of filled) {
        const [cell = "", cellAbove] = [text[column], list.texts[above]?.[column]];
        if (isSumOf(cellAbove?.trim(), cell.trim())) text[column] = "小计";
        if (above < 0 || !DITTO.test(cell)) continue;
        text[column] = cellAbove ?? "";
        value[column] = list.values[above]?.[column] ?? "";
      }
      if (!filled.some((column) => isSummaryLabel(text[column]))) above = list.texts.length;
      list.lines.push(lines[index] ?? 0);
      list.texts.push(text);
      list.values.push(value);
    }
  }
  const titles = texts.slice(0, lastHeadRow + 1).flat();
  return inYuan(
    list,
    titles.filter((title) => !heads.includes(title.trim())),
  );
}
