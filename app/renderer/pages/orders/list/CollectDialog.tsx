import { useEffect, useEffectEvent, useId, useRef, useState } from "react";
import { formatMoney, roundMoney, toNumber } from "../../../core/basics/numbers";
import { choosePayMethod } from "../../../core/cashFlow";
import { matchedCustomer, otherDebt } from "../../../core/customers";
import { forgivenAmount, isUnpaid, netReceived, setOffTotal } from "../../../core/orderMath";
import { tellPaidElsewhere } from "../../../core/paidElsewhere";
import { newPaymentMark, type PaymentMark, refuseForGivenUp } from "../../../core/payments";
import type { Money } from "../../../core/records/common";
import type { Prepay } from "../../../core/records/customer";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON, ON_ACCOUNT } from "../../../core/vocabulary";
import { AmountList } from "../../../parts/AmountList";
import { PayChoiceFields } from "../../../parts/PayChoiceFields";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useChangeAdvice } from "../../../parts/useChangeAdvice";
import { type CountedAnswer, useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useDayBreak } from "../../../parts/useDayBreak";
import { useOpenedRecord } from "../../../parts/useOpenedRecord";
import { useSaving } from "../../../parts/useSaving";
import { WrittenOff } from "../../../parts/WrittenOff";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { DateField } from "../../../ui/DateField";
import { Field } from "../../../ui/Field";
import { NumberInput } from "../../../ui/NumberInput";
import { SettleDifferenceChooser } from "../../../ui/SettleDifferenceChooser";
import { TextField } from "../../../ui/TextField";
import { keepBeyond } from "../../customers/prepayForm";
import { BeyondField, type BeyondUse, labelOfBeyond } from "./BeyondField";
import { PrepaidHint } from "./PrepaidHint";
import {
  type CollectForm,
  collect,
  collectForm,
  decisionOf,
  enterAmount,
  NO_DECISION,
  refuseApproved,
  splitAmount,
} from "./payment";
import { passArrived, sendPayment, unanswered } from "./unanswered";

interface CollectDialogProps {
  opened: Order;
  onClose: () => void;
  onCollected: (order: Order, paid: Money, change: Money) => void;
  /** Leads to where the write-off of the order is taken back. */
  onRevoke: () => void;
}

type PrepayToSave = Pick<CountedAnswer<Prepay>, "record" | "settle">;

/** What the user is told of a payment that arrived without an answer, and of another sum that was typed since. */
function tellBooked(booked: Money, typed: Money | undefined): string {
  const text = `刚才的收款 ${formatMoney(booked)} 元其实已经登记好了。`;
  if (typed === undefined) return `${text}客户又付了一笔的话，再点一次「收款」。`;
  const more = roundMoney(typed - booked);
  if (more > MONEY_EPSILON) {
    return `${text}客户一共付了 ${formatMoney(typed)} 元的话，再点一次「收款」，登记另外的 ${formatMoney(more)} 元。`;
  }
  return more < -MONEY_EPSILON
    ? `${text}客户只付了 ${formatMoney(typed)} 元的话，请点「修改」，改「已收金额」。`
    : text;
}

