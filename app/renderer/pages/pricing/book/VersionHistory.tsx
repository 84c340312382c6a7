import { useState } from "react";
import { formatDateTimeMinute } from "../../../core/basics/dates";
import type { PriceBookVersion } from "../../../core/pricing/priceBook";
import { priceBookStatusLabel } from "../../../core/pricing/priceTexts";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { Tag } from "../../../ui/Tag";
import { type Column, DataTable } from "../../../ui/table/DataTable";
import type { EditedPriceBook } from "./usePriceBook";

const COLUMNS: readonly Column<PriceBookVersion>[] = [
  { title: "版本", width: 6, cell: ({ version }) => `v${version}` },
  {
    title: "状态",
    width: 8,
    cell: ({ status }) => <Tag tone={status === "active" ? "ok" : undefined}>{priceBookStatusLabel(status)}</Tag>,
  },
  { title: "名称", cell: ({ name }) => name },
  { title: "发布人", width: 10, cell: ({ createdBy }) => createdBy || "-" },
  { title: "时间", width: 13, cell: ({ createdAt }) => formatDateTimeMinute(createdAt) },
];

/** The versions that were in force before, each of which can be so again. */
export function VersionHistory({ edited }: { edited: EditedPriceBook }) {
  const { canWrite, writeBlockReason } = useApp();
  const { versions, work, hasChanges, rollBack } = edited;
  const [chosen, setChosen] = useState<PriceBookVersion>();

  const action: Column<PriceBookVersion> = {
    title: "操作",
    kind: "actions",
    width: 10,
    cell: (version) => (
      <Button
        disabled={version.status === "active" || !canWrite || work !== "none"}
        title={canWrite ? undefined : writeBlockReason}
        onClick={() => setChosen(version)}
      >
        回滚到此版本
      </Button>
    ),
  };
  return (
    <details className="fold">
      <summary>{`历史版本（${versions.length}）· 回滚会复制该版本生成新版本，不改写历史`}</summary>
      <div className="table-wrap">
        <DataTable
          oneLine
          columns={[...COLUMNS, action]}
          rows={versions}
          empty={{ icon: "money", text: "还没有历史版本" }}
        />
      </div>
      {chosen && (
        <ConfirmDialog
          danger
          title="回滚价目表"
          message={
            <>
              将把 <b>{`v${chosen.version}`}</b>
              {` · ${chosen.name} 的数据复制成一个新的生效版本。`}
              <br />
              历史版本不会被改写；回滚也会写操作日志。
              {hasChanges && (
                <>
                  <br />
                  <span className="warn">还有没发布的修改，回滚后会丢失。</span>
                </>
              )}
            </>
          }
          confirmText="回滚"
          onCancel={() => setChosen(undefined)}
          onConfirm={async () => {
            if (await rollBack(chosen)) setChosen(undefined);
          }}
        />
      )}
    </details>
  );
}
