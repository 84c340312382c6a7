// Runs every check, also after one has failed, so that one run tells all that is wrong.
import { spawn } from "node:child_process";
import { ensureChineseFont } from "./chineseFont";

/** How much of a failed check's end is shown again, behind what the others had to say. */
const TAIL = 8_000;

const checks = ["types", "lint", "unit"];
// The packaged Chromium 108 is a program for Linux.
if (process.platform === "linux" && process.arch === "x64") checks.push("e2e");
else console.log("The end-to-end tests need Linux on x64: they are left out.");

ensureChineseFont();
const failed = new Map<string, string>();
for (const check of checks) {
  const { status, end } = await run(check);
  if (status !== 0) failed.set(check, end);
}
for (const [check, end] of failed) console.log(`\nThe end of ${check}:\n${end}`);
console.log(failed.size > 0 ? `\nFailed: ${[...failed.keys()].join(", ")}` : "\nEverything passed.");
process.exitCode = failed.size > 0 ? 1 : 0;

function run(check: string) {
  return new Promise<{ status: number | null; end: string }>((resolve) => {
    const child = spawn(`npm run ${check}`, { stdio: ["inherit", "pipe", "pipe"], shell: true });
    let end = "";
    for (const from of [child.stdout, child.stderr]) {
      from.setEncoding("utf8").on("data", (text: string) => {
        process.stdout.write(text);
        end = (end + text).slice(-TAIL);
      });
    }
    child.on("close", (status) => resolve({ status, end }));
  });
}
