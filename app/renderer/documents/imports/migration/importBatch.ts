import { getShopId } from "../../../cloud/session";
import { nowDateTime } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { compareTexts } from "../../../core/basics/texts";
import type { ImportBatch } from "../../../core/records/importBatch";
import type { ImportKind } from "../../../core/vocabulary";
import { getAllRecords } from "../../../local/database";
import { bookedAs } from "./bookedOrder";
import { IMPORT_KINDS } from "./kinds";
import { paidApart } from "./knownMoney";
import type { ImportPreview } from "./preview";

/** Kinds that come on paper too: statements, photographs of a book. */
export const takesPaper = (kind: ImportKind) => kind === "orders" || kind === "openingReceivable";

/** The batch that the preview will be written as; it is the same one at a second try. */
export function newBatch(preview: ImportPreview, createdBy: string): ImportBatch {
  const { kind, sourceName, total, stats, errors, accountBefore, orders, repayments } = preview;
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
    ...(errors.length > 0 && { problems: errors }),
    ...(takesPaper(kind) && { totals: { orderAmount, receivedAmount, unpaidAmount } }),
    ...(kind === "orders" && {
      orders: orders.map((order) => ({ id: order.id, customerId: order.customerId, ...bookedAs(order) })),
      repaid: [
        ...orders.flatMap((order) => paidApart(order).map((payment) => ({ orderId: order.id, payment }))),
        ...repayments,
      ].map(({ orderId, payment: { date, amount } }) => ({ orderId, date, amount })),
    }),
    accountBefore,
    note: IMPORT_KINDS[kind].label,
  };
}

/**
 * The imports into this shop, the newest first. They are kept on this computer alone. A ledger that needs no service has
 * but one shop: also what came from one with a backup can be taken back.
 */
export async function readBatches(): Promise<ImportBatch[]> {
  const here = getShopId();
  const own = (await getAllRecords("importBatches")).filter(({ shopId }) => !here || !shopId || shopId === here);
  return own.sort((a, b) => compareTexts(b.createdAt, a.createdAt));
}
