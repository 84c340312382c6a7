import { fork } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import { createRequire } from "node:module";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { text } from "node:stream/consumers";
import { fileURLToPath, pathToFileURL } from "node:url";
import type { BrowserWindowConstructorOptions, MessageBoxSyncOptions, OpenDialogOptions } from "electron";
import { type Browser, type CallHost, openBrowserWindow, type Person } from "./browserWindow";
import { connect } from "./calls";
import type { HostSide } from "./electron";

export type ProgramOptions = {
  /** A packaged edition: manifest, host script, bridge, `renderer/`. */
  folder: string;
  browser: Browser;
  person: Person;
  env?: NodeJS.ProcessEnv;
  /** Takes each line that the host writes. */
  print(line: string): void;
};

export type BrowserSide = ReturnType<typeof browserSide>["operations"];

const hostScript = fileURLToPath(new URL("host.ts", import.meta.url));
const typescriptLoader = pathToFileURL(createRequire(import.meta.url).resolve("tsx")).href;

/** Runs a packaged edition without the desktop runtime: its host in a process of its own, its window in a browser. */
export async function startProgram(options: ProgramOptions) {
  const callHost: CallHost = (name, ...values) => call(name, ...values);
  const { operations, opened, state } = browserSide(options, callHost);
  const calls = await answerWaitingCalls(operations);

  const host = fork(hostScript, [options.folder], {
    execArgv: ["--import", typescriptLoader],
    env: { ...process.env, ...options.env, RUNTIME_CALLS: calls.address },
    serialization: "advanced",
    stdio: ["ignore", "pipe", "pipe", "ipc"],
  });
  for (const stream of [host.stdout, host.stderr]) {
    if (stream) createInterface(stream).on("line", options.print);
  }
  const call = connect<HostSide>(
    {
      // A host that is just ending takes no more, and is not said to have gone yet.
      send: (message) => host.connected && host.send(message as object, () => {}),
      onMessage: (listener) => host.on("message", listener),
    },
    operations,
  );
  const exited = once(host, "exit").then(async ([code]) => {
    calls.close();
    return { code: code as number | null, relaunch: state.relaunch };
  });

  return {
    /** The page in the window. A page that was lost has a successor here. */
    page: () => Promise.race([opened.then((window) => window.page()), exited.then(endedWithoutWindow)]),
    /** Does what the window's closing button does. */
    pressCloseButton: () => callHost("closeWindow"),
    /** What the host has asked of its window since the start. */
    windowCalls: state.windowCalls,
    minimize: () => callHost("windowEvent", "minimize"),
    crashPage: async () => (await opened).crashPage(),
    /** Ends with the host process. A program that asked to be started again leaves that to the caller. */
    exited,
    /** Ends the program without asking anybody. */
    async stop() {
      host.kill();
      await exited;
      await state.window?.context.close();
    },
  };
}

function endedWithoutWindow(): never {
  throw new Error("The program has ended.");
}

/** What the host asks of the browser and of the person before it. */
function browserSide({ browser, person }: ProgramOptions, callHost: CallHost) {
  type BrowserWindow = Awaited<ReturnType<typeof openBrowserWindow>>;
  const state: { window?: BrowserWindow; windowCalls: string[]; relaunch: boolean } = {
    windowCalls: [],
    relaunch: false,
  };
  let announce: (window: BrowserWindow) => void = () => {};
  const opened = new Promise<BrowserWindow>((resolve) => {
    announce = resolve;
  });

  const operations = {
    async open(dataFolder: string, options: BrowserWindowConstructorOptions) {
      state.window = await openBrowserWindow(browser, dataFolder, options, person, callHost);
      announce(state.window);
    },
    load: async (url?: string) => (await opened).load(url),
    send: async (channel: string, ...values: unknown[]) => (await opened).send(channel, ...values),
    closePage: async () => (await opened).closePage(),
    destroyPage: async () => (await opened).destroyPage(),
    crashPage: async () => (await opened).crashPage(),
    async restore() {
      state.windowCalls.push("restore");
    },
    async focus() {
      state.windowCalls.push("focus");
      await (await opened).focus();
    },
    pressButton: async (question: MessageBoxSyncOptions) => person.pressButton((await opened).page(), question),
    chooseFolder: async (question: OpenDialogOptions) => person.chooseFolder((await opened).page(), question),
    openLink: (url: string) => person.openLink(url),

    /** False when another program runs on the data folder; that one then hears of this start. */
    async lock(dataFolder: string, ownAddress: string) {
      const file = join(dataFolder, "running-instance");
      if (existsSync(file) && (await reaches(readFileSync(file, "utf8")))) return false;
      writeFileSync(file, ownAddress);
      return true;
    },
    startedAgain: () => void callHost("secondInstance"),

    async end(relaunch: boolean) {
      state.relaunch = relaunch;
      await state.window?.context.close();
    },
  };
  return { operations, opened, state };
}

const reaches = (address: string) =>
  fetch(address, { method: "POST", body: JSON.stringify(["startedAgain"]) }).then(
    ({ ok }) => ok,
    () => false,
  );

/** Takes the calls for which a process stands still: it cannot hear an answer on its own line meanwhile. */
async function answerWaitingCalls(operations: Record<string, (...values: never[]) => unknown>) {
  const path = `/${randomUUID()}`;
  const server = createServer(async (request, response) => {
    if (request.url !== path) return response.writeHead(404).end();
    const [name, ...values] = JSON.parse(await text(request));
    const result = await operations[name]?.(...(values as never[]));
    response.end(JSON.stringify(result ?? null));
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  return {
    address: `http://127.0.0.1:${port}${path}`,
    close() {
      server.close();
      server.closeAllConnections();
    },
  };
}
