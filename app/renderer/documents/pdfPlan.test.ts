import { expect, test } from "vitest";
import { planPdfPages } from "./pdfPlan";

const plain = { headerHeight: 0, footerHeight: 0, footerGap: 6, safeBreaks: [] };
/** The slices as "start-end". */
const cuts = (input: Partial<Parameters<typeof planPdfPages>[0]>) =>
  planPdfPages({ paperHeight: 1000, pageContentHeight: 400, ...plain, ...input }).map(
    ({ start, end }) => `${start}-${end}`,
  );

test("pages end at the last safe place that fits", () => {
  expect(cuts({ safeBreaks: [380, 60, 390, 410, 700] })).toEqual(["0-390", "390-700", "700-1000"]);
});

test("a page is cut at its limit when the only safe place would leave it nearly empty", () => {
  expect(cuts({ safeBreaks: [100, 139] })).toEqual(["0-400", "400-800", "800-1000"]);
  expect(cuts({ safeBreaks: [100, 140] })).toEqual(["0-140", "140-540", "540-940", "940-1000"]);
});

test("what should not stand alone takes the block before it along, if the page stays filled", () => {
  expect(cuts({ paperHeight: 420, safeBreaks: [300, 390], lesserBreaks: [390] })).toEqual(["0-300", "300-420"]);
  expect(cuts({ paperHeight: 420, safeBreaks: [100, 390], lesserBreaks: [390] })).toEqual(["0-390", "390-420"]);
});

test("footer, gap and the repeated head take room", () => {
  const slices = planPdfPages({
    ...plain,
    paperHeight: 1000,
    contentEnd: 950,
    pageContentHeight: 400,
    headerHeight: 50,
    footerHeight: 44,
  });
  expect(slices).toEqual([
    { start: 0, end: 350, repeatHeader: false },
    { start: 350, end: 650, repeatHeader: true },
    { start: 650, end: 950, repeatHeader: true },
  ]);
});

test("half a pixel too much needs no page of its own", () => {
  expect(cuts({ paperHeight: 400.4 })).toEqual(["0-400.4"]);
});

test.each([
  ["no content", { paperHeight: 0 }, 0],
  ["no room on the page", { pageContentHeight: Number.NaN }, 0],
  ["a footer as high as the page", { footerHeight: 400 }, 1],
  ["just as many pages as allowed", { paperHeight: 200 * 400 }, 200],
])("with %s there are as many pages as make sense", (_, input, count) => {
  expect(cuts(input)).toHaveLength(count);
});

test("what would lose its end is refused", () => {
  expect(() => cuts({ paperHeight: 200 * 400 + 1 })).toThrow("内容超过 200 页，请缩短期间，分几次导出");
});
