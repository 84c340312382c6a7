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
  const [text, setText] = useState(() => textOfNumber(value));
  const [shownValue, setShownValue] = useState(value);
  // Not !==, which would never end for a NaN.
  if (!Object.is(value, shownValue)) {
    setShownValue(value);
    // An unfinished "-" or "." reads as the 0 that it reported, so it stays and can be typed on.
    if (numberOfText(text) !== value) setText(textOfNumber(value));
  }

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
      // Refused before it is typed, a stray letter does not move the caret to the end.
      onBeforeInput={(event) => {
        if (/^[^0-9.-]$/.test(event.data)) event.preventDefault();
      }}
      onChange={(event) => {
        const typed = event.target.value;
        if (!isNumberText(typed, allowNegative)) return;
        setText(typed);
        onChange(numberOfText(typed));
      }}
      onBlur={() => setText(textOfNumber(value))}
    />
  );
}
