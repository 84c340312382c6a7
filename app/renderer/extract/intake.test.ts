import { describe, expect, test, vi } from "vitest";
import { BYTES_PER_MB } from "../documents/read/limits";
import { guessFileRole } from "./fileRoles";
import { routeIncomingFile } from "./fileRoute";
import { imageVerdict } from "./imageVerdict";
import { normalizeOrderExtract } from "./normalizeExtract";
import { isTabletDevice, sizeGateFor } from "./sizeGate";
import { throttleProgress } from "./throttleProgress";

/** A file that only claims its size. */
function fileOf(
  name: string,
  head: string | Uint8Array<ArrayBuffer>,
  { type = "", size }: { type?: string; size?: number } = {},
) {
  const file = new File([head], name, { type });
  if (size !== undefined) Object.defineProperty(file, "size", { value: size });
  return file;
}

const OLD_OFFICE = new Uint8Array([0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1]);

describe("a customer's file", () => {
  test.each([
    [fileOf("REPORT.PDF", "%PDF-1.7"), "pdf", "askFile"],
    [fileOf("late.pdf", "\ufeff\r\n%PDF-1.7"), "pdf", "askFile"],
    [fileOf("scan.jfif", new Uint8Array([0xff, 0xd8, 0xff, 0xe0]), { type: "image/jpeg" }), "image", "askFile"],
    [fileOf("a.tiff", "MM\0*"), "image", "askFile"],
    [fileOf("named-otherwise.png", new Uint8Array([0xff, 0xd8, 0xff, 0xe0])), "image", "askFile"],
    [fileOf("a.csv", "x,y"), "sheet", "import"],
    [fileOf("a.dwg", "AC1032", { size: 900 * BYTES_PER_MB }), "dwg", "exportPdf"],
    [fileOf("a.docx", "PK\x03\x04"), "word", "parseWord"],
    [fileOf("poster", "8BPS", { type: "image/vnd.adobe.photoshop" }), "psd", "parsePsd"],
    [fileOf("a.pdf", "%PDF-", { size: 150 * BYTES_PER_MB }), "pdf", "askFile"],
  ])("that is sound finds its road: %o", async (file, kind, action) => {
    expect(await routeIncomingFile(file)).toMatchObject({ ok: true, kind, action });
  });

  test.each([
    [fileOf("a.pdf", "%PDF-", { size: 150 * BYTES_PER_MB + 1 }), "oversize", /超过 150MB/],
    [fileOf("a.xlsx", "PK", { size: 31 * BYTES_PER_MB }), "oversize", /^表格 超过 30MB/],
    [fileOf("a.doc", ""), "empty", /空的/],
    [fileOf("a.doc", OLD_OFFICE, { size: 40 * BYTES_PER_MB }), "legacy", /旧版/],
    [fileOf("a.docx", OLD_OFFICE), "legacy", /实际是旧版/],
    [fileOf("scan", "hello", { type: "application/pdf" }), "mismatch", /\.未知，但内容不像 PDF/],
    [fileOf("a.xlsx", OLD_OFFICE), "mismatch", /\.xlsx/],
    [fileOf("a.mp4", "x"), "unsupported", /暂不支持 \.mp4/],
    [fileOf("IMG_1.HEIC", "\0\0\0 ftypheic", { type: "image/heic" }), "unsupported", /暂不支持 \.heic/],
  ])("that is not is refused with a reason: %o", async (file, code, message) => {
    const { failure } = await routeIncomingFile(file);
    expect(failure).toMatchObject({ code, message: expect.stringMatching(message) });
  });

  test("that cannot be read any more is refused too", async () => {
    const gone = fileOf("a.pdf", "%PDF-");
    gone.slice = () => {
      throw new Error("NotReadableError");
    };
    expect((await routeIncomingFile(gone)).failure?.code).toBe("invalid");
  });

  test.each([
    ["pdf", 60 * BYTES_PER_MB, "desktop", "normal", false],
    ["pdf", 60 * BYTES_PER_MB + 1, "desktop", "large", false],
    ["pdf", 60 * BYTES_PER_MB + 1, "tablet", "tablet", true],
    ["pdf", 150 * BYTES_PER_MB + 1, "desktop", "oversize", true],
    ["image", 25 * BYTES_PER_MB, "desktop", "oversize", true],
    ["other", 900 * BYTES_PER_MB, "desktop", "none", false],
  ] as const)("of kind %s with %s bytes on a %s passes the gate as %s", (kind, bytes, platform, mode, blocked) => {
    expect(sizeGateFor(kind, bytes, platform)).toMatchObject({ mode, blocked, needsConfirm: mode === "large" });
  });
});

