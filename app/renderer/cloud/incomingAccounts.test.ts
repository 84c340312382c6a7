import { expect, test } from "vitest";
import { resolveUserCaps } from "../core/permissions";
import type { CloudIdentity } from "../core/records/sync";
import { identityToUser } from "./cloudUsers";
import { soundIdentity, soundShops } from "./incomingAccounts";

test("an account whose fields are of wrong types can be shown, and opens nothing that it does not name", () => {
  const identity = { userId: "u1", displayName: null, email: 5, role: "Owner", caps: "viewCost", shopId: "s1" };
  const user = identityToUser(soundIdentity(identity as unknown as CloudIdentity));
  expect(user).toMatchObject({ name: "", username: "", role: "staff" });
  expect([...resolveUserCaps(user)]).toEqual([...resolveUserCaps({ role: "staff", caps: [] })]);
});

test.each([
  ["none", null, []],
  ["one of them unreadable", [null, { shopId: "s1" }], [{ shopId: "s1", shopName: "", role: "staff", current: false }]],
])("a list of shops with %s", (_case, sent, read) => {
  expect(soundShops(sent)).toEqual(read);
});
