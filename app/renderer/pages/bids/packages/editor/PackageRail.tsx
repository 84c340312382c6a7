/*
 * Shows the firms' totals and the check list, and starts saving and exporting. The checks in
 * `report` decide which exports go ahead; a refused one leads the user to the list instead. Its
 * only state is whether an export has been refused, while running actions and failures come from
 * `saving`.
 */
import { useRef, useState } from "react";
import { formatMoney } from "../../../../core/basics/numbers";
import { slotLetter } from "../../../../core/bids/bidSubjects";
import type { BidPackage } from "../../../../core/records/bids";
import { useApp } from "../../../../state/useApp";
import { Button } from "../../../../ui/Button";
import { Hint, Sum } from "../../../../ui/Sum";
import { isAboutOneOwner } from "../bidChecks";
import type { BidCheck } from "../findings";
import { slotName } from "../slotQuote";
import { CheckPanel } from "./BidCheckList";
import { describeTotals } from "./packageForm";
import type { Findings } from "./useFindings";
import type { PackageExports } from "./usePackageExports";
import type { PackageSaving } from "./useSavePackage";

const TIP = "保存后每家各生成一条报价单（客户报价里可查、可单独改版式）；导出为一份 PDF，每家一页。";

/**
 * `totals` has to be in the order of `draft.quotes`, as both are read by the same index: the sum
 * beside the first letter is `totals[0]`.
 */
interface PackageRailProps extends Pick<Findings, "report" | "totals"> {
  draft: BidPackage;
  saving: PackageSaving;
  exports: PackageExports;
  onFix: (check: BidCheck) => void;
}

/** What each firm comes to, what the papers still lack, and the buttons that end the work. */
export function PackageRail({
  draft,
  totals,
  report,
  saving: { busy, save, failure },
  exports,
  onFix,
}: PackageRailProps) {
  const { writeBlockReason, toast } = useApp();
  // Needed only to find the first entry of the check list when an export is refused.
  const body = useRef<HTMLDivElement>(null);
  // Set by the first refusal and not taken back here, so the list keeps being told of it while the
  // rail is mounted.
  const [isRefused, setRefused] = useState(false);
  // Spread over all four buttons: none can be pressed while an action runs or writing is blocked.
  // An empty reason becomes undefined, so that the buttons get no empty title.
  const acting = { disabled: busy !== null || writeBlockReason !== "", title: writeBlockReason || undefined };
  // Wraps a write in a click handler that asks first whether it is allowed. The button stays
  // enabled on purpose of the message: pressing it tells how many errors are left and scrolls to
  // the first check, which a disabled button could not do.
  const when = (isAllowed: boolean, write: () => unknown) => () => {
    if (isAllowed) return write();
    setRefused(true);
    toast(`还有 ${report.errors} 项必须补齐（见上方检查清单）`, "error");
    body.current?.querySelector(".bid-checks > li")?.scrollIntoView({ block: "center" });
  };
  // Quotes may be printed while other papers are missing, but never as offers that compete when they do not.
  const areRivals = !report.checks.some(isAboutOneOwner);
  // The full package, as PDF or Word, needs `report.canExport`; the quotes as PDF need only
  // `areRivals`. Saving is not wrapped in `when`, so a package with open checks can still be
  // stored from here.
  return (
    <aside className="rail">
      <div className="rail-body" ref={body}>
        {draft.quotes.map((slot, index) => (
          <Sum key={slot.subjectId} label={`${slotLetter(index)} · ${slotName(slot)}`}>
            <b className="num">{formatMoney(totals[index])}</b>
          </Sum>
        ))}
        <CheckPanel report={report} isRefused={isRefused} onFix={onFix} />
      </div>
      <footer className="rail-foot">
        {failure && (
          <p className="save-failure" role="alert">
            {failure}
          </p>
        )}
        <Button {...acting} kind="primary" className="main" onClick={when(report.canExport, exports.packagePdf)}>
          {busy === "packagePdf" ? "生成中…" : "导出完整包 PDF"}
        </Button>
        <Button {...acting} className="main" onClick={save}>
          {busy === "save" ? "保存中…" : "保存"}
        </Button>
        <Button {...acting} onClick={when(report.canExport, exports.packageWord)}>
          {busy === "packageWord" ? "生成中…" : "导出完整包 Word"}
        </Button>
        <Button {...acting} onClick={when(areRivals, exports.quotesPdf)}>
          {busy === "quotesPdf" ? "导出中…" : "导出三家 PDF"}
        </Button>
        <Hint text={TIP} />
        <output>{describeTotals(totals)}</output>
      </footer>
    </aside>
  );
}
