// The two cards about prices on a page of their own, as they will stand among the settings. The service is real; the app
// state is only what the cards ask of it.
import "../../app/renderer/ui/styles.css";
import { createRoot } from "react-dom/client";
import { submitLogin } from "../../app/renderer/cloud/serverOperations";
import { setShopId, setTokens } from "../../app/renderer/cloud/session";
import { BookingMetricsCard } from "../../app/renderer/pages/pricing/BookingMetricsCard";
import { PriceBookCard } from "../../app/renderer/pages/pricing/book/PriceBookCard";
import type { AppStore } from "../../app/renderer/state/appStore";
import { AppContext } from "../../app/renderer/state/useApp";

// The page is a single script, without the file that a worker would load: spreadsheets are read in the window.
Object.assign(window, { Worker: undefined });

const toasts = document.body.appendChild(document.createElement("output"));

const app: Partial<AppStore> = {
  canWrite: true,
  writeBlockReason: "",
  toast: (text) => toasts.append(text),
};

export async function show(login: { account: string; password: string }, changes: Partial<AppStore> = {}) {
  const answer = await submitLogin({ ...login, deviceLabel: "Windows 电脑", deviceId: "price-book" });
  setTokens(answer.tokens);
  setShopId(answer.identity.shopId);
  const shown = { ...app, ...changes } as AppStore;
  const store = { getSnapshot: () => shown, subscribe: () => () => {}, start: () => () => {} };
  createRoot(document.getElementById("root") ?? document.body).render(
    <AppContext.Provider value={store}>
      <div className="page narrow">
        <PriceBookCard onDirtyChange={() => {}} />
        <BookingMetricsCard />
      </div>
    </AppContext.Provider>,
  );
}
