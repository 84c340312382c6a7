import type { HarnessApproval } from "../../cloud/ai/harness";
import { momentOf } from "../../core/basics/dates";
import { asNumber, asObject, asText } from "../../core/basics/values";

export const QUEUES = {
  dual: { label: "待复核", empty: "没有待复核草稿" },
  manual: { label: "人工处理", empty: "没有人工处理事项" },
  done: { label: "已结束", empty: "还没有已结束的审批" },
} as const;
export type Queue = keyof typeof QUEUES;

export const DECISIONS = { approve: "批准", reject: "驳回", revoke: "撤回", resolve: "处理完成" } as const;
export type Decision = keyof typeof DECISIONS;

/** The word for a value of the service, whose next version may know more values. */
const wording =
  (words: Readonly<Record<string, string>>, other?: string) =>
  (value = ""): string =>
    (Object.hasOwn(words, value) ? words[value] : other) ?? value;

export const statusLabel = wording(
  {
    pending: "待处理",
    approved: "已批准",
    rejected: "已驳回",
    revoked: "已撤回",
    expired: "已过期",
    applied: "已落库",
  },
  "已处理",
);
export const levelLabel = wording({ manual: "人工处理" }, "需复核");
export const draftTypeLabel = wording(
  { order: "开单", quote: "报价", expense: "支出", product: "货品建档" },
  "客户建档",
);
/** What the service counts as the sum of a draft. */
export const sizeLabel = wording({ order: "金额", quote: "金额", expense: "金额", product: "金额" }, "信用额度");
export const valueClassLabel = wording({ present: "有值", absent: "缺失", masked: "已打码", null: "空" });
export const severityLabel = wording({ danger: "高危", attention: "注意" }, "正常");

/** When the decision is due, in milliseconds; not a number without a readable time. */
const dueAt = ({ slaDueAt }: HarnessApproval) => (slaDueAt ? momentOf(slaDueAt) : Number.NaN);

/** Where an approval stands in the queue: what was passed on comes first, then what is due first, then the rest. */
export function approvalSlaKey(approval: HarnessApproval): number {
  if (approval.status !== "pending") return Number.MAX_SAFE_INTEGER;
  if (approval.escalatedAt) return -1;
  const due = dueAt(approval);
  return Number.isNaN(due) ? Number.MAX_SAFE_INTEGER : due;
}

const MINUTE_MS = 60_000;

/** How long is left to decide; empty when nobody waits for it. */
export function approvalSlaText(approval: HarnessApproval, now = Date.now()): string {
  const left = dueAt(approval) - now;
  if (approval.status !== "pending" || Number.isNaN(left)) return "";
  if (left <= 0) return "已超时";
  const minutes = Math.ceil(left / MINUTE_MS);
  const hours = Math.floor(minutes / 60);
  return hours > 0 ? `剩余 ${hours}h ${minutes % 60}m` : `剩余 ${minutes}m`;
}

/** One field that a draft sets or changes, without its value. */
export interface FieldSummary {
  key: string;
  label: string;
  kind: string;
  fromClass: string;
  toClass: string;
  /** As a part of the old value: 0.25 is a quarter more. */
  deltaPct?: number;
  severity: string;
}

/** How much the draft is about. The service need not repeat what the draft's own summary tells. */
export function approvalSize({ amountBand, rowCount, diff }: HarnessApproval) {
  const told = asObject(diff);
  return { amountBand: amountBand || asText(told.amountBand), rowCount: rowCount ?? asNumber(told.rowCount) };
}

export function approvalFieldSummary(diff: HarnessApproval["diff"]): FieldSummary[] {
  const { fields } = asObject(diff);
  if (!Array.isArray(fields)) return [];
  return fields.map(asObject).flatMap((field) => {
    const [key, label] = [asText(field.key).slice(0, 120), asText(field.label).slice(0, 40)];
    // A draft leaves most fields of a new record empty.
    if (!key || !label || (field.fromClass === "absent" && field.toClass === "absent")) return [];
    return {
      key,
      label,
      kind: asText(field.kind),
      fromClass: asText(field.fromClass),
      toClass: asText(field.toClass),
      ...(Number.isFinite(field.deltaPct) && { deltaPct: field.deltaPct as number }),
      severity: asText(field.severity) || "normal",
    };
  });
}

/** 0.25 as "+25.0%". */
export const deltaText = (delta: number) => `${delta > 0 ? "+" : ""}${(delta * 100).toFixed(1)}%`;
