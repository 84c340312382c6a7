/*
 * Lets the user check a payment that was read, choose the order it settles and book it. The told
 * draft is matched against the current orders and fills a form held in state; from form, draft and
 * orders each render works out afresh what is lacking, which warnings apply and the corrected
 * payment. That payment goes through useDraftBooking to onConfirm, or together with the customer's
 * other open orders to onShare. Once sent, the card holds on to the draft as it was sent, and most
 * warnings fall silent.
 */
import { useId, useMemo, useState } from "react";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { readAmount } from "../../../core/basics/typedAmount";
import { customerNameNow, otherDebts } from "../../../core/customers";
import { refuseForGivenUp } from "../../../core/payments";
import { WordOptions } from "../../../parts/choiceOptions";
import { type AskCounted, useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useApp } from "../../../state/useApp";
import { AmountField } from "../../../ui/AmountField";
import { Button } from "../../../ui/Button";
import { DateField } from "../../../ui/DateField";
import { SelectField } from "../../../ui/SelectField";
import { Tag } from "../../../ui/Tag";
import { TextField } from "../../../ui/TextField";
import type { PaymentCandidate, PaymentDraft, ReceiptField } from "../../answers/assistantReply";
import { BoldText } from "../../slips/BoldText";
import { Slip } from "../../slips/Slip";
import { Verdict } from "../../slips/Verdict";
import { tellOverpaid } from "../../tasks/receipts/applyPayment";
import { findBookedPart } from "../../tasks/receipts/bookedBefore";
import { isUnanswered } from "../../tasks/receipts/confirmDrafts";
import { BookingFoot, LackVerdict } from "./BookingFoot";
import { fieldMark } from "./fieldMark";
import {
  asOwedNow,
  bookedAlike,
  correctedPayment,
  firstPaymentForm,
  matchTag,
  overpaid,
  owedSince,
  ownPayment,
  PAYMENT_METHODS,
  type PaymentForm,
  paymentForm,
  paymentLacks,
} from "./paymentForm";
import { useDraftBooking } from "./useDraftBooking";

interface PaymentDraftCardProps {
  draft: PaymentDraft;
  /** Checks and books it; answers with nothing when it was refused, having told why. */
  onConfirm: (draft: PaymentDraft, askCounted: AskCounted) => Promise<string | undefined>;
  /** Leads to where money for several orders is shared out. */
  onShare?: (draft: PaymentDraft) => void;
  onDismiss?: () => void;
}

const WORDS = ["确认收款", "正在登记…", "已登记收款"] as const;

