import { useCallback, useRef, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { readsPhones } from "../../../core/figureRights";
import { priceForCustomer } from "../../../core/orderMath";
import type { ImageRecord } from "../../../core/records/image";
import type { PageProps } from "../../../parts/navigation";
import { ImagePicker } from "../../../parts/pictures/ImagePicker";
import { useSizeQuestion } from "../../../parts/products/useSizeQuestion";
import { useCustomerQuestion } from "../../../parts/useCustomerQuestion";
import { useLineQuestion } from "../../../parts/useLineQuestion";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { goOnInDesk } from "../../../ui/enterKey";
import { onFirstPress } from "../../../ui/firstPress";
import { addAndGo, goToLine } from "../../../ui/goToLine";
import { Notice } from "../../../ui/Notice";
import { Hint } from "../../../ui/Sum";
import { ORDER_TIP } from "../orderTip";
import { useGoFromHere } from "../useGoFromHere";
import { CustomerCard } from "./CustomerCard";
import { enterCustomerName } from "./customers";
import "./editor.css";
import { LinesCard } from "./LinesCard";
import { QuoteHeader } from "./QuoteHeader";
import { QuoteProductPicker } from "./QuoteProductPicker";
import { QuoteRail } from "./QuoteRail";
import { addLine, addProduct, blankForm, changeLine, type QuoteForm } from "./quoteForm";
import { type EditorDialog, useAssistantView } from "./useAssistantView";
import { useQuoteForm } from "./useQuoteForm";
import { useSaveQuote } from "./useSaveQuote";

const TIP = "提示：填好明细后点「生成报价预览」查看客户版版面，确认无误后再导出 PDF。";

/** In a line, where its group stands first. */
const NAME_BOX = ".quote-name input";
const TITLE_AND_CUSTOMER = 2;

/** The quote editor: who is offered what, at which price, and what the shop earns by it. */
export function QuoteEdit({ route, onDirtyChange, ...page }: PageProps) {
  const go = useGoFromHere(page.go);
  const { customers, products, can, canWrite, writeBlockReason, toast } = useApp();
  const editor = useQuoteForm(route, onDirtyChange);
  const { form, change, customer, figures } = editor;
  const sheet = useRef<HTMLDivElement>(null);
  const { areSizesRight, sizeQuestion } = useSizeQuestion((sizes) =>
    change((current) =>
      sizes.reduce((changed, { index, fields }) => {
        const line = changed.items[index];
        return line ? changeLine(changed, line.id, fields) : changed;
      }, current),
    ),
  );
  const { areGiftsMeant, lineQuestion } = useLineQuestion({
    ...{ id: form.quoteId, items: form.items, record: "报价单", price: "报价", sheet },
  });
  const tellPriceEnded = () => toast("临时价已取消，请确认新价格", "info");
  const { takeOnlyCustomer, rememberPick, isCustomerClear, customerQuestion } = useCustomerQuestion(
    { id: form.quoteId, customerName: form.customerName, customer, stored: form.stored },
    ({ name, id }) => {
      const known = { customers, products, hidesPhones: !readsPhones(can) };
      change((current) => enterCustomerName(current, name.trim(), known, id));
    },
  );
  const saving = useSaveQuote(editor, {
    isCustomerClear,
    onFaultyLine: (line) => goToLine(sheet.current, line, NAME_BOX),
    areSizesRight,
    areGiftsMeant,
  });
  const addLines = (more: (form: QuoteForm) => QuoteForm) =>
    addAndGo(() => change(more), sheet.current, form.items.length, NAME_BOX);
  const { save, isSaving, isOutdated } = saving;
  const [dialog, setDialog] = useState<EditorDialog | null>(null);
  const close = () => setDialog(null);
  useAssistantView(editor, dialog);

  const openProducts = useCallback(() => setDialog({ kind: "product-picker" }), []);
  const openPicture = useCallback((lineId: string) => setDialog({ kind: "image-picker", lineId }), []);

  const saveOnly = async (stored = save()) => {
    const quote = await stored;
    if (!quote) return;
    toast(`报价单「${quote.title}」已保存`);
  };
  const savePreview = async () => {
    const quote = await save();
    if (!quote) return;
    // Whoever wanted to leave meanwhile is let go first: then this page is gone, and leads nowhere.
    onDirtyChange(false);
    await new Promise((done) => setTimeout(done));
    go("quotePreview", { id: quote.id, from: "quotes" });
  };
  const beginBlank = () => {
    // The terms are those of the shop, or better ones that were typed here.
    change(({ terms }) => blankForm(terms));
    saving.reset();
    close();
    toast("已新建空白报价单");
  };

  const pictured = dialog?.kind === "image-picker" ? form.items.find(({ id }) => id === dialog.lineId) : undefined;
  const setPicture = (image: ImageRecord | undefined) => {
    close();
    if (!pictured) return;
    const imageQuery = image?.keyword || pictured.imageQuery || pictured.name;
    change((current) => changeLine(current, pictured.id, image ? { imageId: image.id, imageQuery } : { imageId: "" }));
    toast(image ? "配图已应用到该报价项目" : "已移除该行配图", image ? "success" : "info");
  };

  const writing = { disabled: isSaving || !canWrite, title: writeBlockReason || undefined };
  return (
    <div
      className="page fill desk quote-editor"
      inert={isSaving}
      onKeyDown={(event) =>
        goOnInDesk(event, {
          sheet: sheet.current,
          count: form.items.length,
          name: NAME_BOX,
          above: TITLE_AND_CUSTOMER,
          onMore: () => addLines(addLine),
        })
      }
    >
      {isOutdated && (
        <Notice
          tone="warn"
          title="这份报价单刚在别处改过"
          actions={
            <>
              <Button small onClick={saving.loadNewest}>
                载入最新内容
              </Button>
              <Button small onClick={() => saveOnly(saving.saveOverNewest())}>
                用这里的内容覆盖
              </Button>
            </>
          }
        >
          {saving.replaced && `那边填的是：${saving.replaced}。`}
          你在这里填的内容还没有保存，请选择以哪一份为准。
        </Notice>
      )}
      <QuoteHeader editor={editor} saving={saving} onBlank={() => setDialog({ kind: "reset-confirm" })} />
      <CustomerCard editor={editor} onPicked={rememberPick} onNameLeft={takeOnlyCustomer} />
      <LinesCard
        editor={editor}
        sheet={sheet}
        addLines={addLines}
        openProducts={openProducts}
        openPicture={openPicture}
      />
      <aside className="rail">
        <QuoteRail editor={editor} onPriceEnded={tellPriceEnded} />
        <footer className="rail-foot">
          <Button {...writing} kind="primary" className="main" onClick={onFirstPress(savePreview)}>
            生成报价预览
          </Button>
          <Button {...writing} className="main" onClick={onFirstPress(() => saveOnly())}>
            {isSaving ? "保存中…" : "保存报价单"}
          </Button>
          <Hint text={form.status === "accepted" ? ORDER_TIP : TIP} />
          <output>
            报价合计 <b className="num">{formatMoney(figures.totalAmount)}</b>
          </output>
        </footer>
      </aside>

      {customerQuestion}
      {sizeQuestion}
      {lineQuestion}
      {dialog?.kind === "product-picker" && (
        <QuoteProductPicker
          onAdd={(product) => change((current) => addProduct(current, product, priceForCustomer(product, customer)))}
          onClose={close}
        />
      )}
      {pictured && (
        <ImagePicker
          itemName={pictured.name}
          keyword={pictured.imageQuery || pictured.name}
          currentImageId={pictured.imageId}
          onPick={setPicture}
          onClear={() => setPicture(undefined)}
          onClose={close}
        />
      )}
      {dialog?.kind === "reset-confirm" && (
        <ConfirmDialog
          title="新建空白报价单"
          message={
            <>
              <p>当前填写的内容将被清空，已保存的报价单不受影响。</p>
              <p>确定要新建吗？</p>
            </>
          }
          confirmText="新建空白"
          onConfirm={beginBlank}
          onCancel={close}
        />
      )}
    </div>
  );
}
