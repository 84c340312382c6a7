/*
 * Puts typed Chinese questions through `readSentence` and `answerFact` and compares the one-line
 * answer with what a shop owner should be told. `ask` carries every case: it builds the user, the
 * rights and the data, then reads and answers the question. The sample ledger is extended by a few
 * records whose figures turn up again in the expected answers. One table fixes wording and
 * arithmetic, while the later tests fix what an account with few rights is refused.
 */
import { expect, test } from "vitest";
import { resolveUserCaps } from "../../../core/permissions";
import { readSentence } from "../../../core/reading/readSentence";
import { expense } from "../../../core/records/samples/money";
import { product } from "../../../core/records/samples/product";
import { purchase, supplier } from "../../../core/records/samples/purchasing";
import { user } from "../../../core/records/samples/user";
import type { CapKey } from "../../../core/vocabulary";
import { DATA } from "../query/sampleLedger";
import { shopWords } from "../shopWords";
import { answerFact } from "./shopFacts";

const suppliers = [supplier({ id: "sup_1", name: "恒丰纸业", contact: "赵经理", phone: "13900020001" })];
const [customer] = DATA.customers;
/**
 * The answer to 店里几个员工 counts one of these three: neither the owner nor the inactive 小赵 is listed.
 */
const users = [user({ role: "owner" }), user({ name: "小李" }), user({ name: "小赵", active: false })];
/**
 * These prices give 4.50 + 22.00 = 26.50 for one of each, and 4 whole 台历 for 100 yuan, since a
 * fifth would make 110.
 */
const bags = [product({ id: "bag", name: "手提袋", price: 4.5 }), product({ id: "calendar", name: "台历", price: 22 })];
const unpaid = expense({ payee: "李记纸行", category: "办公耗材", amount: 360, settled: false });
/**
 * No product is added for this ink, so the question about its stock is answered from this
 * purchase: 8 bottles at 88, 704 together.
 */
const ink = { productId: "", name: "黑色墨水", unit: "瓶", qty: 8, unitCost: 88, amount: 704, remark: "" };
/**
 * The cast lets a record with just these three fields stand for a full one. As the only payment,
 * its 500 is also the whole balance.
 */
const prepays = [{ customerId: customer?.id ?? "", kind: "recharge", amount: 500 }] as never;

/**
 * Without `caps` the question is asked by the owner; with them, by a user given that list.
 */
function ask(question: string, caps?: CapKey[]) {
  const signedIn = user(caps ? { caps } : { role: "owner" });
  const held = resolveUserCaps(signedIn);
  const asker = { user: signedIn, can: (cap: CapKey) => held.has(cap), canWrite: true, areProfitsMasked: false };
  // The additions go into new arrays, so the shared `DATA` stays as other tests expect it.
  // `shopWords` gets the same object, which lets the reader recognise the added names too.
  const data = {
    ...DATA,
    products: [...DATA.products, ...bags],
    suppliers,
    purchases: [...DATA.purchases, purchase({ date: "2025-03-01", items: [ink] })],
    prepays,
    users,
    expenses: [...DATA.expenses, unpaid],
  };
  // A question that is declined gives null, which `?.` turns into undefined for the table below.
  return answerFact(readSentence(question, shopWords(data)), data, asker)?.answer;
}

