import { formatMoney, roundMoney } from "../../../core/numbers";
import { isWithinWipeCap, payStatusOf, WIPE_CAP } from "../../../core/orderMath";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { PayChoiceFields } from "../../../parts/PayChoiceFields";
import { RateInput } from "../../../parts/RateInput";
import { useApp } from "../../../state/useApp";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import { payTag } from "../../../ui/orderPayTag";
import { SettleDifferenceChooser } from "../../../ui/SettleDifferenceChooser";
import { changeSettlement, choosePayMethod, enterRate, type OrderForm } from "./orderForm";
import { PrepayBlock, ReceivedBlock, SettleRow } from "./PaidBlocks";
import type { Settlement, SettlementFigures } from "./settlement";
import type { OrderEntry } from "./useOrderEntry";

interface SettlementCardProps {
  entry: OrderEntry;
  /** Tells the user that a price for this order alone has ended. */
  onPriceEnded: () => void;
}

/** From the lines to the money: what is asked, what came in, what stays open. */
export function SettlementCard({ entry, onPriceEnded }: SettlementCardProps) {
  const { accounts } = useApp();
  const { form, change, figures } = entry;
  const set = (fields: Partial<OrderForm>) => change((current) => ({ ...current, ...fields }));

  return (
    <Card title="结算" icon="money" className="order-settlement" anchor="settle-card">
      <div className="settle-columns">
        <div className="stack">
          <Price entry={entry} onPriceEnded={onPriceEnded} />
          <InvoiceRow form={form} onChange={(needInvoice) => set({ needInvoice })} />
          <Receivable figures={figures} isTemporary={form.temporaryPrice === "total"} />
        </div>
        <div className="stack">
          {form.customerId && <PrepayBlock entry={entry} />}
          <ReceivedBlock entry={entry} />
          <Difference entry={entry} />
        </div>
        <div className="stack">
          <PayChoiceFields
            choice={form}
            onMethod={(payMethod) => change((current) => choosePayMethod(current, payMethod, accounts))}
            onAccount={(accountId) => set({ accountId })}
          />
          <Field label="说明备注">
            <textarea
              className="input"
              rows={1}
              data-ai-field="new-remark"
              value={form.remark}
              onChange={(event) => set({ remark: event.target.value })}
            />
          </Field>
          <SettleRow label="单据状态">{statusTag(figures)}</SettleRow>
        </div>
      </div>
    </Card>
  );
}

function statusTag({ unpaidAmount, netReceivedAmount }: SettlementFigures) {
  const { cls, text } = payTag(payStatusOf({ unpaid: unpaidAmount, paid: netReceivedAmount }));
  return <span className={`tag ${cls}`}>{text}</span>;
}

/** The lines' sum and what is taken off it. */
function Price({ entry: { form, change, figures }, onPriceEnded }: SettlementCardProps) {
  const { grossAmount, rateAmount, discountAmount } = figures;
  const isTemporary = form.temporaryPrice === "total";
  return (
    <>
      <SettleRow label="明细合计">
        <strong className="num">{formatMoney(grossAmount)}</strong>
      </SettleRow>
      <SettleRow label="协议折扣率（%）">
        <RateInput
          label="协议折扣率（%）"
          rate={form.settlement.discountRate}
          onChange={(rate) => {
            if (isTemporary) onPriceEnded();
            change((current) => enterRate(current, rate));
          }}
        />
      </SettleRow>
      {rateAmount > MONEY_EPSILON && (
        <SettleRow label="折扣让利">
          <span className="num">−{formatMoney(rateAmount)}</span>
        </SettleRow>
      )}
      {(isTemporary || discountAmount > MONEY_EPSILON) && (
        <SettleRow
          label={isTemporary ? "临时改价差额（手动）" : "历史优惠 / 让利"}
          tag={isTemporary ? "手动改价" : undefined}
        >
          <span className="num">−{formatMoney(discountAmount)}</span>
        </SettleRow>
      )}
    </>
  );
}

function InvoiceRow({ form, onChange }: { form: OrderForm; onChange: (needInvoice: boolean) => void }) {
  const isIssued = form.stored?.invoiceStatus === "issued";
  return (
    <div data-ai-anchor="invoice-row">
      <SettleRow label="是否开票">
        <label className="settle-check" data-ai-anchor="invoice-toggle">
          <input
            type="checkbox"
            checked={form.needInvoice}
            disabled={isIssued}
            onChange={(event) => onChange(event.target.checked)}
          />
          {form.needInvoice ? "需要开票" : "不需要（默认）"}
        </label>
      </SettleRow>
      {isIssued && <small className="muted">该单已开票，开票信息请在「开票台账」查看</small>}
      {!isIssued && form.needInvoice && <small className="muted">保存后自动进入「开票台账 → 待开票」</small>}
    </div>
  );
}

const Receivable = ({ figures, isTemporary }: { figures: SettlementFigures; isTemporary: boolean }) => (
  <div className="settle-total" data-ai-anchor="receivable-block">
    <SettleRow label="应收金额（实售）" tag={isTemporary ? "手动改价" : undefined}>
      <strong className="num">{formatMoney(figures.totalAmount)}</strong>
    </SettleRow>
    <small>折扣已自动计入</small>
  </div>
);

/** What the received money falls short of: forgiven, or still owed. */
function Difference({ entry: { form, change, figures } }: { entry: OrderEntry }) {
  const { isOwner } = useApp();
  const { keptWipe, kind, wipeReason } = form.settlement;
  const { totalAmount, receivedAmount, wipeAmount, unpaidAmount, difference, choice } = figures;
  const isWiped = wipeAmount > MONEY_EPSILON;
  const isLarge = !isWithinWipeCap(difference);
  const set = (settlement: Partial<Settlement>) => change((current) => changeSettlement(current, settlement));
  const choose = (next: Settlement["choice"]) => set({ choice: next, keptWipe: null });

  return (
    <>
      <SettleRow label="抹零金额（自动）" anchor="wipe-row">
        <span className="num">{formatMoney(wipeAmount)}</span>
      </SettleRow>
      {isWiped && (
        <>
          <small className="muted">
            {`抹掉 ${formatMoney(wipeAmount)}，客户实付 ${formatMoney(receivedAmount)}（应收仍为 ${formatMoney(totalAmount)}）`}
          </small>
          <SettleRow label="抹零后应实收">
            <span className="num">{formatMoney(totalAmount - wipeAmount)}</span>
          </SettleRow>
        </>
      )}
      {keptWipe !== null && wipeAmount !== roundMoney(keptWipe) && (
        <small className="warn">抹零超未结，已按上限 {formatMoney(difference)} 夹掉</small>
      )}
      <SettleRow label="未结金额">
        <strong className={unpaidAmount > MONEY_EPSILON ? "num bad" : "num ok"}>{formatMoney(unpaidAmount)}</strong>
      </SettleRow>
      {keptWipe === null && receivedAmount > MONEY_EPSILON && (
        <SettleDifferenceChooser
          diff={difference}
          active={choice}
          kind={kind}
          onKind={(next) => set({ kind: next })}
          onWipe={() => choose("wipe")}
          onKeep={() => choose("keep")}
          onUndo={() => choose(null)}
          wipeAllowed={isOwner || !isLarge}
          wipeBlockedHint={`差额超过 ${formatMoney(WIPE_CAP)} 元，需店长操作才能抹零；当前只能记为欠款`}
          reason={wipeReason}
          onReason={(next) => set({ wipeReason: next })}
          reasonRequired={isLarge}
        />
      )}
    </>
  );
}
