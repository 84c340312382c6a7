import { fileURLToPath } from "node:url";
import type { Browser } from "playwright-core";
import { build, type Rollup } from "vite";
import { forProduction } from "./production";

export type WindowScript = Rollup.RollupOutput["output"];

/**
 * Builds a module for the window's engine, so that a test can run a part of the window without the whole program.
 * What the module exports is found in the page under the name.
 */
export async function buildWindowScript(entry: URL, name: string, define: Record<string, string> = {}) {
  const [bundle] = (await forProduction(() =>
    build({
      configFile: false,
      logLevel: "warn",
      define: { "process.env.NODE_ENV": '"production"', ...define },
      build: { write: false, target: "chrome108", lib: { entry: fileURLToPath(entry), formats: ["iife"], name } },
    }),
  )) as [Rollup.RollupOutput];
  return bundle.output as WindowScript;
}

/** Opens an empty page on the program's own origin and runs the script there. */
export async function openWindowScript(browser: Browser, script: WindowScript, query = "") {
  const page = await browser.newPage();
  await page.route("https://ledger/**", (route) =>
    route.fulfill({ contentType: "text/html", body: '<!doctype html><div id="root">' }),
  );
  await page.goto(`https://ledger/${query}`);
  for (const file of script) {
    if (file.type === "chunk") await page.addScriptTag({ content: file.code });
    else if (file.fileName.endsWith(".css")) await page.addStyleTag({ content: String(file.source) });
  }
  return page;
}
