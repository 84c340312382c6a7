import { useCallback, useMemo, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { byLatestDay, trimmed } from "../../../core/basics/texts";
import { findsPurchase } from "../../../core/names/recordSearch";
import { describeBounds, isWithin } from "../../../core/periods";
import type { Purchase, Supplier } from "../../../core/records/purchasing";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { exportPurchasesExcel } from "../../../documents/exports/money";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { ExportButton } from "../../../parts/ExportButton";
import { type ContextEntity, makeContextEntity } from "../../../parts/handoff/contextParts";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { ListHead } from "../../../parts/list/ListHead";
import { OtherDays } from "../../../parts/list/OtherDays";
import { type ListRules, useRecordList } from "../../../parts/list/useRecordList";
import type { PageProps } from "../../../parts/navigation";
import { isInCount, tellDeletion } from "../../../parts/tellDeletion";
import { useCountedQuestion } from "../../../parts/useCountedQuestion";
import { useOpenedRecord } from "../../../parts/useOpenedRecord";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Figure, Figures } from "../../../ui/Figure";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { PageTip } from "../../../ui/PageTip";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { startNewPurchase, toPurchaseForm } from "../purchaseForm";
import { PURCHASE_STATUS_TABS, sumPurchases } from "../purchaseList";
import { isStockBrokenOff, takeBackCosts } from "../stockBooking";
import { PurchaseEditor } from "./PurchaseEditor";
import { purchaseColumns } from "./purchaseColumns";
import "./purchases.css";

const PERIODS = ["month", "all", "custom"] as const;

const dayOf = ({ date }: Purchase) => date;

const listRules = (suppliers: readonly Supplier[]): ListRules<Purchase, "all" | "unpaid" | "paid", never> => ({
  ...{ page: "purchases", period: "month", dateOf: dayOf, tabs: PURCHASE_STATUS_TABS },
  finds: (purchase, search) => findsPurchase(purchase, search, suppliers),
});

/** In rem, what the goods of a purchase need. */
const LEAST_GOODS = 10;

/** What the shop has bought in a period, and what of it is still to be paid. */
export function Purchases({ go }: PageProps) {
  const { purchases, suppliers, accounts, currentUser, settings, can, latest, writeBlockReason } = useApp();
  const sorted = useMemo(() => [...purchases].sort(byLatestDay), [purchases]);
  const list = useRecordList(
    useMemo(() => listRules(suppliers), [suppliers]),
    sorted,
  );
  const { shown, paged, shownBy, bounds } = list;
  const sums = useMemo(() => sumPurchases(shown), [shown]);
  // A delivery of last month is still to be paid.
  const owedElsewhere = useMemo(
    () => sumPurchases(purchases.filter(({ date }) => !isWithin(bounds, date))).unpaid,
    [purchases, bounds],
  );
  const isOwedElsewhere = owedElsewhere > MONEY_EPSILON && !list.filters.search.trim();
  const { editor, open } = useRecordEditor("purchases", toPurchaseForm);
  const [deleted, setDeleted] = useState<Purchase | null>(null);
  const [updatesStock, setUpdatesStock] = useState(true);
  useAssistantView(list.filters, editor?.form, deleted);

  const mayDelete = can("deleteRecords");
  const isStockOpen = useCallback(
    (purchase: Purchase) => isStockBrokenOff(purchase, (id) => latest("products", id)),
    [latest],
  );
  const oneLine = useMemo(
    () =>
      !shown.some(({ invoiceNo, overpaidAmount }) => trimmed(invoiceNo) || overpaidAmount) &&
      !paged.visible.some(isStockOpen),
    [shown, paged.visible, isStockOpen],
  );
  const allColumns = useMemo(
    () =>
      purchaseColumns({
        writeBlock: writeBlockReason,
        isStockOpen,
        oneLine,
        onEdit: (purchase) => open(purchase, purchase),
        onDelete: mayDelete ? setDeleted : undefined,
      }),
    [mayDelete, writeBlockReason, isStockOpen, oneLine, open],
  );
  const columns = useColumnsInSight(allColumns);

  return (
    <div className="page fill">
      <Figures label="进货汇总">
        <Figure label="进货金额" value={formatMoney(sums.amount)} hint={describeBounds(bounds, "全部进货记录")} />
        <Figure
          label="应付未付"
          tone={sums.unpaid > MONEY_EPSILON ? "bad" : undefined}
          value={formatMoney(sums.unpaid)}
          hint={
            isOwedElsewhere
              ? `其他日期还有 ${formatMoney(owedElsewhere)} 没付`
              : `${describeBounds(bounds, "全部日期")}，需与供货商核对`
          }
          needsHint={isOwedElsewhere}
        />
        <Figure label="进货单数" value={sums.count} hint={`共 ${suppliers.length} 家供货商`} />
      </Figures>
      <section className="card list">
        <ListHead
          list={list}
          page="purchases"
          periods={PERIODS}
          tabsLabel="进货结算状态筛选"
          placeholder="搜索进货单号 / 供货商 / 货品"
        >
          <ExportButton
            nothing={shown.length === 0 && "当前条件下没有可导出的进货单"}
            onExport={() => exportPurchasesExcel(shown, settings)}
            done={`已导出 ${shown.length} 张进货单`}
          />
          <Button
            kind="primary"
            icon="plus"
            onClick={() => open(startNewPurchase({ purchases, suppliers, accounts, currentUser }))}
          >
            新增进货单
          </Button>
        </ListHead>
        <ListScroll shownBy={shownBy} columnsWidth={widthOf(columns, LEAST_GOODS)}>
          <DataTable
            oneLine={oneLine}
            columns={columns}
            rows={paged.visible}
            totals={{
              label: `合计（${shown.length} 张）`,
              sums: {
                进货金额: formatMoney(sums.amount),
                已付: formatMoney(sums.paid),
                未付: formatMoney(sums.unpaid),
              },
            }}
            empty={{
              icon: "cart",
              text: "没有进货记录，点击「新增进货单」录入供货商成本",
              // Every purchase names the one who delivered.
              action:
                suppliers.length === 0 ? (
                  <Button onClick={() => go("suppliers")}>先登记供货商</Button>
                ) : (
                  <OtherDays count={list.onOtherDays} unit="张进货单" filter={list.filter} />
                ),
            }}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="张进货单" />
        </ListScroll>
      </section>
      <PageTip text="提示：进货单保存时可自动把最新进货单价同步为货品成本价，并累加库存，方便核算毛利。" />
      {editor && (
        <PurchaseEditor
          key={editor.opening}
          editor={editor}
          bounds={bounds}
          updatesStock={updatesStock}
          onUpdatesStock={setUpdatesStock}
        />
      )}
      {deleted && <DeletePurchaseDialog opened={deleted} onClose={() => setDeleted(null)} />}
    </div>
  );
}

