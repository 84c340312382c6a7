/*
 * Works out what a draft would change, field by field, and puts a hash on the result.
 * buildDraftDiff takes its rows from the payload or, for an update, from the recorded changes,
 * pairs each with its old value by key and rates it. Fields, missing parts and red line then form
 * one object, and its canonical JSON is hashed. verifyDraftHash runs the same steps on a draft as
 * it is now and compares the hashes. No state is kept between calls.
 */
import { AUDIT_ENTITY_PAGES } from "../../core/auditFields";
import { canonicalJson } from "../../core/basics/canonicalJson";
import { roundQty, toNumber } from "../../core/basics/numbers";
import { sha256Hex } from "../../core/basics/sha256";
import { asTexts } from "../../core/basics/values";
import {
  type DiffField,
  type DraftDiff,
  type DraftFieldKind,
  type DraftUpdate,
  getDraftFieldSpecs,
  getUpdateFieldSpecs,
  type Severity,
  toDraftKind,
  type ValueClass,
} from "./draftFields";
import { summarizeDraftDiff } from "./draftSummary";

// What a draft of the assistant changes, how much care each change deserves, and the seal over all of it.

/** The parts of a draft that its difference is built from. */
export type DiffedDraft = {
  id: string;
  type: string;
  payload: unknown;
  update?: DraftUpdate;
  missing?: unknown;
  redline?: { level: string };
};

type HashOptions = { hash?: (text: string) => Promise<string> };

/**
 * Shares of the old value and amounts of the new one. The limits are inclusive, so a change of
 * exactly 0.05 already deserves attention.
 */
const DIFF_ATTENTION_PCT = 0.05;
const DIFF_DANGER_PCT = 0.15;
const DIFF_ATTENTION_AMOUNT = 10_000;
const DIFF_DANGER_AMOUNT = 50_000;

/** The draft's changes against the baseline, a payload of the same type; without one, against nothing. */
export async function buildDraftDiff(
  { draft, baseline }: { draft: DiffedDraft; baseline?: unknown },
  { hash = computeDiffHash }: HashOptions = {},
): Promise<DraftDiff> {
  // An update brings its own old values, so a baseline is ignored there. Otherwise draft and
  // baseline run through the same field list and meet by key, such as items[0].qty; a key that the
  // baseline lacks gives undefined.
  const { specs, from } = draft.update
    ? getUpdateFieldSpecs(draft)
    : {
        specs: getDraftFieldSpecs(draft.type, draft.payload),
        from: new Map(baseline ? getDraftFieldSpecs(draft.type, baseline).map(({ key, value }) => [key, value]) : []),
      };
  const redline = getDraftRedline(draft);
  const fields = specs.map(({ key, label, kind, value: to }): DiffField => {
    const before = from.get(key);
    const deltaPct = getDeltaPct(kind, before, to);
    const [fromClass, toClass] = [classifyValue(before), classifyValue(to)];
    const severity = getFieldSeverity({ kind, to, fromClass, toClass, deltaPct, redline: redline.length > 0 });
    // Both undefined and null end up as null here, so only the two classes still tell an absent
    // value from a null one.
    const values = { from: before ?? null, to: to ?? null, fromClass, toClass };
    return { key, label, kind, ...values, ...(deltaPct !== undefined && { deltaPct }), severity };
  });
  const missing = asTexts(draft.missing);
  const sealed = {
    v: 1 as const,
    draftId: draft.id,
    type: draft.type,
    entity: getDraftEntityRef(draft),
    fields,
    missing,
    redline,
  };
  // The summary stays outside the hash and may be reworded. Labels and severities are inside it,
  // so renaming a label or moving a limit changes the hash of an unchanged draft.
  return { ...sealed, summary: summarizeDraftDiff(draft, sealed), hash: await hash(canonicalJson(sealed)) };
}

const computeDiffHash = async (text: string) => `sha256:${await sha256Hex(text)}`;

/** Whether the draft is still the one that was sealed with the hash; a draft without one was never sealed. */
export async function verifyDraftHash(draft: DiffedDraft, expected?: string, options?: HashOptions) {
  if (!expected) return { ok: true, skipped: true };
  const { hash } = await buildDraftDiff({ draft }, options);
  return { ok: hash === expected, skipped: false, hash, expected };
}

const getDraftRedline = ({ redline }: DiffedDraft) => (redline ? [{ code: redline.level }] : []);

const getDraftEntityRef = ({ type, update }: DiffedDraft): DraftDiff["entity"] => ({
  page: AUDIT_ENTITY_PAGES[toDraftKind(type)],
  ...(update?.orderId && { entityId: update.orderId }),
  mode: update ? "update" : "create",
});

/** The relative change of a number, to 4 decimals; nothing where there was none or it was 0. */
export function getDeltaPct(kind: DraftFieldKind, from: unknown, to: unknown): number | undefined {
  if (kind !== "money" && kind !== "number") return undefined;
  if (from === undefined || from === null || from === "") return undefined;
  // An emptied number counts as 0: from 100 to "" gives -1, a loss of all of it. An undefined one
  // becomes NaN and gives no change.
  const [before, after] = [Number(from), Number(to)];
  if (!Number.isFinite(before) || !Number.isFinite(after) || before === 0) return undefined;
  return roundQty((after - before) / before);
}

/**
 * Two asterisks in a row anywhere in a text make it masked. 0 and false are present, not absent.
 */
function classifyValue(value: unknown): ValueClass {
  if (value === undefined || value === "") return "absent";
  if (value === null) return "null";
  return typeof value === "string" && value.includes("**") ? "masked" : "present";
}

function getFieldSeverity({
  kind,
  to,
  fromClass,
  toClass,
  deltaPct = 0,
  redline,
}: Pick<DiffField, "kind" | "to" | "fromClass" | "toClass" | "deltaPct"> & { redline: boolean }): Severity {
  // A fall weighs as much as a rise: 100 to 85 is -0.15 and a danger. Without a computed change
  // this is 0, and the amount or the classes decide.
  const change = Math.abs(deltaPct);
  const amount = kind === "money" ? toNumber(to) : 0;
  if (redline || change >= DIFF_DANGER_PCT) return "danger";
  if (change >= DIFF_ATTENTION_PCT) return "attention";
  if (amount >= DIFF_DANGER_AMOUNT) return "danger";
  if (amount >= DIFF_ATTENTION_AMOUNT) return "attention";
  return fromClass === "present" && toClass === "absent" ? "attention" : "normal";
}
