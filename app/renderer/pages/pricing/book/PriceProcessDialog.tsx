import { useState } from "react";
import { checkProcessForm } from "../../../core/pricing/editPriceBook";
import type { PriceProcess } from "../../../core/pricing/priceBook";
import { PROCESS_UNIT_OPTIONS } from "../../../core/pricing/priceTexts";
import { FormModal } from "../../../ui/FormModal";
import { Notice } from "../../../ui/Notice";
import { TextField } from "../../../ui/TextField";
import { ActiveField, DraftFooter, LossRateField, OptionField, PriceField } from "./entryFields";

interface PriceProcessDialogProps {
  process: PriceProcess;
  onSave: (process: PriceProcess) => void;
  onClose: () => void;
}

/** One process of the draft. */
export function PriceProcessDialog({ process: opened, onSave, onClose }: PriceProcessDialogProps) {
  const [process, setProcess] = useState(opened);
  const [fault, setFault] = useState("");
  const change = (part: Partial<PriceProcess>) => setProcess((old) => ({ ...old, ...part }));

  const save = () => {
    const { entry, fault: found } = checkProcessForm(process);
    if (found) setFault(found);
    else onSave(entry);
  };

  return (
    <FormModal title="编辑工艺" onClose={onClose} footer={<DraftFooter onSave={save} onClose={onClose} />}>
      {fault && (
        <div role="alert">
          <Notice tone="warn">{fault}</Notice>
        </div>
      )}
      <div className="editor">
        <TextField
          label="工艺名称"
          className="w3"
          maxLength={40}
          value={process.name}
          onChange={(name) => change({ name })}
        />
        <OptionField
          label="计价单位"
          options={PROCESS_UNIT_OPTIONS}
          value={process.unit}
          onChange={(unit) => change({ unit })}
        />
        <ActiveField className="w1" active={process.active} onChange={(active) => change({ active })} />
        <PriceField label="单价（元）" cents={process.priceCents} onChange={(priceCents) => change({ priceCents })} />
        <PriceField
          label="起步价（元）"
          cents={process.minChargeCents}
          onChange={(minChargeCents) => change({ minChargeCents })}
        />
        <LossRateField entry={process} hint="留空用规则损耗" onChange={setProcess} />
        <TextField
          label="备注"
          className="whole"
          maxLength={200}
          value={process.remark}
          onChange={(remark) => change({ remark })}
        />
      </div>
    </FormModal>
  );
}
