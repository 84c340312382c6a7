/*
 * Plays short conversations against a session memory and compares what is left in it. The memory
 * is changed in place, so the order of calls within a test matters, and each test creates its own.
 * The context is compared as parsed JSON, where a key without a value is missing rather than
 * undefined.
 */
import { expect, test } from "vitest";
import { readSentence } from "../../core/reading/readSentence";
import type { AssistantReply } from "./assistantReply";
import { openDrafts } from "./openDrafts";
import type { QuerySpec } from "./querySpec";
import * as memories from "./sessionMemory";

/**
 * With no members the reply counts as "guide", the kind that leaves a task as it is.
 */
const reply = (members: object) =>
  ({ answer: "好", route: "", hint: "", followups: [], source: "local", ...members }) as AssistantReply;
const query = (members: Partial<QuerySpec>): QuerySpec => ({
  entity: "order",
  conds: [],
  limit: 30,
  sum: [],
  ...members,
});
const draft = (customerName: string, name: string) => ({ customerName, items: [{ name, qty: 2, unit: "盒" }] });

/**
 * An undefined context becomes null here, since JSON.parse takes only text.
 */
const contextOf = (memory: memories.SessionMemory) => JSON.parse(memories.buildSessionContext(memory) ?? "null");

test("keeps what was last worked on until something else is", () => {
  const memory = memories.createSessionMemory("orders");
  expect(contextOf(memory)).toBeNull();
  // The blanks around the name and the list as value are deliberate: the memory has to take the
  // first entry and trim it.
  const named = query({ label: "单据", conds: [{ field: "customerName", op: "in", value: [" 晨光 "] }] });
  memories.updateSessionMemory(memory, reply({ querySpec: named }), "晨光大于 1000.5 的单据");
  memories.updateSessionMemory(memory, reply({}));
  expect(contextOf(memory)).toEqual({
    v: 1,
    page: "orders",
    task: "query",
    customer: "晨光",
    lastQuery: { label: "单据", question: "晨光大于 ＊ 的单据" },
  });
  // This draft names nobody, so 晨光 stays the last customer. The quote after it makes "quote" the
  // task, which drops the order draft.
  memories.updateSessionMemory(memory, reply({ orderDraft: draft("", "名片") }));
  memories.updateSessionMemory(memory, reply({ quoteDraft: draft("学府路小学", "展板") }));
  expect([memory.lastOrderDraft, contextOf(memory).lastDraft]).toEqual([
    null,
    { kind: "quote", customer: "学府路小学", items: ["展板×2盒"] },
  ]);
  memories.clearSessionTask(memory);
  expect(contextOf(memory)).toBeNull();
});

test("a question in between leaves the card to whatever says that it corrects it", () => {
  const memory = memories.createSessionMemory("orders");
  const isOpen = (text: string) => Boolean(openDrafts(memory, readSentence(text)).lastOrderDraft);
  memories.updateSessionMemory(memory, reply({ orderDraft: draft("", "名片") }));
  expect([isOpen("6盒"), isOpen("改成6盒")]).toEqual([true, true]);
  // The task is now "query", but the order draft is still in the memory: only a quote or clearing
  // drops it.
  memories.updateSessionMemory(memory, reply({ querySpec: query({}) }), "王建国欠多少");
  expect([isOpen("6盒"), isOpen("改成6盒")]).toEqual([false, true]);
});

test("leaves the longest parts out of a context that would be too long", () => {
  const memory = memories.createSessionMemory("new");
  memories.updateSessionMemory(memory, reply({ orderDraft: draft("晨光", "名".repeat(1_200)) }));
  expect(contextOf(memory)).toEqual({ v: 1, page: "new", task: "order", customer: "晨光" });
  // Now the customer alone exceeds 1200 characters, so only version, page and task are left.
  memories.updateSessionMemory(memory, reply({ orderDraft: draft("晨".repeat(1_200), "名片") }));
  expect(contextOf(memory)).toEqual({ v: 1, page: "new", task: "order" });
});

test("keeps twelve turns and advises a new conversation after many rounds", () => {
  const memory = memories.createSessionMemory("new");
  // Index 8 is the level after nine questions, index 9 after ten, index 15 after sixteen.
  const levels = Array.from({ length: 16 }, (_, round) => {
    memories.recordUserTurn(memory, `${round} ${"长".repeat(200)}`);
    return memories.sessionNudgeLevel(memory);
  });
  expect([levels[8], levels[9], levels[15]]).toEqual([null, "soft", "strong"]);
  // Of the rounds 0 to 15 the last twelve remain, so the oldest is round 4, cut from 202
  // characters to 160.
  expect([memory.turns.length, memory.turns[0]?.text.length, memory.turns[0]?.text.startsWith("4 ")]).toEqual([
    12,
    160,
    true,
  ]);
});

test.each([
  [" 重新开始吧", true],
  ["我想重新开始", false],
])("whether %j begins another topic", (text, isNew) => {
  expect(memories.isNewTopicPhrase(text)).toBe(isNew);
});
