/*
 * Exports quotes as PDF and judges the pages by their pixels. pagesOf cuts the JPEG streams out of
 * the file by the length written before each one, and isRed has the browser decode such a picture
 * and look at one point of it. Since the quotes' pictures are plain red, a red point shows that a
 * picture was drawn there. This works only while pages are embedded as JPEG images whose stream
 * headers have exactly the expected form.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { ImageRecord } from "../../app/renderer/core/records/image";
import type { Quote } from "../../app/renderer/core/records/quote";
import { quote, quoteItem } from "../../app/renderer/core/records/samples/quote";
import { openCloudShop } from "../support/cloudShop";
import { openLedger, openMenu, readRecords, signIn } from "../support/localLedger";

const RED = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="320"><path fill="red" d="M0 0h640v320H0z"/></svg>`;
const image: ImageRecord = {
  ...{ id: "img_1", keyword: "展板", url: `data:image/svg+xml,${encodeURIComponent(RED)}`, source: "local" },
  ...{ width: 640, height: 320, bytes: 1, usedCount: 0, createdAt: "2025-03-01 08:00:00" },
};
/**
 * Nine lines, each with a picture, are enough to run past the first page; the layouts are tested
 * on the second.
 */
const items = Array.from({ length: 9 }, (_, index) =>
  quoteItem({ id: `qi_${index}`, name: `展板 ${index + 1}`, price: 10, amount: 10, imageId: image.id }),
);

/** The pictures that the pages of a PDF consist of. */
const pagesOf = (pdf: Buffer) =>
  [...pdf.toString("latin1").matchAll(/DCTDecode\/Length (\d+)>>\nstream\n/g)].map(({ index, 0: head, 1: size }) =>
    pdf.subarray(index + head.length, index + head.length + Number(size)).toString("base64"),
  );

/** Whether a page is red at a place, in millimetres from its left and upper edge. */
const isRed = (page: Page, jpeg: string, left: number, top: number) =>
  page.evaluate(
    async ({ jpeg, left, top }) => {
      const picture = new Image();
      picture.src = `data:image/jpeg;base64,${jpeg}`;
      await picture.decode();
      // A4 is 210 mm wide, so this is the number of pixels per millimetre. In a picture 1260
      // pixels wide it is 6, and the point 60 mm across and 20 mm down is pixel 360, 120.
      const pixels = picture.width / 210;
      const context = new OffscreenCanvas(1, 1).getContext("2d");
      // The picture is shifted left and up so that the wanted pixel falls on the canvas, which is
      // a single pixel in size.
      context?.drawImage(picture, -Math.round(left * pixels), -Math.round(top * pixels));
      const [red = 0, green = 0] = context?.getImageData(0, 0, 1, 1).data ?? [];
      // The limits leave room for JPEG losses. Green has to be low as well, because white paper
      // also has a high red value.
      return red > 200 && green < 60;
    },
    { jpeg, left, top },
  );

test.each(["经典绿", "商务金橙", "简洁黑头"])(
  "in %s every page has the table's head, and a line keeps its picture",
  async (layout) => {
    const { page, owner } = await openLedger({
      quotes: [quote({ customerName: "启明/小学", items })],
      images: [image],
    });
    await signIn(page, owner);
    await openMenu(page, "客户报价");
    await page.getByRole("button", { name: "预览" }).click();
    // The export must not start before the preview has reported all nine pictures.
    await page.getByText("9/9 项").waitFor();
    await page.getByRole("button", { name: layout }).click();
    // The wait begins before the click, so a download that starts at once is not missed.
    const download = page.waitForEvent("download");
    await page.getByRole("button", { name: "导出 PDF 报价单" }).click();
    const file = await download;
    await page.getByText("报价单 PDF 已导出").waitFor();
    // The slash in the customer's name cannot stand in a file name and becomes an underscore.
    expect(file.suggestedFilename()).toBe("BJ2503010001_启明_小学_报价单.pdf");
    await expect.poll(() => readRecords<Quote>(page, "quotes")).toMatchObject([{ exportCount: 1 }]);

    const [, second = "", ...others] = pagesOf(await readFile(await file.path()));
    expect(others.length).toBeLessThan(2);
    // From above: the head (7 mm), a line without its picture (6 mm), and only then the picture (32 mm).
    const places = await Promise.all([4, 9, 20].map((top) => isRed(page, second, 60, top)));
    // By those heights 4 mm lies in the head (0 to 7), 9 mm in the line's text (7 to 13) and 20 mm
    // in its picture (13 to 45). A picture cut off from its line, or a missing head, would bring
    // red higher up.
    expect(places).toEqual([false, false, true]);
  },
);

test("a PDF waits for the pictures that another computer has added", async () => {
  const { page } = await openCloudShop({ quotes: [quote({ items: items.slice(0, 1) })] });
  // The JPEG is drawn in the page and comes back as a plain list of numbers, since evaluate
  // returns serialisable values.
  const red = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(640, 320);
    const context = canvas.getContext("2d");
    if (context) context.fillStyle = "red";
    context?.fillRect(0, 0, 640, 320);
    return [...new Uint8Array(await (await canvas.convertToBlob({ type: "image/jpeg" })).arrayBuffer())];
  });
  await page.route("**/images/*", async (route) => {
    // The picture is held back for a second, so an export that did not wait would produce a page
    // without it.
    await new Promise((done) => setTimeout(done, 1000));
    // The picture may come from another origin; without this header the browser would refuse a
    // cross-origin fetch or bar reading a canvas it was drawn on.
    const headers = { "access-control-allow-origin": "*" };
    await route.fulfill({ body: Buffer.from(red), contentType: "image/jpeg", headers });
  });
  await openMenu(page, "客户报价");
  await page.getByRole("button", { name: "预览" }).click();
  const download = page.waitForEvent("download");
  await page.getByRole("button", { name: "导出 PDF 报价单" }).click();
  const [only = ""] = pagesOf(await readFile(await (await download).path()));
  // The picture's exact height on the page is left open: five points 10 mm apart are tried and one
  // red one is enough.
  const places = await Promise.all([90, 100, 110, 120, 130].map((top) => isRed(page, only, 60, top)));
  expect(places).toContain(true);
});
