/*
 * Queues work behind a record that is being worked on, ends the session meanwhile, and expects the
 * queued work to fail without being run.
 */
import { expect, test, vi } from "vitest";
import { clearTokens } from "../cloud/session";
import { createRecordLocks, withRecords } from "./recordLocks";

test("what waits for a record is not carried out under the next sign-in", async () => {
  const withRecord = createRecordLocks();
  const save = vi.fn(async () => {});
  let waiting: Promise<unknown[]> = Promise.resolve([]);
  await withRecord("a", async () => {
    // Not awaited in here: both wait for this very work to end.
    waiting = Promise.allSettled([withRecord("a", save), withRecords(withRecord, ["b", "a"], save)]);
    clearTokens();
  });
  expect(await waiting).toMatchObject([{ status: "rejected" }, { status: "rejected" }]);
  expect(save).not.toHaveBeenCalled();
  // This would hang if the failed run had kept its hold on "b".
  await withRecord("b", save);
});
