import { randomInt } from "node:crypto";
import { fileURLToPath } from "node:url";
import react from "@vitejs/plugin-react";
import { defineConfig, loadEnv, type Plugin } from "vite";
import { EDITIONS, isEdition } from "./app/edition/editions.ts";

const inRenderer = (path: string) => fileURLToPath(new URL(`app/renderer/${path}`, import.meta.url));

// Windows 7 holds the window at Chromium 108: scripts and style sheets are translated down to it.
const OLDEST_ENGINE = 108;

/** The window's build. The mode names the edition, or "gallery" for the UI kit's own page, which no edition ships. */
export default defineConfig(({ mode }) => {
  const edition = isEdition(mode) ? mode : "standalone";
  const { VITE_API_BASE, VITE_FIRST_OWNER_PASSWORD } = loadEnv(mode, process.cwd());
  return {
    root: inRenderer(""),
    plugins: [react(), ...(EDITIONS[edition].isLocal ? [] : [contentPolicy(VITE_API_BASE)])],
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
      rollupOptions: { input: inRenderer(mode === "gallery" ? "shell/ui/gallery/index.html" : "index.html") },
    },
  };
});

/** Keeps the cloud edition's window to its own files and to encrypted connections. */
function contentPolicy(apiBase = ""): Plugin {
  const service = loopbackSources(apiBase);
  const policy = [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    `img-src 'self' data: blob: https:${service}`,
    "media-src 'self' blob:",
    `connect-src 'self' https: wss:${service}`,
    "font-src 'self' data:",
    "worker-src 'self' blob:",
    "object-src 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'none'",
  ].join("; ");
  return {
    name: "content-policy",
    apply: "build",
    transformIndexHtml: () => [
      { tag: "meta", attrs: { "http-equiv": "Content-Security-Policy", content: policy }, injectTo: "head-prepend" },
    ],
  };
}

/** A build for trying the program against a service on this computer may reach that one, and no other without encryption. */
function loopbackSources(apiBase: string) {
  if (!URL.canParse(apiBase)) return "";
  const { protocol, hostname, host } = new URL(apiBase);
  const loopback = ["127.0.0.1", "localhost", "[::1]"].includes(hostname);
  return protocol === "http:" && loopback ? ` http://${host} ws://${host}` : "";
}
