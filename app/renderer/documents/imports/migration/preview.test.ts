import { beforeEach, describe, expect, test, vi } from "vitest";
import { withPayday } from "../../../core/bookings";
import {
  accountBalances,
  expenseLedgerEntries,
  incomeLedgerEntries,
  orderLedgerEntries,
  purchaseLedgerEntries,
} from "../../../core/cashFlow";
import { findCountedChange, keepBalance } from "../../../core/countedMoney";
import { bookPayment, newPaymentMark } from "../../../core/payments";
import { splitPayments } from "../../../core/purchasing";
import type { Expense, LedgerEntry } from "../../../core/records/money";
import type { Purchase } from "../../../core/records/purchasing";
import { customer, prepay } from "../../../core/records/samples/customer";
import { account, expense, income } from "../../../core/records/samples/money";
import { order } from "../../../core/records/samples/order";
import { purchase, supplier } from "../../../core/records/samples/purchasing";
import { type ImportKind, UNASSIGNED_ACCOUNT_ID } from "../../../core/vocabulary";
import type { CellValue } from "../../readWorkbook";
import { usualOpeningDay } from "./openingDay";
import { previewOf, previewWith } from "./preview.samples";

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 0, 10, 9, 30) });
  return () => vi.useRealTimers();
});

test("an opening balance that comes in again under another day is warned of, once for each customer", async () => {
  const customers = [customer({ id: "c1", name: "蓝天" })];
  const rows = [
    ["蓝天", 60],
    ["蓝天", 40],
  ];
  const nextDay = { customers, openingDate: "2026-01-01" };
  const debts = await previewOf("openingReceivable", "客户 金额", rows, { customers });
  const debtsAgain = await previewOf("openingReceivable", "客户 金额", rows, { ...nextDay, orders: debts.orders });
  const prepaid = await previewOf("openingPrepay", "客户 金额", rows, { customers });
  const prepaidAgain = await previewOf("openingPrepay", "客户 金额", rows, { ...nextDay, prepays: prepaid.prepays });
  expect([debts.warnings, prepaid.warnings]).toEqual([[], []]);
  expect(debtsAgain.warnings).toEqual([expect.stringContaining("之前已导入期初应收 100.00 元")]);
  expect(prepaidAgain.warnings).toEqual([expect.stringContaining("之前已导入期初预存 100.00 元")]);
});

test("money that a customer has paid in here is named before an opening balance adds to it", async () => {
  const customers = [customer({ id: "c1", name: "蓝天" })];
  const prepays = [prepay({ customerId: "c1", kind: "recharge", amount: 1000, opening: false })];
  const { warnings } = await previewOf("openingPrepay", "客户 金额", [["蓝天", 1000]], { customers, prepays });
  expect(warnings).toEqual([expect.stringContaining("账上已有预存 1000.00 元，这笔会再加上去")]);
  const since = { customers, prepays: prepays.map((paid) => ({ ...paid, date: "2026-01-02" })) };
  const list = { title: "会员余额 截至2025-12-31" };
  expect((await previewWith("openingPrepay", ["客户", "余额"], [["蓝天", 1000]], since, list)).warnings).toEqual([]);
});

test("opening balances are of the day of those before them, so that the same file is known on another one", async () => {
  const customers = [customer({ id: "c1", name: "蓝天" })];
  const nothing = { orders: [], prepays: [] };
  expect(usualOpeningDay("openingPrepay", nothing)).toBe("2026-01-10");
  const { prepays } = await previewOf("openingPrepay", "客户 金额", [["蓝天", 60]], { customers });
  const { orders } = await previewOf("openingReceivable", "客户 金额", [["蓝天", 40]], {
    customers,
    openingDate: "2025-12-30",
  });
  const openingDate = usualOpeningDay("openingPrepay", { orders, prepays });
  const again = await previewOf("openingPrepay", "客户 金额", [["蓝天", 60]], { customers, prepays, openingDate });
  expect(again.stats).toMatchObject({ created: 0, skipped: 1 });
  const days = (["openingReceivable", "accountBalance"] as const).map((kind) =>
    usualOpeningDay(kind, { orders, prepays }),
  );
  expect(days).toEqual(["2025-12-30", "2026-01-10"]);
  expect(usualOpeningDay("openingReceivable", { ...nothing, prepays })).toBe("2025-12-31");
  const ofOwnDays = ["2025-03-01", "2025-05-06"].map((date) => prepay({ date, opening: true }));
  expect(usualOpeningDay("openingReceivable", { ...nothing, prepays: ofOwnDays })).toBe("2026-01-10");
});

