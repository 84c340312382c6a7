/*
 * Checks the papers of a bid package from its stored options to the finished Word file: which
 * parts are in, how sheets are numbered and named, and how pictures and numbers are fitted. Most
 * package tests start from `packageOf`, which joins sample quotes, a subject with certificates and
 * resolved options into one input. Saving is replaced by a mock, so the Word test can read the
 * file it was given and choose the answer.
 */
import mammoth from "mammoth";
import { expect, test, vi } from "vitest";
import { buildQuoteIssuer } from "../../core/bids/bidSubjects";
import type { BidPackage } from "../../core/records/bids";
import { bidCertificate, bidPackage, bidSubject } from "../../core/records/samples/bids";
import { quote, quoteItem } from "../../core/records/samples/quote";
import type { Settings } from "../../core/records/settings";
import { cellTextSize } from "./blocks";
import { newBidContract } from "./contracts";
import { printOptionsSummary, printOptionTips, resolveExportOptions, resolvePrintOptions } from "./options";
import { bidDocFilename, buildBidPackageDoc, buildCertPages, fitCertImage } from "./packageDoc";
import { exportBidPackageDocx } from "./word";

/**
 * Vitest moves `vi.mock` above the imports, so the function it uses has to be hoisted as well. The
 * other exports of the module stay real.
 */
const save = vi.hoisted(() => vi.fn<(contents: Blob, name: string) => Promise<boolean>>());
vi.mock("../../local/files", async (original) => ({ ...(await original<object>()), saveOrShareFile: save }));

const PIXEL = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";
/**
 * The qualification stands before the licence on purpose: the pages must come out the other way
 * round.
 */
const subject = bidSubject({
  certs: [
    bidCertificate({ kind: "qualification", imageId: "wide" }),
    bidCertificate({ kind: "license", imageId: "tall" }),
    bidCertificate({ kind: "other" }),
  ],
});
/**
 * Sizes are stated beside the data, so one picture can serve as a tall and a wide one.
 */
const images = { tall: { url: PIXEL, width: 1000, height: 1400 }, wide: { url: PIXEL, width: 1600, height: 1000 } };
const slot = (quoteId: string) => ({ subjectId: subject.id, quoteId, label: "", issuer: buildQuoteIssuer(subject) });

/** A package whose two quotes have so many lines. */
function packageOf(lines: number, fields: Partial<BidPackage> = {}) {
  const items = Array.from({ length: lines }, (_, index) => quoteItem({ id: `${index}`, name: `折页 ${index + 1}` }));
  const pkg = bidPackage({ quotes: [slot("a"), slot("b")], ...fields });
  // In the reverse order of the slots, so A comes before B on paper only if quotes are found by
  // their id and not by their place.
  const quotes = [quote({ id: "b", title: "报价 B", items }), quote({ id: "a", title: "报价 A", items })];
  const settings = { storeName: "红叶图文", address: "", phone: "" } as Settings;
  return { pkg, subjects: [subject], quotes, settings, images, options: resolveExportOptions(pkg) };
}

const ALL = { cover: true, toc: true, certs: true, watermark: true, watermarkText: "", contract: false };
// A stored contract switches its part on by itself, unless the options say no. Blanks around the
// watermark's text are cut off.
test.each<[string, Partial<BidPackage>, object]>([
  ["nothing stored", {}, ALL],
  ["a contract", { contract: newBidContract(bidPackage()) }, { ...ALL, contract: true }],
  ["contracts left out", { contracts: [newBidContract(bidPackage())], exportOptions: { contract: false } }, ALL],
  [
    "a text of its own",
    { exportOptions: { toc: false, watermarkText: " 仅供参考 " } },
    { ...ALL, toc: false, watermarkText: "仅供参考" },
  ],
])("a package with %s holds what it should", (_, fields, options) => {
  expect(resolveExportOptions(bidPackage(fields))).toEqual(options);
});

test("the print options say what they mean, and what to mind", () => {
  // Neither value is a known choice, so the summary has to show the defaults for colour and
  // quality.
  const stored = { color: "grey", quality: "best" } as object;
  expect(printOptionsSummary(resolvePrintOptions({ printOptions: stored }))).toBe(
    "A4 竖版、100% 比例 · 彩色打印 · 标准位图 · 右下角带页码 · 单面打印",
  );
  // Only the first four characters are compared, which leaves the rest of each tip free to be
  // reworded.
  const mono = resolvePrintOptions({ printOptions: { color: "mono", numberPages: false } });
  expect(printOptionTips(mono, false, true).map((tip) => tip.slice(0, 4))).toEqual([
    "黑白模式",
    "没开页码",
    "合同要签",
  ]);
});

