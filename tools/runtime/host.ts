// Runs a packaged host script as the desktop runtime would: CommonJS, with the module "electron" given to it.
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { compileFunction } from "node:vm";
import * as electron from "./electron";

const folder = process.argv[2] ?? "";
const { main } = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
const script = join(folder, main);
const ownRequire = createRequire(script);

compileFunction(readFileSync(script, "utf8"), ["require", "exports", "module", "__filename", "__dirname"], {
  filename: script,
})((name: string) => (name === "electron" ? electron : ownRequire(name)), {}, {}, script, dirname(script));
