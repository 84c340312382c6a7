/*
 * Lists the customers who owe money, with sums and ages, and opens the dialogs that collect a
 * debt, write it off or take a write-off back. The lines are worked out from orders, customers and
 * the day, then filtered and paged by the list hook; the figures at the top cover all lines, the
 * table's total only the filtered ones. One state holds the dialog for a single order, another the
 * dialog for several. The latter also opens from outside, when a sum that was paid is handed over
 * to this page.
 */
import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import { datePart } from "../../core/basics/dates";
import { formatMoney } from "../../core/basics/numbers";
import { showsField } from "../../core/figureRights";
import { buildReceivableKpis } from "../../core/keyFigures";
import { isPlainlyPaid, isUnpaid } from "../../core/orderMath";
import type { Order } from "../../core/records/order";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { exportReceivablesAgingExcel } from "../../documents/exports/money";
import { ExportButton } from "../../parts/ExportButton";
import { makeContextEntity } from "../../parts/handoff/contextParts";
import { type PaidDebts, subscribePaidDebts, takePaidDebts } from "../../parts/handoff/handoffs";
import { useAssistantPage } from "../../parts/handoff/useAssistantPage";
import { SearchBox } from "../../parts/list/SearchBox";
import { useRecordList } from "../../parts/list/useRecordList";
import type { PageProps } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { Figure, Figures } from "../../ui/Figure";
import { LoadMoreFooter } from "../../ui/LoadMoreFooter";
import { PageTip } from "../../ui/PageTip";
import { SlideHint } from "../../ui/SlideHint";
import { StatusTabs } from "../../ui/StatusTabs";
import { useColumnsInSight, widthOf } from "../../ui/table/columnsInSight";
import { DataTable } from "../../ui/table/DataTable";
import { ListScroll } from "../../ui/table/ListScroll";
import { useExpansion } from "../../ui/table/useExpansion";
import { useNow } from "../../ui/useNow";
import { usePagedList } from "../../ui/usePagedList";
import { CollectDialog } from "../orders/list/CollectDialog";
import { CollectDebtsDialog, type OpenedDebts } from "./CollectDebtsDialog";
import { findLost } from "./debts";
import { OwedOrders } from "./OwedOrders";
import {
  collectable,
  type OwedAction,
  orDash,
  owedOrderColumns,
  receivableColumns,
  writtenOffColumns,
} from "./receivableColumns";
import {
  findSettled,
  listReceivables,
  RECEIVABLE_LIST,
  type ReceivableLine,
  type ReceivableSums,
  sumReceivables,
  writtenOffOrders,
} from "./receivableList";
import "./receivables.css";
import { OWNER_ONLY, RevokeDialog, WriteOffDialog } from "./WriteOffDialogs";

/** In rem: what is written under a customer's name. */
const LEAST_CUSTOMER = 17;

/**
 * "receipt" is left out of the kinds because that action leads to another page and opens no dialog
 * here.
 */
interface OpenDialog {
  kind: Exclude<OwedAction, "receipt">;
  /** As it was when the dialog opened, should it be deleted meanwhile. */
  order: Order;
}

