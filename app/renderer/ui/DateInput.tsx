import { FIRST_DAY, isSoundDay, LAST_DAY, wrongDayText } from "../core/basics/dates";

export interface DateInputProps {
  /** "2026-12-31", with a time "2026-12-31 18:00"; empty while the box is incomplete. A longer one is cut. */
  value: string;
  onChange: (text: string) => void;
  /** Left out where a `Field` around the box names it. */
  label?: string;
  withTime?: boolean;
  /** No later day is offered. */
  lastDay?: string;
  /** May stay empty. */
  optional?: boolean;
  className?: string;
  disabled?: boolean;
}

/**
 * A box for a day. It marks one that no list would show, such as the year 26; whether a record may be saved under it says
 * `isSoundDay`.
 */
export function DateInput({
  value,
  onChange,
  label,
  withTime,
  lastDay = LAST_DAY,
  optional,
  className,
  disabled,
}: DateInputProps) {
  const isSound = value === "" ? optional : isSoundDay(value) && value.slice(0, 10) <= lastDay;
  const time = (end: string) => (withTime ? `T${end}` : "");
  return (
    <input
      type={withTime ? "datetime-local" : "date"}
      className={className ? `input num ${className}` : "input num"}
      min={FIRST_DAY + time("00:00")}
      max={lastDay + time("23:59")}
      aria-label={label}
      aria-invalid={!isSound || undefined}
      title={isSound ? undefined : wrongDayText()}
      disabled={disabled}
      value={withTime ? toBoxTime(value) : value.slice(0, 10)}
      onChange={(event) => onChange(event.target.value.replace("T", " "))}
    />
  );
}

/** Imported records may have a date without a time. */
const toBoxTime = (value: string) =>
  value.length > 10 ? value.slice(0, 16).replace(" ", "T") : value && `${value}T00:00`;
