import { afterEach, expect, test, vi } from "vitest";
import { clearPrivacyPin, setPrivacyEnabled, setPrivacyPin } from "../ui/privacy";
import { readableSums } from "./ownFigures";

afterEach(() => {
  setPrivacyEnabled(true);
  clearPrivacyPin();
});

test("staff export profits only where the pages show them, too", () => {
  const clerk = { can: () => true, isOwner: false };
  expect([readableSums(clerk).profit, readableSums({ ...clerk, isOwner: true }).profit]).toEqual([false, true]);
  setPrivacyEnabled(false);
  expect(readableSums(clerk).profit).toBe(true);
  expect(readableSums({ can: (cap) => cap !== "viewProfit", isOwner: false }).profit).toBe(false);
});

test("a view password keeps profits out of the owner's exports until it is given", async () => {
  vi.stubGlobal("localStorage", { setItem() {} });
  const owner = { can: () => true, isOwner: true };
  expect(await setPrivacyPin("246810")).toEqual({ ok: true });
  expect(readableSums(owner).profit).toBe(false);
  setPrivacyEnabled(false);
  expect(readableSums(owner).profit).toBe(true);
});
