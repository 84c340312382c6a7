/*
 * Covers the first two decisions of an import: what kind of data it is, with its options, and
 * which file it comes from. Both cards read the same migration object and pass clicks, dates and
 * files to its methods, so a choice in the first shows in the second at once. The kind also
 * decides whether the file picker takes PDFs and pictures besides spreadsheets. While a write is
 * running, the kind, its options, the date and the file cannot be changed; the template can still
 * be downloaded.
 */
import { messageOf } from "../../core/basics/texts";
import { IS_LOCAL_EDITION } from "../../core/edition";
import type { ImportKind } from "../../core/vocabulary";
import { takesPaper } from "../../documents/imports/migration/importBatch";
import { type ImportTable, sheetsFor } from "../../documents/imports/migration/importTable";
import { IMPORT_KINDS } from "../../documents/imports/migration/kinds";
import { downloadImportTemplate } from "../../documents/imports/migration/template";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { Card } from "../../ui/Card";
import { DateInput } from "../../ui/DateInput";
import { FileDrop } from "../../ui/FileDrop";
import type { Migration } from "./useMigration";

interface CardProps {
  migration: Migration;
}

/** The numbers follow the order that the card recommends. */
const STEPS = [
  ...(["customers", "products", "suppliers", "openingPrepay", "orders"] as const),
  ...(["openingReceivable", "accountBalance"] as const),
];

/** What is imported, and in which order it is best done. */
export function KindCard({ migration }: CardProps) {
  const { mode, offline, toast } = useApp();
  // Shown in cloud mode only; in another mode the sentence about writing ends without it.
  const offlineNote = offline ? "，断网会先存本机、联网自动补传" : "，断网会停下，联网后可接着写";
  const { wizard, isWriting, openingDate, autoCreate, onlyNewOrders } = migration;
  const { kind, label, description } = IMPORT_KINDS[wizard.kind];
  // One flag serves orders, opening receivables and opening prepayments, whatever its name says. A
  // change to how it is stored touches the box of these three kinds.
  const onlyNew = { checked: onlyNewOrders, set: migration.setOnlyNewOrders };
  // A kind without an entry shows no boxes, which is why the lookup below uses an optional call.
  // The text serves as the React key too, so two boxes of one kind must not share it.
  const boxesOf: Partial<Record<ImportKind, { text: string; checked: boolean; set(checked: boolean): void }[]>> = {
    orders: [
      { text: "未建档客户按名称自动建档", checked: autoCreate, set: migration.setAutoCreate },
      { text: "只导入新单据", ...onlyNew },
    ],
    openingReceivable: [{ text: "只导入新的", ...onlyNew }],
    openingPrepay: [{ text: "只导入新的", ...onlyNew }],
  };
  // The click handler does not wait for the promise, so a failure has to be caught here; otherwise
  // the user would see nothing happen.
  const download = () =>
    downloadImportTemplate(kind).catch((error) => {
      toast(messageOf(error), "error");
    });
  // The button numbers come from the position in STEPS, so openingPrepay, at index 3, is shown as
  // 4. The recommended order in the paragraph is typed by hand and does not follow a change to
  // STEPS.
  return (
    <Card icon="layers" title="数据迁移" note="仅店长可见 · 每次导入都可整批撤销">
      <div className="stack">
        <p>
          建议顺序：<b>客户档案 → 货品档案 → 期初预存 → 历史单据 → 期初应收 → 账户余额</b>。
          预演阶段只读文件、不写库；确认后按批写入
          {mode === "cloud" && offlineNote}
          。旧单号能保留就保留，撞号才加后缀；没有成本列的旧单不计入毛利。旧账本开头有「上年结转」的，先导入期初应收，再导入历史单据。
        </p>
        <div className="choices" role="group" aria-label="要导入的数据">
          {STEPS.map((each, index) => (
            <button
              key={each}
              type="button"
              className={each === kind ? "choice active" : "choice"}
              aria-pressed={each === kind}
              disabled={isWriting}
              onClick={() => migration.chooseKind(each)}
            >
              {`${index + 1}. ${IMPORT_KINDS[each].label}`}
            </button>
          ))}
        </div>
        <div className="row">
          <p className="muted">{description}</p>
          <div className="row options">
            {boxesOf[kind]?.map(({ text, checked, set }) => (
              <label key={text} className="check">
                <input
                  type="checkbox"
                  checked={checked}
                  disabled={isWriting}
                  onChange={({ target }) => set(target.checked)}
                />
                {text}
              </label>
            ))}
            <span className="span">
              期初日期
              <DateInput
                label="期初日期"
                value={openingDate}
                disabled={isWriting}
                onChange={migration.setOpeningDate}
              />
            </span>
            <Button icon="download" onClick={download}>
              {`下载「${label}」模板`}
            </Button>
          </div>
        </div>
      </div>
    </Card>
  );
}

/**
 * Both lists are joined with a comma into one accept string, so neither may begin or end with one.
 */
const SHEETS = ".xlsx,.xls,.csv";
const PAPERS = ".pdf,.png,.jpg,.jpeg,.webp,.bmp";

/**
 * Once a file has a name, it replaces the help text. The facts about the sheet appear beside it
 * when there is a table as well; until then the name stands alone.
 */
export function FileCard({ migration }: CardProps) {
  const { wizard, busy, isWriting, pickFile } = migration;
  const { kind, fileName, table } = wizard;
  // Other busy states, such as planning, do not lock the drop area; reading and writing do.
  const isReading = busy === "reading";
  return (
    <Card icon="download" title="1 · 选择文件">
      <div className="stack">
        <FileDrop
          title={isReading ? "正在读取..." : "把文件拖到这里"}
          accept={takesPaper(kind) ? `${SHEETS},${PAPERS}` : SHEETS}
          disabled={isReading || isWriting}
          onFiles={pickFile}
        />
        {fileName ? (
          <p>
            已读：<b>{fileName}</b>
            {table && <SheetFacts {...sheetsFor(kind, table)} />}
          </p>
        ) : (
          <p className="note">
            支持 xlsx / xls / csv；表头不必在第一行，会自动在前 20 个非空行里找表头，合计 / 小计行自动跳过。
            {IS_LOCAL_EDITION ? (
              "PDF 对账单和账本照片不能直接导入：历史单据 / 期初应收可以在这里认出文字，再照着填进 Excel。"
            ) : (
              <>
                历史单据 / 期初应收还可以传<b>带文字层的 PDF 对账单</b>，或传<b>扫描件 / 纸质账本照片</b>走本机 OCR。
              </>
            )}
          </p>
        )}
      </div>
    </Card>
  );
}

/**
 * The header index counts non-empty rows from 0, so 3 is shown as the 4th, and 0 is not mentioned
 * because nothing came before the header. Names of sheets that were not read stand out as a
 * warning, since their rows are missing from the count shown here.
 */
const SheetFacts = ({ sheetName, rows, headerRowIndex = 0, skippedSummaryRows = 0, unread = [] }: ImportTable) => (
  <>
    {` · 工作表「${sheetName || "未命名"}」 · ${rows.length} 行`}
    {headerRowIndex > 0 && ` · 表头第 ${headerRowIndex + 1} 个非空行`}
    {skippedSummaryRows > 0 && ` · 已跳过 ${skippedSummaryRows} 行合计`}
    {unread.length > 0 && <b className="warn">{` · 还有工作表没有读：${unread.join("、")}`}</b>}
  </>
);
