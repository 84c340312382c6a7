// Makes the shipped form of every edition, or of those that are named: dist/cloud, dist/standalone, dist/free.
import { fileURLToPath } from "node:url";
import { EDITIONS, isEdition } from "../app/edition/editions";
import { buildEdition } from "./buildEdition";

const named = process.argv.slice(2).filter(isEdition);
for (const edition of named.length > 0 ? named : Object.keys(EDITIONS).filter(isEdition)) {
  await buildEdition(edition, fileURLToPath(new URL(`../dist/${edition}`, import.meta.url)));
  console.log(`dist/${edition}`);
}
