import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { newComputer, prepareWindow } from "../../../tests/support/device";

const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2025, 5, 8, 23, 59) });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function openWindow(computer = newComputer()) {
  prepareWindow("http://127.0.0.1:9/api", computer);
  return { ...(await import("./release")), ...(await import("./editionRelease")) };
}

const answer = (more: object = {}) => ({
  latest: { version: "1.48.0", notes: ["更快"] },
  policy: { force: true, minVersion: "1.48.0" },
  banner: { enabled: true, id: "b1", level: "warn", text: "明晚维护" },
  ...more,
});
const replyWith = (body: unknown) =>
  vi.stubGlobal(
    "fetch",
    vi.fn(async () => Response.json(body)),
  );

describe("the service's answer", () => {
  test.each([null, "维护中", {}, { latest: { version: 2 } }, { latest: null }])("%j says nothing", async (body) => {
    const { fetchLatestRelease } = await openWindow();
    replyWith(body);
    expect(await fetchLatestRelease()).toBeNull();
  });

  test("may lack any other member", async () => {
    const { fetchLatestRelease, getDownloadUrl, getReleaseState, readReleaseCache, writeReleaseCache } =
      await openWindow();
    replyWith({ latest: { version: "1.48.0" } });
    const info = await fetchLatestRelease();
    if (!info) throw new Error("no answer");
    writeReleaseCache(info, 5);
    expect(readReleaseCache()).toEqual({ at: 5, info });
    expect(getReleaseState(info, Date.now())).toMatchObject({ updateAvailable: true, mustForce: false, notes: [] });
    expect(getDownloadUrl(info)).toMatch(/^https:/);
  });

  test.each([
    ["fresh", answer(), 6 * DAY_MS, true],
    ["older than a week", answer(), 8 * DAY_MS, false],
    ["from tomorrow on", answer({ policy: { force: true, minVersion: "1.48.0", forceAt: "2025-06-09" } }), 0, false],
    [
      "from tomorrow on, which it is for the service",
      answer({
        policy: { force: true, minVersion: "1.48.0", forceAt: "2025-06-09" },
        serverTime: new Date(2025, 5, 9, 0, 1).toISOString(),
      }),
      0,
      true,
    ],
    ["without a lowest version", answer({ policy: { force: true } }), 0, false],
    ["for older versions only", answer({ policy: { force: true, minVersion: "1.47.0" } }), 0, false],
  ])("a forced upgrade %s", async (_, body, age, mustForce) => {
    const { fetchLatestRelease, getReleaseState } = await openWindow();
    replyWith(body);
    expect(getReleaseState(await fetchLatestRelease(), Date.now() - age).mustForce).toBe(mustForce);
  });

  test("a banner shows until it is closed; without an update only when it leads somewhere", async () => {
    const { dismissReleaseBanner, fetchLatestRelease, getReleaseState } = await openWindow();
    const isVisible = async (body: object) => {
      replyWith(body);
      return getReleaseState(await fetchLatestRelease(), 0).bannerVisible;
    };
    const banner = { enabled: true, id: "", text: "明晚维护" };
    const current = { version: "1.47.0" };
    expect([
      await isVisible(answer()),
      await isVisible(answer({ latest: current, banner })),
      await isVisible(answer({ latest: current, banner: { ...banner, url: "https://x" } })),
    ]).toEqual([true, false, true]);
    dismissReleaseBanner("");
    expect([await isVisible(answer({ banner })), await isVisible(answer())]).toEqual([false, true]);
  });

  test("the reminder of a version comes back after a week", async () => {
    const { isReleaseRemindDue, markReleaseReminded } = await openWindow();
    expect(isReleaseRemindDue("1.48.0")).toBe(true);
    markReleaseReminded("1.48.0");
    vi.advanceTimersByTime(7 * DAY_MS);
    expect([isReleaseRemindDue("1.48.0"), isReleaseRemindDue("1.49.0")]).toEqual([false, true]);
    vi.advanceTimersByTime(1);
    expect(isReleaseRemindDue("1.48.0")).toBe(true);
  });
});

test("a local edition looks at its release file every six hours and falls back to what it read last", async () => {
  const { fetchEditionRelease, getEditionReleaseState } = await openWindow();
  replyWith({ version: "1.48.0", download: "https://x/setup.exe" });
  const found = await fetchEditionRelease();
  expect(getEditionReleaseState(found)).toMatchObject({ updateAvailable: true, downloadUrl: "https://x/setup.exe" });

  replyWith({ version: "1.49.0" });
  vi.advanceTimersByTime(5 * HOUR_MS);
  expect(await fetchEditionRelease()).toEqual(found);
  expect((await fetchEditionRelease(true))?.version).toBe("1.49.0");

  vi.advanceTimersByTime(7 * HOUR_MS);
  vi.stubGlobal("fetch", async () => new Response("", { status: 404 }));
  expect((await fetchEditionRelease())?.version).toBe("1.49.0");
});
