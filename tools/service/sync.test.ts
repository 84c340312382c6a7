import { expect, test } from "vitest";
import { WebSocket } from "ws";
import { DEMO_ACCOUNTS } from "./seed";
import type { RunningService } from "./service";
import { serviceForTest, signIn } from "./testClient";

const order = (id: string, version = 0, data: object = {}) => ({
  entity: "orders",
  id,
  op: "upsert",
  version,
  data: { id, ...data },
});
const removal = (id: string, version: number) => ({ entity: "orders", id, op: "delete", version });

test("a push is judged by the version that the device holds", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, DEMO_ACCOUNTS.neighbour);
  const push = async (op: object) => (await ask("POST /sync/push", { ops: [op] })).body.results[0];

  expect(await push(order("a", 0, { total: 1 }))).toMatchObject({ status: "ok", version: 1, data: { total: 1 } });
  expect(await push(order("a", 1, { total: 2 }))).toMatchObject({ status: "ok", version: 2 });
  expect(await push(order("a", 1, { total: 3 }))).toMatchObject({ status: "conflict", version: 2, data: { total: 2 } });
  expect(await push(order("a", 0))).toMatchObject({ status: "conflict", version: 2 });
  expect(await push(removal("a", 1))).toMatchObject({ status: "conflict", data: { total: 2 } });
  expect(await push(removal("a", 2))).toMatchObject({ status: "ok", version: 3 });
  expect(await push(removal("a", 3))).toMatchObject({ status: "missing" });
  expect(await push(order("a", 3))).toMatchObject({ status: "missing" });
  expect(await push(order("a", 0))).toMatchObject({ status: "ok", version: 4 });
});

test("results come in the order of the operations, and one bad operation leaves nothing applied", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, DEMO_ACCOUNTS.neighbour);
  const push = (...ops: object[]) => ask("POST /sync/push", { ops });

  const mixed = await push(order("b"), removal("gone", 1), order("a"));
  expect(mixed.body.results.map(({ id, status }: { id: string; status: string }) => [id, status])).toEqual([
    ["b", "ok"],
    ["gone", "missing"],
    ["a", "ok"],
  ]);

  service.refuseRecord({ id: "refused", message: "预存余额不足" });
  expect(await push(order("c"), order("refused"))).toMatchObject({ status: 422, body: { message: "预存余额不足" } });
  expect((await push(order("c"), { ...order("d"), entity: "secrets" })).status).toBe(400);
  expect((await push(order("c"), { ...order("d"), data: undefined })).status).toBe(400);
  const { shopId } = ask.identity;
  expect(service.records({ shopId }).map(({ id }) => id)).toEqual(["b", "a"]);
});

test("pages deliver each record once, as it is now, and deletions too", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, DEMO_ACCOUNTS.neighbour);
  await ask("POST /sync/push", { ops: ["a", "b", "c", "d", "e"].map((id) => order(id)) });
  await ask("POST /sync/push", { ops: [order("a", 1, { total: 9 }), removal("c", 1)] });

  service.limitPages({ size: 2 });
  const seen: unknown[] = [];
  let page = { rev: 0, hasMore: true, shop: undefined };
  for (let pages = 0; page.hasMore && pages < 5; pages++) {
    const { body } = await ask(`GET /sync/pull?since=${page.rev}&limit=500`);
    expect(body.changes.length).toBeLessThanOrEqual(2);
    seen.push(...body.changes.map(({ id, op, version }: Record<string, unknown>) => `${op} ${id} ${version}`));
    page = body;
  }
  expect(seen).toEqual(["upsert b 1", "upsert d 1", "upsert e 1", "upsert a 2", "delete c 2"]);
  expect(page.shop).toMatchObject({ name: "隔壁快印" });
  expect((await ask(`GET /sync/pull?since=${page.rev}`)).body).toMatchObject({ changes: [], rev: page.rev });
});

test("documents are numbered per prefix and day", async () => {
  const ask = await signIn(await serviceForTest(), DEMO_ACCOUNTS.neighbour);
  const next = async (prefix: string, date: string) => (await ask("POST /sync/next-code", { prefix, date })).body;
  expect(await next("GD", "2025-06-01")).toEqual({ code: "GD2506010001", seq: 1 });
  expect(await next("GD", "2025-06-01")).toEqual({ code: "GD2506010002", seq: 2 });
  expect(await next("BJ", "2025-06-01")).toEqual({ code: "BJ2506010001", seq: 1 });
  expect(await next("GD", "2025-06-02")).toEqual({ code: "GD2506020001", seq: 1 });
  expect(await next("GD", "2025-02-30")).toMatchObject({ error: "invalid_request" });
});

