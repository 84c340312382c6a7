import type { Worker as OcrEngine, Page as RecognizedPage } from "tesseract.js";
import workerAddress from "tesseract.js/dist/worker.min.js?url";
import coreAddress from "tesseract.js-core/tesseract-core-simd-lstm.wasm.js?url";
import { createAbortError, throwIfAborted } from "../../core/basics/abort";
import { toNumber } from "../../core/basics/numbers";
import { besidePage } from "./besidePage";
import { pictureForOcr } from "./ocrPicture";
import { type EngineReport, ocrStageLabel, ocrStageProgress } from "./ocrStages";
import { reasonOf } from "./reasonOf";

// Text recognition on this computer. Whoever takes numbers from recognised text must let the user check them: the
// engine reads "10 盒" as 1008 and is sure of it.

/** Below this confidence the user is told that the text may be wrong. */
export const LOW_CONFIDENCE = 60;

/** A table may fill little of a photograph. The size is enough for small print on a sheet that fills it. */
const PHOTOGRAPH = { lines: { across: 0.15, down: 0.1, thickest: 1 / 200 }, longestSide: 2000 };

export interface OcrResult {
  text: string;
  /** The lines that hold text, trimmed. */
  lines: string[];
  /** 0 to 100. */
  confidence: number;
}

/** A word with its box in pixels of the picture. */
export interface OcrWord {
  text: string;
  confidence: number;
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export interface OcrPage extends OcrResult {
  words?: OcrWord[];
}

export interface OcrProgress {
  /** 0 to 1. */
  progress: number;
  /** The stage, for the user. */
  status: string;
  /** Which of several pictures is being read, from 1. */
  page?: number;
  totalPages?: number;
}

type OnProgress = (progress: OcrProgress) => void;

/** The engine's stages overlap: what is shown never goes back, nor over the end. */
function rising(onProgress?: OnProgress): OnProgress {
  let highest = 0;
  return (report) => {
    highest = Math.max(highest, Math.min(1, report.progress));
    onProgress?.({ ...report, progress: highest });
  };
}

/** The text on a picture. */
export async function recognizeImage(
  picture: Blob,
  onProgress?: OnProgress,
  { signal }: { signal?: AbortSignal } = {},
): Promise<OcrResult> {
  throwIfAborted(signal);
  const show = rising(onProgress);
  const report = (stage: EngineReport) =>
    show({ progress: ocrStageProgress(stage), status: ocrStageLabel(stage.status) });
  // While the engine starts.
  const ready = pictureForOcr(picture, PHOTOGRAPH);
  return withEngine(report, signal, async (engine) => {
    // Without it, a blank stands between any two Chinese characters.
    await engine.setParameters({ preserve_interword_spaces: "1" });
    return resultOf((await engine.recognize(await ready)).data);
  });
}

export interface OcrOptions {
  /** The engine's page segmentation mode; "6" is one block of text. */
  psm?: string;
  /** Keeps the gaps between columns as several blanks. */
  preserveInterwordSpaces?: boolean;
  signal?: AbortSignal;
}

/** The texts on several pictures, with the places of their words. The engine starts once for all of them. */
export async function recognizeImages(
  pictures: readonly Blob[],
  onProgress?: OnProgress,
  { psm, preserveInterwordSpaces, signal }: OcrOptions = {},
): Promise<OcrPage[]> {
  if (pictures.length === 0) return [];
  const totalPages = pictures.length;
  const pages: OcrPage[] = [];
  const show = rising(onProgress);
  const report = (stage: EngineReport) => {
    const page = Math.min(pages.length + 1, totalPages);
    const progress = (page - 1 + ocrStageProgress(stage)) / totalPages;
    show({
      progress,
      status: `第 ${page}/${totalPages} 页 · ${ocrStageLabel(stage.status)}`,
      page,
      totalPages,
    });
  };
  return withEngine(report, signal, async (engine) => {
    await engine.setParameters({
      ...(psm && { tessedit_pageseg_mode: psm as never }),
      ...(preserveInterwordSpaces && { preserve_interword_spaces: "1" }),
    });
    for (const picture of pictures) {
      const { data } = await engine.recognize(picture, {}, { text: true, blocks: true });
      const words = wordsOf(data);
      pages.push({ ...resultOf(data), ...(words.length > 0 && { words }) });
    }
    return pages;
  });
}

function resultOf(data: RecognizedPage): OcrResult {
  const text = data.text.replace(/\r\n/g, "\n");
  const lines = text.split("\n").map((line) => line.trim());
  return { text, lines: lines.filter(Boolean), confidence: toNumber(data.confidence) };
}

const wordsOf = ({ blocks }: RecognizedPage): OcrWord[] =>
  (blocks ?? [])
    .flatMap(({ paragraphs }) => paragraphs)
    .flatMap(({ lines }) => lines)
    .flatMap(({ words }) => words)
    .filter(({ text }) => text.trim() !== "")
    .map(({ text, confidence, bbox: { x0, y0, x1, y1 } }) => ({ text, confidence, x0, y0, x1, y1 }));

/**
 * Runs the work with an engine of its own and ends it afterwards. The engine answers neither after its end nor when
 * a model is missing: whoever waits for it must hear of a cancel or an error from here.
 */
async function withEngine<Result>(
  onReport: (report: EngineReport) => void,
  signal: AbortSignal | undefined,
  work: (engine: OcrEngine) => Promise<Result>,
): Promise<Result> {
  throwIfAborted(signal);
  const { createWorker, OEM } = await import("tesseract.js");
  let isOver = false;
  let stop: (reason: Error) => void = () => {};
  const stopped = new Promise<never>((_, reject) => {
    stop = reject;
  });
  const cancel = () => stop(createAbortError());
  signal?.addEventListener("abort", cancel);
  if (signal?.aborted) cancel();

  const starting = createWorker(["chi_sim", "eng"], OEM.LSTM_ONLY, {
    // The engine takes whatever address is missing here from a public server.
    workerPath: besidePage(workerAddress),
    corePath: besidePage(coreAddress),
    langPath: besidePage("tessdata"),
    workerBlobURL: false,
    // Otherwise it keeps copies of the models, also old ones after an update.
    cacheMethod: "none",
    logger: (report) => {
      if (!isOver) onReport(report);
    },
    errorHandler: (reason) => stop(errorOf(reason)),
  });
  try {
    return await Promise.race([stopped, starting.then(work)]);
  } catch (error) {
    throw errorOf(error);
  } finally {
    isOver = true;
    signal?.removeEventListener("abort", cancel);
    starting.then((engine) => engine.terminate()).catch(() => {});
  }
}

/** The engine fails with texts. */
const errorOf = (reason: unknown) =>
  reason instanceof Error ? reason : new Error(reasonOf(reason).replace(/^Error: /, ""));
