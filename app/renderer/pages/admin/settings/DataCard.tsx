import { type ReactNode, useEffect, useState } from "react";
import { getDesktopDir, hasDesktopBridge, pickDesktopFolder } from "../../../local/desktopBridge";
import type { Go } from "../../../parts/navigation";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { Field } from "../../../ui/Field";
import { SelectField } from "../../../ui/SelectField";
import { Switch } from "../../../ui/Switch";

interface DataCardProps {
  usage: string;
  go: Go;
  onOpen: (dialog: "merge-shops" | "restore-backup") => void;
}

/** What the ledger holds, and the ways in and out of it as a whole. */
export function DataCard({ usage, go, onOpen }: DataCardProps) {
  const { mode, orders, purchases, products, suppliers, settings, backupJSON, toast } = useApp();
  const [password, setPassword] = useState("");
  const [repeat, setRepeat] = useState("");
  const [repeatError, setRepeatError] = useState("");
  const exporting = useSaving();
  const isCloud = mode === "cloud";

  const exportBackup = async () => {
    // Nobody sees what was typed, and a slip would make the backup useless.
    if (password !== repeat) return setRepeatError("两次输入的密码不一致");
    const isSaved = await exporting.save(
      () => backupJSON(password),
      (message) => `备份导出失败：${message}`,
    );
    if (isSaved) toast("备份已保存，建议再拷一份到 U 盘");
  };

  return (
    <Card icon="layers" title="数据管理" note={`本机缓存占用：${usage}`}>
      <dl className="facts">
        <Fact label="单据数量">{orders.length} 张</Fact>
        <Fact label="进货单数量">{purchases.length} 张</Fact>
        <Fact label="货品 / 供货商">
          {products.length} / {suppliers.length}
        </Fact>
        <Fact label="最近备份时间">{settings.lastBackupAt || "尚未备份"}</Fact>
      </dl>
      <div className="settings">
        <Field
          label="备份密码（可选）"
          hint="填了就导出 AES-GCM 加密备份（.json.enc）；恢复时必须输入同一密码，忘记无法找回"
        >
          <input
            className="input"
            type="password"
            autoComplete="new-password"
            placeholder="不填 = 明文备份"
            value={password}
            onChange={({ target }) => {
              setPassword(target.value);
              setRepeat("");
              setRepeatError("");
            }}
          />
        </Field>
        {password && (
          <Field label="再输入一次密码" error={repeatError}>
            <input
              className="input"
              type="password"
              autoComplete="new-password"
              value={repeat}
              onChange={({ target }) => {
                setRepeat(target.value);
                setRepeatError("");
              }}
            />
          </Field>
        )}
      </div>
      <div className="row">
        <Button kind="primary" icon="download" disabled={exporting.isSaving} onClick={exportBackup}>
          导出完整备份（JSON）
        </Button>
        <Button icon="layers" onClick={() => go("import")}>
          数据迁移（导入旧账）
        </Button>
        <Button icon="refresh" onClick={() => onOpen(isCloud ? "merge-shops" : "restore-backup")}>
          {isCloud ? "从备份合并导入（只补缺失）" : "从备份恢复"}
        </Button>
      </div>
      <p className="note">
        从别的记账软件搬过来？在「数据迁移」里按 客户 → 货品 → 期初预存 → 历史单据 → 期初应收 → 账户余额 的顺序导入；
        预演阶段不写库，写入后可按批次撤销。
      </p>
      {isCloud ? (
        <>
          <hr />
          <p className="note">联网版的账目以云端为准，由服务端每日自动备份（含图片），本机不再重复留档。</p>
          <p className="note">
            账目以云端为准，服务端每天自动备份；这里的导出只作一份可离线留存的副本，导出后建议再转存到微信、网盘或 U
            盘。
          </p>
        </>
      ) : (
        <>
          <OwnBackups />
          <p className="note">
            账目只保存在这台电脑上。请定期导出一份备份并转存到 U 盘或网盘——本机损坏或丢失时它是唯一的恢复来源。
          </p>
        </>
      )}
    </Card>
  );
}

const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <div>
    <dt>{label}</dt>
    <dd className="num">{children}</dd>
  </div>
);

const REMINDER_DAYS = 7;

const REMINDERS = [
  [3, "3 天"],
  [REMINDER_DAYS, "7 天（每周）"],
  [14, "14 天（半月）"],
  [30, "30 天（每月）"],
] as const;

/** What protects a ledger that lies on one computer only. */
function OwnBackups() {
  const { settings, updateSettings } = useApp();
  const { autoBackupOnStart, backupRemindDays } = settings;
  return (
    <div className="settings">
      <Switch
        label="启动时自动留档到本机"
        hint="每次打开软件自动把全量备份静默写入下面选的文件夹（不填就存到桌面），不需要手动操作"
        checked={autoBackupOnStart}
        onChange={(isOn) => updateSettings({ autoBackupOnStart: isOn })}
      />
      <p className="note">自动留档是明文 JSON；需要加密时，请在上方填写备份密码后手动导出加密备份。</p>
      <BackupFolder />
      <Switch
        label="备份超期提醒"
        hint="超过设定天数未导出备份时，登录后提醒一次；关闭后不再提示"
        checked={backupRemindDays > 0}
        onChange={(isOn) => updateSettings({ backupRemindDays: isOn ? REMINDER_DAYS : 0 })}
      />
      {backupRemindDays > 0 && (
        <SelectField
          label="超过多少天提醒"
          hint="建议 7 天（每周一次），太短会打扰，太长容易忘记"
          value={String(backupRemindDays)}
          onChange={(text) => updateSettings({ backupRemindDays: Number(text) })}
        >
          {REMINDERS.map(([days, label]) => (
            <option key={days} value={days}>
              {label}
            </option>
          ))}
        </SelectField>
      )}
    </div>
  );
}

function BackupFolder() {
  const { settings, updateSettings, toast } = useApp();
  const { backupDir } = settings;
  const [desktop, setDesktop] = useState("");
  const picking = useSaving();

  useEffect(() => {
    getDesktopDir().then(setDesktop, () => {});
  }, []);

  const pick = () =>
    picking.save(
      async () => {
        const folder = await pickDesktopFolder();
        if (folder && (await updateSettings({ backupDir: folder }))) toast(`自动备份将保存到：${folder}`);
      },
      (message) => `选择文件夹失败：${message}`,
    );

  return (
    <Field label="备份保存文件夹" hint="不填就存到桌面；自动备份是静默写入，不会弹「另存为」">
      <input
        className="input"
        readOnly
        aria-label="备份保存文件夹"
        placeholder={`默认：${desktop || "桌面"}`}
        title={backupDir || desktop || "默认：桌面"}
        value={backupDir}
      />
      {hasDesktopBridge() && (
        <Button disabled={picking.isSaving} onClick={pick}>
          {picking.isSaving ? "选择中…" : "选择文件夹"}
        </Button>
      )}
      {backupDir && <Button onClick={() => updateSettings({ backupDir: "" })}>恢复默认</Button>}
    </Field>
  );
}
