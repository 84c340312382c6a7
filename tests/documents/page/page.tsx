// One receipt in a page of its own, as large as the address asks for: ?lines=30&long
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { DEFAULT_SETTINGS } from "../../../app/renderer/core/defaultSettings";
import { exportElementPdf, exportPagesPdf } from "../../../app/renderer/documents/exportPdf";
import { exportWorkbook } from "../../../app/renderer/documents/exportWorkbook";
import { ReceiptView } from "../../../app/renderer/pages/orders/receipt/ReceiptView";
import type { ReceiptPaper } from "../../../app/renderer/pages/orders/receipt/receiptForm";
import "../../../app/renderer/ui/styles.css";
import { regionWithFooter } from "./region";
import { sampleOrder } from "./sampleOrder";

const documents = { exportElementPdf, exportPagesPdf, exportWorkbook, regionWithFooter };
declare global {
  interface Window {
    /** For the tests to call. */
    documents: typeof documents;
  }
}
window.documents = documents;

const query = new URLSearchParams(location.search);
if (query.has("dark")) document.documentElement.classList.add("theme-dark");

const settings = {
  ...DEFAULT_SETTINGS,
  address: "滨江路 18 号一楼",
  phone: "0571-8800 1234",
  wechat: "print18",
  qq: "800123",
};

function Page() {
  const [order, setOrder] = useState(() => sampleOrder(Number(query.get("lines") ?? 3), query.has("long")));
  const [paper, setPaper] = useState<ReceiptPaper>("triple");
  const [messages, setMessages] = useState<string[]>([]);
  const markPrinted = async () =>
    setOrder((old) => ({ ...old, printCount: old.printCount + 1, printedAt: "2025-03-09 18:30:00" }));
  return (
    <main style={{ padding: "1.5rem" }}>
      <ReceiptView
        order={query.has("missing") ? undefined : order}
        settings={settings}
        userName="周敏"
        paper={paper}
        onPaper={setPaper}
        markPrinted={markPrinted}
        toast={(text) => setMessages((old) => [...old, text])}
        backTo="列表"
        onBack={() => {}}
        onEdit={() => {}}
      />
      <output className="no-print">{messages.join("\n")}</output>
    </main>
  );
}

const root = document.getElementById("root");
if (root) createRoot(root).render(<Page />);
