import { formatFixed, formatMoney, roundMoney } from "../../../core/basics/numbers";
import { overpaidAmount } from "../../../core/orderMath";
import { cashIn } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { useChangeAdvice } from "../../../parts/useChangeAdvice";
import { WrittenOff } from "../../../parts/WrittenOff";
import { Button } from "../../../ui/Button";
import { bringIntoSight } from "../../../ui/bringIntoSight";
import { NumberInput } from "../../../ui/NumberInput";
import { Hint, Sum } from "../../../ui/Sum";
import { changeSettlement } from "./orderForm";
import { cashBack, enterPrepay, enterReceived, payableByBalance } from "./settlement";
import type { OrderEntry } from "./useOrderEntry";

/** Whether there is prepaid money to take, or to give back. */
export const hasPrepay = ({ form, availablePrepay }: OrderEntry) =>
  availablePrepay > MONEY_EPSILON || form.settlement.prepay > MONEY_EPSILON;

/** Most customers have none. */
export const NoPrepay = ({ entry }: { entry: OrderEntry }) => (
  <div data-ai-anchor="settle-prepay" title="该客户暂无预存余额，可在「客户档案 → 预存」充值">
    <Sum label="预存余额">
      <b className="num muted">{formatMoney(entry.availablePrepay)}</b>
    </Sum>
    <Overdrawn entry={entry} />
  </div>
);

/** The orders count as paid: nothing else here says that the customer still owes this. */
const Overdrawn = ({ entry: { overdrawnPrepay } }: { entry: OrderEntry }) =>
  overdrawnPrepay > MONEY_EPSILON && (
    <small className="bad">
      {`预存已多用 ${formatMoney(overdrawnPrepay)} 元：请向客户补收，并在「客户档案 → 预存」登记充值`}
    </small>
  );

/** What the balance can pay of the order, and the way to take it. */
function prepayChoice({ form, change, figures, availablePrepay }: OrderEntry) {
  const enter = (amount: Money) =>
    change((current) => {
      const limits = { stored: current.stored, availablePrepay };
      return { ...current, settlement: enterPrepay(current.settlement, amount, limits, figures) };
    });
  return { payable: payableByBalance(form.settlement, { stored: form.stored, availablePrepay }, figures), enter };
}

/** The same beside the buttons that save, where the block lies below the window. */
export function PrepayOffer({ entry }: { entry: OrderEntry }) {
  const { payable, enter } = prepayChoice(entry);
  const { stored, settlement } = entry.form;
  const isTaken = settlement.prepay > MONEY_EPSILON;
  if (stored || (!isTaken && payable <= MONEY_EPSILON)) return null;
  return (
    <Button kind="success" className="prepay-offer" onClick={() => enter(isTaken ? 0 : payable)}>
      {isTaken ? "不用预存" : "用预存付"}
    </Button>
  );
}

/** What the customer has paid in advance, and how much of it this order takes. */
export function PrepayBlock({ entry }: { entry: OrderEntry }) {
  const { form, figures, availablePrepay } = entry;
  const { prepayAmount } = figures;
  const { payable, enter } = prepayChoice(entry);
  const isPaid = form.stored && payable <= MONEY_EPSILON && availablePrepay > MONEY_EPSILON;
  const hint = isPaid ? "已收齐；改用预存付，先改小「已收金额」" : "抵扣计入已结；资金流水只记现金部分";

  return (
    <div data-ai-anchor="settle-prepay">
      <Sum label="预存余额">
        <b className={availablePrepay > MONEY_EPSILON ? "num ok" : "num muted"}>{formatMoney(availablePrepay)}</b>
      </Sum>
      <Sum label="本单用预存抵扣">
        <div className="prepay-entry">
          <NumberInput
            className="small"
            label="本单用预存抵扣"
            allowNegative={false}
            value={form.settlement.prepay}
            onChange={enter}
          />
          <Button small disabled={isPaid || availablePrepay <= MONEY_EPSILON} onClick={() => enter(payable)}>
            全部抵扣
          </Button>
        </div>
      </Sum>
      <Hint text={availablePrepay > MONEY_EPSILON ? hint : "该客户暂无预存余额，可在「客户档案 → 预存」充值"} />
      {prepayAmount !== roundMoney(form.settlement.prepay) && (
        <small className="warn">最多能抵扣 {formatMoney(prepayAmount)}，已按这个数记</small>
      )}
      <Overdrawn entry={entry} />
    </div>
  );
}

