import { buildNewOrderKpis } from "../../../core/keyFigures";
import { makeContextEntity, pickContextCaps, snapshotEnvironment } from "../../../parts/handoff/contextParts";
import { usePageContext } from "../../../parts/handoff/usePageContext";
import { usePageSnapshot } from "../../../parts/handoff/usePageSnapshot";
import { useApp } from "../../../state/useApp";
import type { EntryDialog } from "./NewOrder";
import { hasNamedLine } from "./orderForm";
import type { OrderEntry } from "./useOrderEntry";

const ABILITY = {
  actions: ["navigate", "highlight", "scrollTo", "focusField", "openDraft", "prefillForm"],
  targets: [
    "settle-card",
    "settle-received",
    "invoice-toggle",
    "invoice-row",
    "settle-prepay",
    "wipe-row",
    "receivable-block",
  ],
  fields: ["new-taskName", "new-receivedAmount", "new-remark"],
} as const;

function nameDialog(dialog: EntryDialog | "over-limit"): string | undefined {
  if (typeof dialog === "number") return "image-picker";
  switch (dialog) {
    case "products":
      return "product-picker";
    case "reset":
      return "reset-confirm";
    case "over-limit":
      return "over-limit-confirm";
  }
}

const present = (parts: Record<string, unknown>) => Object.keys(parts).filter((name) => parts[name]);

/** Tells the assistant what the page shows and how far the order has come. */
export function useAssistantView(entry: OrderEntry, dialog: EntryDialog | "over-limit") {
  const { can } = useApp();
  const { form, isDirty, figures } = entry;
  const hasCustomer = form.customerName.trim() !== "";
  const hasLines = hasNamedLine(form);

  const entity = makeContextEntity("customer", form.customerName, {
    id: form.customerId || undefined,
    status: form.stored ? "编辑中" : "开单中",
  });
  const openModal = nameDialog(dialog);
  const visibleKpi = buildNewOrderKpis({ ...figures, wipeAmount: figures.forgiven });

  usePageContext("new", {
    entity,
    draft: { kind: form.stored ? "order-edit" : "order", dirty: isDirty },
    openModal: dialog === "products" || dialog === "reset" ? openModal : undefined,
    visibleKpi,
  });
  usePageSnapshot("new", {
    ...snapshotEnvironment(pickContextCaps(can)),
    selection: entity && { mode: "single", items: [entity] },
    draft: {
      kind: "order",
      dirty: Boolean(form.stored || hasCustomer || form.taskName.trim() || hasLines || figures.totalAmount > 0),
      missing: present({ 客户: !hasCustomer, 货品: !hasLines }),
      touched: present({
        客户: hasCustomer,
        货品: hasLines,
        已结: figures.receivedAmount > 0,
        备注: form.remark.trim(),
      }),
      step: hasLines ? "settle" : "items",
    },
    openModal: openModal ? { kind: openModal, dirty: false } : undefined,
    visibleKpi,
    ability: ABILITY,
  });
}
