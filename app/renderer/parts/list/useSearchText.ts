import { useCallback, useEffect, useState } from "react";

const SEARCH_DELAY_MS = 250;

/** What stands in a search box, and a moment after the last key what is searched for. */
export function useSearchText(search: string, onSearch: (search: string) => void) {
  const [searchText, setSearchText] = useState(search);
  useEffect(() => {
    if (searchText === search) return;
    const timer = setTimeout(() => onSearch(searchText), SEARCH_DELAY_MS);
    return () => clearTimeout(timer);
  }, [searchText, search, onSearch]);

  const searchNow = useCallback(
    (text: string) => {
      setSearchText(text);
      onSearch(text);
    },
    [onSearch],
  );
  return { searchText, setSearchText, searchNow };
}
