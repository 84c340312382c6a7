import { sha256Hex } from "./sha256";

/**
 * The value as compact JSON with the keys of every object in the order of their code units. Checksums of
 * stored backups are taken over this very text.
 */
export const canonicalJson = (value: unknown): string => write(value) ?? "null";

/** Nothing for what JSON has no word for. */
function write(value: unknown): string | undefined {
  if (typeof value !== "object" || value === null) return JSON.stringify(value);
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(",")}]`;
  const fields = value as Record<string, unknown>;
  const members: string[] = [];
  for (const key of Object.keys(fields).sort()) {
    const text = write(fields[key]);
    if (text !== undefined) members.push(`${JSON.stringify(key)}:${text}`);
  }
  return `{${members.join(",")}}`;
}

/** Equal for equal values, however their fields are ordered. */
export const hashCanonicalJson = (value: unknown) => sha256Hex(canonicalJson(value));
