import { exportCustomersExcel } from "../../documents/exports/archives";
import { downloadCustomerImportTemplate } from "../../documents/imports/templates";
import { ExportButton } from "../../parts/ExportButton";
import { Choice, optionsOf } from "../../parts/list/Choice";
import { ListHead } from "../../parts/list/ListHead";
import type { RecordList } from "../../parts/list/useRecordList";
import { useSaving } from "../../parts/useSaving";
import { useApp } from "../../state/useApp";
import { Button } from "../../ui/Button";
import { FileButton } from "../../ui/FileButton";
import { onFirstPress } from "../../ui/firstPress";
import type { CustomerLine, CustomerTab } from "./customerList";

interface CustomerToolsProps {
  list: RecordList<CustomerLine, CustomerTab, "group" | "tag">;
  groups: readonly string[];
  tags: readonly string[];
  showsRevenue: boolean;
  showsDebt: boolean;
  isReading: boolean;
  isCollecting: boolean;
  onCollect: () => void;
  onFile: (file: File) => void;
  onNew: () => void;
}

/** What is listed, and what is done with the customers as a whole. */
export function CustomerTools({ list, groups, tags, showsRevenue, showsDebt, ...work }: CustomerToolsProps) {
  const { can, canWrite, settings, writeBlockReason, toast } = useApp();
  const { filters, choose, shown } = list;
  const loading = useSaving();
  const mayManage = can("manageCustomers");
  const writeBlock = writeBlockReason || undefined;

  const loadTemplate = async () => {
    const isSaved = await loading.save(downloadCustomerImportTemplate, (message) => `模板生成失败：${message}`);
    if (isSaved) toast("客户导入模板已生成");
  };

  return (
    <ListHead
      list={list}
      page="customers"
      tabsLabel="客户状态筛选"
      placeholder="搜索客户名称 / 联系人 / 电话 / 分组 / 标签"
      filters={
        <>
          <Choice
            label="按分组筛选"
            options={optionsOf("全部分组", groups, filters.chosen.group)}
            value={filters.chosen.group}
            onChange={(group) => choose("group", group)}
          />
          <Choice
            label="按标签筛选"
            options={optionsOf("全部标签", tags, filters.chosen.tag)}
            value={filters.chosen.tag}
            onChange={(tag) => choose("tag", tag)}
          />
        </>
      }
    >
      {mayManage && (
        <>
          <Button disabled={work.isCollecting || !canWrite} title={writeBlock} onClick={onFirstPress(work.onCollect)}>
            从历史单据建立档案
          </Button>
          <Button disabled={loading.isSaving} onClick={loadTemplate}>
            下载导入模板
          </Button>
          <FileButton
            accept=".xlsx,.xls,.csv"
            disabled={work.isReading}
            onFiles={([file]) => file && work.onFile(file)}
          >
            {work.isReading ? "正在读取..." : "批量导入"}
          </FileButton>
        </>
      )}
      <ExportButton
        nothing={shown.length === 0 && "当前筛选条件下没有可导出的客户"}
        onExport={() =>
          exportCustomersExcel(
            shown.map(({ customer }) => customer),
            settings,
            can("viewProfit"),
            { lines: shown, showsRevenue, showsDebt },
          )
        }
        done={`已导出 ${shown.length} 位客户`}
      />
      {mayManage && (
        <Button kind="primary" icon="plus" onClick={work.onNew}>
          新增客户
        </Button>
      )}
    </ListHead>
  );
}
