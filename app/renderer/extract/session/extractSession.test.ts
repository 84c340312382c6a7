import { beforeEach, describe, expect, test, vi } from "vitest";
import { prepareWindow } from "../../../../tests/support/device";
import { product } from "../../core/records/samples/product";
import type { ExtractOptions } from "../extractOrder";
import type { ExtractResult } from "../extractResult";
import { sampleExtract } from "../samples";
import type { ExtractSession } from "./extractSession";
import { viewOf } from "./extractState";

/** What each file gives; a name that is not here is a document with one line. */
const answers = new Map<string, ExtractResult["ok"] | "slow">();
const readNames: string[] = [];
const released: string[] = [];
const sizes = new Map<string, { size: [number, number]; pages: number; scanned?: number }>();

vi.doMock("../extractOrder", () => ({
  extractOrderFromFile: async (file: File, { signal }: ExtractOptions): Promise<ExtractResult> => {
    readNames.push(file.name);
    const answer = answers.get(file.name) ?? true;
    if (answer === "slow") {
      await new Promise((resolve) => signal?.addEventListener("abort", resolve));
      return { ok: false, failure: { code: "cancelled", message: "已取消识别。" } };
    }
    if (!answer) return { ok: false, failure: { code: "parse_failed", message: "文件读取失败：坏了" } };
    return {
      ok: true,
      extract: sampleExtract([`${file.name} | A4 | 2 张 | 3`]),
      issues: [],
      notes: [],
      alerts: [],
      source: {
        fileName: file.name,
        channel: "pdf-text",
        textChars: 50,
        usedVision: false,
        elapsedMs: 1,
        pageCount: 1,
      },
    };
  },
}));
vi.doMock("../../documents/read/pdfPageSizes", () => ({
  scanPdfPageSizes: async ({ name }: File) => {
    const measured = sizes.get(name);
    if (!measured) throw new Error("damaged");
    const { size, pages, scanned = pages } = measured;
    const [widthMm, heightMm] = size;
    const all = Array.from({ length: scanned }, () => ({ widthMm, heightMm }));
    return { sizes: all, totalPages: pages, truncated: scanned < pages, scannedPages: scanned };
  },
}));
vi.doMock("../../documents/read/pdfDocument", () => ({ releasePdf: ({ name }: File) => released.push(name) }));
vi.doMock("../../documents/read/pdfText", () => ({
  extractPdfText: async () => ({ lines: ["工程名称：城南小学"] }),
}));
const notes = { answer: async (): Promise<object> => ({ text: "覆哑膜" }) };
vi.doMock("../visionPicture", () => ({ compressForVision: async () => "data:image/jpeg;base64,AA==" }));
vi.doMock("../../cloud/ai/aiOperations", () => ({ askAiNoteExtract: () => notes.answer() }));

const pdf = (name: string) => new File(["%PDF-1.7"], name, { lastModified: 1 });
const A4: [number, number] = [210, 297];

let session: ExtractSession;

beforeEach(async () => {
  answers.clear();
  sizes.clear();
  readNames.length = 0;
  released.length = 0;
  prepareWindow("http://127.0.0.1:9");
  vi.stubGlobal("navigator", { onLine: true, userAgent: "Windows NT 6.1", platform: "Win32" });
  const { createExtractSession } = await import("./extractSession");
  session = createExtractSession(() => ({
    customers: [],
    products: [product({ name: "蓝图 A1", unit: "张", price: 4 })],
  }));
});

const statuses = () => session.getState().files.map(({ status }) => status);
const lineNames = () => session.getState().result?.workItems.map(({ name }) => name);
const drop = async (...names: string[]) => {
  for (const name of names) if (!sizes.has(name)) sizes.set(name, { size: A4, pages: 2 });
  await session.addFiles(names.map(pdf));
};

test("of two files one fails, and only that one is read again", async () => {
  answers.set("b.pdf", false);
  await drop("a.pdf", "b.pdf");
  await session.start();
  expect([statuses(), lineNames()]).toEqual([["done", "failed"], ["a.pdf"]]);
  expect(session.getState().result?.alerts).toEqual(["b.pdf：文件读取失败：坏了"]);
  expect(viewOf(session.getState())).toMatchObject({ retryable: 1, asksBeforeClosing: true });
  answers.clear();
  await session.retry();
  expect(lineNames()).toEqual(["a.pdf", "b.pdf"]);
  expect(readNames).toEqual(["a.pdf", "b.pdf", "b.pdf"]);
});

