// Counted on from a random start: a large import makes thousands of records in one millisecond, and random numbers
// alone would meet.
const NUMBERS = 36 ** 6;
let last = Math.floor(Math.random() * NUMBERS);

/** A new record id: the type's prefix, the time and up to 6 more characters, both in base 36. */
export function newId(prefix = "id"): string {
  last = (last + 1) % NUMBERS;
  return `${prefix}_${Date.now().toString(36)}${last.toString(36)}`;
}
