/*
 * Puts the import steps on one page and shows a card when the wizard has something for it. A
 * picked file yields a table or paper; a card for paper hands its table back through setTable,
 * which leads into the same column, preview and result cards. The batch list and the wizard share
 * one reload function.
 */
import { useAssistantPage } from "../../parts/handoff/useAssistantPage";
import { useApp } from "../../state/useApp";
import { EmptyState } from "../../ui/EmptyState";
import { BatchList } from "./BatchList";
import { ColumnsCard } from "./ColumnsCard";
import { FileCard, KindCard } from "./FileCards";
import "./migration.css";
import { PdfTextCard, ScanCard } from "./PaperCards";
import { PreviewCard } from "./PreviewCard";
import { ResultCard } from "./ResultCard";
import { useBatches } from "./useBatches";
import { useMigration } from "./useMigration";

/** Brings in what a shop had in another program or on paper. */
export function Migration() {
  const { can, canWrite, writeBlockReason } = useApp();
  const { batches, reload } = useBatches();
  const migration = useMigration(reload);
  const { wizard, isWriting, setTable } = migration;
  const { kind, fileName, table, paper, plan, result, isConfirmed } = wizard;

  // Stands before the early returns because React needs the same hooks in each render. A result
  // takes precedence over a plan, and a plan counts as dirty until it is confirmed.
  useAssistantPage("import", {
    tab: { id: kind },
    openModal: result
      ? { kind: "import-result", dirty: false }
      : plan && { kind: "import-preview", dirty: !isConfirmed },
    ability: { actions: ["navigate"] },
  });

  if (!can("manageSettings")) return <EmptyState icon="lock" text="数据迁移只有店长可用" />;
  // A write already under way keeps the page up even if the books turn read-only meanwhile;
  // without that its progress would vanish from the screen.
  if (!canWrite && !isWriting) {
    return <EmptyState icon="lock" text={`账本现在是只读状态，暂时不能导入旧账。${writeBlockReason}`} />;
  }

  // The result of a batch that has been rolled back is hidden, as its counts no longer hold.
  const isTakenBack = batches.some(({ id, status }) => id === result?.batchId && status === "rolledBack");
  // The paper cards know just the table and its mapping, so the name of the picked file is added
  // here.
  const takeTable: Parameters<typeof PdfTextCard>[0]["onTable"] = (found) =>
    setTable(fileName, found.table, found.mapping);
  // The batch id as key gives each new plan a fresh PreviewCard. That card works out the earlier
  // debt and scrolls into view once per mount, so reusing it would leave an old sum.
  return (
    <div className="page migration">
      <KindCard migration={migration} />
      <FileCard migration={migration} />
      {paper?.text && <PdfTextCard kind={kind} text={paper.text} onTable={takeTable} />}
      {paper?.scan && <ScanCard kind={kind} scan={paper.scan} onTable={takeTable} />}
      {table && <ColumnsCard migration={migration} table={table} />}
      {plan && <PreviewCard key={plan.batch.id} migration={migration} preview={plan.preview} />}
      {result && !isTakenBack && <ResultCard {...result} />}
      <BatchList
        batches={batches}
        onUndone={() => {
          // It skipped what was there twice, and names customers, that are gone now.
          migration.dropPlan();
          reload();
        }}
      />
    </div>
  );
}
