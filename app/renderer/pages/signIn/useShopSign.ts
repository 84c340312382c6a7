import { useEffect, useState } from "react";
import { readStoredSettings } from "../../local/database";
import { shopDisplayName } from "../../parts/shopName";
import { useApp } from "../../state/useApp";

/**
 * Whose ledger this computer keeps. While nobody is signed in, the state holds the defaults; in the cloud edition the
 * shop is not known before.
 */
export function useShopSign(): string {
  const { mode } = useApp();
  const [name, setName] = useState("");
  useEffect(() => {
    if (mode !== "local") return;
    readStoredSettings().then(
      (settings) => settings && setName(shopDisplayName(settings)),
      () => {},
    );
  }, [mode]);
  return name;
}
