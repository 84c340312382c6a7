import { useState } from "react";
import { readAmount } from "../../core/basics/typedAmount";
import type { Money } from "../../core/records/common";

interface AmountText {
  /** For an `AmountInput`. */
  text: string;
  /** The text is no amount: the record holds 0 and must not be saved so. */
  isWrong: boolean;
  setText: (text: string) => void;
}

/** The text in the box of a record's amount: what is being typed, for as long as it stands for that amount. */
export function useAmountText(amount: Money, onAmount: (amount: Money) => void, textOfZero = ""): AmountText {
  const [typed, setTyped] = useState<string>();
  const isTyped = typed !== undefined && readAmount(typed).value === amount;
  const text = isTyped ? typed : amount ? String(amount) : textOfZero;
  return {
    text,
    isWrong: readAmount(text).state === "wrong",
    setText(next) {
      setTyped(next);
      onAmount(readAmount(next).value);
    },
  };
}
