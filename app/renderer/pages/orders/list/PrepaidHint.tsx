import { useMemo } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { getPrepayBalance } from "../../../core/cashFlow";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { useApp } from "../../../state/useApp";

/** Whoever takes a payment sees that the customer has paid in advance, and how that is used. */
export function PrepaidHint({ customerId }: { customerId: string }) {
  const { orders, prepays } = useApp();
  const prepaid = useMemo(() => getPrepayBalance(customerId, prepays, orders), [customerId, prepays, orders]);
  if (prepaid <= MONEY_EPSILON) return null;
  return (
    <p className="muted small-text">
      {`客户还有预存 ${formatMoney(prepaid)} 元：要用来付，请到「账目单据」点那张单的「修改」，填「本单用预存抵扣」。`}
    </p>
  );
}
