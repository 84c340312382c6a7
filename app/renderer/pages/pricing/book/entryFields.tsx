import { useState } from "react";
import { withTypedLossRate } from "../../../core/pricing/editPriceBook";
import { bpToPercentText, type Option } from "../../../core/pricing/priceTexts";
import { Button } from "../../../ui/Button";
import { Field } from "../../../ui/Field";
import { HundredthsInput, OptionalNumberInput } from "../numberBoxes";

// The fields that rules and processes share.

interface PriceFieldProps {
  label: string;
  hint?: string;
  className?: string;
  cents: number;
  onChange: (cents: number) => void;
}

export const PriceField = ({ label, cents, onChange, ...field }: PriceFieldProps) => (
  <Field label={label} {...field}>
    <HundredthsInput label={label} value={cents} onChange={onChange} />
  </Field>
);

interface OptionFieldProps<Value extends string> {
  label: string;
  className?: string;
  options: readonly Option<Value>[];
  value: Value;
  disabled?: boolean;
  onChange: (value: Value) => void;
}

export const OptionField = <Value extends string>(props: OptionFieldProps<Value>) => {
  const { label, className, options, value, disabled, onChange } = props;
  return (
    <Field label={label} className={className}>
      <select
        className="input"
        value={value}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value as Value)}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
        {/* A book from elsewhere may hold what is not on offer here. */}
        {options.every((option) => option.value !== value) && <option value={value}>{value}</option>}
      </select>
    </Field>
  );
};

interface LossRateFieldProps<Entry> {
  entry: Entry;
  hint: string;
  className?: string;
  onChange: (entry: Entry) => void;
}

/** An empty box takes the next general rate; 0 is no loss at all. */
export function LossRateField<Entry extends { lossRateBp?: number }>(props: LossRateFieldProps<Entry>) {
  const { entry, onChange, ...field } = props;
  const [text, setText] = useState(() => bpToPercentText(entry.lossRateBp));
  return (
    <Field label="损耗率（%）" {...field}>
      <OptionalNumberInput
        label="损耗率（%）"
        text={text}
        onChange={(typed) => {
          setText(typed);
          onChange(withTypedLossRate(entry, typed));
        }}
        onBlur={() => setText(bpToPercentText(entry.lossRateBp))}
      />
    </Field>
  );
}

interface ActiveFieldProps {
  className?: string;
  active: boolean;
  onChange: (active: boolean) => void;
}

export const ActiveField = ({ className, active, onChange }: ActiveFieldProps) => (
  <Field label="状态" className={className}>
    <label className="check">
      <input type="checkbox" checked={active} onChange={({ target }) => onChange(target.checked)} />
      启用
    </label>
  </Field>
);

export const DraftFooter = ({ onSave, onClose }: { onSave: () => void; onClose: () => void }) => (
  <>
    <Button onClick={onClose}>取消</Button>
    <Button kind="primary" onClick={onSave}>
      保存到草稿
    </Button>
  </>
);
