import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { askAiImportMapping } from "../../cloud/ai/aiOperations";
import { getDeviceTag } from "../../cloud/session";
import { isSoundDay, wrongDayText } from "../../core/basics/dates";
import { messageOf } from "../../core/basics/texts";
import type { DateText } from "../../core/records/common";
import type { ImportBatch } from "../../core/records/importBatch";
import type { ImportKind } from "../../core/vocabulary";
import { buildImportPreview } from "../../documents/imports/migration/buildPreview";
import {
  autoMapColumns,
  type ColumnMapping,
  chooseColumn,
  missingFields,
} from "../../documents/imports/migration/columns";
import { newBatch, readBatches } from "../../documents/imports/migration/importBatch";
import { type ImportTable, readImportSheet, sheetsFor } from "../../documents/imports/migration/importTable";
import { IMPORT_KINDS } from "../../documents/imports/migration/kinds";
import { usualOpeningDay } from "../../documents/imports/migration/openingDay";
import type { ImportPreview } from "../../documents/imports/migration/preview";
import { mappingQuestion } from "../../documents/imports/migration/samples";
import {
  adoptSuggestions,
  type ImportSuggestion,
  readSuggestions,
} from "../../documents/imports/migration/suggestions";
import { type SheetHandoff, subscribeSheetHandoff, takeSheetHandoff } from "../../parts/handoff/handoffs";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { isPaper, openPaper, type Paper } from "./paper";
import { useRun } from "./useRun";
import { labelOfField, reasonOfService, SURE_ENOUGH, sumWipes } from "./wizard";

export interface WriteResult {
  batchId: string;
  created: number;
  failed: number;
  errors: string[];
  /** What the preview had left out already. */
  refused: readonly string[];
  wipes: ReturnType<typeof sumWipes>;
  /** Written beside what was asked for, as orders and balances named them. */
  namedCustomers: number;
}

export interface WriteProgress {
  done: number;
  total: number;
  label: string;
}

interface Wizard {
  kind: ImportKind;
  /** The file that was read last. */
  fileName: string;
  table?: ImportTable;
  mapping: ColumnMapping;
  suggestions?: { list: readonly ImportSuggestion[]; isCached: boolean };
  /** A document whose text has yet to become a table. */
  paper?: Paper;
  plan?: { preview: ImportPreview; batch: ImportBatch; basis: readonly unknown[] };
  isConfirmed: boolean;
  result?: WriteResult;
}

const NOTHING = {
  table: undefined,
  mapping: {},
  suggestions: undefined,
  paper: undefined,
  plan: undefined,
  result: undefined,
} as const;

const begin = (kind: ImportKind): Wizard => ({ ...NOTHING, kind, fileName: "", isConfirmed: false });

export type Migration = ReturnType<typeof useMigration>;

