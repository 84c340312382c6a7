import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { getShopId } from "./session";

const MOST_ENTRIES = 200;

/** The newest things of one kind that happened in a shop, kept on this computer alone. */
export interface ShopHistory<Entry> {
  /** The oldest first. */
  entries(): readonly Entry[];
  append(entry: Entry): void;
}

/** One list for each shop. What is stored otherwise than `isEntry` wants it is left out. */
export function shopHistory<Entry>(keyPrefix: string, isEntry: (value: unknown) => value is Entry): ShopHistory<Entry> {
  // Held, so that the figures go on where this computer can store nothing.
  const held = new Map<string, readonly Entry[]>();
  const currentKey = () => keyPrefix + (getShopId() || "local");

  function read(key: string): readonly Entry[] {
    const stored = readStoredJson(key);
    const entries = Array.isArray(stored) ? stored.filter(isEntry) : [];
    held.set(key, entries);
    return entries;
  }
  const entriesOf = (key: string) => held.get(key) ?? read(key);

  return {
    entries: () => entriesOf(currentKey()),
    append(entry) {
      const key = currentKey();
      const next = [...entriesOf(key), entry].slice(-MOST_ENTRIES);
      held.set(key, next);
      storeJson(key, next);
    },
  };
}
