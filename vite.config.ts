import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

const page = (path: string) => fileURLToPath(new URL(`app/renderer/${path}`, import.meta.url));

// Windows 7 holds the window at Chromium 108: scripts and style sheets are translated down to it.
const OLDEST_ENGINE = "chrome108";

export default defineConfig(({ mode }) => ({
  root: page(""),
  base: "./",
  plugins: [react()],
  css: { transformer: "lightningcss", lightningcss: { targets: { chrome: 108 << 16 } } },
  build: {
    target: OLDEST_ENGINE,
    outDir: fileURLToPath(new URL(`dist/${mode}`, import.meta.url)),
    emptyOutDir: true,
    // The gallery shows every part of the UI kit to its developers; no edition ships it.
    rollupOptions: { input: mode === "gallery" ? page("shell/ui/gallery/index.html") : page("index.html") },
  },
}));
