/*
 * Writes, saves and previews quotes as a user would, finding fields by label and buttons by text,
 * and checks stored records as well as the screen. Tests that start with openLedger sign in and
 * read quotes back through the page; those that start with openCloudShop read them from the
 * service, which can be told to fail or delay an answer. Every test opens its own page with the
 * records it needs, so none builds on another's result. Saving is asynchronous: a message, a row
 * or a poll has to confirm it before records are read, or the read may come too early.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { todayDate } from "../../app/renderer/core/basics/dates";
import type { Quote } from "../../app/renderer/core/records/quote";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { product } from "../../app/renderer/core/records/samples/product";
import { quote, quoteItem } from "../../app/renderer/core/records/samples/quote";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openCloudShop, synchronise } from "../support/cloudShop";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { press, rowOf } from "../support/pageSteps";

const readQuotes = (page: Page) => readRecords<Quote>(page, "quotes");

const poster = product({
  id: "prd_1",
  code: "XZ01",
  name: "海报写真",
  category: "写真喷绘",
  unit: "平方米",
  cost: 12,
  price: 30,
});
/**
 * The customer's price of 25 differs from the list price of 30 for the same product, so the price
 * in the saved line tells which of the two was applied.
 */
const school = customer({
  ...{ id: "cus_1", name: "启明小学", contact: "周敏", phone: "138 0000 5521", address: "良睦路 99 号" },
  ...{ discountRate: 90, prices: [{ productId: "prd_1", price: 25 }] },
});

test("a quote is written with the customer's own prices, saved once by a double click, and previewed", async () => {
  const { page, owner } = await openLedger({ products: [poster], customers: [school] });
  await signIn(page, owner);
  await openMenu(page, "客户报价");
  await press(page, "新建报价单");
  await press(page, "保存报价单");
  await page.getByText("请至少填写一项报价明细").waitFor();

  await page.getByRole("combobox", { name: "客户单位 / 姓名" }).fill("启明");
  await page.getByRole("option", { name: /启明小学/ }).click();
  expect(await page.getByLabel("联系人").inputValue()).toBe("周敏");
  await press(page, "从货品库带入");
  // The product's code is XZ01, so the lower-case search also checks that case does not matter.
  // Enter brings the product in once and the button a second time, hence the two items on the
  // closing button.
  await page.getByPlaceholder("搜索货品名称").fill("xz01");
  await page.keyboard.press("Enter");
  await press(page, "带入 海报写真");
  await press(page, "完成（已带入 2 项）");
  await page.getByLabel("计量明细算式").first().fill("0.8*1.2");
  // An unfinished formula has to stop the save and be named with its line and text, instead of
  // counting as zero or as 0.8.
  await page.getByLabel("计量明细算式").last().fill("0.8*");
  await press(page, "保存报价单");
  await page.getByText("第 2 行「计量明细」的算式无法计算：0.8*").waitFor();
  await page.getByLabel("计量明细算式").last().fill("2");
  await page.getByRole("textbox", { name: "优惠" }).fill("0.6");

  // The delay holds the mouse button down for 150 ms per click, so the second click comes
  // noticeably later than the first. A guard that covers just the same instant would still let a
  // second quote through.
  await page.getByRole("button", { name: "保存报价单" }).dblclick({ delay: 150 });
  await page.getByText("报价单「启明小学报价单」已保存").waitFor();
  const [saved, ...others] = await readQuotes(page);
  expect(others).toEqual([]);
  // The lines are 0.96 × 25 = 24 and 2 × 25 = 50, together 74. The rate of 90 leaves 66.6, and
  // taking off 0.6 gives 66. Cost is 2.96 × 12 = 35.52 and is not touched by the discount.
  expect(saved).toMatchObject({
    ...{ customerId: "cus_1", phone: school.phone, date: todayDate(), status: "draft", layout: "classic" },
    items: [
      { productId: "prd_1", group: "写真喷绘", qty: 0.96, price: 25, amount: 24 },
      { group: "写真喷绘", qty: 2, amount: 50 },
    ],
    ...{ grossAmount: 74, discountRate: 90, discountAmount: 0.6, totalAmount: 66, costAmount: 35.52 },
  });
  expect(saved?.code).toMatch(/^BJ\d{10}$/);

  await press(page, "商务金橙");
  await press(page, "生成报价预览");
  // The paper spells the total of 66 out in Chinese capital numerals, so this wait checks the
  // amount as well as the chosen layout.
  await page.locator(".quote-paper.q-amber").getByText("陆拾陆元整").waitFor();
  // Matching an array also fixes its length: the preview has to update the same record, with id
  // and code kept, and not add a second one.
  expect(await readQuotes(page)).toMatchObject([{ id: saved?.id, code: saved?.code, layout: "amber" }]);
});

