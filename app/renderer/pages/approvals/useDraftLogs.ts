import { useEffect, useState } from "react";
import { DEPARTURES } from "../../cloud/ai/draftDepartures";
import type { HarnessApproval } from "../../cloud/ai/harness";
import { AUDIT_FIELD_LABELS } from "../../core/auditFields";
import type { AuditChange, AuditEntry } from "../../core/records/audit";
import type { Order } from "../../core/records/order";
import { getAllRecords } from "../../local/database";
import { useApp } from "../../state/useApp";
import { draftTypeLabel } from "./approvalTexts";
import { type DraftContent, withPresentValues } from "./draftContents";

export interface DraftLog {
  /** What the draft is for, in a word. */
  subject: string;
  /** The order that it changes. */
  order?: Order;
  /** What the draft would write. */
  contents: readonly DraftContent[];
  /** How the record that was booked in the end departs from that, and what has changed since. */
  departures: readonly AuditChange[];
  /** Booked, once the log tells of the record: the service may not have heard of it. */
  status: string;
  /** When the draft was put before the owner; empty when the log does not tell. */
  askedAt: string;
}

const isToldBefore = ({ entity, changes = [] }: AuditEntry) => entity === "system" && changes.length > 0;
const isToldAfter = ({ approvalId, entity }: AuditEntry) => Boolean(approvalId) && entity !== "system";

/** The fields that were saved otherwise than approved. Older entries hold the values in their words. */
function readDepartures({ summary, changes = [] }: AuditEntry): AuditChange[] {
  const told = summary.split("；").find((text) => text.startsWith(DEPARTURES));
  const labels = told?.slice(DEPARTURES.length).split("、") ?? [];
  return labels.map((label) => changes.find((change) => change.label === label) ?? { label: "", from: "", to: label });
}

/** For whom a draft is, and what the service counts as its sum. */
const DECISIVE = ["customerName", "payee", "totalAmount", "amount", "price", "creditLimit"].map(
  (field) => AUDIT_FIELD_LABELS[field],
);

/** Who wants to get round an approval may save first. */
export function readLaterChanges({
  userName,
  summary,
  changes = [],
}: Pick<AuditEntry, "userName" | "summary" | "changes">) {
  // The log counts the lines, and tells behind the fields which of them have changed.
  const lines = summary.split("；").slice(changes.length).join("；");
  return changes
    .map((change) => (change.label === AUDIT_FIELD_LABELS.items ? { ...change, from: "", to: lines } : change))
    .filter(({ label, to }) => DECISIVE.includes(label) || (label === AUDIT_FIELD_LABELS.items && to))
    .map((change) => ({ ...change, label: `${change.label}（${userName}后来改的）` }));
}

/** The service is told no values of a draft: they come with the log of whoever asked. */
export function useDraftLogs(): (approval: HarnessApproval) => DraftLog {
  const { lastSyncOkAt, orders } = useApp();
  const [entries, setEntries] = useState<readonly AuditEntry[]>([]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the log may arrive after the request.
  useEffect(() => {
    let isShown = true;
    getAllRecords("auditLogs").then(
      (all) => {
        const booked = new Set(all.filter(isToldAfter).map(({ entityId }) => entityId));
        if (isShown) setEntries(all.filter((entry) => isToldBefore(entry) || booked.has(entry.entityId)));
      },
      () => {},
    );
    return () => {
      isShown = false;
    };
  }, [lastSyncOkAt]);

  return ({ id, draftType, status }) => {
    const told = entries.find((entry) => entry.entityId === id && isToldBefore(entry));
    const saved = entries.filter((entry) => entry.approvalId === id && isToldAfter(entry));
    const later = entries.filter(
      (entry) => !entry.approvalId && saved.some(({ entityId, at }) => entityId === entry.entityId && at < entry.at),
    );
    // Only a change leads back to an order of its own.
    const changed = draftType === "order" ? told?.undo?.id : undefined;
    const order = changed ? orders.find((each) => each.id === changed) : undefined;
    const isToCome = saved.length === 0 && (status === "pending" || status === "approved");
    return {
      subject: changed ? "改单" : draftTypeLabel(draftType),
      order,
      contents: withPresentValues(told?.changes ?? [], isToCome ? order : undefined),
      departures: [...saved.flatMap(readDepartures), ...later.flatMap(readLaterChanges)],
      status: saved.length > 0 ? "applied" : status,
      askedAt: told?.at.slice(0, 16) ?? "",
    };
  };
}
