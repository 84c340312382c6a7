import { useEffect, useState } from "react";
import { readStoredSettings } from "../../local/database";
import { shopDisplayName } from "../../parts/shopName";
import { useApp } from "../../state/useApp";

/** Whose ledger this computer keeps. While nobody is signed in, the state itself holds the defaults. */
export function useShopSign(): string {
  const { mode, settings } = useApp();
  const [name, setName] = useState("");
  useEffect(() => {
    if (mode !== "local") return;
    readStoredSettings().then(
      (stored) => stored && setName(shopDisplayName(stored)),
      () => {},
    );
  }, [mode]);
  return name || shopDisplayName(settings);
}
