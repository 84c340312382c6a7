import { compareVersions } from "../core/basics/codes";
import { DAY_MS, formatDate } from "../core/basics/dates";
import { deviceStore } from "../core/basics/deviceStore";
import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { asObject, asText, asTexts } from "../core/basics/values";
import { APP_VERSION, DOWNLOAD_PAGE_URL } from "../core/edition";
import type { DateText } from "../core/records/common";
import { cloudRequest } from "./client";
import { RELEASE_NOTES } from "./releaseNotes";

// What the service says about newer versions. The program only tells the user; it installs nothing itself.

export type ReleaseInfo = {
  latest: { version: string; date: string; notes: string[] };
  /** Versions below `minVersion` stop working from `forceAt` on; an empty text sets no bound. */
  policy: { force: boolean; minVersion: string; forceAt: DateText };
  banner: { enabled: boolean; id: string; url: string; level: string; text: string; cta: string };
  downloads: { windows: { installer: string } };
  serverTime: string;
};

export type ReleaseState = {
  updateAvailable: boolean;
  mustForce: boolean;
  bannerVisible: boolean;
  currentVersion: string;
  latestVersion: string;
  notes: readonly string[];
};

const CACHE_KEY = "velmora.release.cache";
const CHECK_TIMEOUT_MS = 5000;

/** A check younger than this is not repeated unless the user asks. */
export const RELEASE_CACHE_TTL_MS = 6 * 3_600_000;
/** A forced upgrade counts only while the check is this fresh. */
const RELEASE_FORCE_FRESH_MS = 7 * DAY_MS;
const RELEASE_REMIND_INTERVAL_MS = 7 * DAY_MS;

/** An answer with harmless values for missing members; one that names no version says nothing. */
function parseReleaseInfo(answer: unknown): ReleaseInfo | null {
  const info = asObject(answer);
  const [latest, policy, banner] = [asObject(info.latest), asObject(info.policy), asObject(info.banner)];
  const version = asText(latest.version);
  if (!version) return null;
  return {
    latest: { version, date: asText(latest.date), notes: asTexts(latest.notes) },
    policy: {
      force: policy.force === true,
      minVersion: asText(policy.minVersion),
      forceAt: asText(policy.forceAt),
    },
    banner: {
      enabled: banner.enabled === true,
      id: asText(banner.id),
      url: asText(banner.url),
      level: asText(banner.level),
      text: asText(banner.text),
      cta: asText(banner.cta),
    },
    downloads: { windows: { installer: asText(asObject(asObject(info.downloads).windows).installer) } },
    serverTime: asText(info.serverTime),
  };
}

/** Asks the service; null when it gives no usable answer in time. Forced, no cache on the way may answer. */
export async function fetchLatestRelease(force = false): Promise<ReleaseInfo | null> {
  const path = `/release/latest${force ? `?t=${Date.now()}` : ""}`;
  try {
    const options = { auth: false, timeoutMs: CHECK_TIMEOUT_MS };
    return parseReleaseInfo(await cloudRequest("GET", path, undefined, options));
  } catch {
    return null;
  }
}

/** The last answer and when it came, whatever its age. */
export function readReleaseCache(): { at: number; info: ReleaseInfo } | null {
  const { at, info } = asObject(readStoredJson(CACHE_KEY));
  const release = parseReleaseInfo(info);
  return release && typeof at === "number" ? { at, info: release } : null;
}

export function writeReleaseCache(info: ReleaseInfo, at: number): void {
  storeJson(CACHE_KEY, { at, info });
}

/** What the notices show for an answer that came at `fetchedAt`. */
export function getReleaseState(info: ReleaseInfo | null, fetchedAt: number): ReleaseState {
  if (!info) {
    return {
      updateAvailable: false,
      mustForce: false,
      bannerVisible: false,
      currentVersion: APP_VERSION,
      latestVersion: APP_VERSION,
      notes: [],
    };
  }
  const { latest, banner } = info;
  const updateAvailable = compareVersions(APP_VERSION, latest.version) < 0;
  return {
    updateAvailable,
    mustForce: updateAvailable && Date.now() - fetchedAt <= RELEASE_FORCE_FRESH_MS && isForced(info),
    bannerVisible: banner.enabled && (updateAvailable || banner.url !== "") && !isReleaseBannerDismissed(banner.id),
    currentVersion: APP_VERSION,
    latestVersion: latest.version,
    notes: getReleaseNotes(info),
  };
}

function isForced({ policy, serverTime }: ReleaseInfo): boolean {
  if (!policy.force || !policy.minVersion || compareVersions(APP_VERSION, policy.minVersion) >= 0) return false;
  return !policy.forceAt || releaseServerDate(serverTime) >= policy.forceAt;
}

/** The service's calendar date here; without its time, this computer's own. */
function releaseServerDate(serverTime: string): DateText {
  const time = new Date(serverTime);
  return formatDate(Number.isNaN(time.getTime()) ? new Date() : time);
}

/** What the newest version brings: as the service tells it, else as this program knows it. */
export function getReleaseNotes({ latest }: ReleaseInfo): readonly string[] {
  if (latest.notes.length > 0) return latest.notes;
  return RELEASE_NOTES.find(({ version }) => version === latest.version)?.items ?? [];
}

/** The installer for Windows, or the download page. */
export const getDownloadUrl = (info: ReleaseInfo | null) => info?.downloads.windows.installer || DOWNLOAD_PAGE_URL;

const bannerKey = (id: string) => `velmora.release.banner.${id || "default"}`;

export const isReleaseBannerDismissed = (id: string) => deviceStore.read(bannerKey(id)) === "1";

export function dismissReleaseBanner(id: string): void {
  deviceStore.write(bannerKey(id), "1");
}

const remindKey = (version: string) => `velmora.release.remind.${version}`;

/** Whether the user was not reminded of this version in the last days. */
export const isReleaseRemindDue = (version: string) =>
  Date.now() - Number(deviceStore.read(remindKey(version))) > RELEASE_REMIND_INTERVAL_MS;

export function markReleaseReminded(version: string): void {
  deviceStore.write(remindKey(version), String(Date.now()));
}
