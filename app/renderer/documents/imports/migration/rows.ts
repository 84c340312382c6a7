import { todayDate } from "../../../core/basics/dates";
import type { DateText } from "../../../core/records/common";
import { isBlankNumber, isDayCell, isSpoiltNumber, readSheetNumber, withoutUnit } from "../../importCells";
import type { CellValue } from "../../readWorkbook";
import { tellNoRecord } from "../listRows";
import { readDayNumber, readImportDate, readImportMonth, readYearlessDate } from "./cells";
import { type ColumnMapping, normalizeHeader } from "./columns";
import type { ImportTable } from "./importTable";
import { type ExampleRow, type ImportKindSpec, REPAID, THIS_DAY } from "./kinds";
import { findLastDays } from "./sheetDays";
import { findWholeAmounts } from "./sheetSums";

/** One row of the sheet, read by the keys of the fields. A field without a column is blank. */
export interface ImportRow {
  /** As messages name it. */
  place: string;
  /** The sheet that it stands in, where several were read; else empty. */
  tab: string;
  text(key: string): string;
  /** 0 for a blank cell, and for one that is no number: the user is told. */
  number(key: string): number;
  /** The same for what is never below 0. */
  amount(key: string): number;
  /** Nothing also for a blank cell. */
  numberOrNone(key: string): number | undefined;
  /** The cell as it is stored; a number without the unit that was typed behind it. */
  value(key: string): CellValue;
  date(key: string, fallback: DateText): DateText;
  /** Nothing for a blank cell, and for one that names no day. */
  dateOrNone(key: string): DateText | undefined;
  /** Whether a sum beside the row above is also that of this one. */
  sharesSum: boolean;
  /** What the sheet says the row is: 销售, 退货 or 收款. Empty where neither a column nor the head of the only sum tells it. */
  type: string;
  /** Whether the row says that its goods came back: its sums are then below 0. */
  isReturn: boolean;
  /** Whether it only lowers what the order above it comes to. */
  isReduction: boolean;
  /** Why the row holds nothing to import, whatever stands in it; else empty. */
  findEmptiness(): string;
}

/** What one order has once. */
const SUMS = ["amount", "totalAmount", "received", "deposit", "unpaid"];

/** Some programs tell sales and returns apart by a word alone, and write the sums of both without a sign. */
const ORDER_TYPE = /^(?:单据|业务|交易|订单|销售|单)?类[型别]$/;
const RETURN = /^(?:销售|客户)?退(?:货|款)?单?$/;
/** 画册退货, 退款 and 退定金 say so as well, but 退货单, 退款申请书 and 七天无理由退货 are printed. */
const RETURNED_GOODS =
  /^退(?:[货款回]|[定订]金|押金)(?![单条卡章标须登通]|\p{Script=Han}*(?:申请|流程|政策|说明|制度|规定|凭证|承诺|协议|入库|重[做印]|表))|(?<!理由|[可能不])退[货回]$/u;
/** 退名片 does beside 退现金 and 从欠款扣: 退休证 is sold. */
const GIVEN_GOODS = /^退(?![货款回休伍役学税房宿票])/;
const GIVEN_BACK = /退(?![休伍役学税房宿票])|[冲抵扣减].*[欠账帐]|[欠账帐].*[冲抵扣减]/;
const SIGNED: ReadonlySet<string> = new Set(["qty", ...SUMS]);
/** A line that lowers the order above it: 优惠, 抹零2 and 老客户优惠, but not 优惠券, which is printed. */
export const REDUCTION =
  /^(?:整单|[老新]?客户|会员|现金)*(?:优惠|抹零|折扣|折让|让利|让价|减免|去零|[免抹去]零头)(?:金额|了|[\s:：¥-]*\d+(?:\.\d+)?元?)?$/;
/** Its sum is often written without a sign. What was paid beside it is for the order. */
const OF_GOODS: ReadonlySet<string> = new Set(["price", "amount", "totalAmount"]);

const LONG_NUMBERS: ReadonlySet<string> = new Set(["phone", "customerPhone", "contact", "taxNo"]);

/** "张 三" is set as wide as the longer names above it, and is the 张三 whom the shop knows. */
const SPREAD_NAME = /^\p{Script=Han}(?:\s+\p{Script=Han}){1,2}$/u;

