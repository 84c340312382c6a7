import { useEffect, useState } from "react";
import { estimateStorage } from "../../../local/database";
import { useApp } from "../../../state/useApp";

const GB = 1024 ** 3;

/** How much of this computer the ledger takes, in words. */
export function useStorageUsage(): string {
  const { orders, purchases, products, suppliers } = useApp();
  const [usage, setUsage] = useState("—");
  // biome-ignore lint/correctness/useExhaustiveDependencies: measured anew whenever one of the lists changes.
  useEffect(() => {
    let isShown = true;
    estimateStorage().then((storage) => {
      if (!storage || !isShown) return;
      setUsage(`${(storage.usage / 1024 ** 2).toFixed(2)} MB / 约 ${(storage.quota / GB).toFixed(1)} GB`);
    });
    return () => {
      isShown = false;
    };
  }, [orders, purchases, products, suppliers]);
  return usage;
}
