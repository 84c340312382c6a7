import { readFile } from "node:fs/promises";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { ParsedDoc } from "../../app/renderer/documents/read/parsedDoc";
import type { PdfInspection } from "../../app/renderer/documents/read/pdfInspect";
import { launchChromium } from "../support/chromium";
import { servePage } from "../support/servePage";
import { samplePdf, textLines } from "./samplePdf";
import { sampleWord, wordParagraph, wordTable } from "./sampleWord";

let site: Awaited<ReturnType<typeof servePage>>;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [site, browser] = await Promise.all([servePage("tests/readers/page"), launchChromium()]);
});
beforeEach(async () => {
  page = await browser.newPage();
  await page.goto(site.url);
  return () => page.close();
});
afterAll(async () => {
  await browser?.close();
  await site?.close();
});

/** Hands a file to one of the page's readers. */
const read = <Result = ParsedDoc>(reader: string, name: string, bytes: Buffer) =>
  page.evaluate(
    async ([reader = "", name = "", base64 = ""]) => {
      const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
      return window.read.readers[reader]?.(new File([bytes], name), () => {});
    },
    [reader, name, bytes.toString("base64")],
  ) as Promise<Result>;

/** A quote, photographed lying on its side and a little askew. */
const photographedQuote = () => readFile(new URL("photographedQuote.jpg", import.meta.url));

test("a mixed PDF gives each page its own size and text, and names the pages without any", async () => {
  const { pages, tables, warnings } = await read(
    "parsePdf",
    "标书.pdf",
    samplePdf([
      // 报价单 and 合计 in a font that the file only names.
      { draw: textLines("Binjiang School", "<B1A8BCDBB5A5>", "<BACFBCC6>") },
      {},
      { width: 841, height: 1189 },
      { turned: 90, draw: `0 1 -1 0 842 0 cm ${textLines("Item\tPrice", "Cards\t15.00")}` },
      // A font without letters.
      { draw: textLines("\\001\\002\\003\\004\\005\\006\\007") },
    ]),
  );
  expect(pages.map(({ sizeLabel, text }) => [sizeLabel, text])).toEqual([
    ["A4", "Binjiang School\n报价单\n合计"],
    ["A4", undefined],
    ["A0", undefined],
    ["A4", "Item\tPrice\nCards\t15.00"],
    ["A4", undefined],
  ]);
  expect(tables).toMatchObject([
    {
      page: 4,
      rows: [
        ["Item", "Price"],
        ["Cards", "15.00"],
      ],
    },
  ]);
  expect(warnings[0]).toBe("第 2-3、5 页没有文字（空白页或扫描页），这些页的内容没有读到");
});

test("what a customer has filled in or typed onto a page is read with it", async () => {
  const filledIn = [
    "/Subtype/Widget/FT/Tx/T(qty)/V(500 pcs)/Rect[140 755 260 775]/F 4",
    "/Subtype/Widget/FT/Tx/T(hidden)/V(900 pcs)/Rect[140 755 260 775]/F 2",
    "/Subtype/FreeText/Contents(both sides,\\nlaminated)/DA(/Helv 12 Tf)/Rect[300 700 460 760]/F 4",
  ];
  const draw = textLines("Order of Binjiang School", "Quantity:");
  const { text, warnings } = await read("parsePdf", "订单.pdf", samplePdf([{ draw, filledIn }, { filledIn }]));
  expect(text).toBe("Order of Binjiang School\nQuantity:\t500 pcs\nboth sides,\nlaminated");
  // A scan, for all that was typed onto it.
  expect(warnings[0]).toMatch(/^第 2 页没有文字/);
});

