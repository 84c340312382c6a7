/*
 * Puts small sheets through the import preview and checks the orders, customers, repayments,
 * figures and messages that come out. A case gives the headings, the rows of cells and, where it
 * matters, what is on the books already: accounts, customers, products or earlier orders. Several
 * cases feed the orders of one preview into the next as context, which shows that a book brought
 * in twice adds nothing twice. Messages count the heading as row 1, so the first row of cells is 第
 * 2 行. The clock stands still, because days without a year, days still to come and orders without
 * a day are all judged by today.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { flowsOf, orderLedgerEntries } from "../../../core/cashFlow";
import { DEFAULT_SETTINGS } from "../../../core/defaultSettings";
import { shownSums } from "../../../core/figureRights";
import { isOpeningDebt } from "../../../core/openingDebt";
import { createBlankOrderItem } from "../../../core/orderLines";
import { computeOrderItem, hasExcess, netReceived, openAmount } from "../../../core/orderMath";
import type { Order } from "../../../core/records/order";
import { customer } from "../../../core/records/samples/customer";
import { account } from "../../../core/records/samples/money";
import { order, payment, refund } from "../../../core/records/samples/order";
import { product } from "../../../core/records/samples/product";
import { UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import { exportCustomersExcel } from "../../exports/archives";
import { exportOrdersExcel } from "../../exports/orders";
import { exportWorkbook } from "../../exportWorkbook";
import type { CellValue } from "../../readWorkbook";
import { parseImportPayMethod } from "./cells";
import type { ImportContext } from "./preview";
import { previewOf, previewWith } from "./preview.samples";

vi.mock("../../exportWorkbook", () => ({ exportWorkbook: vi.fn() }));

// Today is 10 January 2026 in each case, as months count from 0. Expected days, generated codes
// such as KH2601100001 and the texts that name 2026-01-10 all rest on it.
beforeEach(() => {
  // Only Date is replaced: real timers go on, so the awaited previews can finish without anybody
  // advancing a clock.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 0, 10, 9, 30) });
  // Vitest runs a function that beforeEach returns as the clean-up after the case, so a day moved
  // by goToNextDay does not reach the next one.
  return () => vi.useRealTimers();
});

/**
 * For a second import on a later day: an order that merely got the day of its import must be known
 * again although today has changed.
 */
const goToNextDay = () => vi.setSystemTime(new Date(2026, 0, 11, 9, 30));

describe("the money of an old order", () => {
  // A row begins with number, customer and goods, filled in below; the seven cells of a case are
  // the rest, from 金额 to 状态. An empty string is a cell that says nothing, which differs from a 0
  // that was written.
  const HEAD = "单号 客户名称 品名 金额 优惠 应收 已收 抹零 预存抵扣 状态";
  // The four sums are what the order came to, what was received, what was forgiven and what is
  // still owed, in that order.
  const money = (name: string, cells: CellValue[], [total, received, wiped, unpaid]: number[], warning?: string) =>
    ({ name, cells, money: { total, received, wiped, unpaid }, warning }) as const;

  // The same cells mean different things by what they prove together. 100 with a discount of 5
  // comes to 95 when 95 was paid, but stays 100 when 50 was paid, as nothing shows that the
  // discount is still to come off. A total of 230 below lines of 240 is refused for want of a
  // discount; below lines of 250 a discount of 30 covers the gap of 20, and 230 stands.
  test.each([
    money("a discount that explains the total", [250, 20, 230, 230, "", "", ""], [230, 230, 0, 0]),
    money("a discount without a total", [250, 20, "", 100, "", "", ""], [230, 100, 0, 130]),
    money("a total above the lines", [240, "", 250, 0, "", "", ""], [250, 0, 0, 250]),
    money("a total below the lines", [240, "", 230, 0, "", "", ""], [240, 0, 0, 240], "单据合计小于明细合计"),
    money("a discount that explains a part", [250, 10, 230, 0, "", "", ""], [240, 0, 0, 240], "单据合计小于明细合计"),
    money("a discount larger than the difference", [250, 30, 230, 0, "", "", ""], [230, 0, 0, 230]),
    money(
      "a discount that explains what was not paid",
      [100, 5, 100, 95, "", "", ""],
      [95, 95, 0, 0],
      "按优惠后的 95.00",
    ),
    money("a discount beside a debt", [100, 5, 100, 50, "", "", ""], [100, 50, 0, 50]),
    money("settled without a sum", [250, "", "", "", "", "", "已结清"], [250, 250, 0, 0]),
    money("settled with a remainder forgiven", [100, "", "", "", 5, "", "已结清"], [100, 95, 5, 0]),
    money("a part that the state names", [180, "", "", "", "", "", "已收100"], [180, 100, 0, 80]),
    money("settled for less", [100, "", "", 90, "", "", "已结清"], [100, 90, 10, 0], "差额按抹零处理"),
    money("a deposit settles nothing", [500, "", "", 100, "", "", "已收定金"], [500, 100, 0, 400]),
    money("more received than due", [100, "", "", 120, "", "", ""], [100, 100, 0, 0], "已按应收封顶"),
    money("all from prepaid money", [50, "", "", 0, "", 50, ""], [50, 50, 0, 0], "50.00 元预存抵扣找不到"),
    money("prepaid money beside the rest", [100, "", "", 70, "", 30, "已结清"], [100, 100, 0, 0], "预存抵扣"),
    money("more prepaid money than was received", [80, "", "", 30, "", 50, ""], [80, 80, 0, 0], "预存抵扣"),
    money("prepaid money among what was received", [100, "", "", 60, "", 40, ""], [100, 60, 0, 40], "预存抵扣"),
    money("a remainder forgiven", [100.5, "", "", 100, 0.5, "", ""], [100.5, 100, 0.5, 0]),
    money("a total without what was forgiven", [95, "", 95, 95, 5, "", ""], [95, 95, 0, 0]),
    money("sums with their unit", ["250元", "", "¥1,280.00", "1,000 元", "", "", ""], [1280, 1000, 0, 280]),
  ])("$name", async ({ cells, money: { total, received, wiped, unpaid }, warning }) => {
    const { orders, warnings, stats } = await previewOf("orders", HEAD, [["A1", "散客", "名片", ...cells]]);
    expect(orders).toMatchObject([
      { totalAmount: total, receivedAmount: received, wipeAmount: wiped, unpaidAmount: unpaid },
    ]);
    const [made] = orders;
    // Three sums must agree in each case: the lines add up to the gross amount, that less the
    // discount is the total, and the payments add up to what was received. An order that breaks
    // one of them would show different figures in different places.
    const lines = made!.items.reduce((sum, { amount }) => sum + amount, 0);
    expect(made!.grossAmount).toBe(lines);
    expect(made!.grossAmount - made!.discountAmount).toBe(total);
    // withMoneyEntries writes payments only for a sum above zero; otherwise the list stays empty
    // and adds up to 0.
    expect(made!.payments?.reduce((sum, { amount }) => sum + amount, 0)).toBe(Math.max(0, received!));
    expect(stats).toMatchObject({ created: 1, orderAmount: total, receivedAmount: received, unpaidAmount: unpaid });
    // Any text contains the empty string, so this line proves nothing for a case without a
    // warning; the next one demands that there is none at all.
    expect(warnings.join()).toContain(warning ?? "");
    if (!warning) expect(warnings).toEqual([]);
  });
});

describe("an order of 1000", () => {
  // The head holds only the columns that follow 金额, with one cell for each. The sums are received,
  // forgiven, written off as a bad debt, and still owed; together they come to 1000 in each case.
  const paid = (
    head: string,
    cells: CellValue[],
    [received, wiped, writtenOff, unpaid]: number[],
    warning?: string,
  ) => ({ head, cells, money: { received, wiped, writtenOff, unpaid }, warning });

  // A bare figure below a payment column may be a day or a sum. 6.2 can be a day and would be very
  // little for 1000, so the order counts as paid; 13.5 cannot, as there is no month 13, so 13.5
  // was received and 986.5 is owed. With a unit, 6.20元 is a sum again and adds to the 300 before
  // it: 306.2. Where both readings stay open, as with 微信12.28, nothing is booked and a warning
  // quotes the cell.
  test.each([
    paid("已付 结清", ["", "是"], [1000, 0, 0, 0]),
    paid("已付 结清", [200, "否"], [200, 0, 0, 800]),
    paid("定金 结清", [300, 700], [1000, 0, 0, 0]),
    paid("定金 结清", [300, 600], [900, 0, 0, 100], "「结清」写了 600.00 元，还差 100.00 元"),
    paid("结清", ["6.20"], [1000, 0, 0, 0], "「结清」写的「6.20」按日期读，算已付清"),
    paid("定金 结清", [300, "2025-06-20"], [1000, 0, 0, 0]),
    paid("收款", [6.2], [1000, 0, 0, 0], "「收款」写的「6.2」按日期读，算已付清（这样的有 1 张）"),
    paid("收款", ["6月20日"], [1000, 0, 0, 0]),
    paid("收款", [13.5], [13.5, 0, 0, 986.5]),
    paid("收款日期", [45_773], [1000, 0, 0, 0]),
    paid("已付 收款日期", [300, "2025-06-20"], [300, 0, 0, 700]),
    paid("已付 抹零 结清", [300, 5, "6月20日"], [995, 5, 0, 0]),
    paid("已付 结清", [980, 18.5], [998.5, 0, 0, 1.5], "还差 1.50 元"),
    paid("已付", [999.5], [999.5, 0.5, 0, 0], "散客已付款但已收少于应收，差额按抹零处理"),
    paid("已付 结清", [300, "6.20元"], [306.2, 0, 0, 693.8], "还差 693.80 元"),
    paid("定金 已付", [300, 700], [1000, 0, 0, 0]),
    paid("定金 已付", [300, 1000], [1000, 0, 0, 0]),
    paid("定金 已付", [500, 200], [700, 0, 0, 300]),
    paid("定金 已付", [100, 380], [380, 0, 0, 620], "看不出是不是分开收的"),
    paid("定金 已付", [300, ""], [300, 0, 0, 700]),
    paid("定金 已付 欠款", [300, 700, 0], [1000, 0, 0, 0]),
    paid("定金 已付 欠款", [100, 380, 520], [480, 0, 0, 520]),
    paid("已付定金 已付尾款", [300, 700], [1000, 0, 0, 0]),
    paid("首款 尾款已付", [300, 700], [1000, 0, 0, 0]),
    paid("订金 尾款", [300, "已付"], [1000, 0, 0, 0]),
    paid("订金 尾款", [300, 700], [300, 0, 0, 700], "「尾款」只写了金额，看不出收了没有：1 张（700.00 元）"),
    paid("定金 尾款 是否结清", [300, 700, "是"], [1000, 0, 0, 0]),
    paid("定金 未付尾款", [300, 700], [300, 0, 0, 700]),
    paid("定金 状态", [300, "付了尾款"], [1000, 0, 0, 0]),
    paid("定金 状态", [300, "付了一半"], [300, 0, 0, 700], "「付了一半」看不出付了多少"),
    paid("定金 状态", ["√", ""], [0, 0, 0, 1000], "「定金」写的「√」看不出收了多少"),
    paid("已付 坏账 结清", [700, 300, "是"], [700, 0, 300, 0]),
    paid("已付 核销", [700, "是"], [700, 0, 300, 0], "没收的 300.00 元按坏账核销处理"),
    paid("状态", ["坏账"], [0, 0, 1000, 0], "没收的 1000.00 元按坏账核销处理"),
    paid("已付 免掉", [950, 50], [950, 50, 0, 0]),
    paid("已付 状态", [950, "尾款免了"], [950, 50, 0, 0], "没收的 50.00 元按抹零处理"),
    paid("已付 欠", [400, "√"], [400, 0, 0, 600]),
    paid("欠款", ["否"], [1000, 0, 0, 0]),
    paid("已付 欠款", [800, "还差200"], [800, 0, 0, 200]),
    paid("已付 欠款", [400, "年底再说"], [400, 0, 0, 600], "「年底再说」看不出还欠多少"),
    paid("状态", ["已付800，欠200"], [800, 0, 0, 200]),
    paid("定金 尾款日期", [300, "2025-03-04"], [300, 0, 0, 700], "「尾款日期」列没有用上"),
    paid("首付 二期款 状态", [300, 300, ""], [300, 0, 0, 700], "「二期款」列没有用上，有 1 行写了内容（如「300」）"),
    paid("状态 微信 现金", ["", "wx_1", 1000], [0, 0, 0, 1000], "「现金」列没有用上"),
    paid("已付 总价 小计", [400, 1000, 1000], [400, 0, 0, 600]),
    paid("已付 付款情况", [950, "抹零50"], [950, 50, 0, 0]),
    paid("已付 付款情况", [200, "又付300"], [500, 0, 0, 500]),
    paid("已付 付款情况", [200, "尾款800已付"], [1000, 0, 0, 0]),
    paid("已付 付款情况", [200, "尾款2.20已付"], [1000, 0, 0, 0]),
    paid("已付 付款情况", [200, "尾款300已付"], [200, 0, 0, 800], "「尾款300已付」看不出付了多少"),
    paid("已付 付款情况", [200, "余款已清"], [1000, 0, 0, 0]),
    paid("已付 付款情况", [200, "补800"], [200, 0, 0, 800], "「补800」看不出付了多少"),
    paid("已付 付款情况", [200, "付200"], [200, 0, 0, 800]),
    paid("已付", ["现金300"], [300, 0, 0, 700]),
    ...["收款", "付款情况"].flatMap((head) => [
      paid(head, ["付了300 微信"], [300, 0, 0, 700]),
      paid(head, ["已付995，抹零"], [995, 5, 0, 0], "没收的 5.00 元按抹零处理"),
      paid(head, ["12.25已付"], [1000, 0, 0, 0]),
      paid(head, ["微信12.28"], [0, 0, 0, 1000], `「${head}」写的「微信12.28」看不出付了多少`),
      paid(head, ["微信12.28元"], [12.28, 0, 0, 987.72]),
      paid(`定金 ${head}`, [300, "现金12.3"], [300, 0, 0, 700], `「${head}」写的「现金12.3」看不出付了多少`),
      paid(head, ["扣预存"], [1000, 0, 0, 0], "有 1000.00 元预存抵扣找不到对应的预存"),
      paid(head, ["预存付了一半"], [0, 0, 0, 1000], "请加一列「预存抵扣」"),
    ]),
    paid("已付 备注", ["", "已付清 微信"], [1000, 0, 0, 0]),
    paid("已付 备注", ["", "抹零5"], [0, 0, 0, 1000], "「备注」里写到的钱没有用上"),
    paid("已付 备注", ["", "扣卡"], [1000, 0, 0, 0], "有 1000.00 元预存抵扣找不到对应的预存"),
    paid("已付 备注", ["", "1.25结清"], [1000, 0, 0, 0]),
    paid("已付 备注", ["", "免费"], [0, 1000, 0, 0], "没收的 1000.00 元按抹零处理"),
    paid("备注", ["赠送"], [0, 1000, 0, 0], "没收的 1000.00 元按抹零处理"),
    paid("已付 备注", ["", "送的"], [0, 0, 0, 1000], "「备注」里写到的钱没有用上"),
    paid("已付 备注", ["", "付了一半"], [0, 0, 0, 1000], "「备注」里写到的钱没有用上"),
    paid("已付 备注", [1000, "定金300"], [1000, 0, 0, 0]),
    paid("已付 备注", ["", "微信1.5"], [0, 0, 0, 1000], "「备注」里写到的钱没有用上"),
    paid("已付 备注", ["", "客户已收到"], [0, 0, 0, 1000]),
    paid("已付 备注", ["", "尾款已付"], [0, 0, 0, 1000], "「备注」里写到的钱没有用上"),
    paid("已付 备注", [1000, "押金100另收"], [1000, 0, 0, 0], "「备注」里写到的钱没有用上"),
    paid("已付 备注", [1000, "2.5 退款1000"], [1000, 0, 0, 0], "「备注」里写到的钱没有用上"),
    paid("定金 尾款 状态", [300, 700, ""], [300, 0, 0, 700], "「尾款」只写了金额，看不出收了没有"),
  ])("$head: $cells", async ({ head, cells, money: { received, wiped, writtenOff, unpaid }, warning }) => {
    // The goods cost 1000 and the day is given, so a warning can only come from the columns under
    // test.
    const heads = ["日期", "客户", "品名", "金额", ...head.split(" ")];
    const { orders, warnings } = await previewWith("orders", heads, [["2025-03-01", "散客", "画册", 1000, ...cells]]);
    const [made] = orders;
    // An order without a bad debt has no writeOffAmount at all, since withMoneyEntries deletes it
    // when it is empty or zero; hence the fallback to 0.
    expect([made?.receivedAmount, made?.wipeAmount, made?.writeOffAmount ?? 0, made?.unpaidAmount]).toEqual([
      ...[received, wiped, writtenOff, unpaid],
    ]);
    // The whole list is compared, so a second, unexpected message fails the case as well as a
    // missing one.
    expect(warnings).toEqual(warning ? [expect.stringContaining(warning)] : []);
  });
});

test("what the customer's balance paid brought no money in", async () => {
  // Three lines of one customer: 280 paid from the balance, 280 paid by 微信, and 80 given back to
  // the balance.
  const { orders, warnings } = await previewOf("orders", "客户 品名 金额 已付 结算方式", [
    ["蓝天", "画册", 280, 280, "预存扣"],
    ["蓝天", "画册", 280, 280, "微信"],
    ["蓝天", "画册", -80, -80, "预存"],
  ]);
  // The 80 that went back is taken off the order that the balance had paid: 280 − 80 = 200, both
  // as received and as prepaid. The return itself then holds neither, or the same 80 would count
  // twice.
  expect(orders.map(({ payMethod, ...made }) => [payMethod, made.receivedAmount, made.prepayAmount])).toEqual([
    ["无", 200, 200],
    ["微信", 280, 0],
    ["无", 0, 0],
  ]);
  // Money that the balance paid came in earlier, with the top-up. A second ledger entry would
  // raise the account twice, so of the three orders just the one paid by 微信 has an entry.
  expect(orders.flatMap(orderLedgerEntries)).toMatchObject([{ amount: 280, direction: "in" }]);
  // The way to pay tells where the 80 went, so nobody needs to be asked.
  expect(warnings.join()).not.toContain("看不出退了钱没有");
});

test("nor does a deposit or a repayment out of that balance", async () => {
  // Four rows become two orders: the deposit of 30 joins the 70 paid later for the same goods, and
  // the repayment of 50 settles the order of 50.
  const rows = [
    ["2025-12-01", "蓝天", "画册定金", 30, 30, "储值"],
    ["2025-12-05", "蓝天", "画册", 100, 70, "微信"],
    ["2025-12-06", "蓝天", "名片", 50, 0, ""],
    ["2025-12-20", "蓝天", "还款", 50, 50, "储值"],
  ];
  const head = "日期 客户 项目 金额 已付 结算方式";
  const accounts = [account({ id: "wechat", name: "微信零钱" })];
  const { orders, stats } = await previewOf("orders", head, rows, { accounts });
  // 30 + 70 = 100 received, 30 of it prepaid; the second order was paid from the balance
  // altogether.
  expect(orders.map((made) => [made.receivedAmount, made.prepayAmount])).toEqual([
    [100, 30],
    [50, 50],
  ]);
  // Of the 150 received, 80 came off the balance; the 70 by 微信 are the only money that moved into
  // an account.
  expect(orders.flatMap(orderLedgerEntries)).toMatchObject([{ amount: 70, accountId: "wechat" }]);
  expect(stats).toMatchObject({ orderAmount: 150, unpaidAmount: 0 });
  // The deposit and the repayment have no order of their own on the books, yet they must be known
  // again, neither booked anew nor reported as failed.
  const again = await previewOf("orders", head, rows, { accounts, orders });
  expect(again.stats).toMatchObject({ created: 0, failed: 0 });
});

