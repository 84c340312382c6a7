/*
 * Follows drafts from a card into their pages: who may take one in, when the user is asked first,
 * what is noted for the save, and how the owner's decisions come back. `openBefore` builds a real
 * panel on a made-up shop, with a page that takes or refuses whatever it is offered. Questions
 * appear in the panel's view state, so a test starts the action without awaiting it, waits for the
 * question, answers it, and only then awaits the result. The service is played by a stubbed
 * `fetch`, and browser storage by a map.
 */
import "../../../../../tests/support/localDatabase";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { findDraftHandoff } from "../../../cloud/ai/draftHandoffs";
import type { DraftApproval, HarnessDraft } from "../../../cloud/ai/harnessAnswers";
import { keepDraft, listKeptDrafts } from "../../../cloud/ai/keptDrafts";
import { nowDateTime } from "../../../core/basics/dates";
import { readSentence } from "../../../core/reading/readSentence";
import type { Quote } from "../../../core/records/quote";
import { auditEntry } from "../../../core/records/samples/audit";
import { order } from "../../../core/records/samples/order";
import { quote, quoteItem } from "../../../core/records/samples/quote";
import type { OrderDraft } from "../../../extract/drafts/orderDraft";
import { draftAsSaved, type QuoteDraft } from "../../../extract/drafts/quoteDraft";
import { putRecord } from "../../../local/database";
import { actionBus } from "../../../parts/handoff/actionBus";
import { setNavigationBroker } from "../../../parts/navigationBroker";
import type { AppStore } from "../../../state/appStore";
import type { AssistantReply } from "../../answers/assistantReply";
import { answerOtherKind } from "../../answers/intents/draftOfOther";
import { DATA } from "../../answers/query/sampleLedger";
import { approvalOf } from "../blocks/approval";
import { assistantMessage } from "../message";
import { holdDrafts } from "../newConversation";
import { createPanel } from "../panel";
import { createPanelView } from "../panelView";
import { createService } from "../service/service";
import { bringOrderDraft, bringQuoteDraft, closedPageOf } from "./bringToPage";
import { draftsMeant } from "./draftsMeant";
import { notInTalk } from "./keptDrafts";
import { createTaskDrafts } from "./taskDrafts";

/**
 * Shared by the tests and without an approval; those that need one spread it into a copy.
 */
const draft: HarnessDraft = {
  ...{ id: "d1", type: "order", title: "晨光：名片", summary: "2 盒", missing: [] },
  payload: { customerName: "晨光", items: [{ name: "名片", copies: 2, price: 25 }] },
};
const approval = (status: string, shadow = false): DraftApproval => ({ id: "ap1", status, level: "", shadow });
/**
 * The user must be the `currentUser` of `openBefore`, or the lookups would search among someone
 * else's drafts.
 */
const SCOPE = { shopId: "", userId: "usr_1" };

