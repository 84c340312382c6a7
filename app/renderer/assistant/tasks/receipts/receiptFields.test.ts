/*
 * Holds the rules for reading receipts to short sample texts: amount, date, party, method, number
 * and whether a bill was paid. Most cases go through one helper that parses a text as a bill
 * unless told otherwise. The later ones merge a service's answer into such a reading, and decide
 * from the question or the picture's text whether a file is a bill or a payment at all.
 */
import { expect, test } from "vitest";
import { payMethodFromText } from "../../../core/reading/payMethodText";
import type { ReceiptField } from "../../answers/assistantReply";
import { tidyPictureText } from "./pictureText";
import { mergeReceiptFields, parseReceiptText, type ReceiptFields } from "./receiptFields";
import { type ReceiptKind, receiptKindFromText, receiptKindOfPicture } from "./receiptKind";

/**
 * Days without a year are resolved against this day, so it must stay fixed: 12月28日 becomes
 * 2025-12-28, while 1月12日, only two days ahead, stays in 2026.
 */
const TODAY = "2026-01-10";
const read = (text: string, kind: ReceiptKind = "expense") => parseReceiptText(text, kind, TODAY);

// The third column is given where the amount must be marked unsure. With a total of 500.00 and
// 480.00 paid, the total stands but is doubtful; once 优惠 explains the gap, 480 is taken without
// doubt. Cash works the other way: 50.00 received less 5.00 change gives 45. In "合计 3 45.00" the
// bare 3 passes for a count, but might be a torn figure.
test.each<[string, number | null, ReceiptField[]?]>([
  ["合计 ¥1,280.50", 1280.5],
  ["金额：12，000元", 12000],
  ["优惠券 ¥0.00 礼品 ¥35", 35, ["amount"]],
  ["合计 12,000,000.00", null],
  ["合计 5,600.00", 5600],
  ["运费 ¥35.00 保价费 ¥2.00 应付 ¥37.00", 35, ["amount"]],
  ["合计 3 件 45.00", 45],
  ["合计数量：3 合计金额：45.00", 45],
  ["合计 3 件", null],
  ["合计 3 45.00", 45, ["amount"]],
  ["合 计 ¥884.96 ¥115.04 价税合计（大写） 壹仟圆整 （小写） ¥1000.00", 1000],
  ["应收：45.00 实收：50.00 找零：5.00", 45],
  ["合计：500.00 优惠：20.00 实付：480.00", 480],
  ["合计：500.00 实付：480.00", 500, ["amount"]],
  ["收入人民币3,200.00元，余额25,310.55元", 3200],
  ["零钱余额 ¥3,000.00 已收款 ¥148.00", 148],
  ["二维码收款 +1480.00", 1480],
  ["二维码收款 +1480.00 二维码收款 +20.00", 1480, ["amount"]],
  ["复印纸 12 箱", null],
])("the amount of %j is %s", (text, amount, unsure = []) => {
  // Such short texts often leave the method or the settlement open as well, so other unsure fields
  // are filtered out before comparing.
  const fields = read(text);
  expect([fields.amount, fields.unsure.filter((field) => field === "amount")]).toEqual([amount, unsure]);
});

// The first whole date found decides: in "1999-01-01 20250305" the joined digits are not tried
// once 1999 has matched and been refused. Only dates of month and day are still looked for after
// that, which is why 1月5日 is found.
test.each([
  ["2024年3月5日", "2024-03-05"],
  ["开票日期： 2025 年 12 月 28 日", "2025-12-28"],
  ["3月5日", "2025-03-05"],
  ["1月12日", "2026-01-12"],
  ["12月28日", "2025-12-28"],
  ["2025-02-31", null],
  ["2月31日", null],
  ["1999-01-01 20250305", null],
  ["1999-01-01 1月5日", "2026-01-05"],
  ["流水 20250305", "2025-03-05"],
])("%s, read in January, is %s", (text, date) => {
  expect(read(text).date).toBe(date);
});

test("a transfer counts on the day on which it was taken", () => {
  // The text from 收款时间 onwards is searched first, so the 9th wins although the 8th stands earlier.
  const text = "转账时间 2026年1月8日 23:50 收款时间 2026年1月9日 08:00";
  expect(read(text, "payment").date).toBe("2026-01-09");
});