function DeletePurchaseDialog({ opened, onClose }: { opened: Purchase; onClose: () => void }) {
  const app = useApp();
  const [purchase, reread] = useOpenedRecord("purchases", opened);
  const { code, supplierName, totalAmount, stockUpdates = [] } = purchase;
  const { purchases, latest, saveProduct, toast } = app;
  const { withCounted } = useCountedQuestion();
  const remove = async () => {
    const isDeleted = await withCounted(purchase, undefined, () => app.deletePurchase(purchase.id, purchase)).catch(
      (error) => {
        reread();
        throw error;
      },
    );
    if (!isDeleted) return false;
    const find = (id: string) => latest("products", id);
    await takeBackCosts(purchase, { purchases, find, saveProduct }).catch(() =>
      toast("货品的成本价没有改回：请到「货品管理」核对", "error"),
    );
  };
  return (
    <DeleteDialog what="进货单" onDelete={remove} done={`进货单 ${code} 已删除`} onClose={onClose}>
      即将删除进货单 <b>{code}</b>
      {`（${supplierName} · ${formatMoney(totalAmount)} 元）。`}
      <br />
      删除后无法恢复。
      {tellDeletion(purchase, app)}
      {isInCount(purchase, app) &&
        "付过的钱不会加回账户：这是填余额以前的账。退了货、退了钱的，请不要删除：打开这张单，把数量和已付改成 0。"}
      {stockUpdates.some(({ lines }) => lines.length > 0) &&
        "已经加进货品的库存不会减回去，需要时请到「货品管理」修改。"}
    </DeleteDialog>
  );
}

function describePurchase(purchase: Purchase, status?: string): ContextEntity | undefined {
  const { id, code, supplierName, unpaidAmount, totalAmount } = purchase;
  return makeContextEntity("purchase", trimmed(code) || trimmed(supplierName) || "(未命名进货)", {
    id,
    status: status ?? (unpaidAmount > 0 ? "未结" : "已结"),
    amount: totalAmount,
  });
}

/** Tells the assistant what the page shows. */
function useAssistantView(
  { period, from, to, search }: { period: string; from: string; to: string; search: string },
  edited: Purchase | undefined,
  deleted: Purchase | null,
) {
  const isTyped = edited && [edited.supplierName, ...edited.items.map(({ name }) => name)].some(trimmed);
  useAssistantPage("purchases", {
    entity: (edited && describePurchase(edited)) ?? (deleted ? describePurchase(deleted, "待删除") : undefined),
    filters: { range: period, from, to },
    search: search.trim() || undefined,
    openModal:
      (edited && { kind: "purchase-edit", dirty: isTyped === true }) ||
      (deleted && { kind: "purchase-delete", dirty: false }) ||
      undefined,
    ability: { actions: ["navigate"] },
  });
}
