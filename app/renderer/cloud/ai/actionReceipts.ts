import { asText, isPlainObject } from "../../core/basics/values";
import { PAGE_TITLES, type PageKey } from "../../core/pageTitles";
import { type ActionType, isActionType } from "./assistantActions";

// What became of the assistant's actions, in words that name no record.

const STATUSES = ["done", "blocked", "cancelled", "failed", "duplicate", "skipped"] as const;
const REASONS = [
  "not_whitelisted",
  "bad_args",
  "off_page",
  "unsupported",
  "dirty_form",
  "nav_intercepted",
  "ack_timeout",
  "anchor_missing",
  "draft_missing",
  "user_cancelled",
  "target_busy",
  "protocol_version",
] as const;

export type ActionReceipt = {
  actionId: string;
  type: ActionType;
  status: (typeof STATUSES)[number];
  reason?: (typeof REASONS)[number];
  detail?: string;
  ms: number;
  page: PageKey;
};

const MOST_RECEIPTS = 20;
const MAX_ID_LENGTH = 80;
const MAX_DETAIL_LENGTH = 40;
const MAX_MS = 60_000;

/** The first valid receipts of the list, with nothing else in them than what a receipt may hold. */
export function sanitizeActionReceipts(list: readonly unknown[]): ActionReceipt[] {
  const receipts: ActionReceipt[] = [];
  for (const value of list) {
    const receipt = readReceipt(value);
    if (receipt) receipts.push(receipt);
    if (receipts.length === MOST_RECEIPTS) break;
  }
  return receipts;
}

function readReceipt(value: unknown): ActionReceipt | undefined {
  if (!isPlainObject(value)) return undefined;
  const { type, detail, ms, page } = value;
  const actionId = asText(value.actionId).trim();
  const status = STATUSES.find((known) => known === value.status);
  const reason = REASONS.find((known) => known === value.reason);
  if (!actionId || actionId.length > MAX_ID_LENGTH || !isActionType(type) || !status || !isPage(page)) return undefined;
  if (value.reason !== undefined && !reason) return undefined;
  if (detail !== undefined && typeof detail !== "string") return undefined;
  if (typeof ms !== "number" || !Number.isFinite(ms)) return undefined;
  return {
    actionId,
    type,
    status,
    ...(reason && { reason }),
    ...(detail && { detail: detail.slice(0, MAX_DETAIL_LENGTH) }),
    ms: Math.min(MAX_MS, Math.max(0, Math.round(ms))),
    page,
  };
}

const isPage = (value: unknown): value is PageKey => typeof value === "string" && Object.hasOwn(PAGE_TITLES, value);

/** The receipts of a run of actions, ready to be sent. A run writes an empty reason or detail for none. */
export const collectActionReceipts = ({ receipts }: { receipts: readonly object[] }) =>
  sanitizeActionReceipts(
    receipts.map((receipt) => Object.fromEntries(Object.entries(receipt).filter(([, value]) => value !== ""))),
  );
