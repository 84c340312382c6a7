/*
 * Walks through the library of bidding companies: adding one from a licence that is read, guarding
 * its sensitive numbers, and merging what two computers save. The first two tests use a local
 * ledger and the last a cloud service with two pages. The helpers find fields inside the open
 * dialog and rows by their text, so a test has to open a company before it fills anything in.
 * Stored records are read back after the dialog has closed.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, todayDate } from "../../app/renderer/core/basics/dates";
import type { AuditEntry } from "../../app/renderer/core/records/audit";
import type { BidSubject } from "../../app/renderer/core/records/bids";
import type { ImageRecord } from "../../app/renderer/core/records/image";
import { bidCertificate, bidPackage, bidSubject } from "../../app/renderer/core/records/samples/bids";
import { buildLocalUser } from "../../app/renderer/local/localUsers";
import { openCloudShop, openComputer } from "../support/cloudShop";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";
import { press, rowOf } from "../support/pageSteps";

/**
 * Printed on the drawn licence and expected back in the stored company, so the reading is tested
 * from the pixels to the record.
 */
const CODE = "91350100M000100Y43";
/**
 * Seeded into companies and then looked for: the owner gets to see the account number, while for
 * staff neither number may appear on the page.
 */
const SECRETS = { legalIdNo: "110101199003070699", bankAccount: "6222031234567890123" };

/**
 * By default a label also matches on a part of its text; `exact` keeps similar labels apart.
 */
const box = (page: Page, name: string) => page.getByRole("dialog").getByLabel(name, { exact: true });
const edit = (page: Page, text: string) => rowOf(page, text).getByRole("button", { name: "编辑" }).click();

/**
 * The dialog closes when the company is saved, so the store can be read afterwards. A refused save
 * leaves it open and would time out here, so tests that expect a refusal press the button
 * themselves.
 */
async function save(page: Page) {
  await press(page, "保存主体");
  await page.getByRole("dialog").waitFor({ state: "detached" });
}

/** As on an old computer, a picture takes its time. */
const slowPictures = (page: Page) =>
  page.evaluate(() => {
    // The original is kept and called with the image as `this`, which needs a `function`; an arrow
    // function would not receive it. The change lasts until the page is loaded anew, and must be
    // made before the file is chosen.
    const { decode } = Image.prototype;
    Image.prototype.decode = async function () {
      await new Promise((done) => setTimeout(done, 500));
      return decode.call(this);
    };
  });

/** A licence of which only the code is printed. */
async function drawLicence(page: Page) {
  // Drawn in the page, where a canvas is at hand. What follows the comma of the data URL is the
  // base64 text, from which the buffer is made.
  const base64 = await page.evaluate((code) => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 900, height: 300 });
    const surface = canvas.getContext("2d");
    if (surface) {
      // A new canvas is transparent; the white ground gives the black code its contrast.
      surface.fillStyle = "#fff";
      surface.fillRect(0, 0, 900, 300);
      surface.fillStyle = "#000";
      surface.font = "48px sans-serif";
      surface.fillText(code, 120, 160);
    }
    return canvas.toDataURL("image/png").split(",")[1] ?? "";
  }, CODE);
  return { name: "licence.png", mimeType: "image/png", buffer: Buffer.from(base64, "base64") };
}

