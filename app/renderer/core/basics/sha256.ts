/** The SHA-256 of the text's UTF-8 bytes as 64 lower-case hexadecimal digits. */
export const sha256Hex = (text: string) => sha256OfBytes(new TextEncoder().encode(text));

export async function sha256OfBytes(bytes: BufferSource): Promise<string> {
  if (!globalThis.crypto?.subtle) throw new Error("当前环境不支持 SHA-256 校验");
  return hexOf(new Uint8Array(await crypto.subtle.digest("SHA-256", bytes)));
}

/** Two lower-case hexadecimal digits for each byte. */
export const hexOf = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
