import { useDeferredValue, useMemo, useState } from "react";
import { createFormerNames } from "../../../core/customers";
import { SaveDialog } from "../../../parts/SaveDialog";
import { useSaving } from "../../../parts/useSaving";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Figure, Figures } from "../../../ui/Figure";
import { LoadMoreFooter } from "../../../ui/LoadMoreFooter";
import { Notice } from "../../../ui/Notice";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import { ListScroll } from "../../../ui/table/ListScroll";
import { usePagedList } from "../../../ui/usePagedList";
import "../customers.css";
import { WritingProgress } from "../../../parts/WritingProgress";
import { mapArchiveUnits } from "../importPlan";
import { type ArchiveMergeResult, applyMergeChoices, type NearDuplicate, personsOf } from "./grouping";
import type { ArchiveUnit } from "./units";

const MOST_WARNINGS = 5;

interface ArchiveMergePreviewProps {
  result: ArchiveMergeResult;
  fileName: string;
  onClose: () => void;
}

/** Shows the units of another program's archive, asks which of them are one, and writes them. */
export function ArchiveMergePreview({ result, fileName, onClose }: ArchiveMergePreviewProps) {
  const { bulkSaveCustomers, customers, orders, prepays, toast } = useApp();
  const saving = useSaving();
  const [merged, setMerged] = useState<ReadonlySet<NearDuplicate>>(new Set());
  // A box shows its tick at once; thousands of units follow.
  const applied = useDeferredValue(merged);
  const { units, stats } = useMemo(
    () =>
      applyMergeChoices(
        result,
        result.review.map((item) => ({ names: item.names, merge: applied.has(item) })),
      ),
    [result, applied],
  );
  // The plan follows what others change, but not its own writing.
  const [base, setBase] = useState(customers);
  if (base !== customers && !saving.isSaving) setBase(customers);
  const findRenamed = useMemo(() => createFormerNames(base, [...orders, ...prepays]), [base, orders, prepays]);
  const plan = useMemo(
    () =>
      mapArchiveUnits(
        units.map(({ customer }) => customer),
        base,
        fileName,
        findRenamed,
      ),
    [units, base, fileName, findRenamed],
  );
  const { toSave, added, updated, unchanged } = plan;

  const write = async () => {
    const isWritten = await saving.save(
      () => bulkSaveCustomers(toSave, base),
      (message) => `写入客户档案失败：${message}`,
    );
    if (!isWritten) return;
    toast(`客户档案归并导入完成：新增 ${added} 位，更新 ${updated} 位`);
    onClose();
  };

  return (
    <SaveDialog
      title="确认客户档案归并"
      size="wide"
      onClose={onClose}
      saveText={`确认写入 ${toSave.length} 个单位`}
      busyText="正在写入..."
      saving={saving}
      isBlocked={toSave.length === 0 || applied !== merged}
      onSave={write}
    >
      <div className="stack">
        <Figures label="归并内容">
          <Figure label="原始客户记录" value={`${stats.input} 条`} />
          <Figure label="归并后单位" value={`${stats.units} 个`} />
          <Figure label="联系人" value={`${stats.personContacts} 位`} />
          <Figure
            label="新增 / 更新"
            value={`${added} / ${updated}`}
            hint={unchanged > 0 && `另有 ${unchanged} 个与现有档案一致`}
          />
        </Figures>
        {saving.isSaving && <WritingProgress noun="客户" done={customers.length - base.length} total={added} />}
        <p>
          只做预览，确认后才写入。原档案里每个联系人一条记录，已按单位归并；勾选「并入」的近似单位会合成一个客户，
          未勾选的保留独立。店长已维护的等级 / 折扣 / 授信 / 标签不会被印特档案覆盖。
        </p>
        <Warnings warnings={[...plan.errors, ...result.warnings]} />
        <div className="archive-merge">
          <Units units={units} />
          <NearDuplicates review={result.review} merged={merged} isLocked={saving.isSaving} onChange={setMerged} />
        </div>
      </div>
    </SaveDialog>
  );
}

const Warnings = ({ warnings }: Pick<ArchiveMergeResult, "warnings">) =>
  warnings.length > 0 && (
    <Notice tone="warn">
      {warnings.slice(0, MOST_WARNINGS).join("；") +
        (warnings.length > MOST_WARNINGS ? `……另有 ${warnings.length - MOST_WARNINGS} 条` : "")}
    </Notice>
  );

interface UnitRow {
  id: string;
  name: string;
  group: string;
  records: number;
  persons: number;
}

const UNIT_COLUMNS: readonly Column<UnitRow>[] = [
  { title: "单位", cell: ({ name }) => name },
  { title: "分组", width: 10, cell: ({ group }) => group },
  { title: "记录", width: 5, kind: "number", cell: ({ records }) => `${records} 条` },
  { title: "联系人", width: 5, kind: "number", cell: ({ persons }) => `${persons} 人` },
];

const describeUnit = (unit: ArchiveUnit): UnitRow => ({
  id: unit.customer.id,
  name: unit.customer.name,
  group: unit.customer.group || "未分组",
  records: unit.sourceRecords.length,
  persons: personsOf(unit),
});

function Units({ units }: Pick<ArchiveMergeResult, "units">) {
  const paged = usePagedList(useMemo(() => units.map(describeUnit), [units]));
  return (
    <section>
      <h4>
        归并结果 · {units.length} 个单位
        <small className="muted ellipsis">仅展示名称、分组、原始记录数与联系人数</small>
      </h4>
      <ListScroll shownBy="">
        <DataTable oneLine columns={UNIT_COLUMNS} rows={paged.visible} empty={{ text: "没有可归并的单位" }} />
        <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="个单位" />
      </ListScroll>
    </section>
  );
}

interface NearDuplicatesProps extends Pick<ArchiveMergeResult, "review"> {
  /** The pairs that become one customer. */
  merged: ReadonlySet<NearDuplicate>;
  isLocked: boolean;
  onChange: (merged: ReadonlySet<NearDuplicate>) => void;
}

function NearDuplicates({ review, merged, isLocked, onChange }: NearDuplicatesProps) {
  const paged = usePagedList(review);
  const toggle = (item: NearDuplicate) => {
    const next = new Set(merged);
    if (!next.delete(item)) next.add(item);
    onChange(next);
  };
  if (review.length === 0) return <p className="muted">没有需要人工确认的近似单位。</p>;
  return (
    <section>
      <h4>
        近似单位 · {review.length} 组，需人工确认
        <Button small disabled={isLocked} onClick={() => onChange(new Set(review))}>
          全部并入短名
        </Button>
        <Button small disabled={isLocked} onClick={() => onChange(new Set())}>
          全部保留独立
        </Button>
      </h4>
      <ListScroll shownBy="">
        <ul>
          {paged.visible.map((item) => {
            const [short, long] = item.names;
            return (
              <li key={item.names.join("|")}>
                <label className="check">
                  <input type="checkbox" disabled={isLocked} checked={merged.has(item)} onChange={() => toggle(item)} />
                  <span>{`「${long}」并入「${short}」`}</span>
                </label>
              </li>
            );
          })}
        </ul>
        <LoadMoreFooter shown={paged.visible.length} total={paged.total} onMore={paged.loadMore} unit="组" />
      </ListScroll>
      <p className="muted small-text">未勾选的近似单位会保留为独立客户；这里不会自动合并。</p>
    </section>
  );
}
