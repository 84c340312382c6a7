import { beforeEach, expect, test } from "vitest";
import { galleryPage } from "../support/galleryPage";

const page = galleryPage("forms");
const price = () => page().getByRole("textbox", { name: "实价" });
const copies = () => page().getByRole("textbox", { name: "份数" });
const numbers = () => page().getByTestId("numbers").textContent();

beforeEach(async () => {
  await price().fill("12");
  await price().selectText();
});

test.each([
  [".5", ".5", "0.5"],
  ["-5", "-5", "-5"],
  ["-.5", "-.5", "-0.5"],
  ["1.50", "1.50", "1.5"],
  ["12.", "12.", "12"],
  ["1.2.3", "1.23", "1.23"],
  ["1e5元", "15", "15"],
  ["12。5", "12.5", "12.5"], // with the Chinese keyboard on
  ["１２．５", "12.5", "12.5"],
  ["¥8", "8", "8"],
  ["-", "-", ""],
  ["12,5", "12.5", "12.5"], // not 125
  ["0,125", "0.125", "0.125"],
  ["50+30", "50", "50"],
  ["1,280.00", "1280.00", "1280"],
  ["1,280,000", "1280000", "1280000"],
])("%s typed over 12 shows %s and leaves %s", async (typed, shown, left) => {
  await page().keyboard.type(typed);
  expect(await price().inputValue()).toBe(shown);
  expect(await numbers()).toBe(`${Number(left)} / 0`);
  await page().keyboard.press("Tab");
  expect(await price().inputValue()).toBe(left);
});

test.each([
  ["1234.5", "1234.5"],
  ["38.4\n", "38.4"], // a cell copied from a spreadsheet
  ["¥1,234.50", "1234.50"],
  [" ３０ ", "30"],
  ["12，5", "12.5"],
  ["十二", "12"],
])("%j pasted over 12 gives %s", async (pasted, shown) => {
  const source = page().getByLabel("制作要求");
  await source.fill(pasted);
  await source.selectText();
  await page().keyboard.press("Control+C");
  await price().selectText();
  await page().keyboard.press("Control+V");
  expect(await price().inputValue()).toBe(shown);
  expect(await numbers()).toBe(`${Number(shown)} / 0`);
});

test.each(["实价", "期初余额", "计量明细"])(
  "the first click into %s selects it all, though the cursor was put there before, and the next sets the cursor",
  async (name) => {
    const box = page().getByRole("textbox", { name });
    const { x, y, width, height } = (await box.boundingBox())!;
    const clickAtEnd = () => page().mouse.click(x + width - 3, y + height / 2, { delay: 20 });
    for (const focused of [copies(), box]) {
      await box.fill("1.5");
      await copies().focus();
      await focused.focus();
      await clickAtEnd();
      await page().keyboard.type("2");
      expect(await box.inputValue()).toBe("2");
      await clickAtEnd();
      await page().keyboard.type("8");
      expect(await box.inputValue()).toBe("28");
    }
  },
);

test("a comma in a quantity shows as the point that it was meant for", async () => {
  const qty = page().getByRole("textbox", { name: "计量明细" });
  await qty.fill("1，2*0,8");
  await qty.press("Tab");
  expect(await qty.inputValue()).toBe("1.2*0.8");
});

test("a price passed through unchanged is not there in the next blank form", async () => {
  await price().press("Tab");
  await page().getByRole("button", { name: "保存" }).click();
  expect(await price().inputValue()).toBe("");
  expect(await numbers()).toBe("0 / 0");
});

test("a number box comes out of Chinese input unharmed", async () => {
  await price().press("End");
  const devtools = await page().context().newCDPSession(page());
  for (const text of ["n", "ni"]) {
    await devtools.send("Input.imeSetComposition", { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await devtools.send("Input.insertText", { text: "你" });
  expect(await price().inputValue()).toBe("12");
  await page().keyboard.type("3");
  expect(await price().inputValue()).toBe("123");
});

test("after a refused sign the box takes figures again as soon as something is deleted", async () => {
  await page().keyboard.type("12+5");
  await page().keyboard.press("Backspace");
  await page().keyboard.type("3.5");
  expect(await numbers()).toBe("13.5 / 0");
});

test("a refused key leaves the caret where it was, and one that is written otherwise puts it behind itself", async () => {
  await price().press("Home");
  await page().keyboard.type("x9。5");
  expect(await price().inputValue()).toBe("9.512");
});

// A sign from an input method comes as a text without a key.
test.each(["type", "insertText"] as const)(
  "a box without negative numbers refuses the sign and keeps what was selected (%s)",
  async (way) => {
    await copies().fill("20");
    await copies().selectText();
    await page().keyboard[way]("-");
    await expect.poll(() => copies().evaluate((box: HTMLInputElement) => box.selectionEnd)).toBe(2);
    await page().keyboard.type("5");
    await page().getByRole("alert").getByText("这里不能填负数").waitFor();
    expect(await numbers()).toBe("12 / 20");
  },
);

test.each([
  ["1.2.3", "1.2.3", true],
  ["50-00", "50-00", true],
  ["1,200。5", "1200.5", false],
  ["-", "-", false],
  ["12元x", "12", false],
])("an amount box keeps %s as %s", async (typed, kept, isMarked) => {
  const balance = page().getByRole("textbox", { name: "期初余额" });
  expect(await balance.inputValue()).toBe("0");
  await balance.focus();
  await page().keyboard.type(typed);
  await page().keyboard.press("Tab");
  expect(await balance.inputValue()).toBe(kept);
  expect(await balance.getAttribute("aria-invalid")).toBe(isMarked ? "true" : null);
});

test("a year typed as 26 is marked, and so is an emptied date", async () => {
  const day = page().locator("input[aria-label=支出日期]");
  const isMarked = () => day.getAttribute("aria-invalid");
  expect(await isMarked()).toBe(null);
  await day.fill("0026-12-31");
  expect(await isMarked()).toBe("true");
  await day.fill("2026-12-30");
  expect(await isMarked()).toBe(null);
  await day.fill("");
  expect(await isMarked()).toBe("true");
});

test("a code can be asked for again at once after a failure, after a minute otherwise", async () => {
  await page().clock.install({ time: 0 });
  await page().clock.pauseAt(60_000);
  const button = page().locator("button", { hasText: /验证码|正在发送|秒后重发/ });
  const fails = page().getByText("短信发送失败");

  await fails.click();
  await button.click();
  expect(await button.textContent()).toBe("正在发送...");
  await page().clock.runFor(300);
  expect(await button.isEnabled()).toBe(true);

  await fails.click();
  await button.click();
  await page().clock.runFor(300);
  expect(await button.textContent()).toBe("60 秒后重发");
  await page().clock.runFor(1000);
  expect(await button.textContent()).toBe("59 秒后重发");
  await page().clock.runFor(59_000);
  expect(await button.textContent()).toBe("获取验证码");
});
