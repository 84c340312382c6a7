import type { Edition } from "../renderer/core/edition";

/** Who an edition is to the operating system and to its user. Lies as `edition.json` beside the host script. */
export type EditionIdentity = {
  edition: string;
  productName: string;
  appId: string;
  /** Name of the data folder of an installed run: each edition has its own, so none reads another's ledger. */
  userDataName: string;
  suffix: string;
  /** The whole ledger stays on this computer. */
  isLocal: boolean;
};

const identity = (edition: Edition, suffix: string, isLocal: boolean): EditionIdentity => ({
  edition,
  productName: `Corvane${suffix}`,
  appId: `com.velmora.corvane.${edition}`,
  userDataName: `Corvane${suffix}`,
  suffix,
  isLocal,
});

export const EDITIONS: Record<Edition, EditionIdentity> = {
  cloud: identity("cloud", "联网版", false),
  standalone: identity("standalone", "单机版", true),
  free: identity("free", "免费版", true),
};

export const isEdition = (name: string): name is Edition => Object.hasOwn(EDITIONS, name);