test("an order without a sum came to what was paid and what is left", async () => {
  // Neither an amount nor a total is given, so 400 + 200 = 600 has to serve as the price.
  const { orders } = await previewOf("orders", "客户 品名 已付 欠款", [["散客", "画册", 400, 200]]);
  expect(orders).toMatchObject([{ totalAmount: 600, receivedAmount: 400, unpaidAmount: 200 }]);
});

test("no word that leaves the payment open goes unnamed, however many there are", async () => {
  // Array.from takes the string character by character: ten rows of 10 yuan, each with a word of
  // its own that leaves the payment open.
  const rows = Array.from("一二三四五六七八九十", (word) => ["散客", 10, `找${word}哥`]);
  const { warnings } = await previewOf("orders", "客户 应收 状态", rows);
  // Eight words get a line each and the last two share the ninth, which still quotes both and
  // gives their number and sum: 2 × 10 = 20.
  expect(warnings).toHaveLength(9);
  expect(warnings[8]).toContain("另有 2 种写法也看不出付了多少，如「找九哥」「找十哥」：2 张（20.00 元）按没付记");
});

test("what was paid back for returned goods leaves the account that it came from", async () => {
  const accounts = [account({ id: "zfb", name: "支付宝" })];
  // One piece taken back at 40: amount and payment are both −40. withMoneyEntries turns a negative
  // receipt into a refund of 40 and sets what was received to 0.
  const rows = [["散客", "退海报", -1, 40, -40, -40, "支付宝"]];
  const { orders, stats } = await previewOf("orders", "客户 品名 数量 单价 金额 已付 收款方式", rows, { accounts });
  expect(orders.flatMap(orderLedgerEntries)).toMatchObject([{ accountId: "zfb", direction: "out", amount: 40 }]);
  // A return that was paid out leaves nothing open: the status is paid although the total is below
  // zero.
  expect(orders).toMatchObject([{ totalAmount: -40, unpaidAmount: 0, status: "paid" }]);
  // The refund counts against what was received, 0 − 40 = −40, which equals the total, so no
  // excess is left to give back.
  expect(orders.map((made) => [netReceived(made), hasExcess(made)])).toEqual([[-40, false]]);
  expect(stats).toMatchObject({ orderAmount: -40, receivedAmount: -40, unpaidAmount: 0 });
});

test("what a word alone calls a return or a receipt is none of the sales", async () => {
  // The second row writes 12.8 without a sign and is a return by its word alone, the third and
  // fourth have the sign already, and all three must come to −12.8. The last row is a receipt for
  // 50 without goods.
  const { orders, stats } = await previewOf("orders", "客户 类型 品名 数量 金额 收款情况", [
    ["散客", "销售", "彩页", 100, 128, "已付"],
    ["散客", "退货", "彩页", 10, 12.8, "已退款"],
    ["散客", "退货", "彩页", -10, -12.8, "已付"],
    ["散客", "", "退：印错了", -10, -12.8, "已退"],
    ["散客", "收款单", "", "", 50, "微信"],
  ]);
  // The receipt makes no order: it would otherwise count as a sale of 50.
  expect(orders.map((made) => [made.totalAmount, netReceived(made), made.unpaidAmount])).toEqual([
    [128, 128, 0],
    [-12.8, -12.8, 0],
    [-12.8, -12.8, 0],
    [-12.8, -12.8, 0],
  ]);
  // The receipt is not counted as skipped either, a count that other cases use for rows known to
  // be on the books or to be no sale.
  expect(stats.skipped).toBe(0);
});

// Whether a return is still to come off is a matter of arithmetic. 100 − 20 received − 20 returned
// = 60, just what is owed, so the order comes to 80. With 80 owed, 20 + 80 = 100 leaves no room
// for the return of 2: the sums stay as written and the warning asks for them to be corrected.
test.each([
  ["金额 已收 欠款 退货", [100, 20, 60, 20], [80, 20, 60], false],
  ["金额 应收 已收 退货金额", [100, 80, 30, 20], [80, 30, 50], false],
  ["金额 已收 欠款 退货", [100, 20, 80, 2], [100, 20, 80], true],
  ["金额 已收 退货", [100, 100, 20], [100, 100, 0], true],
])("below %s, %j leave the sums %j, and a return that nothing proves is named", async (head, cells, money, isOpen) => {
  const { orders, warnings } = await previewOf("orders", `客户 品名 ${head}`, [["散客", "彩页", ...cells]]);
  const [made] = orders;
  expect([made?.totalAmount, made?.receivedAmount, made?.unpaidAmount]).toEqual(money);
  expect(warnings).toEqual(isOpen ? [expect.stringContaining("没减过的，请先把金额改成退货后的数")] : []);
});

// Sums beside the ways to pay count when they fit: 60 + 40 = 100, so the balance paid 60. A 60
// that merely stands near 预存 or 充值, as in 加急60, proves nothing and leaves the prepaid part at 0.
// 预存/微信 names two ways without sums, so it is warned of.
test.each<[how: string, remark: string, prepaid: number, warning: string]>([
  ["预存60+微信40", "", 60, ""],
  ["充值卡60、现金40", "", 60, ""],
  ["余额支付60+微信40", "", 60, ""],
  ["微信", "预存扣60，微信40", 60, ""],
  ["微信", "预存客户，加急60", 0, ""],
  ["微信", "充值60，名片40", 0, ""],
  ["预存/微信", "", 0, "不止一种付法"],
])("of 100 paid by %j (%j), the card paid %s", async (how, remark, prepaid, warning) => {
  // The split must come out the same whether the sheet gives the sum that was paid or just the
  // word 已付.
  for (const [head, paid] of [
    ["已付", 100],
    ["结算状态", "已付"],
  ] as const) {
    const columns = `客户 品名 金额 ${head} 结算方式 备注`;
    const { orders, warnings } = await previewOf("orders", columns, [["蓝天", "名片", 100, paid, how, remark]]);
    expect(orders).toMatchObject([{ receivedAmount: 100, prepayAmount: prepaid }]);
    // The ledger gets what the balance did not pay, 100 − 60 = 40, or the full 100 where nothing
    // was prepaid.
    expect(orders.flatMap(orderLedgerEntries)).toMatchObject([{ amount: 100 - prepaid }]);
    expect(warnings.join()).toContain(warning);
  }
});

test("neither an agreed price nor a quote that nobody took is a sale", async () => {
  // A price for a kind of goods, without a quantity, an amount or a day, reads like a price list,
  // so the row fails instead of becoming a sale of 12.
  const prices = await previewWith("orders", ["客户", "品名", "规格", "单价"], [["蓝天", "名片", "300g", 12]]);
  expect(prices.stats).toMatchObject({ created: 0, failed: 1 });
  // The three states stand for a quote that was refused, refused in another word, and taken; the
  // first two are skipped.
  const rows = ["未成交", "否", "成交"].map((state) => ["2025-12-01", "蓝天", "展架", 1700, state]);
  const quotes = await previewWith("orders", ["日期", "客户", "品名", "金额", "是否成交"], rows);
  expect(quotes.stats).toMatchObject({ created: 1, skipped: 2 });
  // One that was taken is not paid yet.
  const taken = [["蓝天", "展架", 1700, "是", "否"]];
  // The two columns answer different questions: 是 makes it an order, 否 leaves all 1700 owed. A yes
  // to the deal must not be read as a yes to the payment.
  const { orders } = await previewOf("orders", "客户 品名 金额 是否成交 是否付款", taken);
  expect(orders).toMatchObject([{ receivedAmount: 0, unpaidAmount: 1700 }]);
});

// Words that look alike part ways here: 余额 alone is the customer's balance with the shop, but 微信余额
// is a payment by 微信, and 余额已付 is no way to pay and comes back unchanged. 信用卡 is a card like any
// other and no credit with the shop, although it begins like a word for it.
test.each([
  ["扣卡 卡扣 卡里扣 划卡 扣会员卡 充值卡 余额支付 账户余额 扣余额", "预存抵扣"],
  ["微信余额", "微信"],
  ["余额已付", "余额已付"],
  ["欠 未付 没给 欠款", "无"],
  ["赊账 挂账 记账 签单 月底结", "月结挂账"],
  ["信用卡", "信用卡"],
])("by %s, an order is paid like by %s", (written, meant) => {
  // The word is compared along with its result, so that a failure names the word out of the list.
  for (const way of written.split(" ")) expect([way, parseImportPayMethod(way)]).toEqual([way, meant]);
});

// findPlace looks in the same cell for the account: partsOf cuts 微信/老板私账 in two and accountIn
// finds the part that equals the name of an account. 建行对公 names none, so the default account for
// its way is taken.
test("how an order was paid may name the account, or several ways of which nobody knows the sums", async () => {
  const accounts = [
    account({ id: "own", name: "老板私账", kind: "other" }),
    account({ id: "bank", name: "对公账户", kind: "bank" }),
  ];
  const rows = ["微信/老板私账", "建行对公", "现金/微信"].map((how) => ["散客", 30, 30, how]);
  const { orders, warnings } = await previewOf("orders", "客户 应收 已收 收款方式/账户", rows, { accounts });
  // The space at the end of the third text is followed by an empty accountId: the shop of this
  // case has no account for cash, and neither of the others may take its place.
  expect(orders.map(({ payMethod, accountId }) => `${payMethod} ${accountId}`)).toEqual([
    ...["微信 own", "银行转账 bank", "现金 "],
  ]);
  // One message covers the way that was chosen and the sum that depends on it, so whoever knows
  // the split can correct it.
  expect(warnings).toEqual([expect.stringContaining("写的「现金/微信」不止一种付法：1 张（30.00 元）都按「现金」记")]);
});

test("the rows of one number are one order, until they name another customer or day", async () => {
  // The number 001 stands for three orders. A row without customer and day goes on with the newest
  // order of that number, so the freight of 10 joins 100 and not the older 63. The third row
  // carries a time of day and still means the same day.
  const { orders, errors } = await previewOf("orders", "单号 日期 客户 品名 数量 单价 金额", [
    ["001", "2025-03-01", "蓝天", "名片", 2, 15, ""],
    ["001", "", "", "海报", 1, 30, 28],
    ["001", "2025/3/1 18:20", "蓝天", "加急费", "", "", 5],
    ["001", "2025-03-01", "晨光", "画册", 1, 100, ""],
    ["001", "", "", "运费", 1, 10, ""],
    ["001", "2025-03-02", "蓝天", "展架", 1, 80, ""],
    ["", "2025-03-02", "", "横幅", 1, 80, ""],
    ["", "2025-03-02", "晨光", "", "", "", ""],
    ["", "2025-03-02", "晨光", "退货", -1, 20, ""],
  ]);
  // 2 × 15 = 30, then 28 as written and not 1 × 30, then 5: that makes 63, as costOf prefers an
  // amount to quantity times price. The later orders of the number get an end and keep the written
  // number as legacyNo; the return without a number gets a generated code.
  expect(orders.map((made) => [made.code, made.legacyNo, made.customerName, made.totalAmount])).toEqual([
    ["001", undefined, "蓝天", 63],
    ["001-2", "001", "晨光", 110],
    ["001-3", "001", "蓝天", 80],
    ["IMP2503020004", undefined, "晨光", -20],
  ]);
  // A row that names a day but no customer is no continuation, even directly below a numbered
  // order: it stands alone and is refused.
  expect(errors).toEqual(["第 8 行：没有客户名称，整单跳过", "第 9 行：没有明细也没有应收金额，整单跳过"]);
});

test("an order whose number, day and customer stand beside its first line only has all its lines", async () => {
  // Rows that name neither number, customer nor day follow the order above them, as groupRows
  // treats them as nameless.
  const { orders, errors } = await previewOf("orders", "单号 日期 客户 品名 数量 单价 已收", [
    ["001", "2025-03-01", "蓝天", "名片", 2, 50, 120],
    ["", "", "", "覆膜", 20, 1, ""],
    ["002", "2025-03-02", "晨光", "喷绘", 3, 50, 0],
    ["", "", "", "打孔", 10, 5, ""],
  ]);
  // 2 × 50 + 20 × 1 = 120, which is what was paid; 3 × 50 + 10 × 5 = 200, all still owed. Without
  // the second lines the first order would look overpaid by 20.
  expect(orders.map((made) => [made.code, made.items.length, made.totalAmount, made.unpaidAmount])).toEqual([
    ["001", 2, 120, 0],
    ["002", 2, 200, 200],
  ]);
  expect(errors).toEqual([]);
});

test("lines that lost their merged number in a csv are those of the order above, unless one is an order by itself", async () => {
  const head = "单号 日期 客户 品名 金额 已收";
  // The rows without a number repeat day and customer, so they are not nameless and need another
  // proof. For M-1 it is the payment: 90 exceeds 20, then 20 + 60 = 80, so both further lines
  // join. M-2 received 0, which proves nothing, so its second line waits in groupRows until the
  // whole sheet has been read.
  const lines: CellValue[][] = [
    ["M-1", "2025-08-01", "一中", "试卷", 20, 90],
    ["", "2025-08-01", "一中", "答题卡", 60, ""],
    ["", "2025-08-01", "一中", "封面", 10, ""],
    ["M-2", "2025-08-01", "一中", "横幅", 40, 0],
    ["", "2025-08-01", "一中", "安装", 50, ""],
  ];
  const { orders } = await previewOf("orders", head, lines);
  // No row is an order by itself, so the waiting line is added to M-2 in the end: 40 + 50 = 90.
  expect(orders).toMatchObject([
    { code: "M-1", totalAmount: 90, receivedAmount: 90, items: [{}, {}, {}] },
    { code: "M-2", totalAmount: 90, receivedAmount: 0, items: [{}, {}] },
  ]);
  // What was paid for the first one still tells which lines are its own.
  const mixed = await previewOf("orders", head, [...lines, ["", "2025-08-02", "二中", "复印", 5, 5]]);
  // The extra row has a customer and a payment of its own, so this shop does not number all its
  // orders. The waiting line then stays an order of 50, while M-1 keeps its lines because the
  // payment had proved them.
  expect(mixed.orders.map(({ totalAmount }) => totalAmount)).toEqual([90, 40, 50, 5]);
});

test("of several lines without a number, a sum beside the first one is that of all", async () => {
  // 280 beside the first line is 30 + 250, so the second line belongs to it. The third has a total
  // of its own and begins a new order; the days left empty are taken from the order above.
  const { orders, warnings, errors } = await previewOf("orders", "日期 客户 品名 金额 合计 已收", [
    ["2025-03-01", "散客", "名片", 30, 280, 100],
    ["2025-03-01", "散客", "画册", 250, "", ""],
    ["", "散客", "复印", 8, 8, "√"],
    ["", "散客", "打印", 5, 5, "未付"],
    ["", "", "胶装", 5, 5, ""],
  ]);
  // √ in the payment column settles the 8, 未付 leaves the 5 open, and the first order owes 280 −
  // 100 = 180.
  expect(orders.map((made) => [made.businessDate, made.totalAmount, made.unpaidAmount])).toEqual([
    ["2025-03-01", 280, 180],
    ["2025-03-01", 8, 0],
    ["2025-03-01", 5, 5],
  ]);
  // The line without a customer is left out of the second message, which counts just the two
  // orders that got their day from above.
  expect(warnings).toEqual([
    expect.stringContaining("1 张单据没有客户名称，不会写入"),
    "2 张单据没有填日期，已按上面一张的日期记，请核对",
  ]);
  expect(errors).toHaveLength(1);
});

test("where a list tells of nothing but debts, an order without one was paid", async () => {
  const head = "单位 日期 品名 金额 欠款".split(" ");
  // The debt of 270 is more than the 250 beside it, so the line of 20 below is part of that order:
  // 250 + 20 = 270. Alone, that line would be a further sale and the debt could not be explained.
  const { orders, warnings } = await previewWith("orders", head, [
    ["蓝天", "2025-03-01", "名片", 30, ""],
    ["蓝天", "2025-03-02", "画册", 250, 270],
    ["蓝天", "2025-03-02", "复印", 20, ""],
  ]);
  // An empty cell counts as paid because another row shows that the book does write down its
  // debts.
  expect(orders.map((made) => [made.customerName, made.totalAmount, made.unpaidAmount])).toEqual([
    ["蓝天", 30, 0],
    ["蓝天", 270, 270],
  ]);
  expect(warnings[0]).toContain("1 张单据的「欠款」空着，按已收清处理（合计 30.00 元）");
  // A column for deposits does not change this reading: 250 − 100 = 150 is owed and the order
  // without an entry is paid.
  const deposits = await previewOf("orders", "客户 日期 品名 金额 定金 欠款", [
    ["蓝天", "2025-03-01", "名片", 30, "", ""],
    ["蓝天", "2025-03-02", "画册", 250, 100, 150],
  ]);
  expect(deposits.orders.map(({ unpaidAmount }) => unpaidAmount)).toEqual([0, 150]);
  // With no debt in the whole list the empty column proves nothing, so the order is owed in full
  // and the warning says so.
  const silent = await previewWith("orders", head, [["蓝天", "2025-03-01", "名片", 30, ""]]);
  expect(silent.stats.unpaidAmount).toBe(30);
  expect(silent.warnings[0]).toContain("会全部记成客户欠款");
});

test("an old order takes the unit and class of goods that the shop has, and names whom a shortened name may mean", async () => {
  const products = [product({ name: "户外喷绘", unit: "平方米", category: "写真喷绘" })];
  const customers = [customer({ name: "宏远建筑有限公司" })];
  // The goods are matched by their exact name and lend the line unit and class; otherwise
  // importedLine would leave the unit at 项. The customer is not matched by a part of the name,
  // just asked about, since two firms may share it.
  const { orders, warnings } = await previewOf("orders", "客户 品名 金额", [["宏远建筑", "户外喷绘", 90]], {
    products,
    customers,
  });
  expect(orders[0]?.items).toMatchObject([{ unit: "平方米", category: "写真喷绘" }]);
  expect(warnings.join()).toContain("如果就是「宏远建筑有限公司」，请在表格里改成这个名称");
});

