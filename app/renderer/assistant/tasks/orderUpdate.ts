import type { HarnessDraft } from "../../cloud/ai/harnessAnswers";
import { asObject } from "../../core/basics/values";
import type { OrderEditHandoff } from "../../parts/handoff/handoffs";

const EDITED = ["taskName", "deliveryAt", "remark", "contact"] as const;

/** What a draft changes in an order that exists; null when it names no order, or nothing that could be changed. */
export function orderUpdateFromDraft({ update, payload }: HarnessDraft): OrderEditHandoff | null {
  const given = asObject(asObject(payload).fields);
  const fields = Object.fromEntries(
    EDITED.flatMap((key) => (typeof given[key] === "string" ? [[key, given[key]]] : [])),
  );
  if (!update?.orderId || Object.keys(fields).length === 0) return null;
  const before = Object.fromEntries(
    (update.changes ?? []).flatMap(({ field, before }) => {
      const text = before === null ? "" : before;
      // The service hides parts of some values.
      return typeof text === "string" && !text.includes("**") ? [[field, text]] : [];
    }),
  );
  return { orderId: update.orderId, code: update.code, fields, before };
}
