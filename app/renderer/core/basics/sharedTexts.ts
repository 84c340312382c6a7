/** Longer ones, such as pictures, hardly ever come twice. */
const LONGEST = 60;

/**
 * Gives a function that keeps one copy of each text in the records that it is given. The orders of a large shop name the same
 * customers, goods and days ten thousands of times, and the database hands every text out anew: a third of their memory.
 */
export function createTextSharing(): (record: object) => void {
  const known = new Map<string, string>();
  const share = (record: object) => {
    const fields = record as Record<string, unknown>;
    for (const key in fields) {
      const value = fields[key];
      if (typeof value === "object" && value !== null) share(value);
      if (typeof value !== "string" || value.length > LONGEST) continue;
      const first = known.get(value);
      if (first === undefined) known.set(value, value);
      else fields[key] = first;
    }
  };
  return share;
}
