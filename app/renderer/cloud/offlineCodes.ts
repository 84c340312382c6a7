import { deviceStore } from "../core/basics/deviceStore";
import { toNumber } from "../core/basics/numbers";
import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { asObject } from "../core/basics/values";
import type { DateText } from "../core/records/common";
import { nextCounter } from "../local/database";
import { getDeviceTag, getShopId } from "./session";

// The service numbers documents. Without it this computer goes on from the last number it saw and marks its codes
// with its own tag, so that two computers never make the same one.

const SEQ_KEY = "velmora.cloud.seq";

const makeSeqKey = (prefix: string, date: DateText) => `${prefix}|${date}`;

const readSeqs = () => asObject(readStoredJson(SEQ_KEY));

const saveSeq = (key: string, seq: number) => storeJson(SEQ_KEY, { ...readSeqs(), [key]: seq });

/**
 * The next code of this computer for the prefix and day, such as GD2506010001-X7K. A computer may have lost count, so the
 * caller has to say which codes its records already carry.
 */
export async function makeOfflineCode(
  prefix: string,
  date: DateText,
  isTaken: (code: string) => boolean,
): Promise<string> {
  const key = makeSeqKey(prefix, date);
  const day = date.slice(2).replaceAll("-", "");
  const tag = getDeviceTag();
  // It outlives the table: once another shop was open, a number may be asked for before the records of this one are here.
  const counter = `offline|${getShopId()}|${key}`;
  let seq = toNumber(readSeqs()[key]);
  let code: string;
  do {
    // Small texts reach the disk seconds later: when the computer goes down, the number would be given once more.
    const last = seq;
    seq = await nextCounter(counter, last).catch(() => last + 1);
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

export const clearOfflineSeq = () => deviceStore.remove(SEQ_KEY);
