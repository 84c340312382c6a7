/*
 * Checks the list of quotes: following up, copying, and changing the layout from the preview.
 * openQuotes signs the owner in to a ledger with the given quotes and leaves the page where
 * signing in ends, so a test goes on from there by the dashboard or the menu. Each result is
 * looked for on the screen first and then in the stored records.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, todayDate } from "../../app/renderer/core/basics/dates";
import type { Quote } from "../../app/renderer/core/records/quote";
import { quote, quoteItem } from "../../app/renderer/core/records/samples/quote";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { press, rowOf } from "../support/pageSteps";

const readQuotes = (page: Page) => readRecords<Quote>(page, "quotes");
const today = todayDate();
const items = (count: number) =>
  Array.from({ length: count }, (_, index) =>
    quoteItem({ id: `qi_${index}`, name: `展板 ${index + 1}`, price: 10, amount: 10 }),
  );

async function openQuotes(...quotes: Quote[]) {
  const { page, owner } = await openLedger({ quotes });
  await signIn(page, owner);
  return page;
}

test("a quote that is due leads from the dashboard to its next date, and to none when the customer is lost", async () => {
  // One date is two days past and the other nine days ahead, so the tab has to count 1 and the row
  // to say 2 days overdue.
  const page = await openQuotes(
    quote({ id: "due", code: "BJ1", nextFollowUpAt: addDays(today, -2), status: "sent" }),
    quote({ id: "later", code: "BJ2", nextFollowUpAt: addDays(today, 9), status: "sent" }),
  );
  await page.getByRole("button", { name: "报价待跟进" }).click();
  await page.getByRole("tab", { name: "待跟进 1", selected: true }).waitFor();
  await rowOf(page, "BJ1").getByText("已逾期 2 天").waitFor();
  expect(await rowOf(page, "BJ2").count()).toBe(0);

  await press(page, "跟进");
  await press(page, "15 天后");
  // The spaces around the note have to be gone in the stored record below.
  await page.getByLabel("本次跟进备注").fill(" 下周答复 ");
  await press(page, "保存跟进");
  await page.getByText(`已记录跟进，下次提醒 ${addDays(today, 15)}`).waitFor();
  // With the next date 15 days ahead the quote is no longer due, so the filtered list becomes
  // empty.
  await page.getByText("没有符合筛选条件的报价单").waitFor();

  await page.getByRole("tab", { name: "全部 2" }).click();
  await rowOf(page, "BJ2").getByRole("button", { name: "跟进" }).click();
  await press(page, "不再跟进");
  await rowOf(page, "BJ2").getByText("未安排").waitFor();
  expect(await readQuotes(page)).toMatchObject([
    { id: "due", lastFollowUpAt: today, nextFollowUpAt: addDays(today, 15), followUpNote: "下周答复", status: "sent" },
    { id: "later", lastFollowUpAt: today, nextFollowUpAt: "" },
  ]);
});

test("a double click copies a quote once and opens the copy", async () => {
  const page = await openQuotes(quote({ title: "画册", items: items(2) }));
  await openMenu(page, "客户报价");
  // The slow double click leaves time for the first copy to begin; the two records expected below
  // are the original and a single copy.
  await page.getByRole("button", { name: "复制" }).dblclick({ delay: 150 });
  await page.getByText(/^已复制为 BJ/).waitFor();
  expect(await page.getByLabel("报价标题").inputValue()).toBe("画册（副本）");
  expect(await readQuotes(page)).toHaveLength(2);
});

test("of several layouts picked in a row the last is stored, and the list is as it was afterwards", async () => {
  const page = await openQuotes(quote({ items: items(1), status: "sent" }), quote({ id: "other", code: "BJ9" }));
  await openMenu(page, "客户报价");
  await page.getByRole("tab", { name: "已报价" }).click();
  await page.getByText("BJ2503010001").dblclick();
  await press(page, "商务金橙");
  await press(page, "通用深紫");
  await page.getByText("已换成「通用深紫」版式").waitFor();
  // The second pick overtakes the first, so the first must not be announced. The check follows the
  // message of the second, when the outcome is known.
  expect(await page.getByText("已换成「商务金橙」版式").count()).toBe(0);
  // At once: a moment later it would be stored.
  await page.evaluate(() => {
    // Both clicks run in one go inside the page, without the round trip that separate Playwright
    // clicks would need, so the view is left directly after the pick. The names have to equal the
    // buttons' whole text.
    const buttons = [...document.querySelectorAll("button")];
    for (const name of ["标准询价", "返回列表"]) buttons.find((button) => button.textContent === name)?.click();
  });
  // The list has to come back with the tab that was chosen before the preview was opened.
  await page.getByRole("tab", { name: "已报价", selected: true }).waitFor();
  expect(await readQuotes(page)).toMatchObject([{ id: "other" }, { id: "quo_1", layout: "violet" }]);
});
