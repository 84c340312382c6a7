import { deviceStore, windowStore } from "../core/basics/deviceStore";
import { getDesktopBridge } from "../local/desktopBridge";
import { cancelledError } from "./cloudError";

// Who is signed in here: the running session, its tokens and its shop.

const REFRESH_TOKEN_KEY = "velmora.cloud.refresh";
const TOKEN_SHOP_KEY = "velmora.cloud.refresh.shop";
const SERVER_TAG_KEY = "velmora.cloud.tag";
const LOCAL_TAG_KEY = "velmora.cloud.tag.local";

export type TokenPair = { accessToken: string; refreshToken: string };

let session = 1;
let accessToken: string | null = null;
let shopId = "";

/**
 * The number of the running session. A sign-in, a shop switch and a sign-out each begin another one.
 * Work that awaits something notes the number first and asks `assertSession` afterwards.
 */
export const currentSession = () => session;

/** Throws "cancelled" once another session runs: what the caller holds belongs to a sign-in that is over. */
export function assertSession(started: number): void {
  if (started !== session) throw cancelledError();
}

// In the desktop host the sign-in ends with the window; a browser tab keeps it.
const refreshTokenStore = () => (getDesktopBridge() ? windowStore : deviceStore);
if (getDesktopBridge()) deviceStore.remove(REFRESH_TOKEN_KEY);

export const getAccessToken = () => accessToken;
export const getRefreshToken = () => refreshTokenStore().read(REFRESH_TOKEN_KEY) ?? "";

/** The shop that the stored sign-in belongs to. */
export const getTokenShopId = () => refreshTokenStore().read(TOKEN_SHOP_KEY) ?? "";

/** Whether a cloud session exists on this device. */
export const hasRefreshToken = () => getRefreshToken() !== "";

/** Begins a session with the tokens of a sign-in, a registration or a shop switch. */
export function setTokens(tokens: TokenPair, tokenShopId = ""): void {
  session += 1;
  refreshTokenStore().write(TOKEN_SHOP_KEY, tokenShopId);
  renewTokens(tokens);
}

/** Ends the session: forgets its tokens and the device's tags. */
export function clearTokens(): void {
  session += 1;
  forgetTokens();
}

/** Puts fresh tokens into the running session. */
export function renewTokens(tokens: TokenPair): void {
  accessToken = tokens.accessToken;
  refreshTokenStore().write(REFRESH_TOKEN_KEY, tokens.refreshToken);
}

/** Drops what the service no longer accepts; the session goes on without tokens until the next sign-in. */
function forgetTokens(): void {
  accessToken = null;
  for (const store of [windowStore, deviceStore]) store.remove(REFRESH_TOKEN_KEY);
  deviceStore.remove(SERVER_TAG_KEY);
  deviceStore.remove(LOCAL_TAG_KEY);
}

const endListeners = new Set<(code: string) => void>();

/** Calls the listener with the service's reason when it no longer accepts the sign-in; the result ends that. */
export function onSignInEnd(listener: (code: string) => void): () => void {
  endListeners.add(listener);
  return () => endListeners.delete(listener);
}

/** The service has ended the sign-in. Whoever was signed in may have forms open and be told. */
export function endSignIn(code: string): void {
  forgetTokens();
  for (const listener of endListeners) listener(code);
}

/** The service's reasons that mean: this person, or this computer, has no right here any more. */
const SHUT_OUT = ["account_disabled", "no_membership", "device_revoked"];

export const isShutOut = (code: string) => SHUT_OUT.includes(code);

/** The shop of the running session, empty without one. */
export const getShopId = () => shopId;

export function setShopId(id?: string): void {
  shopId = id ?? "";
}

/** The device's short mark in offline codes and reports: the service's own, else one made up here. */
export function getDeviceTag(): string {
  const known = getStoredDeviceTag() || deviceStore.read(LOCAL_TAG_KEY);
  if (known) return known;
  const tag = `X${randomTagCharacter()}${randomTagCharacter()}`;
  deviceStore.write(LOCAL_TAG_KEY, tag);
  return tag;
}

const randomTagCharacter = () =>
  Math.floor(Math.random() * 36)
    .toString(36)
    .toUpperCase();

/** The tag that the service gave this device, or the empty text. */
export const getStoredDeviceTag = () => deviceStore.read(SERVER_TAG_KEY) ?? "";

export function setDeviceTag(tag?: string): void {
  if (tag) deviceStore.write(SERVER_TAG_KEY, tag);
}
