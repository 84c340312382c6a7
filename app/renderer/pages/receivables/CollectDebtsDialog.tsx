/*
 * Takes one sum from a customer and books it on several of their orders. At each render the form
 * and the orders as they are now go through shareOut, whose result feeds the table, the warnings,
 * the footer and the booking alike. What exceeds the debts is handed back or kept as a prepayment.
 * If the booking does not go through, the dialog stays open with its form, and the next confirm
 * goes on from what marks shows as booked.
 */
import { useCallback, useId, useMemo, useState } from "react";
import { datePart } from "../../core/basics/dates";
import { newId } from "../../core/basics/ids";
import { formatMoney, roundMoney, sumMoney, toNumber } from "../../core/basics/numbers";
import { choosePayMethod } from "../../core/cashFlow";
import { customerNameNow, matchedCustomer } from "../../core/customers";
import { workSummary } from "../../core/orderLines";
import { netReceived } from "../../core/orderMath";
import type { Money } from "../../core/records/common";
import type { Order } from "../../core/records/order";
import { MONEY_EPSILON } from "../../core/vocabulary";
import type { PaidDebts } from "../../parts/handoff/handoffs";
import { PayChoiceFields } from "../../parts/PayChoiceFields";
import { SaveDialog } from "../../parts/SaveDialog";
import { useDayBreak } from "../../parts/useDayBreak";
import { useApp } from "../../state/useApp";
import { DateField } from "../../ui/DateField";
import { Field } from "../../ui/Field";
import { NumberField } from "../../ui/NumberField";
import { SegmentedControl } from "../../ui/SegmentedControl";
import { Tag } from "../../ui/Tag";
import { TextField } from "../../ui/TextField";
import { type Column, DataTable } from "../../ui/table/DataTable";
import { keepBeyond } from "../customers/prepayForm";
import { BeyondField, labelOfBeyond } from "../orders/list/BeyondField";
import { PrepaidHint } from "../orders/list/PrepaidHint";
import { unanswered } from "../orders/list/unanswered";
import { type DebtShare, type DebtsForm, debtsForm, isKnownSum, paymentOf, shareOut, withTold } from "./debts";
import { useDebtPayments } from "./useDebtPayments";

/**
 * What the dialog is opened with. The orders are a snapshot: the dialog shows their present
 * versions and uses the snapshot to measure what others have collected since.
 */
export interface OpenedDebts {
  /** The customer's name. */
  name: string;
  /** What they owe, the oldest first, as it was when the dialog was opened. */
  orders: readonly Order[];
  /** What was told of the money already. */
  paid?: PaidDebts;
}

/**
 * Sets isWiped for "wipe" and clears it for "keep"; offered only while shareOut reports something
 * missing.
 */
const MISSING = [
  { value: "keep", label: "算欠款" },
  { value: "wipe", label: "抹零" },
] as const;

/**
 * Compares with the tolerance and not with zero, so that tiny remainders of calculating count as
 * nothing. Negative amounts are not "more" either.
 */
const isMore = (amount: Money) => amount > MONEY_EPSILON;