test("a tablet is told from a phone and from a desk", () => {
  const agents = [
    ["Mozilla/5.0 (Linux; Android 12)", ""],
    ["Mozilla/5.0 (Linux; Android 12) Mobile", ""],
    ["iPad", "Win32"],
  ] as const;
  expect(agents.map(([agent, platform]) => isTabletDevice(agent, platform))).toEqual([true, false, false]);
});

test.each([
  ["a.jpg", 2480, 3508, "scan"],
  ["a.jpg", 3024, 4032, "photo"],
  ["a.jpg", 1080, 2340, "screenshot"],
  ["微信图片_1.jpg", 3024, 4032, "screenshot"],
  ["a.tif", 0, 0, "unknown"],
])("the picture %s of %s × %s looks like a %s", (fileName, width, height, verdict) => {
  expect(imageVerdict({ fileName, width, height }).verdict).toBe(verdict);
});

test.each([
  ["名片模板.pdf", "pdf", "template"],
  ["合同.pdf", "pdf", "stamped"],
  ["a.pdf", "pdf", "source"],
  ["a.jpg", "image", "reference"],
] as const)("%s is probably for: %s, %s", (fileName, kind, role) => {
  expect(guessFileRole({ fileName, kind })).toBe(role);
});

describe("the service's answer", () => {
  const read = (answer: object) => {
    const { extract, ...told } = normalizeOrderExtract(answer);
    if (!extract) throw new Error("no extract");
    return { ...extract, ...told };
  };

  test.each([[[]], ["text"], [null], [3]])("%j is none", (answer) => {
    expect(normalizeOrderExtract(answer)).toMatchObject({ issues: ["root"] });
    expect(normalizeOrderExtract(answer).extract).toBeUndefined();
  });

  test("the sum below the lines is none of them", () => {
    const { items, issues } = read({
      items: [
        { name: "名片", qty: 5 },
        { name: "合 计：", amountCents: 10_000 },
      ],
    });
    expect([items.map(({ name }) => name), issues]).toEqual([["名片"], []]);
  });

  test("may be empty, and then everything in it is", () => {
    expect(read({})).toMatchObject({ docType: "unknown", items: [], totals: { amountCents: null }, issues: [] });
  });

  test("is checked member by member", () => {
    const wrong = read({
      docType: "报价单",
      customer: { name: 5, confidence: 85 },
      order: { businessDate: "2024-02-30", deliveryAt: " 2024-05-01 09:30 ", title: "一\n二", confidence: "high" },
      items: [
        { name: " " },
        { name: "海报", unitPriceCents: "¥12.50", amountCents: -5, qty: 2.123456, widthMm: 0, confidence: 0.857 },
      ],
      questions: [
        { question: "覆膜？", options: [{ label: "哑膜" }] },
        { question: "尺寸？", options: [{ label: "A3" }, { label: "A3" }, { label: "A4" }] },
      ],
      brief: { category: "其他" },
      source: "paper",
    });
    expect(wrong).toMatchObject({
      docType: "quote",
      customer: { name: "", confidence: 0.85 },
      order: { businessDate: "", deliveryAt: "2024-05-01 09:30", title: "一二", confidence: 0 },
      items: [{ unitPriceCents: 13, amountCents: null, qty: 2.1235, widthMm: null, confidence: 0.86 }],
      questions: [{ id: "q2", options: [{ value: "A3" }, { value: "A4" }], allowCustom: true, required: false }],
      brief: { category: "other" },
      source: "text",
    });
    expect(wrong.issues).toEqual([
      "customer.name",
      "order.businessDate",
      "items[0].name",
      "items[1].amountCents",
      "source",
    ]);
  });

  test("with too many lines tells how many are left out", () => {
    const { items, droppedItems } = read({ items: Array.from({ length: 35 }, () => ({ name: "海报" })) });
    expect([items.length, droppedItems]).toEqual([20, 15]);
  });
});

test("of a flood of reports the first and the last arrive", () => {
  vi.useFakeTimers();
  const seen: number[] = [];
  const report = throttleProgress((value: number) => seen.push(value), 50);
  for (const value of [1, 2, 3]) report(value);
  expect(seen).toEqual([1]);
  vi.advanceTimersByTime(149);
  expect(seen).toEqual([1]);
  vi.advanceTimersByTime(1);
  expect(seen).toEqual([1, 3]);
  report(4);
  report.flush();
  report(5);
  report.cancel();
  vi.runAllTimers();
  expect(seen).toEqual([1, 3, 4]);
  vi.useRealTimers();
});
