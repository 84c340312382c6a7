import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { TestProject } from "vitest/node";
import { EDITIONS } from "../../app/edition/editions";
import type { Edition } from "../../app/renderer/core/edition";
import { buildEdition } from "../../tools/buildEdition";
import { headlessChromium } from "../../tools/runtime/headlessChromium";
import { forProduction } from "./production";

declare module "vitest" {
  export interface ProvidedContext {
    editions: string;
  }
}

/** Builds every edition once for the whole run, away from `dist/`, which may be in use. */
export default async function buildEditions(project: TestProject) {
  const folder = await mkdtemp(join(tmpdir(), "editions-"));
  const names = Object.keys(EDITIONS) as Edition[];
  try {
    await forProduction(() => Promise.all(names.map((name) => buildEdition(name, join(folder, name)))));
  } catch (error) {
    // The tests of single parts can still tell something. Those that start the program fail.
    console.error("The editions cannot be built:", error);
  }
  // Unpacked once here, not by every test that starts a browser.
  await headlessChromium();
  project.provide("editions", folder);
  return () => rm(folder, { recursive: true, force: true });
}
