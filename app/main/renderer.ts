import { readFile } from "node:fs/promises";
import { extname, join, sep } from "node:path";
import { type ProtocolResponse, protocol } from "electron";

export const SCHEME = "app";
const HOST = "ledger";
const ROOT = join(__dirname, "renderer");

/** Every page of the program lies under this address. */
export const HOME = `${SCHEME}://${HOST}/`;

const ACCESS_DENIED = -10;
const FILE_NOT_FOUND = -6;

// Bare types only: with a parameter such as the character set, the engine refuses to run module scripts.
const MIME: Record<string, string> = {
  ".html": "text/html",
  ".js": "text/javascript",
  ".mjs": "text/javascript",
  ".css": "text/css",
  ".json": "application/json",
  ".map": "application/json",
  ".txt": "text/plain",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
  ".ttf": "font/ttf",
};

/** True for types whose answer names its character set. */
export const isTextMime = (type: string) =>
  type.startsWith("text/") || type === "application/json" || type === "image/svg+xml";

/** Answers every address of the private scheme with a file of the packaged window. */
export function serveRenderer() {
  protocol.registerBufferProtocol(SCHEME, (request, answer) => {
    void readRendererFile(ROOT, request.url).then(answer);
  });
}

/** The file behind an address, or the network error with which it is refused. Nothing outside the folder is read. */
export async function readRendererFile(root: string, address: string): Promise<ProtocolResponse> {
  const file = fileBehind(root, address);
  if (file !== root && !file.startsWith(root + sep)) return { error: ACCESS_DENIED };
  try {
    const data = await readFile(file);
    const mimeType = MIME[extname(file).toLowerCase()] ?? "application/octet-stream";
    return isTextMime(mimeType) ? { mimeType, charset: "utf-8", data } : { mimeType, data };
  } catch {
    return { error: FILE_NOT_FOUND };
  }
}

/** Empty for a path that cannot be decoded. */
function fileBehind(root: string, address: string) {
  try {
    const path = decodeURIComponent(new URL(address).pathname);
    return join(root, path === "" || path === "/" ? "index.html" : path);
  } catch {
    return "";
  }
}
