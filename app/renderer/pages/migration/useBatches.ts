import { useCallback, useEffect, useState } from "react";
import type { ImportBatch } from "../../core/records/importBatch";
import { readBatches } from "../../documents/imports/migration/importBatch";

const REREAD_MS = 2000;

/** The imports into this shop, the newest first. */
export function useBatches() {
  const [batches, setBatches] = useState<readonly ImportBatch[]>([]);
  const reload = useCallback(() => {
    readBatches()
      .then(setBatches)
      .catch((error) => console.error("[imports]", error));
  }, []);
  useEffect(reload, [reload]);
  // It goes on when the user leaves the page, and may end after they came back.
  useEffect(() => {
    if (!batches.some(({ status }) => status === "writing")) return;
    const timer = setTimeout(reload, REREAD_MS);
    return () => clearTimeout(timer);
  }, [batches, reload]);
  return { batches, reload };
}
