import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import { formatMoney, sumMoney } from "../../core/basics/numbers";
import { shownSums } from "../../core/figureRights";
import { countUnfiled } from "../../core/orderCustomers";
import type { Customer } from "../../core/records/customer";
import type { Order } from "../../core/records/order";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { useRecordList } from "../../parts/list/useRecordList";
import { readsCredit } from "../../parts/ownFigures";
import { useEndWithRight } from "../../parts/useEndWithRight";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Figure, Figures } from "../../ui/Figure";
import { LoadMoreFooter } from "../../ui/LoadMoreFooter";
import { ProgressBar } from "../../ui/ProgressBar";
import { useColumnsInSight, widthOf } from "../../ui/table/columnsInSight";
import { DataTable } from "../../ui/table/DataTable";
import { ListScroll } from "../../ui/table/ListScroll";
import { ArchiveMergePreview } from "./archive/ArchiveMergePreview";
import { CustomerTools } from "./CustomerTools";
import { type CustomerRights, customerColumns, type RowAction } from "./customerColumns";
import { CUSTOMER_LIST, type CustomerLine, groupsOf, listCustomers, tagsOf, tellOtherDebt } from "./customerList";
import "./customers.css";
import { DeleteCustomerDialog } from "./DeleteCustomerDialog";
import { CustomerEditor } from "./editor/CustomerEditor";
import { useCustomerEditor } from "./editor/useCustomerEditor";
import { ImportDialog } from "./ImportDialog";
import { PrepayDialog } from "./PrepayDialog";
import { prepaidTone } from "./prepayForm";
import { useAssistantView } from "./useAssistantView";
import { type Reading, useCustomerImport } from "./useCustomerImport";

type OpenDialog = { kind: "prepay" | "delete"; customer: Customer };

function emptyText(hasCustomers: boolean, hasOrders: boolean, mayManage: boolean) {
  if (hasCustomers) return "没有匹配的客户，换个关键词试试";
  if (!mayManage) return "还没有客户档案，请店长登记";
  return hasOrders
    ? "还没有客户档案，可点「从历史单据建立档案」一键生成"
    : "还没有客户档案，点「新增客户」登记第一位，或先开单再一键生成";
}

