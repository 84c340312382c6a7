import { expect, test } from "vitest";
import { PAGE_TITLES, type PageKey } from "../core/pageTitles";
import { resolveUserCaps } from "../core/permissions";
import { markedItem, mayOpen, menuFor, type PageRoute } from "./navigation";

const staff = resolveUserCaps({ role: "staff", caps: [] });
const owner = resolveUserCaps({ role: "owner" });

test("every page has its file", () => {
  const files = Object.keys(import.meta.glob("../pages/**/*.page.tsx")).map((file) => file.replace(/^.*\//, ""));
  expect(files.sort()).toEqual(
    Object.keys(PAGE_TITLES)
      .map((page) => `${page}.page.tsx`)
      .sort(),
  );
});

test("the menu offers what the user may open", () => {
  const menu = menuFor({ can: (cap) => staff.has(cap), isOwner: false });
  expect(menu.map(({ title, items }) => [title, ...items.map(({ label }) => label)])).toEqual([
    ["日常工作", "营业概览", "记账开单", "账目单据"],
    ["客户与报价", "客户档案", "客户报价"],
    ["资金与采购", "其他收入", "开票台账"],
    ["经营分析", "系统设置"],
  ]);
  const all = menuFor({ can: (cap) => owner.has(cap), isOwner: true });
  expect(all.flatMap(({ items }) => items)).toHaveLength(20);
});

test.each([
  ["settings", true],
  ["receivables", false],
  ["statement", false],
  ["import", false],
  ["approvals", true],
] as const)("staff with the usual rights may open %s: %s", (page, allowed) => {
  expect(mayOpen(page, (cap) => staff.has(cap))).toBe(allowed);
});

test.each<[PageRoute, PageKey]>([
  [{ name: "receipt", id: "ord_1" }, "orders"],
  [{ name: "receipt", id: "ord_1", from: "dashboard" }, "dashboard"],
  [{ name: "quotePreview", id: "quo_1", from: "dashboard" }, "quotes"],
  [{ name: "statement", id: "蓝天设计院" }, "receivables"],
  [{ name: "import" }, "import"],
])("%j belongs to the menu item %s", (route, item) => {
  expect(markedItem(route)).toBe(item);
});
