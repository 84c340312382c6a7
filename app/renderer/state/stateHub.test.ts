import { expect, test } from "vitest";
import type { StoredRecord } from "../core/records/common";
import type { ListName } from "./appState";
import { createStateHub } from "./stateHub";

const on = (day: number, id: string, fields = {}) => ({ id, createdAt: `2025-03-0${day}`, ...fields });

test.each<[ListName, StoredRecord[], string]>([
  ["orders", [on(1, "first"), on(3, "last"), on(2, "imported")], "last imported first"],
  [
    "accounts",
    [on(1, "bank", { sortOrder: 4 }), on(2, "cash", { sortOrder: 1 }), on(3, "new", { sortOrder: 4 })],
    "cash bank new",
  ],
  [
    "products",
    [on(1, "own", { code: "25350010" }), on(2, "built", { code: "SP1", builtin: true }), on(3, "A4", { code: "9" })],
    "A4 own built",
  ],
  // One import makes them all in one moment, in the order of their ids.
  ["customers", [on(1, "cus_01"), on(1, "cus_02"), on(1, "cus_03")], "cus_03 cus_02 cus_01"],
  ["bidSubjects", [on(2, "friend"), on(1, "ours")], "ours friend"],
])("%s stand in one order, whichever they came in", (name, records, order) => {
  const [first, ...others] = records as [StoredRecord, ...StoredRecord[]];
  const hub = createStateHub();
  const ids = () => hub.state[name].map(({ id }) => id).join(" ");
  for (const list of [records, [...records].reverse(), [...others, first]]) {
    hub.set({ [name]: list });
    expect(ids()).toBe(order);
  }
});

test("a record that is saved alone takes its place, also among those of the same moment", () => {
  const hub = createStateHub();
  hub.set({ orders: [on(7, "ahead"), on(3, "b"), on(3, "a"), on(1, "first")] as never });
  const after = (record: StoredRecord) => {
    hub.put("orders", record);
    expect(hub.find("orders", record.id)).toBe(record);
    return hub.state.orders.map(({ id }) => id).join(" ");
  };
  expect(after(on(3, "new"))).toBe("ahead new b a first");
  expect(after(on(8, "latest"))).toBe("latest ahead new b a first");
  expect(after(on(1, "ahead"))).toBe("latest new b a first ahead");
});

test("a record is found as it is in the list, whichever way it came there or went", () => {
  const hub = createStateHub();
  hub.set({ orders: [on(2, "a"), on(1, "b")] as never });
  expect(hub.find("orders", "b")).toBe(hub.state.orders[1]);
  hub.updateList("orders", () => [on(2, "c"), on(1, "b", { code: "changed" })]);
  expect(hub.find("orders", "a")).toBeUndefined();
  expect(hub.find("orders", "b")).toEqual(on(1, "b", { code: "changed" }));
  expect([hub.hasCode("changed"), hub.hasCode("again")]).toEqual([true, false]);
  hub.put("orders", on(1, "b", { code: "again" }));
  expect([hub.hasCode("changed"), hub.hasCode("again")]).toEqual([false, true]);
  expect(hub.state.orders).toEqual([on(2, "c"), on(1, "b", { code: "again" })]);
});
