import { getAllRecords, getRecord, putRecord } from "./database";
import { nowDateTime } from "./dates";
import { deviceStore } from "./deviceStore";
import { isDefaultOwnerLogin, verifyLocalLogin } from "./localUsers";
import type { User } from "./records/user";
import { isPlainObject } from "./values";

const LOCAL_SESSION_KEY = "velmora.local.session";

/** Who is signed in on this computer. */
export interface LocalSession {
  userId: string;
  name: string;
  role: string;
  /** The user signed in with the first-run password and should choose another. */
  defaultPwd: boolean;
}

export interface LocalSignIn {
  user: User;
  defaultPwd: boolean;
}

/** The stored session; nothing when there is none or its text is damaged. */
export function readLocalSession(): LocalSession | undefined {
  try {
    const session: unknown = JSON.parse(deviceStore.read(LOCAL_SESSION_KEY) ?? "null");
    if (!isPlainObject(session) || typeof session.userId !== "string") return undefined;
    const { userId, name, role, defaultPwd } = session;
    return { userId, name: String(name ?? ""), role: String(role ?? ""), defaultPwd: defaultPwd === true };
  } catch {
    return undefined;
  }
}

export const writeLocalSession = ({ id, name, role }: User, defaultPwd: boolean) =>
  deviceStore.write(LOCAL_SESSION_KEY, JSON.stringify({ userId: id, name, role, defaultPwd } satisfies LocalSession));

export const clearLocalSession = () => deviceStore.remove(LOCAL_SESSION_KEY);

/** Signs in with an account of this computer and remembers it. Nothing when name or password are wrong. */
export async function signInLocally(username: string, password: string): Promise<LocalSignIn | undefined> {
  const found = await verifyLocalLogin(await getAllRecords("users"), username, password);
  if (!found) return undefined;
  const user = { ...found, lastLoginAt: nowDateTime() };
  // On a full disk the time is lost, but the owner still gets to the ledger.
  await putRecord("users", user).catch(() => undefined);
  const defaultPwd = isDefaultOwnerLogin(username, password);
  writeLocalSession(user, defaultPwd);
  return { user, defaultPwd };
}

/** The user of the stored session. A session whose user is gone or switched off is forgotten. */
export async function resumeLocalSession(): Promise<LocalSignIn | undefined> {
  const session = readLocalSession();
  if (!session) return undefined;
  const user = await getRecord("users", session.userId);
  if (user?.active) return { user, defaultPwd: session.defaultPwd };
  clearLocalSession();
  return undefined;
}
