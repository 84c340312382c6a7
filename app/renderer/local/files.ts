import type { Settings } from "../core/records/settings";
import { type DownloadResult, downloadEnd } from "./desktopBridge";

// Files that the window hands to the user, and links that lead out of it.

/** The name with every character that a Windows file name cannot hold replaced by "_". */
export const sanitizeFileName = (name: string) => name.replace(/[\\/:*?"<>|]/g, "_");

/** The ending of a file's name in lower case, without its dot; empty for none. */
export const fileExtension = (name: string) => /\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? "";

/** The shop's name as file names begin with it. */
export const resolveStoreName = (settings: Pick<Settings, "storeName">) => settings.storeName.trim() || "Corvane";

/** Starts a download of the contents under the name; the host asks the user where to save it. Gives how that ended. */
export function downloadBlob(contents: Blob, fileName: string): Promise<DownloadResult> {
  const address = URL.createObjectURL(contents);
  const end = downloadEnd(address);
  const link = document.createElement("a");
  link.href = address;
  link.download = fileName;
  document.body.append(link);
  link.click();
  link.remove();
  // The host takes the download over a moment after the click; the address must live until then.
  setTimeout(() => URL.revokeObjectURL(address), 2000);
  return end;
}

/** Saves a finished file of any type. False when the user chose not to; fails when it could not be written. */
export async function saveOrShareFile(contents: Blob, fileName: string): Promise<boolean> {
  const result = await downloadBlob(contents, fileName);
  if (result === "failed") throw new Error("文件没有写完，请检查磁盘空间或换个位置再试");
  return result === "saved";
}

/** Opens a web address in the system's browser; the host turns the new window into that. */
export function openExternalUrl(url: string): void {
  // Some addresses come from the service's notices: only web pages may open, never a script.
  if (!/^https?:\/\//i.test(url)) return;
  try {
    window.open(url, "_blank", "noopener");
  } catch {
    window.location.assign(url);
  }
}
