import { afterEach, expect, test } from "vitest";
import { setPrivacyEnabled } from "../ui/privacy";
import { exportedFigures } from "./ownFigures";

afterEach(() => setPrivacyEnabled(true));

test("staff export profits only where the pages show them, too", () => {
  const clerk = { can: () => true, isOwner: false };
  expect([exportedFigures(clerk), exportedFigures({ ...clerk, isOwner: true })]).toEqual([
    [true, true, false],
    [true, true, true],
  ]);
  setPrivacyEnabled(false);
  expect(exportedFigures(clerk)).toEqual([true, true, true]);
  expect(exportedFigures({ can: (cap) => cap !== "viewProfit", isOwner: false })).toEqual([true, true, false]);
});
