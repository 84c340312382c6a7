import type { PerformanceType } from "../core/records/order";
import type { CustomerLevel } from "../core/vocabulary";

// How cells of a filled import sheet are understood, and the header rows of the templates.

export const PRODUCT_IMPORT_HEADERS = [
  "货品编号",
  "货品名称",
  "分类",
  "规格",
  "计量单位",
  "成本单价",
  "显示价格",
  "绩效方式",
  "绩效值",
  "库存",
  "备注",
] as const;

export const CUSTOMER_IMPORT_HEADERS = [
  "客户编号",
  "客户名称",
  "客户等级",
  "协议折扣率",
  "信用额度",
  "账期（天）",
  "联系人",
  "联系电话",
  "地址",
  "开票抬头",
  "纳税人识别号",
  "启用",
  "备注",
] as const;

/** The cell under the first of the headers that has one filled; else the empty text. */
export function pickCellByAlias(row: Readonly<Record<string, unknown>>, ...headers: string[]): unknown {
  const found = headers.find((header) => Object.hasOwn(row, header) && String(row[header] ?? "").trim() !== "");
  return found === undefined ? "" : row[found];
}

/** A number typed with yuan signs and separators; 0 for anything that is none. */
export function parseSheetNumber(value: unknown): number {
  const number = typeof value === "number" ? value : Number(String(value ?? "").replace(/[¥￥,\s]/g, ""));
  return Number.isFinite(number) ? number : 0;
}

export function parsePerfType(text: string): PerformanceType {
  if (text.trim() === "" || /不计|无|none|否/i.test(text)) return "none";
  return /比例|提成|rate|%/i.test(text) ? "rate" : "fixed";
}

export function parseCustomerLevel(text: string): CustomerLevel {
  if (/vip|贵宾/i.test(text)) return "vip";
  return /同行|trade/i.test(text) ? "trade" : "normal";
}

/** False only for a cell that says so and nothing else. */
export function parseActiveFlag(text: string, fallback = true): boolean {
  const answer = text.trim();
  return answer === "" ? fallback : !/^(否|no|false|0|禁用|停用)$/i.test(answer);
}