test("repayments and top-ups in an order book are no sales, and pay only what they surely were for", async () => {
  const accounts = [account({ id: "cash", name: "现金抽屉" }), account({ id: "wx", name: "微信零钱" })];
  // Sales, repayments, a top-up and receipts are mixed in one column, some with a minus and some
  // without. 收款收据 is printed goods for 35, although it begins with the word for a receipt.
  const rows: CellValue[][] = [
    ["2025-12-06", "宏远建筑", "晒图", 270, "欠"],
    ["2025-12-07", "宏远建筑", "还款", -270, "微信"],
    ["2025-12-08", "县医院", "展架", 320, "微信付了20"],
    ["2025-12-09", "县医院", "海报", 60, "欠"],
    ["2025-12-18", "县医院", "收回上次欠款", 360, "现金已付"],
    ["2025-12-19", "美佳广告", "会员充值", 1000, "微信"],
    ["2025-12-20", "美佳广告", "喷绘", 180, "欠"],
    ["2025-12-21", "美佳广告", "还款100元", 100, "微信"],
    ["2025-12-21", "美佳广告", "还款", 235, "微信"],
    ["2025-12-21", "散客", "海报", 180, "欠"],
    ["2025-12-22", "散客", "还款", 100, "微信"],
    ["2025-12-22", "美佳广告", "收款收据", 35, "现金"],
  ];
  // The reversed sheet has to give the same result: which debt a repayment may pay depends on its
  // day, not on its place in the sheet.
  for (const inSheet of [rows, [...rows].reverse()]) {
    const { orders, errors, stats, warnings } = await previewOf("orders", "日期 客户 项目 金额 付款情况", inSheet, {
      accounts,
    });
    // Sales are 270 + 320 + 60 + 180 + 180 + 35 = 1045. Of these 270, 320, 60, 100 and 35 were
    // received, which makes 785 and leaves 260. The three failures are the top-up, the 235 that
    // exceed the debt, and the repayment of a walk-in.
    expect(stats).toMatchObject({ created: 6, failed: 3, orderAmount: 1045, receivedAmount: 785, unpaidAmount: 260 });
    const debts = orders.filter(({ unpaidAmount }) => unpaidAmount > 0);
    // A Map is compared whatever the order of its entries, so both directions of the sheet can
    // share one expectation.
    expect(new Map(debts.map(({ customerName, unpaidAmount }) => [customerName, unpaidAmount]))).toEqual(
      new Map([
        ["美佳广告", 80],
        ["散客", 180],
      ]),
    );
    const ledger = orders.flatMap(orderLedgerEntries);
    // 270 + 20 + 100 = 390 came in by 微信 and 360 + 35 = 395 in cash. The 360 paid two orders at
    // once, the 300 that were left of one and the 60 of the other.
    expect(["wx", "cash"].map((id) => flowsOf(id, ledger))).toEqual([390, 395]);
    // The 270 are booked on the day of the repayment, the 7th. Dated like their order they would
    // already lie in the account on the 6th.
    expect(flowsOf("wx", ledger, "2025-12-06")).toBe(0);
    expect(errors).toEqual([
      expect.stringContaining("「美佳广告」的充值 1000.00 元没有导入"),
      expect.stringContaining("「美佳广告」的还款 235.00 元没有导入"),
      expect.stringContaining("「散客」的还款 100.00 元没有导入"),
    ]);
    // The sum covers the repayments that found their debt: 270 + 360 + 100 = 730.
    expect(warnings[0]).toContain("3 笔还款（合计 730.00 元");
  }
});

// The characters 还欠 may mean that something is still owed or that a debt is paid back; the sums
// decide. 300 of 500 received with 200 named leaves 200 open, while 500 received for no goods
// clears the older 500. 储值 beside goods is a way to pay if the balance can have paid them, but
// beside a card it is a top-up, and the old debt stays.
test.each<[row: string, cells: CellValue[], unpaid: number[]]>([
  ["a sale of which a part is still owed", ["李记", "", "", 500, 300, "还欠200"], [500, 200]],
  ["the same, with how the part was paid", ["李记", "", "", 500, "", "微信300，还欠200"], [500, 200]],
  ["a sale of which all is still owed", ["李记", "", "", 500, 0, "还欠款"], [500, 500]],
  ["a debt that was paid back", ["李记", "", "", 500, 500, "还欠款"], [0]],
  ["the same, below zero", ["李记", "", "还欠款", -500, "", ""], [0]],
  ["goods that were paid at once", ["李记", "结清", "名片", 500, 500, ""], [500, 0]],
  ["goods that were paid with prepaid money", ["李记", "储值", "名片", 500, 500, ""], [500, 0]],
  ["a card that was topped up", ["李记", "储值", "金卡", 500, 500, ""], [500]],
  ["a debt that was settled", ["李记", "结清", "", 500, 500, ""], [0]],
  ["a part of the only debt that was paid back", ["李记", "", "还款", "", 60, ""], [440]],
  ["a receipt for older goods", ["李记", "收款", "名片", 500, 500, ""], [0]],
  ["change that a walk-in got back", ["散客", "", "海报", 80, 100, ""], [500, 20, 0]],
  ["a walk-in's debt that was paid back", ["散客", "", "还款", 20, 20, ""], [500, 0]],
])("below older debts, %s is told from the payment of one", async (_, [customer = "", ...cells], unpaid) => {
  // The older debt of 500 stands there in each case. A walk-in gets a second one of 20, which
  // tempts the import to use the 20 that were received beyond a sale of 80; that was change, and
  // the debt stays.
  const { orders } = await previewOf("orders", "日期 客户 类型 品名 金额 已收 备注", [
    ["2025-12-01", "李记", "", "画册", 500, 0, ""],
    ...(customer === "散客" ? [["2025-12-01", "散客", "", "名片", 20, 0, ""]] : []),
    ["2025-12-09", customer, ...cells],
  ]);
  // The list is as long as the orders made, so a row that was rightly read as a payment shows by
  // its absence.
  expect(orders.map(({ unpaidAmount }) => unpaidAmount)).toEqual(unpaid);
});

// The sums are turnover, received and owed. 600 as the rest of 800 fits 200 + 600, so it pays that
// order. 70 as a rest has no open order to go to, as the 100 are paid, so it fails and changes
// nothing. 复印 for 5 names goods and is no sum that anybody owes, so it counts as a sale that was
// paid at once: 105, 5, 100.
test.each<[row: string, sale: CellValue[], money: CellValue[], sums: number[], failed: number]>([
  ["the rest of a price", [800, 200], ["尾款", 600, ""], [800, 800, 0], 0],
  ["the rest of a price, by its remark", [800, 200], ["画册", 600, "尾款"], [800, 800, 0], 0],
  ["just what is owed, whatever it is called", [100, 0], ["付之前的", 100, ""], [100, 100, 0], 0],
  ["the rest of an older order", [100, 100], ["余款", 70, ""], [100, 100, 0], 1],
  ["a deposit, by its remark", [100, 100], ["楼书", 800, "定金，楼书共3200"], [100, 100, 0], 1],
  ["a deposit that went back", [100, 100], ["退定金", -200, ""], [100, 100, 0], 1],
  ["money that went back", [100, 100], ["退款", -30, "次品"], [70, 70, 0], 0],
  ["the same, by its remark", [100, 100], ["画册", -30, "退款"], [70, 70, 0], 0],
  ["a sale without an amount", [100, 0], ["复印", 5, ""], [105, 5, 100], 0],
])(
  "a row that holds nothing but received money is understood: %s",
  async (_name, sale, [what, ...paid], sums, failed) => {
    const rows: CellValue[][] = [
      ["2025-12-01", "李记", "画册", ...sale, ""],
      ["2025-12-20", "李记", what ?? "", "", ...paid],
    ];
    // The payment is dated later in both directions, so a book kept with the newest day first must
    // give the same sums.
    for (const inSheet of [rows, [...rows].reverse()]) {
      const { stats } = await previewOf("orders", "日期 客户 品名 金额 已收 备注", inSheet);
      expect([stats.orderAmount, stats.receivedAmount, stats.unpaidAmount]).toEqual(sums);
      expect(stats.failed).toBe(failed);
    }
  },
);

// The deposit of 200 names 画册. It pays the order for 画册印刷, as the name of the goods begins the
// same, and leaves 500 − 200 = 300 owed. A debt for 名片 is left alone even though the same customer
// owes it.
test.each<[name: string, customer: string, owed: string, failed: number]>([
  ["an older debt for something else", "赵六", "名片", 1],
  ["the order that names the goods", "赵六", "画册印刷", 0],
  ["another walk-in's debt", "散客", "名片", 1],
])("a deposit beside %s", async (_name, buyer, goods, failed) => {
  const rows = [
    ["2025-11-02", buyer, goods, 500, 0],
    ["2025-12-02", buyer, "画册定金", "", 200],
  ];
  const { stats } = await previewOf("orders", "日期 客户 项目 金额 已付", rows);
  // Failure and debt go together: a deposit that found no order must leave the full 500 open.
  expect(stats).toMatchObject({ failed, unpaidAmount: failed ? 500 : 300 });
});

// 200 + 700 make up the price of 900, which ties the earlier deposit to the later order. Where the
// order is another customer's, 200 stay owed there and the deposit is reported by name.
test.each<[name: string, later: CellValue[][], sums: number[], failed: number]>([
  ["pays the order that comes later", [["2025-12-12", "赵六", "画册", 900, 700]], [900, 900, 0], 0],
  ["is named where the order is still to come", [["2025-12-12", "钱七", "画册", 900, 700]], [900, 700, 200], 1],
])("a deposit on a row of its own is no sale: it %s", async (_name, later, [due, paid, owed], failed) => {
  const rows = [["2025-12-02", "赵六", "画册定金", "", 200], ...later];
  const { orders, stats, errors } = await previewOf("orders", "日期 客户 项目 金额 已付", rows);
  expect(stats).toMatchObject({ failed, orderAmount: due, receivedAmount: paid, unpaidAmount: owed });
  expect(errors.join()).toContain(failed ? "「赵六」的定金 200.00 元没有导入" : "");
  // Once its order is on the books the deposit is known again. One that was refused was never
  // booked, so it has to be reported once more.
  const again = await previewOf("orders", "日期 客户 项目 金额 已付", rows, { orders });
  expect(again.stats).toMatchObject({ created: 0, failed });
});

// The deposit stands as a sale of 200 with 200 paid. If the order received 700 of 900, just those
// 200 are missing, so both rows are one sale of 900. If it shows 900 received, the deposit may
// have been something else: both count, 1100 in all, and the warning says so.
test.each<[name: string, day: string, received: number, due: number, warning: string]>([
  ["pays the order that lacks it", "2025-12-02", 700, 900, "1 笔还款或定金（合计 200.00 元"],
  ["pays it on the same day", "2025-12-12", 700, 900, "1 笔还款或定金（合计 200.00 元"],
  ["is a sale beside one that was paid without it", "2025-12-02", 900, 1100, "1 笔定金（合计 200.00 元）会各算"],
])("a deposit with an amount of its own %s", async (_name, day, received, due, warning) => {
  const rows = [
    [day, "赵六", "画册定金", 200, 200],
    ["2025-12-12", "赵六", "画册", 900, received],
  ];
  const { orders, stats, warnings } = await previewOf("orders", "日期 客户 项目 金额 已付", rows);
  expect(stats).toMatchObject({ orderAmount: due, receivedAmount: due, unpaidAmount: 0 });
  expect(warnings.join()).toContain(warning);
  // The merged deposit left no order behind, so the second import has to recognise it by the
  // payment it became.
  const again = await previewOf("orders", "日期 客户 项目 金额 已付", rows, { orders, onlyNewOrders: true });
  expect(again.stats).toMatchObject({ created: 0, failed: 0 });
});

// What is owed decides whether the payment beside the order holds the deposit. With 200 owed of
// 500, 300 were paid, so a deposit of 200 is inside the 300. With 150 owed, 350 were paid, which
// is 150 + 200, so both count.
test.each<[name: string, deposit: number, paid: CellValue, owed: number]>([
  ["that is all that was paid", 200, "", 300],
  ["that is told again beside it", 200, 200, 300],
  ["that is a part of what is told beside it", 200, 300, 200],
  ["that came before another payment", 150, 200, 150],
  ["that came before the rest was paid", 200, 300, 0],
])("what is still owed was told with the deposit %s", async (_name, deposit, paid, owed) => {
  const rows = [
    ["2025-12-10", "赵六", "菜单定金", "", deposit, ""],
    ["2025-12-18", "赵六", "菜单", 500, paid, owed],
  ];
  const { orders, warnings } = await previewOf("orders", "日期 客户 项目 金额 已付 欠款", rows);
  // A difference between both figures must not end up as forgiven: whatever is not owed was
  // received, 500 − owed.
  expect(orders).toMatchObject([{ unpaidAmount: owed, receivedAmount: 500 - owed, wipeAmount: 0 }]);
  expect(warnings.join()).not.toContain("抹零");
  const again = await previewOf("orders", "日期 客户 项目 金额 已付 欠款", rows, { orders, onlyNewOrders: true });
  expect(again.stats).toMatchObject({ created: 0, failed: 0 });
});

// The order has received 200 and 300 are open. A remark with the day and the sum of the later row
// shows that it is the same money, so 300 stay owed. The remark covers one row: of two equal ones
// the second pays, 300 − 200 = 100. With another day, 12.18, it covers none.
test.each([
  ["12.20付200", 1, 300],
  ["12.20付200", 2, 100],
  ["12月20日微信付了200", 1, 300],
  ["12.18付200", 1, 100],
  ["", 1, 100],
])(
  "a payment in a row of its own is in what the order has received where its remark says so: %s, of %i such rows",
  async (remark, count, owed) => {
    const rows = [
      ["2025-12-01", "赵六", "画册", 500, 200, 300, remark],
      ...Array.from({ length: count }, () => ["2025-12-20", "赵六", "付款", "", 200, "", ""]),
    ];
    const head = "日期 客户 项目 金额 已付 欠款 备注";
    const { orders } = await previewOf("orders", head, rows);
    expect(orders).toMatchObject([{ unpaidAmount: owed }]);
    // Also a row that paid nothing, because the order held its money already, must be recognised
    // the second time.
    const again = await previewOf("orders", head, rows, { orders, onlyNewOrders: true });
    expect(again.stats).toMatchObject({ created: 0, failed: 0 });
  },
);

test("a deposit without a word for what it was is no payment of another order that cost as much", async () => {
  // The deposit of 200 equals the price of the 名片, but these were paid on their own. The 画册 show a
  // gap, 500 − 0 − 300 = 200, and take the deposit, although they come later.
  const { orders } = await previewOf("orders", "日期 客户 项目 金额 已付 欠款", [
    ["2025-12-01", "赵六", "定金", "", 200, ""],
    ["2025-12-05", "赵六", "名片", 200, 200, 0],
    ["2025-12-18", "赵六", "画册", 500, 0, 300],
  ]);
  const paid = { receivedAmount: 200, wipeAmount: 0 };
  expect(orders).toMatchObject([
    { ...paid, unpaidAmount: 0 },
    { ...paid, unpaidAmount: 300 },
  ]);
});

test("a deposit for goods that are still to be made takes nothing off what is owed for others", async () => {
  // The order for 名片 owes its full 330, so it says itself that no money came for it. Taking off
  // the 100 would contradict the sheet, and the deposit is reported instead.
  const { orders, errors } = await previewOf("orders", "日期 客户 项目 金额 已付 欠款", [
    ["2025-12-20", "赵六", "胶装定金", "", 100, ""],
    ["2025-12-26", "赵六", "名片", 330, 0, 330],
  ]);
  expect(orders).toMatchObject([{ unpaidAmount: 330 }]);
  expect(JSON.stringify(errors)).toContain("定金 100.00 元没有导入");
});

test("a deposit that was a sale until its order came is named: it would count twice", async () => {
  const deposit = ["2025-12-30", "赵六", "画册定金", 200, 200];
  // The first import sees the deposit alone, with an amount of its own, and books it as a sale of
  // 200.
  const { orders } = await previewOf("orders", "日期 客户 项目 金额 已付", [deposit]);
  const later = [deposit, ["2026-01-08", "赵六", "画册", 900, 700]];
  const { warnings } = await previewOf("orders", "日期 客户 项目 金额 已付", later, { orders, onlyNewOrders: true });
  // The later order lacks just 200 of its 900, so the earlier sale was its deposit. The preview
  // cannot remove what is on the books, so it names the code that has to be deleted.
  expect(warnings.join()).toContain(`会算两遍：写入后请到「账目单据」删掉 ${orders[0]?.code}`);
});

test("what paid an order on its own day is known when the book comes again", async () => {
  // Deposit and order, like debt and repayment, share a day and a sum here, which makes them easy
  // to take for duplicates of each other.
  const rows = [
    ["2025-12-05", "赵六", "画册定金", 300, 300],
    ["2025-12-05", "赵六", "画册", 300, 0],
    ["2025-12-06", "蓝天", "名片", 100, 0],
    ["2025-12-06", "蓝天", "还款", 100, 100],
  ];
  const { orders, stats } = await previewOf("orders", "日期 客户 项目 金额 已付", rows);
  expect(stats).toMatchObject({ created: 2, receivedAmount: 400, unpaidAmount: 0 });
  const again = await previewOf("orders", "日期 客户 项目 金额 已付", rows, { orders, onlyNewOrders: true });
  // All four rows count as skipped, the two payments included; none of them may look new.
  expect(again.stats).toMatchObject({ created: 0, failed: 0, skipped: 4 });
});

test("a deposit pays neither the other half of the price nor other goods, which are still owed", async () => {
  const deposit = ["2025-12-02", "赵六", "画册定金", 300, 300];
  const sheet = (...rows: CellValue[][]) => previewOf("orders", "日期 客户 项目 金额 已付", [deposit, ...rows]);
  // The rest of a price and other goods cost as much as the deposit, yet both orders show 0
  // received. Paying them from the deposit would hide 300 that are still owed, so 600 are sold and
  // half of it is open.
  for (const goods of ["画册尾款", "名片"]) {
    const { stats } = await sheet(["2025-12-12", "赵六", goods, 300, 0]);
    expect(stats).toMatchObject({ orderAmount: 600, receivedAmount: 300, unpaidAmount: 300 });
  }
  // The 名片 cost exactly 300 and come first, but the 画册 lack 1000 − 700 = 300 and are what the
  // deposit names, so these are the ones it settles.
  const { orders } = await sheet(["2025-12-05", "赵六", "名片", 300, 0], ["2025-12-12", "赵六", "画册", 1000, 700]);
  expect(orders.map(({ unpaidAmount }) => unpaidAmount)).toEqual([300, 0]);
});

// 135 pays the older 50 first and leaves 85 for the second debt: 500 − 85 = 415. A month in the
// text limits which debts count: there is none of November, so nothing is paid. 上月 in December
// means November too. 600 is more than the 550 owed, and then the whole payment is refused and not
// split.
test.each<[what: string, day: string, paid: number, unpaid: number[], told: string]>([
  ["付款", "2025-12-20", 135, [0, 415], ""],
  ["付12月部分款", "2026-01-08", 135, [0, 415], ""],
  ["付11月款", "2025-12-20", 135, [50, 500], "没有这笔欠款"],
  ["付上月款", "2025-12-20", 135, [50, 500], "没有这笔欠款"],
  ["付款", "2025-12-20", 600, [50, 500], "只欠 550.00 元：以前的欠款，请先用「期初应收」导入"],
])("%s of %s pays the oldest debts that it may be for: %i", async (what, day, paid, unpaid, told) => {
  const { orders, errors } = await previewOf("orders", "日期 客户 内容 金额 已收 欠款", [
    ["2025-12-01", "宏达", "打印", 50, "", 50],
    ["2025-12-08", "宏达", "喷绘", 500, "", 500],
    [day, "宏达", what, "", paid, ""],
  ]);
  expect(orders.map(({ unpaidAmount }) => unpaidAmount)).toEqual(unpaid);
  expect(errors.join()).toContain(told);
  expect(errors).toHaveLength(told ? 1 : 0);
});

