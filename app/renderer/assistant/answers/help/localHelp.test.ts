/*
 * Checks the offline help from the scoring upwards: pair scores worked out by hand, then whole
 * questions put to localHelpAnswer, then the ranking that picks manual cards for the service. The
 * tables of questions, spoken ways and manual pages are the real ones and nothing is mocked, so an
 * edit to those texts can change which answer wins here. The tests share no state and may run in
 * any order.
 */
import { expect, test } from "vitest";
import { localHelpAnswer, relatedHelpQuestions, searchLocalFaq } from "./localHelp";
import { buildManualCards, hintMatchesCards, isManualRoute, rankManualPages } from "./manualSearch";
import { bigramScore, textBigrams, weightedField } from "./scores";
import { SPOKEN_WAYS } from "./spokenWays.data";

test("scores by the pairs of characters, words of questions counting for little", () => {
  const bigrams = textBigrams("收钱在哪，登记？");
  expect(bigrams).toEqual(["收钱", "钱在", "在哪", "哪登", "登记"]);
  // Four of the five pairs score 3, the weight of the better field, and 在哪 as a word of questions
  // scores 3 × 0.15 = 0.45. That makes 12.45 / 5 = 2.49.
  expect(bigramScore(bigrams, [weightedField(1, "收钱"), weightedField(3, "收钱在哪登记？")])).toBeCloseTo(2.49);
  // Punctuation folds away and leaves no pairs, which must give 0 and not a division by zero.
  expect(bigramScore(textBigrams(" 。"), [weightedField(3, "登记")])).toBe(0);
});

// The start of an answer tells which branch gave it: 在「…」 is a task with its steps, 「…」页可以做 lists
// what a page can do, and 没有完全一样的说明 leads in a neighbouring question.
test.each([
  [
    "a known question",
    "收钱在哪登记",
    { route: "orders", hint: "收款", followups: ["收款截图怎么登记收款", "客户要退钱怎么弄？", "打一张工单"] },
  ],
  [
    "a payment that was booked twice",
    "收款登记重了怎么取消",
    { route: "orders", answer: expect.stringContaining("改正「已收金额」") },
  ],
  [
    "a matter of several pages",
    "开单扣库存吗",
    { route: "", answer: expect.stringMatching(/^库存怎么增减（开单不扣库存）：\n1\. .+\n2\. /) },
  ],
  [
    "the code of a refusal",
    "account_disabled",
    { route: "users", answer: expect.stringMatching(/^员工账号被停用.*：\n/) },
  ],
  [
    "a task, step by step",
    "怎么退款",
    { route: "orders", hint: "更多", answer: expect.stringMatching(/^在「账目单据」：\n1\. /) },
  ],
  [
    "a word of the trade for a page",
    "要账",
    { route: "receivables", hint: "", answer: expect.stringMatching(/^「应收账款」页可以做：\n· /) },
  ],
  ["something near only", "怎么让打出来的单子不显示单价", { answer: expect.stringMatching(/^没有完全一样的说明/) }],
  ["who changed something", "小李今天改了什么", { route: "audit" }],
  ["the name of a page as that page", "应收账款账龄", { route: "receivables" }],
  ["a question in dialect", "咋个退款", { route: "orders", hint: "更多" }],
  ["thanks", "谢谢啊！", { route: "", answer: "不客气，有事随时叫我。" }],
  ["somebody who comes from another program", "怎么把旧软件的数据搬过来", { route: "settings" }],
  ["where print prices are kept", "打印项目在哪个页面", { route: "products" }],
  ["money between the shop's accounts", "账户之间转账怎么记", { route: "accounts", hint: "编辑" }],
  [
    "money that the owner takes",
    "老板从抽屉拿了2000怎么记",
    { route: "accounts", answer: expect.stringContaining("不用记账") },
  ],
  ["who has not paid", "在哪能看到哪些单子还没给钱", { route: "receivables" }],
  ["what is asked, and not what led to it", "单子存好了客户又要加东西，在哪里改", { route: "orders", hint: "修改" }],
  ["all prices at once", "怎么把所有价格一次涨一成", { route: "products", hint: "导出 Excel" }],
  ["an order like an earlier one", "怎么照着旧单子再开一张", { route: "new" }],
  ["a wrong top-up", "预存充错了怎么办", { route: "customers", answer: expect.stringContaining("「冲正」") }],
  ["a design file", "PSD 要多大尺寸", { answer: expect.stringContaining("300 DPI") }],
  ["a figure", "13800000005", { route: "", answer: expect.stringContaining("暂时没查到") }],
  ["nothing", "今晚下雨吗", { route: "", followups: expect.arrayContaining(["打一张工单"]) }],
  ["an empty question", " ", { route: "", answer: expect.stringContaining("暂时没查到") }],
])("answers %s", (_, question, answer) => {
  // toMatchObject compares just the fields that a row names. The open page adds 0.6 to its score,
  // less than the 1 that a page needs, so it cannot carry 今晚下雨吗 there by itself.
  expect(localHelpAnswer(question, "orders")).toMatchObject({ source: "local", ...answer });
});

test("offers other questions about the page, and finds nothing for chatter", () => {
  // The question just answered is left out, and no other one stands for this page.
  expect(relatedHelpQuestions("incomes", "卖废纸的钱记在哪")).toEqual([]);
  expect(searchLocalFaq("今晚吃什么")).toBeUndefined();
});

