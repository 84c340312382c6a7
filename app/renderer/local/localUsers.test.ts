/*
 * Runs sign-in, the stored session and the account changes against one database, with localStorage
 * replaced by a map. A sign-in checks the password, updates the user and writes a session stamped
 * with a turn from a database counter. Resuming accepts that session only while its turn is the
 * latest and its user is active. Because the session text and the counter live in different
 * places, a test can put back an old text and see it refused.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { emptyDatabase } from "../../../tests/support/localDatabase";
import type { User } from "../core/records/user";
import { getAllRecords, getRecord, putRecord } from "./database";
import { clearLocalSession, lastUsername, readLocalSession, resumeLocalSession, signInLocally } from "./localSession";
import { changeLocalPassword, deleteLocalUser, saveLocalUser } from "./localStaff";
import { buildDefaultOwner, DEFAULT_OWNER_LOGIN, hashPassword, passwordFields, type UserInput } from "./localUsers";

/**
 * Without a build this password is random at each load, so tests must read it here and cannot
 * spell it out.
 */
const { password } = DEFAULT_OWNER_LOGIN;
const ME: UserInput = {
  username: "li",
  password: "abcd1234",
  name: "小李",
  role: "staff",
  phone: "",
  remark: "",
  active: true,
};

let owner: User;

// Every test gets an empty map and a new owner, so no session or remembered name carries over. The
// stored owner also lets saveLocalUser add staff, which it refuses while no active owner exists.
beforeEach(async () => {
  const texts = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  });
  await emptyDatabase();
  owner = await buildDefaultOwner();
  await putRecord("users", owner);
});
// Also brings back the real crypto that the last test replaces.
afterEach(() => vi.unstubAllGlobals());

describe("signing in on this computer", () => {
  test("the name may be typed in any case and width, the password only as it is", async () => {
    expect(await signInLocally("admin", `${password} `)).toBeUndefined();
    expect(await signInLocally("nobody", password)).toBeUndefined();
    expect(readLocalSession()).toBeUndefined();
    // Half width, trimming and lower case turn this into "admin". The password gets no such
    // treatment, so the trailing space above made it wrong.
    expect(await signInLocally(" ＡDMIN ", password)).toMatchObject({ user: { id: owner.id }, defaultPwd: true });
    expect(readLocalSession()).toMatchObject({ userId: owner.id, name: "店长", role: "owner", defaultPwd: true });
    expect((await getRecord("users", owner.id))?.lastLoginAt).toMatch(/^\d{4}-/);
  });

  test("the name that the program shows will do, as long as one person has it", async () => {
    expect(await signInLocally("店长", password)).toMatchObject({ user: { id: owner.id }, defaultPwd: true });
    // The account's user name is remembered, not the display name that was typed.
    expect(lastUsername()).toBe("admin");
    // Two active users now share the display name, so it no longer identifies anyone and even the
    // right password fails.
    await saveLocalUser({ ...ME, name: "店长" });
    expect(await signInLocally("店长", password)).toBeUndefined();
  });

  test("after a new password the old one opens nothing, and the warning is gone after a restart too", async () => {
    await signInLocally("admin", password);
    await changeLocalPassword(owner.id, "own password");
    // The password change rewrites the session with its turn unchanged, so it can still be
    // resumed, now without the warning.
    expect(await resumeLocalSession()).toMatchObject({ user: { id: owner.id }, defaultPwd: false });
    expect(await signInLocally("admin", password)).toBeUndefined();
    expect(await signInLocally("admin", "own password")).toMatchObject({ defaultPwd: false });
  });

  test("a sign-out holds although the engine had not yet written it when the program was ended by force", async () => {
    await signInLocally("admin", password);
    const text = localStorage.getItem("velmora.local.session") ?? "";
    clearLocalSession();
    // Puts back the text from before the sign-out. If the sign-in took turn 1, the sign-out moved
    // the counter to 2, and the old text no longer matches.
    localStorage.setItem("velmora.local.session", text);
    expect(await resumeLocalSession()).toBeUndefined();
    await saveLocalUser(ME);
    expect(await signInLocally("li", ME.password)).toBeDefined();
    expect(await resumeLocalSession()).toMatchObject({ user: { name: "小李" } });
    // The owner is still active, so the outdated turn alone must refuse this session.
    localStorage.setItem("velmora.local.session", text);
    expect(await resumeLocalSession()).toBeUndefined();
  });

  test("a session ends with its user, gone or switched off", async () => {
    await saveLocalUser(ME);
    const signedIn = await signInLocally("li", ME.password);
    if (!signedIn) throw new Error("not signed in");
    // The turn still matches after this change; the session ends because its user is inactive.
    await saveLocalUser({ ...ME, active: false }, signedIn.user.id);
    expect(await resumeLocalSession()).toBeUndefined();
    expect(readLocalSession()).toBeUndefined();
    expect(await signInLocally("li", ME.password)).toBeUndefined();
  });

  // The first two fail to parse and end in the catch; the others parse but hold no userId that is
  // a string.
  test.each(["", "{", "null", '{"userId":5}', "[]"])("the stored session %j is none", (text) => {
    clearLocalSession();
    localStorage.setItem("velmora.local.session", text);
    expect(readLocalSession()).toBeUndefined();
  });
});

