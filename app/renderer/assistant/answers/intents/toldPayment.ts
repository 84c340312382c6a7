import { formatFixed, roundMoney } from "../../../core/basics/numbers";
import { compareTexts } from "../../../core/basics/texts";
import { customerNameNow } from "../../../core/customers";
import { SUM_RIGHTS } from "../../../core/figureRights";
import { isUnpaid } from "../../../core/orderMath";
import { leftOutText } from "../../../core/reading/leftOver";
import { payMethodFromText } from "../../../core/reading/payMethodText";
import { isA } from "../../../core/reading/pieces";
import type { Money } from "../../../core/records/common";
import type { Order } from "../../../core/records/order";
import { MONEY_EPSILON } from "../../../core/vocabulary";
import { replyWith } from "../aiAnswers";
import type { AssistantReply, PaymentDraft } from "../assistantReply";
import { findDaysOfWork, ordersMeant } from "../payments/ordersMeant";
import { buildPaymentDraft } from "../payments/paymentDraft";
import { toCandidate } from "../payments/paymentMatches";
import { listedOrders } from "../query/checkedQuery";
import { toldDay } from "../records/readRecord";
import type { ShopQuestion } from "../shopQuestion";
import { amountsIn, findAmount, isPaidLater, tellsAmount } from "./spendingText";

// The card of a payment that a sentence tells of: 启明小学还了500，微信转的.

/** The customer's orders, the oldest first, as far as the user who asks may see them. */
export function ordersOf(name: string, { data, asker }: ShopQuestion): readonly Order[] {
  return listedOrders(asker, data.orders)
    .filter((order) => customerNameNow(data.customers, order) === name)
    .sort((a, b) => compareTexts(a.businessDate, b.businessDate));
}

/** 先抵最早那几张, and 先还一点 of all that is owed. */
const OLDEST_FIRST = /最[早老]|老账|旧账|从[前头]|先[还付给结抵]上?一?(?:点|些|部分)/;

/** The order that the money is for, unless only the user can tell, and what it leaves for the others. */
function chooseOrder(
  orders: readonly Order[],
  amount: Money,
  isOldest: boolean,
): { order?: Order | undefined; rest: Money } {
  const [oldest, other] = orders;
  const [fitting, another] = orders.filter(({ unpaidAmount }) => Math.abs(unpaidAmount - amount) <= MONEY_EPSILON);
  if (!oldest || !other) return { order: oldest, rest: 0 };
  if (fitting) return { order: another ? undefined : fitting, rest: 0 };
  const isForSeveral = orders.every(({ unpaidAmount }) => unpaidAmount < amount);
  return isForSeveral || (isOldest && amount > 0)
    ? { order: oldest, rest: roundMoney(Math.max(0, amount - oldest.unpaidAmount)) }
    : { rest: 0 };
}

const LET_GO = /^(?:就|都)?(?:不要|抹|免)/;

/** Stands in front of the sentence on the card. */
export const PAYMENT_NOTE = "原话：";

const yuan = (amount: Money) => `${formatFixed(amount)} 元`;

