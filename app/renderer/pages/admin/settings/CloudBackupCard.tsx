import { useState } from "react";
import { type RestoreRequest, submitRestoreRequest } from "../../../cloud/serverOperations";
import { formatServiceTime, isSoundDay, wrongDayText } from "../../../core/basics/dates";
import { messageOf } from "../../../core/basics/texts";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { DateField } from "../../../ui/DateField";
import { Notice } from "../../../ui/Notice";
import { TextField } from "../../../ui/TextField";
import { type CloudBackup, describeBackupAge, describeBackupTime } from "./useCloudBackup";

const STATUS_LABELS: Record<RestoreRequest["status"], string> = {
  pending: "待运营审批",
  approved: "已批准，等待执行",
  executing: "正在恢复",
  done: "恢复完成",
  rejected: "已拒绝",
  failed: "恢复失败",
};
const labelOf = ({ status }: RestoreRequest) => STATUS_LABELS[status] ?? status;

const SHOWN_REQUESTS = 3;
const REASON_MIN_LENGTH = 5;

/** How fresh the service's backup is, and how the owner asks for one back. */
export function CloudBackupCard({ backup }: { backup: CloudBackup }) {
  const { isOwner } = useApp();
  const { status, requests } = backup;
  const drill = status?.lastDrillAt
    ? `${formatServiceTime(status.lastDrillAt)}（${status.lastDrillOk ? "通过" : "未通过"}）`
    : "暂无演练记录";
  return (
    <Card icon="shield" title="云端备份与恢复" note={`RPO ≤ ${status?.rpoHours ?? 24} 小时`}>
      <dl className="facts">
        <div>
          <dt>最近一次成功备份</dt>
          <dd className="num">{describeBackupTime(status)}</dd>
        </div>
        <div>
          <dt>备份年龄</dt>
          <dd className="num">{describeBackupAge(status)}</dd>
        </div>
        <div>
          <dt>最近恢复演练</dt>
          <dd className="num">{drill}</dd>
        </div>
      </dl>
      <p>
        账目以云端为准，服务端每天自动备份（含图片）。如需从备份恢复，请提交申请：恢复<b>不会覆盖当前店</b>
        ，运营核对后恢复到一家<b>新店</b>；备份来源的店保留只读 7 天。
      </p>
      {requests.length > 0 && <Requests requests={requests.slice(0, SHOWN_REQUESTS)} />}
      {status?.openRequest && (
        <Notice>
          已有一条恢复申请在处理中（{labelOf(status.openRequest)}）。
          运营会按申请里的联系方式与你确认，处理完成前不需要重复提交。
        </Notice>
      )}
      {!status?.openRequest && isOwner && <RequestForm onSent={backup.add} />}
      {!status?.openRequest && !isOwner && <p className="note">只有店主可以申请云端恢复；员工请联系店主处理。</p>}
    </Card>
  );
}

const Requests = ({ requests }: { requests: readonly RestoreRequest[] }) => (
  <div className="restore-requests">
    <h3>最近申请</h3>
    {requests.map((request) => (
      <div key={request.id} className="sum">
        <span title={request.reason}>
          {formatServiceTime(request.createdAt)} · {request.reason.slice(0, 30)}
        </span>
        <span>
          {labelOf(request)}
          {request.targetShopName && ` · 新店：${request.targetShopName}`}
          {request.rejectReason && ` · ${request.rejectReason}`}
        </span>
      </div>
    ))}
  </div>
);

const EMPTY = { reason: "", targetName: "", expectedAt: "" };

function RequestForm({ onSent }: { onSent: (request: RestoreRequest) => void }) {
  const [form, setForm] = useState(EMPTY);
  const [error, setError] = useState("");
  const [info, setInfo] = useState("");
  const [isSending, setSending] = useState(false);
  const edit = (change: Partial<typeof EMPTY>) => setForm((typed) => ({ ...typed, ...change }));

  const submit = async () => {
    const reason = form.reason.trim();
    setInfo("");
    if (reason.length < REASON_MIN_LENGTH) return setError("请把情况写清楚一些（至少 5 个字）");
    if (form.expectedAt && !isSoundDay(form.expectedAt)) return setError(wrongDayText("期望完成时间"));
    setError("");
    setSending(true);
    try {
      const request = await submitRestoreRequest({
        reason,
        targetName: form.targetName.trim() || undefined,
        expectedAt: form.expectedAt ? new Date(form.expectedAt.replace(" ", "T")).toISOString() : undefined,
      });
      setInfo("恢复申请已提交，运营会核对备份后联系你；不会覆盖当前店，恢复会建一家新店");
      setForm(EMPTY);
      onSent(request);
    } catch (failure) {
      setError(messageOf(failure));
    }
    setSending(false);
  };

  return (
    <>
      <div className="settings">
        <TextField
          label="遇到什么问题需要恢复"
          hint="写清楚现象与时间，运营会先核对备份再处理"
          rows={3}
          placeholder="例如：误删了 10 月的单据，客户对账时发现少了 3 单"
          value={form.reason}
          onChange={(reason) => edit({ reason })}
        />
        <TextField
          label="新店名称（可空）"
          placeholder="如：某某店（恢复）"
          value={form.targetName}
          onChange={(targetName) => edit({ targetName })}
        />
        <DateField
          label="期望完成时间（可空）"
          withTime
          optional
          value={form.expectedAt}
          onChange={(expectedAt) => edit({ expectedAt })}
        />
      </div>
      <div className="save-bar">
        {error && (
          <span className="bad" role="alert">
            {error}
          </span>
        )}
        {info && (
          <span className="ok" role="status">
            {info}
          </span>
        )}
        <Button disabled={isSending} onClick={submit}>
          {isSending ? "提交中…" : "申请云端恢复"}
        </Button>
      </div>
    </>
  );
}