/** Signs a socket on and gives a function that waits for its next message; "closed" stands for the end. */
function listen(service: RunningService, token: string) {
  const socket = new WebSocket(`${service.url.replace("http", "ws")}/ws`);
  const messages: unknown[] = [];
  const waiting: ((message: unknown) => void)[] = [];
  const take = (message: unknown) => {
    const next = waiting.shift();
    if (next) next(message);
    else messages.push(message);
  };
  socket.on("open", () => socket.send(JSON.stringify({ type: "auth", token, deviceId: "d", appVersion: "1" })));
  socket.on("message", (frame) => take(JSON.parse(String(frame))));
  socket.on("close", () => take("closed"));
  return () => (messages.length ? Promise.resolve(messages.shift()) : new Promise((resolve) => waiting.push(resolve)));
}

test("the live channel tells every device of the shop, and no other, that something is new", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, DEMO_ACCOUNTS.neighbour);
  const { shopId } = service.shopsOf(DEMO_ACCOUNTS.owner)[0]!;
  const owner = await signIn(service, { ...DEMO_ACCOUNTS.owner, shopId });
  const own = listen(service, ask.tokens.accessToken);
  const other = listen(service, owner.tokens.accessToken);
  expect(await own()).toEqual({ type: "ready", rev: 1 });
  expect(await other()).toEqual({ type: "ready", rev: 1 });

  await ask("POST /sync/push", { ops: [order("a"), order("b")] });
  expect(await own()).toEqual({ type: "rev", rev: 3 });
  service.changeRecord({ shopId, entity: "orders", id: "x", data: {} });
  expect(await other()).toEqual({ type: "rev", rev: 2 });

  service.revokeSessions(DEMO_ACCOUNTS.neighbour);
  expect(await own()).toEqual({ type: "auth_error", code: "session_revoked" });
  expect(await own()).toBe("closed");
  const stranger = listen(service, "");
  expect(await stranger()).toEqual({ type: "auth_error", code: "unauthenticated" });
  expect(await stranger()).toBe("closed");
});

test("staff write and delete only what they may, and nobody changes the log", async () => {
  const service = await serviceForTest();
  const { shopId } = service.shopsOf(DEMO_ACCOUNTS.clerk)[0]!;
  const boss = await signIn(service, { ...DEMO_ACCOUNTS.owner, shopId });
  const { devices } = (await boss("GET /staff/devices")).body;
  await boss(`POST /staff/devices/${devices[0].id}/approve`, {});
  const clerk = await signIn(service, { ...DEMO_ACCOUNTS.clerk, deviceId: "front-desk" });
  const push = async (ask: typeof boss, op: object) => {
    const { status, body } = await ask("POST /sync/push", { ops: [op] });
    return body.results?.[0].status ?? status;
  };
  const of = (entity: string, op: object) => ({ ...op, entity });
  const entry = of("audit_logs", order("log", 0, { summary: "改价" }));

  expect(await push(clerk, of("products", order("p")))).toBe("ok");
  expect(await push(clerk, of("products", removal("p", 1)))).toBe(403);
  expect(await push(clerk, entry)).toBe("ok");
  for (const ask of [clerk, boss]) {
    // The answer to the first try was lost.
    expect(await push(ask, entry)).toBe("conflict");
    expect(await push(ask, { ...entry, version: 1 })).toBe(403);
    expect(await push(ask, of("audit_logs", removal("log", 1)))).toBe(403);
  }

  const rights = { name: "小林", role: "staff", caps: ["deleteRecords"], remark: "", active: true, hiredOn: "" };
  await boss(`PATCH /staff/${clerk.identity.userId}`, rights);
  expect(await push(clerk, of("products", removal("p", 1)))).toBe("ok");
  expect(await push(boss, of("bid_packages", order("b")))).toBe("ok");
  expect(await push(clerk, of("bid_packages", removal("b", 1)))).toBe(403);
  expect(await push(clerk, of("prepays", order("pp")))).toBe(403);

  expect(await push(clerk, order("o", 0, { auditStatus: "pending", refunds: [] }))).toBe("ok");
  expect(await push(clerk, order("o", 1, { auditStatus: "pending", receivedAmount: 5 }))).toBe("ok");
  for (const decision of [{ auditStatus: "approved" }, { writeOffAmount: 5 }, { refunds: [{ amount: 5 }] }]) {
    const decided = order("o", 2, { auditStatus: "pending", ...decision });
    expect(await push(clerk, decided)).toBe(403);
  }
  expect(await push(boss, order("o", 2, { auditStatus: "approved" }))).toBe("ok");

  // Collecting writes down where an older refund lies.
  expect(await push(boss, order("r", 0, { refunds: [{ id: "back", amount: 5 }] }))).toBe("ok");
  const collected = { refunds: [{ id: "back", amount: 5, accountId: "bank" }], receivedAmount: 9 };
  expect(await push(clerk, order("r", 1, collected))).toBe("ok");
});
