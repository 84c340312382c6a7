import { messageOf } from "../core/basics/texts";
import { type ReadSheet, readSheets } from "./readSheet";

/**
 * "started" comes first, so that a file that ends the worker is told from a worker that never started. The rows of a
 * sheet come in parts before its name: all at once they would hold up the window.
 */
export type SheetMessage =
  | "started"
  | Pick<ReadSheet, "lines" | "texts" | "values">
  | Pick<ReadSheet, "name" | "isHidden" | "tall">
  | { failure: string }
  | "done";

export interface SheetQuestion {
  file: File;
  isWhole: boolean;
}

const ROWS_PER_MESSAGE = 1000;

const send = (message: SheetMessage) => postMessage(message);

addEventListener("message", async ({ data: { file, isWhole } }: MessageEvent<SheetQuestion>) => {
  try {
    for (const { name, isHidden, tall, lines, texts, values } of await readSheets(file, isWhole)) {
      for (let start = 0; start < lines.length; start += ROWS_PER_MESSAGE) {
        const end = start + ROWS_PER_MESSAGE;
        send({ lines: lines.slice(start, end), texts: texts.slice(start, end), values: values.slice(start, end) });
      }
      send({ name, isHidden, tall });
    }
    send("done");
  } catch (error) {
    send({ failure: messageOf(error) });
  }
});
send("started");
