import { expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("dialogs");

/** The label, content or text of what has the focus. */
const focusedName = () =>
  page().evaluate(() => {
    const element = document.activeElement as HTMLInputElement;
    return element.getAttribute("aria-label") || element.value || element.textContent;
  });
const dialogs = () => page().getByRole("dialog");
const press = (key: string) => page().keyboard.press(key);
const click = (name: string) => page().getByRole("button", { name, exact: true }).last().click();

test("focus goes to the first field that can be used, and back to the button in the end", async () => {
  await click("normal");
  expect(await focusedName()).toBe("启明小学");
  await press("Escape");
  expect(await dialogs().count()).toBe(0);
  expect(await focusedName()).toBe("normal");
});

test("Escape closes the top dialog alone, also when the key is held down", async () => {
  await click("normal");
  await click("删除");
  expect(await dialogs().count()).toBe(2);
  await page().keyboard.down("Escape");
  await page().keyboard.down("Escape");
  expect(await dialogs().count()).toBe(1);
  expect(await focusedName()).toBe("删除");
});

test("two dialogs that close together give the focus back to where the first came from", async () => {
  await click("normal");
  await click("删除");
  await click("确认删除");
  expect(await dialogs().count()).toBe(0);
  expect(await focusedName()).toBe("normal");
});

test("Tab goes round inside the top dialog", async () => {
  await click("normal");
  await click("删除");
  expect(await focusedName()).toBe("取消");
  await press("Tab");
  expect(await focusedName()).toBe("确认删除");
  await press("Tab");
  expect(await focusedName()).toBe("关闭");
  await press("Tab");
  expect(await focusedName()).toBe("取消");
  await page().evaluate(() => (document.activeElement as HTMLElement).blur());
  await press("Tab");
  expect(await focusedName()).toBe("关闭");
});

test("Escape that ends Chinese input leaves the dialog open", async () => {
  await click("normal");
  const devtools = await page().context().newCDPSession(page());
  await devtools.send("Input.imeSetComposition", { text: "ni", selectionStart: 2, selectionEnd: 2 });
  await press("Escape");
  expect(await dialogs().count()).toBe(1);
  await devtools.send("Input.insertText", { text: "你" });
  await press("Escape");
  expect(await dialogs().count()).toBe(0);
});

test("a press on the mask closes, a selection dragged out of the dialog does not", async () => {
  const { mouse } = page();
  await click("normal");
  await page().getByLabel("联系人", { exact: true }).hover();
  await mouse.down();
  await mouse.move(20, 400);
  await mouse.up();
  expect(await dialogs().count()).toBe(1);
  await mouse.down();
  expect(await dialogs().count()).toBe(0);
  await mouse.up();
  expect(await focusedName()).toBe("normal");
});

test("a switch that lies out of sight scrolls into it with the focus", async () => {
  await page().setViewportSize({ width: 960, height: 270 });
  await click("narrow");
  await page().getByRole("button", { name: "取消" }).focus();
  await press("Shift+Tab");
  const label = await page().getByText("启用", { exact: true }).boundingBox();
  const buttons = await page().getByRole("button", { name: "保存", exact: true }).boundingBox();
  expect(label?.y).toBeLessThan(buttons?.y ?? 0);
});

test("a double click on its button opens a dialog that stays", async () => {
  await page().getByRole("button", { name: "normal", exact: true }).dblclick();
  expect(await dialogs().count()).toBe(1);
  expect(await focusedName()).toBe("启明小学");
});

test("clicks in a dialog do not reach the row that it was opened from", async () => {
  await click("normal");
  await page().getByLabel("联系人", { exact: true }).click();
  await click("关闭");
  expect(await page().getByTestId("row-clicks").textContent()).toBe("1");
});
