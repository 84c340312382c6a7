import { useEffect, useEffectEvent, useState } from "react";
import { useApp } from "../../state/useApp";

const LOOK_EVERY_MS = 1000;

/**
 * The shop's orders. A first pull brings them in many pages: while it runs they change once a second at most, so that not
 * every page has all of them added up anew.
 */
export function useSettledOrders() {
  const { orders, syncActive, isReadingLedger } = useApp();
  const [shown, setShown] = useState({ orders, isReadingLedger });
  const look = useEffectEvent(() => setShown({ orders, isReadingLedger }));
  useEffect(() => {
    if (!syncActive) return;
    const timer = setInterval(() => look(), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [syncActive]);
  // The latest orders must not pass for all, not even for that second.
  const isSettled = !syncActive || shown.isReadingLedger !== isReadingLedger;
  if (isSettled && shown.orders !== orders) setShown({ orders, isReadingLedger });
  return isSettled ? orders : shown.orders;
}
