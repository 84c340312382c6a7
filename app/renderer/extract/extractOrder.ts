import { askAiOrderExtract } from "../cloud/ai/aiOperations";
import { CloudError } from "../cloud/cloudError";
import { recordExtractResult } from "../cloud/extractMetrics";
import { getDeviceTag } from "../cloud/session";
import { isAbortError, throwIfAborted } from "../core/basics/abort";
import { todayWithWeekday } from "../core/basics/dates";
import { countChars } from "../documents/read/parsedDoc";
import { reasonOf } from "../documents/read/reasonOf";
import { mapExtractError, mapRouteFailure } from "./extractFailures";
import type { ExtractFailure, ExtractNotes, ExtractProgress, ExtractResult, ExtractSource } from "./extractResult";
import { routeIncomingFile } from "./fileRoute";
import {
  EXTRACT_MAX_ITEMS,
  EXTRACT_TEXT_MAX_CHARS,
  MIN_LOCAL_TEXT_CHARS,
  MIN_OCR_CONFIDENCE,
  TEXT_PREVIEW_CHARS,
} from "./limits";
import { type LocalText, readImageText, readPdfText } from "./localText";
import { type NormalizedExtract, normalizeOrderExtract } from "./normalizeExtract";
import type { OrderExtract } from "./orderExtract";
import { pdfSizeMode } from "./sizeGate";
import { compressForVision } from "./visionPicture";

// One file of a customer becomes the fields of an order. The file itself never leaves this computer: the service gets
// its text, and a small picture of it only when the text is too short or cannot be trusted.

export interface ExtractOptions {
  signal?: AbortSignal;
  onProgress?: (progress: ExtractProgress) => void;
  /** The order note. */
  note?: string;
  /** A small picture may go to the service. */
  allowVision?: boolean;
  /** Asks for what the whole job is about. */
  withBrief?: boolean;
  docTypeHint?: string;
  today?: string;
  deviceTag?: string;
}

/** Reads the order out of a PDF or a picture. Never fails: what goes wrong is in the result. */
export async function extractOrderFromFile(file: File, options: ExtractOptions = {}): Promise<ExtractResult> {
  const result = await runOrderExtraction(file, options);
  try {
    recordExtractResult(result);
  } catch {
    // The figures are not worth the order.
  }
  return result;
}

/** What is known of a file when its reading ends, well or badly. */
type Told = ExtractNotes & { source?: ExtractSource };

class ExtractStop extends Error {
  constructor(readonly failure: ExtractFailure) {
    super(failure.message);
  }
}

export async function runOrderExtraction(file: File, options: ExtractOptions = {}): Promise<ExtractResult> {
  const told: Told = { notes: [], alerts: [] };
  try {
    return await readOrder(file, { ...options, note: options.note?.trim() ?? "" }, told);
  } catch (error) {
    const failure = error instanceof ExtractStop ? error.failure : mapExtractError(error);
    return { ok: false, failure, ...told };
  }
}

type Plan = "text" | "vision" | "no_text";

/** What is sent: the text where it will do, else a picture where it may. */
export function chooseExtractPlan(
  { channel, ocrConfidence = 0 }: Pick<LocalText, "channel" | "ocrConfidence">,
  textChars: number,
  allowVision: boolean,
): Plan {
  const isTrusted = channel === "pdf-text" || ocrConfidence >= MIN_OCR_CONFIDENCE;
  if (textChars >= MIN_LOCAL_TEXT_CHARS && isTrusted) return "text";
  return allowVision ? "vision" : "no_text";
}

