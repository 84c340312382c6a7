import { formatFixed, formatMoney } from "./basics/numbers";
import type { ShownSums } from "./figureRights";
import type { Money } from "./records/common";

/** A figure that the user sees on the page, in the page's own words. */
export interface KeyFigure {
  label: string;
  value: string | number;
  unit?: string;
}

export const KPI_MAX = 6;

/** The first figures of the list, without those that the user may not see. */
export const capKpis = (figures: readonly (KeyFigure | false)[]): KeyFigure[] =>
  figures.filter((figure) => figure !== false).slice(0, KPI_MAX);

const yuan = (label: string, amount: Money): KeyFigure => ({ label, value: formatMoney(amount), unit: "元" });
const count = (label: string, value: number, unit: string): KeyFigure => ({ label, value, unit });
const percent = (label: string, rate: number): KeyFigure => ({ label, value: formatFixed(rate, 1), unit: "%" });

interface SalesFigures {
  revenue: Money;
  received: Money;
  unpaid: Money;
  count: number;
}

export const buildDashboardKpis = (today: SalesFigures, shown: ShownSums) =>
  capKpis([
    shown.revenue && yuan("今日营业额", today.revenue),
    shown.received && yuan("今日已收款", today.received),
    shown.unpaid && yuan("今日未结款", today.unpaid),
    count("今日开单", today.count, "单"),
  ]);

export const buildOrderListKpis = (list: SalesFigures & { profit: Money }, shown: ShownSums) =>
  capKpis([
    shown.revenue && yuan("营业额（应收）", list.revenue),
    shown.received && yuan("已结金额", list.received),
    shown.unpaid && yuan("未结金额", list.unpaid),
    shown.profit && yuan("毛利估算", list.profit),
    count("单据数", list.count, "张"),
  ]);

export const buildQuoteKpis = (quotes: {
  count: number;
  accepted: number;
  pending: number;
  amount: Money;
  canCost: boolean;
  margin: number;
}) =>
  capKpis([
    count("报价单", quotes.count, "单"),
    count("客户已确认", quotes.accepted, "单"),
    quotes.pending > 0 && count("待跟进", quotes.pending, "单"),
    yuan("报价总额", quotes.amount),
    quotes.canCost && percent("平均毛利率", quotes.margin),
  ]);

export const buildCustomerKpis = (customers: {
  count: number;
  /** Absent for whom it is hidden. */
  unpaidTotal?: Money;
  canCredit: boolean;
  creditLimitTotal: Money;
}) =>
  capKpis([
    count("客户档案", customers.count, "家"),
    customers.unpaidTotal !== undefined && yuan("客户欠款合计", customers.unpaidTotal),
    customers.canCredit && yuan("授信总额度", customers.creditLimitTotal),
  ]);

export const buildNewOrderKpis = (order: {
  grossAmount: Money;
  totalAmount: Money;
  receivedAmount: Money;
  wipeAmount: Money;
  unpaidAmount: Money;
}) =>
  capKpis([
    yuan("明细合计", order.grossAmount),
    yuan("应收金额", order.totalAmount),
    yuan("已结金额", order.receivedAmount),
    yuan("抹零金额", order.wipeAmount),
    yuan("未结金额", order.unpaidAmount),
  ]);

export const buildReceivableKpis = (open: {
  total: Money;
  overdue: Money;
  /** Absent for whom it is hidden. */
  overLimit?: number;
  aging: readonly { label: string; amount: Money }[];
}) =>
  capKpis([
    yuan("未结合计", open.total),
    yuan("逾期未结", open.overdue),
    open.overLimit !== undefined && count("超额客户", open.overLimit, "家"),
    ...open.aging.map((bucket) => yuan(`账龄 ${bucket.label}`, bucket.amount)),
  ]);

export const buildProductKpis = (products: {
  count: number;
  active: number;
  categoryCount: number;
  canCost: boolean;
  avgMargin: number;
}) =>
  capKpis([
    count("货品总数", products.count, "项"),
    count("启用中", products.active, "项"),
    count("货品分类", products.categoryCount, "类"),
    products.canCost && percent("平均毛利率", products.avgMargin),
  ]);

export const buildSettingsKpis = (device: { usage: string; version: string; backupAt?: string; backupAge?: string }) =>
  capKpis([
    { label: "本机缓存占用", value: device.usage || "—" },
    { label: "当前版本", value: device.version },
    device.backupAt !== undefined && { label: "最近备份", value: device.backupAt },
    device.backupAge !== undefined && { label: "备份年龄", value: device.backupAge },
  ]);
