import { useMemo, useState } from "react";
import { readableOrder } from "../../../core/figureRights";
import { PAGE_TITLES } from "../../../core/pageTitles";
import { makeContextEntity, pickContextCaps, snapshotEnvironment } from "../../../parts/handoff/contextParts";
import { usePageSnapshot } from "../../../parts/handoff/usePageSnapshot";
import type { PageProps } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { PaidDays } from "../list/PaidDays";
import { ReceiptView } from "./ReceiptView";
import type { ReceiptPaper } from "./receiptForm";

/** The page that shows, prints and saves one order's work sheet. */
export function Receipt({ route, go }: PageProps) {
  const { id: orderId = "", from: back = "orders" } = route;
  const { orders, settings, currentUser, markPrinted, toast, can } = useApp();
  const [paper, setPaper] = useState<ReceiptPaper>("triple");
  const order = useMemo(() => {
    const stored = orders.find(({ id }) => id === orderId);
    return stored && readableOrder(stored, can);
  }, [orders, orderId, can]);
  const entity = order && makeContextEntity("order", order.code, { id: order.id, amount: order.totalAmount });

  usePageSnapshot("receipt", {
    selection: entity && { mode: "single", items: [entity] },
    tab: { id: paper },
    ability: { actions: ["navigate"] },
    ...snapshotEnvironment(pickContextCaps(can)),
  });

  return (
    <ReceiptView
      order={order}
      settings={settings}
      userName={currentUser?.name ?? ""}
      paper={paper}
      onPaper={setPaper}
      markPrinted={markPrinted}
      toast={toast}
      backTo={back === "orders" ? "列表" : PAGE_TITLES[back]}
      onBack={() => go(back, { from: "receipt" })}
      onEdit={() => go("new", { id: orderId, from: "receipt" })}
    >
      {order && <PaidDays order={order} className="paper-hint no-print" />}
    </ReceiptView>
  );
}
