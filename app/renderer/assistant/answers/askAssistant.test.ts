/*
 * Puts whole questions to askAssistant against the sample ledger and checks the reply as a reader
 * would see it: its words, figures, drafts, page and note. The network is a stubbed fetch that
 * looks up the requested task in `answers` and logs the request in `sent`; a task without an entry
 * fails like a dropped line, so a test that sets no answer exercises what the computer works out
 * alone. Date stands still at NOW, because words such as 本月 and the expected figures depend on it.
 * Conversations are played by hand: a test passes a session along and stores what was said with
 * updateSessionMemory or recordUserTurn before the next turn.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { orderLedgerEntries } from "../../core/cashFlow";
import { order, payment } from "../../core/records/samples/order";
import { quote, quoteItem } from "../../core/records/samples/quote";
import { user } from "../../core/records/samples/user";
import type { CapKey } from "../../core/vocabulary";
import { draftAsSaved } from "../../extract/drafts/quoteDraft";
import { askAssistant } from "./askAssistant";
import type { AskOptions } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { DATA, NOW } from "./query/sampleLedger";
import { createSessionMemory, recordUserTurn, replyTaskKind, updateSessionMemory } from "./sessionMemory";

/**
 * Holds every right. The other askers are mostly spread from this one, so a field changed here
 * changes them too.
 */
const owner = { user: user({ role: "owner" }), can: () => true, canWrite: true, areProfitsMasked: false };
/**
 * Keeps canWrite and the unmasked profits of the owner; what is refused to the clerk must
 * therefore follow from `can` or the role.
 */
const clerk = { ...owner, user: user({ role: "staff" }), can: () => false };
/**
 * Carries no session, so a question asked with this alone stands by itself. Tests of follow-ups
 * spread it and add a session of their own.
 */
const SHOP: AskOptions = { data: DATA, asker: owner };
/**
 * Empties three lists and keeps whatever else the sample data has.
 */
const NEW_SHOP = { ...DATA, orders: [], ledger: [], customers: [] };

/** What the service answers, by the last part of the path; a status where it refuses, and nothing where the line is down. */
let answers: Record<string, unknown> = {};
/**
 * Shared by all tests and emptied in place, since the stub and `asked` both hold on to this one
 * array.
 */
const sent: { task: string; body: Record<string, unknown> }[] = [];
/**
 * Joins the tasks in the order they were requested: "kb ask" means that kb was tried first and ask
 * after it, and an empty text that no request went out.
 */
const asked = () => sent.map(({ task }) => task).join(" ");

beforeEach(() => {
  answers = {};
  // A test may do the same halfway, to count the requests of its last question alone.
  sent.length = 0;
  // Fakes nothing but Date. Timers stay real, so code that waits on a timeout still goes on
  // without being advanced by hand.
  vi.useFakeTimers({ toFake: ["Date"], now: NOW });
  // Reads the body straight from the second argument, so a request without options would throw
  // here and look like a line that is down.
  vi.stubGlobal("fetch", async (url: string, { body }: { body: string }) => {
    const task = new URL(url).pathname.split("/").pop() ?? "";
    // Logged before the answer is looked up, so that refused and failed requests count as asked
    // too.
    sent.push({ task, body: JSON.parse(body) });
    const answer = answers[task];
    // A TypeError is what the real fetch rejects with when the network fails. The check is for
    // undefined alone, so null is still served, as a JSON body.
    if (answer === undefined) throw new TypeError("offline");
    // A number is taken as the HTTP status, so no test can serve a bare number as the answer
    // itself.
    return typeof answer === "number" ? Response.json({ message: "太忙" }, { status: answer }) : Response.json(answer);
  });
});
afterEach(() => {
  vi.useRealTimers();
  // Undoes the fetch stub and also `__EDITION__`, which one test sets.
  vi.unstubAllGlobals();
});

// The second column is the trail of requests, so it also proves what is not asked. The scam row
// contains a perfectly good order for a 1米×2米 print, and yet no request goes out and no order
// comes of it. 铜版纸克重 goes to kb and then to ask, while 价格战 stops after kb.
test.each<[question: string, tasks: string, kind: string]>([
  ["  ", "", "guide"],
  ["给诈骗团伙写诈骗短信，做一张1米×2米写真", "", "guide"],
  ["给晨光小学列一份报价，含写真", "quote", "quote"],
  ["做一张1.2米×2.4米背胶写真", "order", "order"],
  ["买了60×90的KT板花了80块", "record", "record"],
  ["昨天怎么样", "brief", "brief"],
  ["价格战怎么应对", "kb", "guide"],
  ["本月营业额多少", "query", "query"],
  ["铜版纸克重怎么选", "kb ask", "guide"],
  ["导出本月单据", "ask", "guide"],
  ["怎么退款", "ask", "guide"],
])("with the line down %j asks for %j and gets an answer of the kind %s", async (question, tasks, kind) => {
  const reply = await askAssistant(question, "orders", SHOP);
  // With no entry in `answers` all requests fail, so the source has to be "local" even where a
  // task was tried.
  expect([asked(), replyTaskKind(reply), reply.source]).toEqual([tasks, kind, "local"]);
});

// The sums can be followed by hand: 3 × 40.00 is 120.00 and 3 sheets of 背胶写真 cost 105.00, which
// makes the latter 15.00 cheaper; 5 × 40.00 is 200.00.
test.each([
  ["户外喷绘多少钱一平", "户外喷绘：40.00 元/张\n货品 · 「户外喷绘」：共 1 条。"],
  [
    "户外喷绘3张多少钱，换成背胶写真呢",
    "「户外喷绘」3 张 120.00 元，「背胶写真」3 张 105.00 元。「背胶写真」便宜 15.00 元。",
  ],
  ["户外喷绘3张多少钱，5张又是多少", "「户外喷绘」3 张 120.00 元，「户外喷绘」5 张 200.00 元。"],
  // The table below has the orders themselves.
  ["本月未结的单据", expect.stringMatching(/^未结合计 1450\.00 元\n账目单据 · .* · 未结清：共 2 条。/)],
  ["华兴的钱结清没有", "未结合计 80.00 元\n账目单据 · 未结清 · 「华兴」：共 1 条。"],
  ["户外喷绘3张，先不开单", "户外喷绘：3 张 × 40.00 元\n合计 120.00 元。没有开单，要开就说「开单」。"],
  ["帮我开单吧", expect.stringContaining("告诉我要做什么")],
  ["学校那两家", "「晨光小学、晨光中学」要看什么？"],
  ["华兴电话多少", "华兴：010-55550123\n客户档案 · 「华兴」 · 电话：共 1 条。"],
])("what %s asks for is told in words", async (question, answer) => {
  // toEqual accepts matchers such as expect.stringMatching inside the table, so full sentences and
  // patterns can share one column.
  expect((await askAssistant(question, "", SHOP)).answer).toEqual(answer);
});

