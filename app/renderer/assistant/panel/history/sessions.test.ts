/*
 * Checks the ticked conversations through a save and load round trip, then the day groups, archive
 * ranges and file names. Storage is an in-memory map made anew for each test, and times are passed
 * in where the outcome depends on them, so neither earlier tests nor the real clock decide a
 * result.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { SessionSummary } from "../../../cloud/ai/harnessSessions";
import { formatTimeAgo } from "../../../core/basics/dates";
import { deviceStore } from "../../../core/basics/deviceStore";
import {
  loadSelectedSessions,
  saveSelectedSessions,
  setSessionsSelected,
  toggleSessionSelection,
} from "./sessionSelection";
import { archiveDateRange, groupSessionsByDay, sessionArchiveFileName } from "./sessionTimes";

const DAY_MS = 24 * 3_600_000;
/**
 * Months count from 0, so this is 1 March 2025, 07:30 local time; the day before it lies in
 * another month.
 */
const NOW = new Date(2025, 2, 1, 7, 30);
const OWNER = { shopId: "shop-1", userId: "owner" };
const CLERK = { shopId: "shop-1", userId: "clerk" };

const session = (id: number, updatedAt = id): SessionSummary => ({
  id: `s-${id}`,
  title: `对话 ${id}`,
  createdAt: 0,
  updatedAt,
  messageCount: 2,
  summary: "",
});
const sessions = (count: number) => Array.from({ length: count }, (_, index) => session(index));

// The stub returns null for a missing key, as the browser's storage does.
beforeEach(() => {
  const texts = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  });
});

test("ticked conversations come back for a week, the newest fifty, to the user who ticked them", () => {
  // The ids run from s-0 to s-59 with updatedAt equal to the number, so the fifty kept are s-10 to
  // s-59.
  const ticked = setSessionsSelected(loadSelectedSessions(OWNER), sessions(60), true);
  saveSelectedSessions(ticked, 0);
  const loaded = loadSelectedSessions(OWNER, 7 * DAY_MS);
  // Saving again on the last valid day must not begin a new week: one millisecond later the choice
  // is gone.
  saveSelectedSessions(loaded, 7 * DAY_MS);
  expect([loaded.sessions.size, loaded.sessions.has("s-59"), loaded.sessions.has("s-9")]).toEqual([50, true, false]);
  expect(loadSelectedSessions(OWNER, 7 * DAY_MS + 1).sessions.size).toBe(0);
  expect(loadSelectedSessions(CLERK, 0).sessions.size).toBe(0);
});

test("a second tick takes the conversation out again; the former choice stays as it was", () => {
  const empty = loadSelectedSessions(OWNER);
  const one = toggleSessionSelection(empty, session(1));
  expect([empty, one, toggleSessionSelection(one, session(1))].map(({ sessions }) => sessions.size)).toEqual([0, 1, 0]);
});

test("a stored choice of another version, or with entries that are none, loads without them", () => {
  const key = "wrenna.sessions.selected.v1:shop-1:owner";
  saveSelectedSessions(toggleSessionSelection(loadSelectedSessions(OWNER), session(1)));
  const stored = deviceStore.read(key) ?? "";
  // Two bad entries go in before the good one: null, and an object with an id but without the
  // other fields of a conversation. Only s-1 may survive.
  deviceStore.write(key, stored.replace('"items":[', '"items":[null,{"id":"x","savedAt":9e15},'));
  expect([...loadSelectedSessions(OWNER).sessions.keys()]).toEqual(["s-1"]);
  deviceStore.write(key, stored.replace('"v":1', '"v":2'));
  expect(loadSelectedSessions(OWNER).sessions.size).toBe(0);
});

test.each([
  [-5_000, "刚刚"],
  [59_000, "刚刚"],
  [61 * 60_000, "1 小时前"],
  [25 * 3_600_000, "1 天前"],
])("%d ms ago reads %s", (age, text) => {
  expect(formatTimeAgo(NOW.getTime() - age, NOW.getTime())).toBe(text);
});

test("conversations are grouped by the shop's days", () => {
  // Day 0 of March is the last day of February, so at(0, 23) is 28 February, 23:00: under nine
  // hours before NOW, yet yesterday.
  const at = (day: number, hour: number) => new Date(2025, 2, day, hour).getTime();
  const list = [session(1, at(1, 0)), session(2, at(0, 23)), session(3, at(1, 7)), session(4, 0)];
  const groups = groupSessionsByDay(list, NOW).map(({ label, sessions }) => [label, ...sessions.map(({ id }) => id)]);
  expect(groups).toEqual([
    ["今天", "s-1", "s-3"],
    ["昨天", "s-2"],
    ["更早", "s-4"],
  ]);
});

// The range counts its last day. 0 and "x" fall back to 30 days, 29 back from 1 March; 365 is cut
// to 90, which is 89 back; -5 is raised to 1, the day itself.
test.each([
  [0, "2025-01-31"],
  ["x", "2025-01-31"],
  [1, "2025-03-01"],
  [365, "2024-12-02"],
  [-5, "2025-03-01"],
])("an archive of %s days begins on %s", (days, from) => {
  expect(archiveDateRange(days, NOW)).toEqual({ from, to: "2025-03-01" });
});

test("an archive's file is named after its days", () => {
  expect(sessionArchiveFileName("2025-01-31", "2025-03-01")).toBe("Corvane-会话记录-20250131-20250301.csv");
});
