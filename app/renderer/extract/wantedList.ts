import { parseDate } from "../core/basics/dates";
import { toHalfWidth } from "../core/basics/texts";
import { findWantedTable, readWantedRow } from "../core/reading/pastedTable";
import type { Money } from "../core/records/common";
import { EACH_UNIT } from "../core/units";
import { isSummaryLabel, tellNoRecord } from "../documents/imports/listRows";

// A customer's list of what is to be made, read here and without any service.

/** 38.5, ¥1,280.00, 12元/张 and 25/平米; 约300 is no price. */
const PRICE = new RegExp(`^[¥￥]?\\s*(-?\\d[\\d,]*(?:\\.\\d+)?)\\s*(?:元|圆)?(?:${EACH_UNIT})?$`);
/** No price of one: 元/千张, 每厘米, 单价(角). */
const OTHER_PRICE = /[百千万角分]|厘米/;
const NUMBER = /^\d[\d,]*(?:\.\d+)?$/;
const PAGES = /^(\d+)\s*[页张pP面]?$/;
/** What the price of a column can be for; 含税 says something else. */
const UNIT = /^(?:平方?米?|㎡|m[2²]|\S)$/i;

/**
 * The rows of a text in which a single blank parts the cells, as in a PDF: 律师名片 90x54mm 300g 20 盒 25.00. What is too much
 * for the columns belongs to the size. None where a row cannot be parted with certainty.
 */
export function wantedLines(text: string): string[][] {
  const lines = text.split(/\r?\n/).map((line) => line.trim().split(/\s+/));
  const { at = -1, columns } = findWantedTable(lines) ?? {};
  const heads = lines[at];
  if (!heads || !columns || columns.spec < 0) return [];
  const { spec, count, unit, price } = columns;
  const rows = lines
    .slice(at + 1)
    .filter((cells) => cells.length >= heads.length - 1 && cells.some((cell) => NUMBER.test(cell)));
  const parted = rows.map((cells) => {
    const end = spec + 1 + cells.length - heads.length;
    return [...cells.slice(0, spec), cells.slice(spec, end).join(" "), ...cells.slice(end)];
  });
  const isSure = (cells: readonly string[]) =>
    [count, price].every((place) => place < 0 || NUMBER.test(cells[place] ?? "")) &&
    (unit < 0 || /^\D+$/.test(cells[unit] ?? ""));
  return parted.every(isSure) ? [heads, ...parted] : [];
}

/** One thing that is wanted, in the words of the list. */
export interface WantedRow {
  name: string;
  spec: string;
  /** 材质, 备注 and the like. */
  more: string;
  /** With its unit, where that stands beside it: 3万张. Empty for 运费. */
  count: string;
  /** That of its own column. */
  unit: string;
  /** Of one copy. */
  pages?: number;
  price?: Money;
  /** What the price is for, where that is written: 平米. */
  per: string;
  amount?: Money;
  /** What is written of the price and was not reckoned with: 90元/千张, 9折. */
  unread: string;
}

export interface WantedList {
  rows: WantedRow[];
  /** Goods with a price and no number, as in an order form that somebody has filled in for a few of them. */
  uncounted: string[];
  /** What is taken off the whole: 优惠 -60. */
  less: Money;
  /** What the list itself comes to, and how it calls that. */
  sum?: { label: string; value: Money };
  /** Whom it says that it is of, and when they want it. */
  customerName: string;
  wantedOn: string;
  /** What stands above the table: 秋枫小学运动会物料. */
  heading: string;
}

function readMoney(text: string): { value?: Money; per: string } {
  const [, yuan, per = ""] = PRICE.exec(toHalfWidth(text).trim()) ?? [];
  return yuan ? { value: Number(yuan.replaceAll(",", "")), per } : { per: "" };
}