// The first case picks a known product by part of its name and expects that product's name and
// spec. The second matches no product, so the typed name stays and the spec is empty.
test.each([
  ["海报", poster],
  ["赠送折页", { name: "赠送折页", spec: "" }],
])("a number typed after the goods %s is how many, and no description", async (typed, { name, spec }) => {
  const { page, owner } = await openLedger({ products: [poster] });
  await signIn(page, owner);
  await openMenu(page, "客户报价");
  await press(page, "新建报价单");
  await page.getByRole("combobox", { name: "项目名称" }).click();
  await page.keyboard.type(typed);
  await page.keyboard.press("Enter");
  // Nothing is clicked after Enter, so the digits land wherever Enter has left the focus. They
  // have to end up in copies; in the description they would change spec and fail the match.
  await page.keyboard.type("50");
  await press(page, "保存报价单");
  await page.getByText(/报价单「.*」已保存/).waitFor();
  expect(await readQuotes(page)).toMatchObject([{ items: [{ name, spec, copies: 50 }] }]);
});

test("a new quote after a stored one begins empty and leaves that one alone", async () => {
  const stored = quote({ title: "旧报价", items: [quoteItem({ name: "画册", price: 10, amount: 10 })] });
  const { page, owner } = await openLedger({ quotes: [stored] });
  await signIn(page, owner);
  await openMenu(page, "客户报价");
  await press(page, "修改");
  await page.getByText("修改中").waitFor();
  await press(page, "新建空白");
  // The confirmation has a button with the same name as the one on the page, so the search is
  // limited to the dialog.
  await page.getByRole("dialog").getByRole("button", { name: "新建空白" }).click();
  expect(await page.getByLabel("报价标题").inputValue()).toBe("");
  await page.keyboard.type("VI 2027"); // the cursor waits in the title
  await page.getByLabel("项目名称").fill("名片");
  // A date field accepts the year 0026 as a valid date, so the browser does not stop it and the
  // editor itself has to refuse it. An empty date, as filled in below, is allowed.
  await page.getByLabel("有效期至").fill("0026-12-31");
  await press(page, "保存报价单");
  await page.getByText("请填写完整的有效期，年份用四位数").waitFor();
  await page.getByLabel("有效期至").fill("");
  await press(page, "保存报价单");
  // The line has a name but no price, so saving asks first and goes on at 0 only after this
  // answer.
  await press(page, "按 0 元保存");
  await page.getByText("报价单「VI 2027」已保存").waitFor();
  await press(page, "增加一行");
  await page.keyboard.type("海报");
  await press(page, "保存报价单");
  await page.getByText("第 2 行还没有填报价").waitFor();
  await press(page, "取消");

  const quotes = await readQuotes(page);
  expect(quotes).toHaveLength(2);
  // The whole record is compared, so a change to any field of the older quote would fail here, not
  // just a changed title.
  expect(quotes.find(({ id }) => id === stored.id)).toEqual(stored);
});

test("staff without the right to see costs see none, and cannot delete", async () => {
  const staff = { username: "xiaolin", password: "lin-2025" };
  // An empty caps list on an active staff account gives the user no extra rights, which is the
  // condition under test.
  const user = await buildLocalUser({
    ...{ ...staff, name: "小林", role: "staff", phone: "", remark: "", active: true, caps: [] },
  });
  const items = [quoteItem({ name: "画册", cost: 6, price: 10, amount: 10 })];
  const { page } = await openLedger({ users: [user], quotes: [quote({ items })], products: [poster] });
  await signIn(page, staff);
  await openMenu(page, "客户报价");
  await page.getByText("BJ2503010001").waitFor();
  // The anchored words match only when they are an element's whole text, so a longer text that
  // merely contains one of them is not counted. count() does not wait, and zero would also be the
  // answer on a page still loading; that is why each check follows a wait for something that
  // belongs to the view.
  const seen = () => page.getByText(/成本合计|^毛利率|平均毛利率|预计毛利|成本单价|^成本$|^删除$/).count();
  expect(await seen()).toBe(0);
  await press(page, "修改");
  await page.getByText("报价明细").waitFor();
  expect(await seen()).toBe(0);
  await press(page, "从货品库带入");
  await page.getByRole("dialog").getByRole("button", { name: "带入" }).first().waitFor();
  expect(await seen()).toBe(0);
});

