import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { auditEntry } from "../../app/renderer/core/records/samples/audit";
import { order } from "../../app/renderer/core/records/samples/order";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import type { Approval } from "../../tools/service/state";
import { signIn as signInToService } from "../../tools/service/testClient";
import { openCloudShop, openComputer, synchronise } from "../support/cloudShop";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { press } from "../support/pageSteps";

const openTab = (page: Page, name: string) => page.getByRole("tab", { name }).click();

const approval = (fields: Partial<Approval>): Approval => ({
  id: "apr_1",
  draftId: "odraft-1",
  traceId: "hrun-1",
  draftType: "order",
  requesterId: "clerk",
  requesterName: "小林",
  status: "pending",
  level: "review",
  expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
  ...fields,
});

test("a draft is turned down on one computer, and the other one shows by whom and why", async () => {
  const { service, page, shopId } = await openCloudShop();
  service.playHarness({ approvals: "on" });
  service.addApproval({ shopId, ...approval({}) });
  const other = await openComputer(service);
  for (const each of [page, other.page]) {
    await openMenu(each, "审批复核");
    await each.getByText("开单 · 小林").click();
  }

  await page.getByLabel("审批意见").fill(" 低于成本 ");
  await press(page, "驳回");
  await page.getByText("没有待复核草稿").waitFor();
  expect(service.requests({ path: "/ai/harness/approvals/apr_1/reject" })).toHaveLength(1);

  // It is still open there: the service refuses a second decision.
  await press(other.page, "批准");
  await other.page.getByText("批准失败：这条审批已经处理过了").first().waitFor();
  await other.page.getByText("审批人：周老板 · 低于成本").waitFor();
  expect(await other.page.getByRole("button", { name: "批准" }).count()).toBe(0);
});

test("the list follows what is asked for, to its end, and a decision whose answer was lost counts", async () => {
  const { service, page, shopId } = await openCloudShop();
  service.playHarness({ approvals: "on" });
  await openMenu(page, "审批复核");
  await page.getByText("没有待复核草稿").waitFor();
  for (let index = 0; index <= 50; index++) {
    service.addApproval({ shopId, ...approval({ id: `apr_${index}`, requesterName: `员工${index}` }) });
  }
  await synchronise(page);
  await page.getByText("开单 · 员工49").waitFor();
  await press(page, "再显示一些（还有 1 条）");
  await page.getByText("开单 · 员工50").click();
  service.answerNext({ path: "/ai/harness/approvals/apr_50/approve", drop: "after" });
  await press(page, "批准");
  await page.getByText("已批准").first().waitFor();
  await page.getByText("共 50 条").waitFor();
});

test("a request that ran out says so", async () => {
  const { service, page, shopId } = await openCloudShop();
  service.playHarness({ approvals: "on" });
  service.addApproval({ shopId, ...approval({ expiresAt: new Date(Date.now() - 1000).toISOString() }) });
  await openMenu(page, "审批复核");
  await page.getByText("开单 · 小林").click();
  await press(page, "批准");
  await page.getByText("批准失败：已经过期，请让对方重新提交").first().waitFor();
  await page.getByRole("dialog").getByText("已过期").waitFor();
});

test("owners give reasons for their own drafts and for what they settled by hand", async () => {
  const { service, page, shopId } = await openCloudShop();
  service.playHarness({ approvals: "shadow" });
  const { identity } = await signInToService(service, DEMO_ACCOUNTS.neighbour);
  service.addApproval({ shopId, ...approval({ requesterId: identity.userId, requesterName: "周老板" }) });
  service.addApproval({ shopId, ...approval({ id: "apr_2", level: "manual", requesterName: "小王" }) });
  await openMenu(page, "审批复核");
  await page.getByText("开单 · 周老板").click();
  await page.getByRole("button", { name: "撤回" }).waitFor();
  expect(await page.getByRole("button", { name: "批准" }).isDisabled()).toBe(true);
  await page.getByLabel("店主自审原因（必填）").fill("今天只有我在店里");
  await press(page, "批准");
  await page.getByText("已批准").waitFor();

  await openTab(page, "人工处理");
  await page.getByText("开单 · 小王").click();
  expect(await page.getByRole("button", { name: /批准|驳回/ }).count()).toBe(0);
  expect(await page.getByRole("button", { name: "处理完成" }).isDisabled()).toBe(true);
  await page.getByLabel("处理说明（必填）").fill("已当面确认");
  await press(page, "处理完成");
  await page.getByText("没有人工处理事项").waitFor();
});

