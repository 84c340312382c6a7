import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("lists");
const selectedTab = () => page().getByRole("tab", { selected: true });

test("arrow keys, Home and End move through the tabs and select at once", async () => {
  await selectedTab().focus();
  for (const [key, tab] of [
    ["ArrowLeft", "待审核0"],
    ["ArrowRight", "全部单据250"],
    ["ArrowRight", "未结清166"],
    ["End", "待审核0"],
    ["Home", "全部单据250"],
  ] as const) {
    await page().keyboard.press(key);
    expect(await selectedTab().textContent()).toBe(tab);
    expect(await page().evaluate(() => document.activeElement?.textContent)).toBe(tab);
  }
  await page().keyboard.press("Tab");
  expect(await page().evaluate(() => document.activeElement?.textContent)).toBe("今天");
});

test("a long list grows by a hundred rows and starts again with another filter", async () => {
  const more = page().getByRole("button", { name: /加载更多/ });
  const shown = page().getByText(/^已显示/);
  expect(await shown.innerText()).toContain("已显示 100 / 250");
  await more.click();
  expect(await shown.innerText()).toContain("已显示 200 / 250");
  expect(await more.textContent()).toBe("加载更多（还有 50 张单据）");
  await more.click();
  expect(await more.count()).toBe(0);
  await page().getByRole("tab", { name: "未结清" }).click();
  expect(await shown.innerText()).toContain("已显示 100 / 166");
  await page().getByRole("tab", { name: "全部单据" }).click();
  expect(await shown.innerText()).toContain("已显示 100 / 250");
});

test("rows far below are drawn when they come near, and the page itself never scrolls", async () => {
  const row = page().getByRole("cell", { name: "GD2612300090" });
  expect(await row.count()).toBe(0);
  await page()
    .locator(".list-scroll")
    .evaluate((list) => list.scrollTo(0, list.scrollHeight));
  await row.waitFor();
  const head = (await page().getByRole("columnheader", { name: "应收" }).boundingBox())!;
  const list = (await page().locator(".list-scroll").boundingBox())!;
  expect(head.y).toBeCloseTo(list.y, -1);
});

test("the list keeps its height while rows come and go, also far from one that is open", async () => {
  const list = page().locator(".list-scroll");
  const row = page().getByRole("row", { name: "GD2612300040" });
  const heightAt = async (top: number) => {
    await list.evaluate((element, scrollTop) => element.scrollTo(0, scrollTop), top);
    // What is near is drawn after the next paint, and what is far goes.
    await page().waitForTimeout(300);
    return list.evaluate(({ scrollHeight }) => scrollHeight);
  };
  const height = await heightAt(0);
  expect(Math.abs((await heightAt(1500)) - height)).toBeLessThan(3);
  await row.click();
  await page().locator(".sliding-details.open").waitFor();
  // A row with the cursor in it stays in any case.
  await page().evaluate(() => (document.activeElement as HTMLElement).blur());
  const opened = await heightAt(1500);
  expect(opened).toBeGreaterThan(height + 20);
  expect(Math.abs((await heightAt(0)) - opened)).toBeLessThan(3);
});

test("a tooltip comes only where it says more than can be read", async () => {
  const customer = page().locator("tbody td").nth(1);
  const tip = () => customer.getAttribute("title");
  const name = await tip();
  await customer.hover();
  expect(await tip()).toBeNull();
  await page().mouse.move(0, 0);
  expect(await tip()).toBe(name);
  await page()
    .locator("th")
    .nth(1)
    .evaluate((head) => head.style.setProperty("width", "4rem"));
  await customer.hover();
  expect(await tip()).toBe(name);
  // A low window leaves out what explains a figure.
  const figure = page().locator(".figure").first();
  await figure.locator("small").evaluate((hint) => hint.style.setProperty("display", "none"));
  await figure.hover();
  expect(await figure.getAttribute("title")).toBe(await figure.locator("small").textContent());
});

test("a header that filters keeps its name, by which column widths are remembered", async () => {
  const header = page().locator("th").nth(2);
  await header.getByRole("combobox").selectOption("林晓");
  expect(await header.innerText()).toContain("林晓");
  expect(
    await header.evaluate((cell) => document.createTreeWalker(cell, NodeFilter.SHOW_TEXT).nextNode()?.nodeValue),
  ).toBe("经手人");
});

test("a column that is dragged as wide as it gets leaves amounts and buttons their room", async () => {
  const widths = () =>
    page()
      .locator("th:is(.num, .row-actions)")
      .evaluateAll((heads) => heads.map((head) => Math.round(head.getBoundingClientRect().width)));
  const before = await widths();
  const customer = (await page().getByRole("columnheader", { name: "客户" }).boundingBox())!;
  await page().mouse.move(customer.x + customer.width - 3, customer.y + 8);
  await page().mouse.down();
  await page().mouse.move(customer.x + 3000, customer.y + 8, { steps: 4 });
  await page().mouse.up();
  expect(await widths()).toEqual(before);
});

test("a list says that its columns slide only where they do", async () => {
  const hint = page().getByText("左右滑动查看更多列");
  expect(await hint.isVisible()).toBe(false);
  await page().setViewportSize({ width: 800, height: 840 });
  await hint.waitFor();
  const buttons = (await page().getByRole("button", { name: "更多" }).first().boundingBox())!;
  expect(buttons.x + buttons.width).toBeLessThan(800);
});

test("a figure is wholly in sight or not at all, and no column a sliver, however narrow the window", async () => {
  const halfFigures = () =>
    page().evaluate(() => {
      const edge = document.querySelector("th.row-actions")!.getBoundingClientRect().left;
      return [...document.querySelectorAll("th:not(.row-actions)")].filter((head) => {
        const { left, right, width } = head.getBoundingClientRect();
        const isCut = left < edge - 1 && right > edge + 5;
        return isCut && (head.matches(".num") || edge - left < width / 3);
      }).length;
    });
  for (const width of [800, 760, 720, 680, 640]) {
    await page().setViewportSize({ width, height: 840 });
    await expect.poll(halfFigures, { message: `${width} px` }).toBe(0);
  }
});

test("what gets the focus comes out from under the buttons of the rows", async () => {
  await page().setViewportSize({ width: 400, height: 840 });
  const filter = page().locator("th").getByRole("combobox").last();
  const buttons = (await page().locator("th.row-actions").boundingBox())!;
  const isHidden = async () => {
    const { x, width } = (await filter.boundingBox())!;
    return x + width > buttons.x + 1;
  };
  expect(await isHidden()).toBe(true);
  await filter.focus();
  expect(await isHidden()).toBe(false);
});
