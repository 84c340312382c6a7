import { useMemo, useState } from "react";
import { buildBlankAccount, buildDefaultAccounts, hasAccounts } from "../../../core/accounts";
import { assignAccounts } from "../../../core/assignAccounts";
import { formatMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { tellDays } from "../../../core/periods";
import type { Money } from "../../../core/records/common";
import type { Account, LedgerEntry } from "../../../core/records/money";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { exportAccountsExcel } from "../../../documents/exports/money";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { ExportButton } from "../../../parts/ExportButton";
import { type ContextEntity, makeContextEntity } from "../../../parts/handoff/contextParts";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { ALL } from "../../../parts/list/Choice";
import { useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Figure, Figures } from "../../../ui/Figure";
import { Notice } from "../../../ui/Notice";
import { SlideHint } from "../../../ui/SlideHint";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { AccountEditor } from "./AccountEditor";
import { accountColumns } from "./accountColumns";
import "./accounts.css";
import { FlowsCard } from "./FlowsCard";
import { findUnassigned, flowsWithoutAccount, listAccounts, totalBalance, type UnassignedMoney } from "./flows";
import { type FlowList, useFlowList } from "./useFlowList";

/** In rem, what an account's name needs. */
const LEAST_NAME = 12;

/** What the bank's statement of these days has beside, or has not yet. */
function tellLate(deed: "收" | "付", older: Money, later: Money): string {
  const missing = older > 0 ? `另${deed}旧账 ${formatMoney(older)}` : "";
  if (later <= 0) return missing && `${missing}，列在单据那天`;
  return [`其中 ${formatMoney(later)} 不是这几天${deed}的`, missing].filter(Boolean).join("；");
}

/** Where the shop's money lies, and what came and went. */
export function Accounts() {
  const { accounts, ledger, orders, settings, can, writeBlockReason } = useApp();
  const lines = listAccounts(ledger, accounts);
  const unassigned = findUnassigned(ledger, accounts, orders);
  const flows = useFlowList();
  const { bounds, sums, late, shown } = flows;
  const lateIn = tellLate("收", late.older.inflow, late.later.inflow);
  const lateOut = tellLate("付", late.older.outflow, late.later.outflow);
  const chosen = shown.length < ledger.length ? { entries: shown, period: bounds } : undefined;
  const { editor, open } = useRecordEditor("accounts");
  const [deleted, setDeleted] = useState<Account | null>(null);
  useAssistantView(flows, editor?.form, deleted);

  const mayDelete = can("deleteRecords");
  const allColumns = useMemo(
    () =>
      accountColumns({
        writeBlock: writeBlockReason,
        onEdit: (account) => open(account, account),
        onDelete: mayDelete ? setDeleted : undefined,
      }),
    [mayDelete, writeBlockReason, open],
  );
  const columns = useColumnsInSight(allColumns);

  return (
    <div className="page accounts">
      <Figures label="资金汇总">
        <Figure label="账户余额合计" value={formatMoney(totalBalance(lines))} hint={`共 ${lines.length} 个资金账户`} />
        <Figure
          label="区间流入"
          tone="ok"
          value={formatMoney(sums.inflow)}
          hint={lateIn || tellDays(bounds)}
          needsHint={lateIn !== ""}
        />
        <Figure
          label="区间流出"
          tone="bad"
          value={formatMoney(sums.outflow)}
          hint={lateOut || "进货、日常支出与退款"}
          needsHint={lateOut !== ""}
        />
        {unassigned.flows.length > 0 && (
          <Figure label="待归集流水" value={unassigned.flows.length} hint="单据上没有指定账户" />
        )}
      </Figures>
      {unassigned.flows.length > 0 &&
        (unassigned.isCounted ? (
          <CountedAlready {...unassigned} />
        ) : (
          <Unassigned {...unassigned} onEdit={(account) => open(account, account)} />
        ))}
      <WithoutAccount flows={flowsWithoutAccount(ledger, accounts)} />
      <section className="card list">
        <div className="list-head">
          <p className="note">
            账户余额按「期初余额 + 该账户全部流水」实时计算，不单独存余额字段，因此改单、删单后余额永远自洽。
            <SlideHint />
          </p>
          <div className="tool-bar-end">
            <ExportButton
              onExport={() => exportAccountsExcel(lines, ledger, settings, chosen)}
              done={`资金账户对账单已导出${chosen ? `，筛选出的 ${chosen.entries.length} 条在最后一张表` : ""}`}
            >
              导出对账单
            </ExportButton>
            <Button kind="primary" icon="plus" onClick={() => open(buildBlankAccount())}>
              新增账户
            </Button>
          </div>
        </div>
        <ListScroll shownBy="" columnsWidth={widthOf(columns, LEAST_NAME)}>
          <DataTable
            columns={columns}
            rows={lines}
            rowClass={({ acc }) => (acc.active ? undefined : "off")}
            empty={{
              icon: "money",
              text: "还没有资金账户，先建一个「现金抽屉」开始",
              action: <DefaultAccounts />,
            }}
          />
        </ListScroll>
      </section>
      <FlowsCard list={flows} />
      {editor && <AccountEditor key={editor.opening} editor={editor} />}
      {deleted && <DeleteAccountDialog account={deleted} onClose={() => setDeleted(null)} />}
    </div>
  );
}

/**
 * Opens what a ledger on this computer has from the start. Each way of paying belongs to one of them, so that money is
 * assigned without anybody choosing.
 */
function DefaultAccounts() {
  const { openAccounts, canWrite, writeBlockReason, toast } = useApp();
  const { isSaving, save } = useSaving();
  // The same in every window: two computers that press at once, or after a lost answer again, open them once.
  const [accounts] = useState(() =>
    buildDefaultAccounts().map((account) => ({ ...account, id: `acc_${account.kind}` })),
  );
  const names = accounts.map(({ name }) => name).join("、");
  const openAll = async () => {
    if (await save(() => openAccounts(accounts))) toast(`已建好 ${names}`);
  };
  return (
    <Button disabled={isSaving || !canWrite} title={writeBlockReason || names} onClick={openAll}>
      一次建好 {accounts.length} 个常用账户
    </Button>
  );
}

/** Money of old orders and purchases that name no account, and the way to book it on those of their pay methods. */
function Unassigned({ flows, onEdit }: Pick<UnassignedMoney, "flows"> & { onEdit: (account: Account) => void }) {
  const { accounts, orders, purchases, assignUnassigned, isOwner, canWrite, writeBlockReason, toast } = useApp();
  const { isSaving, save } = useSaving();
  const { askAssigned, countedQuestion } = useCountedQuestion();
  const unassigned = accounts.find(({ id }) => id === UNASSIGNED_ACCOUNT_ID);
  const assign = () => {
    if (!hasAccounts(accounts)) return toast("还没有资金账户，请先在下面建好，再点归集", "info");
    return save(async () => {
      const changed = [...orders, ...purchases].flatMap((record) => {
        const next = assignAccounts(record, accounts);
        return next === record ? [] : [[record, next] as const];
      });
      const answer = await askAssigned(changed);
      if (!answer) return;
      const assigned = await assignUnassigned(answer.wasBefore);
      if (assigned > 0) toast(`已按结算方式归集 ${assigned} 张单据的资金流水`);
      else toast("没有可自动归集的单据，请手工指定账户", "info");
      if (answer.told) toast(answer.told, "info");
    });
  };
  return (
    <Notice
      tone="warn"
      actions={
        <Button
          small
          kind="primary"
          disabled={isSaving || !canWrite}
          title={writeBlockReason || undefined}
          onClick={assign}
        >
          一键按结算方式归集
        </Button>
      }
    >
      有 <b>{flows.length}</b> 条历史流水还挂在「待分配账户」上，
      {unassigned ? "余额暂时都算在它名下。" : "没有算进下面的余额。"}
      点右侧按钮可按单据上的结算方式自动归集（微信→微信零钱、现金→现金抽屉…），剩余的手工指定即可：打开单据，选好收款账户后保存。涉及
      {nameDocuments(flows)}。
      {unassigned && isOwner && (
        <>
          旧账的钱早就用掉了的，不用一张张选：
          <Button kind="link" disabled={!canWrite} onClick={() => onEdit(unassigned)}>
            把「待分配账户」的当前余额改成 0
          </Button>
        </>
      )}
      {countedQuestion}
    </Notice>
  );
}

/** The same money where the accounts were counted since: on one of them it would be there twice. */
const CountedAlready = ({ flows }: Pick<UnassignedMoney, "flows">) => (
  <Notice tone="warn">
    有 <b>{flows.length}</b> 条历史流水还挂在「待分配账户」上，比账户余额的日期早，多半已算在余额里，不用再指定账户。
    {"请到「数据迁移」重新导入账户余额，加一行「待分配账户」填 0。"}
  </Notice>
);

const MOST_NAMED = 5;

/** The documents behind them, as many as a sentence can hold. */
function nameDocuments(flows: readonly LedgerEntry[]): string {
  const codes = [...new Set(flows.map(({ sourceCode, category }) => sourceCode || category))];
  return codes.slice(0, MOST_NAMED).join("、") + (codes.length > MOST_NAMED ? " 等" : "");
}

/** Money that is missing from the balances, and the documents where that is put right. */
function WithoutAccount({ flows }: { flows: readonly LedgerEntry[] }) {
  if (flows.length === 0) return null;
  return (
    <Notice tone="warn">
      有 <b>{flows.length}</b> 条流水记在已删除的账户上，没有算进账户余额：{nameDocuments(flows)}
      。请打开这些单据，重新选择账户后保存。
    </Notice>
  );
}

function DeleteAccountDialog({
  account: { id, name, openingBalance },
  onClose,
}: {
  account: Account;
  onClose: () => void;
}) {
  const { deleteAccount } = useApp();
  return (
    <DeleteDialog
      what="资金账户"
      closesOnRefusal
      onDelete={() => deleteAccount(id)}
      done={`账户「${name}」已删除`}
      onClose={onClose}
    >
      即将删除账户 <b>{name}</b>。<br />
      只有从未发生过收付的账户才能删除；如果只是不再使用，建议改为「停用」以保留历史流水。
      {openingBalance !== 0 && (
        <>
          <br />
          余额 {formatMoney(openingBalance)} 元会一起去掉。
        </>
      )}
    </DeleteDialog>
  );
}

const describeAccount = ({ id, name }: Pick<Account, "id" | "name">, status: string): ContextEntity | undefined =>
  makeContextEntity("account", trimmed(name) || "(未命名账户)", { id, status });

/** Tells the assistant what the page shows. */
function useAssistantView({ filters, days, accountNames }: FlowList, edited?: Account, deleted?: Account | null) {
  const chosen = filters.chosen.account;
  useAssistantPage("accounts", {
    entity:
      (edited && describeAccount(edited, "编辑中")) ??
      (deleted ? describeAccount(deleted, "待删除") : undefined) ??
      (chosen === ALL
        ? undefined
        : describeAccount({ id: chosen, name: accountNames.get(chosen) ?? chosen }, "查看流水")),
    filters: { ...days },
    search: filters.search.trim() || undefined,
    openModal:
      (edited && { kind: "account-edit", dirty: trimmed(edited.name) !== "" || edited.openingBalance > 0 }) ||
      (deleted && { kind: "account-delete", dirty: false }) ||
      undefined,
    ability: { actions: ["navigate"] },
  });
}