test("a change made on another computer is neither overwritten nor does it take what was typed here", async () => {
  const stored = quote({ items: [quoteItem({ name: "画册", price: 10, amount: 10 })], title: "春季画册" });
  const { service, page, shopId, changeElsewhere } = await openCloudShop({ quotes: [stored] });
  const held = () => service.records({ shopId, entity: "quotes" });
  await openMenu(page, "客户报价");
  await rowOf(page, "BJ2503010001").getByRole("button", { name: "修改" }).click();
  await page.getByLabel("跟进备注").fill("下周答复");
  // The other computer changes the title while the note is being typed here, so the two edits
  // touch different fields and can be joined.
  changeElsewhere({ quotes: [{ ...stored, title: "秋季画册" }] });

  await press(page, "保存报价单");
  await expect.poll(() => page.getByLabel("报价标题").inputValue()).toBe("秋季画册");
  // The first save is held back: the new title appears in the form, but the service still has an
  // empty note. The second save then stores both changes.
  expect(held()).toMatchObject([{ data: { title: "秋季画册", followUpNote: "" } }]);
  await press(page, "保存报价单");
  await page.getByText("报价单「秋季画册」已保存").waitFor();
  expect(held()).toMatchObject([{ data: { title: "秋季画册", followUpNote: "下周答复" } }]);

  // Both have changed the same: the user says which one counts.
  await page.getByLabel("报价标题").fill("春秋画册");
  // Spreading `stored` again means the other side now differs from the form in the title, which
  // was also typed here. Such a clash cannot be joined and has to be shown to the user.
  changeElsewhere({ quotes: [{ ...stored, title: "夏季画册" }] });
  await press(page, "保存报价单");
  await page.getByText("那边填的是：报价标题 夏季画册").waitFor();
  await press(page, "载入最新内容");
  expect(await page.getByLabel("报价标题").inputValue()).toBe("夏季画册");

  // With nothing typed, the page shows what the other computer has saved.
  changeElsewhere({ quotes: [{ ...stored, title: "冬季画册" }] });
  // The form was just reloaded and nothing has been typed since, so the incoming title may replace
  // the shown one without a question.
  await synchronise(page);
  await expect.poll(() => page.getByLabel("报价标题").inputValue()).toBe("冬季画册");
});

test("a job that was priced from the list becomes a quote at that price and cost", async () => {
  const cloth = product({ id: "prd_1", name: "自备布料", spec: "卷材", unit: "平方米", cost: 20 });
  const { service, page, shopId } = await openCloudShop({ products: [cloth] });
  await openMenu(page, "客户报价");
  await press(page, "算价");
  const dialog = page.getByRole("dialog", { name: "算价" });
  await dialog.getByLabel("计价规则").selectOption({ label: "写真海报（㎡）" });
  await dialog.getByRole("textbox", { name: "宽（mm）" }).fill("1200");
  await dialog.getByRole("textbox", { name: "高（mm）" }).fill("2400");
  await dialog.getByRole("textbox", { name: "数量" }).fill("4");
  await dialog.getByRole("combobox", { name: "关联货品" }).fill("自备布料");
  await page.getByRole("option", { name: "自备布料" }).click();
  // The price is read from the dialog before it closes and compared with the stored total, so the
  // test does not depend on the rule's actual rate.
  const total = await dialog.locator(".due strong").innerText();
  await dialog.getByRole("button", { name: "带入报价单" }).click();
  await page.getByText("已带入 1 项报价草稿，确认无误后点「保存」").waitFor();
  await press(page, "保存报价单");
  await page.getByText(/^报价单「.*」已保存$/).waitFor();
  // Area times the product's cost would be 1.2 × 2.4 × 4 × 20 = 230.40. The expected 237.31
  // differs from that, so the cost worked out in the dialog has to be carried over and not
  // recalculated from the product.
  expect(service.records({ shopId, entity: "quotes" })).toMatchObject([
    { data: { totalAmount: Number(total), costAmount: 237.31, items: [{ productId: "prd_1" }] } },
  ]);
});

test("a number that cannot be had is asked for again, and whoever leaves while the quote is saved stays away", async () => {
  const { service, page, shopId } = await openCloudShop();
  const stored = () => service.records({ shopId, entity: "quotes" });
  await openMenu(page, "客户报价");
  await press(page, "新建报价单");
  await page.getByLabel("项目名称").fill("名片");
  await page.getByLabel("报价", { exact: true }).fill("20");
  // Set just before saving, so the failure meets the request for a code that the save depends on.
  // Without a code nothing may be stored.
  service.answerNext({ path: "/sync/next-code", status: 500, body: { error: "busy", message: "服务忙" } });
  await press(page, "保存报价单");
  await page.getByText("报价单号生成失败：服务忙").waitFor();
  expect(stored()).toEqual([]);
  await press(page, "取号失败，点此重试");
  await page.getByText(/^BJ\d{10}$/).waitFor();

  // The push is held for 700 ms so that the menu is used while the save is still under way.
  service.answerNext({ path: "/sync/push", delayMs: 700 });
  await press(page, "生成报价预览");
  await openMenu(page, "客户报价");
  await expect.poll(stored).toHaveLength(1);
  await page.getByRole("cell", { name: /^BJ/ }).waitFor();
  // The heading is counted after the quote has arrived and its row is visible. By then a late jump
  // to the preview would have taken the list's heading away.
  expect(await page.getByRole("heading", { name: "客户报价" }).count()).toBe(1);
});
