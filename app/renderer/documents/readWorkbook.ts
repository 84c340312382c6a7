import type { ReadSheet } from "./readSheet";
import type { SheetMessage } from "./readSheet.worker";

export type { CellValue, ReadSheet } from "./readSheet";

/**
 * The first sheet of an xlsx, xls or csv file; nothing when the file has none. It is read beside the window, which goes
 * on answering.
 */
export async function readWorkbook(file: File): Promise<ReadSheet | undefined> {
  const answer = await askWorker(file);
  return answer === "no worker" ? (await import("./readSheet")).readSheet(file) : answer;
}

async function askWorker(file: File): Promise<ReadSheet | undefined | "no worker"> {
  if (typeof Worker === "undefined") return "no worker";
  const worker = new Worker(new URL("./readSheet.worker.ts", import.meta.url), { type: "module" });
  const rows: Pick<ReadSheet, "lines" | "texts" | "values"> = { lines: [], texts: [], values: [] };
  let hasStarted = false;
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<SheetMessage>) => {
        if (data === "started") hasStarted = true;
        else if ("failure" in data) reject(new Error(data.failure));
        else if ("name" in data)
          resolve(data.name === undefined ? undefined : { name: data.name, ...rows, tall: data.tall });
        else {
          rows.lines.push(...data.lines);
          rows.texts.push(...data.texts);
          rows.values.push(...data.values);
        }
      };
      // What was too much for the worker would be too much for the window.
      worker.onerror = () => (hasStarted ? reject(new Error("文件过大或已损坏")) : resolve("no worker"));
      worker.postMessage(file);
    });
  } finally {
    worker.terminate();
  }
}
