/** What the cloud edition's window may load and reach: its own files, and encrypted connections. */
export function contentPolicy(apiBase = "") {
  const service = loopbackSources(apiBase);
  return [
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
}

/** A build for trying the program against a service on this computer reaches that one without encryption, and no other. */
function loopbackSources(apiBase: string) {
  if (!URL.canParse(apiBase)) return "";
  const { protocol, hostname, host } = new URL(apiBase);
  const loopback = ["127.0.0.1", "localhost", "[::1]"].includes(hostname);
  return protocol === "http:" && loopback ? ` http://${host} ws://${host}` : "";
}
