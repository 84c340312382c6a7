import { withoutOwnerCaps } from "../core/permissions";
import type { User } from "../core/records/user";
import { deleteRecord, getAllRecords, getRecord, putRecord } from "./database";
import { readLocalSession, writeLocalSession } from "./localSession";
import { buildLocalUser, findUsername, hasActiveOwner, passwordFields, type UserInput } from "./localUsers";

/**
 * Stores a new account, or changes the one with the id: that keeps the name to sign in with and, when none is
 * given, its password.
 */
export async function saveLocalUser(input: UserInput, id?: string): Promise<User> {
  const users = await getAllRecords("users");
  const stored = users.find((user) => user.id === id);
  if (id && !stored) throw new Error("账号不存在");
  if (!stored && findUsername(users, input.username)) throw new Error("该登录账号已存在");
  const user = stored ? await changedUser(stored, input) : await buildLocalUser(input);
  requireOwner([...users.filter((other) => other.id !== user.id), user]);
  await putRecord("users", user);
  if (input.password) endFirstSignIn(user);
  return user;
}

async function changedUser(stored: User, { username: _, password, ...input }: UserInput): Promise<User> {
  return {
    ...stored,
    ...input,
    name: input.name.trim(),
    caps: withoutOwnerCaps(input.caps ?? []),
    hiredOn: input.hiredOn ?? "",
    ...(password && (await passwordFields(password))),
  };
}

export async function deleteLocalUser(id: string): Promise<void> {
  requireOwner((await getAllRecords("users")).filter((user) => user.id !== id));
  await deleteRecord("users", id);
}

/** Without an active owner nobody could ever run the shop's accounts and settings again. */
function requireOwner(users: readonly User[]): void {
  if (!hasActiveOwner(users)) throw new Error("至少要保留一个启用的管理员账号");
}

export async function changeLocalPassword(userId: string, password: string): Promise<User> {
  const stored = await getRecord("users", userId);
  if (!stored) throw new Error("账号不存在");
  const user = { ...stored, ...(await passwordFields(password)) };
  await putRecord("users", user);
  endFirstSignIn(user);
  return user;
}

/** Whoever is signed in with the first-run password and has now chosen another needs no more warning. */
function endFirstSignIn(user: User): void {
  const session = readLocalSession();
  if (session?.userId === user.id) writeLocalSession({ ...session, defaultPwd: false });
}
