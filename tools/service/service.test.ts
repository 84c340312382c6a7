import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { DEMO_ACCOUNTS } from "./seed";
import { startService } from "./service";
import { send, serviceForTest, signIn } from "./testClient";

test.each([
  ["text that is no JSON", "/api/auth/login", { method: "POST", body: "{" }, 400],
  ["a list in place of an object", "/api/auth/login", { method: "POST", body: "[]" }, 400],
  ["no body", "/api/auth/login", { method: "POST" }, 400],
  ["a number as account", "/api/auth/login", { method: "POST", body: '{"account":1,"password":"x"}' }, 400],
  ["a broken escape in the path", "/api/images/%E0%A4%A", {}, 400],
  ["an unknown path", "/api/nothing", {}, 404],
  ["no token", "/api/shop", {}, 401],
  ["a page that is not the program's", "/api/health", { headers: { origin: "https://example.com" } }, 403],
])("%s is refused and the service goes on", async (_, path, init, status) => {
  const service = await serviceForTest({ seed: "empty" });
  const response = await fetch(`http://127.0.0.1:${service.port}${path}`, init);
  expect(response.status).toBe(status);
  expect(await response.json()).toMatchObject({ error: expect.any(String), message: expect.any(String) });
  expect((await send(service, "GET /health")).status).toBe(200);
});

test("the window may read refusals and send its own headers", async () => {
  const service = await serviceForTest();
  const headers = { origin: "app://ledger" };
  const preflight = await fetch(`${service.url}/shop`, { method: "OPTIONS", headers });
  expect(preflight.status).toBe(204);
  expect(preflight.headers.get("access-control-allow-headers")).toContain("x-app-edition");
  const refusal = await fetch(`${service.url}/shop`, { headers });
  expect(refusal.status).toBe(401);
  expect(refusal.headers.get("access-control-allow-origin")).toBe("app://ledger");
});

test("a stream that breaks goes on after the last event that arrived", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, DEMO_ACCOUNTS.neighbour);
  expect((await ask("GET /ai/harness/status")).body).toEqual({ enabled: false });
  service.playHarness();
  const { sessionId } = (await ask("POST /ai/harness/session", {})).body;

  async function stream(lastEventId: string) {
    const events: { type: string; seq: number }[] = [];
    const { body } = await fetch(`${service.url}/ai/harness/message/stream`, {
      method: "POST",
      headers: { authorization: `Bearer ${ask.tokens.accessToken}`, "last-event-id": lastEventId },
      body: JSON.stringify({ sessionId, question: "本月几单？", page: "dashboard" }),
    });
    let text = "";
    const whole = await (async () => {
      for await (const piece of body ?? []) text += new TextDecoder().decode(piece);
    })().then(
      () => true,
      () => false,
    );
    for (const [, data = ""] of text.matchAll(/^data: (.*)\n\n/gm)) events.push(JSON.parse(data));
    return { whole, events };
  }

  service.cutStream({ after: 3 });
  const cut = await stream("0");
  expect(cut.whole).toBe(false);
  expect(cut.events.map(({ seq }) => seq)).toEqual([1, 2, 3]);
  const rest = await stream("3");
  expect(rest.whole).toBe(true);
  expect(rest.events.map(({ seq }) => seq)).toEqual([4, 5, 6, 7]);
  expect(rest.events.at(-1)).toMatchObject({ type: "done", result: { answer: "本月共 3 张单据。", drafts: [] } });
  expect((await ask(`GET /ai/harness/sessions/${sessionId}`)).body.transcript).toHaveLength(2);
});

test("a draft is approved once, by an owner who says why when it is the owner's own", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, DEMO_ACCOUNTS.neighbour);
  const { shopId, userId } = ask.identity;
  const draft = { shopId, draftId: "d", traceId: "t", requesterId: userId, status: "pending", level: "dual" } as const;
  service.addApproval({ ...draft, id: "1", expiresAt: "2999-01-01T00:00:00Z" });
  service.addApproval({ ...draft, id: "2", expiresAt: "2001-01-01T00:00:00Z" });
  const on = (path: string, body = {}) => ask(`POST /ai/harness/approvals/${path}`, body);

  expect((await on("1/apply")).status).toBe(409);
  expect((await on("1/approve")).status).toBe(400);
  expect((await on("1/approve", { selfApproveReason: "独自当班" })).body.approval.status).toBe("approved");
  expect((await on("1/apply")).status).toBe(200);
  expect((await on("1/apply")).status).toBe(409);
  expect((await ask("GET /ai/harness/approvals/2")).body.approval.status).toBe("expired");
  expect((await ask("GET /ai/harness/approvals?queue=done")).body.total).toBe(2);
});

test("a published price book replaces the one in force, and calculations that do not follow from it are refused", async () => {
  const ask = await signIn(await serviceForTest(), DEMO_ACCOUNTS.neighbour);
  const first = (await ask("GET /price-books/active")).body;
  expect(first).toMatchObject({ version: 1, status: "active", created: true });
  const input = { ruleId: "poster", qty: 2, widthMm: 1000, heightMm: 500, rushId: "today" };
  const calculation = { bookId: first.id, bookVersion: 1, totalCents: 5760, input, source: "ui" };
  const log = async (fields = {}) =>
    (await ask("POST /price-books/calc-logs", { ...calculation, ...fields })).body.error;
  expect(await log()).toBeUndefined();
  expect(await log({ totalCents: 5750 })).toBe("total_mismatch");
  expect(await log({ input: { ...input, qty: 0 } })).toBe("bad_input");

  const next = { name: "秋季", effectiveFrom: "", data: first.book };
  expect((await ask("POST /price-books", next)).body).toEqual({ version: 2 });
  expect(await log()).toBe("book_version_mismatch");
  expect((await ask("POST /price-books", { ...next, data: { ...first.book, rules: [] } })).status).toBe(400);
  expect((await ask(`POST /price-books/${first.id}/activate`, {})).body).toEqual({ version: 3 });
  const { versions } = (await ask("GET /price-books")).body;
  expect(versions.map(({ status }: { status: string }) => status)).toEqual(["active", "archived", "archived"]);
});

test("with a data file the state outlives the service, and a second one that changed nothing leaves it alone", async () => {
  const folder = mkdtempSync(join(tmpdir(), "service-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const dataFile = join(folder, "state");
  const [before, idle] = [await startService({ dataFile }), await startService({ dataFile })];
  const ask = await signIn(before, DEMO_ACCOUNTS.neighbour);
  await ask("POST /images?id=logo", { data: "aGVsbG8=", mime: "image/png" });
  const record = before.changeRecord({ entity: "orders", id: "a", data: { total: 5 } });
  await before.close();
  await idle.close();

  const after = await serviceForTest({ dataFile });
  expect(after.records()).toEqual([record]);
  const { tokens } = (await send(after, "POST /auth/refresh", ask.tokens)).body;
  const headers = { authorization: `Bearer ${tokens.accessToken}` };
  const picture = await fetch(`${after.url}/images/logo`, { headers });
  expect([picture.headers.get("content-type"), await picture.text()]).toEqual(["image/png", "hello"]);
});
