// Builds an edition and opens it: npm start [-- cloud | standalone | free]
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir } from "node:fs/promises";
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
import { DEMO_ACCOUNTS } from "./service/seed";
import { startService } from "./service/service";

const inProject = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

const edition = process.argv[2] ?? "standalone";
if (!isEdition(edition)) {
  console.error(`There is no edition "${edition}": name one of ${Object.keys(EDITIONS).join(", ")}.`);
  process.exit(2);
}

const service = edition === "cloud" && !process.env.VITE_API_BASE ? await startTrialService() : undefined;
const folder = inProject(`.cache/start/${edition}`);
await buildEdition(edition, folder);
process.exitCode = await open(folder, edition);
await service?.close();

/** The cloud edition needs a service: without the address of one, it gets one on this computer. */
async function startTrialService() {
  await mkdir(inProject(".data"), { recursive: true });
  const service = await startService({ dataFile: inProject(".data/service.json") });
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
    const browser = { executablePath, headless: false };
    const program = await startProgram({ folder, browser, env, person: personAtWindow, print: console.log });
    const { code, relaunch } = await program.exited;
    if (!relaunch) return code;
  }
}

/** Where no window can be opened, a browser elsewhere may still come to the application. */
async function serve(edition: Edition, folder: string) {
  const { resolvedUrls } = await preview({
    configFile: inProject("vite.config.ts"),
    mode: edition,
    build: { outDir: join(folder, "renderer") },
    preview: { host: "127.0.0.1" },
  });
  console.log(`No browser or no screen here. The application is served at ${resolvedUrls?.local[0]}; Ctrl+C ends it.`);
  await once(process, "SIGINT");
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
