import { readWord, type WordContent } from "./readWord";
import { reasonOf } from "./reasonOf";

/** "started" comes first, so that a file that ends the worker is told from a worker that never started. */
export type WordMessage = "started" | WordContent | { failure: string };

const send = (message: WordMessage) => postMessage(message);

addEventListener("message", async ({ data: file }: MessageEvent<Blob>) => {
  send(await readWord(file).catch((error) => ({ failure: reasonOf(error) })));
});
send("started");
