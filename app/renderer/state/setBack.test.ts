import { afterEach, beforeEach, expect, test } from "vitest";
import { openCloudStore } from "../../../tests/support/appStore";
import { newComputer } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import type { Order } from "../core/records/order";
import { order, payment } from "../core/records/samples/order";
import type { AppStoreHandle } from "./appStore";

const { neighbour } = DEMO_ACCOUNTS;

let service: RunningService;
let store: AppStoreHandle;
const app = () => store.getSnapshot();

beforeEach(async () => {
  service = await startService();
});
afterEach(async () => {
  app().logout();
  await service.close();
});

const shopId = () => service.shopsOf(neighbour)[0]?.shopId;
const colleagueSaves = (id: string, content: Partial<Order> = {}) =>
  service.changeRecord({ shopId: shopId(), entity: "orders", id, data: { ...order({ id, ...content }) } });
const save = (id: string, content: Partial<Order> = {}) => {
  const stored = app().orders.find((found) => found.id === id);
  return app().saveOrder(order({ ...stored, id, ...content }), undefined, stored ?? null);
};
const remarks = (orders: readonly Order[]) => Object.fromEntries(orders.map(({ id, remark }) => [id, remark]));
const onService = () =>
  service
    .records({ shopId: shopId(), entity: "orders" })
    .flatMap(({ data }) => (data ? [data as unknown as Order] : []));

test.each(["open", "closed, and the shop had gone on for long"])(
  "what a service forgot that was set back comes back from a program that was %s",
  async (state) => {
    const computer = newComputer();
    store = await openCloudStore(service, neighbour, computer);
    for (const id of ["same", "changed", "deleted", "deletedByColleague"]) await save(id, { remark: "旧" });
    await expect.poll(() => app().orders.length).toBe(4);
    service.backUp({ shopId: shopId() });
    await save("changed", { remark: "新" });
    await save("changed", { remark: "更新" });
    await save("made", { remark: "新" });
    await app().deleteOrder("deleted");
    await app().retrySync(true);

    if (state === "open") {
      service.setBack({ shopId: shopId() });
      window.dispatchEvent(new Event("online"));
    } else {
      (await import("../cloud/liveChannel")).stopLiveSync();
      (await import("../cloud/session")).clearTokens();
      service.setBack({ shopId: shopId() });
    }
    colleagueSaves("colleague", { remark: "同事" });
    if (state !== "open") for (let index = 0; index < 30; index++) colleagueSaves("same", { remark: "旧" });
    service.deleteRecord({ shopId: shopId(), entity: "orders", id: "deletedByColleague" });
    if (state !== "open") store = await openCloudStore(service, neighbour, computer);

    const everything = { same: "旧", changed: "更新", made: "新", colleague: "同事" };
    await expect.poll(() => remarks(app().orders)).toEqual(everything);
    await app().retrySync(true);
    await expect.poll(() => remarks(onService())).toEqual(everything);
    await expect.poll(() => app()).toMatchObject({ pendingCount: 0, syncIssues: [] });
    // The versions are those of the service again.
    for (const id of ["changed", "made"]) await save(id, { remark: "继续" });
    expect(remarks(onService())).toMatchObject({ changed: "继续", made: "继续" });
  },
);

test("whoever changes a forgotten order before anybody has noticed loses nothing", async () => {
  store = await openCloudStore(service, neighbour);
  await save("changed");
  service.backUp({ shopId: shopId() });
  await save("changed", { remark: "新" });
  await save("made", { remark: "新" });
  await app().retrySync(true);
  (await import("../cloud/liveChannel")).stopLiveSync();
  service.setBack({ shopId: shopId() });
  for (let index = 0; index < 30; index++) colleagueSaves("colleague");
  await expect(save("changed", { remark: "更新" })).rejects.toThrow("记录已被其它设备修改");
  await expect(save("made", { remark: "更新" })).rejects.toThrow("记录已不存在");
  await app().retrySync(true);
  await expect.poll(() => remarks(onService())).toMatchObject({ changed: "新", made: "新" });
  await expect.poll(() => remarks(app().orders)).toMatchObject({ changed: "新", made: "新" });
});

test("money that a service forgot is booked on the copy with which a colleague went on", async () => {
  store = await openCloudStore(service, neighbour);
  const bill = { totalAmount: 100, unpaidAmount: 100, receivedAmount: 0 };
  await save("a", { ...bill, remark: "旧", updatedAt: "2025-03-01 08:00:00" });
  service.backUp({ shopId: shopId() });
  const paid = payment({ id: "pay_forgotten", amount: 40 });
  await save("a", { receivedAmount: 40, unpaidAmount: 60, payments: [paid] });
  await app().retrySync(true);
  service.setBack({ shopId: shopId() });
  colleagueSaves("a", { ...bill, payments: [], remark: "加急", updatedAt: "2099-01-01 08:00:00" });
  await app().retrySync(true);
  await expect.poll(onService).toMatchObject([{ remark: "加急", receivedAmount: 40, unpaidAmount: 60 }]);
  await expect.poll(() => app().syncIssues).toMatchObject([{ recordId: "a", reason: "conflict" }]);
});
