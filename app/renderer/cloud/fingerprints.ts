const FNV_START = 2_166_136_261;
const FNV_PRIME = 16_777_619;

/** FNV-1a over the text's UTF-16 code units. */
export function fnv1a32(text: string): number {
  let hash = FNV_START;
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), FNV_PRIME);
  return hash >>> 0;
}

export const fnv1a32OfBytes = (bytes: Uint8Array) =>
  bytes.reduce((hash, byte) => Math.imul(hash ^ byte, FNV_PRIME), FNV_START) >>> 0;

/** Picks the given share of all keys; the same key is always in or always out. */
export function isSampled(key: string, rate: number): boolean {
  if (!key || !(rate > 0)) return false;
  return rate >= 1 || fnv1a32(key) % 1000 < Math.floor(rate * 1000);
}

/** Equal for two deliveries of the same block of an answer, so that it is shown once. */
export function blockEventKey(event: { seq?: number; block?: unknown }, traceId: string): string {
  const { kind } = (event.block ?? {}) as { kind?: unknown };
  const text = JSON.stringify(event.block) ?? "";
  return `${traceId || "-"}:${event.seq ?? 0}:${kind}:${fnv1a32(text).toString(36)}`;
}
