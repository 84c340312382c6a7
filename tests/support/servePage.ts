import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build, preview } from "vite";

const inProject = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url));

/**
 * Builds the page in a folder of the project as the window's own pages are built, and serves it on a free port. A page
 * that asks the service belongs to the cloud edition.
 */
export async function servePage(
  folder: string,
  mode: "gallery" | "cloud" = "gallery",
): Promise<{ url: string; close(): Promise<void> }> {
  const outDir = await mkdtemp(join(tmpdir(), "page-"));
  const shared = { configFile: inProject("vite.config.ts"), root: inProject(folder), mode };
  await build({
    ...shared,
    logLevel: "warn",
    build: { outDir, rollupOptions: { input: inProject(`${folder}/index.html`) } },
  });
  const server = await preview({ ...shared, build: { outDir }, preview: { host: "127.0.0.1", port: 0 } });
  return {
    url: server.resolvedUrls?.local[0] ?? "",
    async close() {
      await server.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}
