import { expect, test } from "vitest";
import { todayDate } from "./basics/dates";
import { refuseOtherMoney } from "./movedMoney";
import { expense, income } from "./records/samples/money";
import { purchase } from "./records/samples/purchasing";

const [boss, clerk] = [{ id: "boss", role: "owner" } as const, { id: "clerk", role: "staff" } as const];
const waste = income({ amount: 500, accountId: "wechat", operatorId: "boss" });
const wages = expense({ amount: 800, accountId: "wechat", operatorId: "boss" });
const paper = purchase({ totalAmount: 100, paidAmount: 100, accountId: "bank", operatorId: "boss" });
const partPaid = { ...paper, paidAmount: 40, unpaidAmount: 60 };
const mistyped = { ...waste, operatorId: "clerk", createdAt: `${todayDate()} 00:00:01` };
const [booked, paid, dearer] = ["已入账的金额和账户", "已付的钱", "加货或加价需店长操作"];

type Booked = Parameters<typeof refuseOtherMoney>[0];

test.each<[string, Booked, object, typeof boss | typeof clerk, string]>([
  ["less income", waste, { amount: 50 }, clerk, booked],
  ["less income, by whoever entered it another day", { ...waste, operatorId: "clerk" }, { amount: 50 }, clerk, booked],
  ["less income, by whoever mistyped it that day", mistyped, { amount: 50 }, clerk, ""],
  ["less income, by the owner", waste, { amount: 50 }, boss, ""],
  ["another remark", waste, { remark: "三袋" }, clerk, ""],
  ["higher wages", wages, { amount: 1800 }, clerk, booked],
  ["wages from the drawer", wages, { accountId: "drawer" }, clerk, booked],
  ["wages taken back, to be paid again", wages, { settled: false }, clerk, booked],
  ["wages that were owed", { ...wages, settled: false }, { settled: true }, clerk, ""],
  ["dearer goods", paper, { totalAmount: 200, paidAmount: 200 }, clerk, dearer],
  ["dearer goods, to be paid next", paper, { totalAmount: 200, unpaidAmount: 100 }, clerk, dearer],
  ["less paid for goods", partPaid, { paidAmount: 0, unpaidAmount: 100 }, clerk, paid],
  ["the rest for goods", partPaid, { paidAmount: 100, unpaidAmount: 0 }, clerk, ""],
])("money that has moved is the owner's to change: %s", (_, stored, changed, user, refusal) => {
  expect(refuseOtherMoney(stored, { ...stored, ...changed }, user)).toMatch(refusal || /^$/);
});
