import { StrictMode, useState } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { snapshotEnvironment } from "../../app/renderer/assistant/protocol/contextParts";
import { useActionTarget } from "../../app/renderer/assistant/protocol/useActionTarget";
import { usePageContext, usePageContextPartial } from "../../app/renderer/assistant/protocol/usePageContext";
import { usePageSnapshot } from "../../app/renderer/assistant/protocol/usePageSnapshot";

export { createLocalAction } from "../../app/renderer/assistant/client/assistantActions";
export { actionBus } from "../../app/renderer/assistant/protocol/actionBus";
export { getPageSnapshot } from "../../app/renderer/assistant/protocol/pageStores";
export { highlightAnchor } from "../../app/renderer/assistant/tasks/actions/pageElements";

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
