/*
 * Turns paper into a table in two stages: text is obtained first, then sent for extraction once
 * the user has agreed. A PDF with a text layer arrives with its text ready, while a scan or
 * picture has to go through OCR in its card. Both cards end in extract from useExtraction, which
 * is given the onTable callback of the page. In the local edition Consent offers no checkbox, so
 * agreement stays false and the extraction buttons stay disabled.
 */
import { useEffect, useState } from "react";
import { isAbortError } from "../../core/basics/abort";
import { messageOf } from "../../core/basics/texts";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { ImportKind } from "../../core/vocabulary";
import type { OcrProgress } from "../../documents/read/ocr";
import type { PdfTextResult } from "../../documents/read/pdfText";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { Notice } from "../../ui/Notice";
import { ProgressBar } from "../../ui/ProgressBar";
import { type Recognized, recognizeScan, type Scan } from "./paper";
import { type TakeTable, useExtraction } from "./useExtraction";
import { useRun } from "./useRun";

interface PaperProps {
  kind: ImportKind;
  onTable: TakeTable;
}

/** The text of a PDF, which the service can turn into a table once the user agrees. */
export function PdfTextCard({ kind, text, onTable }: PaperProps & { text: PdfTextResult }) {
  // Starts as false with each mounted card and is kept nowhere else, so agreement given for one
  // card does not carry over to another.
  const [hasAgreed, setAgreed] = useState(false);
  const { isExtracting, extract } = useExtraction(kind, onTable);
  const { pages, charCount, truncated, lines, garbledPages } = text;
  // The preview is cut to 12 lines, but extract receives text.text, not the shown lines. Pages
  // with undeclared characters are named before the consent, so that the user knows which amounts
  // to compare with the original.
  return (
    <Card icon="pdf" title="PDF 文字层已抽出" note={`${pages} 页 · ${charCount} 字${truncated ? "（已截取）" : ""}`}>
      <div className="stack">
        <p className="note">
          文字是在本机抽出来的，没有上传 PDF 文件。如果这上面看不到文字，说明是扫描件， 页面上会提示改用下方的本机 OCR。
        </p>
        <FirstLines lines={lines} most={12} />
        {garbledPages.length > 0 && (
          <Notice tone="warn">
            第 {garbledPages.join("、")} 页有文件没有说明的字符，金额可能缺字，请对照原件核对。
          </Notice>
        )}
        <Consent isGiven={hasAgreed} onChange={setAgreed}>
          我确认：这份 PDF 的文字会发送到云端 AI 用于本次识别；服务器不保存原文。 识别结果仍需在下方逐条核对，AI
          不会直接写入账本。
        </Consent>
        <div className="row">
          <Button
            kind="primary"
            icon="pdf"
            disabled={!hasAgreed || isExtracting}
            onClick={() => extract({ text: text.text, label: `PDF · ${pages} 页` })}
          >
            {isExtracting ? "识别中..." : "识别成明细表"}
          </Button>
        </div>
      </div>
    </Card>
  );
}

