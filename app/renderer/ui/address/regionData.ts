import type { RegionTable } from "./address";
import tableUrl from "./divisions.data.json?url";

let loading: Promise<RegionTable> | undefined;

/** The country's divisions, loaded once for everybody. A failed load is forgotten: the next call tries again. */
export function loadRegionData(): Promise<RegionTable> {
  loading ??= fetchTable().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

// Fetched, not imported: the engine remembers for the life of the window that an import failed.
async function fetchTable(): Promise<RegionTable> {
  const response = await fetch(tableUrl);
  if (!response.ok) throw new Error(`Divisions not loaded: ${response.status}`);
  return response.json();
}
