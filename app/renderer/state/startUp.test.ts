import { expect, onTestFinished, test } from "vitest";
import { openCloudStore, openLocalStore } from "../../../tests/support/appStore";
import { newComputer, prepareWindow } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { serviceForTest } from "../../../tools/service/testClient";
import { addDays, todayDate } from "../core/basics/dates";
import { order } from "../core/records/samples/order";
import type { AppStoreHandle } from "./appStore";

const ORDERS = [0, -30, -32, -400].map((days) =>
  order({ id: `${days}`, businessDate: `${addDays(todayDate(), days)} 10:00`, createdAt: addDays(todayDate(), days) }),
);

/** What somebody who is in can see, in turn: the orders, and whether they are all. */
function watch(store: AppStoreHandle): string[] {
  const seen: string[] = [];
  store.subscribe(() => {
    const { currentUser, isReadingLedger, orders } = store.getSnapshot();
    const now = `${isReadingLedger ? "latest" : "all"}: ${orders.map(({ id }) => id).join(" ")}`;
    if (currentUser && now !== seen.at(-1)) seen.push(now);
  });
  return seen;
}

const LATEST_THEN_ALL = ["latest: 0 -30", "all: 0 -30 -32 -400"];

test("the orders of the last days are there before the others, and never pass for all", async () => {
  const computer = newComputer();
  const closed = await openLocalStore(computer);
  for (const record of ORDERS) await closed.getSnapshot().saveOrder(record, undefined, undefined);

  prepareWindow("http://127.0.0.1:9/api", computer);
  const store = (await import("./appStore")).createAppStore();
  const seen = watch(store);
  onTestFinished(store.start());
  await expect.poll(() => seen).toEqual(LATEST_THEN_ALL);
  expect(store.getSnapshot().booting).toBe(false);
});

test("whoever signs out while the ledger is read stays out", async () => {
  const computer = newComputer();
  await openLocalStore(computer);
  prepareWindow("http://127.0.0.1:9/api", computer);
  const store = (await import("./appStore")).createAppStore();
  const seen = watch(store);
  const stop = store.subscribe(() => store.getSnapshot().isReadingLedger && store.getSnapshot().logout());
  onTestFinished(store.start());
  await expect.poll(() => seen).toEqual(["latest: "]);
  stop();
  // What the start still reads is there by now.
  await (await import("../local/database")).loadAllStores();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(store.getSnapshot()).toMatchObject({ currentUser: null, products: [] });
});

test("a computer that has the shop's ledger shows no empty one at the next sign-in", async () => {
  const service = await serviceForTest();
  const computer = newComputer();
  const closed = await openCloudStore(service, DEMO_ACCOUNTS.neighbour, computer);
  for (const record of ORDERS) await closed.getSnapshot().saveOrder(record, undefined, undefined);
  await closed.getSnapshot().retrySync(true);

  prepareWindow(service.url, computer);
  const store = (await import("./appStore")).createAppStore();
  onTestFinished(() => store.getSnapshot().logout());
  const seen = watch(store);
  const { account, password } = DEMO_ACCOUNTS.neighbour;
  await store.getSnapshot().login(account, password);
  expect(seen).toEqual(LATEST_THEN_ALL);
});
