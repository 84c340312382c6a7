/*
 * Fixes the exact text and hash of canonical JSON, since a change in either would no longer match
 * checksums already stored.
 */
import { expect, test } from "vitest";
import { canonicalJson, hashCanonicalJson } from "./canonicalJson";

// Objects list 9 before 10 whatever the order of insertion, so the case with digit keys passes
// only through `write`, which joins the members itself.
test.each<[string, unknown, string]>([
  ["keys are sorted at every depth, lists are not", { b: 1, a: [{ d: 1, c: 2 }, 0] }, '{"a":[{"c":2,"d":1},0],"b":1}'],
  [
    "keys sort by code unit, also those of digits",
    { 9: 1, 10: 2, é: 3, Z: 4, a: 5 },
    '{"10":2,"9":1,"Z":4,"a":5,"é":3}',
  ],
  [
    "nothing is left out of objects and null in lists",
    { a: undefined, b: [undefined, Number.NaN] },
    '{"b":[null,null]}',
  ],
  ["texts keep their characters", { 名: '张"三\n' }, '{"名":"张\\"三\\n"}'],
  ["numbers are as short as they can be", [1.0, 0.1 + 0.2, 1e21, -0], "[1,0.30000000000000004,1e+21,0]"],
])("%s", (_case, value, text) => {
  expect(canonicalJson(value)).toBe(text);
});

test("the hash is the one that other programs compute over the same text", async () => {
  // printf '{"a":"中","b":1}' | sha256sum
  expect(await hashCanonicalJson({ b: 1, a: "中" })).toBe(
    "d8158d9a7acf211407d1309876015fc6e69f13b7dd8126a571e429ddce565911",
  );
});
