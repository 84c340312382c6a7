// The expenses page by itself, beside the assistant that hands it drafts and changes.
import { createRoot } from "react-dom/client";
import { createLocalAction } from "../../app/renderer/cloud/ai/assistantActions";
import { registerDraftPayload } from "../../app/renderer/cloud/ai/draftRegistry";
import { DEFAULT_SETTINGS } from "../../app/renderer/core/defaultSettings";
import type { Expense } from "../../app/renderer/core/records/money";
import { account, expense } from "../../app/renderer/core/records/samples/money";
import { Expenses } from "../../app/renderer/pages/money/expenses/Expenses";
import { actionBus } from "../../app/renderer/parts/handoff/actionBus";
import type { AppStore } from "../../app/renderer/state/appStore";
import { AppContext } from "../../app/renderer/state/useApp";

export { actionBus } from "../../app/renderer/parts/handoff/actionBus";
export { publishEditHandoff } from "../../app/renderer/parts/handoff/handoffs";

/** Every try to save, of which the first fails. */
export const tries: { expense: Expense; base: Expense | null | undefined }[] = [];

const app: Partial<AppStore> = {
  ...{
    accounts: [account({ kind: "bank" })],
    expenses: [expense({ amount: 80, accountId: "acc_1" })],
    suppliers: [],
    purchases: [],
  },
  ...{ currentUser: null, settings: DEFAULT_SETTINGS as AppStore["settings"] },
  ...{ canWrite: true, writeBlockReason: "", can: () => true, toast: () => {}, latest: () => undefined },
  generateCode: async () => `ZC${tries.length + 1}`,
  saveExpense: async (saved, base) => {
    tries.push({ expense: saved, base });
    if (tries.length === 1) throw new Error("网络中断");
  },
};
const store = { getSnapshot: () => app as AppStore, subscribe: () => () => {}, start: () => () => {} };

/** The assistant opens a new expense; gives what became of it. */
export function openDraft(id: string, draft: object) {
  registerDraftPayload(id, draft);
  const action = createLocalAction("openDraft", { page: "expenses", draftId: id, kind: "expense", mode: "create" });
  return actionBus.request("expenses", action);
}

createRoot(document.getElementById("root") ?? document.body).render(
  <AppContext.Provider value={store}>
    <Expenses route={{ name: "expenses" }} go={() => {}} onDirtyChange={() => {}} />
  </AppContext.Provider>,
);