/** Takes one sum for several orders of a customer: each gets a payment of its own, as if it had been collected alone. */
export function CollectDebtsDialog({
  name,
  orders: opened,
  paid: told,
  onClose,
}: OpenedDebts & { onClose: () => void }) {
  const { accounts, can, currentUser, customers, isOwner, orders: all, toast } = useApp();
  // The opened orders as the app holds them now, still in the sequence in which they were opened.
  // One deleted meanwhile drops out, because flatMap dissolves the empty array.
  const orders = useMemo(() => {
    const now = new Map(all.map((order) => [order.id, order]));
    return opened.flatMap(({ id }) => now.get(id) ?? []);
  }, [opened, all]);
  // This initialiser runs once, so orders that change later do not overwrite what the user has
  // typed.
  const [form, setForm] = useState<DebtsForm>(() => {
    // The first order under this name that has net money received, or undefined if there is none;
    // debtsForm gets it beside the debts and the accounts.
    const paid = all.find((order) => isMore(netReceived(order)) && customerNameNow(customers, order) === name);
    const first = debtsForm(opened, paid, accounts);
    return told ? withTold(first, told, opened, accounts) : first;
  });
  // Merges into the newest state, so that two changes in quick succession do not undo each other.
  const change = (part: Partial<DebtsForm>) => setForm((old) => ({ ...old, ...part }));
  const { marks, saving, book, lost, forgetLost, countedQuestion } = useDebtPayments(name, told);
  // Stays the same while the dialog is open, so a second confirm names the same prepayment. With
  // told money it derives from the mark, and opening the dialog again for mark m1 gives m1-prepaid
  // once more.
  const [prepaidId] = useState(() => (told ? `${told.markId}-prepaid` : newId("pp")));
  const formId = useId();
  useDayBreak(form.date, true, (date) => change({ date }));

  // Nothing of this is kept as state: a tick, a typed sum or a colleague's payment moves all the
  // shares together at the next render.
  const money = shareOut(orders, form, marks, isOwner, opened);
  const { amount, shares, missing, beyond } = money;
  const booked = shares.filter(({ isBooked }) => isBooked);
  // Still to be booked. An order that gets nothing of the sum is neither here nor among the booked
  // ones.
  const waiting = shares.filter(({ isBooked, paid }) => !isBooked && isMore(paid));
  // Unticked orders stay in shares, so what is left on them counts here too, and the footer speaks
  // of the whole list.
  const owed = sumMoney(shares, ({ left }) => left);
  // What the order has received apart from this dialog's own payment, which is found through
  // marks: 500 received, 200 of it from here, gives 300. No order gives 0.
  const paidByOthers = (order: Order | undefined) =>
    order ? order.receivedAmount - (paymentOf(order, marks)?.amount ?? 0) : 0;
  const before = new Map(opened.map((order) => [order.id, order]));
  // Now minus then: 300 received at opening and 500 now gives 200 collected elsewhere, but 0 if
  // those 200 are this dialog's own payment. Without taking that out, the dialog would warn of its
  // own bookings.
  const collected = orders.map((order) => ({
    code: order.code,
    amount: roundMoney(paidByOthers(order) - paidByOthers(before.get(order.id))),
  }));
  // An order whose receipts have fallen since brings in a negative amount; it lowers this total
  // but is not named in the list of codes below.
  const paidElsewhere = sumMoney(collected, (each) => each.amount);
  const collectedElsewhere = collected.flatMap(({ code, amount }) => (isMore(amount) ? code : [])).join("、");

  // Orders of before their customer had a record bear the name alone.
  const people = new Set(opened.map((order) => matchedCustomer(customers, order)));
  // Known only when the orders agree on one customer record. If some have a record and another has
  // none, the set holds two entries, nobody is chosen, and no prepayment can be kept.
  const customer = people.size === 1 ? [...people][0] : undefined;
  const mayPrepay = customer !== undefined && can("managePrepay");
  // Cash goes back over the counter; other methods become a prepayment where that is possible.
  // False means that there is no usual use.
  const usualUse = form.payMethod === "现金" ? "back" : mayPrepay && "prepay";
  const isGivenUp = (order: Order) =>
    isMore(toNumber(order.writeOffAmount)) && customerNameNow(customers, order) === name;
  // Searched among all orders under this name and not just the opened ones, since an order whose
  // debt was written off may not be among those.
  const givenUp = isMore(beyond) ? all.find(isGivenUp) : undefined;
  // Beyond the debts may only be what a colleague has booked of the same money, or what pays a debt that was given up.
  const chosen = mayPrepay || form.beyond !== "prepay" ? form.beyond : "";
  // The user's own choice comes first. The usual use steps in only when neither a colleague's
  // payment nor a written-off debt could explain the surplus; otherwise this is false, and confirm
  // refuses until the user has chosen.
  const use = chosen || (!isMore(paidElsewhere) && !givenUp && usualUse);

  const isKept = isMore(beyond) && use === "prepay";
  // It is sent last, and may have arrived without an answer: another sum would not take its place.
  const isKeptSent = isKept && booked.length > 0 && waiting.length === 0;
  const missed = [...waiting.map(({ order }) => order.code), ...(isKept ? ["多出的钱"] : [])];

  // Feeds a warning only; confirm does not look at it, so a second sum of the same size can still
  // be booked.
  const isKnown = useMemo(
    () => isMore(amount) && isKnownSum(name, amount, form, marks, { orders: all, customers }),
    [name, amount, form, marks, all, customers],
  );

  // Takes the old form from the setter and so needs no dependencies: the function stays the same,
  // and with it the columns.
  const toggle = useCallback((id: string) => {
    setForm((old) => {
      const leftOut = new Set(old.leftOut);
      // delete answers false when the id was not in the set, and then it is added, so one call
      // flips the tick either way. It works on a copy, because state must not be changed in place.
      // isWiped falls back because another tick changes what is missing.
      if (!leftOut.delete(id)) leftOut.add(id);
      return { ...old, leftOut, isWiped: false };
    });
  }, []);
  const columns = useMemo(() => shareColumns(toggle), [toggle]);

  // Cancelling and a finished booking both leave through here, so the lost payments are forgotten
  // either way.
  const close = () => {
    forgetLost();
    onClose();
  };

  const confirm = async () => {
    // Booked orders count as well: when only the prepayment is still to be sent, nothing is
    // waiting, and confirming must work all the same.
    if (booked.length + waiting.length === 0) return saving.refuse("请填写「到账金额」，并勾选这笔钱付的单");
    if (isMore(beyond) && !use) return saving.refuse(`请先选好「${labelOfBeyond(beyond)}」怎么办`);
    // What goes back lies on no account.
    const kept = use === "back" ? roundMoney(amount - beyond) : amount;
    // Prepared before book is called, so that a refusal stops this press before it sends anything.
    // With 1000 received for debts of 800, handing back books 800, while keeping passes on the
    // full 1000 together with a prepayment for the 200 beyond.
    const prepaid = isKept && customer ? keepBeyond(prepaidId, money, form, customer, currentUser) : undefined;
    if (prepaid && "refusal" in prepaid) return saving.refuse(prepaid.refusal);
    const paid = await book({ ...money, amount: kept }, form, prepaid?.prepay);
    // Not booked through: the dialog and its form stay for another try. The onBooked call, the
    // message and the closing must come after this.
    if (paid === undefined) return;
    told?.onBooked();
    const rest = isMore(beyond) && `，${formatMoney(beyond)} ${prepaid ? "存为预存" : "退给客户"}`;
    toast(`已登记收款 ${formatMoney(paid)}，共 ${booked.length + waiting.length} 张单${rest || ""}`);
    close();
  };

  return (
    <SaveDialog
      title={`收款 · ${name}`}
      onClose={close}
      saveText="确认收款"
      form={formId}
      saving={saving}
      onSave={confirm}
      // In sight also below a long list of orders.
      footNote={[
        isMore(owed) ? `收后还欠 ${formatMoney(owed)}` : "收后全部结清",
        isMore(beyond) && `多出 ${formatMoney(beyond)}`,
      ]
        .filter(Boolean)
        .join("，")}
    >
      <form id={formId} className="stack" noValidate onSubmit={(event) => event.preventDefault()}>
        {lost.map(({ order, payment }) => (
          <p key={order.id} className="warn">
            {`刚才的收款 ${formatMoney(payment.amount)} 元（${order.code}）其实已经登记好了，「到账金额」别再算上它。`}
          </p>
        ))}
        {isMore(paidElsewhere) && (
          <p className="warn">
            {`另一台电脑刚登记了 ${formatMoney(paidElsewhere)}（${collectedElsewhere}）：也在这笔钱里的，「到账金额」别再算上它。`}
          </p>
        )}
        {isKnown && lost.length === 0 && (
          <p className="warn">
            {`${form.date} 已经登记过一笔${form.payMethod} ${formatMoney(amount)}：是同一笔钱，就不用再登记。`}
          </p>
        )}
        {givenUp && (
          <p className="warn">
            {`${givenUp.code} 核销过 ${formatMoney(givenUp.writeOffAmount)}：如果多出的钱是还它的，请先撤销核销，再收款`}
          </p>
        )}
        {people.size > 1 && <p className="warn">{`有 ${people.size} 位客户叫「${name}」，请只勾付款这位的单。`}</p>}
        {customer && <PrepaidHint customerId={customer.id} />}
        {booked.length > 0 && missed.length > 0 && !saving.isSaving && (
          <p className="warn">
            {`已登记 ${booked.length} 张，${missed.join("、")} 还没登记好：再点一次「确认收款」，不会重复。`}
          </p>
        )}
        <div className="editor">
          <NumberField
            label="到账金额"
            money
            allowNegative={false}
            disabled={isKeptSent}
            value={amount}
            onChange={(typed) => change({ amount: typed, isWiped: false })}
          />
          <DateField label="收款日期" value={form.date} onChange={(date) => change({ date })} />
          <PayChoiceFields
            choice={form}
            onMethod={(payMethod) =>
              change(form.isAccountChosen ? { payMethod } : choosePayMethod(form, payMethod, accounts))
            }
            onAccount={(accountId) => change({ accountId, isAccountChosen: true })}
          />
          <TextField label="收款备注" value={form.note} onChange={(note) => change({ note })} />
          {isMore(missing) && (
            <Field label={`还差 ${formatMoney(missing)} 元`}>
              <SegmentedControl
                value={form.isWiped ? "wipe" : "keep"}
                options={MISSING}
                onChange={(use) => change({ isWiped: use === "wipe" })}
              />
            </Field>
          )}
          {isMore(beyond) && !isKeptSent && (
            <BeyondField
              amount={beyond}
              use={use || ""}
              mayPrepay={mayPrepay}
              hint={mayPrepay ? undefined : customer ? "存为预存要请店长" : "没有客户档案，存不了预存"}
              onUse={(value) => change({ beyond: value })}
            />
          )}
        </div>
        <DataTable oneLine columns={columns} rows={shares} empty={{ text: "" }} />
      </form>
      {countedQuestion}
    </SaveDialog>
  );
}

