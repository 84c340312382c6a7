import { createFormerNames } from "../../core/customers";
import { ImportPlanDialog } from "../../parts/ImportPlanDialog";
import { useApp } from "../../state/useApp";
import { mapCustomerImport, type ParsedCustomers } from "./importPlan";

/** Says what a list of customers will change, and writes it. */
export function ImportDialog({ parsed, onClose }: { parsed: ParsedCustomers; onClose: () => void }) {
  const { bulkSaveCustomers, can, customers, orders, prepays } = useApp();
  return (
    <ImportPlanDialog
      title="确认批量导入客户"
      noun="客户"
      unit="位"
      stored={customers.length}
      nameColumn="客户名称"
      unread={parsed.unread}
      makePlan={() => {
        const findRenamed = createFormerNames(customers, [...orders, ...prepays]);
        return { ...mapCustomerImport(parsed, customers, can, findRenamed), base: customers };
      }}
      write={({ toSave, base }) => bulkSaveCustomers(toSave, base)}
      onClose={onClose}
    >
      编号或客户名称与现有档案相同的行按「覆盖更新」处理，会用文件里的等级、协议折扣率、信用额度、账期、
      联系方式覆盖原档案（开票抬头留空时保留原值，新客户默认取客户名称）。
      <br />
      不想被覆盖的客户，先在文件里删掉对应行。
    </ImportPlanDialog>
  );
}
