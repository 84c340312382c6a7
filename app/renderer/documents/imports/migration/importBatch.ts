import { nowDateTime } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import type { ImportBatch } from "../../../core/records/importBatch";
import type { ImportKind } from "../../../core/vocabulary";
import { IMPORT_KINDS } from "./kinds";
import type { ImportPreview } from "./preview";

/** Kinds that come on paper too: statements, photographs of a book. */
export const takesPaper = (kind: ImportKind) => kind === "orders" || kind === "openingReceivable";

/** The batch that the preview will be written as; it is the same one at a second try. */
export function newBatch(preview: ImportPreview, createdBy: string): ImportBatch {
  const { kind, sourceName, total, stats, accountBefore } = preview;
  const { skipped, failed, orderAmount, receivedAmount, unpaidAmount } = stats;
  const now = nowDateTime();
  return {
    id: newId("imp"),
    kind,
    sourceName,
    status: "writing",
    createdAt: now,
    updatedAt: now,
    createdBy,
    counts: { total, created: 0, skipped, failed },
    ...(takesPaper(kind) && { totals: { orderAmount, receivedAmount, unpaidAmount } }),
    accountBefore,
    note: IMPORT_KINDS[kind].label,
  };
}
