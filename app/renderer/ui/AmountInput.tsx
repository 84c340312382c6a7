import { toHalfWidth } from "../core/basics/texts";
import { readAmount } from "../core/basics/typedAmount";
import { FiguresInput, type ReadText } from "./FiguresInput";

export interface AmountInputProps {
  /** The text in the box. Saving reads it with `readAmount` and refuses one that is "wrong". */
  value: string;
  onChange: (text: string) => void;
  label: string;
  placeholder?: string;
  disabled?: boolean;
  allowNegative?: boolean;
  className?: string;
  /** For the amount that a dialog is about, where other fields stand before it. */
  autoFocus?: boolean;
  /** Name under which the assistant finds the box. */
  field?: string;
}

function keepText(typed: string, allowNegative: boolean): ReadText {
  const plain = toHalfWidth(typed);
  if (!/^[\d.。｡,−¥元\s-]*$/.test(plain)) return { refusal: "这里只能填数字，如 12.5" };
  return /[−-]/.test(plain) && !allowNegative ? { refusal: "这里不能填负数" } : { text: typed };
}

/**
 * A box for an amount that keeps what was typed: a slip like 1.2.3 stays in sight, marked, until somebody mends it, and is
 * never counted as 0 or as another amount.
 */
export function AmountInput({
  value,
  onChange,
  label,
  placeholder = "0.00",
  allowNegative = true,
  ...box
}: AmountInputProps) {
  const { state, text } = readAmount(value);
  return (
    <FiguresInput
      {...box}
      inputMode="decimal"
      aria-label={label}
      aria-invalid={state === "wrong" || undefined}
      title={state === "wrong" ? "这不是一个金额，请改成如 12.5 的数字" : undefined}
      placeholder={placeholder}
      text={value}
      read={(typed) => keepText(typed, allowNegative)}
      onText={onChange}
      onBlur={() => text !== value && onChange(text)}
    />
  );
}
