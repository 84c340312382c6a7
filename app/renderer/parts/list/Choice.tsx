import type { StoredRecord } from "../../core/records/common";

/** The value of a choice that filters nothing. */
export const ALL = "all";

interface Option {
  value: string;
  label: string;
}

/**
 * The options of a filter, the one that filters nothing first. What is chosen is always among them, also where no record
 * of the period has it: a filter that nobody sees cannot be taken back.
 */
export function optionsOf(
  all: string,
  choices: readonly (string | (StoredRecord & { name: string }))[],
  chosen: string,
): Option[] {
  const options = choices.map((choice) =>
    typeof choice === "string" ? { value: choice, label: choice } : { value: choice.id, label: choice.name },
  );
  const isListed = chosen === ALL || options.some(({ value }) => value === chosen);
  return [{ value: ALL, label: all }, ...options, ...(isListed ? [] : [{ value: chosen, label: chosen }])];
}

interface ChoiceProps {
  label: string;
  options: readonly Option[];
  value: string;
  onChange: (value: string) => void;
}

/** A filter over a list. */
export const Choice = ({ label, options, value, onChange }: ChoiceProps) => (
  <select className="input" aria-label={label} value={value} onChange={(event) => onChange(event.target.value)}>
    {options.map((option) => (
      <option key={option.value} value={option.value}>
        {option.label}
      </option>
    ))}
  </select>
);
