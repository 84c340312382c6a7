import { DAY_MS, datePart, momentOf, timePart } from "../../core/basics/dates";
import type { DateTimeText } from "../../core/records/common";

/** Not a number when the text is no time. */
const ageOf = (lastBackupAt: DateTimeText) => Date.now() - momentOf(lastBackupAt);

/** Whether a ledger that was never backed up, or not for so many days, needs a reminder; 0 days asks for none. */
export const isBackupDue = (lastBackupAt: DateTimeText, days: number) =>
  days > 0 && !(ageOf(lastBackupAt) < days * DAY_MS);

/** Whole days, −1 for never. */
export function daysSinceBackup(lastBackupAt: DateTimeText): number {
  const age = ageOf(lastBackupAt);
  return Number.isNaN(age) ? -1 : Math.floor(age / DAY_MS);
}

export function backupReminderText(lastBackupAt: DateTimeText): string {
  const days = daysSinceBackup(lastBackupAt);
  if (days < 0) return "还没有导出过完整备份，这台电脑一旦损坏或丢失，账目将无法找回";
  if (days === 0) return `今天备份过一次（${timePart(lastBackupAt)}）`;
  return `已有 ${days} 天没有导出备份（上次：${datePart(lastBackupAt)}），建议现在导出到 U 盘或网盘`;
}
