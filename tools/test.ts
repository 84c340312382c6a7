// Runs every check, also after one has failed, so that one run tells all that is wrong.
import { spawnSync } from "node:child_process";
import { ensureChineseFont } from "./chineseFont";

const checks = ["types", "lint", "unit"];
// The packaged Chromium 108 is a program for Linux.
if (process.platform === "linux" && process.arch === "x64") checks.push("e2e");
else console.log("The end-to-end tests need Linux on x64: they are left out.");

ensureChineseFont();
const failed = checks.filter((check) => spawnSync(`npm run ${check}`, { stdio: "inherit", shell: true }).status !== 0);
console.log(failed.length > 0 ? `\nFailed: ${failed.join(", ")}` : "\nEverything passed.");
process.exitCode = failed.length > 0 ? 1 : 0;