test("a company comes in with the licence that was read, and its picture is offered for no order", async () => {
  const attached = { ...{ keyword: "旧执照", url: "data:image/gif;base64,R0lGODlhAQABAAAAACw=", source: "local" } };
  // img_old hangs on the old company's certificate and img_flyer on nothing. Both have the same
  // keyword, so only that difference can decide which is offered later.
  const images = ["img_old", "img_flyer"].map((id) => ({ id, ...attached, width: 1, height: 1, usedCount: 0 }));
  const old = bidSubject({ id: "old", name: "老店", certs: [bidCertificate({ imageId: "img_old" })], ...SECRETS });
  // Uses the old company, so that the question before its deletion has a package to count.
  const bidPackages = [bidPackage({ subjectIds: [old.id] })];
  const { page, owner } = await openLedger({ images, bidSubjects: [old], bidPackages });
  await signIn(page, owner);
  await openMenu(page, "投标主体库");

  await press(page, "新增主体");
  await press(page, "保存主体");
  await page.getByText("请至少填写主体简称或营业执照全称").waitFor();
  await box(page, "主体简称").fill("蓝天图文二店");
  await press(page, "加一张证照");
  await slowPictures(page);
  await page.locator("input[type=file]").setInputFiles(await drawLicence(page));
  // isDisabled() looks once and does not wait. The half second added to decoding keeps the picture
  // in work at this moment, when a save would store the company without it.
  expect(await page.getByRole("button", { name: "保存主体" }).isDisabled()).toBe(true);
  await page.getByText(`统一社会信用代码：${CODE}`).waitFor();
  await press(page, "填入表单");
  // Yesterday has expired on whatever day the test runs.
  await box(page, "证照有效期").fill(addDays(todayDate(), -1));
  await page.getByText("这张证照已过期").waitFor();
  await save(page);
  await rowOf(page, "蓝天图文二店").getByText("1 张过期").waitFor();
  await press(page, "只看有问题的");
  expect(await page.locator(".records > tbody > tr").count()).toBe(1);
  const subjects = await readRecords<BidSubject>(page, "bidSubjects");
  // The image id is generated, so the pattern asks only that it is not empty.
  expect(subjects.find(({ id }) => id !== "old")).toMatchObject({
    creditCode: CODE,
    certs: [{ kind: "license", no: CODE, imageId: expect.stringMatching(/./) }],
  });

  await press(page, "显示全部主体");
  await edit(page, "老店");
  expect(await box(page, "银行账号").inputValue()).toBe(SECRETS.bankAccount);
  // Opening the form has shown the account number, and that must leave an entry in the log. It may
  // be written a little later, hence the poll.
  await expect
    .poll(async () => (await readRecords<AuditEntry>(page, "auditLogs")).map(({ summary }) => summary))
    .toContain("查看投标主体敏感信息（法人身份证号 / 银行账号）：老店");
  await press(page, "取消");
  await rowOf(page, "老店").getByRole("button", { name: "删除" }).click();
  await page.getByText("有 1 个三方报价包在用它").waitFor();
  await press(page, "取消");

  // Three pictures are stored: the two seeded ones and the new licence. The order's picker offers
  // just one, the flyer, because the other two belong to certificates.
  expect(await readRecords<ImageRecord>(page, "images")).toHaveLength(3);
  await openMenu(page, "记账开单");
  await page.getByRole("button", { name: "配图" }).first().click();
  await press(page, "本店图库");
  await page.getByText("全部图片素材（1 张）").waitFor();
});

test("staff read no whole number, change none and delete no company; without the right there is no page", async () => {
  const login = (username: string) => ({ username, password: "lin-2025" });
  // Only the first login gets the right to work on bid documents.
  const users = await Promise.all(
    [login("xiaolin"), login("xiaowang")].map((staff, index) =>
      buildLocalUser({
        ...{ ...staff, name: staff.username, role: "staff", phone: "", remark: "", active: true },
        caps: index === 0 ? ["manageBidDocs"] : [],
      }),
    ),
  );
  const card = bidCertificate({ kind: "legalId", no: SECRETS.legalIdNo });
  const subject = bidSubject({ ...SECRETS, certs: [card] });
  const { page } = await openLedger({ users, bidSubjects: [subject] });
  await signIn(page, login("xiaolin"));
  await openMenu(page, "投标主体库");
  await edit(page, subject.name);
  // What stands in input fields is not part of innerText, so their values are collected separately
  // and both are searched.
  const shown = await page
    .locator("input")
    .evaluateAll((inputs) => inputs.map((input) => (input as HTMLInputElement).value));
  for (const secret of Object.values(SECRETS)) {
    expect(shown.join() + (await page.locator("body").innerText())).not.toContain(secret);
  }
  await box(page, "联系电话").fill("0512-1");
  await save(page);
  const [stored] = await readRecords<BidSubject>(page, "bidSubjects");
  // The form did not show the numbers whole, yet saving it must not overwrite them: the phone
  // changes and both numbers stay complete.
  expect(stored).toMatchObject({ ...SECRETS, phone: "0512-1", certs: [card] });

  expect(await page.getByRole("button", { name: "删除" }).count()).toBe(0);
  await page.getByRole("button", { name: "退出登录" }).click();
  await page.getByLabel("用户名").waitFor();
  await signIn(page, login("xiaowang"));
  expect(await page.getByRole("navigation").getByText("投标主体库").count()).toBe(0);
});

test("of two computers that save one company, the second hears of it, and nothing is lost", async () => {
  const subject = bidSubject({ certs: [bidCertificate()] });
  const { service, page, shopId } = await openCloudShop({ bid_subjects: [subject] });
  const { page: other } = await openComputer(service);
  // Both computers open the company and add a certificate before either saves, so both start from
  // the same state.
  for (const each of [page, other]) {
    await openMenu(each, "投标主体库");
    await edit(each, subject.name);
    await press(each, "加一张证照");
  }
  await box(page, "证件编号").last().fill("first");
  await save(page);

  await box(other, "证件编号").last().fill("second");
  await box(other, "联系人").fill("小林");
  await press(other, "保存主体");
  // The first press is answered with a notice, and the dialog stays open with what was typed. The
  // second press goes through.
  await other.getByRole("dialog").getByText("刚在另一台设备上改过").waitFor();
  await save(other);
  const [stored] = service.records({ shopId, entity: "bid_subjects" });
  // The sample's certificate comes first, then the own one, then the one from the other computer.
  // `{}` matches any object, while the length of three is checked.
  expect(stored?.data).toMatchObject({ contact: "小林", certs: [{}, { no: "second" }, { no: "first" }] });
});
