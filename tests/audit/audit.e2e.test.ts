import { expect, test } from "vitest";
import { nowDateTime, todayDate } from "../../app/renderer/core/basics/dates";
import { auditEntry } from "../../app/renderer/core/records/samples/audit";
import { order } from "../../app/renderer/core/records/samples/order";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openCloudShop } from "../support/cloudShop";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { press, rowOf } from "../support/pageSteps";

test("one change among thousands is found by its words and leads to the order of years ago", async () => {
  const old = order({ id: "old", code: "D20230105-007", customerName: "晨光中学", businessDate: "2023-01-05" });
  const entries = Array.from({ length: 3000 }, (_, index) =>
    auditEntry({ id: `log_${index}`, summary: `应收 ${index}` }),
  );
  entries[1234] = auditEntry({
    ...{ id: "wanted", entityId: "old", entityLabel: "D20230105-007 · 晨光中学", summary: "备注 （空） → 周五前送到" },
    undo: { page: "orders", id: "old", hint: "到对应页面手动改回" },
  });
  const goneQuote = { entity: "quote", entityId: "gone", summary: "已经没有的报价" } as const;
  entries.push(
    auditEntry({ ...goneQuote, id: "gone", at: nowDateTime(), undo: { page: "quotes", id: "gone", hint: "" } }),
  );
  const { page, owner } = await openLedger({
    orders: [old, order({ businessDate: todayDate() })],
    auditLogs: entries,
  });
  await signIn(page, owner);
  await openMenu(page, "操作日志");
  await press(page, "全部");
  await page.getByText("共 3001 条，表格只显示最近 500 条").waitFor();
  await page.getByRole("textbox", { name: "搜索操作人" }).fill("周五前");
  await expect.poll(() => page.locator(".records > tbody > tr").count()).toBe(1);
  await rowOf(page, "周五前送到").click();
  await press(page, "去处理");
  await page.getByRole("heading", { name: "账目单据" }).waitFor();
  await rowOf(page, "D20230105").getByText("2023-01-05").waitFor();

  await openMenu(page, "操作日志");
  await page.getByRole("textbox", { name: "搜索操作人" }).fill("已经没有的报价");
  await rowOf(page, "已经没有的报价").click();
  await press(page, "去处理");
  await page.getByText("这条记录已经删除，账本里找不到了").waitFor();
  await page.getByRole("heading", { name: "操作日志" }).waitFor();
});

test("a task of the assistant is followed from the question to its undoing, which the owner reviews", async () => {
  const task = { at: nowDateTime(), traceId: "hrun-1234" };
  const question = { entity: "system", entityLabel: "高级助手", summary: "问：给晨光中学开单" } as const;
  const undo = { page: "orders", id: "ord_1", hint: "用冲正" };
  const changes = [{ label: "prepayAmount", from: "0", to: "5" }];
  const log = [
    auditEntry({ ...task, ...question, id: "asked" }),
    auditEntry({ ...task, id: "saved", summary: "新建单据", changes, draftId: "odraft-9", undo, undoId: "undo-1" }),
    auditEntry({ at: task.at, id: "other", summary: "别的改动" }),
  ];
  const opened = order({ id: "ord_1", code: "D1", businessDate: todayDate() });
  const { service, page } = await openCloudShop({ audit_logs: log, orders: [opened] });
  await openMenu(page, "操作日志");
  await press(page, "按任务");
  await page.getByText("缺这一跳").waitFor();
  await page.getByText("前后值 / 撤销入口").click();
  service.answerNext({ path: "/ai/harness/undo-logs/undo-1/review", status: 500 });
  await press(page, "标记已复核");
  await page.getByText("标记失败，请稍后重试").waitFor();
  await press(page, "标记已复核");
  await page.getByText("撤销已复核").waitFor();

  await press(page, "看明细");
  expect(await page.getByLabel("编号筛选").inputValue()).toBe("hrun-1234");
  await expect.poll(() => page.locator(".records > tbody > tr").count()).toBe(2);
  await rowOf(page, "新建单据").click();
  await press(page, "去撤销");
  await page.getByRole("heading", { name: "账目单据" }).waitFor();
  await expect
    .poll(() => service.requests({ path: "/ai/harness/feedback" }).map(({ body }) => body))
    .toEqual([{ traceId: "hrun-1234", action: "undo" }]);
  await rowOf(page, "D1").getByRole("button", { name: "更多" }).click();
  await press(page, "删除");
  await page.getByLabel("删除理由").fill("重复录入");
  await press(page, "确认删除");
  await expect
    .poll(() => service.requests({ path: "/ai/harness/undo" }).map(({ body }) => body))
    .toMatchObject([{ action: "revert", before: changes }]);
});

test("staff who may only read the log review nothing, go nowhere they may not, and export what they see", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: ["viewAudit"] },
  });
  const at = nowDateTime();
  const { page } = await openLedger({
    users: [user],
    auditLogs: [
      auditEntry({ at, id: "a", summary: "核销", undo: { page: "receivables", hint: "找店长" } }),
      auditEntry({ at, id: "c", entity: "expense", summary: "房租 3000.00 元" }),
      auditEntry({ at, id: "b", summary: "改单", undo: { page: "orders", hint: "用冲正" }, undoId: "undo-1" }),
    ],
  });
  await signIn(page, staff);
  const menu = page.getByRole("navigation");
  await menu.getByRole("button", { name: "操作日志" }).waitFor();
  expect(await menu.getByRole("button", { name: /审批复核|进货录入/ }).count()).toBe(0);

  await openMenu(page, "操作日志");
  await rowOf(page, "核销").click();
  await page.getByText("找店长").waitFor();
  expect(await page.getByRole("button", { name: "去处理" }).count()).toBe(0);
  expect(await rowOf(page, "房租").count()).toBe(0);
  await rowOf(page, "改单").click();
  await page.getByText("撤销待复核").waitFor();
  await page.getByRole("button", { name: "去处理" }).waitFor();
  expect(await page.getByRole("button", { name: "标记已复核" }).count()).toBe(0);

  await page.getByLabel("筛选动作").selectOption("删除");
  await press(page, "导出日志");
  await page.getByText("当前筛选条件下没有可导出的日志").waitFor();
  await page.getByLabel("筛选动作").selectOption("全部动作");
  const download = page.waitForEvent("download");
  await press(page, "导出日志");
  expect((await download).suggestedFilename()).toContain("操作日志");
  await page.getByText("已导出 2 条操作日志").waitFor();
});
