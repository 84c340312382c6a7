// A question is read piece by piece. What no rule has used at the end was not understood.

export interface Reading {
  text: string;
  /** Whether the words stand in the text. With that they are used. */
  use(words: RegExp): boolean;
  /** The text without what was used. */
  rest(): string;
}

export function startReading(text: string): Reading {
  const used = new Set<number>();
  return {
    text,
    use(words) {
      const found = [...text.matchAll(new RegExp(words, "g"))];
      for (const { index, 0: piece } of found) {
        for (let at = index; at < index + piece.length; at++) used.add(at);
      }
      return found.length > 0;
    },
    rest: () => text.replace(/[\s\S]/g, (char, at: number) => (used.has(at) ? " " : char)),
  };
}

/** The words as a pattern that finds nothing else. */
export const literally = (words: string) => new RegExp(words.replace(/[\\^$.*+?()[\]{}|/-]/g, "\\$&"));
