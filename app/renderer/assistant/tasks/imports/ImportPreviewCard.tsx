/*
 * Shows one sheet inside the conversation as a card: the detected kind, the figures of its plan,
 * the columns read and left out, and the buttons to write it or take it back. Everything shown
 * derives from the preview passed in; apart from whether the undo dialog is open, the card holds
 * no state and reports presses through callbacks. The preview's status decides which parts appear,
 * and a batch on it locks the kind, since writing may have begun. Missing required columns both
 * raise a message and hold back the confirm button.
 */
import { useState } from "react";
import { formatMoney } from "../../../core/basics/numbers";
import { findWantedTable } from "../../../core/reading/pastedTable";
import type { Money } from "../../../core/records/common";
import { IMPORT_KIND_LABELS, type ImportKind } from "../../../core/vocabulary";
import { sheetsFor } from "../../../documents/imports/migration/importTable";
import { IMPORT_KIND_ORDER, IMPORT_KINDS } from "../../../documents/imports/migration/kinds";
import { prepaidSum } from "../../../documents/imports/migration/preview";
import { leftOutHeaders } from "../../../documents/imports/migration/unreadMoney";
import { UndoImportDialog } from "../../../parts/imports/UndoImportDialog";
import { mayOpen } from "../../../parts/navigation";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Slip } from "../../slips/Slip";
import { canImportKind, canUndoImport, importRecordCount } from "./chatImport";
import { missingRequiredColumns } from "./detectKind";
import type { ChatImportPreview } from "./importRecords";
import "./importPreviewCard.css";

/**
 * While busy is true the kind chips and the confirm, undo and cancel buttons are disabled; the
 * button to the import page stays usable. All callbacks except onKind are handed on unchanged to
 * Presses.
 */
interface ImportPreviewCardProps {
  preview: ChatImportPreview;
  busy: boolean;
  onKind: (kind: ImportKind) => void;
  onConfirm: () => void;
  onDismiss: () => void;
  /**
   * A promise, because the undo dialog stays open until it settles.
   */
  onUndo: () => Promise<void>;
  onOpenPage: () => void;
}

/** A sheet that was put into the conversation: what it holds, what it would write, and the press that writes it. */
export function ImportPreviewCard({ preview, busy, onKind, ...presses }: ImportPreviewCardProps) {
  const { can } = useApp();
  const { fileName, kind, plan, status, error, progress, sourceNote } = preview;
  // A table that reports no unread sheets gives an empty list, so the length check further down
  // needs no guard.
  const { sheetName, rows, unread = [] } = sheetsFor(kind, preview.table);
  const isOpen = status === "preview";
  // What a batch has begun to write stays what it is.
  const isEditable = isOpen && !busy && !preview.batch;
  // Worked out from the mapping on each render, so another kind or mapping updates the message and
  // the confirm button together.
  const missing = missingRequiredColumns(kind, preview.mapping);
  const label = IMPORT_KIND_LABELS[kind];
  // False while the card is locked and undefined without a close rival; either way no warning is
  // drawn.
  const other = isEditable && findRival(preview);
  return (
    <Slip
      icon="file"
      title={fileName}
      detail={`· ${sheetName || "未命名工作表"} · ${rows.length} 行`}
      state={isOpen || status === "importing" ? undefined : "over"}
      className="sheet-import"
    >
      <fieldset className="slip-part row" aria-label="数据类型">
        <span className="muted">识别为</span>
        {IMPORT_KIND_ORDER.map((each) => (
          <button
            key={each}
            type="button"
            className={each === kind ? "chip active" : "chip"}
            aria-pressed={each === kind}
            disabled={!isEditable}
            onClick={() => onKind(each)}
          >
            {IMPORT_KIND_LABELS[each]}
          </button>
        ))}
      </fieldset>
      {other && (
        <p className="warn">{`这张表也能被认成「${IMPORT_KIND_LABELS[other]}」，请确认上面的数据类型后再导入。`}</p>
      )}
      {isEditable && isWantedList(preview) && (
        <p className="warn">如果是客户要做的东西：请把文件再发一次，写上「按清单开单」。</p>
      )}
      {plan && <Counts plan={plan} />}
      {missing.length > 0 && (
        <p className="bad">{`还缺必填列：${missing.join("、")}。请在表格里加上这一列再发一次；也可以换一个数据类型，或到「数据迁移」页手动认列。`}</p>
      )}
      {!canImportKind(kind, can) && (
        <p className="bad">{`当前账号没有导入「${label}」的权限，请让店长操作，或在「员工账号」里授权。`}</p>
      )}
      <Columns preview={preview} />
      <UnusedColumns preview={preview} />
      {!plan && unread.length > 0 && <p className="warn">{`还有工作表没有读：${unread.join("、")}`}</p>}
      {sourceNote && <p className="slip-note">{`${sourceNote}（只发送了表头与脱敏样例）`}</p>}
      <Remarks word="提示" tone="warn" texts={plan?.warnings} />
      <Remarks word="问题" tone="bad" texts={plan?.errors} />
      {error && (
        <p className="bad" role="alert">
          {error}
        </p>
      )}
      {status === "importing" && <p role="status">{progress || "正在写入…"}</p>}
      <Outcome preview={preview} canUndo={canUndoImport(kind, can)} />
      <Presses preview={preview} busy={busy} isReady={missing.length === 0} {...presses} />
      <p className="slip-note">文件只在本机解析；确认后按批次写入，可撤销。助手不会直接改你的账。</p>
    </Slip>
  );
}

