import { useCallback, useEffect, useState } from "react";
import { getShopId } from "../../cloud/session";
import { getAllRecords } from "../../core/database";
import type { ImportBatch } from "../../core/records/importBatch";

/** The imports into this shop, the newest first. They are kept on this computer alone. */
export function useBatches() {
  const [batches, setBatches] = useState<readonly ImportBatch[]>([]);
  const reload = useCallback(() => {
    getAllRecords("importBatches")
      .then((stored) => {
        const own = stored.filter(({ shopId }) => !shopId || shopId === getShopId());
        setBatches(own.sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1)));
      })
      .catch((error) => console.error("[imports]", error));
  }, []);
  useEffect(reload, [reload]);
  return { batches, reload };
}
