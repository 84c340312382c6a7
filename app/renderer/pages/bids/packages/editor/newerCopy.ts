import { canonicalJson } from "../../../../core/basics/canonicalJson";
import type { BidPackage } from "../../../../core/records/bids";
import type { Quote } from "../../../../core/records/quote";
import { packageContracts } from "../../../../documents/bids/contracts";
import { isUsableRow, rowsFromSlotQuotes } from "../priceRows";
import { isUnsaved, type PackageContent, type PackageForm, withContracts } from "./packageForm";

// One types the contract, another the prices: both of the same package, on two computers.

const FIELDS = [
  "projectName",
  "purchaserName",
  "projectNo",
  "bidDate",
  "deadline",
  "exportOptions",
  "printOptions",
] as const satisfies readonly (keyof BidPackage)[];

/** What is typed on the page, part by part, as text that can be compared. */
const partsOf = ({ draft, rows }: PackageContent) => ({
  ...(Object.fromEntries(FIELDS.map((field) => [field, canonicalJson(draft[field])])) as Record<
    (typeof FIELDS)[number],
    string
  >),
  contracts: canonicalJson(packageContracts(draft)),
  rows: canonicalJson(rows.filter(isUsableRow).map(({ key: _, lineIds: __, ...row }) => row)),
});

/**
 * The form over a copy that another computer has stored: what was typed here stays, all else is as it is there. It is
 * contested when both have changed the same part.
 */
export function overNewerCopy(form: PackageForm, pkg: BidPackage, quotes: readonly Quote[]) {
  const isWhole = pkg.quotes.every(({ quoteId }) => !quoteId || quotes.some(({ id }) => id === quoteId));
  // A quote that was deleted, or has not arrived yet, takes no price away from under what is being typed.
  if (!isWhole && isUnsaved(form)) return { form, isContested: true };

  const newest: PackageContent = { draft: pkg, rows: rowsFromSlotQuotes(pkg.quotes, quotes) };
  const [mine, before, theirs] = [partsOf(form), partsOf(form.stored), partsOf(newest)];
  // A row that is only half typed counts as well.
  const isTyped = (part: keyof typeof mine) =>
    part === "rows" ? form.rows !== form.stored.rows : mine[part] !== before[part];
  const isContested = (Object.keys(mine) as (keyof typeof mine)[]).some(
    (part) => isTyped(part) && theirs[part] !== before[part] && theirs[part] !== mine[part],
  );
  const typed = Object.fromEntries(FIELDS.filter(isTyped).map((field) => [field, form.draft[field]]));
  const draft: BidPackage = { ...pkg, ...typed };
  const merged: PackageForm = {
    ...form,
    draft: isTyped("contracts") ? withContracts(draft, packageContracts(form.draft)) : draft,
    rows: isTyped("rows") ? form.rows : newest.rows,
    stored: newest,
  };
  return { form: merged, isContested };
}
