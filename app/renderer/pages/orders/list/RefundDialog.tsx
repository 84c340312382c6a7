import { useRef, useState } from "react";
import { nowDateTime, refuseMoneyDay, todayDate } from "../../../core/basics/dates";
import { newId } from "../../../core/basics/ids";
import { formatMoney, roundMoney, toNumber } from "../../../core/basics/numbers";
import { choosePayMethod } from "../../../core/cashFlow";
import { isUnpaid, netReceived, openAmount, overpaidAmount, withRefundsSettled } from "../../../core/orderMath";
import { tellPaidElsewhere } from "../../../core/paidElsewhere";
import { movesNoMoney } from "../../../core/payments";
import type { Order, Refund } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { AmountList } from "../../../parts/AmountList";
import { PayChoiceFields } from "../../../parts/PayChoiceFields";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useDayBreak } from "../../../parts/useDayBreak";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { DateField } from "../../../ui/DateField";
import { Field } from "../../../ui/Field";
import { goToNamedField } from "../../../ui/goToNamedField";
import { Notice } from "../../../ui/Notice";
import { NumberInput } from "../../../ui/NumberInput";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { TextField } from "../../../ui/TextField";
import { proposePayChoice, refundParts } from "./payment";

interface RefundDialogProps {
  /** As it is now: the dialog stays open while its refunds are voided. */
  order: Order;
  onClose: () => void;
}

/** Nothing while the customer owes, else what was paid too much, else all that came in the latest way. */
const proposeAmount = (order: Order) =>
  isUnpaid(order) ? 0 : overpaidAmount(order) || toNumber(refundParts(order, [])[0]?.amount);

const proposeRefund = (order: Order) => ({
  amount: proposeAmount(order),
  // Nobody gets money back to owe less: that takes a lower price.
  isOwedAgain: isUnpaid(order),
});

const newMark = () => ({ id: newId("rfd"), createdAt: nowDateTime() });

