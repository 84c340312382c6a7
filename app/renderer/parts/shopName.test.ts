/*
 * Checks how store and branch names are joined, and where a long name breaks.
 */
import { expect, test } from "vitest";
import { shopDisplayName, signLines } from "./shopName";

test.each([
  ["晨光图文 ", " 旗舰店", "晨光图文（旗舰店）"],
  ["快印店", "快印店", "快印店"],
  ["晨光图文（高新店）", "高新店", "晨光图文（高新店）"],
  ["晨光图文", "", "晨光图文"],
  ["", "高新店", "（高新店）"],
])("%j with the branch %j is called %s", (storeName, branchName, name) => {
  expect(shopDisplayName({ storeName, branchName })).toBe(name);
});

// Twelve characters exceed the limit of nine and split six and six; the last name is longer but
// has blanks, so it stays whole.
test.each([
  ["晨光图文", ["晨光图文"]],
  ["晨光图文快印广告有限公司", ["晨光图文快印", "广告有限公司"]],
  ["Sunny Print 图文快印中心", ["Sunny Print 图文快印中心"]],
])("the sign breaks %j into %j", (name, lines) => {
  expect(signLines(name)).toEqual(lines);
});
