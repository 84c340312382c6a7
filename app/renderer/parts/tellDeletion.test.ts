import { expect, test } from "vitest";
import { account } from "../core/records/samples/money";
import { order, refund } from "../core/records/samples/order";
import { tellDeletion } from "./tellDeletion";

test("a deletion tells of each account, also where the sum of all stays as it is", () => {
  const accounts = [account({ id: "drawer", name: "现金抽屉" }), account({ id: "wechat", name: "微信零钱" })];
  const tell = (accountId: string) => {
    const paidBack = order({ accountId: "drawer", receivedAmount: 60, refunds: [refund({ amount: 60, accountId })] });
    return tellDeletion(paidBack, { accounts, isOwner: true });
  };
  expect(tell("wechat")).toBe("账户余额会跟着变：「现金抽屉」少 60.00，「微信零钱」多 60.00。");
  expect(tell("drawer")).toBe("");
});
