import { useState } from "react";
import { todayDate } from "../../../core/basics/dates";
import { CAP_INFO, DEFAULT_STAFF_CAPS, STAFF_GRANTABLE_CAPS } from "../../../core/permissions";
import type { User } from "../../../core/records/user";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useOwnPassword } from "../../../parts/useOwnPassword";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { DateField } from "../../../ui/DateField";
import { Field } from "../../../ui/Field";
import { SelectField } from "../../../ui/SelectField";
import { Switch } from "../../../ui/Switch";
import { TextField } from "../../../ui/TextField";
import { typedDigits } from "../../../ui/typedDigits";
import { OwnerCodeField, useOwnerCode } from "../ownerCode";
import { OWN_PASSWORD_FIRST } from "../passwords";
import { EMPTY_STAFF_FORM, needsOwnerCode, type StaffForm, staffFormFault, staffFormOf } from "./staffForm";

const DEFAULT_RIGHTS = DEFAULT_STAFF_CAPS.map((cap) => CAP_INFO[cap].label).join("、");

/** A mobile number, with which its owner signs in. */
const ACCOUNT_DIGITS = 11;

interface StaffEditorProps {
  /** Left out for a new account. */
  stored?: User;
  /** Hears whether anything is filled in. */
  onDirtyChange: (dirty: boolean) => void;
  onClose: () => void;
}

/** One account of the shop and what it may see. */
export function StaffEditor({ stored, onDirtyChange, onClose }: StaffEditorProps) {
  const { mode, users, saveUser, toast } = useApp();
  const [form, setForm] = useState(() => (stored ? staffFormOf(stored) : EMPTY_STAFF_FORM));
  const ownerCode = useOwnerCode();
  const saving = useSaving();
  const isGuarded = needsOwnerCode(form, stored);
  const needsCode = mode === "cloud" && isGuarded;
  const { askFirst, question } = useOwnPassword(OWN_PASSWORD_FIRST);
  const [tellsDefaults, setTellsDefaults] = useState(false);

  const edit = (change: Partial<StaffForm>) => {
    const edited = { ...form, ...change };
    setForm(edited);
    onDirtyChange(`${edited.name}${edited.username}`.trim() !== "");
  };

  const confirm = (knowsDefaults = false) => {
    setTellsDefaults(false);
    const code = ownerCode.code.trim();
    const fault =
      staffFormFault(form, stored, users) || (needsCode && !code && "需要店主手机收到的验证码，请先获取并填写");
    if (fault) return saving.refuse(fault);
    // Whoever switches everything off for a colleague who leaves takes it for nothing.
    if (form.role === "staff" && form.active && form.caps.length === 0 && !knowsDefaults) return setTellsDefaults(true);
    if (isGuarded && !needsCode) askFirst(saveStaffForm);
    else saveStaffForm(needsCode ? code : undefined);
  };

  const saveStaffForm = async (code?: string) => {
    const { caps, ...account } = form;
    const input = { ...account, ...(form.role === "staff" && { caps }) };
    const isSaved = await saving.save(() =>
      // The store has told the user why.
      saveUser(input, stored?.id, code, stored).catch(() => false),
    );
    if (!isSaved) return;
    toast(stored ? "员工信息已更新" : `员工「${form.name.trim()}」已创建`);
    onClose();
  };

  const digits = form.username.length;
  return (
    <SaveDialog
      title={stored ? `编辑员工 · ${stored.name}` : "新增员工账号"}
      onClose={onClose}
      saving={saving}
      isBlocked={!stored && digits > 0 && digits < ACCOUNT_DIGITS}
      blockReason="手机号必须是 11 位数字"
      onSave={() => confirm()}
    >
      <div className="editor staff-editor">
        <Field label="登录账号" hint={describeAccount(stored !== undefined, digits)} className="w3">
          <input
            className="input"
            readOnly={stored !== undefined}
            inputMode="numeric"
            autoComplete="off"
            value={form.username}
            onChange={({ target }) => edit({ username: typedDigits(target.value, ACCOUNT_DIGITS) })}
          />
        </Field>
        <TextField
          label="员工姓名"
          hint="开单时会记入经手人"
          className="w3"
          value={form.name}
          onChange={(name) => edit({ name })}
        />
        <SelectField label="角色" className="w3" value={form.role} onChange={(role) => edit({ role })}>
          <option value="staff">员工（可记账、查看账目）</option>
          <option value="owner">管理员（可管理员工与数据）</option>
        </SelectField>
        <DateField
          label="入职时间"
          hint="可留空；不能填未来日期"
          className="w3"
          optional
          lastDay={todayDate()}
          value={form.hiredOn}
          onChange={(hiredOn) => edit({ hiredOn })}
        />
        <Field
          label={stored ? "登录密码" : "初始密码"}
          hint={stored ? "留空表示不修改原密码" : "至少 8 位，请告知员工后自行修改"}
          className="w3"
        >
          <input
            className="input"
            type="password"
            autoComplete="new-password"
            placeholder={stored ? "留空则不修改" : "至少 8 位"}
            value={form.password}
            onChange={({ target }) => edit({ password: target.value })}
          />
        </Field>
        <TextField label="备注" className="w3" value={form.remark} onChange={(remark) => edit({ remark })} />
        {needsCode && (
          <OwnerCodeField
            ownerCode={ownerCode}
            hint="新建/提升管理员、或修改密码，需要店主（当前登录账号）手机收到的验证码"
            className="whole"
          />
        )}
        <label className="check whole">
          <input type="checkbox" checked={form.active} onChange={({ target }) => edit({ active: target.checked })} />
          启用该账号（停用后无法登录）
        </label>
        {form.role === "staff" && <Rights caps={form.caps} onChange={(caps) => edit({ caps })} />}
      </div>
      {tellsDefaults && (
        <ConfirmDialog
          title="一项都不勾，就是默认权限"
          message={
            <>
              <p>
                {`「${form.name.trim()}」仍然看得到：`}
                <b>{DEFAULT_RIGHTS}</b>。
              </p>
              <p>想给得更少，请只勾一项；不让他再用，请去掉「启用该账号」的勾。</p>
            </>
          }
          confirmText="按默认权限保存"
          onConfirm={() => confirm(true)}
          onCancel={() => setTellsDefaults(false)}
        />
      )}
      {question}
    </SaveDialog>
  );
}

