// Large files are asked about, or refused, before anything of them is read.

export interface SizeGate {
  /** `none`: neither PDF nor picture. */
  mode: "normal" | "large" | "tablet" | "oversize" | "none";
  blocked: boolean;
  needsConfirm: boolean;
  /** Empty for none. */
  message: string;
  /** Ways out, shown under the message. */
  alternatives: readonly string[];
}
