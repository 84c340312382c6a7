/*
 * Holds one package open for editing and joins the parts of its page. The form from usePackageForm
 * is the shared state: header, panes and rail draw from it, and changes go back through `edit` or
 * `set`. Findings are derived from the form, saving is built on it, and exports are built on
 * saving, so the hooks run in that order. Which pane and which contract are chosen is kept here,
 * because a pane is unmounted as soon as another is shown.
 */
import { useRef, useState } from "react";
import { windowStore } from "../../../../core/basics/deviceStore";
import { BID_SUBJECT_FOCUS_KEY } from "../../../../core/bids/bidSubjects";
import type { BidPackage } from "../../../../core/records/bids";
import { packageContracts } from "../../../../documents/bids/contracts";
import type { PageProps } from "../../../../parts/navigation";
import { useApp } from "../../../../state/useApp";
import { Button } from "../../../../ui/Button";
import { goOnInDesk } from "../../../../ui/enterKey";
import { addAndGo, goToLine } from "../../../../ui/goToLine";
import { Notice } from "../../../../ui/Notice";
import { StatusTabs } from "../../../../ui/StatusTabs";
import type { BidCheck } from "../findings";
import { StatusTag } from "../packageColumns";
import { isUsableRow } from "../priceRows";
import { ComparePanel } from "./ComparePanel";
import { ContractPane } from "./ContractPane";
import { LossDialog } from "./LossDialog";
import { PackageFields } from "./PackageFields";
import { PackageRail } from "./PackageRail";
import { PaperOptions } from "./PaperOptions";
import { PriceSheet } from "./PriceSheet";
import { addRow } from "./packageForm";
import { useFindings } from "./useFindings";
import { usePackageExports } from "./usePackageExports";
import { usePackageForm } from "./usePackageForm";
import { useSavePackage } from "./useSavePackage";

type Pane = "lines" | "compare" | "contracts" | "papers";

interface PackageEditorProps extends PageProps {
  opened: BidPackage;
  /** Begins anew with this state of the package. */
  reopen: (pkg: BidPackage) => void;
  /**
   * Called by the back button, and also by `loadNewest` when the package is no longer there.
   */
  onBack: () => void;
}

