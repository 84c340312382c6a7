import { readFile } from "node:fs/promises";
import type { Browser, Download, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { launchChromium } from "../support/chromium";
import { servePage } from "../support/servePage";

let site: Awaited<ReturnType<typeof servePage>>;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  [site, browser] = await Promise.all([servePage("tests/documents/page"), launchChromium()]);
});
beforeEach(async () => {
  page = await browser.newPage({ viewport: { width: 1280, height: 840 } });
  return () => page.close();
});
afterAll(async () => {
  await browser?.close();
  await site?.close();
});

const show = (query: string) => page.goto(`${site.url}?${query}`);
const click = (name: string) => page.getByRole("button", { name, exact: true }).click();

async function download(start: () => Promise<unknown>): Promise<{ file: Download; bytes: Buffer }> {
  const [file] = await Promise.all([page.waitForEvent("download"), start()]);
  return { file, bytes: await readFile(await file.path()) };
}

/** The page sizes of a PDF in whole millimetres. */
const pageSizes = (pdf: Buffer) =>
  [...pdf.toString("latin1").matchAll(/\/MediaBox ?\[0 0 ([\d.]+) ([\d.]+)\]/g)].map((box) =>
    [box[1], box[2]].map((points) => Math.round((Number(points) * 25.4) / 72)).join("×"),
  );

/** Presses "打印" and waits until the printer is asked. */
async function print() {
  await page.evaluate(() => {
    window.print = () => document.body.setAttribute("data-asked", "");
  });
  await click("打印");
  await page.locator("body[data-asked]").waitFor();
}

test.each([
  ["三联单", "lines=12", ["241×140"]],
  ["三联单", "lines=13", ["241×140", "241×140"]],
  ["三联单", "lines=12&long", ["241×140"]],
  ["A4 排版", "lines=20", ["210×297"]],
  ["A4 排版", "lines=50", ["210×297", "210×297"]],
])("%s with %s prints on %j", async (paper, query, sizes) => {
  await show(query);
  await click(paper);
  await print();
  expect(pageSizes(await page.pdf({ preferCSSPageSize: true }))).toEqual(sizes);
  expect(await page.locator(".print-area").count()).toBe(0);
  expect(await page.getByText("1 次").count()).toBe(1);
});

test("a print that the host never reports as done is cleared away after 30 seconds", async () => {
  await page.clock.install();
  await show("lines=3");
  await print();
  // Real time goes on as well.
  await page.clock.fastForward(20_000);
  expect(await page.locator(".print-area").count()).toBe(1);
  await page.clock.fastForward(10_000);
  await expect.poll(() => page.locator(".print-area, body.printing").count()).toBe(0);
});

test("a double click prints once", async () => {
  await show("lines=3");
  await page.evaluate(() => {
    window.print = () => document.body.append("打印对话框");
  });
  await page.getByRole("button", { name: "打印", exact: true }).dblclick();
  await page.getByText("1 次").waitFor();
  expect(await page.getByText("打印对话框打印对话框").count()).toBe(0);
});

test.each([
  ["cancelled", ""],
  ["failed", "PDF 导出失败：文件没有写完，请检查磁盘空间或换个位置再试"],
])("a PDF whose saving is %s does not count as printed", async (result, message) => {
  // The host, as far as saving goes.
  await page.addInitScript((end) => {
    const onDownloadEnd = (listener: (end: object) => void) => {
      const answer = ({ target }: Event) => {
        document.body.setAttribute("data-answered", "");
        listener({ url: (target as HTMLAnchorElement).href, result: end });
      };
      document.addEventListener("click", answer);
      return () => document.removeEventListener("click", answer);
    };
    Object.assign(window, { velmoraDesktop: { onDownloadEnd } });
  }, result);
  await show("lines=3");
  await click("导出 PDF 文件");
  await page.locator("body[data-answered]").waitFor();
  await page.getByRole("button", { name: "导出 PDF 文件" }).waitFor();
  expect(await page.locator("output").innerText()).toBe(message);
  expect(await page.getByText("0 次").count()).toBe(1);
});

