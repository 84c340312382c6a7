import { rmSync } from "node:fs";
import { open, rename, rm } from "node:fs/promises";
import { setTimeout as pause } from "node:timers/promises";

let count = 0;

const drafts = new Set<string>();
// The user may end the program in the middle of a write.
process.on("exit", () => {
  for (const draft of drafts) rmSync(draft, { force: true });
});

/** Writes a file whole or not at all: after a full disk or a power cut, the old one is still there. */
export async function replaceFile(path: string, content: string | Buffer) {
  count += 1;
  const draft = `${path}.${process.pid}-${count}.tmp`;
  drafts.add(draft);
  try {
    const file = await open(draft, "w");
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    await moveOver(draft, path);
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  } finally {
    drafts.delete(draft);
  }
}

/** On Windows, a virus scanner that is looking at the old file holds it for a moment. */
async function moveOver(from: string, to: string) {
  for (let tries = 1; ; tries += 1) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (process.platform !== "win32" || tries === 5) throw error;
      await pause(100 * tries);
    }
  }
}
