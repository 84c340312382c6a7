import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { taskbarOverlap } from "../../panel/taskbarOverlap";
import { attachmentKind, formatFileSize, namePastedImage, sessionFileKind } from "./attachments";
import { classifyFileOrderIntent } from "./fileOrderIntent";

test.each([
  ["合同.PDF", "", "pdf", "pdf"],
  ["照片.avif", "", undefined, "image"],
  ["照片.avif", "image/avif", "image", "image"],
  // Where the system knows design files it calls them pictures.
  ["会员卡.psd", "image/vnd.adobe.photoshop", "psd", "psd"],
  ["平面图.dwg", "image/vnd.dwg", "dwg", "dwg"],
  ["客户.csv", "application/vnd.ms-excel", "sheet", "sheet"],
  ["说明.docx", "", "word", "word"],
  ["资料.zip", "application/zip", undefined, "file"],
])("%s of type '%s' can be sent as %s and is remembered as %s", (name, type, attachment, session) => {
  expect([attachmentKind({ name, type }), sessionFileKind({ name, type })]).toEqual([attachment, session]);
});

test.each([
  [undefined, "0 B"],
  [1023, "1023 B"],
  [1536, "2 KB"],
  [1_572_864, "1.5 MB"],
])("%s bytes are told as %s", (bytes, text) => expect(formatFileSize(bytes)).toBe(text));

const PDF = { name: "a.pdf", kind: "pdf" } as const;
const PICTURE = { name: "a.png", kind: "image" } as const;
const SHEET = { name: "a.xlsx", kind: "sheet" } as const;

test.each([
  ["A4 10份", "order", 0.9, [PICTURE]],
  ["扫描一下", "order", 0.82, [PDF]],
  ["能帮我做一张海报吗", "order", 0.9, [PICTURE]],
  ["能帮我打印吗", "analysis", 0.8, [PDF]],
  ["看看这个海报", "ambiguous", 0.55, [PICTURE]],
  ["帮我看看！", "analysis", 0.8, [PICTURE]],
  ["开单", "analysis", 0.8, [PDF, SHEET]],
  ["开单", "analysis", 0.8, []],
] as const)("'%s' with files is meant as %s", (question, intent, confidence, files) => {
  expect(classifyFileOrderIntent(question, files)).toMatchObject({ intent, confidence });
});

beforeEach(() => void vi.useFakeTimers({ now: new Date("2025-03-09 14:05:02"), toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

test("pasted pictures get names of their own, other files keep theirs", () => {
  const taken = new Set(["粘贴图片-20250309-140502-2.png"]);
  const pasted = [
    new File(["a"], "image.png", { type: "image/png" }),
    new File(["b"], "image.png", { type: "image/png" }),
    new File(["c"], "照片.jpeg"),
    new File(["d"], "合同.pdf", { type: "application/pdf" }),
  ].map((file, index) => namePastedImage(file, index, taken));
  expect(pasted.map(({ name, type }) => [name, type])).toEqual([
    ["粘贴图片-20250309-140502.png", "image/png"],
    ["粘贴图片-20250309-140502-3.png", "image/png"],
    ["粘贴图片-20250309-140502-3.jpg", "image/jpeg"],
    ["合同.pdf", "application/pdf"],
  ]);
});

test.each([
  ["a window that ends above the taskbar", {}, 0],
  ["one that reaches 60 px behind it", { innerHeight: 1020, outerHeight: 1100 }, 60],
  ["one that lies lower", { screenY: 100 }, 100],
  ["a touch screen", { screenY: 100, isTouched: true }, 0],
])("%s loses %o px", (_, { isTouched = false, ...place }: Record<string, unknown>, overlap) => {
  const matchMedia = () => ({ matches: !isTouched }) as MediaQueryList;
  const screen = { availHeight: 1040, availTop: 0 };
  expect(taskbarOverlap({ innerHeight: 960, outerHeight: 1040, screenY: 0, screen, matchMedia, ...place })).toBe(
    overlap,
  );
});
