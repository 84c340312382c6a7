import { memo, useState } from "react";
import { Icon } from "./icons/Icon";

interface SortHeaderProps {
  label: string;
  title?: string;
  /** Missing while the table is sorted by something else. */
  direction?: "asc" | "desc";
  /** ▲ and ▼ in place of the quieter mark, where a third press gives the order up again. */
  arrows?: boolean;
  onSort: () => void;
}

/** A column's header that sorts by it. */
export function SortHeader({ label, title, direction, arrows, onSort }: SortHeaderProps) {
  const isUp = direction === "asc";
  return (
    <button type="button" className={direction && "active"} title={title} onClick={onSort}>
      {label}
      {direction && (
        <span className="th-sort-mark">
          {arrows ? isUp ? "▲" : "▼" : <Icon name={isUp ? "chevronUp" : "chevron"} size={13} />}
        </span>
      )}
    </button>
  );
}

interface FilterHeaderProps {
  label: string;
  /** The first is "all": while it is chosen the header shows its own label. */
  options: readonly { value: string; label: string }[];
  value: string;
  onChange: (value: string) => void;
}

/** A longer list is drawn when somebody first chooses from it: a shop has thousands of customers. */
const LONG_LIST = 200;

/** A column's header that filters by it and then shows the choice. */
export function FilterHeader({ label, options, value, onChange }: FilterHeaderProps) {
  const [isUsed, setUsed] = useState(false);
  const isWhole = isUsed || options.length < LONG_LIST;
  const drawWhole = () => setUsed(true);
  const chosen = options.slice(1).find((option) => option.value === value);
  return (
    <span className={chosen ? "th-filter active" : "th-filter"}>
      {/* The label stays in the cell: remembered column widths are found by it. */}
      <span className={chosen && "visually-hidden"}>{label}</span>
      {chosen && <span className="ellipsis">{chosen.label}</span>}
      <Icon name="chevron" size={12} />
      <select
        aria-label={label}
        value={value}
        onPointerDown={drawWhole}
        onFocus={drawWhole}
        onChange={(event) => onChange(event.target.value)}
      >
        {/* Options that are added to others look for their place, each among thousands: the whole list comes at once. */}
        <Options
          key={isWhole ? "whole" : "short"}
          options={isWhole ? options : options.filter((option, index) => index === 0 || option === chosen)}
        />
      </select>
    </span>
  );
}

/** Remembered with its thousands of names: the header is drawn anew at every click. */
const Options = memo(({ options }: Pick<FilterHeaderProps, "options">) =>
  options.map((option) => (
    <option key={option.value} value={option.value}>
      {option.label}
    </option>
  )),
);
