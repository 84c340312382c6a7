import { expect, test } from "vitest";
import { sampleOrder } from "../../../../../tests/documents/page/sampleOrder";
import { DEFAULT_SETTINGS } from "../../../core/defaultSettings";
import { paidWays } from "../../../core/payments";
import type { Order, OrderPayment, Refund } from "../../../core/records/order";
import { amountPairs, infoPairs, itemTitle, planReceiptSheets, shopLines } from "./receiptForm";

const order = (fields: Partial<Order> = {}): Order => ({ ...sampleOrder(1), ...fields });
const amounts = (fields: Partial<Order>) => Object.fromEntries(amountPairs(order(fields), "2025-03-10 08:00"));

test.each([
  ["triple", 0, [12]],
  ["triple", 12, [12]],
  ["triple", 13, [12, 12]],
  ["triple", 25, [12, 12, 12]],
  ["a4", 3, [6]],
  ["a4", 30, [30]],
] as const)("on %s, %i lines fill sheets of %j rows", (paper, lines, rows) => {
  expect(planReceiptSheets(sampleOrder(lines).items, paper).map((sheet) => sheet.length)).toEqual(rows);
});

test("lines are numbered through from sheet to sheet", () => {
  const [, second] = planReceiptSheets(sampleOrder(13).items, "triple");
  expect(second?.[0]).toMatchObject({ number: 13, item: { price: 12.35 } });
  expect(second?.[1]?.item).toBeUndefined();
});

test("amounts that are nothing are left out", () => {
  expect(Object.keys(amounts({}))).toEqual([
    "应收金额：",
    "实收金额（净）：",
    "未结金额：",
    "结算方式：",
    "客户签字：",
    "说明备注：",
    "打印时间：",
  ]);
});

test("the discount by rate is told apart from the one by amount, voided refunds count nowhere", () => {
  const refund = { amount: 20 } as Refund;
  expect(
    amounts({
      grossAmount: 100,
      discountRate: 90,
      discountAmount: 5,
      totalAmount: 85,
      receivedAmount: 85,
      refunds: [refund, { ...refund, voidedAt: "2025-03-01 10:00:00" }],
    }),
  ).toMatchObject({
    "协议折扣：": "9 折（−10.00）",
    "优惠 / 让利：": "5.00",
    "实收金额（净）：": "65.00（陆拾伍元整）",
    "已退款：": "20.00（1 笔）",
    "打印时间：": "2025-03-10 08:00",
  });
});

test("money that came in two ways is not printed as paid in the last one", () => {
  const sold = order({ totalAmount: 60.5, receivedAmount: 60.5, payMethod: "现金", accountId: "cash" });
  const payment = { payMethod: "现金", accountId: "cash", amount: 30.25 } as OrderPayment;
  const payments = [{ ...payment, payMethod: "微信", accountId: "wechat" }, payment];
  expect(amounts({ ...sold, payments })["结算方式："]).toBe("微信、现金");
  expect(amounts({ ...sold, payments: [payment, payment] })["结算方式："]).toBe("现金");
  // The second never came: an edit has taken it out again.
  const corrected = { ...sold, receivedAmount: 30.25, payments };
  expect(amounts(corrected)["结算方式："]).toBe("微信");
  expect([...paidWays(corrected)]).toEqual([["微信", 30.25]]);
  const prepaid = { ...payment, amount: 60.5, note: "开单页收款（其中预存抵扣 60.50）" };
  expect(amounts({ ...sold, prepayAmount: 60.5, payments: [prepaid] })["结算方式："]).toBe("预存抵扣");
  // What an order on credit proposes for its payment has not happened yet.
  const owed = order({ totalAmount: 60.5, unpaidAmount: 60.5, payMethod: "微信" });
  expect(amounts(owed)["结算方式："]).toBe("未付款");
  expect(amounts({ ...owed, payMethod: "月结挂账" })["结算方式："]).toBe("月结挂账");
});

test("empty fields show a stroke, and what is owed by a rounding counts as settled", () => {
  const info = Object.fromEntries(
    infoPairs(order({ contact: "", customerPhone: "", taskName: "", businessDate: "2025-03-09", unpaidAmount: 0.009 })),
  );
  expect(info).toMatchObject({
    "本单联络：": "/",
    "制作任务：": "/",
    "业务日期：": "2025-03-09",
    "单据状态：": "已结清",
  });
});

test.each<[string, Partial<Order>]>([
  ["2025-03-09 10:15:33", { createdAt: "2025-03-09 10:15:33", businessDate: "2025-03-09 10:12" }],
  // Written down in the evening of another day: before it was delivered, all the same.
  ["2025-03-07 16:00", { createdAt: "2025-03-09 10:15:33", businessDate: "2025-03-07 16:00" }],
  ["2025-03-07", { createdAt: "2025-03-07 12:00", businessDate: "2025-03-07", importedAt: "2025-04-01 09:00:00" }],
])("the slip tells %s as the time of the order", (time, fields) => {
  expect(infoPairs(order(fields))).toContainEqual(["委托时间：", time]);
});

test("the shop's lines leave out what is not set", () => {
  expect(shopLines({ ...DEFAULT_SETTINGS, phone: "0571", qq: "8001" })).toEqual([
    "电话：0571\u3000QQ：8001",
    DEFAULT_SETTINGS.receiptFooter,
  ]);
});

test.each([
  ["名片", "300g 铜版纸", "名片\u00a0\u00a0300g 铜版纸"],
  ["黑白打印，A4（普通纸）", "普通纸", "黑白打印，A4（普通纸）"],
  ["户内相纸", "户内相纸", "户内相纸"],
  ["名片", "名片，双面", "名片\u00a0\u00a0双面"],
  ["海报", "海报纸", "海报\u00a0\u00a0海报纸"],
  ["名片", "", "名片"],
])("%s, described as %j, is printed as %s", (name, spec, title) => {
  expect(itemTitle({ name, spec })).toBe(title);
});
