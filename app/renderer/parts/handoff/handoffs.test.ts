/*
 * Checks how long a handoff waits and who uses it up: it stays until a receiver accepts it or a
 * page takes it, and the end of a session clears it. The mailboxes belong to the module and are
 * shared by all tests here, so each test has to end its subscriptions and leave nothing waiting.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openLocalStore } from "../../../../tests/support/appStore";
import { createLocalAction } from "../../cloud/ai/assistantActions";
import { clearTokens, setTokens } from "../../cloud/session";
import { actionBus } from "./actionBus";
import {
  publishEditHandoff,
  publishOrderUpdateHandoff,
  publishProductDraft,
  subscribeEditHandoff,
  subscribeOrderUpdateHandoff,
  takeEditHandoff,
  takeOrderUpdateHandoff,
  takeProductDraft,
} from "./handoffs";
import { getPageSnapshot, publishPageSnapshot, recordRecentAction } from "./pageStores";

afterEach(() => {
  vi.restoreAllMocks();
});

const newPrice = { entity: "product", id: "p1", values: { price: 60 } } as const;
const newDelivery = (orderId: string) => ({ orderId, fields: { deliveryAt: "2025-06-03 18:00" } });

test("a change that no open page takes waits for the next one", () => {
  // Answering false means that the page did not open the record, so the change must stay for a
  // later `takeEditHandoff`.
  const refuse = vi.fn(() => false);
  const ends = [subscribeEditHandoff("product", refuse), subscribeEditHandoff("customer", () => true)];
  publishEditHandoff(newPrice);
  expect(refuse).toHaveBeenCalledWith(newPrice);
  expect(takeEditHandoff("customer")).toBeNull();
  // Taking empties the box, hence null the second time.
  expect([takeEditHandoff("product"), takeEditHandoff("product")]).toEqual([newPrice, null]);
  for (const end of ends) end();
});

test("a change that one page takes is used up, though another fails", () => {
  // Keeps the failure that is provoked here out of the test output.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const fail = () => {
    throw new Error("broken editor");
  };
  // The failing receiver subscribes first, so the test also shows that its error does not keep the
  // change from the second.
  const ends = [subscribeEditHandoff("product", fail), subscribeEditHandoff("product", () => true)];
  publishEditHandoff(newPrice);
  expect(takeEditHandoff("product")).toBeNull();
  for (const end of ends) end();
});

test("a change of another order goes on waiting until that order is opened", () => {
  const end = subscribeOrderUpdateHandoff(({ orderId }) => orderId === "o2");
  publishOrderUpdateHandoff(newDelivery("o1"));
  // Asking for o2 first proves that a take that does not fit leaves the change in place.
  expect(takeOrderUpdateHandoff("o2")).toBeNull();
  expect(takeOrderUpdateHandoff("o1")).toEqual(newDelivery("o1"));
  end();
});

test.each([
  ["a sign-out", clearTokens],
  ["a shop switch", () => setTokens({ accessToken: "a", refreshToken: "r" })],
])("after %s nothing is left of it", (_, endSession) => {
  // Nobody is subscribed, so all that is published here would still be waiting if the session went
  // on.
  actionBus.publish("orders", [createLocalAction("selectTab", { page: "orders", tab: "paid" })]);
  actionBus.publishHandoff("orders", { status: "paid" });
  publishEditHandoff(newPrice);
  publishOrderUpdateHandoff(newDelivery("o1"));
  publishProductDraft({ name: "名片", spec: "", unit: "盒", price: 40, category: "" });
  recordRecentAction({ type: "navigate", status: "done", page: "orders" });

  endSession();
  // Recent actions are read through a page snapshot, so a new one is published after the session
  // has ended.
  publishPageSnapshot("orders", { caps: [], edition: "cloud", online: true });
  expect(getPageSnapshot()?.recentActions).toEqual([]);
  expect([
    actionBus.claimNext("orders"),
    actionBus.takeHandoff("orders"),
    takeEditHandoff("product"),
    takeOrderUpdateHandoff("o1"),
    takeProductDraft(),
  ]).toEqual([null, null, null, null, null]);
});

test("signing out of a ledger without a service ends it too", async () => {
  const store = await openLocalStore();
  // Publishing and taking both go through this import, made after the store was opened, so they
  // share one set of mailboxes.
  const handoffs = await import("./handoffs");
  handoffs.publishEditHandoff(newPrice);
  store.getSnapshot().logout();
  expect(handoffs.takeEditHandoff("product")).toBeNull();
});