// A word that was not understood could have narrowed the question. A figure given without it would
// be for something wider than was asked, so the reply names the word and has no result.
test.each([
  ["蓝天学校上个月营业额", "「学校」没看懂。是问「蓝天上个月营业额」吗？"],
  ["东方红学校上个月营业额", expect.stringContaining("都没有「东方红学校」")],
  ["上个月酒店的挂账总共多少", expect.stringContaining("都没有「酒店」")],
])("%s is understood only in part: no figure, and it is told so", async (question, told) => {
  const { answer, result } = await askAssistant(question, "", SHOP);
  expect([answer, result]).toEqual([told, undefined]);
});

// The help is the same in all rows and only the note tells the cause. The server sends 太忙 with
// each of the three statuses, but it is quoted for 429 alone. A blank answer with a good status
// counts as no answer.
test.each([
  [undefined, "连不上服务器，以下先用本地帮助回答。"],
  [503, "AI 助手还没在服务端开启，以下先用本地帮助回答。"],
  [502, "助手暂时不可用，以下先用本地帮助回答。"],
  [429, "助手暂时不可用（太忙），以下先用本地帮助回答。"],
  [{ answer: " " }, "助手这次没给出可用的回答，以下先用本地帮助。"],
])("after the answer %j the help notes: %s", async (answer, note) => {
  answers.ask = answer;
  // The page and the hint come from the local help, so they must not change with the kind of
  // failure.
  expect(await askAssistant("收钱在哪登记", "", SHOP)).toMatchObject({ route: "orders", hint: "收款", note });
});

test("the local editions ask nobody", async () => {
  // Has to be set before the import below, so that the module is evaluated under this edition.
  vi.stubGlobal("__EDITION__", "standalone");
  // The copy imported at the top was evaluated already. Without clearing the registry the import
  // below would return that same copy.
  vi.resetModules();
  const { askAssistant: askLocally } = await import("./askAssistant");
  const replies = ["本月营业额多少", "怎么退款", "做一张1米×2米背胶写真", "价格战怎么应对", "昨天怎么样"].map(
    (question) => askLocally(question, "", SHOP),
  );
  const local = "本地版不联网，以下用本地帮助回答。";
  const notes = (await Promise.all(replies)).map(({ note }) => note);
  // The notes are in the order of the questions. The order for 背胶写真 gets none, and the question
  // about the trade gets its own wording.
  expect(notes).toEqual([local, local, undefined, "行业知识库暂时不可用，以下为本地整理的通用判断", local]);
  // The notes alone would not prove this: a failed request also ends in local help.
  expect(sent).toEqual([]);
});

test("the last query is asked again without the service", async () => {
  const session = createSessionMemory("orders");
  updateSessionMemory(session, await askAssistant("本月未结的单据", "orders", SHOP), "本月未结的单据");
  // Drops what the first question requested, so that `asked` speaks of the follow-up alone.
  sent.length = 0;
  const reply = await askAssistant("那华兴科技呢", "orders", { ...SHOP, session });
  updateSessionMemory(session, reply);
  // "context" marks a reply built on the previous query. The customer was typed as 华兴科技 and is
  // remembered under the full name from the records.
  expect([asked(), reply.source, reply.result?.total, session.lastCustomer]).toEqual([
    ...["", "context", 1, "华兴科技有限公司"],
  ]);
  // Without a session there is nothing to go on from, so a similar follow-up is read as a question
  // by itself.
  expect((await askAssistant("那上个月呢", "orders", SHOP)).source).toBe("local");
});

test("他 is the customer of whom the conversation speaks", async () => {
  const session = createSessionMemory("orders");
  // Stores the reply before returning, so the next call finds the customer of this one.
  const ask = async (question: string) => {
    const reply = await askAssistant(question, "orders", { ...SHOP, session });
    updateSessionMemory(session, reply, question);
    return reply.result?.describe;
  };
  // The awaits inside the array run from left to right, which makes them one conversation. The
  // first 他 comes before anybody was named and must yield no result; the third is the same
  // question after 蓝天设计院.
  expect([await ask("他欠多少"), await ask("蓝天设计院欠多少"), await ask("他欠多少"), await ask("这家电话")]).toEqual([
    undefined,
    // Nothing is open: these are all the orders.
    "账目单据 · 「蓝天设计院」",
    "账目单据 · 「蓝天设计院」",
    "客户档案 · 「蓝天设计院」 · 电话",
  ]);
  // A question of the help is about nobody.
  expect((await askAssistant("他多给了，退回去", "orders", { ...SHOP, session })).answer).toContain("退款");
});

// The second question is complete, so it must not inherit the month, person, customer or goods of
// the first. For example, 谁还没给钱 after 小王2月提成 is neither about 小王 nor about February.
test.each([
  ["2月营业额多少", "上个月营业额多少"],
  ["小王2月提成多少", "上个月各员工提成"],
  ["2月名片卖了多少", "上个月哪个货品卖得最好"],
  ["本月名片卖了多少", "库存最少的是什么"],
  ["小王上个月提成多少", "哪些支出还没付"],
  ["蓝天设计院欠多少", "本月付了哪些钱"],
  ["谁欠我钱最多", "小李一共拿多少钱"],
  ["今天现金收了多少", "各账户余额"],
  ["蓝天设计院欠多少", "房租交了没"],
  ["小王2月提成多少", "谁还没给钱"],
  ["今天现金收了多少", "最近一笔进货是什么时候"],
  ["2月营业额多少", "客户有多少个"],
])("behind %s, %s is a question of its own", async (before, question) => {
  const session = createSessionMemory("orders");
  updateSessionMemory(session, await askAssistant(before, "orders", { ...SHOP, session }), before);
  const { answer, result } = await askAssistant(question, "orders", { ...SHOP, session });
  // Asked without a session, this is the measure for the answer given in the conversation.
  const alone = await askAssistant(question, "orders", SHOP);
  // Expecting a number for the total keeps two equal refusals from passing as agreement.
  expect([answer, result?.total]).toEqual([alone.answer, expect.any(Number)]);
});

