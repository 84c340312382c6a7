import type { User } from "../../../core/records/user";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";

/** Asks before an account goes. */
export function DeleteUserDialog({ user: { id, username, name }, onClose }: { user: User; onClose: () => void }) {
  const { deleteUser, toast } = useApp();
  const remove = async () => {
    try {
      await deleteUser(id);
    } catch {
      return; // the store has told the user why
    }
    toast(`账号 ${username} 已删除`);
    onClose();
  };
  return (
    <ConfirmDialog
      danger
      title="删除员工账号"
      message={
        <>
          即将删除账号 <b>{username}</b>（{name}）。
          <br />
          该员工已开出的单据会保留，但账号信息将无法恢复。
        </>
      }
      confirmText="确认删除"
      onConfirm={remove}
      onCancel={onClose}
    />
  );
}
