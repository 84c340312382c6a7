import { inMegabytes, MAX_BYTES_BY_KIND } from "./limits";
import { countChars, FileParseError, type ParsedDoc, withDocId } from "./parsedDoc";
import { reasonOf } from "./reasonOf";
import { htmlToPlainText, readHtmlTables } from "./wordHtml";
import { unpackedTextBytes } from "./zipDirectory";

const MAX_READER_NOTES = 5;
/** Far above a book's worth of text; a small file can unpack to more than the memory holds. */
const MAX_UNPACKED_BYTES = 100 * 1024 * 1024;

/** Reads text and tables of a .docx file. Fails with `FileParseError`. */
export async function parseWord(file: File, { onProgress }: { onProgress?: (text: string) => void } = {}) {
  if (file.size > MAX_BYTES_BY_KIND.word) {
    throw new FileParseError("oversize", `Word 超过 ${inMegabytes(MAX_BYTES_BY_KIND.word)}，请压缩或拆分后再上传`);
  }
  onProgress?.("正在读取 Word 文本 / 表格…");
  const { html, notes } = await read(file);
  const text = htmlToPlainText(html);
  const tables = readHtmlTables(html);
  const rows = tables.flatMap((table) => table.rows);
  const isEmpty = text === "" && tables.length === 0;
  const doc: ParsedDoc = {
    fileName: file.name,
    ext: "word",
    bytes: file.size,
    pages: [{ index: 1, text }],
    tables,
    metadata: {
      tableCount: tables.length,
      rowCount: rows.length,
      cellCount: rows.flat().length,
      textChars: countChars(text),
    },
    warnings: isEmpty ? [...notes, "Word 里没有读到文字或表格；可能是图片型文档，请转 PDF 或拍照识别"] : notes,
    parser: "word",
    confidence: isEmpty ? 0.5 : 0.9,
    text,
  };
  return withDocId(doc);
}

async function read(file: File): Promise<{ html: string; notes: string[] }> {
  try {
    const arrayBuffer = await file.arrayBuffer();
    if (unpackedTextBytes(new Uint8Array(arrayBuffer)) > MAX_UNPACKED_BYTES)
      throw new Error("内容太多，请拆分后再上传");
    const { default: mammoth } = await import("mammoth");
    // Pictures would come as text several times their size.
    const convertImage = mammoth.images.imgElement(async () => ({ src: "" }));
    const { value, messages } = await mammoth.convertToHtml({ arrayBuffer }, { convertImage });
    const notes = new Set(messages.map(({ message }) => message.trim()).filter(Boolean));
    return { html: value, notes: [...notes].slice(0, MAX_READER_NOTES) };
  } catch (error) {
    const reason = reasonOf(error);
    if (/zip|central directory|end of data|corrupt|invalid/i.test(reason)) {
      const message = "Word 文件损坏或不是有效的 .docx；请另存为 .docx / PDF 后再试";
      throw new FileParseError("parse_failed", message, "用 Word 打开后「另存为」.docx，或打印成 PDF");
    }
    throw new FileParseError("parse_failed", `Word 解析失败：${reason}`, "请用 Word 另存为 .docx / PDF 后再试");
  }
}
