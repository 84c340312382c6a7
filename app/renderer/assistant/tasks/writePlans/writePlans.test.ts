/*
 * Pins how Chinese shop sentences become write plans, with a frozen date and one shared set of
 * records. The tables run a sentence through the parser and compare the steps or the questions
 * left open. Further tests feed replies back into a plan, turn plans into drafts, put a malformed
 * model answer through the same checks, and ask the permission checks about questions and plans.
 * No test writes to the shared records, so the cases do not depend on their order; within a test,
 * a reply goes to the plan that the call before returned.
 */
import { expect, test, vi } from "vitest";
import { buildCatalogProducts } from "../../../core/catalog";
import { readSentence } from "../../../core/reading/readSentence";
import { customer } from "../../../core/records/samples/customer";
import { account, expense } from "../../../core/records/samples/money";
import { product } from "../../../core/records/samples/product";
import { supplier } from "../../../core/records/samples/purchasing";
import type { Asker } from "../../answers/askOptions";
import { sanitizeWritePlan } from "./modelWritePlan";
import { generateDrafts } from "./planDrafts";
import { planMissingText, planStepsText } from "./planTexts";
import { checkPlanPermission, checkQuestionPermission } from "./questionGate";
import { findOrderChange, isWriteRequest } from "./readWish";
import { matchRecordByName } from "./recordNames";
import { fillPlanFromReply, parseLocalWritePlan } from "./writePlan";

// Just Date is frozen, at 10:00 local time on 5 January 2026, and real timers keep running. The
// expected dates hang on it: 昨天 is 2026-01-04, and 12月28日 is 2025-12-28, the one already past and
// not the one to come.
vi.useFakeTimers({ now: new Date("2026-01-05T10:00"), toFake: ["Date"] });

/**
 * The target text expected for the expense with the id "last" below: payee, category, date and the
 * amount with two decimals, so 56 reads 56.00. It has to change together with that record.
 */
const BILL = "供电局 水电费 2026-01-04 56.00 元";
/**
 * Two articles called 名片 differ in their spec alone, so the bare name fits both. KT 板 has price 20
 * and stock 18, from which the expected steps are worked out, while 相纸 sets neither and takes
 * those of the sample. The expenses "old" and "last" share payee and category a year apart, and
 * "last" is the one marked unsettled. "other" was created after "last", but by u2, while the user
 * is u1. The customer without a name takes part in matching and must not turn up as a target.
 */
const RECORDS = {
  customers: [
    customer({ id: "c1", name: "同行广告" }),
    customer({ id: "c2", name: "启明小学", contact: "周老师", remark: "月结" }),
    customer({ id: "c3", name: "" }),
  ],
  products: [
    product({ id: "p1", name: "相纸", spec: "" }),
    product({ id: "p2", name: "KT 板", spec: "", price: 20, stock: 18 }),
    product({ id: "p3", name: "名片", spec: "铜版纸" }),
    product({ id: "p4", name: "名片", spec: "特种纸" }),
  ],
  suppliers: [supplier({ id: "s1", name: "恒丰纸业" })],
  accounts: [account({ id: "a1", name: "现金 抽屉" })],
  expenses: [
    expense({
      id: "old",
      payee: "供电局",
      category: "水电费",
      date: "2025-01-04",
      createdAt: "2025-01-04 10:00",
      operatorId: "u1",
    }),
    expense({
      id: "last",
      payee: "供电局",
      category: "水电费",
      date: "2026-01-04",
      amount: 56,
      settled: false,
      createdAt: "2026-01-04 10:00",
      operatorId: "u1",
    }),
    expense({
      id: "other",
      payee: "房东",
      category: "房租",
      date: "2026-01-05",
      createdAt: "2026-01-05 09:00",
      operatorId: "u2",
    }),
  ],
  userId: "u1",
};

/**
 * Unlike the function of the same name in writePlan, which takes wishes already read, this one
 * starts from the raw sentence and gives null where nothing is to be written.
 */
const planFor = (text: string) => parseLocalWritePlan(text, RECORDS);
/**
 * Leaves out the step's id, which is made anew at each parse, and its label, so that steps can be
 * compared as plain values.
 */
const stepsFor = (text: string) => planFor(text)?.steps.map(({ tool, args }) => ({ tool, ...args }));