/** Takes one payment on an order and asks what becomes of a difference. */
export function CollectDialog({ opened, onClose, onCollected, onRevoke }: CollectDialogProps) {
  const { accounts, can, currentUser, customers, isOwner, latest, orders, saveOrder, savePrepay, toast } = useApp();
  const [order, reread] = useOpenedRecord("orders", opened);
  const [form, setForm] = useState(() => collectForm(order, accounts));
  const saving = useSaving();
  const { save } = saving;
  // Made with the first try, for the dialog may have been open since yesterday. A second try is the same payment, since only
  // the answer to the first may have been lost.
  const [tried, setTried] = useState<PaymentMark>();
  const [lostId] = useState(() => unanswered.get(opened.id));
  const change = (part: Partial<CollectForm>) => setForm((old) => ({ ...old, ...part }));
  const setAmount = (amount: Money) => setForm((old) => enterAmount(old, amount));
  const split = splitAmount(order, form, isOwner);
  const advice = useChangeAdvice(order, form.payMethod, split.change);
  const earlier = order.payments?.find(({ id }) => id === tried?.id || id === lostId);
  // Two people who both see one payment arrive both book it: the second must not pay it out again as change.
  const paidElsewhere = roundMoney(order.receivedAmount - opened.receivedAmount);
  const mayBeTwice = paidElsewhere > MONEY_EPSILON;
  const isForGivenUp = refuseForGivenUp(order, split.change) !== "";
  const customer = can("managePrepay") && !mayBeTwice ? matchedCustomer(customers, order) : undefined;
  const [chosenUse, setUse] = useState<BeyondUse>();
  // A firm transfers a round sum; what else is paid too much is change, or pays another order.
  const isAhead =
    customer !== undefined &&
    split.change > MONEY_EPSILON &&
    form.payMethod === "银行转账" &&
    otherDebt(order, orders, customers) <= MONEY_EPSILON;
  const use = customer ? (chosenUse ?? (isAhead ? "prepay" : "back")) : "back";
  const isKept = split.change > MONEY_EPSILON && !isForGivenUp && use === "prepay";
  /** What was paid too much, until it is booked as well. */
  const [waiting, setWaiting] = useState<PrepayToSave>();
  const formId = useId();
  const { askCountedTogether, countedQuestion } = useCountedQuestion();
  const settle = useRef(async () => {});
  // The money changes hands with the press on the button.
  useDayBreak(form.date, true, (date) => change({ date }));

  // The customer holds out the money: what another computer has just taken is told before it is taken here, too.
  const received = orders.find(({ id }) => id === opened.id)?.receivedAmount;
  const followOthers = useEffectEvent(() => {
    if (!tried && received !== undefined && received !== order.receivedAmount) reread();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows the money alone.
  useEffect(() => followOthers(), [received]);

  const changePayMethod = (payMethod: string) => {
    change(form.isAccountChosen ? { payMethod } : choosePayMethod(form, payMethod, accounts));
  };

  const close = () => {
    if (earlier) unanswered.delete(order.id);
    onClose();
  };

  /** What a colleague has just done, and what it means, stands above the buttons. */
  const isToldAbove = () => {
    const now = latest("orders", order.id) ?? order;
    return now.receivedAmount > order.receivedAmount || refuseApproved(now, isOwner) !== "";
  };

  const settleOnce = async () => {
    const run = settle.current;
    settle.current = async () => {};
    await run();
  };

  const keep = async ({ record, settle }: PrepayToSave) => {
    await savePrepay(record, null).catch(passArrived);
    await settle();
    setWaiting(undefined);
  };

  const confirm = async () => {
    if (earlier) {
      // The order is only saved again for the log, which knows nothing of the first try.
      const paid = formatMoney(earlier.amount);
      const reason = `登记收款 ${paid} 元，未结 ${formatMoney(order.unpaidAmount)} 元`;
      const isSaved = await save(async () => {
        if (unanswered.has(order.id)) await saveOrder(order, reason, order);
        unanswered.delete(order.id);
        await settleOnce();
        if (waiting) await keep(waiting);
      });
      if (!isSaved) return reread();
      toast(`刚才的收款 ${paid} 其实已经登记`);
      return onCollected(order, earlier.amount, 0);
    }
    const mark = tried ?? newPaymentMark();
    const whole = isKept && `合收 ${formatMoney(form.amount)} 元`;
    const note = [form.note.trim(), whole].filter(Boolean).join("，");
    const collection = collect(order, { ...form, note }, currentUser, mark);
    if ("refusal" in collection) {
      saving.refuse(collection.refusal);
      // In a small window the question lies below the edge.
      const choices = document
        .getElementById(formId)
        ?.querySelectorAll<HTMLElement>(".settle-difference [aria-pressed]");
      if (collection.refusal === NO_DECISION) [...(choices ?? [])].at(-1)?.focus();
      return;
    }
    const { paid, change, reason, done } = collection;
    const sums = { amount: form.amount, beyond: change };
    const kept = isKept && customer && keepBeyond(`${mark.id}-prepaid`, sums, form, customer, currentUser);
    if (kept && "refusal" in kept) return saving.refuse(kept.refusal);
    const answered = await askCountedTogether<Order | Prepay>([
      [order, collection.order],
      ...(kept ? [[null, kept.prepay] as const] : []),
    ]);
    const [booking, prepaid] = answered?.answers ?? [];
    if (!answered || !booking) return;
    const collected = booking.record as Order;
    const beyond = prepaid && { ...prepaid, record: prepaid.record as Prepay };
    settle.current = async () => {
      await booking.settle();
      if (answered.told) toast(answered.told, "info");
    };
    setTried(mark);
    setWaiting(beyond);
    const isSaved = await save(
      async () => {
        await sendPayment(order.id, mark.id, () => saveOrder(collected, reason, order));
        await settleOnce();
        if (beyond) await keep(beyond);
      },
      (message) => (isToldAbove() ? "" : `保存失败：${message}`),
    );
    if (!isSaved) return reread();
    const rest = change > MONEY_EPSILON ? `，${beyond ? "存为预存" : "应找零"} ${formatMoney(change)}` : "";
    toast(`${done}${rest}`);
    onCollected(collected, paid, beyond ? 0 : change);
  };

  return (
    <SaveDialog
      title={`登记收款 · ${order.code}`}
      size="narrow"
      onClose={close}
      saveText={earlier && !waiting ? "知道了" : "确认收款"}
      form={formId}
      // The first try is booked: nothing has failed, and nothing that was filled in can get lost.
      saving={earlier ? { ...saving, failure: "" } : saving}
      isFilledIn={earlier ? waiting !== undefined : undefined}
      isBlocked={!earlier && refuseApproved(order, isOwner) !== ""}
      onSave={confirm}
    >
      <form id={formId} className="stack" noValidate onSubmit={(event) => event.preventDefault()}>
        <AmountList
          amounts={[
            ["客户", order.customerName],
            ["应收（实售）", order.totalAmount],
            ...(order.setOffs?.length ? ([["已减退货", setOffTotal(order)]] as const) : []),
            ["抹零累计", forgivenAmount(order)],
            ["已收（净）", netReceived(order)],
            ["当前未结", order.unpaidAmount, isUnpaid(order) ? "bad" : undefined],
          ]}
        />
        {earlier ? (
          <p className="warn">
            {waiting
              ? `已登记收款 ${formatMoney(earlier.amount)}，${labelOfBeyond(waiting.record.amount)}还没存为预存：再点一次「确认收款」，不会重复。`
              : tellBooked(earlier.amount, tried && form.amount)}
          </p>
        ) : (
          <>
            <Field label="本次结算金额（客户实付）">
              <NumberInput
                label="本次结算金额（客户实付）"
                className="money"
                allowNegative={false}
                value={form.amount}
                onChange={setAmount}
              />
              <Button onClick={() => setAmount(order.unpaidAmount)}>全额结清</Button>
              <Button onClick={() => setAmount(0)}>清零</Button>
            </Field>
            {mayBeTwice && (
              <p className="warn">
                {`${tellPaidElsewhere(opened, order, accounts)}：如果是同一笔钱，点「取消」即可，不要找零`}
              </p>
            )}
            {refuseApproved(order, isOwner) && <p className="warn">{refuseApproved(order, isOwner)}</p>}
            {isForGivenUp && <WrittenOff amount={toNumber(order.writeOffAmount)} onRevoke={onRevoke} />}
            {split.change > MONEY_EPSILON && !isForGivenUp && !isKept && (
              <p className="warn">
                {mayBeTwice && "如果确实付了两次："}
                {`客户多付了，应找零 ${formatMoney(split.change)}（不入账）`}
                {advice && !isAhead && `；${advice}`}
              </p>
            )}
            {split.change > MONEY_EPSILON && !isForGivenUp && customer && (
              <BeyondField amount={split.change} use={use} mayPrepay onUse={setUse} />
            )}
            <PrepaidHint customerId={opened.customerId} />
            <PayChoiceFields
              methodHint={
                order.payMethod === ON_ACCOUNT
                  ? "原单是挂账，本次收款请选择实际到账方式（微信 / 现金 / 银行转账），否则日报与账户流水会对不上。"
                  : undefined
              }
              choice={form}
              onMethod={changePayMethod}
              onAccount={(accountId) => change({ accountId, isAccountChosen: true })}
            />
            <div className="editor">
              <DateField className="w3" label="收款日期" value={form.date} onChange={(date) => change({ date })} />
              <TextField
                className="w3"
                label="收款备注"
                placeholder="如：客户先付定金"
                value={form.note}
                onChange={(note) => change({ note })}
              />
            </div>
            <AmountList
              amounts={[["本次结算后未结", split.unpaidAfter, split.unpaidAfter > MONEY_EPSILON ? "bad" : "ok"]]}
            />
            <SettleDifferenceChooser
              diff={split.rest}
              kind={form.kind}
              onKind={(kind) => change({ kind })}
              active={decisionOf(form, split)}
              onWipe={() => change({ decision: "wipe" })}
              onKeep={() => change({ decision: "keep" })}
              onUndo={() => change({ decision: null, kind: "", wipeReason: "" })}
              wipeAllowed={split.wipeAllowed}
              wipeBlockedHint={split.wipeBlockedHint}
              reason={form.wipeReason}
              onReason={(wipeReason) => change({ wipeReason })}
              reasonRequired={split.needsReason}
            />
          </>
        )}
      </form>
      {countedQuestion}
    </SaveDialog>
  );
}
