import { useMemo, useState } from "react";
import { accountNameOf } from "../../../core/accounts";
import { assignedLedger } from "../../../core/assignAccounts";
import { nowDateTime, todayDate } from "../../../core/basics/dates";
import { formatMoney, roundMoney, toNumber } from "../../../core/basics/numbers";
import { bringsNothing } from "../../../core/basics/sameFields";
import { accountBalances, flowsOf } from "../../../core/cashFlow";
import { holdsBalance, isCounted, openingOf } from "../../../core/countedMoney";
import type { DateTimeText, Money } from "../../../core/records/common";
import type { Account } from "../../../core/records/money";
import { ACCOUNT_KINDS, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { EitherDialog } from "../../../parts/EitherDialog";
import { SaveDialog } from "../../../parts/SaveDialog";
import { type RecordEditor, useRecordSaving } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { AmountField } from "../../../ui/AmountField";
import { DateField } from "../../../ui/DateField";
import { Notice } from "../../../ui/Notice";
import { LabelOptions, SelectField } from "../../../ui/SelectField";
import { TextField } from "../../../ui/TextField";
import { useAmountText } from "../useAmountText";
import { finishAccount } from "./accountForm";
import { cashElsewhere, findUnassigned } from "./flows";

export function AccountEditor({ editor }: { editor: RecordEditor<Account> }) {
  const { accounts, ledger, orders, purchases, prepays, isOwner, saveAccount } = useApp();
  const { form, stored, set } = editor;
  const { saving, saveRecord } = useRecordSaving(editor);
  // The last that is typed counts: what lies there now, or what lay there in the beginning.
  const [count, setCount] = useState<{ amount: Money; at: DateTimeText }>();

  // What somebody counts does not change because a colleague enters money meanwhile.
  const known = accounts.find(({ id }) => id === form.id);
  const flow = flowsOf(form.id, ledger);
  const [begun] = useState({ flow, known });
  const [isUnsure, setUnsure] = useState(false);
  // Money of before the last count is kept out of the balance, and no news.
  const isOfCount = known?.countedAt === begun.known?.countedAt;
  const kept = isOfCount ? toNumber(known?.keptMoney) - toNumber(begun.known?.keptMoney) : 0;
  const news = roundMoney(flow - begun.flow - kept);
  const typed = toNumber(form.openingBalance) - toNumber(stored?.openingBalance);
  const seen = count?.amount ?? roundMoney(toNumber(known?.openingBalance) + typed + flow - news);
  const counted = useAmountText(seen, (amount) => setCount({ amount, at: nowDateTime() }), "0");
  const opened = useAmountText(
    count ? roundMoney(count.amount + news - flow) : form.openingBalance,
    (openingBalance) => {
      setCount(undefined);
      set({ openingBalance });
    },
    "0",
  );

  const isBalanceFixed =
    !isOwner && !!stored && (holdsBalance(stored) || ledger.some(({ accountId }) => accountId === stored.id));

  // Counted without it, the account would take it up unseen, and nobody would miss what was not there.
  const waiting = useMemo(() => {
    if (findUnassigned(ledger, accounts, orders).flows.length === 0) return 0;
    return roundMoney(flowsOf(form.id, assignedLedger(ledger, orders, purchases, accounts)) - flowsOf(form.id, ledger));
  }, [form.id, ledger, accounts, orders, purchases]);

  const elsewhere = useMemo(() => {
    if (!isOwner || stored?.kind !== "cash") return "";
    const others = accounts.filter(({ id }) => id !== stored.id);
    return [...cashElsewhere({ orders, prepays, accounts: others }, todayDate())]
      .map(([id, amount]) => `「${accountNameOf(id, accounts)}」${formatMoney(amount)} 元`)
      .join("，");
  }, [isOwner, stored, orders, prepays, accounts]);

  // Typed back, the opening balance would undo what was counted since.
  const opening = stored && (stored.countedAt || stored.keptMoney) ? openingOf(stored) : undefined;
  const openingHint =
    (isBalanceFixed && "只有店长能改") || (opening && "钱不对就改「当前余额」") || "第一笔流水之前就有的钱，没有就填 0";

  const save = async (holdsNews?: boolean) => {
    setUnsure(false);
    const finished = finishAccount(form, accounts, opened.isWrong || counted.isWrong || counted.text === "");
    if ("refusal" in finished) return saving.refuse(finished.refusal);
    const { account } = finished;
    // Whoever finds that the balance agrees has nothing to type.
    const isAgreed = stored && !isBalanceFixed && bringsNothing(account, stored);
    const found = count ?? (isAgreed ? { amount: seen, at: nowDateTime() } : undefined);
    if (!found) return saveRecord(() => saveAccount(account, stored), `账户「${account.name}」已保存`);
    if (news !== 0 && holdsNews === undefined) return setUnsure(true);
    const balance = holdsNews ? found.amount : roundMoney(found.amount + news);
    const countedAt = holdsNews ? nowDateTime() : found.at;
    // The opening balance takes the difference, and nobody would read that the drawer was short.
    const booked = stored && isCounted(stored) ? toNumber(accountBalances([stored], ledger)[0]?.balance) : balance;
    const more = roundMoney(balance - booked);
    const openingBalance = roundMoney(balance - flow);
    const saved = { ...account, openingBalance, openingDate: todayDate(), countedAt, foundMore: more };
    const difference = more === 0 ? "" : `，比账上${more < 0 ? "少" : "多"} ${formatMoney(Math.abs(more))} 元`;
    const told = `，盘点 ${formatMoney(balance)} 元${difference}`;
    await saveRecord(() => saveAccount(saved, stored), `账户「${account.name}」已保存${told}`);
  };

  return (
    <SaveDialog
      title={stored ? "编辑资金账户" : "新增资金账户"}
      onClose={editor.close}
      saving={saving}
      onSave={() => save()}
    >
      {waiting !== 0 && !isBalanceFixed && form.id !== UNASSIGNED_ACCOUNT_ID && (
        <Notice tone="warn">
          {`有 ${formatMoney(waiting)} 元还在「待分配账户」，没算进当前余额：先点「一键按结算方式归集」，再来数。`}
        </Notice>
      )}
      {elsewhere && <Notice>{`今天收的现金，有些记在别的账户，不在这里：${elsewhere}。`}</Notice>}
      <div className="editor">
        <TextField
          className="w4"
          label="账户名称"
          hint="如：微信零钱、对公账户、老板私账"
          value={form.name}
          onChange={(name) => set({ name })}
        />
        <SelectField label="账户类型" value={form.kind} onChange={(kind) => set({ kind })}>
          <LabelOptions labels={ACCOUNT_KINDS} />
        </SelectField>
        <AmountField
          className="w3"
          label="期初余额"
          hint={openingHint}
          disabled={isBalanceFixed || !!opening}
          value={opening ? String(opening.amount) : opened.text}
          onChange={opened.setText}
        />
        <DateField
          className="w3"
          label="期初日期"
          hint={opening || isBalanceFixed ? undefined : "补记这天以前的账，会先问余额变不变"}
          optional
          lastDay={todayDate()}
          disabled={isBalanceFixed || !!opening}
          value={opening?.date ?? form.openingDate}
          onChange={(openingDate) => set({ openingDate })}
        />
        {stored && (
          <AmountField
            className="w3"
            label="当前余额"
            hint={isBalanceFixed ? "和实际不符，请告诉店长" : "填数出来的钱，一样就直接保存；补记了今天的账要再数"}
            disabled={isBalanceFixed}
            value={counted.text}
            onChange={counted.setText}
          />
        )}
        <TextField
          className={stored ? "w3" : "whole"}
          label="备注"
          value={form.remark}
          onChange={(remark) => set({ remark })}
        />
        <label className="check whole">
          <input type="checkbox" checked={form.active} onChange={({ target }) => set({ active: target.checked })} />
          <span>
            <span>启用该账户</span>（停用后不再出现在收款 / 付款的选择列表里，已有流水与余额不受影响）
          </span>
        </label>
      </div>
      {isUnsure && (
        <EitherDialog
          title="数的时候，这笔在里面吗？"
          choices={[
            ["不在", false],
            ["在里面", true],
          ]}
          onChoose={save}
          onCancel={() => setUnsure(false)}
        >
          {`你填的是 ${formatMoney(seen)} 元。这会儿账上又${news < 0 ? "少" : "多"}了 ${formatMoney(Math.abs(news))} 元。`}
        </EitherDialog>
      )}
    </SaveDialog>
  );
}
