/*
 * Shows the expenses of a period with their sums, and lets the user add, edit, export and delete
 * them. The records come from useApp and pass through useBookingList, whose result feeds the
 * table, the figures, the export and the view the assistant gets. Two states lie beside that list,
 * the open editor and the expense waiting to be deleted, and each opens its own dialog inside
 * BookingPage. describeWork turns these two into the part of the assistant's snapshot that tells
 * of dialogs.
 */
import { useMemo, useState } from "react";
import { formatMoney, roundMoney } from "../../../core/basics/numbers";
import { trimmed } from "../../../core/basics/texts";
import { tellDays } from "../../../core/periods";
import type { Expense } from "../../../core/records/money";
import { EXPENSE_CATEGORIES, MONEY_EPSILON } from "../../../core/vocabulary";
import { exportExpensesExcel } from "../../../documents/exports/money";
import { type ContextEntity, makeContextEntity } from "../../../parts/handoff/contextParts";
import type { SnapshotInput } from "../../../parts/handoff/pageSnapshot";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import type { PageProps } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { Figure } from "../../../ui/Figure";
import { BookingPage } from "../bookings/BookingPage";
import { sumBookings } from "../bookings/bookingSums";
import { DeleteBookingDialog } from "../bookings/DeleteBookingDialog";
import { useBookingList } from "../bookings/useBookingList";
import { ExpenseEditor } from "./ExpenseEditor";
import { expenseColumns } from "./expenseColumns";
import { useExpenseEditor } from "./useExpenseEditor";

/**
 * Kept outside the component, so useBookingList gets the same object on each render.
 */
const EXPENSE_LIST = {
  page: "expenses",
  categories: EXPENSE_CATEGORIES,
  partyOf: ({ payee }: Expense) => payee,
} as const;

const WORDS = {
  kind: "支出",
  shares: "按费用类别汇总当前区间",
  placeholder: "搜索收款方 / 备注 / 单号",
  add: "记一笔支出",
  addFirst: "记第一笔支出",
  empty: "该区间还没有支出记录，房租、水电、工资都可以记在这里",
};

/**
 * An expense is owed as long as settled is not set, so a record without that flag counts as
 * unpaid.
 */
const sumOwed = (expenses: readonly Expense[]) => sumBookings(expenses.filter(({ settled }) => !settled));

/** What it costs to run the shop: paid from an account, or owed for now. */
export function Expenses({ go }: PageProps) {
  const { expenses, settings, can, writeBlockReason, deleteExpense } = useApp();
  const list = useBookingList(EXPENSE_LIST, expenses);
  const { inPeriod, accountNames, shown } = list;
  // Unpaid expenses of the period. The next sum takes the unpaid ones of all days and subtracts
  // these: with 500 unpaid in all and 300 in the period, owedElsewhere is 200. It is rounded
  // because subtracting fractions can leave a tiny remainder.
  const owed = useMemo(() => sumOwed(inPeriod), [inPeriod]);
  // A bill of last month is still to be paid.
  const owedElsewhere = roundMoney(useMemo(() => sumOwed(expenses), [expenses]) - owed);
  const editing = useExpenseEditor();
  const { editor, open, hasContent } = editing;
  const [deleted, setDeleted] = useState<Expense | null>(null);
  // The later spread wins: entity and openModal from describeWork replace keys of the same name in
  // list.view, even when they are undefined.
  useAssistantPage("expenses", { ...list.view, ...describeWork(editor?.form, hasContent, deleted) });

  const mayDelete = can("deleteRecords");
  // Without the right to delete, onDelete is undefined and no row can reach setDeleted. The
  // dependencies name everything the callbacks close over that can change.
  const columns = useMemo(
    () =>
      expenseColumns({
        accountNames,
        writeBlock: writeBlockReason,
        // The first argument fills the form, the second names the stored record it belongs to; a
        // new expense is opened without the second.
        onEdit: (expense) => open(expense, expense),
        onDelete: mayDelete ? setDeleted : undefined,
      }),
    [accountNames, mayDelete, writeBlockReason, open],
  );

  // The unpaid figure warns about debts of any day: with 0 owed in the period and 200 elsewhere it
  // shows 0 in the warning tone, and its hint names the 200. The editor is keyed by its opening,
  // so a new opening mounts a fresh ExpenseEditor without local state of the last one.
  return (
    <BookingPage
      page="expenses"
      list={list}
      go={go}
      columns={columns}
      words={WORDS}
      figures={
        <>
          <Figure
            label="区间支出合计"
            tone="bad"
            value={formatMoney(list.total)}
            hint={`${tellDays(list.bounds)}，共 ${inPeriod.length} 笔`}
          />
          <Figure label="本月支出" value={formatMoney(list.monthTotal)} hint="房租水电工资等全部费用" />
          <Figure
            label="挂账未付"
            tone={owed + owedElsewhere > MONEY_EPSILON ? "warn" : undefined}
            value={formatMoney(owed)}
            hint={
              owedElsewhere > MONEY_EPSILON
                ? `其他日期还有 ${formatMoney(owedElsewhere)} 没付`
                : "未付款的支出不计入账户余额"
            }
            needsHint={owedElsewhere > MONEY_EPSILON}
          />
        </>
      }
      onExport={(accountName) => exportExpensesExcel(shown, accountName, settings)}
      onNew={editing.openNew}
    >
      {editor && <ExpenseEditor key={editor.opening} editor={editor} bounds={list.bounds} />}
      {deleted && (
        <DeleteBookingDialog
          what="支出记录"
          booking={deleted}
          onDelete={deleteExpense}
          onClose={() => setDeleted(null)}
        />
      )}
    </BookingPage>
  );
}

/**
 * The label falls back from the code to the payee and then to a fixed text; blanks count as
 * missing. A given status replaces the one read from settled.
 */
const describeExpense = ({ id, code, payee, settled, amount }: Expense, status?: string): ContextEntity | undefined =>
  makeContextEntity("expense", trimmed(code) || trimmed(payee) || "(未命名支出)", {
    id,
    status: status ?? (settled ? "已结" : "未结"),
    amount,
  });

/** What the assistant is told of the open dialog. */
function describeWork(
  edited: Expense | undefined,
  hasContent: boolean,
  deleted: Expense | null,
): Partial<Omit<SnapshotInput, "selection">> & { entity?: ContextEntity } {
  const ability: SnapshotInput["ability"] = {
    actions: ["navigate", "highlight", "scrollTo", "focusField", "openDraft", "prefillForm"],
    targets: ["expenses-search"],
    fields: ["expenses-amount", "expenses-payee"],
  };
  // The editor goes first: an expense waiting for deletion is told of only while none is being
  // edited.
  if (!edited) {
    return {
      ability,
      entity: deleted ? describeExpense(deleted, "待删除") : undefined,
      openModal: deleted ? { kind: "expense-delete", dirty: false } : undefined,
    };
  }
  // An amount of 0 counts as not filled, and so do texts made of blanks.
  const filled = { 金额: edited.amount > 0, 收款方: trimmed(edited.payee) !== "", 备注: trimmed(edited.remark) !== "" };
  // The remark may be touched but is not reported missing. With amount 120 and no payee or remark,
  // missing holds 收款方 and touched holds 金额.
  return {
    ability,
    entity: describeExpense(edited),
    openModal: { kind: "expense-edit", dirty: hasContent },
    draft: {
      kind: "expense",
      dirty: hasContent,
      missing: (["金额", "收款方"] as const).filter((label) => !filled[label]),
      touched: (["金额", "收款方", "备注"] as const).filter((label) => filled[label]),
      step: "form",
    },
  };
}