test("digits whose font does not tell them are read where the file spells them out", async () => {
  const digit = (digit: number, spelt: string, x: number) =>
    `/Span <</ActualText ${spelt} >> BDC BT /Mute 12 Tf ${x} 700 Td (${digit}) Tj ET EMC`;
  const draw = [
    // Only looks like a mark.
    textLines("Poster, both sides", "/Span <</ActualText \\(7\\)>> BDC"),
    "BT /Latin 12 Tf 50 700 Td (A) Tj ET",
    ...[digit(4, "(4)", 58), digit(2, "(2)", 100), digit(0, "<feff0030>", 106.7)],
  ].join("\n");
  const { text, warnings } = await read("parsePdf", "订单.pdf", samplePdf([{ draw }]));
  expect(text?.split("\n").at(-1)).toBe("A4\t20");
  expect(warnings.join()).not.toContain("读不出的字符");
});

test.each([
  ["parsePdf", samplePdf([{}], { isLocked: true }), "PDF 有密码保护，打不开；请去掉密码后再上传"],
  ["inspectPdf", samplePdf([{}], { isLocked: true }), "这份 PDF 有密码保护，打不开；请去掉密码后再上传"],
  ["parsePdf", Buffer.from("%PDF-1.4 cut off"), "PDF 打不开（文件已损坏、没有传完整，或者不是 PDF）"],
  ["inspectPdf", samplePdf([{}, { draw: "/Endless Do" }]), "第 2 页的内容多得读不完"],
  ["inspectPdf", samplePdf(Array(201).fill({})), "这份 PDF 共 201 页，超过一次分析的 200 页上限，请拆分后再试"],
  ["parseImage", samplePdf([{}]), "图片打不开：图片解码失败，可能不是有效的图片文件"],
  ["parseWord", samplePdf([{}]), "Word 文件损坏或不是有效的 .docx；请另存为 .docx / PDF 后再试"],
])("%s says what is wrong with a file that it cannot take: %#", async (reader, bytes, message) => {
  await expect(read(reader, "客户资料", bytes)).rejects.toThrow(message);
});

test("pages count as colour by what one sees, black ink does not, also in a minimised window", async () => {
  // Such a window draws no frames.
  await page.evaluate(() => {
    window.requestAnimationFrame = () => 0;
  });
  const bar = (color: string) => ({ draw: `${color} 50 50 300 300 re f` });
  const pages = [bar("0 0 0 1 k"), bar("0.5 g"), { ...bar("0 1 1 0 k"), height: 303 }];
  const { report, pageColors } = await read<PdfInspection>("inspectPdf", "画册.pdf", samplePdf(pages));
  expect(pageColors).toEqual([false, false, true]);
  expect(report).toMatchObject({ colorPages: 1, bwPages: 2, paperSize: "A4", hasText: false });
  expect(report.notes).toEqual([
    "这份 PDF 的页面尺寸不一致：打印估算按第一页的纸张，开单草稿已按尺寸拆行",
    "这份 PDF 是扫描件或没有文字层，文字内容读不出来",
  ]);
});

test("a drawing set of 300 sheets is measured, and a cancel stops that at once", async () => {
  const drawings = samplePdf(Array(301).fill({ width: 841, height: 594 }));
  const seen = await page.evaluate(async (base64) => {
    const file = new File([Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))], "图纸.pdf");
    const { groups, truncated } = await window.read.scanPdfPageSizes(file);
    const cancelling = new AbortController();
    const reports: number[] = [];
    const stopAt10 = (number: number) => {
      reports.push(number);
      if (number === 10) cancelling.abort();
    };
    const error = await window.read
      .scanPdfPageSizes(file, stopAt10, { signal: cancelling.signal })
      .catch((reason: Error) => reason.message);
    window.read.releasePdf();
    return { groups, truncated, reports, error };
  }, drawings.toString("base64"));
  expect(seen).toMatchObject({ truncated: true, reports: [5, 10], error: "已取消" });
  expect(seen.groups).toMatchObject([{ sizeLabel: "A1", pages: 300, firstPage: 1 }]);
});

