/*
 * Runs `analyzeReceiptFile` on texts that stand in for recognised pictures, with a service started
 * afresh for each test and a user signed in to it. The image reader is mocked to return the shared
 * `picture`, which `analyze` fills before each call. The tests then follow a text to its expense
 * or payment draft, to the fields marked unsure and to the answer the user reads, with the
 * service's help and without it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openCloudStore } from "../../../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../../../tools/service/seed";
import { type RunningService, startService } from "../../../../../tools/service/service";
import { account } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import { supplier } from "../../../core/records/samples/purchasing";
import type { ReceiptOptions } from "./analyzeReceipt";

/**
 * Mock factories are moved above the imports, so the object they read has to be hoisted as well.
 * Its fields are changed in place, since the mock holds this very object.
 */
const picture = vi.hoisted(() => ({ text: "", confidence: 90 }));
vi.mock("../../../documents/read/imageInspect", () => ({
  inspectImage: async ({ name }: File) => ({
    text: picture.text,
    report: { kind: "image", name, confidence: picture.confidence },
  }),
}));
vi.mock("../../../documents/read/pdfInspect", () => ({}));
// The usual confidence of 90 lies above this bound, and the 40 of the blurred picture below it.
vi.mock("../../../documents/read/ocr", () => ({ LOW_CONFIDENCE: 60 }));

let service: RunningService;
beforeEach(async () => {
  service = await startService();
  const store = await openCloudStore(service, DEMO_ACCOUNTS.neighbour);
  // Vitest runs a function returned from this hook as its clean-up after the test.
  return () => store.getSnapshot().logout();
});
afterEach(() => service.close());

/**
 * Both supplier names occur in 恒丰纸业有限公司, and the shorter one comes first, so taking the first hit
 * would choose the wrong supplier.
 */
const RECORDS: Omit<ReceiptOptions, "kind"> = {
  accounts: [account({ id: "drawer" }), account({ id: "wx", name: "微信零钱" })],
  orders: [order({ id: "a", code: "GD-a", customerName: "启明小学", totalAmount: 300, unpaidAmount: 300 })],
  suppliers: [supplier({ id: "other", name: "恒丰" }), supplier({ id: "paper", name: "恒丰纸业" })],
};

async function analyze(kind: ReceiptOptions["kind"], text: string, confidence = 90) {
  Object.assign(picture, { text, confidence });
  const { analyzeReceiptFile } = await import("./analyzeReceipt");
  // The file can be empty because the mocked reader uses nothing of it but the name.
  return analyzeReceiptFile(new File([""], "a.jpg"), { ...RECORDS, kind });
}

test("a bill becomes an expense of the supplier, read by the service and by rules", async () => {
  const text = "销售方：恒丰纸业有限公司\n发票号码：26442000\n价税合计 ¥1000.00\n2月31日\n微信支付 A4 复印纸";
  const { answer, expenseDraft, source, note } = await analyze("expense", text);
  expect([source, note]).toEqual(["ai", undefined]);
  // 31 February does not exist, so the date is unsure while the amount and payee stand. 微信支付 leads
  // to the account named 微信零钱.
  expect(expenseDraft).toMatchObject({
    amount: 1000,
    category: "办公耗材",
    payee: "恒丰纸业有限公司",
    supplierId: "paper",
    invoiceNo: "26442000",
    remark: "发票号 26442000",
    payMethod: "微信",
    accountId: "wx",
    settled: true,
    missing: [],
    unsure: ["date"],
  });
  expect(answer).toBe(
    "识别到一张票据：¥1000.00，收款方「恒丰纸业有限公司」。 已生成支出确认卡：金额、类别、收款方都可以改，点「确认记账」才写入。 请核对日期。",
  );
});

test("a payment is proposed for the payer's order, also without the service", async () => {
  // The next document request is answered with 503, which leaves the reading to the local rules;
  // the note must say so.
  service.answerNext({ path: "/ai/document", status: 503, body: { error: { code: "ai_disabled" } } });
  const { answer, paymentDraft, route, note } = await analyze("payment", "付款方：启明小学\n已存入零钱\nY300.00");
  expect(note).toBe("AI 助手还没在服务端开启，以下按本机文字规则识别。");
  // The order fits by payer and by its unpaid 300, and even a Y in place of the currency sign
  // gives the amount. The text has no date, so that stays unsure.
  expect(paymentDraft).toMatchObject({ amount: 300, selectedOrderId: "a", accountId: "wx", unsure: ["date"] });
  expect(route).toBe("");
  expect(answer).toContain("最可能是「启明小学 · GD-a · 未结 ¥300.00」");
});

test("a stranger's payment names no order, and a blurred picture is doubted", async () => {
  const { answer, paymentDraft } = await analyze("payment", "付款方：王先生 金额 ¥1,000 支付宝 2026年", 40);
  // Neither the payer nor 1,000 fits the one open order, and a year alone is no date.
  expect(paymentDraft).toMatchObject({ selectedOrderId: "", unsure: ["amount", "date", "party"] });
  expect(answer).toContain("看不出这笔钱是哪一张单的");
});

// A refund is recognised even with a stray character inside 全额. One that is merely applied for has
// not happened yet, so the payment is still offered.
test.each([
  ["当前状态 已全人额退款", false],
  ["已退还", false],
  ["退款时间 2027年1月2日 10:20", false],
  ["已支付 申请退款", true],
])("money that went back to the payer is no payment: %s", async (state, isOffered) => {
  const { answer, paymentDraft } = await analyze("payment", `微信转账 启明小学\n+300.00\n${state}`);
  // Draft and refund message must exclude each other: exactly one of them appears in each case.
  expect([paymentDraft !== undefined, answer.includes("退回去了")]).toEqual([isOffered, !isOffered]);
});

// Blanks and line breaks alone count as no text.
test("a picture without text becomes no card", async () => {
  expect(await analyze("expense", " \n")).toMatchObject({
    answer: "这张票据没识别到文字。请换一张更清晰、正对票面的照片再试。",
    source: "local",
  });
});
