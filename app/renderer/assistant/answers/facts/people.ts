/*
 * Answers questions about customers, suppliers, colleagues and what is owed either way, from the
 * records handed over in the Fact. The person is mostly taken from the first meaning of the first
 * name in the question, and a question that names nobody often gets a list instead. Most answers
 * go through tell, which swaps the text for a refusal if the asker may not open the page behind
 * it; rights beyond that page are checked in the function itself. Null means that the question
 * does not fit.
 */
import { addDays, datePart, daysUntil, todayDate } from "../../../core/basics/dates";
import { formatFixed, roundMoney, sumMoney } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import { prepayBalances } from "../../../core/cashFlow";
import { prepayLabel } from "../../../core/customers";
import { PAGE_TITLES } from "../../../core/pageTitles";
import { prepaidTotal, settledWithPrepaid } from "../../../core/payments";
import type { DayBounds } from "../../../core/periods";
import { isA } from "../../../core/reading/pieces";
import type { Customer } from "../../../core/records/customer";
import type { Expense } from "../../../core/records/money";
import type { Quote } from "../../../core/records/quote";
import { agingByCustomer, DEFAULT_CREDIT_DAYS, type ReceivableRow } from "../../../core/statistics";
import { mayOpen, PAGE_CAPS } from "../../../parts/navigation";
import { replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { refusalOf } from "../permissionRefusal";
import { isAbout } from "../query/besideWords";
import { queryField } from "../query/entities";
import { cellText } from "../query/figures";
import { isWord, questionPieces } from "../query/questionPieces";
import type { Asked } from "../query/questionWords.data";
import type { QuerySpec } from "../querySpec";
import { type Fact, tell } from "./fact";

// Customers, suppliers and colleagues: somebody's address, who has paid in advance, who has not come for long.

/** What the next short question goes on with. */
const recordOf = (name: string): QuerySpec => ({
  entity: "customer",
  conds: [{ field: "name", op: "eq", value: name }],
  limit: 1,
  sum: [],
});

/**
 * The values serve twice: as keys of the customer and as field names for queryField, so an entry
 * must be valid for both.
 */
export const FIELDS: Readonly<Partial<Record<Asked, keyof Customer>>> = {
  contact: "contact",
  address: "address",
  remark: "remark",
  discount: "discountRate",
  credit: "creditLimit",
  creditDays: "creditDays",
  taxNo: "taxNo",
  invoiceTitle: "invoiceTitle",
};

/**
 * Makes the answering function for one word, so all plain customer fields share the same lookup,
 * checks and wording.
 */
export function fieldOf(word: Asked) {
  return ({ question, data: { customers }, asker }: Fact): AssistantReply | null => {
    const name = question.names[0]?.meant[0];
    const customer = customers.find((each) => each.name === name);
    const field = queryField("customer", FIELDS[word] ?? "");
    if (!customer || !field) return null;
    // A field can need a right of its own, on top of the one for the customers page that tell
    // checks.
    if (field.needs && !asker.can(field.needs)) {
      return replyWith(refusalOf(field.needs, field.label));
    }
    // The percentage is turned into 折: 85 becomes 8.5 折. A missing rate counts as 100, which gives
    // 10 and is told as 不打折.
    const rate = (customer.discountRate ?? 100) / 10;
    const value =
      word === "discount"
        ? rate < 10
          ? `${rate} 折`
          : "不打折"
        : cellText(field, customer[field.key as keyof Customer]);
    const reply = tell("customers", `「${customer.name}」${field.label}：${value || "没有登记"}`, asker);
    // The record goes along as a query, so a short follow-up question can stay with the same
    // customer.
    return { ...reply, querySpec: recordOf(customer.name) };
  };
}

export function supplierPhone({ question, data: { suppliers }, asker }: Fact) {
  const supplier = suppliers.find(({ name }) => name === question.names[0]?.meant[0]);
  // An empty contact is dropped, while an empty phone is replaced by a note, so the line never
  // ends without an answer.
  const told = supplier && [supplier.contact, supplier.phone || "没有登记电话"].filter(Boolean).join(" ");
  return supplier ? tell("suppliers", `${supplier.name}：${told}`, asker) : null;
}

export function supplierList({ question, data: { suppliers }, asker }: Fact) {
  const isWithPhone = question.about.has("phone");
  // Phones are listed only when they were asked for; otherwise the names alone keep the list
  // short.
  const each = suppliers.map(({ name, contact, phone }) => (isWithPhone ? `${name} ${contact} ${phone}` : name));
  return tell("suppliers", `供货商共 ${suppliers.length} 家${each.length > 0 ? `：${each.join("、")}` : ""}。`, asker);
}

/**
 * Without a name it lists the balances of all customers. With one it tells that customer's balance
 * and, where the question asks for it, the latest movements.
 */
export function prepaidBy({ question, data: { customers, prepays = [], orders }, asker }: Fact): AssistantReply | null {
  const balances = prepayBalances(prepays, orders);
  const name = question.names[0]?.meant[0];
  if (name === undefined) {
    // The biggest balance comes first unless the least is asked for. For 50 and 200 the default
    // gives -1 * (50 - 200) = 150, which puts 200 ahead.
    const sign = question.about.has("least") ? 1 : -1;
    const each = customers
      .map(({ id, name }) => ({ name, balance: balances.get(id) ?? 0 }))
      .filter(({ balance }) => balance !== 0)
      .sort((a, b) => sign * (a.balance - b.balance))
      .map(({ name, balance }) => `${name} ${formatFixed(balance)}`);
    const sum = sumMoney([...balances.values()], (balance) => balance);
    return tell(
      "customers",
      `客户预存余额合计 ${formatFixed(sum)} 元${each.length > 0 ? `：${each.join("、")}` : ""}。`,
      asker,
    );
  }
  const customer = customers.find((each) => each.name === name);
  if (!customer) return null;
  const balance = balances.get(customer.id) ?? 0;
  // 上回充钱是几号, 中间退过多少
  const { about } = question;
  // 退过一回以后还剩多少 asks for what is left.
  const asksMoves = isAbout(about, "when|last|why|times|refund|paid|received|spent !left");
  // The balance alone needs no more than the customers page. The movements behind it need
  // managePrepay, so only questions about those are refused here.
  if (asksMoves && !asker.can("managePrepay")) return replyWith(refusalOf("managePrepay", "预存流水"));
  // These are all orders of the customer, paid or not: the ones settled from the prepaid money are
  // needed for the movements below, and the debt is summed from the same list.
  const open = orders.filter(({ customerId }) => customerId === customer.id);
  // Two sources make up the history: the prepay records themselves, and the orders that used some
  // of the balance.
  const changes = [
    ...prepays
      .filter(({ customerId }) => customerId === customer.id)
      .map((prepay) => ({ date: prepay.date, what: prepayLabel(prepay), amount: prepay.amount })),
    ...open
      .filter((order) => prepaidTotal(order) > 0)
      .map((order) => ({ date: order.businessDate, what: `${order.code} 抵扣`, amount: prepaidTotal(order) })),
  ];
  // Sorting comes before cutting, so the newest movements are the ones that stay.
  const moves = (asksMoves ? changes : [])
    .sort((a, b) => compareTexts(b.date, a.date))
    .slice(0, MOST_MOVES)
    .map(({ date, what, amount }) => `${datePart(date)} ${what} ${formatFixed(amount)} 元`);
  // 预存够不够冲欠款
  const owed =
    about.has("owed") && mayOpen("receivables", asker.can) ? sumMoney(open, (order) => order.unpaidAmount) : 0;
  // The debt is mentioned only if it was asked about, may be seen and is not 0.
  const left = `「${name}」预存余额 ${formatFixed(balance)} 元${owed ? `，欠 ${formatFixed(owed)} 元` : ""}。`;
  // Asked about a refund, the movements are the answer and come first; otherwise the balance does.
  const answer = (about.has("refund") ? [...moves, left] : [left, ...moves]).join("\n");
  return { ...tell("customers", answer, asker), querySpec: recordOf(name) };
}

/**
 * Standing below prepaidBy does no harm, as it is read only when that function is called, after
 * the module has loaded.
 */
const MOST_MOVES = 5;

/** 小李啥时候来上班的 */
export function hiredOn({ question, data: { users = [] }, asker }: Fact): AssistantReply | null {
  const user = users.find(({ name }) => name === question.names[0]?.meant[0]);
  // Somebody hired today gives 0, which is left out just like a missing date, so no 0 天 is shown.
  const days = user?.hiredOn && daysUntil(user.hiredOn, todayDate());
  return user
    ? tell("users", `${user.name}：${user.hiredOn || "没有登记"}入职${days ? `，${days} 天了` : ""}`, asker)
    : null;
}

/** 刘工是哪家公司的 */
export function worksFor({ question: { names }, data: { customers }, asker }: Fact): AssistantReply | null {
  const [name] = names;
  const customer = customers.find((each) => each.name === name?.meant[0]);
  // When the customer's own name holds what was typed, the question already names the company, and
  // repeating it would tell nothing.
  if (!customer || !name || customer.name.includes(name.text)) return null;
  return tell("customers", `${name.text}：${customer.name}，${customer.phone || "没有登记电话"}`, asker);
}

/** 客户里有没有叫东方的, 有姓王的客户吗 */
export function customersCalled({
  question: { names, unread, figures },
  data: { customers },
  asker,
}: Fact): AssistantReply | null {
  // A name that the reader did not recognize still stands among the unread words, so the first of
  // those is tried. That is how a name that is not on file can be answered with "none".
  const said = names[0]?.text ?? unread[0];
  // 王建国叫司机来拿货，付了880
  if (!said || figures.length > 0) return null;
  // The customer's name may hold the text anywhere, but a contact has to begin with it, as a
  // surname does: 王 finds the contact 王建国.
  const found = customers.filter(({ name, contact }) => name.includes(said) || contact?.startsWith(said));
  const list = found.map(({ name, contact }) => (contact ? `${name}（${contact}）` : name)).join("、");
  return tell(
    "customers",
    found.length > 0 ? `有 ${found.length} 个：${list}。` : `客户档案里没有「${said}」。`,
    asker,
  );
}

export function colleagueList({ data: { users = [] }, asker }: Fact): AssistantReply | null {
  // Owners are not counted, nor is anyone marked inactive. A missing mark counts as active.
  const names = users.filter(({ role, active }) => role === "staff" && active !== false).map(({ name }) => name);
  return tell("users", `员工有 ${names.length} 个${names.length > 0 ? `：${names.join("、")}` : ""}。`, asker);
}

export function colleaguePhone({ question, data: { users = [] }, asker }: Fact): AssistantReply | null {
  const user = users.find(({ name }) => name === question.names[0]?.meant[0]);
  return user ? tell("users", `${user.name}：${user.phone || "没有登记电话"}`, asker) : null;
}

/** Who owes more than is agreed, or for longer; or whether the one who is named does. */
export const lateOrMuch =
  (isLate: boolean) =>
  ({ question: { names, days }, data: { customers, orders }, asker }: Fact): AssistantReply | null => {
    const [named] = names;
    // 这个月哪家超额度了 asks how it stands now, and of another month nobody knows.
    if (days.some(({ to }) => to < todayDate())) return null;
    // A question about limits also needs the right of the credit limit field, if that has one. A
    // question about lateness shows no limit and needs viewReceivables alone.
    const needs = isLate ? undefined : queryField("customer", "creditLimit")?.needs;
    const missing = (["viewReceivables", ...(needs ? [needs] : [])] as const).find((cap) => !asker.can(cap));
    if (missing) return replyWith(refusalOf(missing, isLate ? "账期" : "信用额度"));
    const beyond = ({ total, creditLimit }: ReceivableRow) => total - creditLimit;
    // For limits, whoever is furthest beyond comes first. For lateness the comparison gives 0
    // throughout, and as sorting is stable the order of agingByCustomer is kept.
    const rows = agingByCustomer(orders, customers).sort((a, b) => (isLate ? 0 : beyond(b) - beyond(a)));
    // With a name it goes through the customers, not the rows, so somebody who owes nothing still
    // gets an answer, with zeros. Without one the rows are enough.
    const told = (named ? customers : rows).flatMap(({ name }) => {
      const { total = 0, overdue = 0, overLimit = false, maxDays = 0 } = rows.find((row) => row.name === name) ?? {};
      const customer = customers.find((each) => each.name === name);
      // Named customers are told of whether or not they are late or over the limit. Without names
      // only those who are remain.
      if (named ? names.every(({ meant }) => meant[0] !== name) : !(isLate ? overdue > 0 : overLimit)) return [];
      const owed = `「${name}」欠 ${formatFixed(total)} 元`;
      if (isLate) {
        const late = overdue > 0 ? `过了账期的 ${formatFixed(overdue)} 元，最早一笔 ${maxDays} 天` : "没有过账期的";
        return [`${owed}，${late}（账期 ${customer?.creditDays ?? DEFAULT_CREDIT_DAYS} 天）`];
      }
      // A limit of 0 means that none was set, so there is nothing to compare the debt with.
      const limit = customer?.creditLimit ?? 0;
      if (limit <= 0) return [`「${name}」没有设信用额度，欠 ${formatFixed(total)} 元`];
      // The words carry the sign: a limit of 5000 and a debt of 6200 give 超了 1200, a debt of 3000
      // gives 还能赊 2000.
      const left = formatFixed(Math.abs(limit - total));
      return [`${owed}，额度 ${formatFixed(limit)} 元，${overLimit ? `超了 ${left} 元` : `还能赊 ${left} 元`}`];
    });
    const nobody = isLate ? "没有过了账期的欠款。" : "没有客户的欠款超过信用额度。";
    return replyWith(told.join("\n") || nobody, { route: "receivables" });
  };

/** 何姐说她上礼拜转过钱，收到没: what came in on these days, whenever the orders were made. */
export function receiptsOn({ question: { names, days }, data: { orders }, asker }: Fact): AssistantReply | null {
  const [name = ""] = names[0]?.meant ?? [];
  // Only the first period counts, and without one there is no answer.
  const [period] = days;
  if (!period) return null;
  // The dates of the payments decide, not those of the orders. Both ends of the period count, and
  // the time of day is cut off first, as a payment late on the last day would otherwise fall
  // outside.
  const receipts = orders
    .filter(({ customerName }) => customerName === name)
    .flatMap((order) => settledWithPrepaid(order))
    .filter(({ date }) => period.from <= datePart(date) && datePart(date) <= period.to)
    .map(({ date, amount }) => `${datePart(date)} ${formatFixed(amount)} 元`);
  const when = period.from === period.to ? period.from : `${period.from} ~ ${period.to}`;
  const told = receipts.length > 0 ? `收到 ${receipts.join("，")}` : "没有收款记录";
  return tell("orders", `「${name}」${when} ${told}。`, asker);
}

/** All that the shop has yet to pay: goods, and what else was booked as unpaid. Of suppliers, what is no rent and no wage. */
export function toPay({ question, data: { purchases, expenses, suppliers }, asker }: Fact): AssistantReply | null {
  const ofSuppliers = isAbout(question.about, "supplier|suppliers");
  // An expense is a supplier's if it is linked to one, is for 办公耗材, or is paid to somebody with a
  // supplier's name.
  const isTheirs = ({ payee, supplierId, category }: Expense) =>
    supplierId !== "" || category === "办公耗材" || suppliers.some(({ name }) => name === payee);
  // An expense without a payee goes by its category, both when names are matched and in the list.
  const nameOf = ({ payee, category }: Expense) => payee || category;
  // 进货的，水电的，都算上
  const isCategory = isA("category");
  // What was named is split into categories and people, because they are matched against different
  // fields. Without any of a kind, that kind sets no limit.
  const categories = question.names.filter(isCategory).flatMap(({ meant }) => meant);
  const names = question.names.filter((name) => !isCategory(name)).flatMap(({ meant }) => meant);
  const isMeant = (name: string) => names.length === 0 || names.includes(name);
  // Only an explicit false is unpaid; an expense that says nothing about it is taken as paid.
  const others = expenses.filter(
    (each) =>
      each.settled === false &&
      isMeant(nameOf(each)) &&
      (categories.length === 0 || categories.includes(each.category)) &&
      (!ofSuppliers || isTheirs(each)),
  );
  // Where they are owed for purchases alone, the list of those tells more.
  if (ofSuppliers && others.length === 0) return null;
  // The total mixes purchases and expenses, so both pages must be open to the asker. Half a sum
  // would look like the whole.
  for (const page of ["purchases", "expenses"] as const) {
    const cap = PAGE_CAPS[page];
    if (cap && !mayOpen(page, asker.can)) return replyWith(refusalOf(cap, PAGE_TITLES[page]));
  }
  // Categories narrow the expenses only. Unpaid purchases are counted beside them, unless the
  // question names somebody else.
  const open = purchases.filter(({ unpaidAmount, supplierName }) => unpaidAmount > 0 && isMeant(supplierName));
  const goods = sumMoney(open, ({ unpaidAmount }) => unpaidAmount);
  const other = sumMoney(others, ({ amount }) => amount);
  // One line for each name: 300 for a purchase and 200 for an expense under the same name become
  // 500. The map keeps the order of first mention, with purchases ahead.
  const owed = new Map<string, number>();
  for (const [name, amount] of [
    ...open.map(({ supplierName, unpaidAmount }) => [supplierName, unpaidAmount] as const),
    ...others.map((each) => [nameOf(each), each.amount] as const),
  ])
    owed.set(name, roundMoney((owed.get(name) ?? 0) + amount));
  const each = [...owed].map(([name, amount]) => `\n${name} ${formatFixed(amount)}`).join("");
  return replyWith(
    `还要付 ${formatFixed(goods + other)} 元：进货单上 ${formatFixed(goods)} 元，${categories.join("、") || "日常支出里"} ${formatFixed(other)} 元。${each}`,
    { route: "purchases" },
  );
}

/** Who has not come for so long: in the days that are named, else for a month. 去年来过今年没来的 came before, 上个月没来这个月来了 later. */
export function absentSince({
  question: {
    about,
    days,
    unread,
    names: [customer],
  },
  sentence,
  data: { customers, orders },
  asker,
}: Fact): AssistantReply | null {
  if (unread.length > 0) return null;
  const pieces = questionPieces(sentence);
  const place = pieces.findIndex(isWord("absent"));
  // The last time said before 没来 is the one of the absence: 今年 in 去年来过今年没来, but 上个月 in 上个月没来这个月来了.
  const time = pieces.slice(0, place).filter(isA("period", "day")).at(-1);
  // The first that exists is taken: the period with those words, else the one that starts latest,
  // else the last 30 days.
  const [told = { from: addDays(todayDate(), -30), to: todayDate(), words: "" }] = [
    ...days.filter(({ words }) => words === time?.text),
    ...[...days].sort((a, b) => compareTexts(b.from, a.from)),
  ];
  // 超过半年没来: since then, and not before.
  const isSince = /(?:超过|多于|以上)$/.test(told.words);
  // For 超过半年没来 the period that was read lies in the past, so the absence begins on the day after
  // its end and lasts until today.
  const lately = isSince ? { ...told, from: addDays(told.to, 1), to: todayDate() } : told;
  // Compared as objects, so this is another period of the question, the one in which they did
  // come. With the default 30 days there is none.
  const other = days.find((each) => each !== told);
  const visits = new Map<string, string[]>();
  for (const { customerId, businessDate } of orders)
    visits.set(customerId, [...(visits.get(customerId) ?? []), datePart(businessDate)]);
  // Sorts the stored list in place, which cameIn does not mind, as it looks at each day on its
  // own. Customers without orders give an empty text.
  const lastVisit = (id: string) => (visits.get(id) ?? []).sort(compareTexts).at(-1) ?? "";
  // Both ends count. A customer without orders gives undefined, which counts as not having come.
  const cameIn = (id: string, { from, to }: DayBounds) => visits.get(id)?.some((day) => from <= day && day <= to);
  const named = customers.find(({ name }) => name === customer?.meant[0]);
  if (named) {
    const last = lastVisit(named.id);
    const ago = last && daysUntil(last, todayDate());
    // Whether they came is said only if days were named; otherwise the last visit is the whole
    // answer.
    const when = days.length > 0 ? `${lately.words}${cameIn(named.id, lately) ? "来过" : "没来过"}，` : "";
    return tell("customers", `「${named.name}」${when}${last ? `上次来是 ${last}，${ago} 天前` : "还没来过"}。`, asker);
  }
  // Inactive customers are not missed. With a second period only those who came in it are listed,
  // which leaves out the ones who never came at all.
  const absent = customers
    .filter(({ id, active }) => active !== false && !cameIn(id, lately) && (!other || cameIn(id, other)))
    .map(({ id, name }) => ({ name, last: lastVisit(id) }))
    .sort((a, b) => compareTexts(b.last, a.last) * (about.has("longest") ? -1 : 1));
  const names = absent.map(({ name, last }) => `${name}（${last ? `上次 ${last}` : "还没来过"}）`);
  // A period that is over is shown with both ends; one that reaches today is told as 以来.
  const when = lately.to < todayDate() ? `${lately.from} ~ ${lately.to} ` : `${lately.from} 以来`;
  return tell(
    "customers",
    `${other ? `${other.words}来过，` : ""}${when}没来过的客户有 ${absent.length} 家${names.length > 0 ? `：${names.join("、")}` : ""}。`,
    asker,
  );
}

/** 那份报价过期了没 */
export function quoteExpires({ question: { names, unread }, data: { quotes }, asker }: Fact): AssistantReply | null {
  // Both checks pass when there is nothing to check, so a question without a name or title means
  // all quotes. Unread words are looked for in the title, and each has to be there.
  const isMeant = ({ customerName, title }: Quote) =>
    names.every(({ meant }) => meant.includes(customerName)) && unread.every((word) => title.includes(word));
  const told = quotes.filter(isMeant).map(({ customerName, title, validUntil }) => {
    // A quote that ends today is still valid, as only an earlier day counts as over.
    const isOver = datePart(validUntil) < todayDate();
    return `${customerName}「${title}」：有效期到 ${datePart(validUntil)}，${isOver ? "已过期" : "还没过期"}`;
  });
  return told.length > 0 ? tell("quotes", told.slice(0, 5).join("\n"), asker) : null;
}
