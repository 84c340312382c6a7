import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build, preview } from "vite";
import { forProduction } from "./production";

const configFile = fileURLToPath(new URL("../../vite.config.ts", import.meta.url));

/** Builds the UI kit's gallery as a shipped page is built and serves it on a free loopback port. */
export async function serveGallery(): Promise<{ url: string; close(): Promise<void> }> {
  const outDir = await mkdtemp(join(tmpdir(), "gallery-"));
  await forProduction(() => build({ configFile, mode: "gallery", logLevel: "warn", build: { outDir } }));
  const server = await preview({
    configFile,
    mode: "gallery",
    build: { outDir },
    preview: { host: "127.0.0.1", port: 0 },
  });
  return {
    url: `${server.resolvedUrls?.local[0]}ui/gallery/`,
    async close() {
      await server.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}
