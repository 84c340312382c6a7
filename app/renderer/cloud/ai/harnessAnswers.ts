import {
  asFilledText,
  asGivenListOf,
  asListOf,
  asNumber,
  asObject,
  asOneOf,
  asText,
  asTexts,
  isPlainObject,
} from "../../core/basics/values";
import { type AnswerBlock, asCell, type CellValue, filterSupportedBlocks } from "./answerBlocks";
import type { DraftUpdate } from "./draftFields";

// What a task on the service answers. Everything is read once here: members of the wrong kind are absent from then on.

type Fields = Record<string, unknown>;

/** The owner's decision about a draft, as far as the draft tells it. */
export type DraftApproval = {
  id: string;
  /** "pending", "approved" or anything else; only "approved" lets the draft through. */
  status: string;
  level: string;
  shadow: boolean;
  slaDueAt?: string;
  expiresAt?: string;
  /** What the owner said to it. */
  approveReason?: string;
  /** The number or name of the record that the draft was saved as. */
  savedAs?: string;
};

/** A record that a task has prepared. It is not stored before the user saves it on its page. */
export type HarnessDraft = {
  id: string;
  type: string;
  title: string;
  summary: string;
  payload: unknown;
  /** What has to be told before it can be taken over. */
  missing: string[];
  note?: string;
  /** Why a person has to do this by hand. */
  redline?: { text: string; level: string };
  approval?: DraftApproval;
  /** Present when it changes an order that exists. */
  update?: DraftUpdate & { code?: string };
  /** It was made on another computer, and only that one can take it into a page. */
  isElsewhere?: true;
};

type SheetCell = CellValue | null;

/** A workbook that a task has put together; it is written when the user asks for it. */
export type HarnessArtifact = {
  id: string;
  title: string;
  summary: string;
  note?: string;
  filename: string;
  sheets: { name: string; rows: SheetCell[][]; widths?: number[]; headerRows?: number[]; totalRows?: number[] }[];
};

const STEP_STATUSES = ["pending", "running", "done", "skipped", "failed", "blocked"] as const;
export type PlanStepStatus = (typeof STEP_STATUSES)[number];

export type HarnessPlan = {
  steps: { id: string; title: string; status: PlanStepStatus; resultSummary?: string }[];
  /** A "paused" plan can be gone on with. */
  status?: string;
  /** The list was made from what was done, not beforehand. */
  synthesized: boolean;
  replanCount: number;
  reason?: string;
};

const SLOT_KINDS = ["enum", "customer", "product", "entity", "text", "number", "date"] as const;
export type SlotKind = (typeof SLOT_KINDS)[number];

export type ClarifyOption = { value: CellValue; label: string; suggested: boolean };

export type ClarifySlot = {
  key: string;
  label: string;
  question: string;
  kind: SlotKind;
  required: boolean;
  allowSkip: boolean;
  options: ClarifyOption[];
  prefill?: CellValue;
  placeholder?: string;
  constraints: { maxLength?: number; min?: number; max?: number };
};

/** A form that a task needs filled in before it can go on. */
export type ClarifyRequest = {
  clarifyId: string;
  title: string;
  intro?: string;
  slots: ClarifySlot[];
  allowSkipAll: boolean;
  submitLabel?: string;
  skipLabel?: string;
  /** In milliseconds; absent when it does not expire. */
  expiresAt?: number;
};

export type ClarifyAnswer = {
  clarifyId: string;
  action: "submit" | "skip_all";
  answers: { key: string; value: CellValue; label?: string; skipped?: true }[];
  submittedAt: number;
};

/** Where the source of an answer is shown. */
export type CitationLink = {
  page: string;
  search: string;
  filters: { search: string };
  highlight: { anchor: string; label: string };
  anchor: string;
  label: string;
};

export type Citation = {
  id: string;
  citeId?: string;
  kind?: string;
  type?: string;
  label?: string;
  title?: string;
  ref?: string;
  snippet?: string;
  deepLink?: CitationLink;
};

/** A tool that a task has used; without `ok` it is still at work. */
export type TraceStep = {
  step: CellValue;
  tool: string;
  label: string;
  argsText: string;
  summary: string;
  ok?: boolean;
  ms?: number;
};

