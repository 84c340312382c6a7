import { fnv1a32, fnv1a32OfBytes } from "../../cloud/fingerprints";
import { getShopId } from "../../cloud/session";
import { joinBytes } from "../../core/basics/bytes";
import { sha256OfBytes } from "../../core/basics/sha256";
import { readStoredJson, storeJson } from "../../core/basics/storedJson";
import { isPlainObject } from "../../core/basics/values";
import { BYTES_PER_MB } from "../../documents/read/limits";
import { normalizeMatchText } from "../matching/matchText";

// What this computer remembers of files that became orders, so that the same ones are noticed. No name is kept.

const FINGERPRINT_KEY_PREFIX = "velmora.orderExtract.fingerprints.";
const MOST_FINGERPRINTS = 100;

export interface OrderFingerprint {
  id: string;
  fileHashes: string[];
  customerHash: string;
  /** "YYYY-MM-DD" */
  date: string;
  /** Milliseconds. */
  at: number;
}

const hex = (value: number) => value.toString(16).padStart(8, "0");

const bytesOf = async (part: Blob) => new Uint8Array(await part.arrayBuffer());

/** Tells files apart by their size, their beginning and their end: a large one is not read as a whole. */
export async function fileFingerprintHash(file: Blob): Promise<string> {
  const size = new DataView(new ArrayBuffer(8));
  size.setUint32(0, Math.floor(file.size / 2 ** 32));
  size.setUint32(4, file.size % 2 ** 32);
  const parts = [new Uint8Array(size.buffer), await bytesOf(file.slice(0, BYTES_PER_MB))];
  if (file.size > BYTES_PER_MB) parts.push(await bytesOf(file.slice(file.size - BYTES_PER_MB)));
  const bytes = joinBytes(parts);
  // Only a secure page can digest.
  if (!globalThis.crypto?.subtle) return `fnv${hex(fnv1a32OfBytes(bytes))}-${bytes.length.toString(16)}`;
  return sha256OfBytes(bytes);
}

export const customerHash = (name: string) => hex(fnv1a32(normalizeMatchText(name)));

function isFingerprint(value: unknown): value is OrderFingerprint {
  if (!isPlainObject(value)) return false;
  const { id, fileHashes, customerHash, date, at } = value;
  const hasTexts = [id, customerHash, date].every((text) => typeof text === "string");
  return hasTexts && Array.isArray(fileHashes) && typeof at === "number";
}

const keyOf = (shopId: string) => FINGERPRINT_KEY_PREFIX + (shopId || "local");

export function loadFingerprints(shopId = getShopId()): OrderFingerprint[] {
  const stored = readStoredJson(keyOf(shopId));
  return Array.isArray(stored) ? stored.filter(isFingerprint) : [];
}

interface MadeOrder {
  fileHashes: readonly string[];
  customerName: string;
  date: string;
}

/** An order that was made of one of these files for the same customer on the same day. */
export function findDuplicateFingerprint(
  fingerprints: readonly OrderFingerprint[],
  { fileHashes, customerName, date }: MadeOrder,
): OrderFingerprint | null {
  const [day, customer] = [date.trim(), customerHash(customerName)];
  if (!day) return null;
  const isSame = (made: OrderFingerprint) =>
    made.customerHash === customer &&
    made.date === day &&
    made.fileHashes.some((hash) => hash !== "" && fileHashes.includes(hash));
  return fingerprints.find(isSame) ?? null;
}

export function recordFingerprint({ fileHashes, customerName, date }: MadeOrder): void {
  const hashes = [...new Set(fileHashes)].filter(Boolean);
  if (hashes.length === 0 || !date.trim()) return;
  const made: OrderFingerprint = {
    id: `fp-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 6)}`,
    fileHashes: hashes,
    customerHash: customerHash(customerName),
    date: date.trim(),
    at: Date.now(),
  };
  storeJson(keyOf(getShopId()), [...loadFingerprints(), made].slice(-MOST_FINGERPRINTS));
}
