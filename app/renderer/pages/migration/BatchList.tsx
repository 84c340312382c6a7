import { useMemo, useState } from "react";
import { messageOf } from "../../core/basics/texts";
import { tellRolledBack, tellWhoStays } from "../../core/importRollback";
import type { ImportBatch, ImportStatus } from "../../core/records/importBatch";
import { IMPORT_KIND_LABELS } from "../../core/vocabulary";
import { UndoImportDialog } from "../../parts/imports/UndoImportDialog";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { type Column, DataTable } from "../../ui/table/DataTable";
import { exportProblems } from "./exportProblems";

const STATUSES: Readonly<Record<ImportStatus, { label: string; tone: string }>> = {
  writing: { label: "写入中", tone: "warn" },
  done: { label: "已完成", tone: "ok" },
  failed: { label: "已中断", tone: "bad" },
  partial: { label: "部分撤销", tone: "warn" },
  rolledBack: { label: "已撤销", tone: "muted" },
};

/** Whether the import broke off, and its file was not imported again since: that one tells what is missing. */
const lacksRecords = (batch: ImportBatch, batches: readonly ImportBatch[]) =>
  batch.status === "failed" &&
  batch.counts.created < batch.counts.total &&
  !batch.retained?.length &&
  !batches.some(
    ({ status, kind, sourceName, createdAt }) =>
      status !== "rolledBack" && kind === batch.kind && sourceName === batch.sourceName && createdAt > batch.createdAt,
  );

const batchColumns = (
  batches: readonly ImportBatch[],
  undo: (batch: ImportBatch) => void,
  download: (batch: ImportBatch) => void,
): Column<ImportBatch>[] => [
  { title: "时间", width: 13, cell: ({ createdAt }) => createdAt },
  { title: "类型", width: 7, cell: ({ kind, note }) => IMPORT_KIND_LABELS[kind] ?? note },
  { title: "来源", cell: ({ sourceName }) => sourceName },
  {
    title: "写入 / 跳过 / 失败",
    width: 9.5,
    kind: "number",
    cell: ({ counts }) => `${counts.created} / ${counts.skipped} / ${counts.failed}`,
  },
  {
    title: "状态",
    width: 13,
    cell: (batch) => {
      const { status, counts, retained = [] } = batch;
      return (
        <>
          <b className={STATUSES[status].tone}>{STATUSES[status].label}</b>
          {retained.length > 0 && <small>{`保留 ${retained.length} 条`}</small>}
          {lacksRecords(batch, batches) && <small>{`还差 ${counts.total - counts.created} 条，请再导入一次`}</small>}
        </>
      );
    },
  },
  {
    title: "操作",
    width: 16,
    kind: "actions",
    cell: (batch) => (
      <>
        {!!batch.problems?.length && <Button onClick={() => download(batch)}>问题清单</Button>}
        <Undo batch={batch} undo={undo} />
      </>
    ),
  },
];

function Undo({ batch, undo }: { batch: ImportBatch; undo: (batch: ImportBatch) => void }) {
  if (batch.status === "rolledBack") return batch.problems?.length ? null : "—";
  if (batch.kind === "openingPrepay") return <span className="muted">到客户预存里更正</span>;
  return <Button onClick={() => undo(batch)}>撤销</Button>;
}

interface BatchListProps {
  batches: readonly ImportBatch[];
  onUndone: () => void;
}

/** All imports into this shop. Each can be taken back as a whole. */
export function BatchList({ batches, onUndone }: BatchListProps) {
  const { accounts, customers, rollbackImport, toast } = useApp();
  const [chosen, setChosen] = useState<ImportBatch | null>(null);
  const columns = useMemo(() => {
    const download = ({ kind, problems = [] }: ImportBatch) =>
      exportProblems({ kind, errors: problems }).catch((error) => {
        toast(messageOf(error), "error");
      });
    return batchColumns(batches, setChosen, download);
  }, [batches, toast]);

  const undo = async (batch: ImportBatch) => {
    try {
      const { status, deleted, retained } = await rollbackImport(batch.id);
      const kept = `保留 ${retained.length} 条`;
      const reason = tellWhoStays(retained, customers);
      if (status === "rolledBack") toast(tellRolledBack(batch, deleted, accounts));
      else if (status === "partial") {
        toast(`撤销未完成：已删除 ${deleted} 条，${kept}，可再次点「撤销」重试${reason}`, "error");
      } else toast(`撤销失败：0 条删除，${kept}${reason || "，请稍后重试"}`, "error");
      onUndone();
    } catch (error) {
      toast(messageOf(error), "error");
    }
    setChosen(null);
  };

  return (
    <Card list icon="list" title="导入批次" note={`${batches.length} 批`}>
      <DataTable columns={columns} rows={batches} empty={{ icon: "layers", text: "还没有导入批次" }} />
      {chosen && (
        <UndoImportDialog batchId={chosen.id} onConfirm={() => undo(chosen)} onCancel={() => setChosen(null)} />
      )}
    </Card>
  );
}
