import { readFileSync } from "node:fs";
import { join } from "node:path";
import { EDITIONS, type EditionIdentity } from "../edition/editions";

/** The identity that lies beside the host script; a package without a readable one is the cloud edition. */
export function readEdition(folder: string): EditionIdentity {
  try {
    return JSON.parse(readFileSync(join(folder, "edition.json"), "utf8")) ?? EDITIONS.cloud;
  } catch {
    return EDITIONS.cloud;
  }
}

/** This program's identity, fixed when it was packaged. */
export const EDITION = readEdition(__dirname);

/** The title of every dialog, and of the window until its page has one. */
export const PRODUCT_NAME = EDITION.productName || "Corvane";

/** Where the edition keeps everything: beside a portable program, else in the user's application data. */
export function dataFolder(edition: EditionIdentity, portableFolder: string | undefined, appData: string) {
  if (!portableFolder) return join(appData, edition.userDataName || EDITIONS.cloud.userDataName);
  return join(portableFolder, edition.isLocal ? `data-${edition.edition || "local"}` : "data");
}

/** Windows 7, 8 and 8.1 (releases 6.1 to 6.3), whose graphics drivers the engine cannot rely on. */
export function drawsWithoutGraphicsCard(windowsRelease: string) {
  const [major = 0, minor = 0] = windowsRelease.split(".").map(Number);
  return major === 6 && minor >= 1 && minor <= 3;
}
