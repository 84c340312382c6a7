/*
 * Takes the owner from the assistant's waiting drafts to a decision on them. The role is checked
 * first, then the approval mode, and only then is the queue mounted with its requests. The queue
 * joins two sources: useApprovals brings the service's approvals page by page, and useDraftLogs
 * finds in the local log what a draft would write. The joined rows are sorted by urgency and
 * compared for duplicates. A click opens the dialog, whose callbacks close or update it and reload
 * the queue.
 */
import { useMemo, useState } from "react";
import type { HarnessApproval } from "../../cloud/ai/harness";
import { publishFilterHandoff } from "../../parts/handoff/filterHandoff";
import { useAssistantPage } from "../../parts/handoff/useAssistantPage";
import type { PageProps } from "../../parts/navigation";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { EmptyState } from "../../ui/EmptyState";
import { PageTip } from "../../ui/PageTip";
import { SearchInput } from "../../ui/SearchInput";
import { StatusTabs } from "../../ui/StatusTabs";
import { Tag } from "../../ui/Tag";
import { useNow } from "../../ui/useNow";
import { ApprovalDialog } from "./ApprovalDialog";
import {
  approvalSize,
  approvalSlaKey,
  approvalSlaText,
  levelLabel,
  QUEUES,
  type Queue,
  sizeLabel,
  statusLabel,
} from "./approvalTexts";
import "./approvals.css";
import { draftGist, findTwins } from "./draftContents";
import { useApprovalMode, useApprovals } from "./useApprovals";
import { type DraftLog, useDraftLogs } from "./useDraftLogs";

/** Drafts of the assistant that the owner looks through before they may be saved. */
export function Approvals({ go }: PageProps) {
  // Checked before OwnersApprovals is mounted, so that its hooks, which ask the service for the
  // mode and the queue, do not run for anybody else.
  const { isOwner } = useApp();
  return isOwner ? (
    <OwnersApprovals go={go} />
  ) : (
    <Card>
      <EmptyState icon="lock" text="只有店主可以查看审批复核队列" />
    </Card>
  );
}

function OwnersApprovals({ go }: Pick<PageProps, "go">) {
  // Empty means that no answer has come yet. Taken for "off", it would flash up the notice before
  // the queue. A first request that fails ends as "off"; any other word opens the queue.
  const mode = useApprovalMode();
  if (mode === "") return <p className="page muted">正在读取审批配置…</p>;
  return mode === "off" ? <ApprovalsOff go={go} /> : <ApprovalQueue />;
}

function ApprovalsOff({ go }: Pick<PageProps, "go">) {
  // The mode of the app, not the approval mode that the parent has read; here it only picks the
  // text.
  const { mode } = useApp();
  // Whoever looks for the orders that wait for approval reads this name in the menu first.
  const openOrders = () => {
    publishFilterHandoff("orders", { only: true, status: "pending" });
    go("orders");
  };
  const toOrders = <Button onClick={openOrders}>要审核单据，到「账目单据」</Button>;
  if (mode === "local") {
    return (
      <div className="page narrow">
        <Card>
          <EmptyState
            icon="lock"
            text="审批未开启。本地版不用审批：助手生成的改动由你当场核对，确认后才写入账本。"
            action={toOrders}
          />
        </Card>
      </div>
    );
  }
  return (
    <div className="page narrow">
      <Card>
        <EmptyState icon="lock" text="审批未开启。开启后，助手联网拟的草稿会先进入这里等你复核。" action={toOrders} />
      </Card>
      <Card>
        <p className="note">要用审批复核，请联系售后开通。开通后重新打开本页，就能看到等你复核的草稿。</p>
      </Card>
    </div>
  );
}

const TABS = Object.entries(QUEUES).map(([key, { label }]) => ({ key: key as Queue, label }));