/**
 * Depends on nothing but onToggle, so a toggle that stays the same lets the caller keep one array.
 */
const shareColumns = (onToggle: (id: string) => void): Column<DebtShare>[] => [
  {
    title: "单据编号",
    width: 12,
    cell: ({ id, order, isLeftOut, isBooked }) => (
      <label className="row">
        <input
          type="checkbox"
          checked={!isLeftOut}
          // What may have arrived already belongs to the sum.
          disabled={isBooked || unanswered.has(id)}
          onChange={() => onToggle(id)}
        />
        {order.code}
      </label>
    ),
  },
  { title: "业务日期", width: 8, cell: ({ order }) => datePart(order.businessDate) },
  {
    title: "经营项目",
    tip: ({ order }) => workSummary(order, 200),
    cell: ({ order }) => workSummary(order, 24) || "-",
  },
  {
    title: "未结",
    width: 7,
    kind: "number",
    // unpaidAmount is already lower by a payment that was booked, so that is added back: 500 owed
    // and 200 booked leaves 300, and the cell still shows 500 beside the 200.
    cell: ({ order, isBooked, paid }) => formatMoney(order.unpaidAmount + (isBooked ? paid : 0)),
  },
  {
    title: "本次收",
    width: 7,
    kind: "number",
    tone: ({ paid }) => (isMore(paid) ? undefined : "muted"),
    cell: ({ paid }) => (isMore(paid) ? <b>{formatMoney(paid)}</b> : "-"),
  },
  {
    title: "收后",
    width: 9,
    kind: "number",
    tone: ({ left }) => (isMore(left) ? "bad" : "ok"),
    // The tag wins over the remainder: an order that was booked with 50 still open shows the tag
    // and not the 50, while the tone of the cell goes by what is left.
    cell: ({ left, isBooked }) =>
      isBooked ? <Tag tone="ok">已登记</Tag> : isMore(left) ? `还欠 ${formatMoney(left)}` : "结清",
  },
];
