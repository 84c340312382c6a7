import { useRef, useState } from "react";
import { messageOf } from "../../../core/basics/texts";
import {
  guessImportMapping,
  PRICE_IMPORT_COLUMN_LABELS,
  PRICE_IMPORT_COLUMNS,
  type PriceImportMapping,
  type PriceImportRow,
  priceImportRows,
} from "../../../core/pricing/importColumns";
import { importPriceRules } from "../../../core/pricing/importPriceRules";
import { tellUnread } from "../../../documents/imports/sheetImport";
import { readWholeWorkbook } from "../../../documents/readWorkbook";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { FileButton } from "../../../ui/FileButton";
import { FormModal } from "../../../ui/FormModal";
import { Notice } from "../../../ui/Notice";
import { SelectField } from "../../../ui/SelectField";
import type { PartProps } from "./bookParts";

interface ImportSheet {
  fileName: string;
  headers: readonly string[];
  rows: readonly PriceImportRow[];
  /** The rows' numbers in the file. */
  lines: readonly number[];
  mapping: PriceImportMapping;
  /** Says which further sheets hold rows; empty without any. */
  unread: string;
}

const MOST_ERRORS = 8;

async function readSheet(file: File): Promise<ImportSheet | string> {
  try {
    const sheets = await readWholeWorkbook(file);
    const sheet = sheets.find(({ lines }) => lines.length > 1) ?? sheets[0];
    if (!sheet) return "文件里没有可读的工作表";
    const { headers, rows } = priceImportRows(sheet);
    if (rows.length === 0) return "工作表里没有数据行";
    return {
      ...{ fileName: file.name, headers, rows, lines: sheet.lines.slice(1) },
      mapping: guessImportMapping(headers),
      unread: tellUnread(sheets, sheet),
    };
  } catch (error) {
    return `读取文件失败：${messageOf(error) || "未知原因"}`;
  }
}

/** Fills the draft's rules from a spreadsheet. Either every row is sound, or nothing changes. */
export function ImportRulesDialog({ book, edit, onClose }: PartProps & { onClose: () => void }) {
  const { toast } = useApp();
  const [sheet, setSheet] = useState<ImportSheet>();
  const [errors, setErrors] = useState<readonly string[]>([]);
  // A large file may be read for longer than the one that was chosen after it.
  const latest = useRef<File>(undefined);

  const read = async (file: File) => {
    latest.current = file;
    setSheet(undefined);
    setErrors([]);
    const found = await readSheet(file);
    if (latest.current !== file) return;
    if (typeof found === "string") setErrors([found]);
    else setSheet(found);
  };

  const replaceRules = ({ rows, mapping, lines }: ImportSheet) => {
    const result = importPriceRules(rows, mapping, book, lines);
    if (result.errors.length > 0) return setErrors(result.errors);
    edit((old) => ({ ...old, rules: result.rules }));
    toast(`已导入 ${result.rules.length} 条规则，请核对后发布`);
    onClose();
  };

  const footer = (
    <>
      <Button onClick={onClose}>取消</Button>
      <Button kind="primary" disabled={!sheet} onClick={() => sheet && replaceRules(sheet)}>
        解析并替换规则
      </Button>
    </>
  );
  return (
    <FormModal title="Excel 导入规则" size="wide" onClose={onClose} footer={footer}>
      <p className="muted">
        第一行是表头。先选文件，再把表头映射到规则字段；至少需要「规则名称」「基础价」。 金额按元填，损耗率按百分比填（3
        = 3%）。
      </p>
      <div className="row">
        <FileButton
          icon="excel"
          accept=".xlsx,.xls,.csv"
          aria-label="选择 Excel / CSV 文件"
          onFiles={([file]) => file && read(file)}
        >
          选择 Excel / CSV
        </FileButton>
        {sheet && (
          <span>
            已读取 <b>{sheet.fileName}</b>
            {`，${sheet.rows.length} 行。`}
          </span>
        )}
      </div>
      {sheet?.unread && <Notice tone="warn">{sheet.unread}</Notice>}
      {errors.length > 0 && (
        <div role="alert">
          <Notice tone="warn">
            {errors.slice(0, MOST_ERRORS).map((error) => (
              <p key={error}>{error}</p>
            ))}
            {errors.length > MOST_ERRORS && <p>{`…另有 ${errors.length - MOST_ERRORS} 条`}</p>}
          </Notice>
        </div>
      )}
      {sheet && (
        <div className="editor">
          {PRICE_IMPORT_COLUMNS.map((column) => (
            <SelectField
              key={column}
              label={PRICE_IMPORT_COLUMN_LABELS[column]}
              value={sheet.mapping[column]}
              onChange={(text) => setSheet({ ...sheet, mapping: { ...sheet.mapping, [column]: text } })}
            >
              <option value="">不导入</option>
              {sheet.headers.map((header) => (
                <option key={header}>{header}</option>
              ))}
            </SelectField>
          ))}
        </div>
      )}
    </FormModal>
  );
}
