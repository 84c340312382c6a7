/*
 * Shows one stored quote as a sheet of paper and lets the user print it, save it as a PDF or
 * switch its layout. The quote is looked up by the route's id, and its readable form, layout and
 * pictures feed one paper element, which print and exportPdf both reach through the same ref. Both
 * wait for the pictures before they touch that element, and each has a busy flag of its own that
 * disables its button meanwhile. Whatever follows the early return for an unknown id, the two
 * handlers included, may rely on the quote being there.
 */
import { useMemo, useRef, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { messageOf } from "../../../core/basics/texts";
import { readableQuote } from "../../../core/figureRights";
import { tellUnpriced } from "../../../core/gifts";
import { ordersOfQuotes } from "../../../core/quotedOrders";
import type { Quote } from "../../../core/records/quote";
import { exportElementPdf } from "../../../documents/exportPdf";
import { numberedSheets } from "../../../documents/numberedSheets";
import { printElement } from "../../../documents/print";
import { usePaperFit } from "../../../documents/usePaperFit";
import { makeContextEntity, pickContextCaps, snapshotEnvironment } from "../../../parts/handoff/contextParts";
import { usePageSnapshot } from "../../../parts/handoff/usePageSnapshot";
import type { PageProps } from "../../../parts/navigation";
import { useArrivingImages } from "../../../parts/pictures/useLineImages";
import { ReadOut } from "../../../parts/ReadOut";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { EmptyState } from "../../../ui/EmptyState";
import { onFirstPress } from "../../../ui/firstPress";
import { Notice } from "../../../ui/Notice";
import { LayoutPicker } from "../layouts/LayoutPicker";
import { buildQuoteLayoutModel } from "../layouts/layoutModel";
import { QuotePaper } from "../layouts/QuotePaper";
import { orDash } from "../layouts/quoteTexts";
import { ORDER_NOW } from "../orderTip";
import { quoteLabel } from "../quoteLabel";
import { useQuoteLayout } from "./useQuoteLayout";

/**
 * One shared array, so that the picture hook gets the same reference at each render while there is
 * no quote; a literal in the call would be a new array every time.
 */
const NO_ITEMS: Quote["items"] = [];

/** One quote as the customer will get it: to be printed, saved as a PDF, or given another layout. */
export function QuotePreview({ route: { id: quoteId = "", from: back = "quotes" }, go }: PageProps) {
  const { quotes, orders, settings, canWrite, writeBlockReason, markQuoteExported, toast, can, isOwner } = useApp();
  // Undefined when no quote has this id. The hooks below have to bear that, since they run before
  // the early return.
  const quote = useMemo(() => quotes.find(({ id }) => id === quoteId), [quotes, quoteId]);
  const { images, whenArrived } = useArrivingImages(quote?.items ?? NO_ITEMS);
  const { layout, pickLayout } = useQuoteLayout(quote);
  const [isExporting, setExporting] = useState(false);
  const [isPrinting, setPrinting] = useState(false);
  // Null again once the page is unmounted, which is how exportPdf notices after its wait that the
  // user has gone.
  const paper = useRef<HTMLElement>(null);
  const stage = usePaperFit();

  // Undefined without a quote; the snapshot below then carries neither a selection nor a tab.
  const entity =
    quote &&
    makeContextEntity("quote", quoteLabel(quote), { id: quoteId, status: quote.status, amount: quote.totalAmount });
  usePageSnapshot("quotePreview", {
    selection: entity && { mode: "single", items: [entity] },
    tab: quote && { id: layout.id },
    ability: { actions: ["navigate"] },
    ...snapshotEnvironment(pickContextCaps(can)),
  });

  // Hooks must run in the same order at each render, so this return may not move above any of
  // them.
  if (!quote) {
    return (
      <div className="page">
        <Card>
          <EmptyState icon="order" text="未找到该报价单，可能已被删除" />
        </Card>
      </div>
    );
  }

  const print = async () => {
    setPrinting(true);
    try {
      await whenArrived();
      // Read after the wait, not before: if the page is gone by then it is null, and nothing is
      // printed.
      const { current: sheet } = paper;
      // In a frame the footer, in whose line the number stands, is higher.
      if (sheet)
        await printElement(sheet.hasAttribute("data-flows") ? numberedSheets(sheet, layout.isFramed && 15.8) : sheet);
    } catch (error) {
      toast(`打印失败：${messageOf(error)}`, "error");
    } finally {
      // Runs after a failure too, so that the button can be pressed again.
      setPrinting(false);
    }
  };

  const exportPdf = async () => {
    setExporting(true);
    try {
      // Taken from the promise and not from images: this handler still holds the images of the
      // render in which it was pressed, and pictures that came later would count as missing.
      const found = await whenArrived();
      // The user may have left the page meanwhile.
      if (!paper.current) return;
      // A name that is blank or only spaces falls back to 客户: code Q7 without a customer gives
      // Q7_客户_报价单.pdf.
      const name = `${quote.code}_${quote.customerName.trim() || "客户"}_报价单.pdf`;
      // The ?? replaces only null and undefined, so a layout that leaves isFramed out gets "rows",
      // while true or false is passed on as it is. The footer gap is 0 for a framed layout.
      const pdf = await exportElementPdf(paper.current, name, undefined, {
        // It closes the frame at the top.
        repeatTableHeader: layout.isFramed ?? "rows",
        footerSelector: ".q-foot, .quote-foot",
        pageNoSelector: ".q-page-no, .quote-page-no",
        footerGap: layout.isFramed && 0,
      });
      // Without a result the export ends quietly: no message, and it is not counted as an export.
      if (!pdf) return;
      // Counts lines, not pictures: two lines that share one picture that did not arrive make 2. A
      // line without an imageId misses nothing.
      const missing = quote.items.filter(({ imageId }) => imageId && !found[imageId]).length;
      if (missing > 0) toast(`报价单 PDF 已导出，但有 ${missing} 项配图没取到，没有印上`, "error");
      else toast("报价单 PDF 已导出");
      // The file lies on the disk whether or not the ledger could count it.
      await markQuoteExported(quote.id).catch(() => {});
    } catch (error) {
      toast(`PDF 导出失败：${messageOf(error)}`, "error");
    } finally {
      setExporting(false);
    }
  };

  // For the paper alone: what is stored keeps the whole account.
  const readable = readableQuote(quote, can);
  // Worked out from the stored quote, not from the readable one that the paper gets. Here it
  // supplies the picture count in the bar and the check for an empty shop name.
  const { shotCount, billedCount, storeName } = buildQuoteLayoutModel(quote, settings, images);
  const unpriced = tellUnpriced(quote);
  // With an order, its code stands in the bar; an accepted quote without one shows the tip on how
  // to make it.
  const order = ordersOfQuotes(orders).get(quote.id);
  // The last hints compare the readable quote with the stored one, so a note about missing rights
  // appears only where the phone or the issuer was in fact changed for this account.
  return (
    <div className="page">
      <div className="paper-bar no-print">
        <Button icon="back" onClick={() => go(back, { from: "quotePreview" })}>
          返回列表
        </Button>
        <dl>
          <ReadOut label="报价单号">{quote.code}</ReadOut>
          <ReadOut label="客户" gives>
            {orDash(quote.customerName)}
          </ReadOut>
          <ReadOut label="报价合计" tone="money">
            {formatMoney(quote.totalAmount)}
          </ReadOut>
          {order && <ReadOut label="已开单">{order.code}</ReadOut>}
          <ReadOut label="配图">{`${shotCount}/${billedCount} 项`}</ReadOut>
          <ReadOut label="已导出">{`${quote.exportCount} 次`}</ReadOut>
          <ReadOut label="当前版式">{layout.name}</ReadOut>
        </dl>
        <div className="paper-bar-end">
          <Button icon="printer" disabled={isPrinting} onClick={onFirstPress(print)}>
            打印
          </Button>
          <Button icon="edit" onClick={() => go("quoteEdit", { id: quote.id, from: "quotePreview" })}>
            修改报价
          </Button>
          <Button kind="primary" icon="pdf" disabled={isExporting} onClick={exportPdf}>
            {isExporting ? "正在生成 PDF..." : "导出 PDF 报价单"}
          </Button>
        </div>
      </div>
      <div title={writeBlockReason || undefined}>
        <LayoutPicker value={layout.id} disabled={!canWrite} onChange={pickLayout} />
      </div>
      {unpriced && <Notice tone="warn">{`${unpriced}。不是赠送的，请点「修改报价」补上。`}</Notice>}
      {quote.status === "accepted" && !order && <Notice>{ORDER_NOW}</Notice>}
      {storeName === "" && (
        <Notice
          tone="warn"
          actions={
            isOwner && (
              <Button small onClick={() => go("settings")}>
                去填写
              </Button>
            )
          }
        >
          报价单上还没有店名，客户看不出是谁报的价。请在「系统设置」填写店铺名称。
        </Notice>
      )}
      <div className="paper-stage" ref={stage}>
        <QuotePaper ref={paper} layout={layout} quote={readable} settings={settings} imgMap={images} />
      </div>
      <p className="paper-hint no-print">
        提示：预览内容与导出 PDF 完全一致，7
        种版式的内容相同、只是排版与主色不同，分组名称只印在「经典绿」上；客户版报价单不含成本与毛利信息。
        {readable.phone !== quote.phone && "客户电话只对有「客户档案（查看）」权限的账号显示。"}
        {readable.issuer !== quote.issuer && "报价方的银行账号只对有「三方报价与拟合同」权限的账号完整显示。"}
      </p>
    </div>
  );
}
