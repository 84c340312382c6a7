/*
 * Finds a browser by listing candidate paths and giving the first that may be executed. The usual
 * places on Windows or macOS come before the folders of PATH; other platforms have PATH alone.
 */
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable", "microsoft-edge", "chrome"];

const WINDOWS_PATHS = [
  "Google\\Chrome\\Application\\chrome.exe",
  "Chromium\\Application\\chrome.exe",
  "Microsoft\\Edge\\Application\\msedge.exe",
];

const MAC_PATHS = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
];

/** The path of a Chromium, Chrome or Edge on this computer, if there is one. */
export function installedBrowser(): string | undefined {
  const { PATH = "", PROGRAMFILES = "", LOCALAPPDATA = "" } = process.env;
  // Folders come first and names second, so "chrome" in an early folder of PATH wins over
  // "chromium" in a later one.
  const onPath = PATH.split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  const usual = {
    win32: [PROGRAMFILES, process.env["PROGRAMFILES(X86)"] ?? "", LOCALAPPDATA].flatMap((folder) =>
      WINDOWS_PATHS.map((path) => join(folder, path)),
    ),
    darwin: MAC_PATHS,
  }[process.platform as string];
  return [...(usual ?? []), ...onPath].find(isProgram);
}

function isProgram(path: string) {
  try {
    // accessSync reports a missing or forbidden file by throwing, which counts as no.
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