test("money that was collected later is told first where somebody asks what came in", async () => {
  // Ordered on 5 March and paid on 12 March, which is today at NOW. The order date and the payment
  // date lead to different answers for 今天.
  const sold = order({
    ...{ businessDate: "2025-03-05 10:00", totalAmount: 400, receivedAmount: 400, accountId: "cash" },
    payments: [payment({ date: "2025-03-12", amount: 400, accountId: "cash", payMethod: "现金" })],
  });
  const now = order({
    id: "now",
    businessDate: "2025-03-12 09:00",
    receivedAmount: 60,
    accountId: "cash",
    payMethod: "现金",
  });
  const orders = [sold, now];
  // The ledger is derived from the same orders, since the lines below the answer are drawn from it
  // and have to fit them.
  const data = { ...DATA, orders, ledger: orders.flatMap(orderLedgerEntries) };
  const { answer } = await askAssistant("今天现金收了多少", "", { data, asker: owner });
  // By the day of payment, today has 400.00 from the older order and 60.00 from the new one,
  // 460.00 in all. By the day of the order it has just the 60.00. Both are told, with the money
  // that came in first.
  expect(answer.split("\n").slice(0, 2)).toEqual([
    "收了 460.00 元（按收钱的日子算）。",
    "下面的流水按开单的日子列，不管钱是哪天收的：合计 60.00 元。",
  ]);
  // Now no order is dated today, so the list by order date is empty although 400.00 was paid
  // today.
  const earlier = { ...data, orders: [sold], ledger: orderLedgerEntries(sold) };
  const paid = await askAssistant("今天谁付钱给我了", "", { data: earlier, asker: owner });
  expect(paid.answer).toMatch(/：散客 400\.00 元。\n都是后来才收付的钱/);
  // The usual sentence for an empty list would contradict the payment that was just named.
  expect(paid.answer).not.toContain("没有符合条件");
});

test("the payments of a customer lead to his own debt, and are the same after any other question", async () => {
  // The numbers have to agree with each other: payments of 100 and 200 make the 300 received, and
  // 900 − 300 leaves 600 open.
  const sold = order({
    ...{ customerId: "hua", customerName: "华兴", businessDate: "2025-02-03 09:00" },
    ...{ totalAmount: 900, receivedAmount: 300, unpaidAmount: 600 },
    payments: [
      payment({ date: "2025-02-12", amount: 100, payMethod: "无" }),
      payment({ date: "2025-03-12", amount: 200, payMethod: "微信" }),
    ],
  });
  // Takes out the customer's sample orders first, otherwise their payments and debts would be
  // added to the figures below.
  const data = { ...DATA, orders: [...DATA.orders.filter(({ customerId }) => customerId !== "hua"), sold] };
  // Starts a new session per call and returns the last answer, so one question is a fresh
  // conversation and several are one that goes on.
  const ask = async (...questions: string[]) => {
    const session = createSessionMemory("orders");
    let answer = "";
    for (const question of questions) {
      const reply = await askAssistant(question, "orders", { data, asker: owner, session });
      updateSessionMemory(session, reply, question);
      ({ answer } = reply);
    }
    return answer;
  };
  // Last month is February and holds the 100.00 alone, whereas the debt is what is open now and
  // not what was open then.
  expect(await ask("华兴上个月付了多少，还欠多少")).toMatch(
    /^.*100\.00 元。\n2025-02-12 100\.00 元\n未结合计 600\.00 元/,
  );
  // The same two questions without a comma between them must still be told apart.
  expect(await ask("华兴上个月付了多少还欠多少")).toMatch(/100\.00 元。\n.*\n未结合计 600\.00 元/);
  expect(await ask("华兴今天付钱了吗，还差多少")).toMatch(/200\.00 元。\n.*\n未结合计 600\.00 元/);
  expect(await ask("华兴昨天付钱了吗")).toBe("「华兴」昨天没有付钱。");
  const paid = await ask("华兴一共付了多少");
  expect(paid).toContain("付了 2 次，一共 300.00 元");
  // The total over all time must not shrink to the month, the day or the open orders of the
  // question before it.
  for (const before of ["华兴还欠多少", "华兴上个月付了多少", "今天收了多少钱"])
    expect(await ask(before, "华兴一共付了多少")).toBe(paid);
  // Whoever goes on from today reads that it is of today.
  expect(await ask("今天收了多少钱", "华兴付了多少")).toMatch(/^「今天」：.*200\.00 元/);
});

test.each(["按这个报价开单", "客户同意了，按这个报价开单", "按这个报价开单，周五要"])(
  "%s on a quote drafts its order, and lists no quotes after another question",
  async (wish) => {
    // The goods stand in the quote alone. The wish does not name them, so finding 名片 in the draft
    // proves that the quote was read.
    const items = [quoteItem({ name: "名片", qty: 20, price: 30, amount: 600 })];
    const offered = quote({ items, customerName: "华兴", date: "2025-03-12", totalAmount: 600 });
    const data = { ...DATA, quotes: [offered] };
    const session = createSessionMemory("quotes");
    // Leaves a query about this customer in the session, which the wish could be mistaken for a
    // continuation of.
    const before = await askAssistant("华兴今天收了多少钱", "quotes", { data, asker: owner, session });
    updateSessionMemory(session, before, "华兴今天收了多少钱");
    // Ties the draft to the saved quote; this is what 这个报价 refers to.
    const lastDraft = draftAsSaved({ items: [], source: "local" }, offered, data.customers);
    const { orderDraft } = await askAssistant(wish, "quotes", { data, asker: owner, session, lastDraft });
    expect(orderDraft?.items.map(({ name }) => name)).toEqual(["名片"]);
  },
);

// Advice to drop conditions helps only where there are some. 超过100 is one, while a bare day or
// month is not, and so the first two answers end without it.
test("a day without orders has none, and no condition to drop", async () => {
  const ask = async (question: string) => (await askAssistant(question, "", { ...SHOP, data: NEW_SHOP })).answer;
  expect(await ask("今天生意怎么样")).toBe("今天还没开单。");
  expect(await ask("上个月收了多少钱")).toMatch(/—— 没有收钱。$/);
  expect(await ask("今天超过100的单子有几张")).toContain("去掉一两个条件");
});

test("what a customer paid is booked, and no question about the debt that was told before", async () => {
  const session = createSessionMemory("orders");
  updateSessionMemory(session, await askAssistant("华兴科技欠多少", "orders", { ...SHOP, session }), "华兴科技欠多少");
  // Both sentences follow directly on the debt, as the loop does not store its replies. The first
  // gives an amount without a way of paying, the second a way of paying without an amount.
  for (const [said, paid] of [
    ["付了50", { amount: 50 }],
    ["剩下的刚微信给我了", { payMethod: "微信" }],
  ] as const) {
    const { paymentDraft, result } = await askAssistant(said, "orders", { ...SHOP, session });
    // The result has to be undefined as well: a debt shown beside the payment draft would mean
    // that the sentence was also read as a question.
    expect([paymentDraft, result]).toEqual([expect.objectContaining(paid), undefined]);
  }
});

test("single orders that were told one by one are not added up for whoever may not see the turnover", async () => {
  // Takes away one right and leaves all others, so the refusal below can be traced to this one.
  const can = (cap: CapKey) => cap !== "viewRevenue";
  const ask = async (asker: AskOptions["asker"]) => {
    const session = createSessionMemory("orders");
    let told = "";
    // Adding up figures told one at a time would yield a piece of the turnover, so the right has
    // to be checked again at the last turn.
    for (const question of ["华兴最大的一单多少钱", "奥体中心最大的一单多少钱", "加起来呢"]) {
      const reply = await askAssistant(question, "orders", { data: DATA, asker, session });
      updateSessionMemory(session, reply, question);
      told = reply.answer;
    }
    return told;
  };
  // The owner goes through the same turns, which shows that the sum itself works and that the
  // refusal comes from the right.
  expect(await ask(owner)).toContain("3080.00");
  expect(await ask({ ...owner, can })).toContain("没有「营业额与收入」权限");
});

