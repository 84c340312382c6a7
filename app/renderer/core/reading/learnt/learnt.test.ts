/*
 * Runs whole typed sentences through `readSentence` with one small shop and hands the pieces to
 * the functions that judge talk, names and wishes. What they answer rests on learnt weights as
 * well as on rules, so new weights can change a result here while the code stays the same.
 */
import { expect, test } from "vitest";
import { readSentence } from "../readSentence";
import { findNewcomers, rolesIn, withoutTalk } from "./roles";
import { wantsOf } from "./wants";

const shop = { customerNames: ["启明小学", "李姐面馆"], colleagueNames: ["王芳"] };
const read = (text: string) => readSentence(text, shop).pieces;

test.each([
  ["下雨天没什么人，刚进来个小伙子找工作，要证件照两份", "要证件照两份"],
  // The day and the customer are told there alone.
  ["上周五李姐面馆的人来了，说生意好，宣传单还剩多少没付", /^上周五李姐面馆.*宣传单还剩多少没付$/],
  ["以前一单能做两千，现在不行了，上个月平均一单多少钱", /^[^\d两]*上个月平均一单多少钱$/],
  ["A4黑白打印20张，装订成两本", "A4黑白打印20张,装订成两本"],
])("%s without its talk", (text, rest) => {
  // The pieces hold lower-case text, so A4 is expected as a4.
  expect(withoutTalk(read(text)).rest).toEqual(
    typeof rest === "string" ? rest.toLowerCase() : expect.stringMatching(rest),
  );
});

test("a name is found whole, with how sure that is", () => {
  const [who, ...others] = rolesIn(read("402的租客打黑白A4 16张"));
  expect([who?.role, who?.text, others]).toEqual(["who", "402的租客", []]);
  // A part is only as sure as its least sure character, and one joined from beside needs more than
  // 0.25.
  expect(who?.sure).toBeGreaterThan(0.25);
});

test.each([
  ["豆豆妈妈 证件照2份", ["豆豆妈妈"]],
  ["王师傅彩打20张A3单面", ["王师傅"]],
  ["王芳姐让我开一单，定制U盘六个，客人下星期一来拿", []],
  ["A4复印纸十包，送东门店", []],
])("%s is for newcomers: %s", (typed, names) => {
  expect(findNewcomers({ typed, pieces: read(typed) })).toEqual(names);
});

test.each([
  ["给启明小学做横幅两条", "order"],
  ["启明小学还欠多少", "ask"],
  ["在哪里改单价", "how"],
  ["中午吃饭花了48", "spent"],
  ["启明小学昨天转了500过来", "received"],
  ["李姐面馆充值1000，存着慢慢用", "topped"],
  ["李娜预存500", "topped"],
])("%s wants: %s", (text, want) => {
  // Highest chance first; with no wants at all `likeliest` is undefined and the comparison fails.
  const [[likeliest] = []] = [...wantsOf(read(text))].sort(([, one], [, other]) => other - one);
  expect(likeliest).toBe(want);
});
