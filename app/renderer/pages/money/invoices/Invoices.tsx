/*
 * Lists orders by the state of their invoice and opens the dialog that registers one. Stored
 * orders are first cut down to what this user may see, then sorted, and then filtered by
 * useRecordList with the rules of invoiceRegister. The figures and the export use the whole
 * filtered list, the table just the part loaded so far. A row's button proposes an invoice for its
 * order and hands both to the editor.
 */
import { useMemo } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { shownSums } from "../../../core/figureRights";
import { describeBounds } from "../../../core/periods";
import type { Order } from "../../../core/records/order";
import { exportInvoicesExcel } from "../../../documents/exports/orders";
import { ExportButton } from "../../../parts/ExportButton";
import { makeContextEntity } from "../../../parts/handoff/contextParts";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { ListHead } from "../../../parts/list/ListHead";
import { OtherDays } from "../../../parts/list/OtherDays";
import { useRecordList } from "../../../parts/list/useRecordList";
import type { PageProps } from "../../../parts/navigation";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Figure, Figures } from "../../../ui/Figure";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { PageTip } from "../../../ui/PageTip";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { InvoiceDialog } from "./InvoiceDialog";
import { invoiceColumns } from "./invoiceColumns";
import {
  invoiceListRules,
  ordersToInvoice,
  proposeInvoice,
  sortByDay,
  sumInvoices,
  tabsInSight,
} from "./invoiceRegister";

const PERIODS = ["today", "week", "month", "all", "custom"] as const;

/** Which orders of a period wait for their invoice, and which one the others got. */
export function Invoices({ go }: PageProps) {
  const { orders: stored, customers, settings, can, isOwner } = useApp();
  // The owner sees all orders. For others, approved orders that neither want nor have an invoice
  // are left out, here and in the counts below.
  const orders = useMemo(() => ordersToInvoice(stored, isOwner), [stored, isOwner]);
  const sorted = useMemo(() => sortByDay(orders), [orders]);
  // The rules depend on the customers, so they are rebuilt when a customer changes; otherwise
  // useRecordList keeps getting the same object.
  const rules = useMemo(() => invoiceListRules(customers), [customers]);
  const list = useRecordList(rules, sorted);
  const { shown, paged, shownBy, bounds, filters } = list;
  // Taken from shown and not from paged.visible, so loading more rows leaves the figures as they
  // are.
  const { pending, issued } = useMemo(() => sumInvoices(shown), [shown]);
  // On the first of January, December's invoices are still to be written.
  const allPending = useMemo(() => sumInvoices(orders).pending.count, [orders]);
  // A search, or a tab other than all and pending, hides some pending orders of the period itself.
  // The difference below would then count these as lying on other days.
  const isNarrowed = filters.search.trim() !== "" || !["all", "pending"].includes(filters.status);
  // With 7 pending in all and 5 in the period, 2 are on other days. If a search left 1 of them in
  // sight, the difference would be 6, so it is set to 0 instead.
  const onOtherDays = isNarrowed ? 0 : allPending - pending.count;
  const { editor, open } = useRecordEditor("orders");
  // The form starts from the proposal, while the order itself is passed as the stored record.
  // Nothing is written until the dialog saves.
  const columns = useMemo(
    () => invoiceColumns((order) => open(proposeInvoice(order, customers), order)),
    [open, customers],
  );
  useAssistantView(filters, editor?.form);
  // Says which sums this user may see; the hint below and the Excel export both follow it.
  const sums = shownSums(can);
  // Parts that do not apply become false and are filtered out before joining. Without the right to
  // revenue, just the count for other days can remain.
  const pendingHint = [
    sums.revenue && `应开 ${formatMoney(pending.amount)} 元`,
    onOtherDays > 0 && `其他日期还有 ${onOtherDays} 张`,
  ];

  // The empty table offers a first order when none is stored at all, and otherwise points to
  // matches on other days. That test uses the stored orders, not the cut-down ones, so staff who
  // see no row are not told to write the first order. The dialog is keyed by its opening, which
  // also renews the order it remembers from when it was mounted.
  return (
    <div className="page fill">
      <Figures label="开票汇总">
        <Figure label="区间单据" value={shown.length} hint={describeBounds(bounds, "全部单据")} />
        <Figure
          label="待开票"
          tone={pending.count > 0 ? "warn" : undefined}
          value={pending.count}
          hint={pendingHint.filter(Boolean).join(" · ")}
          needsHint={onOtherDays > 0}
        />
        <Figure label="已开票" tone="ok" value={issued.count} hint={`开票金额 ${formatMoney(issued.amount)} 元`} />
      </Figures>
      <section className="card list">
        <ListHead
          list={{ ...list, tabs: tabsInSight(filters.status) }}
          page="invoices"
          periods={PERIODS}
          tabsLabel="开票状态筛选"
          placeholder="搜索单号 / 客户 / 发票号 / 抬头"
        >
          <ExportButton
            nothing={shown.length === 0 && "当前筛选条件下没有可导出的单据"}
            onExport={() => exportInvoicesExcel(shown, settings, bounds, sums)}
            done={`已导出 ${shown.length} 张单据的开票台账`}
          >
            导出给会计
          </ExportButton>
        </ListHead>
        <ListScroll shownBy={shownBy} columnsWidth={61}>
          <DataTable
            columns={columns}
            rows={paged.visible}
            empty={{
              icon: "order",
              text: "该条件下没有单据，换个筛选条件或先开单",
              action:
                stored.length === 0 ? (
                  <Button onClick={() => go("new")}>开第一单</Button>
                ) : (
                  <OtherDays count={list.onOtherDays} unit="张单据" filter={list.filter} />
                ),
            }}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张单据" />
        </ListScroll>
      </section>
      <PageTip
        text={`说明：这里只是开票登记台账，用于记录「哪张单开了票、票号多少、税率多少」，不替代税控系统开票。已开票的按开票日期统计。${isOwner ? "" : "已审核的单据里，这里只有要开票的。"}`}
      />
      {editor && <InvoiceDialog key={editor.opening} editor={editor} bounds={bounds} />}
    </div>
  );
}

/** Tells the assistant what the page shows. */
function useAssistantView(
  { period, from, to, status, search }: { period: string; from: string; to: string; status: string; search: string },
  edited: Order | undefined,
) {
  // Without an open dialog, edited is undefined, and so are entity and openModal. The entity knows
  // two states: pending and none are both told as 未开票. A blank search is left out.
  useAssistantPage("invoices", {
    entity:
      edited &&
      makeContextEntity("invoice", edited.code, {
        id: edited.id,
        status: edited.invoiceStatus === "issued" ? "已开票" : "未开票",
        amount: edited.totalAmount,
      }),
    filters: { range: period, from, to, status },
    search: search.trim() || undefined,
    openModal: edited && { kind: "invoice-edit", dirty: false },
    ability: {
      actions: ["navigate", "filter", "highlight", "scrollTo"],
      targets: ["invoices-search", "invoices-status"],
    },
  });
}