/** Money for several orders is shared out under the receivables. Whoever may not open them books one order at a time. */
export function answerPayment(question: ShopQuestion, name: string): AssistantReply {
  const { sentence, data, asker } = question;
  const { typed, pieces } = sentence;
  if (!asker.canWrite) return replyWith("账本现在是只读的，不能登记收款。");
  if (isPaidLater(pieces))
    return replyWith(`「${name}」的这笔钱还没到，所以没有拟收款。收到了再说一声，比如「${name}付了500」。`);
  const open = ordersOf(name, question).filter(isUnpaid);
  // 招牌先付了定金200 is for no order that lacks it.
  const ordered = /[定订押]金/.test(typed) ? pieces.filter(isA("goods")) : [];
  const isOther = ({ items }: Order) => !ordered.some(({ word }) => items.some((item) => item.name.includes(word)));
  // Orders that the owner has approved are closed to staff, and may well be unpaid.
  if (open.length === 0 && asker.user?.role !== "owner") {
    return replyWith(`你能收款的单里，没有「${name}」的未结单。已经审核的单，请店长登记收款。`);
  }
  const isAhead = /没开单?(?:$|[,，])/.test(typed) || (ordered.length > 0 && open.every(isOther));
  if (open.length === 0 || isAhead) {
    return replyWith(
      `${isAhead ? "单子还没开" : `「${name}」没有未结的单`}，所以没有拟收款。预先付的钱到「客户档案」点「预存」；单子还没开的，开单时填「已收金额」。`,
      { route: "customers", filters: { search: name, only: true } },
    );
  }

  const meant = ordersMeant(open, pieces);
  const owed = roundMoney(meant.reduce((sum, { unpaidAmount }) => sum + unpaidAmount, 0));
  // 付了一半 tells no sum, and 那单结了 all that was owed for it.
  const isPart = pieces.some(isA("rate")) || /部分|先/.test(typed);
  const isAll =
    meant.length === 1
      ? !isPart
      : /清|全|都|所有|^(?!.*上[次回]).*一[起并块]/.test(typed) && asker.can(SUM_RIGHTS.unpaid);
  // 给了850，30不要了
  const paidFor = pieces.filter((_, place) => !LET_GO.test(pieces[place + 1]?.text ?? ""));
  // 先还一半，1718; but of 1718还了一半 the half is open.
  const sum = findAmount(paidFor.slice(paidFor.findIndex(isA("rate")) + 1));
  // 台历款是八百八，他付了五百; 一共2012，刚付了1000
  const [now, another] = paidFor.filter(isA("money")).filter(({ role }) => role === "paid");
  const others = amountsIn(paidFor).filter(({ piece }) => piece !== now);
  const isOfWhole =
    now && !another && others.length > 0 && others.every(({ piece, value }) => piece.at < now.at && value > now.value);
  const told = isOfWhole ? now.value : sum;
  // Of 八百八，抹三十 nobody can tell that all was paid.
  const isOpen = told === null && !pieces.some(isA("rate")) && tellsAmount(paidFor);
  const amount = told ?? (isAll && !isOpen ? owed : 0);
  const { order, rest } = chooseOrder(meant, amount, OLDEST_FIRST.test(typed));

  const payMethod = payMethodFromText(typed);
  const date = toldDay(pieces.filter((piece) => piece !== findDaysOfWork(pieces))) ?? "";
  const findings = {
    amount: roundMoney(amount - rest),
    date,
    payMethod,
    payerName: name,
    note: PAYMENT_NOTE + typed,
    refNo: "",
  };
  const orders = order && rest > 0 ? [order] : open;
  // All of them can be chosen, those first that the money is likely to be for.
  const isLikely = ({ id, unpaidAmount }: Order) => id === order?.id || Math.abs(unpaidAmount - amount) < 1;
  const listed = [...orders.filter(isLikely), ...orders.filter((other) => !isLikely(other))];
  const paymentDraft: PaymentDraft = {
    ...buildPaymentDraft(findings, { accounts: data.accounts, orders }, "local"),
    candidates: listed.map((each) => ({ ...toCandidate(each), customerName: name })),
    selectedOrderId: order?.id ?? "",
    unsure: [...(told === null ? (["amount"] as const) : []), ...(payMethod ? [] : (["payMethod"] as const))],
  };
  const paid = `「${name}」${payMethod && `用${payMethod}`}付了${amount > 0 ? ` ${yuan(amount)}${told === null ? "（没说多少，按未结的算）" : ""}` : `钱，${isOpen ? "具体多少请填一下" : "没说多少"}`}`;
  // 收了两百，其中五十是帮隔壁收的
  const sums = paidFor.filter(isA("money", "number")).filter(({ text }) => /\d|[十百千万]/.test(text));
  const known = [amount, owed, ...open.flatMap(({ totalAmount, unpaidAmount }) => [totalAmount, unpaidAmount])];
  const isKnown = (sum: Money) =>
    known.includes(sum) ||
    sums.some(({ value }) => roundMoney(Math.abs(sum - value)) === amount || sum + value === amount);
  const unused = sums.filter(({ value }) => !isKnown(value)).map(({ text }) => text);
  const leftOut = leftOutText(unused, "确认前");
  const left = order && amount > 0 ? roundMoney(order.unpaidAmount - amount) : 0;
  const isLetGo = /零头/.test(typed) || paidFor.length < pieces.length;
  const after = left > 0 ? `，收后还欠 ${yuan(left)}${isLetGo ? "，不要了就到「应收账款」核销" : ""}` : "";
  const to = order && `${order.code}（未结 ${yuan(order.unpaidAmount)}${after}）`;
  if (rest === 0) {
    const isGuess = meant.length > 1 && order === meant[0] && left > 0;
    const where = to ? `记到${isGuess ? "最早的" : ""} ${to}` : `未结的单有 ${open.length} 张，请选是哪一张`;
    const more = left < 0 ? `多出的 ${yuan(-left)}这张单记不下，要留着以后抵，到「客户档案」点「预存」。` : "";
    return replyWith(`${paid}，${where}。${more}${leftOut}核对无误后点「确认收款」才写入。`, { paymentDraft });
  }
  if (asker.can("viewReceivables")) {
    const shared = { ...paymentDraft, amount, orderIds: meant.map(({ id }) => id) };
    return replyWith(`${paid}，不止一张单的钱。点「核对各单并收款」，从最早的 ${order?.code} 开始付。${leftOut}`, {
      paymentDraft: shared,
    });
  }
  const next = `${name}${payMethod}付了${formatFixed(rest)}元`;
  return replyWith(
    `${paid}，不止一张单的钱。卡上一次登记一张：先登记最早的 ${to}，确认后再说一句「${next}」，登记剩下的；也可以到「账目单据」逐张点「收款」。${leftOut}`,
    {
      ...{ paymentDraft, route: "orders", hint: "收款", filters: { customer: name, only: true } },
      followups: [next],
    },
  );
}