// Rates are the percentage still paid, so 八五折 is 85 and 九折 is 90. Spoken sums become yuan: 两毛5 is
// 0.25, 1块2毛5 is 1.25, 1.2万元 is 12000. Phone numbers lose their dashes. In "买 3 张相纸 1.2万元" the 3
// is a count and must not become the amount. Changes to customers, suppliers, products and
// accounts carry the targetId of the matched record; those to expenses and income carry only
// "last" or the text of the bill.
test.each([
  ["新添货品：贺卡，每张两元五角", [{ tool: "product.create", name: "贺卡", unit: "张", price: 2.5 }]],
  ["给新客户建个档：东方图文，联系人张三", [{ tool: "customer.create", name: "东方图文", contact: "张三" }]],
  ["相纸成本调到 32 元", [{ tool: "product.update", target: "相纸", targetId: "p1", cost: 32 }]],
  ["把 KT 板的售价改成 1,200 元", [{ tool: "product.update", target: "KT 板", targetId: "p2", price: 1200 }]],
  ["把相纸的售价从 120 元改成 150 元", [{ tool: "product.update", target: "相纸", targetId: "p1", price: 150 }]],
  [
    "把相纸的售价改成 60，然后把 KT 板的库存改成二十",
    [
      { tool: "product.update", target: "相纸", targetId: "p1", price: 60 },
      { tool: "product.update", target: "KT 板", targetId: "p2", stock: 20 },
    ],
  ],
  [
    "新增客户「蓝天图文」，电话 138-0000-0000，八五折；账期 30 天；再记一笔水电费 1,200 元",
    [
      { tool: "customer.create", name: "蓝天图文", phone: "13800000000", discountRate: 85, creditDays: 30 },
      { tool: "expense.create", amount: 1200, category: "水电费" },
    ],
  ],
  [
    "把同行广告的电话改成 13911112222",
    [{ tool: "customer.update", target: "同行广告", targetId: "c1", phone: "13911112222" }],
  ],
  [
    "把恒丰纸业的电话改成 13911112222",
    [{ tool: "supplier.update", target: "恒丰纸业", targetId: "s1", phone: "13911112222" }],
  ],
  [
    "启明小学改成 VIP 客户，折扣九折",
    [{ tool: "customer.update", target: "启明小学", targetId: "c2", level: "vip", discountRate: 90 }],
  ],
  [
    "新增货品相纸板，成本 30，售价 60，分类写真喷绘",
    [{ tool: "product.create", name: "相纸板", category: "写真喷绘", cost: 30, price: 60 }],
  ],
  ["新增客户王小样电话13800000000", [{ tool: "customer.create", name: "王小样", phone: "13800000000" }]],
  ["新增供货商海川纸业电话025-11112222", [{ tool: "supplier.create", name: "海川纸业", phone: "02511112222" }]],
  [
    "记一笔支出，买 3 张相纸 1.2万元，类别办公耗材，12月28日，未付清",
    [
      {
        tool: "expense.create",
        amount: 12000,
        category: "办公耗材",
        date: "2025-12-28",
        settled: false,
      },
    ],
  ],
  [
    "记一笔支出：水电费 86.4 元，微信付的",
    [{ tool: "expense.create", amount: 86.4, category: "水电费", account: "微信零钱" }],
  ],
  [
    "记一笔房租5000，十二月二十八号，给王房东",
    [{ tool: "expense.create", amount: 5000, category: "房租", payee: "王房东", date: "2025-12-28" }],
  ],
  ["把KT 板售价改成1块2", [{ tool: "product.update", target: "KT 板", targetId: "p2", price: 1.2 }]],
  ["新增货品彩页，售价两毛5一张", [{ tool: "product.create", name: "彩页", unit: "张", price: 0.25 }]],
  ["新上一样东西，鼠标垫，八块一个，加进去", [{ tool: "product.create", name: "鼠标垫", unit: "个", price: 8 }]],
  ["新增货品 奖状 单位盒 售价20", [{ tool: "product.create", name: "奖状", unit: "盒", price: 20 }]],
  ["新增货品 A4纸 单位箱 售价120 成本95", [{ tool: "product.create", name: "A4纸", unit: "箱", price: 120, cost: 95 }]],
  ["新增货品喷绘布，18元/平米", [{ tool: "product.create", name: "喷绘布", unit: "平方米", price: 18 }]],
  ["加一个产品叫铁圈装订，单价6元/本", [{ tool: "product.create", name: "铁圈装订", unit: "本", price: 6 }]],
  ["货品里加 明信片，一张2元", [{ tool: "product.create", name: "明信片", unit: "张", price: 2 }]],
  [
    "加两个货品：明信片2元，车贴35元",
    [
      { tool: "product.create", name: "明信片", price: 2 },
      { tool: "product.create", name: "车贴", price: 35 },
    ],
  ],
  ["把相纸的成本改成1块2毛5", [{ tool: "product.update", target: "相纸", targetId: "p1", cost: 1.25 }]],
  ["新增客户张三", [{ tool: "customer.create", name: "张三" }]],
  ["给新客户王小样建档", [{ tool: "customer.create", name: "王小样" }]],
  ["给样例图文建档，折扣九折", [{ tool: "customer.create", name: "样例图文", discountRate: 90 }]],
  ["咱现在能印手机壳了，加到商品里，二十八一个", [{ tool: "product.create", name: "手机壳", unit: "个", price: 28 }]],
  ["新增货品帆布袋，售价5毛", [{ tool: "product.create", name: "帆布袋", price: 0.5 }]],
  ["刚才那笔支出金额改成 460", [{ tool: "expense.update", target: "last", amount: 460 }]],
  ["刚才那笔收入改成 150 元", [{ tool: "income.update", target: "last", amount: 150 }]],
  ["昨天那笔水电费记错了，是500", [{ tool: "expense.update", target: BILL, amount: 500 }]],
  ["昨天那笔水电费改成挂账", [{ tool: "expense.update", target: BILL, settled: false }]],
  // New money changes nothing that is booked, wherever it is to be put.
  [
    "老周来修了打印机，收了260元，请记到设备维修里",
    [{ tool: "expense.create", amount: 260, category: "设备维修", payee: "老周" }],
  ],
  [
    "收废品的老刘给了92，请记到收入里",
    [
      {
        tool: "income.create",
        ...{ amount: 92, category: "其他", payer: "收废品的老刘", remark: "收废品的老刘给了92，请记到收入里" },
      },
    ],
  ],
  [
    "昨天打车30，另外胶带一卷8块，都微信付的",
    [
      {
        tool: "expense.create",
        ...{ amount: 30, category: "其他", date: "2026-01-04", account: "微信零钱", remark: "昨天打车30" },
      },
      {
        tool: "expense.create",
        ...{
          amount: 8,
          category: "办公耗材",
          date: "2026-01-04",
          account: "微信零钱",
          remark: "胶带一卷8块，都微信付的",
        },
      },
    ],
  ],
  [
    "微信付了电费60，给电力局，现金买水25",
    [
      {
        tool: "expense.create",
        ...{ amount: 60, category: "水电费", payee: "电力局", account: "微信零钱", remark: "微信付了电费60，给电力局" },
      },
      { tool: "expense.create", amount: 25, category: "其他", account: "现金抽屉", remark: "现金买水25" },
    ],
  ],
  [
    "电费60付了，房租3800还没付",
    [
      { tool: "expense.create", amount: 60, category: "水电费", remark: "电费60付了" },
      { tool: "expense.create", amount: 3800, category: "房租", settled: false, remark: "房租3800还没付" },
    ],
  ],
  [
    "房租3800交了，打车20现金",
    [
      { tool: "expense.create", amount: 3800, category: "房租", remark: "房租3800交了" },
      { tool: "expense.create", amount: 20, category: "其他", account: "现金抽屉", remark: "打车20现金" },
    ],
  ],
  [
    "工资发了老李四千五，小张3800，微信",
    [
      {
        tool: "expense.create",
        ...{ amount: 4500, category: "员工工资", payee: "老李", account: "微信零钱", remark: "工资发了老李四千五" },
      },
      {
        tool: "expense.create",
        ...{ amount: 3800, category: "员工工资", payee: "小张", account: "微信零钱", remark: "小张3800，微信" },
      },
    ],
  ],
  ["刚才那笔记到设备维修里", [{ tool: "expense.update", target: "last", category: "设备维修" }]],
  [
    "把现金抽屉账户的期初余额改成 800",
    [{ tool: "account.update", target: "现金 抽屉", targetId: "a1", openingBalance: 800 }],
  ],
])("%s", (text, steps) => {
  // The whole list is compared, so an extra step, another order or a field read by mistake fails
  // the case.
  expect(stepsFor(text)).toEqual(steps);
  // These sentences must need no further question. A sentence without a plan gives undefined here,
  // which is not an empty list and fails as well.
  expect(planFor(text)?.missing).toEqual([]);
});

