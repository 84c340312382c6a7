import type { Money } from "../../core/records/common";
import { type CustomerLevel, WALK_IN } from "../../core/vocabulary";
import {
  isBlankNumber,
  parseCustomerLevel,
  parseFlag,
  readCreditTerm,
  readDiscountRate,
  readSheetNumber,
  splitContact,
} from "../importCells";
import { tellNoRecord } from "./listRows";
import { createSeenTexts, type LineCells, readSheetImport, type SheetImport } from "./sheetImport";
import { EXAMPLE_MARK } from "./templates";

/** One customer of a list, as the file has it. */
export interface CustomerRow {
  line: number;
  /** Absent when the sheet has no such column, like the program's own export. */
  code?: string;
  name: string;
  level: CustomerLevel;
  discountRate: number;
  creditLimit: Money;
  /** Absent where the cell has no figure. */
  creditDays?: number;
  /** Both absent where the sheet says nothing of them. */
  contact?: string;
  phone?: string;
  address: string;
  invoiceTitle: string;
  taxNo: string;
  active: boolean;
  remark: string;
}

const HEADERS = {
  name: [
    "客户名称",
    "客户单位",
    "单位名称",
    "客户全称",
    "客户姓名",
    "客户",
    "名称",
    "姓名",
    "会员名称",
    "会员姓名",
    "会员名",
  ],
  code: ["客户编号", "编号", "客户代码"],
  level: ["客户等级", "等级", "客户类型"],
  discountRate: ["协议折扣率", "折扣率", "折扣", "协议折扣", "优惠"],
  creditLimit: ["信用额度", "额度"],
  creditDays: ["账期（天）", "账期", "账期天数", "账期(天)"],
  contact: ["联系人", "联络人", "联系人及电话"],
  phone: ["联系电话", "电话", "手机号", "手机", "手机号码", "电话号码"],
  address: ["地址", "客户地址"],
  invoiceTitle: ["开票抬头", "抬头"],
  taxNo: ["纳税人识别号", "税号"],
  active: ["启用", "状态"],
  remark: ["备注", "说明"],
} as const;

/** Reads a list of customers: the filled template, or the program's own export. */
export async function parseCustomerImport(file: File): Promise<SheetImport<CustomerRow>> {
  const [isNameRepeated, isCodeRepeated] = [createSeenTexts(), createSeenTexts()];
  const findRepeat = ({ name, code = "" }: CustomerRow) =>
    (isNameRepeated(name) && `客户名称「${name}」在文件内重复`) ||
    (isCodeRepeated(code) && `客户编号「${code}」在文件内重复`);
  const readLine = ({ line, has, text, number }: LineCells): CustomerRow | string => {
    const [name, code] = [text(HEADERS.name), text(HEADERS.code)];
    if (!name) return "没有「客户名称」";
    const reason = tellNoRecord(name);
    if (reason) return reason;
    if (name === WALK_IN) return "散客不用建档";
    if (name.startsWith(EXAMPLE_MARK)) return `「${name}」是模板自带的示例`;
    const creditDays = number(HEADERS.creditDays, (value, shown) => readSheetNumber(value) ?? readCreditTerm(shown));
    const { contact, phone } = splitContact(text(HEADERS.contact), text(HEADERS.phone));
    return {
      line,
      ...(has(HEADERS.code) && { code }),
      name,
      level: parseCustomerLevel(text(HEADERS.level)),
      discountRate: number(HEADERS.discountRate, (value) => readDiscountRate(value)),
      creditLimit: number(HEADERS.creditLimit),
      ...(!isBlankNumber(text(HEADERS.creditDays)) && { creditDays }),
      ...((contact || has(HEADERS.contact)) && { contact }),
      ...((phone || has(HEADERS.phone)) && { phone }),
      address: text(HEADERS.address),
      invoiceTitle: text(HEADERS.invoiceTitle),
      taxNo: text(HEADERS.taxNo),
      active: parseFlag(text(HEADERS.active), true),
      remark: text(HEADERS.remark),
    };
  };
  const columns = "客户名称、客户等级、协议折扣率、联系电话";
  const read = await readSheetImport(file, columns, HEADERS, readLine, findRepeat);
  return { ...read, absent: read.absent?.filter((field) => field !== "contact" && field !== "phone") };
}
