import { describe, expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

describe("toasts", () => {
  const page = galleryPage("messages");
  const raise = (type: string) => page().getByRole("button", { name: type, exact: true }).click();
  const toasts = () => page().locator(".toast");

  test("errors are read at once, others politely; each goes with a click", async () => {
    for (const type of ["success", "error", "info"]) await raise(type);
    expect(await toasts().evaluateAll((all) => all.map((toast) => toast.getAttribute("role")))).toEqual([
      "status",
      "alert",
      "status",
    ]);
    await page().getByRole("alert").click();
    await page().getByLabel("关闭通知").last().click();
    expect(await toasts().allTextContents()).toEqual(["已保存单据 GD2612310008"]);
  });

  test("clicks between toasts reach the page", async () => {
    await raise("success");
    const { y = 0 } = (await toasts().boundingBox()) ?? {};
    expect(await page().evaluate((top) => document.elementFromPoint(30, top)?.closest(".toasts"), y)).toBe(null);
  });
});

describe("a panel on a field", () => {
  const page = galleryPage("panels");
  const field = (row: number) => page().getByLabel(`客户单位 ${row}`);
  const panel = () => page().locator(".floating");
  const settled = () => page().waitForTimeout(300);

  test("stays while the field is typed in, and a pick leaves the focus there", async () => {
    await field(1).click();
    await settled();
    await page().keyboard.type("一个很长的客户单位名称".repeat(6));
    expect(await panel().count()).toBe(1);
    await panel().getByRole("button", { name: "启明小学 同行" }).click();
    expect(await panel().count()).toBe(0);
    expect(await field(1).inputValue()).toBe("启明小学");
    expect(await field(1).evaluate((input) => input === document.activeElement)).toBe(true);
  });

  test("its arrow closes it, another row's arrow moves it", async () => {
    const arrow = (row: number) =>
      page()
        .getByLabel("展开客户单位")
        .nth(row - 1);
    await arrow(1).click();
    const first = await panel().boundingBox();
    await arrow(2).click();
    expect((await panel().boundingBox())?.x).toBeGreaterThan(first?.x ?? 0);
    await arrow(2).click();
    expect(await panel().count()).toBe(0);
  });

  test("a press outside, Escape and scrolling the page close it, scrolling inside does not", async () => {
    await field(1).click();
    await settled();
    await panel().hover();
    await page().mouse.wheel(0, 40);
    await settled();
    expect(await panel().count()).toBe(1);
    await page().keyboard.press("Escape");
    expect(await panel().count()).toBe(0);

    await page().getByLabel("展开客户单位").first().click();
    await page().mouse.click(600, 700);
    expect(await panel().count()).toBe(0);

    await page().addStyleTag({ content: "body { min-height: 3000px }" });
    await page().getByLabel("展开客户单位").first().click();
    await settled();
    await page().mouse.move(900, 600);
    await page().mouse.wheel(0, 100);
    await panel().waitFor({ state: "detached" });
  });

  test("a size dragged larger is kept for the next panel", async () => {
    await field(1).click();
    const grip = page().getByTitle("拖动可调整面板大小");
    await grip.hover();
    const { x, y } = (await grip.boundingBox()) ?? { x: 0, y: 0 };
    await page().mouse.move(x + 5, y + 5);
    await page().mouse.down();
    await page().mouse.move(x + 75, y + 45);
    await page().mouse.up();
    const { width, height } = (await panel().boundingBox()) ?? {};
    expect(width).toBe(500);
    await page().getByLabel("展开客户单位").nth(1).click();
    expect(await panel().boundingBox()).toMatchObject({ width, height });
  });
});

describe("owner-only amounts", () => {
  const page = galleryPage("amounts");
  const texts = () => page().locator("#amounts [title]").allInnerTexts();
  const covered = ["••••", "••••", "***", "***"];

  test("the owner uncovers all of them, until the window loses the focus", async () => {
    expect(await texts()).toEqual(covered);
    await page().locator(".sensitive-value").first().click();
    expect(await page().locator("#amounts").innerText()).toContain("1,280.50\n35.3%\n员工\n1,280.50");
    await page().evaluate(() => window.dispatchEvent(new Event("blur")));
    expect(await texts()).toEqual(covered);
  });

  test("with a view password only that uncovers them", async () => {
    await page().getByRole("button", { name: "查看密码设为 246810" }).click();
    await page().getByRole("button", { name: "清除查看密码" }).waitFor();
    await page().locator(".sensitive-value").first().click();
    const submit = page().getByRole("button", { name: "查看", exact: true });
    await page().keyboard.type("12a3");
    expect(await page().getByLabel("查看密码", { exact: true }).inputValue()).toBe("123");
    expect(await submit.isDisabled()).toBe(true);
    await page().keyboard.type("4567");
    await submit.click();
    await page().getByText("查看密码不正确").waitFor();
    await page().getByLabel("查看密码", { exact: true }).fill("246810");
    await page().keyboard.press("Enter");
    await page().getByText("35.3%").waitFor();
    expect(await page().getByRole("dialog").count()).toBe(0);
  });
});
