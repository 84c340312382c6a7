import { AmountInput, type AmountInputProps } from "./AmountInput";
import { Field, type FieldProps } from "./Field";

interface AmountFieldProps extends Omit<FieldProps, "children">, Omit<AmountInputProps, "label" | "className"> {}

/** A form line for the amount that the form is about. */
export const AmountField = ({ label, hint, error, tight, className, ...box }: AmountFieldProps) => (
  <Field label={label} hint={hint} error={error} tight={tight} className={className}>
    <AmountInput {...box} label={label} className="money" />
  </Field>
);