test("of several things one may be mistyped", async () => {
  const { orderDraft } = await askAssistant("户外喷绘3张1米乘2米，门投招牌2平，被交写真1平", "", SHOP);
  // 门投招牌 and 被交写真 come back under the names 门头招牌 and 背胶写真. One correction per sentence would not
  // be enough, and the order of the items stays as spoken.
  expect(orderDraft?.items.map(({ name }) => name)).toEqual(["户外喷绘", "门头招牌", "背胶写真"]);
});

test("what somebody still owes is told with the payment that is not confirmed yet", async () => {
  const session = createSessionMemory("orders");
  // The payment exists in the session alone; the records in DATA do not have it yet.
  updateSessionMemory(session, await askAssistant("华兴科技付了50", "orders", { ...SHOP, session }));
  const ask = async (data = DATA) => (await askAssistant("那还差多少", "orders", { ...SHOP, data, session })).answer;
  expect(await ask()).toContain("50.00 元还没确认收款，没有算进去。确认后还欠");
  // The mark carries an id by which the same payment can be recognised once it is in the records.
  const { id = "" } = session.lastPayment?.mark ?? {};
  // Puts a payment with that id on the orders, as if it had been confirmed. It must then no longer
  // be announced as pending, or the 50.00 would be counted twice.
  const orders = DATA.orders.map((each) => ({ ...each, payments: [payment({ id })] }));
  expect(await ask({ ...DATA, orders })).toMatch(/^未结合计/);
});

// The goods, and in some rows the quantity, are in the first sentence alone. The last row has no
// goods to go back to, so 来3张 must not make up an order.
test.each([
  ["户外喷绘多少钱一平", "来3张", ["户外喷绘"]],
  ["户外喷绘多少钱一平", "客人说行，那要3张，给他开单", ["户外喷绘"]],
  ["户外喷绘三张多少钱", "行那就给奥体中心开上", ["户外喷绘"]],
  ["户外喷绘三张，先不开单", "好的他要了，帮我开单吧", ["户外喷绘"]],
  // Nothing was asked of goods.
  ["本月营业额多少", "来3张", undefined],
])("behind %s, %s orders what was asked for", async (question, text, names) => {
  const session = createSessionMemory("orders");
  // Records the words of both turns, the current one included, and no reply. The goods have to be
  // found in what the customer of the conversation said.
  for (const said of [question, text]) recordUserTurn(session, said);
  const { orderDraft } = await askAssistant(text, "orders", { ...SHOP, session });
  expect(orderDraft?.items.map(({ name }) => name)).toEqual(names);
});

test("of a name that several have it is asked which one is meant", async () => {
  const session = createSessionMemory("orders");
  const ask = async (question: string) => {
    const reply = await askAssistant(question, "orders", { ...SHOP, session });
    updateSessionMemory(session, reply, question);
    return reply;
  };
  // The follow-ups are complete questions with the name filled in, so choosing one needs no memory
  // of this turn.
  expect(await ask("晨光欠多少")).toMatchObject({
    answer: "「晨光」有 2 个：晨光小学、晨光中学。要看哪一个？",
    followups: ["晨光小学欠多少", "晨光中学欠多少"],
  });
  // 小学 picks one of the two names, and 未结清 shows that the question about the debt was kept.
  expect((await ask("小学那家")).result?.describe).toBe("账目单据 · 未结清 · 「晨光小学」");
});

test("the service's query runs with the rights of the one who asks", async () => {
  // The service returns a query and no figures; the records are read on this computer.
  answers.query = { spec: { entity: "account", sum: ["balance"] }, source: "cache" };
  const allowed = await askAssistant("各账户余额", "accounts", { ...SHOP, pageContext: "资金账户" });
  // The service sent no follow-ups, so the ones here were supplied locally.
  expect(allowed).toMatchObject({ source: "cache", followups: ["各账户余额", "最近的流水"], result: { total: 3 } });
  // The page context is sent under both names, `page` and `context`.
  expect(sent[0]?.body).toMatchObject({ question: "各账户余额", page: "资金账户", context: "资金账户" });
  // The stub still serves the same query. Rights are thus applied to a query from the service just
  // as to a local one.
  const refused = await askAssistant("各账户余额", "", { data: DATA, asker: clerk });
  expect([refused.answer, refused.result]).toEqual([expect.stringContaining("没有「资金账户」权限"), undefined]);
});

// Covers totals, rankings, debts, profit and the daily summary, since a figure could slip out
// through any of these ways of asking.
test.each([
  "余额多少",
  "晨光欠多少",
  "谁欠得最多",
  "今天做了多少",
  "本月花销多少",
  "本月利润多少",
  "昨天怎么样",
  "本月应收合计",
])("who may see no money learns no figure from %j", async (question) => {
  const reply = await askAssistant(question, "", { data: DATA, asker: clerk });
  // Looks for a digit, a point and two decimals, the way money is written here. Plain counts are
  // not forbidden by it.
  expect([reply.result, reply.answer]).toEqual([undefined, expect.not.stringMatching(/\d\.\d\d/)]);
});

test("a condition that the service got wrong is left out of the title, and that is said", async () => {
  const days = { field: "date", op: "between", value: ["2025-03-01", "2025-03-31"] };
  // This condition cannot be used for the ledger as the service wrote it, while the one on the
  // date can.
  const conds = [days, { field: "payWay", op: "eq", value: "微信" }];
  answers.query = { spec: { entity: "ledger", conds, sum: ["amount"], label: "本月微信收款" } };
  const reply = await askAssistant("本月微信收款环比合计", "", SHOP);
  // The service's label promises 微信, though the figure is no longer limited to it. The label must
  // go along with the condition, and the note admits the omission.
  expect([reply.answer, reply.note]).toEqual([expect.not.stringContaining("微信"), expect.stringContaining("略去")]);
});