// A label counts only with a name behind it: 付款方 in 付款方式 is passed over, and an account number is
// skipped for having no letter. An invoice labels both sides 名称, so the last one, the seller, is
// expected.
test.each<[ReceiptKind, string, string]>([
  ["payment", "付款方式：零钱通 付款方：启明小学", "启明小学"],
  ["payment", "付款方信息 名称：启明小学 账号 6222", "启明小学"],
  ["payment", "付款人户名 滨江设计院 收款人户名 晨光图文", "滨江设计院"],
  ["payment", "二维码收款-来自启明小学\n+20.00", "启明小学"],
  ["payment", "付款方留言 期末试卷", ""],
  ["payment", "客户服务热线 95588 来自微信", ""],
  ["payment", "付款账户：6222020000012345", ""],
  ["expense", "收款方式：现金\n商家：晨光文具店", "晨光文具店"],
  ["expense", "恒丰纸业销售单\n合计 ¥305.00", "恒丰纸业"],
  ["expense", "付款人户名 晨光图文 收款人户名 滨江物业", "滨江物业"],
  ["expense", "欢迎光临\n晨光文具店\n合计 45.00", "晨光文具店"],
  ["expense", "发票\n买\t名称：启明图文快印店\t售\t名称：恒丰纸业有限公司\n项目名称\t金额", "恒丰纸业有限公司"],
])("the other side of a %s %j is %j", (kind, text, party) => {
  expect(read(text, kind).party).toBe(party);
});

// Lookalikes must not name a method: 找零钱 is change and not the 零钱 of a wallet, and the buyer's
// bank on an invoice gives way to 现金.
test.each([
  ["你已收款，资金已存入零钱 转账时间 1月5日", "微信"],
  ["付款方式 余额宝 转账备注", "支付宝"],
  ["购方开户银行：建设银行滨江支行 现金", "现金"],
  ["实收 50.00 找零钱 5.00", ""],
])("%j was paid with %j", (text, payMethod) => {
  expect(read(text).payMethod).toBe(payMethod);
});

test.each([
  ["WX 转账", "微信"],
  ["Alipay", "支付宝"],
  ["zfb付的", "支付宝"],
  ["银 行 汇 款", "银行转账"],
  ["", ""],
])("the words %j name the method %j", (text, payMethod) => {
  expect(payMethodFromText(text)).toBe(payMethod);
});

// As this computer reads them off pictures.
test.each<[string, ReceiptKind, string, Partial<ReceiptFields>]>([
  [
    "a transfer by chat",
    "payment",
    "你已收款，资金已存入零钱\nY1,480.00\n零钱余额\n收款时间     2026年1月9日 09:03:12",
    { amount: 1480, date: "2026-01-09", party: "", payMethod: "微信", unsure: [] },
  ],
  [
    "letters far apart",
    "payment",
    "付款 方 ; 届 明 小 学\n金额 ¥5, 600.00\n支付 宝",
    { amount: 5600, party: "届明小学", payMethod: "支付宝" },
  ],
  [
    "a bank's message",
    "payment",
    "您尾号3311的账户1月8日15:42收入人民\n币3,200.00元，对方户名: 华美广告有限公\n司，余额25,310.55元。 【建设银行】",
    { amount: 3200, date: "2026-01-08", party: "华美广告有限公司", payMethod: "银行转账" },
  ],
  [
    "a photographed invoice",
    "expense",
    "增值税电子普通发票\n名 ， 称: 晨光图文快印店\n购买方 纳税人识别号: 92440101MA0001\n|人 i+ Y283.19 Y36.81\n价税合计 (KB) 2ERBTE (NB) Y320.00\n名 称: 滨江供电有限公司\n销售方 纳税人识别号: 91440101MA0002",
    { amount: 320, party: "滨江供电有限公司", unsure: ["payMethod", "settled"] },
  ],
  ["a point in place of the comma", "payment", "+3.000.00\n对方户名 滨江设计院", { amount: 3000, party: "滨江设计院" }],
  [
    "a shop's receipt",
    "expense",
    "晨光文具 店\n单号: XS20260108001\n日期: 2026-01-08 15:22\nA4复印纸 2 18.00 36.00\n合计3 + 45.00\n实收 50.00 找零 5.00\n支付方式: 现金",
    { amount: 45, party: "晨光文具店", payMethod: "现金", category: "办公耗材", invoiceNo: "XS20260108001" },
  ],
])("%s", (_, kind, text, fields) => {
  // The corrections run before the rules, as they do for real pictures: "+3.000.00" turns into
  // "+3,000.00" and then reads as 3000. Only the fields that a case lists are compared.
  expect(read(tidyPictureText(text), kind)).toMatchObject(fields);
});