// The row 胶装 names neither day nor customer. It is the customer's above it unless the next row
// shows that the book leaves days empty as a habit, or that it leaves out the names of walk-ins;
// then nobody can tell whose it is and it fails.
test.each<[what: string, second: CellValue[], buyers: string[]]>([
  ["the same customer's", ["2025-12-04", "晨光", "名片", 30], ["蓝天", "蓝天", "晨光"]],
  ["anybody's in a book that has each day once", ["", "晨光", "名片", 30], ["蓝天", "晨光"]],
  ["anybody's in a book that names no walk-ins", ["2025-12-04", "", "名片", 30], ["蓝天"]],
])("goods below an order, without a day and a customer, are %s", async (_, second, buyers) => {
  const { orders, stats } = await previewOf("orders", "日期 客户 品名 金额", [
    ["2025-12-03", "蓝天", "晒图", 720],
    ["", "", "胶装", 60],
    ["", "", "周日休息", ""],
    second,
  ]);
  expect(orders.map(({ customerName }) => customerName)).toEqual(buyers);
  // Three of the four rows are sales. The note about the day off has no sum and is in neither
  // count, so failures and orders together make three.
  expect(stats.failed).toBe(3 - buyers.length);
});

test("among sums, a day is told from what was paid by how little it would be", async () => {
  // 6.2 is far too little for goods of 300, so it is read as 20 June and the order as paid. Of 12,
  // 6.2 is a likely part payment and stays a sum.
  const { orders, warnings } = await previewOf("orders", "日期 客户 品名 金额 收款", [
    ["2025-06-01", "散客", "画册", 300, 300],
    ["2025-06-01", "散客", "展架", 300, 6.2],
    ["2025-06-01", "散客", "复印", 12, 6.2],
  ]);
  expect(orders.map(({ receivedAmount }) => receivedAmount)).toEqual([300, 300, 6.2]);
  expect(warnings).toEqual([expect.stringContaining("「收款」写的「6.2」按日期读，算已付清（这样的有 1 张）")]);
});

test("a gift beside what was sold forgives nothing else", async () => {
  // 赠送 stands beside the line of 5. As a word about the whole order it would forgive 505, so it is
  // left unused and reported.
  const { orders, warnings } = await previewOf("orders", "单号 客户 品名 金额 已收 备注", [
    ["A1", "散客", "画册", 500, "", ""],
    ["A1", "散客", "贴纸", 5, "", "赠送"],
  ]);
  expect(orders).toMatchObject([{ unpaidAmount: 505 }]);
  expect(warnings).toEqual([expect.stringContaining("「备注」里写到的钱没有用上，有 1 行（如「赠送」）")]);
});

test("who pays for the month before pays all its orders, whatever came back of a later one", async () => {
  // November came to 72 + 112 = 184, just what was paid on 18 December. The return of 14 belongs
  // to December and lowers that month alone: 70 − 14 = 56.
  const { orders, errors } = await previewOf("orders", "日期 客户 内容 金额 实收 付款方式", [
    ["2025-11-12", "宏达", "效果图", 72, 0, "月结"],
    ["2025-11-28", "宏达", "蓝图", 112, 0, "月结"],
    ["2025-12-03", "宏达", "蓝图", 70, 0, "月结"],
    ["2025-12-04", "宏达", "蓝图退货", -14, 0, ""],
    ["2025-12-18", "宏达", "付11月账款", "", 184, "支付宝"],
  ]);
  expect([errors, orders.map(({ unpaidAmount }) => unpaidAmount)]).toEqual([[], [0, 0, 56, 0]]);
});

test("what a customer pays below the balance of the month before is for that, and for no later order", async () => {
  // The first row tells of an older balance without its sum. The 600 are more than the 180 sold
  // since, so they were meant for that balance.
  const { orders, errors, warnings } = await previewOf("orders", "日期 客户 内容 金额 已付", [
    ["2025-11-30", "华信", "上月余额", "", ""],
    ["2025-12-03", "华信", "图纸", 180, ""],
    ["2025-12-10", "华信", "付款", "", 600],
  ]);
  // Without the row about the balance the payment would look like one for the order of 3 December;
  // the 180 have to stay open.
  expect(orders).toMatchObject([{ totalAmount: 180, unpaidAmount: 180 }]);
  expect([errors, warnings.join()]).toEqual([
    [expect.stringContaining("以前的欠款没有导入")],
    expect.stringContaining("还款 600.00 元付的是表里以前的欠款"),
  ]);
});

test.each([
  ["", 0],
  [500, 0],
  [700, 1],
])(
  "a debt of %j from an earlier page is asked for %d times where an opening balance of 500 tells it",
  async (sum, failed) => {
    // The opening balance is brought in first, by the other kind of import, and its orders serve
    // as the books for the second one.
    const { orders } = await previewOf("openingReceivable", "客户 欠款", [["蓝天", 500]]);
    // The row tells of a debt that is carried over. Without a sum, or with the same 500, it is the
    // one that the books have, and nothing is asked. 700 differs, so it is reported; it makes no
    // order in any case.
    const { stats } = await previewOf("orders", "日期 客户 项目 金额", [["2026-01-02", "蓝天", "上年结转", sum]], {
      orders,
    });
    expect(stats).toMatchObject({ created: 0, failed });
  },
);

test("a debt that was carried over from an earlier page is no sale, and paid it is a repayment", async () => {
  // 上月欠款 of 500 is still owed and would raise the sales if it came in as an order. 上次欠款 of 80 was
  // paid and equals the open order for 试卷, so it pays that one.
  const { orders, errors, stats } = await previewOf("orders", "日期 客户 项目 金额 付款情况", [
    ["2025-12-01", "城关一小", "上月欠款", 500, "欠"],
    ["2025-12-02", "城关一小", "试卷", 80, "欠"],
    ["2025-12-09", "城关一小", "上次欠款", 80, "微信"],
    // Its sum stands in a column of balances.
    ["2025-12-01", "蓝天", "上月结转", "", ""],
  ]);
  expect(orders).toMatchObject([{ totalAmount: 80, unpaidAmount: 0 }]);
  // Turnover and receipts stay at the 80 that were sold and paid in this book; both older debts
  // are counted as failed.
  expect(stats).toMatchObject({ created: 1, failed: 2, orderAmount: 80, receivedAmount: 80 });
  expect(errors).toEqual([
    expect.stringContaining("「城关一小」以前的欠款 500.00 元没有导入"),
    expect.stringContaining("「蓝天」以前的欠款没有导入"),
  ]);
});

test.each([
  ["", [60, 50, 0], "「城关一小」已收大于应收，已按应收封顶，多收的 20.00 元没有导入"],
  [-20, [40, 50, 0], "1 笔还款（合计 20.00 元"],
])("what was paid beyond an order pays older ones where its debt is %j", async (owed, unpaid, warning) => {
  // The third order costs 80 and received 100. A debt of −20 beside it shows that the shop counts
  // the excess for the customer, so it pays the oldest debt: 60 − 20 = 40. With an empty cell the
  // excess may have been anything; it is cut off and reported.
  const { orders, stats, warnings } = await previewOf("orders", "日期 客户 项目 金额 已付 欠款", [
    ["2025-10-01", "城关一小", "试卷", 100, 40, 60],
    ["2025-10-02", "城关一小", "奖状", 50, 0, 50],
    ["2025-10-03", "城关一小", "条幅", 80, 100, owed],
  ]);
  expect(orders.map(({ unpaidAmount }) => unpaidAmount)).toEqual(unpaid);
  // However the excess was treated, turnover less receipts is what is owed; money that was dropped
  // or booked twice would break this.
  expect(stats.orderAmount - stats.receivedAmount).toBe(stats.unpaidAmount);
  expect(warnings.join()).toContain(warning);
});

test("below the sum of several lines, each may tell what was paid for it", async () => {
  // 280 is 30 + 250, so the first two rows are one order even though each tells its own payment,
  // 30 and 0. The 8 of the third would go beyond 280, so isPaidWith leaves it an order by itself.
  const { orders } = await previewOf("orders", "日期 客户 品名 金额 应收 已收", [
    ["2025-03-01", "蓝天", "名片", 30, 280, 30],
    ["2025-03-01", "蓝天", "画册", 250, "", 0],
    ["2025-03-01", "蓝天", "复印", 8, "", 8],
  ]);
  expect(orders.map(({ totalAmount, receivedAmount }) => [totalAmount, receivedAmount])).toEqual([
    [280, 30],
    [8, 8],
  ]);
});

// The editor multiplies a line anew, so quantity and price must give the stored amount again. 175
// / 0.35 = 500 is a plain quantity, but 175 / 30 is none, and 100 / 3 has no end as a price; such
// lines still have to come back to 175 and 100.
test.each([
  ["a price below a cent", 1000, 0.085, 85],
  ["a sum without a price", 3, "", 100],
  ["goods that came back", -2, 15, ""],
  ["a sum and a price without a quantity", "", 0.35, 175],
  ["a sum that is no number of prices", "", 30, 175],
])("%s gives the same sum when the line is multiplied anew", async (_name, ...cells) => {
  const { orders } = await previewOf("orders", "客户 品名 数量 单价 金额", [["散客", "试卷", ...cells]]);
  const [line] = orders[0]?.items ?? [];
  // computeOrderItem is what the rest of the program uses for a line, so an opened old order keeps
  // its sum.
  expect(computeOrderItem(line!).amount).toBe(line!.amount);
});

test("what a shop writes beside an order tells what was paid, and a word that does not is named", async () => {
  // Two rows say 已完工, to show that equal words are gathered in one message.
  const words = ["付了", "√", "付清", "没付", "付了600", "收了定金200元", "月结", "已完工", "已完工", "付了一半"];
  const rows = words.map((word) => ["散客", "招牌", 1000, word]);
  const { orders, warnings } = await previewOf("orders", "客户 品名 金额 结算状态", rows);
  // 没付 and 月结 are clear answers and leave 0 without a warning. 已完工 and 付了一半 leave 0 because nobody
  // can tell more, and those are named.
  expect(orders.map(({ receivedAmount }) => receivedAmount)).toEqual([1000, 1000, 1000, 0, 600, 200, 0, 0, 0, 0]);
  expect(warnings.filter((warning) => warning.includes("看不出"))).toEqual([
    "「结算状态」写的「已完工」看不出付了多少：2 张（2000.00 元）按没付记；付过的，请改成「已付」或填上已收金额",
    "「结算状态」写的「付了一半」看不出付了多少：1 张（1000.00 元）按没付记；付过的，请改成「已付」或填上已收金额",
  ]);
});

// Numbers may be written in Chinese: 一千五 is 1500 and not 1005, and 伍佰 is the banker's form of 500.
// A day, as in 3月5日付清, is no sum. 三四百 is a range, 两成 and 三分之一 are shares, and such words pay
// nothing rather than a guess.
test.each([
  ["已付六百", 600],
  ["付了伍佰", 500],
  ["付了一千五", 1500],
  ["微信已付三百元", 300],
  ["付了　６００", 600],
  ["微信已付", 2000],
  ["3月5日付清", 2000],
  ["已付两成", 0],
  ["付了三分之一", 0],
  ["月结已付六百", 0],
  ["欠尾款", 0],
  ["已付首款", 0],
  ["付了尾款", 0],
  ["付了点", 0],
  ["付了三四百", 0],
])("of 2000, %s pays %s, and what cannot be told is warned of", async (word, received) => {
  const { orders, warnings } = await previewOf("orders", "客户 应收 结算状态", [["散客", 2000, word]]);
  // The way to pay is read from the same cell, where it stands at the front; the other words must
  // not yield one.
  expect(orders.map(({ receivedAmount, payMethod }) => [receivedAmount, payMethod])).toEqual([
    [received, word.startsWith("微信") ? "微信" : "无"],
  ]);
  // A warning has to appear exactly where nothing was booked, so no zero goes by in silence and no
  // sum is doubted.
  expect(warnings.some((warning) => warning.includes(`写的「${word}」看不出付了多少`))).toBe(received === 0);
});

test("of an order with a deposit the rest is owed, unless it is settled", async () => {
  // Both rows tell the same deposit and the same rest. The status alone decides whether the 400
  // are still owed or have come in since, and nothing of it counts as forgiven.
  const { orders } = await previewOf("orders", "客户 品名 金额 定金 余款 状态", [
    ["散客", "招牌", 500, 100, 400, ""],
    ["散客", "招牌", 500, 100, 400, "已结清"],
  ]);
  expect(orders.map((made) => [made.receivedAmount, made.wipeAmount, made.unpaidAmount])).toEqual([
    [100, 0, 400],
    [500, 0, 0],
  ]);
});

test("what the sheet says is still owed tells what became of the rest", async () => {
  // The total is 440 throughout; the result is received, forgiven and owed of the first order.
  const moneyOf = async (head: string, ...cells: CellValue[]) => {
    const { orders } = await previewOf("orders", `客户 应收 ${head}`, [["散客", 440, ...cells]]);
    return orders.map((made) => [made.receivedAmount, made.wipeAmount, made.unpaidAmount])[0];
  };
  expect(await moneyOf("欠款", 200)).toEqual([240, 0, 200]);
  // 440 − 200 = 240 were received, so the deposit of 100 cannot have been all of it; the debt that
  // is written down outweighs the smaller sum.
  expect(await moneyOf("定金 欠款", 100, 200)).toEqual([240, 0, 200]);
  // 400 of 440 with a debt of 0 leaves 40 that nobody asks for any more, so they are forgiven. One
  // line on, the same result comes from the words 抹零40.
  expect(await moneyOf("已收 欠款", 400, 0)).toEqual([400, 40, 0]);
  expect(await moneyOf("已收 欠款", 400, "抹零40")).toEqual([400, 40, 0]);
  // An empty debt beside a payment forgives nothing: 440 − 100 = 340 stay open.
  expect(await moneyOf("已收 欠款", 100, "")).toEqual([100, 0, 340]);
  expect(await moneyOf("欠款", "已付首款")).toEqual([0, 0, 440]);
  // The customer's whole account, and not this order's.
  expect(await moneyOf("已收 欠款", 100, 900)).toEqual([100, 0, 340]);
});

test("a part that was paid in a way without an account is on none, and not in the drawer with the rest", async () => {
  const accounts = [account({ id: "drawer", name: "现金抽屉" })];
  // partPayment cuts 现金30+刷卡50 at the plus and reads a way and a sum from each part. 30 + 50
  // equals the 80 that were paid, so both parts count; with another sum the result would be empty
  // and all 80 would go to one place.
  const { orders } = await previewOf("orders", "客户 金额 已付 收款方式", [["散客", 80, 80, "现金30+刷卡50"]], {
    accounts,
  });
  const flows = orders.flatMap(orderLedgerEntries).map(({ accountId, amount }) => [accountId, amount]);
  // The shop has no account that takes cards, so those 50 get the id for money not yet assigned.
  // Putting them in the drawer would make it hold 50 more than was counted.
  expect(flows).toEqual([
    ["drawer", 30],
    [UNASSIGNED_ACCOUNT_ID, 50],
  ]);
});

test("orders exported from one ledger keep their money in another, and are known when they come back", async () => {
  // Each order holds one difficulty: a refund, a bad debt, a discount, a forgiven remainder,
  // prepaid money, two ways to pay, amounts set off between GD9 and GD10, a refund that is owed
  // again, and an opening debt. Both set-offs are needed, as 24 − 24 cancel each other.
  const typed = [
    { code: "GD1", totalAmount: 146.5, receivedAmount: 50, unpaidAmount: 96.5, refunds: [refund({ amount: 20 })] },
    { code: "GD2", totalAmount: 69.93, writeOffAmount: 69.93 },
    { code: "GD3", totalAmount: 20, discountAmount: 4, receivedAmount: 16, unpaidAmount: 4 },
    { code: "GD4", totalAmount: 10.4, wipeAmount: 0.4, receivedAmount: 10 },
    { code: "GD5", totalAmount: 64.8, receivedAmount: 64.8, prepayAmount: 64.8, payMethod: "无" },
    { code: "GD6", totalAmount: 100, wipeAmount: 5, receivedAmount: 95, prepayAmount: 5 },
    {
      code: "GD7",
      totalAmount: 25,
      receivedAmount: 25,
      payments: [
        payment({ amount: 20, accountId: "wx", payMethod: "微信" }),
        payment({ amount: 5, accountId: "zfb", payMethod: "支付宝" }),
      ],
    },
    { code: "GD8", totalAmount: 99.75, receivedAmount: 99.75, prepayAmount: 95, refunds: [refund({ amount: 20 })] },
    { code: "GD9", totalAmount: 50, wipeAmount: 24, unpaidAmount: 26, setOffs: [{ orderId: "GD10", amount: 24 }] },
    { code: "GD10", totalAmount: -24, wipeAmount: -24, setOffs: [{ orderId: "GD9", amount: -24 }] },
    {
      code: "GD11",
      totalAmount: 60,
      receivedAmount: 60,
      unpaidAmount: 20,
      refunds: [refund({ amount: 20, owedAgain: 20 })],
    },
    { code: "QC2512310001", totalAmount: 300, receivedAmount: 100, unpaidAmount: 200, remark: "去年老账" },
  ].map((fields) => order({ ...fields, grossAmount: fields.totalAmount }));
  await exportOrdersExcel(
    typed,
    DEFAULT_SETTINGS,
    shownSums(() => true),
  );
  const [summary] = vi.mocked(exportWorkbook).mock.calls[0]![0];
  const [headers, ...rows] = summary!.rows as [string[], ...CellValue[][]];
  // Just as many rows are taken as orders were exported, so that whatever the sheet has below them
  // does not come in as a sale. The headings stay those of the first export.
  const importInto = (orders: ImportContext["orders"]) =>
    previewWith("orders", headers, rows.slice(0, typed.length), { orders });

  // The other ledger has a GD1 of another customer already, so the imported one must get the end
  // -2.
  const { orders, warnings } = await importInto([order({ code: "GD1", customerName: "蓝天", totalAmount: 5 })]);
  const moneyOf = (made: Order) => [made.totalAmount, netReceived(made), made.prepayAmount, made.unpaidAmount];
  // The net sums have to survive: GD1 received 50 and gave back 20, which is 30; GD8 keeps 99.75 −
  // 20 = 79.75, and its 95 of prepaid money; GD11 keeps 40 and owes 20 again.
  expect(orders.map((made) => [made.code, ...moneyOf(made)])).toEqual([
    ["GD1-2", 146.5, 30, 0, 96.5],
    ["GD2", 69.93, 0, 0, 0],
    ["GD3", 20, 16, 0, 4],
    ["GD4", 10.4, 10, 0, 0],
    ["GD5", 64.8, 64.8, 64.8, 0],
    ["GD6", 100, 95, 5, 0],
    ["GD7", 25, 25, 0, 0],
    ["GD8", 99.75, 79.75, 95, 0],
    ["GD9", 50, 0, 0, 26],
    ["GD10", -24, 0, 0, 0],
    ["GD11", 60, 40, 0, 20],
    ["QC2512310001", 300, 100, 0, 200],
  ]);
  // What was forgiven cannot be told from the sums above: GD2 was a bad debt and has 0 here, while
  // GD9 and GD10 carry their set-off as 24 and −24.
  expect(orders.map(({ wipeAmount }) => wipeAmount)).toEqual([0, 0, 0, 0.4, 0, 5, 0, 0, 24, -24, 0, 0]);
  // An opening debt is no sale of the new ledger, so it has to keep its mark through the sheet. No
  // other order may take it on.
  expect(orders.filter(isOpeningDebt).map(({ code }) => code)).toEqual(["QC2512310001"]);
  // The exported cell for GD5 says that the balance paid, and reading it back gives the way 无
  // again, with the sum as prepaid money.
  expect([rows[4]?.includes("预存抵扣"), orders[4]?.payMethod]).toEqual([true, "无"]);
  expect(warnings.join()).toContain("「微信、支付宝」不止一种付法");
  await exportOrdersExcel(
    orders,
    DEFAULT_SETTINGS,
    shownSums(() => true),
  );
  const [back] = vi.mocked(exportWorkbook).mock.calls[1]![0];
  // The second export, made from the imported orders, replaces the rows in place, so importInto
  // sees the new cells without being made anew.
  rows.splice(0, typed.length, ...(back!.rows.slice(1) as CellValue[][]));
  // After a full round trip each order is recognised, also GD1-2, whose number was changed on the
  // way in.
  expect((await importInto(orders)).stats).toMatchObject({ created: 0, skipped: typed.length });
});

