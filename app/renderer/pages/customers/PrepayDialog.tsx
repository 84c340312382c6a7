import { useMemo, useRef, useState } from "react";
import { newId } from "../../core/basics/ids";
import { formatMoney, roundMoney } from "../../core/basics/numbers";
import { chooseAccount, followPayMethod } from "../../core/cashFlow";
import { prepayLabel } from "../../core/customers";
import type { Customer, Prepay } from "../../core/records/customer";
import type { Account } from "../../core/records/money";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { AccountOptions, PayMethodOptions } from "../../parts/choiceOptions";
import { useAssistantDialog } from "../../parts/handoff/useAssistantDialog";
import { SaveDialog } from "../../parts/SaveDialog";
import { tellDeletion } from "../../parts/tellDeletion";
import { useCountedQuestion } from "../../parts/useCountedQuestion";
import { useDayBreak } from "../../parts/useDayBreak";
import { useEndWithRight } from "../../parts/useEndWithRight";
import { useSaving } from "../../parts/useSaving";
import { hasArrivedBefore, isOvertaken } from "../../state/refusedChange";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { DateField } from "../../ui/DateField";
import { Notice } from "../../ui/Notice";
import { NumberField } from "../../ui/NumberField";
import { LabelOptions, SelectField } from "../../ui/SelectField";
import { Tag } from "../../ui/Tag";
import { TextField } from "../../ui/TextField";
import { type Column, DataTable } from "../../ui/table/DataTable";
import "./customers.css";
import {
  doubtPrepaidTwice,
  finishPrepay,
  openingPrepay,
  type PrepayDeed,
  type PrepayForm,
  type PrepayLine,
  type PrepaySums,
  prepaidTone,
  prepayForm,
  prepayLines,
  prepayMovements,
  prepaySums,
  replacementForm,
  reversalForm,
  withoutReversed,
} from "./prepayForm";

const KINDS = {
  recharge: "充值（客户交钱进来）",
  refund: "退款（把钱退给客户）",
} as const;
const CORRECTION = { correction: "期初预存（以前存的）" } as const;
const REVERSAL = { reversal: "冲正（当初记错了）" } as const;

const SAVE_TEXTS: Readonly<Record<PrepayDeed, string>> = {
  recharge: "确认充值",
  refund: "确认退款",
  correction: "确认更正",
  reversal: "确认冲正",
};

interface PrepayDialogProps {
  customer: Customer;
  onClose: () => void;
}

