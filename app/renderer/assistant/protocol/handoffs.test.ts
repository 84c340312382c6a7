/*
 * Checks how prepared changes reach page editors: open receivers are asked first, an accepted
 * change is used up, and a refused one waits to be taken once. The mailboxes are module state that
 * outlives a test, so each test ends its subscriptions and leaves nothing waiting. The last test
 * fills every store and expects a sign-out to empty them.
 */
import { afterEach, expect, test, vi } from "vitest";
import { createLocalAction } from "../../cloud/assistantActions";
import { findDraftHandoff, recordDraftHandoff } from "../../cloud/draftHandoffs";
import { getDraftPayload, registerDraftPayload } from "../../cloud/draftRegistry";
import { deviceStore } from "../../core/deviceStore";
import { actionBus } from "./actionBus";
import { forgetAssistantWork } from "./forgetWork";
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

afterEach(() => {
  vi.restoreAllMocks();
});

const newPrice = { entity: "product", id: "p1", values: { price: 60 } } as const;
const newDelivery = (orderId: string) => ({ orderId, fields: { deliveryAt: "2025-06-03 18:00" } });

test("a change that no open page takes waits for the next one", () => {
  const refuse = vi.fn(() => false);
  // The customer receiver would accept anything, so the product change still waiting shows that
  // entities do not share a mailbox.
  const ends = [subscribeEditHandoff("product", refuse), subscribeEditHandoff("customer", () => true)];
  publishEditHandoff(newPrice);
  expect(refuse).toHaveBeenCalledWith(newPrice);
  expect(takeEditHandoff("customer")).toBeNull();
  expect([takeEditHandoff("product"), takeEditHandoff("product")]).toEqual([newPrice, null]);
  for (const end of ends) end();
});

test("a change that one page takes is used up, though another fails", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const fail = () => {
    throw new Error("broken editor");
  };
  // The failing receiver subscribes first: its error must neither escape from publishing nor keep
  // the second one from being asked.
  const ends = [subscribeEditHandoff("product", fail), subscribeEditHandoff("product", () => true)];
  publishEditHandoff(newPrice);
  expect(takeEditHandoff("product")).toBeNull();
  for (const end of ends) end();
});

test("a change of another order goes on waiting until that order is opened", () => {
  const end = subscribeOrderUpdateHandoff(({ orderId }) => orderId === "o2");
  publishOrderUpdateHandoff(newDelivery("o1"));
  // Asking for the wrong order must not remove what waits, or the next line would find nothing.
  expect(takeOrderUpdateHandoff("o2")).toBeNull();
  expect(takeOrderUpdateHandoff("o1")).toEqual(newDelivery("o1"));
  end();
});

test("after a sign-out nothing is left for the next user", () => {
  // A map takes the place of the device's storage, so the test leaves nothing behind there.
  const stored = new Map<string, string>();
  vi.spyOn(deviceStore, "read").mockImplementation((key) => stored.get(key) ?? null);
  vi.spyOn(deviceStore, "write").mockImplementation((key, text) => Boolean(stored.set(key, text)));
  vi.spyOn(deviceStore, "remove").mockImplementation((key) => stored.delete(key));
  const scope = { shopId: "s1", userId: "u1" };
  actionBus.publish("orders", [createLocalAction("selectTab", { page: "orders", tab: "paid" })]);
  actionBus.publishHandoff("orders", { status: "paid" });
  registerDraftPayload("d1", { customerName: "晨光" });
  recordDraftHandoff(scope, { traceId: "t1", draftId: "d1", entity: "order", at: Date.now() });
  publishEditHandoff(newPrice);
  publishOrderUpdateHandoff(newDelivery("o1"));
  publishProductDraft({ name: "名片", spec: "", unit: "盒", price: 40, category: "" });

  forgetAssistantWork(scope);
  // Each of the seven things prepared above is read back once, in the same order. A new store
  // needs a line in both places.
  expect([
    actionBus.claimNext("orders"),
    actionBus.takeHandoff("orders"),
    getDraftPayload("d1"),
    findDraftHandoff(scope, "order"),
    takeEditHandoff("product"),
    takeOrderUpdateHandoff("o1"),
    takeProductDraft(),
  ]).toEqual(Array(7).fill(null));
});
