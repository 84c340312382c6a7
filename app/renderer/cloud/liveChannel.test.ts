import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { WebSocket } from "ws";
import { prepareWindow, signIn } from "../../../tests/support/device";
import { DEMO_ACCOUNTS } from "../../../tools/service/seed";
import { type RunningService, startService } from "../../../tools/service/service";

let service: RunningService;
let heard: number[];
/** The sockets that the window has opened, oldest first. */
let sockets: { messages: string[]; isClosed: boolean }[];
let stop = () => {};

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

beforeEach(() => {
  heard = [];
  sockets = [];
  service.silenceLive({ silent: false });
  service.forgetRequests();
});
afterEach(() => {
  stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

class CountedSocket extends WebSocket {
  constructor(url: string) {
    super(url);
    const seen = { messages: [] as string[], isClosed: false };
    sockets.push(seen);
    this.on("message", (data) => seen.messages.push(JSON.parse(String(data)).type));
    this.on("close", () => {
      seen.isClosed = true;
    });
    this.on("error", () => {});
  }
}

/** Opens a signed-in window whose clock stands still, while the service lives in real time. */
async function openWindow() {
  prepareWindow(service.url);
  vi.stubGlobal("WebSocket", CountedSocket);
  await signIn(DEMO_ACCOUNTS.neighbour);
  const { startLiveSync, stopLiveSync } = await import("./liveChannel");
  stop = stopLiveSync;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval", "Date"] });
  return { stopLiveSync, start: () => startLiveSync((revision) => heard.push(revision)) };
}

/** Lets real time pass until it is so. */
async function until(condition: () => boolean) {
  while (!condition()) await new Promise(setImmediate);
}

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

test("a burst of changes is told once, with the newest revision", async () => {
  const { start } = await openWindow();
  start();
  await until(() => sockets[0]?.messages.length === 1);
  await pass(300);
  const revision = heard[0] ?? 0;
  for (const id of ["a", "b", "c"]) service.changeRecord({ ...shop(), entity: "customers", id, data: {} });
  await until(() => sockets[0]?.messages.length === 4);
  await pass(299);
  expect(heard).toEqual([revision]);
  await pass(1);
  expect(heard).toEqual([revision, revision + 3]);
});

const shop = () => ({ shopId: service.shopsOf({ account: DEMO_ACCOUNTS.neighbour.account })[0]?.shopId });

test("a socket that falls silent is replaced", async () => {
  const { start } = await openWindow();
  start();
  await until(() => sockets[0]?.messages.length === 1);
  await pass(90_000);
  expect(sockets).toHaveLength(1);
  await pass(31_000);
  await until(() => sockets[1]?.messages.length === 1);
});

test("a socket that never gets ready is replaced after 8 seconds", async () => {
  service.silenceLive();
  const { start } = await openWindow();
  start();
  await until(() => sockets.length === 1);
  await pass(8_000);
  await until(() => sockets[0]?.isClosed === true);
  service.silenceLive({ silent: false });
  await pass(1_000);
  await until(() => sockets[1]?.messages.length === 1);
});

test("an expired token is renewed before the next attempt", async () => {
  const { start } = await openWindow();
  service.expireTokens();
  start();
  await until(() => sockets[0]?.isClosed === true);
  await pass(1_000);
  await until(() => sockets[1]?.messages.length === 1);
  expect(sockets.map(({ messages }) => messages)).toEqual([["auth_error"], ["ready"]]);
  expect(service.requests({ path: "/auth/refresh" })).toHaveLength(1);
});

test("a revoked sign-in ends the channel", async () => {
  const { start } = await openWindow();
  start();
  await until(() => sockets[0]?.messages.length === 1);
  service.revokeSessions();
  await until(() => sockets[0]?.isClosed === true);
  await pass(120_000);
  expect(sockets).toHaveLength(1);
});

test("failed attempts come ever more rarely, until the network returns", async () => {
  const { start, stopLiveSync } = await openWindow();
  const attempts: number[] = [];
  vi.stubGlobal(
    "WebSocket",
    class {
      onclose?: () => void;
      constructor() {
        attempts.push(Date.now());
        queueMicrotask(() => this.onclose?.());
      }
      close() {}
    },
  );
  start();
  await pass(100_000);
  expect(waits()).toEqual([1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]);
  // Requests still pass: the shop's changes must not be missed for hours.
  await until(() => heard.includes(Number.POSITIVE_INFINITY));

  attempts.length = 0;
  window.dispatchEvent(new Event("online"));
  await pass(3_000);
  expect(waits()).toEqual([1000, 2000]);

  stopLiveSync();
  await pass(60_000);
  expect([attempts.length, vi.getTimerCount()]).toEqual([3, 0]);

  function waits() {
    return attempts.slice(1).map((at, index) => at - (attempts[index] ?? 0));
  }
});
