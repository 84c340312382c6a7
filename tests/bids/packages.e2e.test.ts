/*
 * Drives the renderer in a browser through the comparison of three firms' offers: typing prices,
 * exporting PDF and Word, deleting, and settling edits that were made elsewhere. Except in the
 * last test, a local ledger is seeded with records, a user signs in, and the page is worked by its
 * visible labels. What counts is then checked on the page, in the stored records or in the
 * downloaded file. The constants between the tests are shared seed data, so a test that needs a
 * variation spreads a copy. The last test runs against a cloud shop, whose records can change
 * while the page is open.
 */
import { readFile } from "node:fs/promises";
import { strFromU8, unzipSync } from "fflate";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { AuditEntry } from "../../app/renderer/core/records/audit";
import type { BidPackage, BidSubject } from "../../app/renderer/core/records/bids";
import type { ImageRecord } from "../../app/renderer/core/records/image";
import type { Quote } from "../../app/renderer/core/records/quote";
import { bidCertificate, bidPackage, bidSubject } from "../../app/renderer/core/records/samples/bids";
import { product } from "../../app/renderer/core/records/samples/product";
import { newBidContract } from "../../app/renderer/documents/bids/contracts";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { withSlots } from "../../app/renderer/pages/bids/packages/packageList";
import { newPriceRow } from "../../app/renderer/pages/bids/packages/priceRows";
import { buildSlotQuote } from "../../app/renderer/pages/bids/packages/slotQuote";
import { openCloudShop, synchronise } from "../support/cloudShop";
import { openLedger, openMenu, readRecords, signIn, writeRecords } from "../support/localLedger";
import { press } from "../support/pageSteps";

const showPane = (page: Page, name: string) => page.getByRole("tab", { name }).click();

/**
 * A plain sheet of 400 by 300, the same size that `picture` declares, so that the record and the
 * drawing agree.
 */
const PAPER = `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300"><path fill="red" d="M0 0h400v300H0z"/></svg>`;
const picture = (id: string): ImageRecord => ({
  ...{ id, keyword: "", url: `data:image/svg+xml,${encodeURIComponent(PAPER)}`, source: "local" },
  ...{ width: 400, height: 300, bytes: 1, usedCount: 0, createdAt: "2025-03-01 08:00:00" },
});
/**
 * The id goes into the bank account, the certificate ids and the image ids, so no two firms share
 * one. The licence of firm a, for example, points to the image certimg_a-license. `fields` is
 * spread last and so overrides whatever stands before it, the certificates included.
 */
const firm = (id: string, name: string, fields: Partial<BidSubject> = {}) =>
  bidSubject({
    ...{ id, name, legalName: `${name}有限公司`, address: "星湖街 1 号", phone: "0512-1", bankName: "农商行" },
    ...{ bankAccount: `622200001234-${id}` },
    certs: (["license", "legalId", "accountPermit"] as const).map((kind) =>
      bidCertificate({ id: `${id}-${kind}`, kind, imageId: `certimg_${id}-${kind}` }),
    ),
    ...fields,
  });
/**
 * The third firm differs in having no bank name. The first test ends by following the link for
 * missing details to this firm's form.
 */
const firms = [firm("a", "蓝天图文"), firm("b", "启明印务"), firm("c", "金石广告", { bankName: "" })];
/**
 * Three firms with three certificates each make nine pictures in the order of the firms, so the
 * first is the business licence of firm a.
 */
const pictures = firms.flatMap(({ certs }) => certs.map(({ imageId }) => picture(imageId)));

