import { buildOrderListKpis } from "../../../core/keyFigures";
import { payStatusLabel } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { type ContextEntity, type ContextFilters, makeContextEntity } from "../../../parts/handoff/contextParts";
import { useActionTarget } from "../../../parts/handoff/useActionTarget";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { readableSums } from "../../../parts/ownFigures";
import { useApp } from "../../../state/useApp";
import type { OrderDialog } from "./OrderDialogs";
import { isStatus, type OrderFilters, STATUS_TABS } from "./orderFilters";
import type { OrderList } from "./useOrderList";

const describeOrder = ({ id, code, totalAmount, ...order }: Order) =>
  makeContextEntity("order", code, { id, status: payStatusLabel(order), amount: totalAmount });

/** The order that "这张单" means. */
function chosenOrder(expanded: Order | undefined, dialog: OrderDialog | null): ContextEntity | undefined {
  if (expanded) return describeOrder(expanded);
  switch (dialog?.kind) {
    case "collect":
      return describeOrder(dialog.order);
    case "delete":
      return makeContextEntity("order", dialog.order.code, { id: dialog.order.id, status: "待删除" });
    case "revert":
      return makeContextEntity("order", dialog.order.code, { id: dialog.order.id, status: "待反审" });
  }
}

function describeFilters({ period, from, to, ...filters }: OrderFilters): ContextFilters {
  const { status, operator, customer, payMethod } = filters;
  const chosen = Object.entries({ status, operator, customer, payMethod }).filter(([, value]) => value !== "all");
  return { ...Object.fromEntries(chosen), range: period, ...(period === "custom" && { from, to }) };
}

const MODAL_NAMES: Partial<Record<OrderDialog["kind"], string>> = {
  collect: "order-pay",
  delete: "order-delete",
  revert: "order-revert",
  performance: "order-perf",
  refund: "order-refund",
};

/** Tells the assistant what the list shows, and lets it choose a tab. */
export function useAssistantView(
  { filters, filter, totals, received, shown }: OrderList,
  expanded: Order | undefined,
  dialog: OrderDialog | null,
) {
  const { can, isOwner } = useApp();
  const entity = chosenOrder(expanded, dialog);
  const modal = dialog ? MODAL_NAMES[dialog.kind] : undefined;
  const search = filters.search.trim() || undefined;
  useAssistantPage("orders", {
    entity,
    filters: describeFilters(filters),
    search,
    visibleKpi: buildOrderListKpis({ ...totals, received, count: shown.length }, readableSums({ can, isOwner })),
    tab: { id: filters.status },
    openModal: modal ? { kind: modal, dirty: false } : undefined,
    ability: {
      actions: ["navigate", "filter", "highlight", "scrollTo", "selectTab"],
      tabs: STATUS_TABS.map(({ key }) => key),
      targets: ["orders-search", "orders-status"],
    },
  });
  useActionTarget("orders", {
    selectTab({ page, tab }) {
      if (page !== "orders" || !isStatus(tab)) return false;
      filter({ status: tab });
      return true;
    },
  });
}
