/** A new record id: the type's prefix, the time and up to 6 random characters, the last two in base 36. */
export function newId(prefix = "id"): string {
  return `${prefix}_${Date.now().toString(36)}${Math.random().toString(36).slice(2, 8)}`;
}
