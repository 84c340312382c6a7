import { useState } from "react";
import { trimmed } from "../../../core/basics/texts";
import { SuggestInput, type Suggestion } from "../../../ui/SuggestInput";

interface Listed {
  id: string;
  name: string;
  active: boolean;
}

interface RecordChoiceProps<Kept extends Listed> {
  label: string;
  /** The words for no choice. */
  none: string;
  records: readonly Kept[];
  matches: (typed: string, record: Kept) => boolean;
  /** What tells it from others of its name. */
  detailOf: (record: Kept) => string;
  chosen: string;
  /** Gets the empty text for none. */
  onChange: (id: string) => void;
}

const MOST_SUGGESTIONS = 50;

/** One of many records, found by typing. A name in the making chooses nothing, and goes when the field is left. */
export function RecordChoice<Kept extends Listed>(props: RecordChoiceProps<Kept>) {
  const { label, none, records, matches, detailOf, chosen, onChange } = props;
  const [typed, setTyped] = useState<string>();

  const current = records.find(({ id }) => id === chosen);
  const suggest = (): (Suggestion & { id: string })[] => {
    const describe = (record: Kept) => ({ id: record.id, name: record.name, detail: detailOf(record) });
    const found = records.filter((record) => record.active && matches(typed ?? "", record)).slice(0, MOST_SUGGESTIONS);
    if (typed) return found.map(describe);
    // What is chosen stands first, or Enter would take its name for the initials of another.
    const others = found.filter((record) => record !== current).map(describe);
    return [...(current ? [describe(current)] : []), { id: "", name: none }, ...others];
  };
  const type = (text: string) => {
    setTyped(text);
    const named = records.filter(({ active, name }) => active && text !== "" && trimmed(name) === text.trim());
    onChange((named.length === 1 && named[0]?.id) || "");
  };

  return (
    <div className="record-choice" onBlur={() => setTyped(undefined)}>
      <SuggestInput
        isBound
        label={label}
        placeholder={none}
        emptyText="没有匹配的名称"
        value={typed ?? current?.name ?? ""}
        onChange={type}
        suggest={suggest}
        onPick={({ id }) => {
          setTyped(undefined);
          onChange(id);
        }}
      />
    </div>
  );
}