/** A scan or photograph, whose text is recognised on this computer first. */
export function ScanCard({ kind, scan, onTable }: PaperProps & { scan: Scan }) {
  const { toast } = useApp();
  const [recognized, setRecognized] = useState<Recognized | null>(null);
  const [progress, setProgress] = useState<OcrProgress | null>(null);
  const [hasAgreed, setAgreed] = useState(false);
  const { isExtracting, extract } = useExtraction(kind, onTable);
  const run = useRun();
  // A non-null progress means that OCR is running, even at 0 percent; there is no separate flag
  // for it.
  const isBusy = progress !== null || isExtracting;
  const isPicture = scan.type === "image";

  // Runs OCR under its own abort signal and checks that signal after the wait, so that a cancelled
  // run changes nothing on the card. Errors end in a toast and are not thrown on.
  const recognize = async () => {
    const signal = run.begin();
    setRecognized(null);
    // Agreement belongs to the text that was on show; text from a new run has to be agreed to
    // again.
    setAgreed(false);
    // Set before the wait, so the buttons are disabled from the start and a second click cannot
    // begin another run.
    setProgress({ progress: 0, status: "准备识别" });
    try {
      const read = await recognizeScan(scan, setProgress, signal);
      if (signal.aborted) return;
      setRecognized(read);
      // A doubtful reading is kept and can still be used; it is merely announced here and marked
      // on the card.
      if (read.isDoubtful) toast(`OCR 置信度 ${Math.round(read.confidence)} 分，偏低；请逐条核对`, "error");
    } catch (error) {
      // Cancelling is not a failure, so it raises no toast.
      if (signal.aborted || isAbortError(error)) return;
      toast(`OCR 失败：${messageOf(error)}。可换一张更清晰的照片，或改用 Excel`, "error");
    } finally {
      // After an abort the progress may belong to a newer run, and clearing it would make that run
      // look finished. An abort error without an aborted signal still gets here and frees the
      // buttons.
      if (!signal.aborted) setProgress(null);
    }
  };

  // Starting OCR again clears the recognized text, so the card falls back to the single start
  // button, which then shows that it is busy. The doubt passed to extract is an empty string when
  // the confidence is good enough.
  return (
    <Card icon="camera" title="扫描件 / 图片 OCR" note="本机识别，图片不上传">
      <div className="scan">
        {isPicture && <Picture file={scan.file} />}
        <div className="stack">
          <p className="note">
            {isPicture
              ? `图片只在本机做 OCR，不上传${IS_LOCAL_EDITION ? "" : "；识别出的文字会交给云端 AI 整理成明细（需勾选确认）"}。`
              : "这份 PDF 没有文字层（扫描件）。会先把前 3 页渲染成图片，再在本机 OCR。"}
            手写账本识别率不稳定，结果必须逐条核对。
          </p>
          {progress && (
            <div className="stack">
              <p>{`${progress.status} · ${Math.round(progress.progress * 100)}%`}</p>
              <ProgressBar label="OCR 进度" done={progress.progress} total={1} />
            </div>
          )}
          {recognized && (
            <>
              <p>
                {"OCR 置信度 "}
                <b className={recognized.isDoubtful ? "bad" : "ok"}>{Math.round(recognized.confidence)} 分</b>
                {recognized.isDoubtful && <span className="bad"> 偏低，请逐条核对，尤其是金额与单号</span>}
              </p>
              <FirstLines lines={recognized.lines} most={15} />
              <Consent isGiven={hasAgreed} onChange={setAgreed}>
                我确认：上面这段 OCR 文字会发送到云端 AI 整理成明细；图片本身不上传，服务器也不保存原文。
              </Consent>
            </>
          )}
          <div className="row">
            {recognized ? (
              <>
                <Button
                  kind="primary"
                  icon="save"
                  disabled={!hasAgreed || isBusy}
                  onClick={() =>
                    extract({
                      ...recognized,
                      doubt: recognized.isDoubtful
                        ? `OCR 置信度 ${Math.round(recognized.confidence)} 分，偏低；请逐条核对文字与金额`
                        : "",
                    })
                  }
                >
                  {isExtracting ? "整理中..." : "整理成明细表"}
                </Button>
                <Button disabled={isBusy} onClick={recognize}>
                  重新 OCR
                </Button>
              </>
            ) : (
              <Button kind="primary" icon="camera" disabled={isBusy} onClick={recognize}>
                {isBusy ? "识别中..." : isPicture ? "开始 OCR" : "OCR 前 3 页"}
              </Button>
            )}
          </div>
        </div>
      </div>
    </Card>
  );
}

/**
 * Shows a local file without reading it into state: the browser gives it a temporary address. The
 * first render has none yet and yields nothing, which avoids an image with an empty source.
 */
function Picture({ file }: { file: File }) {
  const [address, setAddress] = useState("");
  useEffect(() => {
    const made = URL.createObjectURL(file);
    setAddress(made);
    // Runs when the file changes or the card goes away. Without it the browser would keep the
    // file's data reachable for as long as the document lives.
    return () => URL.revokeObjectURL(made);
  }, [file]);
  return address ? <img src={address} alt="待识别图片" /> : null;
}

/**
 * Shortens the display, not the data: of 20 lines with most at 12, the first 12 appear, followed
 * by a remark that this is a preview. Exactly 12 lines get no remark.
 */
const FirstLines = ({ lines, most }: { lines: readonly string[]; most: number }) => (
  <pre className="read-lines">
    {lines.slice(0, most).join("\n")}
    {lines.length > most && `\n…（仅预览前 ${most} 行）`}
  </pre>
);

interface ConsentProps {
  isGiven: boolean;
  onChange: (isGiven: boolean) => void;
  children: string | string[];
}

/** Without it the text stays here. The local editions have nobody to send it to. */
const Consent = ({ isGiven, onChange, children }: ConsentProps) =>
  IS_LOCAL_EDITION ? (
    <Notice tone="info">本地版不联网，不能把文字整理成明细表：请对照上面的文字填好 Excel 模板，再导入。</Notice>
  ) : (
    <label className="check long">
      <input type="checkbox" checked={isGiven} onChange={({ target }) => onChange(target.checked)} />
      <span>{children}</span>
    </label>
  );
