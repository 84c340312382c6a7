import { fileRoleLabel } from "../fileRoles";
import { fileUsesText } from "../items/fileUses";
import type { ExtractFileRef } from "../items/workItem";
import { tickFile, typePage } from "../review/editRow";
import type { WorkItemRow } from "../review/reviewState";

interface FileUsesProps {
  row: WorkItemRow;
  /** "第 1 行" */
  line: string;
  files: readonly ExtractFileRef[];
  alter: (step: (row: WorkItemRow) => WorkItemRow) => void;
}

const PAGE_ENDS = [
  ["pageFrom", "起始页"],
  ["pageTo", "结束页"],
] as const;

/** Which pages of which files a line is made of. */
export function FileUses({ row, line, files, alter }: FileUsesProps) {
  const { needsSource, fileUses } = row;
  return (
    <div className="pages">
      <b>源文件 / 页范围</b>
      <label className="check">
        <input
          type="checkbox"
          aria-label={`${line}需要源文件`}
          checked={needsSource}
          onChange={({ target }) => alter((current) => ({ ...current, needsSource: target.checked }))}
        />
        需要源文件
      </label>
      <small>{fileUsesText(row, files) || "未指定（空 = 整份）"}</small>
      {files.map(({ id, fileName, role, pageCount }, place) => {
        const use = fileUses.find(({ fileId }) => fileId === id);
        const isWhole = use?.pageFrom === null && use.pageTo === null;
        return (
          <div key={id}>
            <label className="check">
              <input
                type="checkbox"
                aria-label={`${line}引用 ${fileName}`}
                checked={use !== undefined}
                onChange={({ target }) => alter((current) => tickFile(current, id, target.checked))}
              />
              {`${fileName}（${fileRoleLabel(role)}${pageCount ? ` · ${pageCount} 页` : ""}）`}
            </label>
            {use &&
              PAGE_ENDS.map(([end, label]) => (
                <input
                  key={end}
                  className="input small num"
                  inputMode="numeric"
                  aria-label={`${line} 文件${place + 1} ${label}`}
                  placeholder={label}
                  value={use[end] ?? ""}
                  onChange={({ target }) => alter((current) => typePage(current, id, end, target.value))}
                />
              ))}
            {isWhole && <small>整份</small>}
          </div>
        );
      })}
      <small>同一文件可以同时被多个工作项引用；页范围为空 = 整份。</small>
      {needsSource && fileUses.length === 0 && (
        <p className="bad">
          这一项需要源文件，请勾选上面的文件；装订 / 封标 / U 盘 / 档案袋等服务或实物项可以把「需要源文件」取消。
        </p>
      )}
    </div>
  );
}
