import { type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { formatCount, formatMoney, formatPrice, formatQty } from "../../../core/basics/numbers";
import { messageOf, toHalfWidth } from "../../../core/basics/texts";
import type { Order } from "../../../core/records/order";
import type { Settings } from "../../../core/records/settings";
import { exportElementPdf, exportPagesPdf } from "../../../documents/exportPdf";
import { numberedSheets } from "../../../documents/numberedSheets";
import { PAPER_PRESETS, PIXELS_PER_MM, printElement } from "../../../documents/print";
import { usePaperFit } from "../../../documents/usePaperFit";
import { ReadOut } from "../../../parts/ReadOut";
import { shopDisplayName } from "../../../parts/shopName";
import { Button } from "../../../ui/Button";
import { Card } from "../../../ui/Card";
import { EmptyState } from "../../../ui/EmptyState";
import { onFirstPress } from "../../../ui/firstPress";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { useNow } from "../../../ui/useNow";
import "./receipt.css";
import {
  amountPairs,
  infoPairs,
  isSettled,
  itemTitle,
  KEY_AMOUNTS,
  type Pair,
  planReceiptSheets,
  RECEIPT_PAPER_OPTIONS,
  type ReceiptPaper,
  type ReceiptRow,
  receiptFileName,
  shopLines,
} from "./receiptForm";

interface ReceiptViewProps {
  /** Absent when the order is not in the store. */
  order: Order | undefined;
  settings: Settings;
  /** Who prints: not always the one who handled the order, whom the paper names as well. */
  userName: string;
  paper: ReceiptPaper;
  onPaper: (paper: ReceiptPaper) => void;
  markPrinted: (orderId: string) => Promise<void>;
  toast: (text: string, type?: "success" | "error") => void;
  /** The page that the way back leads to. */
  backTo: string;
  onBack: () => void;
  onEdit: () => void;
  /** What is told of the order above its paper, and not printed. */
  children?: ReactNode;
}

/** How a sheet that flows over several pages is cut. */
const LONG_SHEET = { repeatTableHeader: true, footerSelector: "footer", pageNoSelector: ".page-no" };

/** One order as the shop's printed work sheet, to be printed or saved as a PDF. */
export function ReceiptView(props: ReceiptViewProps) {
  const { order, settings, userName, paper, onPaper, markPrinted, toast, backTo, onBack, onEdit, children } = props;
  const [busy, setBusy] = useState<"print" | "pdf">();
  const [progress, setProgress] = useState("");
  const papers = useRef<HTMLDivElement>(null);
  const stage = usePaperFit(PAPER_PRESETS[paper].widthMm);

  if (!order) {
    return (
      <Card>
        <EmptyState icon="order" text="未找到该单据，可能已被删除" />
      </Card>
    );
  }

  async function print(shown: Order) {
    if (!papers.current) return;
    setBusy("print");
    try {
      const long = papers.current.querySelector<HTMLElement>("[data-flows]");
      await printElement(long ? numberedSheets(long, 7) : papers.current, PAPER_PRESETS[paper]);
    } catch (error) {
      toast(`打印失败：${messageOf(error)}`, "error");
      return;
    } finally {
      setBusy(undefined);
    }
    // The paper is printed whether or not the ledger could count it.
    await markPrinted(shown.id).catch(() => {});
  }

  async function exportPdf(shown: Order) {
    const sheets = [...(papers.current?.querySelectorAll<HTMLElement>(".receipt-paper") ?? [])];
    const [first] = sheets;
    if (!first) return;
    setBusy("pdf");
    try {
      const name = receiptFileName(shown);
      const page = { ...PAPER_PRESETS[paper], marginMm: 0 };
      const onPage = (done: number, total: number) => setProgress(total > 1 ? ` ${done} / ${total}` : "");
      // A sheet that flows over several pages needs margins where it is cut.
      const pdf = first.hasAttribute("data-flows")
        ? await exportElementPdf(first, name, { ...page, marginMm: 8 }, { ...LONG_SHEET, onPage })
        : await exportPagesPdf(sheets, name, page, false, { onPage });
      if (!pdf) return;
      // The file lies on the disk whether or not the ledger could count it.
      await markPrinted(shown.id).catch(() => {});
      toast("PDF 已导出");
    } catch (error) {
      toast(`PDF 导出失败：${messageOf(error)}`, "error");
    } finally {
      setBusy(undefined);
      setProgress("");
    }
  }

  const sheets = planReceiptSheets(order.items, paper);
  return (
    <div className="page">
      <div className="paper-bar no-print">
        <Button icon="back" onClick={onBack}>
          返回{backTo}
        </Button>
        <dl>
          <ReadOut label="单据编号">{order.code}</ReadOut>
          <ReadOut label="客户单位" gives>
            {order.customerName}
          </ReadOut>
          <ReadOut label="应收金额">{formatMoney(order.totalAmount)}</ReadOut>
          <ReadOut label="未结金额" tone={isSettled(order) ? "ok" : "bad"}>
            {formatMoney(order.unpaidAmount)}
          </ReadOut>
          <ReadOut label="已打印">{`${order.printCount} 次`}</ReadOut>
        </dl>
        <div className="paper-bar-end">
          <SegmentedControl value={paper} options={RECEIPT_PAPER_OPTIONS} onChange={onPaper} />
          <Button icon="printer" disabled={busy !== undefined} onClick={onFirstPress(() => print(order))}>
            打印
          </Button>
          <Button icon="edit" onClick={onEdit}>
            修改单据
          </Button>
          <Button kind="primary" icon="pdf" disabled={busy !== undefined} onClick={() => exportPdf(order)}>
            {busy === "pdf" ? `正在生成 PDF...${progress}` : "导出 PDF 文件"}
          </Button>
        </div>
      </div>
      {children}
      <div className="paper-stage" ref={stage}>
        <div ref={papers}>
          {sheets.map((rows, index) => (
            <Sheet
              key={index}
              order={order}
              settings={settings}
              paper={paper}
              rows={rows}
              page={`第${index + 1}页 / 共${sheets.length}页`}
              printedBy={userName}
            />
          ))}
        </div>
      </div>
      <p className="paper-hint no-print">
        提示：三联单每张固定排 12 行明细，超过会自动再起一张三联单续印（页码自动标注）；默认三联单（9.5in × 5.5in，241 ×
        139.7mm），点「A4 排版」可切成 A4。
      </p>
    </div>
  );
}

interface SheetProps {
  order: Order;
  settings: Settings;
  paper: ReceiptPaper;
  rows: ReceiptRow[];
  page: string;
  printedBy: string;
}

/** Type sizes of the three-part form in px, the usual one first. */
const TRIPLE_TYPE_SIZES = [12, 11, 10, 9, 8];

/**
 * Long texts make a three-part form smaller in type: one that ran over would spoil the next form in the printer.
 * An A4 sheet may run over; it is then marked, since a sheet that flows is laid out differently.
 */
function useSheetFit(paper: ReceiptPaper) {
  const sheet = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const element = sheet.current;
    if (!element) return;
    const fits = () => element.offsetHeight <= Math.ceil(PAPER_PRESETS[paper].heightMm * PIXELS_PER_MM);
    element.style.fontSize = "";
    element.toggleAttribute("data-flows", false);
    element.toggleAttribute("data-long-name", false);
    const [name, title] = element.querySelectorAll<HTMLElement>("h2 > span");
    element.toggleAttribute("data-long-name", name?.offsetTop !== title?.offsetTop);
    if (paper === "a4") element.toggleAttribute("data-flows", !fits());
    else if (!fits()) {
      for (const size of TRIPLE_TYPE_SIZES) {
        element.style.fontSize = `${size}px`;
        if (fits()) return;
      }
    }
  });
  return sheet;
}

