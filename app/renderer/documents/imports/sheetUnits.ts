import { roundQty } from "../../core/basics/numbers";
import { isBlankNumber, readSheetNumber, withoutUnit } from "../importCells";
import type { CellValue } from "../readWorkbook";

// Sums are in yuan here. A head or a title may say that the file has them in another unit, or in a column for each digit.

const YUAN_IN: Readonly<Record<string, number>> = {
  ...{ 万元: 10_000, 千元: 1000, 百元: 100, 元: 1, 角: 0.1, 分: 0.01 },
  ...{ 万: 10_000, 千: 1000, 百: 100, 十: 10 },
};

const SUM = /价|金额|[款费欠]|[已应实未]收|收入|支出|成本|余额|结余|额$|[借贷]方|赊/;
/** Numbers all the same. */
const NO_SUM = /电话|手机|[账帐][号户]|日期|时间|号|率|折|数量|积分/;
/** 欠款（万元） and 余额（万）, but 单价（万） is that of ten thousand pieces. */
const UNIT_IN_HEAD = /^(.+?)(?:[([【/](?:单位[:：]?)?(万元|千元|百元|元|角|分|(?<!价.)万)[)\]】]?|(万元|千元))$/;
const UNIT_IN_TITLE = /单位\s*[:：]\s*(万元|千元|百元|角|分)(?!\p{Script=Han})/u;
const DIGIT = /^(.*?)[(]?([万千百十元角分])[)]?$/;

/** Where a sum stands in a row, and what each part of it counts. */
interface Sum {
  name: string;
  parts: { column: number; yuan: number }[];
}

/** The columns 元, 角 and 分 beside each other, with or without further digits. */
function findDigits(heads: readonly string[], first: number): Sum | undefined {
  const digits: { name: string; unit: string }[] = [];
  for (const head of heads.slice(first)) {
    const [, name = "", unit] = DIGIT.exec(head) ?? [];
    const last = digits.at(-1);
    if (!unit || (last && (last.name !== name || (YUAN_IN[last.unit] ?? 0) <= (YUAN_IN[unit] ?? 0)))) break;
    digits.push({ name, unit });
  }
  if (!["元", "角"].every((each) => digits.some(({ unit }) => unit === each))) return undefined;
  const parts = digits.map(({ unit }, place) => ({ column: first + place, yuan: YUAN_IN[unit] ?? 0 }));
  return { name: digits[0]?.name || "金额", parts };
}

function findSums(heads: readonly string[], unitOfAll: string): Sum[] {
  const sums: Sum[] = [];
  for (let column = 0; column < heads.length; column++) {
    const digits = findDigits(heads, column);
    if (digits) {
      sums.push(digits);
      column += digits.parts.length - 1;
      continue;
    }
    const head = heads[column] ?? "";
    const [, name = head, inBrackets, behind] = UNIT_IN_HEAD.exec(head) ?? [];
    const yuan = YUAN_IN[inBrackets ?? behind ?? unitOfAll] ?? 1;
    if (yuan !== 1 && SUM.test(name) && !NO_SUM.test(name)) sums.push({ name, parts: [{ column, yuan }] });
  }
  return sums;
}

/** 5元 says its own unit. */
const figureIn = (cell: CellValue) => (typeof withoutUnit(cell) === typeof cell ? readSheetNumber(cell) : undefined);

/** The list with its sums in yuan, and with heads that say so. `titles` stand above it. */
export function inYuan<List extends { headers: string[]; texts: string[][]; values: CellValue[][] }>(
  list: List,
  titles: readonly string[],
): List {
  const [, unitOfAll = ""] = UNIT_IN_TITLE.exec(titles.join(" ")) ?? [];
  const sums = findSums(
    list.headers.map((head) => head.normalize("NFKC").trim()),
    unitOfAll,
  );
  const headers = [...list.headers];
  for (const { name, parts } of sums) {
    const [first = 0] = parts.map(({ column }) => column);
    headers[first] = `${name}（元）`;
    for (const [index, row] of list.values.entries()) {
      const cells = parts.map(({ column }) => row[column] ?? "");
      if (cells.every((cell) => isBlankNumber(String(cell)))) continue;
      const figures = cells.map(figureIn);
      // Whoever reads the row tells what nobody can read.
      const sum = figures.includes(undefined)
        ? cells.join("")
        : roundQty(parts.reduce((all, { yuan }, place) => all + yuan * (figures[place] ?? 0), 0));
      row[first] = sum;
      const shown = list.texts[index];
      if (shown) shown[first] = String(sum);
    }
  }
  const added = new Set(sums.flatMap(({ parts }) => parts.slice(1).map(({ column }) => column)));
  const withoutAdded = <Cell>(cells: readonly Cell[]) => cells.filter((_, column) => !added.has(column));
  if (added.size === 0) return { ...list, headers };
  const [texts, values] = [list.texts.map(withoutAdded), list.values.map(withoutAdded)];
  return { ...list, headers: withoutAdded(headers), texts, values };
}
