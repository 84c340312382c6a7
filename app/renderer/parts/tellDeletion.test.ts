/*
 * Checks the sentences about account balances: what a deletion moves, and which balances stay
 * because their money was counted already.
 */
import { expect, test } from "vitest";
import { account } from "../core/records/samples/money";
import { order, refund } from "../core/records/samples/order";
import { tellDeletion } from "./tellDeletion";
import { tellKept } from "./useCountedQuestion";

test("a deletion tells of each account, also where the sum of all stays as it is", () => {
  const accounts = [account({ id: "drawer", name: "现金抽屉" }), account({ id: "wechat", name: "微信零钱" })];
  const tell = (accountId: string) => {
    // The order took 60 into the drawer and paid 60 back from `accountId`. Deleting it undoes
    // both: two accounts change by 60 each, while within the drawer they cancel out and nothing is
    // told.
    const paidBack = order({ accountId: "drawer", receivedAmount: 60, refunds: [refund({ amount: 60, accountId })] });
    return tellDeletion(paidBack, { accounts, isOwner: true });
  };
  expect(tell("wechat")).toBe("账户余额会跟着变：「现金抽屉」少 60.00，「微信零钱」多 60.00。");
  expect(tell("drawer")).toBe("");
});

test("a balance that changes is never said to stay, also where older money is kept out of it", () => {
  const accounts = ["现金抽屉", "微信零钱"].map((name) => account({ id: name, name }));
  const [drawer, wechat] = ["现金抽屉", "微信零钱"] as const;
  const tell = (kept: [string, number][], moved: [string, number][]) =>
    tellKept({ record: undefined, all: new Map(), kept: new Map(kept), moved: new Map(moved) }, accounts);
  expect(tell([[drawer, 30]], [])).toBe("「现金抽屉」的余额不变：这是填余额以前的账");
  // The drawer is in both maps, so it is told as moved and not named as unchanged.
  expect(tell([[drawer, 30]], [[drawer, 60]])).toBe("「现金抽屉」多 60.00；其余是填余额以前的账");
  expect(tell([[drawer, 30]], [[wechat, -60]])).toBe(
    "「微信零钱」少 60.00；「现金抽屉」的余额不变：这是填余额以前的账",
  );
  expect(tell([], [[wechat, -60]])).toBe("");
});