test.each([
  ["截至2025-12-31 欠款清单", "欠款", "2025-12-31"],
  ["我店会员（截止到 2025年12月31日）制表：2026-01-05", "1", "2025-12-31"],
  ["会员卡余额 2025-12-31", "1", "2025-12-31"],
  ["", "截至2025.12.31", "2025-12-31"],
  ["欠款清单 制表日期：2026-01-05", "1", "2026-01-10"],
  ["2025-01-01 至 2025-12-31 欠款", "1", "2026-01-10"],
  ["截至2026-12-31", "1", "2026-01-10"],
])("balances below %j on the sheet %j are of %s", (title, sheetName, day) => {
  expect(usualOpeningDay("openingReceivable", { orders: [], prepays: [] }, { title, sheetName })).toBe(day);
});

test("customers made for a name have the phone that any of their rows tells, and numbers that go on", async () => {
  const rows = (...names: string[]) =>
    [...names, ...names].map((name, index) => [name, 9, index < 2 ? "" : "李工 13900000000"]);
  const first = await previewOf("openingReceivable", "客户 欠款 电话", rows("蓝天", "晨光"));
  const second = await previewOf("openingReceivable", "客户 欠款 电话", rows("江城", "宏达"), first);
  expect([...first.customers, ...second.customers].map(({ code, contact, phone }) => [code, contact, phone])).toEqual(
    [1, 2, 3, 4].map((number) => [`KH260110000${number}`, "李工", "13900000000"]),
  );
});

test("a list whose customers came in with their orders first says where their terms can be added", async () => {
  const { customers } = await previewOf("orders", "单号 客户 金额", [["A1", "蓝天", 9]]);
  const list = (known: typeof customers) =>
    previewOf("customers", "名称 电话 折扣", [["蓝天", "13800000000", 90]], { customers: known });
  expect((await list(customers)).warnings[0]).toContain("1 位客户的档案是导入单据时自动建的，只有名称");
  expect((await list([customer({ name: "蓝天" })])).warnings).toEqual([expect.stringContaining("已存在")]);
});

test("what a list of customers says of their accounts is named, with the place where it comes in", async () => {
  const rows = [
    ["蓝天", 1500, ""],
    ["晨光", 0, 600],
  ];
  const warningsOf = async (kind: "customers" | "suppliers") =>
    (await previewOf(kind, "名称 欠款 预存", rows)).warnings.map((warning) => warning.slice(0, 4) + warning.slice(-8));
  expect(await warningsOf("customers")).toEqual(["「欠款」导入「期初应收」", "「预存」导入「期初预存」"]);
  expect(await warningsOf("suppliers")).toHaveLength(2);
});

test("old debts of a day that is still to come are warned of", async () => {
  const rows = [
    ["蓝天", 60, "2026-03-01"],
    ["晨光", 40, "2025-12-31"],
  ];
  const { warnings } = await previewOf("openingReceivable", "客户 金额 日期", rows);
  expect(warnings[0]).toContain("60.00 元旧欠款的期初日期还没到（2026-03-01）");
});

test("old debts that would be a sale of today are warned of", async () => {
  const rows = [
    ["蓝天", 60, ""],
    ["晨光", 40, "2025-12-01"],
  ];
  const owed = async (openingDate: string) =>
    (await previewOf("openingReceivable", "客户 金额 日期", rows, { openingDate })).warnings.join();
  expect(await owed("")).toContain("60.00 元旧欠款会记在今天（2026-01-10）");
  expect(await owed("2026-01-09")).not.toContain("今天");
});

test("a name that was spread to the width of longer ones is that of the shop's customer", async () => {
  const customers = [customer({ id: "c1", name: "张三" })];
  const debts = await previewOf("openingReceivable", "客户 金额", [["张　三", 60]], { customers });
  expect(debts.customers).toEqual([]);
  expect(debts.orders).toMatchObject([{ customerName: "张三", customerId: "c1" }]);
});