// 新增, 改价 and 作废 stand here in questions about what has happened or how something is done, so the
// verb alone must not count as a request. The last row does book something, but an expense: the
// customer in it is merely where the delivery goes.
test.each([
  "本月新增客户几个",
  "上个月新增了几个客户？",
  "这周改价的货品有哪些",
  "怎么新增货品",
  "单子作废了客户付的钱去哪了",
  "记一笔打车30，给客户送货",
])("%s asks for no such record to be written", (text) => {
  expect(isWriteRequest(text)).toBe(false);
});

// One row for each kind of gap: a target that fits two records, a target that fits none, a new
// name that is already taken, an update with nothing to set, and required fields without a value.
// The two 名片 are offered as options in the order of the records, whereas 油墨 has nothing to offer.
// The bare expense lacks two required fields and so gets two numbered questions.
test.each([
  ["把名片的售价改成 60", "1. 找到 2 条相近的，是哪一条？（可选：名片 · 铜版纸 / 名片 · 特种纸）"],
  ["把油墨的售价改成 60", "1. 没找到「油墨」。请确认名称，或先新增它。"],
  ["新增客户启明小学", "1. 已经有「启明小学」这条档案了。要补充资料请说「修改客户启明小学…」；要新建请换一个名称。"],
  ["修改一下相纸这个货品", "1. 要改什么？比如「售价改成 150」或「电话改成 13800000000」。"],
  ["登记一笔支出", "1. 这笔支出多少钱？\n2. 这笔钱记到哪个类别？"],
])("%s leaves something to ask", (text, questions) => {
  // A null plan is replaced by an empty list of questions, so that such a case fails on the
  // compared text. The expected text may be a part of the whole, as for 相纸, where the example goes
  // on behind it.
  expect(planMissingText(planFor(text) ?? ({ missing: [] } as never))).toContain(questions);
});

