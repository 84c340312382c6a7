/*
 * Renders what was read from one file as a slip: a picture row, a list of facts, a text preview,
 * notes and a button to parse it again. factsOf picks the facts that suit the report's kind, and
 * the card adds the table count and OCR confidence when the conversation has an entry for the
 * file. No state is kept here, and presses go straight back through the callbacks.
 */
import { Button } from "../../../ui/Button";
import type { FileReport, SessionFile } from "../../answers/fileRecords";
import { Slip } from "../../slips/Slip";
import { formatFileSize } from "../../tasks/files/attachments";
import { hasLowOcr } from "../blocks/fileItem";
import { type Fact, Facts } from "./Facts";
import { PdfThumbImage, ThumbImage } from "./thumbs";

interface FileReportCardProps {
  report: FileReport;
  /** How the conversation remembers the file. */
  entry?: SessionFile;
  /** A small picture of it, as a data address. */
  thumb?: string;
  onPreview?: () => void;
  onReparse?: (entry: SessionFile) => void;
}

export const REPARSE_HINT = "只在本机重读，不会把文件发到云端";

function factsOf(report: FileReport): Fact[] {
  const { widthMm, heightMm } = report;
  // Both sides must be known and above zero, otherwise this stays empty and the size fact is left
  // out. Each side is rounded by itself, so 209.9 by 297.04 gives 210×297mm.
  const size = widthMm && heightMm ? `${Math.round(widthMm)}×${Math.round(heightMm)}mm` : "";
  if (report.kind === "pdf") {
    return [
      { label: "页数", value: `${report.pages} 页` },
      { label: "彩色 / 黑白", value: `${report.colorPages} / ${report.bwPages} 页` },
      { label: "纸张", value: report.paperSize || "未识别" },
      ...(size ? [{ label: "页面尺寸", value: size }] : []),
    ];
  }
  // Any kind other than "pdf" ends up here. A DPI that is absent or 0 reads 未读到, while the
  // character count is dropped altogether when no text was found.
  return [
    { label: "像素尺寸", value: `${report.widthPx}×${report.heightPx} px` },
    ...(size ? [{ label: "毫米尺寸", value: size }] : []),
    { label: "DPI", value: report.dpi ? Math.round(report.dpi) : "未读到" },
    ...(report.hasText ? [{ label: "识别字数", value: `${report.textChars} 字` }] : []),
  ];
}

/** What was found out about one file. */
export function FileReportCard({ report, entry, thumb, onPreview, onReparse }: FileReportCardProps) {
  const isPdf = report.kind === "pdf";
  const { name, sizeBytes, textPreview, textTruncated, notes } = report;
  // Without an entry there is nothing to judge and this is false. When true, it adds the request
  // to check to the confidence and marks that fact as doubtful and long.
  const isLow = !!entry && hasLowOcr(entry);
  // A PDF without a thumb loses the whole picture row, preview button included, while an image
  // keeps the row even without one. Parsing again needs the entry as well as the callback, because
  // the entry is what gets handed over.
  return (
    <Slip icon={isPdf ? "pdf" : "image"} title={name} detail={formatFileSize(sizeBytes)}>
      {(!isPdf || thumb) && (
        <div className="slip-part row">
          {isPdf ? (
            <PdfThumbImage src={thumb} size={72} name={name} onOpen={onPreview} />
          ) : (
            <ThumbImage src={thumb} size={72} alt={name} onOpen={onPreview} />
          )}
          {onPreview && (
            <Button small onClick={onPreview}>
              {isPdf ? "查看首页" : "查看原图"}
            </Button>
          )}
        </div>
      )}
      <Facts
        facts={[
          ...factsOf(report),
          !!entry?.tables && { label: "表数", value: `${entry.tables} 张` },
          !!entry?.ocr && {
            label: "OCR 置信度",
            value: `${entry.ocr}%${isLow ? "（偏低，请核对）" : ""}`,
            isDoubtful: isLow,
            isLong: isLow,
          },
        ]}
      />
      {textPreview && (
        <p className="slip-note">
          <b>文字预览</b>
          <br />
          {textPreview}
          {textTruncated && "…"}
        </p>
      )}
      {notes.length > 0 && <p className="slip-note">{notes.join("；")}</p>}
      {entry && onReparse && (
        <div className="slip-foot">
          <Button small icon="refresh" title={REPARSE_HINT} onClick={() => onReparse(entry)}>
            重新解析
          </Button>
        </div>
      )}
    </Slip>
  );
}