test("a failure goes with the files that it is about", async () => {
  for (const name of ["a.pdf", "b.pdf"]) answers.set(name, false);
  await drop("a.pdf", "b.pdf");
  await session.start();
  session.removeFile(session.getState().files[0]!.id);
  expect(session.getState().failure).not.toBeNull();
  session.clearFiles();
  expect(session.getState()).toMatchObject({ failure: null, failureLines: [], warning: "" });
});

test("files have to be new, readable here, and five at the most", async () => {
  await drop("a.pdf", "a.pdf");
  expect(session.getState().warning).toBe("这个文件已经添加过了。");
  await drop("a.dwg", "a.docx", "a.pdf");
  expect(session.getState().warning).toMatch(/^CAD 源文件 读不出图幅尺寸.*Word 文档 这里读不了.*已经添加过了/);
  await Promise.all([drop("b.pdf", "c.pdf", "d.pdf"), drop("e.pdf", "f.pdf", "g.pdf")]);
  expect(
    session
      .getState()
      .files.map(({ file }) => file.name)
      .join(""),
  ).toBe("a.pdfb.pdfc.pdfd.pdfe.pdf");
  expect(session.getState().warning).toMatch(/^单次最多 5 个文件/);
});

test("a large PDF is read only once the user has agreed", async () => {
  const large = pdf("a.pdf");
  Object.defineProperty(large, "size", { value: 70 * 1024 * 1024 });
  sizes.set("a.pdf", { size: A4, pages: 2 });
  await session.addFiles([large]);
  await session.start();
  expect([readNames, session.getState().warning]).toEqual([[], expect.stringMatching(/^有文件较大/)]);
  session.confirmLargeFile(session.getState().files[0]!.id);
  await session.start();
  expect(readNames).toEqual(["a.pdf"]);
});

test("a file that is too large is named, and keeps no other from being read", async () => {
  const huge = pdf("huge.pdf");
  Object.defineProperty(huge, "size", { value: 200 * 1024 * 1024 });
  huge.slice = () => new Blob();
  await session.addFiles([huge, pdf("a.pdf")]);
  await session.start();
  expect([readNames, lineNames()]).toEqual([["a.pdf"], ["a.pdf"]]);
  expect(session.getState().result?.alerts).toEqual([expect.stringMatching(/^huge.pdf：文件超过 150MB.*手工开单。$/)]);
});

describe("a set of drawings", () => {
  beforeEach(() => {
    sizes.set("a.pdf", { size: [594, 841], pages: 500, scanned: 300 });
    sizes.set("b.pdf", { size: [841, 1189], pages: 4 });
  });

  test("is counted and not read, and says which pages were not counted", async () => {
    await drop("a.pdf", "b.pdf");
    await session.start();
    const { drawing, preflight, busy } = session.getState();
    expect(drawing).toMatchObject({ projectName: "城南小学", totalPages: 304, uncountedPages: 200 });
    expect(drawing?.sheets.map(({ label, pages, firstPage }) => [label, pages, firstPage])).toEqual([
      ["A0", 4, 501],
      ["A1", 300, 1],
    ]);
    expect([preflight?.totalPages, preflight?.documentPages, busy, readNames]).toEqual([304, 0, false, []]);
    expect(released).toEqual(expect.arrayContaining(["a.pdf", "b.pdf"]));
  });

  test("names the letter that came with it", async () => {
    await drop("a.pdf", "订购单.pdf", "设备平面图.pdf");
    await session.start();
    expect(session.getState().drawing?.unread).toEqual(["订购单.pdf"]);
  });

  test("can be read as documents, also again where one fails, and be counted after all", async () => {
    answers.set("b.pdf", false);
    await drop("a.pdf", "b.pdf");
    await session.start();
    await session.readAsDocuments();
    await session.retry();
    expect([readNames, session.getState().drawing]).toEqual([["a.pdf", "b.pdf", "b.pdf"], null]);
    expect(session.getState().preflight?.title).toBe("文档 · 按页计价");
    session.billAsDrawings();
    expect([session.getState().drawing?.totalPages, session.getState().result]).toEqual([304, null]);
  });

  test("with a damaged file is read file by file, so that the user learns which", async () => {
    sizes.delete("c.pdf");
    answers.set("c.pdf", false);
    await session.addFiles([pdf("a.pdf"), pdf("c.pdf")]);
    await session.start();
    expect(statuses()).toEqual(["done", "failed"]);
    expect(readNames).toEqual(["a.pdf", "c.pdf"]);
    expect(released).toEqual(expect.arrayContaining(["a.pdf", "c.pdf"]));
  });
});

