import { useEffect } from "react";
import type { PageKey } from "../../core/pageTitles";
import type { SnapshotInput } from "./pageSnapshot";
import { publishPageSnapshot, withdrawPageSnapshot } from "./pageStores";

/** Tells the assistant's tasks what the page shows and can do, for as long as it is shown. */
export function usePageSnapshot(page: PageKey, input: SnapshotInput): void {
  const text = JSON.stringify(input);
  useEffect(() => publishPageSnapshot(page, JSON.parse(text)), [page, text]);
  useEffect(() => () => withdrawPageSnapshot(page), [page]);
}
