/*
 * Shows how the files were judged and offers the other way of charging them, or entry by hand. It
 * keeps no state: viewOf decides which switches are on offer, and the callbacks leave the
 * switching to the parent. A suggested split turns the notice into a warning with advice.
 */
import { Button } from "../../ui/Button";
import { Notice } from "../../ui/Notice";
import { type ExtractState, viewOf } from "../session/extractState";

interface PreflightBarProps {
  state: ExtractState;
  onDrawings: () => void;
  onDocuments: () => void;
  onManual: () => void;
}

/** Whether the files are charged as drawings or as documents, and the other way. */
export function PreflightBar({ state, onDrawings, onDocuments, onManual }: PreflightBarProps) {
  const { preflight, busy } = state;
  if (!preflight) return null;
  const { canBillAsDrawings, canReadAsDocuments } = viewOf(state);
  const { title, detail, confidence, totalPages, suggestSplit } = preflight;
  // Serves as label and as search text: with 12 pages, "共 12 页" is shown once and its first
  // occurrence is cut from the detail. The spacing must match the detail's exactly, or the count
  // appears twice. With 0 pages nothing is shown or cut.
  const pages = `共 ${totalPages} 页`;
  return (
    <Notice
      tone={suggestSplit ? "warn" : "info"}
      icon={suggestSplit ? "warn" : "check"}
      title={title}
      actions={
        <>
          {canBillAsDrawings && (
            <Button small onClick={onDrawings}>
              改成按图纸算
            </Button>
          )}
          {canReadAsDocuments && (
            <Button small disabled={busy} onClick={onDocuments}>
              改成按单据识别
            </Button>
          )}
          <Button small kind="ghost" onClick={onManual}>
            手工开单
          </Button>
        </>
      }
    >
      {confidence === "low" && "· 不太确定 "}
      {totalPages > 0 && `· ${pages} `}
      {/* The evidence begins with the same words. */}
      <span className="muted">{totalPages > 0 ? detail.replace(pages, "") : detail}</span>
      {suggestSplit && <p>两类页都在：最好在 PDF 里拆成两份分别拖进来；先按其中一种算也行，改判随时可以。</p>}
    </Notice>
  );
}