/** Gives the rows one after another: all at once, those of a long sheet would hold up the window. */
export function* readRows(
  table: ImportTable,
  mapping: ColumnMapping,
  { kind, fields, examples }: ImportKindSpec,
  warn: (row: ImportRow, text: string) => void,
  spell: (name: string) => string,
): Generator<ImportRow> {
  const { headers, rows, values = rows, places = [], tabs = [], reachedFromAbove = [] } = table;
  const wholeAmounts = findWholeAmounts(table, mapping);
  const sums = SUMS.map((key) => mapping[key]);
  const [sum, ...others] = [...SUMS, "price"].flatMap((key) => mapping[key] ?? []);
  const isPaidBack = others.length === 0 && REPAID.test(normalizeHeader(headers[sum ?? -1] ?? ""));
  const typeColumn = kind === "orders" ? headers.findIndex((text) => ORDER_TYPE.test(normalizeHeader(text))) : -1;
  const dayColumn = mapping.businessDate ?? mapping.date ?? -1;
  const lastDays = findLastDays(
    rows.map((cells) => String(cells[dayColumn] ?? "")),
    todayDate(),
    kind === "orders" && !table.isCustomerTab,
  );
  const toldYears = new Set<string>();
  const nameKey = fields.find(({ required }) => required)?.key ?? "";
  for (const [index, texts] of rows.entries()) {
    const columnOf = (key: string): number => {
      if (!wholeAmounts.has(index) || (key !== "amount" && key !== "totalAmount")) return mapping[key] ?? -1;
      return key === "amount" ? -1 : (mapping.totalAmount ?? mapping.amount ?? -1);
    };
    const cellOf = (cells: readonly CellValue[] | undefined, key: string) => cells?.[columnOf(key)] ?? "";
    const text = (key: string) => {
      const shown = String(cellOf(texts, key)).trim();
      if (LONG_NUMBERS.has(key) && isSpoiltNumber(shown)) {
        warn(row, `「${headers[columnOf(key)]?.trim()}」的号码已被表格软件缩写成 ${shown}，没有导入：请补上完整的`);
        return "";
      }
      const name = SPREAD_NAME.test(shown) ? shown.replace(/\s/g, "") : shown;
      return key === nameKey ? spell(name) : name;
    };
    const type = String(texts[typeColumn] ?? "").trim() || (isPaidBack ? "还款" : "");
    const goods = text("itemName") || text("projectName") || text("taskName");
    const saysReturned =
      RETURNED_GOODS.test(goods) ||
      (GIVEN_GOODS.test(goods) && ["remark", "status"].some((key) => GIVEN_BACK.test(text(key))));
    const isReturn = kind === "orders" && (type ? RETURN.test(type) : saysReturned);
    const isReduction = kind === "orders" && !isReturn && REDUCTION.test(goods);
    const value = (key: string) => {
      const cell = withoutUnit(cellOf(values[index], key));
      const isOff = isReturn ? SIGNED.has(key) : isReduction && OF_GOODS.has(key);
      const number = isOff ? readSheetNumber(cell) : undefined;
      return number ? -Math.abs(number) : cell;
    };
    const fullDate = (key: string) => readImportDate(text(key)) ?? readImportDate(value(key));
    const month = (key: string) =>
      typeof value(key) === "number" ? undefined : readImportMonth(text(key), todayDate());
    const tell = (key: string, rest: string) =>
      warn(row, `「${headers[columnOf(key)]?.trim() || key}」的内容「${text(key)}」${rest}`);
    const row: ImportRow = {
      place: places[index] ?? `第 ${index + 2} 行`,
      tab: tabs[index] ?? "",
      text,
      value,
      number: (key) => {
        const number = isDayCell(value(key), text(key)) ? undefined : readSheetNumber(value(key));
        if (number === undefined) tell(key, `不是数字，${otherwiseKnown(row, key) || "按 0 处理"}`);
        return number ?? 0;
      },
      amount: (key) => {
        const number = row.number(key);
        if (number < 0) tell(key, "小于 0，按 0 处理");
        return Math.max(0, number);
      },
      // "-" and the like say that there is nothing.
      numberOrNone: (key) => (isBlankNumber(String(value(key))) ? undefined : readSheetNumber(value(key))),
      date: (key, fallback) => {
        const date = row.dateOrNone(key);
        const { month: inMonth, days: [first, other] = [] } = readDayNumber(value(key)) ?? {};
        if (date && other) {
          const or = `${inMonth}月${first}日，也可能是 ${inMonth}月${other}日`;
          const how = `不对的，请在表格里写成「${inMonth}月${other}日」再导入`;
          warn(row, `「${headers[columnOf(key)]?.trim()}」写的 ${value(key)} 可能是 ${or}，按 ${date} 处理；${how}`);
        } else if (text(key) !== "" && fullDate(key) === undefined) {
          const lack = month(key) ? "只写了月份" : "没有年份";
          const year = date?.slice(0, 4);
          // All days of a book lack the same.
          if (!date) tell(key, `不是能识别的日期，按 ${fallback} 处理`);
          else if (!toldYears.has(lack + year)) tell(key, `${lack}，按 ${date} 处理（其他行也这样算）`);
          toldYears.add(lack + year);
        }
        return date ?? fallback;
      },
      dateOrNone: (key) => {
        const typed = readDayNumber(value(key));
        const monthAndDay = typed ? `${typed.month}.${typed.days[0]}` : text(key);
        return fullDate(key) ?? month(key) ?? readYearlessDate(monthAndDay, lastDays[index] ?? todayDate());
      },
      type,
      isReturn,
      isReduction,
      // A word on the payment is true of each line and stands there; what is missing says a sum.
      sharesSum:
        reachedFromAbove[index]?.some(
          (column) => sums.includes(column) || (column === mapping.status && text("status") === ""),
        ) ?? false,
      findEmptiness: () => {
        const name = text(nameKey);
        const reason = tellNoRecord(name);
        if (reason) return `${reason}，已跳过`;
        const isLeftIn = examples.some((example) => isExample(row, example, fields));
        return isLeftIn ? `「${name}」是模板自带的示例，已跳过` : "";
      },
    };
    yield row;
  }
}

/** What takes the place of a figure that nobody can read. */
function otherwiseKnown(row: ImportRow, key: string): string {
  const [qty, price, amount] = ["qty", "price", "amount"].map((each) => row.numberOrNone(each));
  if (key === "amount" && qty && price) return "按数量乘单价算";
  return key === "qty" && price && amount ? "按金额除以单价算" : "";
}

/** Other programs write the template's numbers and dates in forms of their own, and older templates had other remarks. */
const isExample = (row: ImportRow, example: ExampleRow, fields: ImportKindSpec["fields"]) =>
  fields.every(({ key }, index) => {
    const expected = example[index] ?? "";
    if (key === "remark") return true;
    if (expected === THIS_DAY) return row.dateOrNone(key) !== undefined;
    if (typeof expected === "number") return (readSheetNumber(row.value(key)) ?? 0) === expected;
    if (row.text(key) === expected) return true;
    const date = readImportDate(expected);
    return date !== undefined && date === readImportDate(row.text(key));
  });
