/*
 * Lists the companies that can quote in a bid, warns about their certificates, and opens the
 * editor or the delete dialog over the list. The records from useApp are narrowed to those with
 * alerts if the user asks for it, then sorted, then handed to useRecordList, whose visible part
 * fills the table. The current day feeds both the alerts and the columns. Editing starts from a
 * row, from a button for a new entity, or from an id left in windowStore, and all of these end in
 * the same open function of useSubjectEditor.
 */
import { useCallback, useEffect, useEffectEvent, useMemo, useState } from "react";
import { datePart } from "../../../core/basics/dates";
import { windowStore } from "../../../core/basics/deviceStore";
import { BID_SUBJECT_FOCUS_KEY, newBidSubject } from "../../../core/bids/bidSubjects";
import { type CertAlertSummary, certAlertSummary, certAlertText } from "../../../core/bids/certAlerts";
import type { BidSubject } from "../../../core/records/bids";
import { ListHead } from "../../../parts/list/ListHead";
import { useRecordList } from "../../../parts/list/useRecordList";
import { useRecordEditor } from "../../../parts/useRecordEditor";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { Notice } from "../../../ui/Notice";
import { useColumnsInSight, widthOf } from "../../../ui/table/columnsInSight";
import { DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { useNow } from "../../../ui/useNow";
import { DeleteSubjectDialog } from "./DeleteSubjectDialog";
import { SubjectEditor } from "./SubjectEditor";
import { subjectColumns } from "./subjectColumns";
import { nameOf, SUBJECT_LIST, sortSubjects } from "./subjectList";
import "./subjects.css";
import { useCertificatePictures } from "./useCertificatePictures";

/** In rem, what the name of a company needs. */
const LEAST_NAME = 17;

/** The companies that quote under their own letterheads, with their certificates. */
export function BidSubjects() {
  const { bidSubjects, can, writeBlockReason } = useApp();
  // Cut down to the day, so that the memos below are worked out again when the date changes and
  // not whenever the time does.
  const today = datePart(useNow());
  const alerts = useMemo(() => certAlertSummary(bidSubjects, today), [bidSubjects, today]);
  const [onlyAlerts, setOnlyAlerts] = useState(false);
  // With the last alert the button goes that would show all of them again.
  if (onlyAlerts && alerts.items.length === 0) setOnlyAlerts(false);
  const listed = useMemo(() => {
    // Alerts belong to certificates, so one entity can have several. The set lists it once: three
    // alerts on two entities leave two rows.
    const alarming = new Set(alerts.items.map(({ subjectId }) => subjectId));
    return sortSubjects(onlyAlerts ? bidSubjects.filter(({ id }) => alarming.has(id)) : bidSubjects);
  }, [bidSubjects, alerts, onlyAlerts]);
  const list = useRecordList(SUBJECT_LIST, listed);
  const { paged } = list;

  const { editor, open, edit } = useSubjectEditor();
  // Kept by the page and not by the editor, which is mounted anew under the key of each opening.
  // Uploads and readings therefore outlast an editor that is closed.
  const pictures = useCertificatePictures();
  const [deleted, setDeleted] = useState<BidSubject | null>(null);
  // Without this right the columns get no delete handler at all, and the dialog below has nothing
  // that could open it.
  const mayDelete = can("deleteRecords");
  const allColumns = useMemo(
    () =>
      subjectColumns(today, {
        writeBlock: writeBlockReason,
        onEdit: edit,
        onDelete: mayDelete ? setDeleted : undefined,
      }),
    [today, writeBlockReason, edit, mayDelete],
  );
  const columns = useColumnsInSight(allColumns);

  // The empty table looks at all entities, not at the listed ones. A search without a hit says
  // that nothing matches, and only a shop without any entity is invited to enter its first.
  return (
    <div className="page fill bid-subjects">
      {alerts.items.length > 0 && (
        <Alerts alerts={alerts} isNarrowed={onlyAlerts} onToggle={() => setOnlyAlerts(!onlyAlerts)} />
      )}
      <Notice icon="shield">
        三家比价里的「一家」。证照图片只存在本店素材库；身份证号与银行账号属敏感信息，列表只显示后 4 位，
        员工账号即使被授予「三方报价与拟合同」也看不到完整值。只录入自己名下、或书面委托本店代做材料的公司；同一老板的几家公司不能充当互相竞争的三家。
      </Notice>
      <section className="card list">
        <ListHead list={list} page="bidSubjects" placeholder="搜索主体名称 / 信用代码 / 法人">
          <Button kind="primary" icon="plus" onClick={() => open(newBidSubject())}>
            新增主体
          </Button>
        </ListHead>
        <ListScroll shownBy={`${onlyAlerts} ${list.shownBy}`} columnsWidth={widthOf(columns, LEAST_NAME)}>
          <DataTable
            columns={columns}
            rows={paged.visible}
            empty={{
              icon: "shield",
              text:
                bidSubjects.length > 0
                  ? "没有匹配的主体"
                  : "还没有录入主体：先录三家公司的抬头与证照，再去建三方报价包",
              action: bidSubjects.length === 0 && <Button onClick={() => open(newBidSubject())}>录入第一家主体</Button>,
            }}
          />
          <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="家主体" />
        </ListScroll>
      </section>
      {editor && <SubjectEditor key={editor.opening} editor={editor} pictures={pictures} />}
      {deleted && <DeleteSubjectDialog subject={deleted} onClose={() => setDeleted(null)} />}
    </div>
  );
}

/** Opens entities for editing, also the one that another page has sent the user to. */
function useSubjectEditor() {
  const { bidSubjects, isOwner, recordAssistantAudit } = useApp();
  const { editor, open } = useRecordEditor("bid_subjects");

  // Has to keep its identity between renders, since the memo of the columns depends on it.
  const edit = useCallback(
    (subject: BidSubject) => {
      // An owner who opens an entity with an identity number or a bank account leaves an entry in
      // the audit log. The entry names the entity, or its id if it has no name, and leaves the
      // numbers themselves out.
      const { id, legalIdNo, bankAccount } = subject;
      if (isOwner && (legalIdNo || bankAccount)) {
        recordAssistantAudit({
          summary: `查看投标主体敏感信息（法人身份证号 / 银行账号）：${nameOf(subject) || id}`,
          entityId: id,
          entityLabel: "投标主体",
        });
      }
      open(subject, subject);
    },
    [isOwner, recordAssistantAudit, open],
  );

  // As an effect event it sees the newest open function without making the effect depend on it.
  const openSent = useEffectEvent((subjects: readonly BidSubject[]) => {
    const id = windowStore.read(BID_SUBJECT_FOCUS_KEY);
    const sent = subjects.find((subject) => subject.id === id);
    // The id stays in the store when no entity matches, so a list that arrives later can still
    // find it.
    if (!sent) return;
    // Taken away once it is used: the effect runs at every change of the records, and an id left
    // behind would open the editor again.
    windowStore.remove(BID_SUBJECT_FOCUS_KEY);
    open(sent, sent);
  });
  useEffect(() => openSent(bidSubjects), [bidSubjects]);
  return { editor, open, edit };
}

/**
 * Of five alerts, three are written out and a last line says that 2 more exist.
 */
const MOST_ALERTS = 3;

interface AlertsProps {
  alerts: CertAlertSummary;
  isNarrowed: boolean;
  onToggle: () => void;
}

const Alerts = ({ alerts, isNarrowed, onToggle }: AlertsProps) => (
  <div role="status">
    <Notice
      tone="warn"
      title="证照提醒"
      actions={
        <Button small onClick={onToggle}>
          {isNarrowed ? "显示全部主体" : "只看有问题的"}
        </Button>
      }
    >
      {certAlertText(alerts)}
      <ul>
        {alerts.items.slice(0, MOST_ALERTS).map(({ certId, subjectName, text }) => (
          <li key={certId}>
            {subjectName} · {text}
          </li>
        ))}
        {alerts.items.length > MOST_ALERTS && <li>还有 {alerts.items.length - MOST_ALERTS} 条…</li>}
      </ul>
    </Notice>
  </div>
);
