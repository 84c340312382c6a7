import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createLocalAction } from "../../../cloud/ai/assistantActions";
import type { PageKey } from "../../../core/pageTitles";
import { createIdempotencyCache } from "./idempotencyCache";
import { type ActionHost, createNavigationBudget, runActions } from "./runActions";

/** A window that does everything at once, but for what the test makes different. */
function openWindow(different: Partial<ActionHost> = {}) {
  let current: PageKey = "dashboard";
  const host: ActionHost = {
    page: () => current,
    async navigate(page) {
      current = page;
      return "done";
    },
    setFilter: vi.fn(),
    highlight: async () => true,
    hasTarget: () => true,
    dispatch: async () => "done",
    scrollTo: () => true,
    focusField: () => true,
    ...different,
  };
  return host;
}

const go = (page: PageKey) => createLocalAction("navigate", { page });
const draft = createLocalAction("openDraft", { page: "new", draftId: "d1", kind: "order", mode: "create" });
const tab = createLocalAction("selectTab", { page: "orders", tab: "paid" });
const prefill = createLocalAction("prefillForm", { form: "order", draftId: "d1" });
const unanswered = <Answer>() => new Promise<Answer>(() => {});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function settled<Result>(work: Promise<Result>) {
  await vi.runAllTimersAsync();
  return work;
}

test("goes to the page first, then does what belongs there", async () => {
  const host = openWindow();
  const filter = createLocalAction("filter", { page: "orders", filters: { status: "unpaid" } });
  const run = await settled(runActions([filter, tab], { host }));
  expect(run).toMatchObject({
    ok: true,
    receipts: [{ page: "dashboard" }, { page: "orders", detail: "已切换标签页" }],
  });
  expect(host.setFilter).toHaveBeenCalledWith("orders", { status: "unpaid" });
});

describe("one that fails ends the run", () => {
  test.each([
    ["unsaved input", go("orders"), { navigate: async () => "intercepted" }, "blocked", "nav_intercepted"],
    ["a page that never opens", go("orders"), { navigate: unanswered }, "failed", "ack_timeout"],
    ["a broken way", go("orders"), { navigate: () => Promise.reject(new Error("x")) }, "failed", "ack_timeout"],
    ["a page without tabs", tab, { hasTarget: () => false }, "failed", "unsupported"],
    ["a page that does not answer", tab, { dispatch: unanswered }, "failed", "target_busy"],
    ["a page that throws", tab, { dispatch: () => Promise.reject(new Error("x")) }, "failed", "target_busy"],
    ["a filled form", tab, { dispatch: async () => "blocked" }, "blocked", "dirty_form"],
    ["a place that is not there", highlight(), { highlight: unanswered }, "failed", "anchor_missing"],
    ["a draft that nobody agreed to", draft, {}, "cancelled", "user_cancelled"],
  ] as const)("%s", async (_, action, different, status, reason) => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const { ok, receipts } = await settled(runActions([action, go("quotes")], { host: openWindow(different) }));
    expect([ok, receipts]).toMatchObject([
      false,
      [
        { status, reason },
        { status: "skipped", ms: 0 },
      ],
    ]);
  });

  function highlight() {
    return createLocalAction("highlight", { anchor: "orders-search", label: "搜索框" });
  }
});

test("fills a form only where the user is, and only when they agreed", async () => {
  const host = openWindow({ navigate: vi.fn() });
  expect((await settled(runActions([prefill], { host, confirm: async () => true }))).ok).toBe(true);
  expect(host.navigate).not.toHaveBeenCalled();
});

test("runs that share a budget open three pages in all", async () => {
  const [host, navigations] = [openWindow(), createNavigationBudget()];
  await settled(runActions([go("orders"), go("quotes")], { host, navigations }));
  const { receipts } = await settled(runActions([go("orders"), go("quotes")], { host, navigations }));
  expect(receipts).toMatchObject([{ status: "done" }, { status: "skipped", detail: "本轮导航次数已用完" }]);
});

test("an action is done once while it is remembered", async () => {
  const idempotency = createIdempotencyCache();
  const run = (now: number) => settled(runActions([tab], { host: openWindow(), idempotency, now: () => now }));
  const statuses = [await run(0), await run(300_000), await run(300_001)].map(({ ok, receipts }) => [
    ok,
    receipts[0]?.status,
  ]);
  expect(statuses).toEqual([
    [true, "done"],
    [true, "duplicate"],
    [true, "done"],
  ]);
});