test("a supplier who was renamed here is not made a second time", async () => {
  const suppliers = [supplier({ id: "s1", name: "华兴纸业" })];
  const purchases = [purchase({ supplierId: "s1", supplierName: "华兴纸行" })];
  const list = [["华兴纸行"], ["纸行"]];
  const preview = await previewOf("suppliers", "供应商", list, { suppliers, purchases });
  expect(preview.suppliers).toMatchObject([{ name: "纸行" }]);
  expect(preview.warnings).toEqual(["第 2 行：供货商「华兴纸行」现在叫「华兴纸业」，跳过"]);
});

test("customers, products and suppliers of the shop stay as they are", async () => {
  const customers = await previewOf(
    "customers",
    "客户编号 名称 等级 折扣 账期（天） 是否月结 标签 状态 额度",
    [
      ["0001", "ABC", "VIP", 0.9, 30, "是", "学校、月结", "停用"],
      ["0001", "蓝天", "同行", 88.5, "月底", "现结", "", "", "一万"],
      ["", " 蓝天 ", "", "", "", "", "", ""],
      ["", "晨光", "月结客户", "面议", "", "", "", "关闭", "看情况"],
      ["", "福满楼", "", "", "", "月结45天", "", ""],
      ["", "城关一小", "", "", "", "学期结", "", ""],
      ["", "", "", "", "", "", "", ""],
      ["", "合 计：", "", "", "", "", "", ""],
      ["", "散客", "", "", "", "", "", ""],
    ],
    { customers: [customer({ name: "abc", code: "0001" })] },
  );
  expect(customers.customers).toMatchObject([
    {
      code: "0001-2",
      name: "蓝天",
      level: "trade",
      discountRate: 88.5,
      creditDays: 30,
      creditLimit: 10_000,
      creditCustomer: false,
      active: true,
    },
    {
      code: "KH2601100002",
      name: "晨光",
      discountRate: 100,
      creditDays: 30,
      creditCustomer: true,
      active: false,
      invoiceTitle: "晨光",
    },
    { name: "福满楼", creditDays: 45, creditCustomer: true },
    { name: "城关一小", creditDays: 30, creditCustomer: true },
  ]);
  expect(customers.stats).toMatchObject({ created: 4, skipped: 4, failed: 1 });
  expect(customers.warnings).toContain("第 7 行：账期「学期结」无法识别，按 30 天处理");
  expect(customers.warnings).toContain("第 3 行：账期「月底」无法识别，按 30 天处理");
  expect(customers.warnings).toContain("第 5 行：信用额度「看情况」无法识别，按不限额度处理，请核对");

  const head = "品名 规格 单位 成本 售价 库存";
  const products = await previewOf("products", head, [
    ["名片", "300g", "盒", 0.085, "¥1,200.00", -3],
    ["名片", "300G", "盒", 1, 1, 1],
    ["名片", "", "", -1, "-", ""],
  ]);
  expect(products.products).toMatchObject([
    { name: "名片", spec: "300g", cost: 0.085, price: 1200, stock: -3, code: "HP2601100001" },
    { spec: "", unit: "个", cost: 0, price: 0, category: "其他服务" },
  ]);
  expect(products.warnings).toContain("第 4 行：「成本」的内容「-1」小于 0，按 0 处理");
  const priced = await previewOf("products", "品名 售价", [
    ["写真", "35元/平方米"],
    ["单页", "1.2万元/年"],
    ["复印", "2元/张起"],
    ["喷绘写真", ""],
  ]);
  expect(priced.products.map(({ unit, price }) => [unit, price])).toEqual([
    ["平方米", 35],
    ["年", 12_000],
    ["个", 0],
    ["个", 0],
  ]);
  expect(priced.warnings[1]).toContain("第 5 行：「喷绘写真」只有名称");
  expect(priced.warnings[0]).toBe("第 4 行：「售价」的内容「2元/张起」不是数字，按 0 处理");
  const grouped = await previewOf("products", "类别 品名 单价", [
    ["打印", "A4黑白", 1],
    ["", "A4彩色", 2],
    ["装订", "胶装", 5],
    ["", "铁圈装", 8],
  ]);
  expect(grouped.products.map(({ category }) => category)).toEqual(["打印", "打印", "装订", "装订"]);
  const again = await previewOf("products", head, [["名片", "300g", "", "", 1300, ""]], products);
  expect([again.products, again.stats.skipped]).toEqual([[], 1]);
  expect(again.warnings[0]).toContain(
    "1 种货品的售价和店里不同，没有改；要改的，请到「货品管理」修改：名片 300g 店里 1200.00、表里 1300.00",
  );
  const suppliers = await previewOf("suppliers", "供应商 手机", [
    ["纸行", "1"],
    ["纸行 ", "2"],
  ]);
  expect(suppliers.suppliers).toMatchObject([{ name: "纸行", phone: "1" }]);
});

