/*
 * Checks when a reminder is due and what it says, with the clock held at noon on 10 July 2025.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { backupReminderText, isBackupDue } from "./backupReminder";

beforeEach(() => {
  // No clock is set forward or back in July.
  vi.useFakeTimers({ now: new Date(2025, 6, 10, 12, 0, 0) });
});
afterEach(() => {
  vi.useRealTimers();
});

// Exactly 7 days is due, one second less is not. A future time gives a negative age, and an
// unreadable one NaN, which fails the comparison and so counts as due.
test.each([
  ["2025-07-03 12:00:00", 7, true],
  ["2025-07-03 12:00:01", 7, false],
  ["2025-08-01 12:00:00", 7, false],
  ["", 7, true],
  ["昨天", 7, true],
  ["", 0, false],
])("a ledger last backed up at “%s”, with a reminder after %i days: %s", (lastBackupAt, days, due) => {
  expect(isBackupDue(lastBackupAt, days)).toBe(due);
});

test.each([
  ["", "还没有导出过完整备份，这台电脑一旦损坏或丢失，账目将无法找回"],
  ["2025-07-10 09:30:00", "今天备份过一次（09:30）"],
  ["2025-07-01 09:30:00", "已有 9 天没有导出备份（上次：2025-07-01），建议现在导出到 U 盘或网盘"],
])("after a backup at “%s” the user reads “%s”", (lastBackupAt, text) => {
  expect(backupReminderText(lastBackupAt)).toBe(text);
});
