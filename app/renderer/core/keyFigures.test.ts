import { expect, test } from "vitest";
import { shownSums } from "./figureRights";
import {
  buildDashboardKpis,
  buildOrderListKpis,
  buildProductKpis,
  buildQuoteKpis,
  buildReceivableKpis,
  buildSettingsKpis,
  type KeyFigure,
} from "./keyFigures";

const read = (figures: KeyFigure[]) => figures.map(({ label, value, unit = "" }) => `${label} ${value}${unit}`);

const sales = { revenue: 12_345.6, received: 800, unpaid: 35.5, count: 3 };

test("takings are told only to those who may see them", () => {
  const [nothing, turnover] = [shownSums(() => false), shownSums((cap) => cap === "viewRevenue")];
  expect(read(buildDashboardKpis(sales, nothing))).toEqual(["今日开单 3单"]);
  expect(read(buildDashboardKpis(sales, turnover))).toEqual([
    "今日营业额 12,345.60元",
    "今日已收款 800.00元",
    "今日开单 3单",
  ]);
  expect(read(buildOrderListKpis({ ...sales, profit: 90 }, nothing))).toEqual(["单据数 3张"]);
  expect(read(buildOrderListKpis({ ...sales, profit: 90 }, turnover))).toEqual([
    "营业额（应收） 12,345.60元",
    "已结金额 800.00元",
    "单据数 3张",
  ]);
});

test("margins need the right to see costs, and quotes without a follow-up leave it out", () => {
  const quotes = { count: 4, accepted: 1, pending: 0, amount: 900, canCost: true, margin: 33.333 };
  expect(read(buildQuoteKpis(quotes))).toEqual([
    "报价单 4单",
    "客户已确认 1单",
    "报价总额 900.00元",
    "平均毛利率 33.3%",
  ]);
  const products = { count: 9, active: 8, categoryCount: 2, canCost: false, avgMargin: 40 };
  expect(read(buildProductKpis(products))).toEqual(["货品总数 9项", "启用中 8项", "货品分类 2类"]);
});

test("of the age buckets the first three are told", () => {
  const aging = ["0–30 天", "31–60 天", "61–90 天", "90 天以上"].map((label, index) => ({ label, amount: index }));
  expect(read(buildReceivableKpis({ total: 6, overdue: 5, overLimit: 1, aging })).slice(3)).toEqual([
    "账龄 0–30 天 0.00元",
    "账龄 31–60 天 1.00元",
    "账龄 61–90 天 2.00元",
  ]);
});

test("settings tell of backups only where there are any", () => {
  expect(read(buildSettingsKpis({ usage: "", version: "1.2.3" }))).toEqual(["本机缓存占用 —", "当前版本 1.2.3"]);
});
