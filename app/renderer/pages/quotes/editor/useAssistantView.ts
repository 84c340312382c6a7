/*
 * Condenses the quote form and the open dialog into the snapshot published for the assistant;
 * nothing flows back into the form. Three flags for customer, lines and discount feed the draft's
 * lists and its step, so these agree.
 */
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { makeContextEntity, pickContextCaps, snapshotEnvironment } from "../../../parts/handoff/contextParts";
import { usePageSnapshot } from "../../../parts/handoff/usePageSnapshot";
import { useApp } from "../../../state/useApp";
import { quoteLabel } from "../quoteLabel";
import { isNamed } from "./quoteForm";
import type { QuoteEditor } from "./useQuoteForm";

/** What lies over the page. */
export type EditorDialog = { kind: "product-picker" | "reset-confirm" } | { kind: "image-picker"; lineId: string };

/** Tells the assistant which quote is on the page and how far it has come. */
export function useAssistantView({ form, figures }: QuoteEditor, dialog: EditorDialog | null) {
  const { can } = useApp();
  const { stored, customerName, title, remark, items, discountRate, discountAmount } = form;
  const hasCustomer = customerName.trim() !== "";
  const hasLines = items.some(isNamed);
  // A rate of 100 takes nothing off: 100 with an amount of 0 gives false, 90 with 0 gives true.
  const hasDiscount = discountRate !== 100 || discountAmount > MONEY_EPSILON;
  // Undefined until the first save; afterwards the id is the stored one, but the amount follows
  // unsaved typing.
  const entity =
    stored &&
    makeContextEntity("quote", quoteLabel(form), { id: stored.id, status: "编辑中", amount: figures.totalAmount });
  // With a customer but no named line, missing holds "货品", touched holds "客户" and step is "items".
  usePageSnapshot("quoteEdit", {
    selection: entity && { mode: "single", items: [entity] },
    draft: {
      kind: "quote",
      dirty: stored !== undefined || hasCustomer || hasLines || title.trim() !== "" || remark.trim() !== "",
      missing: [!hasCustomer && "客户", !hasLines && "货品"].filter((name) => name !== false),
      touched: [hasCustomer && "客户", hasLines && "货品", hasDiscount && "优惠"].filter((name) => name !== false),
      step: hasLines ? "settle" : "items",
    },
    openModal: dialog ? { kind: dialog.kind, dirty: false } : undefined,
    ability: { actions: ["navigate"] },
    ...snapshotEnvironment(pickContextCaps(can)),
  });
}
