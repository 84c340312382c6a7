import { zipSync } from "fflate";
import { expect, test } from "vitest";
import { BYTES_PER_MB } from "./limits";
import { parseImage } from "./parseImage";
import { parsePdf } from "./parsePdf";
import { parsePsd } from "./parsePsd";
import { parseWord } from "./parseWord";

test.each([
  [
    "PDF",
    parsePdf,
    150,
    "文件超过 150MB，拖图开单不处理。请拆分/压缩后重试，或只发关键页（封面/报价页/盖章页），也可以手工开单。",
  ],
  ["picture", parseImage, 20, "图片超过 20MB，请压缩后再上传"],
  ["PSD file", parsePsd, 50, "PSD 超过 50MB，请导出 JPG / PDF 后再上传"],
  ["Word file", parseWord, 30, "Word 超过 30MB，请压缩或拆分后再上传"],
])("a %s that is too large is refused unread", async (_, parse, megabytes, message) => {
  // Without contents, reading it would fail otherwise.
  const file = { name: "客户资料", size: megabytes * BYTES_PER_MB + 1 } as File;
  await expect(parse(file)).rejects.toMatchObject({ code: "oversize", message });
});

test("a small Word file that unpacks to gigabytes is not unpacked, whatever its parts are called", async () => {
  const zip = zipSync({ "word/document.bin": new Uint8Array(101 * BYTES_PER_MB) });
  await expect(parseWord(new File([zip], "合同.docx"))).rejects.toThrow("内容太多，请拆分后再上传");
});