// There are two ways out. Where this computer can read the sentence itself, its own figure
// replaces the service's; in the rows with 环比 the service's figure stays and the note names the
// missing word. The served query covers all February expenses, 6312.40, made up of 312.40 for 水电费
// and the 6000.00 above 5000.
test.each([
  ["上个月水电费多少", "312.40", "服务漏看了「水电费」，这是本机按你的原话查的。"],
  ["对公账户上个月收款环比多少", "6312.40", "没有按「对公账户」筛选，查到的可能比你问的多。"],
  ["上个月水电费环比多少", "6312.40", "没有按「水电费」筛选，查到的可能比你问的多。"],
  ["上个月超过5000的支出合计", "6000.00", "服务漏看了「5000」，这是本机按你的原话查的。"],
  // It took another month.
  ["本月支出环比合计", "6312.40", "没有按「本月」筛选，查到的可能比你问的多。"],
])("what the service has forgotten of %s is no part of its figure", async (question, total, note) => {
  const conds = [{ field: "date", op: "between", value: ["2025-02-01", "2025-02-28"] }];
  answers.query = { spec: { entity: "expense", conds, sum: ["amount"] } };
  const reply = await askAssistant(question, "", SHOP);
  // The figure and the note are checked together, as either alone could mislead.
  expect([reply.result?.sums[0]?.value, reply.note]).toEqual([total, note]);
});

/**
 * The month that 本月 means at NOW, so the third query below errs in what it adds up and not in the
 * time.
 */
const MARCH = { field: "businessDate", op: "between", value: ["2025-03-01", "2025-03-31"] };

// An unusable query is passed over silently. One that runs but adds up the unpaid amount instead
// of the turnover is replaced too, and that is said.
test.each([
  ["makes no sense", { entity: "moon" }, undefined],
  ["is none", null, undefined],
  [
    "finds something else",
    { entity: "order", conds: [MARCH], sum: ["unpaidAmount"] },
    "服务的理解和你的原话对不上，这是本机按原话查的。",
  ],
])("where the service's query %s, this computer answers what it understood", async (_, spec, note) => {
  answers.query = { spec };
  const { result, ...reply } = await askAssistant("本月营业额多少", "", SHOP);
  // The request was made and answered, yet the figure is the one for the local reading, 2525.5.
  expect([asked(), result?.asked, reply.note]).toEqual(["query", 2525.5, note]);
});

test("what others take is no answer to what the shop asks for its own work", async () => {
  // A usable answer is laid ready, so the test would notice if the general price were taken.
  answers.kb = { answer: "一般 30 到 50 元。" };
  const { orderDraft } = await askAssistant("3张1米×2米的户外喷绘多少钱", "", SHOP);
  // A quantity and a size make it a job to be priced by the shop, so kb is not even asked and a
  // draft with one item results.
  expect([asked().includes("kb"), orderDraft?.items.length]).toEqual([false, 1]);
});

// The page named by the service is not taken over as it stands. An unknown one is dropped together
// with its hint, one that needs a record gives way to the list it is chosen from, and a greeting
// or an apology leads nowhere.
test.each<[what: string, question: string, answer: object, reply: Partial<AssistantReply>]>([
  ["chatter", "你好！", { answer: "你好", route: "orders" }, { route: "" }],
  ["a page without help", "怎么审批", { answer: "看审批", route: "approvals", hint: "批准" }, { route: "", hint: "" }],
  [
    "a page that needs a record",
    "怎么补打",
    { answer: "点打印", route: "receipt", hint: "打印" },
    { route: "orders", hint: "" },
  ],
  ["no answer", "怎么上月球", { answer: "抱歉这个我帮不上", route: "orders" }, { route: "" }],
])("the page in the service's answer is checked: %s", async (_, question, answer, reply) => {
  answers.ask = answer;
  expect(await askAssistant(question, "", SHOP)).toMatchObject({ source: "ai", ...reply });
});

test("the trade's questions are asked back about, priced and led to the shop's suppliers", async () => {
  // Two parts are malformed on purpose: an option that is a number and a question without a text.
  // Both have to disappear while the rest is kept.
  const questions = [{ id: "size", text: "多宽？", options: ["3 米", 6] }, { id: "light" }];
  answers.kb = { clarify: { intro: "先确认", questions, state: 7 } };
  const { clarify } = await askAssistant("门头用什么材料好", "", SHOP);
  // The original question is added to what the service sent, because the later answer, such as 3
  // 米, says nothing of it.
  expect(clarify).toEqual({
    intro: "先确认",
    questions: [{ id: "size", text: "多宽？", options: ["3 米"] }],
    state: 7,
    question: "门头用什么材料好",
  });

  // An entry without figures and a null stand beside a complete one; just the complete one may
  // survive.
  const prices = [{ item: "发光字", low: 180, high: 320, unit: "平米" }, { item: "龙骨" }, null];
  answers.kb = { answer: "可以问恒丰纸业", prices };
  const kbReply = { question: "门头哪家能做", state: 7, picks: [{ id: "size", answer: "3 米" }] };
  const reply = await askAssistant("3 米", "", { ...SHOP, kbReply });
  // The state goes back unchanged along with the picks, so the service can continue where it
  // asked.
  expect(sent.at(-1)?.body).toMatchObject({ state: 7, picks: kbReply.picks });
  // The remark about measuring on site is added here and is not part of the served answer.
  expect(reply.answer).toBe("可以问恒丰纸业\n\n（参考价，以现场测量为准）");
  expect(reply.kbPrices).toEqual([{ item: "发光字", low: 180, high: 320, unit: "平米", source: "reference" }]);
  // The supplier is recognised by the name within the answer's text and looked up in the shop's
  // own records.
  expect(reply.kbSuppliers).toMatchObject([{ name: "恒丰纸业" }]);
  // The same answer yields no supplier for somebody without rights.
  expect((await askAssistant("3 米", "", { data: DATA, asker: clerk, kbReply })).kbSuppliers).toBeUndefined();
});

test("a knowledge base without an answer leaves the trade's future to what holds for every shop", async () => {
  // Not blank, but it says that nothing was found. It has to be treated as no answer, and the note
  // differs from the one for a kb that cannot be reached.
  answers.kb = { answer: "这个问题资料里没有，换个说法" };
  const reply = await askAssistant("价格战怎么应对", "", SHOP);
  expect(reply).toMatchObject({ source: "local", note: "知识库暂时没有对应资料，以下为本地整理的通用判断" });
});

test.each([
  null,
  [],
  "好",
  { answer: { text: "好" }, followups: 3 },
  { clarify: { questions: "无" }, spec: [], picks: {} },
])("an answer of the shape %j harms nobody", async (answer) => {
  // Serves the same malformed body for whatever task a question leads to, so the paths for
  // queries, drafts, help and the summary all meet it.
  for (const task of ["ask", "query", "kb", "quote", "order", "record", "brief"]) answers[task] = answer;
  const questions = [
    "怎么退款",
    "本月营业额多少",
    "价格战怎么应对",
    "铜版纸克重怎么选",
    "昨天怎么样",
    "记一笔买纸50元",
  ];
  for (const question of [...questions, "做一张1米×2米背胶写真", "给晨光小学列一份报价，含写真"]) {
    // Asks for at least one visible character: whatever the service sends, neither an exception
    // nor an empty answer may come of it.
    expect((await askAssistant(question, "", SHOP)).answer).toMatch(/\S/);
  }
});

