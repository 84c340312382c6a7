import { messageOf } from "../core/texts";
import { type ReadSheet, readSheet } from "./readSheet";

/**
 * "started" comes first, so that a file that ends the worker is told from a worker that never started. The rows come in
 * parts: all at once they would hold up the window.
 */
export type SheetMessage =
  | "started"
  | Pick<ReadSheet, "lines" | "texts" | "values">
  | { name: string | undefined; tall: ReadSheet["tall"] }
  | { failure: string };

const ROWS_PER_MESSAGE = 1000;

const send = (message: SheetMessage) => postMessage(message);

addEventListener("message", async ({ data: file }: MessageEvent<File>) => {
  try {
    const sheet = await readSheet(file);
    for (let start = 0; sheet && start < sheet.lines.length; start += ROWS_PER_MESSAGE) {
      const [lines, texts, values] = [sheet.lines, sheet.texts, sheet.values];
      const end = start + ROWS_PER_MESSAGE;
      send({ lines: lines.slice(start, end), texts: texts.slice(start, end), values: values.slice(start, end) });
    }
    send({ name: sheet?.name, tall: sheet?.tall ?? [] });
  } catch (error) {
    send({ failure: messageOf(error) });
  }
});
send("started");
