import { expect, test } from "vitest";
import { openCloudStore } from "../../../tests/support/appStore";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { startService } from "../../../tools/service/service";
import { prepay } from "../core/records/samples/customer";
import type { OutboxOp } from "../core/records/sync";
import { heldEntry } from "./uploadOutcome";

test("the owner reads of a clerk's money that cannot be uploaded until it comes", async () => {
  const service = await startService();
  const store = await openCloudStore(service, DEMO_ACCOUNTS.owner);
  const app = () => store.getSnapshot();
  const shopId = service.shopsOf(DEMO_ACCOUNTS.owner)[0]?.shopId;
  const paid = { ...prepay({ id: "pre_1", customerName: "东风公司" }) };
  const author = { id: "usr_2", name: "小林", role: "staff" };
  const op = { entity: "prepays", recordId: paid.id, op: "upsert", version: 0, data: paid, authors: [author] };
  const held = heldEntry(op as unknown as OutboxOp, "小林");
  if (held) service.changeRecord({ shopId, entity: "audit_logs", id: held.id, data: { ...held } });
  await app().retrySync(true);
  await expect.poll(() => app().syncIssues).toMatchObject([{ reason: "staff", recordId: paid.id }]);
  service.changeRecord({ shopId, entity: "prepays", id: paid.id, data: paid });
  await app().retrySync(true);
  await expect.poll(() => app().syncIssues).toEqual([]);
  app().logout();
  await service.close();
});
