import { typedHundredths } from "../../core/pricing/editPriceBook";
import { FiguresInput } from "../../ui/FiguresInput";
import { NumberInput, readNumber } from "../../ui/NumberInput";

interface HundredthsInputProps {
  label: string;
  /** Cents or basis points; the box shows yuan or percent. */
  value: number;
  onChange: (value: number) => void;
}

/** A price or a rate of the book. */
export const HundredthsInput = ({ label, value, onChange }: HundredthsInputProps) => (
  <NumberInput
    label={label}
    placeholder="0"
    allowNegative={false}
    value={value / 100}
    onChange={(typed) => onChange(typedHundredths(typed))}
  />
);

interface OptionalNumberInputProps {
  label: string;
  text: string;
  onChange: (text: string) => void;
  placeholder?: string;
  onBlur?: () => void;
}

/** A number that may be left out: here an empty box is not 0. */
export const OptionalNumberInput = ({ label, onChange, ...box }: OptionalNumberInputProps) => (
  <FiguresInput
    {...box}
    inputMode="decimal"
    aria-label={label}
    read={(typed) => readNumber(typed, false)}
    onText={onChange}
  />
);
