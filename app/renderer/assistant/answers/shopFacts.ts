/*
 * Answers short questions about single facts from the records at hand, without a request to the
 * service. answerFact reads the sentence, drops the words that only say how it is asked, and takes
 * the first row of FACTS that needs no word the question lacks and knows all that remain. The
 * function of that row gets question, records and asker together as a Fact. It replies with the
 * fact or with a refusal if a right is missing, and returns null if the question fits no record.
 * Nothing is kept between calls; what a follow-up needs travels in the reply as querySpec and
 * asked.
 */
import { addDays, datePart, daysUntil, todayDate } from "../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney } from "../../core/basics/numbers";
import { compareTexts } from "../../core/basics/texts";
import { prepayBalances } from "../../core/cashFlow";
import { PAGE_TITLES } from "../../core/pageTitles";
import { CAP_INFO } from "../../core/permissions";
import type { Sentence } from "../../core/reading/readSentence";
import type { Customer } from "../../core/records/customer";
import type { Product } from "../../core/records/product";
import { mayOpen, PAGE_CAPS } from "../../parts/navigation";
import { replyWith } from "./aiAnswers";
import type { Asker, QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { areProfitsCovered, howToUncover, ONLY_FOR_OWNERS } from "./coveredProfits";
import { permissionRefusal } from "./permissionRefusal";
import { queryField } from "./query/entities";
import { cellText } from "./query/figures";
import { isAbout, isClear, type Question, readQuestion } from "./query/question";
import { type Asked, askedWords } from "./query/questionWords.data";
import { goodsGiven } from "./query/spec";
import type { QuerySpec } from "./querySpec";

// What a page tells in one line: how many suppliers there are, somebody's address, what a customer has paid in advance.

/** The fact, for those who may open the page that shows it. */
function tell(page: "suppliers" | "customers" | "users", answer: string, { can }: Asker): AssistantReply {
  // A page without an entry in PAGE_CAPS is told without asking for a right. A refusal carries no
  // route, so it does not lead to the page.
  const cap = PAGE_CAPS[page];
  if (cap && !mayOpen(page, can)) return replyWith(permissionRefusal(CAP_INFO[cap].label, PAGE_TITLES[page]));
  return replyWith(answer, { route: page });
}

/** What the next short question goes on with. */
const recordOf = (name: string): QuerySpec => ({
  entity: "customer",
  conds: [{ field: "name", op: "eq", value: name }],
  limit: 1,
  sum: [],
});

/**
 * The keys are words of a question, the values fields of a customer. FACTS makes a row of each
 * key, so an entry added here can be asked about without further code.
 */
const FIELDS: Readonly<Partial<Record<Asked, keyof Customer>>> = {
  contact: "contact",
  address: "address",
  discount: "discountRate",
  credit: "creditLimit",
  creditDays: "creditDays",
  taxNo: "taxNo",
  invoiceTitle: "invoiceTitle",
};

/**
 * One shape for all functions in FACTS, so that answerFact can call whichever row fits without
 * knowing it.
 */
interface Fact {
  question: Question;
  data: QueryData;
  asker: Asker;
}

/**
 * Binds one word and returns the function that answers for it, so that all keys of FIELDS share
 * this code.
 */
function fieldOf(word: Asked) {
  return ({ question, data: { customers }, asker }: Fact): AssistantReply | null => {
    // Only the first name and its first meaning count. If that is a supplier, no customer matches
    // and the answer is null.
    const name = question.names[0]?.meant[0];
    const customer = customers.find((each) => each.name === name);
    const field = queryField("customer", FIELDS[word] ?? "");
    if (!customer || !field) return null;
    // The right to the field comes before the right to the page, which tell checks later: somebody
    // may open the customers and still not see this field.
    if (field.needs && !asker.can(field.needs)) {
      return replyWith(permissionRefusal(CAP_INFO[field.needs].label, field.label));
    }
    // The rate is a percentage of the price, while 折 counts in tenths: 85 gives "8.5 折". A missing
    // rate is taken as 100, which gives 10 and so "不打折".
    const rate = (customer.discountRate ?? 100) / 10;
    const value =
      word === "discount"
        ? rate < 10
          ? `${rate} 折`
          : "不打折"
        : cellText(field, customer[field.key as keyof Customer]);
    // An empty text from cellText becomes "没有登记", so that the answer never ends at the colon.
    const reply = tell("customers", `「${customer.name}」${field.label}：${value || "没有登记"}`, asker);
    // The session memory reads the customer's name from this query, so a following question
    // without a name can mean the same customer.
    return { ...reply, querySpec: recordOf(customer.name) };
  };
}

function supplierPhone({ question, data: { suppliers }, asker }: Fact) {
  // A name that belongs to no supplier on file ends in null, not in a sentence about a missing
  // number.
  const supplier = suppliers.find(({ name }) => name === question.names[0]?.meant[0]);
  // A missing contact is filtered out and leaves no stray blank, whereas a missing phone is said
  // in words.
  const told = supplier && [supplier.contact, supplier.phone || "没有登记电话"].filter(Boolean).join(" ");
  return supplier ? tell("suppliers", `${supplier.name}：${told}`, asker) : null;
}

function supplierList({ data: { suppliers }, asker }: Fact) {
  // Without suppliers this is an empty text, which also drops the colon below: "供货商共 0 家。"
  const names = suppliers.map(({ name }) => name).join("、");
  return tell("suppliers", `供货商共 ${suppliers.length} 家${names && `：${names}`}。`, asker);
}

function prepaidBy({ question, data: { customers, prepays = [], orders }, asker }: Fact): AssistantReply | null {
  // The balances are keyed by customer id, so a name has to be turned into a customer before one
  // can be looked up.
  const balances = prepayBalances(prepays, orders);
  const name = question.names[0]?.meant[0];
  if (name === undefined) {
    const each = customers.flatMap(({ id, name }) =>
      balances.get(id) ? `${name} ${formatFixed(balances.get(id))}` : [],
    );
    // The sum runs over all balances, but the list above only over customers on file whose balance
    // is not zero. A balance without such a customer would count in the sum alone.
    const sum = sumMoney([...balances.values()], (balance) => balance);
    return tell(
      "customers",
      `客户预存余额合计 ${formatFixed(sum)} 元${each.length > 0 ? `：${each.join("、")}` : ""}。`,
      asker,
    );
  }
  const customer = customers.find((each) => each.name === name);
  if (!customer) return null;
  // A customer without an entry has paid nothing in advance and is told 0, not left without an
  // answer.
  const balance = balances.get(customer.id) ?? 0;
  return { ...tell("customers", `「${name}」预存余额 ${formatFixed(balance)} 元。`, asker), querySpec: recordOf(name) };
}

/** The one product that the question can mean. */
function productOf({ question, data: { products } }: Fact): Product | undefined {
  // All words have to occur in the name, in whatever order and case. If 名片 fits two products the
  // result is undefined, and a second word that only one of them contains decides it. Without
  // words all active products fit, so there is a result only if the shop has just one.
  const words = goodsGiven(question, { products }).map(({ value }) => String(value).toLowerCase());
  // A product without the active mark counts as active; only an explicit false leaves it out.
  const isMeant = ({ name, active }: Product) =>
    active !== false && words.every((word) => name.toLowerCase().includes(word));
  const [product, other] = products.filter(isMeant);
  return other ? undefined : product;
}

/** What one piece costs the shop. */
function costOf(fact: Fact): AssistantReply | null {
  // The product is looked up before the right: a question that fits no single product gives null,
  // not a refusal.
  const product = productOf(fact);
  if (!product) return null;
  return fact.asker.can("viewCost")
    ? replyWith(`「${product.name}」成本 ${formatFixed(product.cost)} 元/${product.unit}`, { route: "products" })
    : replyWith(permissionRefusal(CAP_INFO.viewCost.label, "成本"));
}

/** 卖一个能赚多少 */
function earnedByOne(fact: Fact): AssistantReply | null {
  const { asker } = fact;
  const product = productOf(fact);
  // The answer names the price too, so profit and cost give each other away, and both rights are
  // needed. The refusal names the first one missing, viewCost before viewProfit.
  const missing = (["viewCost", "viewProfit"] as const).find((cap) => !asker.can(cap));
  if (missing) return replyWith(permissionRefusal(CAP_INFO[missing].label, "毛利"));
  // Having the rights is not enough while profits are covered. This stands before the product
  // check, so the reply is the same whether or not the product was found.
  if (areProfitsCovered(asker)) return replyWith(howToUncover(asker) ?? ONLY_FOR_OWNERS);
  if (!product) return null;
  const { name, unit, price, cost } = product;
  // A price of 12 and a cost of 7.5 give 4.5. A cost of 0 counts as not filed, and then this
  // figure is not told, as it would be the whole price.
  const earned = formatFixed(roundMoney(price - cost));
  return replyWith(
    cost > 0
      ? `「${name}」卖一${unit}赚 ${earned} 元：售价 ${formatFixed(price)}，成本 ${formatFixed(cost)}。`
      : `「${name}」没有登记成本，算不出赚多少。售价 ${formatFixed(price)} 元/${unit}。`,
    { route: "products" },
  );
}

/** 客户里有没有叫东方的, 有姓王的客户吗 */
function customersCalled({ question: { names, unread }, data: { customers }, asker }: Fact): AssistantReply | null {
  // A name that nobody has is not among the names, so the first unread piece of the sentence
  // stands in for it.
  const said = names[0]?.text ?? unread[0];
  if (!said) return null;
  // The text may stand anywhere in a customer's name but must begin the contact's, so that 王 finds
  // people by their surname.
  const found = customers.filter(({ name, contact }) => name.includes(said) || contact?.startsWith(said));
  const list = found.map(({ name, contact }) => (contact ? `${name}（${contact}）` : name)).join("、");
  return tell(
    "customers",
    found.length > 0 ? `有 ${found.length} 个：${list}。` : `客户档案里没有「${said}」。`,
    asker,
  );
}

function colleagueList({ data: { users = [] }, asker }: Fact): AssistantReply | null {
  // Only the role "staff" is counted, without those set inactive, so an owner is not in the
  // number.
  const names = users.filter(({ role, active }) => role === "staff" && active !== false).map(({ name }) => name);
  return tell("users", `员工有 ${names.length} 个${names.length > 0 ? `：${names.join("、")}` : ""}。`, asker);
}

/** Who owes more than is agreed, or whether the one who is named does. */
function overLimit({ question: { names }, data: { customers, orders }, asker }: Fact): AssistantReply | null {
  const [named] = names;
  // The limit may need a right of its own. It is added to viewReceivables below, as the answer
  // shows both the debt and the limit.
  const needs = queryField("customer", "creditLimit")?.needs;
  const missing = (["viewReceivables", ...(needs ? [needs] : [])] as const).find((cap) => !asker.can(cap));
  if (missing) return replyWith(permissionRefusal(CAP_INFO[missing].label, "信用额度"));
  const debts = new Map<string, number>();
  for (const { customerId, unpaidAmount } of orders) {
    // Rounded at each step, so that 0.1 and 0.2 do not add up to slightly more than a limit of
    // 0.3.
    debts.set(customerId, roundMoney((debts.get(customerId) ?? 0) + unpaidAmount));
  }
  const told = customers.flatMap(({ id, name, creditLimit = 0 }) => {
    const owed = debts.get(id) ?? 0;
    // A limit of 0 or none means that nothing was agreed, so nobody is over it. Owing exactly the
    // limit is not over it either.
    const isOver = creditLimit > 0 && owed > creditLimit;
    // A named customer is told in either case, otherwise only those over the limit. With a limit
    // of 5000, a debt of 5600 gives "超了 600", and a debt of 4200, told only by name, "还能赊 800".
    if (named ? named.meant[0] !== name : !isOver) return [];
    // Only a named customer gets here: without a name, one with no limit was left out above.
    if (creditLimit <= 0) return [`「${name}」没有设信用额度，欠 ${formatFixed(owed)} 元`];
    const more = isOver ? `超了 ${formatFixed(owed - creditLimit)} 元` : `还能赊 ${formatFixed(creditLimit - owed)} 元`;
    return [`「${name}」欠 ${formatFixed(owed)} 元，额度 ${formatFixed(creditLimit)} 元，${more}`];
  });
  return replyWith(told.length > 0 ? `${told.join("\n")}` : "没有客户的欠款超过信用额度。", { route: "receivables" });
}

/** All that the shop has yet to pay: goods, and what else was booked as unpaid. */
function toPay({ data: { purchases, expenses }, asker }: Fact): AssistantReply | null {
  // The total joins figures of both pages, so one page that may not be opened refuses the whole
  // answer.
  for (const page of ["purchases", "expenses"] as const) {
    const cap = PAGE_CAPS[page];
    if (cap && !mayOpen(page, asker.can)) return replyWith(permissionRefusal(CAP_INFO[cap].label, PAGE_TITLES[page]));
  }
  const goods = sumMoney(purchases, ({ unpaidAmount }) => unpaidAmount);
  // Only an explicit false is unpaid; an expense without the mark counts as settled.
  const others = expenses.filter(({ settled }) => settled === false);
  const names = [...new Set(others.map(({ category }) => category))].join("、");
  const other = sumMoney(others, ({ amount }) => amount);
  return replyWith(
    `还要付 ${formatFixed(goods + other)} 元：供货商货款 ${formatFixed(goods)} 元，其他支出 ${formatFixed(other)} 元${names && `（${names}）`}。`,
    { route: "purchases" },
  );
}

/** Who has not come for so long: since the days that are named, else for a month. */
function absentSince({
  question: {
    days,
    names: [customer],
  },
  data: { customers, orders },
  asker,
}: Fact): AssistantReply | null {
  // This day itself counts as a visit, since the comparison below is strict: whoever came on it is
  // not absent.
  const since = days[0]?.from ?? addDays(todayDate(), -30);
  const lastVisits = new Map<string, string>();
  for (const { customerId, businessDate } of orders) {
    // Dates are compared as texts, which works because the year comes first. The orders may come
    // in any sequence, as only a later date replaces the noted one.
    if (businessDate > (lastVisits.get(customerId) ?? "")) lastVisits.set(customerId, datePart(businessDate));
  }
  const named = customers.find(({ name }) => name === customer?.meant[0]);
  // For a named customer the period plays no part: the last visit is told however recent it is,
  // and also for somebody set inactive.
  if (named) {
    const last = lastVisits.get(named.id);
    const days = last && daysUntil(last, todayDate());
    return tell("customers", `「${named.name}」${last ? `上次来是 ${last}，${days} 天前` : "还没来过"}。`, asker);
  }
  // Whoever never came has an empty text as last visit. It is smaller than any date, so they pass
  // the filter and stand at the end, behind the latest visits.
  const absent = customers
    .flatMap(({ id, name, active }) => (active === false ? [] : { name, last: lastVisits.get(id) ?? "" }))
    .filter(({ last }) => last < since)
    .sort((a, b) => compareTexts(b.last, a.last));
  const names = absent.map(({ name, last }) => `${name}（${last ? `上次 ${last}` : "还没来过"}）`);
  return tell(
    "customers",
    `${since} 以来没来过的客户有 ${absent.length} 家${names.length > 0 ? `：${names.join("、")}` : ""}。`,
    asker,
  );
}

/**
 * Null means that there is nothing to tell; a missing right is a reply like any other.
 */
type Tell = (fact: Fact) => AssistantReply | null;

/** What must be asked about, as in the table of ways, what may be said besides, and who tells it. */
const FACTS: readonly (readonly [needs: string, may: string, tell: Tell])[] = [
  ["suppliers", "", supplierList],
  ["supplier phone|contact", "", supplierPhone],
  ["goods cost", "", costOf],
  ["goods profit price", "", earnedByOne],
  ["staff", "", colleagueList],
  ["called customers|customer", "customers", customersCalled],
  ["payable|weOwe", "", toPay],
  ["overLimit", "owed customer customers", overLimit],
  ["absent", "customer customers period latest", absentSince],
  ["prepaid", "customer customers enough", prepaidBy],
  ...(Object.keys(FIELDS) as Asked[]).map((word) => [`customer ${word}`, "", fieldOf(word)] as const),
];

/** How it is asked tells nothing more. */
const HOW: readonly Asked[] = ["much", "yuan", "people", "whichOne", "who", "what", "list", "left", "balance", "count"];

/** Asked before the service in every edition: it knows neither suppliers nor prepaid money, and can read no fact better. */
export function answerFact(sentence: Sentence, data: QueryData, asker: Asker): AssistantReply | null {
  // The words asked about are a set, so saying one twice does not make a question of it.
  const question = readQuestion(sentence);
  const about = [...question.about].filter((each) => !HOW.includes(each));
  // One word alone is no question: "prepaid" leaves 1 of 1 and is passed over. With "much" it is 2
  // against 1, and "goods" with "cost" leaves two, so both are asked.
  const isAsked = question.about.size > about.length || about.length > 1;
  // Whether there is somebody of that name is asked of names that nobody has, too.
  if (!isAsked || !(isClear(question) || question.about.has("called"))) return null;
  // The first fitting row wins, so the order of FACTS matters where two rows could fit. If none
  // fits, the empty list leaves answer undefined and the result is null.
  const [, , answer] =
    FACTS.find(([needs, may]) => {
      // A word that the row does not know would go unanswered, so the row is passed over. "absent"
      // with "period" fits its row, but "absent" with "owed" does not.
      const known = askedWords(`${needs} ${may}`);
      return isAbout(question.about, needs) && about.every((each) => known.includes(each));
    }) ?? [];
  // If the chosen function returns null, no later row is tried.
  const reply = answer?.({ question, data, asker });
  // 那台历呢 asks the same of something else.
  return reply ? { asked: sentence.typed, ...reply } : null;
}
