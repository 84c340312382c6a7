// The customers page by itself, with the assistant's side of the window in reach. The app state is only what the page asks.
import "../../app/renderer/ui/styles.css";
import { createRoot } from "react-dom/client";
import type { Customer } from "../../app/renderer/core/records/customer";
import { customer } from "../../app/renderer/core/records/samples/customer";
import type { CapKey } from "../../app/renderer/core/vocabulary";
import { Customers } from "../../app/renderer/pages/customers/Customers";
import type { AppStore } from "../../app/renderer/state/appStore";
import { AppContext } from "../../app/renderer/state/useApp";

export { createLocalAction } from "../../app/renderer/cloud/ai/assistantActions";
export { registerDraftPayload } from "../../app/renderer/cloud/ai/draftRegistry";
export { actionBus } from "../../app/renderer/parts/handoff/actionBus";
export { publishEditHandoff } from "../../app/renderer/parts/handoff/handoffs";
export { getPageSnapshot } from "../../app/renderer/parts/handoff/pageStores";

export const saved: Customer[] = [];

export function show(caps: readonly CapKey[]) {
  const app = {
    customers: [customer({ id: "cus_1", name: "启明小学", discountRate: 85 })],
    ...{ products: [], orders: [], prepays: [], accounts: [], settings: {} },
    ...{ canWrite: true, writeBlockReason: "" },
    toast() {},
    latest: () => undefined,
    saveCustomer: async (record: Customer) => void saved.push(record),
    can: (cap: CapKey) => caps.includes(cap),
  } as unknown as AppStore;
  createRoot(document.getElementById("root") ?? document.body).render(
    <AppContext.Provider value={{ getSnapshot: () => app, subscribe: () => () => {}, start: () => () => {} }}>
      <Customers />
    </AppContext.Provider>,
  );
}