/** Takes money in advance or pays it back, and shows where the customer's balance comes from. */
export function PrepayDialog({ customer, onClose }: PrepayDialogProps) {
  const { accounts, can, currentUser, isOwner, orders, prepays, savePrepay, toast } = useApp();
  useEndWithRight(can("managePrepay"), onClose);
  const [form, setForm] = useState(() => prepayForm(accounts));
  const change = (part: Partial<PrepayForm>) => setForm((old) => ({ ...old, ...part }));
  useDayBreak(form.date, form.amount === 0, (date) => change({ date }));
  const saving = useSaving();
  const { askCounted, countedQuestion } = useCountedQuestion();
  const settle = useRef(async () => {});
  const tried = useRef("");
  const sums = useMemo(() => prepaySums(customer.id, prepays, orders), [customer.id, prepays, orders]);
  const movements = useMemo(() => prepayMovements(customer.id, prepays), [customer.id, prepays]);
  const lines = useMemo(() => prepayLines(movements, customer.id, orders), [movements, customer.id, orders]);
  // What staff tell of old money could be spent without having come in. Who has used more than came in did pay it.
  const mayTell = isOwner || sums.balance < -MONEY_EPSILON;
  const opening = useMemo(() => openingPrepay(customer.id, prepays, mayTell), [customer.id, prepays, mayTell]);
  const columns = useMemo(
    () => movementColumns(accounts, movements, (wrong) => setForm(reversalForm(wrong, accounts, movements))),
    [accounts, movements],
  );
  const isFilledIn = form.amount > 0 || form.remark.trim() !== "";
  useAssistantDialog("prepay", isFilledIn);

  const told = (prepay: Prepay) => `${prepayLabel(prepay)} ${formatMoney(prepay.amount)} 元`;
  // Only the answer to the first try was lost.
  const earlier = movements.find(({ id }) => id === form.id);
  const isByOther = earlier?.reverses && earlier.operatorId !== currentUser?.id;
  const arrived = earlier ? `刚才的${told(earlier)}其实已经登记` : "";
  const known = isByOther ? `${earlier.operatorName}刚${told(earlier)}，不用再冲` : arrived;

  // Who reads nothing of it takes the money out of the account once more.
  const { wrong: reversed } = form;
  const moved = reversed
    ? tellDeletion(reversed, { accounts, isOwner }, { ...reversed, amount: roundMoney(reversed.amount - form.amount) })
    : "";

  const doubt = earlier ? "" : doubtPrepaidTwice(form, movements);

  const record = async () => {
    if (earlier) {
      await settle.current();
      if (earlier.reverses || tried.current === JSON.stringify(form)) {
        toast(known);
        return onClose();
      }
      // What was typed over it since is a movement of its own.
      change({ id: newId("pp") });
      const text = `${known}；现在填的还没有登记，是另外一笔就再点一次`;
      return void saving.save(() => Promise.reject(new Error(text)));
    }
    // Another computer may have taken it back since.
    const wrong = form.wrong && withoutReversed(form.wrong, movements);
    const finished = finishPrepay({ ...form, wrong }, customer, sums.balance, currentUser, opening);
    if ("refusal" in finished) return saving.refuse(finished.refusal);
    const { prepay } = finished;
    // The balances become what they would be without the wrong movement.
    const answered = await (wrong
      ? askCounted(wrong, { ...wrong, amount: roundMoney(wrong.amount - prepay.amount) })
      : askCounted(null, prepay));
    if (!answered) return;
    settle.current = answered.settle;
    tried.current = JSON.stringify(form);
    const isSaved = await saving.save(
      () =>
        savePrepay(wrong ? prepay : answered.record, null).catch((error) => {
          // Another computer has taken it back, and its balances are settled.
          if (!hasArrivedBefore(error) && isOvertaken(error)) settle.current = async () => {};
          throw error;
        }),
      (message) => `登记失败：${message}`,
    );
    if (!isSaved) return;
    await answered.settle();
    const left = wrong ? roundMoney(wrong.amount - prepay.amount) : 0;
    if (left > MONEY_EPSILON) {
      // What is left is right: entered once more, it would be there twice.
      toast(`已冲正 ${formatMoney(prepay.amount)} 元，这笔还剩 ${formatMoney(left)} 元`);
      return setForm(prepayForm(accounts));
    }
    if (wrong) {
      toast(`已冲正 ${formatMoney(prepay.amount)} 元；金额或账户记错的，请接着登记对的`);
      return setForm(replacementForm(wrong, accounts));
    }
    toast(isCorrection ? `期初预存已改为 ${formatMoney(form.amount)} 元` : `${told(prepay)}已登记`);
    onClose();
  };

  const isRefund = form.kind === "refund";
  const isCorrection = form.kind === "correction";
  const isReversal = form.kind === "reversal";
  const chooseKind = (kind: PrepayDeed) => {
    if (isReversal) return setForm({ ...prepayForm(accounts), kind });
    change({ kind, ...(kind === "correction" ? { amount: opening?.amount ?? 0 } : isCorrection && { amount: 0 }) });
  };
  const accountHint = isRefund ? "钱从哪个账户退出去" : "钱进哪个账户，余额才加得上";
  return (
    <SaveDialog
      title={`客户预存 · ${customer.name}`}
      isFilledIn={isFilledIn}
      onClose={onClose}
      saveText={(doubt && "仍要登记") || (isCorrection && !opening?.amount ? "确认登记" : SAVE_TEXTS[form.kind])}
      busyText="正在登记..."
      kind={isRefund ? "danger" : "primary"}
      saving={earlier ? { ...saving, failure: saving.failure && known } : saving}
      onSave={record}
    >
      <div className="stack customer-prepay">
        <Balance {...sums} />
        <div className="editor">
          <SelectField
            label="类型"
            hint={opening && lines.length === 0 ? "以前就存着的钱，选「期初预存」" : undefined}
            value={form.kind}
            onChange={chooseKind}
          >
            <LabelOptions labels={{ ...KINDS, ...(opening && CORRECTION), ...(isReversal && REVERSAL) }} />
          </SelectField>
          <NumberField
            label={isCorrection ? "期初预存应为" : "金额"}
            money
            autoFocus
            allowNegative={false}
            value={form.amount}
            onChange={(amount) => change({ amount })}
          />
          {!isCorrection && !isReversal && (
            <>
              <DateField label="日期" value={form.date} onChange={(date) => change({ date })} />
              <SelectField
                label="资金账户"
                hint={accounts.some(({ active }) => active) ? accountHint : "还没有可用的账户，请先到「资金账户」新增"}
                value={form.accountId}
                onChange={(accountId) => change(chooseAccount(form, accountId, accounts))}
              >
                <AccountOptions value={form.accountId} />
              </SelectField>
              <SelectField
                className="w1"
                label="结算方式"
                value={form.payMethod}
                onChange={(payMethod) => change(followPayMethod(form, payMethod, accounts))}
              >
                <PayMethodOptions value={form.payMethod} />
              </SelectField>
            </>
          )}
          <TextField
            className="w3"
            label="备注"
            placeholder="可不填，如「微信转账」「退现金」"
            value={form.remark}
            onChange={(remark) => change({ remark })}
          />
        </div>
        {doubt && <Notice tone="warn">{doubt}</Notice>}
        {moved && <p>{moved}</p>}
        <p className="muted small-text">
          充值不算营业额，只增加资金账户余额；开单用预存抵扣时才产生营业额。
          预存流水只能新增，不能修改或删除；记错了，点那一笔的「冲正」。
        </p>
        <section>
          <h4>
            预存流水 <small className="muted">{lines.length} 条</small>
          </h4>
          <div className="movements">
            <DataTable
              oneLine
              columns={columns}
              rows={lines}
              empty={{ icon: "money", text: "还没有预存记录，填好金额点「确认充值」即可。" }}
            />
          </div>
        </section>
      </div>
      {countedQuestion}
    </SaveDialog>
  );
}

