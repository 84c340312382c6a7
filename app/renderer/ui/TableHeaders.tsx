import { startTransition, useMemo, useState } from "react";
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

/**
 * A longer list is drawn only while somebody chooses from it: a shop has thousands of customers, and the browser looks at
 * each of them whenever the table changes.
 */
const LONG_LIST = 200;

/** A column's header that filters by it and then shows the choice. */
export function FilterHeader({ label, options, value, onChange }: FilterHeaderProps) {
  const [isInUse, setInUse] = useState(false);
  const chosen = options.slice(1).find((option) => option.value === value);
  const isWhole = isInUse || options.length < LONG_LIST;
  const chosenHere = isWhole ? undefined : value;
  const drawn = useMemo(
    () =>
      options
        .filter((option, index) => chosenHere === undefined || index === 0 || option.value === chosenHere)
        .map((option) => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        )),
    [options, chosenHere],
  );
  // What was asked for comes first: thousands of options take their time to go.
  const endUse = () => startTransition(() => setInUse(false));
  return (
    <span className={chosen ? "th-filter active" : "th-filter"}>
      {/* The label stays in the cell: remembered column widths are found by it. */}
      <span className={chosen && "visually-hidden"}>{label}</span>
      {chosen && <span className="ellipsis">{chosen.label}</span>}
      <Icon name="chevron" size={12} />
      <select
        aria-label={label}
        value={value}
        onPointerDown={() => setInUse(true)}
        onFocus={() => setInUse(true)}
        onKeyDown={() => setInUse(true)}
        onBlur={endUse}
        onChange={(event) => {
          endUse();
          onChange(event.target.value);
        }}
      >
        {drawn}
      </select>
    </span>
  );
}
