import { randomInt } from "node:crypto";
import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig, loadEnv, type Plugin } from "vite";
import { EDITIONS, isEdition } from "./app/edition/editions.ts";
import { contentPolicy } from "./tools/contentPolicy.ts";
import { libraryFiles } from "./tools/libraryFiles.ts";

const inRenderer = (path: string) => fileURLToPath(new URL(`app/renderer/${path}`, import.meta.url));

// Windows 7 holds the window at Chromium 108: scripts and style sheets are translated down to it.
const OLDEST_ENGINE = 108;

/** The window's build. The mode names the edition, or "gallery" for the UI kit's own page, which no edition ships. */
export default defineConfig(({ mode }) => {
  const edition = isEdition(mode) ? mode : "standalone";
  const { VITE_API_BASE, VITE_FIRST_OWNER_PASSWORD } = loadEnv(mode, process.cwd());
  return {
    root: inRenderer(""),
    plugins: [
      react(),
      libraryFiles(),
      ...(EDITIONS[edition].isLocal ? [] : [startPagePolicy(contentPolicy(VITE_API_BASE))]),
    ],
    define: {
      __EDITION__: JSON.stringify(edition),
      // The sign-in page shows it until the owner has chosen another one.
      __FIRST_OWNER_PASSWORD__: JSON.stringify(VITE_FIRST_OWNER_PASSWORD || `${randomInt(10_000_000, 100_000_000)}`),
    },
    css: { transformer: "lightningcss", lightningcss: { targets: { chrome: OLDEST_ENGINE << 16 } } },
    build: {
      target: `chrome${OLDEST_ENGINE}`,
      outDir: fileURLToPath(new URL(`dist/${mode}/renderer`, import.meta.url)),
      emptyOutDir: true,
      // The files lie on the user's own disk: to ask for each before it is needed takes longer than to read it.
      modulePreload: false,
      chunkSizeWarningLimit: 10_000,
      rollupOptions: { input: inRenderer(mode === "gallery" ? "ui/gallery/index.html" : "index.html") },
    },
  };
});

/** Puts the policy into the built start page; the development server could not work under it. */
const startPagePolicy = (content: string): Plugin => ({
  name: "start-page-policy",
  apply: "build",
  transformIndexHtml: () => [
    { tag: "meta", attrs: { "http-equiv": "Content-Security-Policy", content }, injectTo: "head-prepend" },
  ],
});
