import { useMemo } from "react";
import { otherDebt } from "../core/customers";
import { adviseChange } from "../core/payments";
import type { Money } from "../core/records/common";
import type { Order } from "../core/records/order";
import { MONEY_EPSILON } from "../core/vocabulary";
import { useApp } from "../state/useApp";
import { readsCredit } from "./ownFigures";

/** What to do with money above what an order asks; empty where there is none, or where it is plain change. */
export function useChangeAdvice(
  { id, customerId, customerName }: Pick<Order, "id" | "customerId" | "customerName">,
  payMethod: string,
  change: Money,
): string {
  const { orders, customers, can } = useApp();
  const isPaidMore = change > MONEY_EPSILON;
  const isAsked = isPaidMore && readsCredit({ can }).debt;
  const owes = useMemo(
    () => (isAsked ? otherDebt({ id, customerId, customerName }, orders, customers) : 0),
    [isAsked, id, customerId, customerName, orders, customers],
  );
  return isPaidMore ? adviseChange({ payMethod, change, owes, hasRecord: customerId !== "" }) : "";
}