test("a customer who was deleted comes back from the exported list with group, tags and credit", async () => {
  const school = { name: "启明小学", group: "学校", tags: ["急件", "月底结"], creditCustomer: true, discountRate: 85 };
  await exportCustomersExcel([customer(school)], DEFAULT_SETTINGS, true);
  const [list] = vi.mocked(exportWorkbook).mock.lastCall![0];
  const [headers, ...rows] = list!.rows as [string[], ...CellValue[][]];
  // The context holds no customers, as if the record had been deleted, so all five fields must
  // come out of the sheet itself.
  expect((await previewWith("customers", headers, rows)).customers).toMatchObject([school]);
});

test("whoever took an old order has its turnover, and not whoever imports it", async () => {
  // Only one further user is known here. The expected ids show three outcomes: a known name gets
  // its user, an unknown one gets legacy: with the name, and an empty cell falls to whoever
  // imports.
  const users = [{ id: "u2", name: "小周" }];
  const rows = ["小周", "已离职的老李", "陈店长", ""].map((operator) => ["散客", 30, operator]);
  const { orders } = await previewOf("orders", "客户 应收 经手人", rows, { users });
  expect(orders.map((made) => [made.operatorId, made.operatorName])).toEqual([
    ["u2", "小周"],
    ["legacy:已离职的老李", "已离职的老李"],
    ["u1", "陈店长"],
    ["u1", "陈店长"],
  ]);
});

test("goods that came back on account are taken off the oldest debt, where the customer owes enough", async () => {
  const head = "日期 客户 品名 数量 单价 结算方式";
  // The return of 5 × 3 = 15 is on account, so no money went back. The second customer returns as
  // much without owing anything.
  const rows = [
    ["2025-12-01", "蓝天", "蓝图", 4, 3, "月结"],
    ["2025-12-09", "蓝天", "蓝图", 20, 3, "月结"],
    ["2025-12-19", "蓝天", "蓝图", -5, 3, "月结"],
    ["2025-12-19", "晨光", "蓝图", -5, 3, "月结"],
  ];
  const { orders, stats, warnings } = await previewOf("orders", head, rows);
  // The 15 clear the oldest debt of 4 × 3 = 12 and take the other 3 off the 60, leaving 57. The
  // return carries −15 as the counterpart, so 12 + 3 − 15 = 0 and the sums over all orders stay
  // right.
  expect(orders.map((made) => [made.wipeAmount, made.unpaidAmount, openAmount(made)])).toEqual([
    [12, 0, 0],
    [3, 57, 57],
    [-15, 0, 0],
    [0, 0, 0],
  ]);
  expect(orders.flatMap(orderLedgerEntries)).toEqual([]);
  // 12 + 60 − 15 − 15 = 42 in turnover, while 57 are owed: the 15 between them are the return that
  // had no debt to lower.
  expect(stats).toMatchObject({ orderAmount: 42, receivedAmount: 0, unpaidAmount: 57 });
  expect(warnings.join()).toContain("1 张退货（15.00 元）看不出退了钱没有");
});

// Both rows are given as amount, received, owed and way to pay; the sums are turnover, received
// and owed. Usually 200 − 35 = 165, and the question is where the 35 went. If a part was paid and
// nothing tells, the old debt stays at 200 − 50 = 150 and a warning asks. If the card gets 35 for
// goods paid by 微信, the 200 stay received and the balance rises from 0 to 35.
test.each<[name: string, sale: CellValue[], back: CellValue[], sums: number[], warning: string]>([
  ["a part of the money went back", [200, 50, "", "微信"], [-200, -50, "", "微信"], [0, 0, 0], "已从客户的欠款里减掉"],
  ["the book takes it off the debt", [200, "", 200, ""], [-35, "", -35, ""], [165, 0, 165], "已从客户的欠款里减掉"],
  ["no money went back", [200, 0, "", ""], [-35, 0, "", ""], [165, 0, 165], "已从客户的欠款里减掉"],
  ["the way to pay says so", [200, "", "", ""], [-35, "", "", "冲欠款"], [165, 0, 165], "已从客户的欠款里减掉"],
  ["it went back to the card", [200, 200, "", "预存"], [-35, -35, "", "充值卡扣"], [165, 165, 0], "已退回客户的预存"],
  [
    "the card had not paid it",
    [200, 200, "", "微信"],
    [-35, "", "", "预存"],
    [165, 200, 0],
    "李记从 0.00 改成 35.00 元",
  ],
  ["nobody had paid them", [200, "", "", ""], [-35, "", "", ""], [165, 0, 165], "已从客户的欠款里减掉"],
  ["nothing tells it", [200, 50, "", ""], [-35, "", "", ""], [165, 50, 150], "看不出退了钱没有"],
])("goods that came back lower what is owed, or what the card paid: %s", async (_name, sale, back, sums, warning) => {
  const { orders, stats, warnings } = await previewOf("orders", "日期 客户 品名 金额 已收 欠款 付款方式", [
    ["2025-12-01", "李记", "画册", ...sale],
    ["2025-12-09", "李记", "画册", ...back],
  ]);
  expect([stats.orderAmount, stats.receivedAmount, stats.unpaidAmount]).toEqual(sums);
  // What is computed as open must agree with the stored debt for each order, or lists and totals
  // would tell different debts.
  expect(orders.map(openAmount)).toEqual(orders.map(({ unpaidAmount }) => unpaidAmount));
  expect(warnings.join()).toContain(warning);
});

test.each(["方式", "支付", "付款", "结算"])(
  "a column called %s tells how orders were paid, or whether",
  async (head) => {
    // The column is filled with ways to pay here: 会员卡 means the customer's card, so all 50 are
    // prepaid, while 微信 leaves that part at 0.
    const { orders } = await previewOf("orders", `日期 客户 品名 金额 已付 ${head}`, [
      ["2025-12-01", "李记", "画册", 50, 50, "会员卡"],
      ["2025-12-02", "李记", "画册", 50, 50, "微信"],
    ]);
    expect(orders).toMatchObject([{ prepayAmount: 50 }, { payMethod: "微信", prepayAmount: 0 }]);
    // 方式 asks how and not whether, so the words 已付 and 未付 are tried below the other three headings
    // only.
    if (head === "方式") return;
    const marked = await previewOf("orders", `日期 客户 品名 金额 ${head}`, [
      ["2025-12-01", "李记", "画册", 50, "已付"],
      ["2025-12-02", "李记", "画册", 50, "未付"],
    ]);
    expect(marked.orders.map(({ unpaidAmount }) => unpaidAmount)).toEqual([0, 50]);
  },
);

// The first row always sells 500, and the 20 are written without a sign. As a return they give
// 480, as a sale 520. 退 at the start is not enough, since 退休证 and 退伍纪念册 are goods, nor is 退货
// within a longer name of goods. With 退现金 the 20 left the till, so the 500 stay owed.
test.each<[goods: string, paid: CellValue, remark: string, sums: number[]]>([
  ["退货", 0, "", [480, 0, 480]],
  ["画册退货", 0, "", [480, 0, 480]],
  ["退画册1本", 0, "从欠款扣", [480, 0, 480]],
  ["退货 画册", 20, "退现金", [480, -20, 500]],
  ["退货单", 0, "", [520, 0, 520]],
  ["退休证", 20, "", [520, 20, 500]],
  ["退伍纪念册", 0, "退伍老兵联谊会", [520, 0, 520]],
  ["退货流程展板", 0, "", [520, 0, 520]],
  ["贴纸 七天无理由退货", 0, "", [520, 0, 520]],
])("goods that came back are no sale where their sum has no sign: %s", async (goods, paid, remark, sums) => {
  const { stats } = await previewOf("orders", "日期 客户 品名 金额 已付 备注", [
    ["2025-12-01", "李记", "画册", 500, 0, ""],
    ["2025-12-09", "李记", goods, 20, paid, remark],
  ]);
  expect([stats.orderAmount, stats.receivedAmount, stats.unpaidAmount]).toEqual(sums);
});

test("whoever brings goods back on account pays what is left then, and one walk-in pays for no other", async () => {
  // After the return 100 − 20 = 80 are left, and with the 50 sold later the customer owes 130,
  // which the repayment covers exactly.
  const { orders, errors, warnings } = await previewOf("orders", "日期 客户 品名 金额 已付 结算方式", [
    ["2025-12-01", "蓝天", "蓝图", 100, "", "月结"],
    ["2025-12-05", "蓝天", "蓝图", -20, "", "月结"],
    ["2025-12-09", "蓝天", "名片", 50, "", "月结"],
    ["2025-12-31", "蓝天", "还款", 130, 130, "微信"],
    ["2025-12-01", "散客", "蓝图", 40, "", "挂账"],
    ["2025-12-05", "散客", "蓝图", -30, "", "挂账"],
  ]);
  // The walk-in's return of 30 is not set against the 40 above it: two rows called 散客 need not be
  // the same person, so the debt stays whole and the return is asked about.
  expect(orders.map(({ receivedAmount, unpaidAmount }) => [receivedAmount, unpaidAmount])).toEqual([
    [80, 0],
    [0, 0],
    [50, 0],
    [0, 40],
    [0, 0],
  ]);
  expect([errors, warnings.join()]).toEqual([[], expect.stringContaining("1 张退货（30.00 元）看不出退了钱没有")]);
});

test("equal lines that were each paid in full are paid, not one of them", async () => {
  // Three equal payments could be one sum repeated in every row. As each equals the 60 of its own
  // line, they are added up: 3 × 60 = 180.
  const rows = ["小班", "中班", "大班"].map((name) => ["S1", "散客", `${name}相册`, 60, 60]);
  const { orders } = await previewOf("orders", "单号 客户 品名 金额 已付", rows);
  expect(orders.map(({ receivedAmount, unpaidAmount }) => [receivedAmount, unpaidAmount])).toEqual([[180, 0]]);
});

// The cells are quantity, price, discount and amount. A quantity of −20 turns the unsigned 300
// into −300. 20 × 15 at 9折 is 270, and an amount of 270 is left alone, as it is lower already. A
// discount of 5 could be read in several ways, so it is left out and named.
test.each<[cells: CellValue[], total: number, warning: string]>([
  [[-20, 15, "", 300], -300, "1 张退货（300.00 元）看不出退了钱没有"],
  [[2, 15, "", 300], 300, "1 行的金额比数量乘单价多（如第 2 行：2 × 15 写的是 300.00）"],
  [[20, 15, "9折", ""], 270, ""],
  [[20, 15, "9折", 270], 270, ""],
  [[20, 15, 5, ""], 300, "「折扣」列没有用上"],
])("a line of %s comes to %s", async (cells, total, warning) => {
  // Two ordinary sales at their full price stand below the line, so the sheet has more to judge
  // its columns by than the one odd row.
  const usual = [1, 2].map(() => ["散客", "复印", 10, 1, "", 10, 10]);
  const rows = [["散客", "名片", ...cells, ""], ...usual];
  const { orders, warnings } = await previewOf("orders", "客户 品名 数量 单价 折扣 金额 已收", rows);
  expect(orders[0]?.totalAmount).toBe(total);
  // The sheet has no column for the day, and messages about that are set aside; what is left must
  // be the expected one alone.
  expect(warnings.filter((line) => !/日期/.test(line))).toEqual(warning ? [expect.stringContaining(warning)] : []);
});

// The days are judged together. 1.12 is still to come on 10 January 2026, so it is of 2025, and
// the December days before it are of 2024. 10.4 puts the January before it into 2025 as well. The
// third list runs backwards and gives the same years. In the fourth, 2.9 falls in 2025 while the
// January days count as this year's.
test.each([
  ["12.28 12.30 1.8 1.12", "2024-12-28 2024-12-30 2025-01-08 2025-01-12"],
  ["1.5 1.8 3.2 10.4", "2025-01-05 2025-01-08 2025-03-02 2025-10-04"],
  ["10.4 3.2 1.8", "2025-10-04 2025-03-02 2025-01-08"],
  ["1.5 1.6 1.7 1.8 2.9", "2026-01-05 2026-01-06 2026-01-07 2026-01-08 2025-02-09"],
])("without any year, the order of %s tells it", async (days, dates) => {
  const rows = days.split(" ").map((day) => [day, "散客", 30]);
  const { orders } = await previewWith("orders", ["日期", "客户", "金额"], rows);
  expect(orders.map(({ businessDate }) => businessDate).join(" ")).toBe(dates);
});

test("a line that was given up does not take its whole order with it", async () => {
  // 作废 stands beside the second line alone. Leaving out the order would lose the 100 too, so both
  // lines come in as 130 and the remark is quoted.
  const rows = [
    ["A1", "散客", "画册", 100, ""],
    ["A1", "散客", "海报", 30, "作废"],
  ];
  const { orders, warnings } = await previewOf("orders", "单号 客户 品名 金额 备注", rows);
  expect(orders).toMatchObject([{ totalAmount: 130 }]);
  expect(warnings.join()).toContain(
    "像是取消了的，会照常写入：「备注」写的「作废」；没做的，请从表格里删掉那一行再导入",
  );
});

const RATED = "客户 品名 数量 单价 金额 折扣 已付";
// The first line is the key to the column 金额. 100 with 9折 and 90 paid shows that the discount is
// still to come off, so the second line owes 300 × 0.8 − 200 = 40. An amount of 90 for 10 × 10 is
// discounted already, so there 300 − 200 = 100 are owed. Without a payment neither is proved; the
// amounts stand and a warning says so.
test.each<[head: string, first: CellValue[], owed: number[], warning: string]>([
  [RATED, [10, 10, 100, "9折", 90], [0, 40], ""],
  [RATED, [10, 10, 90, "9折", 90], [0, 100], ""],
  [RATED, [10, 10, 100, "9折", 100], [0, 100], ""],
  [RATED, [10, 10, 100, "9折", ""], [100, 100], "看不出「金额」打过折没有，按打过折的记"],
  [RATED.replace("折扣", "优惠"), [10, 10, 100, "9折", 90], [0, 40], ""],
  [RATED.replace("折扣", "优惠 应收"), [10, 10, 100, "9折", 90, 90], [0, 40], ""],
  [RATED.replace("折扣", "折后"), [10, 10, 100, 90, 90], [0, 40], ""],
  [RATED.replace("折扣", "折扣 实际金额"), [10, 10, 100, "9折", 90, 90], [0, 40], ""],
])("below %s, a discount leaves what %j says", async (head, first, owed, warning) => {
  // The values of the second line by heading, so that each head can pick those it has. 240 is 80
  // percent of 300, whatever the column with the reduced sum is called.
  const cells = {
    折扣: "8折",
    优惠: "8折",
    折后: 240,
    应收: 240,
    实际金额: 240,
    已付: 200,
    数量: 10,
    单价: 30,
    金额: 300,
  };
  // The first two headings are customer and goods, which are filled in below; the cells follow
  // from the third on.
  const second = head
    .split(" ")
    .slice(2)
    .map((name) => cells[name as keyof typeof cells]);
  const rows = [first, second].map((row) => ["散客", "海报", ...row]);
  const { orders, warnings } = await previewOf("orders", head, rows);
  expect(orders.map(({ unpaidAmount }) => unpaidAmount)).toEqual(owed);
  expect(warnings).toEqual(warning ? [expect.stringContaining(warning)] : []);
});

// Only the first row has a payment, and it must explain the figures of both. 9 is 90 percent when
// 90 was paid; 20 is a fifth off when 80 was paid, so 15 leaves 85. Where the full 100 was paid
// the discount had been taken off before. With nothing paid, 100 below 折扣率 says nothing was taken
// off, but 10 below 折扣 might, so that is asked.
test.each<[head: string, discounts: CellValue[], received: number, due: number[], warning: string]>([
  ["折扣", [9, 8.5], 90, [90, 85], ""],
  ["折扣率", [90, 85], 90, [90, 85], ""],
  ["折扣", [20, 15], 80, [80, 85], ""],
  ["折扣", ["免10元", "免5元"], 90, [90, 95], ""],
  ["折扣", [9, 8.5], 100, [100, 100], ""],
  ["折扣", [9, 8.5], 0, [100, 100], "看不出「金额」打过折没有"],
  ["折扣率", [100, 100], 0, [100, 100], ""],
  ["折扣", [10, 10], 100, [100, 100], ""],
  ["折扣", [10, ""], 0, [100, 100], "看不出「金额」打过折没有"],
])("%s of %j is what the payment of %s proves", async (head, discounts, received, due, warning) => {
  const rows = discounts.map((discount, index) => ["散客", "名片", 100, discount, index ? 0 : received]);
  const { orders, warnings } = await previewOf("orders", `客户 品名 金额 ${head} 已收`, rows);
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual(due);
  expect(warnings).toEqual(warning ? [expect.stringContaining(warning)] : []);
});

