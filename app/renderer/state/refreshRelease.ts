import { fetchLatestRelease, RELEASE_CACHE_TTL_MS, readReleaseCache, writeReleaseCache } from "../cloud/release";
import type { StoreContext } from "./storeContext";

/** Asks the service for its newest release and its time, unless it has said so lately or this is a local edition. */
export async function refreshRelease(
  { hub, toast }: Pick<StoreContext, "hub" | "toast">,
  force = false,
): Promise<void> {
  if (hub.state.mode === "local") return;
  const cached = readReleaseCache();
  // An answer of tomorrow came while the clock was wrong.
  if (!force && cached && Math.abs(Date.now() - cached.at) < RELEASE_CACHE_TTL_MS) {
    hub.set({ release: cached.info, releaseAt: cached.at });
    return;
  }
  const release = await fetchLatestRelease(force);
  if (!release) {
    // Else whoever asked reads that the program is up to date.
    if (force) toast("没能检查更新，请检查网络或稍后再试", "error");
    return;
  }
  const releaseAt = Date.now();
  hub.set({ release, releaseAt });
  writeReleaseCache(release, releaseAt);
}
