import { asNumber, asObject } from "./basics/values";

// A code of six digits is found by whoever may try all of them.

const FAILURES_BEFORE_LOCK = 5;
const LOCK_MS = 15 * 60_000;

export type WrongCodes = {
  /** Since the last lock or the last right one. */
  count: number;
  /** When the running lock ends, in milliseconds; 0 without one. */
  until: number;
};

/**
 * Tries a code, unless wrong ones have locked it for a quarter of an hour: then `lockedMs` is left. What `keep` is given
 * comes back as `stored` at the next try; it is kept before anybody learns whether the code was right.
 */
export async function tryCode(
  stored: unknown,
  keep: (codes: WrongCodes) => unknown,
  check: () => Promise<boolean>,
): Promise<{ isRight: boolean; lockedMs: number }> {
  const { count: before, until: end } = asObject(stored);
  const [count, until] = [asNumber(before) ?? 0, asNumber(end) ?? 0];
  const locked = { count: 0, until: Date.now() + LOCK_MS };
  const left = until - Date.now();
  if (left > 0) {
    // The clock was set back: the lock begins anew, and neither ends at once nor lasts for as long.
    if (left > LOCK_MS) await keep(locked);
    return { isRight: false, lockedMs: Math.min(left, LOCK_MS) };
  }
  const isRight = await check();
  const failures = isRight ? 0 : 1 + (until > 0 ? 0 : count);
  if (failures > 0 || count > 0 || until > 0) {
    await keep(failures < FAILURES_BEFORE_LOCK ? { count: failures, until: 0 } : locked);
  }
  return { isRight, lockedMs: 0 };
}

export const lockedText = (what: string, lockedMs: number) =>
  `${what}连错次数过多，请 ${Math.ceil(lockedMs / 60_000)} 分钟后再试`;
