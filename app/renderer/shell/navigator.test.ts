import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import {
  navigationOutcome,
  onNavigationDecision,
  requestNavigation,
  setNavigationBroker,
} from "../parts/navigationBroker";
import { createNavigator } from "./navigator";

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A frame whose pages open at once. */
function openFrame() {
  const navigator = createNavigator();
  navigator.subscribe(() => navigator.broker.arrive(navigator.getState().route.name));
  setNavigationBroker({ request: navigator.broker.go, losesWork: navigator.broker.losesWork });
  const decisions: unknown[] = [];
  const stopListening = onNavigationDecision((decision) => decisions.push(decision));
  onTestFinished(() => {
    setNavigationBroker(null);
    stopListening();
  });
  return { ...navigator, route: () => navigator.getState().route, decisions };
}

/** The frame on an order form that holds something unsaved. */
function openUnsavedOrder(id?: string) {
  const frame = openFrame();
  frame.go("new", id ? { id } : undefined);
  frame.setUnsavedWork(true);
  return frame;
}

const isAsking = ({ getState }: ReturnType<typeof openFrame>) => getState().leaving !== null;

test("an unsaved order is left only when the user gives it up", () => {
  const frame = openUnsavedOrder();
  frame.go("receipt", { id: "ord_1", from: "dashboard" });
  expect(isAsking(frame)).toBe(true);
  frame.stay();
  expect([frame.route(), isAsking(frame)]).toEqual([{ name: "new" }, false]);

  frame.go("receipt", { id: "ord_1", from: "dashboard" });
  frame.giveUpWork();
  expect(frame.route()).toEqual({ name: "receipt", id: "ord_1", from: "dashboard" });
});

test.each([
  ["a new order, where 记一笔 changes nothing", undefined, undefined, false],
  ["a stored order, which 记一笔 would replace", "ord_1", undefined, true],
  ["a stored order, for another one", "ord_1", "ord_2", true],
])("on %s", (_case, edited, next, asks) => {
  const frame = openUnsavedOrder(edited);
  frame.go("new", next ? { id: next } : undefined);
  expect(isAsking(frame)).toBe(asks);
});

test("an unsaved quote is asked about like an order", () => {
  const frame = openFrame();
  frame.go("quoteEdit", { id: "qte_1" });
  frame.setUnsavedWork(true);
  frame.go("customers");
  expect([frame.route().name, isAsking(frame)]).toEqual(["quoteEdit", true]);
});

test("what ends the page waits for the answer as well, and happens once", () => {
  const frame = openUnsavedOrder();
  const signOut = vi.fn();
  frame.leaveFor(signOut);
  frame.stay();
  expect(signOut).not.toHaveBeenCalled();

  frame.leaveFor(signOut);
  frame.giveUpWork();
  expect(signOut).toHaveBeenCalledOnce();
  // The form is still there if the way out failed, and so is the question.
  expect(frame.isWorkAtRisk()).toBe(true);

  frame.setUnsavedWork(false);
  frame.leaveFor(signOut);
  expect(signOut).toHaveBeenCalledTimes(2);
});

test("an order that is saved while its user is asked about it holds nobody up", () => {
  const frame = openUnsavedOrder();
  frame.go("orders");
  frame.setUnsavedWork(false);
  expect([frame.route(), isAsking(frame)]).toEqual([{ name: "orders" }, false]);
});

test("the assistant learns whether the page opened and what the user answered", async () => {
  const frame = openUnsavedOrder();
  const blocked = await requestNavigation("orders");
  expect(blocked).toEqual({ ok: false, reason: "blocked-by-dirty" });
  expect([navigationOutcome(blocked), isAsking(frame)]).toEqual(["intercepted", true]);
  frame.stay();
  expect(frame.decisions).toEqual([{ kind: "cancel", target: { name: "orders" } }]);

  await requestNavigation("orders");
  frame.giveUpWork();
  await vi.waitFor(() => expect(frame.decisions[1]).toEqual({ kind: "confirm", target: { name: "orders" } }));
  expect(await requestNavigation("orders", { id: "ord_1" })).toEqual({ ok: true, route: "orders" });
});

test("the user's wish to sign out is not replaced by a page that the assistant asks for", async () => {
  const frame = openUnsavedOrder();
  const signOut = vi.fn();
  frame.leaveFor(signOut);
  await requestNavigation("orders");
  frame.giveUpWork();
  expect(signOut).toHaveBeenCalledOnce();
  expect([frame.route().name, frame.decisions]).toEqual(["new", [{ kind: "cancel", target: { name: "orders" } }]]);
});

test("a page that never appears is reported as late, and a missing frame as no page", async () => {
  const navigator = createNavigator();
  const late = navigator.broker.go("orders");
  await vi.advanceTimersByTimeAsync(800);
  expect(await late).toEqual({ ok: false, reason: "timeout" });
  expect(await requestNavigation("orders")).toEqual({ ok: false, reason: "unavailable" });
});

test("only a page about a record is left when the shop changes", () => {
  const frame = openFrame();
  frame.go("orders");
  frame.leaveRecord();
  expect(frame.route()).toEqual({ name: "orders" });
  frame.go("receipt", { id: "ord_1" });
  frame.leaveRecord();
  expect(frame.route()).toEqual({ name: "dashboard" });
});
