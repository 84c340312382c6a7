import { throwIfAborted } from "../../../core/basics/abort";
import { messageOf } from "../../../core/basics/texts";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import type { AssistantReply } from "../../answers/assistantReply";
import type { FileReport } from "../../answers/fileRecords";
import { type AnalyzeFileOptions, analyzeAttachedFile, FILE_FOLLOWUPS, TAKE_DRAFT_QUESTION } from "./analyzeFile";
import { MAX_SESSION_ATTACHMENTS } from "./attachments";
import { mergeFileDrafts } from "./fileDraft";
import { previewOfFiles } from "./filePreview";
import { DEFAULT_FILE_QUESTION, namesPrinting } from "./fileQuestion";
import { describeMergedDraft, fileReportLine } from "./fileTexts";
import { parsePrintJob, unclearCopiesNote } from "./printJob";

// Several files in one question: read one after the other, answered together, and one order of them all.

export interface FileProgress {
  /** Counted from 1. */
  index: number;
  total: number;
  name: string;
  state: "reading" | "done" | "failed";
  detail?: string;
}

export interface AnalyzeFilesOptions extends Omit<AnalyzeFileOptions, "batch"> {
  onFileProgress?: (progress: FileProgress) => void;
}

interface Analyzed {
  file: File;
  reply: AssistantReply;
  report: FileReport;
}

const MOST_NOTES = 5;

/** Never fails for one of the files: the answer names those that could not be read. */
export async function analyzeAttachedFiles(
  sent: readonly File[],
  text: string,
  { onFileProgress, onProgress, ...shop }: AnalyzeFilesOptions,
): Promise<AssistantReply> {
  const question = text.trim() || DEFAULT_FILE_QUESTION;
  const files = sent.slice(0, MAX_SESSION_ATTACHMENTS);
  const parsed: Analyzed[] = [];
  const failed: string[] = [];
  for (const [place, file] of files.entries()) {
    const [index, total] = [place + 1, files.length];
    const tell = (state: FileProgress["state"], detail?: string) =>
      onFileProgress?.({ index, total, name: file.name, state, detail });
    const tellStep = (step: string) => {
      tell("reading", step);
      onProgress?.(`第 ${index}/${total} 个 · ${step}`);
    };
    tell("reading");
    try {
      const reply = await analyzeAttachedFile(file, text, { ...shop, onProgress: tellStep, batch: true });
      if (reply.fileReport) parsed.push({ file, reply, report: reply.fileReport });
      tell("done");
    } catch (error) {
      throwIfAborted(shop.signal);
      const reason = messageOf(error) || "解析失败";
      failed.push(`${file.name}（${reason}）`);
      tell("failed", reason);
    }
  }

  const drafts = parsed.flatMap(({ file, reply: { orderDraft: draft } }) => (draft ? [{ file, draft }] : []));
  const merged = mergeFileDrafts(drafts, text.trim(), parsed.length);
  if (merged) onProgress?.("正在生成订单预览图…");
  const drawn = parsed.map(({ file }) => file);
  const preview = merged && (await previewOfFiles(drawn, question));
  const job = parsePrintJob(question);
  const isPrintQuestion = job.wantsPrice || namesPrinting(question);
  const paragraphs = [
    `共 ${files.length} 个文件：${parsed.length} 个已解析${failed.length > 0 ? `，${failed.length} 个未处理` : ""}。`,
    parsed
      .map(
        ({ file, report, reply }, place) =>
          `${place + 1}. ${file.name} — ${fileReportLine(report, reply.imageAnalysis)}`,
      )
      .join("\n"),
    unclearCopiesNote(job),
    merged && describeOffer(merged),
    describeNotes(parsed),
    failed.length > 0 && `没处理：${failed.join("；")}。`,
    isPrintQuestion &&
      parsed.some(({ report }) => report.kind === "pdf") &&
      "多文件不做彩色 / 黑白打印估算；要按打印报价，请一次发一个文件。",
    "多文件按文件口径合并；门头估价、发票 / 收款截图请一次发一个。",
  ];
  return {
    answer: paragraphs.filter(Boolean).join("\n\n"),
    route: "",
    hint: "",
    followups: FILE_FOLLOWUPS,
    source: "local",
    ...(parsed.length > 0 && { fileReports: parsed.map(({ report }) => report) }),
    ...(merged && { orderDraft: { ...merged, ...(preview && { preview }) } }),
  };
}

function describeOffer(draft: OrderDraft): string {
  const { priceGaps } = draft;
  if (!priceGaps) return `${describeMergedDraft(draft)}\n\n${TAKE_DRAFT_QUESTION}`;
  const lacking = priceGaps.map(({ sizeLabel, pages }) => `${sizeLabel} ${pages} 张`).join("、");
  return `合并后仍有 ${priceGaps.length} 项缺精确规格价目：${lacking}。请先在卡片上建价目 / 用已有 / 先留空。`;
}

function describeNotes(parsed: readonly Analyzed[]): string {
  const notes = parsed.flatMap(({ file, report, reply: { note } }) =>
    [...report.notes, ...(note ? [note] : [])].map((each) => `${file.name}：${each.replace(/。$/, "")}`),
  );
  if (notes.length === 0) return "";
  const more = notes.length > MOST_NOTES ? `；等 ${notes.length} 条` : "";
  return `说明：${notes.slice(0, MOST_NOTES).join("；")}${more}。`;
}
