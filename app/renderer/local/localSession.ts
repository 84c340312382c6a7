import { nowDateTime } from "../core/basics/dates";
import { deviceStore } from "../core/basics/deviceStore";
import { toNumber } from "../core/basics/numbers";
import { isPlainObject } from "../core/basics/values";
import type { User } from "../core/records/user";
import { getAllRecords, getRecord, nextCounter, putRecord } from "./database";
import { isDefaultOwnerLogin, verifyLocalLogin } from "./localUsers";

const LOCAL_SESSION_KEY = "velmora.local.session";

/**
 * Counts sign-ins and sign-outs in the database, which is written at once. The session's own text is not: after a program
 * that ended by force it may be that of somebody who had signed out.
 */
const TURNS = "localSession";

/** Who is signed in on this computer. */
export interface LocalSession {
  userId: string;
  name: string;
  role: string;
  /** The user signed in with the first-run password and should choose another. */
  defaultPwd: boolean;
  /** The turn at which it began. */
  turn: number;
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
    const { userId, name, role, defaultPwd, turn } = session;
    return {
      userId,
      name: String(name ?? ""),
      role: String(role ?? ""),
      defaultPwd: defaultPwd === true,
      turn: toNumber(turn),
    };
  } catch {
    return undefined;
  }
}

/** Outlives the session: nobody remembers a name that they typed once. */
const LAST_USERNAME_KEY = "velmora.lastUsername";
export const lastUsername = () => deviceStore.read(LAST_USERNAME_KEY) ?? "";

export const writeLocalSession = (session: LocalSession) =>
  deviceStore.write(LOCAL_SESSION_KEY, JSON.stringify(session));

export function clearLocalSession(): void {
  deviceStore.remove(LOCAL_SESSION_KEY);
  nextTurn();
}

const nextTurn = () => nextCounter(TURNS).catch(() => 0);

/** Signs in with an account of this computer and remembers it. Nothing when name or password are wrong. */
export async function signInLocally(username: string, password: string): Promise<LocalSignIn | undefined> {
  const found = await verifyLocalLogin(await getAllRecords("users"), username, password);
  if (!found) return undefined;
  const user = { ...found, lastLoginAt: nowDateTime() };
  // On a full disk the time is lost, but the owner still gets to the ledger.
  await putRecord("users", user).catch(() => undefined);
  const defaultPwd = isDefaultOwnerLogin(user.username ?? "", password);
  deviceStore.write(LAST_USERNAME_KEY, user.username ?? "");
  writeLocalSession({ userId: user.id, name: user.name, role: user.role, defaultPwd, turn: await nextTurn() });
  return { user, defaultPwd };
}

/** The user of the stored session. A session whose user is gone or switched off is forgotten. */
export async function resumeLocalSession(): Promise<LocalSignIn | undefined> {
  const session = readLocalSession();
  if (!session) return undefined;
  const [user, turns] = await Promise.all([getRecord("users", session.userId), getRecord("counters", TURNS)]);
  if (user?.active && session.turn === toNumber(turns?.value)) return { user, defaultPwd: session.defaultPwd };
  clearLocalSession();
  return undefined;
}
