// The quote editor by itself, with a button that hands it a draft while it is open, as the assistant does.
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { DEFAULT_SETTINGS } from "../../app/renderer/core/defaultSettings";
import type { Quote } from "../../app/renderer/core/records/quote";
import { publishQuoteDraftHandoff } from "../../app/renderer/extract/drafts/publishDrafts";
import type { QuoteDraft } from "../../app/renderer/extract/drafts/quoteDraft";
import { QuoteEdit } from "../../app/renderer/pages/quotes/editor/QuoteEdit";
import { type Go, type PageRoute, placeOf } from "../../app/renderer/parts/navigation";
import type { AppStore } from "../../app/renderer/state/appStore";
import { AppContext } from "../../app/renderer/state/useApp";

/** What was saved, and what it was based on. */
export const saved: { quote: Quote; base: Quote | null | undefined }[] = [];

/**
 * Holds just the part of the store that is listed here; the cast to AppStore below hides the rest
 * from the type checker, so an editor that starts to read another member gets undefined. toast
 * does nothing, so no messages appear.
 */
const app: Partial<AppStore> = {
  ...{ quotes: [], customers: [], products: [], currentUser: null, settings: DEFAULT_SETTINGS as AppStore["settings"] },
  ...{ canWrite: true, writeBlockReason: "", can: () => true, toast: () => {} },
  // The code follows the number of saves, not of quotes: after two saves of BJ1 the next code is
  // BJ3.
  generateCode: async () => `BJ${saved.length + 1}`,
  saveQuote: async (quote, base) => void saved.push({ quote, base }),
  latest: () => undefined,
};
/**
 * The snapshot is the same object every time and subscribers are never called, so a save does not
 * redraw the window through the store, and `quotes` stays empty.
 */
const store = { getSnapshot: () => app as AppStore, subscribe: () => () => {}, start: () => () => {} };

const item = { productId: "", group: "写真", name: "海报", spec: "", unit: "张", qty: 2, price: 50, amount: 100 };
const DRAFT: QuoteDraft = {
  ...{ title: "草稿报价", customerName: "", items: [item], total: 100, overBudget: false, note: "", source: "local" },
};

function Window() {
  const [route, setRoute] = useState<PageRoute>({ name: "quoteEdit" });
  const go: Go = (name, extra) => setRoute({ name, ...extra });
  // The draft is published before the route is set, so it is already there when the editor is
  // drawn for the new route.
  const handDraft = () => {
    publishQuoteDraftHandoff(DRAFT);
    go("quoteEdit");
  };
  return (
    <AppContext.Provider value={store}>
      <QuoteEdit key={placeOf(route)} route={route} go={go} onDirtyChange={() => {}} />
      <button type="button" onClick={handDraft}>
        用草稿
      </button>
    </AppContext.Provider>
  );
}

createRoot(document.getElementById("root") ?? document.body).render(<Window />);
