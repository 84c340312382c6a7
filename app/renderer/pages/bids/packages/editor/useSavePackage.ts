import { useEffect, useState, useSyncExternalStore } from "react";
import { useSaving } from "../../../../parts/useSaving";
import { isOvertaken } from "../../../../state/refusedChange";
import { useApp } from "../../../../state/useApp";
import { createPackageWriter, type LostChanges, type SavedPackage } from "../packageWriter";
import { findMistake, removedContracts } from "./packageForm";
import type { PackageEditing } from "./usePackageForm";

/** What the page is busy with: one thing at a time. */
export type PackageAction =
  "save" | "fix" | "quotesPdf" | "quotesWord" | "packagePdf" | "packageWord" | "contractPdf" | "contractWord";

/** By package: its page may be left while papers are made, and the package be opened again before they are done. */
const underWay = new Map<string, PackageAction>();
const watchers = new Set<() => void>();

function setBusy(id: string, action: PackageAction | null) {
  if (action) underWay.set(id, action);
  else underWay.delete(id);
  for (const tell of watchers) tell();
}

function watch(tell: () => void) {
  watchers.add(tell);
  return () => watchers.delete(tell);
}

/** Whether a save may take back what somebody has changed in the quotes themselves. */
interface LossQuestion {
  lost: readonly LostChanges[];
  answer: (isAgreed: boolean) => void;
}

/** Stores the package on the page with the quotes of its firms. */
export function useSavePackage(
  { form, takeOver, meetNewest, setForm }: PackageEditing,
  onFaultyLine: (line: number) => void,
) {
  const app = useApp();
  const { latest, bidSubjects: subjects, settings, currentUser: user, writeBlockReason, toast } = app;
  const saving = useSaving();
  // Stored as another one after its deletion elsewhere, the package gets another id.
  const [id] = useState(form.draft.id);
  const busy = useSyncExternalStore(watch, () => underWay.get(id) ?? null);
  const [isOutdated, setOutdated] = useState(false);
  const [writer] = useState(() => createPackageWriter(app, form.draft));

  const [question, setQuestion] = useState<LossQuestion | null>(null);
  // Whoever leaves the page has not agreed, and the package is free again.
  useEffect(() => () => question?.answer(false), [question]);
  const mayLose = async (lost: readonly LostChanges[]) => {
    if (lost.length === 0) return true;
    const isAgreed = await new Promise<boolean>((answer) => setQuestion({ lost, answer }));
    setQuestion(null);
    return isAgreed;
  };

  const newest = () => meetNewest(latest("bid_packages", form.draft.id) ?? form.draft);

  // Nobody should read old prices off a page on which only the contract was typed.
  useEffect(() => {
    if (busy || !writer.isOutdated()) return;
    const met = newest();
    if (met.isContested) return;
    writer.acceptNewest();
    setForm(met.form);
    setOutdated(false);
  });

  /** Does one thing, unless another is still being done; the answer says whether it went well. */
  const run = (action: PackageAction, work: () => Promise<unknown>, failed?: (message: string) => string) =>
    saving.save(async () => {
      setBusy(id, action);
      try {
        return await work();
      } finally {
        setBusy(id, null);
      }
    }, failed);

  /** Gives what is stored, or nothing when something has to be put right first: the user knows what. */
  const store = async (given = form): Promise<SavedPackage | undefined> => {
    const mistake = findMistake(given);
    if (mistake || writeBlockReason) {
      toast(mistake?.message ?? `账本当前只读，无法保存：${writeBlockReason}`, "error");
      if (mistake?.line !== undefined) onFaultyLine(mistake.line);
      return undefined;
    }
    const all = { draft: given.draft, rows: given.rows, subjects, settings, user };
    if (!(await mayLose(writer.findLostChanges(all)))) return undefined;
    try {
      const saved = await writer.save(all);
      const removed = removedContracts(given.stored.draft, saved.pkg);
      if (removed.length > 0) {
        app.recordAssistantAudit({
          summary: `删除合同：${removed.join("、")}`,
          entityId: saved.pkg.id,
          entityLabel: `三方报价 · ${saved.pkg.projectName || saved.pkg.code}`,
        });
      }
      takeOver(saved.pkg, given);
      setOutdated(false);
      return saved;
    } catch (error) {
      takeOver(writer.stored());
      if (isOvertaken(error)) setOutdated(true);
      throw error;
    }
  };

  const save = (given = form) =>
    run("save", async () => {
      const saved = await store(given);
      if (saved) toast(`已保存：${saved.quotes.length} 家报价单已更新`);
    });

  return {
    writer,
    busy,
    run,
    store,
    save: () => save(),
    question,
    /** Why the last action failed, until the next one. */
    failure: saving.failure,
    /** Somebody else has changed the package or one of its quotes since it was opened here: the user says what counts. */
    isOutdated,
    saveOverNewest: () => {
      const { form: typed } = newest();
      writer.acceptNewest();
      setForm(typed);
      return save(typed);
    },
  };
}

export type PackageSaving = ReturnType<typeof useSavePackage>;