test("offers of three firms are typed, checked, saved and exported with all their papers", async () => {
  // The first licence picture is held back from the ledger, so that the first full export has to
  // stop and name it.
  const [lost, ...others] = pictures;
  const { page, owner } = await openLedger({ bidSubjects: firms, images: others });
  await signIn(page, owner);
  await openMenu(page, "三方报价");
  await press(page, "新建三方报价");
  // Pressed with the project name still empty: the form must ask for it and stay open to be filled
  // in.
  await press(page, "创建并录入明细");
  await page.getByText("请填写项目名称（这份比价是给哪个项目用的）").waitFor();
  await page.getByLabel("项目名称").fill("校园/展板");
  await page.getByLabel("采购人 / 甲方").fill("启明小学");
  await press(page, "创建并录入明细");

  const { keyboard } = page;
  // Up to the end of the rows everything goes by keyboard. The steps therefore depend on the order
  // in which Tab reaches the fields and buttons of a row.
  await page.getByLabel("项目名称").last().focus();
  // A row is a name, a quantity and the unit prices of firms A, B and C.
  for (const [name, ...numbers] of [
    ["展板", "0.35", "12.5", "13", "14"],
    ["横幅", "2", "30", "30", "45"],
  ] as const) {
    await keyboard.type(name);
    // From the name, three Tabs pass two fields that stay as they are and land on the quantity.
    for (let tab = 0; tab < 3; tab++) await keyboard.press("Tab");
    for (const number of numbers) {
      await keyboard.type(number);
      await keyboard.press("Tab");
    }
    // Past the button that deletes the line, to the one that adds the next.
    await keyboard.press("Tab");
    await keyboard.press("Enter");
    // The next name must not be typed before the new row has the focus, or it would go elsewhere.
    // The field has to be both the last one and the focused one.
    await page.getByLabel("项目名称").last().and(page.locator(":focus")).waitFor();
  }
  // On the empty third row, Enter in the name field ends the entry: the focus goes to the export
  // button and no fourth row appears.
  await keyboard.press("Enter");
  await page.getByRole("button", { name: "导出完整包 PDF" }).and(page.locator(":focus")).waitFor();
  // A price without a name makes the left-over third row incomplete. Saving has to refuse it and
  // give its number, not drop the price silently.
  await page.getByLabel("A 家单价").last().fill("5");
  await press(page, "保存");
  await page.getByText("第 3 行有单价但没有项目名称，请补上名称或删掉这一行").waitFor();
  await page.getByRole("button", { name: "删除该行" }).last().click();
  await showPane(page, "比价看板");
  // The prices of the first row run from 12.5 to 14, which is 12% above the lowest; those of the
  // second from 30 to 45, which is 50% above. One row passes the mark of 30%.
  await page.getByText("1 行价差超过 30%", { exact: true }).waitFor();

  await press(page, "导出完整包 PDF");
  await page.getByText("取不到证照图片：蓝天图文的营业执照").first().waitFor();
  // The export stopped, but the prices were saved on the way: the package counts as priced and not
  // yet as exported.
  expect(await readRecords<BidPackage>(page, "bidPackages")).toMatchObject([{ status: "priced" }]);
  if (lost) await writeRecords(page, "images", [lost]);
  // The wait is set up before the click and awaited after it, because a download that starts in
  // between would otherwise be missed.
  const download = page.waitForEvent("download");
  await press(page, "导出完整包 PDF");
  // A slash cannot stand in a file name, so the pattern accepts one other character, or none, in
  // its place. The ten digits and dashes fit a date such as 2025-03-01.
  expect((await download).suggestedFilename()).toMatch(/^校园.?展板-完整包-[\d-]{10}\.pdf$/);
  // Cover, contents, three quotes, nine certificates
  await page.getByText("完整包 PDF 已导出（14 页）").waitFor();

  // Sorted by title, the quotes stand in the order of the firms, whatever order the store returns.
  // Firm A: 0.35 × 12.5 = 4.375, rounded to 4.38, plus 2 × 30 gives 64.38. Firm B: 4.55 + 60 =
  // 64.55. Firm C: 4.90 + 90 = 94.90.
  const quotes = (await readRecords<Quote>(page, "quotes")).sort((a, b) => (a.title < b.title ? -1 : 1));
  expect(quotes).toMatchObject([
    { title: "校园/展板 三方报价 A", customerName: "启明小学", issuer: { name: "蓝天图文" }, totalAmount: 64.38 },
    { items: [{ price: 13 }, { price: 30 }], totalAmount: 64.55 },
    { totalAmount: 94.9 },
  ]);
  // Polled, since the status may reach the store after the message reaches the page. The package
  // must also name the three quotes in the order of its firms.
  await expect
    .poll(() => readRecords<BidPackage>(page, "bidPackages"))
    .toMatchObject([{ status: "exported", quotes: quotes.map(({ id }) => ({ quoteId: id })) }]);
  // Exporting twice has changed nothing that the log would tell.
  const log = await readRecords<AuditEntry>(page, "auditLogs");
  expect(log.filter(({ entity }) => entity === "quote")).toHaveLength(3);

  // What was typed since is saved on the way to the firm that lacks something.
  await showPane(page, "报价明细");
  await page.getByLabel("C 家单价").first().fill("15");
  await press(page, "去补");
  await page.getByRole("dialog", { name: "编辑主体：金石广告" }).waitFor();
  const saved = await readRecords<Quote>(page, "quotes");
  // Firm C now asks 0.35 × 15 = 5.25 for the first row instead of 4.90, so its total goes from
  // 94.90 to 95.25. The sort by title makes `quotes[2]` the quote of firm C.
  expect(saved.find(({ id }) => id === quotes[2]?.id)).toMatchObject({ totalAmount: 95.25 });
});