/** One package: its lines with the prices of each firm, its contracts, and the papers that are made of them. */
export function PackageEditor({ opened, reopen, onBack, go, onDirtyChange }: PackageEditorProps) {
  const { latest, toast } = useApp();
  const editing = usePackageForm(opened, onDirtyChange);
  const { form, isDirty, edit, set, takeOver } = editing;
  const { draft, rows } = form;
  const { compared, report, totals } = useFindings(form);
  const [pane, setPane] = useState<Pane>("lines");
  // An index into the contracts, from 0. Inside ContractPane it would be lost with each change of
  // pane.
  const [contract, setContract] = useState(0);
  // Null while another pane is shown, since only PriceSheet attaches it.
  const sheet = useRef<HTMLDivElement>(null);
  // The lines pane has to be drawn before there is a sheet to scroll, so the jump waits for the
  // next frame. Done at once from the contracts pane, it would find `sheet.current` still null.
  const showLine = (line: number) => {
    setPane("lines");
    requestAnimationFrame(() => goToLine(sheet.current, line));
  };
  // `rows.length` is read before the row is added, which makes it the place of the new one from 0:
  // with three rows, the fourth is at 3. The row itself is appended to the rows that `edit` hands
  // in, not to those of this draw.
  const addLine = () =>
    addAndGo(
      () => edit((current) => ({ rows: addRow(current.rows, draft.quotes.length) })),
      sheet.current,
      rows.length,
    );
  const saving = useSavePackage(editing, showLine);
  const exports = usePackageExports(saving, takeOver);
  // One name for whatever is running, be it a save, an export or `fix`, and null when nothing is.
  // The rail and the papers pane disable their buttons by it, so one action holds back the others.
  const { busy } = saving;

  /** Nobody is asked about what was typed and not saved. */
  const leave: typeof go = (...to) => {
    // Has to come before `go`, or the change of page would still find the form marked as unsaved.
    onDirtyChange(false);
    go(...to);
  };
  // Gives up what was typed here in favour of the stored copy, which is looked up at the moment of
  // the click.
  const loadNewest = () => {
    const newest = latest("bid_packages", draft.id);
    // It may have been deleted since.
    if (newest) reopen(newest);
    else onBack();
  };
  // A firm's quote exists only after a save has made it, and may have been deleted since. So the
  // record itself is looked up and not just its id; without one the user stays on the page with
  // the form untouched.
  const preview = (quoteId: string) => {
    if (latest("quotes", quoteId)) leave("quotePreview", { id: quoteId, from: "bidPackages" });
    else toast("先点「保存」生成报价单，再预览", "error");
  };
  // Goes to the subjects page to put a finding right. A finding that names no subject leaves
  // `subjectId` empty.
  const fix = async ({ subjectId = "" }: BidCheck) => {
    // A form without a usable row is one that findMistake turns down. Trying to store it would
    // keep the user here, so the save is skipped then.
    const hasWork = isDirty && rows.some(isUsableRow);
    // When `store` gives undefined the package was not stored: the user stays, and what was typed
    // is still on the page.
    if (hasWork && !(await saving.run("fix", async () => (await saving.store()) !== undefined))) return;
    // Written after the save has succeeded and before the page changes, so that it is in place
    // when the subjects page opens.
    windowStore.write(BID_SUBJECT_FOCUS_KEY, subjectId);
    leave("bidSubjects");
  };

  // The first count takes usable rows only and can be lower than the number of lines on the sheet:
  // two filled rows and a blank one give 2.
  const panes = [
    { key: "lines", label: "报价明细", count: rows.filter(isUsableRow).length },
    { key: "compare", label: "比价看板" },
    { key: "contracts", label: "合同", count: packageContracts(draft).length },
    { key: "papers", label: "出包与打印" },
  ] as const;

  // The page is inert while `fix` saves, since anything typed after the save took the form would
  // be lost when the page changes. The key handler sits on the outermost element and so hears keys
  // from the fields as well as from the sheet.
  return (
    <div
      className="page fill desk bid-editor"
      inert={busy === "fix"}
      onKeyDown={(event) => goOnInDesk(event, { sheet: sheet.current, count: rows.length, onMore: addLine })}
    >
      {saving.isOutdated && (
        <Notice
          tone="warn"
          title="这个报价包刚在别处改过"
          actions={
            <>
              <Button small onClick={loadNewest}>
                载入最新内容
              </Button>
              <Button small onClick={saving.saveOverNewest}>
                用这里的内容覆盖
              </Button>
            </>
          }
        >
          你在这里填的内容还没有保存，请选择以哪一份为准。
        </Notice>
      )}
      <header className="page-bar">
        <Button small kind="ghost" icon="back" onClick={onBack}>
          返回列表
        </Button>
        <div>
          <span>包号</span>
          <b className="num">{draft.code}</b>
        </div>
        <div>
          <span>状态</span>
          <b>
            <StatusTag status={draft.status} />
          </b>
        </div>
      </header>
      <PackageFields draft={draft} set={set} />
      <section className="card lines">
        <StatusTabs tabs={panes} value={pane} onChange={setPane} ariaLabel="报价包内容" />
        {pane === "lines" && <PriceSheet {...{ form, edit, totals, sheet }} onMore={addLine} onPreview={preview} />}
        {pane === "compare" && <ComparePanel compared={compared} />}
        {pane === "contracts" && (
          <ContractPane {...{ form, edit, busy, exports }} selected={contract} onSelect={setContract} />
        )}
        {pane === "papers" && <PaperOptions {...{ draft, set, busy }} onQuotesWord={exports.quotesWord} />}
      </section>
      <PackageRail {...{ draft, totals, report, saving, exports }} onFix={fix} />
      {saving.question && <LossDialog {...saving.question} />}
    </div>
  );
}
