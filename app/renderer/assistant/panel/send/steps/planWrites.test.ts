/*
 * Drives planWrites through whole conversations: a first wish opens a plan, and later sentences
 * complete it, correct it, start another plan or go on to other steps. A last step records each
 * question that reaches it, so the tests can check both the plans in the messages and what was
 * passed on. The plan stays open in the panel between questions, which is why the order of the
 * sentences matters. The cases mostly guard the border between changing a record and asking,
 * ordering or chatting.
 */
import { expect, test, vi } from "vitest";
import { customer } from "../../../../core/records/samples/customer";
import { product } from "../../../../core/records/samples/product";
import type { AppStore } from "../../../../state/appStore";
import { createPlanDrafts } from "../../drafts/planDrafts";
import { createPanel } from "../../panel";
import { createPanelView } from "../../panelView";
import { createSender } from "../sender";
import { planWrites } from "./planWrites";
import { noteQuestion } from "./runTask";

const app = () =>
  ({
    ...{
      customers: [customer({ name: "启明小学" })],
      suppliers: [{ id: "s1", name: "恒丰纸业" }],
      accounts: [],
      expenses: [],
      orders: [],
      canWrite: true,
      can: () => true,
      toast: vi.fn(),
    },
    products: [product({ id: "p1", name: "相纸", price: 60 }), product({ id: "p2", name: "名片", price: 40 })],
  }) as unknown as AppStore;

/** The user has said which price is to change, but not to what. */
async function askForPrice(wish = "把相纸的价格改一下") {
  const panel = createPanel({ app, page: () => "dashboard", go: () => {}, desktop: true, view: createPanelView() });
  const passedOn: string[] = [];
  // `push` returns the new length, which is at least 1, so this last step accepts whatever reaches
  // it.
  const sender = createSender(panel, [noteQuestion, planWrites, ({ question }) => Boolean(passedOn.push(question))]);
  await sender.ask(wish);
  // Collects the plans of all messages. A completed plan replaces its old card under the same id,
  // so one entry means that no second plan was opened.
  const plans = () => panel.conversation.state.messages.flatMap(({ answer }) => answer?.agent?.plan ?? []);
  const told = () => panel.conversation.state.messages.at(-1)?.answer?.answer;
  return { sender, plans, passedOn, told };
}

test("the answer completes the plan that asked", async () => {
  const { sender, plans } = await askForPrice();
  expect(plans()).toMatchObject([{ missing: [{ question: "售价改成多少？" }] }]);
  await sender.ask("售价改成 66");
  expect(plans()).toMatchObject([{ missing: [], steps: [{ args: { targetId: "p1", price: 66 } }] }]);
});

test.each(["启明小学的单据", "启明小学的电话"])("%s asks for something else, and completes no plan", async (said) => {
  const { sender, passedOn } = await askForPrice("记一笔收入");
  await sender.ask(said);
  // The open plan for the income must not swallow a question about the customer, although the text
  // is short enough for a reply.
  expect(passedOn).toEqual([said]);
});

test.each(["备注写着啥呢", "备注有没有写", "备注是啥来着"])(
  "启明小学%s asks for the remark, and overwrites none",
  async (said) => {
    const { plans, passedOn } = await askForPrice(`启明小学${said}`);
    expect([plans(), passedOn]).toEqual([[], [`启明小学${said}`]]);
  },
);

test("便宜2块一盒 tells by how much, and not the price", async () => {
  const { plans } = await askForPrice("相纸再便宜2块一盒");
  // The 2 is taken off the stored price: 60 − 2 = 58. Read as the new price it would have been 2.
  expect(plans()).toMatchObject([{ steps: [{ args: { targetId: "p1", price: 58 } }] }]);
});

test("a figure alone answers the question that was asked, and no other one", async () => {
  const { sender, plans } = await askForPrice("改下相纸的成本");
  await sender.ask("改成 16块");
  // The plan asked for the cost, so the bare 16 lands there and the args hold no price.
  expect(plans()[0]?.steps[0]?.args).toEqual({ target: "相纸", targetId: "p1", cost: 16 });
});

test("the next sentence corrects the plan, field by field", async () => {
  const { sender, plans } = await askForPrice();
  // 不对，17 names no field and so replaces the cost given just before, while the last sentence adds
  // a price beside it.
  for (const said of ["成本改成 16", "不对，17", "售价也改，40"]) await sender.ask(said);
  expect(plans()).toMatchObject([{ missing: [], steps: [{ args: { targetId: "p1", cost: 17, price: 40 } }] }]);
});

// The plan starts as [20, 35]. A name picks its own step, and 不对 without a name means the step
// that came last.
test.each([
  ["名片是36", [20, 36]],
  ["不对，38", [20, 38]],
  ["相纸22", [22, 35]],
])("of a plan with several steps, %s corrects the one that it means", async (said, prices) => {
  const { sender, plans } = await askForPrice("相纸改成20，名片涨到35");
  await sender.ask(said);
  expect(plans().map(({ steps }) => steps.map(({ args }) => args.price))).toEqual([prices]);
});

