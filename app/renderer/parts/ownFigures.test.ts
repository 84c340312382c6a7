import { afterEach, expect, test } from "vitest";
import { setPrivacyEnabled } from "../ui/privacy";
import { readableSums } from "./ownFigures";

afterEach(() => setPrivacyEnabled(true));

test("staff export profits only where the pages show them, too", () => {
  const clerk = { can: () => true, isOwner: false };
  expect([readableSums(clerk).profit, readableSums({ ...clerk, isOwner: true }).profit]).toEqual([false, true]);
  setPrivacyEnabled(false);
  expect(readableSums(clerk).profit).toBe(true);
  expect(readableSums({ can: (cap) => cap !== "viewProfit", isOwner: false }).profit).toBe(false);
});