test.each([
  ["供货商有几家", "供货商共 1 家：恒丰纸业。"],
  ["恒丰纸业电话多少", "恒丰纸业：赵经理 13900020001"],
  ["赵经理的电话报给我", "恒丰纸业：赵经理 13900020001"],
  ["华兴超没超额度", "「华兴」没有设信用额度，欠 80.00 元"],
  [`${customer?.name}预存还剩多少`, `「${customer?.name}」预存余额 500.00 元。`],
  [`${customer?.name}预存怎么只剩500了`, /预存余额 500\.00 元。\n.*充值 500\.00 元/],
  [`${customer?.name}的备注是什么`, /备注：/],
  [`${customer?.name}的备注`, /备注：/],
  [`${customer?.name}备注里有没有说什么`, /备注：/],
  [`${customer?.name}预存少了200是怎么回事`, /预存余额 500\.00 元/],
  [`${customer?.name}的预存够不够冲欠款`, /^「.+」预存余额 500\.00 元，欠 \d+\.\d\d 元。$/],
  [`${customer?.name}打几折`, `「${customer?.name}」协议折扣：8.5 折`],
  [`${customer?.name}拿货是几折`, `「${customer?.name}」协议折扣：8.5 折`],
  ["哪些客户好久没来了", /^\d{4}-\d\d-\d\d 以来没来过的客户有 \d+ 家：.*奥体中心（上次 2025-02-20）/],
  [
    "2025年2月来过，2025年3月没来的",
    /^2025年2月来过，2025-03-01 ~ 2025-03-31 没来过的客户有 \d+ 家：.*奥体中心（上次 2025-02-20）/,
  ],
  ["谁2025年2月没来，2025年3月来了", /^2025年3月来过，2025-02-01 ~ 2025-02-28 没来过的客户有 \d+ 家：(?!.*奥体中心)/],
  ["还有啥钱没给人家？进货的，耗材的，都算上", /^还要付 .+ 元：进货单上 .+ 元，办公耗材 360\.00 元。/],
  ["哪些客户过了账期", /^「.+」欠 .+ 元，过了账期的 .+ 元，最早一笔 \d+ 天（账期 30 天）/],
  ["谁欠得比额度还多", "没有客户的欠款超过信用额度。"],
  ["户外喷绘成本多少", /^「户外喷绘」成本 \d+\.\d\d 元/],
  ["户外喷绘拿货价", /^「户外喷绘」成本/],
  ["做个户外喷绘咱赚多少", "「户外喷绘」卖一张赚 28.89 元：售价 40.00，成本 11.11。"],
  ["卖一张户外喷绘赚多少钱", "「户外喷绘」卖一张赚 28.89 元：售价 40.00，成本 11.11。"],
  ["户外喷绘10块一张给他，亏不亏", "「户外喷绘」卖一张亏 1.11 元：按 10.00 元卖，成本 11.11。"],
  ["奥体中心说2025年2月20号转了钱，收到没", /^「奥体中心」2025-02-20 (?:收到|没有收款记录)/],
  ["客户里有没有叫晨光的", "有 2 个：晨光小学、晨光中学。"],
  ["有没有姓马的客户", "客户档案里没有「马」。"],
  ["店里几个员工", "员工有 1 个：小李。"],
  ["户外喷绘要200张，有没有现货", "不够，差 192 张：「户外喷绘」库存 8 张，要 200 张。开单不扣库存，以盘点为准。"],
  ["华兴科技拿户外喷绘多少钱一张", "华兴科技有限公司拿「户外喷绘」34.00 元/张（8.5 折，标价 40.00 元）。"],
  ["客户预算100元，台历能做几本", "「台历」22.00 元/张，100 元能做 4 张。"],
  ["客人说他只带了一百块，问台历最多能做几本", "「台历」22.00 元/张，100 元能做 4 张。"],
  ["台历400本，预算300以内", undefined],
  ["墨水还剩几瓶", "「黑色墨水」不在货品里，没有登记库存。最近一次是 2025-03-01 进了 8 瓶。"],
  ["库存的货值多少钱", /^库存 \d+ 种货，按成本值 \d+\.\d\d 元，按售价值 \d+\.\d\d 元。/],
  ["手提袋和台历哪个便宜", "「手提袋」4.50 元/张，「台历」22.00 元/张。"],
  ["一个手提袋再加一本台历，一共多少", "「手提袋」4.50 元/张，「台历」22.00 元/张，一共 26.50 元。"],
  // What was sold of them is no price.
  ["台历比手提袋贵多少", "「台历」22.00 元/张，「手提袋」4.50 元/张。"],
  ["赵总是哪家的", undefined],
  ["还欠供货商多少钱", /，日常支出里 360\.00 元。.*\n李记纸行 360\.00/s],
  // What says more than that is no such question.
  ["恒丰纸业欠多少", undefined],
  [`${customer?.name}上个月的预存`, undefined],
  [`${customer?.name}折扣改成90`, undefined],
])("%s is told: %s", (question, told) => {
  const answer = ask(question);
  // `toMatch` would accept a string found anywhere in the answer and cannot take undefined, so
  // both of these go to `toBe`.
  if (told instanceof RegExp) expect(answer).toMatch(told);
  else expect(answer).toBe(told);
});

test.each([
  "供货商有几家",
  "恒丰纸业电话多少",
  `${customer?.name}预存还剩多少`,
  `${customer?.name}打几折`,
  `${customer?.name}信用额度多少`,
  "户外喷绘成本多少",
  "卖一张户外喷绘赚多少钱",
  "客户里有没有叫晨光的",
  "店里几个员工",
  "户外喷绘要200张，有没有现货",
  "华兴科技拿户外喷绘多少钱一张",
  "库存的货值多少钱",
  "墨水还剩几瓶",
  "哪些客户好久没来了",
  "哪些客户超额度了",
])("%s is told to nobody without the right", (question) => {
  // The refusal must be the answer itself, not null, and must name a right; which one is left
  // open.
  expect(ask(question, ["viewInvoices"])).toMatch(/^当前账号没有「.+」权限/);
});

// One right opens the balance but not the payments behind it, so the same account gets a figure
// first and a refusal next.
test("the list of customers shows what is left of prepaid money, and not when it was paid", () => {
  expect(ask(`${customer?.name}预存还剩多少`, ["viewCustomers"])).toContain("500.00");
  expect(ask(`${customer?.name}上回充钱是几号`, ["viewCustomers"])).toContain("「客户预存（充值 / 退款）」权限");
});
