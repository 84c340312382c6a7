/*
 * Answers when, how often and how much one customer or supplier paid, from the single payments.
 * answerPaidWhen reads the question, checks the asker's rights, collects the moves of money,
 * merges those made in one go, and filters them by day and sum before it words the reply. Positive
 * amounts are payments and negative ones refunds. A null result leaves the question unanswered
 * here, whereas an empty list of moves means that nothing was paid.
 */
import { formatMoney, roundMoney, sumMoney } from "../../core/basics/numbers";
import { customerNameNow } from "../../core/customers";
import { SUM_RIGHTS } from "../../core/figureRights";
import { type MovedMoney, moneyMoves, movesNoMoney, settledWithPrepaid } from "../../core/payments";
import { isWithin } from "../../core/periods";
import { purchasePayments } from "../../core/purchasing";
import type { Sentence } from "../../core/reading/readSentence";
import type { Order } from "../../core/records/order";
import { MONEY_EPSILON } from "../../core/vocabulary";
import { replyWith } from "./aiAnswers";
import type { QueryData } from "./askOptions";
import type { AssistantReply } from "./assistantReply";
import { isAbout } from "./query/besideWords";
import { readQuestion } from "./query/question";
import type { ShopQuestion } from "./shopQuestion";

const SHOWN = 10;

/** One sum that settled several orders counts once. */
function inOneGo(moved: readonly MovedMoney[]): MovedMoney[] {
  const sums = new Map<string, MovedMoney>();
  for (const [place, each] of moved.entries()) {
    // Without a creation time nothing proves that two sums belong together, so the place in the
    // list keeps them apart.
    const key = each.createdAt ? `${each.date} ${each.createdAt} ${each.payMethod}` : `${place}`;
    // Rounding after each addition keeps float residue out of the exact comparison with the asked
    // sum later.
    const amount = roundMoney(each.amount + (sums.get(key)?.amount ?? 0));
    sums.set(key, { ...each, amount });
  }
  // Newest first: the last payment and the cut to SHOWN both rely on this order.
  return [...sums.values()].sort((a, b) => b.date.localeCompare(a.date));
}

/** Where each order was paid at once, on its own day, the list of orders tells the same and more. */
function customerPayments(name: string, isCounted: boolean, { orders, customers }: QueryData): MovedMoney[] | null {
  const own = orders.filter((order) => customerNameNow(customers, order) === name);
  const isPlain = (order: Order) => {
    const [first, second] = moneyMoves(order);
    return !second && (!first || order.businessDate.startsWith(first.date));
  };
  // When payments are counted, an unpaid order needs an answer of its own even if all the others
  // are plain.
  const isOneUnpaid = isCounted && own.some((order) => settledWithPrepaid(order).length === 0);
  // A name without orders also ends in null, since `every` holds for an empty list.
  return own.every(isPlain) && !isOneUnpaid ? null : own.flatMap(moneyMoves);
}

/** Nothing of whom no goods were bought from: what they got are expenses. */
function supplierPayments(name: string, { purchases, suppliers }: QueryData): MovedMoney[] | null {
  const ids = suppliers.flatMap((supplier) => (supplier.name === name ? [supplier.id] : []));
  // The id finds purchases whose paper shows a former name; the name finds those whose id is not
  // among the suppliers.
  const own = purchases.filter(({ supplierId, supplierName }) => ids.includes(supplierId) || supplierName === name);
  const paid = own.flatMap((purchase) =>
    purchasePayments(purchase).map((payment) => ({ ...payment, date: payment.date ?? purchase.date })),
  );
  return own.length > 0 ? paid : null;
}

/** 华兴装饰今天付钱了吗 */
const asksIfPaid = ({ typed }: Sentence) =>
  /[付给还转打汇](?:过?[钱款])?(?:了|过)?(?:没有?|吗)|有没有[付给还转打汇]/.test(typed);

