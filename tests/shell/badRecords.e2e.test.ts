import { expect, test } from "vitest";
import type { SyncEntity } from "../../app/renderer/core/records/sync";
import { SYNC_ENTITY_LABELS } from "../../app/renderer/core/syncEntities";
import { DEMO_ACCOUNTS } from "../../tools/service/seed";
import { serviceForTest } from "../../tools/service/testClient";
import { openComputer } from "../support/cloudShop";
import { readRecords } from "../support/localLedger";

/** What another program, or a damaged backup, may have left in a record. */
const SPOILT = {
  ...{ customerName: null, name: 7, code: {}, title: [], date: null, businessDate: 5, createdAt: null, updatedAt: "" },
  ...{ items: 5, payments: 5, refunds: "x", contacts: {}, tags: null, certs: 1, quotes: null, subjectIds: 3 },
  ...{ totalAmount: "十元", unpaidAmount: null, amount: [], price: "", kind: null, status: 4, level: null },
};

test("no page stops at a record that lacks everything, or holds the wrong things", async () => {
  const service = await serviceForTest();
  const shopId = service.shopsOf(DEMO_ACCOUNTS.neighbour)[0]?.shopId;
  for (const entity of Object.keys(SYNC_ENTITY_LABELS) as SyncEntity[]) {
    service.changeRecord({ shopId, entity, id: "empty", data: {} });
    service.changeRecord({ shopId, entity, id: "spoilt", data: SPOILT });
  }
  const { page } = await openComputer(service);
  expect((await readRecords(page, "orders")).map(({ id }) => id)).toEqual(["empty", "spoilt"]);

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