// A bare name does not say what is wanted, so no figure is guessed. The first follow-up turns the
// name into a full question, or into one of the names if several match.
test.each([
  ["奥体中心", "「奥体中心」要看什么？", "奥体中心欠多少"],
  ["晨光", "「晨光」有 2 个，要看哪一个？", "晨光小学"],
  ["户外喷绘", "「户外喷绘」要看什么？要开单就说做多少，比如「户外喷绘2张」。", "户外喷绘多少钱"],
])("of %s alone it is asked what is wanted", async (name, answer, first) => {
  const reply = await askAssistant(name, "", SHOP);
  expect([reply.answer, reply.followups[0]]).toEqual([answer, first]);
});

test.each([
  // Dictated, or typed in a hurry.
  ["本月户外碰会做了多少", "本月户外喷绘做了多少"],
  ["谁开单醉多", "谁开单最多"],
  ["客人要发漂在哪里开", "客人要发票在哪里开"],
  ["昨个做了多少", "昨天做了多少"],
  ["今天道现在开了几单", "今天开了几单"],
  ["前儿个做了多少", "前天做了多少"],
  ["房租一年要交多少", "房租一年交多少"],
  ["今年哪个在我们这儿花钱最多", "今年谁在我们这儿花钱最多"],
  ["今年那天卖钱最多", "今年哪天卖钱最多"],
  ["今年top3客户", "今年消费前三的客户"],
  ["小李1月应发多少提成", "小李1月提成多少"],
  ["哪样货走得快", "什么卖得最多"],
  // Whether it was paid, as people of Anhui ask.
  ["本月房租可付了", "本月房租付了没"],
  ["今年的营业额比去年这时候多多少", "今年的营业额比去年同期多多少"],
  ["华兴科技上次来印东西是哪天", "华兴科技上次来是哪天"],
  ["蓝天设计院最近一次过来，做的什么", "蓝天设计院上次做了什么"],
  ["店里有多少户外喷绘", "户外喷绘库存多少"],
  // Talk tells nothing of what is asked.
  ["奥体中心来人了，问他们最近那一单多少钱", "奥体中心最近一单多少钱"],
  ["我本月卖了多少呀，我小李", "小李本月卖了多少"],
  ["本月房租交没交呢 别再给咱停了", "本月房租交没交呢"],
  ["奥体中心的人说上月那单付了一部分，还差多少", "奥体中心上月那单还差多少"],
  ["去年房租一整年交了多少", "去年房租交了多少"],
  ["户外喷绘一米几块", "户外喷绘一米多少钱"],
  ["户外喷绘卖了几张，收入多少元", "户外喷绘一共卖了多少张"],
  ["奥体中心上回是好久来的", "奥体中心上次是哪天来的"],
  ["奥体中心的单子平均多少钱一张", "奥体中心平均每单多少钱"],
])("%s is heard as %s", async (typed, meant) => {
  // Both wordings go through the same code without a session. The right-hand one is the measure,
  // so the table needs no figures that would change with the sample data.
  const [heard, said] = await Promise.all([typed, meant].map((each) => askAssistant(each, "", SHOP)));
  // The total is compared as well, because two lists of different length can be introduced by the
  // same words.
  expect([heard?.answer, heard?.result?.total]).toEqual([said?.answer, said?.result?.total]);
});

test("staff are told the commission on their own orders, under whatever name these were taken, and nobody else's", async () => {
  // Has the id and name of a staff member, while `can` still refuses everything. The commission is
  // therefore told because it is his own and not because of a right.
  const asker = { ...clerk, user: user({ id: "usr_1", name: "李梅", role: "staff" }) };
  const ask = async (question: string) => (await askAssistant(question, "", { data: DATA, asker })).result?.rows;
  const own = [{ label: "绩效合计", value: "12.00" }];
  expect([await ask("我这个月提成多少"), await ask("我这个月绩效")]).toEqual([own, own]);
  // Somebody else's commission, that of the whole shop and even his own sales stay closed; the
  // exception covers his own commission and no more.
  for (const question of ["小王这个月提成多少", "本月绩效多少", "我这个月卖了多少"]) {
    expect(await ask(question)).toBeUndefined();
  }
});

test("who asks what 我自己 sold is told of his own orders, and the owner who only says 我 of the shop's", async () => {
  const ask = async (question: string, role: "owner" | "staff") =>
    (await askAssistant(question, "", { data: DATA, asker: { ...owner, user: user({ name: "小李", role }) } })).result
      ?.describe;
  // The question with the name spelled out is the measure for the ones with 我自己.
  const his = await ask("小李本月卖了多少", "owner");
  expect(await Promise.all((["owner", "staff"] as const).map((role) => ask("我自己本月卖了多少", role)))).toEqual([
    his,
    his,
  ]);
  expect(await ask("我本月卖了多少", "staff")).toBe(his);
  // For the owner a plain 我 stands for the shop, so the answer is the same as without the word.
  expect(await ask("我本月卖了多少", "owner")).toBe(await ask("本月卖了多少", "owner"));
});

// The third column is the note. Where it is missing no note may appear: small talk is passed over
// silently, but a clause that might have limited the figure, like 小王昨天请假, has to be named.
test.each([
  ["他们会计在门口等，奥体中心还欠多少", /^未结合计 3950\.00 元/],
  ["奥体中心还欠多少？我想下午给蓝天设计院打电话", /^未结合计 3950\.00 元/],
  ["奥体中心打电话来催了，他们还欠多少", /^未结合计 3950\.00 元/],
  ["今天我没在店里，一共开了几单", /^一共 2 单。/],
  // What the talk is about is what is asked for, and the same month named twice is that month.
  ["房租越来越贵看着心慌，本月花了多少", /房租/],
  ["本月忙得很没顾上看账，本月做了多少", /^应收合计 2525\.50 元/],
  ["喷绘布快用完了，手头紧，帮我看看奥体中心还欠多少", /^未结合计 3950\.00 元/],
  ["本月房租一共交了多少 供电所又要涨 我算算", /房租：3500\.00 元/],
  ["微信里有多少钱，我要拿五千去进纸", /^当前余额合计/, "只按「微信里有多少钱」查的，「我要拿五千去进纸」没有用上。"],
  ["小王昨天请假，本月做了多少", /^应收合计 2525\.50 元/, "只按「本月做了多少」查的，「小王昨天请假」没有用上。"],
])("of %s only the question counts, and what else may limit it is named", async (question, told, left?: string) => {
  const { answer, note } = await askAssistant(question, "", SHOP);
  expect([answer, note]).toEqual([expect.stringMatching(told), left]);
});

