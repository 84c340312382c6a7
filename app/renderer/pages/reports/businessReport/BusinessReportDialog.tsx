import { type BusinessReport, reportPeriod } from "../../../core/businessReport";
import { exportBusinessReportExcel } from "../../../documents/exports/businessReport";
import { usePaperFit } from "../../../documents/usePaperFit";
import { ExportButton } from "../../../parts/ExportButton";
import { WholePaper } from "../../../parts/ledgerPaper/EntryTable";
import { usePaperOutput } from "../../../parts/ledgerPaper/usePaperOutput";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { onFirstPress } from "../../../ui/firstPress";
import { Modal } from "../../../ui/Modal";
import { BusinessReportPaper } from "./BusinessReportPaper";

/** The report on its paper, to be printed or saved. */
export function BusinessReportDialog({ report, onClose }: { report: BusinessReport; onClose: () => void }) {
  const { settings, currentUser } = useApp();
  const output = usePaperOutput();
  const stage = usePaperFit();
  const hasData = report.orders.length + report.expenses.length + report.incomes.length > 0;

  const savePdf = () => output.savePdf(`营业报表_${reportPeriod(report, "_")}.pdf`, "营业报表 PDF 已导出");

  const isBlocked = !hasData || output.isBusy;
  return (
    <Modal
      title={`营业报表 · ${reportPeriod(report)}`}
      size="full"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>关闭</Button>
          <ExportButton
            disabled={isBlocked}
            nothing={!hasData && "所选期间没有可导出的数据"}
            onExport={() => exportBusinessReportExcel(report, settings)}
            done="营业报表已导出到 Excel"
          />
          <Button icon="printer" disabled={isBlocked} onClick={onFirstPress(output.print)}>
            打印
          </Button>
          <Button kind="primary" icon="pdf" disabled={isBlocked} onClick={savePdf}>
            {output.pdfLabel("导出 PDF 并打印")}
          </Button>
        </>
      }
    >
      <div className="paper-stage" ref={stage}>
        <WholePaper value={output.isWhole}>
          <BusinessReportPaper
            ref={output.ref}
            report={report}
            settings={settings}
            userName={currentUser?.name ?? ""}
          />
        </WholePaper>
      </div>
    </Modal>
  );
}
