import { messageOf } from "../../core/basics/texts";

const ENGINE_WORDS: readonly (readonly [said: RegExp, meant: string])[] = [
  [/attempting to read image/i, "图片不完整，或者这种格式认不了"],
];

/** What went wrong, for the end of a sentence. The engines fail with errors, with texts, and once with nothing. */
export function reasonOf(error: unknown, unknown = "未知原因"): string {
  const said = error ? messageOf(error) : "";
  return ENGINE_WORDS.find(([words]) => words.test(said))?.[1] ?? (said || unknown);
}
