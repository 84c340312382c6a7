// Times a full backup apart from reading the database, beside the plain JSON text of the same records. The window
// must answer all the while: the longest time that the work holds it is told as well.

import { hashCanonicalJson } from "../../app/renderer/core/basics/canonicalJson";
import { makeBackupBlob } from "../../app/renderer/local/backup/backupFile";
import { encryptBackup } from "../../app/renderer/local/backup/encryption";
import { makeLedger } from "./ledger";
import { medianOf, report } from "./measure";

const RUNS = 3;

const data = { ...makeLedger() };
const plainText = await medianOf(() => JSON.stringify(data), RUNS);

async function longestHold(work: () => Promise<unknown>): Promise<number> {
  let [longest, last] = [0, performance.now()];
  const timer = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  }, 0);
  await work();
  clearInterval(timer);
  return longest;
}

report("plain JSON text of the ledger", plainText, plainText);
for (const [name, work] of [
  ["full backup: checksum", () => hashCanonicalJson(data)],
  ["full backup: file", () => makeBackupBlob({ data })],
  ["full backup: encryption", () => encryptBackup({ data }, "password")],
] as const) {
  report(name, await medianOf(work, RUNS), plainText);
  report("  longest hold", await longestHold(work));
}
