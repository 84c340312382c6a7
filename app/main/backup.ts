import { existsSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import { app, BrowserWindow, dialog, type OpenDialogOptions } from "electron";
import { replaceFile } from "./replaceFile";
import { answer } from "./requests";

const DEFAULT_NAME = "Corvane备份.json";

/** What the window may ask for its backups: the desktop folder, a folder of the user's choice, a file written there. */
export function registerBackupIpc() {
  const desktop = () => app.getPath("desktop");
  answer("backup:default-dir", desktop);
  answer("backup:pick-dir", (event) => pickFolder(BrowserWindow.fromWebContents(event.sender), desktop()));
  answer("backup:write", (_event, request) => writeBackup(request, desktop()));
}

async function pickFolder(window: BrowserWindow | null, defaultPath: string) {
  const options: OpenDialogOptions = {
    title: "选择备份保存的文件夹",
    buttonLabel: "用这个文件夹",
    defaultPath,
    properties: ["openDirectory", "createDirectory"],
  };
  const { filePaths } = await (window ? dialog.showOpenDialog(window, options) : dialog.showOpenDialog(options));
  return filePaths[0] ?? "";
}

/** Writes the file that the page describes and gives its full path. Every field is checked: the page may send anything. */
export async function writeBackup(request: unknown, desktop: string) {
  const { dir, filename, content } = Object(request) as Record<string, unknown>;
  const folder = (typeof dir === "string" && dir.trim()) || desktop;
  const path = join(folder, backupFileName(filename));
  await makeFolder(folder);
  await replaceFile(path, typeof content === "string" ? content : "");
  return path;
}

/**
 * One level after the other: `recursive` goes round for ever where the topmost folder is missing and cannot be made, as
 * on a drive that was pulled out. Windows refuses to make the root of a drive, also one that is there.
 */
async function makeFolder(folder: string): Promise<void> {
  if (existsSync(folder)) return;
  const parent = dirname(folder);
  if (parent !== folder) await makeFolder(parent);
  await mkdir(folder).catch((error) => {
    if (!existsSync(folder)) throw error;
  });
}

function backupFileName(wanted: unknown) {
  const name = String(wanted ?? "").replace(/[\\/:*?"<>|]/g, "_");
  // "." and ".." are folders.
  if (/^\.*$/.test(name)) return DEFAULT_NAME;
  // A page that was taken over must not leave a program in the start-up folder.
  return /\.json$/i.test(name) ? name : `${name}.json`;
}
