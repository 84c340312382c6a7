import { datePart } from "../../../core/basics/dates";
import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { findDefaultAccountId } from "../../../core/cashFlow";
import { SUM_RIGHTS } from "../../../core/figureRights";
import { isUnpaid } from "../../../core/orderMath";
import { isWithin } from "../../../core/periods";
import { isA, type Piece } from "../../../core/reading/pieces";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { replyWith } from "../aiAnswers";
import type { AssistantReply } from "../assistantReply";
import { localHelpAnswer } from "../help/localHelp";
import { payMethodFromText } from "../payments/payMethodText";
import { buildPaymentDraft } from "../payments/paymentDraft";
import { listedOrders } from "../query/checkedQuery";
import { customerNameOf } from "../query/queryRows";
import { asNew, readClause, toldDay } from "../records/readRecord";
import type { ShopQuestion } from "../shopQuestion";
import { findMoneyWay, type MoneyWay, unknownPayer, whoGave } from "./moneyWay";
import { findAmount } from "./spendingText";

// Money that the shop did not spend, as a sentence tells of it. What a customer paid for orders becomes a card. For the rest
// the pages have the steps, and these are told with all that the sentence says.

/** Where the help tells how it is booked. */
const HOW_TO_BOOK: Readonly<Record<Exclude<MoneyWay, "spent">, string>> = {
  "topped up": "怎么充值预存款？",
  "used up": "用客户的预存款抵这张单怎么弄？",
  received: "收钱在哪登记？",
  "given back": "客户要退钱怎么弄？",
  earned: "卖废纸、废料的钱在哪记？",
  "stocked up": "怎么进货、录进货单？",
  "moved over": "自己的钱从一个账户转到另一个怎么记？",
};
const PREPAID_BACK = "客户的预存款要退怎么弄？";
const NO_ORDER = "不是客户付的单子钱（利息、退回的押金、借用费），到「其他收入」点「记一笔收入」。";

const yuan = (amount: number) => `${formatFixed(amount)} 元`;

/** The steps with what they leave open: 找到「启明小学」, 金额填 500.00. */
function tellSteps(way: Exclude<MoneyWay, "spent">, { sentence, data }: ShopQuestion, name: string): AssistantReply {
  const { typed, shop } = sentence;
  const isPrepaid = way === "given back" && /预存|储值|[存充]的/.test(typed);
  const help = localHelpAnswer(isPrepaid ? PREPAID_BACK : HOW_TO_BOOK[way], "");
  const amount = findAmount(asNew(readClause(typed, shop)).pieces);
  const accountId = findDefaultAccountId(payMethodFromText(typed), data.accounts);
  const account = data.accounts.find(({ id }) => id === accountId)?.name;
  const told: readonly (readonly [open: string, said: string | number | false | undefined | null])[] = [
    ["这位客户", name && `「${name}」`],
    ["那张单", name && `「${name}」的那张单`],
    ["填金额", amount && `金额填 ${formatFixed(amount)}`],
    ["选资金账户", account && `资金账户选「${account}」`],
  ];
  const answer = told.reduce((text, [open, said]) => (said ? text.replace(open, String(said)) : text), help.answer);
  const filters =
    help.route === "orders" ? { customer: name, only: true as const } : { search: name, only: true as const };
  return { ...help, answer, ...(name && { filters }) };
}

/** 昨天台历的钱 and 去年那笔尾款 tell when the work was done, and not when it was paid. */
function daysOfWork(pieces: readonly Piece[]) {
  const place = pieces.findIndex((piece, at) => {
    const next = pieces[at + 1];
    return isA("day", "period")(piece) && next && (next.kind === "goods" || /^[的那这]/.test(next.text));
  });
  return pieces[place];
}

/** The orders that the sentence means, all where it tells nothing of them. */
function ordersMeant(orders: readonly Order[], pieces: readonly Piece[]): readonly Order[] {
  const goods = pieces.filter(isA("goods"));
  const days = daysOfWork(pieces);
  const isMeant = ({ items, businessDate }: Order) =>
    goods.every(({ word }) => items.some(({ name }) => name.includes(word))) &&
    !(days && "range" in days && days.range && !isWithin(days.range, datePart(businessDate)));
  const meant = orders.filter(isMeant);
  return meant.length > 0 ? meant : orders;
}

