import { useMemo, useState } from "react";
import { formatMoney, sumMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { buildSupplier } from "../../../core/purchasing";
import type { Supplier } from "../../../core/records/purchasing";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { exportSuppliersExcel } from "../../../documents/exports/archives";
import { DeleteDialog } from "../../../parts/DeleteDialog";
import { ExportButton } from "../../../parts/ExportButton";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { ListHead } from "../../../parts/list/ListHead";
import { type ListRules, useRecordList } from "../../../parts/list/useRecordList";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { makeAllTab } from "../../../ui/countedTabs";
import { Figure, Figures } from "../../../ui/Figure";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { findsSupplier, listSuppliers, type SupplierLine, sumOwedBills, sumPurchases } from "../purchaseList";
import { SupplierEditor } from "./SupplierEditor";
import { supplierColumns } from "./supplierColumns";

const SUPPLIER_LIST: ListRules<SupplierLine, "all", never> = {
  page: "suppliers",
  tabs: [makeAllTab()],
  finds: findsSupplier,
};

/** In rem, what a supplier's name needs. */
const LEAST_NAME = 10;

/** Where the shop buys, what it has bought there and what it still owes. */
export function Suppliers() {
  const { suppliers, purchases, expenses, settings, can, writeBlockReason } = useApp();
  const lines = useMemo(() => listSuppliers(suppliers, purchases), [suppliers, purchases]);
  const list = useRecordList(SUPPLIER_LIST, lines);
  const { shown, paged, shownBy } = list;
  const [bought, count] = useMemo(
    () => [sumMoney(shown, ({ stat }) => stat.amount), shown.reduce((sum, { stat }) => sum + stat.count, 0)],
    [shown],
  );
  const owed = useMemo(() => sumPurchases(purchases).unpaid, [purchases]);
  // Bills of suppliers that are no purchases are kept among the expenses.
  const owedBills = useMemo(() => sumOwedBills(expenses), [expenses]);
  const tellsBills = owedBills > MONEY_EPSILON && can("viewExpenses");
  const { editor, open } = useRecordEditor("suppliers");
  const [deleted, setDeleted] = useState<Supplier | null>(null);

  const mayDelete = can("deleteRecords");
  const tellsOverpaid = lines.some(({ stat }) => stat.overpaid > 0);
  const allColumns = useMemo(
    () =>
      supplierColumns({
        tellsOverpaid,
        writeBlock: writeBlockReason,
        onEdit: (supplier) => open(supplier, supplier),
        onDelete: mayDelete ? setDeleted : undefined,
      }),
    [tellsOverpaid, mayDelete, writeBlockReason, open],
  );
  const columns = useColumnsInSight(allColumns);

  const isTyped = editor !== null && [editor.form.name, editor.form.contact, editor.form.phone].some(trimmed);
  useAssistantPage("suppliers", {
    search: list.filters.search.trim() || undefined,
    openModal:
      (editor && { kind: "supplier-edit", dirty: isTyped }) ||
      (deleted && { kind: "supplier-delete", dirty: false }) ||
      undefined,
    ability: { actions: ["navigate"] },
  });

  return (
    <div className="page fill">
      <Figures label="供货商汇总">
        <Figure label="供货商数量" value={suppliers.length} hint="合作中的进货渠道" />
        <Figure label="累计进货金额" value={formatMoney(bought)} hint={`共 ${count} 笔进货单`} />
        <Figure
          label="应付未付"
          tone={owed > MONEY_EPSILON ? "bad" : undefined}
          value={formatMoney(owed)}
          hint={
            tellsBills ? `只含进货；「日常支出」里另欠供货商 ${formatMoney(owedBills)}` : "全部日期里尚未结清的进货欠款"
          }
        />
      </Figures>
      <section className="card list">
        <ListHead list={list} page="suppliers" placeholder="搜索供货商名称 / 联系人 / 电话">
          <ExportButton
            onExport={() => exportSuppliersExcel(suppliers, settings, lines)}
            done={`已导出 ${suppliers.length} 家供货商`}
          />
          <Button kind="primary" icon="plus" onClick={() => open(buildSupplier())}>
            新增供货商
          </Button>
        </ListHead>
        <ListScroll shownBy={shownBy} columnsWidth={widthOf(columns, LEAST_NAME)}>
          <DataTable
            oneLine
            columns={columns}
            rows={paged.visible}
            empty={{
              icon: "truck",
              text:
                suppliers.length > 0 ? "没有匹配的供货商，换个关键词试试" : "还没有供货商，先登记常用的纸张、耗材渠道",
              action: suppliers.length === 0 && <Button onClick={() => open(buildSupplier())}>登记第一家供货商</Button>,
            }}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="家供货商" />
        </ListScroll>
      </section>
      {editor && <SupplierEditor key={editor.opening} editor={editor} />}
      {deleted && <DeleteSupplierDialog supplier={deleted} onClose={() => setDeleted(null)} />}
    </div>
  );
}

function DeleteSupplierDialog({ supplier: { id, name }, onClose }: { supplier: Supplier; onClose: () => void }) {
  const { deleteSupplier, purchases } = useApp();
  const { unpaid, overpaid } = sumPurchases(purchases.filter(({ supplierId }) => supplierId === id));
  const open = [
    unpaid > MONEY_EPSILON && `还欠这家货款 ${formatMoney(unpaid)} 元`,
    overpaid > MONEY_EPSILON && `多付的 ${formatMoney(overpaid)} 元还没退`,
  ].filter((text) => text !== false);
  return (
    <DeleteDialog what="供货商" onDelete={() => deleteSupplier(id)} done={`供货商「${name}」已删除`} onClose={onClose}>
      即将删除供货商 <b>{name}</b>。<br />
      {open.length > 0 && (
        <>
          <b>{`${open.join("，")}`}</b>：删除后这一页不再列出，只能到「进货录入」查。
          <br />
        </>
      )}
      已录入的历史进货单会保留，但将无法按该供货商继续登记进货。
    </DeleteDialog>
  );
}
