import { afterEach, expect, test, vi } from "vitest";
import { openCloudStore, openOfflineStore, openVaultedStore, UNLOCK_CODE } from "../../../tests/support/appStore";
import { newComputer } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { serviceForTest, signIn } from "../../../tools/service/testClient";
import { DAY_MS } from "../core/basics/dates";
import { clockError } from "./shopTime";

afterEach(() => void vi.useRealTimers());

test("wrong unlock codes are counted in the vault, which outlives a window that ends by force", async () => {
  const computer = newComputer();
  (await openVaultedStore(await serviceForTest(), DEMO_ACCOUNTS.neighbour, computer)).getSnapshot().logout();
  const { getSnapshot: app } = await openOfflineStore(computer);
  for (let time = 0; time < 5; time++) expect(await app().unlockOffline("000000")).toMatchObject({ ok: false });
  await expect(openOfflineStore(computer)).rejects.toThrow("解锁码连错次数过多，请 15 分钟后再试");
  expect(JSON.parse(computer.device.read("velmora.cloud.vault") ?? "")).toHaveProperty("wrongCodes.until");
});

test("a new unlock code set offline does not prolong the days for writing", async () => {
  const computer = newComputer();
  const online = await openVaultedStore(await serviceForTest(), DEMO_ACCOUNTS.neighbour, computer);
  const { offlineLastSync } = online.getSnapshot();
  online.getSnapshot().logout();

  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 6 * DAY_MS });
  const { getSnapshot: app } = await openOfflineStore(computer);
  expect(app().offlineWriteAllowed).toBe(true);
  expect(await app().setupOfflineVault(UNLOCK_CODE)).toEqual({ ok: true });
  expect(app().offlineLastSync).toBe(offlineLastSync);

  vi.setSystemTime(Date.now() + 2 * DAY_MS);
  expect((await openOfflineStore(computer)).getSnapshot().offlineWriteAllowed).toBe(false);
});

test("a clock that fell back without a line is known to be wrong once somebody has signed in again", async () => {
  const [service, computer, login] = [await serviceForTest(), newComputer(), DEMO_ACCOUNTS.neighbour];
  const online = await openVaultedStore(service, login, computer);
  await online.getSnapshot().releaseRefresh(true);

  const body = { latest: { version: "1.0.0" }, serverTime: new Date().toISOString() };
  service.answerNext({ path: "/release/latest", status: 200, body });
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() - 30 * DAY_MS });
  const { getSnapshot: app } = await openCloudStore(service, login, computer);
  await expect.poll(() => Math.round(clockError(app()) / DAY_MS)).toBe(-30);
});

test("offline numbers bear the tag of their own shop, also when the last sign-in was to another one", async () => {
  const service = await serviceForTest();
  const [, second] = service.shopsOf(DEMO_ACCOUNTS.owner);
  const login = { ...DEMO_ACCOUNTS.owner, shopId: second?.shopId };
  await signIn(service, { ...login, deviceLabel: "另一台", deviceId: "other" });

  const computer = newComputer();
  const { getSnapshot: online } = await openVaultedStore(service, DEMO_ACCOUNTS.owner, computer);
  const tag = computer.device.read("velmora.cloud.tag");
  service.answerNext({ path: "/auth/me", drop: "before", times: 9 });
  expect(await online().login(login.account, login.password, login.shopId)).toMatchObject({ ok: false });
  expect(computer.device.read("velmora.cloud.tag")).not.toBe(tag);

  // In the desktop host a sign-in ends with its window.
  computer.device.remove("velmora.cloud.refresh");
  const { getSnapshot: app } = await openOfflineStore(computer);
  expect(await app().generateCode()).toMatch(new RegExp(`-${tag}$`));
});

test("an unlock code that went with a colleague's sign-in is known to be gone until there is a new one", async () => {
  const [service, computer] = [await serviceForTest(), newComputer()];
  const { getSnapshot: app } = await openVaultedStore(service, DEMO_ACCOUNTS.neighbour, computer);
  const userId = app().currentUser?.id ?? "";
  app().logout();
  (await openCloudStore(service, DEMO_ACCOUNTS.owner, computer)).getSnapshot().logout();
  const { getSnapshot: again } = await openCloudStore(service, DEMO_ACCOUNTS.neighbour, computer);
  const { hasLostVault } = await import("../cloud/offlineVault");
  expect([again().vaultNeedsSetup, hasLostVault(userId)]).toEqual([true, true]);
  await again().setupOfflineVault(UNLOCK_CODE);
  expect(hasLostVault(userId)).toBe(false);
  again().logout();
});

test("whoever chooses an unlock code after all is reminded again when it is gone, and nobody else", async () => {
  const { getSnapshot: app } = await openVaultedStore(await serviceForTest(), DEMO_ACCOUNTS.neighbour, newComputer());
  const { declineVault, hasDeclinedVault } = await import("../cloud/offlineVault");
  const users = [app().currentUser?.id ?? "", "colleague"];
  for (const user of users) declineVault(user);
  expect(users.map(hasDeclinedVault)).toEqual([true, true]);
  await app().setupOfflineVault(UNLOCK_CODE);
  expect(users.map(hasDeclinedVault)).toEqual([false, true]);
});
