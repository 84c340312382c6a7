import { expect, test } from "vitest";
import type { ReleaseInfo } from "../cloud/release";
import { momentOf } from "../core/basics/dates";
import { shopTime } from "./shopTime";

const [yesterday, today] = ["2026-03-06 16:00:00", "2026-03-07 09:30:00"];
const release = { serverTime: new Date(momentOf(today)).toISOString() } as ReleaseInfo;

test.each([
  ["a right clock", { release, releaseAt: momentOf(today) }, today, today],
  ["a clock set back", { release, releaseAt: momentOf(yesterday) }, yesterday, today],
  ["a clock ahead", { release, releaseAt: momentOf("2026-04-07 09:30:00") }, "2026-04-07 09:30:00", today],
  [
    "an old answer of a cache on the way",
    { release, releaseAt: momentOf("2026-03-07 12:00:00") },
    yesterday,
    yesterday,
  ],
  ["no answer yet", { release: null, releaseAt: 0 }, yesterday, yesterday],
  ["a clock set back offline", { offline: true, offlineLastSync: today }, yesterday, today],
  ["a right clock offline", { offline: true, offlineLastSync: yesterday }, today, today],
])("the time in the shop with %s", (_, known, now, expected) => {
  const state = { offline: false, offlineLastSync: "", release: null, releaseAt: 0, ...known };
  expect(shopTime(state, momentOf(now))).toBe(expected);
});
