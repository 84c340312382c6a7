/*
 * Describes the columns of two tables: the accounts with their balances, and the ledger entries.
 * Both are built by functions, because each needs something its rows do not hold: the row actions
 * for the one, the names of the accounts for the other. The cells work out text and tone from the
 * row alone or with that argument, and keep no state.
 */
import { missingAccountName } from "../../../core/accounts";
import { formatMoney } from "../../../core/basics/numbers";
import type { AccountBalance } from "../../../core/cashFlow";
import { openingOf, tellAdjusted } from "../../../core/countedMoney";
import type { Money } from "../../../core/records/common";
import type { Account, LedgerEntry } from "../../../core/records/money";
import { ACCOUNT_KINDS, labelOf, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { actionsColumn, type RowActions } from "../../../parts/list/rowActions";
import { ActiveTag, Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";

/** An account's line of the table. */
export interface AccountLine extends AccountBalance {
  /**
   * The same as acc.id, which listAccounts copies up when it builds the lines.
   */
  id: string;
}

/**
 * Greys out a sum of exactly 0, whatever tone it would have had: 0 with "bad" gives "muted", 12.5
 * with "bad" gives "bad".
 */
const unlessZero = (amount: Money, tone: string) => (amount === 0 ? "muted" : tone);

/**
 * The actions work on an Account and not on the line of the table, which is why the last column is
 * given a function that takes acc out of the line.
 */
export const accountColumns = (actions: RowActions<Account>): Column<AccountLine>[] => [
  {
    title: "账户名称",
    tip: ({ acc }) => acc.remark || acc.name,
    cell: ({ acc }) => (
      <>
        <span>{acc.name}</span> {acc.id === UNASSIGNED_ACCOUNT_ID && <Tag tone="warn">临时</Tag>}
        {acc.remark && <small>{acc.remark}</small>}
      </>
    ),
  },
  {
    title: "类型",
    width: 6,
    spareIn: "narrowest",
    cell: ({ acc }) => labelOf(ACCOUNT_KINDS, acc.kind, ACCOUNT_KINDS.other),
  },
  {
    title: "期初余额",
    width: 10.5,
    kind: "number",
    // An empty text becomes undefined, so an opening balance with nothing to tell has no tip, just
    // as the cell leaves out its small print.
    tip: ({ acc }) => tellAdjusted(acc) || undefined,
    cell: ({ acc }) => (
      <>
        {formatMoney(openingOf(acc).amount)}
        {tellAdjusted(acc) && <small>{tellAdjusted(acc)}</small>}
      </>
    ),
  },
  {
    title: "收入合计",
    width: 8.5,
    kind: "number",
    tone: ({ inflow }) => unlessZero(inflow, "ok"),
    cell: ({ inflow }) => formatMoney(inflow),
  },
  {
    title: "支出合计",
    width: 8.5,
    kind: "number",
    tone: ({ outflow }) => unlessZero(outflow, "bad"),
    cell: ({ outflow }) => formatMoney(outflow),
  },
  {
    title: "当前余额",
    width: 9,
    kind: "number",
    // Other than the two sums before it, a balance is marked just below zero; 0 and more keep the
    // plain tone.
    tone: ({ balance }) => (balance < 0 ? "bad" : undefined),
    cell: ({ balance }) => <b>{formatMoney(balance)}</b>,
  },
  { title: "流水笔数", width: 6, spareIn: "narrowest", kind: "number", cell: ({ count }) => count },
  { title: "状态", width: 5, spareIn: "narrowest", cell: ({ acc }) => <ActiveTag active={acc.active} /> },
  actionsColumn(actions, ({ acc }) => acc),
];

export const flowColumns = (accountNames: ReadonlyMap<string, string>): Column<LedgerEntry>[] => [
  { title: "日期", width: 8, cell: ({ date }) => date },
  {
    title: "账户",
    width: 10,
    // An entry can name an account that the map does not have. It is then greyed out, has no tip,
    // and its cell falls back to the text of missingAccountName.
    tone: ({ accountId }) => (accountNames.has(accountId) ? undefined : "muted"),
    tip: ({ accountId }) => accountNames.get(accountId),
    cell: ({ accountId }) => accountNames.get(accountId) ?? missingAccountName(accountId),
  },
  {
    title: "方向",
    width: 5,
    spareIn: "narrowest", // the sign of the amount
    cell: ({ direction }) =>
      direction === "in" ? (
        <Tag quiet tone="ok">
          收入
        </Tag>
      ) : (
        <Tag quiet>支出</Tag>
      ),
  },
  {
    title: "金额",
    width: 10,
    kind: "number",
    tone: ({ direction }) => (direction === "in" ? "ok" : "bad"),
    // The sign comes from the direction and not from the amount: 50.05 going out is written with
    // "-" before it, 95 coming in with "+". The tone follows the same test, so the two cannot
    // disagree.
    cell: ({ direction, amount }) => `${direction === "in" ? "+" : "-"}${formatMoney(amount)}`,
  },
  { title: "类别", width: 9, cell: ({ category }) => category },
  { title: "单号", width: 11, tip: ({ sourceCode }) => sourceCode, cell: ({ sourceCode }) => sourceCode || "-" },
  { title: "往来对象", tip: ({ counterparty }) => counterparty, cell: ({ counterparty }) => counterparty || "-" },
  {
    title: "经手人",
    width: 7,
    spareIn: "narrowest",
    tip: ({ operatorName }) => operatorName,
    // An empty name shows as a dash, while the tip is given the name as it is.
    cell: ({ operatorName }) => operatorName || "-",
  },
];
