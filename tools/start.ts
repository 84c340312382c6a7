// Builds an edition and opens it: npm start [-- cloud | standalone | free]
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, readdir, rm } from "node:fs/promises";
import { createRequire } from "node:module";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { preview } from "vite";
import { EDITIONS, isEdition } from "../app/edition/editions";
import type { Edition } from "../app/renderer/core/edition";
import { buildEdition } from "./buildEdition";
import { installedBrowser } from "./runtime/installedBrowser";
import { personAtWindow } from "./runtime/personAtWindow";
import { startProgram } from "./runtime/program";
import { TRIAL_PLAY } from "./service/sampleTurns";
import { DEMO_ACCOUNTS } from "./service/seed";
import { startService } from "./service/service";

const inProject = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

const edition = process.argv[2] ?? "standalone";
if (!isEdition(edition)) {
  console.error(`There is no edition "${edition}": name one of ${Object.keys(EDITIONS).join(", ")}.`);
  process.exit(2);
}

const service = edition === "cloud" && !process.env.VITE_API_BASE ? await startTrialService() : undefined;
const folder = await newFolder();
await buildEdition(edition, folder);
process.exitCode = await open(folder, edition);
await service?.close();

/** A folder for this start alone: a program that still runs would miss its files after the next build. */
async function newFolder() {
  const folders = inProject(".cache/start");
  await mkdir(folders, { recursive: true });
  for (const starter of await readdir(folders)) {
    if (!isRunning(Number(starter))) await rm(join(folders, starter), { recursive: true, force: true });
  }
  return join(folders, String(process.pid));
}

function isRunning(pid: number) {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** The cloud edition needs a service: without the address of one, it gets one on this computer. */
async function startTrialService() {
  await mkdir(inProject(".data"), { recursive: true });
  const service = await startService({ dataFile: inProject(".data/service.json") });
  service.playHarness(TRIAL_PLAY);
  process.env.VITE_API_BASE = service.url;
  const { account, password } = DEMO_ACCOUNTS.owner;
  console.log(`The service runs at ${service.url}. Sign in as ${account} with the password ${password}.`);
  return service;
}

/** Opens the built edition in the best window that this computer has, and ends with it. */
async function open(folder: string, edition: Edition) {
  // A ledger for trying things out, apart from that of an installed program.
  const env = { PORTABLE_EXECUTABLE_DIR: inProject(".data"), ...process.env };

  const runtime = desktopRuntime();
  if (runtime) {
    const [code] = await once(spawn(runtime, [folder], { env, stdio: "inherit" }), "exit");
    return code;
  }
  const executablePath = hasScreen() && installedBrowser();
  if (!executablePath) return serve(edition, folder);
  for (;;) {
    // Without any locale the browser cannot store in folders with Chinese names.
    const browser = { executablePath, headless: false, env: { LANG: "C.UTF-8", ...process.env } };
    const program = await startProgram({ folder, browser, env, person: personAtWindow, print: console.log });
    const { code, relaunch } = await program.exited;
    if (!relaunch) return code;
  }
}

/** Where no window can be opened, a browser elsewhere may still come to the application. */
async function serve(edition: Edition, folder: string) {
  const server = await preview({
    configFile: inProject("vite.config.ts"),
    mode: edition,
    build: { outDir: join(folder, "renderer") },
    preview: { host: "127.0.0.1" },
  });
  const address = server.resolvedUrls?.local[0];
  console.log(`No browser or no screen here. The application is served at ${address}; Ctrl+C ends it.`);
  await once(process, "SIGINT");
  await server.close();
  return 0;
}

/** The desktop runtime's program, where its own installer has been run. */
function desktopRuntime(): string | undefined {
  try {
    return createRequire(import.meta.url)("electron");
  } catch {
    return undefined;
  }
}

function hasScreen() {
  if (process.platform === "win32" || process.platform === "darwin") return true;
  return Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}
