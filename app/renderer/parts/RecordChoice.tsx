import { useState } from "react";
import { trimmed } from "../core/basics/texts";
import { SuggestInput, type Suggestion } from "../ui/SuggestInput";

interface Listed {
  id: string;
  name: string;
  /** What is not in use is not offered. */
  active?: boolean;
}

interface RecordChoiceProps<Kept extends Listed> {
  label: string;
  /** The words for no choice. */
  none: string;
  /** There has to be one: none is not offered. */
  isNeeded?: boolean;
  emptyText?: string;
  /** Adds a record of the typed name, where none matches. */
  newOne?: { text: (name: string) => string; add: (name: string) => void };
  records: readonly Kept[];
  find: (records: readonly Kept[], typed: string) => readonly Kept[];
  /** What tells it from others of its name. */
  detailOf: (record: Kept) => string;
  chosen: string;
  /** Gets the empty text for none. */
  onChange: (id: string) => void;
}

const MOST_SUGGESTIONS = 50;

/** "hdzy" looks for 宏达纸业, and nobody is called so. */
const isInitials = (text: string) => /^[\da-z]+$/.test(text);

const isOffered = ({ active = true }: Listed) => active;

/** One of many records, found by typing. A name in the making chooses nothing, and goes when the field is left. */
export function RecordChoice<Kept extends Listed>(props: RecordChoiceProps<Kept>) {
  const {
    label,
    none,
    isNeeded,
    emptyText = "没有匹配的名称",
    records,
    find,
    detailOf,
    chosen,
    onChange,
    newOne,
  } = props;
  const [typed, setTyped] = useState<string>();

  const current = records.find(({ id }) => id === chosen);
  const suggest = (): (Suggestion & { id: string; newName?: string })[] => {
    const describe = (record: Kept) => ({ id: record.id, name: record.name, detail: detailOf(record) });
    const found = find(records.filter(isOffered), typed ?? "").slice(0, MOST_SUGGESTIONS);
    const name = trimmed(typed);
    if (name && !isInitials(name) && found.length === 0 && newOne) {
      return [{ id: "", name: newOne.text(name), newName: name }];
    }
    if (typed) return found.map(describe);
    // What is chosen stands first, or Enter would take its name for the initials of another.
    const others = found.filter((record) => record !== current).map(describe);
    return [...(current ? [describe(current)] : []), ...(isNeeded ? [] : [{ id: "", name: none }]), ...others];
  };
  const type = (text: string) => {
    setTyped(text);
    const named = records.filter((record) => isOffered(record) && text !== "" && trimmed(record.name) === text.trim());
    onChange((named.length === 1 && named[0]?.id) || "");
  };

  return (
    <SuggestInput
      isBound
      label={label}
      placeholder={none}
      emptyText={emptyText}
      value={typed ?? current?.name ?? ""}
      onChange={type}
      suggest={suggest}
      onPick={({ id, newName }) => {
        setTyped(undefined);
        if (newName) newOne?.add(newName);
        else onChange(id);
      }}
      onLeave={() => setTyped(undefined)}
    />
  );
}