/** The card of the payment. It books one order at a time, and the answer says so where the money is for several. */
function answerPayment({ sentence, data, asker }: ShopQuestion, name: string): AssistantReply {
  const { typed, pieces } = sentence;
  if (!asker.canWrite) return replyWith("账本现在是只读的，不能登记收款。");
  const customerById = new Map(data.customers.map((customer) => [customer.id, customer]));
  const open = listedOrders(asker, data.orders)
    .filter((order) => isUnpaid(order) && customerNameOf(order, customerById.get(order.customerId)) === name)
    .sort((a, b) => a.businessDate.localeCompare(b.businessDate));
  if (open.length === 0) {
    return replyWith(
      `「${name}」没有未结的单，所以没有拟收款。预先付的钱到「客户档案」点「预存」；单子还没开的，开单时填「已收金额」。`,
      { route: "customers", filters: { search: name, only: true } },
    );
  }

  const meant = ordersMeant(open, pieces);
  const [oldest, other] = meant;
  const owed = roundMoney(meant.reduce((sum, { unpaidAmount }) => sum + unpaidAmount, 0));
  const isAll = /清|全|都|所有/.test(typed) && (!other || asker.can(SUM_RIGHTS.unpaid));
  // 付了一半 tells no sum.
  const told = pieces.some(isA("rate")) ? null : findAmount(pieces);
  const amount = told ?? (isAll ? owed : 0);
  const fitting = meant.filter(({ unpaidAmount }) => Math.abs(unpaidAmount - amount) <= MONEY_EPSILON);
  const isForSeveral = other && fitting.length === 0 && meant.every(({ unpaidAmount }) => unpaidAmount < amount);
  const chosen = other && !isForSeveral ? (fitting.length === 1 ? fitting[0] : undefined) : oldest;

  const payMethod = payMethodFromText(typed);
  const draft = buildPaymentDraft(
    {
      ...{
        amount: isForSeveral && oldest ? oldest.unpaidAmount : amount,
        payMethod,
        payerName: name,
        note: typed,
        refNo: "",
      },
      date: toldDay(pieces.filter((piece) => piece !== daysOfWork(pieces))) ?? "",
    },
    { accounts: data.accounts, orders: isForSeveral && oldest ? [oldest] : open },
    "local",
  );
  const paymentDraft = {
    ...draft,
    selectedOrderId: chosen?.id ?? "",
    ...(!payMethod && { unsure: ["payMethod" as const] }),
  };
  const paid = `「${name}」付了${amount > 0 ? ` ${yuan(amount)}` : "钱，没说多少"}`;
  const order = chosen && `${chosen.code}（未结 ${yuan(chosen.unpaidAmount)}）`;
  if (!isForSeveral || !oldest) {
    const whichOne = order ? `记到 ${order}` : `未结的单有 ${open.length} 张，请选是哪一张`;
    return replyWith(`${paid}，${whichOne}。核对无误后点「确认收款」才写入。`, { paymentDraft });
  }
  const rest = yuan(roundMoney(amount - oldest.unpaidAmount));
  return replyWith(
    `${paid}，不止一张单的钱。卡上一次登记一张：先登记最早的 ${order}，再登记剩下的 ${rest}；也可以到「账目单据」逐张点「收款」。`,
    {
      ...{ paymentDraft, route: "orders", hint: "收款", filters: { customer: name, only: true } },
      followups: [`${name}${payMethod}付了${rest.replace(" ", "")}`],
    },
  );
}

/** What becomes of money that came in, went back or stayed with the shop. */
export function answerOtherMoney(question: ShopQuestion): AssistantReply | null {
  const { pieces, typed } = question.sentence;
  const way = findMoneyWay(pieces);
  if (!way || way === "spent") return null;
  const named = pieces.filter(isA("customer"));
  const [customer] = [...named].sort((a, b) => a.meant.length - b.meant.length);
  if (customer && customer.meant.length > 1) {
    const { text, meant } = customer;
    return replyWith(`「${text}」有 ${meant.length} 个：${meant.join("、")}。是哪一个？`, {
      followups: meant.slice(0, 4).map((each) => typed.replace(text, () => each)),
    });
  }
  const [name = ""] = customer?.meant ?? [];
  if (way === "received" && name) return answerPayment(question, name);
  const steps = tellSteps(way, question, name);
  if (way !== "received") return steps;
  const payer = whoGave(pieces) ?? unknownPayer(pieces);
  const found = payer ? `客户档案里没有「${payer}」。` : "没说是哪位客户付的。";
  return { ...steps, answer: `${found}${steps.answer}${NO_ORDER}` };
}
