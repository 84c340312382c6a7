/*
 * Checks when refuseOtherMoney lets a clerk change or delete a stored record. Shared fixtures are
 * sample records stamped with an operator and a time, since these two and the last count of an
 * account decide whose money is still open to correction. Two tables then spread a few changed
 * fields over a stored record and compare the answer with a piece of the refusal: the first for
 * income, wages, purchases and debts, the second for orders on which money was taken.
 */
import { expect, test } from "vitest";
import type { MoneyRecord } from "./countedMoney";
import { refuseOtherMoney } from "./movedMoney";
import { bookPayment } from "./payments";
import type { Order } from "./records/order";
import { prepay } from "./records/samples/customer";
import { account, expense, income } from "./records/samples/money";
import { order, payment } from "./records/samples/order";
import { purchase } from "./records/samples/purchasing";

/**
 * The owner is let through before anything else is looked at; the clerk's id is what gets compared
 * with the operator of the money.
 */
const [boss, clerk] = [{ id: "boss", role: "owner" } as const, { id: "clerk", role: "staff" } as const];
const today = "2025-03-02";
const countedAt = `${today} 18:00:00`;
/**
 * Of these only the drawer is given a count. Times compare as text, so money entered at 09:00 is
 * closed by the count at 18:00.
 */
const accounts = [
  account({ id: "drawer", openingBalance: 500, openingDate: today, countedAt, updatedAt: countedAt }),
  ...["bank", "wechat"].map((id) => account({ id })),
];
const [ofBoss, ofClerk] = ["boss", "clerk"].map((operatorId) => ({ operatorId, createdAt: `${today} 09:00:00` }));
/**
 * Still the clerk's own, but of another day: that closes money already entered, while a purchase
 * with nothing paid may still get dearer.
 */
const yesterday = { ...ofClerk, createdAt: "2025-03-01 09:00:00" };

const waste = income({ amount: 500, accountId: "wechat", ...ofBoss });
const wages = expense({ amount: 800, accountId: "wechat", ...ofBoss });
/**
 * Unsettled wages hold no money, so deleting them is free. Raising them is not: 1800 against 800
 * could be paid next and the difference kept.
 */
const owed = { ...wages, settled: false };
/**
 * Who paid and when go before who entered the record, so these 800 are the clerk's to correct
 * although the owner wrote them down.
 */
const paidByClerk = { ...wages, paidAt: ofClerk?.createdAt, paidBy: { id: "clerk", name: "小林" } };
const paper = purchase({ totalAmount: 100, paidAmount: 100, accountId: "bank", ...ofBoss });
/**
 * Paying the other 60 keeps the price at 100. With 100 paid and 50 overpaid the money exceeds that
 * price, which is refused as dearer.
 */
const partPaid = { ...paper, paidAmount: 40, unpaidAmount: 60 };
const onAccount = { ...paper, paidAmount: 0, unpaidAmount: 100 };
/**
 * The operator and time on the payment itself override those of the purchase, which is the
 * owner's.
 */
const paidLater = { ...paper, payments: [{ amount: 100, payMethod: "现金", accountId: "bank", ...ofClerk }] };
/**
 * Nothing is received here, so refusals come from who opened the order and on which day, not from
 * booked money.
 */
const debt = (who?: Partial<Order>) => order({ totalAmount: 450, unpaidAmount: 450, ...who });
const ofSky = { customerId: "sky", customerName: "蓝天广告" };
const ofSchool = { customerId: "school", customerName: "育才学校" };
/**
 * Only the stored side is excused as a walk-in: a nameless debt may be given to a known customer,
 * but a known customer's debt may not become nobody's.
 */
const walkIn = { customerId: "", customerName: "散客" };
const dearer = { totalAmount: 200, unpaidAmount: 100 };
/**
 * Pieces of the refusals, long enough to tell them apart: the semicolon keeps the price text from
 * fitting the one for booked money. The date piece fits both the text for paid records and the one
 * for debts.
 */
const [booked, price, date, others] = ["已入账的钱", "需店长操作；", "改日期需店长操作", "别人开的"];

