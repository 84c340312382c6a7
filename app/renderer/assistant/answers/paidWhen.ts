import { formatMoney, sumMoney } from "../../core/basics/numbers";
import { customerNameNow } from "../../core/customers";
import { SUM_RIGHTS } from "../../core/figureRights";
import { settledWithPrepaid } from "../../core/payments";
import { isWithin } from "../../core/periods";
import type { Order } from "../../core/records/order";
import { replyWith } from "./aiAnswers";
import type { AssistantReply } from "./assistantReply";
import { readQuestion } from "./query/question";
import type { ShopQuestion } from "./shopQuestion";

const SHOWN = 10;

/** What came in for the orders; one sum that settled several of them counts once. */
function paymentsOf(orders: readonly Order[]) {
  const payments = new Map<string, { date: string; amount: number; payMethod: string }>();
  for (const { id, date, createdAt, amount, payMethod } of orders.flatMap(settledWithPrepaid)) {
    const key = createdAt ? `${date} ${createdAt} ${payMethod}` : id;
    const before = payments.get(key)?.amount ?? 0;
    payments.set(key, { date, payMethod, amount: sumMoney([before, amount], (each) => each) });
  }
  return [...payments.values()].sort((a, b) => b.date.localeCompare(a.date));
}

/**
 * 老李广告什么时候付的100, 春风幼儿园今天付了几次钱: the payments themselves. Where each order was paid at once, on its own day, the
 * list of orders tells the same and more.
 */
export function answerPaidWhen({ sentence, data, asker }: ShopQuestion): AssistantReply | null {
  const { about, names, goods, days, limit } = readQuestion(sentence);
  const [name, other] = names.flatMap(({ meant }) => meant);
  const has = (...words: Parameters<typeof about.has>[0][]) => words.some((word) => about.has(word));
  const isAsked = has("when", "times", "much", "yuan") && has("paid", "received") && !has("owed");
  const isOfCustomer = about.has("customer") && name !== undefined && !other;
  if (!isAsked || !isOfCustomer || goods.length > 0 || !asker.can(SUM_RIGHTS.received)) return null;
  const orders = data.orders.filter((order) => customerNameNow(data.customers, order) === name);
  const isPlain = (order: Order) => {
    const [first, second] = settledWithPrepaid(order);
    return !second && (!first || order.businessDate.startsWith(first.date));
  };
  const isOneUnpaid = about.has("last") && orders.some((order) => settledWithPrepaid(order).length === 0);
  if ((orders.every(isPlain) && !isOneUnpaid) || orders.some(({ refunds }) => refunds?.length)) return null;
  const [said] = sentence.pieces.flatMap((piece) =>
    piece.kind === "number" || piece.kind === "money" ? [piece.value] : [],
  );
  const sum = limit?.op === "eq" ? Number(limit.value) : limit ? undefined : said;
  const all = paymentsOf(orders).filter(
    ({ date, amount }) =>
      (days.length === 0 || days.some((range) => isWithin(range, date))) && (sum === undefined || amount === sum),
  );
  if (all.length === 0) return null;
  const lines = all.slice(0, about.has("last") ? 1 : SHOWN);
  const total = `「${name}」付了 ${all.length} 次，一共 ${formatMoney(sumMoney(all, ({ amount }) => amount))} 元。`;
  const rest = all.length > lines.length && !about.has("last") ? [`更早的还有 ${all.length - lines.length} 次。`] : [];
  const told = lines.map(({ date, amount, payMethod }) => `${date} ${payMethod} ${formatMoney(amount)} 元`);
  return replyWith([...(about.has("last") ? [`「${name}」最近一次付款：`] : [total]), ...told, ...rest].join("\n"));
}
