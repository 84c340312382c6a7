import { useEffect, useEffectEvent, useMemo, useState } from "react";
import {
  type AddressCheck,
  type AddressValue,
  onlyCity,
  PROVINCES,
  type RegionTable,
  regionChildren,
  validateAddress,
} from "./address";
import { loadRegionData } from "./regionData";

interface AddressPickerProps {
  value: AddressValue;
  /** Called at every edit, when first shown and whenever the check of the present value changes. */
  onChange: (value: AddressValue, check: AddressCheck) => void;
  disabled?: boolean;
  detailPlaceholder?: string;
}

/** Province, city, district and a line for the street; one free line where the divisions cannot be loaded. */
export function AddressPicker({
  value,
  onChange,
  disabled = false,
  detailPlaceholder = "详细地址：街道与门牌号，如：人民路 88 号",
}: AddressPickerProps) {
  const { table, failed } = useRegionTable();
  const { provinceCode, cityCode, districtCode, detail } = value;
  const check = useMemo(
    () => validateAddress({ provinceCode, cityCode, districtCode, detail }, table, failed),
    [provinceCode, cityCode, districtCode, detail, table, failed],
  );
  const report = useEffectEvent((fresh: AddressCheck) => onChange(value, fresh));
  useEffect(() => report(check), [check]);

  const edit = (change: Partial<AddressValue>) => {
    const edited = { ...value, ...change };
    onChange(edited, validateAddress(edited, table, failed));
  };
  const detailInput = (label: string, placeholder: string) => (
    <input
      className="input"
      aria-label={label}
      placeholder={placeholder}
      value={detail}
      disabled={disabled}
      onChange={(event) => edit({ detail: event.target.value })}
    />
  );

  const divisions = table ?? {};

  if (failed) return detailInput("门店详细地址", "如：江苏省苏州市姑苏区人民路 88 号");
  return (
    <div className="address-picker">
      <DivisionSelect
        label="省份"
        prompt={table ? "请选择省份" : "地址数据加载中…"}
        divisions={regionChildren(divisions, PROVINCES)}
        value={provinceCode}
        disabled={disabled}
        onChange={(code) => edit({ provinceCode: code, cityCode: onlyCity(divisions, code), districtCode: "" })}
      />
      <DivisionSelect
        label="城市"
        prompt="请选择城市"
        divisions={regionChildren(divisions, provinceCode)}
        value={cityCode}
        disabled={disabled}
        onChange={(code) => edit({ cityCode: code, districtCode: "" })}
      />
      <DivisionSelect
        label="区县"
        prompt={cityCode && !check.hasDistricts ? "该市没有区县，直接填详细地址" : "请选择区 / 县"}
        divisions={regionChildren(divisions, cityCode)}
        value={districtCode}
        disabled={disabled}
        onChange={(code) => edit({ districtCode: code })}
      />
      {detailInput("详细地址", detailPlaceholder)}
    </div>
  );
}

function useRegionTable() {
  const [table, setTable] = useState<RegionTable>();
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    let isShown = true;
    loadRegionData().then(
      (loaded) => isShown && setTable(loaded),
      () => isShown && setFailed(true),
    );
    return () => {
      isShown = false;
    };
  }, []);
  return { table, failed };
}

interface DivisionSelectProps {
  label: string;
  prompt: string;
  /** Nothing to choose from disables the select. */
  divisions: readonly { code: string; name: string }[];
  value: string;
  disabled: boolean;
  onChange: (code: string) => void;
}

function DivisionSelect({ label, prompt, divisions, value, disabled, onChange }: DivisionSelectProps) {
  return (
    <select
      className="input"
      aria-label={label}
      value={value}
      disabled={disabled || divisions.length === 0}
      onChange={(event) => onChange(event.target.value)}
    >
      <option value="">{prompt}</option>
      {divisions.map(({ code, name }) => (
        <option key={code} value={code}>
          {name}
        </option>
      ))}
    </select>
  );
}
