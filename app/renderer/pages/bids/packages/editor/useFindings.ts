import { useMemo } from "react";
import { datePart } from "../../../../core/basics/dates";
import { trimmed } from "../../../../core/basics/texts";
import { slotLetter } from "../../../../core/bids/bidSubjects";
import { useApp } from "../../../../state/useApp";
import { useNow } from "../../../../ui/useNow";
import { checkBidPackage } from "../bidChecks";
import { comparePrices, costsByName } from "../priceCompare";
import { slotTotal } from "../priceRows";
import type { PackageForm } from "./packageForm";

/** What follows from the package as it is on the page: each firm's total, the comparison, and what is still missing. */
export function useFindings({ draft, rows }: PackageForm) {
  const { products, bidSubjects, can } = useApp();
  const { quotes: slots } = draft;
  const showsCost = can("viewCost");
  const costs = useMemo(() => costsByName(showsCost ? products : []), [showsCost, products]);
  const compared = useMemo(() => {
    const known = rows.map((row) => ({ ...row, cost: costs.get(trimmed(row.name)) }));
    return comparePrices(
      known,
      slots.map((_, slot) => slotLetter(slot)),
    );
  }, [rows, costs, slots]);
  // A certificate may run out while the package is open overnight.
  const today = datePart(useNow());
  const report = useMemo(
    () => checkBidPackage({ pkg: draft, subjects: bidSubjects, lines: rows, today }),
    [draft, bidSubjects, rows, today],
  );
  const totals = useMemo(() => slots.map((_, slot) => slotTotal(rows, slot)), [slots, rows]);
  return { compared, report, totals };
}

export type Findings = ReturnType<typeof useFindings>;
