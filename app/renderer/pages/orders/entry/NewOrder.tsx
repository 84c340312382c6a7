import { useCallback, useRef, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { readsPhones } from "../../../core/figureRights";
import { priceForCustomer } from "../../../core/orderMath";
import type { ImageRecord } from "../../../core/records/image";
import type { Order } from "../../../core/records/order";
import type { Product } from "../../../core/records/product";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { EitherDialog } from "../../../parts/EitherDialog";
import type { PageProps } from "../../../parts/navigation";
import { type CreditRights, readsCredit } from "../../../parts/ownFigures";
import { ImagePicker } from "../../../parts/pictures/ImagePicker";
import { useSizeQuestion } from "../../../parts/products/useSizeQuestion";
import { useCustomerQuestion } from "../../../parts/useCustomerQuestion";
import { useLineQuestion } from "../../../parts/useLineQuestion";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { goOnInDesk } from "../../../ui/enterKey";
import { addAndGo, goToLine } from "../../../ui/goToLine";
import { Notice } from "../../../ui/Notice";
import { useLasting } from "../../../ui/useLasting";
import { CustomerCard } from "./CustomerCard";
import { type CreditState, enterCustomerName } from "./customers";
import { LessMoneyDialog } from "./LessMoneyDialog";
import { LinesCard } from "./LinesCard";
import { OrderHeader } from "./OrderHeader";
import { OrderProductPicker } from "./OrderProductPicker";
import { addLine, addProductLine, blankForm, changeLine, setLineProduct } from "./orderForm";
import { PrepayOffer } from "./PaidBlocks";
import { PriceNews } from "./PriceNews";
import { RestoreDialog } from "./RestoreDialog";
import { SaveButtons } from "./SaveButtons";
import { Booking, SettlementRail } from "./SettlementRail";
import { useAssistantView } from "./useAssistantView";
import { useDocumentCode } from "./useDocumentCode";
import { useOrderEntry } from "./useOrderEntry";
import { useOrderHandoffs } from "./useOrderHandoffs";
import { type EarlierPayment, type MoneyAlong, type PrepayBack, type SaveRequest, useSaveOrder } from "./useSaveOrder";
import { useUnsavedOrder } from "./useUnsavedOrder";
import { UnassignedToo, WhichPayments } from "./WhichPayments";
import "./entry.css";

/** What lies over the page; a number is the line whose picture is chosen. */
export type EntryDialog = "products" | "reset" | number | null;

/** Order entry: who orders what, what it costs and what is paid. The route's id is the order to edit, if any. */
export function NewOrder({ route: { id: editId }, go, onDirtyChange }: PageProps) {
  const { accounts, customers, orders, products, toast, can } = useApp();
  const entry = useOrderEntry(editId, onDirtyChange);
  const { form, change, isDirty, customer, isLocked } = entry;
  const { code, retry, spend } = useDocumentCode(form.orderId, !form.stored, form.tried?.code);
  // Before the next one, which forgets the assistant's draft when the page is left: it is kept with the order.
  const forgetUnsaved = useUnsavedOrder(form, isDirty);
  const { unsaved, answerUnsaved, heldEdit, answerHeld } = useOrderHandoffs(entry, editId);
  const [lastSavedId, setLastSavedId] = useState("");
  const [dialog, setDialog] = useState<EntryDialog>(null);
  const close = () => setDialog(null);

  const showReceipt = (id: string) => {
    onDirtyChange(false);
    go("receipt", { id, from: "new" });
  };
  const beginNext = (savedId: string) => {
    const next = blankForm(accounts);
    forgetUnsaved();
    change(() => next);
    setLastSavedId(savedId);
    setDialog(null);
  };
  const sheet = useRef<HTMLDivElement>(null);
  const rail = useRef<HTMLElement>(null);
  const addBlankLine = () => addAndGo(() => change(addLine), sheet.current, form.items.length);
  const { areSizesRight, sizeQuestion } = useSizeQuestion((sizes) =>
    change((current) => sizes.reduce((changed, { index, fields }) => changeLine(changed, index, fields), current)),
  );
  const { areGiftsMeant, lineQuestion } = useLineQuestion({
    ...{ id: form.orderId, items: form.items, record: "单", price: "实价", sheet },
  });
  const tellPriceEnded = () => toast("临时价已取消，请确认新价格", "info");
  const { takeOnlyCustomer, rememberPick, isCustomerClear, customerQuestion } = useCustomerQuestion(
    { id: form.orderId, customerName: form.customerName, customer, stored: form.stored },
    ({ name, id }) => {
      const known = { customers, orders, products, hidesPhones: !readsPhones(can) };
      change((current) => enterCustomerName(current, name.trim(), known, id));
    },
  );
  const saving = useSaveOrder(entry, code, {
    isCustomerClear,
    areSizesRight,
    areGiftsMeant,
    onFaultyLine: (line) => goToLine(sheet.current, line),
    onMissingReason: () => {
      const box = rail.current?.querySelector<HTMLElement>('[aria-label="抹零原因"]');
      box?.focus();
      // Once the refusal has taken its place at the foot of the rail.
      requestAnimationFrame(() => box?.scrollIntoView({ block: "nearest" }));
    },
    onTry: spend,
    onStored: forgetUnsaved,
    onDone: ({ id }: Order, { preview }: SaveRequest) => (preview ? showReceipt(id) : beginNext(id)),
  });

  const isSavingLong = useLasting(saving.isSaving);
  useAssistantView(entry, saving.question?.credit ? "over-limit" : dialog);

  const lineToFill = useRef<number>(undefined);
  const openProducts = useCallback((line?: number) => {
    lineToFill.current = line;
    setDialog("products");
  }, []);
  const addProduct = useCallback(
    (product: Product) => {
      const line = lineToFill.current;
      lineToFill.current = undefined;
      const price = priceForCustomer(product, customer);
      change((current) =>
        line === undefined ? addProductLine(current, product, price) : setLineProduct(current, line, product, price),
      );
    },
    [change, customer],
  );
  const pictured = typeof dialog === "number" ? form.items[dialog] : undefined;
  const setPicture = (image: ImageRecord | undefined) => {
    close();
    if (typeof dialog !== "number" || !pictured) return;
    const imageQuery = image?.keyword || pictured.imageQuery || pictured.name;
    change((current) => changeLine(current, dialog, image ? { imageId: image.id, imageQuery } : { imageId: "" }));
    toast(image ? "配图已应用到该经营项目" : "已移除该行配图", image ? "success" : "info");
  };

  const buttons = {
    isBlocked: isLocked || saving.isSaving,
    isSaving: saving.isSaving,
    usualMode: entry.usualMode,
    onSave: saving.save,
  };

  return (
    <div
      className="page fill desk order-entry"
      inert={isSavingLong}
      onKeyDown={(event) => goOnInDesk(event, { sheet: sheet.current, count: form.items.length, onMore: addBlankLine })}
    >
      {isLocked && (
        <Notice tone="warn" icon="lock">
          {`单据 ${form.stored?.code} 已审核，员工不能修改或删除。如需调整，请联系店主在「账目单据」里先 「反审」这张单。`}
        </Notice>
      )}
      {form.openPoints && (
        <Notice
          tone="warn"
          actions={
            <Button small onClick={() => change((current) => ({ ...current, openPoints: undefined }))}>
              已处理
            </Button>
          }
        >
          {form.openPoints.texts.join("")}
        </Notice>
      )}
      <PriceNews entry={entry} />
      {heldEdit && (
        <Notice
          tone="warn"
          actions={
            <>
              <Button small onClick={() => answerHeld(true)}>
                改成草稿的
              </Button>
              <Button small onClick={() => answerHeld(false)}>
                保留现在的
              </Button>
            </>
          }
        >
          {`这张单在草稿拟好后又改过，先保留现在的。草稿写的是：${heldEdit}`}
        </Notice>
      )}
      <OrderHeader entry={entry} code={code} onRetryCode={retry} onReset={() => setDialog("reset")}>
        <SaveButtons {...buttons} place="top" />
      </OrderHeader>
      <CustomerCard entry={entry} onPicked={rememberPick} onNameLeft={takeOnlyCustomer} />
      <LinesCard
        entry={entry}
        sheet={sheet}
        addBlankLine={addBlankLine}
        openProducts={openProducts}
        openPicture={setDialog}
      />
      <aside className="rail" ref={rail}>
        <SettlementRail
          entry={entry}
          onPriceEnded={tellPriceEnded}
          onRevoke={() => go("receivables", { id: editId, from: "new" })}
        />
        <footer className="rail-foot">
          {saving.failure && <p className="save-failure">{saving.failure}</p>}
          <Booking entry={entry} lastBack={lastSavedId ? saving.lastBack : undefined} />
          <SaveButtons {...buttons} place="foot" />
          <PrepayOffer entry={entry} />
          <Button kind="link" disabled={!lastSavedId} onClick={() => showReceipt(lastSavedId)}>
            查看上一张单据预览
          </Button>
        </footer>
      </aside>

      {unsaved && <RestoreDialog unsaved={unsaved} onAnswer={answerUnsaved} />}
      {dialog === "products" && (
        <OrderProductPicker
          onAdd={addProduct}
          onBlankLine={() => {
            change(addLine);
            close();
          }}
          onClose={close}
        />
      )}
      {pictured && (
        <ImagePicker
          title="为经营项目配图"
          itemName={pictured.name}
          keyword={pictured.imageQuery || pictured.name}
          currentImageId={pictured.imageId}
          onPick={setPicture}
          onClear={() => setPicture(undefined)}
          onClose={close}
        />
      )}
      {dialog === "reset" && (
        <ConfirmDialog
          danger
          title="重置当前单据"
          message="将清空当前录入的客户信息与全部明细，此操作不影响已保存的单据。"
          confirmText="确认重置"
          onConfirm={() => beginNext("")}
          onCancel={close}
        />
      )}
      {customerQuestion}
      {sizeQuestion}
      {lineQuestion}
      {saving.countedQuestion}
      {saving.paidTwiceQuestion}
      {saving.question?.ahead && (
        <ConfirmDialog
          title="业务日期还没到"
          message={`这张单会记在 ${saving.question.ahead}，今天的营业额里没有它。填错了，请取消后改「业务日期」。`}
          confirmText="按这天保存"
          onConfirm={() => saving.answer(true)}
          onCancel={() => saving.answer(false)}
        />
      )}
      {saving.question?.untold && (
        <EitherDialog
          title="钱收了吗？"
          choices={[
            ["还没收，记欠款", "credit"],
            [`已收 ${formatMoney(saving.question.untold)}`, "collect"],
          ]}
          onChoose={(mode) => saving.answer(true, { mode })}
          onCancel={() => saving.answer(false)}
        >
          {form.stored ? "这张单原来有欠款：现在收了，还是只改单？" : "「已收金额」没有填，这张单记收款还是欠款？"}
        </EitherDialog>
      )}
      {saving.question?.several && (
        <WhichPayments
          {...saving.question.several}
          onChoose={(movesAll) => saving.answer(true, { movesAll })}
          onCancel={() => saving.answer(false)}
        />
      )}
      {saving.question?.earlier && (
        <ConfirmDialog
          title="之前收的钱也改账户？"
          message={tellEarlier(saving.question.earlier)}
          confirmText="之前收错了，改过去"
          onConfirm={() => saving.answer(true)}
          onCancel={() => saving.answer(false)}
        />
      )}
      {saving.question?.unassigned && (
        <UnassignedToo
          {...saving.question.unassigned}
          onChoose={(assignedTo) => saving.answer(true, { assignedTo })}
          onCancel={() => saving.answer(false)}
        />
      )}
      {saving.question?.prepayBack && (
        <ConfirmDialog
          title="本单改为未结"
          message={tellPrepayBack(saving.question.prepayBack)}
          confirmText="改为未结，保存"
          onConfirm={() => saving.answer(true)}
          onCancel={() => saving.answer(false)}
        />
      )}
      {saving.question?.moneyAlong && (
        <ConfirmDialog
          title="收过的钱也改到这位客户名下？"
          message={<MoneyAlongText {...saving.question.moneyAlong} />}
          confirmText="钱也改过去，保存"
          onConfirm={() => saving.answer(true)}
          onCancel={() => saving.answer(false)}
        />
      )}
      {saving.question?.lessMoney && (
        <LessMoneyDialog
          {...saving.question.lessMoney}
          onPayment={saving.chooseWrongPayment}
          onConfirm={(paysBack) => saving.answer(true, { paysBack })}
          onCancel={() => saving.answer(false)}
        />
      )}
      {saving.question?.credit && (
        <ConfirmDialog
          title="超出客户信用额度"
          message={<OverLimit {...saving.question.credit} tells={readsCredit({ can })} />}
          confirmText="仍然保存"
          onConfirm={() => saving.answer(true)}
          onCancel={() => saving.answer(false)}
        />
      )}
    </div>
  );
}

const tellEarlier = ({ from, to, amount, unpaid, whole }: EarlierPayment) =>
  `之前收的 ${formatMoney(amount)} 元会从「${from}」改到「${to}」。现在收的是其余 ${formatMoney(unpaid)} 元的话，请取消，把「已收金额」改成 ${formatMoney(whole)}。`;

function tellPrepayBack({ customerName, amount, unpaid }: PrepayBack): string {
  const back =
    amount > MONEY_EPSILON
      ? `本单用预存抵扣的 ${formatMoney(amount)} 元会退回「${customerName}」`
      : `「${customerName}」的预存余额不变（填余额时已经扣过）`;
  return `${back}，本单改为未结 ${formatMoney(unpaid)} 元。已经另外收了钱，请取消，填好「已收金额」再保存。`;
}

const MoneyAlongText = ({ to, amount, left }: MoneyAlong) => (
  <>
    <p>{`之前收的 ${formatMoney(amount)} 元以后算「${to}」付的。`}</p>
    <p>{`还是原客户的钱：请取消，「已收金额」改成 ${formatMoney(left)}，点「记账并保存」，再给原客户登记这笔钱。`}</p>
  </>
);

interface OverLimitProps extends CreditState {
  tells: CreditRights;
}

const OverLimit = ({ customerName, owes, unpaid, total, limit, days, tells }: OverLimitProps) => (
  <>
    {tells.debt ? (
      <>
        <p>
          {`客户 ${customerName} 本次开单后未结合计将达 ${formatMoney(total)} 元， 超过其信用额度${tells.limit ? ` ${formatMoney(limit)} 元（账期 ${days} 天）` : ""}。`}
        </p>
        <p>{`其中原有未结 ${formatMoney(owes)} 元，本单未结 ${formatMoney(unpaid)} 元。`}</p>
      </>
    ) : (
      <p>{`客户 ${customerName} 本次开单后的未结合计会超过其信用额度。`}</p>
    )}
    <p>确认后仍会正常保存该单据。</p>
  </>
);