// A new map for each test, so nothing that one has stored is found by the next.
beforeEach(() => {
  const storage = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => void storage.set(key, text),
    removeItem: (key: string) => void storage.delete(key),
  });
  // By default the service answers with an object that holds no approval; tests about decisions
  // put their own answer in its place.
  vi.stubGlobal("fetch", async () => new Response("{}"));
});
// The broker is set for the whole module and outlives a test unless it is removed; the clock that
// one test fakes is given back here too.
afterEach(() => {
  setNavigationBroker(null);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** The panel before order entry, which takes drafts or not. */
function openBefore({ takes }: { takes: boolean }) {
  // Every request is granted, so `bringToPage` goes straight on to handing over the draft and
  // never asks about unsaved work.
  setNavigationBroker({ request: async (route) => ({ ok: true, route }), losesWork: () => false });
  // Stands in for order entry: `takes` is its answer to each draft. What `subscribe` returns is
  // handed out as `leave`, which tests call when they are done.
  const leave = actionBus.subscribe("new", () => takes, ["openDraft", "prefillForm"]);
  const [toast, recordAssistantAudit] = [vi.fn(), vi.fn()];
  // The one right granted is to see customers. Order entry opens without any, while storing a
  // customer needs `manageCustomers` as well.
  const can = (cap: string) => cap === "viewCustomers";
  // The shop and the returned object share these arrays, so what a test pushes later is seen by
  // the panel at once. Replacing an array would not reach it.
  const [orders, quotes]: [object[], Quote[]] = [[], []];
  const lists = { orders, quotes, expenses: [], customers: [] };
  const shop = { toast, recordAssistantAudit, currentUser: { id: "usr_1" }, can, ...lists };
  const app = () => shop as unknown as AppStore;
  const panel = createPanel({ app, page: () => "new", go: () => {}, desktop: true, view: createPanelView() });
  // Opened first, so that a closed panel afterwards proves that it stepped aside.
  panel.view.set({ isOpen: true });
  return {
    ...panel,
    ...createTaskDrafts(panel, createService(panel)),
    toast,
    recordAssistantAudit,
    orders,
    quotes,
    leave,
  };
}

const noted = () => findDraftHandoff(SCOPE, "order");

// The third approval is pending and yet holds nothing up, because it is a shadow: the draft goes
// in, and no approval id is noted with it.
test.each([
  ["nobody has to agree", undefined, undefined],
  ["the owner has agreed", approval("approved"), "ap1"],
  ["the owner is only told", approval("pending", true), undefined],
])("a draft that its page took is noted for the save that follows: %s", async (_, given, approvalId) => {
  const { confirm, conversation, view, leave } = openBefore({ takes: true });
  expect(await confirm({ ...draft, approval: given }, "t1")).toBe(true);
  expect(noted()).toMatchObject({ traceId: "t1", draftId: "d1", diffHash: expect.stringMatching(/^sha256:/) });
  expect(noted()?.approvalId).toBe(approvalId);
  // Only the draft that the owner really decides about is kept; the other two leave nothing in the
  // list.
  expect(listKeptDrafts(SCOPE)).toHaveLength(approvalId ? 1 : 0);
  expect([conversation.state.lastHandoff?.title, view.state.isOpen]).toEqual(["晨光：名片", false]);
  leave();
});

test("leaving the conversation asks for no draft that a page has taken, nor for what was corrected since", async () => {
  const panel = openBefore({ takes: true });
  const leaveQuotes = actionBus.subscribe("quoteEdit", () => true, ["openDraft"]);
  const { conversation, confirm } = panel;
  // True as long as leaving would have to ask about some draft in the messages.
  const asks = () => holdDrafts(conversation.state.messages);
  const order = {
    id: "o1",
    customerName: "晨光",
    items: [{ name: "名片", copies: 2, price: 25 }],
  } as never as OrderDraft;
  // `corrected` has the id of `order` but is an object of its own. `order` itself is never taken
  // in, and still the last check finds nothing to ask about, because the correction has replaced
  // it.
  const [corrected, quote] = [
    { ...order, customerName: "晨光文化" },
    { ...order, title: "晨光 报价" } as never as QuoteDraft,
  ];
  // Drafts are settled by object identity, so the very objects placed in the messages are handed
  // to the pages below; copies would still count as open.
  for (const answer of [{ orderDraft: order }, { orderDraft: corrected }, { quoteDraft: quote }]) {
    conversation.add(assistantMessage("", { answer: answer as AssistantReply }));
  }
  conversation.add(assistantMessage("", { harness: { drafts: [draft] } as never }));
  // One draft is settled at a time: after the order, the quote and the task's draft are open;
  // after the quote, the task's draft; after that, none, and `asks()` turns false.
  expect([await bringOrderDraft(panel, corrected), asks()]).toEqual([true, true]);
  expect([await bringQuoteDraft(panel, quote), asks()]).toEqual([true, true]);
  expect([await confirm(draft, "t1"), asks()]).toEqual([true, false]);
  panel.leave();
  leaveQuotes();
});

test("a draft that may be saved by now is taken again only when the user says so: it would be booked twice", async () => {
  const panel = openBefore({ takes: true });
  // The task is a copy, hence a new object that no page has taken, whatever earlier tests did with
  // the shared draft.
  const [order, task] = [{ id: "o1", customerName: "晨光", items: [] } as never as OrderDraft, { ...draft }];
  const takes = [() => bringOrderDraft(panel, order), () => panel.confirm(task, "t1")];
  // Twice: the form was emptied in between, and nothing is booked.
  for (const take of [...takes, ...takes]) expect(await take()).toBe(true);

  // Only the date is faked. Timers stay real, so the polling of `vi.waitFor` goes on.
  vi.useFakeTimers({ toFake: ["Date"] });
  // Booked after both drafts were taken. A time equal to that of the taking would count too, since
  // `isPerhapsBooked` compares with `>=`.
  panel.orders.push({ createdAt: nowDateTime() });
  for (const take of takes) {
    // The last round proves that the first taking counts. The record is booked at minute 0 and the
    // draft taken again at minute 2; were that time stored instead, the record would be older than
    // it, and minute 3 would bring no question.
    for (const isWanted of [false, true, false]) {
      vi.setSystemTime(Date.now() + 60_000);
      const taken = take();
      await vi.waitFor(() => expect(panel.view.state.question?.title).toBe("这份草稿已经带入过"));
      panel.view.state.question?.answer(isWanted);
      expect(await taken).toBe(isWanted);
    }
  }
  panel.leave();
});

test("an order is made of what a quote said before a colleague changed it only when the user says so", async () => {
  const panel = openBefore({ takes: true });
  const items = [quoteItem({ name: "名片", qty: 20, price: 30, amount: 600 })];
  const saved = quote({ items, totalAmount: 600 });
  panel.quotes.push(saved);
  const lastDraft = draftAsSaved({ items: [], source: "local" }, saved, []);
  // Made from the quote as saved, so the order's `quoted` holds the offer of 20 at 30, which is
  // 600.
  const { orderDraft } = answerOtherKind(readSentence("就按这个开单"), { lastDraft, data: DATA }) ?? {};
  if (!orderDraft) throw new Error("no order");
  // The quote still offers the same, so no question comes up and the draft goes in.
  expect(await bringOrderDraft(panel, orderDraft)).toBe(true);

  // Now 20 at 28, which is 560: the offer differs from `quoted`, and the user is asked. The shop
  // has no orders, so the questions about a second order or a second taking don't come first.
  panel.quotes[0] = { ...saved, items: [{ ...items[0]!, price: 28, amount: 560 }], totalAmount: 560 };
  const taken = bringOrderDraft(panel, orderDraft);
  await vi.waitFor(() => expect(panel.view.state.question?.message).toContain("报价单现在是 560.00 元"));
  panel.view.state.question?.answer(false);
  expect(await taken).toBe(false);
  panel.leave();
});

test("a quote that has its order gets another one only when the user says so, in the same conversation or a new one", async () => {
  const panel = openBefore({ takes: true });
  const items = [quoteItem({ name: "名片", qty: 20, price: 30, amount: 600 })];
  panel.quotes.push(quote({ items, id: "qte_1", code: "BJ2701020001", totalAmount: 600 }));
  panel.orders.push(order({ code: "GD2701030001", quoteId: "qte_1" }));
  const { current: memory } = panel.conversation.memory;
  // Drafts the way the panel does: `draftsMeant` finds the quote by its code, and
  // `answerOtherKind` makes the order of it.
  const draftOrder = () => {
    const sentence = readSentence("把报价单 BJ2701020001 转成订单");
    const { orderDraft } = answerOtherKind(sentence, { ...draftsMeant(panel, sentence), data: DATA }) ?? {};
    if (!orderDraft) throw new Error("no order");
    return orderDraft;
  };
  // null stands for a new conversation, a draft marked as taken for the same one. In the second
  // case `draftsMeant` sets the remembered order aside, since its quote has an order by now, and
  // drafts from the quote again.
  for (const lastOrderDraft of [null, draftOrder()]) {
    Object.assign(memory, { lastOrderDraft, isOrderDraftTaken: lastOrderDraft !== null });
    const taken = bringOrderDraft(panel, draftOrder());
    await vi.waitFor(() => expect(panel.view.state.question?.message).toContain("GD2701030001"));
    // Refused before any page is opened, so `bringOrderDraft` gives false without navigating.
    panel.view.state.question?.answer(false);
    expect(await taken).toBe(false);
  }
  panel.leave();
});

test("an order is made of the saved quote that is named, though another customer was offered the same", () => {
  const panel = openBefore({ takes: true });
  // Both quotes offer exactly the same, so the offer alone can't tell them apart; the quote's id
  // has to.
  const offer = { items: [quoteItem({ name: "名片", qty: 20, price: 30, amount: 600 })], totalAmount: 600 };
  panel.quotes.push(quote({ ...offer, id: "a", code: "BJ2701020001", customerName: "晨光" }));
  panel.quotes.push(quote({ ...offer, id: "b", code: "BJ2701020002", customerName: "蓝天" }));
  const customerOf = (text: string) => {
    const sentence = readSentence(text);
    const { orderDraft } = answerOtherKind(sentence, { ...draftsMeant(panel, sentence), data: DATA }) ?? {};
    // Remembered as the panel would, so the next sentence meets the order of the quote before it.
    if (orderDraft) panel.conversation.memory.current.lastOrderDraft = orderDraft;
    return orderDraft?.customerName;
  };
  expect(customerOf("把报价单 BJ2701020001 转成订单")).toBe("晨光");
  // Typed in small letters on purpose: `quoteToOrder` raises the sentence to capitals before it
  // looks for the code. The remembered order belongs to quote a, so b is drafted afresh.
  expect(customerOf("按报价单bj2701020002开单")).toBe("蓝天");
  // No quote has this code, and the order remembered for the last customer must not be given out
  // in its place.
  expect(customerOf("把报价单 BJ2701020003 转成订单")).toBeUndefined();
  panel.leave();
});

test("staff who may see customers, and not store them, are told so", async () => {
  const { confirm, toast, leave } = openBefore({ takes: true });
  // The right to see customers opens the page, but a new one can't be stored there, so the draft
  // is turned away beforehand.
  expect(await confirm({ ...draft, type: "customer", payload: { name: "晨光" } })).toBe(false);
  expect(toast).toHaveBeenCalledWith("当前账号没有新增客户的权限，请店长建档", "info");
  leave();
});

// The second value lists the rights held, the third the title of the page that stays closed.
// Seeing customers is not enough for a customer draft: without `manageCustomers` its page counts
// as closed.
test.each([
  ["order", [], undefined],
  ["expense", [], "日常支出"],
  ["expense", ["viewExpenses"], undefined],
  ["customer", ["viewCustomers"], "客户档案"],
])("a draft for an %s gets nowhere without the right to its page: %j", (type, caps, page) => {
  expect(closedPageOf({ ...draft, type }, (cap) => caps.includes(cap))).toBe(page);
});

test("a draft that its page refused can be used again, and no other order passes for it", async () => {
  const { confirm, conversation, view, leave } = openBefore({ takes: false });
  // Not awaited yet: order entry refuses, and the promise stays open until the user has said
  // whether the typed order may be replaced.
  const confirmed = confirm({ ...draft, approval: approval("approved") }, "t1");
  await vi.waitFor(() => expect(view.state.question?.title).toBe("开单页上还有一张没保存的单据"));
  view.state.question?.answer(false);
  expect(await confirmed).toBe(false);
  // No handoff is noted, so an order saved next is not taken for this draft, and the panel stays
  // open with the card.
  expect([noted(), conversation.state.lastHandoff, view.state.isOpen]).toEqual([null, null, true]);
  leave();
});

// "constructor" is no status, but every plain object inherits a property of that name. A bare
// lookup of the message would find a function there; the general text is expected instead.
test.each([
  ["pending", "这份草稿还在等店主复核，批准后才能带入"],
  ["rejected", "店主驳回了这张草稿，请调整后重新发起"],
  ["expired", "审批已过期，请重新发起"],
  ["constructor", "这份草稿当前不能带入，请刷新审批状态后再试"],
])("a draft whose approval is %s stays where it is", async (status, told) => {
  const { confirm, toast, recordAssistantAudit, leave } = openBefore({ takes: true });
  expect(await confirm({ ...draft, approval: approval(status) }, "t1")).toBe(false);
  // One toast and nothing else: no entry in the log and no handoff for a later save.
  expect([toast.mock.calls, recordAssistantAudit.mock.calls.length, noted()]).toEqual([[[told, "info"]], 0, null]);
  leave();
});

test("whoever asks about a draft that was turned down reads why", async () => {
  const { refreshApproval, toast, leave } = openBefore({ takes: true });
  // The reason comes only with the service's answer; the draft on the card is still pending and
  // has none.
  const decided = { ...approval("rejected"), approveReason: "价格太低" };
  vi.stubGlobal("fetch", async () => Response.json({ approval: decided }));
  await refreshApproval({ ...draft, approval: approval("pending") });
  expect(toast).toHaveBeenCalledWith("店主驳回了这张草稿：价格太低", "info");
  leave();
});

test("an approved draft that is saved by now is not taken in again, and says so", async () => {
  const { confirm, hearDecisions, conversation, toast, leave } = openBefore({ takes: true });
  const approved = { ...draft, approval: approval("approved") };
  conversation.add(assistantMessage("", { harness: { drafts: [approved] } as never }));
  // A second card with its own approval, as another computer's draft is shown, to see that those
  // are brought up to date as well.
  const elsewhere = { ...approved, id: "d2", approval: { ...approved.approval, id: "ap2" }, isElsewhere: true };
  conversation.add(assistantMessage("", { harness: { drafts: [elsewhere] } as never }));
  expect(await confirm(approved, "t1")).toBe(true);
  // Every request gets this answer, the one for the second card included.
  vi.stubGlobal("fetch", async () => Response.json({ approval: approval("applied") }));
  await hearDecisions();
  const statuses = conversation.state.messages.flatMap(({ harness }) => harness?.drafts ?? []);
  expect(statuses.map((each) => each.approval?.status)).toEqual(["applied", "applied"]);
  // A card of another conversation has not heard of it yet.
  expect(await confirm({ ...approved }, "t1")).toBe(false);
  expect(toast).toHaveBeenLastCalledWith("「晨光：名片」已经保存，不用再带入", "info");
  leave();
});

test("a draft that nobody had to agree to says as what it was saved, and is not taken in again", async () => {
  const { confirm, hearDecisions, conversation, toast, leave } = openBefore({ takes: true });
  conversation.add(assistantMessage("", { harness: { traceId: "t1", drafts: [draft] } as never }));
  expect(await confirm(draft, "t1")).toBe(true);
  const about = { entity: "order", entityId: "a", entityLabel: "GD1 · 晨光" } as const;
  // Nobody decides about this draft, so the log has to tell that it was saved: the entry carries
  // the trace and draft ids of the card.
  await putRecord("auditLogs", auditEntry({ ...about, action: "create", traceId: "t1", draftId: "d1" }));
  await hearDecisions();
  const [card] = conversation.state.messages.flatMap(({ harness }) => harness?.drafts ?? []);
  // `savedAs` is the part of the entry's label before the dot: "GD1 · 晨光" gives "GD1". The card
  // reads as applied though its draft came without an approval.
  expect(approvalOf(card, "off")).toMatchObject({ status: "applied", savedAs: "GD1" });
  expect(await confirm({ ...draft }, "t1")).toBe(false);
  expect(toast).toHaveBeenLastCalledWith("「晨光：名片」已保存为 GD1，不用再带入", "info");
  leave();
});

test("the owner's answer is told once without being asked for", async () => {
  const { hearDecisions, toast, leave } = openBefore({ takes: true });
  keepDraft(SCOPE, "t1", { ...draft, approval: approval("pending") });
  // Read anew at each request, so changing it later changes what the service says.
  let status = "pending";
  vi.stubGlobal("fetch", async () => Response.json({ approval: approval(status) }));
  await hearDecisions();
  expect(toast).not.toHaveBeenCalled();
  status = "approved";
  // Heard twice with the same status: the second time must stay silent.
  for (const _ of [1, 2]) await hearDecisions();
  expect(toast.mock.calls).toEqual([["助手的草稿「晨光：名片」：店主已批准，可以带入了", "info"]]);
  leave();
});

test("a draft that waits for the owner outlasts those that were turned down since", () => {
  const keep = (id: string, status: string) =>
    keepDraft(SCOPE, "t1", { ...draft, approval: { ...approval(status), id } });
  keep("waiting", "pending");
  // All twelve are kept after the waiting one, so dropping the oldest first would lose it. How
  // many of them remain is left open.
  for (let count = 0; count < 12; count++) keep(`no${count}`, "rejected");
  expect(listKeptDrafts(SCOPE).map((each) => each.draft.approval.id)).toContain("waiting");
});

test("that an approval ran out before the draft was taken in is told once, and not that it may be taken in", async () => {
  const { hearDecisions, toast, leave } = openBefore({ takes: true });
  // The status still says approved; the end of its term, long past, is what makes it expired.
  const over = { ...approval("approved"), expiresAt: "2025-03-01T08:00:00Z" };
  keepDraft(SCOPE, "t1", { ...draft, approval: over });
  vi.stubGlobal("fetch", async () => Response.json({ approval: over }));
  for (const _ of [1, 2]) await hearDecisions();
  expect(toast.mock.calls).toEqual([["助手的草稿「晨光：名片」：审批已过期，请重新发起", "info"]]);
  leave();
});

test("a draft that the owner decides about is offered after the window was closed, until the user gives it up", async () => {
  const { conversation, cancel, takeUp, toast, leave } = openBefore({ takes: true });
  const waiting = { ...draft, approval: approval("pending") };
  keepDraft(SCOPE, "t1", waiting);
  const requests: string[] = [];
  const answer = (respond: () => Response) =>
    vi.stubGlobal("fetch", async (url: string) => {
      // Keeps the last two parts of the path, such as "ap1/revoke", enough to tell which approval
      // was asked for what. The base is only there to let a relative address be parsed.
      requests.push(new URL(url, "http://service").pathname.split("/").slice(-2).join("/"));
      return respond();
    });
  // The kept draft is still pending, so "approved" on the card can only come from asking the
  // service again on taking it up.
  answer(() => Response.json({ approval: { status: "approved" } }));
  takeUp(listKeptDrafts(SCOPE));
  const statusOf = () => conversation.state.messages.at(-1)?.harness?.drafts[0]?.approval?.status;
  await vi.waitFor(() => expect(statusOf()).toBe("approved"));
  // Leaving need not ask about a draft that is kept anyway, and it is not offered a second time
  // while a card in the conversation shows it.
  expect([
    holdDrafts(conversation.state.messages),
    notInTalk(listKeptDrafts(SCOPE), conversation.state.messages),
  ]).toEqual([false, []]);

  // The request to revoke fails, so the draft has to stay in the list: the owner could still
  // decide about it.
  answer(() => Response.error());
  cancel(waiting, "t1");
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith(expect.stringContaining("审批单没能撤回"), "error"));
  expect(listKeptDrafts(SCOPE)).toHaveLength(1);
  // Once the service confirms that it is revoked, the same press removes the draft.
  answer(() => Response.json({ approval: { status: "revoked" } }));
  cancel(waiting, "t1");
  await vi.waitFor(() => expect(listKeptDrafts(SCOPE)).toEqual([]));
  expect(requests).toContain("ap1/revoke");
  leave();
});
