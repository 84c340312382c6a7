import { expect, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript } from "../support/windowScript";

/** Exists inside the page only. */
declare const expenses: typeof import("./expensesInWindow");

test("the assistant's expenses open in the editor, change its fields alone and never replace what is typed", async () => {
  const script = await buildWindowScript(new URL("expensesInWindow.tsx", import.meta.url), "expenses", {
    "import.meta.url": '"https://ledger/"',
  });
  await using browser = await launchChromium();
  const page = await openWindowScript(browser, script);
  const dialog = page.getByRole("dialog");
  const save = () => dialog.getByRole("button", { name: "保存" }).click();
  const amount = () => dialog.getByRole("textbox", { name: "金额" }).inputValue();

  const draft = { amount: 120.5, payee: "市供电公司", category: "水电费", id: "other" };
  expect(await page.evaluate((fields) => expenses.openDraft("d1", fields), draft)).toBe("done");
  expect(await page.evaluate(() => expenses.openDraft("d2", { amount: 7 }))).toBe("blocked");
  const values = { amount: 90, id: "other", code: "ZC0" };
  await page.evaluate((changed) => {
    expenses.publishEditHandoff({ entity: "expense", id: "exp_1", values: changed });
  }, values);
  expect(await amount()).toBe("120.5");

  // Only the answer to the first try may have been lost: the second one is the same record.
  await save();
  await dialog.getByRole("alert").getByText("网络中断").waitFor();
  await save();

  // The change has waited for the editor to close.
  await dialog.getByText("编辑支出 · ZC2503010001").waitFor();
  expect(await amount()).toBe("90");
  await save();
  await dialog.waitFor({ state: "detached" });
  const tries = await page.evaluate(() => expenses.tries);
  expect(tries.map(({ expense, base }) => [expense.code, expense.amount, base?.amount])).toEqual([
    ["ZC1", 120.5, undefined],
    ["ZC1", 120.5, undefined],
    ["ZC2503010001", 90, 80],
  ]);
  expect(new Set(tries.map(({ expense }) => expense.id)).size).toBe(2);
  expect(tries[2]?.expense.id).toBe("exp_1");

  // The list shows what an answer has counted, whatever it was filtered by before.
  const search = page.getByPlaceholder(/^搜索/);
  await search.fill("水电");
  // A list is searched a moment after the last key.
  await page.waitForTimeout(400);
  await page.evaluate(() => expenses.actionBus.publishHandoff("expenses", { only: true, category: "房租" }));
  await page.getByText("ZC2503010001").waitFor();
  expect(await search.inputValue()).toBe("");
});
