import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { messageOf } from "../../core/basics/texts";
import { exportElementPdf, refuseLongPaper } from "../../documents/exportPdf";
import { numberedSheets } from "../../documents/numberedSheets";
import { printElement } from "../../documents/print";
import { useApp } from "../../state/useApp";

/** Prints an account or saves it as a PDF, and tells the user why it failed. */
export function usePaperOutput() {
  const { toast } = useApp();
  const paper = useRef<HTMLElement>(null);
  const [busy, setBusy] = useState<"print" | "pdf">();
  const [progress, setProgress] = useState("");
  const [isWhole, setWhole] = useState(false);

  async function put(way: "print" | "pdf", failure: string, work: (paper: HTMLElement) => Promise<unknown>) {
    if (busy) return;
    setBusy(way);
    // The button says so before a long paper is drawn with all its entries.
    await new Promise((resolve) => setTimeout(resolve, 30));
    try {
      // To draw all entries only to refuse them would take as long as the export.
      if (way === "pdf" && paper.current) refuseLongPaper(paper.current);
      flushSync(() => setWhole(true));
      if (paper.current) await work(paper.current);
    } catch (error) {
      toast(`${failure}：${messageOf(error)}`, "error");
    } finally {
      setWhole(false);
      setBusy(undefined);
      setProgress("");
    }
  }

  return {
    /** For the paper. */
    ref: paper,
    /** For `WholePaper`. */
    isWhole,
    isBusy: busy !== undefined,
    /** The label of the button that makes the PDF. */
    pdfLabel: (text: string) => (busy === "pdf" ? `正在生成 PDF...${progress}` : text),
    print: () =>
      put("print", "打印失败", (element) =>
        printElement(element.hasAttribute("data-flows") ? numberedSheets(element) : element),
      ),
    /** `done` is told only when there is a file. */
    savePdf: (fileName: string, done: string) =>
      put("pdf", "PDF 导出失败", async (element) => {
        const pdf = await exportElementPdf(element, fileName, undefined, {
          repeatTableHeader: "rows",
          footerSelector: ".l-foot",
          pageNoSelector: ".l-page",
          onPage: (page, pages) => setProgress(pages > 1 ? ` ${page} / ${pages}` : ""),
        });
        if (pdf) toast(done);
      }),
  };
}
