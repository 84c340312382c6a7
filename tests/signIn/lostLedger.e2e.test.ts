import { expect, test } from "vitest";
import { openLedger } from "../support/localLedger";

test("who finds an empty ledger in place of the shop's own is told so, and a new shop is not", async () => {
  const { page } = await openLedger({});
  const told = page.getByText("没有读到这台电脑上原来的账本");
  await page.getByText("本地版首次使用").waitFor();
  expect(await told.count()).toBe(0);
  await page.evaluate(
    () =>
      new Promise((resolve) => {
        indexedDB.deleteDatabase("velmora-ledger").onsuccess = resolve;
      }),
  );
  await page.reload();
  await told.waitFor();
});