/** Who owes the shop money, for how long, and the debts that it gave up. */
export function Receivables({ route, go }: PageProps) {
  const { orders, customers, settings, isOwner, can, toast, writeBlockReason: writeBlock } = useApp();
  // One right decides on the limit in four places: the column, the figure at the top, the
  // assistant's key figures and the exported table.
  const showsLimit = showsField("customer", "creditLimit", can);
  // Only the day is kept, so that the columns memoised on it are rebuilt when the date changes and
  // not with each new time.
  const today = datePart(useNow());
  const lines = listReceivables(orders, customers, today);
  const sums = sumReceivables(lines);
  const list = useRecordList(RECEIVABLE_LIST, lines);
  const { shown, paged, shownBy, filters } = list;
  // Sums the filtered customers of all pages, not just the rows loaded so far, so the total does
  // not grow with "load more".
  const listed = sumReceivables(shown);
  // Names that the search finds though they owe nothing. They get buttons to their statements, and
  // the empty table then says that nothing is owed instead of that nobody was found.
  const settled = findSettled(filters.search, lines, orders, customers);
  const expansion = useExpansion();
  const { openId, toggle } = expansion;
  // Whoever corrects an order is led here to take its write-off back, and then on with the order.
  const [dialog, setDialog] = useState<OpenDialog | null>(() => {
    // Looked at only when the page is first rendered; without an id, or with one that no order
    // has, no dialog opens.
    const led = orders.find(({ id }) => id === route.id);
    return led ? { kind: "revoke-write-off", order: led } : null;
  });
  const closeDialog = () => setDialog(null);
  // Goes on to the order's form only if the route led here for this very order; a write-off taken
  // back from the list just closes the dialog. The state change does not touch the dialog of this
  // render, so its order can still be read after closeDialog.
  const onRevoked = () => {
    closeDialog();
    if (route.id && route.id === dialog?.order.id) go("new", { id: route.id, from: "orders" });
  };

  // Memoised because the order columns and the table of written-off orders depend on it. A
  // write-off by anyone but the owner ends in a message before a dialog opens.
  const act = useCallback(
    (action: OwedAction, order: Order) => {
      if (action === "receipt") go("receipt", { id: order.id, from: "receivables" });
      else if (action === "write-off" && !isOwner) toast(OWNER_ONLY, "error");
      else setDialog({ kind: action, order });
    },
    [go, isOwner, toast],
  );
  const [debts, setDebts] = useState<OpenedDebts | null>(null);
  // An effect event sees the lines, orders and rights of the latest render. That lets the effect
  // below subscribe once, with no dependencies, and still open the dialog with present data.
  const openPaid = useEffectEvent((paid: PaidDebts) => {
    const { customerName: name, orderIds } = paid;
    const open = lines.find((line) => line.name === name);
    // With no open line under that name there is nothing left to collect, and the dialog shows
    // just the handed-over orders that are paid by now.
    const debts = open ? collectable(open, isOwner) : [];
    // Those that are paid by now show that they are.
    const others = orders.filter((order) => orderIds.includes(order.id) && !isUnpaid(order));
    // A dialog for a single order gives way, so that the two do not lie on top of each other.
    setDialog(null);
    // The dialog is keyed by the markId of paid, so a sum with another mark mounts it anew, and
    // its form does not keep the values of the one before.
    setDebts({ name, orders: [...others, ...debts], paid });
  });
  // Takes what was handed over before this page was mounted, then listens for later sums. The
  // returned function ends the listening when the page goes.
  useEffect(() => {
    const waiting = takePaidDebts();
    if (waiting) openPaid(waiting);
    return subscribePaidDebts((paid) => openPaid(paid));
  }, []);
  // Both sets of columns depend on this object; a new literal at each render would rebuild them
  // every time.
  const rights = useMemo(() => ({ isOwner, writeBlock }), [isOwner, writeBlock]);
  const columns = useColumnsInSight(
    useMemo(
      () =>
        receivableColumns(openId, showsLimit, rights, (action, line) => {
          const { id, customerId, name } = line;
          if (action === "toggle") return toggle(id);
          // A line without a customerId is led to the statement by its name.
          if (action === "statement") return go("statement", { id: customerId || name });
          // Which orders may be collected depends on whether the user is the owner. With none,
          // order is undefined and the press does nothing. One order and no lost payment opens the
          // plain dialog; two orders, or one with a lost payment, open the dialog for several.
          const [order, ...others] = collectable(line, rights.isOwner);
          // The dialog for several orders names what had arrived of a sum without an answer.
          const isPlain = others.length === 0 && findLost(name, orders, customers).length === 0;
          if (order && isPlain) return setDialog({ kind: "collect", order });
          if (order) setDebts({ name, orders: [order, ...others] });
        }),
      [openId, showsLimit, rights, orders, customers, toggle, go],
    ),
  );
  const orderColumns = useMemo(() => owedOrderColumns(today, rights, act), [today, rights, act]);
  const open = useCallback(({ id }: ReceivableLine) => toggle(id), [toggle]);

  // openId can outlast its line, for instance when the last debt is paid while the row is open.
  // The assistant is then told of no customer.
  const hasOpenLine = lines.some(({ id }) => id === openId);
  // Both ways of collecting are reported as order-pay, while the other dialogs go by their own
  // kind. overLimit is held back as undefined from those who may not see limits.
  useAssistantPage("receivables", {
    entity: hasOpenLine ? makeContextEntity("customer", openId) : undefined,
    search: filters.search.trim() || undefined,
    openModal: debts
      ? { kind: "order-pay", dirty: false }
      : dialog
        ? { kind: dialog.kind === "collect" ? "order-pay" : dialog.kind, dirty: false }
        : undefined,
    visibleKpi: buildReceivableKpis({ ...sums, overLimit: showsLimit ? sums.overLimit : undefined }),
    ability: { actions: ["navigate", "filter", "highlight", "scrollTo"], targets: ["receivables-search"] },
  });

  // Decides only the wording of the tip: a single order that is not plainly paid brings refunds
  // and wiped amounts into the formula. With no lines at all, every is true and the short form
  // stands.
  const isPlain = useMemo(() => lines.every(({ orders }) => orders.every(isPlainlyPaid)), [lines]);
  // The order as it is now, or as it was at opening if it has been deleted since. The write-off
  // and revoke dialogs get this one; CollectDialog is given the order as opened.
  const order = dialog && (orders.find(({ id }) => id === dialog.order.id) ?? dialog.order);
  return (
    <div className="page receivables">
      <Sums {...sums} showsLimit={showsLimit} />
      <section className="card list">
        <div className="list-head">
          <StatusTabs
            ariaLabel="应收状态筛选"
            tabs={list.tabs.map(({ key, label }) => ({ key, label, count: list.counts[key] }))}
            value={filters.status as "all"}
            onChange={(status) => list.filter({ status })}
          />
          <div className="tool-bar-end">
            <SlideHint />
            <SearchBox
              search={filters.search}
              onSearch={(search) => list.filter({ search })}
              placeholder="搜索客户名称"
              anchor="receivables-search"
            />
            <ExportButton
              nothing={shown.length === 0 && "当前没有可导出的应收账款"}
              onExport={() => exportReceivablesAgingExcel(shown, settings, today, showsLimit)}
              done={`已导出 ${shown.length} 位客户的账龄表`}
            >
              导出账龄表
            </ExportButton>
          </div>
        </div>
        <ListScroll shownBy={shownBy} columnsWidth={widthOf(columns, LEAST_CUSTOMER)}>
          <DataTable
            columns={columns}
            rows={paged.visible}
            totals={{
              label: `合计（${listed.customers} 位客户）`,
              sums: {
                未结合计: formatMoney(listed.total),
                ...Object.fromEntries(listed.aging.map(({ label, amount }) => [label, orDash(amount)])),
              },
            }}
            empty={{
              icon: "aging",
              text: settled.length > 0 ? "没有欠款" : emptyText(lines.length, orders.length),
              action: orders.length === 0 && <Button onClick={() => go("new")}>开第一单</Button>,
            }}
            onDoubleOpen={open}
            expansion={expansion}
            details={(line) => <OwedOrders orders={line.orders} columns={orderColumns} />}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="位客户" />
        </ListScroll>
        {settled.length > 0 && (
          <div className="row settled">
            <span className="muted">已结清，要对账单：</span>
            {settled.map((name) => (
              <Button key={name} small onClick={() => go("statement", { id: name })}>
                {name}
              </Button>
            ))}
          </div>
        )}
      </section>
      <PageTip
        text={`提示：未结金额 = 应收 − 已收${isPlain ? "" : " − 已退款 − 抹零"} − 坏账核销。核销只是「这笔不再追了」的账面处置，不会产生资金流水。`}
      />
      <WrittenOff onAction={act} />
      {debts && <CollectDebtsDialog key={debts.paid?.markId} {...debts} onClose={() => setDebts(null)} />}
      {dialog?.kind === "collect" && (
        <CollectDialog
          opened={dialog.order}
          onClose={closeDialog}
          onCollected={closeDialog}
          onRevoke={() => act("revoke-write-off", dialog.order)}
        />
      )}
      {dialog?.kind === "write-off" && order && <WriteOffDialog order={order} onClose={closeDialog} />}
      {dialog?.kind === "revoke-write-off" && order && (
        <RevokeDialog order={order} onClose={closeDialog} onRevoked={onRevoked} />
      )}
    </div>
  );
}