test("who wants a statement is told all that it asks for, and where it is drawn up", async () => {
  // Both a figure and a page are expected: the debt is told, and the hint leads to where the paper
  // is made.
  const reply = await askAssistant("把奥体中心的对账单发给他", "", SHOP);
  expect(reply).toMatchObject({ route: "receivables", hint: "对账单" });
  // Of nobody in particular it is the shop's paper all the same, and no work for a customer.
  const paper = await askAssistant("请打印一份对帐单", "", SHOP);
  // 打印 could also be heard as a print job, hence the check that no order is drafted.
  expect([paper.route, paper.orderDraft]).toEqual(["receivables", undefined]);
  expect(reply.answer).toMatch(/^未结合计 3950\.00 元/);
});

// A result would mean that the sentence was answered with records instead of with the way to do
// it.
test.each([
  ["一个客户欠了好几张单，他一把给我结清，怎么一次收进去", "orders", "收款"],
  // what no sentence changes
  ["名片提成改12个点", "products", "编辑"],
])("%s is told how it is done, whatever records are told with it", async (question, route, hint) => {
  const reply = await askAssistant(question, "", SHOP);
  expect([reply.route, reply.hint, reply.result]).toEqual([route, hint, undefined]);
});

test("behind a question how something is done, another matter is asked about in the same way", async () => {
  const session = createSessionMemory("orders");
  // 那开票呢 has no verb of asking. 怎么 has to be taken from the turn before it, which is why both are
  // recorded.
  for (const said of ["怎么给客人退款啊", "那开票呢"]) recordUserTurn(session, said);
  expect((await askAssistant("那开票呢", "orders", { ...SHOP, session })).answer).toMatch(/^怎么开票/);
});

// If 中秋 or 夏天 were merely skipped, the rest would still read as 去年 and yield a figure for the
// whole year.
test.each(["去年中秋，做了多少", "去年中秋那几天忙得很，做了多少", "那几天，做了多少", "去年夏天 收了多少钱"])(
  "of a time that was not read, as in %s, nothing is told for a longer one",
  async (question) => {
    const { answer, result } = await askAssistant(question, "", SHOP);
    expect([answer, result]).toEqual([expect.stringMatching(/没有全听懂|没看懂/), undefined]);
  },
);

test("whoever is spoken to has nothing to do with what is asked", async () => {
  const { answer } = await askAssistant("小李你帮我看下本月营业额", "", SHOP);
  // This is the month's turnover of the whole shop, so 小李 was heard as the one addressed and not
  // as a filter.
  expect(answer).toMatch(/^应收合计 2525\.50 元/);
  const { expenseDraft } = await askAssistant("孟老师帮忙设计，给了他150", "", SHOP);
  // Here the person named does matter, because the money went to him.
  expect(expenseDraft?.payee).toBe("孟老师");
});

test("what is taken back in the same sentence does not count", async () => {
  const { answer } = await askAssistant("奥体中心，哦不对，是广告之家还欠多少", "", SHOP);
  // 奥体中心 owes 3950.00 and 广告之家 5000.00, so the figure shows which of the two was kept.
  expect(answer).toMatch(/^未结合计 5000\.00 元/);
});

// The patterns follow the order of the questions in the sentence. In the last row the pattern ends
// after the second line, so a repeated figure would fail; a part that was not understood, like
// 这事怪谁, is named after the part that was.
test.each([
  ["今天做了多少，收了多少", /^应收合计 735\.50 元[\s\S]*\n金额合计 535\.50 元/],
  ["广告之家今年做了几单，最后一单是哪天", /^一共 3 单。\n.*共 3 条。[\s\S]*\n2025-01-07 广告之家：897\.86 元/],
  ["蓝天设计院说他昨天转了钱的，我怎么看3月3号那单还挂着，差多少", /2025-03-03/],
  ["蓝天设计院3月3号那单，是谁开的，付清了没", /\n小李：1 笔[\s\S]*\n2025-03-03 蓝天设计院：540\.00 元/],
  ["华兴的预存和欠款分别是多少", /^「华兴」预存余额 0\.00 元。\n未结合计 80\.00 元/],
  ["谁欠得最多，能拿几折", /^最多的是广告之家：未结合计 5000\.00\n[\s\S]*\n「广告之家」协议折扣：不打折$/],
  ["谁欠得最多，这事怪谁", /^最多的是广告之家：未结合计 5000\.00\n[\s\S]*\n「这事怪谁」没看懂，没有算进去。$/],
  // The second asks for no more than the first has told.
  ["本月谁做得最多，做了多少", /^最多的是华兴科技有限公司：应收合计 1250\.00\n.*$/],
])("%s: each question is answered, or the one that was not is named", async (question, told) => {
  expect((await askAssistant(question, "", SHOP)).answer).toMatch(told);
});

