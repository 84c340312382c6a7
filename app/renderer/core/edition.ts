import { version } from "../../../package.json";

export type Edition = "cloud" | "standalone" | "free";

// Written in by the build. Unit tests and tools run without one and count as the cloud edition.
declare const __EDITION__: Edition;

/** The edition that this window was built as. */
export const BUILD_EDITION: Edition = typeof __EDITION__ === "undefined" ? "cloud" : __EDITION__;

/** As the shop calls them. */
export const EDITION_NAMES: Readonly<Record<Edition, string>> = {
  cloud: "联网版",
  standalone: "单机版",
  free: "免费版",
};

/** True in the editions that keep the whole ledger on one computer and know no server. */
export const IS_LOCAL_EDITION = BUILD_EDITION !== "cloud";

/** The texts and layouts that differ between desktop and phone follow this; this program is the desktop one. */
export const IS_DESKTOP = true;

/** The version that the service, backups and notices know this program by. */
export const APP_VERSION = version;

// Addresses that a build may set (VITE_… in its environment). The defaults name no real host.
const address = (setting: string | undefined, fallback: string) => (setting || fallback).replace(/\/+$/, "");

/** Base of every request to the service. */
export const API_BASE = address(import.meta.env?.VITE_API_BASE, "https://ledger.corvane.example/api");

/** Where the local editions look for a newer version: `<base>/<edition>/latest.json`. */
export const RELEASE_MANIFEST_BASE = address(
  import.meta.env?.VITE_RELEASE_MANIFEST_BASE,
  "https://www.corvane.example/releases",
);

/** Where a person downloads the program. */
export const DOWNLOAD_PAGE_URL = address(
  import.meta.env?.VITE_DOWNLOAD_PAGE_URL,
  "https://www.corvane.example/download",
);
