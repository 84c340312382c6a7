import { deviceStore } from "../core/basics/deviceStore";

// A ledger that a power cut has damaged is thrown away by the engine without a word, and an empty one begins. Who is then
// welcomed like a new shop may go on in it, and write its backup over the last one of the old.

const KEY = "velmora.local.ledger";

/** Remembers that this computer has a ledger, and whether the one of this start took the place of another. */
export function noteLedgerStart(isNew: boolean): void {
  const known = deviceStore.read(KEY);
  if (known === null) deviceStore.write(KEY, "kept");
  else if (isNew) deviceStore.write(KEY, "lost");
}

/** Whether the ledger that was here is gone and nobody has brought it back yet. */
export const isLedgerLost = () => deviceStore.read(KEY) === "lost";

export const noteLedgerRestored = () => deviceStore.write(KEY, "kept");
