import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("lists");
const selectedTab = () => page().getByRole("tab", { selected: true });
const rows = () => page().locator("tbody tr").count();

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
  expect(await rows()).toBe(100);
  await more.click();
  expect(await rows()).toBe(200);
  expect(await more.textContent()).toBe("加载更多（还有 50 张单据）");
  await more.click();
  expect(await rows()).toBe(250);
  expect(await more.count()).toBe(0);
  await page().getByRole("tab", { name: "未结清" }).click();
  expect(await rows()).toBe(100);
  await page().getByRole("tab", { name: "全部单据" }).click();
  expect(await rows()).toBe(100);
});

test("a header that filters keeps its name, by which column widths are remembered", async () => {
  const header = page().locator("th").nth(2);
  await header.getByRole("combobox").selectOption("林晓");
  expect(await header.innerText()).toContain("林晓");
  expect(
    await header.evaluate((cell) => document.createTreeWalker(cell, NodeFilter.SHOW_TEXT).nextNode()?.nodeValue),
  ).toBe("经手人");
});
