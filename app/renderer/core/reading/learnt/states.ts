// What sentences and their parts can be. The order is that of what was learnt of them.

/** Whoever a thing is for, pays or is paid; what could be struck out; and what was said first and no longer holds. */
export type Role = "who" | "talk" | "gone";
/** Most of a sentence has no role. */
export const ROLES: readonly (Role | "none")[] = ["none", "who", "talk", "gone"];

/** What a sentence wants; those in the second line tell of money that is to be booked. */
export const WANTS = [
  ...(["order", "ask", "how", "change", "new", "other"] as const),
  ...(["spent", "stocked", "earned", "received", "topped", "used", "back", "moved", "either"] as const),
];
export type Want = (typeof WANTS)[number];
