import { readFile } from "node:fs/promises";
import { expect, test } from "vitest";
import { customer } from "../../app/renderer/core/records/samples/customer";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { samplePdf } from "../readers/samplePdf";
import { cloudPage } from "../support/cloudPage";

const { page, service, newPage } = cloudPage("tests/extract/page", (page) =>
  page.evaluate((login) => window.extract.signIn(login), DEMO_ACCOUNTS.neighbour),
);

const read = (files: { name: string; bytes: Buffer; type?: string }[], note = "") =>
  page().evaluate(([files, note]) => window.extract.read(files, note), [
    files.map(({ bytes, ...file }) => ({ ...file, base64: bytes.toString("base64") })),
    note,
  ] as const);

/** A document as a customer's browser prints it. */
async function printed(lines: readonly string[]): Promise<Buffer> {
  const paper = await newPage();
  await paper.setContent(
    `<body style="font: 12px sans-serif">${lines.map((line) => `<p>${line}</p>`).join("")}</body>`,
  );
  const pdf = await paper.pdf({ format: "A4" });
  await paper.close();
  return pdf;
}

test("a drawing set of 300 sheets in five sizes and three copies is priced to the fen in seconds", async () => {
  const sheets = [
    { width: 841, height: 1189, count: 10 },
    { width: 1051, height: 594, count: 40 },
    { width: 420, height: 743, count: 50 },
    { width: 420, height: 1041, count: 60 },
    { width: 841, height: 594, count: 140 },
  ];
  const bytes = samplePdf(sheets.flatMap(({ count, ...size }) => Array(count).fill(size)));
  const { seconds, shown, state } = await read([{ name: "一期施工图.pdf", bytes }], "晒三套");
  expect(state.drawing?.sheets.map(({ label, pages }) => [label, pages])).toEqual([
    ["A0", 10],
    ["A1", 140],
    ["A1 + 1/4", 40],
    ["A2 + 1/4", 50],
    ["A2 + 3/4", 60],
  ]);
  const taken = await page().evaluate(() => window.extract.takeDrawings());
  expect(taken?.draft.total).toBe((10 * 8 + 140 * 4 + 40 * 5 + 50 * 2.5 + 60 * 3.5) * 3);
  expect(shown).toEqual(["reading-sizes 正在读取 PDF 页尺寸…"]);
  console.info(`300 sheets measured in ${seconds.toFixed(1)} s`);
  expect(seconds).toBeLessThan(30);
});

test("a printed list of twelve lines is an order with the customer's own prices", async () => {
  const known = customer({ id: "c", name: "晨光设计院", prices: [{ productId: "syscat0001", price: 0.15 }] });
  await page().evaluate((record) => window.extract.customers.push(record), known);
  const goods = Array.from({ length: 10 }, (_, index) => `胶装标书第${index + 1}册 | A4 | 2 本 | 12.50`);
  const bytes = await printed([
    "客户：晨光设计院",
    "项目：城南小学综合楼",
    "交期：2025-06-03 09:30",
    "黑白打印，A4，单面，70g（普通纸） | | 200 张 |",
    "户内KT板 | 60×90cm | 2 张 |",
    ...goods,
    "合计：355.60 元",
  ]);
  const { state } = await read([{ name: "报价单.pdf", bytes }]);
  expect([state.failure, state.result?.alerts]).toEqual([null, []]);
  const reviewed = await page().evaluate(() => window.extract.review());
  expect(reviewed?.draft).toMatchObject({
    customerName: "晨光设计院",
    projectName: "城南小学综合楼",
    deliveryAt: "2025-06-03 09:30",
    total: 355.6,
  });
  expect(reviewed?.rows.slice(0, 2)).toMatchObject([
    { qty: "200", price: "0.15", unit: "张" },
    { qty: "1.08", price: "70", unit: "平米" },
  ]);
  expect(reviewed?.check.review.issues.map(({ code }) => code)).not.toContain("total_mismatch");
});

test("a photographed list is read on this computer, is to be checked, and survives a lost connection", async () => {
  const bytes = await readFile(new URL("../readers/photographedQuote.jpg", import.meta.url));
  service().answerNext({ path: "/ai/order-extract", drop: "before" });
  const { state } = await read([{ name: "photo.jpg", bytes, type: "image/jpeg" }]);
  expect(state.failure?.message).toBe("连不上服务器，无法识别。");

  await page().evaluate(() => window.extract.session.retry());
  const reviewed = await page().evaluate(() => window.extract.review());
  expect(reviewed?.draft.customerName).toBe("滨江一中");
  expect(reviewed?.rows.map(({ name, qty, unit, price }) => [name, qty, unit, price])).toEqual([
    ["海报", "2", "张", "60"],
    ["传单", "500", "张", "0.35"],
    ["胶装标书", "12", "本", "28"],
  ]);
  // Below this the card marks a line as one to be checked.
  expect(Math.max(...(reviewed?.rows ?? []).map(({ confidence }) => confidence))).toBeLessThan(0.9);
});

test("pictures reach the service small, and on white paper", async () => {
  const compress = (...size: [number, number, number?]) =>
    page().evaluate((size) => window.extract.compress(...size), size);
  expect(await compress(4000, 3000)).toEqual({ size: [1280, 960], pixel: [255, 255, 255, 255] });
  expect((await compress(600, 300)).size).toEqual([600, 300]);
  expect((await compress(2000, 1000, 100)).size).toEqual([320, 160]);
  const broken = page().evaluate(() => window.extract.compressForVision(new Blob(["no picture"])));
  await expect(broken).rejects.toThrow("图片解码失败，可能不是有效的图片文件");
});
