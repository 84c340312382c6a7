// Values from outside, read member by member: a wrong one counts as absent.

/** Not null and not a list: what a record must at least be. */
export const isPlainObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export const asObject = (value: unknown): Record<string, unknown> => (isPlainObject(value) ? value : {});

export const asText = (value: unknown) => (typeof value === "string" ? value : "");

export const asTexts = (value: unknown) =>
  Array.isArray(value) ? value.filter((text): text is string => typeof text === "string") : [];
