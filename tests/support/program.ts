import { EventEmitter, on } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { MessageBoxSyncOptions, OpenDialogOptions, SaveDialogOptions } from "electron";
import { inject, onTestFinished } from "vitest";
import type { Edition } from "../../app/renderer/core/edition";
import { headlessChromium } from "../../tools/runtime/headlessChromium";
import { startProgram } from "../../tools/runtime/program";

/** A dialog of the host, which waits for its answer: the text of a button, or a path ("" cancels). */
export type Question = Partial<MessageBoxSyncOptions & OpenDialogOptions & SaveDialogOptions> & {
  answer(text: string): void;
};

type Start = {
  /** The user's home folder: the same one again finds the same ledger. */
  home?: string;
  env?: NodeJS.ProcessEnv;
};

/** Starts a built edition through its own host, in Chromium 108. It ends with the test. */
export async function start(edition: Edition, { home, env }: Start = {}) {
  const ownHome = home ?? (await newFolder());
  const output: string[] = [];
  const links: string[] = [];
  const dialogs = new EventEmitter();
  const asked = on(dialogs, "question");
  const ask = (options: object) => new Promise<string>((answer) => dialogs.emit("question", { ...options, answer }));

  const program = await startProgram({
    folder: join(inject("editions"), edition),
    browser: { ...(await headlessChromium()), headless: true },
    env: { HOME: ownHome, XDG_CONFIG_HOME: "", ...env },
    print: (line) => output.push(line),
    person: {
      pressButton: async (_page, question) => question.buttons?.indexOf(await ask(question)) ?? -1,
      chooseFolder: (_page, question) => ask(question),
      chooseFile: (_page, question) => ask(question),
      openLink: (url) => void links.push(url),
    },
  });
  onTestFinished(() => program.stop());
  return {
    ...program,
    home: ownHome,
    /** The window's page, with the application on it. */
    async page() {
      const page = await program.page();
      await page.locator("#root > *").first().waitFor();
      return page;
    },
    /** What the host wrote to its log. */
    output,
    /** What was handed to the system's browser. */
    links,
    /** The next dialog of the host that no test has looked at. */
    question: async (): Promise<Question> => (await asked.next()).value[0],
  };
}

/** An empty folder that goes with the test. */
export async function newFolder() {
  const folder = await mkdtemp(join(tmpdir(), "velmora-"));
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}