// In a row stand the title, the stored record, the changed fields, the user and the expected
// piece. Undefined fields mean that the record is deleted; an empty piece means that the change is
// allowed.
test.each<[string, MoneyRecord, object | undefined, typeof boss | typeof clerk, string]>([
  ["less income", waste, { amount: 50 }, clerk, booked],
  ["less income, by whoever entered it another day", { ...waste, ...yesterday }, { amount: 50 }, clerk, booked],
  ["less income, by whoever mistyped it that day", { ...waste, ...ofClerk }, { amount: 50 }, clerk, ""],
  ["less income, counted since", { ...waste, ...ofClerk, accountId: "drawer" }, { amount: 50 }, clerk, booked],
  ["less income, by the owner", waste, { amount: 50 }, boss, ""],
  ["another remark", waste, { remark: "三袋" }, clerk, ""],
  ["income of another day", waste, { date: "2024-12-15" }, clerk, date],
  ["higher wages", wages, { amount: 1800 }, clerk, price],
  ["higher wages, to be paid next", owed, { amount: 1800 }, clerk, price],
  ["wages from the drawer", wages, { accountId: "drawer" }, clerk, booked],
  ["wages taken back, to be paid again", wages, { settled: false }, clerk, booked],
  ["wages that were owed", owed, { settled: true }, clerk, ""],
  ["wages that the clerk has just paid, from the bank", paidByClerk, { accountId: "bank" }, clerk, ""],
  ["dearer goods", paper, { totalAmount: 200, paidAmount: 200 }, clerk, price],
  ["dearer goods, to be paid next", onAccount, dearer, clerk, price],
  ["dearer goods of one's own", { ...onAccount, ...yesterday }, dearer, clerk, ""],
  ["less paid for goods", partPaid, { paidAmount: 0, unpaidAmount: 100 }, clerk, booked],
  ["the rest for goods", partPaid, { paidAmount: 100, unpaidAmount: 0 }, clerk, ""],
  ["more than the rest for goods", partPaid, { paidAmount: 100, overpaidAmount: 50 }, clerk, price],
  ["goods that went back", paper, { totalAmount: 60, paidAmount: 60, overpaidAmount: 40 }, clerk, ""],
  ["goods that the clerk has just paid, by WeChat", paidLater, { payments: [], payMethod: "微信" }, clerk, ""],
  ["wages, deleted to be entered anew", wages, undefined, clerk, booked],
  ["wages that were owed, deleted", owed, undefined, clerk, ""],
  ["goods, deleted", partPaid, undefined, clerk, booked],
  ["a debt, deleted", debt(ofBoss), undefined, clerk, others],
  ["a debt of one's own of yesterday, deleted", debt(yesterday), undefined, clerk, others],
  ["the same, lowered to nothing before", order(yesterday), undefined, clerk, others],
  ["a debt of one's own of today, deleted", debt(ofClerk), undefined, clerk, ""],
  ["a debt, deleted by the owner", debt(ofClerk), undefined, boss, ""],
  ["a debt, to another customer", debt({ ...ofBoss, ...ofSky }), ofSchool, clerk, "改客户"],
  ["a debt, to nobody", debt({ ...ofBoss, ...ofSky }), walkIn, clerk, "改客户"],
  ["a debt, to another year", debt({ ...ofBoss, ...ofSky }), { businessDate: "2024-03-20 10:00" }, clerk, date],
  ["a debt of a walk-in who turns out to be known", debt(ofBoss), ofSky, clerk, ""],
  ["a debt without a name, saved as that of a walk-in", debt({ ...ofBoss, customerName: "" }), walkIn, clerk, ""],
  ["a debt whose name had a blank", debt({ ...ofBoss, customerName: "蓝天 " }), { customerName: "蓝天" }, clerk, ""],
  ["a debt of a customer who has another name now", debt({ ...ofBoss, ...ofSky }), { customerName: "蓝天" }, clerk, ""],
  ["a debt of one's own of today, to another customer", debt({ ...ofClerk, ...ofSky }), ofSchool, clerk, ""],
  ["a paid order, to another customer", order({ ...ofBoss, ...ofSky, receivedAmount: 450 }), ofSchool, clerk, ""],
  ["a deposit, taken back", prepay({ amount: 500, ...ofBoss }), undefined, clerk, booked],
  ["a deposit, taken back by whoever mistyped it that day", prepay({ amount: 500, ...ofClerk }), undefined, clerk, ""],
])("money that has moved is the owner's to change: %s", (_, stored, changed, user, refusal) => {
  // A string matches wherever it occurs, and an empty one would match any refusal, so an allowed
  // change is held against a pattern for empty text.
  expect(refuseOtherMoney(stored, changed && { ...stored, ...changed }, { user, today, accounts })).toMatch(
    refusal || /^$/,
  );
});

const paid = (fields: Partial<Order>) =>
  order({ totalAmount: 200, receivedAmount: 100, unpaidAmount: 100, payMethod: "现金", ...fields });
/**
 * Of the 100 received, 30 came from the prepaid balance and 70 are cash. Setting the prepaid part
 * to 40 leaves 60 in cash, which counts as taking out 10.
 */
const old = paid({ ...yesterday, prepayAmount: 30 });
const mistyped = paid({ ...ofClerk });
/**
 * Paid wholly from the balance of one customer. Such money could be paid out of any account, so
 * the count of the drawer closes it even for the clerk who entered it that morning.
 */
const prepaid = paid({ ...ofClerk, receivedAmount: 200, unpaidAmount: 0, prepayAmount: 200, customerId: "school" });
/**
 * Moving the 60 to the drawer leaves the total at 100 but the bank with 0 instead of 60, so sums
 * must be compared by account too.
 */
const [inDrawer, inBank] = [payment({ amount: 40, accountId: "drawer" }), payment({ amount: 60, accountId: "bank" })];
const inTwoWays = paid({ accountId: "bank", payMethod: "微信", payments: [inDrawer, inBank] });
/**
 * The change of account is made on the order alone and must still count as moving this 100 out of
 * the drawer.
 */