/**
 * Measured in points of the detection score and compared strictly: with 80 for the chosen kind, a
 * rival at 71 is named and one at 70 is not.
 */
const NEAR = 10;

/** Another kind that the sheet fits almost as well. */
function findRival({ detections, kind }: ChatImportPreview): ImportKind | undefined {
  // A chosen kind without a detection counts as 0, so a rival with a positive score is named then.
  const own = detections.find((each) => each.kind === kind)?.score ?? 0;
  // Takes the first other entry, which relies on the detections standing best first, as
  // readChatImport does too.
  const rival = detections.find((each) => each.kind !== kind);
  // The difference is signed: if the user picks a kind that scores below the rival, it turns
  // negative and the warning shows however far apart the two are.
  return rival && own - rival.score < NEAR ? rival.kind : undefined;
}

/** Goods and their number without a price are what a customer wants, and no records. */
function isWantedList({ table }: ChatImportPreview): boolean {
  // The header row alone is passed as the table; when nothing is recognised, columns is undefined
  // and the answer is no.
  const { columns } = findWantedTable([table.headers]) ?? {};
  // A negative index means the column was not found. Both price and amount must be absent, so a
  // sheet with either one gets no hint.
  return columns !== undefined && columns.price < 0 && columns.amount < 0;
}

type Plan = NonNullable<ChatImportPreview["plan"]>;

/** What the import comes to, where it is of money. */
function sumsOf(plan: Plan): [label: string, sum: Money][] {
  // Opening receivables keep only the last of the three sums, the unpaid one, so the order of this
  // list matters to the slice below.
  const { kind, stats } = plan;
  const sums: [string, Money][] = [
    ["应收", stats.orderAmount],
    ["已收", stats.receivedAmount],
    ["未收", stats.unpaidAmount],
  ];
  // The prepaid total is added up from the plan instead of read from stats. Kinds without money
  // fall through to an empty list, and Counts then draws no second row.
  if (kind === "openingPrepay") return [["预存", prepaidSum(plan)]];
  if (kind === "openingReceivable") return sums.slice(2);
  return kind === "orders" ? sums : [];
}

function Counts({ plan }: { plan: Plan }) {
  const sums = sumsOf(plan);
  return (
    <>
      <Tally {...plan} />
      {sums.length > 0 && (
        <div className="tally">
          {sums.map(([label, sum]) => (
            <span key={label}>
              {label} <b>{formatMoney(sum)}</b>
            </span>
          ))}
        </div>
      )}
    </>
  );
}

/**
 * The created count shows even at 0, while skipped and failed appear only above 0. New customers
 * are left out for a customers sheet, where the created count already stands for them.
 */
const Tally = ({ kind, total, stats, customers }: Plan) => (
  <div className="tally">
    <span>
      共 <b>{total}</b> 行
    </span>
    <span className="ok">
      新增 <b>{stats.created}</b>
    </span>
    {kind !== "customers" && customers.length > 0 && (
      <span className="ok">
        新客户 <b>{customers.length}</b>
      </span>
    )}
    {stats.skipped > 0 && (
      <span>
        跳过 <b>{stats.skipped}</b>
      </span>
    )}
    {stats.failed > 0 && (
      <span className="bad">
        失败 <b>{stats.failed}</b>
      </span>
    )}
  </div>
);

/** Which column went where; in sight when the service had a hand in it. */
function Columns({ preview: { kind, mapping, table, sourceNote } }: { preview: ChatImportPreview }) {
  // Compares with undefined because 0 is a valid column index; a plain truth test would lose the
  // first column of the sheet.
  const fields = IMPORT_KINDS[kind].fields.filter(({ key }) => mapping[key] !== undefined);
  if (fields.length === 0) return null;
  return (
    <details className="fold" open={sourceNote !== ""}>
      <summary>{`已识别 ${fields.length} 列（点开核对）`}</summary>
      <dl className="columns">
        {fields.map(({ key, label }) => (
          <div key={key}>
            <dt>{label}</dt>
            <dd>← {table.headers[mapping[key] ?? -1]?.trim() || "（空表头）"}</dd>
          </div>
        ))}
      </dl>
    </details>
  );
}

