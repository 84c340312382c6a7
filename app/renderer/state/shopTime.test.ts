import { expect, test } from "vitest";
import type { ReleaseInfo } from "../cloud/release";
import { momentOf } from "../core/basics/dates";
import { shopTime } from "./shopTime";

const [yesterday, today, later] = ["2026-03-06 16:00:00", "2026-03-07 09:30:00", "2026-03-07 10:00:00"];
const [old, ahead] = ["2009-01-01 08:00:00", "2026-04-07 09:30:00"];
const release = { serverTime: new Date(momentOf(today)).toISOString() } as ReleaseInfo;
const answeredAt = (time: string) => ({ release, releaseAt: momentOf(time) });

test.each([
  ["a right clock", answeredAt(today), later, later, later],
  ["a clock set back before the start", answeredAt(yesterday), "2026-03-06 16:30:00", yesterday, later],
  ["a clock set back since", answeredAt(today), yesterday, later, later],
  ["a clock that was put right since", answeredAt(old), later, old, later],
  ["a clock that was ahead until now", answeredAt(ahead), later, ahead, later],
  ["no answer yet", {}, yesterday, yesterday, yesterday],
  ["a clock set back offline", { offline: true, offlineLastSync: today }, yesterday, yesterday, today],
  [
    "a clock offline that was behind",
    { ...answeredAt(yesterday), offline: true, offlineLastSync: yesterday },
    yesterday,
    yesterday,
    today,
  ],
  ["a right clock offline", { offline: true, offlineLastSync: yesterday }, today, today, today],
])("the time in the shop with %s", (_, known, shown, unset, expected) => {
  const state = { offline: false, offlineLastSync: "", release: null, releaseAt: 0, ...known };
  expect(shopTime(state, [momentOf(shown), momentOf(unset)])).toBe(expected);
});