/** A payment that was read from a picture or a sentence: the user says which order it is for. */
export function PaymentDraftCard({ draft: told, onConfirm, onShare, onDismiss }: PaymentDraftCardProps) {
  const { accounts, customers, orders } = useApp();
  const { askCounted, countedQuestion } = useCountedQuestion();
  // Binds askCounted to the confirmation, so that a question raised during booking appears in this
  // card, where countedQuestion is drawn at the end.
  const booking = useDraftBooking(told, (corrected) => onConfirm(corrected, askCounted));
  const isSent = booking.isRunning || booking.isBooked;
  // From sending onwards the draft is the one that was sent. Booking changes the orders, and
  // matching against them again would set the payment against its own result.
  const draft = isSent ? (booking.sent ?? told) : asOwedNow(told, orders);
  // Looks for parts of this payment that the orders already hold. Typing in the form changes
  // neither orders nor told, so the search is not repeated for each keystroke.
  const before = useMemo(() => findBookedPart(orders, told), [orders, told]);
  // With 500 told and 200 booked before, 300 is left. If more was booked than told, the rest is 0
  // and not negative.
  const rest = Math.max(0, roundMoney(told.amount - before.sum));
  // Runs on the first render only, so later changes to the orders do not overwrite what the user
  // typed. A card that comes back after sending starts from the sent payment, and a partly booked
  // one starts with the rest. When nothing is left, the full amount stays in the field, which then
  // sets off the warning about booking twice.
  const [form, setForm] = useState(() => {
    if (booking.sent) return paymentForm(booking.sent);
    return firstPaymentForm(before.sum > 0 && rest > 0 ? { ...draft, amount: rest } : draft);
  });
  // Merges into the latest form, so two changes in a row do not undo each other.
  const change = (part: Partial<PaymentForm>) => setForm((old) => ({ ...old, ...part }));
  const { isRunning, isBooked } = booking;
  // A booked payment lacks nothing, whatever the draft looks like now; otherwise a finished card
  // could still show complaints.
  const lacks = isBooked ? [] : paymentLacks(draft, form);
  const first = paymentForm(draft);
  // A field is marked as lacking, or as unsure when the reading was doubtful. The unsure mark
  // lasts only while the field equals the draft's first value: once the user alters it, the value
  // is their own.
  const mark = (label: string, read: ReceiptField, field: keyof PaymentForm) =>
    fieldMark(lacks.includes(label), !isBooked && draft.unsure?.includes(read) && form[field] === first[field]);
  const more = overpaid(draft, form);
  // Undefined until an order is selected, or when the selected id is not among the current orders.
  // The checks that build on it then give nothing.
  const chosen = orders.find(({ id }) => id === form.selectedOrderId);
  // Where this yields a text, it takes the place of the usual overpaid message and rules out
  // sharing the surplus.
  const givenUp = chosen && refuseForGivenUp(chosen, more);
  const isTold = !isSent && before.sum > 0;
  // Filled only when the typed amount exceeds what is left. With 500 told and 200 booked, 400 sets
  // it, while 300 leaves it empty and the milder line about the remaining 300 shows instead.
  // BookingFoot receives it too.
  const twice =
    isTold && readAmount(form.amount).value > rest
      ? `这笔 ${formatMoney(told.amount)} 元登记过了：${before.told}。`
      : "";
  // A payment of this very draft found on the chosen order. It replaces the doubts about a missing
  // response and a similar payment, since the user is told that it is already booked.
  const own = ownPayment(told, chosen);
  const isUnsure = !isSent && !own && isUnanswered(told.id);
  // A similar payment on the chosen order is worth a warning only when no stronger explanation
  // applies: neither this draft's own payment, nor a finished booking, nor a part found earlier.
  const twin = chosen && !own && !isBooked && !isTold && bookedAlike(chosen, form);
  // Tells that the order was paid into since the draft was made. It is shown only without a twin,
  // so that the user is not warned twice about the same thing.
  const owed = isSent || isTold ? undefined : owedSince(told, draft, form);
  // The same object is booked, shared and used to name the account, so the account shown is the
  // one that will be booked.
  const corrected = correctedPayment(draft, form, accounts);
  const account = accounts.find(({ id }) => id === corrected.accountId);
  // Sharing needs a surplus on a chosen order and no open doubt about whether the money was booked
  // before. If this fails, or the customer has no other debts, others stays empty and the plain
  // overpaid verdict appears in place of the link.
  const isForOthers = onShare && chosen && more > 0 && !isSent && !own && !isUnsure && !twice && !givenUp;
  const others = isForOthers ? otherDebts(chosen, orders, customers) : [];
  // The chosen order comes first among the ids, followed by the customer's other debts. The payer
  // becomes the customer's present name instead of the typed one, and the doubts of the reading
  // are not carried along.
  const shared = {
    ...corrected,
    payerName: chosen ? customerNameNow(customers, chosen) : "",
    orderIds: [form.selectedOrderId, ...others.map(({ id }) => id)],
    unsure: [],
  };

  // The fieldset locks the fields and the choice of order while booking runs and after it, so the
  // form cannot drift from what was sent. The verdicts and the foot stand outside it.
  return (
    <Slip state={isBooked ? "over" : undefined}>
      <fieldset disabled={isRunning || isBooked}>
        <div className="cells">
          <AmountField
            label="到账金额（元）"
            {...mark("金额", "amount", "amount")}
            allowNegative={false}
            value={form.amount}
            onChange={(amount) => change({ amount })}
          />
          <DateField
            label="到账日期"
            {...mark("日期", "date", "date")}
            value={form.date}
            onChange={(date) => change({ date })}
          />
          <SelectField
            label="支付方式"
            {...mark("支付方式", "payMethod", "payMethod")}
            value={form.payMethod}
            onChange={(payMethod) => change({ payMethod })}
          >
            <WordOptions words={PAYMENT_METHODS} value={form.payMethod} />
          </SelectField>
          <TextField
            label="付款方"
            placeholder="选填，用于核对客户"
            {...mark("付款方", "party", "payerName")}
            value={form.payerName}
            onChange={(payerName) => change({ payerName })}
          />
        </div>
        <CandidateList
          candidates={draft.candidates}
          form={form}
          onChoose={(selectedOrderId) => change({ selectedOrderId })}
        />
      </fieldset>
      {own && !isSent && (
        <Verdict tone="warn">刚才的收款 {formatMoney(own.amount)} 元其实已经登记好了，点「确认收款」不会重复。</Verdict>
      )}
      {isUnsure && (
        <Verdict tone="warn">刚才没有收到回应，不知道登记上没有。联网后再点「确认收款」，不会重复。</Verdict>
      )}
      {more > 0 && others.length === 0 && (
        <Verdict tone="warn">{givenUp || `到账金额比这张单的未结多。${tellOverpaid(form.payMethod, more)}`}</Verdict>
      )}
      {others.length > 0 && (
        <Verdict tone="warn">
          {`比这张单的未结多 ${formatMoney(more)} 元，客户还有 ${others.length} 张没付清：`}
          <Button kind="link" onClick={() => onShare?.(shared)}>
            一起付
          </Button>
        </Verdict>
      )}
      {isTold && (
        <Verdict tone="warn">
          {twice || `这笔 ${formatMoney(told.amount)} 元已登记 ${before.told}，还剩 ${formatMoney(rest)} 元没登记。`}
        </Verdict>
      )}
      {twin && (
        <Verdict tone="warn">
          这张单 {twin.date} 已登记过一笔 {formatMoney(twin.amount)} 元收款，确认不是同一笔再登记。
        </Verdict>
      )}
      {!twin && owed !== undefined && (
        <Verdict tone="warn">这张单后来又收过款，现在未结 {formatMoney(owed)} 元，确认不是同一笔再登记。</Verdict>
      )}
      {draft.refNo && <p className="slip-note">交易单号：{draft.refNo}</p>}
      {draft.note && (
        <p className="slip-note">
          <BoldText text={draft.note} />
        </p>
      )}
      <p className="slip-note">
        确认后按「未结上限」入账；部分收款会保留未结。收款账户：
        {account?.name ?? <b className="warn">未指定账户，到「账目单据」收款可以选</b>}
      </p>
      <LackVerdict lacks={lacks} />
      <BookingFoot
        booking={booking}
        words={WORDS}
        disabled={lacks.length > 0}
        twice={twice}
        onBook={() => void booking.book(corrected)}
        onDismiss={onDismiss}
      />
      {countedQuestion}
    </Slip>
  );
}