test("an opening balance that old orders hold already is named with its customer and amount", async () => {
  const customers = [customer({ id: "c1", name: "蓝天", phone: "13800000000" })];
  const orders = [
    order({ customerId: "c1", customerName: "蓝天", businessDate: "2025-03-01", unpaidAmount: 60, prepayAmount: 40 }),
    order({ customerId: "c1", customerName: "蓝天", businessDate: "2026-01-02", unpaidAmount: 7, prepayAmount: 7 }),
  ];
  const head = "客户 金额 备注";
  const rows = [
    ["蓝天", "1,060.50", ""],
    ["蓝天", "1060.5", ""],
    ["晨光", 20, ""],
    ["东方", "约20", ""],
    ["合计", 1080.5, ""],
  ];
  const owed = await previewOf("openingReceivable", head, rows, { customers, orders, autoCreateCustomers: false });
  expect(owed.orders).toMatchObject([
    { code: "QC2512310001", customerId: "c1", customerPhone: "13800000000", unpaidAmount: 1060.5, status: "unpaid" },
    { code: "QC2512310002", customerId: "", customerName: "晨光", totalAmount: 20 },
  ]);
  expect(owed.stats).toMatchObject({ created: 2, skipped: 2, failed: 1, unpaidAmount: 1080.5 });
  expect(owed.warnings.join()).toContain(
    "截至 2026-01-10 的单据里已有未收 67.00 元，会再加上这笔期初应收：如果 1060.50 元里已经算了它，请改成 993.50",
  );
  const dated = await previewOf("openingReceivable", "客户 金额 日期", [["蓝天", 60, "2025-12-31"]], {
    customers,
    orders,
  });
  expect(dated.warnings.join()).toContain(
    "截至 2025-12-31 的单据里已有未收 60.00 元，会再加上这笔期初应收：如果 60.00 元里已经算了它，请删掉这一行",
  );

  const paid = await previewOf("openingPrepay", head, rows, { customers, orders, autoCreateCustomers: false });
  expect(paid.prepays).toMatchObject([{ customerId: "c1", amount: 1060.5, opening: true, date: "2025-12-31" }]);
  expect(paid.errors).toContain("第 4 行：客户「晨光」没有档案，请先导入客户");
  const old = [["2025-06-01", "蓝天", 90, 50, 30]];
  const openings = { customers, orders: owed.orders, prepays: [prepay({ ...paid.prepays[0] })] };
  const { warnings } = await previewOf("orders", "日期 客户 应收 已收 预存", old, openings);
  expect(warnings[0]).toBe(
    "客户「蓝天」已有 2025-12-31 的期初应收，本批到这天为止的单据又有未收 40.00 元，请核对是否重复",
  );
});

test("a list that names its day holds what was owed on it, not what was ordered or paid since", async () => {
  const customers = [customer({ id: "c1", name: "蓝天" })];
  const ofCustomer = { customerId: "c1", customerName: "蓝天" };
  const paid = bookPayment(
    order({ ...ofCustomer, id: "o1", businessDate: "2025-12-20", totalAmount: 300, unpaidAmount: 300 }),
    {
      ...newPaymentMark(),
      date: "2026-01-05",
      amount: 200,
      payMethod: "现金",
      accountId: "",
      kind: "",
      diff: 100,
      note: "",
    },
    null,
  );
  const orders = [
    paid,
    order({ ...ofCustomer, id: "o2", businessDate: "2026-01-02", totalAmount: 60, unpaidAmount: 60 }),
  ];
  const list = { title: "客户欠款 截至2025年12月31日" };
  const { warnings } = await previewWith(
    "openingReceivable",
    ["客户", "欠款"],
    [["蓝天", 500]],
    { customers, orders },
    list,
  );
  expect(warnings.join()).toContain("截至 2025-12-31 的单据里已有未收 300.00 元");
  expect(warnings.join()).toContain("请改成 200.00 再导入");
});

