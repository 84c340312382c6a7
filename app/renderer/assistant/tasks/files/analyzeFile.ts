import { throwIfAborted } from "../../../core/basics/abort";
import { IS_LOCAL_EDITION } from "../../../core/edition";
import type { Customer } from "../../../core/records/customer";
import type { Product } from "../../../core/records/product";
import type { DesignFileLine } from "../../../documents/read/designFiles";
import { inspectImage } from "../../../documents/read/imageInspect";
import { releasePdf } from "../../../documents/read/pdfDocument";
import { inspectPdf, MIXED_SIZES_NOTE } from "../../../documents/read/pdfInspect";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import type { AssistantReply } from "../../answers/assistantReply";
import type { FileReport, ImageAnalysis, PrintQuote } from "../../answers/fileRecords";
import { attachmentKind } from "./attachments";
import { buildFileRowsDraft } from "./fileDraft";
import { previewOfFiles } from "./filePreview";
import {
  asksForText,
  asksWhatPictureShows,
  DEFAULT_FILE_QUESTION,
  namesPrinting,
  wantsPictureText,
} from "./fileQuestion";
import { imageFileRow, pdfFileRows } from "./fileRows";
import { describeFileRowsDraft, describeImageLocally, describePdfLocally, describePriceGaps } from "./fileTexts";
import { askForWording, type Wording } from "./fileWording";
import { describeImageAnalysis, imageCategoryLabel, lookAtPicture, seenOrderType } from "./imageAnalysis";
import { parsePrintJob, unclearCopiesNote } from "./printJob";
import { buildPrintQuote, describePrintQuote } from "./printQuote";

// The answer to a question about one PDF or picture. The file is read here; the service words the answer, from figures
// and at most the beginning of the text. Whatever it does, there is an answer.

export interface FileShop {
  products: readonly Product[];
  customers: readonly Customer[];
}

export interface AnalyzeFileOptions extends FileShop {
  /** What is being done, for the user. */
  onProgress?: (text: string) => void;
  /** Ends with the user's patience: no further page is drawn, and nothing sent. */
  signal?: AbortSignal;
  /** Hears the text that was read of it. */
  onText?: (text: string) => void;
  /** One of several files: they are answered together, and only measured here. */
  batch?: boolean;
}

/** Characters of a file's text that go to the service. */
const FILE_TEXT_MAX_CHARS = 6000;

export const FILE_FOLLOWUPS = ["打印项目在哪个页面", "本月未结的单据"];
export const TAKE_DRAFT_QUESTION = "要不要把这张单子带入开单页？";

/** What was read of a file before anything is concluded from it. */
interface ReadFile {
  report: FileReport;
  rows: DesignFileLine[];
  text: string;
  /** Of a PDF. */
  pageColors: boolean[];
  analysis?: ImageAnalysis;
  /** Why the service has not looked at the picture. */
  note?: string;
}

interface Asked {
  question: string;
  /** Without a word of the user nothing of the file leaves this computer. */
  isTyped: boolean;
  batch: boolean;
  signal?: AbortSignal;
  tell: (text: string) => void;
}

async function readPdf(file: File, { question, batch, signal, tell }: Asked): Promise<ReadFile> {
  const tellPage = (page: number, pages: number) => {
    throwIfAborted(signal);
    tell(`正在统计彩色 / 黑白：第 ${page}/${pages} 页…`);
  };
  const { report, pageColors, text } = await inspectPdf(file, tellPage, !batch && asksForText(question));
  return { report, pageColors, text: beginningOf(text, report), rows: await pdfFileRows(file, report, tell) };
}

async function readPicture(file: File, { question, isTyped, batch, signal, tell }: Asked): Promise<ReadFile> {
  const { report: measured, text } = await inspectImage(file, {
    needText: !batch && wantsPictureText(question),
    onOcrProgress: (progress, stage) => tell(`${stage}（${Math.round(progress * 100)}%）`),
  });
  const seen =
    isTyped && asksWhatPictureShows(question) ? await lookAtPicture(file, question, tell, signal) : undefined;
  const { analysis, note, isSent = false } = seen ?? {};
  const told = "这张图压缩后发给云端识别过，只用于本次识别，服务端不保存。";
  const report: FileReport = isSent ? { ...measured, notes: [...measured.notes, told], sent: ["picture"] } : measured;
  const rows = [imageFileRow(file, measured, seenOrderType(analysis))];
  return { report, pageColors: [], text: beginningOf(text, report), rows, analysis, note };
}

function beginningOf(text: string, report: FileReport): string {
  if (text.length > FILE_TEXT_MAX_CHARS) report.textTruncated = true;
  return text.slice(0, FILE_TEXT_MAX_CHARS);
}

/** In mm, the shorter side first: the largest sheet that is printed at a price for each page. */
const PRESS_SHEET = [330, 488] as const;

