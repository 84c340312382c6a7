/*
 * Checks sign-in, shop switching, devices, staff and passwords by sending requests to a fresh
 * service in each test and comparing the answers. A sign-in yields a function that sends requests
 * under that session, and withToken makes such a function for a token taken from an answer. The
 * service's switches bring about what requests alone cannot, such as expired tokens or an answer
 * lost on the way. Within a test the steps build on each other: a session, code or device from one
 * request is needed by later ones, so their order matters.
 */
import { expect, test } from "vitest";
import { DEMO_ACCOUNTS } from "./seed";
import { send, serviceForTest, signIn, withToken } from "./testClient";

/**
 * The tests rest on what the seed gives these accounts: owner has two shops, neighbour has one and
 * so signs in without naming it, and clerk is staff in the first shop of owner.
 */
const { owner, clerk, neighbour } = DEMO_ACCOUNTS;

test("a refresh token gives one new pair, and is good again only while that pair has not been used", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, neighbour);
  const refresh = (refreshToken: string) => send(service, "POST /auth/refresh", { refreshToken });

  service.expireTokens();
  expect(await ask("GET /auth/me")).toMatchObject({ status: 401, body: { error: "unauthenticated" } });
  // The lost answer leaves the client with only its old refresh token. The retry still works
  // because refreshSession keeps the hash of the token it was given as the spare.
  service.answerNext({ path: "/auth/refresh", drop: "after" });
  await expect(refresh(ask.tokens.refreshToken)).rejects.toThrow();
  const { tokens } = (await refresh(ask.tokens.refreshToken)).body;
  // This first use of the new access token is what retires the spare hash; without it the old
  // refresh token would still be accepted below.
  expect((await withToken(service, tokens.accessToken)("GET /auth/me")).status).toBe(200);
  expect(await refresh(ask.tokens.refreshToken)).toMatchObject({ status: 401, body: { error: "session_invalid" } });

  service.revokeSessions();
  expect(await refresh(tokens.refreshToken)).toMatchObject({ status: 401, body: { error: "session_revoked" } });
});

test("a sign-in moves between the shops of its account and sees one at a time", async () => {
  const service = await serviceForTest();
  const refusal = await send(service, "POST /auth/login", owner);
  expect(refusal).toMatchObject({ status: 409, body: { error: "shop_required" } });
  const [first, second] = refusal.body.details.shops;
  const ask = await signIn(service, { ...owner, shopId: first.shopId });
  // Gives the first shop a record and a picture, so that the empty pull and the 404 after the
  // switch show separation and not merely two empty shops.
  service.changeRecord({ shopId: first.shopId, entity: "orders", id: "a", data: {} });
  await ask("POST /images?id=logo", { data: "AAAA", mime: "image/png" });

  expect((await ask("POST /auth/switch-shop", first)).body).toEqual({ unchanged: true });
  expect((await ask("POST /auth/switch-shop", service.shopsOf(neighbour)[0])).status).toBe(403);
  const { tokens, identity, shops } = (await ask("POST /auth/switch-shop", second)).body;
  expect(identity.shopId).toBe(second.shopId);
  expect(shops).toMatchObject([{ current: false }, { current: true }]);

  const there = withToken(service, tokens.accessToken);
  expect((await there("GET /sync/pull?since=0")).body.changes).toEqual([]);
  expect((await there("GET /images/logo")).status).toBe(404);
  // The old session ended when the new token was first used, in the pull above, not at the switch
  // itself.
  expect(await ask("GET /sync/pull?since=0")).toMatchObject({ status: 401, body: { error: "session_revoked" } });
});

