import { PROGRESS_THROTTLE_MS } from "./limits";

const [SHORTEST_MS, LONGEST_MS] = [150, 250];

export interface Throttled<Value> {
  (value: Value): void;
  /** Delivers what still waits. */
  flush(): void;
  /** Drops what still waits. */
  cancel(): void;
}

/** Thins out a flood of reports: the first comes at once, of those that follow quickly only the last. */
export function throttleProgress<Value>(
  report: (value: Value) => void,
  interval = PROGRESS_THROTTLE_MS,
): Throttled<Value> {
  const pause = Math.min(LONGEST_MS, Math.max(SHORTEST_MS, interval));
  let deliveredAt = Number.NEGATIVE_INFINITY;
  let waiting: { value: Value } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const stop = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  const deliver = () => {
    stop();
    const next = waiting;
    waiting = undefined;
    if (!next) return;
    deliveredAt = Date.now();
    report(next.value);
  };
  const throttled = (value: Value) => {
    waiting = { value };
    if (timer !== undefined) return;
    const rest = deliveredAt + pause - Date.now();
    if (rest <= 0) deliver();
    else timer = setTimeout(deliver, rest);
  };
  return Object.assign(throttled, {
    flush: deliver,
    cancel() {
      stop();
      waiting = undefined;
    },
  });
}