test("what was paid for all lines of an order without a number is known beside their taxes", async () => {
  // Below a heading with tax, isPaidWith adds up the sums with tax: 106 + 53 + 5.3 = 164.3, just
  // what was received. A line joins as long as more was paid than the lines so far come to, so the
  // third still does and the fourth does not.
  const { orders, stats } = await previewOf("orders", "日期 客户 品名 金额 含税金额 已收", [
    ["2025-12-03", "散客", "名片", 100, 106, 164.3],
    ["2025-12-03", "散客", "海报", 50, 53, ""],
    ["2025-12-03", "散客", "装订", 5, 5.3, ""],
    ["2025-12-03", "散客", "复印", 10, 10.6, ""],
    ["2025-12-03", "李记", "名片", 100, 106, 106],
    ["2025-12-03", "李记", "海报", 50, 53, ""],
  ]);
  // The other customer paid 106, the first line alone, so the 53 stay a separate order. With the
  // 10.6 above, 63.6 are owed.
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual([164.3, 10.6, 106, 53]);
  expect(stats.unpaidAmount).toBe(63.6);
});

test.each([
  [150, { created: 0, skipped: 1 }, "1 张没有单号的单据（合计 150.00 元）账上已有，不再写入"],
  [159, { created: 1, skipped: 0 }, "159.00 元（账上是 150.00 元）"],
])("lines that came in as orders of their own are known again as one of %d", async (due, stats, told) => {
  const head = "日期 客户 品名 金额 应收 已收";
  // The first import has no total, so the two lines come in as orders of 100 and 50. The second
  // sheet has one, which makes them a single order.
  const lines = [
    ["2025-12-03", "散客", "名片", 100],
    ["2025-12-03", "散客", "海报", 50],
  ];
  const { orders } = await previewOf("orders", "日期 客户 品名 金额", lines);
  const read = (cells: CellValue[][]) => previewOf("orders", head, cells, { orders, onlyNewOrders: true });
  // The total and the payment go beside the first line only. 150 equals the sum of the two orders
  // on the books and is skipped; 159 differs, so it is written, with both sums in the warning.
  const again = await read(lines.map((line, index) => [...line, ...(index ? [] : [due, due])]));
  expect([again.stats, again.warnings.join()]).toEqual([expect.objectContaining(stats), expect.stringContaining(told)]);
  // The first line is one that the books have, but 100 + 80 = 180 is not what was brought in
  // before: this is a new order and must not be lost.
  const other = await read([
    ["2025-12-03", "散客", "名片", 100, 180, 180],
    ["2025-12-03", "散客", "海报", 80],
  ]);
  expect(other.stats).toMatchObject({ created: 1, skipped: 0 });
});

test("a walk-in's discount that came in as forgiven is known again", async () => {
  const sold = ["2025-12-03", "散客", "海报"];
  // 175 with 140 received and settled comes in with 35 forgiven, as nothing tells of a discount.
  const { orders } = await previewOf("orders", "日期 客户 品名 金额 已收 状态", [[...sold, 175, 140, "已结清"]]);
  const context = { orders, onlyNewOrders: true };
  // The second sheet shows the reason, 5 × 35 = 175 at 8折 = 140. The total differs from the stored
  // 175, but the same 140 were paid, so the warning puts both sums side by side.
  const again = await previewOf(
    "orders",
    "日期 客户 品名 数量 单价 折扣 已收",
    [[...sold, 5, 35, "8折", 140]],
    context,
  );
  expect(again.warnings.join()).toContain("140.00 元（账上是 175.00 元）");
});

test("walk-ins of a book without years are known again where their first days were taken for those of a later year", async () => {
  const read = (days: string[], context = {}) =>
    previewOf(
      "orders",
      "日期 客户 品名 金额",
      days.map((day) => [day, "散客", "名片", 100]),
      context,
    );
  // The first reading put the January day into 2026 and the March day into 2025, as may happen in
  // a book without years. A later reading finds the same order a year earlier and must point to
  // the stored day.
  const { orders } = await read(["2026-01-02", "2025-03-05"]);
  const again = await read(["2025-01-02", "2025-03-05"], { orders, onlyNewOrders: true });
  expect(again.warnings.join()).toContain("账上是 2026-01-02");
  const before = (await read(["2025-01-02", "2025-03-05"])).orders;
  const nextYear = await read(["2026-01-02"], { orders: before, onlyNewOrders: true });
  // The other way round it is no mistake: a walk-in may buy the same for the same sum a year
  // later, so that order is new and nothing is said.
  expect([nextYear.stats.created, nextYear.warnings.join()]).toEqual([1, expect.not.stringContaining("账上是")]);
});

// Whether 已收 holds the prepaid sum follows from the debt. 30 + 50 + 20 = 100, so there it does not
// and 80 were received; 80 + 20 = 100, so there the 30 are part of the 80. In none of these is
// anything left over to forgive.
test.each<[cells: CellValue[], received: number, unpaid: number]>([
  [[30, 70, 0], 100, 0],
  [[50, 50, 0], 100, 0],
  [[30, 50, 20], 80, 20],
  [[30, 100, 0], 100, 0],
  [[30, 80, 20], 80, 20],
])(
  "prepaid money, what was received and what is owed, %j, come to 100",
  async (cells, receivedAmount, unpaidAmount) => {
    const { orders } = await previewOf("orders", "客户 品名 金额 预存抵扣 已收 欠款", [
      ["李记", "海报", 100, ...cells],
    ]);
    expect(orders).toMatchObject([{ receivedAmount, prepayAmount: cells[0], wipeAmount: 0, unpaidAmount }]);
  },
);

test("what customers owe holds the tax, also where it stands line by line", async () => {
  // A3 has its tax line by line, 515 + 206 = 721. A4 repeats 721 in both rows, more than tax can
  // add to a line of 200, so it is the sum of the order and counts once.
  const { orders, warnings } = await previewOf("orders", "单号 客户 品名 金额 含税金额 已收", [
    ["A1", "散客", "标书", 500, 515, 515],
    ["A2", "散客", "展板", 200, 206, 0],
    ["A3", "散客", "画册", 500, 515, 0],
    ["A3", "散客", "名片", 200, 206, 0],
    ["A4", "散客", "画册", 500, 721, 0],
    ["A4", "散客", "名片", 200, 721, 0],
    ["A5", "散客", "海报", 100, 103, 100],
  ]);
  expect(orders.map(({ totalAmount, unpaidAmount }) => [totalAmount, unpaidAmount])).toEqual([
    [515, 0],
    [206, 206],
    [721, 721],
    [721, 721],
    [103, 3],
  ]);
  // A5 paid 100 of 103. The 3 are exactly the tax, so they are owed and not forgiven as a
  // remainder.
  expect(warnings.join()).toContain("1 张单据只收了不含税的钱，差的税（合计 3.00 元）记成客户欠款");
});

// findLowered walks up from the last order to one worth at least the reduction. 20 is more than
// the 10 just above, so it goes to the 400 and leaves 380; 2 fits into the 10 and leaves 8. 优惠券
// begins like a reduction but is goods that were printed, so it stays an order of 20.
test.each<[name: string, off: CellValue, above: CellValue, beside: CellValue, due: number[]]>([
  ["优惠", -20, 380, "", [380, 10]],
  ["优惠", 20, "", 390, [380, 10]],
  ["抹零2", -2, 400, 8, [400, 8]],
  ["优惠券", 20, 400, 30, [400, 10, 20]],
])("%s of %s on a line of its own lowers an order above it", async (name, off, above, beside, due) => {
  // Where the payment stands beside the reduction it is for what is left of both orders: 390 = 380
  // + 10.
  const { orders, stats, warnings } = await previewOf("orders", "日期 客户 品名 金额 已收", [
    ["2025-12-03", "李记", "展架", 400, above],
    ["2025-12-03", "李记", "名片", 10, above && !beside ? 10 : ""],
    ["2025-12-03", "李记", name, off, beside],
  ]);
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual(due);
  expect(stats.unpaidAmount).toBe(0);
  expect(warnings.join()).not.toContain("退货");
});

// A minus before a debt may mark what the customer owes or what was paid too much. 60 + 40 = 100
// shows the first, and 140 − 40 = 100 the second, where the excess is cut off. 0 with −40 fits
// neither, so the debt column is ignored and all 100 are owed.
test.each<[head: string, paid: CellValue[], sums: number[], warning: string]>([
  ["欠款", [-40], [60, 40], "1 张单据的「欠款」写成了负数，按客户欠的钱记（合计 40.00 元）"],
  ["已收 欠款", [60, -40], [60, 40], ""],
  ["已收 欠款", [0, -100], [0, 100], ""],
  ["已收 欠款", [140, -40], [100, 0], "多收的 40.00 元没有导入"],
  ["已收 欠款", [0, -40], [0, 100], ""],
])("below %s, %j of 100 tells what was paid and what is owed", async (head, paid, sums, warning) => {
  const { orders, warnings } = await previewOf("orders", `客户 品名 金额 ${head}`, [["散客", "名片", 100, ...paid]]);
  expect(orders.map(({ receivedAmount, unpaidAmount }) => [receivedAmount, unpaidAmount])).toEqual([sums]);
  expect(warnings).toEqual(warning ? [expect.stringContaining(warning)] : []);
});

// The same order comes first as a bare 400 and then with tax, a reduction line or a discount that
// changes its total. It must be taken for the one that is known, for a walk-in too, because the
// new figure can be traced to the old 400.
test.each<[customer: string, head: string, ...rows: CellValue[][]]>([
  ["李记", "含税金额", ["展架", 400, 412]],
  ["李记", "已收", ["展架", 400], ["优惠", -20]],
  ["散客", "含税金额", ["展架", 400, 412]],
  ["散客", "已收", ["展架", 400], ["优惠", -20]],
  ["散客", "折扣 已收", ["展架", 400, "9折", 360]],
])(
  "an order of %s that came in before without its tax or reduction is known again: %s",
  async (customerName, head, ...rows) => {
    const before = await previewOf("orders", "日期 客户 品名 金额", [["2025-12-03", customerName, "展架", 400]]);
    const preview = (cells: CellValue[][]) =>
      previewOf(
        "orders",
        `日期 客户 品名 金额 ${head}`,
        cells.map((row) => ["2025-12-03", customerName, ...row]),
        { orders: before.orders, onlyNewOrders: true },
      );
    const told = "1 张单据像是之前导入的，只是表里后来改过";
    expect((await preview(rows)).warnings.join()).toContain(told);
    // Others buy the same for another sum.
    const another = (await preview([["展架", 300]])).warnings.join().includes(told);
    // A plain 300 has no such trace to 400. For a named customer on the same day it still looks
    // like a changed entry, but a walk-in may simply be somebody else.
    expect(another).toBe(customerName !== "散客");
  },
);

// 515 can be the taxed price of the first line alone, 500, so isPaidWith lets the line of 200
// stand by itself. 721 is more than tax explains for 500 but covers 500 + 200, so both lines are
// one order.
test.each<[total: number, due: number[]]>([
  [515, [515, 200]],
  [721, [721]],
])("%s with tax beside the first of two lines is what it can be", async (total, due) => {
  const { orders } = await previewOf("orders", "日期 客户 品名 金额 含税金额 已收", [
    ["2025-12-03", "李记", "标书", 500, total, total],
    ["2025-12-03", "李记", "展板", 200, "", ""],
  ]);
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual(due);
});

test("what was received line by line is added up, and what a single line cannot have cost is that of the order", async () => {
  // The first line costs and received 50; the second costs 30 and its payment varies.
  const rows = (second: CellValue) => [
    ["A1", "散客", 50, 50],
    ["A1", "散客", 30, second],
  ];
  const received = async (second: CellValue) => {
    const { orders, warnings } = await previewOf("orders", "单号 客户 金额 已收", rows(second));
    return [orders[0]?.receivedAmount, warnings.length];
  };
  // 30 fits its line, so 50 + 30 = 80 were received. 50 again is more than that line costs and
  // equals the first, so it is the sum of the order, told twice. 40 fits neither reading: 50 are
  // booked, with one warning.
  expect([await received(30), await received(40), await received(50), await received("")]).toEqual([
    [80, 0],
    [50, 1],
    [50, 0],
    [50, 0],
  ]);
});

// Debts are added up when each fits its line and payment, like 50 + 50 of two lines that are half
// paid, and count once when they fit the order: 160 − 100 = 60. 60 beside lines of 100 and 60
// could be either, so the smaller reading of 60 is taken with a warning. 100 and then 160 is a
// running balance, whose last figure counts.
test.each<[name: string, head: string, lines: CellValue[][], unpaid: number, warning?: string]>([
  [
    "of each line",
    "已收 欠款",
    [
      [100, 100, 0],
      [200, 0, 200],
      [30, 0, 30],
    ],
    230,
  ],
  [
    "of equal lines",
    "已收 欠款",
    [
      [100, 50, 50],
      [100, 50, 50],
    ],
    100,
  ],
  [
    "of each line, and no payments",
    "欠款",
    [
      [100, 30],
      [60, 20],
    ],
    50,
  ],
  [
    "of lines without a price",
    "欠款",
    [
      ["", 30],
      ["", 20],
    ],
    50,
  ],
  [
    "of the order in every row",
    "已收 欠款",
    [
      [100, 100, 60],
      [60, 100, 60],
    ],
    60,
  ],
  [
    "of the order in every row, and no payments",
    "欠款",
    [
      [100, 160],
      [60, 160],
    ],
    160,
  ],
  [
    "of either, and no payments",
    "欠款",
    [
      [100, 60],
      [60, 60],
    ],
    60,
    "按整单共欠 60.00 元记，请核对",
  ],
  [
    "beside payments that it does not fit",
    "已收 欠款",
    [
      [100, 90, 30],
      [60, 90, 30],
    ],
    70,
    "按整单共欠 70.00 元记",
  ],
  [
    "of the account so far",
    "欠款",
    [
      [100, 100],
      [60, 160],
    ],
    160,
  ],
  [
    "below a subtotal",
    "欠款",
    [
      [100, 30],
      [60, 20],
      ["小计", 50],
    ],
    50,
  ],
])("a debt %s is neither forgiven nor taken for paid", async (_name, head, lines, unpaid, warning) => {
  // A subtotal has its word where the goods stand and 160 as its amount, so its row is built
  // apart; the others get one kind of goods and their own cost.
  const rows = lines.map(([cost = "", ...rest]) =>
    cost === "小计" ? ["A1", "散客", cost, 160, ...rest] : ["A1", "散客", "海报", cost, ...rest],
  );
  const { orders, warnings } = await previewOf("orders", `单号 客户 品名 金额 ${head} 状态`, rows);
  // Nothing forgiven is the point in each case: a debt that was misread would otherwise leave a
  // gap that gets booked as 抹零.
  expect(orders).toMatchObject([{ unpaidAmount: unpaid, wipeAmount: 0 }]);
  expect(warnings).toEqual(warning ? [expect.stringContaining(warning)] : []);
});

// The cells are amount, discount, total and received. 110 + 90 = 200 fits lines that are each
// reduced by 10; 200 in both rows is the whole order, 220 − 20. With discounts of 10 and 5 but no
// totals, the order takes one of them, 210, and the other is warned of. A 合计 below a number that
// has no goods is still that order's sum.
test.each<[name: string, rows: CellValue[][], money: number[][], warnings: number]>([
  [
    "what each line comes to is added up",
    [
      ["A1", "蓝天", "名片", 120, 10, 110, 110],
      ["A1", "蓝天", "海报", 100, 10, 90, 40],
    ],
    [[200, 150, 50]],
    0,
  ],
  [
    "what was paid for the whole order is not",
    [
      ["A1", "蓝天", "名片", 120, "", 120, 220],
      ["A1", "蓝天", "海报", 100, "", 100, 220],
    ],
    [[220, 220, 0]],
    0,
  ],
  [
    "nor is the sum of the whole order",
    [
      ["A1", "蓝天", "名片", 120, 20, 200, 50],
      ["A1", "蓝天", "海报", 100, 20, 200, 50],
    ],
    [[200, 50, 150]],
    0,
  ],
  [
    "what stands below the lines counts as much",
    [
      ["A1", "蓝天", "名片", 120, "", "", ""],
      ["A1", "蓝天", "海报", 100, "", 220, 150],
    ],
    [[220, 150, 70]],
    0,
  ],
  [
    "a discount of another line is warned of",
    [
      ["A1", "蓝天", "名片", 120, 10, "", ""],
      ["A1", "蓝天", "海报", 100, 5, "", ""],
    ],
    [[210, 0, 210]],
    1,
  ],
  [
    "subtotals of an order and of a customer are no goods",
    [
      ["A1", "蓝天", "名片", 120, "", "", ""],
      ["A1", "蓝天", "小计", 120, "", "", ""],
      ["", "蓝天", "合计：", 120, "", "", ""],
      ["A2", "蓝天", "合计", 30, "", "", ""],
    ],
    [
      [120, 0, 120],
      [30, 0, 30],
    ],
    1,
  ],
])("%s", async (_name, rows, money, warnings) => {
  // The customer is known already, so no message about a new or similar name can disturb the count
  // of warnings.
  const customers = [customer({ name: "蓝天" })];
  const preview = await previewOf("orders", "单号 客户 品名 金额 优惠 应收 已收", rows, { customers });
  expect(preview.orders.map((each) => [each.totalAmount, each.receivedAmount, each.unpaidAmount])).toEqual(money);
  expect(preview.warnings).toHaveLength(warnings);
});

test("a total after the discount is what the customer owes, whether of each line or of the whole order", async () => {
  // A3 repeats 200, which is 220 − 20, so it counts once, while A1 adds up 90 + 20. A4 tells 45
  // for its second line alone; as a total that is below the lines' 150, so the lines win with a
  // warning at the order's first row.
  const { orders, warnings } = await previewOf("orders", "单号 客户 品名 金额 优惠后金额", [
    ["A1", "散客", "名片", 100, 90],
    ["A1", "散客", "海报", 20, 20],
    ["A2", "散客", "画册", 50, 45],
    ["A3", "散客", "展架", 120, 200],
    ["A3", "散客", "横幅", 100, 200],
    ["A4", "散客", "名片", 100, ""],
    ["A4", "散客", "海报", 50, 45],
  ]);
  expect(orders.map(({ totalAmount, discountAmount }) => [totalAmount, discountAmount])).toEqual([
    [110, 10],
    [45, 5],
    [200, 20],
    [150, 0],
  ]);
  expect(warnings).toEqual(["第 7 行：单据合计小于明细合计，已按明细合计处理"]);
});

test("customers brought in after their orders say that the orders do not point to them yet", async () => {
  // The stored order points to a customer id that no longer has a record, while its name equals
  // the one that is brought in.
  const orders = [order({ customerId: "undone", customerName: "蓝天", prepayAmount: 0 })];
  const { warnings } = await previewOf("customers", "客户名称 折扣", [["蓝天", 90]], { orders });
  expect(warnings.join()).toContain("已有 1 张单据");
});

// The rows are the same throughout, a price without quantity or amount. The name of the file tips
// the balance: 销售 makes it a sale, but not in 销售价格表, which is a list of prices after all.
test.each([
  ["十二月销售.xlsx", 1],
  ["协议价.xlsx", 0],
  ["销售价格表.xlsx", 0],
  ["新建表格.xlsx", 0],
])("goods with their prices alone were sold where the list says so: %s", async (sourceName, created) => {
  const { stats } = await previewWith("orders", ["客户", "品名", "单价"], [["蓝天", "名片", 30]], { sourceName });
  expect(stats).toMatchObject({ created, failed: 1 - created });
});

