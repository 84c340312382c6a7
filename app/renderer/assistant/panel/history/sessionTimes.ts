import type { SessionSummary } from "../../../cloud/ai/harnessSessions";
import { addDays, formatDate } from "../../../core/basics/dates";
import type { DateText } from "../../../core/records/common";

// When conversations took place, in the words of their list and its exports.

const DAY_GROUP_LABELS = { today: "今天", yesterday: "昨天", earlier: "更早" };
type DayGroup = keyof typeof DAY_GROUP_LABELS;

/** The conversations by day, each group in the given order; a group without any is left out. */
export function groupSessionsByDay(sessions: readonly SessionSummary[], now = new Date()) {
  const today = formatDate(now);
  const yesterday = addDays(today, -1);
  const groupOf = ({ updatedAt }: SessionSummary): DayGroup => {
    const day = formatDate(new Date(updatedAt));
    if (day === today) return "today";
    return day === yesterday ? "yesterday" : "earlier";
  };
  return (Object.keys(DAY_GROUP_LABELS) as DayGroup[])
    .map((key) => ({
      key,
      label: DAY_GROUP_LABELS[key],
      sessions: sessions.filter((session) => groupOf(session) === key),
    }))
    .filter((group) => group.sessions.length > 0);
}

const USUAL_DAYS = 30;
const MOST_DAYS = 90;

/** The last days up to today that an archive covers. */
export function archiveDateRange(days: unknown, now = new Date()): { from: DateText; to: DateText } {
  const asked = Math.floor(Number(days)) || USUAL_DAYS;
  const to = formatDate(now);
  return { from: addDays(to, 1 - Math.min(MOST_DAYS, Math.max(1, asked))), to };
}

export const sessionArchiveFileName = (from: DateText, to: DateText) =>
  `Corvane-会话记录-${from.replaceAll("-", "")}-${to.replaceAll("-", "")}.csv`;
