/*
 * Puts a code lock through one long sequence on a fake clock, each step starting from the count
 * and lock the earlier ones left in `stored`.
 */
import { afterEach, expect, test, vi } from "vitest";
import { tryCode, type WrongCodes } from "./wrongCodes";

afterEach(() => void vi.useRealTimers());

test("no code is accepted for 15 minutes after five wrong ones, also when the clock is set back", async () => {
  vi.useFakeTimers();
  let stored: WrongCodes | undefined;
  const enter = async (code: string) => {
    const keep = (codes: WrongCodes) => {
      stored = codes;
    };
    const { isRight, lockedMs } = await tryCode(stored, keep, async () => code === "right");
    // Minutes left while locked, otherwise whether the code was right: 15 means it was not even
    // checked.
    return lockedMs > 0 ? lockedMs / 60_000 : isRight;
  };
  const wrong = async (times: number) => {
    for (let time = 0; time < times; time++) expect(await enter("wrong")).toBe(false);
  };

  await wrong(4);
  expect(await enter("right")).toBe(true);
  await wrong(4);
  vi.advanceTimersByTime(24 * 3_600_000);
  await wrong(1);
  expect(await enter("right")).toBe(15);
  vi.advanceTimersByTime(15 * 60_000);
  await wrong(5);
  // The lock now seems years long, so the next try starts it anew at 15 minutes.
  vi.setSystemTime(new Date(2010, 0, 1));
  expect(await enter("right")).toBe(15);
  vi.advanceTimersByTime(14 * 60_000);
  expect(await enter("right")).toBe(1);
  vi.advanceTimersByTime(60_000);
  expect(await enter("right")).toBe(true);
});