// Steps are worked out from KT 板 at price 20 and stock 18: 涨价一成半 gives 20 × 1.15 = 23, 一平米加两块
// gives 22, 坏了两张 leaves 16 and 又来了5张 makes 23. A counted figure replaces the stock instead, so
// 只有15张 is 15. Where an old and a new value are both said, the new one counts: 原来30，现在32 is 32,
// and 是65不是56 is 65. Orders, payments, plain questions and a customer's complaint about damaged
// goods expect undefined, as they change no record.
test.each([
  ["启明小学以后打95折", { target: "启明小学", discountRate: 95 }],
  ["启明小学换号了 13922223333", { target: "启明小学", phone: "13922223333" }],
  ["启明小学换了个新手机，13922223333", { target: "启明小学", phone: "13922223333" }],
  ["小学周老师换手机号了，13922223333，你给存一下", { target: "启明小学", phone: "13922223333" }],
  ["启明小学能赊，顶多让他赊五千", { target: "启明小学", creditLimit: 5000 }],
  ["启明小学额度给5000 账期改60天", { target: "启明小学", creditLimit: 5000, creditDays: 60 }],
  ["启明小学搬到城东去了，地址给他们改成东门8号", { target: "启明小学", address: "东门8号" }],
  ["相纸停用", { target: "相纸", active: false }],
  ["把停用的相纸恢复一下", { target: "相纸", active: true }],
  ["相纸进价八毛卖一块五", { target: "相纸", cost: 0.8, price: 1.5 }],
  ["相纸涨价了，原来30，现在32", { target: "相纸", price: 32 }],
  ["进价涨了，以后相纸一盒卖26", { target: "相纸", price: 26 }],
  ["相纸以后按3块8", { target: "相纸", price: 3.8 }],
  ["相纸涨一块", { target: "相纸", price: 1 }],
  ["相纸进价涨了一块", { target: "相纸", cost: 1 }],
  ["相纸降价到20", { target: "相纸", price: 20 }],
  ["相纸涨价到18.5", { target: "相纸", price: 18.5 }],
  ["相纸要涨价了，以后一盒卖35块，你帮我把价格改过来", { target: "相纸", price: 35 }],
  ["把相纸的售价改成35元一盒，因为纸张涨价了", { target: "相纸", price: 35 }],
  ["相纸成本便宜到1.5", { target: "相纸", cost: 1.5 }],
  ["KT 板的价格改成原来的八成", { target: "KT 板", targetId: "p2" }],
  ["KT 板涨价一成半", { target: "KT 板", price: 23 }],
  ["KT 板涨10%", { target: "KT 板", price: 22 }],
  ["相纸5盒，便宜到20", undefined],
  ["KT 板降价18", { target: "KT 板", targetId: "p2" }],
  ["KT 板卖贵了，改18", { target: "KT 板", price: 18 }],
  ["从今天起相纸35", { target: "相纸", price: 35 }],
  ["KT 板坏了两张", { target: "KT 板", stock: 16 }],
  ["启明小学说 KT 板坏了两张", undefined],
  ["KT 板盘点了，只有15张", { target: "KT 板", stock: 15 }],
  ["KT 板点过了，实际15张，库存更新一下", { target: "KT 板", stock: 15 }],
  ["KT 板刚数了，就剩15张", { target: "KT 板", stock: 15 }],
  ["KT 板只有15张，系统里写的18，改一下", { target: "KT 板", stock: 15 }],
  ["KT 板一平米加两块", { target: "KT 板", price: 22 }],
  ["KT 板系统里有18张，实际少了2张", { target: "KT 板", stock: 16 }],
  ["KT 板盘了只有15张 库存改下", { target: "KT 板", stock: 15 }],
  ["KT 板只有十五张，电脑里的不对要改", { target: "KT 板", stock: 15 }],
  ["KT 板又来了5张，库存给加上", { target: "KT 板", stock: 23 }],
  ["KT 板又到了5张，给库存加上去", { target: "KT 板", stock: 23 }],
  ["KT 板摔坏了两张 库存要减2", { target: "KT 板", stock: 16 }],
  ["KT 板库存减两张", { target: "KT 板", stock: 16 }],
  ["相纸降价，1块钱一张", { target: "相纸", price: 1 }],
  ["给启明小学设个95折", { target: "启明小学", discountRate: 95 }],
  ["启明小学的联系人不是周老师了，换了李老师", { target: "启明小学", contact: "李老师" }],
  ["启明小学搬和平路12号去了，地址给改改", { target: "启明小学", address: "和平路12号" }],
  ["启明小学搬到和平路12号了", { target: "启明小学", address: "和平路12号" }],
  ["供货商再加一家，宏图油墨，13812344321", { name: "宏图油墨", phone: "13812344321" }],
  ["加客户 星火文印社 13012345678", { name: "星火文印社", phone: "13012345678" }],
  ["昨天的电费是65不是56", { target: BILL, amount: 65 }],
  ["启明小学可以欠到5000", { target: "启明小学", creditLimit: 5000 }],
  ["启明小学的周老师走了，换成李老师", { target: "启明小学", contact: "李老师" }],
  ["启明小学的周老师不干了，现在是王律师", { target: "启明小学", contact: "王律师" }],
  ["启明小学现在找张老师", { target: "启明小学", contact: "张老师" }],
  ["启明小学的联系人不再是周老师了，请改成孙师傅", { target: "启明小学", contact: "孙师傅" }],
  ["启明小学的电话，139开头那个不用了，现在是13700001111", { target: "启明小学", phone: "13700001111" }],
  ["启明小学现在归他徒弟管，叫小芳，电话13700001111", { target: "启明小学", contact: "小芳", phone: "13700001111" }],
  ["把相纸价格调回98", { target: "相纸", price: 98 }],
  ["启明小学的地址改一下，他们搬到解放路20号了", { target: "启明小学", address: "解放路20号" }],
  ["启明小学的地址填一下，解放路20号", { target: "启明小学", address: "解放路20号" }],
  ["来了个新客户叫张三，电话13700001111", { name: "张三", phone: "13700001111" }],
  ["加个客户 张三 13700001111", { name: "张三", phone: "13700001111" }],
  ["相纸也涨到32", { target: "相纸", price: 32 }],
  ["新客户 立信广告，电话13922223333", { name: "立信广告", phone: "13922223333" }],
  ["相纸降5分", { target: "相纸" }],
  ["相纸售价四块八吧", { target: "相纸", price: 4.8 }],
  ["启明小学备注：发票要专票", { target: "启明小学", remark: "发票要专票" }],
  ["启明小学备注一下，送货先打电话", { target: "启明小学", remark: "送货先打电话" }],
  ["启明小学的备注后面加上：加急", { target: "启明小学", remark: "月结；加急" }],
  ["启明小学的备注改成：加急", { target: "启明小学", remark: "加急" }],
  ["启明小学发票抬头写 江城市启明小学", { target: "启明小学", invoiceTitle: "江城市启明小学" }],
  ["启明小学换了手机号，是一三九八八八八七七七七", { target: "启明小学", phone: "13988887777" }],
  ["相纸改成一块八", { target: "相纸", price: 1.8 }],
  ["启明小学付了一半，850", undefined],
  ["给客户启明小学加个备注 找周老师", { target: "启明小学", remark: "找周老师" }],
  ["启明小学充值500，挂账的先不管", undefined],
  ["启明小学做3张相纸，打95折", undefined],
  ["相纸多少钱", undefined],
  ["KT 板一张少两块", { target: "KT 板", price: 18 }],
  ["相纸进价涨了，现在3块6", { target: "相纸", cost: 3.6 }],
  ["KT 板只剩7张了 库存改一下", { target: "KT 板", stock: 7 }],
  ["KT 板盘出来是21张", { target: "KT 板", stock: 21 }],
  ["上个新货 冰箱贴 8块一个 成本3块", { name: "冰箱贴", price: 8, cost: 3 }],
  ["那笔水电费是18不是56", { target: BILL, amount: 18 }],
  ["1月4号的电费记多了，是65", { target: BILL, amount: 65 }],
  ["去年12月那笔电费记错了，应该是65", { target: "水电费 2025-12", amount: 65 }],
  ["恒丰纸业的联系人换成了孙经理", { target: "恒丰纸业", contact: "孙经理" }],
  ["把启明小学的额度取消", { target: "启明小学", creditLimit: 0 }],
  ["把昨天的电费改成65", { target: BILL, amount: 65 }],
  ["相纸又贵了，KT 板改成18一张吧，隔壁都收20了", { target: "KT 板", price: 18 }],
  ["启明小学的税号补进客户资料：91330106MA27WXYT3K", { target: "启明小学", taxNo: "91330106MA27WXYT3K" }],
  ["启明小学的联系人换了，周老师退休了，现在是陈书记", { target: "启明小学", contact: "陈书记" }],
  ["启明小学换了联系人 现在是陈书记", { target: "启明小学", contact: "陈书记" }],
])("%s tells a change without a word for it", (text, args) => {
  // Further args may be there, so a row that lists a target alone, such as 相纸降5分, pins which
  // record is meant and says nothing about the price. Where the row expects undefined, the &&
  // passes that on and there must be no first step at all.
  expect(planFor(text)?.steps[0]?.args).toEqual(args && expect.objectContaining(args));
});

