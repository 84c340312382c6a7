import { beforeEach, describe, expect, test, vi } from "vitest";
import { prepareWindow, signIn } from "../../../tests/support/device";
import { serviceForFile } from "../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import type { ExtractOptions } from "./extractOrder";
import type { ExtractProgress } from "./extractResult";

const service = await serviceForFile();

// The readers and the picture's canvas need a browser.
const read = { text: "", source: "text-layer", pages: 1, confidence: 90, picture: true };
vi.doMock("../documents/read/parsePdf", () => ({
  parsePdf: async () => ({
    text: read.text,
    pages: [],
    warnings: ["识别到 1 张表", "文字只抽取了前 20 页 / 30000 字，问内容时可能不完整"],
    metadata: {
      pages: read.pages,
      textSource: read.source,
      ...(read.source === "ocr" && { ocrConfidence: read.confidence }),
    },
  }),
}));
vi.doMock("../documents/read/ocr", () => ({
  recognizeImage: async () => ({ text: read.text, confidence: read.confidence }),
}));
vi.doMock("../documents/read/ocrPdf", () => ({ renderPdfPageImage: async () => new File([], "1.png") }));
vi.doMock("./visionPicture", () => ({
  compressForVision: async () => {
    if (!read.picture) throw new Error("图片解码失败，可能不是有效的图片文件");
    return "data:image/jpeg;base64,AA==";
  },
}));

const LIST = `客户：晨光设计院\n项目：综合楼\n交期：2025-06-03 09:30\n户内KT板 | 60×90cm | 2 张 | 45.00\n合计：90.00 元`;

const pdf = new File(["%PDF-1.7"], "报价单.pdf");
const photo = new File([new Uint8Array([0xff, 0xd8, 0xff, 0xe0])], "photo.jpg", { type: "image/jpeg" });

beforeEach(async () => {
  Object.assign(read, { text: LIST, source: "text-layer", pages: 1, confidence: 90, picture: true });
  prepareWindow(service.url);
  await signIn(DEMO_ACCOUNTS.neighbour);
});

async function extract(file: File, options: ExtractOptions = {}) {
  const { extractOrderFromFile } = await import("./extractOrder");
  return extractOrderFromFile(file, { allowVision: true, ...options });
}

const asked = () => service.requests({ path: "/ai/order-extract" }).map(({ body }) => Object.keys(body as object));
const answerWith = (answer: object) => service.answerNext({ path: "/ai/order-extract", ...answer });

test("a text PDF becomes the fields of an order, and never leaves as a picture", async () => {
  const progress: ExtractProgress[] = [];
  const result = await extract(pdf, { onProgress: (report) => progress.push(report), withBrief: true, note: " 急 " });
  expect(result).toMatchObject({
    ok: true,
    extract: {
      customer: { name: "晨光设计院" },
      items: [{ name: "户内KT板", qty: 2, unitPriceCents: 4500 }],
      brief: { title: "综合楼" },
    },
    source: { channel: "pdf-text", usedVision: false, pageCount: 1 },
    alerts: [expect.stringContaining("只抽取了前 20 页")],
  });
  expect(asked()).toEqual([["text", "note", "today", "deviceTag", "fileName", "brief"]]);
  expect(progress.at(-1)).toEqual({ stage: "done", text: "识别完成" });
  const { summarizeExtractMetrics } = await import("../cloud/extractMetrics");
  expect(summarizeExtractMetrics()).toMatchObject({ extractTotal: 1, extractOk: 1 });
});

test("of a long text the beginning is sent, and the user is told", async () => {
  read.text = LIST + "字".repeat(7000);
  const result = await extract(pdf);
  expect(result.alerts?.at(-1)).toMatch(/单据文字较长（\d+ 字），本次只识别了前 6000 字/);
  const [request] = service.requests({ path: "/ai/order-extract" });
  expect(request?.body).toMatchObject({ text: read.text.slice(0, 6000) });
});

test("recognised numbers are always to be checked", async () => {
  const result = await extract(photo);
  expect(result).toMatchObject({ ok: true, source: { channel: "ocr" }, extract: { items: [{ confidence: 0.8 }] } });
});

