import { useState } from "react";
import { decideHarnessApproval, getHarnessApproval, type HarnessApproval } from "../../cloud/ai/harness";
import { formatServiceTime } from "../../core/basics/dates";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { FormModal } from "../../ui/FormModal";
import { Notice } from "../../ui/Notice";
import { Tag } from "../../ui/Tag";
import { TextField } from "../../ui/TextField";
import {
  approvalFieldSummary,
  approvalSize,
  approvalSlaText,
  DECISIONS,
  type Decision,
  deltaText,
  levelLabel,
  severityLabel,
  sizeLabel,
  statusLabel,
  valueClassLabel,
} from "./approvalTexts";
import type { DraftContent } from "./draftContents";
import type { DraftLog } from "./useDraftLogs";

const MOST_CHARACTERS = 200;

interface ApprovalDialogProps {
  approval: HarnessApproval;
  log: DraftLog;
  onClose: () => void;
  onDecided: () => void;
  /** It stands otherwise by now than it was shown. */
  onOvertaken: (approval: HarnessApproval) => void;
}

const OUTCOMES = { approve: "approved", reject: "rejected", revoke: "revoked", resolve: "approved" } as const;

/** What the service tells of a draft, and the owner's decision about it. */
export function ApprovalDialog({ approval, log, onClose, onDecided, onOvertaken }: ApprovalDialogProps) {
  const { currentUser, toast, recordAssistantAudit } = useApp();
  const { isSaving, save } = useSaving();
  const [reason, setReason] = useState("");
  const [selfReason, setSelfReason] = useState("");
  const { id, level, requesterId, requesterName, approverName, approveReason } = approval;
  const { contents, departures, subject, order, status } = log;
  const isPending = status === "pending";
  const isManual = level === "manual";
  const isOwn = requesterId !== undefined && requesterId === currentUser?.id;
  const needsSelfReason = isPending && !isManual && isOwn;

  const decide = async (decision: Decision) => {
    const label = DECISIONS[decision];
    const body = {
      ...(reason.trim() && { reason: reason.trim() }),
      ...(selfReason.trim() && { selfApproveReason: selfReason.trim() }),
    };
    const send = async () => {
      try {
        await decideHarnessApproval(id, decision, body);
      } catch (error) {
        const found = await getHarnessApproval(id).catch(() => undefined);
        // The answer to an earlier press was lost.
        if (found?.status === OUTCOMES[decision]) return;
        if (found && found.status !== "pending") onOvertaken(found);
        if (found?.status === "expired") throw new Error("已经过期，请让对方重新提交");
        throw error;
      }
    };
    const isDecided = await save(send, (message) => `${label}失败：${message}`);
    if (!isDecided) return;
    toast(`已${label}`, "info");
    // It reaches whoever asked with the next sync, which then looks for the answer.
    recordAssistantAudit({
      summary: [
        `审批${label}：${[`${subject}草稿`, order?.code, requesterName].filter(Boolean).join(" · ")}`,
        reason.trim(),
      ]
        .filter(Boolean)
        .join("｜"),
      entityId: id,
      entityLabel: "高级助手 · 审批",
      approvalId: id,
    });
    onDecided();
  };

  const decision = (name: Decision, isBlocked = false) => (
    <Button
      kind={name === "approve" || name === "resolve" ? "primary" : undefined}
      disabled={isSaving || isBlocked}
      onClick={() => decide(name)}
    >
      {DECISIONS[name]}
    </Button>
  );

  return (
    <FormModal
      title="审批详情"
      onClose={onClose}
      footer={
        <>
          {isPending && !isManual && decision("approve", needsSelfReason && !selfReason.trim())}
          {isPending && !isManual && decision("reject")}
          {isPending && isManual && decision("resolve", !reason.trim())}
          {isPending && isOwn && decision("revoke")}
          <Button onClick={onClose}>关闭</Button>
        </>
      }
    >
      <div className="approval-details">
        <Facts approval={approval} log={log} />
        {contents.some(({ now }) => now) && (
          <Notice tone="warn">提交之后，这张单又改过。批准前先看看下面的「现在」。</Notice>
        )}
        {departures.length > 0 && (
          <>
            <Notice tone="warn">批准后改过，与批准的不同。请核对，不对就找改的人改回。</Notice>
            <Contents title="批准的 → 实际记的" contents={departures} />
          </>
        )}
        {contents.length > 0 && (
          <Contents title={status === "applied" ? "批准的内容" : "将要写入的内容"} contents={contents} />
        )}
        <FieldList approval={approval} isTold={contents.length > 0} />
        {isPending && (
          <TextField
            label={isManual ? "处理说明（必填）" : "审批意见（选填）"}
            rows={3}
            placeholder={isManual ? "线下怎么处理的、依据是什么" : "可不填"}
            maxLength={MOST_CHARACTERS}
            value={reason}
            onChange={setReason}
          />
        )}
        {needsSelfReason && (
          <TextField
            label="店主自审原因（必填）"
            placeholder="单店自审必须留痕"
            maxLength={MOST_CHARACTERS}
            value={selfReason}
            onChange={setSelfReason}
          />
        )}
        {approverName && (
          <p>
            审批人：{approverName}
            {approveReason && ` · ${approveReason}`}
          </p>
        )}
      </div>
    </FormModal>
  );
}