// What is owed is the 56 of 2026-01-04 to 供电局. The rows above the inner comment settle that bill,
// found by its category, payee, day or sum, and take over the account if one is said. Those below
// it book a new expense: one says 又, one has 80 where 56 is owed, and one is of a December while
// the bill is of January.
test.each([
  ["水电费今天交掉了", { target: BILL, settled: true }],
  ["供电局1月4号那笔56块，现金付掉了", { target: BILL, settled: true, account: "现金抽屉" }],
  ["没付的那笔水电费今天付了", { target: BILL, settled: true }],
  ["还供电局欠款56，微信", { target: BILL, settled: true, account: "微信零钱" }],
  ["供电局那笔欠款结清了", { target: BILL, settled: true }],
  ["供电局的56给了，现金", { target: BILL, settled: true, account: "现金抽屉" }],
  // Another bill
  ["又付了供电局电费56", { category: "水电费", amount: 56 }],
  ["水电费交了80", { category: "水电费", amount: 80 }],
  ["去年12月的水电费56交了", { category: "水电费", amount: 56 }],
])("what is owed is paid, and not booked anew: %s", (text, args) => {
  // The list holds exactly one step. Settling the bill and booking the payment as well would count
  // the same money twice.
  expect(planFor(text)?.steps.map((step) => step.args)).toEqual([expect.objectContaining(args)]);
});