async function readOrder(file: File, options: ExtractOptions & { note: string }, told: Told): Promise<ExtractResult> {
  const startedAt = Date.now();
  const { signal, onProgress: report = () => {}, note, allowVision = false } = options;
  throwIfAborted(signal);
  const route = await routeIncomingFile(file);
  const { kind } = route;
  if (!route.ok || (kind !== "pdf" && kind !== "image")) throw new ExtractStop(mapRouteFailure(route));
  throwIfAborted(signal);

  const largeFileMode = kind === "pdf" && pdfSizeMode(file.size) === "large";
  const local =
    kind === "pdf"
      ? await readPdfText(file, report, { largeFileMode, signal })
      : await readImageText(file, report, signal);
  told.notes.push(...local.notes);
  told.alerts.push(...local.alerts);
  throwIfAborted(signal);

  const textChars = countChars(local.text);
  const { ocrConfidence, pageCount, pageSizeGroups } = local;
  const source: ExtractSource = {
    fileName: file.name,
    textChars,
    ...(ocrConfidence !== undefined && { ocrConfidence }),
    usedVision: false,
    elapsedMs: Date.now() - startedAt,
  };
  told.source = source;

  const wanted = chooseExtractPlan(local, textChars, allowVision);
  const plan = wanted === "no_text" && note ? "text" : wanted;
  told.alerts.push(...extractLimitNotes(local, plan));
  if (note) told.notes.push(noteNotice(local.text));
  if (plan === "no_text") {
    throw new ExtractStop({
      code: "no_text",
      message: "本机没识别到足够的文字（不到 40 字或置信度偏低）。",
      guidance: "可以补一段下单说明，或点「识别图片」把压缩图发给 AI；也可以直接手工开单。",
    });
  }

  const question = questionOf(file, local.text, options);
  const byPicture = plan === "vision" ? await askByPicture(file, kind, question, options, told) : undefined;
  const answered = byPicture ?? (await ask("正在识别单据字段…", question, options));
  throwIfAborted(signal);

  const read = normalizeOrderExtract(answered.body);
  if (!read.extract) {
    throw new ExtractStop({
      code: "bad_output",
      message: "识别结果格式不对，没法生成草稿。",
      guidance: "请手工开单，或换一份更清晰的单据再试。",
    });
  }
  const usedVision = byPicture !== undefined;
  tellOfResult(read, told, { ocrConfidence, usedVision });
  report({ stage: "done", text: "识别完成" });
  const channel = usedVision ? "vision" : local.channel !== "none" ? local.channel : note ? "note" : "ocr";
  return {
    ok: true,
    extract: channel === "ocr" ? withDoubt(read.extract) : read.extract,
    issues: read.issues,
    notes: told.notes,
    alerts: told.alerts,
    source: {
      ...source,
      channel,
      usedVision,
      pageCount,
      ...(pageSizeGroups && { pageSizeGroups }),
      elapsedMs: Date.now() - startedAt,
      ...(local.text && { textPreview: local.text.slice(0, TEXT_PREVIEW_CHARS) }),
    },
  };
}

/** What of the document does not reach the service. */
export function extractLimitNotes({ text, pageCount }: LocalText, plan: Plan): string[] {
  const notes: string[] = [];
  if (text.length > EXTRACT_TEXT_MAX_CHARS) {
    notes.push(
      `单据文字较长（${text.length} 字），本次只识别了前 ${EXTRACT_TEXT_MAX_CHARS} 字，后面的明细请在草稿里补上。`,
    );
  }
  if (plan === "vision" && pageCount > 1) {
    notes.push(`这份 PDF 共 ${pageCount} 页，看图识别只发送了第 1 页；其余页请核对后手工补充。`);
  }
  return notes;
}

const noteNotice = (text: string) =>
  text
    ? "已同时使用你的下单说明与单据文字；两者冲突处会在表单里标出，由你选择。"
    : "没有读到文件文字，已按你的下单说明识别；请逐项核对。";

function questionOf(file: File, text: string, options: ExtractOptions): object {
  const { docTypeHint, note, today = todayWithWeekday(), deviceTag = getDeviceTag(), withBrief } = options;
  return {
    ...(text && { text: text.slice(0, EXTRACT_TEXT_MAX_CHARS) }),
    ...(docTypeHint && { docTypeHint }),
    ...(note && { note }),
    today,
    deviceTag,
    fileName: file.name,
    ...(withBrief && { brief: true }),
  };
}

/** The answer in a box of its own: it may be nothing at all. */
interface Answered {
  body: unknown;
}

const TICK_MS = 1000;

