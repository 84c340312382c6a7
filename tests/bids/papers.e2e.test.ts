/*
 * Checks the papers of a bid package as a browser engine really draws them: the PDF, the Word file
 * and the watermark on certificate pictures. Browser and script are made once; each test loads the
 * script into a page and calls it through the global `papers` inside page.evaluate. The tests then
 * take the downloaded file or the drawn pixels apart.
 */
import { readFile } from "node:fs/promises";
import mammoth from "mammoth";
import type { Browser } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { buildQuoteIssuer } from "../../app/renderer/core/bids/bidSubjects";
import { DEFAULT_SETTINGS } from "../../app/renderer/core/defaultSettings";
import { bidCertificate, bidPackage, bidSubject } from "../../app/renderer/core/records/samples/bids";
import { quote, quoteItem } from "../../app/renderer/core/records/samples/quote";
import type { Settings } from "../../app/renderer/core/records/settings";
import { resolveExportOptions } from "../../app/renderer/documents/bids/options";
import type { BidPackageDocInput } from "../../app/renderer/documents/bids/packageDoc";
import { launchChromium } from "../support/chromium";
import { buildWindowScript, openWindowScript, type WindowScript } from "../support/windowScript";

/**
 * Gives the script's global its types and produces no code. The name must match the one passed to
 * buildWindowScript, and it exists inside the page only.
 */
declare const papers: typeof import("./papersInWindow");

let browser: Browser;
let script: WindowScript;
beforeAll(async () => {
  [browser, script] = await Promise.all([
    launchChromium(),
    buildWindowScript(new URL("./papersInWindow.tsx", import.meta.url), "papers"),
  ]);
});
// If the launch failed, `browser` was never set, hence the `?.`.
afterAll(() => browser?.close());

const PIXEL = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";

/** A package with one quote of 40 lines and one certificate. */
function packageWith(url: string): BidPackageDocInput {
  // "licence" is also the key of the picture in `images` below; the two must stay the same for the
  // certificate to have its picture.
  const subject = bidSubject({ certs: [bidCertificate({ imageId: "licence" })] });
  const issuer = buildQuoteIssuer(subject);
  const pkg = bidPackage({ quotes: [{ subjectId: subject.id, quoteId: "quo_1", label: "", issuer }] });
  // Forty lines are too many for one sheet at normal size: the PDF has to lay them out wider, and
  // Word needs a second sheet.
  const items = Array.from({ length: 40 }, (_, index) => quoteItem({ id: `${index}`, spec: "157g 铜版纸" }));
  return {
    ...{ pkg, subjects: [subject], quotes: [quote({ items, issuer })], options: resolveExportOptions(pkg) },
    ...{ settings: DEFAULT_SETTINGS as Settings, images: { licence: { url, width: 1000, height: 1400 } } },
  };
}

test("each paper fills one page of the PDF, however many lines it has", async () => {
  const page = await openWindowScript(browser, script);
  const download = page.waitForEvent("download");
  // Four pages: cover, contents, the quote and the certificate. The package crosses into the page
  // as plain data, which is why it is passed as an argument and not captured.
  expect(await page.evaluate((input) => papers.exportPackage(input), packageWith(PIXEL))).toBe(4);
  // latin1 turns each byte into one character, so the patterns can search the binary file without
  // losing anything.
  const pdf = (await readFile(await (await download).path())).toString("latin1");
  // Where each page's picture lies: its width and height in points.
  const pictures = [...pdf.matchAll(/q ([\d.]+) 0 0 ([\d.]+)/g)].map(([, ...size]) => size.map(Number));
  expect(pictures).toHaveLength(4);
  // An A4 page is about 595 by 842 points, so these limits leave room for narrow margins only.
  for (const [width = 0, height = 0] of pictures) {
    expect(width).toBeGreaterThan(570);
    expect(height).toBeGreaterThan(780);
  }
  // Only the long quote was laid out wider: an upright certificate leaves the text its size.
  const [cover, contents, lines = 0, certificate] = [...pdf.matchAll(/\/Width (\d+)/g)].map(([, width]) =>
    Number(width),
  );
  expect([contents, certificate]).toEqual([cover, cover]);
  // More pixels across the same paper mean smaller print, which is how forty lines fit on one
  // page.
  expect(lines).toBeGreaterThan(cover ?? 0);
  // No sheet that was drawn for the export may stay behind in the document.
  expect(await page.locator(".paper").count()).toBe(0);
});

test("the window's engine writes the Word file", async () => {
  const page = await openWindowScript(browser, script);
  const download = page.waitForEvent("download");
  // One more than in the PDF: cover 1, contents 2, quote 3 and 4, certificate 5. The contents must
  // therefore give 5 for the certificates.
  expect(await page.evaluate((input) => papers.exportBidPackageDocx(input), packageWith(PIXEL))).toBe(5);
  const { value: text } = await mammoth.extractRawText({ path: await (await download).path() });
  // The quote takes two sheets.
  expect(text.match(/\S+/g)?.join(" ")).toContain("2 蓝天图文制作有限公司（证照） 5 ");
});

test("a certificate whose picture cannot be shown stops the export", async () => {
  const page = await openWindowScript(browser, script);
  // The address claims to be a PNG but holds no picture. The certificate follows cover, contents
  // and quote, hence page 4 in the message.
  const result = page.evaluate((input) => papers.exportPackage(input), packageWith("data:image/png;base64,AAAA"));
  await expect(result).rejects.toThrow("第 4 页的图片打不开");
  // The sheets must be removed after a failure too.
  expect(await page.locator(".paper").count()).toBe(0);
});

test("no part of an identity card can be cut out without its watermark, nor is any hidden by it", async () => {
  const page = await openWindowScript(browser, script);
  const darkest = await page.evaluate(async (url) => {
    const card = { id: "card", url, width: 860, height: 540, keyword: "", source: "local" as const, bytes: 1 };
    const picture = { ...card, usedCount: 0, createdAt: "" };
    const marked = await papers.withWatermark({ card: picture }, "仅供《宣传册印制》比价使用，他用无效");
    const image = new Image();
    image.src = marked.card?.url ?? "";
    await image.decode();
    // Five columns and three rows make fifteen parts, and each has to carry the mark by itself.
    const [columns, rows] = [5, 3];
    const surface = new OffscreenCanvas(image.width, image.height).getContext("2d");
    surface?.drawImage(image, 0, 0);
    return Array.from({ length: columns * rows }, (_, part) => {
      const [width, height] = [Math.floor(image.width / columns), Math.floor(image.height / rows)];
      const [x, y] = [(part % columns) * width, Math.floor(part / columns) * height];
      // Finds the darkest value of the part, from 0 for black to 255 for white. Opaque pixels have
      // an alpha of 255, which cannot lower it. Without a surface the result is 0, which fails the
      // lower bound.
      return surface?.getImageData(x, y, width, height).data.reduce((least, value) => Math.min(least, value), 255) ?? 0;
    });
  }, PIXEL);
  // On white paper: seen, and much lighter than print.
  expect(Math.max(...darkest)).toBeLessThan(225);
  // The bounds work as a pair: even the faintest part stays under 225, and even the darkest stays
  // above 120.
  expect(Math.min(...darkest)).toBeGreaterThan(120);
});