const Balance = ({ recharged, refunded, used, balance }: PrepaySums) => (
  <div className="balance">
    <div>
      当前预存余额
      <small>
        {`累计充值 ${formatMoney(recharged)} · 退款 ${formatMoney(refunded)} · 单据已用 ${formatMoney(used)}`}
      </small>
      {prepaidTone(balance) === "bad" && (
        <small className="bad">
          已用超，请核对流水：搬家前存的钱没有记进来的，「类型」选「期初预存」；多付的钱向客户补收；只是重复登记的，点那一笔的「冲正」。
        </small>
      )}
    </div>
    <strong className={`num ${prepaidTone(balance) ?? ""}`}>{formatMoney(balance)}</strong>
  </div>
);

function movementColumns(
  accounts: readonly Account[],
  movements: readonly Prepay[],
  onReverse: (wrong: Prepay) => void,
): Column<PrepayLine>[] {
  const names = new Map(accounts.map(({ id, name }) => [id, name]));
  return [
    { title: "日期", width: 8, cell: ({ date }) => date },
    { title: "类型", width: 5, cell: ({ movement }) => <Tag quiet>{movement ? prepayLabel(movement) : "开单用"}</Tag> },
    {
      title: "金额",
      width: 8,
      kind: "number",
      tone: ({ kind }) => (kind === "refund" ? "bad" : "ok"),
      cell: ({ kind, amount }) => `${kind === "refund" ? "−" : "+"}${formatMoney(amount)}`,
    },
    { title: "账户", width: 9, cell: ({ accountId }) => names.get(accountId) ?? "—" },
    { title: "操作人", width: 6, cell: ({ operatorName }) => operatorName || "—" },
    { title: "备注", tip: ({ remark }) => remark, cell: ({ remark }) => remark || "—" },
    {
      title: "操作",
      width: 5,
      kind: "actions",
      cell: ({ movement: prepay }) => {
        if (!prepay || prepay.opening || prepay.reverses) return null;
        const { amount } = withoutReversed(prepay, movements);
        return amount > MONEY_EPSILON ? <Button onClick={() => onReverse(prepay)}>冲正</Button> : "已冲正";
      },
    },
  ];
}
