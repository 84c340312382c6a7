// The two backup dialogs on an empty page. The ledger under them is real, the app state is only what they ask of it.
import "../../app/renderer/ui/styles.css";
import { createRoot } from "react-dom/client";
import { DEFAULT_SETTINGS } from "../../app/renderer/core/defaultSettings";
import { expense } from "../../app/renderer/core/records/samples/money";
import { order } from "../../app/renderer/core/records/samples/order";
import type { User } from "../../app/renderer/core/records/user";
import { buildBackup, makeBackupBlob } from "../../app/renderer/local/backup/backupFile";
import { encryptBackup } from "../../app/renderer/local/backup/encryption";
import { buildMergePlan } from "../../app/renderer/local/backup/mergePlan";
import { getAllRecords, putRecord } from "../../app/renderer/local/database";
import { MergeBackupDialog } from "../../app/renderer/pages/admin/backup/MergeBackupDialog";
import { RestoreBackupDialog } from "../../app/renderer/pages/admin/backup/RestoreBackupDialog";
import type { AppStore } from "../../app/renderer/state/appStore";
import { AppContext } from "../../app/renderer/state/useApp";

export { getAllRecords, putRecord };

/** The text of a backup of the page's ledger. */
export async function backUp(password = "") {
  const backup = await buildBackup();
  return (await makeBackupBlob(password ? await encryptBackup(backup, password) : backup)).text();
}

const app: Partial<AppStore> = {
  settings: DEFAULT_SETTINGS,
  orders: [order({ receivedAmount: 20 }), order({ id: "ord_2", totalAmount: 30 })],
  purchases: [],
  expenses: [expense({ amount: 9000 })],
  incomes: [],
  prepays: [],
  accounts: [],
  users: [],
  currentUser: { id: "usr_1", name: "店长" } as User,
  toast: (text) => document.body.append(text),
  previewMerge: (data) => buildMergePlan(data, { customers: new Set(["cus_1"]) }),
  async mergeBackup(data, onProgress) {
    const plan = buildMergePlan(data, {});
    onProgress?.({ done: 1, total: 2, label: "单据" });
    await new Promise((resolve) => window.addEventListener("merge-end", resolve));
    return { added: 1, skipped: 1, failed: 12, errors: Array(12).fill("单据 ord_9：rejected"), plan };
  },
};

export function show(name: "restore" | "merge") {
  const Dialog = { restore: RestoreBackupDialog, merge: MergeBackupDialog }[name];
  const root = createRoot(document.getElementById("root") ?? document.body);
  const store = { getSnapshot: () => app as AppStore, subscribe: () => () => {}, start: () => () => {} };
  root.render(
    <AppContext.Provider value={store}>
      <Dialog onClose={() => root.unmount()} />
    </AppContext.Provider>,
  );
}