describe("a text that is not to be trusted", () => {
  beforeEach(() => Object.assign(read, { confidence: 59 }));

  test("goes with a small picture", async () => {
    const result = await extract(photo);
    expect(result).toMatchObject({ ok: true, source: { channel: "vision", usedVision: true } });
    expect(asked()[0]).toEqual(["image", "text", "today", "deviceTag", "fileName"]);
  });

  test("has to do where the service reads no pictures", async () => {
    answerWith({ status: 503, body: { error: "vision_disabled" } });
    const result = await extract(photo);
    expect(result).toMatchObject({ ok: true, source: { usedVision: false } });
    expect(result.notes).toEqual([
      "图片识别没有成功，已改用本机文字结果，请核对。",
      "（看图识别未开启）",
      "本机识别置信度偏低，请逐项核对。",
    ]);
    read.picture = false;
    expect((await extract(photo)).notes?.[0]).toMatch(/^图片准备失败：图片解码失败/);
  });

  test("is none without a picture, unless the user has written a note", async () => {
    read.text = "短";
    const refused = await extract(photo, { allowVision: false });
    expect(refused).toMatchObject({ ok: false, failure: { code: "no_text" } });
    expect(await extract(photo, { allowVision: false, note: "彩打 20 份" })).toMatchObject({ ok: true });
  });
});

test.each([
  [{ status: 503, body: { error: "order_extract_disabled" } }, "not_enabled", "识图开单还没有在服务端开启。"],
  [{ status: 429 }, "throttled", "今天的助手额度用完了，无法再识别。"],
  [{ status: 503, body: {} }, "ai_unavailable", "助手暂时不可用，无法识别。"],
  [{ drop: "before" }, "ai_unavailable", "连不上服务器，无法识别。"],
  [{ status: 200, body: [] }, "bad_output", "识别结果格式不对，没法生成草稿。"],
  [{ status: 200, body: "好的" }, "ai_unavailable", "识别失败：服务没有正确回答，请检查网络"],
])("when the service answers %j the user reads why", async (answer, code, message) => {
  answerWith(answer);
  const result = await extract(pdf);
  expect(result).toMatchObject({ ok: false, failure: { code, message, guidance: expect.any(String) } });
});

test("a document of 35 lines says that 15 are left out", async () => {
  answerWith({ status: 200, body: { items: Array.from({ length: 35 }, () => ({ name: "海报" })) } });
  const result = await extract(pdf);
  expect(result.alerts?.at(-1)).toBe("单据共 35 行明细，一单最多带入 20 行：后面 15 行没有带入，请在开单页补上。");
  expect(result.notes).toEqual(["识别到 1 张表"]);
});

test("a run ends as soon as it is cancelled", async () => {
  answerWith({ delayMs: 8000 });
  const controller = new AbortController();
  const onProgress = ({ stage }: ExtractProgress) => stage === "ai" && setTimeout(() => controller.abort(), 50);
  const startedAt = Date.now();
  expect(await extract(pdf, { signal: controller.signal, onProgress })).toMatchObject({
    failure: { code: "cancelled" },
  });
  expect(Date.now() - startedAt).toBeLessThan(5000);
});

test("a slow answer does not close the ledger, and a lost connection does", async () => {
  const { exchange, isOnline } = await import("../cloud/exchange");
  const ask = (timeoutMs: number) => exchange({ method: "POST", path: "/ai/ask", timeoutMs }).catch(() => {});
  service.answerNext({ path: "/ai/ask", delayMs: 500 });
  await ask(50);
  expect(isOnline()).toBe(true);
  service.answerNext({ path: "/ai/ask", drop: "before" });
  await ask(5000);
  expect(isOnline()).toBe(false);
});

test.each([
  ["a.docx", "识图开单暂不支持 Word。"],
  ["a.dwg", "识图开单暂不支持 DWG / DXF。"],
  ["a.pdf", "文件是空的，读不出内容"],
])("%s is not read, and the user learns what to send instead", async (name, message) => {
  expect(await extract(new File([], name))).toMatchObject({ ok: false, failure: { code: "unsupported", message } });
});
