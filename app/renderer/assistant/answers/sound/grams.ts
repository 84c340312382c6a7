/** Short strings that somebody who knows no word of the language would tell sentences by. Numbers are all the same. */
export function gramsOf(sentence: string): string[] {
  const text = `^${sentence
    .toLowerCase()
    .replace(/[\d一二两三四五六七八九十百千万半俩仨]+(?:\.\d+)?/g, "0")
    .replace(/[\s,，.。、；;:：？?！!|]+/g, " ")}$`;
  const grams = new Set<string>();
  for (let at = 0; at < text.length; at++)
    for (let end = at + 1; end <= Math.min(at + 4, text.length); end++) grams.add(text.slice(at, end));
  return [...grams];
}
