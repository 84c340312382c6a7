/** The letters of a document code prefix: upper case, at most 4; the fallback when none are left. */
export function normalizeCodePrefix(prefix: string | null | undefined, fallback = "GD"): string {
  const letters = (prefix ?? "").toUpperCase().replace(/[^A-Z]/g, "");
  return letters.slice(0, 4) || fallback;
}

/** 1, −1 or 0: version numbers compared part by part, a missing part counting as 0. */
export function compareVersions(a: string, b: string): 1 | -1 | 0 {
  const parts = (version: string) => version.split(".").map((part) => Number.parseInt(part, 10) || 0);
  const [left, right] = [parts(a), parts(b)];
  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    const difference = (left[index] ?? 0) - (right[index] ?? 0);
    if (difference !== 0) return difference > 0 ? 1 : -1;
  }
  return 0;
}