test.each<[kind: ImportKind, head: string, cells: CellValue[], amounts: number[], told: string]>([
  ["openingReceivable", "应收金额 已收金额", [1000, 300], [700], "减去「已收金额」算，共减 300.00 元"],
  ["openingReceivable", "欠款 已还", [1000, "300元"], [700], "「欠款」如果已经减过"],
  ["openingReceivable", "欠款 已还", [200, 300], [], "减掉的比「欠款」还多"],
  ["openingReceivable", "金额 已付", [500, "√"], [], "已经付清"],
  ["openingReceivable", "欠款 状态", [500, "已还"], [], "已经付清"],
  ["openingReceivable", "欠款 状态", [500, "没还"], [500], ""],
  ["openingReceivable", "欠款 状态", [500, "还了一些"], [500], "「状态」列有 1 行写了内容（如「还了一些」）"],
  ["openingReceivable", "应收金额 已收金额 欠款", [1000, 300, 700], [700], ""],
  ["openingReceivable", "销售额 已收 欠款", [1000, 300, 700], [700], ""],
  ["openingReceivable", "合计欠款 已收 结余", [1000, 300, 700], [700], "共减 300.00 元$"],
  ["openingReceivable", "总欠款 已还 滞纳金额", [1000, 300, 50], [700], "「滞纳金额」列有 1 行"],
  ["openingReceivable", "做了多少 已付 还欠", [1000, 600, 400], [400], ""],
  ["openingReceivable", "欠款 备注", [500, "已还清"], [], "已经付清"],
  ["openingReceivable", "欠款 备注", [500, "还了200"], [500], "「备注」列有 1 行写了内容（如「还了200」）"],
  ["openingReceivable", "应收金额 已收金额 未收金额", [1000, 300, 650], [650], ""],
  ["openingReceivable", "10月欠款 11月欠款", [100, 200], [100], "「11月欠款」列有 1 行写了内容（如「200」）"],
  ["openingPrepay", "充值金额 已用金额", [1000, 300], [700], "共减 300.00 元"],
  ["openingPrepay", "预存款 已消费 赠送金额", [1000, 300, 100], [700], "「赠送金额」列有 1 行"],
  ["openingPrepay", "充值 消费 余额", [1000, 300, 700], [700], ""],
  ["openingPrepay", "充值 赠送 已用 余额", [500, 50, 320.5, 229.5], [229.5], ""],
  ["openingPrepay", "充值 赠送 已用 余额", [500, 50, 320.5, 179.5], [179.5], "「赠送」列有 1 行"],
  ["openingReceivable", "欠款", ["欠 415"], [415], ""],
  ["openingReceivable", "欠款", ["约400"], [], "「蓝天」的「欠款」写的「约400」看不出是多少"],
  ["openingReceivable", "欠款", [0], [], "1 行的「欠款」空着或是 0，不用导入"],
  ["openingReceivable", "欠款", [-200], [], "「蓝天」的「欠款」是 -200.00，客户有钱存在店里"],
  ["openingPrepay", "余额", [-42.5], [], "「蓝天」的「余额」是 -42.50，客户还欠店里的钱"],
])(
  "%s of a sheet with %s: what was paid or spent is taken off, the rest is named",
  async (kind, head, cells, ...result) => {
    const customers = [customer({ name: "蓝天" })];
    const { orders, prepays, errors, warnings } = await previewOf(kind, `客户 ${head}`, [["蓝天", ...cells]], {
      customers,
    });
    const [amounts, told] = result;
    expect([...orders.map(({ unpaidAmount }) => unpaidAmount), ...prepays.map(({ amount }) => amount)]).toEqual(
      amounts,
    );
    // Nothing else is told behind a $.
    if (told.endsWith("$")) expect([...errors, ...warnings]).toEqual([expect.stringMatching(told)]);
    else if (told) expect([...errors, ...warnings].join()).toContain(told);
    else expect([...errors, ...warnings]).toEqual([]);
  },
);

test("what came and went since an opening balance is named, beside a current one it is in it", async () => {
  const accounts = [account({ name: "现金抽屉" })];
  const told = async (head: string) => {
    const rows = [["现金抽屉", 1000, 300]];
    return (await previewOf("accountBalance", `账户 ${head} 收入`, rows, { accounts })).warnings;
  };
  expect(await told("期初余额")).toContainEqual(
    expect.stringContaining("「收入」列有 1 行写了内容（如「300」），没有算进账户余额"),
  );
  expect(await told("当前余额")).toHaveLength(1);
});

