import { isSoundDay, todayDate, wrongDayText } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { compareTexts } from "../../../core/basics/texts";
import { buildQuoteIssuer, slotLetter } from "../../../core/bids/bidSubjects";
import type { BidPackage, BidQuoteSlot, BidSubject } from "../../../core/records/bids";
import type { DateText } from "../../../core/records/common";
import type { ListRules } from "../../../parts/list/useRecordList";
import { makeAllTab } from "../../../ui/countedTabs";

// The list of packages, and how a new one begins.

export const MAX_SLOTS = 3;

export const PACKAGE_LIST: ListRules<BidPackage, "all", never> = {
  page: "bidPackages",
  tabs: [makeAllTab()],
  finds: ({ code, projectName, purchaserName, projectNo }, search) =>
    [code, projectName, purchaserName, projectNo].join(" ").toLowerCase().includes(search.toLowerCase()),
};

export const newestFirst = (packages: readonly BidPackage[]): BidPackage[] =>
  [...packages].sort((a, b) => compareTexts(b.bidDate, a.bidDate) || compareTexts(b.updatedAt, a.updatedAt));

/** Counts all packages, whatever their day: after a deletion a number may come again. */
export const nextBidPackageCode = (packageCount: number, today: DateText) =>
  `BJ${today.slice(2).replaceAll("-", "")}${String(packageCount + 1).padStart(3, "0")}`;

/** The firms that the shop usually asks: those marked so, else the first ones. */
export function usualSubjects(subjects: readonly BidSubject[]): string[] {
  const active = subjects.filter((subject) => subject.active);
  const marked = active.filter(({ isDefault }) => isDefault);
  return (marked.length > 0 ? marked : active).slice(0, MAX_SLOTS).map(({ id }) => id);
}

export function newBidPackage(packageCount: number, subjects: readonly BidSubject[]): BidPackage {
  const today = todayDate();
  return {
    id: newId("bj"),
    code: nextBidPackageCode(packageCount, today),
    projectName: "",
    purchaserName: "",
    projectNo: "",
    bidDate: today,
    deadline: "",
    customerId: "",
    subjectIds: usualSubjects(subjects),
    quotes: [],
    status: "draft",
    note: "",
    createdAt: "",
    updatedAt: "",
  };
}

/** The package with a place for each chosen firm, under its letterhead of today. Who was deleted meanwhile gets none. */
export function withSlots(pkg: BidPackage, subjects: readonly BidSubject[]): BidPackage {
  const chosen = pkg.subjectIds
    .map((id) => subjects.find((subject) => subject.id === id))
    .filter((subject) => subject !== undefined);
  const quotes = chosen.map((subject, index): BidQuoteSlot => {
    return { subjectId: subject.id, quoteId: "", label: slotLetter(index), issuer: buildQuoteIssuer(subject) };
  });
  return { ...pkg, subjectIds: chosen.map(({ id }) => id), quotes };
}

const DAYS = [
  ["bidDate", "报价日期"],
  ["deadline", "有效期"],
] as const;

/** What is said of a day that no list would show, or by which the offers have expired; an empty one is left for later. */
export function findWrongDay(days: Pick<BidPackage, "bidDate" | "deadline">): string | undefined {
  const wrong = DAYS.find(([field]) => days[field] !== "" && !isSoundDay(days[field]));
  if (wrong) return wrongDayText(wrong[1]);
  return days.deadline && days.deadline < days.bidDate ? "「有效期止」早于报价日期，请重新选择" : undefined;
}
