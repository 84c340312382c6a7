import { expect, test } from "vitest";
import { closestMatches, editDistance, fixTypos, mayBeOneName } from "./typo";

test.each([
  ["画侧骑码钉，复莫", "画册骑马订，覆膜"],
  ["压克力灯相和雪浮板", "亚克力灯箱和雪弗板"],
  ["kt 版、KT坂、Kt版", "KT板、KT板、KT板"],
  ["帐号的帐单", "帐号的账单"],
  ["覆膜过塑", "覆膜过塑"],
  ["客护尾宽，90成60", "客户尾款，90乘60"],
  ["水店费，彩应", "水电费，彩印"],
  ["签多小，在来两面进旗", "欠多少，再来两面锦旗"],
])("%s means %s", (written, meant) => {
  expect(fixTypos(written)).toBe(meant);
});

test.each([
  ["", "", 0],
  ["", "图文", 2],
  ["图文", "", 2],
  ["北京图文", "北京图文", 0],
  ["北京图文", "北京晨光图文", 2],
  ["北京图文", "南京图文", 1],
  ["abcdef", "azced", 3],
])("from '%s' to '%s' it takes %i edits", (a, b, edits) => {
  expect(editDistance(a, b)).toBe(edits);
});

test.each([
  ["too short to tell", "晨光", ["晨光", "晨光图文"], []],
  [
    "all that are one edit away, once each",
    "晨光图文",
    ["辰光图文", "晨光图", "辰光图文", "启明小学"],
    ["辰光图文", "晨光图"],
  ],
  ["the same name before a similar one", "kt版 图文", ["KD板图文", "KT板图文", "KT板图文"], ["KT板图文"]],
  ["nothing that is further away", "晨光图文", ["晨曦文印"], []],
])("closest names: %s", (_, text, candidates, matches) => {
  expect(closestMatches(text, candidates)).toEqual(matches);
});

test.each([
  ["市一小", "市第一小学", true],
  ["金辉广告公司", "金晖广告公司", true],
  ["三年1班", "三年2班", false],
  ["东门小学", "西门中学", false],
])("whether %s and %s may be one customer", (a, b, expected) => {
  expect([mayBeOneName(a, b), mayBeOneName(b, a)]).toEqual([expected, expected]);
});
