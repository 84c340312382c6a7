import { type ReactNode, useEffect, useState } from "react";
import type { PriceBookVersion } from "../../../core/pricing/priceBook";
import { priceBookStatusLabel } from "../../../core/pricing/priceTexts";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { ConfirmDialog } from "../../../ui/ConfirmDialog";
import { DateField } from "../../../ui/DateField";
import { Notice } from "../../../ui/Notice";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { TextField } from "../../../ui/TextField";
import "../pricing.css";
import { ImportRulesDialog } from "./ImportRulesDialog";
import { PoliciesPart } from "./PoliciesPart";
import { ProcessesPart } from "./ProcessesPart";
import { RulesPart } from "./RulesPart";
import { type EditedPriceBook, usePriceBook } from "./usePriceBook";
import { VersionHistory } from "./VersionHistory";

interface PriceBookCardProps {
  /** Hears whether the book has changes that are not published. */
  onDirtyChange: (dirty: boolean) => void;
}

/** The shop's own price book: edited here as a draft, in force once it is published. */
export function PriceBookCard({ onDirtyChange }: PriceBookCardProps) {
  const edited = usePriceBook();
  const { active, draft, fault, work, hasChanges, read } = edited;
  const [isAsked, setAsked] = useState(false);
  useEffect(() => onDirtyChange(hasChanges), [hasChanges, onDirtyChange]);

  const refresh = (
    <Button small icon="refresh" disabled={work !== "none"} onClick={() => (hasChanges ? setAsked(true) : read())}>
      刷新
    </Button>
  );
  return (
    <Card list className="price-book" icon="money" title="价目表" note={describe(active)} actions={refresh}>
      <p className="card-part note">
        总部模板只读；这里改的是本店价目表，发布后不影响其他门店。改价、发布、回滚都会留操作日志。
      </p>
      {draft && fault && <Warning>{fault}</Warning>}
      {draft && <Editor edited={edited} />}
      {!draft && work === "reading" && <p className="card-part muted">正在读取价目表…</p>}
      {!draft && work !== "reading" && <Warning>{`价目表暂时读取不到；${fault || "请检查网络后刷新"}。`}</Warning>}
      {isAsked && (
        <ConfirmDialog
          danger
          title="重新读取价目表"
          message="还有没发布的修改，刷新后会丢失。"
          confirmText="放弃修改并刷新"
          onCancel={() => setAsked(false)}
          onConfirm={() => {
            setAsked(false);
            read();
          }}
        />
      )}
    </Card>
  );
}

const Warning = ({ children }: { children: ReactNode }) => (
  <div className="card-part" role="alert">
    <Notice tone="warn">{children}</Notice>
  </div>
);

function describe(active: PriceBookVersion | undefined): string | undefined {
  if (!active) return undefined;
  const { version, status, book, created } = active;
  const text = `v${version} · ${priceBookStatusLabel(status)} · ${book.rules.length} 条规则`;
  return created ? `${text}（刚创建）` : text;
}

const PARTS = { rules: RulesPart, processes: ProcessesPart, policies: PoliciesPart } as const;
type PartKey = keyof typeof PARTS;

function Editor({ edited }: { edited: EditedPriceBook }) {
  const { draft, work, hasChanges, change, edit, revert } = edited;
  const [shown, setShown] = useState<PartKey>("rules");
  const [isImporting, setImporting] = useState(false);
  if (!draft) return null;
  const { name, effectiveFrom, book } = draft;
  const Part = PARTS[shown];
  const parts: { value: PartKey; label: string }[] = [
    { value: "rules", label: `规则（${book.rules.length}）` },
    { value: "processes", label: `工艺（${book.processes.length}）` },
    { value: "policies", label: "策略" },
  ];

  return (
    <>
      {/* What is edited while the book is on its way would be lost with the answer. */}
      <fieldset disabled={work !== "none"}>
        <div className="tool-bar">
          <TextField label="版本名" maxLength={60} value={name} onChange={(name) => change({ name })} />
          <DateField
            label="生效日期（可选）"
            optional
            value={effectiveFrom}
            onChange={(day) => change({ effectiveFrom: day })}
          />
          <div className="tool-bar-end">
            <Button icon="excel" onClick={() => setImporting(true)}>
              Excel 导入
            </Button>
            <Button disabled={!hasChanges} onClick={revert}>
              撤销未发布修改
            </Button>
          </div>
        </div>
        <div className="work">
          <div className="tool-bar">
            <SegmentedControl value={shown} options={parts} onChange={setShown} />
          </div>
          <Part book={book} edit={edit} />
          <PublishBar edited={edited} />
        </div>
      </fieldset>
      <VersionHistory edited={edited} />
      {isImporting && <ImportRulesDialog book={book} edit={edit} onClose={() => setImporting(false)} />}
    </>
  );
}

function PublishBar({ edited }: { edited: EditedPriceBook }) {
  const { canWrite, writeBlockReason } = useApp();
  const { active, work, hasChanges, publish } = edited;
  const [newer, setNewer] = useState<PriceBookVersion>();
  const state = hasChanges ? "有未发布的修改" : "与当前生效版本一致";
  return (
    <div className="save-bar">
      <span className={hasChanges ? "warn" : "muted"}>{work === "reading" ? "正在读取价目表…" : state}</span>
      {!canWrite && <span className="bad">{writeBlockReason}</span>}
      <Button kind="primary" disabled={!canWrite || !hasChanges} onClick={() => publish(setNewer)}>
        {work === "publishing" ? "正在发布…" : "发布新版本"}
      </Button>
      {newer && (
        <ConfirmDialog
          danger
          title="价目表已有新版本"
          message={
            <>
              {newer.createdBy || "另一台电脑"}刚发布了 <b>{`v${newer.version}`}</b> · {newer.name}，你的修改是在{" "}
              {`v${active?.version}`} 上做的。
              <br />
              继续发布会盖过那一版；它仍留在历史版本里。
            </>
          }
          confirmText="仍要发布"
          onCancel={() => setNewer(undefined)}
          onConfirm={() => {
            setNewer(undefined);
            publish();
          }}
        />
      )}
    </div>
  );
}
