import { formatMoney } from "../../../core/basics/numbers";
import { describeCaps, describeLastLogin } from "../../../core/permissions";
import type { User } from "../../../core/records/user";
import type { OperatorTotal } from "../../../core/statistics";
import { Button } from "../../../ui/Button";
import { ActiveTag, Tag } from "../../../ui/Tag";
import type { Column } from "../../../ui/table/DataTable";

export type StaffAction = "edit" | "password" | "delete";

interface StaffColumns {
  /** Nobody deletes the account that they are signed in with. */
  ownId: string | undefined;
  /** This month's, by account. */
  totals: ReadonlyMap<string, OperatorTotal>;
  onAction: (action: StaffAction, user: User) => void;
}

export const staffColumns = ({ ownId, totals, onAction }: StaffColumns): Column<User>[] => {
  const amountOf = (id: string, field: "amount" | "perf") => {
    const total = totals.get(id);
    return total ? formatMoney(total[field]) : "-";
  };
  return [
    {
      title: "登录账号",
      width: 13,
      tip: ({ username }) => username,
      cell: ({ id, username }) => (
        <>
          <span>{username}</span> {id === ownId && <Tag tone="info">当前登录</Tag>}
        </>
      ),
    },
    { title: "姓名", width: 7, cell: ({ name }) => name },
    {
      title: "角色",
      width: 5.5,
      cell: ({ role }) => (role === "owner" ? <Tag tone="ok">管理员</Tag> : <Tag quiet>员工</Tag>),
    },
    { title: "入职时间", width: 7.5, spareIn: "narrow", cell: ({ hiredOn }) => hiredOn || "—" },
    {
      title: "可见权限",
      spareIn: "narrow",
      cell: (user) => describeCaps(user).text,
      tip: (user) => describeCaps(user).full,
    },
    { title: "本月营业额", width: 8, kind: "number", cell: ({ id }) => amountOf(id, "amount") },
    {
      title: "本月绩效",
      width: 7,
      kind: "number",
      cell: ({ id }) => amountOf(id, "perf"),
      tone: ({ id }) => (totals.has(id) ? "warn" : undefined),
    },
    {
      title: "状态",
      width: 5,
      cell: ({ active }) => <ActiveTag active={active} />,
    },
    { title: "最近登录", width: 11.5, cell: describeLastLogin },
    {
      title: "操作",
      width: 14,
      kind: "actions",
      cell: (user) => (
        <>
          <Button onClick={() => onAction("edit", user)}>编辑</Button>
          <Button onClick={() => onAction("password", user)}>重置密码</Button>
          {user.id !== ownId && (
            <Button className="remove" onClick={() => onAction("delete", user)}>
              删除
            </Button>
          )}
        </>
      ),
    },
  ];
};
