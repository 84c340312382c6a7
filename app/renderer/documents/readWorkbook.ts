import type { ReadSheet } from "./readSheet";
import type { SheetMessage, SheetQuestion } from "./readSheet.worker";

export type { CellValue, ReadSheet } from "./readSheet";

/**
 * The first sheet of an xlsx, xls or csv file; nothing when the file has none. It is read beside the window, which goes
 * on answering.
 */
export const readWorkbook = async (file: File): Promise<ReadSheet | undefined> => (await read(file, false))[0];

/** Likewise all sheets; the first one alone where all are too much for the memory. */
export const readEverySheet = (file: File): Promise<ReadSheet[]> => read(file, true).catch(() => read(file, false));

/** Likewise those that its own program shows. */
export const readWholeWorkbook = async (file: File): Promise<ReadSheet[]> =>
  (await readEverySheet(file)).filter(({ isHidden }) => !isHidden);

async function read(file: File, isWhole: boolean): Promise<ReadSheet[]> {
  const answer = await askWorker({ file, isWhole });
  return answer === "no worker" ? (await import("./readSheet")).readSheets(file, isWhole) : answer;
}

async function askWorker(question: SheetQuestion): Promise<ReadSheet[] | "no worker"> {
  if (typeof Worker === "undefined") return "no worker";
  const worker = new Worker(new URL("./readSheet.worker.ts", import.meta.url), { type: "module" });
  const sheets: ReadSheet[] = [];
  let rows: Pick<ReadSheet, "lines" | "texts" | "values"> = { lines: [], texts: [], values: [] };
  let hasStarted = false;
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<SheetMessage>) => {
        if (data === "started") hasStarted = true;
        else if (data === "done") resolve(sheets);
        else if ("failure" in data) reject(new Error(data.failure));
        else if ("name" in data) {
          sheets.push({ ...data, ...rows });
          rows = { lines: [], texts: [], values: [] };
        } else {
          rows.lines.push(...data.lines);
          rows.texts.push(...data.texts);
          rows.values.push(...data.values);
        }
      };
      // What was too much for the worker would be too much for the window.
      worker.onerror = () => (hasStarted ? reject(new Error("文件过大或已损坏")) : resolve("no worker"));
      worker.postMessage(question);
    });
  } finally {
    worker.terminate();
  }
}