/** What a task gives in the end. A list that is absent leaves what was streamed as it is, an empty one does not. */
export type HarnessResult = {
  answer: string;
  traceId: string;
  drafts?: HarnessDraft[];
  artifacts?: HarnessArtifact[];
  trace?: TraceStep[];
  blocks?: AnswerBlock[];
  plan?: HarnessPlan;
  clarify?: ClarifyRequest;
  /** Actions as they came: whoever runs them checks them. */
  ui: unknown[];
  usage?: { steps: number };
  /** Why it ended: "steps", "tokens", "cost", "cancelled", "timeout" or anything else. */
  stop?: string;
  resumeTicket?: string;
  /** Goes back together with the answers to its form. */
  clarifyTicket?: string;
  citations: Citation[];
  denied: boolean;
  personaVersion?: string;
};

/** Numbers as they are; nothing for what is no list. */
const someNumbers = (value: unknown) =>
  Array.isArray(value) ? value.filter((entry): entry is number => asNumber(entry) !== undefined) : undefined;

/** A time in milliseconds, whether it came as a number or as a text; nothing for any other value. */
export const asMoment = (value: unknown) => asNumber(typeof value === "string" ? Date.parse(value) : value);

/** Null without an id: nothing could refer to the draft. */
export function readDraft(value: unknown): HarnessDraft | null {
  const draft = asObject(value);
  const id = asText(draft.id);
  if (!id) return null;
  return {
    id,
    type: asText(draft.type),
    title: asText(draft.title),
    summary: asText(draft.summary),
    payload: draft.payload,
    missing: asTexts(draft.missing),
    note: asFilledText(draft.note),
    redline: readRedline(draft.redline),
    approval: isPlainObject(draft.approval) ? readApproval(draft.approval) : undefined,
    update: isPlainObject(draft.update) ? readUpdate(draft.update) : undefined,
  };
}

/** Whatever stands there forbids the draft, also where its reason cannot be read. */
function readRedline(value: unknown): HarnessDraft["redline"] {
  if (!value) return undefined;
  const { text, level } = asObject(value);
  return { text: asText(text) || asText(value), level: asText(level) };
}

const readApproval = ({ id, status, level, shadow, slaDueAt, expiresAt, approveReason }: Fields): DraftApproval => ({
  id: asText(id),
  status: asText(status),
  level: asText(level),
  shadow: shadow === true,
  slaDueAt: asFilledText(slaDueAt),
  expiresAt: asFilledText(expiresAt),
  approveReason: asFilledText(approveReason),
});

const readUpdate = ({ orderId, code, changes }: Fields): HarnessDraft["update"] => ({
  orderId: asFilledText(orderId),
  code: asFilledText(code),
  changes: asListOf(changes, (change) => {
    const { field, label, before, after } = asObject(change);
    return asText(field) ? { field: asText(field), label: asText(label), before, after } : null;
  }),
});

export function readArtifact(value: unknown): HarnessArtifact | null {
  const { id, title, summary, note, filename, sheets } = asObject(value);
  if (!asText(id)) return null;
  return {
    id: asText(id),
    title: asText(title),
    summary: asText(summary),
    note: asFilledText(note),
    filename: asText(filename),
    sheets: asListOf(sheets, readSheet),
  };
}

function readSheet(value: unknown): HarnessArtifact["sheets"][number] | null {
  if (!isPlainObject(value)) return null;
  const { name, rows, widths, headerRows, totalRows } = value;
  return {
    name: asText(name),
    rows: asListOf(rows, (row) => (Array.isArray(row) ? row.map((cell) => asCell(cell) ?? null) : null)),
    widths: someNumbers(widths),
    headerRows: someNumbers(headerRows),
    totalRows: someNumbers(totalRows),
  };
}

/** Null for what is no list of steps. */
export function readPlan(value: unknown): HarnessPlan | null {
  if (!isPlainObject(value) || !Array.isArray(value.steps)) return null;
  const { steps, status, synthesized, replanCount, reason } = value;
  return {
    steps: asListOf(steps, readPlanStep),
    status: asFilledText(status),
    synthesized: synthesized === true,
    replanCount: asNumber(replanCount) ?? 0,
    reason: asFilledText(reason),
  };
}

