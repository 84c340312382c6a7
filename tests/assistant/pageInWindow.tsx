import { StrictMode, useState } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { snapshotEnvironment } from "../../app/renderer/parts/handoff/contextParts";
import { useActionTarget } from "../../app/renderer/parts/handoff/useActionTarget";
import { usePageContext, usePageContextPartial } from "../../app/renderer/parts/handoff/usePageContext";
import { usePageSnapshot } from "../../app/renderer/parts/handoff/usePageSnapshot";

export { highlightAnchor } from "../../app/renderer/assistant/tasks/actions/pageElements";
export { createLocalAction } from "../../app/renderer/cloud/ai/assistantActions";
export { actionBus } from "../../app/renderer/parts/handoff/actionBus";
export { getPageSnapshot } from "../../app/renderer/parts/handoff/pageStores";

/** An order list that leaves the tab "paid" no more once it is there. */
function Orders() {
  const [tab, setTab] = useState("all");
  useActionTarget("orders", {
    selectTab(action) {
      if (tab === "paid") return false;
      setTab(action.tab);
      return true;
    },
  });
  usePageContext("orders", { filters: { status: tab } });
  usePageSnapshot("orders", { tab: { id: tab }, ...snapshotEnvironment([]) });
  return null;
}

const Assistant = () => <output>{String(usePageContextPartial("orders")?.filters?.status)}</output>;

const root = createRoot(document.body);

export const showOrders = (isOpen: boolean) =>
  flushSync(() =>
    root.render(
      <StrictMode>
        {isOpen && <Orders />}
        <Assistant />
      </StrictMode>,
    ),
  );