test("whoever asked reads the owner's answer on another computer, too, where the conversation is gone on with", async () => {
  const { service, page } = await openCloudShop();
  const draft = {
    id: "d",
    type: "order",
    title: "晨光：名片",
    payload: { customerName: "晨光", total: 50 },
    missing: [],
  };
  const events = [
    { type: "draft", draft: { ...draft, approval: { level: "dual-control" } } },
    { type: "done", result: { answer: "草稿拟好了。" } },
  ];
  service.playHarness({ approvals: "on", events });
  const openAssistant = (each: Page) => each.getByRole("button", { name: "打开Wrenna助手" }).click();
  await openAssistant(page);
  const input = page.getByLabel(/给Wrenna发消息/);
  await input.fill("给晨光开单：名片2盒");
  await page.getByRole("button", { name: "发送" }).waitFor();
  await input.press("Enter");
  await page.getByText("审批：待店主复核").first().waitFor();

  const other = await openComputer(service);
  await openAssistant(other.page);
  await other.page.getByText("提交审批的草稿：晨光：名片").waitFor();
  await other.page.keyboard.press("Escape");
  await openMenu(other.page, "审批复核");
  await other.page.getByText("开单 · 晨光 · 周老板").click();
  await other.page.getByLabel("审批意见").fill("不要覆膜");
  await press(other.page, "驳回");
  await synchronise(page);
  await page.getByText("审批：已驳回，店主说：不要覆膜").first().waitFor();
  await openAssistant(other.page);
  await other.page.getByText("给晨光开单：名片2盒").first().click();
  await other.page.getByText("审批：已驳回，店主说：不要覆膜").first().waitFor();
});

test("an approved draft that was booked with another sum says so, and one whose sum was changed afterwards", async () => {
  const change = { label: "金额", from: "50.00", to: "5.00" };
  const summary = "登记支出「房租」5.00 元；与店主批准的草稿不同：金额；金额 50.00 → 5.00";
  const told = [
    auditEntry({ summary, changes: [change], approvalId: "apr_1", entity: "expense", entityId: "exp_1" }),
    auditEntry({ id: "new", action: "create", approvalId: "apr_2" }),
    auditEntry({ id: "paid", at: "2025-03-01 11:00:00", changes: [{ label: "未结", from: "60.00", to: "0.00" }] }),
    auditEntry({ id: "cut", at: "2025-03-01 12:00:00", changes: [{ label: "应收", from: "60.00", to: "10.00" }] }),
  ];
  const { service, page, shopId } = await openCloudShop({ audit_logs: told });
  service.playHarness({ approvals: "on" });
  // The service has not heard of the save.
  service.addApproval({ shopId, ...approval({ draftType: "expense", status: "approved" }) });
  service.addApproval({ shopId, ...approval({ id: "apr_2", status: "applied", requesterName: "小王" }) });
  await openMenu(page, "审批复核");
  await openTab(page, "已结束");
  await page.getByText("已落库 · 批准后改过").first().waitFor();
  await page.getByText("支出 · 小林").click();
  await page.getByRole("dialog").getByText("50.00 → 5.00").waitFor();
  await page.keyboard.press("Escape");
  await page.getByText("开单 · 小王").click();
  await page.getByRole("dialog").getByText("60.00 → 10.00").waitFor();
  expect(await page.getByRole("dialog").getByText("60.00 → 0.00").count()).toBe(0);
});

test("a change of an order names the order and its customer, before the decision and in the log of it", async () => {
  const changed = order({ id: "ord_1", code: "GD7", customerName: "新新茶店" });
  const told = auditEntry({
    ...{ entity: "system", entityId: "apr_1", summary: "提交审批", undo: { page: "new", id: "ord_1", hint: "" } },
    changes: [{ label: "备注", from: "", to: "加急" }],
  });
  const { service, page, shopId } = await openCloudShop({ orders: [changed], audit_logs: [told] });
  service.playHarness({ approvals: "on" });
  service.addApproval({ shopId, ...approval({}) });
  await openMenu(page, "审批复核");
  await page.getByText("改单 · GD7 · 新新茶店 · 小林").click();
  await page.getByRole("dialog").getByText("改单 · GD7 · 新新茶店").waitFor();
  await press(page, "批准");
  // The page shows the log as it was when it was opened.
  await expect.poll(() => service.records({ shopId, entity: "audit_logs" })).toHaveLength(2);
  await synchronise(page);
  await openMenu(page, "操作日志");
  await page.getByText("审批批准：改单草稿 · GD7 · 小林").first().waitFor();
});

test("an answer that comes after another tab was chosen does not stand under it", async () => {
  const { service, page, shopId } = await openCloudShop();
  service.playHarness({ approvals: "on" });
  service.addApproval({ shopId, ...approval({}) });
  await openMenu(page, "审批复核");
  await page.getByText("开单 · 小林").waitFor();

  const late = { items: [approval({ requesterName: "迟到" })], total: 1 };
  service.answerNext({ path: "/ai/harness/approvals", status: 200, delayMs: 1000, body: late });
  await openTab(page, "人工处理");
  await page.getByText("加载中…").waitFor();
  expect(await page.getByText("开单 · 小林").count()).toBe(0);
  await openTab(page, "已结束");
  await page.getByText("还没有已结束的审批").waitFor();
  await page.waitForTimeout(1200);
  expect(await page.getByText("迟到").count()).toBe(0);
});

test("without a service the page says that approvals are off", async () => {
  const { page, owner } = await openLedger({});
  await signIn(page, owner);
  await openMenu(page, "审批复核");
  await page.getByText("审批未开启。").waitFor();
});
