import { expect, test } from "vitest";
import { openLocalStore } from "../../../tests/support/appStore";

test("a double click makes one account, and the first password is no longer warned of once it was changed", async () => {
  const store = await openLocalStore();
  const { currentUser: owner, saveUser } = store.getSnapshot();
  if (!owner) throw new Error("not signed in");
  expect(store.getSnapshot().localDefaultPwd).toBe(true);
  await saveUser({ ...owner, password: "own password" }, owner.id);
  expect(store.getSnapshot().localDefaultPwd).toBe(false);

  const clerk = { ...owner, username: "li", name: "李四", role: "staff" as const, password: "secret 1" };
  const saves = await Promise.allSettled([saveUser(clerk), saveUser(clerk)]);
  expect(saves.map(({ status }) => status)).toEqual(["fulfilled", "rejected"]);
  expect(
    store
      .getSnapshot()
      .users.map(({ username }) => username)
      .sort(),
  ).toEqual(["admin", "li"]);
});
