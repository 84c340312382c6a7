import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "vite";
import { EDITIONS } from "../app/edition/editions";
import type { Edition } from "../app/renderer/core/edition";
import { version } from "../package.json";

const inProject = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

/** Makes one edition's folder as the desktop runtime starts it: manifest, identity, host script, bridge, window. */
export async function buildEdition(edition: Edition, folder: string) {
  await build({
    configFile: inProject("vite.config.ts"),
    mode: edition,
    logLevel: "warn",
    build: { outDir: join(folder, "renderer") },
  });
  await buildScript("app/main/main.ts", folder, "host.js");
  await buildScript("app/bridge/bridge.ts", folder, "bridge.js");

  const manifest = { name: "velmora-ledger-desktop", productName: "Corvane", version, main: "host.js" };
  await writeJson(join(folder, "package.json"), manifest);
  await writeJson(join(folder, "edition.json"), EDITIONS[edition]);
}

/** The runtime's host is Node 16, and a sandboxed bridge must be CommonJS in one file. */
const buildScript = (entry: string, outDir: string, entryFileNames: string) =>
  build({
    configFile: false,
    root: inProject(""),
    logLevel: "warn",
    ssr: { noExternal: true },
    build: {
      ssr: entry,
      target: "node16",
      outDir,
      emptyOutDir: false,
      rollupOptions: { external: ["electron"], output: { format: "cjs", entryFileNames } },
    },
  });

const writeJson = (file: string, content: object) => writeFile(file, `${JSON.stringify(content, null, 2)}\n`);
