import { Field, type FieldProps } from "./Field";
import { NumberInput, type NumberInputProps } from "./NumberInput";

interface NumberFieldProps extends Omit<FieldProps, "children">, Omit<NumberInputProps, "label" | "className"> {
  /** The amount that the form is about. */
  money?: boolean;
}

/** A form line for a number. */
export const NumberField = ({ label, hint, error, tight, className, money, ...box }: NumberFieldProps) => (
  <Field label={label} hint={hint} error={error} tight={tight} className={className}>
    <NumberInput {...box} label={label} className={money ? "money" : undefined} />
  </Field>
);
