/*
 * Cuts the ledger down to the chosen days and passes the result through the shared record list,
 * which applies account and search. The sums and the late flows are taken from the days and the
 * ledger alone, so they stay put while the user filters. The `drawn` rows are the filtered ones
 * cut off at FLOW_LIST_LIMIT, whereas `shown`, passed on with the rest of the list, stays whole.
 */
import { useEffect, useEffectEvent, useMemo } from "react";
import type { ListFilters } from "../../../cloud/ai/assistantActions";
import { flowFinder } from "../../../core/names/recordSearch";
import type { LedgerEntry } from "../../../core/records/money";
import { useDaySpan } from "../../../parts/list/useDaySpan";
import { type ListRules, useRecordList } from "../../../parts/list/useRecordList";
import { useApp } from "../../../state/useApp";
import { makeAllTab } from "../../../ui/countedTabs";
import { FLOW_LIST_LIMIT, flowsBetween, lateFlowsBetween, sumFlows } from "./flows";

const TABS = [makeAllTab()];
const CHOICES = { account: ({ accountId }: LedgerEntry) => accountId };

/** The cash flow of a period with its sums, filtered by account and search. */
export function useFlowList() {
  const { accounts, ledger, customers, suppliers, orders, purchases, prepays } = useApp();
  const { days, bounds, chooseDays } = useDaySpan();
  const { from, to } = bounds;
  const inPeriod = flowsBetween(ledger, from, to);
  const accountNames = useMemo(() => new Map(accounts.map(({ id, name }) => [id, name])), [accounts]);
  const rules = useMemo(
    (): ListRules<LedgerEntry, "all", "account"> => ({
      page: "accounts",
      tabs: TABS,
      choices: CHOICES,
      finds: flowFinder({ accounts, customers, suppliers, orders, purchases, prepays }),
    }),
    [accounts, customers, suppliers, orders, purchases, prepays],
  );
  const list = useRecordList(rules, inPeriod);
  const { handed } = list;
  // An effect event sees the current `chooseDays` without being a dependency, so the effect below
  // runs again only for new handed filters.
  const take = useEffectEvent(({ only, from = "", to = "" }: ListFilters) => {
    // Handed days count only together with `only`; a bound left out is passed as "", so both ends
    // are replaced at once.
    if (only) chooseDays({ from, to });
  });
  // Once: what the user chooses afterwards counts.
  useEffect(() => {
    if (handed) take(handed);
  }, [handed]);
  return {
    ...list,
    days,
    bounds,
    chooseDays,
    accountNames,
    /** Whatever account and search say. */
    sums: sumFlows(inPeriod),
    late: lateFlowsBetween(ledger, from, to),
    drawn: useMemo(() => list.shown.slice(0, FLOW_LIST_LIMIT), [list.shown]),
  };
}

export type FlowList = ReturnType<typeof useFlowList>;