test("scanned sheets become pictures of a size that memory holds", async () => {
  const sheets = samplePdf([{}, { width: 841, height: 1189 }, { width: 5000, height: 900 }]);
  const sizes = await page.evaluate(async (base64) => {
    const file = new File([Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))], "扫描件.pdf");
    const pictures = await Promise.all((await window.read.renderPdfPages(file)).map((one) => createImageBitmap(one)));
    return pictures.map(({ width, height }) => [width, height]);
  }, sheets.toString("base64"));
  expect(sizes).toEqual([
    [1191, 1684],
    [1697, 2399],
    [2399, 432],
  ]);
});

test("a Word file gives its lines and tables, and nothing in it runs", async () => {
  const attack = "&lt;img src=x onerror=&quot;document.title='attacked'&quot;&gt;";
  const body = [wordParagraph("报价单"), wordParagraph(attack), wordTable([["名片", "150.00"]])].join("");
  const doc = await read("parseWord", "报价.docx", sampleWord(body));
  expect(doc.text?.split(/\s*\n\s*/).slice(0, 2)).toEqual([
    "报价单",
    `<img src=x onerror="document.title='attacked'">`,
  ]);
  expect(doc.tables.map(({ rows }) => rows)).toEqual([[["名片", "150.00"]]]);
  expect(await page.title()).toBe("读取文件");
});

test("the window goes on while a long Word file is read", async () => {
  const file = sampleWord(wordParagraph("名片").repeat(25_000));
  const { took, longestPause } = await page.evaluate(async (base64) => {
    const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
    const start = performance.now();
    let [last, longestPause] = [start, 0];
    const look = () => {
      const now = performance.now();
      longestPause = Math.max(longestPause, now - last);
      last = now;
    };
    const timer = setInterval(look);
    await window.read.readers.parseWord?.(new File([bytes], "标书.docx"), () => {});
    look();
    clearInterval(timer);
    return { took: last - start, longestPause };
  }, file.toString("base64"));
  expect(longestPause).toBeLessThan(took / 3);
});

test("the text on a photograph is read without a network", async () => {
  const outside: string[] = [];
  page.context().on("request", (request) => {
    const url = request.url();
    if (!url.startsWith(site.url) && !/^(blob|data):/.test(url)) outside.push(url);
  });
  const { text = "", metadata } = await read("parseImage", "报价.jpg", await photographedQuote());
  expect(text.replace(/ +/g, " ")).toMatch(/滨江一中\n(.*\n)*海报 2 ?张 60.00 120.00\n传单 500 ?张 0.35 175.00/);
  expect(metadata.ocrConfidence).toBeGreaterThan(60);
  expect(outside).toEqual([]);
});

test("a scanned PDF gives the table on it", async () => {
  const photo = { jpeg: await photographedQuote(), width: 760, height: 1120 };
  // The page lies on its side as well; what the camera says is no matter of a PDF.
  const scan = { width: 125, height: 184, turned: 90, draw: "354 0 0 522 0 0 cm /Photo Do" };
  const pdf = samplePdf([scan], { photo });
  const { metadata, tables } = await read("parsePdf", "扫描件.pdf", pdf);
  expect(metadata).toMatchObject({ textSource: "ocr", ocrPages: 1 });
  expect(tables[0]?.rows.map((row) => row.at(-1))).toEqual(expect.arrayContaining(["120.00", "175.00", "336.00"]));
});

test("text recognition that is cancelled or lacks a model ends", async () => {
  const recognize = (cancelAt?: string) =>
    page.evaluate(
      async ([base64 = "", cancelAt]) => {
        const cancelling = new AbortController();
        const picture = new Blob([Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))]);
        const cancel = ({ status }: { status: string }) => status === cancelAt && cancelling.abort();
        return window.read
          .recognizeImage(picture, cancel, { signal: cancelling.signal })
          .catch((reason: Error) => reason.message);
      },
      [quote, cancelAt],
    );
  const quote = (await photographedQuote()).toString("base64");
  expect(await recognize("加载识别核心")).toBe("已取消");
  await page.route("**/tessdata/eng*", (route) => route.fulfill({ status: 404 }));
  expect(await recognize()).toMatch(/eng\.traineddata/);
});
