import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("desk");
const boxOf = async (selector: string) => (await page().locator(selector).first().boundingBox())!;

test("the list of a field opens under it, though the page around it is a container", async () => {
  const product = page().getByRole("combobox", { name: "经营项目" }).nth(1);
  await product.click();
  const field = (await product.boundingBox())!;
  const panel = await boxOf(".floating");
  expect(panel).toMatchObject({ width: 300 });
  expect(panel.x).toBeCloseTo(field.x, -1);
  expect(panel.y).toBeCloseTo(field.y + field.height + 6, -0.5);
});

test("a product is taken with the keyboard alone; a text that nothing matches has no list", async () => {
  const product = page().getByRole("combobox", { name: "经营项目" }).first();
  await product.fill("KT");
  await page().keyboard.press("ArrowDown");
  await page().keyboard.press("Enter");
  expect(await product.inputValue()).toBe("户内KT板");
  expect(await page().locator(".floating").count()).toBe(0);
  await product.fill("车贴");
  expect(await page().locator(".floating").count()).toBe(0);
});

test("a name that is typed after a click on the chosen one takes its place", async () => {
  const customer = page().getByRole("combobox", { name: "客户单位" });
  await customer.click();
  await page().keyboard.type("启明");
  await page().getByRole("option", { name: "启明小学" }).click();
  await customer.click();
  await page().keyboard.type("何姐");
  expect(await customer.inputValue()).toBe("何姐");
});

test("with three hundred lines total and buttons stay where they are, and only the lines scroll", async () => {
  const [total, save] = [await boxOf(".due"), await boxOf(".rail-foot")];
  await page().getByRole("button", { name: "三百行" }).click();
  await page()
    .locator(".sheet-scroll")
    .evaluate((lines) => lines.scrollTo(0, lines.scrollHeight));
  expect(await boxOf(".due")).toEqual(total);
  expect(await boxOf(".rail-foot")).toEqual(save);
  expect(
    await page()
      .locator(".frame-body")
      .evaluate((body) => body.scrollHeight - body.clientHeight),
  ).toBe(0);
});

test("in a narrow window the bar with the buttons does not grow over the page", async () => {
  await page().setViewportSize({ width: 640, height: 640 });
  const line = await boxOf(".rail-foot .btn");
  expect((await boxOf(".rail-foot")).height).toBeLessThan(4 * line.height);
});
