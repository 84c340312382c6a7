/*
 * Sends questions through a real sender and checks when a customer's list, in a file or pasted as
 * tab-separated rows, becomes a quote or an order draft. Each question gets a fresh panel, and a
 * stub step behind draftList accepts whatever that step declines, so a handled message can be told
 * from one that was passed on. The expected figures follow from the small shop and the rows of the
 * list, and the notes tell what the user still has to check.
 */
import { utils, write } from "@e965/xlsx";
import { expect, test, vi } from "vitest";
import { customer } from "../../../../core/records/samples/customer";
import { product } from "../../../../core/records/samples/product";
import type { AppStore } from "../../../../state/appStore";
import { createPanel } from "../../panel";
import { createPanelView } from "../../panelView";
import { createSender } from "../sender";
import { draftList } from "./draftList";

/**
 * The two flags differ in size and price, so 锦旗 with 60*90 has to be matched by its size to cost
 * 70 and not 80.
 */
const shop = {
  customers: [customer({ name: "恒润地产" }), customer({ id: "reduced", name: "木棉科技", discountRate: 90 })],
  products: [
    product({ id: "flag", name: "锦旗（60cm*90cm）", unit: "条", price: 70, spec: "" }),
    product({ id: "other", name: "锦旗（70cm*110cm）", unit: "条", price: 80, spec: "" }),
    product({ id: "cards", name: "名片", unit: "盒", price: 30, spec: "" }),
  ],
};
const app = () =>
  ({ ...shop, suppliers: [], accounts: [], users: [], can: () => true, toast: vi.fn() }) as unknown as AppStore;

const LIST = "名称,规格,数量,单位,单价\n名片,双面,10,盒,25\n锦旗,60*90,2,面,\n背景墙,8米,1,块,\n";

async function ask(question: string, files: File[] = []) {
  const panel = createPanel({ app, page: () => "dashboard", go: () => {}, desktop: true, view: createPanelView() });
  const others = vi.fn(() => true);
  await createSender(panel, [draftList, others]).ask(question, { files });
  const { answer } = panel.conversation.state.messages.at(-1) ?? {};
  return { isPassedOn: others.mock.calls.length > 0, answer, draft: answer?.quoteDraft };
}

/**
 * The list's own 25 goes before the shop's 30, the flag without a price takes the shop's 70, and
 * 背景墙, which the shop does not have, stays at 0: 250 + 140 + 0 = 390.
 */
const LINES = [
  ["名片", 10, 25],
  ["锦旗（60cm*90cm）", 2, 70],
  ["背景墙", 1, 0],
];

test.each<[string, string, File[]]>([
  ["in a file", "给恒润地产报价", [new File([LIST], "询价.csv")]],
  ["copied out of it", `给恒润地产报价：\n${LIST.replaceAll(",", "\t")}`, []],
])("a customer's list %s becomes their quote, with what is still to be priced", async (_, question, files) => {
  const { draft } = await ask(question, files);
  expect(draft).toMatchObject({ customerName: "恒润地产", total: 390 });
  expect(draft?.items.map(({ name, qty, price }) => [name, qty, price])).toEqual(LINES);
  expect(draft?.items[0]?.spec).toBe("双面");
  expect(draft?.note).toContain("「背景墙」还没有单价");
});

test.each(["给恒润地产开单", "客户要的清单，帮我开单", "按这张表开一单", "按这份报价单开单，客户恒润地产"])(
  "%s with a customer's list drafts their order, and nothing is imported",
  async (question) => {
    const { answer, isPassedOn } = await ask(question, [new File([LIST], "询价.csv")]);
    expect(isPassedOn).toBe(false);
    const { orderDraft } = answer ?? {};
    expect(orderDraft?.items.map(({ name, qty, price }) => [name, qty, price])).toEqual(LINES);
    expect(orderDraft?.customerName).toBe(question.includes("恒润") ? "恒润地产" : "");
    expect(orderDraft?.note).toContain("「背景墙」还没有单价");
  },
);

test("what the list comes to is held against the draft", async () => {
  // The row 优惠 becomes no item but lowers what is due: 250 − 20 = 230, which agrees with a stated
  // 230 and not with 280.
  const list = (sum: string) =>
    new File([`名称,数量,单价,金额\n名片,10,25,250\n优惠,,,-20\n合计,,,${sum}\n`], "清单.csv");
  const { draft } = await ask("报价", [list("230")]);
  expect([draft?.total, draft?.due, draft?.note]).toEqual([250, 230, expect.not.stringContaining("表里合计")]);
  expect((await ask("报价", [list("280")])).draft?.note).toContain("表里合计 280.00 元，这里 230.00 元");
  // Only 名片 is named: 10 × 25 is 250 and not 225, while 2 × 70 does match the 140 of the flags.
  const other = new File(["名称,数量,单价,金额\n名片,10,25,225\n锦旗60*90,2,70,140\n"], "清单.csv");
  expect((await ask("报价", [other])).draft?.note).toContain(
    "金额和表里不一样：「名片」表里 225.00 元，这里 250.00 元，请核对。",
  );
});

test("a price for one row takes the customer's rate from all, which is told", async () => {
  const list = (price: string) => new File([`名称,数量,单价\n名片,10,${price}\n锦旗60*90,2,\n`], "清单.csv");
  // Both prices come from the shop here: 10 × 30 + 2 × 70 = 440, and 90% of that is 396.
  const own = await ask("给木棉科技报价", [list("")]);
  expect([own.draft?.due, own.draft?.note]).toEqual([396, expect.not.stringContaining("协议折扣")]);
  // A price of 25 for the cards makes 250 + 140 = 390, with the rate left off the flags as well.
  const { draft } = await ask("给木棉科技报价", [list("25")]);
  expect([draft?.due ?? draft?.total, draft?.note]).toEqual([
    390,
    expect.stringContaining("90% 协议折扣整单都没有算进去"),
  ]);
});

test("a sheet that lists nothing to be made is named", async () => {
  const workbook = utils.book_new(utils.aoa_to_sheet(LIST.split("\n").map((line) => line.split(","))), "印刷品");
  utils.book_append_sheet(workbook, utils.aoa_to_sheet([["姓名"], ["周敏"]]), "联系人");
  const { draft } = await ask("报价", [new File([write(workbook, { type: "array" })], "清单.xlsx")]);
  expect(draft?.items).toHaveLength(3);
  expect(draft?.note).toContain("工作表「联系人」里没找到名称和数量");
});

test("other files and other wishes go on to others", async () => {
  const list = new File([LIST], "询价.csv");
  // 导 and 记录 mark another wish, an empty text has no wish at all, and a typed 名片10盒 comes with
  // neither a file nor tabs.
  expect((await ask("导入这份报价", [list])).isPassedOn).toBe(true);
  expect((await ask("", [list])).isPassedOn).toBe(true);
  expect((await ask("以前的开单记录", [list])).isPassedOn).toBe(true);
  expect((await ask("给恒润地产报价：名片10盒")).isPassedOn).toBe(true);
  // A sheet without goods and numbers is still answered by this step, which says what to type
  // instead; a PDF would be passed on.
  const empty = await ask("给恒润地产报价", [new File(["姓名,电话\n周敏,13800001111"], "名单.csv")]);
  expect([empty.isPassedOn, empty.draft, empty.answer?.answer]).toEqual([
    false,
    undefined,
    expect.stringContaining("「名单.csv」里没找到"),
  ]);
});
