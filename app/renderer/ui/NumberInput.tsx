import { useState } from "react";
import { isNumberText, numberOfText, textOfNumber } from "./numberText";

interface NumberInputProps {
  value: number;
  /** Gets the number as typed: rounding and limits are the caller's. */
  onChange: (value: number) => void;
  /** Chooses the placeholder only. */
  decimals?: number;
  className?: string;
  placeholder?: string;
  disabled?: boolean;
  allowNegative?: boolean;
  label?: string;
  /** Name under which the assistant finds the box. */
  field?: string;
}

/** A box for a decimal number that leaves the typed text alone: 1.50 stays 1.50 until the box is left. */
export function NumberInput({
  value,
  onChange,
  decimals = 2,
  className,
  placeholder,
  disabled,
  allowNegative = true,
  label,
  field,
}: NumberInputProps) {
  // What is being typed, shown only as long as it stands for the value: nothing has to follow a value that changes.
  const [typed, setTyped] = useState<string>();
  const text = typed !== undefined && numberOfText(typed) === value ? typed : textOfNumber(value);

  return (
    <input
      type="text"
      inputMode="decimal"
      className={className ? `input num ${className}` : "input num"}
      data-ai-field={field}
      aria-label={label}
      placeholder={placeholder ?? (decimals === 0 ? "0" : "0.00")}
      disabled={disabled}
      value={text}
      // As after Tab, also after a click and when a dialog opens: what is typed takes the place of the old amount.
      onFocus={(event) => event.target.select()}
      // Refused before it is typed, a stray character leaves the caret and the selection alone.
      onBeforeInput={(event) => {
        const { value: old, selectionStart, selectionEnd } = event.currentTarget;
        const next = old.slice(0, selectionStart ?? 0) + event.data + old.slice(selectionEnd ?? 0);
        if (event.data.length === 1 && !isNumberText(next, allowNegative)) event.preventDefault();
      }}
      onChange={(event) => {
        const next = event.target.value;
        if (!isNumberText(next, allowNegative)) return;
        setTyped(next);
        onChange(numberOfText(next));
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
