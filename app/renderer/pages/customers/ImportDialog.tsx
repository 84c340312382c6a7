import { useState } from "react";
import { SaveFooter } from "../../parts/SaveFooter";
import { useSaving } from "../../parts/useSaving";
import { RefusedChange } from "../../state/refusedChange";
import { useApp } from "../../state/useApp";
import { Figure, Figures } from "../../ui/Figure";
import { Modal } from "../../ui/Modal";
import { Notice } from "../../ui/Notice";
import { ProgressBar } from "../../ui/ProgressBar";
import "./customers.css";
import { type CustomerImportPlan, mapCustomerImport, type ParsedCustomers } from "./importPlan";

const MOST_ERRORS = 15;

/** Says what a list of customers will change, and writes it. */
export function ImportDialog({ parsed, onClose }: { parsed: ParsedCustomers; onClose: () => void }) {
  const { bulkSaveCustomers, can, customers, toast } = useApp();
  const saving = useSaving();
  const makePlan = () => ({ ...mapCustomerImport(parsed, customers, can), base: customers });
  // One plan for every try, or new customers would get other ids; made anew only when others have changed a customer.
  const [plan, setPlan] = useState(makePlan);
  const [isOutdated, setOutdated] = useState(false);
  if (isOutdated) {
    setOutdated(false);
    setPlan(makePlan());
  }
  const { toSave, added, updated } = plan;

  const write = async () => {
    const isWritten = await saving.save(() =>
      bulkSaveCustomers(toSave, plan.base).catch((error) => {
        setOutdated(error instanceof RefusedChange);
        throw error;
      }),
    );
    if (!isWritten) return;
    toast(`批量导入完成：新增 ${added} 位，更新 ${updated} 位`);
    onClose();
  };

  return (
    <Modal
      title="确认批量导入客户"
      onClose={saving.isSaving ? () => {} : onClose}
      footer={
        <SaveFooter
          text={`确认写入 ${toSave.length} 位`}
          busyText="正在写入..."
          saving={saving}
          isBlocked={toSave.length === 0}
          onSave={write}
          onClose={onClose}
        />
      }
    >
      <div className="stack customer-import">
        <Figures label="导入内容">
          <Figure label="读取工作表" value={plan.sheetName || "-"} />
          <Figure label="数据行" value={`${plan.total} 行`} />
          <Figure label="新增客户" value={`${added} 位`} />
          <Figure label="覆盖更新" value={`${updated} 位`} />
        </Figures>
        {saving.isSaving && <WritingProgress done={customers.length - plan.base.length} total={added} />}
        <p>
          编号或客户名称与现有档案相同的行按「覆盖更新」处理，会用文件里的等级、协议折扣率、信用额度、账期、
          联系方式覆盖原档案（开票抬头留空时保留原值，新客户默认取客户名称）。
          <br />
          不想被覆盖的客户，先在文件里删掉对应行。
        </p>
        <Errors errors={plan.errors} />
        {toSave.length === 0 && <NothingToWrite unchanged={plan.unchanged} />}
      </div>
    </Modal>
  );
}

/** The new customers that have arrived. The service takes them in parts, this computer's own ledger all at once. */
export const WritingProgress = ({ done, total }: { done: number; total: number }) => (
  <ProgressBar label="正在写入客户档案" done={total > 0 ? done : undefined} total={total} />
);

const Errors = ({ errors }: Pick<CustomerImportPlan, "errors">) =>
  errors.length > 0 && (
    <Notice tone="warn" title={`有 ${errors.length} 处问题已跳过（其余照常导入）：`}>
      {errors.slice(0, MOST_ERRORS).map((error) => (
        <p key={error}>{error}</p>
      ))}
      {errors.length > MOST_ERRORS && <p>……还有 {errors.length - MOST_ERRORS} 条</p>}
    </Notice>
  );

const NothingToWrite = ({ unchanged }: Pick<CustomerImportPlan, "unchanged">) =>
  unchanged > 0 ? (
    <Notice icon="check">{`文件里的 ${unchanged} 位客户与现有档案完全一致，没有需要写入的内容。`}</Notice>
  ) : (
    <Notice tone="warn">没有可写入的数据。请确认第一行是表头，且至少有一行填了「客户名称」。</Notice>
  );
