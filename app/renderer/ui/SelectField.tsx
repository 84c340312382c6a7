import type { ReactNode } from "react";
import { Field, type FieldProps } from "./Field";

interface SelectFieldProps<Value extends string> extends FieldProps {
  value: Value | undefined;
  onChange: (value: Value) => void;
  disabled?: boolean;
  /** The options. */
  children: ReactNode;
}

/** A form line for one of several values. */
export const SelectField = <Value extends string>({
  value,
  onChange,
  disabled,
  children,
  ...line
}: SelectFieldProps<Value>) => (
  <Field {...line}>
    <select
      className="input"
      value={value}
      disabled={disabled}
      onChange={(event) => onChange(event.target.value as Value)}
    >
      {children}
    </select>
  </Field>
);

/** The options of a table of labels. */
export const LabelOptions = ({ labels }: { labels: Readonly<Record<string, string>> }) =>
  Object.entries(labels).map(([value, label]) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));