function describeAccount(isStored: boolean, digits: number): string {
  if (isStored) return "登录账号不可修改（建号后固定）";
  return digits > 0
    ? `员工本人的手机号：已填 ${digits} 位，共 ${ACCOUNT_DIGITS} 位`
    : "员工本人的手机号，11 位数字（此框只能填数字）";
}

function Rights({ caps, onChange }: { caps: readonly string[]; onChange: (caps: string[]) => void }) {
  return (
    <>
      <hr />
      <div className="whole">
        <h4>数据查看权限</h4>
        <p className="note">管理员固定拥有全部权限；员工默认只看得到自己经手的绩效，在「营业概览」的「本月绩效」里</p>
      </div>
      <div className="whole rights">
        {STAFF_GRANTABLE_CAPS.map((cap) => (
          <Switch
            key={cap}
            {...CAP_INFO[cap]}
            checked={caps.includes(cap)}
            onChange={(isOn) => onChange(isOn ? [...caps, cap] : caps.filter((held) => held !== cap))}
          />
        ))}
      </div>
      {caps.length === 0 && <p className="whole warn">{`一项都不勾选时按默认权限：${DEFAULT_RIGHTS}`}</p>}
      <p className="whole note">
        说明：以上为界面级隐藏，用于防止店员误看与随手翻查，但数据仍保存在本机， 不能替代真正的加密隔离。
      </p>
    </>
  );
}
