import { type ComponentProps, useEffect, useEffectEvent, useState } from "react";
import { SearchInput } from "../../ui/SearchInput";

const SEARCH_DELAY_MS = 250;

interface SearchBoxProps extends Omit<ComponentProps<typeof SearchInput>, "value" | "onChange"> {
  /** What the list is searched for. */
  search: string;
  onSearch: (search: string) => void;
}

/** Searches a list a moment after the last key. Until then only the box is drawn anew, and not the list with it. */
export function SearchBox({ search, onSearch, ...box }: SearchBoxProps) {
  const [typed, setTyped] = useState({ text: search, search });
  // What somebody else searches for takes the place of what stands here.
  if (typed.search !== search) setTyped({ text: search, search });

  const { text } = typed;
  const searchTyped = useEffectEvent(() => {
    onSearch(text);
    setTyped((old) => ({ ...old, search: text }));
  });
  useEffect(() => {
    if (text === search) return;
    const timer = setTimeout(() => searchTyped(), SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [text, search]);

  // A key that comes while the list is still being drawn keeps its letter: it changes the text alone.
  return <SearchInput {...box} value={text} onChange={(next) => setTyped((old) => ({ ...old, text: next }))} />;
}
