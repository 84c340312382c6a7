import { compareVersions } from "../core/basics/codes";
import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { asObject, asText, asTexts } from "../core/basics/values";
import { APP_VERSION, BUILD_EDITION, DOWNLOAD_PAGE_URL, RELEASE_MANIFEST_BASE } from "../core/edition";
import { RELEASE_CACHE_TTL_MS } from "./release";

// The local editions know no service: a file of their edition on the web names the newest version.

export type EditionRelease = { version: string; notes: string[]; download: string };

const CACHE_KEY = `velmora.edition.release.${BUILD_EDITION}`;
const CHECK_TIMEOUT_MS = 5000;

function parseManifest(value: unknown): EditionRelease | null {
  const { version, notes, download } = asObject(value);
  return asText(version) ? { version: asText(version), notes: asTexts(notes), download: asText(download) } : null;
}

function readCache(): { at: number; info: EditionRelease } | null {
  const { at, info } = asObject(readStoredJson(CACHE_KEY));
  const manifest = parseManifest(info);
  return manifest && typeof at === "number" ? { at, info: manifest } : null;
}

/** The newest version of this edition: from the last hours' check, from the web, else from the last check at all. */
export async function fetchEditionRelease(force = false): Promise<EditionRelease | null> {
  const cached = readCache();
  if (!force && cached && Date.now() - cached.at < RELEASE_CACHE_TTL_MS) return cached.info;

  const request = new AbortController();
  const timer = setTimeout(() => request.abort(), CHECK_TIMEOUT_MS);
  try {
    const address = `${RELEASE_MANIFEST_BASE}/${BUILD_EDITION}/latest.json?t=${Date.now()}`;
    const response = await fetch(address, { cache: "no-store", signal: request.signal });
    const info = response.ok ? parseManifest(await response.json()) : null;
    if (!info) return cached?.info ?? null;
    storeJson(CACHE_KEY, { at: Date.now(), info });
    return info;
  } catch {
    return cached?.info ?? null;
  } finally {
    clearTimeout(timer);
  }
}

export const getEditionReleaseState = (manifest: EditionRelease | null) => ({
  updateAvailable: manifest !== null && compareVersions(APP_VERSION, manifest.version) < 0,
  latestVersion: manifest?.version ?? APP_VERSION,
  notes: manifest?.notes ?? [],
  downloadUrl: manifest ? manifest.download || DOWNLOAD_PAGE_URL : "",
});
