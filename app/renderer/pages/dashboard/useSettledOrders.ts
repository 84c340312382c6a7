import { useEffect, useEffectEvent, useState } from "react";
import { useApp } from "../../state/useApp";

const LOOK_EVERY_MS = 1000;

/**
 * The shop's orders. A first pull brings them in many pages: while it runs they change once a second at most, so that not
 * every page has all of them added up anew.
 */
export function useSettledOrders() {
  const { orders, syncActive } = useApp();
  const [shown, setShown] = useState(orders);
  const look = useEffectEvent(() => setShown(orders));
  useEffect(() => {
    if (!syncActive) return;
    const timer = setInterval(() => look(), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [syncActive]);
  if (syncActive) return shown;
  if (shown !== orders) setShown(orders);
  return orders;
}