function ApprovalQueue() {
  const list = useApprovals();
  const { queue, search, items, total, isLoading, chooseQueue, searchFor, showMore, reload } = list;
  const logOf = useDraftLogs();
  const [typed, setTyped] = useState("");
  // The whole approval is kept, not just its id, so the dialog can stay open when a reload drops
  // it from the queue.
  const [chosen, setChosen] = useState<HarnessApproval>();
  // As it is by now, where it still stands in the list.
  const opened = chosen && (items.find(({ id }) => id === chosen.id) ?? chosen);
  // Copied first, because sort would reorder the array held in the state of useApprovals. Equal
  // keys keep the service's order, as among decided approvals, which share the largest key. Only
  // loaded pages take part, so showMore may put a row above those already seen.
  const sorted = useMemo(() => [...items].sort((a, b) => approvalSlaKey(a) - approvalSlaKey(b)), [items]);
  // logOf builds a new object on each call, and twins are looked up by identity. The same log
  // therefore has to go to findTwins and to the row; one built anew in the row would not match.
  const rows = sorted.map((approval) => ({ approval, log: logOf(approval) }));
  const twins = findTwins(rows.map(({ log }) => log));
  useNow(); // the time that is left is drawn anew

  useAssistantPage("approvals", {
    filters: { status: queue },
    search: search.trim() || undefined,
    openModal: opened && { kind: "approval-detail", dirty: false },
    ability: { actions: ["navigate"] },
  });

  return (
    <div className="page fill approvals">
      <section className="card list">
        <div className="list-head">
          <StatusTabs ariaLabel="审批队列" tabs={TABS} value={queue} onChange={chooseQueue} />
          <form
            className="tool-bar"
            onSubmit={(event) => {
              event.preventDefault();
              searchFor(typed);
            }}
          >
            <SearchInput value={typed} onChange={setTyped} placeholder="搜草稿号 / traceId / 发起人" />
            <Button type="submit">查询</Button>
            <Button
              onClick={() => {
                setTyped("");
                searchFor("");
              }}
            >
              重置
            </Button>
          </form>
          <small className="tool-bar-end muted">共 {total} 条</small>
        </div>
        <div className="list-scroll">
          {items.length === 0 && isLoading && <p className="load-more">加载中…</p>}
          {items.length === 0 && !isLoading && <EmptyState icon="lock" text={QUEUES[queue].empty} />}
          {rows.map(({ approval, log }) => (
            <ApprovalRow
              key={approval.id}
              approval={approval}
              log={log}
              hasTwin={twins.has(log)}
              onOpen={() => setChosen(approval)}
            />
          ))}
          {items.length < total && (
            <p className="load-more">
              <Button disabled={isLoading} onClick={showMore}>
                {isLoading ? "加载中…" : `再显示一些（还有 ${total - items.length} 条）`}
              </Button>
            </p>
          )}
        </div>
      </section>
      <PageTip text="只有助手联网拟的草稿要你批准；员工自己填的、用助手「生成草稿」改的会直接保存，可到「操作日志」查看。" />
      {opened && (
        <ApprovalDialog
          approval={opened}
          log={logOf(opened)}
          onClose={() => setChosen(undefined)}
          onDecided={() => {
            // Has to be cleared: opened falls back to chosen, so the dialog would stay even after
            // the approval has left the list.
            setChosen(undefined);
            reload();
          }}
          onOvertaken={(found) => {
            // Keeps the dialog open with the version that was found. While the list holds the same
            // id, the list's version is the one shown.
            setChosen(found);
            reload();
          }}
        />
      )}
    </div>
  );
}

interface ApprovalRowProps {
  approval: HarnessApproval;
  log: DraftLog;
  hasTwin: boolean;
  onOpen: () => void;
}

function ApprovalRow({ approval, log, hasTwin, onOpen }: ApprovalRowProps) {
  const { subject, order, contents, departures, askedAt } = log;
  const { requesterName, level, escalatedAt, draftId, traceId, draftType } = approval;
  const { amountBand, rowCount } = approvalSize(approval);
  // For a draft that changes something, whom is empty and the title relies on the order's
  // customer. Without contents in the log both parts are empty, and the amount band stands in.
  const { whom, what } = draftGist(contents);
  // False and empty parts drop out when joined. The row count is tested by its type, since a plain
  // truth test would lose a 0.
  const facts = [
    what || (amountBand && `${sizeLabel(draftType)} ${amountBand} 元`),
    typeof rowCount === "number" && `${rowCount} 行`,
    statusLabel(log.status),
    departures.length > 0 && "批准后改过",
    hasTwin && "还有一条一样的，别批两次",
    approvalSlaText(approval),
    escalatedAt && "已超时升级",
  ];
  return (
    <button type="button" className="approval" onClick={onOpen}>
      <b>{[subject, order?.code, order?.customerName || whom, requesterName].filter(Boolean).join(" · ")}</b>
      <span>{facts.filter(Boolean).join(" · ")}</span>
      {level === "manual" ? <Tag tone="warn">{levelLabel(level)}</Tag> : <Tag quiet>{levelLabel(level)}</Tag>}
      <small>{[askedAt, draftId, traceId].filter(Boolean).join(" · ")}</small>
    </button>
  );
}