// A swap has money going both ways in one sentence: 一百六 for the new drum goes out as 160, and 十块
// for the old one comes in as 10.
test("what went out and what came in are booked each in its own way", () => {
  const tools = planFor("硒鼓坏了，换了个新的一百六，旧的卖了十块")?.steps.map(({ tool, args }) => [tool, args.amount]);
  expect(tools).toEqual([
    ["expense.create", 160],
    ["income.create", 10],
  ]);
});

// 180 is the total of the two payments, 100 + 80, and must not become a third step. The payee is
// said once, at the end, and holds for both.
test("what was paid from two accounts is booked for each", () => {
  const sums = planFor("买了墨盒180，微信付了100现金付了80，付给老李")?.steps.map(({ args }) => [
    args.account,
    args.amount,
    args.payee,
  ]);
  expect(sums).toEqual([
    ["微信零钱", 100, "老李"],
    ["现金抽屉", 80, "老李"],
  ]);
});

// Category and amount are the same, so the date alone keeps these from being taken for one expense
// told twice.
test("two equal sums of two days are two expenses", () => {
  const sums = planFor("昨天快递费18，今天快递费18")?.steps.map(({ args }) => [args.date, args.amount]);
  expect(sums).toEqual([
    ["2026-01-04", 18],
    ["2026-01-05", 18],
  ]);
});

test("a step that cannot be worked out is no value", () => {
  // Taking the 5 as the new stock would replace the count with what was added to it, so the field
  // has to stay unset.
  expect(planFor("相纸库存加5盒")?.steps[0]?.args.stock).toBeUndefined();
});

// Orders get no plan here, just one of two set phrases: one for an order to be corrected, one for
// an order to be dropped. A question about an order and a price change of an article give
// undefined.
test.each([
  ["昨儿那单客户记岔了", "单开错了，改一下"],
  ["启明小学那单录重了 删掉", "客人不要了，这单作废"],
  ["启明小学那单海报，人家说只要三张了", "单开错了，改一下"],
  ["GD2701030001备注加上：加急", "单开错了，改一下"],
  ["客人嫌贵走了，那单不要了", "客人不要了，这单作废"],
  ["那单改好了吗", undefined],
  ["相纸改成5块", undefined],
])("%s: orders are changed on their page", (text, way) => {
  // The sentence is read without the shop's records, so the wording has to do without known
  // customer or product names.
  expect(findOrderChange(readSentence(text))).toBe(way);
});

// 换成小郭 names no other target, even behind 另外, and so joins the step of 启明小学. 同行广告 is another known
// record with a value of its own, behind a wish that already sets a field, and so begins a new
// step.
test("each change is of the record that was named last", () => {
  const steps = (text: string) => planFor(text)?.steps.map(({ args: { targetId: _, ...args } }) => args);
  expect(steps("启明小学搬到和平路12号了，另外联系人换成小郭，同行广告折扣改90，给改一下")).toEqual([
    { target: "启明小学", address: "和平路12号", contact: "小郭" },
    { target: "同行广告", discountRate: 90 },
  ]);
});

// 相纸6块 has no word for changing. A part made of just an article and a sum borrows the change from
// the clause before it; without that loan the 6 would belong to no change, or overwrite the 20 of
// KT 板.
test("a second price is of the second article", () => {
  expect(stepsFor("KT 板以后20一张，相纸6块")).toMatchObject([
    { targetId: "p2", price: 20 },
    { targetId: "p1", price: 6 },
  ]);
});

test("two names are two steps, but one that both go by is asked for", () => {
  // Takes the rate, or the price where no rate is set, so that customers and articles can share
  // one helper.
  const targets = (text: string) =>
    planFor(text)?.steps.map(({ args }) => [args.target, args.discountRate ?? args.price]);
  expect(targets("把启明小学和同行广告的折扣都改成9折")).toEqual([
    ["启明小学", 90],
    ["同行广告", 90],
  ]);
  // KT 板 is only what the price is compared with, so it gets no step, and the price is the 80 that
  // is said and not the 20 that KT 板 has.
  expect(targets("相纸的价格改成和 KT 板一样，80元")).toEqual([["相纸", 80]]);
  // 名片 fits p3 and p4, so its step asks which one is meant. The list matches in length too, so the
  // step of 相纸 has to be complete.
  expect(planFor("相纸和名片都改成80元")?.missing).toMatchObject([{ field: "target" }]);
});

