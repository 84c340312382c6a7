import { type ChangeEvent, type ComponentProps, type CSSProperties, useRef } from "react";
import { formatMoney } from "../core/basics/numbers";
import { normalizeExprText } from "../core/basics/texts";
import { readAmount } from "../core/basics/typedAmount";
import { onFirstPress } from "./firstPress";
import { enterField } from "./goToLine";
import { Icon } from "./icons/Icon";
import { NumberInput, type NumberInputProps } from "./NumberInput";
import { typedAnew } from "./typedAnew";

// Cells that tables to type in have in common.

interface RemoveCellProps {
  label?: string;
  onRemove: () => void;
}

/** Takes the line out of the table. */
export const RemoveCell = ({ label = "删除该行", onRemove }: RemoveCellProps) => (
  <td>
    <button
      type="button"
      className="cell-button remove"
      title={label}
      aria-label={label}
      onClick={onFirstPress(onRemove)}
    >
      <Icon name="trash" size={15} />
    </button>
  </td>
);

interface TextCellInputProps extends Omit<ComponentProps<"input">, "value" | "onChange"> {
  /** The head of the column, which the box cannot point to. */
  label: string;
  value: string;
  /** It came with the goods: whoever types a line with Enter need not pass here. */
  isGiven?: boolean;
  onChange: (text: string, event: ChangeEvent<HTMLInputElement>) => void;
}

export const TextCellInput = ({ label, className, isGiven, onChange, ...input }: TextCellInputProps) => (
  <input
    type="text"
    {...input}
    className={className ? `input ${className}` : "input"}
    aria-label={label}
    data-given={isGiven || undefined}
    onChange={(event) => onChange(event.target.value, event)}
  />
);

interface UnitCellInputProps extends Omit<TextCellInputProps, "onChange"> {
  onChange: (unit: string) => void;
}

/** How the goods are counted. A figure that is typed over it is how many, and goes where Enter leads after known goods. */
export function UnitCellInput({ onChange, ...cell }: UnitCellInputProps) {
  const { value } = cell;
  const unit = useRef(value);
  const passOn = (box: HTMLInputElement) => {
    const typed = box.value;
    if (readAmount(typed).state !== "number") return;
    onChange(unit.current);
    enterField(box.closest("tr")?.querySelector("input.num"));
    document.execCommand("insertText", false, typed);
  };
  return (
    <TextCellInput
      {...cell}
      onFocus={() => {
        unit.current = value;
      }}
      onChange={(text, event) => {
        onChange(text);
        // What an input method is still putting together belongs to it until it is done.
        if (!(event.nativeEvent as InputEvent).isComposing) passOn(event.target);
      }}
      onCompositionEnd={({ currentTarget }) => passOn(currentTarget)}
    />
  );
}

/** What fits into a column of prices in the usual size: a price that is cut off is read as another price. */
const PRICE_FIGURES = 8;

export const PriceCellInput = (props: Omit<NumberInputProps, "className">) => (
  <NumberInput {...props} className={String(props.value).length > PRICE_FIGURES ? "fine" : undefined} />
);

/** What fits into the column of amounts in the usual size. */
const AMOUNT_FIGURES = 12;

/** What a line comes to. One of a hundred millions is written smaller, and not into the next column. */
export function MoneyCell({ amount, title }: { amount: number; title?: string }) {
  const text = formatMoney(amount);
  const isLong = text.length > AMOUNT_FIGURES;
  return (
    <td
      className={isLong ? "num money long" : "num money"}
      style={isLong ? ({ "--length": text.length } as CSSProperties) : undefined}
      title={title}
    >
      {text}
    </td>
  );
}

/** From here on an expression is longer than its column. */
const LONG_EXPRESSION = 9;

interface QtyExpressionInputProps {
  label: string;
  value: string;
  isWrong: boolean;
  /** Told in place of the way to write an expression. */
  warning?: string | false;
  onChange: (qtyExpr: string) => void;
}

/** How many of it go into one copy, as a number or as a calculation. */
export function QtyExpressionInput({ label, value, isWrong, warning, onChange }: QtyExpressionInputProps) {
  const isLong = value.length >= LONG_EXPRESSION;
  const hint = warning || "可填算式，如 40cm×40cm 的板子填 0.4*0.4，系统自动算出平米数";
  return (
    <input
      type="text"
      {...typedAnew}
      className={isLong ? "input num long" : "input num"}
      style={isLong ? ({ "--length": value.length } as CSSProperties) : undefined}
      aria-label={label}
      aria-invalid={isWrong || undefined}
      title={isLong ? `${value}\n${hint}` : hint}
      placeholder="0.4*0.4"
      value={value}
      onChange={(event) => onChange(event.target.value)}
      // How a comma was read stands on the customer's slip as well.
      onBlur={() => /[,，]/.test(value) && onChange(normalizeExprText(value))}
    />
  );
}
