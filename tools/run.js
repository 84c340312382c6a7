// Runs one of the project's scripts (tools/NAME.ts) from a fresh clone: installs first what the lock file names and
// what is not there. Plain JavaScript on Node alone, because nothing else may be installed yet.
import { spawnSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";

process.chdir(dirname(dirname(fileURLToPath(import.meta.url))));
const [script, ...values] = process.argv.slice(2);

const [major, minor] = process.versions.node.split(".").map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`This is Node.js ${process.versions.node}; the project needs 20.19 or later.`);
  process.exit(1);
}

if (isPackageMissing()) {
  console.log("Installing the project's packages…");
  const npm = process.env.npm_execpath;
  const { status } = npm
    ? spawnSync(process.execPath, [npm, "ci", "--include=dev"], { stdio: "inherit" })
    : spawnSync("npm ci --include=dev", { stdio: "inherit", shell: true });
  if (status !== 0) process.exit(status ?? 1);
}
// Ctrl+C also reaches the script, which may have something to put away first.
process.on("SIGINT", () => {});
const { status } = spawnSync(process.execPath, ["--import", "tsx", `tools/${script}.ts`, ...values], {
  stdio: "inherit",
});
process.exit(status ?? 1);

function isPackageMissing() {
  const wanted = packagesIn("package-lock.json");
  const installed = packagesIn("node_modules/.package-lock.json");
  // Optional packages are made for other systems.
  return Object.entries(wanted).some(
    ([path, { version, optional }]) => path && !optional && installed[path]?.version !== version,
  );
}

function packagesIn(lockFile) {
  try {
    return JSON.parse(readFileSync(lockFile, "utf8")).packages;
  } catch {
    return {};
  }
}
