import { expect, test } from "vitest";
import { shopDisplayName } from "./shopName";

test.each([
  ["晨光图文 ", " 旗舰店", "晨光图文（旗舰店）"],
  ["快印店", "快印店", "快印店"],
  ["晨光图文（高新店）", "高新店", "晨光图文（高新店）"],
  ["晨光图文", "", "晨光图文"],
  ["", "高新店", "（高新店）"],
])("%j with the branch %j is called %s", (storeName, branchName, name) => {
  expect(shopDisplayName({ storeName, branchName })).toBe(name);
});
