/*
 * Checks how actions and list filters get from a sender to a page, whether the page opens before
 * or after they are sent. Each test makes a bus of its own, so nothing is left waiting from
 * another. The clock is faked, and the tests step it to either side of two limits: 1.2 seconds for
 * a request, two minutes for what is queued.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { createLocalAction, type UiAction } from "../../cloud/ai/assistantActions";
import { createActionBus } from "./actionBus";

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const openDraft = (draftId: string) =>
  createLocalAction("openDraft", { page: "new", draftId, kind: "order", mode: "create" });
const selectTab = createLocalAction("selectTab", { page: "new", tab: "paid" });

/**
 * Moves the clock by nothing but lets pending promises run, as the delivery loop awaits each
 * handler.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

describe("an action", () => {
  test("reaches an open page at once and brings back its answer", async () => {
    const bus = createActionBus();
    bus.subscribe("new", (action) => action.type === "openDraft" && action.draftId === "d1", ["openDraft"]);
    expect(await bus.request("new", openDraft("d1"))).toBe("done");
    // The handler answers false for d2. With a listener there, a request calls it directly and
    // queues nothing, hence the zero below.
    expect(await bus.request("new", openDraft("d2"))).toBe("blocked");
    expect(bus.pending("new")).toBe(0);
  });

  test("counts as refused when the page fails", async () => {
    // The bus logs what a handler throws; this keeps the expected error out of the test output.
    vi.spyOn(console, "error").mockImplementation(() => {});
    const bus = createActionBus();
    bus.subscribe("new", () => Promise.reject(new Error("broken form")), ["openDraft"]);
    expect(await bus.request("new", openDraft("d1"))).toBe("blocked");
  });

  test("waits for a page that opens in time, and the page's answer counts however late", async () => {
    const bus = createActionBus();
    const outcome = bus.request("new", openDraft("d1"));
    await vi.advanceTimersByTimeAsync(1_100);
    // Subscribing at 1,100 ms takes the action out of the queue, 100 ms before the timeout. The
    // answer comes at 1,600 ms; the timeout at 1,200 has found nothing left to drop.
    bus.subscribe("new", () => new Promise((answer) => setTimeout(() => answer(true), 500)), ["openDraft"]);
    await vi.advanceTimersByTimeAsync(500);
    expect(await outcome).toBe("done");
  });

  test("is gone when the page opens too late", async () => {
    const bus = createActionBus();
    const outcome = bus.request("new", openDraft("d1"));
    await vi.advanceTimersByTimeAsync(1_200);
    expect(await outcome).toBe("unsupported");
    const handle = vi.fn(() => true);
    bus.subscribe("new", handle, ["openDraft"]);
    expect(handle).not.toHaveBeenCalled();
  });
});

describe("waiting actions", () => {
  test("come one after the other; those that the page does not take go on waiting", async () => {
    const bus = createActionBus();
    bus.publish("new", [selectTab, openDraft("d1"), openDraft("d2")]);
    const log: string[] = [];
    const handle = async (action: UiAction) => {
      const id = action.type === "openDraft" ? action.draftId : action.type;
      log.push(`${id} begins`);
      // Gives way halfway through: if deliveries overlapped, "d2 begins" would be logged before
      // "d1 ends".
      await Promise.resolve();
      log.push(`${id} ends`);
      return true;
    };
    bus.subscribe("new", handle, ["openDraft"]);
    await settled();
    expect(log).toEqual(["d1 begins", "d1 ends", "d2 begins", "d2 ends"]);
    // Claiming looks at no listener, so it gets selectTab, which stood first and was passed over.
    expect(bus.claimNext("new")).toBe(selectTab);
    expect(bus.claimNext("new")).toBeNull();
  });

  test("are queued once, and a newer one can take the place of its kind", () => {
    const bus = createActionBus();
    const [first, second] = [openDraft("d1"), openDraft("d2")];
    bus.publish("new", [selectTab, first, first]);
    bus.publish("new", [second], { replaceType: "openDraft" });
    // Dropping comes before the check for duplicates: the waiting `second` goes and is queued
    // anew, which leaves one. Without `replaceType` its id would be found and nothing added.
    bus.publish("new", [second], { replaceType: "openDraft" });
    expect([bus.claimNext("new"), bus.claimNext("new"), bus.claimNext("new")]).toEqual([selectTab, second, null]);
  });

  test("live two minutes", () => {
    const bus = createActionBus();
    bus.publish("new", [selectTab]);
    vi.advanceTimersByTime(120_000);
    expect(bus.pending("new")).toBe(1);
    vi.advanceTimersByTime(1);
    expect(bus.claimNext("new")).toBeNull();
  });

  test("never reach a page that has closed", () => {
    const bus = createActionBus();
    const handle = vi.fn(() => true);
    const end = bus.subscribe("new", handle, ["selectTab"]);
    end();
    bus.publish("new", [selectTab]);
    expect([handle.mock.calls.length, bus.hasHandler("new", "selectTab"), bus.pending("new")]).toEqual([0, false, 1]);
  });
});

test("list filters go to the open page, or wait two minutes for it", () => {
  const bus = createActionBus();
  const shown = vi.fn();
  bus.publishHandoff("orders", { status: "paid" });
  // Takes the place of the paid filter, as only the latest is kept for a page that is not open.
  bus.publishHandoff("orders", { status: "pending" });
  vi.advanceTimersByTime(100_000);
  const end = bus.subscribeHandoff("orders", shown);
  bus.publishHandoff("orders", { search: "晨光" });
  expect(shown.mock.calls).toEqual([[{ status: "pending" }], [{ search: "晨光" }]]);

  end();
  bus.publishHandoff("orders", { status: "paid" });
  vi.advanceTimersByTime(120_001);
  expect(bus.takeHandoff("orders")).toBeNull();
});
