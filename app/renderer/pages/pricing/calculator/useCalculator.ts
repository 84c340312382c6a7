import { useEffect, useState } from "react";
import { fetchActivePriceBook } from "../../../cloud/serverOperations";
import { messageOf } from "../../../core/basics/texts";
import type { PriceBookVersion } from "../../../core/pricing/priceBook";
import { type CalculatorForm, keepForm, openCalculator } from "./calculation";

interface Opened {
  version: PriceBookVersion;
  form: CalculatorForm;
  /** The book took the place of an older one while the form was filled in. */
  isRenewed: boolean;
}

/** The book in force and the form that it prices. */
export function useCalculator() {
  const [opened, setOpened] = useState<Opened>();
  const [fault, setFault] = useState("");
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each try reads the book once.
  useEffect(() => {
    let isWanted = true;
    const open = (version: PriceBookVersion) =>
      setOpened((old) =>
        old
          ? {
              version,
              form: keepForm(old.form, old.version.book, version.book),
              isRenewed: version.version !== old.version.version,
            }
          : { version, form: openCalculator(version.book), isRenewed: false },
      );
    fetchActivePriceBook().then(
      (version) => isWanted && open(version),
      (error) => isWanted && setFault(messageOf(error) || "读取价目表失败"),
    );
    return () => {
      isWanted = false;
    };
  }, [tries]);

  return {
    opened,
    /** Why there is no book. */
    fault,
    read() {
      setFault("");
      setTries((count) => count + 1);
    },
    change: (change: Partial<CalculatorForm>) =>
      setOpened((old) => old && { ...old, form: { ...old.form, ...change } }),
  };
}
