import { type CellObject, utils, type WorkSheet, write } from "@e965/xlsx";

// Files as other programs write them: titles, heads of two rows, sums between the lines, and amounts and dates in every
// form. What they come to stands beside them.

type Cell = string | number | CellObject | null;

/** A number that is shown in another form than it is stored in. */
const shown = (v: number, z: string): CellObject => ({ t: "n", v, z });
const yuan = (value: number) => shown(value, '#,##0"元"');
const booked = (value: number) => shown(value, "#,##0.00;(#,##0.00)");
const day = (serial: number) => shown(serial, "m/d/yy");

const bytesOf = (sheet: WorkSheet, bookType: "xlsx" | "biff8") =>
  Buffer.from(write(utils.book_new(sheet, "销售明细"), { type: "buffer", bookType }));

function sheetOf(rows: Cell[][], merges: string[] = []): WorkSheet {
  const sheet = utils.aoa_to_sheet(rows);
  sheet["!merges"] = merges.map((range) => utils.decode_range(range));
  return sheet;
}

/** 5 orders, one with its number and customer in cells as tall as its two lines. The number 001 begins again every day. */
export const ORDERS = {
  name: "销售明细表.xlsx",
  buffer: bytesOf(
    sheetOf(
      [
        ["晨光图文快印 销售明细表"],
        ["日期范围：2025-03-01 至 2025-03-31", null, null, null, null, null, null, "制表：小周"],
        [],
        ["单号", "日期", "客户单位", "品名", "数量", "单价", "小计", "收款情况", null, null, "状态"],
        [null, null, null, null, null, null, null, "应收", "优惠", "已收", null],
        ["001", day(45717), "蓝天设计院", "蓝图 A1", 10, 2.5, yuan(25), booked(230), booked(20), booked(230), "已结清"],
        [null, null, null, "画册", 3, 75, yuan(225)],
        [null, null, "小计：", null, 13, null, yuan(250)],
        ["001", "2025/3/2", "晨光中学", "试卷", 1000, 0.085, yuan(85), "¥85.00", "-", 0, "未结清"],
        ["002", "2025.3.2", "散客", "名片", 2, 15, yuan(30.5), 30.5, "", 30, "已结清"],
        ["003", "2025年3月3日", "晨光中学", "展架", 1, "1,280.00", 1280, "1,280.00", "", "300", "已收定金"],
        ["", shown(45720, "General"), "散客", "退回展架", -1, 80, booked(-80), "", "", "", ""],
        ["本页合计", null, null, null, 1016, null, yuan(1565.5), booked(1625.5), booked(20), booked(560), null],
      ],
      ["A1:K1", "H4:J4", "A4:A5", "B4:B5", "A6:A7", "B6:B7", "C6:C7"],
    ),
    "xlsx",
  ),
  orders: 5,
  sums: { owed: 1545.5, received: 560, wiped: 0.5, unpaid: 1065 },
};

/** An old program's customers, saved as a text in the Chinese encoding of Windows. */
export const CUSTOMERS = {
  name: "往来单位.csv",
  buffer: toGbk(
    [
      "往来单位档案,,,,,",
      "单位编号,单位名称,客户类别,折扣,电话,信用额度,状态",
      '0001,蓝天设计院,VIP,9折,13800000001,"5,000.00",正常',
      "0001,晨光中学,普通,95,13800000002,,正常",
      "0003,蓝天设计院,普通,,,,停用",
      ",东方广告,同行,面议,,,停用",
      "合计,3,,,,,",
    ].join("\r\n"),
  ),
};

/** What lay on the accounts. */
export const BALANCES = {
  name: "账户余额.xls",
  buffer: bytesOf(
    sheetOf([
      ["资金账户余额表"],
      ["序号", "账户名称", "类型", "余额"],
      [1, "现金抽屉", "现金", yuan(860.5)],
      [2, "微信", "电子", "12,000.00"],
      [3, "支付宝", "电子", ""],
      [4, "合计", "", yuan(12_860.5)],
    ]),
    "biff8",
  ),
};

/** Programs can read the encoding, but not write it. */
function toGbk(text: string): Buffer {
  const bytes = new Map<string, number[]>();
  const decoder = new TextDecoder("gbk");
  for (let high = 0x81; high <= 0xfe; high++) {
    for (let low = 0x40; low <= 0xfe; low++) bytes.set(decoder.decode(Uint8Array.of(high, low)), [high, low]);
  }
  return Buffer.from([...text].flatMap((char) => bytes.get(char) ?? [char.charCodeAt(0)]));
}
