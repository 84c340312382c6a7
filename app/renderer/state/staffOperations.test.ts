import { expect, onTestFinished, test, vi } from "vitest";
import { openCloudStore, openLocalStore } from "../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { serviceForTest } from "../../../tools/service/testClient";
import { getAllRecords } from "../local/database";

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

test("the log of this computer tells what became of an account, and no password", async () => {
  const store = await openLocalStore();
  const { saveUser, changePassword, deleteUser } = store.getSnapshot();
  const clerk = { username: "li", name: "李四", role: "staff" as const, phone: "", remark: "" };
  await saveUser({ ...clerk, caps: ["viewCost"], active: true, password: "secret 1" });
  const { id } = store.getSnapshot().users.find(({ username }) => username === "li")!;
  await saveUser({ ...clerk, caps: ["viewCost", "viewAudit"], active: false, password: "" }, id);
  await saveUser({ ...clerk, caps: ["viewCost", "viewAudit"], active: false, password: "" }, id);
  await changePassword(id, "secret 2");
  await deleteUser(id);
  await vi.waitFor(async () =>
    expect((await getAllRecords("auditLogs")).map(({ entityLabel, summary }) => [entityLabel, summary]).sort()).toEqual(
      [
        "新建员工账号，权限：成本与进货价",
        "启用 是 → 否；界面权限 1 项 → 2 项；权限：成本与进货价、操作日志",
        "登录密码已更换",
        "删除记录",
      ]
        .map((summary) => ["li · 李四", summary])
        .sort(),
    ),
  );
});

test("a right that was taken away on another computer does not come back with a new remark", async () => {
  const service = await serviceForTest();
  const { getSnapshot: counter } = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  const { getSnapshot: office } = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  onTestFinished(() => {
    for (const app of [counter, office]) app().logout();
  });
  const opened = counter().users.find(({ role }) => role === "staff");
  if (!opened) throw new Error("no clerk");
  const edit = { ...opened, password: "" };
  await office().saveUser({ ...edit, caps: ["viewCustomers"], active: false }, opened.id, undefined, opened);
  await counter().saveUser({ ...edit, remark: "早班" }, opened.id, undefined, opened);
  const saved = { remark: "早班", caps: ["viewCustomers"], active: false };
  expect(counter().users.find(({ id }) => id === opened.id)).toMatchObject(saved);
});

test.each([
  ["13811112222", "13811112222"],
  ["New.Clerk@Shop.cn", "new.clerk@shop.cn"],
])("the account %s that is not to sign in yet cannot, also at the service", async (username, stored) => {
  const service = await serviceForTest();
  const { getSnapshot: app } = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  onTestFinished(() => app().logout());
  const clerk = app().users.find(({ role }) => role === "staff")!;
  await app().saveUser({ ...clerk, username, phone: "", active: false, password: "12345678" });
  expect(app().users.find((user) => user.username === stored)).toMatchObject({ active: false });
});

test("an account whose answer was lost is made, and nobody reads that its number is taken", async () => {
  const service = await serviceForTest();
  const { getSnapshot: app } = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  onTestFinished(() => app().logout());
  const clerk = app().users.find(({ role }) => role === "staff")!;
  service.answerNext({ method: "POST", path: "/staff", drop: "after" });
  await app().saveUser({ ...clerk, username: "13811112222", phone: "", password: "12345678" });
  service.answerNext({ method: "POST", path: "/staff", drop: "before" });
  const lost = app().saveUser({ ...clerk, username: "13811113333", phone: "", password: "12345678" });
  await expect(lost).rejects.toThrow("连不上服务器");
  expect(app().users.map(({ username }) => username)).toContain("13811112222");
});

test("an account that was made but could not be closed is told of as what it is", async () => {
  const service = await serviceForTest();
  const { getSnapshot: app } = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  onTestFinished(() => app().logout());
  const clerk = app().users.find(({ role }) => role === "staff")!;
  service.answerNext({ method: "PATCH", path: "/staff/*", status: 503 });
  const saving = app().saveUser({ ...clerk, username: "13811112222", phone: "", active: false, password: "12345678" });
  await expect(saving).rejects.toThrow("账号已创建，但没能停用");
  expect(app().users.find(({ username }) => username === "13811112222")).toMatchObject({ active: true });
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