/** 老李广告什么时候付的100, 春风幼儿园今天付了几次钱, 最近一次给得力纸业付款是哪天: the payments themselves. */
export function answerPaidWhen({
  sentence,
  data,
  asker,
}: Pick<ShopQuestion, "sentence" | "data" | "asker">): AssistantReply | null {
  const { about, names, goods, days, limit } = readQuestion(sentence);
  // A second meaning makes it unclear whose payments are asked for, so the question is given up
  // below.
  const [name, other] = names.flatMap(({ meant }) => meant);
  const has = (...words: Parameters<typeof about.has>[0][]) => words.some((word) => about.has(word));
  const isPaidAtAll = asksIfPaid(sentence) && isAbout(about, "customer period !orders");
  const isAsked = isPaidAtAll || (has("when", "times", "much", "yuan") && has("paid", "received") && !has("owed"));
  if (!isAsked || name === undefined || other || goods.length > 0) return null;
  const isLast = about.has("last");
  // False stands for a missing right or an unknown party, null for nothing to tell; both end the
  // answer, while an empty list goes on.
  const moved = has("customer")
    ? asker.can(SUM_RIGHTS.received) && customerPayments(name, has("last", "times"), data)
    : has("supplier") && asker.can("viewPurchases") && supplierPayments(name, data);
  // How the orders of those days stand is told with them.
  const isOrdered = (order: Order) =>
    customerNameNow(data.customers, order) === name && days.some((range) => isWithin(range, order.businessDate));
  if (!moved || (isPaidAtAll && data.orders.some(isOrdered))) return null;
  const [said] = sentence.pieces.flatMap((piece) =>
    piece.kind === "number" || piece.kind === "money" ? [piece.value] : [],
  );
  // A plain number counts as the asked sum only where the question sets no limit.
  const sum = limit?.op === "eq" ? Number(limit.value) : limit ? undefined : said;
  // Merging comes before filtering, so a question about 250 finds 200 + 50 paid at once. Sums that
  // cancel out to nothing are dropped.
  const all = inOneGo(moved).filter(
    ({ date, amount }) =>
      Math.abs(amount) > MONEY_EPSILON &&
      (days.length === 0 || days.some((range) => isWithin(range, date))) &&
      (sum === undefined || amount === sum),
  );
  const party = has("customer") ? `「${name}」` : `给「${name}」`;
  const paid = all.filter(({ amount }) => amount > 0);
  const none = isPaidAtAll ? `${days.map(({ words }) => words).join("、")}没有付钱` : "还没有付过钱";
  // If money did move but none of it fits the asked day or sum, 还没有付过钱 would be untrue, so null is
  // returned.
  if (paid.length === 0)
    return isPaidAtAll || moved.length === 0 ? replyWith(`${party}${none}。`, { asked: sentence.typed }) : null;
  // The sign is dropped because the wording already says 退回 or 退款.
  const total = (some: readonly MovedMoney[]) => formatMoney(Math.abs(sumMoney(some, ({ amount }) => amount)));
  const back = all.filter(({ amount }) => amount < 0);
  const head = isLast
    ? `${party}最近一次付款：`
    : `${party}付了 ${paid.length} 次，一共 ${total(paid)} 元${back.length > 0 ? `；退回 ${total(back)} 元` : ""}。`;
  // The last payment comes from `paid`, so a newer refund cannot take its place; the full list
  // shows refunds too.
  const shown = isLast ? paid.slice(0, 1) : all.slice(0, SHOWN);
  // Of what was brought over from older books nobody knows the way.
  const wayOf = ({ payMethod }: MovedMoney) => (movesNoMoney(payMethod) ? "" : `${payMethod} `);
  const lines = shown.map((each) => `${each.date} ${each.amount < 0 ? "退款 " : ""}${wayOf(each)}${total([each])} 元`);
  // With 13 sums, 10 are listed and the line tells of 3 more, refunds included.
  const rest = !isLast && all.length > SHOWN ? [`更早的还有 ${all.length - SHOWN} 次。`] : [];
  return replyWith([head, ...lines, ...rest].join("\n"), { asked: sentence.typed });
}