test("a discount that leaves less than half of the price is put in words", async () => {
  const rows = [15, 85, "9折", ""].map((rate, index) => [`客户${index}`, rate]);
  const { customers, warnings } = await previewOf("customers", "客户名称 折扣", rows);
  expect(customers.map(({ discountRate }) => discountRate)).toEqual([15, 85, 90, 100]);
  expect(warnings).toEqual(["第 2 行：折扣「15」会按原价的 15% 收，请核对；如果是优惠 15%，请写成 85"]);
});

test("sheets that are not read are the first thing to be told", async () => {
  const { warnings } = await previewWith(
    "orders",
    ["客户", "品名"],
    [["散客", "名片"]],
    {},
    { alike: [], unread: ["12月"] },
  );
  expect(warnings[0]).toContain("还有工作表没有读：12月");
});

test("two equal debts of one day are two where the sheet says so, and none comes in again", async () => {
  const rows = ["名片", "海报", "海报"].map((remark) => ["蓝天", 100, "2025-12-01", remark]);
  const head = "客户 欠款 日期 备注";
  const first = await previewOf("openingReceivable", head, rows);
  const { customers, orders } = first;
  const again = await previewOf("openingReceivable", head, rows, { customers, orders });
  expect([orders.length, first.stats.skipped, again.orders.length]).toEqual([2, 1, 0]);
});

test.each([
  ["余额", true],
  ["欠款金额", false],
])("several debts of a customer under %s may be one that was counted on: %s", async (head, isDoubted) => {
  const rows = [100, 250].map((amount) => ["蓝天", amount]);
  const { warnings, stats } = await previewOf("openingReceivable", `客户 ${head}`, rows);
  expect([warnings.join().includes("各行的「余额」会加在一起"), stats.orderAmount]).toEqual([isDoubted, 350]);
});

test("a price list whose prices were not found says so", async () => {
  const { warnings } = await previewOf("products", "项目 1-99张 100张以上", [["A4复印", 0.3, 0.2]]);
  expect(warnings).toEqual([expect.stringContaining("本批货品的售价都会是 0")]);
});

test("an account is corrected by the row that means it, and never by a row without a number", async () => {
  const accounts = ["", "现金抽屉", "微信零钱", "支付宝"].map((name, index) =>
    account({ id: `a${index}`, name, openingBalance: index, openingDate: "2025-01-01" }),
  );
  const paid = { accountId: "a2", receivedAmount: 150.1 };
  const ledger = [
    ...orderLedgerEntries(order(paid)),
    ...incomeLedgerEntries(income({ accountId: "a2", amount: 7 })),
    ...expenseLedgerEntries(expense({ accountId: "a2", amount: 57, settled: true })),
  ];
  const { accounts: corrected, ...preview } = await previewOf(
    "accountBalance",
    "账户 余额",
    [
      ["微信", 300],
      ["微信零钱", "12,000"],
      ["现金", -20],
      ["支付宝", ""],
      ["支付宝", "约500"],
      ["合计", 12_280],
    ],
    { accounts, ledger },
  );
  expect(corrected.map(({ id, openingBalance }) => [id, openingBalance])).toEqual([
    ["a2", 11_899.9],
    ["a1", -20],
  ]);
  expect(preview.accountBefore[0]).toMatchObject({ id: "a2", openingBalance: 2, openingDate: "2025-01-01" });
  expect(preview.errors).toEqual([
    "第 2 行：没有找到账户「微信」，请先在资金账户里建好",
    "第 5 行：账户「支付宝」的余额没有填，已跳过",
    "第 6 行：账户「支付宝」的余额「约500」不是数字，已跳过",
  ]);
});

test("银行卡 means the account on which such payments are booked, unless another row has it", async () => {
  const accounts = [account({ id: "cash", name: "现金抽屉" }), account({ id: "bank", name: "对公账户", kind: "bank" })];
  const balances = async (...names: string[]) => {
    const rows = names.map((name, index) => [name, 100 + index]);
    const preview = await previewOf("accountBalance", "账户 余额", rows, { accounts });
    return [...preview.accounts.map(({ id, openingBalance }) => `${id} ${openingBalance}`), ...preview.errors];
  };
  expect(await balances("银行卡")).toEqual(["bank 100"]);
  expect(await balances("银行卡", "对公账户")).toEqual(["bank 101", expect.stringContaining("没有找到账户「银行卡」")]);
});