describe("the accounts of this computer", () => {
  test("staff never get the owner's capabilities; an empty password field keeps the old password", async () => {
    await saveLocalUser({ ...ME, caps: ["viewCost", "manageUsers"] });
    const li = (await getAllRecords("users")).find(({ username }) => username === "li") as User;
    expect(li.caps).toEqual(["viewCost"]);
    // The empty password adds no fields, so hash and salt stay, as the comparison of the whole
    // record below confirms.
    await saveLocalUser({ ...ME, name: " 李四 ", password: "", caps: ["manageSettings", "viewReports"] }, li.id);
    expect(await getRecord("users", li.id)).toEqual({ ...li, name: "李四", caps: ["viewReports"] });
  });

  test("no two accounts share a name to sign in with", async () => {
    await expect(saveLocalUser({ ...ME, username: " Admin" })).rejects.toThrow("该登录账号已存在");
  });

  test("the shop always keeps an active owner", async () => {
    const refusal = "至少要保留一个启用的管理员账号";
    // An empty password keeps the owner's hash, so the refusals below come from the role or the
    // active flag alone.
    const change = { ...ME, username: "admin", password: "", name: "店长" };
    await saveLocalUser(ME);
    await expect(deleteLocalUser(owner.id)).rejects.toThrow(refusal);
    await expect(saveLocalUser({ ...change, role: "staff" }, owner.id)).rejects.toThrow(refusal);
    await expect(saveLocalUser({ ...change, role: "owner", active: false }, owner.id)).rejects.toThrow(refusal);
    // With a second active owner stored, the first may be deleted.
    await saveLocalUser({ ...ME, username: "wang", role: "owner" });
    await deleteLocalUser(owner.id);
    expect(await getRecord("users", owner.id)).toBeUndefined();
  });
});

test("without SHA-256 passwords can be compared but none is stored", async () => {
  expect(await hashPassword("a", "b")).toMatch(/^[0-9a-f]{64}$/);
  // Leaves out subtle but keeps the random bytes, which passwordFields needs for its salt before
  // it reaches the hash. The bind keeps the receiver that getRandomValues requires.
  vi.stubGlobal("crypto", { getRandomValues: crypto.getRandomValues.bind(crypto) });
  // The weak hash is an unsigned 32-bit number in hexadecimal, hence at most eight digits and no
  // leading zero.
  expect(await hashPassword("a", "b")).toMatch(/^fallback_[1-9a-f][0-9a-f]{0,7}$/);
  await expect(passwordFields("a")).rejects.toThrow("当前环境不支持 SHA-256 校验");
});
