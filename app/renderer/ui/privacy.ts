import { hexOf, sha256Hex } from "../core/basics/sha256";
import { readStoredJson, storeJson } from "../core/basics/storedJson";
import { messageOr } from "../core/basics/texts";
import { asObject, asText } from "../core/basics/values";
import { tryCode } from "../core/wrongCodes";

export const PRIVACY_STORAGE_KEY = "velmora.privacy.v1";

/** Masking of owner-only amounts on this computer. Neither the choice nor the password ever leaves it. */
interface PrivacySettings {
  enabled: boolean;
  /** Both empty while no view password is set. */
  pinHash: string;
  pinSalt: string;
  /** What is known of wrong passwords. */
  wrongPins?: unknown;
}

// Keeps the hash apart from hashes of the same digits that other programs may store.
const HASH_DOMAIN = "velmora view password";

const PIN = /^[0-9]{6}$/;

function readSettings(): PrivacySettings {
  // An unreadable record counts as none: masking on.
  const { enabled, pinHash, pinSalt, wrongPins } = asObject(readStoredJson(PRIVACY_STORAGE_KEY));
  return { enabled: enabled !== false, pinHash: asText(pinHash), pinSalt: asText(pinSalt), wrongPins };
}

let settings = readSettings();
let revealedUntil = 0;
let closeTimer: ReturnType<typeof setTimeout> | undefined;
let version = 0;
const listeners = new Set<() => void>();

function announce() {
  version++;
  for (const listener of listeners) listener();
}

/** Whether this computer keeps the change; until the window closes it holds in any case. */
function changeSettings(change: Partial<PrivacySettings>): boolean {
  settings = { ...settings, ...change };
  const isKept = storeJson(PRIVACY_STORAGE_KEY, settings);
  announce();
  return isKept;
}

export const isPrivacyEnabled = () => settings.enabled;

export function setPrivacyEnabled(enabled: boolean) {
  if (!enabled) hidePrivacy();
  changeSettings({ enabled });
}

export const hasPrivacyPin = () => settings.pinHash !== "" && settings.pinSalt !== "";

const hashPin = (pin: string, salt: string) => sha256Hex(`${HASH_DOMAIN}|${salt}|${pin}`);

export const makePrivacySalt = () => hexOf(crypto.getRandomValues(new Uint8Array(16)));

/** Sets the view password of this computer. */
export async function setPrivacyPin(pin: string): Promise<{ ok: true } | { ok: false; error: string }> {
  if (!PIN.test(pin)) return { ok: false, error: "查看密码必须是 6 位数字" };
  try {
    const pinSalt = makePrivacySalt();
    const before = settings;
    // Wrong tries at the password before say nothing about this one.
    const change = { pinHash: await hashPin(pin, pinSalt), pinSalt, wrongPins: undefined };
    if (changeSettings(change)) return { ok: true };
    // Nobody relies on a password that is gone tomorrow.
    changeSettings(before);
    return { ok: false, error: "这台电脑存不下查看密码，可能是磁盘已满；请清理磁盘后再试" };
  } catch (error) {
    return { ok: false, error: messageOr(error, "当前环境不支持密码校验") };
  }
}

export const clearPrivacyPin = () => void changeSettings({ pinHash: "", pinSalt: "" });

export async function verifyPrivacyPin(pin: string): Promise<boolean> {
  if (!PIN.test(pin) || !hasPrivacyPin()) return false;
  try {
    return (await hashPin(pin, settings.pinSalt)) === settings.pinHash;
  } catch {
    return false;
  }
}

/** The same as long as not too many wrong ones came before; `lockedMs` then tells how long none is accepted. */
export const tryPrivacyPin = (pin: string) =>
  tryCode(
    settings.wrongPins,
    (wrongPins) => changeSettings({ wrongPins }),
    () => verifyPrivacyPin(pin),
  );

/** Whether owner-only amounts are to be read now. */
export const isPrivacyRevealed = () => !settings.enabled || revealedUntil > Date.now();

function hideWhenHidden() {
  if (document.hidden) hidePrivacy();
}

/** Uncovers all owner-only amounts for a while, a second at least; leaving the window covers them at once. */
export function revealPrivacy(milliseconds: number) {
  const duration = Math.max(1000, milliseconds);
  clearTimeout(closeTimer);
  closeTimer = setTimeout(hidePrivacy, duration);
  revealedUntil = Date.now() + duration;
  window.addEventListener("blur", hidePrivacy);
  document.addEventListener("visibilitychange", hideWhenHidden);
  announce();
}

/** Covers them again. */
export function hidePrivacy() {
  if (revealedUntil === 0) return;
  clearTimeout(closeTimer);
  revealedUntil = 0;
  window.removeEventListener("blur", hidePrivacy);
  document.removeEventListener("visibilitychange", hideWhenHidden);
  announce();
}

/** The listener is told of every change of the settings and of the cover. Returns what ends that. */
export function subscribePrivacy(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Another number after every change. */
export const privacyVersion = () => version;
