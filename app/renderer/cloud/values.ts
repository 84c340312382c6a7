import { deviceStore } from "../core/deviceStore";
import { isPlainObject } from "../core/syncEntities";

// Values from outside, read member by member: a wrong one counts as absent.

export const asObject = (value: unknown): Record<string, unknown> => (isPlainObject(value) ? value : {});

export const asText = (value: unknown) => (typeof value === "string" ? value : "");

export const asTexts = (value: unknown) =>
  Array.isArray(value) ? value.filter((text): text is string => typeof text === "string") : [];

/** The JSON value that this computer keeps under the key; nothing when there is none or it cannot be read. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(deviceStore.read(key) ?? "null");
  } catch {
    return null;
  }
}

export const storeJson = (key: string, value: unknown) => deviceStore.write(key, JSON.stringify(value));
