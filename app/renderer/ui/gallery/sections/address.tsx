/*
 * Tries the address picker inside a field, with a switch that disables it and a list of what it
 * last reported. Each report goes into the state, and the newest one comes back as the picker's
 * value and the field's error.
 */
import { useState } from "react";
import { AddressPicker } from "../../address/AddressPicker";
import {
  type AddressCheck,
  type AddressValue,
  EMPTY_ADDRESS_VALUE,
  INITIAL_ADDRESS_CHECK,
} from "../../address/address";
import { Card } from "../../Card";
import { Field } from "../../Field";
import { Switch } from "../../Switch";

export const title = "门店地址";

export function Section() {
  // Holds at most four reports, the newest last: three earlier ones are kept and the fresh one is
  // added.
  const [reports, setReports] = useState<[AddressValue, AddressCheck][]>([]);
  const [disabled, setDisabled] = useState(false);
  const [value, check] = reports.at(-1) ?? [EMPTY_ADDRESS_VALUE, INITIAL_ADDRESS_CHECK];

  return (
    <Card>
      <div className="stack">
        <Field label="门店地址" hint="必填：先选省 / 市 / 区，再填街道与门牌号" error={check.error}>
          <AddressPicker
            value={value}
            disabled={disabled}
            onChange={(edited, fresh) => setReports((earlier) => [...earlier.slice(-3), [edited, fresh]])}
          />
        </Field>
        <Switch checked={disabled} onChange={setDisabled} label="正在提交" />
        <ol className="muted" aria-label="最近的回报">
          {reports.map(([edited, fresh], index) => (
            <li key={index}>{`${edited.detail || "-"} → ${fresh.text || "-"}`}</li>
          ))}
        </ol>
      </div>
    </Card>
  );
}
