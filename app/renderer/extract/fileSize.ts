import { BYTES_PER_MB } from "../documents/read/limits";

/** "1.5MB", "12KB"; never less than 1KB for a file that holds anything. */
export function fileSizeText(bytes: number): string {
  if (!(Number.isFinite(bytes) && bytes > 0)) return "0KB";
  if (bytes >= BYTES_PER_MB) return `${(bytes / BYTES_PER_MB).toFixed(1)}MB`;
  return `${Math.max(1, Math.round(bytes / 1024))}KB`;
}