function Facts({ approval, log: { subject, order, status } }: Pick<ApprovalDialogProps, "approval" | "log">) {
  const { requesterName, level, draftId, traceId, slaDueAt, expiresAt, draftType } = approval;
  const { amountBand, rowCount } = approvalSize(approval);
  const redline = (approval.redline ?? []).map(({ code }) => code);
  return (
    <>
      <p>
        <b>{[subject, order?.code, order?.customerName].filter(Boolean).join(" · ")}</b> · {requesterName} ·{" "}
        {statusLabel(status)}
      </p>
      <p>
        {sizeLabel(draftType)}分档 {amountBand || "—"} 元 · 行数 {rowCount ?? "—"} · {levelLabel(level)}
      </p>
      <p className="muted">
        草稿 {draftId} · trace {traceId}
      </p>
      {slaDueAt && (
        <p className="muted">
          SLA {approvalSlaText(approval) || "已结束"} · 到期 {formatServiceTime(expiresAt)}
        </p>
      )}
      {!slaDueAt && expiresAt && status === "pending" && (
        <p>请在 {formatServiceTime(expiresAt)} 前处理，过期要重新提交</p>
      )}
      {!slaDueAt && expiresAt && status === "approved" && <p>{formatServiceTime(expiresAt)} 前没有记账就作废</p>}
      {redline.length > 0 && <Notice tone="warn">红线：{redline.join("、")}</Notice>}
    </>
  );
}

const Contents = ({ title, contents }: { title: string; contents: readonly DraftContent[] }) => (
  <section className="contents">
    <h4>{title}</h4>
    <ul>
      {contents.map(({ label, from, to, now }, index) => (
        <li key={index}>
          <span className="muted">{label}</span>
          <span>
            {from && `${from} → `}
            <b>{to}</b>
            {now && <em>现在：{now}</em>}
          </span>
        </li>
      ))}
    </ul>
  </section>
);

/** `isTold`: the values themselves stand above, and only what needs care is worth a look here. */
function FieldList({ approval: { diff }, isTold }: Pick<ApprovalDialogProps, "approval"> & { isTold: boolean }) {
  const fields = approvalFieldSummary(diff);
  const needsCare = fields.some(({ severity }) => SEVERITY_TONES[severity]);
  return (
    <details key={String(isTold)} open={!isTold || needsCare}>
      <summary>字段摘要</summary>
      {fields.length === 0 && <p className="muted">尚未回填字段摘要</p>}
      <ul>
        {fields.map(({ key, label, fromClass, toClass, deltaPct, severity }) => (
          <li key={key}>
            <span>{label}</span>
            <span className="muted">
              {valueClassLabel(fromClass)} → {valueClassLabel(toClass)}
            </span>
            <span className="num">{deltaPct !== undefined && deltaText(deltaPct)}</span>
            <Severity severity={severity} />
          </li>
        ))}
      </ul>
    </details>
  );
}

const SEVERITY_TONES: Readonly<Record<string, "bad" | "warn">> = { danger: "bad", attention: "warn" };

const Severity = ({ severity }: { severity: string }) => {
  const tone = SEVERITY_TONES[severity];
  return (
    <Tag tone={tone} quiet={!tone}>
      {severityLabel(severity)}
    </Tag>
  );
};
