import { DateInput, type DateInputProps } from "./DateInput";
import { Field, type FieldProps } from "./Field";

interface DateFieldProps extends Omit<FieldProps, "children">, Omit<DateInputProps, "label" | "className"> {}

/** A form line for a day. */
export const DateField = ({ label, hint, error, tight, className, ...box }: DateFieldProps) => (
  <Field label={label} hint={hint} error={error} tight={tight} className={className}>
    <DateInput {...box} label={label} />
  </Field>
);