test("a price for one customer is nobody else's", async () => {
  // Changing the list price would change it for all customers, so no plan is made; the reply leads
  // to the customer's own prices, with the goods and the 25 filled in.
  const { plans, told } = await askForPrice("启明小学的名片以后25一盒");
  expect(plans()).toEqual([]);
  expect(told()).toContain("「专属单价（可选）」里搜出「名片」，单价填 25");
});

test("the new name of a customer or a supplier is told with the way to it", async () => {
  for (const [said, page] of [
    ["老师说学校改名了，启明小学现在叫启明学校", "客户档案"],
    ["恒丰纸业换名字了，新名字叫恒丰包装", "供货商管理"],
    ["恒丰纸业换招牌了，以后叫恒丰包装，名字改过来", "供货商管理"],
  ] as const) {
    const { told } = await askForPrice(said);
    // `[^]*` also crosses line breaks, so the page and the new name may stand on different lines
    // of the answer.
    expect(told()).toMatch(new RegExp(`${page}[^]*名称改成「(?:启明学校|恒丰包装)」`));
  }
});

test("a change without a name is of what was asked about last", async () => {
  const { sender, plans, passedOn } = await askForPrice("名片多少钱一盒");
  await sender.ask("改成35");
  expect(plans()).toMatchObject([{ missing: [], steps: [{ args: { targetId: "p2", price: 35 } }] }]);
  // Only the first question reached the last step; 改成35 was turned into a plan for 名片 before it.
  expect(passedOn).toEqual(["名片多少钱一盒"]);
});

test("the second card for a new product opens no form once the first one is saved", async () => {
  // One object is shared by all calls of `app`, so that the product added below is there when the
  // plan is applied.
  const data = app();
  const panel = createPanel({
    ...{ app: () => data, page: () => "dashboard", go: vi.fn(), desktop: true, view: createPanelView() },
  });
  await createSender(panel, [noteQuestion, planWrites]).ask("新增货品 胶装，3元一本");
  const confirm = vi.fn(async () => true);
  const drafts = createPlanDrafts(panel, { confirm } as never);
  const messageId = panel.conversation.openPlan.current;
  drafts.generate(messageId);
  // The product is saved after the drafts were generated but before this step is applied, so the
  // check for a namesake has to happen in `apply`.
  data.products = [...data.products, product({ id: "p3", name: "胶装" })];
  const [step] = panel.conversation.state.messages.at(-1)?.answer?.agent?.plan.steps ?? [];
  await drafts.apply(messageId, step?.id ?? "");
  expect(confirm).not.toHaveBeenCalled();
  expect(data.toast).toHaveBeenLastCalledWith(expect.stringContaining("已经有「胶装」"), "error");
});

test("a wish about another record is a plan of its own", async () => {
  const { sender, plans } = await askForPrice();
  await sender.ask("新增货品 亚克力板，售价 120 元");
  // The first plan keeps its open question, and the new product gets a card of its own.
  expect(plans()).toMatchObject([{ missing: [{}] }, { steps: [{ tool: "product.create", args: { price: 120 } }] }]);
});

test.each([
  ...["今天利润多少", "本月未结的单据", "交了电费326元", "单子打错了咋删", "做一张1米×2米KT板", "对比本月和上月"],
  ...["最近有没有新客户", "你好", "换个问题", "带我看看应收账款"],
])("what is no answer goes on to others: %s", async (question) => {
  const { sender, plans, passedOn } = await askForPrice();
  await sender.ask(question);
  expect(passedOn).toEqual([question]);
  // The question is passed on, and the open plan still waits for its answer.
  expect(plans()).toMatchObject([{ missing: [{}] }]);
});

test("what an order is to cost changes no price of the list", async () => {
  const { sender, plans, passedOn } = await askForPrice("相纸6米，按每米12块算");
  await sender.ask("相纸改成20");
  await sender.ask("给启明小学做名片2盒，按每盒25算");
  // The first and the third sentence tell what an order costs and are passed on. Only the middle
  // one makes a plan, and the 25 of the third does not overwrite its 20.
  expect([passedOn.length, plans()]).toMatchObject([2, [{ steps: [{ args: { targetId: "p1", price: 20 } }] }]]);
});

test("nothing is deleted, and no service is asked how", async () => {
  const { sender, passedOn } = await askForPrice();
  const fetch = vi.spyOn(globalThis, "fetch");
  await sender.ask("把货品名片删掉");
  // The deletion is answered on the spot with a fixed text: it reaches neither the network nor the
  // next step, even with a plan still open.
  expect([fetch.mock.calls, passedOn]).toEqual([[], []]);
});
