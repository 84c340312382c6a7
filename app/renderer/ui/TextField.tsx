import { useRef } from "react";
import { Field, type FieldProps } from "./Field";
import { useTextHeight } from "./useTextHeight";

interface TextFieldProps extends Omit<FieldProps, "children"> {
  value: string;
  onChange: (text: string) => void;
  type?: "text" | "tel";
  /** A number of some kind, read digit by digit. */
  digits?: boolean;
  /** For a text of several lines; from 1 on it grows with its text. */
  rows?: number;
  placeholder?: string;
  maxLength?: number;
  /** Where a field stands before it that need not be typed. */
  autoFocus?: boolean;
  disabled?: boolean;
  /** Shown to be read only. */
  readOnly?: boolean;
  /** Name under which the assistant finds the box. */
  field?: string;
}

/** A form line for a plain text. */
export function TextField({ value, onChange, type = "text", digits, rows, field, ...props }: TextFieldProps) {
  const { placeholder, maxLength, autoFocus, disabled, readOnly, ...line } = props;
  const growing = useRef<HTMLTextAreaElement>(null);
  useTextHeight(growing, value);
  const box = {
    className: digits ? "input num" : "input",
    placeholder,
    maxLength,
    autoFocus,
    disabled,
    readOnly,
    value,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
    "data-ai-field": field,
  };
  return (
    <Field {...line}>
      {rows ? <textarea {...box} ref={rows === 1 ? growing : undefined} rows={rows} /> : <input {...box} type={type} />}
    </Field>
  );
}
