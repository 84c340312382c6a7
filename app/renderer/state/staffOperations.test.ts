import { expect, onTestFinished, test } from "vitest";
import { openCloudStore, openLocalStore } from "../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { serviceForTest } from "../../../tools/service/testClient";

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

test("what was saved of an account shows, although its new password was refused", async () => {
  const service = await serviceForTest();
  const { getSnapshot: app } = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  onTestFinished(() => app().logout());
  const clerk = app().users.find(({ role }) => role === "staff")!;
  await expect(app().saveUser({ ...clerk, name: "林晓", password: "12345678" }, clerk.id, "000000")).rejects.toThrow();
  expect(app().toasts.at(-1)?.text).toMatch(/^保存员工失败：/);
  expect(app().users.find(({ id }) => id === clerk.id)?.name).toBe("林晓");
});