test("sends the likeliest pages along, at least two while they are short enough", () => {
  expect(rankManualPages("", "audit")[0]?.page.route).toBe("audit");
  // The bonus for the open page, 0.6, is below the 1.2 of a fitting card, so the second card is
  // owed to the minimum of two.
  expect(buildManualCards("", "audit").map(({ route }) => route)).toEqual(["audit", "new"]);
  expect(buildManualCards("怎么开单收款、退款、打印单据", "new").length).toBeGreaterThan(1);
  // Cards are dropped from the end until the JSON fits, but the last one stays whatever its
  // length. The best page for these words must therefore fit by itself.
  expect(JSON.stringify(buildManualCards("开单 单据 客户 折扣", "new")).length).toBeLessThanOrEqual(5200);
});

test("accepts a page and a button from outside only when the manual knows them", () => {
  const cards = buildManualCards("收款在哪登记", "");
  // A hint and a button may contain each other either way round: 点这一行的「收款」 holds the button 收款.
  // 付款码 stands in no button or step of these cards.
  expect(["收款", "点这一行的「收款」", "付款码", ""].map((hint) => hintMatchesCards(cards, hint))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // Plain objects inherit a property called constructor, so a lookup in an object would find it;
  // the set of routes does not.
  expect([isManualRoute("orders"), isManualRoute("import"), isManualRoute("constructor")]).toEqual([
    true,
    false,
    false,
  ]);
});

test("every way that people ask for leads to a question of the help, and to an answer of its own", () => {
  // Both phrases belong to answers of last resort. Filtering first makes a failure print the pairs
  // that went astray.
  const lost = SPOKEN_WAYS.filter(([, question]) => /页可以做|暂时没查到/.test(localHelpAnswer(question, "").answer));
  expect(lost).toEqual([]);
});

test.each([
  ["客户的钱怎么退", "退款"],
  ["人家付的微信我点成现金了怎么改", "收款账户"],
  ["提成比例在哪调", "绩效"],
  ["月底给学校的对账单怎么弄出来", "对账单"],
  ["报价单怎么弄成图片发客户", "PDF"],
  ["她们单位月底一起给钱，要一张对账单，我从哪里弄出来", "对账单"],
  ["客人叫我把他名字电话存一下，存哪里", "新增客户"],
  ["想给新来的店员开个号", "员工账号"],
  ["小李他们的提成在哪里看", "员工绩效排行"],
  ["新来个店员叫赵敏，给她加进去", "员工账号"],
  ["客人欠着的钱来还了在哪点", "收款"],
  ["店名印在单子上怎么改", "系统设置"],
  ["打出来的单子上想加我们店的标志，在哪弄", "上传 LOGO"],
  ["客户发来的图，怎么放到单子里去", "配图"],
  ["单子打不出来", "打印"],
  ["客人还钱怎么录", "收款"],
  ["一半给现金一半扫微信，这个怎么收", "另一半"],
  ["先不给钱，月底一起算，怎么弄", "记账并保存"],
  ["先付了一点定金，照片还没取，这钱怎么记", "已收金额"],
  ["单子分两次付，第二次的钱在哪里记", "账目单据"],
  ["有的客户一个月结一次账，这种单子应该怎么开", "记账并保存"],
  ["支出记错了怎么删", "点「删除」"],
  ["客户名字打错了怎么改", "客户档案"],
  ["客户的单子录错了咋弄", "修改"],
  ["小票上的电话怎么改", "系统设置"],
  ["客人把东西拿走了，怎么标一下", "制作要求"],
  ["忘记密码了怎么办", "重置"],
  ["我的登录密码想换一个，怎么换", "修改我的登录密码"],
  ["小陈辞职了", "员工账号"],
  ["来了个新员工小赵", "新增员工"],
  ["下周来个新同事，怎么给他开个登录账号", "新增员工"],
  ["月底给人家的对账单咋打出来", "导出 PDF"],
  ["怎么把欠款对账单发给客户", "应收账款"],
  ["今天开过的单子在哪看", "预览"],
  ["每天下班对账，在哪里看今天的收支", "区间流入"],
  ["期初余额填什么", "当前余额"],
  ["抽屉里有500块，怎么记", "自动算好"],
  ["账户里本来有钱怎么录", "自动算好"],
  ["我第一天用，先做什么", "开第一单"],
  ["新手怎么用", "开第一单"],
  ["新手怎么开单", "收款并保存"],
  ["一笔收款登记了两次，怎么撤销", "已收金额"],
  ["买了5箱A4纸怎么记", "进货"],
  ["怎么日结", "预览并导出"],
  ["怎么关账", "预览并导出"],
  ["计量明细填什么", "每份有多少"],
  ["待审是什么意思", "审核通过"],
  ["审核是什么意思", "审核通过"],
  ["未分绩效是什么意思", "绩效还没有分"],
  ["核销啥意思", "要不回来"],
  ["晚上关门前要对账，今天进了多少出了多少在哪儿看", "区间流入"],
  ["怎么跟客户对账", "导出 PDF"],
  ["单子开错了咋做废", "删除理由"],
  ["作废一张单，收的钱怎么办", "单子留着"],
  ["新客户啷个加进去", "新增客户"],
  ["报价单怎么导出来发给客户", "导出 PDF 报价单"],
  ["小票字太小哪儿调", "A4 排版"],
  ["客人想先放点钱在我这儿，以后慢慢扣，在哪里弄", "预存"],
])("%s is told how: %s", (question, told) => {
  const { answer } = localHelpAnswer(question, "");
  // The answer may open with the question it was taken to mean, so the expected words can come
  // from that line too.
  expect(answer).toContain(told);
  expect(answer).not.toContain("页可以做");
});
