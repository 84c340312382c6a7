import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import { order } from "../../app/renderer/core/records/samples/order";
import { openCloudShop } from "../support/cloudShop";
import { openLedger, openMenu, signIn } from "../support/localLedger";
import { rowOf } from "../support/pageSteps";

const dialog = (page: Page) => page.getByRole("dialog");

test("a new member of the staff signs in, sees what the owner has ticked and counts for the month", async () => {
  const { page, owner } = await openLedger({
    orders: [order({ businessDate: todayDate(), operatorId: "gone", totalAmount: 90, perfAmount: 4.5 })],
  });
  await signIn(page, owner);
  await openMenu(page, "员工账号");
  await page.getByText("4.50").waitFor();
  expect(await rowOf(page, "admin").getByRole("button").allInnerTexts()).toEqual(["编辑", "重置密码"]);

  await page.getByRole("button", { name: "新增员工" }).click();
  const account = dialog(page).getByLabel("登录账号");
  await account.pressSequentially("１38-0000a");
  expect(await account.inputValue()).toBe("1380000");
  expect(await dialog(page).getByRole("button", { name: "保存" }).isDisabled()).toBe(true);
  await account.fill("13800000009");
  await dialog(page).getByLabel("员工姓名").fill("小林");
  await dialog(page).getByLabel("初始密码").fill("lin-2025");
  for (const right of ["其他收入", "开票台账", "客户档案（查看）"])
    await dialog(page).getByText(right, { exact: true }).click();
  await dialog(page).getByRole("button", { name: "保存" }).click();
  await page.getByText("「小林」仍然看得到：其他收入、开票台账、客户档案（查看）").waitFor();
  await page.getByRole("button", { name: "取消" }).last().click();
  await dialog(page).getByText("进货录入", { exact: true }).click();
  await dialog(page).getByRole("button", { name: "保存" }).click();
  await page.getByText("员工「小林」已创建").waitFor();
  await rowOf(page, "小林").getByText("从未登录").waitFor();

  await page.getByRole("button", { name: "退出登录" }).click();
  await signIn(page, { username: "13800000009", password: "lin-2025" });
  const menu = page.getByRole("navigation").getByRole("button");
  const offered = (await menu.allInnerTexts()).map((text) => text.replace(/\s*\d+$/, ""));
  expect(offered).toContain("进货录入");
  for (const hidden of ["客户档案", "货品管理", "员工账号"]) expect(offered).not.toContain(hidden);
});

test("devices are told once they are known, and one that was let in stays so whatever an earlier question brings", async () => {
  const { page, service } = await openCloudShop();
  const device = {
    ...{ id: "dev_1", userName: "小林", deviceLabel: "前台电脑", appVersion: "1.0.0" },
    ...{ createdAt: "", firstIp: "", lastIp: "", lastLoginAt: "" },
  };
  const answer = (status: string, delayMs = 0) =>
    service.answerNext({ path: "/staff/devices", status: 200, delayMs, body: { devices: [{ ...device, status }] } });
  service.answerNext({ path: "/staff/devices", status: 500, body: { error: "internal", message: "服务繁忙" } });
  await openMenu(page, "员工账号");
  await page.getByText("服务繁忙").waitFor();
  expect(await page.getByText(/无待授权|还没有设备申请/).count()).toBe(0);
  answer("pending");
  await page.getByRole("button", { name: "刷新", exact: true }).click();
  await page.getByText("1 台待授权").waitFor();
  await rowOf(page, "周老板").getByText("—").first().waitFor();

  answer("pending", 800);
  await page.getByRole("button", { name: "刷新", exact: true }).click();
  answer("approved");
  service.answerNext({ path: "/staff/devices/dev_1/approve", status: 200, body: {} });
  await page.getByRole("button", { name: "通过授权" }).click();
  await page.getByText("已通过「小林」的前台电脑授权").waitFor();
  await page.getByRole("button", { name: "取消授权" }).waitFor();
  await page.waitForTimeout(1000);
  expect(await page.getByText("无待授权").count()).toBe(1);

  // It may have been done: an owner who reads of a failure believes the device is still let in, or kept out.
  service.answerNext({ path: "/staff/devices/dev_1/revoke", drop: "after" });
  await page.getByRole("button", { name: "取消授权" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "取消授权" }).click();
  await page.getByText("取消授权的结果未知，请联网后核对列表").waitFor();
  await page.getByText("还没有设备申请").waitFor();
});