/** The steps from a file to a written batch. Until the last one nothing is written. */
export function useMigration(onWritten: () => void) {
  const app = useApp();
  const { toast } = app;
  const [chosen, setWizard] = useState(() => begin("customers"));
  const [typedDate, setOpeningDate] = useState<DateText>();
  const [autoCreate, setAutoCreate] = useState(true);
  const [onlyNewOrders, setOnlyNewOrders] = useState(true);
  const [busy, setBusy] = useState<"" | "reading" | "planning">("");
  const [isMapping, setMapping] = useState(false);
  const [progress, setProgress] = useState<WriteProgress | null>(null);
  const saving = useSaving();
  const { kind, table, mapping } = chosen;
  const { orders, prepays } = app;
  const usualDate = useMemo(() => usualOpeningDay(kind, { orders, prepays }, table), [kind, orders, prepays, table]);
  const openingDate = typedDate ?? usualDate;
  /** What a preview is made of: with anything else it is no longer the one that would be written. */
  const basis = [table, mapping, openingDate, autoCreate, onlyNewOrders];
  const plan = chosen.plan?.basis.every((each, index) => each === basis[index]) ? chosen.plan : undefined;
  const wizard: Wizard = { ...chosen, plan };
  const { fields, label } = IMPORT_KINDS[kind];
  const missing = table ? missingFields(fields, mapping) : [];

  const run = useRun();
  const restart = () => {
    setBusy("");
    setMapping(false);
    return run.begin();
  };

  const change = (changes: Partial<Wizard>) => setWizard((old) => ({ ...old, ...changes }));

  const chooseKind = (next: ImportKind) => {
    restart();
    setWizard(begin(next));
  };

  // The assistant has read a sheet, and its columns are to be chosen here.
  const receive = useEffectEvent(({ kind: given, ...sheet }: SheetHandoff) => {
    if (saving.isSaving) return false;
    restart();
    setWizard({ ...begin(given), ...sheet });
  });
  useEffect(() => {
    const waiting = takeSheetHandoff();
    if (waiting) receive(waiting);
    return subscribeSheetHandoff((sheet) => receive(sheet));
  }, []);

  const setTable = (fileName: string, next: ImportTable, nextMapping = autoMapColumns(next.headers, fields)) =>
    change({ ...NOTHING, fileName, table: next, mapping: nextMapping });

  const pickFile = async ([file, ...others]: readonly File[]) => {
    if (!file) return;
    if (others.length > 0) toast(`一次只读一个文件，没有读：${others.map(({ name }) => name).join("、")}`, "info");
    const signal = restart();
    change({ suggestions: undefined, paper: undefined, plan: undefined, result: undefined });
    setBusy("reading");
    try {
      if (isPaper(file)) {
        const paper = await openPaper(file, kind, toast, signal);
        if (paper && !signal.aborted) change({ ...NOTHING, fileName: file.name, paper });
        return;
      }
      const read = await readImportSheet(file, fields, app.customers);
      if (signal.aborted) return;
      setTable(file.name, read);
      const notes = notesOn(sheetsFor(kind, read));
      if (notes) toast(notes, "info");
    } catch (error) {
      if (!signal.aborted) toast(`读取文件失败：${messageOf(error)}`, "error");
    } finally {
      if (!signal.aborted) setBusy("");
    }
  };

  const mapColumn = (key: string, column: number | undefined) =>
    change({ mapping: chooseColumn(mapping, key, column) });

  const askForMapping = async () => {
    if (!table) return;
    const signal = run.signal();
    setMapping(true);
    change({ suggestions: undefined });
    try {
      const answer = await askAiImportMapping(
        { ...mappingQuestion(kind, table), deviceTag: getDeviceTag() },
        { signal },
      );
      if (signal.aborted) return;
      const list = readSuggestions(answer, table.headers);
      change({ suggestions: { list, isCached: answer.source === "cache" } });
      if (list.length === 0) toast("AI 没认出可用的列，已保留本地自动认列结果", "info");
    } catch (error) {
      if (signal.aborted) return;
      toast(`AI 认列不可用：${reasonOfService(error)}。已保留本地自动认列结果`, "error");
    } finally {
      if (!signal.aborted) setMapping(false);
    }
  };

  const { suggestions } = wizard;
  const dropSuggestion = (suggestion: ImportSuggestion, isAdopted = false) => {
    if (!suggestions || !table) return;
    const list = suggestions.list.filter((each) => each !== suggestion);
    if (!isAdopted) return change({ suggestions: { ...suggestions, list } });
    change({
      mapping: adoptSuggestions(mapping, table.headers, [suggestion]),
      suggestions: list.length > 0 ? { ...suggestions, list } : undefined,
    });
    toast(`已认列：「${suggestion.header}」→「${labelOfField(kind, suggestion.field)}」`);
  };
  const adoptSureOnes = () => {
    const sure = suggestions?.list.filter(({ confidence }) => confidence >= SURE_ENOUGH) ?? [];
    if (sure.length === 0 || !table) return toast("没有置信度 60 以上的建议，请逐条确认", "info");
    change({ mapping: adoptSuggestions(mapping, table.headers, sure), suggestions: undefined });
    toast(`已采纳 ${sure.length} 条高置信度建议`);
  };

  const buildPlan = async () => {
    if (!table) return;
    if (openingDate && !isSoundDay(openingDate)) return toast(wrongDayText("期初日期"), "error");
    const signal = run.signal();
    setBusy("planning");
    const user = app.currentUser;
    try {
      const preview = await buildImportPreview(
        {
          kind,
          table,
          mapping,
          ctx: {
            customers: app.customers,
            products: app.products,
            suppliers: app.suppliers,
            orders: app.orders,
            batches: await readBatches(),
            purchases: app.purchases,
            prepays: app.prepays,
            accounts: app.accounts,
            ledger: app.ledger,
            users: app.users,
            operatorId: user?.id ?? "legacy-import",
            operatorName: user?.name ?? "店长",
            sourceName: wizard.fileName || label,
            openingDate,
            // The boxes are shown for orders alone.
            autoCreateCustomers: kind !== "orders" || autoCreate,
            onlyNewOrders,
          },
        },
        { signal },
      );
      change({ plan: { preview, batch: newBatch(preview, user?.name ?? ""), basis }, isConfirmed: false });
    } catch (error) {
      if (!signal.aborted) toast(`预演失败：${messageOf(error)}`, "error");
    } finally {
      if (!signal.aborted) setBusy("");
    }
  };

  const write = async () => {
    if (!plan) return;
    const { preview, batch } = plan;
    setProgress({ done: 0, total: 1, label: "准备写入" });
    await saving.save(async () => {
      const { created, failed, errors } = await app.bulkImport({ ...preview, batch }, setProgress);
      const namedCustomers = kind === "customers" || failed > 0 ? 0 : preview.customers.length;
      const wipes = sumWipes(preview.orders);
      const result = { batchId: batch.id, created, failed, errors, refused: preview.errors, wipes, namedCustomers };
      setWizard({ ...begin(kind), result });
      toast(`导入完成：写入 ${created} 条${failed > 0 ? `，失败 ${failed} 条` : ""}`, failed > 0 ? "error" : "success");
    });
    setProgress(null);
    onWritten();
  };

  return {
    wizard,
    fields,
    missing,
    busy,
    isMapping,
    isWriting: saving.isSaving,
    progress,
    openingDate,
    setOpeningDate,
    autoCreate,
    setAutoCreate,
    onlyNewOrders,
    setOnlyNewOrders,
    chooseKind,
    pickFile,
    setTable,
    mapColumn,
    mapAgain: () => table && change({ mapping: autoMapColumns(table.headers, fields) }),
    askForMapping,
    dropSuggestion,
    adoptSureOnes,
    buildPlan,
    dropPlan: () => change({ plan: undefined }),
    confirm: (isConfirmed: boolean) => change({ isConfirmed }),
    write,
  };
}

/** What was done to the sheet without being asked. */
function notesOn({ headerRowIndex: index = 0, skippedSummaryRows = 0, headers }: ImportTable): string {
  const unnamed = headers.filter((header) => header === "").length;
  return [
    index > 0 && `已自动跳过前 ${index} 行，表头为第 ${index + 1} 行`,
    skippedSummaryRows > 0 && `已跳过 ${skippedSummaryRows} 行合计/小计`,
    unnamed > 0 && `有 ${unnamed} 个空表头列，认列时请留意`,
  ]
    .filter(Boolean)
    .join("；");
}
