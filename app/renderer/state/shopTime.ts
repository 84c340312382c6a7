import { formatDateTime, momentOf } from "../core/basics/dates";
import type { DateTimeText } from "../core/records/common";
import type { AppState } from "./appState";

/** More than a slow answer explains, and enough to book a day's work on another day. */
export const CLOCK_TOLERANCE_MS = 6 * 3_600_000;

/** The time of this computer, and what it would be if nobody had set its clock since the program was opened. */
const readClock = () => [Date.now(), performance.timeOrigin + performance.now()] as const;

type Clocks = Pick<AppState, "offline" | "offlineLastSync" | "release" | "releaseAt">;

/** How far this clock was ahead when the service told the time; 0 for as little as a slow answer explains. */
export function clockError({ release, releaseAt }: Pick<Clocks, "release" | "releaseAt">): number {
  const error = releaseAt - momentOf(release?.serverTime ?? "");
  return Math.abs(error) > CLOCK_TOLERANCE_MS ? error : 0;
}

/** A moment that has passed for certain, if any is known. What a wrong clock noted as the last contact tells nothing. */
export const passedMoment = (clocks: Clocks): number =>
  momentOf((clocks.offline && !clockError(clocks) ? clocks.offlineLastSync : clocks.release?.serverTime) ?? "");

/**
 * The time in the shop: that of this computer, unless the service has told a later one. Whoever sets the clock back could
 * change yesterday's money as if it were today's.
 */
export function shopTime(clocks: Clocks, [shown, unset] = readClock()): DateTimeText {
  const { offline, releaseAt } = clocks;
  const told = passedMoment(clocks);
  const wasRight = !offline && clockError(clocks) === 0;
  const now = wasRight ? Math.max(shown, unset) : shown;
  const isBehind = told - now > CLOCK_TOLERANCE_MS;
  return formatDateTime(new Date(isBehind ? told + (offline ? 0 : Math.max(0, now - releaseAt)) : now));
}
