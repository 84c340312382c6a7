/*
 * Checks the expiry rules for certificates, their summary, the masking of numbers, the letterhead
 * a quote keeps and the price range of a package. Sample builders fill in whatever a test does not
 * name, so each test states only the fields it turns on. The date is passed in, never read from
 * the clock.
 */
import { expect, test } from "vitest";
import { bidCertificate, bidPackage, bidSubject } from "../records/samples/bids";
import { quote } from "../records/samples/quote";
import * as subjects from "./bidSubjects";
import { certAlertSummary, certAlertText, certExpiryStatus, isCertExpired } from "./certAlerts";

/**
 * The warning limit is counted from here: 45 days later is 2026-02-19, still "soon", and the next
 * day is "ok".
 */
const TODAY = "2026-01-05";

// The two functions may disagree. "2025-02-30" is no real day, so its level stays "ok", yet as
// text it sorts before today and counts as expired. "2026-01-05 08:00" sorts after today, being
// longer.
test.each([
  ["", "ok", "营业执照 未填有效期（按长期有效处理）", false],
  ["2026-01-04", "expired", "营业执照 已过期 1 天（有效期至 2026-01-04）", true],
  ["2026-01-05", "soon", "营业执照 今天到期，请尽快换新", false],
  ["2026-02-19", "soon", "营业执照 还有 45 天到期（2026-02-19）", false],
  ["2026-02-20", "ok", "营业执照 有效期至 2026-02-20", false],
  ["2025-02-30", "ok", "营业执照有效期填写有误：2025-02-30", true],
  ["2026-01-05 08:00", "ok", "营业执照有效期填写有误：2026-01-05 08:00", false],
])("a certificate valid to %j is %s", (validTo, level, text, isExpired) => {
  const cert = bidCertificate({ validTo });
  expect(certExpiryStatus(cert, TODAY)).toMatchObject({ level, text });
  expect(isCertExpired(cert, TODAY)).toBe(isExpired);
});

test("the alerts name the longest overdue first and count the entities", () => {
  const certs = ["2026-01-20", "2026-01-01", "2025-12-01", "2027-01-01"].map((validTo) => bidCertificate({ validTo }));
  const summary = certAlertSummary([bidSubject(), bidSubject({ name: " ", certs })], TODAY);
  expect(summary.items.map(({ validTo }) => validTo)).toEqual(["2025-12-01", "2026-01-01", "2026-01-20"]);
  // A blank short name gives way to the full one.
  expect(summary.items[0]?.subjectName).toBe("蓝天图文制作有限公司");
  expect(certAlertText(summary)).toBe("2 张证照已过期（出包会被拦住），1 张 45 天内到期，涉及 1 家主体。");
  expect(certAlertText(certAlertSummary([bidSubject()], TODAY))).toBe("");
});

// Above 8 characters four stay readable at each end, otherwise one: 18 digits become 4 + 10 stars
// + 4. For accounts the groups are rounded up, so 19 digits give four groups of stars.
test.each([
  [subjects.maskIdNo, " 110101199003070011 ", "1101**********0011"],
  [subjects.maskIdNo, "12345678", "1******8"],
  [subjects.maskIdNo, "12", "12"],
  [subjects.maskIdNo, "1", "1"],
  [subjects.maskIdNo, "1101**0011", "1101**0011"],
  [subjects.maskBankAccount, "6222 0000 1234", "**** **** 1234"],
  [subjects.maskBankAccount, "6222000012341234567", "**** **** **** **** 4567"],
  [subjects.maskBankAccount, "1234", "****"],
  [subjects.maskBankAccount, " ", ""],
])("%o shows %j as %j", (mask, number, shown) => {
  expect(mask(number)).toBe(shown);
});

test("an entity says what it lacks, and lends its letterhead as it is now", () => {
  const subject = bidSubject({ name: "", contactPhone: "0512-1", bankName: "农商行", bankBranch: "城东支行" });
  expect(subjects.bidSubjectMissingFields(subject)).toEqual([
    "主体简称",
    "统一社会信用代码（18 位）",
    "法定代表人",
    "注册地址",
    "联系电话",
    "银行账号",
    "证照图片",
  ]);
  expect(subjects.buildQuoteIssuer(subject)).toMatchObject({
    name: "蓝天图文制作有限公司",
    phone: "0512-1",
    bankName: "农商行 城东支行",
  });
  expect(subjects.bidSubjectLabel({ ...subject, creditCode: "91320500ma1abc2d3x" })).toBe(
    "蓝天图文制作有限公司 · …BC2D3X · 农商行 城东支行",
  );
});

// A slot whose quote id matches no quote counts as missing and does not touch the range.
test("a package's prices leave out quotes that are gone", () => {
  const slot = (quoteId: string) => ({
    subjectId: "",
    quoteId,
    label: "",
    issuer: subjects.buildQuoteIssuer(bidSubject()),
  });
  const quotes = [quote({ id: "a", totalAmount: 1200 }), quote({ id: "b", totalAmount: 980.5 })];
  const summary = (...ids: string[]) => subjects.bidPackagePriceSummary(bidPackage({ quotes: ids.map(slot) }), quotes);
  expect(summary("a", "b", "gone")).toEqual({ slots: 3, priced: 2, missing: 1, min: 980.5, max: 1200 });
  expect(summary("")).toEqual({ slots: 1, priced: 0, missing: 1, min: 0, max: 0 });
  // Index 26 starts the second letter: 26 / 26 − 1 = 0 gives "A" in front of "A". Negative indexes
  // become 0, fractions are cut.
  expect([0, 25, 26, 27, -3, 2.7].map(subjects.slotLetter)).toEqual(["A", "Z", "AA", "AB", "A", "C"]);
});
