/*
 * Shows incomes that belong to no order, with sums for the period, the month and all time.
 * useBookingList narrows the stored incomes to what the table and the export show, while
 * useRecordEditor and the deleted state decide which dialog is open. Both dialogs save or delete
 * through functions of useApp. The assistant is told of the view and of an open dialog, but is
 * offered no action here except navigation.
 */
import { useMemo, useState } from "react";
import { firstAccountId } from "../../../core/accounts";
import { formatMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { buildIncome } from "../../../core/bookings";
import { tellDays } from "../../../core/periods";
import type { Income } from "../../../core/records/money";
import { INCOME_CATEGORIES } from "../../../core/vocabulary";
import { exportIncomesExcel } from "../../../documents/exports/money";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { actionsColumn } from "../../../parts/list/rowActions";
import type { PageProps } from "../../../parts/navigation";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Figure } from "../../../ui/Figure";
import type { Column } from "../../../ui/table/DataTable";
import { BookingPage } from "../bookings/BookingPage";
import { accountColumn, amountColumn, type BookingActions, dateColumn } from "../bookings/bookingColumns";
import { sumBookings } from "../bookings/bookingSums";
import { DeleteBookingDialog } from "../bookings/DeleteBookingDialog";
import { useBookingList } from "../bookings/useBookingList";
import { IncomeEditor } from "./IncomeEditor";

const INCOME_LIST = {
  page: "incomes",
  categories: INCOME_CATEGORIES,
  // Names the field that holds the other party of an income; for an expense it is the payee.
  partyOf: ({ payer }: Income) => payer,
} as const;

const WORDS = {
  kind: "收入",
  shares: "按收入类别汇总当前区间",
  placeholder: "搜索来源 / 备注 / 单号",
  add: "记一笔收入",
  addFirst: "记第一笔收入",
  empty: "该区间还没有收入记录，卖废纸、废料之类的零星进账都可以记在这里",
};

const incomeColumns = (actions: BookingActions<Income>): Column<Income>[] => [
  dateColumn,
  { title: "收入类别", width: 6.5, cell: ({ category }) => category },
  amountColumn("ok"),
  {
    title: "来源 / 付款方",
    // The muted tone goes with the fallback text in the cell, so a missing payer does not look
    // like a name.
    tone: ({ payer }) => (payer ? undefined : "muted"),
    tip: ({ payer }) => payer,
    cell: ({ payer }) => payer || "未填",
  },
  accountColumn("收款账户", actions.accountNames),
  { title: "备注", tip: ({ remark }) => remark, cell: ({ remark }) => remark || "-" },
  actionsColumn(actions, (income) => income),
];

/** Money that came in without an order, such as for waste paper. */
export function Incomes({ go }: PageProps) {
  const { incomes, accounts, currentUser, settings, can, writeBlockReason, deleteIncome } = useApp();
  const list = useBookingList(INCOME_LIST, incomes);
  const { inPeriod, accountNames, shown } = list;
  // Sums all stored incomes, whatever period or search is chosen, and so changes only with the
  // records.
  const everTotal = useMemo(() => sumBookings(incomes), [incomes]);
  const { editor, open } = useRecordEditor("incomes");
  const [deleted, setDeleted] = useState<Income | null>(null);

  // A new income starts with the first account and the current user. Without a user, id and name
  // are empty texts. No stored record is passed, which sets it apart from an edit.
  const openNew = () => open(buildIncome(firstAccountId(accounts), currentUser?.id ?? "", currentUser?.name ?? ""));

  const mayDelete = can("deleteRecords");
  // Without the right to delete, onDelete is undefined, so a row cannot open the delete dialog.
  const columns = useMemo(
    () =>
      incomeColumns({
        accountNames,
        writeBlock: writeBlockReason,
        // The income is given twice: once as the start of the form, once as the stored record
        // being edited.
        onEdit: (income) => open(income, income),
        onDelete: mayDelete ? setDeleted : undefined,
      }),
    [accountNames, mayDelete, writeBlockReason, open],
  );

  // An amount above 0 or a payer or remark that is not blank counts as content. A form with amount
  // 0 and a payer of two spaces does not. The test for null comes first, since the form is read
  // after it.
  const isTyped = editor !== null && (editor.form.amount > 0 || [editor.form.payer, editor.form.remark].some(trimmed));
  // An open editor is reported ahead of a pending deletion. The closing undefined replaces the
  // null that both states hold when closed.
  useAssistantPage("incomes", {
    ...list.view,
    openModal:
      (editor && { kind: "income-edit", dirty: isTyped }) ||
      (deleted && { kind: "income-delete", dirty: false }) ||
      undefined,
    ability: { actions: ["navigate"] },
  });

  // The first figure follows the chosen period, the second the month, the third all records. A new
  // opening changes the key of IncomeEditor, which drops any local state of the one before.
  return (
    <BookingPage
      page="incomes"
      list={list}
      go={go}
      columns={columns}
      words={WORDS}
      figures={
        <>
          <Figure
            label="区间收入合计"
            tone="ok"
            value={formatMoney(list.total)}
            hint={`${tellDays(list.bounds)}，共 ${inPeriod.length} 笔`}
          />
          <Figure label="本月收入" value={formatMoney(list.monthTotal)} hint="废纸回收、废料出售等零星进账" />
          <Figure label="累计收入" value={formatMoney(everTotal)} hint={`开业至今，共 ${incomes.length} 笔`} />
        </>
      }
      onExport={(accountName) => exportIncomesExcel(shown, accountName, settings)}
      onNew={openNew}
    >
      {editor && <IncomeEditor key={editor.opening} editor={editor} bounds={list.bounds} />}
      {deleted && (
        <DeleteBookingDialog
          what="收入记录"
          booking={deleted}
          onDelete={deleteIncome}
          onClose={() => setDeleted(null)}
        />
      )}
    </BookingPage>
  );
}