test("staff come in on devices that the owner has let in, and cannot manage the shop", async () => {
  const service = await serviceForTest();
  const { shopId } = service.shopsOf(owner)[0]!;
  const boss = await signIn(service, { ...owner, shopId });
  const onNewDevice = { ...clerk, deviceId: "tablet" };
  // The refused login leaves the tablet behind as the newest pending device, which is why it is
  // found last in the list below.
  expect((await send(service, "POST /auth/login", onNewDevice)).body.error).toBe("device_pending");

  const { devices } = (await boss("GET /staff/devices")).body;
  const tablet = devices.at(-1);
  expect(tablet).toMatchObject({ userName: "小林", status: "pending" });
  await boss(`POST /staff/devices/${tablet.id}/approve`, {});
  const ask = await signIn(service, onNewDevice);
  expect((await ask("GET /sync/pull?since=0")).status).toBe(200);

  const bossPassword = `POST /staff/${boss.identity.userId}/password`;
  for (const request of ["GET /staff", "POST /staff", "PATCH /shop", "GET /staff/devices", bossPassword]) {
    // The password passes the input check of setStaffPassword, so the 403 there comes from the
    // clerk's role and not from the body.
    expect(await ask(request, request.startsWith("GET") ? undefined : { password: "12345678" })).toMatchObject({
      status: 403,
    });
  }
  expect((await boss(`POST /staff/devices/${tablet.id}/revoke`, {})).body).toEqual({ signedOut: 1 });
  expect((await ask("GET /auth/me")).status).toBe(401);
  expect((await send(service, "POST /auth/login", onNewDevice)).body.error).toBe("device_revoked");
});

test("an owner needs the code from the phone for passwords and for further owners", async () => {
  const service = await serviceForTest();
  const ask = await signIn(service, neighbour);
  const partner = { name: "合伙人", phone: "13900000001", password: "12345678", role: "owner", caps: [] };
  expect((await ask("POST /staff", partner)).body.error).toBe("invalid_code");
  const { devCode: code } = (await ask("POST /staff/password/request-code", {})).body;
  expect((await ask("POST /staff", { ...partner, code })).status).toBe(200);

  // The partner's own further shop lies outside the first owner's reach.
  const partnerAsks = await signIn(service, { account: partner.phone, password: partner.password });
  const reset = `POST /staff/${partnerAsks.identity.userId}/password`;
  expect((await ask(reset, { password: "87654321", code })).status).toBe(200);
  // The reset ended the partner's earlier session, so opening a shop needs a fresh sign-in with
  // the new password.
  const again = await signIn(service, { account: partner.phone, password: "87654321" });
  await again("POST /auth/shops", { shopName: "新店", address: "南街 1 号" });
  expect((await ask(reset, { password: "12345678", code })).status).toBe(403);
});

test("a new owner registers a shop and can reset the password, which ends every sign-in", async () => {
  const service = await serviceForTest({ seed: "empty" });
  const phone = "13900000002";
  const { devCode: code } = (await send(service, "POST /auth/register/request-code", { phone })).body;
  const form = { shopName: "新店", address: "南街 1 号", phone, email: null, password: "12345678", deviceLabel: "" };
  expect((await send(service, "POST /auth/register", { ...form, code: "nope" })).status).toBe(400);
  const { tokens, identity } = (await send(service, "POST /auth/register", { ...form, code })).body;
  expect(identity).toMatchObject({ role: "owner", phone, email: null, shopName: "新店" });

  const reset = (await send(service, "POST /auth/password/request-code", { phone })).body.devCode;
  await send(service, "POST /auth/password/reset", { phone, code: reset, password: "87654321" });
  expect((await withToken(service, tokens.accessToken)("GET /auth/me")).status).toBe(401);
  expect((await send(service, "POST /auth/login", { account: phone, password: "12345678" })).status).toBe(401);
  expect((await signIn(service, { account: phone, password: "87654321" })).identity).toEqual(identity);
});

test("a shop that is asked for twice is opened once", async () => {
  const ask = await signIn(await serviceForTest(), neighbour);
  // Both requests start before either is awaited. A list of 2 is the one seeded shop plus one new
  // one; opening twice would make it 3.
  const opened = [1, 2].map(() => ask("POST /auth/shops", { shopName: "新店", address: "南街 1 号" }));
  const [first, second] = (await Promise.all(opened)).map(({ body }) => body);
  expect([second.shopId, second.shops.length]).toEqual([first.shopId, 2]);
});
