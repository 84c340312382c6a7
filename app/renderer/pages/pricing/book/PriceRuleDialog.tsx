import { useState } from "react";
import { addTier, changeRuleMode, checkRuleForm } from "../../../core/pricing/editPriceBook";
import type { PriceProcess, PriceRule, PriceTier } from "../../../core/pricing/priceBook";
import { RULE_MODE_OPTIONS, RULE_UNIT_OPTIONS } from "../../../core/pricing/priceTexts";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import { FormModal } from "../../../ui/FormModal";
import { Notice } from "../../../ui/Notice";
import { NumberInput } from "../../../ui/NumberInput";
import { TextField } from "../../../ui/TextField";
import { HundredthsInput } from "../numberBoxes";
import { ProcessChoice } from "../ProcessChoice";
import { ActiveField, DraftFooter, LossRateField, OptionField, PriceField } from "./entryFields";

interface PriceRuleDialogProps {
  rule: PriceRule;
  /** All of the book, stopped ones too. */
  processes: readonly PriceProcess[];
  onSave: (rule: PriceRule) => void;
  onClose: () => void;
}

/** One rule of the draft. What depends on the other rules is checked when the book is published. */
export function PriceRuleDialog({ rule: opened, processes, onSave, onClose }: PriceRuleDialogProps) {
  const [rule, setRule] = useState(opened);
  const [fault, setFault] = useState("");
  const change = (part: Partial<PriceRule>) => setRule((old) => ({ ...old, ...part }));

  const save = () => {
    const { entry, fault: found } = checkRuleForm(rule);
    if (found) setFault(found);
    else onSave(entry);
  };

  return (
    <FormModal
      title="编辑计价规则"
      size="wide"
      onClose={onClose}
      footer={<DraftFooter onSave={save} onClose={onClose} />}
    >
      {fault && (
        <div role="alert">
          <Notice tone="warn">{fault}</Notice>
        </div>
      )}
      <div className="editor">
        <TextField label="规则名称" maxLength={40} value={rule.name} onChange={(name) => change({ name })} />
        <TextField
          label="分类"
          className="w1"
          maxLength={20}
          value={rule.category}
          onChange={(category) => change({ category })}
        />
        <ActiveField className="w1" active={rule.active} onChange={(active) => change({ active })} />
        <OptionField
          label="计价模式"
          className="w1"
          options={RULE_MODE_OPTIONS}
          value={rule.mode}
          onChange={(mode) => setRule((old) => changeRuleMode(old, mode))}
        />
        <OptionField
          label="单位"
          className="w1"
          options={RULE_UNIT_OPTIONS}
          value={rule.unit}
          disabled={rule.mode === "area"}
          onChange={(unit) => change({ unit })}
        />
        <PriceField
          label="基础价（元）"
          hint="area 模式为每平方米单价"
          cents={rule.basePriceCents}
          onChange={(basePriceCents) => change({ basePriceCents })}
        />
        <PriceField
          label="起步价（元）"
          className="w1"
          cents={rule.minChargeCents}
          onChange={(minChargeCents) => change({ minChargeCents })}
        />
        <PriceField
          label="开机费（元）"
          className="w1"
          cents={rule.setupFeeCents}
          onChange={(setupFeeCents) => change({ setupFeeCents })}
        />
        <LossRateField entry={rule} hint="留空用默认损耗" onChange={setRule} />
        {rule.mode === "tiered" && <Tiers rule={rule} onChange={setRule} />}
        <Field
          label="默认工艺"
          className="whole"
          hint={processes.length > 0 ? "不勾选表示这张规则不带工艺；计算时仍可手动加" : undefined}
        >
          <ProcessChoice
            processes={processes}
            chosen={rule.processIds}
            onChange={(processIds) => change({ processIds })}
            none="还没有工艺，先到「工艺」页添加。"
          />
        </Field>
        <TextField
          label="备注"
          className="whole"
          maxLength={200}
          value={rule.remark}
          onChange={(remark) => change({ remark })}
        />
      </div>
    </FormModal>
  );
}

function Tiers({ rule, onChange }: { rule: PriceRule; onChange: (rule: PriceRule) => void }) {
  const tiers = rule.tiers ?? [];
  const change = (place: number, part: Partial<PriceTier>) =>
    onChange({ ...rule, tiers: tiers.map((tier, index) => (index === place ? { ...tier, ...part } : tier)) });

  return (
    <>
      <p className="note whole">阶梯价按区间累进：跨档时前档数量仍按前档价，不会出现「多买反而更贵」。</p>
      <div className="sheet-box w4">
        <table className="data sheet" data-col-resize="off">
          <thead>
            <tr>
              <th className="num">起始数量</th>
              <th className="num">结束数量</th>
              <th className="num">单价（元）</th>
              <th className="row-actions" style={{ width: "5rem" }} />
            </tr>
          </thead>
          <tbody>
            {tiers.map(({ minQty, maxQty, unitPriceCents }, place) => (
              <tr key={place}>
                <td className="num">
                  <NumberInput
                    label="阶梯起始数量"
                    decimals={0}
                    allowNegative={false}
                    value={minQty}
                    onChange={(qty) => change(place, { minQty: qty })}
                  />
                </td>
                <td className="num">
                  <NumberInput
                    label="阶梯结束数量"
                    decimals={0}
                    allowNegative={false}
                    value={maxQty}
                    onChange={(qty) => change(place, { maxQty: qty })}
                  />
                </td>
                <td className="num">
                  <HundredthsInput
                    label="阶梯单价"
                    value={unitPriceCents}
                    onChange={(cents) => change(place, { unitPriceCents: cents })}
                  />
                </td>
                <td className="row-actions">
                  <div>
                    <Button
                      className="remove"
                      disabled={tiers.length === 1}
                      onClick={() => onChange({ ...rule, tiers: tiers.filter((_, index) => index !== place) })}
                    >
                      删除
                    </Button>
                  </div>
                </td>
              </tr>
            ))}
          </tbody>
        </table>
        <div className="sheet-foot">
          <Button kind="ghost" small icon="plus" onClick={() => onChange(addTier(rule))}>
            添加一档
          </Button>
        </div>
      </div>
    </>
  );
}