/** Pays money back on an order, or voids what was paid back by mistake. */
export function RefundDialog({ order, onClose }: RefundDialogProps) {
  const { accounts, canWrite, latest, refundOrder, removeRefund, toast } = useApp();
  const received = netReceived(order);
  const overpaid = overpaidAmount(order);
  const parts = refundParts(order, accounts);
  const isSplit = parts.length > 1;
  const { refunds = [] } = order;
  const [form, setForm] = useState(() => ({
    ...proposePayChoice(order, accounts),
    ...refundParts(order, accounts)[0],
    ...proposeRefund(order),
    date: todayDate(),
    reason: "",
  }));
  const owedAgain = openAmount({ ...withRefundsSettled(order), receivedAmount: order.receivedAmount - form.amount });
  const unpaidAfter = form.isOwedAgain ? owedAgain : order.unpaidAmount;
  const [errors, setErrors] = useState({ amount: "", date: "" });
  // Two people who both see what is to go back both pay it out.
  const [opened, setOpened] = useState(order);
  // Made with the first try. A second one is the same refund, since only the answer to the first may have been lost.
  const [tried, setTried] = useState<ReturnType<typeof newMark>>();
  // One that arrived and was voided since is over: what is paid back next is another refund.
  if (refunds.some(({ id, voidedAt }) => id === tried?.id && voidedAt)) setTried(undefined);
  // A first try that arrived without an answer has lowered what may be paid back.
  const hasArrived = refunds.some(({ id }) => id === tried?.id);
  const isPaidBackElsewhere = !hasArrived && netReceived(opened) - received > MONEY_EPSILON;
  const saving = useSaving();
  const { save } = saving;
  const { askCounted, withCounted, countedQuestion } = useCountedQuestion();
  const settle = useRef(async () => {});
  const change = (part: Partial<typeof form>) => {
    setForm((old) => ({ ...old, ...part }));
    setErrors((old) => ({
      amount: part.amount === undefined ? old.amount : "",
      date: part.date === undefined ? old.date : "",
    }));
  };

  // The money changes hands with the press on the button.
  useDayBreak(form.date, true, (date) => change({ date }));

  const confirm = async () => {
    const amount = roundMoney(form.amount);
    const isTooMuch = !hasArrived && amount > received + MONEY_EPSILON;
    const found = {
      amount:
        (amount <= 0 && "退款金额必须大于 0") ||
        (isTooMuch && `退款金额不能超过当前净已收 ${formatMoney(received)} 元`) ||
        "",
      date: refuseMoneyDay(form.date, "退款日期", order.businessDate),
    };
    setErrors(found);
    if (movesNoMoney(form.payMethod)) {
      return saving.refuse(`退款方式是「${form.payMethod}」，没有钱退出去；请选择实际退款方式`);
    }
    const wrongField = (found.amount && "本次退款金额") || (found.date && "退款日期");
    if (wrongField) return goToNamedField(wrongField);
    const mark = tried ?? newMark();
    const paidBack = { ...form, ...mark, amount, operatorId: "", operatorName: "" };
    let { date } = form;
    if (!hasArrived) {
      const answered = await askCounted(order, { ...order, refunds: [...refunds, paidBack] });
      if (!answered) return;
      settle.current = answered.settle;
      date = answered.record.refunds.at(-1)?.date ?? date;
    }
    setTried(mark);
    if (!(await save(() => refundOrder(order.id, { ...form, date, mark })))) return;
    await settle.current();
    toast(`已登记退款 ${formatMoney(amount)}`);
    onClose();
  };

  const isFilledIn = form.amount !== proposeAmount(order) || form.reason.trim() !== "";

  const voidRefund = async ({ id }: Refund) => {
    const left = refunds.filter((refund) => refund.id !== id);
    if (!(await save(() => withCounted(order, { ...order, refunds: left }, () => removeRefund(order.id, id))))) return;
    toast("已撤销该笔退款，净已收已回升");
    setOpened(latest("orders", order.id) ?? order);
    // Its main button would be taken for the end of that, and pay back more.
    if (!isFilledIn) onClose();
  };

  return (
    <SaveDialog
      title={`登记退款 · ${order.code}`}
      size="narrow"
      onClose={onClose}
      saveText="确认退款"
      kind="danger"
      saving={saving}
      isFilledIn={isFilledIn}
      onSave={confirm}
    >
      <div className="stack">
        <AmountList
          amounts={[
            ["客户", order.customerName],
            ["应收金额", order.totalAmount],
            ["当前已收（净，可退上限）", received],
            ["当前未结", order.unpaidAmount, isUnpaid(order) ? "bad" : undefined],
          ]}
        />
        {overpaid > MONEY_EPSILON && (
          <Notice tone="warn">{`已收比应收多 ${formatMoney(overpaid)} 元：请退给客户，或在「修改」里改正已收金额。`}</Notice>
        )}
        {order.prepayAmount > MONEY_EPSILON && (
          <Notice tone="warn">
            {`本单含预存抵扣 ${formatMoney(order.prepayAmount)} 元；退款按现金退回， 客户预存余额不会自动恢复（需要的话请到客户档案里再充值）。`}
          </Notice>
        )}
        {/* Whoever comes to take one back would not find it below the form. */}
        {refunds.length > 0 && (
          <div>
            <p className="muted small-text">已登记的退款（撤销 = 作废，记录保留）</p>
            <ul className="order-refunds">
              {refunds.map((refund) => (
                <li key={refund.id} className={refund.voidedAt ? "voided" : undefined}>
                  <span>
                    {`${refund.date} · ${formatMoney(refund.amount)} 元`}
                    {refund.reason && ` · ${refund.reason}`}
                    {refund.voidedAt && " · 已作废"}
                  </span>
                  {refund.voidedAt ? (
                    <span className="tag">已作废</span>
                  ) : (
                    <Button
                      small
                      kind="danger"
                      disabled={saving.isSaving || !canWrite}
                      onClick={() => voidRefund(refund)}
                    >
                      撤销
                    </Button>
                  )}
                </li>
              ))}
            </ul>
          </div>
        )}
        <Field
          label="本次退款金额"
          hint={`最多可退 ${formatMoney(received)} 元${isSplit ? "；钱是分开收的，请分次退" : ""}`}
          error={errors.amount}
        >
          <NumberInput
            label="本次退款金额"
            className="money"
            allowNegative={false}
            value={form.amount}
            onChange={(amount) => change({ amount })}
          />
          {!isSplit && <Button onClick={() => change({ amount: received })}>全额退还</Button>}
          <Button onClick={() => change({ amount: 0 })}>清零</Button>
        </Field>
        {isPaidBackElsewhere && (
          <p className="warn">{`${tellPaidElsewhere(opened, order, accounts)}：如果是同一笔钱，点「取消」，不要再退`}</p>
        )}
        {isSplit && (
          <div className="row">
            {parts.map((part) => (
              <Button key={part.payMethod} onClick={() => change(part)}>
                {`退${part.payMethod} ${formatMoney(part.amount)}`}
              </Button>
            ))}
          </div>
        )}
        {owedAgain > order.unpaidAmount && (
          <Field
            label="退的钱客户还要付吗"
            hint="重做了再收、换一种付款方式，选「还要付」；减价、少做了，选「不用付了」"
          >
            <SegmentedControl
              value={form.isOwedAgain ? "again" : "off"}
              options={[
                { value: "off", label: "不用付了" },
                { value: "again", label: "还要付" },
              ]}
              onChange={(value) => change({ isOwedAgain: value === "again" })}
            />
          </Field>
        )}
        <AmountList amounts={[["退款后未结", unpaidAfter, unpaidAfter > MONEY_EPSILON ? "bad" : "ok"]]} />
        <DateField label="退款日期" error={errors.date} value={form.date} onChange={(date) => change({ date })} />
        <PayChoiceFields
          refunded={form.amount}
          choice={form}
          onMethod={(payMethod) => setForm((old) => choosePayMethod(old, payMethod, accounts))}
          onAccount={(accountId) => change({ accountId })}
        />
        <TextField
          label="退款原因"
          placeholder="如：客户取消部分制作项"
          value={form.reason}
          onChange={(reason) => change({ reason })}
        />
        {unpaidAfter > MONEY_EPSILON && (
          <p className="muted small-text">
            {`客户整单不要了，东西还没做：退款以后点「修改」，把实价都改成 0，未结的 ${formatMoney(unpaidAfter)} 元、成本和绩效就都不算了。已经做了的，到「应收账款」核销。`}
          </p>
        )}
      </div>
      {countedQuestion}
    </SaveDialog>
  );
}
