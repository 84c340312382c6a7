import { formatDateTime, momentOf } from "../core/basics/dates";
import type { DateTimeText } from "../core/records/common";
import type { AppState } from "./appState";

/** More than a slow answer explains, and enough to book a day's work on another day. */
export const CLOCK_TOLERANCE_MS = 6 * 3_600_000;

/** This computer's time, which stays the same when somebody sets its clock back while the program runs. */
const steadyNow = () => Math.max(Date.now(), performance.timeOrigin + performance.now());

/**
 * The time in the shop: that of this computer, unless the service says otherwise. Whoever sets the clock back could change
 * yesterday's money as if it were today's. Without the service it is not earlier than its last answer.
 */
export function shopTime(
  {
    offline,
    offlineLastSync,
    release,
    releaseAt,
  }: Pick<AppState, "offline" | "offlineLastSync" | "release" | "releaseAt">,
  now = steadyNow(),
): DateTimeText {
  const late = momentOf(release?.serverTime ?? "") - releaseAt;
  const right = !offline && Math.abs(late) > CLOCK_TOLERANCE_MS ? now + late : now;
  return formatDateTime(new Date(Math.max(right, (offline && momentOf(offlineLastSync)) || 0)));
}
