/*
 * Draws the cards for uploaded files: reports with and without a thumbnail, a design task, a group
 * of files and a print quote. The samples build on one another, with the session file taking its
 * name and parsed document from the PDF samples. The file group alone is live: it keeps its list
 * in state and passes it through the real functions for merging and splitting.
 */
import { useState } from "react";
import type { ParsedDoc } from "../../../documents/read/parsedDoc";
import type { PdfReport } from "../../../documents/read/pdfInspect";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import type { DesignTask, FileReport, PrintQuote, SessionFile } from "../../answers/fileRecords";
import { mergeSessionFileGroup } from "../../tasks/files/sessionFileList";
import { DesignTaskCard } from "./DesignTaskCard";
import { FileGroupCard } from "./FileGroupCard";
import { FileReportCard } from "./FileReportCard";
import { splitSessionFile } from "./fileParts";
import { PrintQuoteCard } from "./PrintQuoteCard";
import { Showcase } from "./Showcase";

export const title = "助手：文件卡片";

const nothing = () => undefined;

/**
 * The drawing has to be encoded, because the # of its colours would otherwise start the fragment
 * of the URL and cut the image off.
 */
const THUMB = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 60 60"><path d="M10 8h40v44H10z" fill="#cfebd2"/><path d="M16 18h28M16 26h28M16 34h16" stroke="#2a7d3f" stroke-width="3"/></svg>',
)}`;

/**
 * One colour page and two black-and-white ones make up the 3 pages.
 */
const PDF: PdfReport = {
  kind: "pdf",
  name: "开学物料清单.pdf",
  sizeBytes: 831_488,
  pages: 3,
  colorPages: 1,
  bwPages: 2,
  paperSize: "A4",
  widthMm: 210,
  heightMm: 297,
  hasText: true,
  textPreview: "启明小学 2027 年春季开学物料：宣传展板 80×120cm 6 块；校园画册 32P 骑马钉 200 本；PVC 胸牌",
  textTruncated: true,
  notes: [],
};
/**
 * A photo has no size in millimetres here, and its long name tries out how the card deals with
 * overflow.
 */
const IMAGE: FileReport = {
  kind: "image",
  name: "展板手稿（第二版，张老师改过的，以这张为准）IMG_20261231_102455_final_final.jpg",
  sizeBytes: 2_516_582,
  widthPx: 3024,
  heightPx: 4032,
  hasText: false,
  textChars: 0,
  textPreview: "",
  textTruncated: false,
  notes: ["图片没有 DPI 信息，只能给出像素尺寸，无法换算成毫米", "文字太淡"],
};

/**
 * The pages differ on purpose of the sample: one has a size label, one only millimetres, one no
 * text. Both tables sit on page 1, and the first has a row with one cell under four headings, so
 * rows need not be equally long.
 */
const DOC: ParsedDoc = {
  fileName: PDF.name,
  ext: "pdf",
  bytes: PDF.sizeBytes,
  pages: [
    { index: 1, sizeLabel: "A4", text: "启明小学 2027 年春季开学物料" },
    { index: 2, width: 210, height: 900, unit: "mm", text: "第二页" },
    { index: 3, sizeLabel: "A4" },
  ],
  tables: [
    { page: 1, rows: [["项目", "规格", "数量", "单价"], ["展板"]], confidence: 1 },
    { page: 1, rows: [["姓名", "班级"]], confidence: 1 },
  ],
  metadata: {},
  warnings: [],
  parser: "pdf",
  confidence: 1,
};
/**
 * The counts of pages and tables repeat those of the document and have to change along with it.
 * The group is the file's own name, as for a file that stands alone.
 */
const FILE: SessionFile = {
  id: "f1",
  name: PDF.name,
  kind: "pdf",
  size: 831_488,
  status: "parsed",
  group: PDF.name,
  pages: 3,
  tables: 2,
  doc: DOC,
};
/**
 * Covers three outcomes: parsed with its document, an image with a low ocr value, and a file put
 * off with an error text and no page count.
 */
const READ: SessionFile[] = [
  FILE,
  {
    id: "f2",
    name: IMAGE.name,
    kind: "image",
    size: 2_516_582,
    status: "parsed",
    group: IMAGE.name,
    pages: 1,
    ocr: 41,
    summary: "3024×4032px",
  },
  {
    id: "f3",
    name: "图纸.dwg",
    kind: "dwg",
    size: 0,
    status: "deferred",
    group: "图纸.dwg",
    error: "请导出 PDF 后再上传",
  },
];
/**
 * Adds an empty File to each entry. The sizes on show come from the entries, as these files have
 * no bytes.
 */
const FILES: SessionFile[] = READ.map((each) => ({ ...each, file: new File([], each.name) }));

/** Merging and splitting work. */
function LiveFileGroup() {
  // Both handlers replace the whole list. Splitting may yield nothing, and then the old list
  // stays.
  const [files, setFiles] = useState(FILES);
  return (
    <FileGroupCard
      entries={files}
      busy={false}
      onReparse={nothing}
      onMerge={(items) => setFiles(mergeSessionFileGroup(files, items))}
      onSplit={(item, mode, values) => setFiles(splitSessionFile(files, item, mode, values)?.files ?? files)}
    />
  );
}

const QUOTE: PrintQuote = {
  copies: 30,
  sided: "double",
  paperSize: "A4",
  colorSheets: 4,
  bwSheets: 8,
  lines: [],
  total: 216,
  missing: [],
  customerName: "",
  notes: [],
};
const item = {
  productId: "p",
  category: "复印打印",
  unit: "张",
  spec: "A4 双面",
  qtyExpr: "4",
  remark: "",
  copies: 30,
};
/**
 * 4 sheets for 30 copies are 120 at 1.2 yuan, or 144; 8 sheets are 240 at 0.3, or 72. Together
 * they make 216, the same total as in the quote, so the two must be changed together.
 */
const DRAFT = {
  items: [
    { ...item, name: "彩色打印", qtyPerCopy: 4, qty: 120, price: 1.2, amount: 144 },
    { ...item, name: "黑白打印", qtyPerCopy: 8, qty: 240, price: 0.3, amount: 72 },
  ],
  total: 216,
} as unknown as OrderDraft;

/**
 * The size in millimetres follows from pixels and resolution: 4724 / 150 × 25.4 is about 800, and
 * 7087 / 150 × 25.4 about 1200.
 */
const DESIGN: DesignTask = {
  fileName: "招生展板.psd",
  widthPx: 4724,
  heightPx: 7087,
  widthMm: 800,
  heightMm: 1200,
  sizeText: "4724×7087px / 150DPI ≈ 800×1200mm",
  designType: "poster",
  designTypeLabel: "海报 / 展板",
  layerCount: 26,
  textLayerCount: 4,
  textLayers: ["2027 年春季招生", "报名电话", "启明小学"],
  colorMode: "RGB",
  warnings: ["颜色模式是 RGB，印前要转 CMYK"],
  missing: ["材料", "工艺", "数量", "交期"],
  questions: [],
};

/**
 * Some cards get fewer handlers and fields than others, to show them without a thumbnail, paper
 * size or text. The quote without prices also goes without a draft.
 */
export const Section = () => (
  <>
    <Showcase
      cards={{
        "PDF，识别没把握": (
          <FileReportCard
            report={PDF}
            entry={{ ...FILE, ocr: 54 }}
            thumb={THUMB}
            onPreview={nothing}
            onReparse={nothing}
          />
        ),
        图片: <FileReportCard report={IMAGE} thumb={THUMB} onPreview={nothing} />,
        没有缩略图: <FileReportCard report={{ ...PDF, paperSize: "", widthMm: 0, textPreview: "" }} />,
        设计稿: <DesignTaskCard task={DESIGN} onGoOrder={nothing} />,
      }}
    />
    <Showcase
      cards={{
        "多个文件（按钮可用）": <LiveFileGroup />,
        打印报价: <PrintQuoteCard report={PDF} quote={QUOTE} draft={DRAFT} onUse={nothing} onGoProducts={nothing} />,
        没有价目: (
          <PrintQuoteCard
            report={PDF}
            quote={{
              ...QUOTE,
              paperSize: "",
              missing: ["彩色打印（A4）", "黑白打印（A4）"],
              notes: ["自定义尺寸按第一页估算。"],
            }}
            onUse={nothing}
            onGoProducts={nothing}
          />
        ),
      }}
    />
  </>
);
