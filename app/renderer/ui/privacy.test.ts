import { afterEach, beforeEach, expect, test, vi } from "vitest";

const stored = new Map<string, string>();

/** The module as a new window finds it. */
async function openWindow() {
  vi.resetModules();
  return import("./privacy");
}

beforeEach(() => {
  stored.clear();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => stored.set(key, text),
  });
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("document", new EventTarget());
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test.each([["不是 JSON"], ["null"], ['{"enabled":"false"}'], ['{"enabled":0,"pinHash":7}']])(
  "amounts start covered when the device keeps %s",
  async (text) => {
    stored.set("velmora.privacy.v1", text);
    const privacy = await openWindow();
    expect(privacy.isPrivacyRevealed()).toBe(false);
    expect(privacy.hasPrivacyPin()).toBe(false);
  },
);

test("amounts stay uncovered for a second at least, and every listener hears of both ends", async () => {
  const privacy = await openWindow();
  const heard = vi.fn(() => privacy.isPrivacyRevealed());
  const leave = privacy.subscribePrivacy(heard);
  privacy.revealPrivacy(500);
  vi.advanceTimersByTime(999);
  expect(privacy.isPrivacyRevealed()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(heard.mock.results.map(({ value }) => value)).toEqual([true, false]);
  leave();
});

test("after five wrong view passwords the right one has to wait, in the next window too", async () => {
  const privacy = await openWindow();
  await privacy.setPrivacyPin("246810");
  for (let time = 0; time < 5; time++) {
    expect(await privacy.tryPrivacyPin("000000")).toEqual({ isRight: false, lockedMs: 0 });
  }
  const next = await openWindow();
  expect(await next.tryPrivacyPin("246810")).toEqual({ isRight: false, lockedMs: 15 * 60_000 });
  vi.advanceTimersByTime(15 * 60_000);
  expect(await next.tryPrivacyPin("246810")).toMatchObject({ isRight: true });

  for (let time = 0; time < 5; time++) await next.tryPrivacyPin("000000");
  await next.setPrivacyPin("135790");
  expect(await next.tryPrivacyPin("135790")).toMatchObject({ isRight: true });
});

test("masking switched off and on again starts covered", async () => {
  const privacy = await openWindow();
  privacy.revealPrivacy(60_000);
  privacy.setPrivacyEnabled(false);
  expect(privacy.isPrivacyRevealed()).toBe(true);
  privacy.setPrivacyEnabled(true);
  expect(privacy.isPrivacyRevealed()).toBe(false);
});

test("a view password that the computer cannot keep is refused, and the one before holds", async () => {
  const privacy = await openWindow();
  await privacy.setPrivacyPin("246810");
  vi.stubGlobal("localStorage", {
    getItem: () => null,
    setItem() {
      throw new DOMException("full", "QuotaExceededError");
    },
  });
  expect(await privacy.setPrivacyPin("135790")).toMatchObject({ ok: false });
  expect(await privacy.verifyPrivacyPin("246810")).toBe(true);
});

test("the view password outlives the window, but is not kept as such", async () => {
  const before = await openWindow();
  expect(await before.setPrivacyPin("12345")).toEqual({ ok: false, error: "查看密码必须是 6 位数字" });
  expect(await before.setPrivacyPin("１２３４５６")).toMatchObject({ ok: false });
  expect(await before.setPrivacyPin("246810")).toEqual({ ok: true });
  expect([...stored.values()].join()).not.toContain("246810");

  const after = await openWindow();
  expect(await after.verifyPrivacyPin("246810")).toBe(true);
  expect(await after.verifyPrivacyPin("246811")).toBe(false);
  after.clearPrivacyPin();
  expect(await after.verifyPrivacyPin("246810")).toBe(false);
});
