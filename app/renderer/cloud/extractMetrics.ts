import { roundMoney, toNumber } from "../core/basics/numbers";
import { trimmed } from "../core/basics/texts";
import { isPlainObject } from "../core/basics/values";
import { shopHistory } from "./shopHistory";

// How well orders are read out of customers' files on this computer. Names, amounts and texts are never kept.

const EXTRACT_METRICS_KEY_PREFIX = "velmora.orderExtract.metrics.";

/** What is longer than this was a break, and says nothing of the work. */
const LONGEST_CHECK_MS = 30 * 60_000;

interface ExtractRunMetric {
  kind: "extract";
  /** Milliseconds. */
  at: number;
  channel: string;
  ok: boolean;
  /** Of failed runs. */
  failureCode?: string;
  elapsedMs: number;
  promptTokens: number;
  completionTokens: number;
  /** The service knew the answer already. */
  cached: boolean;
  itemCount: number;
  missingCount: number;
}

/** The user took a checked draft over. */
interface ExtractConfirmMetric {
  kind: "confirm";
  at: number;
  channel: string;
  correctedFields: number;
}

export type ExtractMetric = ExtractRunMetric | ExtractConfirmMetric;

const history = shopHistory(
  EXTRACT_METRICS_KEY_PREFIX,
  (value): value is ExtractMetric =>
    isPlainObject(value) && (value.kind === "extract" || value.kind === "confirm") && typeof value.at === "number",
);

/** What is read of the result of one file's extraction. */
export interface ExtractRun {
  ok: boolean;
  source?: { channel?: string; elapsedMs?: number };
  failure?: { code: string };
  extract?: {
    usage?: { promptTokens?: number; completionTokens?: number };
    cached?: boolean;
    items?: readonly unknown[];
    missing?: readonly unknown[];
  };
}

/** Texts are one channel, wherever they come from. */
const channelOf = (channel: string | undefined) =>
  channel === "pdf-text" || channel === "note" ? "text" : channel || "unknown";

export function recordExtractResult({ ok, source, failure, extract }: ExtractRun): void {
  const read = ok ? extract : undefined;
  history.append({
    kind: "extract",
    at: Date.now(),
    channel: channelOf(source?.channel),
    ok,
    ...(!ok && failure && { failureCode: failure.code }),
    elapsedMs: toNumber(source?.elapsedMs),
    promptTokens: toNumber(read?.usage?.promptTokens),
    completionTokens: toNumber(read?.usage?.completionTokens),
    cached: read?.cached === true,
    itemCount: read?.items?.length ?? 0,
    missingCount: read?.missing?.length ?? 0,
  });
}

export function recordExtractConfirm({ channel, correctedFields }: { channel?: string; correctedFields: number }) {
  const corrected = Math.max(0, Math.round(correctedFields));
  history.append({ kind: "confirm", at: Date.now(), channel: channelOf(channel), correctedFields: corrected });
}

interface CheckedDraft {
  customerName: string;
  deliveryText?: string;
  items: readonly { name: string; spec: string; qty: number; price: number }[];
}

/** How many fields the user set right between the draft as it was read and the one that was taken over. */
export function countCorrectedFields(read: CheckedDraft, taken: CheckedDraft): number {
  const count = (...differences: boolean[]) => differences.filter(Boolean).length;
  const head = count(
    trimmed(read.customerName) !== trimmed(taken.customerName),
    (read.deliveryText ?? "") !== (taken.deliveryText ?? ""),
  );
  const places = Array.from({ length: Math.max(read.items.length, taken.items.length) }, (_, place) => place);
  return places.reduce((sum, place) => {
    const [before, after] = [read.items[place], taken.items[place]];
    if (!before || !after) return sum + 1;
    const { name, spec, qty, price } = after;
    const texts = [trimmed(before.name) !== trimmed(name), trimmed(before.spec) !== trimmed(spec)];
    return sum + count(...texts, before.qty !== qty, before.price !== price);
  }, head);
}

function countEach(values: readonly string[], start: readonly string[] = []): Readonly<Record<string, number>> {
  const counts = new Map(start.map((value) => [value, 0]));
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return Object.fromEntries(counts);
}

const sumOf = <Item>(items: readonly Item[], value: (item: Item) => unknown) =>
  items.reduce((sum, item) => sum + toNumber(value(item)), 0);

/** The time from each successful run to the take-over that follows it. */
function confirmTimes(entries: readonly ExtractMetric[]): number[] {
  const times: number[] = [];
  let readAt: number | undefined;
  for (const entry of entries) {
    if (entry.kind === "extract") {
      if (entry.ok) readAt = entry.at;
      continue;
    }
    const elapsed = readAt === undefined ? -1 : entry.at - readAt;
    if (elapsed >= 0 && elapsed <= LONGEST_CHECK_MS) times.push(elapsed);
    readAt = undefined;
  }
  return times;
}

export function summarizeExtractMetrics() {
  const entries = history.entries();
  const runs = entries.filter((entry) => entry.kind === "extract");
  const confirms = entries.filter((entry) => entry.kind === "confirm");
  const times = confirmTimes(entries);
  const extractOk = runs.filter(({ ok }) => ok).length;
  const correctedFieldsTotal = sumOf(confirms, ({ correctedFields }) => correctedFields);
  return {
    extractTotal: runs.length,
    extractOk,
    extractFailed: runs.length - extractOk,
    cached: runs.filter(({ cached }) => cached).length,
    byChannel: countEach(
      runs.map(({ channel }) => channel),
      ["text", "ocr", "vision", "unknown"],
    ),
    failures: countEach(runs.flatMap(({ ok, failureCode }) => (!ok && failureCode ? [failureCode] : []))),
    avgElapsedMs: runs.length > 0 ? Math.round(sumOf(runs, ({ elapsedMs }) => elapsedMs) / runs.length) : 0,
    /** From the reading to the take-over; null when nothing was taken over in time. */
    avgConfirmMs: times.length > 0 ? Math.round(sumOf(times, (time) => time) / times.length) : null,
    promptTokens: sumOf(runs, ({ promptTokens }) => promptTokens),
    completionTokens: sumOf(runs, ({ completionTokens }) => completionTokens),
    confirmTotal: confirms.length,
    correctedFieldsTotal,
    correctedDocs: confirms.filter(({ correctedFields }) => correctedFields > 0).length,
    avgCorrectedFields: confirms.length > 0 ? roundMoney(correctedFieldsTotal / confirms.length) : 0,
  };
}