async function ask(text: string, question: object, { signal, onProgress }: ExtractOptions): Promise<Answered> {
  throwIfAborted(signal);
  const startedAt = Date.now();
  const tell = () => onProgress?.({ stage: "ai", text, waitSeconds: Math.floor((Date.now() - startedAt) / TICK_MS) });
  tell();
  const timer = setInterval(tell, TICK_MS);
  try {
    return { body: await askAiOrderExtract(question, { signal }) };
  } finally {
    clearInterval(timer);
  }
}

/** Nothing when the text has to do instead. */
async function askByPicture(
  file: File,
  kind: "pdf" | "image",
  question: { text?: string },
  options: ExtractOptions,
  told: Told,
): Promise<Answered | undefined> {
  const { signal, onProgress } = options;
  throwIfAborted(signal);
  onProgress?.({ stage: "compress", text: "正在压缩图片（长边 1280）…" });
  const image = await prepareVisionImage(file, kind, told.notes, signal);
  if (!image) {
    if (!question.text) {
      if (told.source) told.source = { ...told.source, channel: "ocr" };
      throw new ExtractStop({
        code: "no_text",
        message: "没能把这份文件转成可识别的图片。",
        guidance: "请截图后再试，或手工开单。",
      });
    }
    told.notes.push("已改用本机文字结果，请核对。");
    return undefined;
  }
  try {
    const text = "正在识别单据字段（压缩图会发给 AI，服务端不保存）…";
    return await ask(text, { image, ...question }, options);
  } catch (error) {
    if (isAbortError(error) || signal?.aborted || !question.text) throw error;
    told.notes.push("图片识别没有成功，已改用本机文字结果，请核对。");
    if (error instanceof CloudError && error.code === "vision_disabled") told.notes.push("（看图识别未开启）");
    return undefined;
  }
}

async function prepareVisionImage(file: File, kind: "pdf" | "image", notes: string[], signal?: AbortSignal) {
  throwIfAborted(signal);
  try {
    if (kind === "image") return await compressForVision(file, { signal });
    const { renderPdfPageImage } = await import("../documents/read/ocrPdf");
    return await compressForVision(await renderPdfPageImage(file, { signal }), { signal });
  } catch (error) {
    if (isAbortError(error)) throw error;
    notes.push(`图片准备失败：${reasonOf(error)}`);
    return undefined;
  }
}

function tellOfResult(
  { extract, issues, droppedItems }: NormalizedExtract,
  { notes, alerts }: ExtractNotes,
  { ocrConfidence = 100, usedVision }: { ocrConfidence?: number; usedVision: boolean },
) {
  if (droppedItems > 0) {
    const all = droppedItems + EXTRACT_MAX_ITEMS;
    alerts.push(
      `单据共 ${all} 行明细，一单最多带入 ${EXTRACT_MAX_ITEMS} 行：后面 ${droppedItems} 行没有带入，请在开单页补上。`,
    );
  }
  if (extract?.cached) notes.push("命中缓存：这张单据 30 分钟内识别过，没有重复计费。");
  const wrong = issues.filter((path) => path !== "items.length").length;
  if (wrong > 0) notes.push(`有 ${wrong} 个字段格式不正确，已留空，请在草稿里补上。`);
  if (ocrConfidence < MIN_OCR_CONFIDENCE) notes.push("本机识别置信度偏低，请逐项核对。");
  if (usedVision) notes.push("这张图压缩后发给了 AI 识别，服务端不保存原图。");
}

/** Text recognition is sure of wrong numbers, and the service cannot know: whatever it gave is to be checked. */
const RECOGNISED_CONFIDENCE = 0.8;

function withDoubt(extract: OrderExtract): OrderExtract {
  const doubt = <Part extends { confidence: number }>(part: Part): Part => ({
    ...part,
    confidence: Math.min(part.confidence, RECOGNISED_CONFIDENCE),
  });
  return {
    ...extract,
    customer: doubt(extract.customer),
    order: doubt(extract.order),
    items: extract.items.map(doubt),
    totals: doubt(extract.totals),
  };
}