/**
 * owing counts the customers before filtering: with 5 of them and an empty table, the filter is
 * what found nobody. With 0, the number of orders tells a shop that is fully paid from one that
 * has not begun.
 */
function emptyText(owing: number, orders: number) {
  if (owing > 0) return "没有匹配的客户，换个关键词试试";
  return orders > 0 ? "太好了，当前没有未结的应收账款" : "还没有单据。开单时没收齐的钱，会按客户列在这里";
}

/**
 * Each age bucket shows its share of the total in percent: 250 of 1000 gives 25. A total of 0
 * gives 0 and avoids dividing by zero. The class comes from the position, age-1 for the first, so
 * the sequence of the buckets decides their look.
 */
const Sums = ({
  total,
  overdue,
  overLimit,
  customers,
  orders,
  aging,
  showsLimit,
}: ReceivableSums & { showsLimit: boolean }) => (
  <Figures label="应收汇总" deep>
    <Figure label="未结合计" value={formatMoney(total)} hint={`${customers} 位客户 · ${orders} 张单据`} />
    <Figure
      label="逾期未结"
      tone={overdue > MONEY_EPSILON ? "bad" : undefined}
      value={formatMoney(overdue)}
      hint="已超过各自账期的部分"
    />
    {showsLimit && (
      <Figure
        label="超额客户"
        tone={overLimit > 0 ? "bad" : undefined}
        value={overLimit}
        hint="未结金额已超过信用额度"
      />
    )}
    {aging.map((bucket, index) => (
      <Figure
        key={bucket.key}
        label={`账龄 ${bucket.label}`}
        value={formatMoney(bucket.amount)}
        hint={`${bucket.orders} 张未结单据`}
        meter={{ share: total > 0 ? (bucket.amount / total) * 100 : 0, className: `age-${index + 1}` }}
      />
    ))}
  </Figures>
);

/** The orders that owe nothing only because the shop gave it up. */
function WrittenOff({ onAction }: { onAction: (action: OwedAction, order: Order) => void }) {
  const { orders, customers } = useApp();
  const given = writtenOffOrders(orders, customers);
  const paged = usePagedList(given);
  // The one action of these rows is fixed here; it goes up to the page's own act, which opens the
  // revoke dialog.
  const columns = useMemo(() => writtenOffColumns((order) => onAction("revoke-write-off", order)), [onAction]);
  // Stands below the hooks, which have to run at each render whether or not there is anything to
  // show.
  if (given.length === 0) return null;
  return (
    <Card list icon="check" title="已核销单据" note="未结已归零，不在上方账龄表里">
      <ListScroll shownBy="" columnsWidth={80}>
        <DataTable oneLine columns={columns} rows={paged.visible} empty={{ text: "" }} />
        <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张单据" />
      </ListScroll>
    </Card>
  );
}
