import { afterEach, beforeEach, expect, test } from "vitest";
import { openCloudStore, openOfflineStore, openVaultedStore } from "../../../tests/support/appStore";
import { type Computer, newComputer } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";
import { order } from "../core/records/samples/order";
import type { AppStoreHandle } from "./appStore";

const { owner } = DEMO_ACCOUNTS;

let service: RunningService;
let computer: Computer;
let store: AppStoreHandle;
const app = () => store.getSnapshot();
const remarks = () => Object.fromEntries(app().orders.map(({ id, remark }) => [id, remark]));
const idle = () => expect.poll(app).toMatchObject({ pendingCount: 0, syncActive: false });

beforeEach(async () => {
  service = await startService();
  computer = newComputer();
  store = await openVaultedStore(service, owner, computer);
  for (const id of ["changed", "deleted"]) await app().saveOrder(order({ id, remark: "云端" }), undefined, null);
  app().logout();

  store = await openOfflineStore(computer);
  await app().saveOrder(order({ id: "changed", remark: "离线" }), undefined, undefined);
  await app().deleteOrder("deleted");
  await app().saveOrder(order({ id: "new", remark: "离线" }), undefined, null);
  for (const id of ["changed", "deleted", "new"]) service.refuseRecord({ id, message: "金额不合规" });
  // What another device has saved since is what comes back.
  const [shop] = service.shopsOf(owner);
  const data = { ...order({ id: "changed", remark: "办公室" }) };
  service.changeRecord({ shopId: shop?.shopId, entity: "orders", id: "changed", data });
  store = await openCloudStore(service, owner, computer);
  await expect.poll(() => app().syncIssues).toHaveLength(3);
  await idle();
});
afterEach(async () => {
  app().logout();
  await service.close();
});

test("a refused change gives way to the service's copy, a refused new record stays as the only one", async () => {
  expect(remarks()).toEqual({ changed: "办公室", deleted: "云端", new: "离线" });
  expect([...app().notUploaded]).toEqual([["new", "金额不合规"]]);
  const undeleted = { recordId: "deleted", label: `${order().code} · 散客`, isDeletion: true };
  expect(app().syncIssues).toContainEqual(expect.objectContaining(undeleted));
  const { getAllRecords } = await import("../local/database");
  const stored = (await getAllRecords("orders")).map(({ id, remark }) => [id, remark]);
  expect(Object.fromEntries(stored)).toEqual(remarks());
});

test("a refused new record outlives a change of the shop and is uploaded once the service takes it", async () => {
  const [first, second] = service.shopsOf(owner);
  await app().switchShop(second?.shopId ?? "");
  expect([remarks(), app().notUploaded.size, app().syncIssues]).toEqual([{}, 0, []]);
  await app().switchShop(first?.shopId ?? "");
  await expect.poll(() => app().syncIssues).toHaveLength(3);
  expect(remarks()).toMatchObject({ new: "离线" });

  expect(await app().retryUpload("new")).toBe(false);
  expect(app().syncIssues).toHaveLength(3);
  service.answerNormally();
  expect(await app().retryUpload("new")).toBe(true);
  const uploaded = service.records({ shopId: first?.shopId, entity: "orders" }).find(({ id }) => id === "new");
  expect(uploaded?.data).toMatchObject({ remark: "离线" });
});

test.each(["changed", "deleted"])("a refused new record can be %s like any other", async (fate) => {
  if (fate === "deleted") {
    // The service still refuses every push that names it.
    await app().deleteOrder("new", "重复录入");
  } else {
    service.answerNormally();
    await app().saveOrder({ ...order({ id: "new" }), remark: "改好了" }, undefined, undefined);
  }
  expect([remarks().new, app().notUploaded.size]).toEqual([fate === "deleted" ? undefined : "改好了", 0]);
  const { listOutboxOps } = await import("../cloud/outbox");
  expect((await listOutboxOps()).filter(({ recordId }) => recordId === "new")).toEqual([]);
});

test("a notice that came while others were read stays", async () => {
  const read = app().dismissSyncIssues;
  const { getAllRecords, putRecord } = await import("../local/database");
  const [issue] = await getAllRecords("syncIssues");
  if (issue) await putRecord("syncIssues", { ...issue, id: "later" });
  await read();
  expect(app().syncIssues.map(({ id }) => id)).toEqual(["later"]);
});
