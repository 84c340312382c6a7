/*
 * Draws one question of a form with the control that suits it: radios, an amount, a date, plain
 * text, or a name with suggestion chips. No answer is held here: a control reports through
 * `onChange`, and the new value comes back down as a prop. Problem texts, length limits and the
 * order of options come from the same helper module that the form uses to decide whether it can be
 * sent.
 */
import { useId } from "react";
import type { CellValue } from "../../../cloud/ai/answerBlocks";
import type { ClarifySlot } from "../../../cloud/ai/harnessAnswers";
import { useApp } from "../../../state/useApp";
import { AmountInput } from "../../../ui/AmountInput";
import { DateInput } from "../../../ui/DateInput";
import { Tag } from "../../../ui/Tag";
import {
  clarifyLocalOptions,
  isChoice,
  type LocalOption,
  lengthLimit,
  slotProblem,
  sortSuggestedFirst,
} from "./clarifyAnswer";

interface SlotProps {
  slot: ClarifySlot;
  value: CellValue | undefined;
  disabled: boolean;
  onChange: (value: CellValue) => void;
}

interface ClarifySlotFieldProps extends SlotProps {
  isSkipped: boolean;
  /** It holds nothing up. */
  isSettled: boolean;
  onSkip: (isSkipped: boolean) => void;
}

/** One question of a task's form. */
export function ClarifySlotField({ isSkipped, isSettled, onSkip, ...field }: ClarifySlotFieldProps) {
  const { slot, value, disabled } = field;
  // A blank value gives no problem text, even in a required slot; there the red tag is the only
  // sign. A skipped slot hides its control, so a complaint about its kept value would point at
  // nothing.
  const problem = isSkipped ? "" : slotProblem(slot, value);
  return (
    <fieldset className="slip-part slot" aria-label={slot.label || slot.question}>
      <p>
        <b>{slot.label || slot.question}</b>
        {slot.required && <Tag tone={isSettled ? undefined : "bad"}>必填</Tag>}
        {slot.allowSkip && (
          <label className="check">
            <input
              type="checkbox"
              checked={isSkipped}
              disabled={disabled}
              onChange={(event) => onSkip(event.target.checked)}
            />
            跳过这项
          </label>
        )}
      </p>
      {slot.label && slot.question && <small>{slot.question}</small>}
      {!isSkipped && <SlotControl {...field} />}
      {problem && (
        <small className="bad" role="alert">
          {problem}
        </small>
      )}
    </fieldset>
  );
}

function SlotControl(field: SlotProps) {
  const { slot, value, disabled, onChange } = field;
  const { kind, label, placeholder } = slot;
  // Has to come before the checks by kind: an "enum" slot with options becomes radios here, and
  // only one without options reaches the text box below. A "product" slot with options is no
  // choice and ends in the name box, where free typing stays possible.
  if (isChoice(slot)) return <OptionChoice {...field} />;
  const text = value === undefined ? "" : String(value);
  if (kind === "number") {
    // A minus sign is pointless where the minimum is zero or more. With no minimum, or one such as
    // -5, it has to be typable.
    const { min } = slot.constraints;
    return (
      <AmountInput
        value={text}
        label={label}
        placeholder={placeholder ?? ""}
        disabled={disabled}
        allowNegative={min === undefined || min < 0}
        onChange={onChange}
      />
    );
  }
  if (kind === "date") return <DateInput value={text} label={label} disabled={disabled} optional onChange={onChange} />;
  if (kind === "text" || kind === "enum") return <TextBox {...field} text={text} placeholder={placeholder} />;
  return <NameBox {...field} />;
}

function OptionChoice({ slot, value, disabled, onChange }: SlotProps) {
  // Radios that share a name act as one group across the page, so each field needs its own, even
  // when the same form is drawn twice.
  const name = useId();
  return (
    <div className="picks">
      {sortSuggestedFirst(slot.options).map((option, index) => (
        <label key={index}>
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            disabled={disabled}
            onChange={() => onChange(option.value)}
          />
          {option.label}
        </label>
      ))}
    </div>
  );
}

interface TextBoxProps extends SlotProps {
  text: string;
  placeholder?: string;
}

const TextBox = ({ slot, text, placeholder, disabled, onChange }: TextBoxProps) => (
  <input
    className="input"
    aria-label={slot.label || slot.question}
    maxLength={lengthLimit(slot)}
    placeholder={placeholder}
    value={text}
    disabled={disabled}
    onChange={(event) => onChange(event.target.value)}
  />
);

/** A name is typed, or taken from what the service or the shop knows. */
function NameBox(field: SlotProps) {
  const { slot, value = "" } = field;
  // The box shows the label of a chosen option, not its value. With an option of value "c1" and
  // label "Lin", picking it shows "Lin"; typing "g" after that reports "Ling", which matches no
  // option and so counts as typed text.
  const chosen = slot.options.find((option) => option.value === value);
  const text = chosen?.label ?? String(value);
  const placeholder = slot.placeholder ?? "输入名称，或从下方选择";
  // Options sent by the service take precedence; the shop's own records are searched only when
  // there are none.
  const hasOptions = slot.options.length > 0;
  return (
    <>
      <TextBox {...field} text={text} placeholder={placeholder} />
      {hasOptions ? <Suggestions {...field} options={sortSuggestedFirst(slot.options)} /> : <ShopNames {...field} />}
    </>
  );
}

function ShopNames(field: SlotProps) {
  const { customers, products } = useApp();
  // What is typed serves as the search text, so the chips narrow with each key. An empty box
  // matches every active record that has a name, cut off at the helper's limit of six.
  const options = clarifyLocalOptions(field.slot, { customers, products }, String(field.value ?? ""));
  return <Suggestions {...field} options={options} />;
}

interface SuggestionsProps extends SlotProps {
  /**
   * The value is widened from text to any cell value, so that the service's options fit as well as
   * the shop's names.
   */
  options: readonly (Omit<LocalOption, "value"> & { value: CellValue })[];
}

const Suggestions = ({ options, value, disabled, onChange }: SuggestionsProps) =>
  options.length > 0 && (
    <div className="names">
      {options.map((option, index) => (
        <button
          key={index}
          type="button"
          className="chip"
          aria-pressed={option.value === value}
          disabled={disabled}
          onClick={() => onChange(option.value)}
        >
          {option.label}
          {option.description && <span className="muted">{option.description}</span>}
        </button>
      ))}
    </div>
  );
