import { expect, test } from "vitest";
import { advisePaid, begunWith, findPaidTwice, followOthers, tellPaidElsewhere } from "./paidElsewhere";
import { account, expense } from "./records/samples/money";
import { order, refund } from "./records/samples/order";
import { purchase, purchaseItem } from "./records/samples/purchasing";

const accounts = [account({ id: "drawer", name: "现金抽屉" }), account({ id: "wechat", name: "微信" })];
const [inCash, byWechat] = [
  { payMethod: "现金", accountId: "drawer" },
  { payMethod: "微信", accountId: "wechat" },
];

test("a bill that two people pay at once keeps what the other one has paid, with its account", () => {
  const owed = expense({ amount: 90, settled: false, payMethod: "月结挂账", accountId: "" });
  const paidBy = { id: "usr_2", name: "小林" };
  const paid = { ...owed, ...inCash, settled: true, paidBy };
  const typed = { ...owed, ...byWechat, settled: true, remark: "十二月" };
  expect(followOthers(typed, owed, paid)).toEqual({ ...paid, remark: "十二月" });
  expect(followOthers(typed, owed, { ...owed, amount: 95 })).toEqual({ ...typed, amount: 95 });
  expect(tellPaidElsewhere(owed, paid, accounts)).toBe("小林刚付了 90.00（现金抽屉）");

  // More was typed than the colleague has paid: only that has left the drawer.
  const dearer = { ...owed, amount: 95, remark: "十二月" };
  expect(followOthers(dearer, owed, paid)).toEqual({ ...paid, remark: "十二月" });
  expect(advisePaid(dearer, owed, paid)).toContain("实际付了 95.00，就再改一次");

  const open = purchase({ totalAmount: 100, paidAmount: 0, unpaidAmount: 100, ...byWechat });
  const part = { ...open, ...inCash, paidAmount: 40, unpaidAmount: 60 };
  expect(followOthers({ ...open, paidAmount: 60 }, open, part)).toEqual(part);
  const paper = (qty: number, unitCost: number) => purchaseItem({ qty, unitCost, amount: qty * unitCost });
  const [opened, cheaper, latest] = [paper(8, 10), paper(8, 9), paper(12, 10)].map((item) => ({ items: [item] }));
  expect(followOthers(cheaper!, opened!, latest!)).toEqual({ items: [paper(12, 9)] });
  const found = [findPaidTwice(10, 70, 50), findPaidTwice(10, 70, 0), findPaidTwice(0, 0, 40), findPaidTwice(0, 60, 0)];
  expect(found).toEqual([{ mine: 60, theirs: 40 }, { mine: 60, theirs: -10 }, undefined, undefined]);
});

test("what a colleague has collected or taken out of an order is told as such, also where money went back before", () => {
  const owed = order({ totalAmount: 200, unpaidAmount: 100, receivedAmount: 100, accountId: "drawer" });
  const opened = { ...owed, refunds: [refund({ amount: 20, accountId: "drawer" })] };
  const tell = (receivedAmount: number) => tellPaidElsewhere(opened, { ...opened, receivedAmount }, accounts);
  expect([tell(150), tell(60)]).toEqual(["小李刚收了 50.00（现金抽屉）", "另一台电脑刚退了 40.00（现金抽屉）"]);
});

test("a payment whose answer was lost is corrected, and not taken for a colleague's", () => {
  const open = purchase({ totalAmount: 100, paidAmount: 0, unpaidAmount: 100, ...inCash });
  const sent = { ...open, paidAmount: 60 };
  const corrected = { ...sent, paidAmount: 70, ...byWechat };
  const arrived = { ...sent, unpaidAmount: 40 };
  const follow = (latest: typeof open) => followOthers(corrected, begunWith(open, sent, latest), latest);
  expect(follow(arrived)).toMatchObject({ paidAmount: 70, ...byWechat });
  // It never came, and somebody else has paid.
  expect(follow({ ...open, paidAmount: 40 })).toMatchObject({ paidAmount: 40, ...inCash });
});
