import { useCallback, useEffect, useState } from "react";
import { getShopId } from "../../cloud/session";
import { compareTexts } from "../../core/basics/texts";
import type { ImportBatch } from "../../core/records/importBatch";
import { getAllRecords } from "../../local/database";

const REREAD_MS = 2000;

/**
 * The imports into this shop, the newest first. They are kept on this computer alone. A ledger that needs no service has
 * but one shop: also what came from one with a backup can be taken back.
 */
export function useBatches() {
  const [batches, setBatches] = useState<readonly ImportBatch[]>([]);
  const reload = useCallback(() => {
    getAllRecords("importBatches")
      .then((stored) => {
        const here = getShopId();
        const own = stored.filter(({ shopId }) => !here || !shopId || shopId === here);
        setBatches(own.sort((a, b) => compareTexts(b.createdAt, a.createdAt)));
      })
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
