/*
 * Asks before an order is saved with less money received than before. Whether `payBack` is set
 * decides the dialog: without it a plain confirmation, with it a choice between correcting the
 * earlier day and paying the customer back today. Both draw on the same sums and the same account
 * and payment parts. Nothing is saved here: the answer leaves through `onConfirm` as nothing, null
 * or a way of paying.
 */
import { Fragment, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { choosePayMethod } from "../../../core/cashFlow";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { EitherDialog } from "../../../parts/EitherDialog";
import { PayChoiceFields } from "../../../parts/PayChoiceFields";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { SelectField } from "../../../ui/SelectField";
import type { PayChoice } from "../list/payment";
import type { LessMoney } from "./useSaveOrder";

interface LessMoneyDialogProps extends LessMoney {
  /**
   * The chosen payment is kept by the parent: the select shows `wrongPayment` and moves only when
   * a new value comes back in the props.
   */
  onPayment: (place: number) => void;
  /** Gets how the money goes back to the customer now, or null where it never came in; nothing of today's money. */
  onConfirm: (paysBack?: PayChoice | null) => void;
  onCancel: () => void;
}

/** Asks before an order holds less money than it did. */
export function LessMoneyDialog({ payBack, onConfirm, onCancel, ...less }: LessMoneyDialogProps) {
  // `OldMoney` is a component of its own, so its state begins with a `payBack` that is there.
  // Naming `payBack` again in the spread hands on the type without null.
  if (payBack) return <OldMoney {...{ ...less, payBack, onConfirm, onCancel }} />;
  // `onConfirm` is called with no argument on purpose: null would mean that earlier money never
  // came in.
  return (
    <ConfirmDialog
      danger
      title="已收的钱会变少"
      message={<TodaysMoney {...less} />}
      confirmText="减少并保存"
      onConfirm={() => onConfirm()}
      onCancel={onCancel}
    />
  );
}

/**
 * This dialog passes on no way of paying, so a refund from elsewhere has to be registered
 * separately. An owner is told to do so, others to ask for it.
 */
const tellRefundFirst = (isOwner: boolean) =>
  `请取消，先${isOwner ? "" : "请店长"}在「账目单据」对这张单登记退款、选好账户，再回来改。`;

type PaymentChoiceProps = Pick<LessMoneyDialogProps, "payments" | "wrongPayment" | "onPayment">;

/** Which payment was wrong: what came in after it may well be right. */
const PaymentChoice = ({ payments, wrongPayment, onPayment }: PaymentChoiceProps) =>
  payments.length > 1 && (
    <SelectField label="没收到的是哪一笔" value={String(wrongPayment)} onChange={(place) => onPayment(Number(place))}>
      {payments.map(({ place, text }) => (
        <option key={place} value={place}>
          {text}
        </option>
      ))}
    </SelectField>
  );

/** What becomes of the accounts. */
const Accounts = ({ before, after, moved }: Pick<LessMoney, "before" | "after" | "moved">) =>
  moved.length === 0 ? (
    <>
      少 <b>{formatMoney(before - after)}</b> 元
    </>
  ) : (
    moved.map(({ name, amount }, place) => (
      <Fragment key={name}>
        {`${place > 0 ? "，" : ""}「${name}」会${amount < 0 ? "少" : "多"} `}
        <b>{formatMoney(Math.abs(amount))}</b>
        {" 元"}
      </Fragment>
    ))
  );

/**
 * `rest` is the part that no account balance follows. If 500 becomes 300, one account moves by
 * -150 and `rest` is 50, the text says that the account loses 150 and that another 50 changes no
 * balance. With no account moved, it speaks of the whole sum instead.
 */
function TodaysMoney({ rest, whyRest, ...sums }: Omit<LessMoney, "payBack"> & PaymentChoiceProps) {
  const { isOwner } = useApp();
  const { before, after, moved } = sums;
  return (
    <>
      <p>
        {`本单原来已收 ${formatMoney(before)} 元，保存后是 ${formatMoney(after)} 元：`}
        <Accounts {...sums} />。
      </p>
      <PaymentChoice {...sums} />
      {rest > MONEY_EPSILON ? (
        <>
          <p>{`${moved.length === 0 ? "这笔钱" : `另外 ${formatMoney(rest)} 元`}${whyRest}，账户余额不会跟着少。`}</p>
          <p>要退钱给客户：{tellRefundFirst(isOwner)}</p>
          <p>当初就没收到，才点「减少并保存」。</p>
        </>
      ) : (
        <>
          <p>从这个账户退给客户，或者当初就没收到，才点「减少并保存」；之后不用再登记退款。</p>
          <p>从别处退的，如收微信、退现金：{tellRefundFirst(isOwner)}</p>
        </>
      )}
    </>
  );
}

type OldMoneyProps = LessMoneyDialogProps & { payBack: NonNullable<LessMoney["payBack"]> };

/** What came in on an earlier day is in that day's books, and goes back out of today's. */
function OldMoney({ payBack, rest, whyRest, onConfirm, onCancel, ...sums }: OldMoneyProps) {
  const { accounts } = useApp();
  const { before, after, moved } = sums;
  // `day` and `isLikely` serve only the wording and the preferred answer; what is left is the
  // proposed way of paying.
  const { day, isLikely, ...proposed } = payBack;
  // Only the starting value: what the user has chosen stays when new sums arrive, as after picking
  // another payment.
  const [choice, setChoice] = useState<PayChoice>(proposed);
  // Compared with the tolerance and not with 0, so that a remainder from rounding is not told as
  // money.
  const isPartly = rest > MONEY_EPSILON;
  // The first choice answers null, the second the way of paying. A likely refund makes the second
  // the preferred one. From 500 to 300, it records 200 as paid back today and leaves the earlier
  // day as it was.
  return (
    <EitherDialog<PayChoice | null>
      title="已收的钱会变少"
      choices={[
        ["当初就没收到", null],
        ["现在退给客户", choice],
      ]}
      prefersFirst={!isLikely}
      onChoose={onConfirm}
      onCancel={onCancel}
    >
      <div className="stack">
        <p>{`本单原来已收 ${formatMoney(before)} 元，保存后是 ${formatMoney(after)} 元。`}</p>
        <p>
          <b>现在退给客户</b>
          {`：记一笔今天的退款 ${formatMoney(before - after)} 元，${day} 收的钱不变。`}
        </p>
        <PayChoiceFields
          refunded={before - after}
          choice={choice}
          onMethod={(payMethod) => setChoice((old) => choosePayMethod(old, payMethod, accounts))}
          onAccount={(accountId) => setChoice((old) => ({ ...old, accountId }))}
        />
        <p>
          <b>当初就没收到</b>：{`改 ${day} 的账，`}
          <Accounts {...sums} />
          {isPartly &&
            `；${moved.length === 0 ? "这笔钱" : `另外 ${formatMoney(rest)} 元`}${whyRest}，账户余额不会跟着少`}
          。
        </p>
        <PaymentChoice {...sums} />
      </div>
    </EitherDialog>
  );
}
