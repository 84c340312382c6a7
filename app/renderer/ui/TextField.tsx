import { Field, type FieldProps } from "./Field";

interface TextFieldProps extends Omit<FieldProps, "children"> {
  value: string;
  onChange: (text: string) => void;
  type?: "text" | "tel";
  /** A number of some kind, read digit by digit. */
  digits?: boolean;
  /** For a text of several lines. */
  rows?: number;
  placeholder?: string;
  maxLength?: number;
  disabled?: boolean;
  /** Shown to be read only. */
  readOnly?: boolean;
  /** Name under which the assistant finds the box. */
  field?: string;
}

/** A form line for a plain text. */
export function TextField({ value, onChange, type = "text", digits, rows, field, ...props }: TextFieldProps) {
  const { placeholder, maxLength, disabled, readOnly, ...line } = props;
  const box = {
    className: digits ? "input num" : "input",
    placeholder,
    maxLength,
    disabled,
    readOnly,
    value,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
    "data-ai-field": field,
  };
  return <Field {...line}>{rows ? <textarea {...box} rows={rows} /> : <input {...box} type={type} />}</Field>;
}
