import { beforeEach, describe, expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const ERRORS: string[] = [];

describe("the cards of an answer", () => {
  const page = galleryPage("answerBlocks");
  const press = (name: string) => page().getByRole("button", { name, exact: true }).first().click();

  beforeEach(() => {
    ERRORS.length = 0;
    page().on("pageerror", ({ message }) => ERRORS.push(message));
  });

  test("are drawn whatever the service sends, and nothing happens by itself", async () => {
    for (const sample of ["长文字", "没有内容", "残缺的回答", "各种卡片"]) {
      await press(sample);
      await page().getByText("还没有点过任何按钮").waitFor();
    }
    expect(ERRORS).toEqual([]);
    expect(await page().locator(".slip").count()).toBeGreaterThan(20);
    await page()
      .getByRole("img", { name: /营业额 15,400\.00 元，支出 9,100\.00 元/ })
      .first()
      .waitFor();
  });

  test("lead to a draft's page only after the check, and again once the page may have lost it", async () => {
    await press("确认与审批");
    const card = page().locator(".slip", { hasText: "修改单据" }).first();
    const take = card.getByRole("button", { name: "确认并带入" });
    expect(await take.isDisabled()).toBe(true);
    await card.getByRole("checkbox").check();
    await take.click();
    await page().getByText('带入："edit"').waitFor();
    await card.getByText("已带入对应页面，保存后才会写入账本。").waitFor();
    expect(await take.isDisabled()).toBe(false);
  });
});

describe("a task", () => {
  const page = galleryPage("harnessTurn");
  const press = (name: string) => page().getByRole("button", { name, exact: true }).first().click();

  test("is drawn whatever the service sends; a message that cannot be leaves the others alone", async () => {
    const broken = page().getByText("这条消息显示不出来");
    await broken.waitFor();
    await press("残缺的任务");
    await page().getByRole("button", { name: "编辑后重发" }).first().waitFor();
    expect(await broken.count()).toBe(1);
  });

  test("keeps what it has made when it is stopped or the connection breaks", async () => {
    for (const [end, told] of [
      ["停止", "已停止这次任务。"],
      ["断网", "网络中断"],
    ] as const) {
      await press("两分钟的任务");
      await page().getByText("未结概况").first().waitFor();
      await press(end);
      await page().getByText(told, { exact: true }).first().waitFor();
      expect(await page().getByText("未结概况").count()).toBe(2);
      await page().getByRole("button", { name: "重试" }).first().waitFor();
    }
  });

  test("goes on after its form; a form that was not taken comes back as it was filled in", async () => {
    await press("要填表");
    const form = page().locator(".slip", { hasText: "开单前确认几项" }).first();
    const send = form.getByRole("button", { name: "提交并继续" });
    await form.getByRole("radio", { name: "市一中" }).check();
    await form.getByRole("button", { name: /彩色打印/ }).click();
    await form.getByRole("group", { name: "交期" }).getByRole("checkbox").check();
    await form.getByLabel("份数").last().fill("501");
    await form.getByText("请填 1 到 500").waitFor();
    expect(await send.isDisabled()).toBe(true);
    await form.getByLabel("份数").last().fill("500");

    await page().getByLabel("不收表单").check();
    await send.click();
    await page()
      .getByText(/"key":"product","value":"彩色打印"/)
      .waitFor();
    expect(await form.getByLabel("份数").last().inputValue()).toBe("500");

    await page().getByLabel("不收表单").uncheck();
    await send.click();
    await page().getByText("已拟好草稿").first().waitFor();
    await page().getByText("已提交", { exact: true }).waitFor();
  });

  test("asks for a draft's check in one place alone, and shows its other sources on request", async () => {
    await press("要核对");
    await page().getByText("已拟好 2 张草稿").first().waitFor();
    // The cards that ask come after the drafts.
    await expect.poll(() => page().getByRole("button", { name: "带入报价单" }).count()).toBe(0);

    await press("两分钟的任务");
    await page().getByRole("button", { name: "+2" }).first().click();
    expect(await page().locator(".sources").first().locator(".chip").count()).toBe(6);
  });
});
