import { buildChangeList, formatAuditValue } from "../../core/audit";
import { AUDIT_FIELD_LABELS, AUDIT_PRICE_FIELDS } from "../../core/auditFields";
import { formatQty, roundMoney, roundQty, toNumber } from "../../core/basics/numbers";
import { asObject, asText } from "../../core/basics/values";
import { newCustomer } from "../../core/customers";
import { type OrderDraftLine, readDraftLine } from "../../core/orderDraftLine";
import type { DraftKind } from "../../core/pageTitles";
import { createBlankProduct } from "../../core/products";
import type { AuditChange } from "../../core/records/audit";
import type { DiffedDraft } from "./draftDiff";
import { getDraftFieldSpecs, toDraftKind } from "./draftFields";

// A draft may be corrected on its page before it is saved, also one that the owner has approved. What the owner has not
// seen is then told in the log: the record that they approved is held against the one that was saved.

/** Where a stored record has a field of the draft under another name. */
const STORED_NAMES: Readonly<Record<string, string>> = { total: "totalAmount" };

/** They follow from other fields, or are told elsewhere. */
const NOT_COMPARED = ["items", "itemCount", "grossAmount", "unpaidAmount", "rateAmount", "costAmount", "perfAmount"];
const SET_BY_ITSELF = ["code", "accountId", "auditStatus", "operatorName"];
const COMPARED = Object.keys(AUDIT_FIELD_LABELS).filter(
  (field) => !NOT_COMPARED.includes(field) && !SET_BY_ITSELF.includes(field),
);

/** What a record holds where the owner has approved nothing. */
const blankOf: { readonly [Kind in DraftKind]: () => object } = {
  order: () => ({}),
  quote: () => ({}),
  expense: () => ({ payee: "" }),
  product: () => createBlankProduct(0),
  customer: newCustomer,
};

type Values = Record<string, unknown>;

/** The record as the owner has approved it. What the draft leaves to its page is as the page has saved it. */
function approvedRecord({ type, payload, update }: DiffedDraft, saved: Values, before: object | undefined): Values {
  if (update) {
    return { ...before, ...Object.fromEntries((update.changes ?? []).map(({ field, after }) => [field, after])) };
  }
  const blank = asObject(blankOf[toDraftKind(type)]());
  const { items } = asObject(payload);
  const approved: Values = { ...saved, ...(Array.isArray(items) && { items }) };
  for (const { key, value } of getDraftFieldSpecs(type, payload)) {
    const field = STORED_NAMES[key] ?? key;
    if (!(field in saved)) continue;
    if (value !== undefined && value !== null && value !== "") approved[field] = value;
    else if (field in blank) approved[field] = blank[field];
  }
  return approved;
}

function isSameValue(field: string, approved: unknown, saved: unknown): boolean {
  if (typeof approved === "number" || typeof saved === "number") {
    const round = AUDIT_PRICE_FIELDS.has(field) ? roundQty : roundMoney;
    return round(toNumber(approved)) === round(toNumber(saved));
  }
  if (typeof approved === "object" || typeof approved === "boolean") return false;
  const [wanted, stored] = [approved, saved].map((value) => asText(value).trim().replace("T", " "));
  if (wanted === undefined || stored === undefined || wanted === stored) return true;
  // Of some values the service hides a part.
  if (wanted.includes("**")) return true;
  if (wanted === "" || stored === "") return false;
  // The page writes a day with or without its hour, and the customer's name in full.
  if (/date|At$|Until$/i.test(field)) return wanted.startsWith(stored) || stored.startsWith(wanted);
  return field === "customerName" && (wanted.includes(stored) || stored.includes(wanted));
}

const qtyOf = ({ copies, qtyPerCopy }: OrderDraftLine) => roundQty(copies * qtyPerCopy);

const isSameLine = (approved: OrderDraftLine, saved: OrderDraftLine) =>
  (approved.productId ? approved.productId === saved.productId : approved.name.trim() === saved.name.trim()) &&
  (!approved.spec || approved.spec.trim() === saved.spec.trim()) &&
  qtyOf(approved) === qtyOf(saved) &&
  (approved.price === null || roundQty(approved.price) === roundQty(toNumber(saved.price)));

function describeLine(line: OrderDraftLine | undefined): string {
  if (!line) return "（没有）";
  const { name, spec, unit, price } = line;
  const cost = price === null ? "" : `单价 ${formatQty(price)}`;
  return [name, spec, `${qtyOf(line)} ${unit}`.trim(), cost].filter(Boolean).join(" · ");
}

/** The lines that are not in both lists, in pairs as they stand. */
function compareLines(approved: unknown, saved: unknown): AuditChange[] {
  if (!Array.isArray(approved) || !Array.isArray(saved)) return [];
  const rest = saved.map(readDraftLine);
  const missing = approved.map(readDraftLine).filter((line) => {
    const place = rest.findIndex((other) => isSameLine(line, other));
    if (place >= 0) rest.splice(place, 1);
    return place < 0;
  });
  return Array.from({ length: Math.max(missing.length, rest.length) }, (_, place) => ({
    label: `明细 ${place + 1}`,
    from: describeLine(missing[place]),
    to: describeLine(rest[place]),
  }));
}

/** With these words the log begins to name the fields. */
export const DEPARTURES = "与店主批准的草稿不同：";

/** What somebody had written since the draft was made, and the draft has taken the place of. */
const findReplaced = (draft: DiffedDraft, changes: readonly AuditChange[]) =>
  (draft.update?.changes ?? []).flatMap(({ field, before }) => {
    const known = formatAuditValue(field, before);
    const change = changes.find(({ label }) => label === AUDIT_FIELD_LABELS[field]);
    return change && change.from !== known && !known.includes("**") ? [change] : [];
  });

/**
 * In what the saved record departs from the approved draft, `from` being what was approved. `before` is the record that the
 * save has changed, `changes` what the log tells of that anyway.
 */
export function findDepartures(
  draft: DiffedDraft,
  record: object,
  before?: object,
  changes: readonly AuditChange[] = [],
): AuditChange[] {
  const saved = asObject(record);
  const approved = approvedRecord(draft, saved, before);
  for (const field of COMPARED) {
    if (isSameValue(field, approved[field], saved[field])) approved[field] = saved[field];
  }
  return [
    ...buildChangeList(approved, saved, COMPARED),
    ...compareLines(approved.items, saved.items),
    ...findReplaced(draft, changes),
  ];
}