test("a receipt becomes a PDF with one form on each page", async () => {
  await show("lines=14&long");
  const { file, bytes } = await download(() => click("导出 PDF 文件"));
  expect(file.suggestedFilename()).toBe("GD202503090007_滨江区第一实验中学教育集团（总校区）_2025-03-09.pdf");
  expect(pageSizes(bytes)).toEqual(["241×140", "241×140"]);
  // 241 mm at three pixels for each pixel of the screen: 288 dots to the inch.
  expect(bytes.toString("latin1")).toContain("/Width 2733");
  await page.getByText("PDF 已导出").waitFor();
  expect(await page.getByText("1 次").count()).toBe(1);
});

test("a long region keeps its table head and numbered footer on every page, at the foot of the last one too", async () => {
  await show("");
  const colours = await page.evaluate(async () => {
    const region = window.documents.regionWithFooter();
    const pdf = await window.documents.exportElementPdf(region, "报价单.pdf", undefined, {
      footerSelector: ".q-foot",
      pageNoSelector: ".q-page-no",
      repeatTableHeader: true,
    });
    if (!pdf) throw new Error("not saved");
    // Every page is one JPEG picture, which stands in the file as it is.
    const text = new TextDecoder("latin1").decode(pdf);
    const pictures = [...text.matchAll(/DCTDecode\/Length (\d+)>>\nstream\n/g)].map(({ index = 0, 0: head, 1: size }) =>
      pdf.slice(index + head.length, index + head.length + Number(size)),
    );
    const colourAt = async (picture: Uint8Array<ArrayBuffer>, fromTop: number) => {
      const image = await createImageBitmap(new Blob([picture], { type: "image/jpeg" }));
      const canvas = new OffscreenCanvas(1, 1);
      const context = canvas.getContext("2d");
      context?.drawImage(image, -1, fromTop > 0 ? -fromTop : -fromTop - image.height);
      const [red = 0, green = 0, blue = 0] = context?.getImageData(0, 0, 1, 1).data ?? [];
      if (green > 100) return "white";
      return red > blue ? "red" : "blue";
    };
    const heights = await Promise.all(
      pictures.map(async (one) => (await createImageBitmap(new Blob([one], { type: "image/jpeg" }))).height),
    );
    return {
      pages: await Promise.all(pictures.map(async (one) => [await colourAt(one, 20), await colourAt(one, -20)])),
      areEquallyHigh: new Set(heights).size === 1,
      pageNumber: region.querySelector(".q-page-no")?.textContent,
      zoom: getComputedStyle(region).zoom,
    };
  });
  expect(colours).toEqual({
    pages: [
      ["white", "blue"],
      ["red", "blue"],
      ["red", "blue"],
    ],
    areEquallyHigh: true,
    pageNumber: "第 1 页",
    zoom: "0.5",
  });
});

test("a preview that is left while its PDF is made gives no file with blank sheets", async () => {
  await show("");
  const outcome = await page.evaluate(async () => {
    const region = window.documents.regionWithFooter();
    const pdf = window.documents.exportElementPdf(region, "报价单.pdf", undefined, {
      footerSelector: ".q-foot",
      pageNoSelector: ".q-page-no",
      onPage: () => region.remove(),
    });
    return pdf.then(
      () => "saved",
      ({ message }) => message,
    );
  });
  expect(outcome).toContain("预览已关闭，请重新打开后再导出");
});

test("papers shrink to the room that there is, down to 0.3", async () => {
  await show("lines=1");
  const zoomAt = (width: number) =>
    expect.poll(async () => {
      await page.setViewportSize({ width, height: 600 });
      return page.locator(".paper").evaluate((paper) => Number(getComputedStyle(paper).zoom));
    });
  await zoomAt(1200).toBe(1);
  await zoomAt(600).toBeCloseTo(0.6, 1);
  await zoomAt(120).toBe(0.3);
});

test("a workbook of some thousand rows is written and saved", async () => {
  await show("");
  const { file, bytes } = await download(() =>
    page.evaluate(() => {
      const rows = Array.from({ length: 5000 }, (_, row) => [`GD${row}`, "滨江一中", row * 1.5]);
      return window.documents.exportWorkbook(
        [{ name: "单据", rows: [["单号", "客户", "金额"], ...rows] }],
        "单据.xlsx",
      );
    }),
  );
  expect(file.suggestedFilename()).toBe("单据.xlsx");
  expect(bytes.subarray(0, 2).toString()).toBe("PK");
});