const slots = withSlots(bidPackage({ id: "bj_1", subjectIds: ["a", "b", "c"] }), firms);
/**
 * The package names three quotes, but no quote in `stored` has the id "gone". That is how a
 * deleted second quote is staged.
 */
const priced = {
  ...slots,
  status: "priced" as const,
  quotes: slots.quotes.map((slot, index) => ({ ...slot, quoteId: ["qt_1", "gone", "qt_3"][index] ?? "" })),
};
/** The quote of a firm as the package has written it. */
const written = (slot: number, prices: readonly number[] = [10, 20, 30]) =>
  buildSlotQuote({
    ...{ pkg: priced, slot, existing: undefined, user: null, terms: "", now: priced.createdAt },
    ...{ id: priced.quotes[slot]?.quoteId ?? "", code: `BJ-${slot}` },
    rows: [{ ...newPriceRow(3), name: "展板", prices, lineIds: ["qi_0", "qi_1", "qi_2"] }],
  });
/**
 * Slot 1 is left out. A test that needs all three adds written(1), which gets the id "gone" and so
 * closes the gap. written(0) comes to 10.00 and written(2) to 30.00, the amounts that later tests
 * look for.
 */
const stored = [written(0), written(2)];

test("a package whose second quote was deleted keeps the other prices, and goes as a whole", async () => {
  const { page, owner } = await openLedger({ bidSubjects: firms, bidPackages: [priced], quotes: stored });
  await signIn(page, owner);
  await openMenu(page, "三方报价");
  await page.getByText("已出价 2/3 家").waitFor();
  await press(page, "打开");
  // A price is read from the firm's quote, so the box of the second firm is empty, while the first
  // and third keep 10 and 30 in their own places.
  const prices = page.getByLabel(/家单价/);
  expect(await prices.evaluateAll((boxes) => boxes.map((box) => (box as HTMLInputElement).value))).toEqual([
    "10",
    "",
    "30",
  ]);
  await press(page, "返回列表");
  await press(page, "删除");
  // The question counts the quotes that exist, two, and not the three that the package names.
  await page.getByText("会同时删除已生成的 2 条报价单").waitFor();
  await page.getByRole("dialog").getByRole("button", { name: "删除" }).click();
  await page.getByText("已删除报价包「宣传册印制」及其 2 条报价单").waitFor();
  // Both stores must end up empty: a quote left behind would belong to no package.
  expect([await readRecords(page, "bidPackages"), await readRecords(page, "quotes")]).toEqual([[], []]);
});

