import { compareZh, includesText, trimmed } from "../../../core/basics/texts";
import type { BidPackage, BidSubject } from "../../../core/records/bids";
import type { ListRules } from "../../../parts/list/useRecordList";
import { makeAllTab } from "../../../ui/countedTabs";

export const nameOf = ({ name, legalName }: BidSubject) => trimmed(name) || trimmed(legalName);

/** Numbers of identity cards and accounts are not searched. */
const searchedText = ({ name, legalName, creditCode, legalPerson, contact, phone }: BidSubject) =>
  [name, legalName, creditCode, legalPerson, contact, phone].join(" ");

export const SUBJECT_LIST: ListRules<BidSubject, "all", never> = {
  page: "bidSubjects",
  tabs: [makeAllTab()],
  finds: (subject, search) => includesText([searchedText(subject)], search),
};

/** Those that a new package begins with come first. */
export const sortSubjects = (subjects: readonly BidSubject[]) =>
  [...subjects].sort((a, b) => Number(b.isDefault) - Number(a.isDefault) || compareZh(a.name, b.name));

export const countPackagesWith = (id: string, packages: readonly BidPackage[]) =>
  packages.filter(({ subjectIds, quotes }) => subjectIds.includes(id) || quotes.some((slot) => slot.subjectId === id))
    .length;