function Sheet({ order, settings, paper, rows, page, printedBy }: SheetProps) {
  const sheet = useSheetFit(paper);
  const now = useNow();
  return (
    <article ref={sheet} className={`paper receipt-paper ${paper}`}>
      <header>
        <h2>
          <span>{shopDisplayName(settings)}</span>
          <wbr />
          <span>{settings.receiptTitle}</span>
        </h2>
        <p>
          No：<strong>{order.code}</strong>
        </p>
      </header>
      <Pairs pairs={infoPairs(order)} />
      <table>
        <colgroup>
          {COLUMNS.map(({ header, width }) => (
            <col key={header} style={{ width: `${width}%` }} />
          ))}
        </colgroup>
        <thead>
          <tr>
            {COLUMNS.map(({ header }) => (
              <th key={header}>{header}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr key={row.number} className={row.item ? undefined : "blank"}>
              {COLUMNS.map(({ header, cell }, column) => (
                <td key={header}>{row.item ? cell(row.item, row.number) : column === 0 && "\u00a0"}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      <Pairs pairs={amountPairs(order, now)} dotted />
      <footer>
        <div>
          {shopLines(settings).map((line) => (
            <p key={line}>{line}</p>
          ))}
        </div>
        <div>
          <p className="page-no">{page}</p>
          <small>
            <span className="of-several">{order.code} · </span>打印人：{printedBy}
          </small>
        </div>
      </footer>
    </article>
  );
}

function Pairs({ pairs, dotted }: { pairs: Pair[]; dotted?: boolean }) {
  return (
    <dl className={dotted ? "dotted" : undefined}>
      {pairs.map(([label, value]) => (
        <div key={label} className={KEY_AMOUNTS.includes(label) ? "key" : undefined}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}

interface Column {
  header: string;
  /** Percent of the table's width. */
  width: number;
  cell: (item: Order["items"][number], number: number) => ReactNode;
}

/** A number on one line: smaller in type where it has more characters than its column has room for. */
const figure = (text: string, room = 8.5) => (
  <span className="receipt-number" style={text.length > room ? { fontSize: `${room / text.length}em` } : undefined}>
    {text}
  </span>
);

/** As it was typed, with plain points: 12。5. A long measure goes on in a second line, but only from one number to the next. */
const measure = (text: string) =>
  toHalfWidth(text)
    .replaceAll("。", ".")
    .replace(/(?=[-+*/×])/g, "\u200b");

const COLUMNS: Column[] = [
  { header: "序号", width: 8, cell: (_, number) => number },
  { header: "经营项目", width: 33, cell: itemTitle },
  { header: "单位", width: 8, cell: ({ unit }) => unit },
  { header: "实价", width: 9, cell: ({ price }) => figure(formatPrice(price)) },
  { header: "份数", width: 9, cell: ({ copies }) => figure(formatCount(copies)) },
  { header: "计量明细", width: 11, cell: ({ qtyExpr, qtyPerCopy }) => measure(qtyExpr || formatQty(qtyPerCopy)) },
  { header: "数量", width: 10, cell: ({ qty }) => figure(formatCount(qty)) },
  { header: "金额小计", width: 12, cell: ({ amount }) => figure(formatMoney(amount), 11) },
];
