import { base64ToBytes, bytesToBase64, joinBytes } from "../../core/basics/bytes";
import { COMPACT_JSON, jsonBytes } from "../../core/basics/jsonChunks";
import { createTimeSlices } from "../../core/basics/timeSlices";
import { isPlainObject } from "../../core/basics/values";

const ENCRYPTED_BACKUP_FORMAT = "velmora-backup-encrypted";
const BACKUP_PBKDF2_ITERATIONS = 210_000;
/** More would hold an old computer for minutes: no backup of ours asks for them. */
const MOST_ITERATIONS = 10_000_000;
// A multiple of 3: then the base64 texts of the parts make up that of the whole.
const ENCODED_PART = 3 * 2 ** 18;

const DAMAGED = "密码不正确或备份文件已损坏";

/** An encrypted backup file; its fields are written in this order. */
export interface EncryptedBackup {
  format: typeof ENCRYPTED_BACKUP_FORMAT;
  version: 1;
  kdf: "PBKDF2-SHA256";
  iterations: number;
  /** Base64, like the two below. */
  salt: string;
  iv: string;
  cipher: string;
}

export function requireSubtleCrypto(): SubtleCrypto {
  const subtle = globalThis.crypto?.subtle;
  if (!subtle) throw new Error("当前环境不支持加密备份（缺少 WebCrypto）");
  return subtle;
}

export async function deriveBackupKey(
  password: string,
  salt: Uint8Array<ArrayBuffer>,
  iterations: number,
): Promise<CryptoKey> {
  const subtle = requireSubtleCrypto();
  const material = await subtle.importKey("raw", new TextEncoder().encode(password), "PBKDF2", false, ["deriveKey"]);
  return subtle.deriveKey(
    { name: "PBKDF2", hash: "SHA-256", salt, iterations },
    material,
    { name: "AES-GCM", length: 256 },
    false,
    ["encrypt", "decrypt"],
  );
}

/** Encrypts the value's JSON text with AES-GCM under a key from the password. */
export async function encryptBackup(value: unknown, password: string): Promise<EncryptedBackup> {
  if (password.trim() === "") throw new Error("加密密码不能为空");
  const subtle = requireSubtleCrypto();
  const salt = crypto.getRandomValues(new Uint8Array(16));
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const key = await deriveBackupKey(password, salt, BACKUP_PBKDF2_ITERATIONS);
  const text = joinBytes(await jsonBytes(value, COMPACT_JSON));
  const cipher = new Uint8Array(await subtle.encrypt({ name: "AES-GCM", iv }, key, text));
  return {
    format: ENCRYPTED_BACKUP_FORMAT,
    version: 1,
    kdf: "PBKDF2-SHA256",
    iterations: BACKUP_PBKDF2_ITERATIONS,
    salt: bytesToBase64(salt),
    iv: bytesToBase64(iv),
    cipher: await largeBase64(cipher),
  };
}

/** Lets the window draw while megabytes are encoded. */
async function largeBase64(bytes: Uint8Array): Promise<string> {
  const pause = createTimeSlices();
  const texts: string[] = [];
  for (let start = 0; start < bytes.length; start += ENCODED_PART) {
    texts.push(bytesToBase64(bytes.subarray(start, start + ENCODED_PART)));
    await pause();
  }
  return texts.join("");
}

export const isEncryptedBackup = (value: unknown): value is EncryptedBackup =>
  isPlainObject(value) &&
  value.format === ENCRYPTED_BACKUP_FORMAT &&
  value.version === 1 &&
  typeof value.salt === "string" &&
  typeof value.iv === "string" &&
  typeof value.cipher === "string" &&
  typeof value.iterations === "number";

/** The value that was encrypted. A wrong password and a damaged file cannot be told apart. */
export async function decryptBackup(backup: EncryptedBackup, password: string): Promise<unknown> {
  if (!isEncryptedBackup(backup)) throw new Error("不是加密备份文件");
  const { iterations } = backup;
  if (!Number.isInteger(iterations) || iterations < 1 || iterations > MOST_ITERATIONS) throw new Error(DAMAGED);
  const subtle = requireSubtleCrypto();
  const key = await deriveBackupKey(password, base64ToBytes(backup.salt), iterations);
  try {
    const iv = base64ToBytes(backup.iv);
    const text = await subtle.decrypt({ name: "AES-GCM", iv }, key, base64ToBytes(backup.cipher));
    return JSON.parse(new TextDecoder().decode(text));
  } catch (error) {
    throw new Error(DAMAGED, { cause: error });
  }
}
