import { useRef } from "react";
import { accountNameOf } from "../../../core/accounts";
import { discountLabel, formatMoney, normalizeDiscountRate, roundMoney } from "../../../core/basics/numbers";
import { accountDoubt, choosePayMethod, orderLedgerEntries } from "../../../core/cashFlow";
import { prepaidBack } from "../../../core/openingPrepay";
import { isUnpaid, isWithinWipeCap, payStatusOf, setOffTotal, WIPE_CAP } from "../../../core/orderMath";
import { cashIn, isOnNoAccount, movesNoMoney, ownAccountOf, prepaidTotal } from "../../../core/payments";
import { MONEY_EPSILON, ON_ACCOUNT, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { accountHint } from "../../../parts/accountHint";
import { AccountOptions, PayMethodOptions } from "../../../parts/choiceOptions";
import { RateInput } from "../../../parts/RateInput";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import { Icon } from "../../../ui/icons/Icon";
import { payTag } from "../../../ui/orderPayTag";
import { SettleDifferenceChooser } from "../../../ui/SettleDifferenceChooser";
import { Hint, Sum } from "../../../ui/Sum";
import { useTextHeight } from "../../../ui/useTextHeight";
import { prepayGoingBack } from "./customers";
import { changeSettlement, enterRate, type OrderForm } from "./orderForm";
import { hasPrepay, NoPrepay, PrepayBlock, ReceivedBlock } from "./PaidBlocks";
import { cashBack, type Settlement, type SettlementFigures, takesRest } from "./settlement";
import type { OrderEntry } from "./useOrderEntry";
import type { MoneyBack } from "./useSaveOrder";

interface SettlementRailProps {
  entry: OrderEntry;
  /** Tells the user that a price for this order alone has ended. */
  onPriceEnded: () => void;
  /** Leads to where the write-off of the order is taken back. */
  onRevoke: () => void;
}

/** From the lines to the money: what is asked, what came in, what stays open. */
export function SettlementRail({ entry, onPriceEnded, onRevoke }: SettlementRailProps) {
  const { form, change, figures, booked, isRestTaken } = entry;
  const remarkBox = useRef<HTMLTextAreaElement>(null);
  useTextHeight(remarkBox, form.remark);
  const set = (fields: Partial<OrderForm>) => change((current) => ({ ...current, ...fields }));
  return (
    <section className="rail-body" aria-label="结算" data-ai-anchor="settle-card">
      <Price entry={entry} onPriceEnded={onPriceEnded} />
      <InvoiceRow form={form} onChange={(needInvoice) => set({ needInvoice })} />
      <Receivable figures={figures} isTemporary={form.temporaryPrice === "total"} />
      {form.customerId && hasPrepay(entry) && <PrepayBlock entry={entry} />}
      <ReceivedBlock entry={entry} onRevoke={onRevoke} />
      {/* Under the box for the money, which stays where the hand expects it */}
      {form.customerId && !hasPrepay(entry) && <NoPrepay entry={entry} />}
      <Difference entry={entry} />
      <PayChoice entry={entry} />
      <Sum label="说明备注">
        <textarea
          ref={remarkBox}
          className="input"
          rows={1}
          aria-label="说明备注"
          data-ai-field="new-remark"
          value={form.remark}
          onChange={(event) => set({ remark: event.target.value })}
        />
      </Sum>
      <Sum label={isRestTaken ? "单据状态（收款后）" : "单据状态"}>
        {form.stored || figures.totalAmount > 0 ? statusTag(booked) : "—"}
      </Sum>
      {/* Beside its tick it would push the box for the money from under the hand. */}
      {form.needInvoice && !isInvoiced(form) && <Hint text="保存后自动进入「开票台账 → 待开票」" />}
    </section>
  );
}

/** Red while money is owed. */
const unpaidTone = ({ unpaidAmount }: SettlementFigures) => (unpaidAmount > MONEY_EPSILON ? "num bad" : "num ok");

interface BookingProps {
  entry: OrderEntry;
  /** Of the order before. The drawer may be opened after that one has left the page. */
  lastBack: MoneyBack | undefined;
}

/** What the button that stands out will book, in large figures above it. */
export function Booking({ entry, lastBack }: BookingProps) {
  const { form, isDirty, figures, booked, usualMode } = entry;
  if (lastBack && !form.stored && !isDirty) {
    return (
      <output className="last-back">
        <span>{`上一单${lastBack.label} `}</span>
        <b className="num warn">{formatMoney(lastBack.amount)}</b>
        {!!lastBack.besideDebt && (
          <>
            <span>付旧账的，只找 </span>
            <b className="num warn">{formatMoney(lastBack.besideDebt)}</b>
          </>
        )}
      </output>
    );
  }
  const more = roundMoney(cashIn(booked) - (form.stored ? cashIn(form.stored) : 0));
  const isOwed = usualMode === "credit";
  const way = movesNoMoney(form.payMethod) ? "" : form.payMethod;
  const back = cashBack(form.settlement, figures, form.stored);
  const isBack = back > MONEY_EPSILON;
  const isPrepaid = !form.stored && more === 0 && booked.prepayAmount > MONEY_EPSILON;
  const amount = isPrepaid ? booked.prepayAmount : Math.abs(more);
  return (
    <output className={isBack ? "with-change" : undefined}>
      <span>应收 </span>
      <b className="num">{formatMoney(booked.totalAmount)}</b>
      <span className="way">
        {isOwed ? "记欠款 " : isPrepaid ? "预存付 " : more < 0 ? "已收减少 " : `${way}收款 `}
        {!form.stored && !isPrepaid && (!isOwed || form.payMethod === ON_ACCOUNT) && <OtherWay entry={entry} />}
      </span>
      <b className={isOwed ? unpaidTone(booked) : "num"}>{formatMoney(isOwed ? booked.unpaidAmount : amount)}</b>
      {isBack && (
        <>
          <span>{form.stored ? "应退客户 " : "应找零 "}</span>
          <b className="num warn">{formatMoney(back)}</b>
        </>
      )}
    </output>
  );
}

/** The choice of `PayChoice` behind the word that names it, where that one lies below the window. */
function OtherWay({ entry: { form, change } }: { entry: OrderEntry }) {
  const { accounts } = useApp();
  return (
    <>
      <Icon name="chevron" />
      <select
        aria-label="收款方式"
        value={form.payMethod}
        onChange={({ target }) => change((current) => choosePayMethod(current, target.value, accounts))}
      >
        <PayMethodOptions value={form.payMethod} />
      </select>
    </>
  );
}

function PayChoice({ entry: { form, change } }: { entry: OrderEntry }) {
  const { accounts } = useApp();
  const { payMethod, accountId, stored } = form;
  const doubt = accountDoubt(form, accounts);
  // An account that was counted since holds the money of old orders already.
  const isJoining = stored && isOnNoAccount(stored) && !isOnNoAccount(form);
  const joining = isJoining ? stored.receivedAmount - prepaidTotal(stored) : 0;
  return (
    <>
      <div className="pay-choice">
        <Field label="结算方式">
          <select
            className="input small"
            value={payMethod}
            onChange={({ target }) => change((current) => choosePayMethod(current, target.value, accounts))}
          >
            <PayMethodOptions value={payMethod} />
          </select>
        </Field>
        <Field label="收款账户">
          <select
            className="input small"
            value={accountId}
            onChange={({ target }) => change((current) => ({ ...current, accountId: target.value }))}
          >
            <AccountOptions value={accountId} />
          </select>
        </Field>
      </div>
      {doubt ? (
        <small className="warn">{doubt}</small>
      ) : joining > MONEY_EPSILON ? (
        <small className="warn">
          {stored && isUnpaid(stored) && "这次不收钱的话，"}
          {`之前收的 ${formatMoney(joining)} 会加进这个账户；账户余额里已有这笔钱，就不要选`}
        </small>
      ) : (
        <Hint text={accountHint(form, "钱收到哪个账户，用于每日对账", accounts)} />
      )}
      <OtherAccounts form={form} onChange={(movesOthers) => change((current) => ({ ...current, movesOthers }))} />
    </>
  );
}

/** Money of a stored order that lies on neither its own account nor the chosen one, and the way to put that right. */
function OtherAccounts({ form, onChange }: { form: OrderForm; onChange: (movesOthers: boolean) => void }) {
  const { accounts } = useApp();
  const { stored, accountId, payMethod, movesOthers = false } = form;
  if (!stored || isOnNoAccount(stored) || isOnNoAccount(form) || movesNoMoney(payMethod)) return null;
  const known = [ownAccountOf(stored), accountId, UNASSIGNED_ACCOUNT_ID];
  const others = orderLedgerEntries(stored).filter(
    (entry) => entry.direction === "in" && !known.includes(entry.accountId),
  );
  if (others.length === 0) return null;
  const told = others.map(
    (entry) => `「${accountNameOf(entry.accountId, accounts)}」收的 ${formatMoney(entry.amount)}`,
  );
  return (
    <label className="check">
      <input type="checkbox" checked={movesOthers} onChange={({ target }) => onChange(target.checked)} />
      {`${told.join("、")} 也改到这里`}
    </label>
  );
}

function statusTag({ unpaidAmount, netReceivedAmount }: SettlementFigures) {
  const { cls, text } = payTag(payStatusOf({ unpaid: unpaidAmount, paid: netReceivedAmount }));
  return <span className={`tag ${cls}`}>{text}</span>;
}

/** The lines' sum and what is taken off it. */
function Price({ entry: { form, change, customer, figures }, onPriceEnded }: Omit<SettlementRailProps, "onRevoke">) {
  const { grossAmount, rateAmount, discountAmount } = figures;
  const isTemporary = form.temporaryPrice === "total";
  // What a stored order costs, or one with a price for the whole, stays when its customer is put right: the shop has to see
  // what the new one would have paid.
  const agreed = normalizeDiscountRate(customer?.discountRate);
  const rate = form.settlement.discountRate;
  const isSettled = form.stored ? form.customerId !== (form.stored.customerId ?? "") : isTemporary;
  // Somebody has changed the customer's rate since they were chosen.
  const isOld = !form.stored && !form.settlement.rateTouched;
  const enterNewRate = (wanted: number) => {
    if (isTemporary) onPriceEnded();
    change((current) => enterRate(current, wanted));
  };
  return (
    <>
      <Sum label="明细合计">
        <b className="num">{formatMoney(grossAmount)}</b>
      </Sum>
      <Sum label="协议折扣率（%）">
        <RateInput label="协议折扣率（%）" rate={rate} onChange={enterNewRate} />
      </Sum>
      {(isSettled || isOld) && agreed !== rate && (
        <small className="warn">
          {agreed < 100
            ? `该客户开单按 ${discountLabel(agreed)}，这张单没有用上 `
            : `该客户没有折扣，这张单还按 ${discountLabel(rate)} `}
          <Button kind="link" onClick={() => enterNewRate(agreed)}>
            {agreed < 100 ? `改按 ${discountLabel(agreed)}` : "改成不打折"}
          </Button>
        </small>
      )}
      {rateAmount > MONEY_EPSILON && (
        <Sum label="折扣让利">
          <span className="num">−{formatMoney(rateAmount)}</span>
        </Sum>
      )}
      {(isTemporary || discountAmount > MONEY_EPSILON) && (
        <Sum
          label={isTemporary ? "临时改价差额（手动）" : "历史优惠 / 让利"}
          tag={isTemporary ? "手动改价" : undefined}
        >
          <span className="num">−{formatMoney(discountAmount)}</span>
        </Sum>
      )}
    </>
  );
}

const isInvoiced = ({ stored }: OrderForm) => stored?.invoiceStatus === "issued";

function InvoiceRow({ form, onChange }: { form: OrderForm; onChange: (needInvoice: boolean) => void }) {
  const isIssued = isInvoiced(form);
  return (
    <div data-ai-anchor="invoice-row">
      <Sum label="是否开票">
        <label className="check" data-ai-anchor="invoice-toggle">
          <input
            type="checkbox"
            checked={form.needInvoice}
            disabled={isIssued}
            onChange={(event) => onChange(event.target.checked)}
          />
          {form.needInvoice ? "需要开票" : "不需要（默认）"}
        </label>
      </Sum>
      {isIssued && <Hint text="该单已开票，开票信息请在「开票台账」查看" />}
    </div>
  );
}

const Receivable = ({ figures, isTemporary }: { figures: SettlementFigures; isTemporary: boolean }) => (
  <div className="due" data-ai-anchor="receivable-block">
    <span>
      应收金额（实售）
      {isTemporary && <span className="tag warn">手动改价</span>}
    </span>
    <small>折扣已自动计入</small>
    <strong className="num">{formatMoney(figures.totalAmount)}</strong>
  </div>
);

/** What the received money falls short of: forgiven, or still owed. */
function Difference({ entry: { form, change, figures, booked, isRestTaken } }: { entry: OrderEntry }) {
  const { isOwner, prepays, orders } = useApp();
  const { keptWipe, kind, wipeReason } = form.settlement;
  const { totalAmount, receivedAmount, forgiven, difference, choice } = figures;
  const setOff = roundMoney(figures.wipeAmount - forgiven);
  const isWiped = forgiven > MONEY_EPSILON;
  const isLarge = !isWithinWipeCap(difference);
  const { stored } = form;
  const setOffLeft = stored ? roundMoney(setOffTotal(stored) - setOff) : 0;
  const isOthers = prepayGoingBack(form) > MONEY_EPSILON;
  const goingBack = stored ? prepaidBack(stored, { prepays, orders }, isOthers ? 0 : figures.prepayAmount) : 0;
  const set = (settlement: Partial<Settlement>) => change((current) => changeSettlement(current, settlement));
  const choose = (next: Settlement["choice"]) => set({ choice: next, keptWipe: null, forgiven: difference });

  return (
    <>
      {setOff > MONEY_EPSILON && (
        <Sum label="已减退货">
          <span className="num">{formatMoney(setOff)}</span>
        </Sum>
      )}
      <Sum label="抹零金额（自动）" anchor="wipe-row">
        <span className="num">{formatMoney(forgiven)}</span>
      </Sum>
      {isWiped && (
        <>
          <small className="muted">
            {`抹掉 ${formatMoney(forgiven)}，客户实付 ${formatMoney(receivedAmount)}（应收仍为 ${formatMoney(totalAmount)}）`}
          </small>
          <Sum label="抹零后应实收">
            <span className="num">{formatMoney(totalAmount - setOff - forgiven)}</span>
          </Sum>
        </>
      )}
      {keptWipe !== null && forgiven !== roundMoney(keptWipe) && (
        <small className="warn">抹零不能超过未结，已按 {formatMoney(difference)} 记</small>
      )}
      <Sum label={isRestTaken ? "未结金额（收款后）" : "未结金额"}>
        <b className={unpaidTone(booked)}>{formatMoney(booked.unpaidAmount)}</b>
      </Sum>
      {setOffLeft > MONEY_EPSILON && (
        <small className="warn">{`退货减的 ${formatMoney(setOffLeft)} 仍是「${stored?.customerName}」的，这里不减`}</small>
      )}
      {goingBack > MONEY_EPSILON && (
        <small className="warn">{`保存后，预存抵扣的 ${formatMoney(goingBack)} 退回「${stored?.customerName}」`}</small>
      )}
      {keptWipe === null && receivedAmount > MONEY_EPSILON && !takesRest(form.settlement, figures, form.stored) && (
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
