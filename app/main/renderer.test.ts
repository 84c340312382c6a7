import { mkdir, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { readRendererFile } from "./renderer";

vi.mock("electron", () => ({ protocol: {} }));

let folder: string;
let root: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "renderer-"));
  root = join(folder, "renderer");
  await mkdir(join(root, "assets"), { recursive: true });
  await mkdir(join(folder, "renderer-private"));
  const files = ["index.html", "assets/账 本.JS", "assets/logo.PNG", "assets/chi_sim.traineddata.gz", "../secret.json"];
  for (const file of [...files, "../renderer-private/secret.json"]) await writeFile(join(root, file), file);
});
afterAll(() => rm(folder, { recursive: true }));

test.each([
  ["app://ledger", "index.html", "text/html", "utf-8"],
  ["app://ledger/", "index.html", "text/html", "utf-8"],
  ["app://other/index.html?a=1#b", "index.html", "text/html", "utf-8"],
  ["app://ledger/assets/%E8%B4%A6%20%E6%9C%AC.JS", "assets/账 本.JS", "text/javascript", "utf-8"],
  ["app://ledger/assets/logo.PNG", "assets/logo.PNG", "image/png", undefined],
  [
    "app://ledger/assets/chi_sim.traineddata.gz",
    "assets/chi_sim.traineddata.gz",
    "application/octet-stream",
    undefined,
  ],
])("%s is answered with its file and type", async (address, content, mimeType, charset) => {
  const answer = await readRendererFile(root, address);
  expect(answer).toMatchObject({ mimeType, data: Buffer.from(content) });
  expect(answer.charset).toBe(charset);
});

test.each([
  ["a missing file", "app://ledger/missing.js", -6],
  ["the folder itself", "app://ledger/assets%2f..", -6],
  ["a path that climbs out", "app://ledger/..%2fsecret.json", -10],
  ["a neighbour whose name begins alike", "app://ledger/..%2frenderer-private%2fsecret.json", -10],
  ["a path that cannot be decoded", "app://ledger/%E8%", -10],
])("%s is refused", async (_case, address, error) => {
  expect(await readRendererFile(root, address)).toEqual({ error });
});