const allInDrawer = paid({ accountId: "drawer", payments: [payment({ amount: 100, payMethod: "" })] });
/**
 * Books a further payment under the clerk's name, today at 19:00, whoever opened the order and
 * whenever.
 */
const collect = (stored: Order, amount: number, accountId: string) => {
  const entry = { id: "pay_2", createdAt: `${today} 19:00:00`, date: today, kind: "", diff: 0, note: "" } as const;
  return bookPayment(stored, { ...entry, amount, accountId, payMethod: "微信" }, { id: "clerk", name: "小林" });
};
/**
 * The order is of yesterday but its money of today, so the clerk may still lower it. Where 70 in
 * cash were there before, receiving 90 with 30 prepaid leaves 60, and that is refused.
 */
const collected = collect(paid({ ...yesterday, receivedAmount: 0 }), 130, "wechat");
const lessCash = { receivedAmount: 99 };
/**
 * Cash is 0 before and after, so what is missing is the 200 on the customer's balance, and the
 * refusal speaks of the deduction.
 */
const released = { totalAmount: 100, receivedAmount: 0, prepayAmount: 0, unpaidAmount: 100 };
const [lessText, elsewhereText] = ["减少已收需店长操作", "改它的结算方式或收款账户需店长操作"];
const releasedText = "减少抵扣需店长操作";

// Rows are read as above, without deletions. An order of today that ever received money may not
// leave the day, even by its own clerk and with 0 received now. A stored day still to come, such
// as one in 2052, may be put right. The advice to type 170.00 is the 70 in cash plus the 100
// unpaid.
test.each<[string, Order, Partial<Order>, typeof boss | typeof clerk, string]>([
  ["less, by staff on another day", old, lessCash, clerk, `本单已收 70.00 元，${lessText}`],
  ["prepaid money for what was cash", old, { prepayAmount: 40 }, clerk, lessText],
  ["less, by a colleague on the same day", { ...mistyped, operatorId: "other" }, lessCash, clerk, lessText],
  ["less, by whoever mistyped it that day", mistyped, lessCash, clerk, ""],
  ["less, counted since", { ...mistyped, accountId: "drawer" }, lessCash, clerk, lessText],
  [
    "less of what the owner took on it that day",
    { ...mistyped, payments: [payment({ amount: 100, ...ofBoss })] },
    lessCash,
    clerk,
    lessText,
  ],
  ["less of what was just taken for an old order", collected, { receivedAmount: 100 }, clerk, ""],
  ["cash, of what was just taken for an old order", collected, { accountId: "drawer", payMethod: "现金" }, clerk, ""],
  ["less than was there before that", collect(old, 30, "wechat"), { receivedAmount: 90 }, clerk, lessText],
  ["prepaid money back on its balance", old, { receivedAmount: 70, prepayAmount: 0 }, clerk, releasedText],
  ["prepaid money of one's own order, a drawer counted since", prepaid, released, clerk, releasedText],
  ["prepaid money of another customer", { ...prepaid, ...yesterday }, { customerId: "cafe" }, clerk, releasedText],
  ["less, by the owner", old, lessCash, boss, ""],
  ["another account", allInDrawer, { accountId: "bank" }, clerk, elsewhereText],
  ["no account", allInDrawer, { accountId: "" }, clerk, elsewhereText],
  ["another way to pay", old, { payMethod: "微信" }, clerk, elsewhereText],
  [
    "one of two payments",
    inTwoWays,
    { payments: [inDrawer, { ...inBank, accountId: "drawer" }] },
    clerk,
    elsewhereText,
  ],
  ["the rest, before it is typed", old, { payMethod: "微信" }, clerk, "请把「已收金额」改成 170.00"],
  ["another account, by the owner", allInDrawer, { accountId: "bank" }, boss, ""],
  ["an account for money that has none", old, { accountId: "drawer" }, clerk, ""],
  ["the rest, paid in another way", allInDrawer, collect(allInDrawer, 10, "wechat"), clerk, ""],
  ["another day", old, { businessDate: "2025-02-28 10:00" }, clerk, date],
  [
    "another day, of one's own of today",
    { ...mistyped, businessDate: today },
    { businessDate: "2025-03-01" },
    clerk,
    date,
  ],
  ["another day, of one's own of yesterday", mistyped, { businessDate: "2025-02-28 10:00" }, clerk, ""],
  [
    "another day, of one's own of today whose money was taken out first",
    { ...mistyped, businessDate: today, receivedAmount: 0, prepayAmount: 0, mostReceived: 64 },
    { businessDate: "2025-03-01" },
    clerk,
    date,
  ],
  ["today, of one's own", { ...mistyped, businessDate: "2025-02-28 10:00" }, { businessDate: today }, clerk, ""],
  ["the right year", { ...old, businessDate: "2052-03-01 10:00" }, { businessDate: "2025-03-01 10:00" }, clerk, ""],
  ["another hour", old, { businessDate: "2025-03-01 12:00" }, clerk, ""],
])("money on a stored order is the owner's to take out or to move: %s", (_, stored, changed, user, refusal) => {
  expect(refuseOtherMoney(stored, { ...stored, ...changed }, { user, today, accounts })).toMatch(refusal || /^$/);
});