/** The shop's customers: what they owe, have paid in advance and agreed on, and everything that is done with them. */
export function Customers() {
  const { customers, orders, prepays, can, writeBlockReason } = useApp();
  const lines = listCustomers(customers, orders, prepays);
  const list = useRecordList(CUSTOMER_LIST, lines);
  const { found, paged, shownBy } = list;
  useOverdrawnNotice(lines);
  const groups = groupsOf(customers);
  const tags = tagsOf(customers);
  const unpaid = shownSums(can).unpaid ? sumMoney(found, ({ stat }) => stat.unpaid) : undefined;
  // The receivables have them, too.
  const otherDebt = useMemo(() => tellOtherDebt(orders, lines), [orders, lines]);
  const limit = useMemo(() => sumMoney(customers, ({ creditLimit }) => creditLimit), [customers]);

  const editing = useCustomerEditor();
  const { editor, open } = editing;
  const importing = useCustomerImport();
  const collecting = useCollecting();
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const closeDialog = () => setDialog(null);

  const showsCredit = can("viewProfit");
  const showsRevenue = shownSums(can).revenue;
  const showsDebt = readsCredit({ can }).debt;
  const mayManage = can("manageCustomers");
  const mayPrepay = can("managePrepay");
  const mayDelete = can("deleteRecords");
  useEndWithRight(mayManage, importing.close, importing.read !== null);
  const rights = useMemo<CustomerRights>(
    () => ({ showsRevenue, showsDebt, showsCredit, mayManage, mayPrepay, mayDelete, writeBlock: writeBlockReason }),
    [showsRevenue, showsDebt, showsCredit, mayManage, mayPrepay, mayDelete, writeBlockReason],
  );
  const act = useCallback(
    (action: RowAction, customer: Customer) =>
      action === "edit" ? open(customer, customer) : setDialog({ kind: action, customer }),
    [open],
  );
  const columns = useColumnsInSight(useMemo(() => customerColumns(rights, act), [rights, act]));

  useAssistantView({
    filters: list.filters,
    figures: { count: customers.length, unpaidTotal: unpaid, creditLimitTotal: limit, canCredit: showsCredit },
    customer: editor?.form ?? dialog?.customer,
    modal:
      (editor && "customer-edit") ||
      (dialog?.kind === "delete" && "customer-delete") ||
      (dialog?.kind === "prepay" && "prepay") ||
      (importing.read?.kind === "archive" && "customer-merge") ||
      (collecting.isCollecting && "collect") ||
      undefined,
    isTyped: editor !== null && [editor.form.name, editor.form.phone, editor.form.remark].some((text) => text.trim()),
  });

  return (
    <div className="page fill customers">
      <Figures label="客户汇总">
        <Figure label="客户档案" value={customers.length} hint={<FiledHint />} />
        {unpaid !== undefined && (
          <Figure
            label="客户欠款合计"
            tone={unpaid > MONEY_EPSILON ? "bad" : undefined}
            value={formatMoney(unpaid)}
            hint={otherDebt || "这些客户名下所有未结单据的合计"}
            needsHint={otherDebt !== ""}
          />
        )}
        {showsCredit && <Figure label="授信总额度" value={formatMoney(limit)} hint="仅店长可见" />}
      </Figures>
      <section className="card list">
        <CustomerTools
          list={list}
          groups={groups}
          tags={tags}
          showsRevenue={showsRevenue}
          showsDebt={showsDebt}
          isReading={importing.reading !== null}
          isCollecting={collecting.isCollecting}
          onCollect={collecting.collect}
          onFile={importing.choose}
          onNew={editing.openNew}
        />
        {importing.reading && <ReadingProgress {...importing.reading} />}
        <ListScroll shownBy={shownBy} columnsWidth={widthOf(columns)}>
          <DataTable
            columns={columns}
            rows={paged.visible}
            empty={{
              icon: "user",
              text: emptyText(customers.length > 0, orders.length > 0, mayManage),
              // Without an order there is nothing yet to make them from.
              action: mayManage && customers.length + orders.length === 0 && (
                <Button onClick={editing.openNew}>登记第一位客户</Button>
              ),
            }}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="位客户" />
        </ListScroll>
      </section>
      {dialog?.kind === "prepay" && <PrepayDialog customer={dialog.customer} onClose={closeDialog} />}
      {dialog?.kind === "delete" && <DeleteCustomerDialog customer={dialog.customer} onClose={closeDialog} />}
      {importing.read?.kind === "sheet" && <ImportDialog {...importing.read} onClose={importing.close} />}
      {importing.read?.kind === "archive" && <ArchiveMergePreview {...importing.read} onClose={importing.close} />}
      {editor && <CustomerEditor key={editor.opening} editor={editor} />}
    </div>
  );
}

/** Two computers can pay out the same money at once: each learns of the other a moment later. */
function useOverdrawnNotice(lines: readonly CustomerLine[]) {
  const { toast } = useApp();
  const known = useRef<ReadonlySet<string>>(null);
  useEffect(() => {
    const overdrawn = lines.filter(({ prepaid }) => prepaidTone(prepaid) === "bad");
    const before = known.current;
    known.current = new Set(overdrawn.map(({ id }) => id));
    for (const { id, customer, prepaid } of overdrawn) {
      if (!before || before.has(id)) continue;
      const tooMuch = formatMoney(-prepaid);
      toast(`「${customer.name}」的预存超支 ${tooMuch} 元：可能有两台电脑同时退款或抵扣，请点「预存」核对`, "error");
    }
  }, [lines, toast]);
}

/** How many customers only orders and prepayments know. It may come a moment after the list. */
function FiledHint() {
  const { customers, orders, prepays } = useApp();
  const seen = useDeferredValue<readonly Order[] | null>(orders, null);
  if (!seen) return null;
  const unfiled = countUnfiled(seen, customers, prepays);
  return unfiled > 0 ? `还有 ${unfiled} 个历史客户名未建档` : "历史客户名已全部建档";
}

const ReadingProgress = ({ done, total }: Reading) => (
  <div className="reading">
    <ProgressBar label="正在读取客户文件" done={done} total={total} />
    <small className="muted">{total ? "正在按单位归并…" : "正在读取文件…"}</small>
  </div>
);

/** Makes records for the customers that only orders know, and files the orders with them. */
function useCollecting() {
  const { collectCustomers, relinkOrdersToCustomer, toast } = useApp();
  const { isSaving: isCollecting, save } = useSaving();
  const collect = () =>
    save(async () => {
      const created = await collectCustomers();
      const linked = await relinkOrdersToCustomer(created);
      if (created.length + linked === 0) toast("历史单据里的客户都已建过档案", "info");
      else toast(`新建 ${created.length} 个客户档案，归集 ${linked} 张单据`);
    });
  return { isCollecting, collect };
}
