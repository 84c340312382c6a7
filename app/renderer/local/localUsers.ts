import { nowDateTime } from "../core/basics/dates";
import { newId } from "../core/basics/ids";
import { hexOf, sha256Hex } from "../core/basics/sha256";
import { toHalfWidth } from "../core/basics/texts";
import { withoutOwnerCaps } from "../core/permissions";
import type { User } from "../core/records/user";

// Written in by the build. Unit tests run without one; then nobody knows the password.
declare const __FIRST_OWNER_PASSWORD__: string;

/** 16 random bytes as 32 hexadecimal digits. */
export const randomSalt = () => hexOf(crypto.getRandomValues(new Uint8Array(16)));

/** The account that opens a new ledger. Its password is a setting of the build. */
export const DEFAULT_OWNER_LOGIN = {
  username: "admin",
  password: typeof __FIRST_OWNER_PASSWORD__ === "undefined" ? randomSalt() : __FIRST_OWNER_PASSWORD__,
};

const hashedText = (password: string, salt: string) => `${salt}::${password}::velmora-ledger-user`;

/** The hash that the password must have. Without SHA-256 it is a weak one, good for comparing only. */
export async function hashPassword(password: string, salt: string): Promise<string> {
  const text = hashedText(password, salt);
  return globalThis.crypto?.subtle ? sha256Hex(text) : weakHash(text);
}

function weakHash(text: string): string {
  let hash = 5381;
  for (const byte of new TextEncoder().encode(text)) hash = (Math.imul(hash, 33) + byte) >>> 0;
  return `fallback_${hash.toString(16)}`;
}

/** The fields that keep a new password. Fails without SHA-256: a weak hash is never stored. */
export async function passwordFields(password: string): Promise<Pick<User, "passwordHash" | "salt">> {
  const salt = randomSalt();
  return { passwordHash: await sha256Hex(hashedText(password, salt)), salt };
}

/** What an account is made from. */
export type UserInput = Pick<User, "username" | "name" | "role" | "phone" | "remark" | "active" | "caps"> & {
  password: string;
  hiredOn?: string;
};

/** A new account of this computer, with the password under a fresh salt. */
export async function buildLocalUser(input: UserInput, id = newId("usr")): Promise<User> {
  return {
    id,
    username: input.username.trim(),
    ...(await passwordFields(input.password)),
    name: input.name.trim(),
    role: input.role,
    phone: input.phone,
    remark: input.remark,
    active: input.active,
    ...(input.caps && { caps: withoutOwnerCaps(input.caps) }),
    createdAt: nowDateTime(),
    lastLoginAt: "",
    hiredOn: input.hiredOn ?? "",
  };
}

/** The first owner of a new ledger. */
export async function buildDefaultOwner(): Promise<User> {
  const owner = await buildLocalUser({
    ...DEFAULT_OWNER_LOGIN,
    name: "店长",
    role: "owner",
    phone: "",
    remark: "系统管理员",
    active: true,
  });
  return { ...owner, firstPasswordHash: owner.passwordHash };
}

/**
 * The user with the first-run password of this build, if no password was ever chosen for the account: an
 * update may bring another one, and the sign-in page can only show that.
 */
export async function renewFirstPassword(user: User): Promise<User> {
  const { password } = DEFAULT_OWNER_LOGIN;
  if (user.firstPasswordHash !== user.passwordHash || (await hasPassword(user, password))) return user;
  const fields = await passwordFields(password);
  return { ...user, ...fields, firstPasswordHash: fields.passwordHash };
}

const hasPassword = async (user: User, password: string) =>
  (await hashPassword(password, user.salt)) === user.passwordHash;

/** An input method may write a name in full width. */
const usernameKey = (name: string) => toHalfWidth(name).trim().toLowerCase();
const sameUsername = (a: string | undefined, b: string) => a !== undefined && usernameKey(a) === usernameKey(b);

/** The first user with that name, upper or lower case. */
export const findUsername = (users: readonly User[], username: string) =>
  users.find((user) => sameUsername(user.username, username));

/** Whoever the program calls 店长 types that, years after the user name of the first day. */
function onlyUserCalled(users: readonly User[], name: string): User | undefined {
  const [user, ...others] = users.filter((each) => each.active && sameUsername(each.name, name));
  return others.length === 0 ? user : undefined;
}

/** The active user whom name and password sign in, or nothing. */
export async function verifyLocalLogin(
  users: readonly User[],
  username: string,
  password: string,
): Promise<User | undefined> {
  const user = findUsername(users, username) ?? onlyUserCalled(users, username);
  return user?.active && (await hasPassword(user, password)) ? user : undefined;
}

/** Whether these are the credentials that every new ledger starts with. */
export const isDefaultOwnerLogin = (username: string, password: string) =>
  sameUsername(username, DEFAULT_OWNER_LOGIN.username) && password === DEFAULT_OWNER_LOGIN.password;

/** Whether the first-run credentials still open this ledger. */
export const defaultOwnerLoginWorks = async (users: readonly User[]) =>
  (await verifyLocalLogin(users, DEFAULT_OWNER_LOGIN.username, DEFAULT_OWNER_LOGIN.password)) !== undefined;

/** Whether somebody can still sign in on this computer and run the shop. */
export const hasActiveOwner = (users: readonly User[]) =>
  users.some((user) => user.role === "owner" && user.active && user.passwordHash !== "");
