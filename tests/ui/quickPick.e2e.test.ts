import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("quickPick");
const field = (row: number) => page().getByLabel(`经营项目 ${row}`);
const arrow = (row: number) =>
  page()
    .getByLabel("按货品组快速选择")
    .nth(row - 1);
const rows = () => page().getByRole("option");
const chosenGroup = () => page().locator(".choice.active").innerText();
const focused = () => page().evaluate(() => document.activeElement?.getAttribute("aria-label"));

test("a line is filled from the keyboard alone, and typing goes on in its field", async () => {
  await arrow(1).focus();
  await page().keyboard.press("Enter");
  expect(await chosenGroup()).toContain("全部");
  for (const key of ["ArrowRight", "ArrowDown", "ArrowDown", "ArrowUp", "Enter"]) await page().keyboard.press(key);
  expect(await field(1).inputValue()).toBe("CAD白图，A3");
  expect(await focused()).toBe("经营项目 1");

  await arrow(1).press("Enter");
  await page().keyboard.press("Tab");
  expect(await rows().count()).toBe(0);
  expect(await focused()).toBe("按货品组快速选择");

  await arrow(1).press("Enter");
  await page().keyboard.press("Escape");
  expect(await focused()).toBe("经营项目 1");
});

test("Enter takes what was typed, never the first product of all in its place", async () => {
  for (const [typed, taken] of [
    ["KT板", /KT板/],
    // Not "A3 + 1/4", which stands before it
    ["CAD加长白图，A3 + 1", /^CAD加长白图，A3 \+ 1$/],
    ["没有这样的货品", /^没有这样的货品$/],
  ] as const) {
    await field(1).fill(typed);
    await arrow(1).press("Enter");
    await page().keyboard.press("Enter");
    expect(await field(1).inputValue()).toMatch(taken);
    await page().keyboard.press("Escape");
  }
});

test("each line opens on its own group, a line of an unknown group on all products", async () => {
  await arrow(2).click();
  expect(await chosenGroup()).toContain("文本装订");
  await arrow(3).click();
  expect(await chosenGroup()).toContain("全部");
  await arrow(2).click();
  await page().getByRole("button", { name: "扫描 5" }).click();
  expect(await rows().count()).toBe(5);
  await rows().last().click();
  expect(await field(2).inputValue()).toContain("扫描");
});

test("going to another field closes the list, which would lie over the next one", async () => {
  await arrow(1).click();
  await field(2).click();
  expect(await rows().count()).toBe(0);
});

test("two thousand products: every row is reached, only those in sight are drawn", async () => {
  await page().getByRole("button", { name: "大量货品" }).click();
  await arrow(1).click();
  await page().keyboard.press("End");
  const last = page().getByRole("option", { selected: true });
  expect(await last.innerText()).toContain("SP0337 6");
  const panel = (await page().locator(".floating").boundingBox())!;
  const { y, height } = (await last.boundingBox())!;
  expect(y + height).toBeLessThanOrEqual(panel.y + panel.height);
  expect(await rows().count()).toBeLessThan(60);

  for (let group = 0; group < 48; group++) await page().keyboard.press("ArrowRight");
  const chips = (await page().locator(".product-groups").boundingBox())!;
  const chosen = (await page().locator(".choice.active").boundingBox())!;
  expect(chosen.y + chosen.height).toBeLessThanOrEqual(chips.y + chips.height);
});