test("what an account held at the end of the year holds no money of January", async () => {
  const accounts = [account({ id: "a1", name: "现金抽屉" })];
  const receipts = { accountId: "a1", receivedAmount: 100 };
  const ledger = ["2025-12-31", "2026-01-02"].flatMap((businessDate) =>
    orderLedgerEntries(order({ ...receipts, businessDate })),
  );
  const rows = [["现金抽屉", 1234.5]];
  const preview = await previewOf("accountBalance", "账户 余额", rows, { accounts, ledger, openingDate: "2025-12-31" });
  expect(accountBalances(preview.accounts, ledger)[0]?.balance).toBe(1334.5);
  expect(preview.warnings[0]).toContain("加上之后的流水 100.00，现在是 1334.50");
});

test.each(["2025-12-30", "2025-12-31"])(
  "the same balances once more leave an account as it is, whatever was entered of %s since",
  async (date) => {
    const importOn = async (ledger: readonly LedgerEntry[], drawer = account({ id: "a1", name: "现金抽屉" })) => {
      const context = { accounts: [drawer], ledger, openingDate: "2025-12-31" };
      const { accounts } = await previewOf("accountBalance", "账户 余额", [["现金抽屉", 1000]], context);
      return accounts[0]!;
    };
    const known = expenseLedgerEntries(expense({ date, amount: 50, accountId: "a1" }));
    const counted = await importOn(known);

    vi.setSystemTime(new Date(2026, 0, 10, 11));
    const entered = { date, accountId: "a1", createdAt: "2026-01-10 11:00:00" };
    const enter = <Late extends Expense | Purchase>(record: Late, isPaidNow: boolean) => {
      const { either } = findCountedChange(undefined, record, [counted]);
      return either![isPaidNow ? "staying" : "following"];
    };
    const wage = enter(expense({ ...entered, amount: 300 }), true);
    const paper = enter(purchase({ ...entered, totalAmount: 20, paidAmount: 20 }), true);
    const forgotten = enter(expense({ ...entered, amount: 7 }), false);
    const ledger = [
      ...known,
      ...[wage, forgotten].flatMap(({ record }) => expenseLedgerEntries(record as Expense)),
      ...purchaseLedgerEntries(paper.record as Purchase),
    ];
    const kept = keepBalance(counted, forgotten.kept.get("a1") ?? 0);
    const again = await importOn(ledger, kept);
    expect([kept, again].map((drawer) => accountBalances([drawer], ledger)[0]?.balance)).toEqual([680, 680]);
  },
);

test("what was paid after the day of a balance counts on top of it, whatever the day of the record", async () => {
  const accounts = [account({ id: "a1", name: "支付宝" })];
  const businessDate = "2025-12-20";
  const unpaid = order({ businessDate, totalAmount: 590, unpaidAmount: 490, receivedAmount: 100, accountId: "a1" });
  const collected = { ...newPaymentMark(), date: "2026-01-09", amount: 490, payMethod: "支付宝", accountId: "a1" };
  const old = purchase({ date: businessDate, totalAmount: 80, paidAmount: 30, accountId: "a1" });
  const paid = { ...old, paidAmount: 80 };
  const payments = splitPayments(paid, old);
  const owed = expense({ date: businessDate, amount: 7, accountId: "a1", settled: false });
  const ledger = [
    ...orderLedgerEntries(bookPayment(unpaid, { ...collected, kind: "", diff: 0, note: "" }, null)),
    ...purchaseLedgerEntries({ ...paid, ...(payments && { payments }) }),
    ...expenseLedgerEntries(withPayday({ ...owed, settled: true }, owed)),
  ];
  expect(ledger.map(({ date, amount }) => [date, amount])).toEqual([590, 80, 7].map((sum) => [businessDate, sum]));
  const rows = [["支付宝", 2000]];
  const preview = await previewOf("accountBalance", "账户 余额", rows, { accounts, ledger, openingDate: "2025-12-31" });
  expect(accountBalances(preview.accounts, ledger)[0]?.balance).toBe(2000 + 490 - 50 - 7);
});

