/*
 * Shows what printing a PDF would cost and asks whether to turn the quote into an order. The
 * report supplies the page facts, the quote the print settings and notes, and the draft the priced
 * lines; without a draft the question gives way to an explanation. The answer is the only state:
 * it locks both buttons and chooses the sentence above them.
 */
import { useState } from "react";
import type { PdfReport } from "../../../documents/read/pdfInspect";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import { Button } from "../../../ui/Button";
import type { PrintQuote } from "../../answers/fileRecords";
import { Slip } from "../../slips/Slip";
import { Verdict } from "../../slips/Verdict";
import { formatFileSize } from "../../tasks/files/attachments";
import { Facts } from "./Facts";
import { Counted, type LineColumn, OrderLines } from "./OrderLines";

interface PrintQuoteCardProps {
  report: PdfReport;
  quote: PrintQuote;
  /** The order that the quote would become. */
  draft?: OrderDraft;
  /** Takes it to order entry; the question stays open when that answers false. */
  onUse: (draft: OrderDraft) => unknown;
  /** Opens the products; absent when they are closed to the user. */
  onGoProducts?: () => void;
}

/**
 * Sets out how the quantity comes about: 10 a copy and 3 copies stand beside the line's quantity.
 * The figures are taken from the line as they are, not multiplied here.
 */
const COLUMNS: readonly LineColumn[] = [
  {
    label: "项目",
    isText: true,
    cell: ({ name, spec }) => (
      <>
        <b>{name}</b>
        {spec && <small> {spec}</small>}
      </>
    ),
  },
  { label: "每份", cell: ({ qtyPerCopy, unit }) => <Counted qty={qtyPerCopy} unit={unit} /> },
  { label: "份数", cell: ({ copies }) => copies },
  { label: "数量", cell: ({ qty, unit }) => <Counted qty={qty} unit={unit} /> },
];

export const REPLACED_DRAFT_TEXT = "这张草稿已被后续修改替代；请使用下面最新一张，旧草稿不再提供「带入开单」。";

/** What printing a PDF costs, and the question whether it is to become an order. */
export function PrintQuoteCard({ report, quote, draft, onUse, onGoProducts }: PrintQuoteCardProps) {
  // Undefined means the question is still open. Either answer disables both buttons.
  const [answer, setAnswer] = useState<"yes" | "no">();
  const { name, sizeBytes, pages, colorPages, bwPages } = report;
  const { paperSize, sided, copies, notes, missing } = quote;
  const use = async () => {
    // A second call while the first is under way, or after an answer, does nothing.
    if (answer || !draft) return;
    // Set before waiting, so that the buttons are locked while onUse is still running.
    setAnswer("yes");
    // Only a plain false opens the question again. An onUse that returns nothing counts as having
    // taken the draft.
    if ((await onUse(draft)) === false) setAnswer(undefined);
  };
  // A missing draft has two meanings, told apart by the quote's lines: with lines, a later draft
  // has replaced this one; without any, nothing could be priced, and the user is sent to set up
  // the products first.
  return (
    <Slip icon="pdf" title={name} detail={formatFileSize(sizeBytes)}>
      <Facts
        facts={[
          { label: "页数", value: `${pages} 页` },
          { label: "彩色 / 黑白", value: `${colorPages} / ${bwPages} 页` },
          {
            label: "打印",
            value: `${paperSize || "自定义尺寸"} · ${sided === "double" ? "双面" : "单面"} · ${copies} 份`,
            isLong: true,
          },
        ]}
      />
      {draft && <OrderLines draft={draft} columns={COLUMNS} />}
      {notes.length > 0 && <p className="slip-note">{notes.join("")}</p>}
      {missing.length > 0 && (
        <>
          <Verdict tone="warn">货品档案里没有：{missing.join("、")}</Verdict>
          {onGoProducts && (
            <div className="slip-part">
              <Button small onClick={onGoProducts}>
                去货品管理
              </Button>
            </div>
          )}
        </>
      )}
      {!draft ? (
        <p className="slip-note">
          {quote.lines.length > 0
            ? REPLACED_DRAFT_TEXT
            : "先在「货品管理」里建好对应纸张 / 单双面的打印项目，有了单价才能算价和开单。"}
        </p>
      ) : (
        <>
          <p>{answer === "no" ? "好的，先不开单。需要时再上传一次文件就能重算。" : "要不要把这张单子带入开单页？"}</p>
          <div className="slip-foot">
            <Button kind="primary" disabled={!!answer} onClick={use}>
              是，带入开单
            </Button>
            <Button disabled={!!answer} onClick={() => setAnswer("no")}>
              否，先不用
            </Button>
          </div>
          <p className="slip-note">带入后请在开单页核对，点「保存」才落库。</p>
        </>
      )}
    </Slip>
  );
}
