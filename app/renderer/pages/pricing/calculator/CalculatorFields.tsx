import { roundMoney } from "../../../core/basics/numbers";
import { findProducts } from "../../../core/names/recordSearch";
import type { PriceBook, PriceRule } from "../../../core/pricing/priceBook";
import { RULE_UNIT_SYMBOLS } from "../../../core/pricing/priceTexts";
import { CustomerChoice } from "../../../parts/CustomerChoice";
import { RecordChoice } from "../../../parts/RecordChoice";
import { useApp } from "../../../state/useApp";
import { Field } from "../../../ui/Field";
import { SelectField } from "../../../ui/SelectField";
import { OptionalNumberInput } from "../numberBoxes";
import { ProcessChoice } from "../ProcessChoice";
import { activeProcesses, activeRules, type CalculatorForm, chooseRule } from "./calculation";

interface CalculatorFieldsProps {
  form: CalculatorForm;
  book: PriceBook;
  onChange: (change: Partial<CalculatorForm>) => void;
  /** While the price is on its way to the service it must stay what it is. */
  isHeld: boolean;
}

const SIZES = [
  { key: "width", label: "宽（mm）" },
  { key: "height", label: "高（mm）" },
  { key: "meters", label: "工艺米数（可选）" },
  { key: "qty", label: "数量" },
] as const;

/** What is made, how large, how many, for whom and how soon. */
export function CalculatorFields({ form, book, onChange, isHeld }: CalculatorFieldsProps) {
  const { products } = useApp();
  const rules = activeRules(book);
  const processes = activeProcesses(book);
  const rule = rules.find(({ id }) => id === form.ruleId);
  const isByArea = rule?.mode === "area";
  const hints = { width: isByArea ? "按面积计价必填" : "按㎡工艺时填", height: "", meters: "留空用最长边", qty: "" };

  const choose = (id: string) => {
    const chosen = rules.find((entry) => entry.id === id);
    if (chosen) onChange(chooseRule(form, chosen, book));
  };

  return (
    <fieldset className="editor" disabled={isHeld}>
      <Field label="计价规则">
        {/* The dialog opened without it, while the book was read. */}
        <select autoFocus className="input" value={form.ruleId} onChange={({ target }) => choose(target.value)}>
          {byCategory(rules).map(([category, entries]) => (
            <optgroup key={category} label={category}>
              {entries.map(({ id, name, unit }) => (
                <option key={id} value={id}>{`${name}（${RULE_UNIT_SYMBOLS[unit]}）`}</option>
              ))}
            </optgroup>
          ))}
        </select>
      </Field>
      <Field label="客户" hint="选客户后自动套协议折扣 / 专属价">
        <CustomerChoice
          label="客户"
          none="散客 / 不选客户"
          chosen={form.customerId}
          onChange={(customerId) => onChange({ customerId })}
        />
      </Field>
      <Field label="关联货品" hint="只用于客户专属价与成本，不改变规则">
        <RecordChoice
          label="关联货品"
          none="不关联货品"
          records={products}
          find={findProducts}
          detailOf={({ spec }) => spec}
          chosen={form.productId}
          onChange={(productId) => onChange({ productId })}
        />
      </Field>

      <div className="line">
        {SIZES.map(({ key, label }) => (
          <Field key={key} label={label} hint={hints[key]}>
            <OptionalNumberInput label={label} text={form[key]} onChange={(text) => onChange({ [key]: text })} />
          </Field>
        ))}
        <SelectField label="加急" value={form.rushId} onChange={(rushId) => onChange({ rushId })}>
          {book.policies.rushFactors.map(({ id, name, factor }) => (
            <option key={id} value={id}>{`${name}（×${roundMoney(factor)}）`}</option>
          ))}
        </SelectField>
      </div>

      <Field
        label="工艺"
        className="whole"
        hint={isByArea && processes.length > 0 ? "面积类工艺会按宽高计算" : undefined}
      >
        <ProcessChoice
          processes={processes}
          chosen={form.processIds}
          onChange={(processIds) => onChange({ processIds })}
          none="本店还没有工艺。"
        />
      </Field>
    </fieldset>
  );
}

/** In the order in which the categories are first met. */
function byCategory(rules: readonly PriceRule[]): [string, PriceRule[]][] {
  const groups = new Map<string, PriceRule[]>();
  for (const rule of rules) {
    const category = rule.category || "其他";
    groups.set(category, [...(groups.get(category) ?? []), rule]);
  }
  return [...groups];
}
