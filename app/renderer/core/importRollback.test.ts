import { expect, test } from "vitest";
import { findRestored, importRollbackStatus, splitRollbackResults, tellRolledBack } from "./importRollback";
import { account } from "./records/samples/money";

const AT = "2025-03-01 10:00:00";
const records = ["a", "b", "c", "d"].map((id) => ({ id }));

test("a record counts as deleted only when the service says that it is gone", () => {
  const results = [{ status: "ok" }, { status: "conflict" }, { status: "missing" }];
  expect(splitRollbackResults("orders", records, results)).toEqual({
    deletedIds: ["a", "c"],
    retained: [
      { entity: "orders", id: "b", status: "conflict" },
      { entity: "orders", id: "d", status: "空结果" },
    ],
  });
});

test.each([
  [3, 0, { status: "rolledBack", rolledBackAt: AT, rollbackAttemptAt: AT }],
  [3, 2, { status: "partial", rollbackAttemptAt: AT }],
  [0, 2, { status: "failed", rollbackAttemptAt: AT }],
])("%i deleted and %i kept", (deleted, kept, state) => {
  const retained = records.slice(0, kept).map(({ id }) => ({ entity: "orders", id, status: "conflict" }));
  expect(importRollbackStatus(deleted, retained, AT)).toEqual({ ...state, retained: kept > 0 ? retained : undefined });
});

test("undoing balances tells which accounts change, and leaves out those corrected by hand since", () => {
  const accounts = [
    account({ id: "bank", openingBalance: 500 }),
    account({ id: "cash", openingBalance: 77 }),
    account({ id: "other", openingBalance: 5 }),
  ];
  const accountBefore = ["bank", "cash"].map((id) => ({ id, openingBalance: 20, openingDate: "", imported: 500 }));
  const batch = { accountBefore };
  expect(findRestored(batch, accounts)).toEqual([{ account: accounts[0], change: -480 }]);
  expect([tellRolledBack(batch, 0, accounts), tellRolledBack({ accountBefore: [] }, 3, accounts)]).toEqual([
    "已撤销：还原 1 个账户的余额",
    "已撤销：删除 3 条",
  ]);
});
