import { inMegabytes, MAX_BYTES_BY_KIND, TOO_MUCH } from "./limits";
import { countChars, FileParseError, type ParsedDoc, withDocId } from "./parsedDoc";
import { readWord, type WordContent } from "./readWord";
import type { WordMessage } from "./readWord.worker";
import { reasonOf } from "./reasonOf";

/** An old computer reads a book in less. */
const LONGEST_READING_MS = 60_000;

/** Reads text and tables of a .docx file. Fails with `FileParseError`. */
export async function parseWord(file: File, { onProgress }: { onProgress?: (text: string) => void } = {}) {
  if (file.size > MAX_BYTES_BY_KIND.word) {
    throw new FileParseError("oversize", `Word 超过 ${inMegabytes(MAX_BYTES_BY_KIND.word)}，请压缩或拆分后再上传`);
  }
  onProgress?.("正在读取 Word 文本 / 表格…");
  const { text, tables, notes } = await read(file);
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

async function read(file: File): Promise<WordContent> {
  try {
    return await readBeside(file);
  } catch (error) {
    const reason = reasonOf(error);
    if (/zip|central directory|end of data|eof|corrupt|invalid/i.test(reason)) {
      const message = "Word 文件损坏或不是有效的 .docx；请另存为 .docx / PDF 后再试";
      throw new FileParseError("parse_failed", message, "用 Word 打开后「另存为」.docx，或打印成 PDF");
    }
    throw new FileParseError("parse_failed", `Word 解析失败：${reason}`, "请用 Word 另存为 .docx / PDF 后再试");
  }
}

/** Reads in a worker: a few kilobytes can hold a document that takes minutes, or more memory than there is. */
async function readBeside(file: File): Promise<WordContent> {
  if (typeof Worker === "undefined") return readWord(file);
  const worker = new Worker(new URL("./readWord.worker.ts", import.meta.url), { type: "module" });
  let hasStarted = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    return await new Promise((resolve, reject) => {
      const giveUp = () => reject(new Error(TOO_MUCH));
      timer = setTimeout(giveUp, LONGEST_READING_MS);
      worker.onmessage = ({ data }: MessageEvent<WordMessage>) => {
        if (data === "started") hasStarted = true;
        else if ("failure" in data) reject(new Error(data.failure));
        else resolve(data);
      };
      worker.onerror = () => (hasStarted ? giveUp() : resolve(readWord(file)));
      worker.postMessage(file);
    });
  } finally {
    clearTimeout(timer);
    worker.terminate();
  }
}
