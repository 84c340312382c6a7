import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { describe, expect, test, vi } from "vitest";
import { newComputer, prepareWindow, signIn } from "../../../tests/support/device";
import { serviceForFile } from "../../../tests/support/fileService";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";

const { neighbour, owner } = DEMO_ACCOUNTS;

const service = await serviceForFile();

async function openWindow(computer = newComputer()) {
  prepareWindow(service.url, computer);
  return { ...(await import("./client")), ...(await import("./exchange")), ...(await import("./session")) };
}

const refreshes = () => service.requests({ path: "/auth/refresh" }).length;

describe("tokens", () => {
  test("ten calls with an expired token share one refresh and all succeed", async () => {
    const { cloudRequest } = await openWindow();
    await signIn(neighbour);
    service.expireTokens();
    const answers = await Promise.all(Array.from({ length: 10 }, () => cloudRequest("GET", "/shop")));
    expect(answers).toEqual(answers.map(() => expect.objectContaining({ name: "隔壁快印" })));
    expect(refreshes()).toBe(1);
  });

  test("a call whose refusal comes after the refresh is only repeated", async () => {
    const { cloudRequest } = await openWindow();
    await signIn(neighbour);
    service.expireTokens();
    service.answerNext({ path: "/staff", status: 401, delayMs: 100 });
    await Promise.all([cloudRequest("GET", "/staff"), cloudRequest("GET", "/shop")]);
    expect(refreshes()).toBe(1);
  });

  test("a reloaded window goes on with the stored refresh token", async () => {
    const computer = newComputer();
    await openWindow(computer);
    await signIn(neighbour);
    service.forgetRequests();

    const { cloudRequest } = await openWindow(computer);
    await cloudRequest("GET", "/shop");
    expect(service.requests().map(({ path, authorized, status }) => [path, authorized, status])).toEqual([
      ["/shop", false, 401],
      ["/auth/refresh", false, 200],
      ["/shop", true, 200],
    ]);
  });

  test.each([
    ["status 400", { status: 400 }, 401, false],
    ["status 401", { status: 401 }, 401, false],
    ["status 403", { status: 403 }, 401, false],
    ["success without tokens", { status: 200, body: {} }, 401, false],
    ["status 404", { status: 404 }, 401, true],
    ["status 429", { status: 429 }, 429, true],
    ["status 503", { status: 503 }, 503, true],
    ["no answer", { drop: "before" as const }, 0, true],
  ])("a refresh answered with %s", async (_, answer, status, staysSignedIn) => {
    const { cloudRequest, hasRefreshToken } = await openWindow();
    await signIn(neighbour);
    service.expireTokens();
    service.answerNext({ path: "/auth/refresh", ...answer });
    await expect(cloudRequest("GET", "/shop")).rejects.toMatchObject({ name: "CloudError", status });
    expect(hasRefreshToken()).toBe(staysSignedIn);
  });

  test("a second refusal is final, and so is one without a token", async () => {
    const { cloudRequest } = await openWindow();
    await signIn(neighbour);
    service.answerNext({ path: "/shop", status: 401, times: 3 });
    await expect(cloudRequest("GET", "/shop")).rejects.toMatchObject({ status: 401, code: "http_401" });
    await expect(cloudRequest("GET", "/shop", undefined, { auth: false })).rejects.toMatchObject({ status: 401 });
    expect(refreshes()).toBe(1);
  });
});

describe("work of a sign-in that is over", () => {
  test("is neither repeated in the next shop nor answered", async () => {
    const { cloudRequest, getAccessToken } = await openWindow();
    const [first, second] = service.shopsOf({ account: owner.account });
    await signIn(owner, first?.shopId);
    service.answerNext({ path: "/shop", delayMs: 150 });
    service.answerNext({ path: "/sync/push", delayMs: 150, status: 401 });
    const running = Promise.allSettled([
      cloudRequest("GET", "/shop"),
      cloudRequest("POST", "/sync/push", {
        ops: [{ entity: "customers", id: "c1", op: "upsert", version: 0, data: {} }],
      }),
    ]);
    await signIn(owner, second?.shopId);
    const token = getAccessToken();

    const cancelled = { status: "rejected", reason: expect.objectContaining({ code: "cancelled" }) };
    expect(await running).toEqual([cancelled, cancelled]);
    expect(service.records({ shopId: second?.shopId })).toEqual([]);
    expect([refreshes(), getAccessToken()]).toEqual([0, token]);
  });

  test("cannot replace or forget the tokens of the next one", async () => {
    const { cloudRequest, getAccessToken } = await openWindow();
    await signIn(neighbour);
    service.expireTokens();
    service.answerNext({ path: "/auth/refresh", delayMs: 150, status: 401 });
    const running = cloudRequest("GET", "/shop");
    running.catch(() => {});
    await expect.poll(() => refreshes()).toBe(1);

    await signIn(owner, service.shopsOf({ account: owner.account })[0]?.shopId);
    const token = getAccessToken();
    await expect(running).rejects.toMatchObject({ code: "cancelled" });
    expect(getAccessToken()).toBe(token);
    expect(await cloudRequest("GET", "/shop")).toMatchObject({ name: "晨光图文" });
  });
});

