import { PINYIN } from "./pinyin.data";

// Whoever dictates, or takes the first word that is offered, writes 海抱 for 海报.

const SOUNDS = new Map<string, string>();
for (const [sound, chars] of Object.entries(PINYIN)) {
  // Many say zh as z and ng as n.
  const heard = sound.replace(/^([zcs])h/, "$1").replace(/ng$/, "n");
  if (/^[a-z]/.test(sound)) for (const char of chars) SOUNDS.set(char, heard);
}

/** How a Chinese word sounds, without its tones; empty for anything else. */
export function soundOf(word: string): string {
  const sounds = [...word].map((char) => SOUNDS.get(char) ?? "");
  return sounds.includes("") ? "" : sounds.join(" ");
}

const SHORTEST = 2;

/** The words by their sound. Of those that sound alike the first counts. */
export function bySound(words: Iterable<string>): ReadonlyMap<string, string> {
  const found = new Map<string, string>();
  for (const word of words) {
    const sound = word.length < SHORTEST ? "" : soundOf(word);
    if (sound && !found.has(sound)) found.set(sound, word);
  }
  return found;
}
