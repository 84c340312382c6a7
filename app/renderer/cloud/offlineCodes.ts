import { deviceStore } from "../core/basics/deviceStore";
import { toNumber } from "../core/basics/numbers";
import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { asObject } from "../core/basics/values";
import type { DateText } from "../core/records/common";
import { nextCounter, updateStore } from "../local/database";
import { getDeviceTag } from "./session";

// The service numbers documents. Without it this computer goes on from the last number it saw and marks its codes
// with its own tag, so that two computers never make the same one.

const SEQ_KEY = "velmora.cloud.seq";
const COUNTER_PREFIX = "offline|";

const makeSeqKey = (prefix: string, date: DateText) => `${prefix}|${date}`;

const readSeqs = () => asObject(readStoredJson(SEQ_KEY));

const saveSeq = (key: string, seq: number) => storeJson(SEQ_KEY, { ...readSeqs(), [key]: seq });

/**
 * The next code of this computer for the prefix and day, such as GD2506010001-X7K. The numbering starts anew with
 * every sign-in, so the caller has to say which codes its records already carry.
 */
export async function makeOfflineCode(
  prefix: string,
  date: DateText,
  isTaken: (code: string) => boolean,
): Promise<string> {
  const key = makeSeqKey(prefix, date);
  const day = date.slice(2).replaceAll("-", "");
  const tag = getDeviceTag();
  let seq = toNumber(readSeqs()[key]);
  let code: string;
  do {
    // Small texts reach the disk seconds later: when the computer goes down, the number would be given once more.
    const last = seq;
    seq = await nextCounter(COUNTER_PREFIX + key, last).catch(() => last + 1);
    code = `${prefix}${day}${String(seq).padStart(4, "0")}-${tag}`;
  } while (isTaken(code));
  saveSeq(key, seq);
  return code;
}

/** Notes a number that the service gave out. */
export function recordServerSeq(prefix: string, date: DateText, seq: number): void {
  const key = makeSeqKey(prefix, date);
  if (Number.isFinite(seq) && seq > 0 && seq > toNumber(readSeqs()[key])) saveSeq(key, seq);
}

export function clearOfflineSeq(): void {
  deviceStore.remove(SEQ_KEY);
  const clearCounters = updateStore("counters", (store) => {
    const counters = store.getAll();
    counters.onsuccess = () => {
      for (const { id } of counters.result) if (id.startsWith(COUNTER_PREFIX)) store.delete(id);
    };
  });
  clearCounters.catch((error) => console.error("[codes]", error));
}
