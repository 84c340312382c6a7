import { joinBytes } from "./bytes";
import { type JsonForm, jsonBytes } from "./jsonChunks";
import { sha256OfBytes } from "./sha256";

const sortedKeys = (fields: object) => Object.keys(fields).sort();

/**
 * The value as compact JSON with the keys of every object in the order of their code units. Checksums of
 * stored backups are taken over this very text.
 */
export function canonicalJson(value: unknown): string {
  // The platform writes a sorted copy in half the time that `write` takes.
  const found = { unsortable: false };
  const sorted = withSortedKeys(value, found);
  return (found.unsortable ? write(value) : JSON.stringify(sorted)) ?? "null";
}

function withSortedKeys(value: unknown, found: { unsortable: boolean }): unknown {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map((member) => withSortedKeys(member, found));
  const fields = value as Record<string, unknown>;
  const sorted: Record<string, unknown> = {};
  for (const key of sortedKeys(fields)) {
    // An object puts whole numbers before all other keys, and "__proto__" is no key that it takes.
    if (key < ":" || key === "__proto__") found.unsortable = true;
    sorted[key] = withSortedKeys(fields[key], found);
  }
  return sorted;
}

/** Nothing for what JSON has no word for. */
function write(value: unknown): string | undefined {
  if (typeof value !== "object" || value === null) return JSON.stringify(value);
  if (Array.isArray(value)) return `[${value.map((member) => write(member) ?? "null").join(",")}]`;
  const fields = value as Record<string, unknown>;
  const members: string[] = [];
  for (const key of sortedKeys(fields)) {
    const text = write(fields[key]);
    if (text !== undefined) members.push(`${JSON.stringify(key)}:${text}`);
  }
  return `{${members.join(",")}}`;
}

const CANONICAL: JsonForm = { indent: 0, keysOf: sortedKeys, write: canonicalJson };

/** Equal for equal values, however their fields are ordered. */
export const hashCanonicalJson = async (value: unknown) => sha256OfBytes(joinBytes(await jsonBytes(value, CANONICAL)));