interface ReceivedBlockProps {
  entry: OrderEntry;
  /** Leads to where the write-off of the order is taken back. */
  onRevoke: () => void;
}

/** What to type. On a stored order the box holds all that came in, and whoever takes the rest thinks of that alone. */
function hintOf({ form: { stored, settlement }, figures, hasOpenRest }: OrderEntry): string {
  const earlier = stored ? cashIn(stored) : 0;
  if (settlement.keptWipe === null) {
    return earlier > MONEY_EPSILON
      ? `之前已收 ${formatMoney(earlier)}，这里填前后一共收的；差额 ≤ 1.00 元自动抹零，超过默认记欠款`
      : "填 0 = 挂账，不填点「收款并保存」= 收全款；差额 ≤ 1.00 元自动抹零，超过默认记欠款（店长可改抹零并填原因）";
  }
  if (earlier > MONEY_EPSILON && figures.unpaidAmount > MONEY_EPSILON && !hasOpenRest) {
    return "这是之前收的，其余记欠款；现在又收了钱，这里填前后一共收的";
  }
  return earlier > MONEY_EPSILON && figures.unpaidAmount > MONEY_EPSILON
    ? `这是之前收的。现在收齐其余 ${formatMoney(figures.unpaidAmount)}，点「收款并保存」；只收一部分，这里填前后一共收的`
    : "改单不自动抹零，多出来的记欠款；要抹零，请重新填一遍已收金额";
}

/** The money that came in, and what it leaves open. */
export function ReceivedBlock({ entry, onRevoke }: ReceivedBlockProps) {
  const { form, change, figures, booked, isRestTaken } = entry;
  const { refundedAmount, netReceivedAmount, totalAmount, writeOffAmount } = figures;
  const isWrittenOff = writeOffAmount > MONEY_EPSILON;
  const overpaid = overpaidAmount({ receivedAmount: netReceivedAmount, totalAmount });
  const typed = roundMoney(form.settlement.cash);
  const cash = cashIn(figures);
  const back = cashBack(form.settlement, figures, form.stored);
  const { orderId: id, customerId, customerName, payMethod } = form;
  const advice = useChangeAdvice({ id, customerId, customerName }, payMethod, form.stored ? 0 : back);

  return (
    <div className="take" data-ai-anchor="settle-received">
      <Sum label={form.customerId && hasPrepay(entry) ? "已收金额（不含预存抵扣）" : "已收金额（毛，退款前）"}>
        <span className="tag">抹零依据</span>
      </Sum>
      <NumberInput
        label="已收金额"
        field="new-receivedAmount"
        allowNegative={false}
        value={form.settlement.cash}
        placeholder={isRestTaken ? formatFixed(cashIn(booked)) : undefined}
        showsZero={form.settlement.isTyped}
        onChange={(received, isZero) =>
          change((current) => changeSettlement(current, enterReceived(current.settlement, received, isZero)))
        }
      />
      <Hint text={hintOf(entry)} />
      {refundedAmount > MONEY_EPSILON && (
        <small className="muted">
          {`本单已退款 ${formatMoney(refundedAmount)} 元，净已收 ${formatMoney(netReceivedAmount)} 元；`}
          要再退或撤销，请到「账目单据」点「更多」里的「退款」。
        </small>
      )}
      {overpaid > MONEY_EPSILON && (
        <small className="warn">{`比应收多收 ${formatMoney(overpaid)} 元；退给客户请在「账目单据」页登记退款`}</small>
      )}
      {cash > typed && <small className="warn">退款的钱也收到过，已按 {formatMoney(cash)} 记</small>}
      {isWrittenOff && <WrittenOff amount={writeOffAmount} onRevoke={onRevoke} />}
      {!isWrittenOff && cash < typed && <small className="warn">实收超应收，已按上限 {formatMoney(cash)} 记</small>}
      {back > MONEY_EPSILON && (
        <Sum label={form.stored ? "应退客户" : "应找零"}>
          <b className="num">{formatMoney(back)}</b>
        </Sum>
      )}
      {advice && (
        <small ref={bringIntoSight} className="warn">
          {advice}
        </small>
      )}
    </div>
  );
}
