import { useCallback, useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from "react";
import { getConnectionStatus, isOnline, subscribeConnectionStatus } from "../../cloud/exchange";
import { useApp } from "../../state/useApp";

// Not every change of the system's network is reported.
const LOOK_EVERY_MS = 15_000;
const RETRY_AFTER_MS = 20_000;

function followConnection(listener: () => void): () => void {
  const stop = subscribeConnectionStatus(listener);
  const timer = setInterval(listener, LOOK_EVERY_MS);
  window.addEventListener("online", listener);
  window.addEventListener("offline", listener);
  return () => {
    stop();
    clearInterval(timer);
    window.removeEventListener("online", listener);
    window.removeEventListener("offline", listener);
  };
}

const isBusy = () => getConnectionStatus().busy;
/** Whether the service is known to be there: until it has answered once, a working network alone says nothing. */
const isReached = () => isOnline() && getConnectionStatus().lastOkAt > 0;

/** The state of the connection, with a way to try again. Tries by itself while the copy may be out of date. */
export function useConnection() {
  const { mode, offline, signInEnded, syncFailed, retrySync } = useApp();
  const online = useSyncExternalStore(followConnection, isOnline);
  const reached = useSyncExternalStore(followConnection, isReached);
  const busy = useSyncExternalStore(followConnection, isBusy);
  const running = useRef(false);
  const [isRetrying, setRetrying] = useState(false);

  const retry = useCallback(
    async (silent = false) => {
      if (running.current) return;
      running.current = true;
      setRetrying(true);
      await retrySync(silent).catch(() => {});
      running.current = false;
      setRetrying(false);
    },
    [retrySync],
  );

  // In the offline ledger nothing else would notice that the service can be reached again.
  const isDoubtful = mode === "cloud" && !signInEnded && (offline ? !reached : !online || syncFailed);
  const retrySilently = useEffectEvent(() => void retry(true));
  useEffect(() => {
    if (!isDoubtful) return;
    const tryAgain = () => retrySilently();
    window.addEventListener("online", tryAgain);
    return () => window.removeEventListener("online", tryAgain);
  }, [isDoubtful]);
  // Counts anew from the end of every try.
  useEffect(() => {
    if (!isDoubtful || isRetrying) return;
    const timer = setTimeout(() => retrySilently(), RETRY_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isDoubtful, isRetrying]);

  return { online, reached, busy, isRetrying, retry };
}

export type Connection = ReturnType<typeof useConnection>;
