import { createTimeSlices } from "./timeSlices";

/** A way to write JSON: the outer levels of a value are written member by member, what lies in them whole. */
export interface JsonForm {
  /** Blanks for each level; with 0 everything stands on one line. */
  indent: number;
  keysOf(fields: object): string[];
  /** The text of an inner value that stands so many levels deep. */
  write(value: unknown, depth: number): string;
}

// The records of a backup lie three levels deep.
const OUTER_LEVELS = 3;
// Longer texts take the platform longer to encode, letter for letter.
const CHUNK_LENGTH = 32_768;
const BYTES_AT_ONCE = 2 ** 22;

export const COMPACT_JSON: JsonForm = {
  indent: 0,
  keysOf: Object.keys,
  write: (value) => JSON.stringify(value) ?? "null",
};

export const INDENTED_JSON: JsonForm = {
  indent: 2,
  keysOf: Object.keys,
  write(value, depth) {
    // Inside as many lists, the platform gives each line the blanks that it needs.
    let nested = value;
    for (let level = 0; level < depth; level++) nested = [nested];
    const text = JSON.stringify(nested, null, 2);
    // A bracket, a line break and the line's blanks for each list.
    return text.slice(depth * (depth + 3), text.length - depth * (depth + 1));
  },
};

/** The JSON text of a large value in chunks. Between them the window draws and answers. */
export async function* jsonChunks(value: unknown, form: JsonForm): AsyncGenerator<string> {
  const pause = createTimeSlices();
  let text = "";
  for (const piece of writePieces(value, form, 0)) {
    text += piece;
    let start = 0;
    // An encrypted backup is one text of some hundred megabytes.
    while (text.length - start >= CHUNK_LENGTH) {
      const end = start + CHUNK_LENGTH;
      const chunk = text.slice(start, endsInPair(text, end) ? end - 1 : end);
      yield chunk;
      start += chunk.length;
      await pause();
    }
    text = text.slice(start);
  }
  yield text;
}

/** Whether the text goes on with the second half of a character. */
const endsInPair = (text: string, end: number) => (text.charCodeAt(end - 1) & 0xfc00) === 0xd800;

/** The same text as UTF-8 bytes. */
export async function jsonBytes(value: unknown, form: JsonForm): Promise<Uint8Array<ArrayBuffer>[]> {
  const encoder = new TextEncoder();
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let free = new Uint8Array(0);
  for await (const chunk of jsonChunks(value, form)) {
    // Memory taken anew for every chunk would cost more than the encoding.
    if (free.length < 3 * chunk.length) free = new Uint8Array(BYTES_AT_ONCE);
    const { written } = encoder.encodeInto(chunk, free);
    parts.push(free.subarray(0, written));
    free = free.subarray(written);
  }
  return parts;
}

function* writePieces(value: unknown, form: JsonForm, depth: number): Generator<string> {
  if (depth === OUTER_LEVELS || typeof value !== "object" || value === null) {
    yield form.write(value, depth);
    return;
  }
  const lineStart = (level: number) => (form.indent > 0 ? `\n${" ".repeat(form.indent * level)}` : "");
  const [open, close] = Array.isArray(value) ? ["[", "]"] : ["{", "}"];
  yield open;
  let isFirst = true;
  for (const [name, member] of membersOf(value, form)) {
    yield `${isFirst ? "" : ","}${lineStart(depth + 1)}${name}`;
    yield* writePieces(member, form, depth + 1);
    isFirst = false;
  }
  yield isFirst ? close : `${lineStart(depth)}${close}`;
}

/** Each member behind the text that names it; the members of a list have no names. */
function membersOf(value: object, { indent, keysOf }: JsonForm): [string, unknown][] {
  if (Array.isArray(value)) return value.map((member) => ["", member]);
  const fields = value as Record<string, unknown>;
  return keysOf(value)
    .filter((key) => fields[key] !== undefined)
    .map((key) => [`${JSON.stringify(key)}:${indent > 0 ? " " : ""}`, fields[key]]);
}