test("replies answer one question after the other", () => {
  // Besides failing the test, expect.fail has the type never, which rules out null for the lines
  // below.
  const asked = planFor("新增客户；登记一笔支出") ?? expect.fail();
  // A reply goes to the step of the first open question. It fills the name that was asked for, and
  // the phone said beside it is taken along for the same customer.
  const named = fillPlanFromReply(asked, "叫不老泉图文，电话 13800000000", RECORDS);
  // The expense is still empty: its step is settled again with the args it had, and nothing of the
  // reply reaches it.
  expect(named.steps.map(({ args }) => args)).toEqual([{ name: "不老泉图文", phone: "13800000000" }, {}]);
  // With the customer complete, the amount is now the first open question, so a bare 500 is enough
  // to answer it.
  const priced = fillPlanFromReply(named, "500", RECORDS);
  expect(priced.steps[1]?.args).toEqual({ amount: 500 });
  // The category is what is asked for here, and 是已付的 sets the payment status in the same reply.
  const ready = fillPlanFromReply(priced, "水电费，是已付的", RECORDS);
  expect(ready.missing).toEqual([]);
  expect(planStepsText(ready)).toBe(
    "· 新增客户「不老泉图文」：客户名称 不老泉图文，联系电话 13800000000\n· 登记支出：金额 500，费用类别 水电费，付款状态：已付",
  );

  const open = planFor("把名片的售价改成 60") ?? expect.fail();
  // Three ways to pick p4: the full label, a part of it, and its place. 特种纸的 loses its 的 and is
  // then contained in one option only; 第二个 is read as 2 and takes the option at index 1.
  for (const choice of ["名片 · 特种纸", "特种纸的", "第二个"]) {
    const chosen = fillPlanFromReply(open, choice, RECORDS);
    expect([chosen.missing, chosen.steps[0]?.args.targetId]).toEqual([[], "p4"]);
  }
  // This fits no option and no record, and since options were offered, the target stays as it was.
  // The same question comes back equal because steps keep their id when they are settled again.
  expect(fillPlanFromReply(open, "下雨了", RECORDS).missing).toEqual(open.missing);
});

test("a product is found by the parts of its name, in whatever order", () => {
  const find = (name: string) => matchRecordByName(buildCatalogProducts(), name);
  // The name has 黑白 before A4 and the query has it behind, so the parts are compared without
  // regard to their order.
  expect(find("A4黑白单面70g").hit?.name).toBe("黑白打印，A4，单面，70g（普通纸）");
  // Size and colour alone leave five articles, so they are given as candidates to ask about.
  expect(find("A3彩色打印")).toMatchObject({ candidates: { length: 5 } });
  expect(find("A1蓝图").hit?.name).toBe("CAD蓝图，A1");
  // A4 does occur in the catalogue, but one fitting part is not enough. Full equality also demands
  // that there is no hit.
  expect(find("A4名片")).toEqual({ candidates: [] });
});

// KT 板 costs 20, so 三千 would be 150 times its price and is not taken for a new one, while 三十 is
// one and a half times and passes.
test("a figure that is no price of the article corrects its number", () => {
  expect(planFor("KT 板改三千")).toBeNull();
  expect(stepsFor("KT 板改三十")).toMatchObject([{ price: 30 }]);
});

test("nothing is deleted, also beside other wishes", () => {
  // A deletion is no wish, and without any wish there is no plan, so here the note has nothing to
  // stand on.
  expect(planFor("删除客户启明小学")).toBeNull();
  // 然后 makes the deletion a clause of its own. Otherwise 名片 would be read together with the price
  // of 相纸. The one step left is complete, and the note tells that the deletion was not carried
  // out.
  const plan = planFor("把相纸的售价改成 60，然后删除货品名片");
  expect(plan).toMatchObject({ missing: [], note: expect.stringContaining("删除操作不在助手里执行") });
  expect(plan?.steps).toHaveLength(1);
});

test("what a model plans is checked like anything from outside", () => {
  // The args are typed as unknown so that null and wrong types can be passed in like real ones.
  const update = (args: unknown) => ({ tool: "customer.update", args });
  // Nine steps go in and three come out. The deletion and the bare string vanish, null args become
  // an empty object, and the five equal steps leave one.
  const answer = {
    plan: {
      steps: [
        update({ target: "启明小学", discountRate: 9, creditLimit: -5, creditDays: "", phone: 1, constructor: "x" }),
        { tool: "customer.delete", args: { target: "启明小学" } },
        update(null),
        "step",
        ...Array(5).fill(update({ target: "启明小学", discountRate: "0.85" })),
      ],
    },
    missing: [{ step: 2, field: "target", question: "哪位客户？" }, null],
  };
  const plan = sanitizeWritePlan(answer, "改折扣", RECORDS);
  // A rate of 9 is read as 九折 and becomes 90, and the text "0.85" becomes 85. The negative limit,
  // the empty credit days, the numeric phone and the key constructor are dropped. The targetId is
  // not in the model's answer; it comes from matching the name with the records.
  expect(plan?.steps.map(({ args }) => args)).toEqual([
    { target: "启明小学", targetId: "c2", discountRate: 90 },
    {},
    { target: "启明小学", targetId: "c2", discountRate: 85 },
  ]);
  // The model's own wording of a question is kept, and the null beside it does no harm.
  expect(plan?.missing[0]?.question).toBe("哪位客户？");
  // Answers without a list of steps give null and must not throw.
  for (const nothing of [null, {}, { plan: { steps: "x" } }])
    expect(sanitizeWritePlan(nothing, "", RECORDS)).toBeNull();
});

