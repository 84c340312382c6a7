import { formatFixed } from "../../core/basics/numbers";
import { prepayBalances } from "../../core/cashFlow";
import { PAGE_TITLES } from "../../core/pageTitles";
import { CAP_INFO } from "../../core/permissions";
import { mayOpen, PAGE_CAPS } from "../../parts/navigation";
import { replyWith } from "./aiAnswers";
import type { Asker, QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { permissionRefusal } from "./permissionRefusal";
import { queryField } from "./query/entities";
import { cellText } from "./query/figures";
import { withoutFiller } from "./query/filler";
import { parseContext } from "./query/parseContext";
import { NAMED, type Question, readQuestion } from "./query/question";
import { literally } from "./query/reading";
import type { QuerySpec } from "./querySpec";

// What a page tells in one line: how many suppliers there are, somebody's address, what a customer has paid in advance.

const HOW_MANY_SUPPLIERS = /供[货应]商/;
const FOR_WHOM: readonly (readonly [asked: RegExp, field: string])[] = [
  [/联系人|找谁|谁联系/, "contact"],
  [/地址|在哪条路|送到哪/, "address"],
  [/折扣|[打是]?几折|打折/, "discountRate"],
  [/信用额度|额度/, "creditLimit"],
  [/账期/, "creditDays"],
  [/税号/, "taxNo"],
  [/(?:开票)?抬头/, "invoiceTitle"],
];
const TELEPHONE = /电话号?码?|手机号?码?|联系方式/;
const COST = /成本价?|进价/;
const PREPAID = /预存款?|预付款?|储值|充值|充的钱|卡里|卡上/;

const NAME = new RegExp(NAMED);
const WHAT = /是?(?:谁|什么|啥|多少|几)天?|给的?/;

/** Whether nothing else is said: 恒丰的供应商 and 上个月的预存 ask for something more. */
const isAll = (text: string, ...words: readonly RegExp[]) =>
  !/[\p{L}\p{N}]/u.test(
    withoutFiller([...words, WHAT].reduce((rest, word) => rest.replace(new RegExp(word, "g"), " "), text)),
  );

/** The fact, for those who may open the page that shows it. */
function tell(page: "suppliers" | "customers", answer: string, { can }: Asker): AssistantReply {
  const cap = PAGE_CAPS[page];
  if (cap && !mayOpen(page, can)) return replyWith(permissionRefusal(CAP_INFO[cap].label, PAGE_TITLES[page]));
  return replyWith(answer, { route: page });
}

/** One field of somebody's record; nothing where the question asks for another one, or for more. */
function answerField({ text, mentions }: Question, { customers, suppliers }: QueryData, asker: Asker) {
  const [{ customer, supplier } = {}, other] = mentions;
  const [asked, field = ""] = FOR_WHOM.find(([words]) => words.test(text)) ?? [];
  if (other) return null;
  const sold = suppliers.find(({ name }) => name === supplier);
  if (sold && !customer && isAll(text, NAME, TELEPHONE, /联系人/) && /电话|手机|联系/.test(text)) {
    return tell(
      "suppliers",
      `${sold.name}：${[sold.contact, sold.phone || "没有登记电话"].filter(Boolean).join(" ")}`,
      asker,
    );
  }
  const buyer = customers.find(({ name }) => name === customer);
  const known = queryField("customer", field);
  if (!buyer || supplier || !asked || !known || !isAll(text, NAME, asked)) return null;
  if (known.needs && !asker.can(known.needs)) {
    return replyWith(permissionRefusal(CAP_INFO[known.needs].label, known.label));
  }
  const value = cellText(known, buyer[field as keyof typeof buyer]);
  const reply = tell("customers", `「${buyer.name}」${known.label}：${value || "没有登记"}`, asker);
  return { ...reply, querySpec: recordOf(buyer.name) };
}

/** What the next short question goes on with. */
const recordOf = (name: string): QuerySpec => ({
  entity: "customer",
  conds: [{ field: "name", op: "eq", value: name }],
  limit: 1,
  sum: [],
});

export function answerFact(typed: string, data: QueryData, asker: Asker): AssistantReply | null {
  const question = readQuestion(typed, parseContext(data), new Date());
  const { text, mentions, range } = question;
  if (range || /改|换|设|调|涨|降|\d/.test(text)) return null;
  const { suppliers, customers, orders, prepays, products } = data;
  const product = products.find((each) => each.active !== false && text.includes(each.name.toLowerCase()));
  if (product && mentions.length === 0 && COST.test(text) && isAll(text, literally(product.name.toLowerCase()), COST)) {
    return asker.can("viewCost")
      ? replyWith(`「${product.name}」成本 ${formatFixed(product.cost)} 元/${product.unit}`, { route: "products" })
      : replyWith(permissionRefusal(CAP_INFO.viewCost.label, "成本"));
  }
  if (mentions.length === 0) {
    if (!/多少|几/.test(text) || !HOW_MANY_SUPPLIERS.test(text) || !isAll(text, HOW_MANY_SUPPLIERS)) return null;
    const names = suppliers.map(({ name }) => name).join("、");
    return tell("suppliers", `供货商共 ${suppliers.length} 家${names && `：${names}`}。`, asker);
  }
  const [{ customer: name = "" } = {}, other] = mentions;
  const customer = customers.find((each) => each.name === name);
  const isPrepaid = PREPAID.test(text) && isAll(text, PREPAID, NAME, /余额|剩下?/);
  if (!customer || other || !prepays || !isPrepaid) return answerField(question, data, asker);
  const balance = prepayBalances(prepays, orders).get(customer.id) ?? 0;
  return { ...tell("customers", `「${name}」预存余额 ${formatFixed(balance)} 元。`, asker), querySpec: recordOf(name) };
}
