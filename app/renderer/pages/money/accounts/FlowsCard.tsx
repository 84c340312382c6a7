/*
 * Draws the ledger entries as a card: controls for account, search text and days on top, the table
 * below. The filters and days live in the list that is passed in; the controls hand each change
 * back to it, and the card redraws from what it then holds. The count and the sums come from the
 * shown entries, the table rows from the drawn ones.
 */
import { useMemo } from "react";
import { accountLabel } from "../../../core/accounts";
import { formatMoney } from "../../../core/basics/numbers";
import { ALL, Choice, optionsOf } from "../../../parts/list/Choice";
import { DaySpan } from "../../../parts/list/DaySpan";
import { SearchBox } from "../../../parts/list/SearchBox";
import { useApp } from "../../../state/useApp";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { flowColumns } from "./accountColumns";
import { FLOW_LIST_LIMIT, sumFlows } from "./flows";
import type { FlowList } from "./useFlowList";

/** Every movement of money, as the shop's records have caused it. */
export function FlowsCard({ list }: { list: FlowList }) {
  const { accounts } = useApp();
  const { filters, filter, choose, shown, drawn, accountNames } = list;
  // The page's own sums are those of all accounts.
  const isFiltered = filters.chosen.account !== ALL || filters.search.trim() !== "";
  // Summed over shown and not drawn, so that the figures agree with the count beside them: of 450
  // entries found, all 450 are counted and summed, though the note then says that 300 are
  // displayed.
  const { inflow, outflow } = sumFlows(shown);
  // flowColumns builds a new array with new functions at each call; the memo keeps one array until
  // the account names change.
  const columns = useColumnsInSight(useMemo(() => flowColumns(accountNames), [accountNames]));
  // Accounts out of use are not left out here, so their past entries can still be picked by
  // account.
  const named = accounts.map((account) => ({ id: account.id, name: accountLabel(account) }));

  return (
    <section className="card list flows">
      <div className="list-head">
        <header className="card-head">
          <h2>资金流水</h2>
          <small>流水由单据自动派生，不需要手工录入；补收、补付也列在单据那天</small>
        </header>
        <div className="tool-bar-end">
          <Choice
            label="筛选账户"
            options={optionsOf("全部账户", named, filters.chosen.account)}
            value={filters.chosen.account}
            onChange={(account) => choose("account", account)}
          />
          <SearchBox
            search={filters.search}
            onSearch={(search) => filter({ search })}
            placeholder="搜索单号 / 往来对象 / 类别"
          />
          <DaySpan optional days={list.days} onChange={list.chooseDays} />
          <span className="muted">
            共 {shown.length} 条{isFiltered && `，流入 ${formatMoney(inflow)}，流出 ${formatMoney(outflow)}`}
          </span>
        </div>
      </div>
      <ListScroll shownBy="" columnsWidth={widthOf(columns, 10)}>
        <DataTable oneLine columns={columns} rows={drawn} empty={{ icon: "money", text: "该区间没有资金流水" }} />
      </ListScroll>
      {shown.length > FLOW_LIST_LIMIT && (
        <p className="note">{`为保证滑动流畅，仅显示最近 ${FLOW_LIST_LIMIT} 条，缩小日期范围可查看更早的流水。`}</p>
      )}
    </section>
  );
}
