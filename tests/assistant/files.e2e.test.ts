import { writePsdBuffer } from "ag-psd";
import { expect, test } from "vitest";
import { API_BASE } from "../../app/renderer/core/edition";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { type SamplePage, samplePdf, textLines } from "../readers/samplePdf";
import { cloudPage } from "../support/cloudPage";

const { page, newPage } = cloudPage("tests/assistant/filePage", (page) =>
  page.evaluate((login) => window.files.signIn(login), DEMO_ACCOUNTS.neighbour),
);

const sample = (name: string, bytes: Buffer, type = "") => ({ name, base64: bytes.toString("base64"), type });
const pdf = (name: string, pages: readonly SamplePage[]) => sample(name, samplePdf(pages), "application/pdf");
const ask = (question: string, ...files: ReturnType<typeof sample>[]) =>
  page().evaluate(([files, question]) => window.files.ask(files, question), [files, question] as const);

const BLACK: SamplePage = { draw: textLines("Tender of the school", "Part one") };
const RED: SamplePage = { draw: "1 0 0 rg 100 100 400 600 re f" };
const A1 = { width: 594, height: 841 };

/** A red picture with a blue bar on its left. */
async function picture(name: string) {
  const canvas = await newPage({ viewport: { width: 800, height: 400 } });
  await canvas.setContent(
    `<body style="margin:0;background:red"><div style="width:100px;height:400px;background:blue">`,
  );
  const bytes = await canvas.screenshot();
  await canvas.close();
  return sample(name, bytes, "image/png");
}

test("60 pages cost what the shop's list says, and the service words the answer", async () => {
  const { reply } = await ask("打印 10 份多少钱", pdf("标书.pdf", [RED, ...Array(59).fill(BLACK)]));
  expect(reply.printQuote).toMatchObject({ colorSheets: 1, bwSheets: 59, paperSize: "A4", total: 10 + 118 });
  expect(reply.orderDraft).toMatchObject({ total: 128, preview: { keyword: "标书.pdf" } });
  expect(reply.source).toBe("ai");
  expect(reply.answer).toContain("「标书.pdf」共 60 页，其中彩色 1 页。");
  expect(reply.answer).toContain("合计 ¥128.00。");
  // Nothing of the file was sent, and nothing says so.
  expect(reply.fileReport?.sent).toBeUndefined();
});

test("pages of several sizes, and sheets too large for a press, never come into an order at one page's price", async () => {
  const A3 = { ...BLACK, width: 297, height: 420 };
  const { reply: mixed } = await ask("打印多少钱", pdf("合同.pdf", [BLACK, A3, A3]));
  expect(mixed.orderDraft?.items.map(({ name, qty, price }) => [name, qty, price])).toEqual([
    ["合同.pdf A3", 2, 0],
    ["合同.pdf A4", 1, 0],
  ]);
  const { reply: poster } = await ask("打印多少钱", pdf("海报.pdf", [{ ...RED, width: 841, height: 1189 }]));
  expect(poster.printQuote).toBeUndefined();
  expect(poster.orderDraft?.items).toMatchObject([{ unit: "平方米", qtyExpr: "0.841*1.189", price: 0 }]);
});

test("two drawings of one name are two lines, one that was sent twice is one", async () => {
  const floors = [pdf("平面图.pdf", [A1]), pdf("平面图.pdf", [A1, A1])];
  const { reply } = await ask("蓝图 2 份", ...floors, ...floors);
  expect(reply.orderDraft?.items.map(({ qty, price, amount }) => [qty, price, amount])).toEqual([
    [2, 4, 8],
    [4, 4, 16],
  ]);
  expect(reply.orderDraft?.note).toContain("（跳过 2 行重复）");
  expect(reply.answer).toContain("共 4 个文件：4 个已解析。");
});

test("a sheet that the list has no price for asks for one", async () => {
  const { reply } = await ask("算一下", pdf("施工图.pdf", [{ width: 594, height: 1156 }, A1, A1]));
  expect(reply.answer).toContain("识别到：A1 2 页、A1+3/8 1 页。货品库里没有「A1+3/8」1 张的精确规格蓝图价目");
  expect(reply.answer).not.toContain("要不要把这张单子带入开单页");
});

