/*
 * Checks the two ways in which a short follow-up takes its meaning from the question before it.
 * `rewriteFollowUp` changes the conditions of the last query, and `rewordings` writes the last
 * question anew as text, to be parsed like any other. The first half compares query conditions and
 * the titles made from them, the second half the reworded text. Relative days run through both, so
 * the clock is set before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { readSentence, type ShopWords } from "../../core/reading/readSentence";
import { rewordings } from "./followUps";
import { describeQuery } from "./query/describeQuery";
import { parseDataQuestion } from "./query/parseQuestion";
import type { QuerySpec } from "./querySpec";
import { rewriteFollowUp } from "./sameQuery";
import { createSessionMemory } from "./sessionMemory";

// Months count from 0, so this is Wednesday 12 March 2025. 上周 is then the 3rd to the 9th, and 本周
// runs from Monday the 10th to today.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2025, 2, 12, 9, 0) }));
afterEach(() => void vi.useRealTimers());

const asked: QuerySpec = {
  entity: "order",
  conds: [
    { field: "businessDate", op: "between", value: ["2025-03-01", "2025-03-31"] },
    { field: "customerName", op: "contains", value: "晨光小学" },
  ],
  limit: 30,
  sum: [],
  label: "账目单据 · 本月",
};
/**
 * Taken by position, so the order of `conds` above must stay: period first, customer second.
 */
const [MARCH, NAMED] = asked.conds;

/**
 * Only a memory whose task is a query with a last query is tried here. The default shop knows
 * 蓝天设计院 as a customer, and not the 晨光小学 of the last query.
 */
const follow = (text: string, last = asked, shop: ShopWords = { customerNames: ["蓝天设计院"] }) =>
  rewriteFollowUp(readSentence(text, shop), { ...createSessionMemory("orders"), task: "query", lastQuerySpec: last });

const between = (from: string, to: string) => ({ field: "businessDate", op: "between", value: [from, to] });

// A new period drops the old one and goes behind the conditions that stay, hence `NAMED` first.
// 再加一个月 moves the start back by thirty days, from 2025-03-01 to 2025-01-30, and keeps the end.
// 十二月三号, said in March, is the one of last year. A new customer removes `NAMED` and is searched
// for as text.
test.each<[text: string, conds: unknown[], more?: object]>([
  ["那上周的单子呢？", [NAMED, between("2025-03-03", "2025-03-09")]],
  ["那本周呢", [NAMED, between("2025-03-10", "2025-03-12")]],
  ["近七天", [NAMED, between("2025-03-06", "2025-03-12")]],
  ["去年呢", [NAMED, between("2024-01-01", "2024-12-31")]],
  ["十二月三号呢", [NAMED, between("2024-12-03", "2024-12-03")]],
  ["已结清的呢", [MARCH, NAMED, { field: "status", op: "in", value: ["paid"] }]],
  ["再加一个月", [NAMED, between("2025-01-30", "2025-03-31")]],
  ["还有吗", [MARCH, NAMED], { label: asked.label }],
  ["换成蓝天设计院的单子呢", [MARCH], { text: "蓝天设计院" }],
])("%s asks the last question again, and its title hides nothing of it", (text, conds, more = {}) => {
  // The old label says 本月, which would be false once a condition changes, so it must come back
  // empty; 还有吗 changes nothing and keeps it.
  expect(follow(text)?.spec).toEqual({ ...asked, conds, label: "", ...more });
});

test.each([
  ["那上周呢", "账目单据 · 上周"],
  ["已结清的呢", "账目单据 · 业务日期 2025-03-01 至 2025-03-31 · 状态＝已结清"],
])("the title after %s is %s", (text, title) => {
  const spec = follow(text, { ...asked, conds: [MARCH!] })?.spec;
  // With an empty label the title is composed from the conditions. A missing spec would give
  // undefined here and fail the comparison.
  expect(spec && describeQuery(spec)).toBe(title);
});

test("another colleague takes the place of the last one", () => {
  const people = { customerNames: ["晨光小学"], colleagueNames: ["王芳"] };
  const ofLi: QuerySpec = { ...asked, conds: [MARCH!, { field: "operatorName", op: "eq", value: "小李" }] };
  const next = (text: string, last: QuerySpec) => follow(text, last, people)?.spec;
  // The new name replaces the old one in the same field, and the period before it stays.
  expect(next("王芳呢", ofLi)?.conds).toEqual([MARCH, { field: "operatorName", op: "eq", value: "王芳" }]);
  // What cards brought in is not the total of the orders that hold some.
  expect(next("名片呢", { ...asked, sum: ["totalAmount"] })).toBeUndefined();
});

test("the kind of account is no word to be looked for", () => {
  const incoming: QuerySpec = { ...asked, entity: "ledger", conds: [{ field: "direction", op: "eq", value: "in" }] };
  const conds = [...incoming.conds, { field: "accountKind", op: "eq", value: "wechat" }];
  expect(follow("微信呢", incoming)?.spec).toEqual({ ...incoming, conds, label: "" });
  const drawer = { field: "accountName", op: "eq", value: "现金抽屉" } as const;
  // A kind of account also takes the place of one named account: with the drawer still among the
  // conditions, no record could match both.
  expect(follow("微信呢", { ...incoming, conds: [...incoming.conds, drawer] })?.spec.conds).toEqual(conds);
});

