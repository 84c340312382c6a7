import { useCallback, useEffect, useMemo, useState } from "react";
import { datePart, monthStart } from "../../../core/basics/dates";
import { formatMoney } from "../../../core/basics/numbers";
import type { User } from "../../../core/records/user";
import { summarizeOrders, tellPerfPaidBack, totalsByOperator } from "../../../core/statistics";
import { exportUsersExcel } from "../../../documents/exports/archives";
import { ExportButton } from "../../../parts/ExportButton";
import { useAssistantPage } from "../../../parts/handoff/useAssistantPage";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { EmptyState } from "../../../ui/EmptyState";
import { Figure, Figures } from "../../../ui/Figure";
import { SlideHint } from "../../../ui/SlideHint";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { useNow } from "../../../ui/useNow";
import { DeleteUserDialog } from "./DeleteUserDialog";
import { PasswordDialog } from "./PasswordDialog";
import { StaffDeviceCard } from "./StaffDeviceCard";
import { StaffEditor } from "./StaffEditor";
import "./staff.css";
import { type StaffAction, staffColumns } from "./staffColumns";

type OpenDialog = { kind: "new" } | { kind: StaffAction; user: User };

const MODALS = { new: "user-edit", edit: "user-edit", password: "user-password", delete: "user-delete" } as const;

/** Who works in the shop, and what each of them may see. */
export function UsersPage() {
  const { users, currentUser, settings, mode, offline, refreshStaff } = useApp();
  const [dialog, setDialog] = useState<OpenDialog>();
  const [isDirty, setDirty] = useState(false);
  const [isRevoking, setRevoking] = useState(false);
  const { totals, perf, perfHint } = useMonthTotals();
  useEffect(() => void refreshStaff(), [refreshStaff]);

  const open = useCallback((opened: OpenDialog) => {
    setDirty(opened.kind === "edit");
    setDialog(opened);
  }, []);
  const allColumns = useMemo(
    () => staffColumns({ ownId: currentUser?.id, totals, onAction: (kind, user) => open({ kind, user }) }),
    [currentUser?.id, totals, open],
  );
  const columns = useColumnsInSight(allColumns);

  useAssistantPage("users", {
    openModal:
      (dialog && { kind: MODALS[dialog.kind], dirty: isDirty }) ||
      (isRevoking && { kind: "device-revoke", dirty: false }) ||
      undefined,
    ability: { actions: ["navigate"] },
  });

  // Only the service knows them: an empty list would read as a shop without staff.
  if (offline) {
    return (
      <Card>
        <EmptyState icon="user" text="离线时看不到员工账号，联网登录后再看" />
      </Card>
    );
  }

  const close = () => setDialog(undefined);
  const active = users.filter((user) => user.active).length;
  const owners = users.filter(({ role }) => role === "owner").length;
  return (
    <div className="page">
      <Figures label="员工汇总">
        <Figure label="员工账号" value={users.length} hint={`启用中 ${active} 个`} />
        <Figure label="管理员" value={owners} hint="可管理员工、删除数据" />
        <Figure label="本月绩效合计" value={formatMoney(perf)} hint={perfHint || "按当前绩效规则自动计算"} />
      </Figures>
      <section className="card list">
        <div className="list-head">
          <p className="note">
            员工登录后开单，系统会自动记录经手人并按货品的绩效规则统计绩效金额。
            <SlideHint />
          </p>
          <div className="tool-bar-end">
            <ExportButton onExport={() => exportUsersExcel(users, settings)} done="员工账号已导出到 Excel">
              导出账号表
            </ExportButton>
            <Button kind="primary" icon="plus" onClick={() => open({ kind: "new" })}>
              新增员工
            </Button>
          </div>
        </div>
        <ListScroll shownBy="" columnsWidth={widthOf(columns)}>
          <DataTable oneLine columns={columns} rows={users} empty={{ icon: "user", text: "还没有员工账号" }} />
        </ListScroll>
      </section>
      {mode === "cloud" && <StaffDeviceCard onAsk={setRevoking} />}
      {dialog?.kind === "new" && <StaffEditor onDirtyChange={setDirty} onClose={close} />}
      {dialog?.kind === "edit" && <StaffEditor stored={dialog.user} onDirtyChange={setDirty} onClose={close} />}
      {dialog?.kind === "password" && <PasswordDialog user={dialog.user} onDirtyChange={setDirty} onClose={close} />}
      {dialog?.kind === "delete" && <DeleteUserDialog user={dialog.user} onClose={close} />}
    </div>
  );
}

/** What everybody has turned over this month, by account, and the commissions of all, also of those without one. */
function useMonthTotals() {
  const { orders } = useApp();
  const today = datePart(useNow());
  return useMemo(() => {
    const month = summarizeOrders(orders, monthStart(today), today);
    const totals = new Map(totalsByOperator(month.orders).map((total) => [total.id, total]));
    return { totals, perf: month.perf, perfHint: tellPerfPaidBack(month.perfBack) };
  }, [orders, today]);
}
