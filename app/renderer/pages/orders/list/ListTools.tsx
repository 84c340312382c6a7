import { readsPhones } from "../../../core/figureRights";
import { exportOrdersExcel } from "../../../documents/exports/orders";
import { ExportButton } from "../../../parts/ExportButton";
import { Choice, optionsOf } from "../../../parts/list/Choice";
import { PeriodPicker } from "../../../parts/list/PeriodPicker";
import { SearchBox } from "../../../parts/list/SearchBox";
import type { Go } from "../../../parts/navigation";
import { useSumsExport } from "../../../parts/useSumsExport";
import { useWorksAlone } from "../../../parts/useWorksAlone";
import { useApp } from "../../../state/useApp";
import { Button } from "../../../ui/Button";
import { SegmentedControl } from "../../../ui/SegmentedControl";
import { SlideHint } from "../../../ui/SlideHint";
import { StatusTabs } from "../../../ui/StatusTabs";
import { CalculatorButton } from "../../pricing/CalculatorButton";
import { ExtractButton } from "./ExtractButton";
import { STATUS_TABS, type TimeBasis } from "./orderFilters";
import type { OrderList } from "./useOrderList";

const PERIODS = ["today", "week", "month", "all", "custom"] as const;

const BASES: { value: TimeBasis; label: string }[] = [
  { value: "business", label: "按业务日期" },
  { value: "created", label: "按登记时间" },
];

/** What is listed, and what is done with the list as a whole. */
export function ListTools({ list, go }: { list: OrderList; go: Go }) {
  const { settings, can } = useApp();
  const exportSums = useSumsExport();
  const { filters, filter, choices, colleagues, shown } = list;
  const worksAlone = useWorksAlone();
  /** Those that are there only while they are chosen. */
  const isRare = (key: string) => key === "partial" || (key === "pending" && worksAlone);

  return (
    <div className="list-head">
      <StatusTabs
        ariaLabel="单据状态筛选"
        anchor="orders-status"
        tabs={STATUS_TABS.filter(({ key }) => !isRare(key) || filters.status === key).map(({ key, label }) => ({
          key,
          label,
          count: list.counts[key],
        }))}
        value={filters.status}
        onChange={(status) => filter({ status })}
      />
      <div className="tool-bar">
        <PeriodPicker periods={PERIODS} choice={filters} onChange={filter} />
        <SegmentedControl value={filters.basis} options={BASES} onChange={list.chooseBasis} />
        <SearchBox
          search={filters.search}
          onSearch={(search) => filter({ search })}
          placeholder="搜索单号 / 客户 / 项目 / 货品"
          anchor="orders-search"
          field="orders-search"
        />
        <Choice
          label="筛选结算方式"
          options={optionsOf("全部结算方式", choices.payMethods, filters.payMethod)}
          value={filters.payMethod}
          onChange={(payMethod) => filter({ payMethod })}
        />
        <Choice
          label="筛选经手人"
          options={optionsOf("全部经手人", colleagues, filters.operator)}
          value={filters.operator}
          onChange={(operator) => filter({ operator })}
        />
        <SlideHint />
      </div>
      <div className="tool-bar-end">
        <ExportButton
          nothing={shown.length === 0 && "当前筛选条件下没有可导出的单据"}
          onExport={() =>
            exportSums((sums) => exportOrdersExcel(shown, settings, sums, { showsPhones: readsPhones(can) }))
          }
          done={`已导出 ${shown.length} 张单据到 Excel`}
        >
          一键导出 Excel
        </ExportButton>
        <ExtractButton go={go} />
        <CalculatorButton go={go} />
        <Button kind="primary" icon="plus" onClick={() => go("new")}>
          新开一单
        </Button>
      </div>
    </div>
  );
}
