import { expect, onTestFinished, test, vi } from "vitest";
import {
  openCloudStore,
  openLocalStore,
  openOfflineStore,
  openVaultedStore,
  signInOwner,
} from "../../../tests/support/appStore";
import { newComputer } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { serviceForTest } from "../../../tools/service/testClient";
import { expense } from "../core/records/samples/money";

async function openShop() {
  const service = await serviceForTest();
  const store = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  onTestFinished(() => store.getSnapshot().logout());
  service.forgetRequests();
  const { readStoredSettings } = await import("../local/database");
  return { service, app: store.getSnapshot, readStoredSettings };
}

test("on one computer settings are kept whole, also when nobody is signed in any more", async () => {
  const { getSnapshot: app } = await openLocalStore();
  const { readStoredSettings } = await import("../local/database");
  await app().updateSettings({ storeName: "晨光", orderPrefix: "cg-1" });
  expect(await app().generateCode(undefined, "2025-03-05")).toBe("CG2503050001");
  expect(await app().generateCode("12", "2025-03-05")).toBe("GD2503050001");
  app().logout();
  await app().updateSettings({ darkTheme: true });
  expect(await readStoredSettings()).toMatchObject({ storeName: "晨光", darkTheme: true });
});

test("a number that came with a backup is not given again", async () => {
  const imported = expense({ code: "ZC2503050002" });
  const { getSnapshot: local } = await openLocalStore();
  const { app: cloud } = await openShop();
  for (const app of [local, cloud]) {
    await app().saveExpense(imported, null);
    expect(await app().generateCode("ZC", "2025-03-05")).toBe("ZC2503050001");
    expect(await app().generateCode("ZC", "2025-03-05")).toBe("ZC2503050003");
  }
});

test("the shop's settings go to the service, this computer's stay here", async () => {
  const { service, app, readStoredSettings } = await openShop();
  expect(await app().updateSettings({ storeName: "新名", darkTheme: true })).toBe(true);
  expect(app().settings).toMatchObject({ storeName: "新名", darkTheme: true });
  // The change may already have been announced and fetched again.
  const sent = service.requests({ path: "/shop" }).filter(({ method }) => method === "PATCH");
  expect(sent.map(({ body }) => body)).toEqual([{ name: "新名" }]);
  expect(await readStoredSettings()).toMatchObject({ darkTheme: true });

  service.answerNext({ path: "/shop", status: 403, body: { error: "forbidden", message: "没有权限" } });
  expect(await app().updateSettings({ storeName: "再改", darkTheme: false })).toBe(false);
  expect(app().toasts.at(-1)?.text).toBe("店铺信息保存失败：没有权限");
  expect(app().settings).toMatchObject({ storeName: "新名", darkTheme: true });
  service.answerNext({ path: "/shop", drop: "before" });
  await app().updateSettings({ storeName: "再改" });
  expect(app().toasts.at(-1)?.text).toBe("店铺信息的保存结果未知，请核对后再试");

  // Known to be offline now: nothing of the change is taken.
  expect(await app().updateSettings({ storeName: "再改", uiScale: 1.2 })).toBe(false);
  expect(app().settings).toMatchObject({ storeName: "新名", uiScale: 1 });
  await app().updateSettings({ uiScale: 1.2 });
  expect(app().settings.uiScale).toBe(1.2);
});

test("the texts that a form leaves alone do not undo what another computer has saved", async () => {
  const { service, app } = await openShop();
  const { phone, address } = app().settings;
  // After a lost answer nobody knows what the shop holds: then the form's own texts count.
  service.answerNext({ path: "/shop", method: "PATCH", drop: "after" });
  await app().updateSettings({ phone: "029-1", address });
  await app().retrySync(true);
  expect(await app().updateSettings({ phone, address })).toBe(true);
  await app().updateSettings({ phone: "029-2", address });
  const sent = service.requests({ path: "/shop" }).filter(({ method }) => method === "PATCH");
  expect(sent.map(({ body }) => body)).toEqual([{ phone: "029-1" }, { phone, address }, { phone: "029-2" }]);
});

test("offline, changes of the shop wait together and codes go on from the service's", async () => {
  const service = await serviceForTest();
  const computer = newComputer();
  const online = await openVaultedStore(service, DEMO_ACCOUNTS.owner, computer);
  expect(await online.getSnapshot().generateCode("GD", "2025-03-05")).toBe("GD2503050001");
  onTestFinished(() => online.getSnapshot().logout());

  // A window of its own: the upload that follows a sign-in may take its time, and would take these changes along.
  const { getSnapshot: app } = await openOfflineStore(computer);
  await app().updateSettings({ phone: "029-1" });
  await app().updateSettings({ receiptTitle: "送货单" });
  expect(app()).toMatchObject({ pendingCount: 1, settings: { phone: "029-1", receiptTitle: "送货单" } });
  expect(await app().generateCode("GD", "2025-03-05")).toMatch(/^GD2503050002-\w+$/);

  const back = await openCloudStore(service, DEMO_ACCOUNTS.owner, computer);
  onTestFinished(() => back.getSnapshot().logout());
  const sent = () => service.requests({ path: "/shop" }).filter(({ method }) => method === "PATCH");
  await expect.poll(() => sent().map(({ body }) => body)).toEqual([{ phone: "029-1", receipt_title: "送货单" }]);
});

test("only a backup that was really saved counts", async () => {
  const downloadBlob = vi.fn(async () => "cancelled");
  vi.doMock("../local/files", () => ({ downloadBlob }));
  onTestFinished(() => void vi.doUnmock("../local/files"));
  const { getSnapshot: app } = await openLocalStore();
  await app().backupJSON();
  expect(app().settings.lastBackupAt).toBe("");
  downloadBlob.mockResolvedValue("saved");
  await app().backupJSON("密码");
  expect(app().settings.lastBackupAt).not.toBe("");
});

test.each([
  [true, "D:/账本/备份.json", ["已自动备份到 D:/账本/备份.json"]],
  [true, new Error("磁盘已满"), ["自动备份失败：磁盘已满", "还没有导出过完整备份"]],
  [false, "", ["还没有导出过完整备份"]],
])("a start with automatic backups %s, when writing gives “%s”, tells %j", async (autoBackupOnStart, answer, texts) => {
  const store = await openLocalStore();
  const { getSnapshot: app } = store;
  await app().updateSettings({ autoBackupOnStart, backupDir: "D:/账本" });
  await app().saveExpense(expense(), null); // of an empty ledger nothing is told
  const writeBackup = vi.fn(async (_folder: string) => {
    if (answer instanceof Error) throw answer;
    return answer;
  });
  Object.assign(window, { velmoraDesktop: { writeBackup } });

  onTestFinished(store.start());
  await expect.poll(() => app().toasts).toHaveLength(texts.length);
  for (const [index, text] of texts.entries()) expect(app().toasts[index]?.text).toContain(text);
  app().logout();
  await signInOwner(store);
  expect(writeBackup.mock.calls.map(([folder]) => folder)).toEqual(autoBackupOnStart ? ["D:/账本"] : []);
});
