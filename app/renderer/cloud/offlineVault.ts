import { DAY_MS, momentOf, nowDateTime } from "../core/basics/dates";
import { deviceStore } from "../core/basics/deviceStore";
import { hexOf, sha256Hex } from "../core/basics/sha256";
import { isPlainObject } from "../core/basics/values";
import { APP_VERSION } from "../core/edition";
import type { DateTimeText } from "../core/records/common";
import type { CloudIdentity } from "../core/records/sync";
import type { CapKey, UserRole } from "../core/vocabulary";
import { tryCode, type WrongCodes } from "../core/wrongCodes";
import { getDesktopBridge } from "../local/desktopBridge";
import { getStoredDeviceTag } from "./session";

// The vault lets this computer open its copy of the ledger without the service: it names who was last verified
// online and holds the hash of the unlock code which that person chose here.

const VAULT_KEY = "velmora.cloud.vault";

/** Users by their ids, kept on this computer. */
const userList = (key: string) => {
  const list = () => (deviceStore.read(key) ?? "").split(" ");
  return {
    has: (userId: string) => list().includes(userId),
    add: (userId: string) => deviceStore.write(key, [...list(), userId].join(" ")),
    remove: (userId: string) =>
      deviceStore.write(
        key,
        list()
          .filter((id) => id !== userId)
          .join(" "),
      ),
  };
};

/** Who does not want to be reminded on this computer that they have no unlock code. */
const declined = userList("velmora.vaultSetup.dismissed");

export const hasDeclinedVault = declined.has;
export const declineVault = declined.add;

/** Whose unlock code is gone since somebody else has signed in here. */
const replaced = userList("velmora.vault.replaced");

export const hasLostVault = replaced.has;

/** For whoever chooses a code after all: they have to hear when somebody else's sign-in has cleared it. */
export function noteVaultChosen(userId: string): void {
  declined.remove(userId);
  replaced.remove(userId);
}

export type OfflineVault = {
  version: 1;
  userId: string;
  name: string;
  role: UserRole;
  caps: CapKey[];
  shopId: string;
  shopName: string;
  lastVerifiedAt: DateTimeText;
  pinSalt: string;
  pinHash: string;
  appVersion: string;
  /** What the user signs in with; absent in vaults of older programs. */
  accounts?: string[];
  /** This computer's tag in that shop; absent there, too. A sign-in to another shop has brought another tag. */
  deviceTag?: string;
  /** The service has ended the sign-in: the vault opens nothing until its user has signed in again. */
  suspended?: boolean;
  /** Here, since the engine writes small texts so late that they are lost with a window that ends by force. */
  wrongCodes?: WrongCodes;
};

export type VaultContent = Omit<OfflineVault, "version" | "pinSalt" | "pinHash" | "appVersion" | "deviceTag">;

/** The vault of this computer, as far as it may be used. */
export async function readOfflineVault(): Promise<OfflineVault | null> {
  const vault = await readStoredVault();
  return vault?.suspended ? null : vault;
}

/** One that cannot be read, or that is none, counts as missing. */
async function readStoredVault(): Promise<OfflineVault | null> {
  try {
    const bridge = getDesktopBridge();
    return parseOfflineVault(bridge ? await bridge.readVault() : (deviceStore.read(VAULT_KEY) ?? ""));
  } catch {
    return null;
  }
}

function parseOfflineVault(text: string): OfflineVault | null {
  const vault: unknown = JSON.parse(text);
  const isVault =
    isPlainObject(vault) &&
    vault.version === 1 &&
    [vault.userId, vault.pinHash, vault.pinSalt].every((member) => typeof member === "string");
  return isVault ? (vault as OfflineVault) : null;
}

/** Replaces the vault of this computer; false when it could not be written. */
export async function writeOfflineVault(vault: OfflineVault): Promise<boolean> {
  const text = JSON.stringify(vault);
  try {
    const bridge = getDesktopBridge();
    return bridge ? await bridge.writeVault(text) : deviceStore.write(VAULT_KEY, text);
  } catch {
    return false;
  }
}

/** Whoever knows the code may have been dismissed a minute ago: only a new sign-in tells. */
export async function suspendOfflineVault(): Promise<void> {
  const vault = await readStoredVault();
  if (vault) await writeOfflineVault({ ...vault, suspended: true });
}

export async function clearOfflineVault(): Promise<void> {
  await getDesktopBridge()?.clearVault();
  deviceStore.remove(VAULT_KEY);
}

/** Clears the vault of somebody whom the service no longer lets into its shop. Those of others stay. */
export async function clearVaultOf(account: string, shopId = ""): Promise<void> {
  const vault = await readStoredVault();
  const isTheirs = vault?.accounts?.some((own) => own.toLowerCase() === account.trim().toLowerCase());
  if (isTheirs && (!shopId || vault?.shopId === shopId)) await clearOfflineVault();
}

/** A vault with a new unlock code; it still has to be written. */
export async function createOfflineVault(content: VaultContent, code: string): Promise<OfflineVault> {
  const pinSalt = hexOf(crypto.getRandomValues(new Uint8Array(16)));
  const pinHash = await hashVaultPin(pinSalt, code);
  return { version: 1, ...content, pinSalt, pinHash, appVersion: APP_VERSION, deviceTag: getStoredDeviceTag() };
}

/**
 * Brings the vault up to date after the service has confirmed who is signed in, and gives what the window shows
 * about it. The code opens the ledger with the rights of whoever chose it: anybody else has to choose a new one.
 */
export async function renewOfflineVault(identity: CloudIdentity) {
  const vault = await readStoredVault();
  if (vault?.userId !== identity.userId) {
    if (vault) {
      replaced.add(vault.userId);
      await clearOfflineVault();
    }
    return { hasOfflineVault: false, vaultNeedsSetup: true, offlineLastSync: "" };
  }
  const renewed: OfflineVault = {
    ...vault,
    name: identity.displayName,
    role: identity.role === "owner" ? "owner" : "staff",
    caps: identity.caps ?? vault.caps,
    shopId: identity.shopId,
    shopName: identity.shopName,
    lastVerifiedAt: nowDateTime(),
    appVersion: APP_VERSION,
    deviceTag: getStoredDeviceTag(),
    suspended: undefined,
    accounts: [identity.phone, identity.email].filter((account): account is string => Boolean(account)),
  };
  const written = await writeOfflineVault(renewed);
  return { hasOfflineVault: true, vaultNeedsSetup: !written, offlineLastSync: renewed.lastVerifiedAt };
}

export const isValidVaultPin = (code: string) => /^[0-9]{6}$/.test(code);

const hashVaultPin = (salt: string, code: string) => sha256Hex(`${salt}:${code}`);

export const verifyVaultPin = async (vault: OfflineVault, code: string) =>
  isValidVaultPin(code) && (await hashVaultPin(vault.pinSalt, code)) === vault.pinHash;

/** Five wrong codes lock the vault for a quarter of an hour. */
export const tryVaultPin = (vault: OfflineVault, code: string) =>
  tryCode(
    vault.wrongCodes,
    (wrongCodes) => writeOfflineVault({ ...vault, wrongCodes }),
    () => verifyVaultPin(vault, code),
  );

/** Whether changes may still be made offline: only so many days after the last online verification. */
export function isOfflineWriteAllowed(vault: OfflineVault, days: number): boolean {
  return days > 0 && Date.now() <= momentOf(vault.lastVerifiedAt) + days * DAY_MS;
}

export const formatVaultVerifiedAt = (vault: OfflineVault) => vault.lastVerifiedAt || "未知";
