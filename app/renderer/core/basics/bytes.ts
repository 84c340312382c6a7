// The platform's converters take letters, not bytes, and are quickest with a few thousand at a time.
const BYTES_PER_CALL = 3 * 1024;
const LETTERS_PER_CALL = 4 * 1024;

/** The standard base64 text of the bytes, padded with "=". */
export function bytesToBase64(bytes: Uint8Array): string {
  const texts: string[] = [];
  for (let start = 0; start < bytes.length; start += BYTES_PER_CALL) {
    texts.push(btoa(String.fromCharCode(...bytes.subarray(start, start + BYTES_PER_CALL))));
  }
  return texts.join("");
}

/** The bytes that a base64 text stands for. Fails for any other text. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(Math.ceil(text.length / 4) * 3);
  let length = 0;
  for (let start = 0; start < text.length; start += LETTERS_PER_CALL) {
    const letters = atob(text.slice(start, start + LETTERS_PER_CALL));
    for (let index = 0; index < letters.length; index++) bytes[length++] = letters.charCodeAt(index);
  }
  return bytes.subarray(0, length);
}

export function joinBytes(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let end = 0;
  for (const part of parts) {
    joined.set(part, end);
    end += part.length;
  }
  return joined;
}