describe("answers", () => {
  test("without an answer in time the client counts as offline until the next one", async () => {
    const { cloudRequest, checkServerHealth, getConnectionStatus } = await openWindow();
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    service.answerNext({ path: "/images/large", delayMs: 3_000 });
    const picture = expect(cloudRequest("GET", "/images/large", undefined, { auth: false })).rejects.toThrow(
      "等待超时",
    );
    await vi.advanceTimersByTimeAsync(20_000);
    await picture;
    service.answerNext({ path: "/release/latest", delayMs: 3_000 });
    const late = cloudRequest("GET", "/release/latest", undefined, { auth: false });
    const failure = expect(late).rejects.toMatchObject({
      isNetwork: true,
      code: "network_error",
      message: "连不上服务器：等待超时",
    });
    expect(getConnectionStatus()).toEqual({ online: true, busy: true, lastOkAt: 0 });
    await vi.advanceTimersByTimeAsync(20_000);
    await failure;
    expect(getConnectionStatus()).toEqual({ online: false, busy: false, lastOkAt: 0 });

    service.answerNext({ path: "/health", status: 503 });
    expect(await checkServerHealth()).toBe(true);
    expect(getConnectionStatus()).toEqual({ online: true, busy: false, lastOkAt: expect.any(Number) });
  });

  test("a cancelled call says so and leaves the connection state alone", async () => {
    const { cloudRequest, isOnline } = await openWindow();
    const cancel = new AbortController();
    service.answerNext({ path: "/health", delayMs: 200 });
    const running = cloudRequest("GET", "/health", undefined, { auth: false, signal: cancel.signal });
    await expect.poll(() => service.requests()).toHaveLength(1);
    cancel.abort();
    await expect(running).rejects.toMatchObject({ code: "cancelled", message: "已取消" });
    expect(isOnline()).toBe(true);
  });

  test.each([
    [{ status: 500 }, { status: 500, code: "http_500", message: "请求失败" }],
    [
      { status: 409, body: { error: "shop_required", message: "请选择店铺", details: { shops: [1] } } },
      { status: 409, code: "shop_required", message: "请选择店铺", details: { shops: [1] } },
    ],
  ])("a refusal %o becomes an error for the user", async (answer, error) => {
    const { cloudRequest } = await openWindow();
    service.answerNext({ path: "/health", ...answer });
    await expect(cloudRequest("GET", "/health", undefined, { auth: false })).rejects.toMatchObject(error);
  });

  test.each([
    ["is missing", {}],
    ["is empty", { devices: null }],
  ])("an answer whose list %s is not the service's, and ends no page", async (_, body) => {
    await openWindow();
    await signIn(neighbour);
    const { listStaffDevices } = await import("./serverOperations");
    service.answerNext({ path: "/staff/devices", status: 200, body });
    await expect(listStaffDevices()).rejects.toThrow("服务没有正确回答，请检查网络");
  });

  test("pictures come as data addresses, their refusals in words", async () => {
    const { fetchDataUrl } = await openWindow();
    await signIn(neighbour);
    const { uploadCloudImage } = await import("./serverOperations");
    const data = btoa("\u0089PNG\u0000".repeat(20_000));
    await uploadCloudImage({ id: "img_1", data, mime: "image/png", width: 1, height: 0 });
    expect(await fetchDataUrl("/images/img_1")).toBe(`data:image/png;base64,${data}`);
    service.answerNext({ path: "/images/img_2", status: 404, body: { error: "gone", message: "图片不存在" } });
    await expect(fetchDataUrl("/images/img_2")).rejects.toMatchObject({ code: "gone", message: "图片不存在" });
  });
});

test("a password goes to no other host that an answer names", async () => {
  const forwarder = createServer((_, answer) => {
    answer.writeHead(307, { Location: `${service.url}/auth/login` }).end();
  });
  await new Promise<void>((resolve) => forwarder.listen(0, "127.0.0.1", resolve));
  prepareWindow(`http://127.0.0.1:${(forwarder.address() as AddressInfo).port}`);
  await expect(signIn(neighbour)).rejects.toMatchObject({ isNetwork: true });
  expect(service.requests()).toEqual([]);
  forwarder.close();
});

test("local editions send nothing", async () => {
  vi.stubGlobal("__EDITION__", "standalone");
  const { checkServerHealth, cloudRequest, getConnectionStatus } = await openWindow();
  const { askAiHelp } = await import("./ai/aiOperations");
  await expect(cloudRequest("GET", "/health")).rejects.toMatchObject({ code: "edition_not_allowed", isNetwork: true });
  await expect(askAiHelp({})).rejects.toMatchObject({ code: "local_mode" });
  expect([await checkServerHealth(), service.requests().length]).toEqual([false, 0]);
  expect(getConnectionStatus()).toEqual({ online: true, busy: false, lastOkAt: 0 });
});
