import type { PricePolicies, RushFactor } from "../../../core/pricing/priceBook";
import { ROUNDING_OPTIONS } from "../../../core/pricing/priceTexts";
import { Field } from "../../../ui/Field";
import { NumberInput } from "../../../ui/NumberInput";
import { SelectField } from "../../../ui/SelectField";
import { HundredthsInput } from "../numberBoxes";
import type { PartProps } from "./bookParts";

const RATES = [
  { key: "lossRateBp", label: "默认损耗率（%）" },
  { key: "minMarginBp", label: "毛利红线（%）" },
  { key: "maxDiscountBp", label: "折扣上限", hint: "90 = 最多九折" },
] as const;

/** What holds for every job. */
export function PoliciesPart({ book, edit }: PartProps) {
  const { policies } = book;
  const change = (part: Partial<PricePolicies>) => edit((old) => ({ ...old, policies: { ...old.policies, ...part } }));
  const changeRush = (id: string, part: Partial<RushFactor>) =>
    change({ rushFactors: policies.rushFactors.map((level) => (level.id === id ? { ...level, ...part } : level)) });

  return (
    <>
      <div className="card-part policies">
        {RATES.map(({ key, label, ...more }) => (
          <Field key={key} label={label} {...more}>
            <HundredthsInput label={label} value={policies[key]} onChange={(rate) => change({ [key]: rate })} />
          </Field>
        ))}
        <SelectField label="抹零" value={policies.rounding} onChange={(rounding) => change({ rounding })}>
          {ROUNDING_OPTIONS.map(({ value, label }) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </SelectField>
      </div>
      <p className="card-part note">加急系数：1 = 普通，1.3 = 次日，1.5 = 当天。</p>
      <div className="table-wrap">
        <table className="data sheet">
          <thead>
            <tr>
              <th>档位</th>
              <th>名称</th>
              <th className="num">系数</th>
            </tr>
          </thead>
          <tbody>
            {policies.rushFactors.map(({ id, name, factor }) => (
              <tr key={id}>
                <td className="name auto">{id}</td>
                <td>
                  <input
                    className="input"
                    aria-label={`${id} 名称`}
                    maxLength={20}
                    value={name}
                    onChange={({ target }) => changeRush(id, { name: target.value })}
                  />
                </td>
                <td className="num">
                  <NumberInput
                    label={`${id} 系数`}
                    placeholder="1"
                    allowNegative={false}
                    value={factor}
                    onChange={(typed) => changeRush(id, { factor: typed })}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </>
  );
}
