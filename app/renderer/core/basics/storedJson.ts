import { deviceStore } from "./deviceStore";

/** The JSON value that this computer keeps under the key; nothing when there is none or it cannot be read. */
export function readStoredJson(key: string): unknown {
  try {
    return JSON.parse(deviceStore.read(key) ?? "null");
  } catch {
    return null;
  }
}

export const storeJson = (key: string, value: unknown) => deviceStore.write(key, JSON.stringify(value));
