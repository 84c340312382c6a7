import { execFileSync, spawnSync } from "node:child_process";
import { createReadStream, createWriteStream, existsSync, mkdirSync, renameSync, rmSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { pipeline } from "node:stream/promises";
import { fileURLToPath } from "node:url";
import { createBrotliDecompress } from "node:zlib";

// The package's own code starts browsers inside a cloud function; only its packed files are of use here.
const packed = join(dirname(createRequire(import.meta.url).resolve("@sparticuz/chromium")), "../bin");
const unpacked = fileURLToPath(new URL("../../node_modules/.cache/chromium-108", import.meta.url));

export type HeadlessChromium = { executablePath: string; env: NodeJS.ProcessEnv };

/** The headless Chromium 108 of the npm package, unpacked once and ready to start. Linux on x64 only. */
export async function headlessChromium(): Promise<HeadlessChromium> {
  const executablePath = join(unpacked, "chromium");
  if (!existsSync(executablePath)) await unpackAtomically();
  const libraries = join(unpacked, "lib");
  const LD_LIBRARY_PATH = [existsSync(libraries) && libraries, process.env.LD_LIBRARY_PATH].filter(Boolean).join(":");
  // In a locale without Chinese characters it finds no folder and names no download that has them.
  return { executablePath, env: { ...process.env, LD_LIBRARY_PATH, LC_ALL: "C.UTF-8" } };
}

/** Several test runs may start at once: each unpacks beside the place, and the first to finish moves in. */
async function unpackAtomically() {
  const own = `${unpacked}.${process.pid}`;
  mkdirSync(own, { recursive: true });
  const inflate = (name: string, target: string, mode: number) =>
    pipeline(createReadStream(join(packed, name)), createBrotliDecompress(), createWriteStream(target, { mode }));
  await inflate("chromium.br", join(own, "chromium"), 0o755);
  if (!loads(join(own, "chromium"))) {
    await inflate("aws.tar.br", join(own, "libraries.tar"), 0o644);
    execFileSync("tar", ["-xf", join(own, "libraries.tar"), "-C", own, "lib"]);
  }
  try {
    renameSync(own, unpacked);
  } catch {
    rmSync(own, { recursive: true, force: true });
  }
}

/** False where the machine lacks a system library that the browser needs. */
const loads = (executable: string) => spawnSync(executable, ["--no-sandbox", "--version"]).status === 0;
