import { todayDate } from "../../../core/basics/dates";
import { toNumber } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { buildQuoteIssuer, slotLetter, slotSubject } from "../../../core/bids/bidSubjects";
import { computeQuoteItem, quoteTotals, quoteValidUntil } from "../../../core/quoteMath";
import type { BidPackage, BidQuoteSlot, BidSubject } from "../../../core/records/bids";
import type { DateText, DateTimeText } from "../../../core/records/common";
import type { Quote, QuoteIssuer, QuoteItem } from "../../../core/records/quote";
import type { User } from "../../../core/records/user";
import { type BidPriceRow, DEFAULT_UNIT, isUsableRow } from "./priceRows";

// The quote that each firm of a package gets.

export interface SlotQuoteInput {
  pkg: BidPackage;
  /** The place of the firm in the package. */
  slot: number;
  rows: readonly BidPriceRow[];
  /** As it is stored; what a save leaves alone comes from it. */
  existing: Quote | undefined;
  id: string;
  code: string;
  /** Of a new quote. */
  terms: string;
  user: Pick<User, "id" | "name"> | null;
  now: DateTimeText;
}

export const packageDate = ({ bidDate }: Pick<BidPackage, "bidDate">): DateText => bidDate || todayDate();

export function buildSlotQuote({ pkg, slot, rows, existing, id, code, terms, user, now }: SlotQuoteInput): Quote {
  const date = packageDate(pkg);
  const items = rows.filter(isUsableRow).map((row) => buildLine(row, slot));
  const { grossAmount, totalAmount, costAmount } = quoteTotals(items);
  return {
    ...existing,
    ...{ id, code },
    title: `${trimmed(pkg.projectName) || "未命名项目"} 三方报价 ${slotLetter(slot)}`,
    customerName: trimmed(pkg.purchaserName),
    customerId: pkg.customerId || "",
    ...{ contact: "", phone: "", address: "" },
    ...{ nextFollowUpAt: "", followUpNote: "", lastFollowUpAt: existing?.lastFollowUpAt || "" },
    date,
    validUntil: pkg.deadline || endOfValidity(date, existing),
    items,
    ...{ discountRate: 100, discountAmount: 0, grossAmount, totalAmount, costAmount },
    terms: existing?.terms || terms,
    remark: pkg.note || "",
    operatorId: user?.id ?? "",
    operatorName: user?.name ?? "",
    status: "draft",
    layout: existing?.layout || "classic",
    issuer: pkg.quotes[slot]?.issuer,
    createdAt: existing?.createdAt || now,
    updatedAt: now,
    exportCount: toNumber(existing?.exportCount),
    exportedAt: existing?.exportedAt || "",
  };
}

/** A quote that has moved to a later day is not over before it begins. */
const endOfValidity = (date: DateText, existing: Quote | undefined): DateText =>
  existing && existing.validUntil >= date ? existing.validUntil : quoteValidUntil(date);

function buildLine(row: BidPriceRow, slot: number): QuoteItem {
  const name = trimmed(row.name);
  return computeQuoteItem({
    id: row.lineIds[slot] ?? "",
    productId: "",
    group: "报价",
    name,
    spec: row.spec,
    unit: row.unit || DEFAULT_UNIT,
    copies: 1,
    qtyPerCopy: row.qty,
    qty: row.qty,
    cost: 0,
    price: toNumber(row.prices[slot]),
    amount: 0,
    imageId: "",
    imageQuery: name,
    remark: "",
  });
}

/** The slot with what its letterhead lacks and its entity has by now: a quote would print the shop's in its place. */
export function completeIssuer(slot: BidQuoteSlot, subjects: readonly BidSubject[]): BidQuoteSlot {
  const subject = slotSubject(slot, subjects);
  if (!subject) return slot;
  const filled = Object.entries(slot.issuer ?? {}).filter(([, value]) => trimmed(value) !== "");
  return { ...slot, issuer: { ...buildQuoteIssuer(subject), ...(Object.fromEntries(filled) as Partial<QuoteIssuer>) } };
}

/** The firm as the package knows it. */
export const slotName = ({ issuer }: BidQuoteSlot) => trimmed(issuer?.name) || trimmed(issuer?.legalName) || "未命名";
