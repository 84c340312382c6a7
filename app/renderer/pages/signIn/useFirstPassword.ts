import { useEffect, useState } from "react";
import { getAllRecords } from "../../local/database";
import { defaultOwnerLoginWorks } from "../../local/localUsers";

/** Whether the credentials that every ledger starts with still open this one; undefined until that is known. */
export function useFirstPassword(isLocal: boolean): boolean | undefined {
  const [works, setWorks] = useState<boolean | undefined>(isLocal ? undefined : false);
  useEffect(() => {
    if (!isLocal) return;
    getAllRecords("users")
      .then(defaultOwnerLoginWorks)
      .then(setWorks, () => setWorks(false));
  }, [isLocal]);
  return works;
}
