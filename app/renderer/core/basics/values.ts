// Values from outside, read member by member: a wrong one counts as absent.

/** Not null and not a list: what a record must at least be. */
export const isPlainObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export const asObject = (value: unknown): Record<string, unknown> => (isPlainObject(value) ? value : {});

export const asText = (value: unknown) => (typeof value === "string" ? value : "");

/** A text with something in it, else nothing. */
export const asFilledText = (value: unknown) => asText(value) || undefined;

/** The text without blanks at its ends, and no longer than that; empty for what is none. */
export const asShortText = (value: unknown, length: number) => asText(value).trim().slice(0, length);

export const asTexts = (value: unknown) =>
  Array.isArray(value) ? value.filter((text): text is string => typeof text === "string") : [];

/** A finite number, else nothing. */
export const asNumber = (value: unknown) => (typeof value === "number" && Number.isFinite(value) ? value : undefined);

/** The value when it is one of the known ones, else nothing. */
export const asOneOf = <Known extends string>(value: unknown, known: readonly Known[]) =>
  known.find((each) => each === value);

/** Reads a list entry by entry and leaves out those of which nothing can be made; empty for what is no list. */
export const asListOf = <Entry extends object>(value: unknown, read: (entry: unknown) => Entry | null): Entry[] =>
  Array.isArray(value) ? value.map(read).filter((entry) => entry !== null) : [];

/** The same, but nothing for what is no list: an empty list is an answer, a missing one is none. */
export const asGivenListOf = <Entry extends object>(value: unknown, read: (entry: unknown) => Entry | null) =>
  Array.isArray(value) ? asListOf(value, read) : undefined;
