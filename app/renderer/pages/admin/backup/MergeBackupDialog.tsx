import { type ReactNode, useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { messageOf } from "../../../core/basics/texts";
import type { MergePlan } from "../../../local/backup/mergePlan";
import {
  countBackupRecords,
  NO_CLOUD_ACCOUNTS,
  type ParsedBackup,
  parseBackupText,
} from "../../../local/backup/reader";
import type { MergeResult } from "../../../state/backupMerge";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { FileButton } from "../../../ui/FileButton";
import { Modal } from "../../../ui/Modal";
import { Notice } from "../../../ui/Notice";
import { ProgressBar } from "../../../ui/ProgressBar";
import "./backup.css";
import { tellMergeFaults } from "./mergeWarnings";
import { OtherShopWarning } from "./OtherShopWarning";
import { readText } from "./restoring";

const MOST_ERRORS = 10;

type Progress = { done: number; total: number; label: string };

type MergeStep =
  | { name: "pick" }
  | { name: "preview"; backup: ParsedBackup; plan: MergePlan }
  | { name: "running"; progress?: Progress }
  | { name: "done"; result: MergeResult };

/** Adds to the cloud shop what a backup holds and the shop lacks. */
export function MergeBackupDialog({ onClose }: { onClose: () => void }) {
  const { previewMerge, mergeBackup } = useApp();
  const [step, setStep] = useState<MergeStep>({ name: "pick" });
  const [fileName, setFileName] = useState("");
  const [isReading, setReading] = useState(false);
  const [error, setError] = useState("");

  const preview = (backup: ParsedBackup) => setStep({ name: "preview", backup, plan: previewMerge(backup.data) });

  const chooseFile = async (file: File) => {
    setFileName(file.name);
    setError("");
    setReading(true);
    try {
      const reading = await parseBackupText(await readText(file));
      if (reading.ok) preview(reading.backup);
      else setError(reading.error);
    } catch (failure) {
      setError(messageOf(failure));
    }
    setReading(false);
  };

  const merge = async (backup: ParsedBackup) => {
    setError("");
    setStep({ name: "running" });
    try {
      const result = await mergeBackup(backup.data, (progress) => setStep({ name: "running", progress }));
      setStep({ name: "done", result });
    } catch (failure) {
      setError(messageOf(failure));
      // Some records may have been written: what is left to add is counted anew.
      preview(backup);
    }
  };

  let footer: ReactNode;
  if (step.name === "preview") {
    const { totalAdd, catalog } = step.plan;
    const changes = [
      totalAdd > 0 && `新增 ${totalAdd} 条`,
      catalog.taken.size > 0 && `更新 ${catalog.taken.size} 项价目`,
    ].filter(Boolean);
    footer = (
      <Button kind="primary" disabled={changes.length === 0} onClick={() => merge(step.backup)}>
        {changes.length > 0 ? `确认${changes.join("，")}` : "没有需要新增的记录"}
      </Button>
    );
  } else if (step.name === "done") {
    footer = (
      <Button kind="primary" onClick={onClose}>
        完成
      </Button>
    );
  }

  return (
    <Modal title="从备份合并导入（只补缺失）" onClose={onClose} footer={footer}>
      <div className="stack">
        {step.name === "pick" && (
          <>
            <p>
              选一个Corvane备份 JSON（本地两版或联网版导出的都行）。系统会和当前云端店逐条比对，
              <b>只新增云端没有的记录，绝不修改、绝不删除云端已有数据</b>
              ；只有云端还没改过的系统价目，会换成备份里的单价、成本、单位和库存。
            </p>
            <p className="muted">
              不迁移：投标主体、三方报价包、员工账号、店铺设置、单据计数器、图片素材、审计日志、导入批次。 单据按记录 ID
              判重，同名但 ID 不同的客户 / 货品会各成一条。
            </p>
            <div className="row">
              <FileButton
                kind="primary"
                icon="file"
                accept=".json,application/json"
                disabled={isReading}
                onFiles={([file]) => file && chooseFile(file)}
              >
                {isReading ? "正在读取…" : "选择备份文件"}
              </FileButton>
              <span className="muted">{fileName}</span>
            </div>
          </>
        )}
        {step.name === "preview" && <MergePreview backup={step.backup} plan={step.plan} />}
        {step.name === "running" && <MergeProgress progress={step.progress} />}
        {step.name === "done" && <MergeOutcome result={step.result} />}
        {error && <Notice tone="bad">{error}</Notice>}
      </div>
    </Modal>
  );
}

function MergePreview({ backup, plan }: { backup: ParsedBackup; plan: MergePlan }) {
  const { offline, orders, accounts } = useApp();
  const { meta, data } = backup;
  // The shop's own accounts stay as they are.
  const ofFile = backup.warnings.filter((warning) => warning !== NO_CLOUD_ACCOUNTS);
  const warnings = [...ofFile, ...tellMergeFaults(plan, data, { orders, accounts })];
  const counts = countBackupRecords(data);
  return (
    <>
      <p>
        备份导出于 {meta.exportedAt || "未知时间"}
        {meta.appVersion && `（v${meta.appVersion}）`}： 单据 {counts.orders} 张 / 客户 {counts.customers} / 货品{" "}
        {counts.products} / 金额合计 {formatMoney(counts.totalAmount)}。
      </p>
      <OtherShopWarning data={data} />
      {warnings.map((warning) => (
        <p key={warning} className="warn">
          · {warning}
        </p>
      ))}
      <div className="table-wrap">
        <table className="data">
          <thead>
            <tr>
              <th>类别</th>
              <th className="num">将新增</th>
              <th className="num">云端已有（跳过）</th>
              <th className="num">无效</th>
            </tr>
          </thead>
          <tbody>
            {plan.tables.map(({ entity, label, add, skipped, invalid }) => (
              <tr key={entity}>
                <td>{label}</td>
                <td className="num">{add.length}</td>
                <td className="num">{skipped}</td>
                <td className="num">{invalid || "—"}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
      <CatalogChanges {...plan.catalog} />
      <p className="muted">
        共新增 {plan.totalAdd} 条、跳过 {plan.totalSkipped} 条。 写入按「档案 / 账户 → 预存 → 单据」顺序进行；
        {offline ? "断网时会进待发队列，联网后自动补传。" : "断网时会停下，联网后重新导入即可接着写。"}
      </p>
    </>
  );
}

const CatalogChanges = ({ taken, kept }: MergePlan["catalog"]) =>
  (taken.size > 0 || kept > 0) && (
    <p>
      系统价目：<b>{taken.size}</b> 项换成备份里的单价、成本、单位和库存；<b>{kept}</b>{" "}
      项云端已改过、与备份不同，保持云端的。
    </p>
  );

const MergeProgress = ({ progress }: { progress: Progress | undefined }) => (
  <>
    <p>正在写入：{progress ? `${progress.label} ${progress.done} / ${progress.total}` : "准备中…"}</p>
    <ProgressBar label="合并进度" done={progress?.done ?? 0} total={progress?.total || 1} />
    <p className="muted">请保持软件打开；中断后已写入的记录会保留，重新导入会自动跳过。</p>
  </>
);

function MergeOutcome({ result: { added, skipped, failed, errors, plan } }: { result: MergeResult }) {
  const prices = plan.catalog.taken.size;
  return (
    <>
      <p role="status">
        合并完成：<b>新增 {added}</b> 条，云端已有跳过 <b>{skipped}</b> 条{failed > 0 && `，失败 ${failed} 条`}
        {prices > 0 && `，更新系统价目 ${prices} 项`}。
      </p>
      <p className="muted">
        {added + prices > 0
          ? "数据已同步；若列表还没更新，退出重进当前页面或稍等一次自动同步。"
          : "没有新增记录：这个备份里的数据云端都已经有了。"}
      </p>
      {errors.length > 0 && (
        <Notice tone="bad">
          {errors.slice(0, MOST_ERRORS).map((error, index) => (
            <p key={index}>{error}</p>
          ))}
          {errors.length > MOST_ERRORS && <p>…另有 {errors.length - MOST_ERRORS} 条</p>}
        </Notice>
      )}
    </>
  );
}