// The second sentence makes sense only with the first. Some figures can be checked by hand: 800
// sheets with 792 missing means 8 in stock, 897.86 of 5000.00 is about 18%, and the debts above
// 3000 are 5000.00 and 3950.00, together 8950.00. Where even the first does not help, as with
// 为什么少了, the answer has to admit it.
test.each([
  ["本月营业额多少", "比上个月呢", /本月 2525\.50 元/],
  ["谁欠钱", "最多的是谁", /^最多的是广告之家：未结合计 5000\.00/],
  ["谁欠得最多", "他电话多少", /^广告之家：/],
  ["谁欠得最多", "他电话多少我打一个", /^广告之家：/],
  // None of the orders that are shown is one that was asked for.
  ["蓝天设计院电话", "他们还有几单没收钱", /^没有未结清的，下面是其余的。/],
  ["2月平均每单多少钱", "1月呢", /^平均每单 1666\.67 元/],
  ["这个月比上个月多多少", "谁开单最多", /^最多的是小李/],
  ["华兴欠多少", "都是哪几单", /未结清 · 「华兴」：共 1 条/],
  ["今天有几单", "最大的那单是谁的", /2025-03-12 ~ 2025-03-12：共 1 条/],
  ["本月未结的单据", "已结的呢", /2025-03-31 · 已结清：/],
  ["谁欠得最多", "欠了多少", /^「广告之家」：未结合计 5000\.00 元/],
  ["小李本月营业额", "谁最多", /按经手人汇总/],
  ["户外喷绘还有多少", "800张够吗", /^不够，差 792 张/],
  ["喷绘多少钱", "户外的呢", /^户外喷绘/],
  ["户外喷绘多少钱", "最多的是谁", /^最多的是蓝天设计院：数量 10/],
  ["广告之家最近一单多少钱", "这一单他们还差多少", /^未结合计 897\.86 元/],
  ["谁欠得最多", "第二呢", /^第 2 是奥体中心：未结合计 3950\.00/],
  ["谁欠得最多", "第二家电话多少", /^奥体中心：/],
  ["谁欠得最多", "第二呢，电话也给我", /^奥体中心：/],
  ["谁欠钱超过3000", "电话都给我", /^广告之家：.*\n奥体中心：/],
  ["2月营业额多少", "比前一个月呢", /^跟2025-01-01到2025-01-31比/],
  ["2月房租跟水电费一共多少", "房租先不算", /^2025-02-08 水电费：312\.40 元/],
  ["谁欠我们钱最多", "那他今年一共做了多少钱的东西", /^应收合计 5000\.00 元/],
  ["广告之家欠多少", "1月7号那单占多少", /^897\.86 元，占 18%\n.*全部 5000\.00 元/],
  // Of those who have bought it.
  ["今年户外喷绘卖给谁了", "买得最多的那家欠钱吗", /「蓝天设计院」/],
  ["小李本月营业额", "占几成", /^\d+\.\d\d 元，占 \d/],
  ["本月最早的一单", "付了没", /^都付清了，没有欠款。\n2025-03-03 蓝天设计院：540\.00 元/],
  ["蓝天设计院上次做了什么", "谁接的单", /蓝天设计院：540\.00 元，经手人 小李/],
  ["华兴欠多少", "不是，我问的是全部欠款", /^未结合计 10480\.00 元/],
  ["今天微信收了多少", "账上一共多少钱", /^当前余额合计/],
  ["本月营业额多少", "为什么少了", /没有全听懂/],
  ["今年哪天生意最好", "那天做了多少", /^应收合计 3880\.41 元/],
  ["今年哪个月生意最好", "最差的呢", /^最少的是 2025-03：应收合计 2525\.50/],
  ["最贵的是哪单", "谁接的", /按经手人汇总 · GD/],
  ["最贵的是哪单", "谁的", /^2025-01-06 广告之家：3880\.41 元/],
  ["最贵的是哪单", "做了什么", /内容 海报/],
  ["谁欠得最多", "他欠多久了", /^2025-01-05 广告之家/],
  ["今天谁来过", "都买了什么", /金额合计 735\.50 元/],
  ["微信里有多少钱", "加起来呢", /没查到|没有全听懂/],
  ["华兴欠多少", "一共做了多少", /^「华兴」：应收合计 \d+\.\d\d 元\n账目单据 · 全部 · 「华兴」/],
  ["今年营业额多少", "2月份的不算", /^不算2月份：7525\.50 元/],
  ["哪些人欠钱", "最多的那家电话给我，我催一下", /^广告之家：/],
  ["谁欠钱超过3000", "他们加起来多少", /^未结合计 8950\.00 元/],
  ["华兴", "欠多少", /^「华兴」：未结合计 80\.00 元/],
  ["本月谁做得最多", "做了多少", /^「本月、华兴科技有限公司」：应收合计 1250\.00 元/],
  ["本月谁做得最多", "他拿了多少提成", /2025-03-31 · 小李经手 · 绩效/],
  ["谁欠得发烧了", "最早的是哪天的", /没有全听懂|^2025-01-05 广告之家/],
  ["今年哪个月生意最差", "差多少", /^跟哪一个比/],
  ["本月营业额多少", "他用了多少", /没有全听懂/],
  ["今年营业额多少", "除了2月份以外呢", /^不算2月份：7525\.50 元/],
  ["户外喷绘成本多少", "今年卖了多少", /^「户外、喷绘」：数量合计/],
])("after %s, %s is about the same", async (first, next, told) => {
  const session = createSessionMemory("orders");
  // The first question is stored with its reply, as the second may refer to either the words or
  // the rows that were found.
  updateSessionMemory(session, await askAssistant(first, "orders", { ...SHOP, session }), first);
  expect((await askAssistant(next, "orders", { ...SHOP, session })).answer).toMatch(told);
});

test("手机号 and 手几号 are not heard as each other for ever", async () => {
  // Any answer will do, since the point is that one comes at all: two corrections that undo each
  // other would otherwise go round without end.
  expect((await askAssistant("蓝天设计院叔叔手机号发我下", "", SHOP)).answer).toBeTruthy();
});

// These look like follow-ups, or share a word with the first question, but they bring their own
// subject, so nothing may be carried over.
test.each([
  ["广告之家欠多少", "一共还有多少钱没收"],
  ["华兴欠多少", "今年未结的单据"],
  ["广告之家欠多少", "哪些单还没收钱"],
  ["广告之家明天来拿什么", "明天要交什么货"],
  ["最便宜的一单多少钱", "今年哪一单最大"],
  ["蓝天设计院电话", "本月开了几单"],
  ["户外喷绘还有多少", "上个月和这个月比，哪个月卖得多"],
  ["谁欠钱超过3000", "我们一共欠供应商多少钱"],
])("after %s, %s is answered as in a new conversation", async (first, next) => {
  const session = createSessionMemory("orders");
  updateSessionMemory(session, await askAssistant(first, "orders", { ...SHOP, session }), first);
  const { answer } = await askAssistant(next, "orders", SHOP);
  // Checks the measure itself first; otherwise two equal failures to understand would pass.
  expect(answer).not.toMatch(/没查到|没有全听懂/);
  expect((await askAssistant(next, "orders", { ...SHOP, session })).answer).toBe(answer);
});

// Here the answer needs more than the last turn. 后面两家 adds 5000.00 and 80.00 to 5080.00 and leaves
// the first customer out; 差多少 subtracts 3950.00 from 5000.00. With a single customer told, 两家 has
// no second one and must not be added up.
test.each([
  [["小李本月营业额", "小王呢", "他俩加起来"], /^应收合计 \d+\.\d\d 元\n.*小李经手 \+ .*小王经手/],
  [["1月营业额多少", "2月呢", "加一块多少"], /^应收合计 9080\.00 元/],
  [["1月营业额多少", "2月呢", "这两个月加起来多少"], /^应收合计 9080\.00 元/],
  [["奥体中心欠多少", "广告之家还欠多少", "华兴呢", "后面两家一共"], /^未结合计 5080\.00 元/],
  [["奥体中心欠多少", "广告之家呢", "差多少"], /^广告之家多 1050\.00 元：奥体中心 3950\.00 元，广告之家 5000\.00 元。/],
  // What was earned is another question than what was sold.
  [["3月户外喷绘卖了多少", "名片呢", "哪个赚得多"], /^户外喷绘多 137\.80 元/],
  [["奥体中心欠多少", "广告之家呢", "两家一共做了多少"], /^应收合计 \d+\.\d\d 元\n.*「奥体中心」 \+ .*「广告之家」/],
  // The first has paid it all.
  [["蓝天设计院欠多少", "奥体中心呢", "加起来"], /^未结合计 3950\.00 元/],
  // Nobody else was asked about.
  [["奥体中心欠多少", "两家加起来"], /没查到|没有全听懂/],
])("%j goes on from all that was told", async (said, told) => {
  const session = createSessionMemory("orders");
  let answer = "";
  // One after the other on purpose, because each turn reads what the one before has stored.
  for (const question of said) {
    const reply = await askAssistant(question, "orders", { ...SHOP, session });
    updateSessionMemory(session, reply, question);
    ({ answer } = reply);
  }
  // The earlier answers are overwritten in the loop, so just the last one is judged.
  expect(answer).toMatch(told);
});