test("steps end in forms, changes and pages", () => {
  const draftsFor = (text: string) => generateDrafts(planFor(text) ?? expect.fail(), RECORDS);
  expect(draftsFor("相纸成本调到 32 元").drafts).toMatchObject([
    { kind: "edit", page: "products", edit: { entity: "product", id: "p1", values: { cost: 32 } } },
  ]);
  // "last" is here the id of the expense that u1 created most recently. The expense "other" is
  // newer, but u2 entered it, so it must not be the one that is changed.
  expect(draftsFor("刚才那笔支出金额改成 460").drafts).toMatchObject([
    { edit: { id: "last", values: { amount: 460 } } },
  ]);
  expect(draftsFor("昨天那笔水电费改成挂账").drafts).toMatchObject([
    { edit: { id: "last", values: { settled: false } } },
  ]);
  // The new expense ends in a prefilled form, with today's date added and the account name
  // resolved to a1. The change to the account ends in a link to its page instead of an edit.
  const { drafts, summary } = draftsFor("记一笔水电费 200 元，账户现金抽屉；把现金抽屉账户的期初余额改成 800");
  expect(drafts).toMatchObject([
    { kind: "prefill", draft: { type: "expense", payload: { date: "2026-01-05", amount: 200, accountId: "a1" } } },
    { kind: "link", page: "accounts" },
  ]);
  expect(summary).toBe("已生成1 份新增草稿 / 1 处跳转；助手没有写库，请核对后保存。");
});

/**
 * Builds a staff member who holds exactly the rights listed. Just the role is set on the user, so
 * a check that reads another field of it would find undefined.
 */
const staff = (...caps: string[]): Asker => ({
  user: { role: "staff" } as Asker["user"],
  can: (cap) => caps.includes(cap),
  canWrite: true,
  areProfitsMasked: false,
});

// Null lets the question through; otherwise the refusal has to contain the given text. The right
// to view customers does not cover changing them. Deleting is refused even to those who hold the
// right, with another reason: the assistant does not do it. A mention of 客户 is not enough for a
// refusal: 有客户要打工资条 describes a job to print, while 客户打了多少张A4 asks about a customer's past.
test.each([
  ["开单时能选哪些货品", [], null],
  ["修改货品价目", [], "货品档案与管理"],
  ["这个货品的进价是多少", ["manageProducts"], "成本与进货价"],
  ["本月合计", [], "营业额与收入"],
  ["删除客户启明小学", [], "删除单据与档案"],
  ["删除客户启明小学", ["deleteRecords"], "助手不执行删除"],
  ["修改客户的电话", ["viewCustomers"], "客户档案（新增与修改）"],
  ["名片一般用什么纸", [], null],
  ["有客户要打工资条，黑白A4 50张", [], null],
  ["客户打了多少张A4", [], "客户档案"],
])("%s with the rights %j", (question, caps, refusal) => {
  const answer = checkQuestionPermission(question, staff(...caps));
  expect(answer).toEqual(refusal && expect.stringContaining(refusal));
  // The owner passes all rows although staff() grants no right at all, so the role alone has to
  // suffice, also for the deletion.
  expect(checkQuestionPermission(question, { ...staff(), user: { role: "owner" } as Asker["user"] })).toBeNull();
});

test("a plan needs the right to what it writes, whatever the sentence called it", () => {
  const plan = planFor("把启明小学的折扣改成五折") ?? expect.fail();
  // The sentence never says 客户, so the check of the question finds nothing to refuse. The plan
  // knows that the step updates a customer, which is why it is checked again below.
  expect(checkQuestionPermission("把启明小学的折扣改成五折", staff())).toBeNull();
  expect(checkPlanPermission(plan, staff("viewCustomers"))).toContain("客户档案的修改");
  // The editor would leave the rate as it is.
  expect(checkPlanPermission(plan, staff("manageCustomers"))).toContain("客户档案的折扣率");
  // A discount takes both rights: one to change customers and one to see profits.
  expect(checkPlanPermission(plan, staff("manageCustomers", "viewProfit"))).toBeNull();
  // Read-only access refuses the plan even with both rights in hand.
  expect(checkPlanPermission(plan, { ...staff("manageCustomers", "viewProfit"), canWrite: false })).toContain("只读");
});