test("a picture is looked at by the service only when the question asks for it, and the answer says so", async () => {
  const photo = await picture("门头.png");
  const { reply: measured, shown } = await ask("多大尺寸", photo);
  expect(measured.answer).toContain("「门头.png」800×400 像素");
  expect(measured.fileReport?.sent).toBeUndefined();
  expect(shown.join()).not.toMatch(/识别/);

  // A file without a word is no question what it shows.
  expect((await ask("", photo)).reply.fileReport?.sent).toBeUndefined();

  const { reply } = await ask("帮我看看这个门头", photo);
  expect(reply.answer).toMatch(/^这张图看起来是门头 \/ 招牌。画面完整，文字清楚。建议：先量门头宽高；确认是否发光。/);
  expect(reply.answer).toContain("压缩后发给云端识别过");
  expect(reply).toMatchObject({
    fileReport: { sent: ["picture"] },
    orderDraft: { taskName: "门头 / 招牌 · 门头.png" },
  });
});

test("an incomplete answer of the model breaks nothing", async () => {
  const photo = await picture("图.png");
  const { reply } = await ask("看看，残缺", photo);
  expect(reply.imageAnalysis).toMatchObject({
    category: "unknown",
    suggestions: [],
    confidence: 0,
    orderType: "unknown",
  });
  expect(reply.answer).toMatch(/^这张图看起来是图片。画面偏暗。/);
  const words = await ask("残缺的尺寸", photo);
  expect(words.reply.answer).toMatch(/^这张图片是 800×400 像素/);
});

test("without the service the figures answer, and a broken file is named", async () => {
  await page().route(`${API_BASE}/ai/**`, (route) => route.abort());
  const { reply } = await ask("总结一下", pdf("合同.pdf", [BLACK]));
  expect(reply.answer).toMatch(
    /^这份 PDF 共 1 页：彩色 0 页，黑白 1 页，页面 A4（210×297mm）。\n\n文字内容：Tender of the school Part one/,
  );
  expect(reply).toMatchObject({ source: "local", note: "连不上服务器，以下用本机分析回答。" });
  const several = await ask("", pdf("合同.pdf", [BLACK]), sample("坏.pdf", Buffer.from("%PDF-")));
  expect(several.reply.answer).toMatch(/^共 2 个文件：1 个已解析，1 个未处理。/);
  expect(several.reply.answer).toContain("没处理：坏.pdf（PDF 打不开");
});

test("thumbnails are filled from the middle", async () => {
  const thumbnail = (file: ReturnType<typeof sample>) => page().evaluate((file) => window.files.thumbnail(file), file);
  const photo = await thumbnail(await picture("a.png"));
  expect(photo?.size).toEqual([96, 96]);
  // The blue bar lies outside.
  expect(photo?.corner[0]).toBeGreaterThan(240);
  const first = await thumbnail(pdf("a.pdf", [RED, BLACK]));
  expect([first?.size, first?.middle[0], first?.middle[1]]).toEqual([[240, 240], 254, 0]);
  expect(await thumbnail(sample("坏.pdf", Buffer.from("%PDF-")))).toBeNull();
});

test("a page that became a job of its own is read again alone", async () => {
  const file = pdf("资料.pdf", [BLACK, { draw: textLines("Prices", "Last page of all") }]);
  expect(await page().evaluate((file) => window.files.rereadLastPage(file), file)).toMatchObject({
    status: "parsed",
    group: "资料.pdf · 第 2 页",
    pages: 1,
    splitPages: [2],
    doc: { text: "Prices\nLast page of all" },
  });
});

test("a design file asks for what it cannot tell", async () => {
  const bytes = writePsdBuffer({ width: 1200, height: 600, children: [{ name: "海报" }] });
  const task = await page().evaluate((file) => window.files.readDesign(file), sample("开业.psd", bytes, "image/x-psd"));
  expect(task).toMatchObject({
    designType: "poster",
    sizeText: "1200×600px",
    missing: expect.arrayContaining(["成品尺寸"]),
  });
});
