import { useEffect, useState } from "react";
import type { User } from "../../../core/records/user";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useOwnPassword } from "../../../parts/useOwnPassword";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { OwnerCodeField, useOwnerCode } from "../ownerCode";
import { newPasswordFault, OWN_PASSWORD_FIRST } from "../passwords";

interface PasswordDialogProps {
  user: User;
  /** Hears whether anything is filled in. */
  onDirtyChange: (dirty: boolean) => void;
  onClose: () => void;
}

/** Gives an account another password, for somebody who has forgotten theirs. */
export function PasswordDialog({ user, onDirtyChange, onClose }: PasswordDialogProps) {
  const { mode, changePassword, toast } = useApp();
  const [password, setPassword] = useState("");
  const [repeat, setRepeat] = useState("");
  const ownerCode = useOwnerCode();
  const saving = useSaving();
  const isCloud = mode === "cloud";
  const { askFirst, question } = useOwnPassword(OWN_PASSWORD_FIRST);

  const isDirty = `${password}${repeat}${ownerCode.code}` !== "";
  useEffect(() => onDirtyChange(isDirty), [isDirty, onDirtyChange]);

  const confirm = () => {
    const code = ownerCode.code.trim();
    const fault =
      newPasswordFault(password, repeat) || (isCloud && !code && "重置密码需要你手机收到的验证码，请先获取");
    if (fault) return saving.refuse(fault);
    if (isCloud) resetStaffPassword(code);
    else askFirst(resetStaffPassword);
  };

  const resetStaffPassword = async (code?: string) => {
    const isReset = await saving.save(
      () => changePassword(user.id, password, code),
      (message) => `重置失败：${message}`,
    );
    if (!isReset) return;
    toast(`已重置「${user.name}」的登录密码`);
    onClose();
  };

  const box = { className: "input", type: "password", autoComplete: "new-password" };
  return (
    <SaveDialog
      title={`重置密码 · ${user.name}`}
      size="narrow"
      onClose={onClose}
      saveText="确认重置"
      saving={saving}
      onSave={confirm}
    >
      <form
        className="stack"
        onSubmit={(event) => {
          event.preventDefault();
          confirm();
        }}
      >
        <Field label="新密码">
          <input
            {...box}
            placeholder="至少 8 位"
            value={password}
            onChange={({ target }) => setPassword(target.value)}
          />
        </Field>
        <Field label="确认新密码">
          <input {...box} value={repeat} onChange={({ target }) => setRepeat(target.value)} />
        </Field>
        {isCloud && (
          <OwnerCodeField
            ownerCode={ownerCode}
            hint="防止他人在无人看管的电脑上重置密码，需要当前登录账号手机收到的验证码"
          />
        )}
        {/* The dialog's own button lies outside the form: Enter needs one inside. */}
        <button type="submit" hidden />
      </form>
      {question}
    </SaveDialog>
  );
}