// A bill that says nothing of payment counts as unpaid and unsure. Words for unpaid are tested
// first, since 未付清 also contains 付清, which alone would mean paid.
test.each<[string, boolean, isUnsure?: boolean]>([
  ["送货单 合计 20.00 未付", false],
  ["送货单 合计 20.00", false, true],
  ["送货单 实收数量 3 回单联 合计 20.00 微信：13800001111", false, true],
  ["合计 20.00 付款方式：月结", false],
  ["合计 20.00 付款方式：现金", true],
  ["合计 20.00 已付清", true],
  ["合计 20.00 未付清", false],
])("whether the bill %j was paid: %s", (text, settled, isUnsure = false) => {
  const fields = read(text);
  expect([fields.settled, fields.unsure.includes("settled")]).toEqual([settled, isUnsure]);
  // Whatever else stands on it.
  expect(read(text, "payment").settled).toBe(true);
  // The service's true cannot turn an unpaid bill into a paid one; it leaves the local finding as
  // it is.
  expect(mergeReceiptFields(fields, { settled: true }, "expense").settled).toBe(settled);
});

// A long number may run on in the next line, so 18 and 10 digits are joined into one. The 2027 of
// a date is not, because 年 follows it.
test.each([
  ["松鹤纸业 送货单 No 0012873 日期 2027年1月2日", "0012873"],
  ["转账单号 100005000120270102\n0118273645\n备注", "1000050001202701020118273645"],
  ["转账单号 100005000120270102 2027年1月2日", "100005000120270102"],
])("the number of %j is %s", (text, number) => expect(read(text).invoiceNo).toBe(number));

test("the service's reading goes over the rules only where it can be true", () => {
  const local = read("商家：晨光文具店 合计 45.00 现金 2026-01-08");
  const merge = (answer: object) => mergeReceiptFields(local, answer as Record<string, unknown>, "expense");
  const wrong = {
    amount: "60",
    date: "2020-01-01",
    party: " ",
    payMethod: 3,
    category: "零食",
    settled: "是",
    note: [],
  };
  // An answer with nothing usable must leave the local reading unchanged, its unsure list
  // included. An amount of -1 fails because amounts have to be above 0.
  expect([merge({}), merge(wrong), merge({ amount: -1 })]).toEqual([local, local, local]);
  // 54.001 is rounded to 54 and replaces 45, but the two readings differ, so the amount becomes
  // unsure. The plain false for settled removes the doubt that the local text had left there.
  expect(merge({ amount: 54.001, party: "晨光文具", settled: false, note: " 含税 " })).toMatchObject({
    amount: 54,
    party: "晨光文具",
    payMethod: "现金",
    settled: false,
    note: "含税",
    unsure: ["amount"],
  });
});

// 收款 followed by 方 names the payee of a bill, so the second question is an expense and no payment.
test.each([
  ["这张收款截图", "payment"],
  ["发票记一笔，收款方恒丰纸业", "expense"],
  ["收款码怎么设置", null],
  ["打印这张发票", null],
  ["帮我看看", null],
])("a file sent with %j is %s", (question, kind) => {
  expect(receiptKindFromText(question)).toBe(kind);
});

test.each([
  ["老王付的", "来自 老王广告 +4784.88 付款方 老王广告 转账单号 1000050101", "payment"],
  ["买纸的", "恒丰纸业销售单 A4复印纸 10包 18.50 185.00 合计 ¥305.00", "expense"],
  ["打印两份", "恒丰纸业销售单 合计 ¥305.00", null],
  ["照这个做", "收据 No. 0001 今收到 交来 元", null],
  ["", "校庆海报 全场 8.80 起", null],
])("a picture sent with %j that reads %j is %s", (question, text, kind) => {
  // The text goes first here, though the table lists the question first; both are strings, so a
  // swap would still compile. The question can only veto, as 打印 does, while the text needs a
  // figure with cents and a telling word.
  expect(receiptKindOfPicture(text, question)).toBe(kind);
});