function readPlanStep(value: unknown): HarnessPlan["steps"][number] | null {
  if (!isPlainObject(value)) return null;
  const { id, title, status, resultSummary } = value;
  return {
    id: String(asCell(id) ?? ""),
    title: asText(title),
    status: asOneOf(status, STEP_STATUSES) ?? "pending",
    resultSummary: asFilledText(resultSummary),
  };
}

/** Null without an id: the service could not tell which form was filled in. */
export function readClarify(value: unknown): ClarifyRequest | null {
  const request = asObject(value);
  const clarifyId = asText(request.clarifyId);
  if (!clarifyId) return null;
  return {
    clarifyId,
    title: asText(request.title),
    intro: asFilledText(request.intro),
    slots: asListOf(request.slots, readSlot),
    allowSkipAll: request.allowSkipAll === true,
    submitLabel: asFilledText(request.submitLabel),
    skipLabel: asFilledText(request.skipLabel),
    expiresAt: asMoment(request.expiresAt),
  };
}

function readSlot(value: unknown): ClarifySlot | null {
  const slot = asObject(value);
  const key = asText(slot.key);
  if (!key) return null;
  const { maxLength, min, max } = asObject(slot.constraints);
  return {
    key,
    label: asText(slot.label),
    question: asText(slot.question),
    kind: asOneOf(slot.kind, SLOT_KINDS) ?? "text",
    required: slot.required === true,
    allowSkip: slot.allowSkip === true,
    options: asListOf(slot.options, readOption),
    prefill: asCell(slot.prefill),
    placeholder: asFilledText(slot.placeholder),
    constraints: { maxLength: asNumber(maxLength), min: asNumber(min), max: asNumber(max) },
  };
}

function readOption(option: unknown): ClarifyOption | null {
  const { value, label, suggested } = asObject(option);
  const chosen = asCell(value);
  if (chosen === undefined) return null;
  return { value: chosen, label: asText(label) || String(chosen), suggested: suggested === true };
}

function readCitation(value: unknown): Citation | null {
  if (!isPlainObject(value)) return null;
  const { id, citeId, kind, type, label, title, ref, snippet, deepLink } = value;
  return {
    id: asText(id),
    citeId: asFilledText(citeId),
    kind: asFilledText(kind),
    type: asFilledText(type),
    label: asFilledText(label),
    title: asFilledText(title),
    ref: asFilledText(ref),
    snippet: asFilledText(snippet),
    deepLink: isPlainObject(deepLink) ? readLink(deepLink) : undefined,
  };
}

function readLink({ page, search, filters, highlight, anchor, label }: Fields): CitationLink {
  const place = asObject(highlight);
  return {
    page: asText(page),
    search: asText(search),
    filters: { search: asText(asObject(filters).search) },
    highlight: { anchor: asText(place.anchor), label: asText(place.label) },
    anchor: asText(anchor),
    label: asText(label),
  };
}

export function readTraceStep(value: unknown): TraceStep | null {
  if (!isPlainObject(value)) return null;
  const { step, tool, label, argsText, summary, ok, ms } = value;
  return {
    step: asCell(step) ?? "",
    tool: asText(tool),
    label: asText(label),
    argsText: asText(argsText),
    summary: asText(summary),
    ok: typeof ok === "boolean" ? ok : undefined,
    ms: asNumber(ms),
  };
}

export function readHarnessResult(value: unknown): HarnessResult {
  const result = asObject(value);
  const steps = asNumber(asObject(result.usage).steps);
  return {
    answer: asText(result.answer),
    traceId: asText(result.traceId),
    drafts: asGivenListOf(result.drafts, readDraft),
    artifacts: asGivenListOf(result.artifacts, readArtifact),
    trace: asGivenListOf(result.trace, readTraceStep),
    blocks: Array.isArray(result.blocks) ? filterSupportedBlocks(result.blocks) : undefined,
    plan: readPlan(result.plan) ?? undefined,
    clarify: readClarify(result.clarify) ?? undefined,
    ui: Array.isArray(result.ui) ? result.ui : [],
    usage: steps === undefined ? undefined : { steps },
    stop: asFilledText(result.stop),
    resumeTicket: asFilledText(result.resumeTicket),
    clarifyTicket: asFilledText(result.clarifyTicket),
    citations: asListOf(result.citations, readCitation),
    denied: result.denied === true,
    personaVersion: asFilledText(result.personaVersion),
  };
}