describe("a closed dialog", () => {
  test("forgets all, unless a run was going on", async () => {
    await drop("a.pdf");
    await session.start();
    session.close();
    expect(session.getState()).toMatchObject({ files: [], result: null, note: "" });

    answers.set("b.pdf", "slow");
    await drop("a.pdf", "b.pdf");
    session.setNote("急");
    const run = session.start();
    await vi.waitFor(() => expect(readNames).toContain("b.pdf"));
    session.close();
    await run;
    expect([statuses(), session.getState().note, session.getState().busy]).toEqual([
      ["done", "cancelled"],
      "急",
      false,
    ]);
    answers.clear();
    await session.open();
    await session.start();
    expect(lineNames()).toEqual(["a.pdf", "b.pdf"]);
  });

  test("keeps the next customer's files apart", async () => {
    answers.set("a.pdf", "slow");
    await drop("a.pdf");
    const run = session.start();
    await vi.waitFor(() => expect(readNames).toContain("a.pdf"));
    session.close();
    await run;
    sizes.set("next.pdf", { size: A4, pages: 1 });
    await session.open({ files: [pdf("next.pdf")], note: "彩打" });
    await session.open({ files: [pdf("next.pdf")], note: "彩打" });
    await session.start();
    expect([lineNames(), session.getState().note]).toEqual([["next.pdf"], "彩打"]);
  });

  test("gets no late answer", async () => {
    let answer = (_: object) => {};
    notes.answer = () => new Promise((resolve) => (answer = resolve));
    const reading = session.readNotePicture(new Blob());
    await vi.waitFor(() => expect(session.getState().isReadingNote).toBe(true));
    session.close();
    await Promise.resolve();
    answer({ text: "覆哑膜" });
    await reading;
    expect(session.getState()).toMatchObject({ note: "", noteStatus: "", isReadingNote: false });
  });
});

test("a cancelled run keeps what was read, and a run without new files shows it again", async () => {
  answers.set("b.pdf", "slow");
  await drop("a.pdf", "b.pdf", "c.pdf");
  const run = session.start();
  await vi.waitFor(() => expect(readNames).toContain("b.pdf"));
  session.cancel();
  await run;
  expect([statuses(), lineNames()]).toEqual([["done", "cancelled", "cancelled"], ["a.pdf"]]);
  expect(session.getState().warning).toMatch(/^已取消识别；/);
});

test("the wishes on a screenshot go behind those that were typed", async () => {
  notes.answer = async () => ({ text: " 覆哑膜 " });
  session.setNote("加急");
  await session.readNotePicture(new Blob());
  expect(session.getState()).toMatchObject({ note: "加急\n覆哑膜", noteStatus: expect.stringMatching(/^已把截图/) });
  notes.answer = async () => ({});
  await session.readNotePicture(new Blob());
  expect(session.getState().noteStatus).toMatch(/^没从截图里读到/);
});

test("the same files for the same customer are noticed, whoever the order was for in the end", async () => {
  for (const duplicate of [null, expect.stringMatching(/^可能重复开单/)]) {
    await drop("a.pdf");
    await session.start();
    const { result } = session.getState();
    expect(result?.duplicateMessage).toEqual(duplicate);
    session.handedOff({ ...result!.mapped.draft, customerName: "散客" }, { correctedFields: 1 });
    expect(session.getState().files).toEqual([]);
  }
});
