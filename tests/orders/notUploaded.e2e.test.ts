import { expect, test } from "vitest";
import { nowDateTime } from "../../app/renderer/core/basics/dates";
import { order, orderItem } from "../../app/renderer/core/records/samples/order";
import type { OutboxOp } from "../../app/renderer/core/records/sync";
import { openCloudShop } from "../support/cloudShop";
import { openMenu, writeRecords } from "../support/localLedger";

test("an order that the service has refused is marked, counted, and uploaded once it is taken", async () => {
  const { service, page, shopId } = await openCloudShop();
  const items = [orderItem({ name: "展架", price: 100, amount: 100 })];
  const at = nowDateTime();
  const dates = { businessDate: at.slice(0, 16), createdAt: at };
  const made = order({ id: "a", code: "GD1-X7K", items, totalAmount: 100, unpaidAmount: 100, ...dates });
  const queued = { id: "1", entity: "orders", recordId: made.id, op: "upsert", version: 0, at, shopId } as const;
  const refused: OutboxOp = { ...queued, data: { ...made }, refusal: "金额不合规" };
  await writeRecords(page, "orders", [made]);
  await writeRecords(page, "outbox", [refused]);
  await page.reload();

  await openMenu(page, "账目单据");
  await page.getByText("合计（1 张）").waitFor();
  await page.getByText("未上传", { exact: true }).click();
  await page.getByText("云端没有接受：金额不合规").waitFor();
  await page.getByRole("button", { name: "重新上传" }).click();
  await page.getByText("已上传到云端").waitFor();
  expect(await page.getByText("未上传", { exact: true }).count()).toBe(0);
  expect(service.records({ shopId, entity: "orders" })).toMatchObject([{ data: { code: "GD1-X7K" } }]);
});
