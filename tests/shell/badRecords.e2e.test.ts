import { expect, test } from "vitest";
import type { SyncEntity } from "../../app/renderer/core/records/sync";
import { SYNC_ENTITY_LABELS } from "../../app/renderer/core/syncEntities";
import { openCloudShop } from "../support/cloudShop";
import { readRecords } from "../support/localLedger";

/** What another program, or a damaged backup, may have left in a record. */
const SPOILT = {
  ...{ customerName: null, name: 7, code: {}, title: [], date: null, businessDate: 5, createdAt: null, updatedAt: "" },
  ...{ items: 5, payments: 5, refunds: "x", contacts: {}, tags: null, certs: 1, quotes: null, subjectIds: 3 },
  ...{ totalAmount: "十元", unpaidAmount: null, amount: [], price: "", kind: null, status: 4, level: null },
};

test("no page stops at a record that lacks everything, or holds the wrong things", async () => {
  const { service, page, shopId } = await openCloudShop();
  for (const entity of Object.keys(SYNC_ENTITY_LABELS) as SyncEntity[]) {
    service.changeRecord({ shopId, entity, id: "empty", data: {} });
    service.changeRecord({ shopId, entity, id: "spoilt", data: SPOILT });
  }
  // By the copy on the computer, not by a notice that may be gone before a busy one looks for it.
  const pulled = async () => {
    await page.getByRole("button", { name: "重新同步云端账本" }).click();
    return (await readRecords(page, "orders")).map(({ id }) => id);
  };
  await expect.poll(pulled).toEqual(["empty", "spoilt"]);

  const menu = page.getByRole("navigation").getByRole("button");
  const stopped: string[] = [];
  for (let index = 0; index < (await menu.count()); index++) {
    await menu.nth(index).click();
    await page.waitForLoadState("networkidle");
    await page.locator(".frame-body > :not(.alerts)").first().waitFor();
    if (await page.getByText("这个页面出错了").count()) stopped.push(await menu.nth(index).innerText());
  }
  expect(stopped).toEqual([]);
});
