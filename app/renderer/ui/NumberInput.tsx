import { useState } from "react";
import { toHalfWidth } from "../core/basics/texts";
import { readAmount } from "../core/basics/typedAmount";
import { FiguresInput, type ReadText } from "./FiguresInput";

export interface NumberInputProps {
  value: number;
  /** Gets the number as typed: rounding and limits are the caller's. `isZero` tells a 0 from an empty box. */
  onChange: (value: number, isZero: boolean) => void;
  /** The 0 was typed and says something else than an empty box. */
  showsZero?: boolean;
  /** Chooses the placeholder only. */
  decimals?: number;
  className?: string;
  placeholder?: string;
  disabled?: boolean;
  allowNegative?: boolean;
  label?: string;
  isWrong?: boolean;
  /** For the amount that a dialog is about, where other fields stand before it. */
  autoFocus?: boolean;
  /** Name under which the assistant finds the box. */
  field?: string;
}

/** The number as the box shows it: 0 is an empty box, as is what an old record lacks. */
const textOfNumber = (value: number, showsZero = false) => (value || showsZero ? String(value) : "");

/** A comma that parts no thousands, as in "3,5": it was meant for the point beside it. */
const SLIP = /^(-?0|-?\d*(?=,\d{0,2}$)),(?=\d*$)/;

/** What a box for numbers makes of a text. */
export function readNumber(typed: string, allowNegative: boolean): ReadText {
  const { state, text } = readAmount(toHalfWidth(typed).replace(SLIP, "$1."));
  if (state === "wrong") {
    return { refusal: /[,，]/.test(typed) ? "小数点请用「.」，逗号不算数字" : "这里只能填数字，如 12.5" };
  }
  return text.startsWith("-") && !allowNegative ? { refusal: "这里不能填负数" } : { text };
}

/** A box for a decimal number that leaves the typed text alone: 1.50 stays 1.50 until the box is left. */
export function NumberInput(props: NumberInputProps) {
  const { value, onChange, decimals = 2, placeholder, allowNegative = true, label, isWrong, showsZero, ...box } = props;
  // What is being typed, shown only as long as it stands for the value: nothing has to follow a value that changes.
  const [typed, setTyped] = useState<string>();
  const text = typed !== undefined && readAmount(typed).value === value ? typed : textOfNumber(value, showsZero);
  return (
    <FiguresInput
      {...box}
      inputMode="decimal"
      aria-label={label}
      aria-invalid={isWrong || undefined}
      placeholder={placeholder ?? (decimals === 0 ? "0" : "0.00")}
      text={text}
      read={(next) => readNumber(next, allowNegative)}
      onText={(next) => {
        const { state, value } = readAmount(next);
        setTyped(next);
        onChange(value, state === "number" && value === 0);
      }}
      onBlur={() => setTyped(undefined)}
    />
  );
}