test("an order that comes in again with another sum is warned of, and is none of the new ones", async () => {
  // The same number, day and customer each time; the sum alone changes between the imports.
  const sheet = (sum: number, context: Partial<ImportContext> = {}) =>
    previewOf("orders", "单号 日期 客户 应收", [["A1", "2025-03-01", "散客", sum]], context);
  const { warnings, orders } = await sheet(110);
  const again = await sheet(230, { orders });
  expect([warnings, again.orders[0]?.code]).toEqual([[], "A1-2"]);
  // By default the changed order is written under a new number, so the first warning tells that it
  // would count twice and shows both sums, 110 on the books and 230 in the sheet.
  expect(again.warnings).toEqual([
    expect.stringMatching(/写入会再记一遍.*散客「A1」账上 110.00 元、表里 230.00 元/),
    expect.stringContaining("会另存为「A1-2」，请核对是否重复"),
  ]);
  const onlyNew = await sheet(230, { orders, onlyNewOrders: true });
  // With onlyNewOrders the change is not written. Whoever imports must learn of it all the same
  // and is sent to the stored order.
  expect(onlyNew.stats).toMatchObject({ created: 0, skipped: 1 });
  expect(onlyNew.warnings[0]).toContain("没有写入，请到「账目单据」修改原单：散客「A1」账上 110.00 元");
});

test("a book that comes in again with another column for the day, or none, brings no order twice without a word", async () => {
  // The two days stay in the same cells while the headings above them change, so the same book
  // yields another day, or none.
  const sheet = (head: string, orders: ImportContext["orders"] = []) =>
    previewOf("orders", `单号 客户 品名 应收 ${head}`, [["A1", "蓝天", "名片", 30, "2025-03-01", "2025-03-05"]], {
      orders,
    });
  // The second head has three names for two cells: 日期 has nothing below it, so that order is
  // undated and gets the day of its import.
  const [dated, undated] = [await sheet("下单日期 送达"), await sheet("经办 送达 日期")];
  goToNextDay();
  // The next day matters: an undated order would otherwise match by today's date and prove
  // nothing. One dated and one undated reading of the same number count as the same order, in
  // either direction.
  expect((await sheet("经办 送达 日期", dated.orders)).stats).toMatchObject({ created: 0, skipped: 1 });
  expect((await sheet("下单日期 送达", undated.orders)).stats).toMatchObject({ created: 0, skipped: 1 });
  // Here the day is taken from the second cell, four days later than on the books. That could be
  // another order under the same number, so it is written, with a warning.
  const { stats, warnings } = await sheet("送达 完工日期", dated.orders);
  expect(stats.created).toBe(1);
  expect(warnings.join()).toContain("1 张单据（合计 30.00 元）账上已有");
});

test("a number that begins anew every day is another order on the next one", async () => {
  // Number, customer, goods and sum are equal on both days, so nothing but the day can tell the
  // orders apart.
  const sheet = (day: string, orders: ImportContext["orders"] = []) =>
    previewOf("orders", "单号 日期 客户 品名 应收", [["001", day, "散客", "复印", 5]], { orders });
  const { orders } = await sheet("2026-01-10");
  goToNextDay();
  expect((await sheet("2026-01-11", orders)).stats).toMatchObject({ created: 1, skipped: 0 });
});

test("orders without a number come in again only from another file: two equal ones may be real", async () => {
  const sheet = (rows: CellValue[][], orders: ImportContext["orders"] = [], sourceName = "旧账.xlsx") =>
    previewOf("orders", "日期 客户 应收", rows, { orders, sourceName });
  // Two equal orders in one file are both real. They are told from a repeated import by counting:
  // as many as the books have are skipped, and any beyond that are new.
  const rows = [
    ["", "散客", 8],
    ["2025-03-01", "散客", 30],
    ["2025-03-01", "散客", 30],
  ];
  const first = await sheet(rows);
  goToNextDay();
  const longer = [...rows, ["2025-03-01", "散客", 30], ["2025-03-02", "散客", 30]];
  // Without a day, next week's list may have an equal one.
  const same = await sheet(longer, first.orders);
  // Of the five rows two are skipped, the two orders of 30 from 1 March. The third of that day,
  // the one of 2 March and the undated 8 are written.
  expect(same.stats).toMatchObject({ created: 3, skipped: 2 });
  expect(same.warnings.join()).toContain("2 张没有单号的单据（合计 60.00 元）之前从「旧账.xlsx」导入过");
  // Names that a system or browser gives to a copy still mean the same file.
  for (const copy of ["旧账(1).xlsx", "旧账 - 副本.xlsx"]) {
    expect((await sheet(longer, first.orders, copy)).stats).toMatchObject({ created: 3, skipped: 2 });
  }
  // Another file may be of another shop, so all five are written, and the warning says that 8 + 30
  // + 30 = 68 may be on the books already.
  const again = await sheet(longer, first.orders, "二店.xlsx");
  expect(first.warnings).toEqual([expect.stringContaining("1 张单据没有填日期，会记在今天（2026-01-10）")]);
  expect(again.stats).toMatchObject({ created: 5, skipped: 0 });
  expect([...again.warnings, ...again.details]).toHaveLength(5);
  expect(again.warnings[0]).toContain("3 张单据（合计 68.00 元）");
});

test("a list without days brings what is sold every week, and nothing that came in with it before", async () => {
  const sheet = (goods: string, orders: ImportContext["orders"] = []) =>
    previewWith(
      "orders",
      ["客户", "品名", "金额", "已收"],
      goods.split(" ").map((name) => ["散客", name, 8, 8]),
      { orders: orders.map((each) => ({ ...each, importBatchId: "imp_1" })), onlyNewOrders: true },
    );
  const { orders } = await sheet("复印 复印 名片 海报");
  goToNextDay();
  const made = await Promise.all(
    ["复印 复印 名片 海报", "复印 名片 海报 复印 喷绘 复印", "复印 喷绘 展架"].map((goods) => sheet(goods, orders)),
  );
  expect(made.map(({ stats }) => stats.created)).toEqual([0, 2, 3]);

  // On the books the orders are now unpaid although the sheet says 8 was received, so each skipped
  // order has a payment that still has to be entered by hand.
  const unpaid = orders.map((each) => ({ ...each, receivedAmount: 0, unpaidAmount: 8 }));
  expect((await sheet("复印 复印 名片 海报", unpaid)).warnings[0]).toContain("登记收款：散客 8.00 元；");
});

test("of a book that went on, only the new orders come in where that is wanted", async () => {
  const head = "日期 客户 品名 金额 已付";
  const rows: CellValue[][] = [
    ["2025-12-01", "蓝天", "海报", 300, 0],
    ["2025-12-01", "蓝天", "名片", 30, 30],
    ["2025-12-05", "蓝天", "还款", 200, 200],
  ];
  const { orders, customers } = await previewOf("orders", head, rows);
  // The first order is now marked as paid in full, a second equal 名片 and one 奖状 are new, and a
  // later repayment of 60 follows.
  const longer = [
    ["2025-12-01", "蓝天", "海报", 300, 300],
    ...rows.slice(1),
    ["2025-12-01", "蓝天", "名片", 30, 30],
    ["2025-12-01", "蓝天", "奖状", 30, 30],
  ];
  const again = await previewOf("orders", head, [...longer, ["2026-01-06", "蓝天", "还款", 60, 60]], {
    orders,
    customers,
    onlyNewOrders: true,
  });
  // The second 名片 is new although an equal one is on the books, because the sheet has two and the
  // books have one.
  expect(again.orders.map(({ items }) => items[0]?.name)).toEqual(["名片", "奖状"]);
  expect(again.stats).toMatchObject({ skipped: 3, failed: 0 });
  expect(again.details).toContain("第 4 行：「蓝天」的还款 200.00 元账上已有，已跳过");
  // The new repayment is no part of a new order, so it comes out on its own, pointing to the
  // stored order that still owes 300 − 200 = 100.
  expect(again.repayments).toMatchObject([{ orderId: orders[0]?.id, payment: { amount: 60, date: "2026-01-06" } }]);
  // After the 60, 100 − 60 = 40 are left on the books while the sheet says all was paid; that rest
  // is what the warning asks for.
  expect(again.warnings[0]).toContain(
    "1 张跳过的单据，表里写着收了钱，账上还欠着，请到「账目单据」登记收款：蓝天 2025-12-01 40.00 元",
  );
});

test("a repayment that came in before pays no order that is new in the book", async () => {
  const head = "单号 日期 客户 品名 金额 已付";
  const rows: CellValue[][] = [
    ["A1", "2025-12-01", "蓝天", "海报", 300, 0],
    ["", "2025-12-10", "蓝天", "还款", "", 100],
  ];
  const { orders, customers } = await previewOf("orders", head, rows);
  // The new order and the old repayment share a day. If the 100 were not known to be spent on A1,
  // they would now pay A2.
  const longer = [...rows, ["A2", "2025-12-10", "蓝天", "名片", 250, 0], ["", "2025-12-10", "蓝天", "还款", "", 50]];
  const again = await previewOf("orders", head, longer, { orders, customers });
  // The four rows fall into two known and two new ones, the new order and the new repayment. That
  // payment is not in what the new orders received, and A2 keeps its full 250 open.
  expect(again.stats).toMatchObject({ created: 2, receivedAmount: 0, unpaidAmount: 250, skipped: 2, failed: 0 });
  // The 50 go to A1, which is older and still owes 200.
  expect(again.repayments).toMatchObject([{ orderId: orders[0]?.id, payment: { amount: 50 } }]);
});

test("an order without a number is warned of where the same goods were written down here", async () => {
  const items = [{ ...createBlankOrderItem(), name: "名片" }];
  // This order was typed by hand: it has a code and a time of day that the sheet cannot know, so
  // day, customer, sum and goods have to do for a comparison.
  const typed = order({ code: "GD1", customerName: "蓝天", businessDate: "2025-03-01 10:20", totalAmount: 30, items });
  const rows = ["蓝天 名片", "蓝天 名片", "蓝天 海报", "晨光 名片"].map((text) => [
    "2025-03-01",
    ...text.split(" "),
    30,
  ]);
  const { warnings, details, stats } = await previewOf("orders", "日期 客户 品名 金额", rows, { orders: [typed] });
  // Two rows match the typed order, but it can account for one of them, so the warning counts one
  // and names row 2. The rows with other goods or another customer are not mentioned.
  expect([...warnings, ...details].filter((text) => text.includes("账上已有"))).toEqual([
    expect.stringContaining("1 张单据（合计 30.00 元）可能账上已有"),
    "第 2 行：没有单号，账上已有日期 / 客户 / 金额 / 品名都相同的单据，仍会写入",
  ]);
  // Without a number likeness is no proof, so all four are written and the user decides.
  expect(stats.created).toBe(4);
});

test.each(["收入", "金额"])(
  "of a cash book with %s, what the shop paid is no sale, and its supplier no customer",
  async (head) => {
    // The second row has its sum below 支出: the shop bought paper, so the name in the customer
    // column is a supplier.
    const rows = [
      ["2025-12-01", "打印", "蓝天", 35, ""],
      ["2025-12-01", "买A4纸", "晨鸣纸业", "", 420],
    ];
    const { orders, customers, stats } = await previewOf("orders", `日期 摘要 客户 ${head} 支出`, rows);
    // Neither the purchase nor the supplier's record may appear, even where the income column has
    // the neutral name 金额.
    expect([orders.map(({ totalAmount }) => totalAmount), customers.map(({ name }) => name)]).toEqual([[35], ["蓝天"]]);
    expect(stats.skipped).toBe(1);
  },
);

test("an order of which only the payment is known has come to that", async () => {
  // A payment with goods beside it and no price is taken as the price, so 30 were sold and
  // received and nothing is owed.
  const { stats } = await previewOf("orders", "客户 品名 实付金额", [["散客", "名片", 30]]);
  expect(stats).toMatchObject({ orderAmount: 30, receivedAmount: 30, unpaidAmount: 0 });
});

test("nor does a payment get lost of which only a word tells the sum", async () => {
  // The sums stand in words: 付50 leaves 38 of the 88 open, and the later 收38, beside 还上次38, pays
  // just these. 收12 has no debt to go to and names goods, so it is a sale of 12.
  const { orders } = await previewOf("orders", "日期 客户 品名 金额 付款情况", [
    ["2025-11-05", "实验小学", "奖状", 88, "付50"],
    ["2025-11-20", "散客", "复印", "", "收12"],
    ["2025-11-28", "实验小学", "还上次38", "", "收38"],
  ]);
  expect(orders.map(({ totalAmount, receivedAmount }) => [totalAmount, receivedAmount])).toEqual([
    [88, 88],
    [12, 12],
  ]);
});

test("an order that was called off or given back makes no debt and no sale", async () => {
  // 未作废 contains the word for a cancelled order and says the opposite, so reading must not stop at
  // finding 作废. It comes in together with 已审核, and both owe their 30.
  const rows = ["已作废", "已红冲", "交易关闭", "已退款", "未作废", "已审核"].map((status) => ["散客", 30, status]);
  const { stats, warnings } = await previewOf("orders", "客户 应收 状态", rows);
  expect(stats).toMatchObject({ created: 2, skipped: 4, unpaidAmount: 60 });
  expect(warnings).toContain("第 2 行：单据状态是「已作废」，已跳过");
});

// Status and remark are weighed together. 取消 alone leaves an order out, but beside 已付 it comes in
// with a question, as money was taken. 作废 outweighs even 已付. 作废重开 was made anew and 取消覆膜 drops one
// step of the work, so both orders stay.
test.each([
  ["取消", "", 0, ""],
  ["未付", "退单", 0, ""],
  ["", "客户取消了", 0, ""],
  ["已付", "取消", 1, "像是取消了的，会照常写入：「备注」写的「取消」"],
  ["不做了", "", 1, "像是取消了的，会照常写入：「状态」写的「不做了」"],
  ["", "作废重开", 1, "像是取消了的，会照常写入：「备注」写的「作废重开」"],
  ["已付", "作废", 0, ""],
  ["未付", "取消覆膜", 1, ""],
])("an order with %j and the remark %j comes in %s times", async (status, remark, count, warning) => {
  const { stats, warnings } = await previewOf("orders", "客户 应收 状态 备注", [["散客", 30, status, remark]]);
  expect(stats).toMatchObject({ created: count, skipped: 1 - count });
  expect(warnings.filter((text) => text.includes("像是取消"))).toEqual(
    warning ? [expect.stringContaining(warning)] : [],
  );
});

// The row has received 100. A vague 取消 or 退单 must not make that money vanish, so the order is kept
// and asked about; the firm words 已取消 and 作废 do remove it.
test.each([
  ["备注", "取消", 1],
  ["备注", "客户取消了", 1],
  ["状态", "退单", 1],
  ["状态", "已取消", 0],
  ["备注", "作废", 0],
])("what came in for an order stays in the books where %s says only %s", async (head, said, count) => {
  const { orders, warnings } = await previewOf("orders", `客户 金额 已收 ${head}`, [["散客", 300, 100, said]]);
  expect(orders.map(({ receivedAmount }) => receivedAmount)).toEqual(count ? [100] : []);
  expect(warnings.join()).toContain(count ? "像是取消了的，会照常写入" : "已跳过");
});

// The row looks like a sale of 80 that was paid. If status or remark says that the goods came
// back, it is left out with a message. If the goods themselves say so too, as in 退展架, it is a
// return of 80. 退货2张 tells of a part only, and 退税 is something else.
test.each([
  ["状态", "展架", "退货", [], "退了货，没有导入：「状态」写的「退货」"],
  ["备注", "展架", "客户退货，款已退", [], "退了货，没有导入：「备注」写的「客户退货，款已退」"],
  ["状态", "退展架", "退货", [-80], ""],
  ["备注", "展架", "退货2张", [80], ""],
  ["备注", "展架", "退税窗口用", [80], ""],
])("what came back is no sale where %s of %s says %s", async (head, goods, said, sums, warning) => {
  const { orders, warnings } = await previewOf("orders", `客户 品名 金额 已收 ${head}`, [
    ["散客", goods, 80, 80, said],
  ]);
  expect(orders.map(netReceived)).toEqual(sums);
  expect(warnings.filter((text) => text.includes("没有导入"))).toEqual(
    warning ? [expect.stringContaining(warning)] : [],
  );
});

test("of several lines, the one that came back is asked about", async () => {
  // 退货 stands beside the second line, but its 20 are in what was paid: 80 + 20 = 100. So the line
  // stays sold and the message names its row.
  const { orders, warnings } = await previewOf("orders", "单号 客户 品名 金额 已收 备注", [
    ["A1", "散客", "展架", 80, 100, ""],
    ["A1", "散客", "海报", 20, "", "退货"],
  ]);
  expect(orders).toMatchObject([{ totalAmount: 100, receivedAmount: 100 }]);
  expect(warnings).toContain("第 3 行：「备注」写的「退货」，这一行还是算卖出去的：退了的，请从表格里删掉这一行再导入");
});

test.each(["付款", "付款情况"])("how an order was paid, below %s, says that it was", async (head) => {
  // A way to pay below such a heading means that the money came in, except 月结, which puts it on
  // account. 微信未付 and 微信沟通中 name a way as well, but say that nothing was paid or nothing certain.
  const rows = ["微信", "现金支付", "月结", "微信未付", "微信沟通中"].map((paid) => ["散客", "名片", 30, paid]);
  const { orders, warnings } = await previewOf("orders", `客户 品名 金额 ${head}`, rows);
  expect(orders.map(({ payMethod, unpaidAmount }) => `${payMethod} ${unpaidAmount}`)).toEqual([
    "微信 0",
    "现金 0",
    "无 30",
    "无 30",
    "无 30",
  ]);
  // The two open words may cause messages; the plain ways to pay must not.
  expect(warnings.filter((warning) => !/微信未付|微信沟通中/.test(warning))).toEqual([]);
});

test("what was paid between the orders of an account is no further sale", async () => {
  // None of these rows has a price. The words name a payment, or there is no word at all, so each
  // is a repayment that looks for a debt.
  const payments = ["收款", "收前欠", "付清", "补3月尾款", ""].map((name) => ["蓝天", name, "", 60]);
  const { stats, errors, warnings } = await previewOf("orders", "客户 摘要 应收 实收", [
    ["蓝天", "名片", 60, ""],
    ...payments,
    ["蓝天", "老李来交的", 0, 60],
    ["蓝天", "复印", "", 5],
    ["晨光", "打印", "", 8],
  ]);
  // The first one paid for the order above; the others are of debts that the sheet does not have.
  expect(stats).toMatchObject({ created: 3, failed: 5, orderAmount: 73, receivedAmount: 73, unpaidAmount: 0 });
  // The first receipt settled the order of 60, so from row 4 on nothing is owed. The five without
  // a debt are refused, which leaves 60 + 5 + 8 = 73 as sales.
  expect(errors[0]).toContain("第 4 行：「蓝天」的还款 60.00 元没有导入");
  // Nothing tells whether that was a sale.
  expect(warnings.filter((warning) => warning.includes("按新的销售记"))).toEqual([
    expect.stringContaining("第 9 行：只有收款 5.00 元"),
  ]);
});