test("money of old orders without an account is part of the balances, and warned of where no account is known", async () => {
  const accounts = [
    account({ id: "a1", name: "现金抽屉" }),
    account({ id: UNASSIGNED_ACCOUNT_ID, name: "待分配账户" }),
  ];
  const sheet = (payMethod: string, ...rows: [string, number][]) => {
    const orders = [order({ accountId: "", receivedAmount: 47, payMethod })];
    const ledger = orders.flatMap(orderLedgerEntries);
    return previewOf("accountBalance", "账户 余额", rows, { accounts, orders, ledger });
  };
  expect(await sheet("现金", ["现金抽屉", 300])).toMatchObject({
    accounts: [{ openingBalance: 253 }],
    warnings: [expect.stringContaining("导入流水合计 47.00")],
  });
  const unknown = await sheet("微信", ["现金抽屉", 300]);
  expect(unknown.accounts[0]?.openingBalance).toBe(300);
  expect(unknown.warnings[0]).toContain("「待分配账户」里还有 47.00 元看不出进了哪个账户");
  const cleared = await sheet("微信", ["现金抽屉", 300], ["待分配账户", 0]);
  expect(cleared.accounts.map(({ openingBalance }) => openingBalance)).toEqual([300, -47]);
  expect(cleared.warnings).toHaveLength(2);
  accounts.splice(0, 2, ...cleared.accounts);
  expect((await sheet("微信", ["现金抽屉", 200])).warnings).toHaveLength(1);
  accounts.pop();
  expect((await sheet("微信", ["现金抽屉", 300])).warnings[0]).toContain("请先给这些单据选好资金账户");
});

describe("of two customers with one name", () => {
  const [first, second] = ["13922220001", "13922220002"];
  const customers = [
    customer({ id: "w2", name: "王强", phone: second }),
    customer({ id: "w1", name: "王强", phone: first }),
  ];

  test("both come in, and once", async () => {
    const head = "客户名称 联系人 电话";
    const rows = [first, second, first].map((phone) => ["王强", "王强", phone]);
    // Each person of a firm has a phone.
    const firm = ["张三", "李四"].map((contact, index) => ["蓝天广告", contact, `1391111000${index}`]);
    const made = await previewOf("customers", head, [...rows, ...firm]);
    expect(made.customers.map(({ name, phone }) => `${name} ${phone}`)).toEqual([
      ...[`王强 ${first}`, `王强 ${second}`, "蓝天广告 13911110000"],
    ]);
    expect(made.warnings[0]).toContain("第 3 行：客户「王强」和同名客户的电话不同，按另一位客户建档");
    expect((await previewOf("customers", head, rows, made)).stats).toMatchObject({ created: 0, skipped: 3 });
  });

  test("the phone tells whose order, debt or prepaid money it is", async () => {
    const rows = [second, first].map((phone) => ["王强", phone, 60]);
    const idsOf = (records: readonly { customerId: string }[]) => records.map(({ customerId }) => customerId);
    const orders = await previewOf("orders", "客户 电话 应收", rows, { customers });
    const debts = await previewOf("openingReceivable", "客户 电话 欠款", rows, { customers });
    const prepaid = await previewOf("openingPrepay", "客户 电话 余额", rows, { customers });
    expect([orders.orders, debts.orders, prepaid.prepays].map(idsOf)).toEqual(Array(3).fill(["w2", "w1"]));
    expect([orders, debts, prepaid].flatMap(({ warnings }) => warnings)).toEqual([]);
    const again = await previewOf("openingReceivable", "客户 电话 欠款", rows, { customers, orders: debts.orders });
    expect(again.stats).toMatchObject({ created: 0, skipped: 2 });
  });

  test("nobody gets the other's money without a word where the sheet has no phone", async () => {
    const rows = [["王强", 60]];
    const debts = await previewOf("openingReceivable", "客户 欠款", rows, { customers });
    expect(debts.orders).toMatchObject([{ customerId: "w1" }]);
    expect(debts.warnings[0]).toContain("有 2 位客户叫「王强」，看不出是哪一位，先记在最早建档的一位名下");
    const { prepays, errors } = await previewOf("openingPrepay", "客户 余额", rows, { customers });
    expect([prepays, errors]).toEqual([[], [expect.stringContaining("看不出是哪一位的钱，已跳过")]]);
  });
});

test("a telephone number that a csv has shortened is no number, and its line is named", async () => {
  const { customers, warnings } = await previewOf("customers", "客户名称 手机", [["蓝天", "1.36E+10"]]);
  expect(customers).toMatchObject([{ name: "蓝天", phone: "" }]);
  expect(warnings).toEqual([expect.stringContaining("第 2 行：「手机」的号码已被表格软件缩写成 1.36E+10")]);
});