test("a discount that was given in the quote itself is taken back only after a question", async () => {
  const [first = written(0), ...others] = stored;
  // 90% of 10 is 9. Rate, total and remark differ from what the package would write, and they are
  // the three lines that the question lists.
  const agreed: Quote = { ...first, discountRate: 90, totalAmount: 9, remark: "最低 9 折" };
  const { page, owner } = await openLedger({
    ...{ bidSubjects: firms, bidPackages: [priced] },
    quotes: [agreed, written(1), ...others],
  });
  await signIn(page, owner);
  await openMenu(page, "三方报价");
  await press(page, "打开");
  // Reads the store afresh on each call, so the same helper serves before and after the rewrite.
  const held = async () => (await readRecords<Quote>(page, "quotes")).find(({ id }) => id === first.id);
  const question = page.getByRole("dialog", { name: "会改掉「客户报价」里的修改" });
  await press(page, "导出三家 PDF");
  // The export writes the quotes too, so it has to ask the same question as saving does.
  expect(await question.getByRole("listitem").allInnerTexts()).toEqual([
    "报价合计 9.00 → 10.00",
    "协议折扣 9 折 → 不打折",
    "内部备注 最低 9 折 → （空）",
  ]);
  await question.getByRole("button", { name: "取消" }).click();
  // A cancelled question is no consent, so the next save has to ask again.
  await press(page, "保存");
  await question.waitFor();
  // Compared with toEqual, so that a change to any field of the quote would show, not just to the
  // three that were listed.
  expect(await held()).toEqual(agreed);

  // Whoever leaves instead has not agreed, and can come back to the package.
  await page.reload();
  await openMenu(page, "三方报价");
  await press(page, "打开");
  await press(page, "保存");
  await press(page, "按报价包重写");
  await page.getByText("已保存：3 家报价单已更新").waitFor();
  // A rate of 100 means no discount, so the total is back from 9 to 10.
  expect(await held()).toMatchObject({ discountRate: 100, totalAmount: 10 });
  const download = page.waitForEvent("download");
  // The quote now agrees with the package, so no question may come up here; it would hold back the
  // download.
  await press(page, "导出三家 PDF");
  await download;
});

test("each firm's contract has its own lines, and the one that is deleted goes", async () => {
  // One contract each for the first and third slot, the two firms whose quotes are in the ledger.
  const contracts = [0, 2].map((slotIndex) => ({
    ...newBidContract(priced),
    slotIndex,
    contractNo: `HT-${slotIndex}`,
  }));
  const pkg = { ...priced, contracts };
  const { page, owner } = await openLedger({ bidSubjects: firms, bidPackages: [pkg], quotes: stored });
  await signIn(page, owner);
  await openMenu(page, "三方报价");
  await press(page, "打开");
  await showPane(page, "合同");
  await page.getByRole("group", { name: "选择合同" }).getByRole("button", { name: /HT-2/ }).click();
  const download = page.waitForEvent("download");
  await press(page, "导出这份 Word");
  // A Word file is a zip archive with its text in word/document.xml. path() waits until the
  // download is complete.
  const { "word/document.xml": text } = unzipSync(await readFile(await (await download).path()));
  // With the `s` flag the dot crosses line breaks, so the lookahead rejects the first firm's name
  // anywhere in the text. After that the third firm must come before its amount of 30.00. A
  // missing entry becomes an empty text, which fails as well.
  expect(strFromU8(text ?? new Uint8Array())).toMatch(/^(?!.*蓝天图文).*金石广告.*30\.00/s);

  await page.getByRole("group", { name: "选择合同" }).getByRole("button", { name: /HT-0/ }).click();
  await press(page, "删除这份");
  await page.getByRole("dialog").getByRole("button", { name: "删除" }).click();
  await press(page, "保存");
  await page.getByText(/^已保存/).waitFor();
  // toMatchObject compares the length of arrays too, so a contract HT-0 that stayed would fail
  // here.
  expect(await readRecords<BidPackage>(page, "bidPackages")).toMatchObject([{ contracts: [{ contractNo: "HT-2" }] }]);
  await expect
    .poll(async () => (await readRecords<AuditEntry>(page, "auditLogs")).map(({ summary }) => summary))
    .toContainEqual(expect.stringMatching(/^删除合同：.*HT-0$/));
});