test("a book that tells sales by what came in for them has payments of debts among them", async () => {
  // Five ways to write that a customer paid, 10 each. Set against the open 100 they leave 50.
  const paid = ["收到12月30日横幅款", "收王工工程款", "微信转来货款", "来结账", "支票到账"];
  const sheet = [
    ["2025-11-05", "蓝天", "画册", "", 100],
    ...paid.map((name) => ["2025-12-30", "蓝天", name, 10, ""]),
    ["2025-12-30", "蓝天", "收据", 20, ""],
    ["2025-12-30", "蓝天", "客户转账", 15, ""],
    ["2025-12-30", "晨光", "收到横幅款", 30, ""],
  ];
  const { stats, orders, warnings } = await previewOf("orders", "日期 客户 摘要 收入 欠", sheet);
  // 100 + 20 + 15 + 30 = 165 were sold. 收据 is printed goods, and 收到横幅款 of a customer who owes
  // nothing is the sale itself. 客户转账 could be either and is asked about.
  expect(stats).toMatchObject({ orderAmount: 165, unpaidAmount: 50, failed: 0 });
  expect(warnings.filter((warning) => warning.includes("按新的销售记"))).toEqual([
    expect.stringContaining("第 9 行：只有收款 15.00 元"),
  ]);
  // Coming in again, nothing is new.
  const again = await previewOf("orders", "日期 客户 摘要 收入 欠", sheet, { orders, onlyNewOrders: true });
  expect(again.stats).toMatchObject({ created: 0, failed: 0 });
});

test("what a customer paid before the first order of a book is no sale, though they owe something later", async () => {
  // The payment comes before there was anything to owe, so it was for an older debt. Taking it off
  // the later order would be a guess, and all 100 stay open.
  const { stats, errors } = await previewOf("orders", "日期 客户 摘要 金额 已收", [
    ["2025-12-01", "蓝天", "", "", 50],
    ["2025-12-05", "蓝天", "画册", 100, ""],
  ]);
  expect(stats).toMatchObject({ orderAmount: 100, unpaidAmount: 100 });
  expect(errors).toEqual([expect.stringContaining("「蓝天」的还款 50.00 元没有导入")]);
});

test("an item of which only its name is known costs what its order does", async () => {
  const { orders } = await previewOf("orders", "客户 品名 数量 应收", [["散客", "标书", 2, 500]]);
  // The order's sum is spread over the quantity, 500 / 2 = 250, so that the line can be multiplied
  // anew.
  expect(orders[0]?.items).toMatchObject([{ name: "标书", qty: 2, price: 250, amount: 500 }]);
});

test("a sheet without columns for the day and for what was paid says what becomes of its orders", async () => {
  const { warnings } = await previewWith("orders", ["客户", "应收"], [["散客", 30]]);
  // What is missing has a consequence each time: all 30 become a debt, and all orders fall on
  // today. The order of the messages is part of the expectation.
  expect(warnings).toEqual([
    expect.stringContaining("本批 30.00 元会全部记成客户欠款"),
    expect.stringContaining("都会记在今天（2026-01-10）"),
  ]);
});

test("a sheet whose sums were not found says so", async () => {
  const warningsOf = async (head: string) => (await previewOf("orders", head, [["散客", "名片", 0]])).warnings;
  // 发生额 is no heading that the import knows as a sum, so a 0 there may hide real amounts. Below 金额
  // the 0 was read and is taken at its word.
  expect(await warningsOf("客户 品名 发生额")).toEqual([expect.stringContaining("本批单据都会是 0 元")]);
  expect(await warningsOf("客户 品名 金额")).toEqual([]);
});

test("an order without a day, which got that of its import, is known on the next one", async () => {
  // The heading 日期 is there, but its cell is missing from the row, which reads like an empty one.
  const sheet = (orders: ImportContext["orders"] = []) =>
    previewOf("orders", "单号 客户 应收 日期", [["A1", "散客", 30]], { orders });
  const { orders, warnings } = await sheet();
  expect(warnings).toEqual([expect.stringContaining("1 张单据没有填日期，会记在今天（2026-01-10）")]);
  // On the books the order is dated 10 January; the second import would date it the 11th. The
  // number has to be enough, or each day would bring the order once more.
  goToNextDay();
  const again = await sheet(orders);
  expect(again.stats).toMatchObject({ created: 0, skipped: 1 });
});

test("old orders leave a balance alone that holds their money already, unless nobody counted where it lies", async () => {
  // The first sum falls before the balance was counted and the second after it. The third has no
  // account at all.
  const rows = [
    ["2025-12-30", "散客", 50, 50, "现金抽屉"],
    ["2026-01-02", "散客", 9, 9, "现金抽屉"],
    ["2025-12-30", "散客", 7, 7, ""],
  ];
  // The balance was entered on the evening of 31 December, and the default opening date is that
  // day, so money received on the 30th had been counted with it.
  const importInto = (openingBalance: number, openingDate = "2025-12-31") => {
    const counted = { openingBalance, openingDate, updatedAt: "2025-12-31 20:00:00" };
    const accounts = [
      account({ id: "cash", name: "现金抽屉", ...counted }),
      account({ id: UNASSIGNED_ACCOUNT_ID, name: "待分配账户" }),
    ];
    return previewOf("orders", "日期 客户 应收 已收 收款账户", rows, { accounts });
  };
  const [full, empty] = [await importInto(1000), await importInto(0)];
  // With a balance of 1000 the 50 are in it already and must not raise it again, while the 9 of 2
  // January do and need no message. The 7 land on the account for money that is not assigned.
  expect(full.warnings).toEqual([
    expect.stringContaining("有 7.00 元收款看不出进了哪个账户"),
    "账户「现金抽屉」的余额不变：本批到 2025-12-31 为止的已收 50.00 元，填余额时已经有了",
  ]);
  // A balance of 0 means that nobody counted, so there is nothing that could hold the money twice.
  expect(empty.warnings).toEqual([]);
  // An opening balance that was entered later is what lay there before that day's money.
  expect((await importInto(1000, "2025-12-30")).warnings).toEqual([
    expect.stringContaining("账户「现金抽屉」会多 50.00 元，是 2025-12-30 当天收的"),
  ]);
});

test("money for an account that is out of use or unknown goes elsewhere with a warning that names it", async () => {
  // The second account fits the way to pay just as well but is out of use: findNamedAccount
  // returns nothing for it, and the default for 微信 has to be found without it.
  const accounts = [
    account({ id: "wx", name: "微信零钱", kind: "wechat" }),
    account({ id: "old", name: "老板微信", kind: "wechat", active: false }),
  ];
  const rows = ["老板微信", "农行卡", "农行卡", "微信", "微信零钱"].map((name) => ["散客", 30, 30, "微信", name]);
  const { orders, warnings } = await previewOf("orders", "客户 应收 已收 结算方式 收款账户", rows, { accounts });
  // All five rows end on one account by different paths: by its exact name, by the word 微信, or as
  // the default after the named account was of no use.
  expect(orders.every(({ accountId }) => accountId === "wx")).toBe(true);
  // missingAccount keeps the name that was written in the last case, so the messages can gather
  // rows by it: one for 老板微信, two for 农行卡, 2 × 30 = 60.
  expect(warnings).toEqual([
    expect.stringContaining("收款账户「老板微信」已停用：1 张单据的 30.00 元会记到「微信零钱」"),
    expect.stringContaining("收款账户「农行卡」不存在：2 张单据的 60.00 元会记到「微信零钱」"),
  ]);
});

test("numbers that a csv has shortened do not make one order of many", async () => {
  // The two rows share a shortened number that stands for two different ones. groupRows drops the
  // number with a warning, so each row is an order by itself and not a line of one order of 100.
  const row = ["2.02603E+11", "散客", 50];
  const { orders, warnings } = await previewOf("orders", "单号 客户 金额", [row, row]);
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual([50, 50]);
  expect(warnings[0]).toContain("第 2 行：单号「2.02603E+11」已被表格软件缩写");
});

test("walk-ins have no record, not even one that an older import has made", async () => {
  const customers = [customer({ id: "all", name: "散客" })];
  const { orders, ...preview } = await previewOf("orders", "客户 应收", [["散客", 5]], { customers });
  // 散客 is whoever walks in. Linking the order to the old record would gather the debts and prices
  // of strangers under one customer.
  expect([orders[0]?.customerId, preview.customers]).toEqual(["", []]);
});

test("money that no account could take is warned of before it is written", async () => {
  const warningsOf = async (accounts: ImportContext["accounts"], received = 10) =>
    (await previewOf("orders", "客户 应收 已收", [["散客", 10, received]], { accounts })).warnings;
  // There are two accounts, but one is the place for unassigned money and the other is out of use,
  // so neither can take a payment.
  const stores = [account({ id: UNASSIGNED_ACCOUNT_ID }), account({ active: false })];
  expect(await warningsOf(stores)).toEqual([expect.stringMatching(/^还没有资金账户/)]);
  // No message where nothing was received, nor where a single usable account exists.
  expect([await warningsOf(stores, 0), await warningsOf([account({})])]).toEqual([[], []]);
});

test("a second import leaves out the numbered orders, and a number that another order has gets an end", async () => {
  const head = "单号 日期 客户名称 应收金额 结算方式 收款账户 状态";
  const rows = [
    ["A1", "2025-03-01", "蓝天", 300, "微信支付", "", "已结清"],
    ["A2", "2025-03-01", "蓝天", 200, "月结", "对公", "未结清"],
  ];
  const accounts = [account({ id: "wx", name: "微信零钱" }), account({ id: "bank", name: "对公" })];
  // The stored order has the same number in small letters, so the comparison must not depend on
  // case, or two orders would bear one number.
  const stored = order({ code: "a1", businessDate: "2024-01-01 10:00", customerName: "旧客户", totalAmount: 5 });
  const first = await previewOf("orders", head, rows, { accounts, orders: [stored] });
  // The number is changed to A1-2 and the written A1 stays as legacyNo. The account column
  // overrides the way to pay for A2: 月结 says when it will be paid, 对公 where. The time 12:00 is
  // what importedOrder gives each old order.
  expect(first.orders).toMatchObject([
    { code: "A1-2", legacyNo: "A1", status: "paid", payMethod: "微信", accountId: "wx", businessDate: "2025-03-01" },
    { code: "A2", status: "unpaid", payMethod: "月结挂账", accountId: "bank", createdAt: "2025-03-01 12:00" },
  ]);
  // The sheet names no goods, so one line stands for the whole sum. Without a line the gross
  // amount could not equal the sum of the lines.
  expect(first.orders[0]?.items).toMatchObject([{ name: "历史单据（汇总）", qty: 1, amount: 300 }]);
  expect(first.customers).toMatchObject([{ name: "蓝天", code: "KH2601100001", remark: "旧账导入自动建档" }]);
  // Both orders must point to the one record that was made for their customer, not to a record
  // each.
  expect(first.orders.every(({ customerId }) => customerId === first.customers[0]?.id)).toBe(true);

  // The books now hold the old a1 as well as A1-2. The row A1 has to find the latter, although its
  // code has changed.
  const again = await previewOf("orders", head, rows, {
    accounts,
    customers: first.customers,
    orders: [stored, ...first.orders],
  });
  expect(again.stats).toMatchObject({ created: 0, skipped: 2 });
});

// Without a year the latest such day that has passed is meant. Seen from 10 January 2026, 9
// January is yesterday, while 11 January and all of December are of 2025.
test.each([
  ["1月9日", "2026-01-09"],
  ["12月9号", "2025-12-09"],
  ["1月11日", "2025-01-11"],
  ["12-9", "2025-12-09"],
  ["12.30", "2025-12-30"],
])("an order of %s, without a year, is dated %s", async (cell, date) => {
  const { orders, warnings } = await previewOf("orders", "日期 客户 应收", [[cell, "散客", 10]]);
  expect(orders[0]?.businessDate).toBe(date);
  // One message quotes the first cell and says that the other rows are read the same way, so a
  // long book does not repeat it.
  expect(warnings).toEqual([`第 2 行：「日期」的内容「${cell}」没有年份，按 ${date} 处理（其他行也这样算）`]);
});

// A month without a day becomes its first day. 12月份 lacks the year too, and December 2026 is still
// to come, so it is that of 2025.
test.each([
  ["2025年4月", "2025-04-01"],
  ["2025-04", "2025-04-01"],
  ["12月份", "2025-12-01"],
])("an order of %s is dated %s", async (cell, date) => {
  const { orders, warnings } = await previewOf("orders", "日期 客户 应收", [[cell, "散客", 10]]);
  expect(orders[0]?.businessDate).toBe(date);
  expect(warnings).toEqual([`第 2 行：「日期」的内容「${cell}」只写了月份，按 ${date} 处理（其他行也这样算）`]);
});

test("orders of a day that nobody can read, or that is still to come, are held back with those that go on with it", async () => {
  // Each empty cell takes over what stands above it, which may be a day, a text that nobody can
  // read or a day still to come. groupRows keeps such a text as unclearDay, so the rows below do
  // not fall back on the last good day.
  const days = ["2026-01-10", "", "12/05/2025", "", "2025年13月", "2026-03-06", "", "2026-01-09"];
  const { orders, errors, stats } = await previewOf(
    "orders",
    "日期 客户 应收 已收",
    days.map((day, index) => [day, "散客", index + 1, index + 1]),
  );
  expect(orders.map(({ businessDate, totalAmount }) => [businessDate, totalAmount])).toEqual([
    ["2026-01-10", 1],
    ["2026-01-10", 2],
    ["2026-01-09", 8],
  ]);
  // Rows 4 and 5 share the unreadable day and rows 7 and 8 the future one; each is reported, as
  // each holds money. 1 + 2 + 8 = 11 were received by the three orders that are left.
  expect(errors).toEqual([
    ...[4, 5].map((row) => expect.stringContaining(`第 ${row} 行：日期「12/05/2025」看不出是哪天`)),
    expect.stringContaining("第 6 行：日期「2025年13月」看不出是哪天"),
    ...[7, 8].map((row) => expect.stringContaining(`第 ${row} 行：日期 2026-03-06 还没到`)),
  ]);
  expect(stats).toMatchObject({ failed: 5, receivedAmount: 11 });
});

test("a fee beside an order is warned of unless its total holds it", async () => {
  const warningsOf = async (total: number) =>
    (await previewOf("orders", "客户 品名 金额 运费 合计", [["散客", "彩页", 100, 10, total]])).warnings;
  // 116 is more than 100 + 10, so the fee can be in it. A total of 100 leaves no room for the 10,
  // and then the column is reported as unused.
  expect(await warningsOf(116)).toEqual([]);
  expect(await warningsOf(100)).toEqual([expect.stringContaining("「运费」列没有用上")]);
});

test("days without a year are of last year where their month goes on with one that is still to come", async () => {
  // The list crosses a new year. 2.3 is still to come in 2026, so it and the January days before
  // it are of 2025, while the January days below 12.30 are of this year.
  const days = ["1.1", "1.15", "1.2", "2.3", "12.30", "1.1", "1月2日"];
  const { orders } = await previewOf(
    "orders",
    "日期 客户 应收",
    days.map((day) => [day, "散客", 10]),
  );
  expect(orders.map(({ businessDate }) => businessDate)).toEqual([
    ...["2025-01-01", "2025-01-15", "2025-01-02", "2025-02-03", "2025-12-30", "2026-01-01", "2026-01-02"],
  ]);
});

test("orders dated without a year are known when they are brought in again", async () => {
  // The year is worked out anew in each import. It must come out the same, or the number would
  // seem to belong to another order.
  const rows = [["A1", "12月9日", "蓝天", 300]];
  const { orders } = await previewOf("orders", "单号 日期 客户 应收", rows);
  const again = await previewOf("orders", "单号 日期 客户 应收", rows, { orders });
  expect(again.stats).toMatchObject({ created: 0, skipped: 1 });
});

// 45717 counts days as spreadsheets do, and the part behind the point is the time of day, which is
// dropped. The serial may also arrive as text. Eight digits are year, month and day, as a number
// or as text.
test.each<[CellValue, string]>([
  ["2025-03-01", "2025-03-01"],
  ["2025/3/1 8:05", "2025-03-01"],
  ["2025.3.1", "2025-03-01"],
  ["2025年3月1日", "2025-03-01"],
  [45_717, "2025-03-01"],
  [45_717.75, "2025-03-01"],
  ["45717", "2025-03-01"],
  ["20260105", "2026-01-05"],
  [20_260_105, "2026-01-05"],
  ["26.1.5", "2026-01-05"],
])("an order of %s is dated %s", async (cell, date) => {
  const { orders, warnings } = await previewOf("orders", "日期 客户 应收", [[cell, "散客", 10]]);
  expect(orders[0]?.businessDate).toBe(date);
  expect(warnings).toEqual([]);
});

// 260105 could be a serial or a short date, and 1/5/2026 is January or May depending on the
// country. 30 February does not exist and must not roll over into March.
test.each<CellValue>([260_105, "1/5/2026", "2025-02-30"])(
  "the day of an order is not guessed from %s",
  async (cell) => {
    const { orders, errors } = await previewOf("orders", "日期 客户 应收", [[cell, "散客", 10]]);
    expect([orders, errors.length]).toEqual([[], 1]);
  },
);

test("an order is refused where a figure that nobody can read is all that tells its sum", async () => {
  // 约200 is no figure. The second row is saved by 50 + 150 = 200, but the first has nothing else
  // to tell its sum: taking the 50 for the price would lose whatever is still owed.
  const { orders, errors, warnings } = await previewOf("orders", "客户 品名 金额 已收 欠款", [
    ["蓝天", "画册", "约200", 50, ""],
    ["晨光", "画册", "约200", 50, 150],
    ["散客", "画册", "120（含税）", 120, ""],
  ]);
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual([200, 120]);
  expect(errors).toEqual(["第 2 行：「金额」写的「约200」看不出是多少，整单没有导入：请改成数字再导入"]);
  // The error says all about row 2; a warning on the same cell would suggest that the order came
  // in after all.
  expect(warnings.some((text) => text.includes("第 2 行"))).toBe(false);
});

test("a figure that nobody can read is told once, with what counts in its place", async () => {
  // Each row has another way out: =60 can be read as the number 60, 126 / 3 = 42 replaces the
  // quantity 30+12, 2 × 10 replaces the missing amount, and 免费 leaves nothing to reckon with.
  const { orders, warnings } = await previewOf("orders", "客户 品名 数量 单价 金额", [
    ["散客", "名片", 2, 30, "=60"],
    ["散客", "蓝图", "30+12", 3, 126],
    ["散客", "菜单", 2, 10, "见背面"],
    ["散客", "装订", 1, "", "免费"],
  ]);
  expect(orders.map(({ totalAmount }) => totalAmount)).toEqual([60, 126, 20, 0]);
  // The first row causes no such message, since its cell was read. The others say what was used
  // instead, so the result can be checked without the code.
  expect(warnings.filter((text) => text.includes("不是数字"))).toEqual([
    "第 3 行：「数量」的内容「30+12」不是数字，按金额除以单价算",
    "第 4 行：「金额」的内容「见背面」不是数字，按数量乘单价算",
    "第 5 行：「金额」的内容「免费」不是数字，按 0 处理",
  ]);
});
