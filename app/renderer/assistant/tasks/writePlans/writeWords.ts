import { withoutBlanks } from "../../../core/basics/texts";
import type { WriteEntity } from "./writeTools";

// The words by which a wish to write is known. They are looked for in the text without its blanks.

const ENTITY_WORDS: readonly (readonly [WriteEntity, RegExp])[] = [
  ["supplier", /供货商|供应商|供商/],
  ["customer", /客户|顾客|单位档案/],
  ["product", /货品|产品|商品|价目|项目档案/],
  ["expense", /支出|费用|开销|花费|房租|水电|工资/],
  ["income", /其他收入|一般收入|零星收入|[这那]笔收入|废纸|废料/],
  ["account", /账户/],
];

const PRODUCT_FIELD_WORDS = /售价|价格|成本|进价|库存|规格|价目/;
const CUSTOMER_FIELD_WORDS = /折扣|额度|账期|电话|联系人|地址/;

export const CREATE_VERBS =
  /新增|新建|添加|加一个|加个|建一个|建个|办一个|建档|建立档案|录入|登记|记一笔|记一下|开一个|设一个/;
export const UPDATE_VERBS = /修改|改成|改一下|改价|更新|调整|调价|调到|调成|换成|设成|设为|设置为|变更|更正/;
export const DELETE_VERBS = /删除|删掉|移除|作废/;

/** The kind of record that a text names; nothing when it names none. */
export function entityOf(text: string): WriteEntity | undefined {
  const named = ENTITY_WORDS.filter(([, words]) => words.test(text)).map(([entity]) => entity);
  // 记一笔打车30，给客户送货 books money, and adds no customer.
  if (text.includes("记一笔")) return named.find((entity) => entity === "expense" || entity === "income");
  if (named[0]) return named[0];
  if (PRODUCT_FIELD_WORDS.test(text)) return "product";
  return CUSTOMER_FIELD_WORDS.test(text) ? "customer" : undefined;
}

/** 本月新增了几个客户, 新增客户多少: what was done is asked for. */
const ASKS_HOW_MANY = /[增建加入记改新除]了?(?:几|多少|哪)|(?:几[个位家条笔张单]|多少|哪些)[了呢啊吗]?[?？。]?$/;

/** 怎么新增客户 wants to know the way. */
const ASKS_HOW = /怎么(?!样)|如何|在哪/;

/** Whether the user wants a record created, changed or deleted. */
export function isWriteRequest(question: string): boolean {
  const text = withoutBlanks(question);
  const hasVerb = [CREATE_VERBS, UPDATE_VERBS, DELETE_VERBS].some((verbs) => verbs.test(text));
  const isQuestion = ASKS_HOW_MANY.test(text) || ASKS_HOW.test(text);
  return hasVerb && !isQuestion && entityOf(text) !== undefined;
}

const LONGEST_ANSWER = 40;
const NEW_QUESTION = /^(?:查|看一下|看看|打开|进入|去|怎么|如何|为什么|多少|哪些|哪个|谁|统计|报表)/;

/** Whether a text can be the answer to what a plan still asks. */
export function isAgentAnswerish(reply: string): boolean {
  const text = reply.trim();
  return text !== "" && text.length <= LONGEST_ANSWER && !/[?？]/.test(text) && !NEW_QUESTION.test(text);
}
