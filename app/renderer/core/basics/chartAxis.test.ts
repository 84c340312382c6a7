import { expect, test } from "vitest";
import { formatAxisTick, niceAxisMax } from "./chartAxis";

test.each([
  [-5, ["0", "1", "2", "3"]],
  [0, ["0", "1", "2", "3"]],
  [11, ["0", "4", "8", "12"]],
  [100, ["0", "40", "80", "120"]],
  [1234, ["0", "500", "1000", "1500"]],
  [30_000, ["0", "1万", "2万", "3万"]],
  [70_000, ["0", "2.5万", "5万", "7.5万"]],
  [1_066_000, ["0", "40万", "80万", "120万"]],
])("an axis for %d counts in round steps", (value, ticks) => {
  const top = niceAxisMax(value);
  expect([0, 1, 2, 3].map((third) => formatAxisTick((top * third) / 3))).toEqual(ticks);
});
