import { UNITS } from "../../../core/vocabulary";
import { exportProductsExcel } from "../../../documents/exports/archives";
import { downloadProductImportTemplate } from "../../../documents/imports/templates";
import { ExportButton } from "../../../parts/ExportButton";
import { SearchBox } from "../../../parts/list/SearchBox";
import { useSaving } from "../../../parts/useSaving";
import { useSumsExport } from "../../../parts/useSumsExport";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { FileButton } from "../../../ui/FileButton";
import { SlideHint } from "../../../ui/SlideHint";
import { ALL_CATEGORIES } from "../productList";
import type { ProductList } from "../useProductList";
import { ActiveFilters } from "./ActiveFilters";

interface ProductToolsProps {
  list: ProductList;
  isReading: boolean;
  onFile: (file: File) => void;
  onNames: () => void;
  onColumns: () => void;
  onNew: () => void;
}

/** What is listed, and what is done with the products as a whole. */
export function ProductTools({ list, isReading, onFile, onNames, onColumns, onNew }: ProductToolsProps) {
  const { settings, toast } = useApp();
  const exportSums = useSumsExport();
  const { view, change, categories, shown } = list;
  const choices = [ALL_CATEGORIES, ...categories];
  const loading = useSaving();

  const loadTemplate = async () => {
    const isSaved = await loading.save(
      () => downloadProductImportTemplate(categories, UNITS),
      (message) => `模板生成失败：${message}`,
    );
    if (isSaved) toast("导入模板已生成");
  };

  return (
    <div className="list-head">
      <div className="tool-bar">
        <SearchBox
          search={list.search}
          onSearch={list.setSearch}
          placeholder="搜索货品名称 / 编号 / 规格"
          anchor="products-search"
          field="products-search"
        />
        <select
          className="input"
          aria-label="筛选货品分类"
          value={view.category}
          onChange={(event) => change({ category: event.target.value })}
        >
          {choices.map((name) => (
            <option key={name}>{name}</option>
          ))}
        </select>
        <Button onClick={onNames}>分组 / 单位管理</Button>
        <label className="check">
          <input
            type="checkbox"
            checked={view.onlyActive}
            onChange={(event) => change({ onlyActive: event.target.checked })}
          />
          只看启用
        </label>
        <Button onClick={onColumns}>列设置</Button>
      </div>
      <div className="tool-bar-end">
        <Button disabled={loading.isSaving} onClick={loadTemplate}>
          下载导入模板
        </Button>
        <FileButton accept=".xlsx,.xls,.csv" disabled={isReading} onFiles={([file]) => file && onFile(file)}>
          {isReading ? "正在读取..." : "批量导入"}
        </FileButton>
        <ExportButton
          onExport={() => exportSums((sums) => exportProductsExcel(shown, settings, sums))}
          done={`已导出 ${shown.length} 条货品档案`}
        />
        <Button kind="primary" icon="plus" onClick={onNew}>
          新增货品
        </Button>
      </div>
      <div className="category-chips" role="group" aria-label="按分组筛选">
        {choices.map((name) => (
          <button
            key={name}
            type="button"
            className={name === view.category ? "choice active" : "choice"}
            aria-pressed={name === view.category}
            onClick={() => change({ category: name })}
          >
            {name}
          </button>
        ))}
        <SlideHint />
      </div>
      <ActiveFilters list={list} />
    </div>
  );
}
