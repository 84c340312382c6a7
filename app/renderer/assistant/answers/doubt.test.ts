/*
 * Sentences are typed as a user would and read by the real reader, then paired with a small
 * made-up reply and passed through withDoubt. Only what that step adds to the answer is compared,
 * so one table lists misread sentences with the exact warning and the other lists right readings
 * that must stay without one.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../core/reading/readSentence";
import { replyWith } from "./aiAnswers";
import type { AssistantReply } from "./assistantReply";
import { withDoubt } from "./doubt";

const line = { name: "KT板" };
/**
 * Only the number of items counts here, so one shared line object fills the whole draft.
 */
const order = (lines: number) => ({ orderDraft: { items: Array(lines).fill(line) } }) as Partial<AssistantReply>;
const spending = { expenseDraft: { amount: 2 } } as Partial<AssistantReply>;
const list = (describe: string) => ({ result: { describe } }) as Partial<AssistantReply>;

const doubtAbout = (typed: string, reply: Partial<AssistantReply>) => {
  const { answer } = withDoubt(readSentence(typed, { customerNames: ["启明小学"] }), {
    ...replyWith("好的"),
    ...reply,
  });
  // An untouched reply comes out as an empty text, which the second table expects.
  return answer.replace(/^好的\n?/, "").replaceAll("**", "");
};

test.each<[string, Partial<AssistantReply>, string]>([
  ["侄女结婚的迎宾牌，KT板一米二乘八十公分，两块", spending, "这句听起来也像要开单或报价，请核对。"],
  ["不干胶标签要300张", order(2), "听起来只有一样东西，这里却有 2 项，请核对。"],
  ["哪些客户还没付钱", list("日常支出 · 全部"), "查的是「日常支出 · 全部」，请看一下是不是你要问的。"],
])("%s: what was made of it is doubted", (typed, reply, doubt) => {
  expect(doubtAbout(typed, reply)).toBe(doubt);
});

test.each<[string, Partial<AssistantReply>]>([
  ["启明小学要KT板两块，60乘90的", order(1)],
  ["名片5盒，海报10张", order(2)],
  ["锦旗2个，横幅3个", order(2)],
  ["今天买胶水花了25", spending],
  ["付给恒丰纸业货款200", { route: "purchases" }],
  ["启明小学还欠多少钱", list("账目单据 · 未结清 · 「启明小学」")],
])("%s: nothing is added to the right answer", (typed, reply) => {
  expect(doubtAbout(typed, reply)).toBe("");
});