// The slash, the colon and the outer blanks go from the name, and a blank project gets a general
// one. With only the contract beside the quotes it is not called a complete package.
test.each([
  ["a/b: 折页 ", {}, "ab 折页-完整包-2025-03-01"],
  [" ", { cover: false, toc: false, certs: false, contract: true }, "三方报价-三家报价-2025-03-01"],
])("the project %j gives the file's name", (projectName, options, name) => {
  expect(bidDocFilename({ pkg: bidPackage({ projectName }), options: { ...ALL, ...options } })).toBe(name);
});

// The picture must fit into 180 × 240 mm in its own proportions: 3000 × 1000 is limited by its
// width and becomes 180 × 60. A width of 0 gives no proportions, hence the fixed 160 × 120.
test.each([
  [1000, 3000, 80, 240],
  [3000, 1000, 180, 60],
  [0, 1000, 160, 120],
])("a certificate of %i × %i pixels prints %i × %i mm", (width, height, widthMm, heightMm) => {
  expect(fitCertImage(width, height)).toEqual({ widthMm, heightMm });
});

// Cover and contents take sheets 1 and 2, so the first quote is on 3, or on 2 without a cover. A
// contract page without an entry is still listed, under a general name.
test.each<[{ cover?: boolean; certs?: boolean }, string[]]>([
  [{}, ["3 报价 A", "4 报价 B", "5 蓝天图文制作有限公司（证照）"]],
  [{ cover: false, certs: false }, ["2 报价 A", "3 报价 B", "4 合同", "5 材料"]],
])("with %j the contents name each page and its number", (options, expected) => {
  const contractPages = [
    { role: "contract" as const, entry: "合同", blocks: [] },
    { role: "contract" as const, blocks: [] },
  ];
  const input = packageOf(1);
  const { pages } = buildBidPackageDoc({ ...input, options: { ...ALL, contract: true, ...options }, contractPages });
  const table = pages.find(({ role }) => role === "toc")?.blocks.find((block) => block.type === "table");
  const contents = table?.rows.map(([, label, pageNo]) => `${pageNo} ${label}`) ?? [];
  expect(contents.slice(0, expected.length)).toEqual(expected);
  // Every page has its line except the contents themselves and the cover, if there is one.
  expect(contents).toHaveLength(pages.length - (options.cover === false ? 1 : 2));
});

test("certificates come by their kind; a picture that is not at hand stops the papers and is named", () => {
  const kinds = buildCertPages(subject, images).map(({ blocks }) =>
    blocks.flatMap((block) => (block.type === "kv" ? block.rows[0]?.value : [])),
  );
  expect(kinds).toEqual([["营业执照"], ["资质证书"]]);
  const input = packageOf(1);
  // Without the tall picture the licence cannot be drawn. The error has to name subject and
  // certificate, and must not come when certificates are left out.
  const lacking = { ...input, images: { wide: images.wide } };
  expect(() => buildBidPackageDoc(lacking)).toThrow("蓝天图文的营业执照");
  expect(() => buildBidPackageDoc({ ...lacking, options: { ...ALL, certs: false } })).not.toThrow();
});

test("the Word file's contents and the user are told of the sheets that long quotes take, and a cancelled one is no export", async () => {
  // The first save succeeds; the second answers false, as when the user cancels, and must give
  // null.
  save.mockResolvedValueOnce(true).mockResolvedValueOnce(false);
  const input = packageOf(40);
  // Cover and contents, two sheets for each quote of 40 lines, and two certificates for each of
  // the two slots: 2 + 4 + 4 = 10.
  expect(await exportBidPackageDocx(input)).toBe(10);
  const [file = new Blob(), name] = save.mock.calls[0] ?? [];
  expect(name).toBe("宣传册印制-完整包-2025-03-01.docx");
  const { value: text } = await mammoth.extractRawText({ buffer: Buffer.from(await file.arrayBuffer()) });
  // What follows the column head 页码, up to the next match, is the table of contents.
  const [, contents = ""] = text.split(/页码|报 价 单/);
  expect(contents.match(/\S+/g)?.join(" ")).toBe(
    `1 报价 A 3 2 报价 B 5 ${[7, 8, 9, 10].map((page, index) => `${index + 3} 蓝天图文制作有限公司（证照） ${page}`).join(" ")}`,
  );
  expect(await exportBidPackageDocx(input)).toBeNull();
});

// The sign counts 1 and the ten other characters 0.64 each, so the amount is 7.4 type sizes wide,
// or 2.61 mm per point. 17 mm then allow 6.51 points, rounded down to a half. The address is no
// number and may wrap, so it keeps its size.
test.each([
  ["860.00", 20, 9.5],
  ["￥2345678.90", 17, 6.5],
  ["滨海市高新区科技大道", 17, 9.5],
])("%s stands in %i mm at %f points", (text, room, size) => {
  expect(cellTextSize(text, room, 9.5)).toBe(size);
});