/** 合计, and 优惠后 below it, is what somebody is to pay; 小计 and 已付定金 are not. */
const WHOLE = /合计|总计|共计|总价|总额|(?:优惠|折扣?|抹零)[后价]|应[付收]/;
/** Money that was told of the whole list and is charged for nothing. */
const ABOUT_SUM = /定金|订金|已[付收]|未[付收]|尚欠|欠款|余款|尾款|预付|实[付收]|大写/;
/** What is charged once where it has no number. */
const FEE = /费|税|运输|送货|安装|配送/;
/** 优惠 and 整单折扣, but 优惠券印刷 is made. */
const LESS = /(?:优惠|折扣|抹零|减免|让利)(?:金额)?\s*(?:[（(].*)?$/;

const CUSTOMER = /(?:客户|订货单位|需方|甲方)(?:名称)?\s*[:：]\s*([^\s,，;；:：]{2,30})/;
const WANTED_ON =
  /(?:(?:要货|交货|送货|取货|交付|完成)(?:日期|时间)?|交期)\s*[:：]\s*(\d{4})[-/年.](\d{1,2})[-/月.](\d{1,2})/;

/** What the table says that it comes to: 合计 beside a sum of money, or 合计：1160.00元. */
function sumIn(cells: readonly string[], amountColumn: number): WantedList["sum"] {
  const label = cells.find((cell) => WHOLE.test(cell) && !ABOUT_SUM.test(cell.replace(/[（(]大写[)）]/, "")))?.trim();
  if (!label) return undefined;
  const [, name = label, within] = /^(.*?)\s*[:：]?\s*([¥￥]?\s*\d[\d,]*(?:\.\d+)?\s*元)$/.exec(label) ?? [];
  const { value } = readMoney(within ?? cells[amountColumn] ?? "");
  return value === undefined ? undefined : { label: name.replace(/[（(:：].*/, ""), value };
}

/** What the table wants; nothing where it does not name goods and their number. */
export function readWantedList(table: readonly (readonly string[])[]): WantedList | undefined {
  const wanted = findWantedTable(table);
  if (!wanted) return undefined;
  const rows: WantedRow[] = [];
  const uncounted: string[] = [];
  let less = 0;
  let sum: WantedList["sum"];
  for (const cells of table.slice(wanted.at + 1)) {
    const { name, spec, unit, ...money } = readWantedRow(wanted, cells);
    const count = money.count.replace(/^[-—/]+$/, "");
    if (!name || isSummaryLabel(name) || (!count && (WHOLE.test(name) || ABOUT_SUM.test(name)))) {
      sum = sumIn(cells, wanted.columns.amount) ?? sum;
      continue;
    }
    const [price, amount] = [readMoney(money.price), readMoney(money.amount)];
    const charged = amount.value ?? price.value ?? 0;
    const pages = Number(PAGES.exec(money.pages)?.[1] ?? 0);
    const more = [...wanted.more.map((column) => cells[column]?.trim() ?? ""), pages > 0 ? "" : money.pages]
      .join(" ")
      .trim();
    if (/^0+(?:\.0*)?$/.test(count)) continue;
    if (!count && (charged < 0 || LESS.test(name))) {
      less += Math.abs(charged);
      // 9折 beside it is no sum of money.
      if (charged === 0 && [money.price, money.amount, spec, more].some((text) => /\d/.test(text)))
        uncounted.push(name);
      continue;
    }
    if (!count && !(charged > 0 && (amount.value || FEE.test(name)))) {
      // 一、布类 stands over others, and has nothing beside it.
      if ((charged > 0 || spec || more) && !tellNoRecord(name)) uncounted.push(name);
      continue;
    }
    const isOther = OTHER_PRICE.test(money.per);
    const charge = isOther ? undefined : (price.value ?? (amount.per ? amount.value : undefined));
    const isUnread = charge === undefined && /\d/.test(money.price);
    rows.push({
      ...{ name, spec, more, count, unit, ...(pages > 0 && { pages }) },
      per: price.per || amount.per || (!isOther && UNIT.test(money.per) ? money.per : ""),
      price: charge,
      unread: isUnread ? `单价${money.price}` : /[1-9一二三四五六七八九]/.test(money.discount) ? money.discount : "",
      ...(!amount.per && { amount: amount.value }),
    });
  }
  const beside = [...table.slice(0, wanted.at), ...table.slice(wanted.at + 1)].flat();
  const find = (pattern: RegExp) => beside.map((cell) => pattern.exec(cell)).find((found) => found !== null) ?? [];
  const [, customerName = ""] = find(CUSTOMER);
  const [, year = "", month = "", day = ""] = find(WANTED_ON);
  const date = [year, month.padStart(2, "0"), day.padStart(2, "0")].join("-");
  const heading = table.slice(0, wanted.at).flat().join(" ").trim();
  return { rows, uncounted, less, sum, heading, customerName, wantedOn: parseDate(date) ? date : "" };
}