test("totals by customer keep their limit in the title", () => {
  const group = { by: ["customerName"], aggs: [{ field: "unpaidAmount", op: "sum" as const }] };
  const having = [{ field: "unpaidAmount", op: "gte" as const, value: 5000 }];
  const spec = follow("待审核的呢", { ...asked, conds: [], group, having })?.spec;
  // The same state with 单据 named is no follow-up to totals, whereas 的呢 above keeps both the
  // grouping and its limit.
  expect(follow("待审核的单据", { ...asked, group })).toBeNull();
  expect(spec && describeQuery(spec)).toBe("账目单据 · 审核状态＝待审核 · 未结 ≥ 5000 · 按客户单位汇总");
});

// Each of these is asked right after the query for March and must not inherit its conditions, even
// where 那 or 呢 makes it sound like a follow-up.
test.each([
  "本月利润多少",
  "喷绘这个月利润多少",
  "那个呢",
  "那这个呢",
  "那多少呢",
  "支出多少",
  "余额多少",
  "老王欠多少",
  "华兴科技还欠多少？",
  "微信收了多少",
  "蓝天设计院的欠款呢",
  "蓝天设计院的预存呢",
  "名片怎么做",
  "看看生意怎么样",
  "店里情况怎么样",
])("%s is a question of its own", (text) => {
  expect(follow(text)).toBeNull();
});

test("somebody's debt follows a question about debts", () => {
  const unpaid: QuerySpec = { ...asked, conds: [{ field: "unpaidAmount", op: "gte", value: 0.01 }] };
  // The same words give null in the list above, where the last query had no condition on debts.
  // Here that condition stays as it is and the name is added as text.
  expect(follow("蓝天设计院的欠款呢", unpaid)?.spec).toMatchObject({ conds: unpaid.conds, text: "蓝天设计院" });
});

test("records without a day or a payment state take no such follow-up", () => {
  const customers: QuerySpec = { ...asked, entity: "customer", conds: [{ field: "code", op: "notempty" }] };
  // A customer record has neither a business date nor a payment state to limit, so the answer is
  // null and not a query that ignores the word.
  expect([follow("那上周呢", customers), follow("已结清的呢", customers)]).toEqual([null, null]);
});

/**
 * 小李 and 王芳 are customers in this shop, so one replaces the other as any customer would.
 */
const SHOP = {
  products: ["名片", "海报"].map((name) => ({ name, category: "" })),
  customerNames: ["启明小学", "华兴装饰", "小李", "王芳"],
  expenseCategories: ["员工工资"],
};

// What is kept or replaced is put together as days, person, goods and then the question, so the
// word order may differ from what was typed: 王芳呢 gives 上个月王芳做了多少钱. 再往前一个月 behind 上个月, which is
// February, ends on the day before 2025-02-01 and so gives all of January. A question that is
// complete comes back without anything from the one before.
test.each([
  ["这个月海报卖了几张", "名片呢", "这个月名片卖了几张"],
  ["启明小学欠多少", "华兴装饰呢", "华兴装饰欠多少"],
  ["小李上个月做了多少钱", "王芳呢", "上个月王芳做了多少钱"],
  ["海报上个月卖给谁了", "这个月呢", "这个月海报卖给谁了"],
  ["启明小学电话", "他欠多少", "启明小学欠多少"],
  ["启明小学电话", "欠款呢", "启明小学欠款"],
  ["今天开了几单", "收了多少", "今天收了多少"],
  ["启明小学今年做了多少", "一共欠多少", "启明小学一共欠多少"],
  ["启明小学欠多少", "所有客户加起来呢", "所有客户欠多少加起来"],
  ["启明小学今年做了多少", "其中还有多少没付", "今年启明小学还有多少没付"],
  ["谁欠钱", "三千以上的是哪几家", "三千以上欠钱的是哪几家"],
  ["上个月营业额", "再往前一个月呢", "2025-01-01到2025-01-31营业额"],
  ["华兴装饰电话", "不对，我要启明小学的", "启明小学电话"],
  ["今天谁付了钱", "都付了多少", "今天收了多少"],
  ["这个月支出多少", "工资呢", "这个月工资支出多少"],
  ["这个月海报卖了几张", "名片3盒", undefined],
  ["这个月海报卖了几张", "怎么开单", undefined],
  ["启明小学欠多少", "今天收了多少钱", "今天收了多少钱"],
  ["启明小学欠多少", "这个月花了多少钱", "这个月花了多少钱"],
  ["上个月营业额", "谁欠我钱最多", "谁欠我钱最多"],
  ["昨天谁来过", "谁没给钱", "昨天谁没给钱"],
  ["今天收了多少钱", "微信里有多少", "微信里有多少"],
  ["今天收了多少钱", "微信多少", "今天微信收了多少"],
  ["启明小学今年做了几单", "最大的一单多少 谁接的", "今年启明小学几单最大的一单多少谁接的"],
])("after %s, %s asks: %s", (last, text, asked) => {
  const isUnderstood = (question: string) => parseDataQuestion(question, SHOP) !== null;
  // The first rewording that the parser understands counts, so the order of the candidates is
  // tested along with their text. Where none is understood, `find` gives undefined, as two rows
  // expect.
  expect(rewordings(readSentence(text, SHOP), last).find(isUnderstood)).toBe(asked);
});
