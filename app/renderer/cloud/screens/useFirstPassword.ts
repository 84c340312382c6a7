import { useEffect, useState } from "react";
import { getAllRecords } from "../../core/database";
import { DEFAULT_OWNER_LOGIN, defaultOwnerLoginWorks } from "../../core/localUsers";

/**
 * The credentials that every new ledger of this computer starts with, for as long as they open it; null once they
 * do not, and undefined until that is known.
 */
export function useFirstPassword(isLocal: boolean): typeof DEFAULT_OWNER_LOGIN | null | undefined {
  const [works, setWorks] = useState<boolean | undefined>(isLocal ? undefined : false);
  useEffect(() => {
    if (!isLocal) return;
    getAllRecords("users")
      .then(defaultOwnerLoginWorks)
      .then(setWorks, () => setWorks(false));
  }, [isLocal]);
  return works ? DEFAULT_OWNER_LOGIN : works === false ? null : undefined;
}