test("staff without these rights neither delete a package nor learn what its lines cost the shop", async () => {
  // The first login may work on bid documents and has no other right; the second has none at all.
  const logins = [
    { username: "xiaolin", password: "lin-2025", caps: ["manageBidDocs" as const] },
    { username: "xiaowu", password: "wu-2025", caps: [] },
  ];
  const users = await Promise.all(
    logins.map((login) =>
      buildLocalUser({ ...login, name: login.username, role: "staff", phone: "", remark: "", active: true }),
    ),
  );
  // The product has the name of the package's row and costs 20, more than the 10 that firm A asks.
  // A warning about cost would thus have its reason, and its absence is due to the missing right.
  const products = [product({ name: "展板", cost: 20 })];
  const bidPackages = [{ ...priced, contracts: [newBidContract(priced)] }];
  const records = { users, products, bidSubjects: firms, bidPackages, quotes: stored };
  const { page, owner } = await openLedger(records);
  const [clerk = owner, other = owner] = logins;
  await signIn(page, clerk);
  await openMenu(page, "三方报价");
  await page.getByText("已出价 2/3 家").waitFor();
  // count() does not wait. The text before it has to be there first, or a page still loading would
  // pass for one without the button.
  expect(await page.getByRole("button", { name: "删除" }).count()).toBe(0);
  await press(page, "打开");
  await showPane(page, "比价看板");
  await page.getByText("价差异常").waitFor();
  expect(await page.getByText("低于成本").count()).toBe(0);
  await showPane(page, "合同");
  await page.getByText("合同（1 份）").waitFor();
  expect(await page.getByRole("button", { name: "删除这份" }).count()).toBe(0);

  // The same records in a ledger of their own, so that the second login starts without the clerk's
  // session.
  const { page: next } = await openLedger(records);
  await signIn(next, other);
  expect(await next.getByRole("navigation").getByText("三方报价").count()).toBe(0);
});

test("whoever saves a package that another computer has changed is asked whose prices count", async () => {
  // With written(1) added, the package has all its quotes, and a save reports three of them.
  const records = { bid_subjects: firms, quotes: [...stored, written(1)], bid_packages: [priced] };
  const { service, page, shopId, changeElsewhere } = await openCloudShop(records);
  await openMenu(page, "三方报价");
  await press(page, "打开");
  const price = page.getByLabel("A 家单价");
  // Writes the first firm's quote as another computer would. Slot 0 reads the first price of the
  // list, so one number is enough.
  const changePrice = (to: number) => changeElsewhere({ quotes: [written(0, [to])] });
  // As long as nothing is typed, the page keeps up.
  changePrice(10.5);
  await synchronise(page);
  await expect.poll(() => price.inputValue()).toBe("10.5");

  await price.fill("11");
  // Unlike the other changes this one is not followed by synchronise(), so that the save is what
  // meets the conflict.
  changePrice(12);

  await press(page, "保存");
  await page.getByText("这个报价包刚在别处改过").waitFor();
  // The refused save must leave the typed 11 in place. Loading the newest content is what replaces
  // it with 12.
  expect(await price.inputValue()).toBe("11");
  await press(page, "载入最新内容");
  await page.getByText("这个报价包刚在别处改过").waitFor({ state: "detached" });
  expect(await price.inputValue()).toBe("12");

  // Whoever types the contract gets the price that another types meanwhile, and nobody is asked.
  await showPane(page, "合同");
  await press(page, "新建政府采购合同");
  changePrice(13);
  await synchronise(page);
  await page.getByText("金额取乙方报价合计（13.00）").waitFor();
  await press(page, "保存");
  await page.getByText("已保存：3 家报价单已更新").waitFor();
  // Reads from the service and not from the page, which proves that the save has arrived there.
  const held = (entity: "bid_packages" | "quotes") => service.records({ shopId, entity }).map(({ data }) => data);
  expect(held("bid_packages")).toMatchObject([{ contracts: [{ template: "gov-print" }] }]);
  // Saving the contract must not put an older price back over the 13.
  expect(held("quotes")).toContainEqual(expect.objectContaining({ id: "qt_1", totalAmount: 13 }));
});
