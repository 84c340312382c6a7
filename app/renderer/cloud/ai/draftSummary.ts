import { formatFixed } from "../../core/basics/numbers";
import { asObject } from "../../core/basics/values";
import type { DraftKind } from "../../core/pageTitles";
import { type DiffField, type DraftDiff, type Severity, toDraftKind } from "./draftFields";

// A draft's difference in one line, and the form of it that carries no values.

const DRAFT_TYPE_LABELS: Record<DraftKind, string> = {
  order: "订单草稿",
  quote: "报价草稿",
  expense: "支出草稿",
  customer: "客户建档草稿",
  product: "货品建档草稿",
};

const SEVERITY_LABELS: Record<Severity, string> = { normal: "正常", attention: "注意", danger: "高危" };

type DiffParts = Pick<DraftDiff, "fields" | "missing" | "redline">;

/** The worst of the fields; something missing deserves attention, and a red line is always a danger. */
function overallDraftSeverity({ fields, missing, redline }: DiffParts): Severity {
  const severities = fields.map(({ severity }) => severity);
  if (redline.length > 0 || severities.includes("danger")) return "danger";
  return missing.length > 0 || severities.includes("attention") ? "attention" : "normal";
}

const severityLabel = (diff: DiffParts) => SEVERITY_LABELS[overallDraftSeverity(diff)];

/** How many lines the fields belong to; a draft without lines is one row. */
function countDiffRows(fields: readonly DiffField[]): number {
  const lines = new Set(fields.flatMap(({ key }) => key.match(/^items\[\d+\]\./) ?? []));
  return Math.max(1, lines.size);
}

/** What the draft is worth: its total, amount or price, else its largest sum of money. */
function pickDiffAmount(fields: readonly DiffField[]): number {
  const sums = fields.filter(({ kind }) => kind === "money").map(({ key, to }) => ({ key, amount: Number(to) || 0 }));
  const named = ["total", "amount", "price"].map((key) => sums.find((sum) => sum.key === key)?.amount ?? 0);
  return named.find((amount) => amount > 0) ?? Math.max(0, ...sums.map(({ amount }) => amount));
}

const AMOUNT_BANDS = [
  [100, "0-100"],
  [1_000, "100-1000"],
  [5_000, "1000-5000"],
  [10_000, "5000-10000"],
  [50_000, "10000-50000"],
] as const;

const toAmountBand = (amount: number) => AMOUNT_BANDS.find(([limit]) => amount < limit)?.[1] ?? "50000+";

export function summarizeDraftDiff(draft: { type: string; payload: unknown }, diff: DiffParts): string {
  const { customerName, name, payee } = asObject(draft.payload);
  const who = customerName ?? name ?? payee ?? "";
  const amount = pickDiffAmount(diff.fields);
  return [
    DRAFT_TYPE_LABELS[toDraftKind(draft.type)] + (who === "" ? "" : `「${who}」`),
    `${countDiffRows(diff.fields)} 行`,
    ...(amount > 0 ? [`合计 ¥${formatFixed(amount)}`] : []),
    `等级 ${severityLabel(diff)}`,
  ].join(" · ");
}

/** The difference as the service's reviewers get it: which fields changed and how much it matters, never the values. */
export function toDraftDiffWire(diff: DraftDiff) {
  const { v, draftId, type, entity, fields, missing, redline, hash } = diff;
  const rowCount = countDiffRows(fields);
  return {
    v,
    draftId,
    type,
    entity: { page: entity.page, mode: entity.mode },
    fields: fields.map(({ from: _, to: __, ...field }) => field),
    missing,
    redline,
    amountBand: toAmountBand(pickDiffAmount(fields)),
    rowCount,
    summary: `${DRAFT_TYPE_LABELS[toDraftKind(type)]} · ${rowCount} 行 · 等级：${severityLabel(diff)}`,
    hash,
  };
}