/**
 * With seven unused columns, five are named and the text ends in 等 7 列: the total, not the
 * remainder.
 */
const UNUSED_NAMED = 5;

/** What stands in these columns is not taken over: nobody should look for it later. */
function UnusedColumns({ preview: { kind, mapping, table, status } }: { preview: ChatImportPreview }) {
  const unused = leftOutHeaders(kind, table.headers, mapping);
  // Gone as soon as writing starts, since the warning only helps while the user can still decide.
  if (status !== "preview" || unused.length === 0) return null;
  const more = unused.length > UNUSED_NAMED ? ` 等 ${unused.length} 列` : "";
  return <p className="slip-note">{`不会导入的列：${unused.slice(0, UNUSED_NAMED).join("、")}${more}`}</p>;
}

const REMARKS = 3;

/**
 * Empty or absent texts draw nothing. Unlike the unused columns, the suffix counts the remainder:
 * five texts show three and then 还有 2 条.
 */
const Remarks = ({ word, tone, texts = [] }: { word: string; tone: string; texts?: readonly string[] }) =>
  texts.length > 0 && (
    <p className={tone}>
      {`${word}：${texts.slice(0, REMARKS).join("；")}`}
      {texts.length > REMARKS && `（还有 ${texts.length - REMARKS} 条）`}
    </p>
  );

function Outcome({ preview: { kind, status, result }, canUndo }: { preview: ChatImportPreview; canUndo: boolean }) {
  if (status === "rolledback") return <p>已撤销本次导入，数据已回到导入前。</p>;
  if (status === "rollbackpartial") return <p>本次撤销没有全部完成，保留的记录仍可再次撤销。</p>;
  // Before the import is done there is no outcome; both undo states are dealt with above, so a
  // result left from the import is not shown for them.
  if (status !== "done" || !result) return null;
  const failures = result.failed > 0 ? `，失败 ${result.failed} 条` : "";
  // Used only when canUndo is false. Opening prepayments are never undoable as a batch, whatever
  // the user's rights, so they get a reason of their own instead of being sent to the owner.
  const owner =
    kind === "openingPrepay" ? "期初预存不能整批撤销，写错了请到「客户档案 → 预存」里更正。" : "撤销需要店长操作。";
  const undo = canUndo ? "批次已记录，可在「数据迁移」页撤销。" : `批次已记录；${owner}`;
  return (
    <>
      <p>{`已写入 ${result.created} 条${failures}。${undo}`}</p>
      <Remarks word="没写入的" tone="bad" texts={result.errors} />
    </>
  );
}

interface PressesProps extends Omit<ImportPreviewCardProps, "onKind"> {
  isReady: boolean;
}

function Presses({ preview, busy, isReady, onConfirm, onDismiss, onUndo, onOpenPage }: PressesProps) {
  const { can } = useApp();
  // Lives here and not in the preview, so a change of the preview does not close the dialog by
  // itself.
  const [isAsking, setAsking] = useState(false);
  const { status, batch, plan, kind } = preview;
  // 0 when there is no plan or nothing new in it; the primary button is then disabled and its text
  // says why.
  const count = importRecordCount(plan);
  // A preview that has a batch is an import that broke off: confirmImport sets the batch before
  // writing and returns to preview on failure. Some records may be in the ledger, so undo is
  // offered and cancel is withheld.
  const isWritten = status === "done" || status === "rollbackpartial" || (status === "preview" && batch !== undefined);
  return (
    <div className="slip-foot">
      {status === "preview" && plan && (
        <Button kind="primary" disabled={busy || !isReady || count === 0} onClick={onFirstPress(onConfirm)}>
          {count > 0 ? `确认导入 ${count} 条` : "没有可写入的新记录"}
        </Button>
      )}
      {isWritten && canUndoImport(kind, can) && (
        <Button disabled={busy} onClick={() => setAsking(true)}>
          撤销本次导入
        </Button>
      )}
      {status === "preview" && !batch && (
        <Button kind="ghost" disabled={busy} onClick={onDismiss}>
          取消
        </Button>
      )}
      {mayOpen("import", can) && (
        <Button kind="ghost" onClick={onOpenPage}>
          去数据迁移页
        </Button>
      )}
      {isAsking && batch && (
        <UndoImportDialog
          batchId={batch.id}
          onConfirm={async () => {
            // Must come before closing: if it rejects, the next line is not reached and the dialog
            // stays open.
            await onUndo();
            setAsking(false);
          }}
          onCancel={() => setAsking(false)}
        />
      )}
    </div>
  );
}