function isBeyondPresses({ widthMm = 0, heightMm = 0 }: FileReport): boolean {
  const [short, long] = PRESS_SHEET;
  return Math.min(widthMm, heightMm) > short || Math.max(widthMm, heightMm) > long;
}

const hasPrices = ({ items }: Pick<OrderDraft, "items">) => items.length > 0 && items.every(({ price }) => price > 0);

/** Answers a question about the file. Fails with a sentence for the user when the file cannot be read. */
export async function analyzeAttachedFile(
  file: File,
  text: string,
  { products, customers, onProgress: tell = () => {}, onText, signal, batch = false }: AnalyzeFileOptions,
): Promise<AssistantReply> {
  const typed = text.trim();
  const question = typed || DEFAULT_FILE_QUESTION;
  const asked: Asked = { question, isTyped: typed !== "", batch, signal, tell };
  const kind = attachmentKind(file);
  if (kind !== "pdf" && kind !== "image") throw new Error("只支持 PDF 或图片（PNG / JPG / WEBP / BMP / GIF）");
  tell("正在读取文件…");
  try {
    const read = await (kind === "pdf" ? readPdf : readPicture)(file, asked);
    const { report, rows, analysis } = read;
    onText?.(read.text);
    const job = parsePrintJob(question);
    const isPlotted = rows.some(({ fileType }) => fileType === "drawing") || isBeyondPresses(report);
    const printQuote =
      report.kind === "pdf" && !batch && !isPlotted && (job.wantsPrice || namesPrinting(question))
        ? buildPrintQuote({ report, pageColors: read.pageColors, job, products, customers, question })
        : undefined;
    const imageLabel = analysis && imageCategoryLabel(analysis);
    const { copies } = job;
    const fileDraft = buildFileRowsDraft({ file, rows, products, customers, question: typed, copies, imageLabel });

    const wording = await wordAnswer(read, asked, { printQuote, fileDraft });
    // Without any price for its pages a print is no order yet. One price for pages of several sizes would be wrong.
    const offered = printQuote && !report.notes.includes(MIXED_SIZES_NOTE) ? printQuote.orderDraft : fileDraft;
    if (offered && !batch) tell("正在生成订单预览图…");
    const preview = offered && !batch ? await previewOfFiles([file], report.name) : undefined;
    const orderDraft = offered && { ...offered, ...(preview && { preview }) };

    const paragraphs = [
      wording.answer,
      !printQuote && unclearCopiesNote(job),
      ...describeDrafts(rows, { printQuote, fileDraft, orderDraft }),
      report.notes.length > 0 && `说明：${report.notes.map((note) => note.replace(/。$/, "")).join("；")}。`,
    ];
    // That nothing is asked for over the line need be said but once.
    const note = (IS_LOCAL_EDITION ? [read.note ?? wording.note] : [read.note, wording.note]).filter(Boolean).join(" ");
    return {
      answer: paragraphs.filter(Boolean).join("\n\n"),
      route: "",
      hint: "",
      followups: FILE_FOLLOWUPS,
      source: wording.source,
      ...(note && { note }),
      fileReport: report,
      imageAnalysis: analysis,
      printQuote,
      orderDraft,
    };
  } finally {
    releasePdf(file);
  }
}

interface Drafts {
  printQuote?: PrintQuote;
  fileDraft?: OrderDraft;
}

/** The first paragraph: what was seen on the picture, else the service's words, else the figures. */
async function wordAnswer(
  read: ReadFile,
  { question, isTyped, batch, signal, tell }: Asked,
  { printQuote, fileDraft }: Drafts,
): Promise<Wording> {
  const { report, rows, text, analysis } = read;
  if (analysis) return { answer: describeImageAnalysis(analysis), source: analysis.source };
  const local = report.kind === "pdf" ? describePdfLocally(report, text, rows) : describeImageLocally(report, text);
  if (batch) return { answer: local, source: "local" };
  tell("正在请Wrenna整理结论…");
  const hasQuote = (printQuote?.lines.length ?? 0) > 0 || (fileDraft !== undefined && hasPrices(fileDraft));
  const hasUnpriced = fileDraft?.priceGaps !== undefined;
  const wording = await askForWording(
    { question, report, rows, text: isTyped ? text : "", hasQuote, hasUnpriced },
    signal,
  );
  return wording.answer ? wording : { ...wording, answer: local, source: "local" };
}

function describeDrafts(
  rows: readonly DesignFileLine[],
  { printQuote, fileDraft, orderDraft }: Drafts & { orderDraft?: OrderDraft },
): string[] {
  if (fileDraft?.priceGaps) return [describePriceGaps(fileDraft.priceGaps, rows)];
  const told = printQuote ? describePrintQuote(printQuote) : fileDraft && describeFileRowsDraft(fileDraft, rows);
  return [told ?? "", orderDraft ? TAKE_DRAFT_QUESTION : ""];
}
