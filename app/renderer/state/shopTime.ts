import { formatDateTime, momentOf } from "../core/basics/dates";
import type { DateTimeText } from "../core/records/common";
import type { AppState } from "./appState";

/** More than a slow answer explains, and enough to book a day's work on another day. */
export const CLOCK_TOLERANCE_MS = 6 * 3_600_000;

/** The time of this computer, and what it would be if nobody had set its clock since the program was opened. */
const readClock = () => [Date.now(), performance.timeOrigin + performance.now()] as const;

/**
 * The time in the shop: that of this computer, unless the service has told a later one. Whoever sets the clock back could
 * change yesterday's money as if it were today's.
 */
export function shopTime(
  {
    offline,
    offlineLastSync,
    release,
    releaseAt,
  }: Pick<AppState, "offline" | "offlineLastSync" | "release" | "releaseAt">,
  [shown, unset] = readClock(),
): DateTimeText {
  const told = momentOf((offline ? offlineLastSync : release?.serverTime) ?? "");
  const wasRight = !offline && Math.abs(told - releaseAt) <= CLOCK_TOLERANCE_MS;
  const now = wasRight ? Math.max(shown, unset) : shown;
  const isBehind = told - now > CLOCK_TOLERANCE_MS;
  return formatDateTime(new Date(isBehind ? told + (offline ? 0 : Math.max(0, now - releaseAt)) : now));
}