interface CandidateListProps {
  candidates: readonly PaymentCandidate[];
  form: PaymentForm;
  onChoose: (orderId: string) => void;
}

function CandidateList({ candidates, form, onChoose }: CandidateListProps) {
  // A name of its own for each list. Radio buttons sharing a name exclude each other, so two
  // payment cards in one conversation would otherwise clear each other's choice.
  const group = useId();
  // With no candidates there is nothing to select, so the card shows where to look instead of an
  // empty group.
  if (candidates.length === 0) return <Verdict tone="warn">没有匹配到未结单据，可以先到「应收账款」核对。</Verdict>;
  return (
    <div className="choose" role="radiogroup" aria-label="这笔钱对应的未结单据">
      {candidates.map((candidate) => {
        const { orderId, customerName, code, businessDate, unpaidAmount, totalAmount } = candidate;
        // Depends on the form as well as the candidate, so the tag can change while the user
        // types.
        const tag = matchTag(candidate, form);
        return (
          <label key={orderId}>
            <input
              type="radio"
              name={group}
              checked={orderId === form.selectedOrderId}
              onChange={() => onChoose(orderId)}
            />
            <span>
              <b>{customerName}</b>
              <small>
                {"\u00a0· "}
                {code} · {businessDate}
              </small>
            </span>
            {tag && <Tag tone="ok">{tag}</Tag>}
            <small className="num">
              未结 ¥{formatMoney(unpaidAmount)} / 应收 ¥{formatMoney(totalAmount)}
            </small>
          </label>
        );
      })}
    </div>
  );
}
