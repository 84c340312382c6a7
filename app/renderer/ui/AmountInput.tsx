import { toHalfWidth } from "../core/texts";
import { readAmount } from "../core/typedAmount";
import { FiguresInput, type ReadText } from "./FiguresInput";

interface AmountInputProps {
  /** The text in the box. Saving reads it with `readAmount` and refuses one that is "wrong". */
  value: string;
  onChange: (text: string) => void;
  label: string;
  placeholder?: string;
  disabled?: boolean;
  className?: string;
  /** Name under which the assistant finds the box. */
  field?: string;
}

const keepsText = (typed: string): ReadText =>
  /^[\d.。｡,−¥元\s-]*$/.test(toHalfWidth(typed)) ? { text: typed } : { refusal: "这里只能填数字，如 12.5" };

/**
 * A box for an amount that keeps what was typed: a slip like 1.2.3 stays in sight, marked, until somebody mends it, and is
 * never counted as 0 or as another amount.
 */
export function AmountInput({ value, onChange, label, placeholder = "0.00", ...box }: AmountInputProps) {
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
      read={keepsText}
      onText={onChange}
      onBlur={() => text !== value && onChange(text)}
    />
  );
}
