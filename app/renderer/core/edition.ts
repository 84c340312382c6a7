export type Edition = "cloud" | "standalone" | "free";

// Written in by the build. Unit tests and tools run without one and count as the cloud edition.
declare const __EDITION__: Edition;

/** The edition that this window was built as. */
export const BUILD_EDITION: Edition = typeof __EDITION__ === "undefined" ? "cloud" : __EDITION__;

/** True in the editions that keep the whole ledger on one computer and know no server. */
export const IS_LOCAL_EDITION = BUILD_EDITION !== "cloud";
