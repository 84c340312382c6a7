import { buildCustomerKpis } from "../../core/keyFigures";
import type { Customer } from "../../core/records/customer";
import { CUSTOMER_LEVEL_LABELS, labelOf } from "../../core/vocabulary";
import { makeContextEntity } from "../../parts/handoff/contextParts";
import { useAssistantPage } from "../../parts/handoff/useAssistantPage";
import { ALL } from "../../parts/list/Choice";

interface ShownCustomers {
  filters: { search: string; chosen: Readonly<Record<"group" | "tag", string>> };
  figures: Parameters<typeof buildCustomerKpis>[0];
  /** The record that an open dialog is about. */
  customer: Customer | undefined;
  modal: string | undefined;
  /** Something is typed in the editor. */
  isTyped: boolean;
}

/** Tells the assistant what the page shows and what can be done there. */
export function useAssistantView({ filters, figures, customer, modal, isTyped }: ShownCustomers) {
  const chosen = Object.entries(filters.chosen).filter(([, value]) => value !== ALL);
  useAssistantPage("customers", {
    entity:
      customer &&
      makeContextEntity("customer", customer.name.trim() || "(未命名客户)", {
        id: customer.id,
        status: labelOf(CUSTOMER_LEVEL_LABELS, customer.level),
      }),
    search: filters.search.trim() || undefined,
    filters: chosen.length > 0 ? Object.fromEntries(chosen) : undefined,
    openModal: modal ? { kind: modal, dirty: isTyped } : undefined,
    visibleKpi: buildCustomerKpis(figures),
    ability: {
      actions: ["navigate", "highlight", "scrollTo", "focusField", "openDraft", "prefillForm"],
      targets: ["customers-search"],
      fields: ["customers-name", "customers-phone"],
    },
  });
}
