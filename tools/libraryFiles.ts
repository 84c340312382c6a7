import { readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import type { Plugin } from "vite";

const { resolve } = createRequire(import.meta.url);
const inPackage = (name: string, path: string) => join(dirname(resolve(`${name}/package.json`)), path);

/** Folders beside the start page, each with the packages' folders that fill it. */
const FOLDERS: readonly [folder: string, source: string][] = [
  ["pdf/cmaps", inPackage("pdfjs-dist", "cmaps")],
  ["pdf/fonts", inPackage("pdfjs-dist", "standard_fonts")],
  ["tessdata", inPackage("@tesseract.js-data/chi_sim", "4.0.0_best_int")],
  ["tessdata", inPackage("@tesseract.js-data/eng", "4.0.0_best_int")],
];

/** Adds the files that the PDF engine and the text recognition ask for by name while they run. */
export const libraryFiles = (): Plugin => ({
  name: "library-files",
  apply: "build",
  generateBundle() {
    for (const [folder, source] of FOLDERS) {
      for (const name of readdirSync(source)) {
        this.emitFile({ type: "asset", fileName: `${folder}/${name}`, source: readFileSync(join(source, name)) });
      }
    }
  },
});
